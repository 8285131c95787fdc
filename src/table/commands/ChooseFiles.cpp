#include "commands/ChooseFiles.h"

#include <QFile>

#include "appkit/Panels.h"
#include "platform/MainQueue.h"
#include "windows/SheetRegistry.h"
#include "worklist/Playlist.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// Files with tags, and what leads to them.
constexpr const char* openableExtensions[] = {
    "aif", "aiff", "aifc", "flac", "fla",  "mp3", "m4a", "m4b", "m4r",    "m4v",     "mp4",     "mov",
    "3gp", "3g2",  "m4p",  "wav",  "smil", "cue", "ram", "url", "webloc", "fileloc", "desktop",
};

void openPanel(QWidget* page, OpenPanel* panel, const ChoosingTexts& texts, const ChosenFiles& done) {
    panel->setPrompt(texts.prompt);
    panel->setMessage(texts.message);
    if (!texts.directory.empty()) panel->setDirectory(QFile::decodeName(texts.directory.c_str()));
    SheetRegistry::attach(page, panel, [panel, done](int code) {
        const auto paths = code == QDialog::Accepted ? panel->paths() : std::vector<std::string>();
        MainQueue::post([=] { done(paths); });
    });
}

} // namespace

void chooseFiles(QWidget* page, const ChosenFiles& done) {
    OpenPanel* panel = VQNSOpenPanelCreate(OpenPanel::FilesAndFolders);
    QStringList extensions;
    for (const char* extension : openableExtensions) extensions.append(QString::fromLatin1(extension));
    for (const std::string& extension : VQPlaylistExtensions())
        extensions.append(QString::fromStdString(extension).mid(1));
    panel->setAllowedExtensions(u"Media files and playlists"_s, extensions);
    openPanel(page, panel,
              {u"Open Files"_s, u"Select media files or folders to add them to the table."_s, {}},
              [done](const std::vector<std::string>& paths) {
                  if (!paths.empty()) done(paths);
              });
}

void chooseFile(QWidget* page, const ChoosingTexts& texts, const ChosenFiles& done) {
    OpenPanel* panel = VQNSOpenPanelCreate(OpenPanel::Files);
    panel->setAllowsMultipleSelection(false);
    openPanel(page, panel, texts, done);
}

void chooseFolder(QWidget* page, const ChoosingTexts& texts,
                  const std::function<void(const std::string&)>& done) {
    openPanel(page, VQNSOpenPanelCreate(OpenPanel::Folders), texts,
              [done](const std::vector<std::string>& paths) {
                  if (!paths.empty()) done(paths.front());
              });
}

} // namespace lorimel

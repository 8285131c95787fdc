/*
 * Shows a file panel as a sheet on the page and hands the chosen paths to a callback. The three
 * entry points differ in how they set up the panel and in what they make of the paths. openPanel
 * does what they share: texts, folder to begin in, sheet and answer.
 */
#include "commands/ChooseFiles.h"

#include <QFile>

#include "appkit/Panels.h"
#include "platform/MainQueue.h"
#include "platform/Receiver.h"
#include "windows/SheetRegistry.h"
#include "worklist/SourceFiles.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

void openPanel(QWidget* page, OpenPanel* panel, const ChoosingTexts& texts, QObject* receiver,
               ChosenFiles done) {
    done = heardBy(receiver, std::move(done));
    panel->setPrompt(texts.prompt);
    panel->setMessage(texts.message);
    if (!texts.directory.empty()) panel->setDirectory(QFile::decodeName(texts.directory.c_str()));
    SheetRegistry::attach(page, panel, [panel, done](int code) {
        // Any code but Accepted becomes an empty list. chooseFiles and chooseFolder then stay
        // silent, while chooseFile passes the empty list on.
        const auto paths = code == QDialog::Accepted ? panel->paths() : std::vector<std::string>();
        MainQueue::post([=] { done(paths); });
    });
}

} // namespace

void chooseFiles(QWidget* page, QObject* receiver, const ChosenFiles& done) {
    OpenPanel* panel = VQNSOpenPanelCreate(OpenPanel::FilesAndFolders);
    QStringList extensions;
    // mid(1) cuts off the first character, so ".mp3" would reach the panel as "mp3".
    for (const std::string& extension : openableExtensions())
        extensions.append(QString::fromStdString(extension).mid(1));
    panel->setAllowedExtensions(u"Media files and playlists"_s, extensions);
    openPanel(page, panel,
              {u"Open Files"_s, u"Select media files or folders to add them to the table."_s, {}}, receiver,
              [done](const std::vector<std::string>& paths) {
                  if (!paths.empty()) done(paths);
              });
}

void chooseFile(QWidget* page, const ChoosingTexts& texts, QObject* receiver, const ChosenFiles& done) {
    OpenPanel* panel = VQNSOpenPanelCreate(OpenPanel::Files);
    panel->setAllowsMultipleSelection(false);
    openPanel(page, panel, texts, receiver, done);
}

void chooseFolder(QWidget* page, const ChoosingTexts& texts, QObject* receiver,
                  const std::function<void(const std::string&)>& done) {
    // The callback takes one path, so the first one is passed on and an empty list ends here.
    openPanel(page, VQNSOpenPanelCreate(OpenPanel::Folders), texts, receiver,
              [done](const std::vector<std::string>& paths) {
                  if (!paths.empty()) done(paths.front());
              });
}

} // namespace lorimel

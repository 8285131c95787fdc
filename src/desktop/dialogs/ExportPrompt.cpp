/*
 * Asks for the name of a playlist and sends songs to it. The names of the existing playlists are
 * fetched first, then a message box offers them in an editable menu, and "Continue" starts a job
 * that does the export. Its outcome becomes a MusicExport for the caller. The name last used is
 * kept in the settings, stored when the box closes and again with the name that the export
 * reports.
 */
#include <QComboBox>

#include "dialogs/MusicCommands.h"
#include "dialogs/PlaylistChooser.h"
#include "files/Settings.h"
#include "msgbox/MessageBox.h"
#include "msgbox/RunJob.h"
#include "music/MusicPlaylists.h"
#include "platform/AppInfo.h"
#include "platform/Receiver.h"
#include "text/Phrases.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr char settings[] = "VQTagLibTableSetting", playlistSetting[] = "iTunesPlayListName";

// With nothing stored, the bundle name is offered.
QString storedName() {
    const QString name = QString::fromStdString(VQSettingGet(settings, playlistSetting, ""));
    return name.isEmpty() ? VQBundleGetName() : name;
}

void storeName(const QString& name) {
    if (!name.isEmpty()) VQSettingSet(settings, playlistSetting, name.toStdString());
}

// Spaces around the name do not count: "  Rock " gives "Rock", and a name of spaces alone gives
// the bundle name.
QString chosenName(const QComboBox& playlists) {
    const QString name = playlists.currentText().trimmed();
    return name.isEmpty() ? VQBundleGetName() : name;
}

void send(QWidget* window, const QString& playlist, const QList<Song>& songs,
          const std::function<void(const MusicExport&)>& done) {
    const QString library = VQScriptingBridgeiTunesAppName();
    const QString title = u"Exporting "_s + countPhrase(int(songs.size()), u"file"_s) + u" to "_s + library;
    runJob(
        window, window, title,
        [playlist, songs](VQProcessInterface& job) {
            return VQScriptingBridgeiTunesExportFilesToPlaylist(job, playlist, songs);
        },
        [library, done](const Outcome<MusicExport>& outcome) {
            // Prepared for failure: this message stays only when the job has no value. storeName()
            // skips an empty name, so a result without one leaves the stored name as it was.
            MusicExport result;
            result.message = u"Could not export files to "_s + library + u".\n"_s + outcome.error;
            if (outcome.value) result = *outcome.value;
            storeName(result.playlistName);
            done(result);
        });
}

} // namespace

void promptForMusicExport(QWidget* window, const QString& message, const QList<Song>& songs,
                          QObject* receiver, std::function<void(const MusicExport&)> done) {
    done = heardBy(receiver, std::move(done));
    const auto ask = [window, message, songs, done = std::move(done)](const Outcome<QStringList>& names) {
        auto* playlists = makePlaylistMenu();
        playlists->setEditable(true);
        playlists->setCompleter(nullptr); // "Rock" is another list than "Rock Ballads"
        // If the names could not be read, the menu is empty and a name can still be typed.
        playlists->addItems(names.value.value_or(QStringList()));
        playlists->setCurrentText(storedName());

        MessageBoxOptions options;
        options.title = u"Export to "_s + VQScriptingBridgeiTunesAppName();
        options.message = message;
        options.defaultButton = u"Continue"_s;
        options.alternateButton = u"Cancel"_s;
        options.accessoryView = playlists;
        options.initBlock = [playlists](Alert&, VQKeyboardNavigator*) { playlists->setFocus(); };
        VQMessageBoxRun(window, options, playlists, [window, playlists, songs, done](int answer, bool) {
            const QString name = chosenName(*playlists);
            storeName(name); // after "Cancel", too
            if (answer == VQAlertResultDefault) send(window, name, songs, done);
        });
    };
    runBehind(window, VQScriptingBridgeiTunesSrcLibUserPlaylistNames, ask);
}

} // namespace lorimel

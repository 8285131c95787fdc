/*
 * Moves songs between a table and the music library. Import and reload are left to their dialogs;
 * an export runs in steps, each started by the one before: permission, preparation, choice of the
 * playlist, and a report with a box that offers what to do next. Files that were not found are
 * opened through a callback which is registered from outside and kept here for the whole program.
 */
#include "commands/Music.h"

#include "commands/ExportSteps.h"
#include "commands/Files.h"
#include "dialogs/MusicCommands.h"
#include "dialogs/MusicPermission.h"
#include "dialogs/MusicPlayer.h"
#include "msgbox/MessageBox.h"
#include "music/MusicPlaylists.h"
#include "text/Phrases.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

QString title() {
    return u"Export to "_s + VQScriptingBridgeiTunesAppName();
}

std::function<void(const std::vector<std::string>&)>& filesOpener() {
    // Lives in the function so that it exists whenever setFilesOpener() is called, even during the
    // setup of other static objects. It is empty until then, hence the test before it is used.
    static std::function<void(const std::vector<std::string>&)> opener;
    return opener;
}

void showExport(Table& table, const MusicExport& result) {
    const Report report = aboutMusicExport(result);
    Q_EMIT table.report(report);

    const QString library = VQScriptingBridgeiTunesAppName();
    const bool isSent = !result.joined.empty();
    // Of 10 files with 3 not found the button is offered; with all 10 not found it is not, nor
    // after a stop.
    const bool hasProblems =
        !result.stoppedByUser && !result.notFound.empty() && result.notFound.size() != result.files.size();
    MessageBoxOptions options;
    options.title = report.title;
    options.message = report.message;
    options.defaultButton = u"Close"_s;
    options.flags = VQMessageBoxFlagOutcome;
    if (isSent || !result.stoppedByUser)
        options.alternateButton = (isSent ? u"Show in "_s : u"Open "_s) + library + u"..."_s;
    if (hasProblems) options.otherButton = u"Open Problem Files..."_s;
    VQMessageBoxRun(table.page(), options, nullptr, [result](int answer, bool) {
        if (answer == VQAlertResultOther && filesOpener()) filesOpener()(result.notFound);
        if (answer != VQAlertResultAlternate) return;
        // If no playlist is found by that name, the music folder is opened instead.
        if (const auto playlist = VQScriptingBridgeiTunesSrcLibUserPlaylistFind(result.playlistName))
            showInMusicPlayer(*playlist);
        else
            openMusicFolder();
    });
}

void askForPlaylist(Table& table) {
    QList<Song> songs;
    // Records without a path have no file to export and are not counted in the question.
    for (const VQTagLibRecordPtr& record : recordsToExport(table))
        if (!record->path().empty()) songs.append(record->song());
    if (songs.empty()) return;
    const QString message =
        u"Please specify "_s + VQScriptingBridgeiTunesAppName() + u" playlist to export "_s +
        countPhrase(int(songs.size()), isExportSelectionOnly() ? u"selected file"_s : u"file"_s) + u':';
    promptForMusicExport(table.page(), message, songs, &table,
                         [&table](const MusicExport& result) { showExport(table, result); });
}

} // namespace

bool isMusicIdle(const Table&) {
    return !VQScriptingBridgeiTunesIsBusy();
}

void importFromMusic(Table& table) {
    VQScriptingBridgeiTunesDialogImport_Show(
        table.page(), &table, [&table](const auto& files) { openFiles(table, files, OpenedOrder::AsGiven); });
}

void reloadMusic(Table& table) {
    VQScriptingBridgeiTunesDialogReload_Show(table.page());
}

void exportToMusic(Table& table) {
    VQScriptingBridgeiTunesPermissionMessage(table.page(), title(), &table, [&table](bool isGranted) {
        if (isGranted)
            prepareExport(table, {title(), VQScriptingBridgeiTunesAppName()},
                          [&table] { askForPlaylist(table); });
    });
}

Report aboutMusicExport(const MusicExport& result) {
    const int count = int(result.joined.size());
    QString message;
    if (count > 0) message = counted(u"%1 file%2 %3 successfully exported"_s, count, haveBeen);
    if (count > 0 && !result.playlistName.isEmpty())
        message += u" to the playlist “"_s + result.playlistName + u'”';
    if (count > 0) message += u'.';
    // Taken before the two texts are joined: the summary has the sentence about the count, or the
    // result's own message when nothing was exported.
    const QString summary = message.isEmpty() ? result.message : message;
    if (!message.isEmpty() && !result.message.isEmpty()) message += u'\n';
    return {.title = title(), .summary = summary, .message = message + result.message};
}

void setFilesOpener(std::function<void(const std::vector<std::string>&)> opener) {
    filesOpener() = std::move(opener);
}

} // namespace lorimel

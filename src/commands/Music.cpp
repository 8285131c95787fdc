/*
 * Imports songs from the music application, reloads them and exports files to a playlist there. An
 * export is a chain of callbacks: permission, selection prompt, offer to save, saving, choice of
 * the playlist and finally the result. Each step starts the next one only on success, and checks
 * the guarded view first because the window may close while a question is open. The records are
 * not handed along but fetched again where they are needed.
 */
#include "commands/Music.h"

#include <QPointer>
#include <algorithm>

#include "core/Settings.h"
#include "msgbox/MessageBox.h"
#include "music/MusicPlaylists.h"
#include "musicui/MusicCommands.h"
#include "musicui/MusicPermission.h"
#include "musicui/MusicPlayer.h"
#include "table/VQTagLibTableView.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

QString title() {
    return u"Export to "_s + VQScriptingBridgeiTunesAppName();
}

// Holds the function that setFilesOpener installs. It is empty until then, so it has to be tested
// before it is called.
std::function<void(const std::vector<std::string>&)>& filesOpener() {
    static std::function<void(const std::vector<std::string>&)> opener;
    return opener;
}

using View = QPointer<VQTagLibTableView>;

// The view is the QObject parent of its table. With a parent of another class the result is null,
// which the callbacks treat like a view that has been closed.
View viewOf(const Table& table) {
    return qobject_cast<VQTagLibTableView*>(table.parent());
}

bool isSelectionOnly() {
    return VQSettingGetBool("VQTagLibTableExportSetting", "VQTagLibTableIsSelectionOnly", false);
}

// Asked anew at each step of an export: the table may have changed while the user was asked.
VQTagLibTableView::Records exportedRecords(const View& view) {
    // There is no fallback to all rows here: with an empty selection the list is empty, and the
    // export ends in askForPlaylist without a question.
    return isSelectionOnly() ? view->selectedObjects() : view->recordController()->arrangedObjects();
}

void showExport(const View& view, const VQMusicExport& result) {
    const Report report = aboutMusicExport(result);
    view->report(report);

    const QString library = VQScriptingBridgeiTunesAppName();
    // Problem files are offered only when some but not all files are missing: 3 of 10 gives the
    // button, 10 of 10 does not, nor does an export that the user stopped.
    const bool isSent = !result.joined.empty(), hasProblems = !result.stoppedByUser &&
                                                              !result.notFound.empty() &&
                                                              result.notFound.size() != result.files.size();
    VQMessageBoxOptions options;
    options.title = report.title;
    options.message = report.message;
    options.defaultButton = u"Close"_s;
    // If the user stopped before anything was exported, this button is left out. Otherwise it
    // leads to the playlist after a success, or just to the application when no file got there.
    if (isSent || !result.stoppedByUser)
        options.alternateButton = (isSent ? u"Show in "_s : u"Open "_s) + library + u"..."_s;
    if (hasProblems) options.otherButton = u"Open Problem Files..."_s;
    VQMessageBoxRun(view->table().page(), options, [result](int answer, bool) {
        if (answer == VQAlertResultOther && filesOpener()) filesOpener()(result.notFound);
        if (answer != VQAlertResultAlternate) return;
        // The playlist is looked up by name only when the button is pressed. If it cannot be
        // found, the application is opened without it.
        if (const auto playlist = VQScriptingBridgeiTunesSrcLibUserPlaylistFind(result.playlistName))
            showInMusicPlayer(*playlist);
        else
            openMusicPlayer();
    });
}

void askForPlaylist(const View& view) {
    std::vector<std::string> files;
    // Records without a path are left out, so the number in the message counts files that can be
    // exported, not rows.
    for (const VQTagLibRecordPtr& record : exportedRecords(view))
        if (const std::string path = record->path(); !path.empty()) files.push_back(path);
    if (files.empty()) return;
    // Three files from a selection read "playlist to export 3 selected files:", a single one
    // without that setting "playlist to export 1 file:".
    const QString message = u"Please specify "_s + VQScriptingBridgeiTunesAppName() +
                            u" playlist to export "_s + QString::number(files.size()) +
                            (isSelectionOnly() ? " selected "_L1 : " "_L1) +
                            (files.size() > 1 ? "files:"_L1 : "file:"_L1);
    VQScriptingBridgeiTunesExportPrompt(view->table().page(), message, files,
                                        [view](const VQMusicExport& result) {
                                            if (view) showExport(view, result);
                                        });
}

// The playlist is asked for only once saving has succeeded, so the export does not go on with
// edits missing from the files.
void save(const View& view) {
    view->saveObjectsModified(exportedRecords(view), true, [view](bool isSaved) {
        if (view && isSaved) askForPlaylist(view);
    });
}

void offerToSave(const View& view) {
    // Separate from the flag of the same name for the other exports: switching off the question
    // here leaves it on there.
    static bool savesWithoutQuestion = false; // until the program ends
    if (std::ranges::none_of(exportedRecords(view), [](const auto& record) { return record->isModified(); }))
        return askForPlaylist(view);
    if (savesWithoutQuestion) return save(view);
    const QString message =
        u"Do you want to save the changes before exporting to "_s + VQScriptingBridgeiTunesAppName() + u'?';
    VQMessageBoxContinueCancel(view->table().page(), title(), message, VQMessageBoxFlagSuppressionButton,
                               [view](int answer, bool isSuppressed) {
                                   // The view is tested before it is used, and only Continue goes
                                   // on. The wish not to be asked again is therefore lost on a
                                   // cancel.
                                   if (!view || answer != VQMessageBoxAnswerContinue) return;
                                   savesWithoutQuestion |= isSuppressed;
                                   save(view);
                               });
}

} // namespace

bool isMusicIdle(const Table&) {
    return !VQScriptingBridgeiTunesIsBusy();
}

void importFromMusic(Table& table, int) {
    VQScriptingBridgeiTunesDialogImport_Show(table.page(), [view = viewOf(table)](const auto& files) {
        if (view) view->loadFiles(files);
    });
}

void reloadMusic(Table& table, int) {
    VQScriptingBridgeiTunesDialogReload_Show(table.page());
}

void exportToMusic(Table& table, int) {
    // Permission comes first, so that nobody answers the later questions for an export that is
    // then denied.
    const auto check = [view = viewOf(table)](bool isGranted) {
        if (!isGranted || !view) return;
        using Flags = VQTagLibTableView::PromptFlags;
        unsigned flags = Flags::RowMode | Flags::NoReport | Flags::NoColumns;
        // The prompt about the selection is pointless when all rows are exported.
        if (!isSelectionOnly()) flags |= Flags::NoPrompt;
        view->performWithSelectionPrompt(title(), flags, [view](const QStringList&, int, int, const auto&) {
            if (view) offerToSave(view);
        });
    };
    VQScriptingBridgeiTunesPermissionMessage(table.page(), title(), check);
}

Report aboutMusicExport(const VQMusicExport& result) {
    const qsizetype count = result.joined.size();
    QString message;
    if (count > 0)
        message = QString::number(count) + (count > 1 ? " files have been"_L1 : " file has been"_L1) +
                  u" successfully exported."_s;
    // The summary is taken before the line break is added, so it stays one part: the count if
    // something was exported, else the message of the result. With 2 files joined and a message
    // present, the summary is "2 files have been successfully exported." and the full message has
    // that message on a new line below.
    const QString summary = message.isEmpty() ? result.message : message;
    if (!message.isEmpty() && !result.message.isEmpty()) message += u'\n';
    return {.title = title(), .summary = summary, .message = message + result.message};
}

void setFilesOpener(std::function<void(const std::vector<std::string>&)> opener) {
    filesOpener() = std::move(opener);
}

} // namespace lorimel

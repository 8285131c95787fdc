/*
 * Fills the cells of a table with tags taken from paths, the music library or the network. A
 * command packs its sources into a request and calls load(), which checks permission, network and
 * columns in turn. When a check fails, a question is asked and the pass ends; the answer calls
 * load() again with a copy of the request, changed where something was settled. Once the checks
 * hold, the selection is fetched and a job imports song by song, ending in a report.
 */
#include "commands/LoadTags.h"

#include <QApplication>
#include <mutex>
#include <set>

#include "commands/Columns.h"
#include "commands/LoadTagsOptions.h"
#include "commands/Reports.h"
#include "commands/Selecting.h"
#include "commands/SelectionPrompt.h"
#include "dialogs/MusicPermission.h"
#include "files/Path.h"
#include "files/Settings.h"
#include "loadtags/TagImport.h"
#include "msgbox/Alert.h"
#include "msgbox/KeyboardNavigator.h"
#include "msgbox/MessageBox.h"
#include "net/Reachability.h"
#include "records/SongJobs.h"
#include "text/Phrases.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// One call of the command. It begins anew after each question; what the user has settled is not asked again.
struct Request {
    Table* table;
    unsigned flags; // ImportFlags
    // Becomes true with any answer about the library, also a refusal, which takes the source out
    // of the flags instead. So load() asks at most once per request.
    bool mayUseMusic = false;
};

// Declared ahead because the answers to the questions below call it, while it calls the questions.
void load(const Request& request);

QString titleOf(unsigned flags) {
    const std::string names = VQTagLibImportGetSourceNames(flags).inTitle;
    return names.empty() ? u"Load Tags"_s : u"Load Tags From "_s + QString::fromStdString(names);
}

std::string progressTextOf(unsigned flags) {
    const std::string names = VQTagLibImportGetSourceNames(flags).inSentence;
    return names.empty() ? "Loading tags..." : "Loading tags from " + names + "...";
}

void askForMusic(const Request& request, const QString& title) {
    // The lambda takes its own copy, since the reference may be gone when the answer comes.
    // Request(request) makes that copy non-const, which the changes inside the mutable lambda
    // need.
    VQScriptingBridgeiTunesPermissionMessage(request.table->page(), title, request.table,
                                             [request = Request(request)](bool isGranted) mutable {
                                                 request.mayUseMusic = true;
                                                 if (!isGranted)
                                                     request.flags &= ~unsigned(ImportMusicLibrary);
                                                 // After a refusal there may be no source left, as
                                                 // when only the library was wanted; then the command
                                                 // ends here.
                                                 if (request.flags & ImportAnySource) load(request);
                                             });
}

void tellOffline(const Request& request, const QString& title) {
    const QString message =
        u"New tags cannot be loaded from network because your computer is currently offline.\n\n"
        "Press Continue to try to get tags from the local cache, if there is one."_s;
    MessageBoxOptions options;
    options.title = title;
    options.message = message;
    options.defaultButton = u"Continue"_s;
    options.alternateButton = u"Cancel"_s;
    VQMessageBoxRun(request.table->page(), options, request.table,
                    [request = Request(request)](int answer, bool) mutable {
                        // With this bit load() skips the test of the network, so the question does
                        // not come back. The import gets the bit too, through the flags given to
                        // TagImport.
                        request.flags |= ImportOffline;
                        if (answer == VQAlertResultDefault) load(request);
                    });
    // Sent outside the answer, so the missing network is reported whether the user continues or
    // cancels.
    Q_EMIT request.table->report(
        {.title = title, .summary = u"Cannot load tags, network is unavailable."_s, .message = message});
}

// The selection holds nothing that the sources know.
void offerColumns(const Request& request, const QString& title, bool areShown) {
    // Reached from two places: load() finds that no fitting column is shown, loadIntoSelection()
    // that none is in the selection. Only in the first case does a yes also show the columns;
    // otherwise the text leaves that step out.
    const Columns columns = columnsOf(VQTagLibImportSupportedIdentifiers(request.flags));
    const QString message = u"Selection should exist in columns such as "_s + listed(titlesOf(columns)) +
                            u".\n\nWould you like to "_s + (areShown ? u""_s : u"show these columns, "_s) +
                            u"extend selection and try again ?"_s;
    VQMessageBoxYesNo(request.table->page(), title, message, 0, request.table,
                      [request, columns, areShown](int answer, bool) {
                          if (answer != VQMessageBoxAnswerYes) return;
                          if (!areShown) request.table->columns.show(columns);
                          selectRows(*request.table);
                          load(request);
                      });
}

// For the pictures beside the songs.
void askForFolders(VQProcessInterface& job, const QList<Song>& songs) {
    // A set, so songs that share a folder ask for it once: twelve songs from one album folder give
    // one entry.
    std::set<std::string> folders;
    for (const Song& song : songs) folders.insert(VQPath::GetFolderFromPath(song.path()));
    canReadAll(job, {folders.begin(), folders.end()},
               u"Please provide additional permissions for searching of artworks in local folders."_s);
}

void loadInto(const Request& request, const QString& title, const Cells& cells, const Fields& fields) {
    const auto run = std::make_shared<TagImport>(request.flags);
    // A once_flag can be neither copied nor moved, so the lambda holds it through a pointer and
    // stays copyable.
    const auto isAsked = std::make_shared<std::once_flag>();
    // Folders matter only if pictures come from them: paths must be a source and the image column
    // among the fields. Else the list of songs stays empty and there is no folder to ask for.
    const bool wantsPictures = request.flags & ImportPaths && fields.contains("image");
    const auto loadOne = [run, fields, text = progressTextOf(request.flags), isAsked,
                          songs = wantsPictures ? songsOf(cells.records) : QList<Song>()](
                             Song& song, int index, VQProcessInterface& job) {
        if (index == 0) job.setMessage(text, Message_Main);
        // The first song to get here asks for the folders of all. call_once makes others that
        // arrive meanwhile wait, so none is imported before the question is through.
        std::call_once(*isAsked, askForFolders, job, songs);
        VQTagLibImportEx(job, *run, song, fields);
    };
    request.table->change(title, cells, loadOne, Work::Network,
                          [table = request.table, run, title](const Changed& changed) {
                              QStringList failures;
                              for (const std::string& failure : run->failures.all())
                                  failures.append(QString::fromStdString(failure));
                              Q_EMIT table->report(aboutLoadedTags(title, changed, failures));
                              fitColumnsSoon(*table, DraggedColumns::Stay);
                              if (QWidget* page = table->page()) QApplication::alert(page);
                          });
}

void loadIntoSelection(const Request& request, const QString& title) {
    runWithSelectionPrompt(*request.table, title, AllEditableColumns | EmptyIsNoError,
                           [request, title](const Columns& columns, int firstRow, int lastRow) {
                               const Fields fields = fieldsOf(columns);
                               // load() has tested the shown columns, but the selection may cover
                               // only some of them, so the test is repeated.
                               if (!VQTagLibImportTestIdentifiers(fields, request.flags))
                                   return offerColumns(request, title, true);
                               loadInto(request, title, {.records = request.table->rows(firstRow, lastRow)},
                                        fields);
                           });
}

void load(const Request& request) {
    const QString title = titleOf(request.flags);
    // The order counts: a refusal changes the flags, and with them what the later checks look at.
    // With columns first, some might be offered that only the refused library could fill.
    if (request.flags & ImportMusicLibrary && !request.mayUseMusic) return askForMusic(request, title);
    if (request.flags & ImportNetwork && !(request.flags & ImportOffline) && !VQNetworkIsReachable())
        return tellOffline(request, title);
    if (!VQTagLibImportTestIdentifiers(fieldsOf(request.table->columns.shown()), request.flags))
        return offerColumns(request, title, false);
    loadIntoSelection(request, title);
}

} // namespace

void loadTagsFromPaths(Table& table) {
    load({&table, ImportPaths});
}

void loadTagsFromMusic(Table& table) {
    load({&table, ImportMusicLibrary});
}

void loadTagsFromNetwork(Table& table) {
    load({&table, ImportNetwork | ImportUseTags});
}

void loadTagsFromChosenSources(Table& table) {
    auto* const view = new VQTagLibTableViewLoadTagsViewController;
    MessageBoxOptions options;
    options.title = u"Load Tags Advanced"_s;
    options.message = u"Please specify options to load tags:"_s;
    options.defaultButton = u"Continue"_s;
    options.alternateButton = u"Cancel"_s;
    options.accessoryView = view;
    options.initBlock = [view](Alert& alert, VQKeyboardNavigator* navigator) {
        navigator->addCheckboxes(view->checkBoxes());
        if (!alert.buttons().isEmpty()) view->setDependendButton(alert.buttons().first());
    };
    VQMessageBoxRun(table.page(), options, &table, [view, &table](int answer, bool) {
        // The flags are read only now, so the view must live until the answer is handled.
        if (answer == VQAlertResultDefault) load({&table, view->flags()});
    });
}

} // namespace lorimel

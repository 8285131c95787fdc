#include "commands/LoadTags.h"

#include <QApplication>
#include <QPointer>

#include "appkit/FolderAccess.h"
#include "commands/Columns.h"
#include "commands/LoadTagsOptions.h"
#include "commands/Reports.h"
#include "commands/Selecting.h"
#include "commands/SelectionPrompt.h"
#include "dialogs/MusicPermission.h"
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
    QPointer<Table> table;
    unsigned flags; // ImportFlags
    bool mayUseMusic = false, isOfflineSettled = false, isFolderSettled = false;
};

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
    VQScriptingBridgeiTunesPermissionMessage(request.table->page(), title,
                                             [request = Request(request)](bool isGranted) mutable {
                                                 request.mayUseMusic = true;
                                                 if (!isGranted)
                                                     request.flags &= ~unsigned(ImportMusicLibrary);
                                                 if (request.flags & ImportAnySource) load(request);
                                             });
}

void tellOffline(const Request& request, const QString& title) {
    const QString message =
        u"New tags cannot be loaded from network because your computer is currently offline.\n\n"
        "Press Continue to try to get tags from local cache, if exists."_s;
    MessageBoxOptions options;
    options.title = title;
    options.message = message;
    options.defaultButton = u"Continue"_s;
    options.alternateButton = u"Cancel"_s;
    VQMessageBoxRun(request.table->page(), options, [request = Request(request)](int answer, bool) mutable {
        request.isOfflineSettled = true;
        if (answer == VQAlertResultDefault) load(request);
    });
    Q_EMIT request.table->report(
        {.title = title, .summary = u"Cannot load tags, network is unavailable."_s, .message = message});
}

// The selection holds nothing that the sources know.
void offerColumns(const Request& request, const QString& title, bool areShown) {
    const Columns columns = columnsOf(VQTagLibImportSupportedIdentifiers(request.flags));
    const QString message = u"Selection should exist in columns such as "_s + listed(titlesOf(columns)) +
                            u".\n\nWould you like to "_s + (areShown ? u""_s : u"show these columns, "_s) +
                            u"extend selection and try again ?"_s;
    VQMessageBoxYesNo(request.table->page(), title, message, 0,
                      [request, columns, areShown](int answer, bool) {
                          if (answer != VQMessageBoxAnswerYes || !request.table) return;
                          if (!areShown) request.table->columns.show(columns);
                          selectRows(*request.table);
                          load(request);
                      });
}

// True: the user is asked to make the pictures beside the songs readable.
bool asksForFolder(const Request& request) {
    const std::string folder = commonFolderOf(songsOf(request.table->records.unarrangedObjects()));
    if (folder.empty() || VQSandBoxAccessForPath(folder)) return false;
    VQSandBoxRequestAccessPanel(
        request.table->page(), folder,
        u"Please provide additional premissions for searching of artworks in local folders."_s,
        [request = Request(request)](const std::string&) mutable {
            request.isFolderSettled = true;
            load(request);
        });
    return true;
}

void loadInto(const Request& request, const QString& title, const Cells& cells, const Fields& fields) {
    const auto run = std::make_shared<TagImport>(request.flags);
    const auto loadOne = [run, fields, text = progressTextOf(request.flags)](Song& song, int index,
                                                                             VQProcessInterface& job) {
        if (index == 0) job.setMessage(text, Message_Main);
        VQTagLibImportEx(job, *run, song, fields);
    };
    request.table->change(title, cells, loadOne, Work::Network,
                          [table = request.table, run, title](int changed) {
                              QStringList failures;
                              for (const std::string& failure : run->failures.all())
                                  failures.append(QString::fromStdString(failure));
                              Q_EMIT table->report(aboutLoadedTags(title, changed, failures));
                              fitAllColumnsSoon(*table);
                              if (QWidget* page = table->page()) QApplication::alert(page);
                          });
}

void loadIntoSelection(const Request& request, const QString& title) {
    unsigned flags = AllEditableColumns | EmptyIsNoError | NoReport;
    if (request.isFolderSettled) flags |= Settled; // before that question
    runWithSelectionPrompt(
        *request.table, title, flags,
        [request, title](const Columns& columns, int firstRow, int lastRow, const std::function<void(int)>&) {
            const Fields fields = fieldsOf(columns);
            if (!VQTagLibImportTestIdentifiers(fields, request.flags))
                return offerColumns(request, title, true);
            const bool wantsPictures = request.flags & ImportPaths && fields.contains("image");
            if (wantsPictures && !request.isFolderSettled && asksForFolder(request)) return;
            const Records rows =
                request.table->records.arrangedObjects().mid(firstRow, lastRow - firstRow + 1);
            loadInto(request, title, {.records = rows}, fields);
        });
}

void load(const Request& request) {
    if (!request.table) return;
    const QString title = titleOf(request.flags);
    if (request.flags & ImportMusicLibrary && !request.mayUseMusic) return askForMusic(request, title);
    if (request.flags & ImportNetwork && !request.isOfflineSettled && !VQNetworkIsReachable())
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
    VQMessageBoxRun(table.page(), options, [view, table = QPointer(&table)](int answer, bool) {
        if (answer == VQAlertResultDefault) load({table, view->flags()});
    });
}

} // namespace lorimel

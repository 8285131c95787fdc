/*
 * Sends a table's songs to a playlist, a CSV file or a text file. The type picks an ExportContext;
 * after prepareExport has dealt with the selection and unsaved edits, askForFile fills the context
 * with songs and columns, the file dialog completes it, and start hands a copy to a job. What the
 * job returns goes back into the records and becomes the report. The steps go on in callbacks,
 * which hold contexts and records by value but the table by reference.
 */
#include "commands/Export.h"

#include <unistd.h>

#include "commands/ExportSteps.h"
#include "dialogs/ExportPanel.h"
#include "export/ExportJobs.h"
#include "files/FileAccess.h"
#include "files/Path.h"
#include "files/Settings.h"
#include "msgbox/RunJob.h"
#include "text/Phrases.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// ---- Where the last file of this kind went: of playlists from this table, of other files from any

class LastFile {
  public:
    LastFile(Table& table, const ExportContext& context) : m_table(table), m_context(context) {}

    // A remembered folder that no longer exists gives way to the common folder of the songs to
    // export.
    std::string folder(const Records& records) const {
        const std::string last = get("ExportTagsFileLastDir");
        return VQFileSystem::FolderExists(last) ? last : commonFolderOf(songsOf(records));
    }
    QString name() const {
        const std::string last = get("ExportTagsFileLastName");
        return last.empty() ? m_context.usualName : QString::fromStdString(last);
    }
    void remember(const std::string& path) const {
        set("ExportTagsFileLastDir", VQPath::GetFolderFromPath(path));
        set("ExportTagsFileLastName", VQPath::GetFileNameFromPath(path));
    }

  private:
    static constexpr char settings[] = "VQTagLibTableSetting";

    // Reads from a property of this table or from the program's settings, under the same key. A
    // property that was never set gives an empty string, just like the default of the setting, so
    // callers need to test for empty only.
    std::string get(const char* key) const {
        return m_context.remembersFolderPerTable ? m_table.property(key).toByteArray().toStdString()
                                                 : VQSettingGet(settings, key, "");
    }
    void set(const char* key, const std::string& value) const {
        if (m_context.remembersFolderPerTable)
            m_table.setProperty(key, QByteArray::fromStdString(value));
        else
            VQSettingSet(settings, key, value);
    }

    Table& m_table;
    const ExportContext& m_context;
};

// ---- The steps

void setupColumns(ExportContext& context, const Table& table) {
    Columns columns = context.isSelectionOnly ? table.selectedColumns() : Columns();
    // Only text can be written. With 5 text columns shown, a selection of 2 of them and a picture
    // column leaves 2, and leavesColumnsOut is true. A selection of the picture column alone
    // leaves none, so all 5 go out and nothing counts as left out.
    columns.removeIf([](const VQTagLibTableColumn* column) { return !column->isText(); });
    const Columns all = table.columns.shown(&VQTagLibTableColumn::isText);
    if (columns.isEmpty()) columns = all;
    context.leavesColumnsOut = columns.size() < all.size();
    // The function keeps a pointer to its column, not a copy, so the column has to outlive the
    // export job that calls it.
    for (const VQTagLibTableColumn* column : columns)
        context.columns.append({column->title, [column](const Song& song) { return column->textOf(song); }});
}

void start(Table& table, const ExportContext& context, const Records& records) {
    runJob(
        &table, table.page(), context.progressTitle(),
        [context](VQProcessInterface& job) { return VQExportJobRun(job, context); },
        [&table, context, records](const Outcome<ExportContext>& outcome) {
            // A job that ends without a value falls back to the context as it was sent. No song in
            // it has gained sound, so the loop then changes nothing.
            const ExportContext& done = outcome.value.value_or(context);
            // Records, songs sent and songs returned are matched by index, so the job must keep
            // their number and order.
            for (qsizetype i = 0; i < records.size(); ++i) // their sound may have been read
                if (done.songs[i].hasSound() && !context.songs[i].hasSound())
                    records[i]->take({context.songs[i], done.songs[i]});
            Q_EMIT table.report(aboutFileExport(done, outcome.wasStopped));
        });
}

void askForFile(Table& table, ExportContext context) {
    const Records records = recordsToExport(table);
    context.isSelectionOnly = isExportSelectionOnly();
    // The songs are appended in the order of the records, on which start relies when it gives
    // sound back.
    for (const VQTagLibRecordPtr& record : records) context.songs += record->song();
    if (!context.isAboutRows) setupColumns(context, table);
    // An export about rows has skipped setupColumns and may go on without columns; the others need
    // at least one.
    if (records.isEmpty() || (!context.isAboutRows && context.columns.isEmpty())) return;

    const LastFile last(table, context);
    askForExportFile(table.page(), context, last.folder(records), last.name(), &table,
                     [&table, records](const ExportContext& chosen) {
                         // LastFile holds only references, so the callback makes its own instead
                         // of capturing one whose context ends with this function. The path is
                         // remembered before the job starts, and thus also when the export fails.
                         LastFile(table, chosen).remember(chosen.resultPath);
                         start(table, chosen, records);
                     });
}

void exportAs(Table& table, ExportContext::Type type) {
    const ExportContext context(type);
    prepareExport(table, {context.title, context.entity, context.isAboutRows},
                  [&table, context] { askForFile(table, context); });
}

// For a new file a writable folder is enough; an existing file must be writable itself as well.
bool mayWrite(const std::string& path) {
    return VQFileSystem::TestFolderWritable(VQPath::GetFolderFromPath(path)) &&
           (!VQFileSystem::PathExists(path) || access(path.c_str(), W_OK) == 0);
}

} // namespace

void exportPlaylist(Table& table) {
    exportAs(table, ExportContext::Playlist);
}

void exportCSV(Table& table) {
    exportAs(table, ExportContext::CSV);
}

void exportText(Table& table) {
    exportAs(table, ExportContext::Text);
}

Report aboutFileExport(const ExportContext& context, bool wasStopped) {
    QString message;
    // A stopped export that has a result is still told as a success, with the number it reached.
    if (context.result > 0) {
        message = counted(u"%1 file%2 %3 successfully exported to "_s, context.result, haveBeen);
    } else if (!wasStopped) {
        message = counted(u"Could not export %1 selected file%2 to "_s, int(context.songs.size()));
    }
    // Empty only after a stop with nothing exported. The other two texts end in "to " and get
    // their object here.
    if (message.isEmpty())
        message = u"The process has been stopped by the user."_s;
    else
        message += context.entity + u'.';
    // The permission is checked only when nothing came out. If it is missing, that is told instead
    // of context.error.
    if (context.result == 0 && !wasStopped && !mayWrite(context.resultPath))
        message += "\nCould not get write permission for file \""_L1 +
                   QString::fromStdString(VQPath::GetFullFileNameFromPath(context.resultPath)) + u'"';
    else if (!context.error.isEmpty())
        message += u'\n' + context.error;
    if (!context.leftOut.isEmpty())
        message += counted(
                       u"\n%1 file%2 %3 left out, since this kind of playlist cannot hold control "
                       "characters in names: "_s,
                       int(context.leftOut.size()), were) +
                   listed(context.leftOut) + u'.';
    // After a stop the report has no file to show, even if there is one at the path.
    const bool canShowFile = !wasStopped && VQFileSystem::PathExists(context.resultPath);
    return {.title = context.title,
            .summary = message,
            .message = message,
            .where = Report::Box,
            .boxButton = u"Close"_s,
            .file = canShowFile ? context.resultPath : std::string()};
}

} // namespace lorimel

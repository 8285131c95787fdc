/*
 * Fills an export context with the texts and defaults of its kind, and builds the sentences shown
 * to the user from it. The constructor looks its type up in one table; the sentences are put
 * together from the songs and columns chosen since.
 */
#include "export/ExportContext.h"

#include <algorithm>

#include "text/Phrases.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// A null extension stands for the whole list of playlist extensions.
constexpr struct {
    ExportContext::Type type;
    const char *title, *entity, *extension, *nameLabel, *usualName;
} kinds[] = {
    {ExportContext::Playlist, "Export to Playlist File", "playlist", nullptr, "Playlist Name:", "playlist"},
    {ExportContext::CSV, "Export to CSV file", "CSV file", "csv", "", "songs"},
    {ExportContext::Text, "Export to Text file", "text file", "txt", "", "songs"},
};

} // namespace

ExportContext::ExportContext(Type newType) : type(newType) {
    // The result of the search is used unchecked, so each Type needs a row in the table.
    const auto& kind = *std::ranges::find(kinds, type, [](const auto& each) { return each.type; });
    title = QLatin1String(kind.title);
    entity = QLatin1String(kind.entity);
    allowedExtensions = kind.extension ? QStringList{QLatin1String(kind.extension)}
                                       : VQPlaylistExtensionList(VQPlaylistFormat_M3U);
    nameLabel = QLatin1String(kind.nameLabel);
    usualName = QLatin1String(kind.usualName);
    isAboutRows = remembersFolderPerTable = type == Playlist;
}

QString ExportContext::question() const {
    const QString file = isSelectionOnly ? u"selected file"_s : u"file"_s;
    // With 2 columns and 3 songs selected: "Please specify CSV file for exporting 2 columns of 3
    // selected files:".
    const QString part =
        leavesColumnsOut ? countPhrase(int(columns.size()), u"column"_s) + " of "_L1 : QString();
    return "Please specify "_L1 + entity + " for exporting "_L1 + part +
           countPhrase(int(songs.size()), file) + u':';
}

QString ExportContext::progressTitle() const {
    return "Exporting "_L1 + countPhrase(int(songs.size()), u"file"_s) + " to "_L1 + entity;
}

QString VQPlaylistExtensionText(VQPlaylistFormat format) {
    return QString::fromStdString(VQPlaylistExtensionOfFormat(format)).mid(1);
}

QStringList VQPlaylistExtensionList(VQPlaylistFormat format) {
    QStringList list{VQPlaylistExtensionText(format)};
    for (const std::string& extension : VQPlaylistExtensions())
        list.append(QString::fromStdString(extension).mid(1));
    // The format's own extension comes up again among all of them; the first occurrence is kept,
    // so it stays in front.
    list.removeDuplicates();
    return list;
}

} // namespace lorimel

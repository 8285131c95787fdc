/*
 * Rewrites the texts of selected cells: their encoding, case, spaces or superfluous characters.
 * Each command gives `changeTexts` a function from the old text to the new one. That settles rows
 * and columns through the selection prompt, applies the function in `Table::change` and reports
 * the result.
 */
#include "commands/Texts.h"

#include "appinfo/UsageEvents.h"
#include "commands/Reports.h"
#include "commands/SelectionPrompt.h"
#include "loadtags/NameCleanup.h"
#include "loadtags/TextCase.h"
#include "matching/TextCleanup.h"
#include "records/SongJobs.h"
#include "text/EncodingNumbers.h"
#include "text/TextRepair.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

using TextChange = std::function<QString(const QString& text, Field field)>;

void changeTexts(Table& table, const QString& title, const TextChange& change) {
    runWithSelectionPrompt(
        table, title, 0, [&table, title, change](const Columns& columns, int firstRow, int lastRow) {
            table.change(
                title, {.records = table.rows(firstRow, lastRow)},
                [fields = fieldsOf(columns), change](Song& song, int, VQProcessInterface&) {
                    for (const Field field : fields)
                        if (const QString text = song.text(field); !text.isEmpty())
                            song.set(field, change(text, field));
                },
                Work::Quick,
                [&table, title](const Changed& changed) {
                    Q_EMIT table.report(aboutChangedTags(title, changed, true));
                });
        });
}

// Chosen once for a command, not for each text. Any number without a case of its own capitalizes;
// `changeCase` has already turned 0 away.
std::string (*conversionTo(int letterCase))(std::string_view) {
    switch (letterCase) {
        case SentenceCase:
            return VQTextSentenceCase;
        case LowerCase:
            return VQTextLowercase;
        case UpperCase:
            return VQTextUppercase;
        case TitleCase:
            return VQTextTitleCase;
        default:
            return VQTextCapitalize;
    }
}

} // namespace

void fixEncoding(Table& table, Encoding encoding) {
    VQUsageEventRecordWithNumber("ae_lr_menu_edit_fix_encoding", numberOfEncoding(encoding.name));
    changeTexts(table, u"Fix Encoding"_s,
                [encoding](const QString& text, Field) { return textReadAgain(text, encoding.name); });
}

void changeCase(Table& table, int letterCase) {
    if (letterCase == 0) return;
    VQUsageEventRecordWithNumber("ae_lr_menu_edit_change_case", letterCase);
    changeTexts(table, u"Change Case"_s, [convert = conversionTo(letterCase)](const QString& text, Field) {
        // Both conversions use UTF-8, so letters beyond ASCII survive the way there and back.
        return QString::fromStdString(convert(text.toStdString()));
    });
}

void removeExtraSpaces(Table& table) {
    changeTexts(table, u"Remove Extra Spaces"_s, withoutExtraSpaces);
}

void removeExtraCharacters(Table& table) {
    changeTexts(table, u"Remove Extra Characters"_s, [](const QString& text, Field field) {
        // A file name loses only the white space at its ends: " 01 Song " becomes "01 Song" and
        // keeps its number.
        if (field == Field("filename")) return text.trimmed();
        return QString::fromStdString(VQTagLibImportCleanName(VQTextStripLeadingNumber(text.toStdString())));
    });
}

} // namespace lorimel

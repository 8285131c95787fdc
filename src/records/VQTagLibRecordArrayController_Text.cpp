/*
 * Rewrites the texts of some columns in a range of arranged rows. Each public method hands
 * changeTexts() a conversion for a single text; changeTexts() walks the rows, leaves out read-only
 * records and empty cells, and stores the results through setValueAndCheck(). What that returns is
 * summed up and becomes the result of the method.
 */
#include "core/TextRepair.h"
#include "loadtags/NameCleanup.h"
#include "loadtags/TextCase.h"
#include "matching/TextCleanup.h"
#include "records/VQTagLibRecordArrayController_Private.h"

using namespace Qt::StringLiterals;

namespace {

using TextFunction = std::string (*)(std::string_view);

// A type without a case of its own, such as 10002, gets VQTextCapitalize.
TextFunction caseConversion(int type) {
    switch (type) {
        case 10001:
            return VQTextSentenceCase;
        case 10003:
            return VQTextLowercase;
        case 10004:
            return VQTextUppercase;
        case 10005:
            return VQTextTitleCase;
        default:
            return VQTextCapitalize;
    }
}

} // namespace

template <typename Transform>
int VQTagLibRecordArrayController::changeTexts(const QStringList& keys, int fromIndex, int toIndex,
                                               Transform transform) {
    int changes = 0;
    // The range includes toIndex and is cut to the rows that exist: of 10 rows, 8 to 20 visits 8
    // and 9. While a filter is on, the numbers count the filtered rows.
    d->forEachRow(fromIndex, toIndex, [&](VQTagLibRecord& record) {
        if (record.isReadOnly()) return;
        for (const QString& key : keys) {
            const QString text = record.textForKey(key);
            if (!text.isEmpty()) changes += record.setValueAndCheck(transform(text, key), key);
        }
    });
    return changes;
}

int VQTagLibRecordArrayController::fixEncoding(int encoding, const QStringList& keys, int fromIndex,
                                               int toIndex) {
    return changeTexts(keys, fromIndex, toIndex, [encoding](const QString& text, const QString&) {
        return VQStringEncodingRoundTrip(text, encoding);
    });
}

int VQTagLibRecordArrayController::changeCase(int type, const QStringList& keys, int fromIndex, int toIndex) {
    return changeTexts(keys, fromIndex, toIndex,
                       [convert = caseConversion(type)](const QString& text, const QString&) {
                           return QString::fromStdString(convert(text.toStdString()));
                       });
}

int VQTagLibRecordArrayController::removeExtraSpacesInKeys(const QStringList& keys, int fromIndex,
                                                           int toIndex) {
    return changeTexts(keys, fromIndex, toIndex, [](const QString& text, const QString& key) {
        // A key that names no field gives its text back unchanged.
        const std::optional<lorimel::Field> field = lorimel::Field::named(key);
        return field ? lorimel::withoutExtraSpaces(text, *field) : text;
    });
}

int VQTagLibRecordArrayController::removeExtraCharactersInKeys(const QStringList& keys, int fromIndex,
                                                               int toIndex) {
    return changeTexts(keys, fromIndex, toIndex, [](const QString& text, const QString& key) {
        // A file name keeps its leading number: " 07 Song " becomes "07 Song". Other texts lose
        // the number first, so the clean-up works on what follows it.
        if (key == "filename"_L1) return text.trimmed();
        return QString::fromStdString(VQTagLibImportCleanName(VQTextStripLeadingNumber(text.toStdString())));
    });
}

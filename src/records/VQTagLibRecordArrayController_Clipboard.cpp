#include <algorithm>
#include <atomic>

#include "appkit/data/Images.h"
#include "core/Path.h"
#include "records/TextLines.h"
#include "records/VQTagLibRecordArrayController_Private.h"
#include "tags/VQTagFile.h"

using namespace Qt::StringLiterals;

using Content = VQTagLibClipboardContent;

namespace {

const QString imageKey = u"image"_s;

// Decoded pictures are large. Those beyond stay in their files, from which a later paste reads them.
constexpr qsizetype mostBytesOfPictures = 256 * 1024 * 1024;

// What the text of a copy holds for a picture.
QString nameOfNextImage() {
    static std::atomic<unsigned> last = 0;
    return imageKey + QString::number(++last, 16);
}

// Adds the first line of the value, without what would break the grid. False when a paste of the text would
// not bring the value back.
bool appendCell(QString& text, const QString& value) {
    const QString line = VQTextFirstLine(value).remove(u'\t').remove(QChar(0));
    text += line;
    return line.size() == value.size() &&
           (line.isEmpty() || !(line.front().isSpace() || line.back().isSpace()));
}

// Puts the picture itself where the path of its song was, so that all songs it goes into share it. A path
// whose picture is no longer there stays and is refused.
void readPicture(QVariant& value) {
    QImage image = value.value<QImage>();
    if (value.typeId() == QMetaType::QByteArray)
        if (const auto file = VQTagFile::createWithPath(value.toByteArray().toStdString()))
            image = file->getimg();
    if (!image.isNull()) value = VQNSImageResetDPI(image);
}

// Any program's line ends become "\n". One at the end adds no line, except to a text that was copied here.
QString linesOf(const Content& content) {
    QString text = content.text;
    text.replace("\r\n"_L1, "\n"_L1).replace(u'\r', u'\n');
    if (!content.isOwn && text.endsWith(u'\n')) text.chop(1);
    return text;
}

} // namespace

Content VQTagLibRecordArrayController::copyValues(const QStringList& identifiers, const QList<int>& rows,
                                                  const VQTagLibRecord* selectedObject,
                                                  bool keepsPictures) const {
    Content content;
    content.isOwn = true;
    qsizetype room = keepsPictures ? mostBytesOfPictures : 0;
    const auto pictureOf = [&](VQTagLibRecord& record) -> QVariant {
        const bool isChosen = &record == selectedObject || content.image.isNull();
        const bool isRead = isChosen || room > 0 || record.isModified(imageKey);
        const QImage image = isRead ? record.image() : QImage();
        if (image.isNull()) return QByteArray::fromStdString(record.path());
        if (isChosen) content.image = image;
        room -= image.sizeInBytes();
        return image;
    };

    int line = 0;
    for (const int row : rows) {
        const VQTagLibRecordPtr record = objectAtIndexSafe(row);
        if (!record) continue;
        if (line > 0) content.text += u'\n';
        for (int column = 0; column < identifiers.size(); ++column) {
            if (column > 0) content.text += u'\t';
            if (identifiers[column] != imageKey) {
                const QString value = record->textForKey(identifiers[column]);
                if (!appendCell(content.text, value)) content.fullValues[{line, column}] = value;
            } else if (record->hasImage()) {
                content.text += nameOfNextImage();
                content.fullValues[{line, column}] = pictureOf(*record);
            }
        }
        record->unloadTag();
        ++line;
    }
    content.count = line * int(identifiers.size());
    return content;
}

Content VQTagLibRecordArrayController::copyFiles(const QList<int>& rows) const {
    Content content;
    for (const int row : rows) {
        const VQTagLibRecordPtr record = objectAtIndexSafe(row);
        if (!record) continue;
        ++content.count;
        content.files.push_back(record->path());
        content.text += QString::fromStdString(VQPath::GetFullFileNameFromPath(record->path())) + u'\n';
    }
    return content;
}

bool VQTagLibRecordArrayController::paste(const Content& content, const QStringList& identifiers,
                                          const QStringList& identifiersRest, const QList<int>& rows,
                                          PasteResult& result, const PasteRefusal& refusal) {
    if (identifiers.isEmpty() || rows.isEmpty()) return false;
    const QString text = linesOf(content);
    QList<QStringView> lines;
    if (!text.isNull()) lines = QStringView(text).split(u'\n');
    auto fullValues = content.fullValues;
    // A picture from elsewhere comes with its name or address.
    const bool wantsImage = lines.isEmpty() || (identifiers.first() == imageKey && !text.contains(u'\t'));
    if (wantsImage && !content.image.isNull() && fullValues.isEmpty()) {
        lines = {QStringView()};
        fullValues[{0, 0}] = content.image;
    }
    if (lines.isEmpty()) return false;

    // A single cell grows to the size of what is pasted.
    QList<int> targetRows = rows;
    QStringList columns = identifiers;
    if (rows.size() == 1 && identifiers.size() == 1) {
        for (int row = rows.first() + 1; row < arrangedCount() && targetRows.size() < lines.size(); ++row)
            targetRows.append(row);
        if (!identifiersRest.isEmpty()) columns = identifiersRest;
    }

    int next = 0;
    for (const int row : targetRows) {
        const VQTagLibRecordPtr record = objectAtIndexSafe(row);
        if (!record) continue;
        const int line = next++ % int(lines.size());
        result.maxRowShift = std::max(result.maxRowShift, row - rows.first());
        if (!record->isEditable()) {
            ++result.readOnlySkipped;
            if (refusal) refusal(record, columns.first(), row, {});
            continue;
        }
        const QList<QStringView> cells = lines[line].split(u'\t');
        for (int column = 0; column < std::min(cells.size(), columns.size()); ++column) {
            result.maxColShift = std::max(result.maxColShift, column);
            QVariant value = cells[column].trimmed().toString();
            if (const auto full = fullValues.find({line, column}); full != fullValues.end()) {
                if (columns[column] == imageKey) readPicture(*full);
                value = *full;
            }
            const QString message = pasteCell(value, *record, columns[column], result);
            if (refusal && !message.isEmpty()) refusal(record, columns[column], row, message);
        }
        record->unloadTag();
    }
    return true;
}

// Answers why the cell refuses the value. Read-only columns come without an identifier: they take their cell
// and drop it.
QString VQTagLibRecordArrayController::pasteCell(QVariant value, VQTagLibRecord& record,
                                                 const QString& identifier, PasteResult& result) {
    const bool isPicture = value.typeId() != QMetaType::QString;
    if (identifier.isEmpty() || (isPicture && identifier != imageKey)) return {};
    QString message;
    if (!record.isEditable(identifier, &message)) {
        ++result.readOnlySkipped;
        return message;
    }
    if (!record.validateValue(value, identifier, &message)) return message;
    ++result.accepted;
    result.changed += record.setValueAndCheck(value, identifier);
    return {};
}

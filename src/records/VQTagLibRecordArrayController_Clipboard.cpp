#include <QUrl>
#include <atomic>

#include "appkit/data/Images.h"
#include "core/Path.h"
#include "core/Url.h"
#include "records/TextLines.h"
#include "records/VQTagLibRecordArrayController_Private.h"
#include "tags/VQTagFile.h"

using namespace Qt::StringLiterals;

using Matrix = QList<QVariantList>;

namespace {

const QString imageKey = u"image"_s;

// What the text of a copy holds for a picture.
QString nameOfNextImage() {
    static std::atomic<unsigned> last = 0;
    return imageKey + QString::number(++last, 16);
}

// A cell of the text must not break the grid.
QString cellText(const QString& value) {
    return VQTextFirstLine(value).remove(u'\t').remove(QChar(0));
}

QUrl urlOfFile(const std::string& path) {
    return QUrl::fromEncoded(QByteArray::fromStdString(VQCFURLFromPath(path)));
}

QImage imageOfSong(const QUrl& url) {
    const auto file = VQTagFile::createWithPath(VQURLToPath(url.toEncoded().toStdString()));
    return file ? file->getimg() : QImage();
}

bool isPicture(const QVariant& cell) {
    return cell.typeId() == QMetaType::QImage || cell.typeId() == QMetaType::QUrl;
}

// Leaves the picture itself in the cell: all songs that it goes into share it. An address whose picture is
// no longer there stays and is refused.
void readPicture(QVariant& cell) {
    const QImage image = cell.typeId() == QMetaType::QUrl ? imageOfSong(cell.toUrl()) : cell.value<QImage>();
    if (!image.isNull()) cell = VQNSImageResetDPI(image);
}

// Lines of cells between tabs, without the blanks around them.
Matrix pasteMatrixFromText(QString text, int mostRows) {
    Matrix matrix;
    text.replace("\r\n"_L1, "\n"_L1).replace(u'\r', u'\n');
    if (text.endsWith(u'\n')) text.chop(1);
    for (const QString& line : text.split(u'\n')) {
        if (matrix.size() >= std::max(1, mostRows)) break;
        QVariantList cells;
        for (const QString& cell : line.split(u'\t')) cells.append(cell.trimmed());
        matrix.append(cells);
    }
    return matrix;
}

bool hasSeveralColumns(const Matrix& matrix) {
    return std::any_of(matrix.begin(), matrix.end(), [](const QVariantList& row) { return row.size() > 1; });
}

Matrix pasteMatrix(const VQTagLibClipboardContent& content, bool isForImages, int mostRows) {
    if (!content.fullValues.isEmpty()) return content.fullValues;
    const Matrix matrix = content.text.isNull() ? Matrix() : pasteMatrixFromText(content.text, mostRows);
    const bool wantsImage = matrix.isEmpty() || (isForImages && !hasSeveralColumns(matrix));
    return wantsImage && !content.image.isNull() ? Matrix{{content.image}} : matrix;
}

} // namespace

VQTagLibClipboardContent VQTagLibRecordArrayController::copyValues(
    const QStringList& identifiers, const QList<int>& rows, const VQTagLibRecord* selectedObject) const {
    VQTagLibClipboardContent content;
    QStringList lines;
    bool isAllInText = true;
    for (const int row : rows) {
        const VQTagLibRecordPtr record = objectAtIndexSafe(row);
        if (!record) continue;
        QStringList cells;
        QVariantList values;
        for (const QString& identifier : identifiers) {
            ++content.count;
            if (identifier != imageKey) {
                const QString text = record->textForKey(identifier);
                cells.append(cellText(text));
                values.append(text);
                isAllInText = isAllInText && cells.last().trimmed() == text;
                continue;
            }
            isAllInText = false;
            // Only one picture is read now: those of many songs would fill the memory.
            const bool isChosen = record.get() == selectedObject || content.image.isNull();
            const QImage image = isChosen || record->isModified(imageKey) ? record->image() : QImage();
            if (isChosen && !image.isNull()) content.image = image;
            cells.append(record->hasImage() ? nameOfNextImage() : QString());
            values.append(!record->hasImage() ? QVariant()
                          : image.isNull()    ? QVariant(urlOfFile(record->path()))
                                              : QVariant(image));
        }
        lines.append(cells.join(u'\t'));
        content.fullValues.append(values);
        record->unloadTag();
    }
    content.text = lines.join(u'\n');
    if (isAllInText) content.fullValues.clear();
    return content;
}

VQTagLibClipboardContent VQTagLibRecordArrayController::copyFiles(const QList<int>& rows) const {
    VQTagLibClipboardContent content;
    for (const int row : rows) {
        const VQTagLibRecordPtr record = objectAtIndexSafe(row);
        if (!record) continue;
        ++content.count;
        content.files.push_back(record->path());
        content.text += QString::fromStdString(VQPath::GetFullFileNameFromPath(record->path())) + u'\n';
        record->unloadTag();
    }
    return content;
}

bool VQTagLibRecordArrayController::paste(const VQTagLibClipboardContent& content,
                                          const QStringList& identifiers, const QStringList& identifiersRest,
                                          const QList<int>& rows, PasteResult& result,
                                          const PasteRefusal& refusal) {
    if (identifiers.isEmpty() || rows.isEmpty()) return false;
    Matrix matrix = pasteMatrix(content, identifiers.first() == imageKey, arrangedCount());
    if (matrix.isEmpty()) return false;

    // A single cell grows to the size of what is pasted.
    QList<int> targetRows = rows;
    QStringList columns = identifiers;
    if (rows.size() == 1 && identifiers.size() == 1) {
        for (int row = rows.first() + 1; row < arrangedCount() && targetRows.size() < matrix.size(); ++row)
            targetRows.append(row);
        if (!identifiersRest.isEmpty()) columns = identifiersRest;
    }

    const auto refuse = [&](const VQTagLibRecordPtr& record, const QString& column, int row,
                            const QString& message) {
        if (refusal && !message.isEmpty()) refusal(record, column, row, message);
    };
    qsizetype line = 0;
    for (const int row : targetRows) {
        const VQTagLibRecordPtr record = objectAtIndexSafe(row);
        if (!record) continue;
        QVariantList& cells = matrix[line++ % matrix.size()];
        result.maxRowShift = std::max(result.maxRowShift, row - rows.first());
        QString message;
        if (!record->isEditable(&message)) {
            ++result.readOnlySkipped;
            refuse(record, columns.first(), row, message);
            continue;
        }
        for (int column = 0; column < std::min(cells.size(), columns.size()); ++column) {
            result.maxColShift = std::max(result.maxColShift, column);
            pasteCell(cells[column], record, columns[column], result,
                      [&](const QString& text) { refuse(record, columns[column], row, text); });
        }
        record->unloadTag();
    }
    return true;
}

// Read-only columns come without an identifier: they take their cell and drop it.
void VQTagLibRecordArrayController::pasteCell(QVariant& cell, const VQTagLibRecordPtr& record,
                                              const QString& identifier, PasteResult& result,
                                              const std::function<void(const QString&)>& refuse) {
    if (identifier.isEmpty() || (isPicture(cell) && identifier != imageKey)) return;
    QString message;
    if (!record->isEditable(identifier, &message)) {
        ++result.readOnlySkipped;
        return refuse(message);
    }
    if (isPicture(cell)) readPicture(cell);
    QVariant value = cell;
    if (!record->validateValue(value, identifier, &message)) return refuse(message);
    ++result.accepted;
    result.changed += record->setValueAndCheck(value, identifier);
}

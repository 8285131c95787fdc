#include <algorithm>
#include <atomic>

#include "core/Job.h"
#include "core/Path.h"
#include "core/TextLines.h"
#include "pictures/Images.h"
#include "records/VQTagLibRecordArrayController_Private.h"
#include "tags/VQTagFile.h"

using namespace Qt::StringLiterals;

using Content = VQTagLibClipboardContent;
using lorimel::Field;

namespace {

const QString imageKey = u"image"_s;

// Decoded pictures are large. Those beyond stay in their files, from which a later paste reads them.
constexpr qsizetype mostBytesOfPictures = 256 * 1024 * 1024;

// What the text of a copy holds for a picture.
QString nameOfNextImage() {
    static std::atomic<unsigned> last = 0;
    return imageKey + QString::number(++last, 16);
}

// The texts of one record after another. Most cells of a large table are empty: the record tells the others.
class CellReader {
  public:
    explicit CellReader(const QStringList& identifiers)
        : m_identifiers(identifiers), m_columns(Field::count, -1) {
        for (int column = 0; column < identifiers.size(); ++column)
            if (const std::optional<Field> field = Field::named(identifiers[column]))
                m_columns[field->index()] = column;
            else
                m_factColumns.append(column);
    }
    QStringList& cellsOf(const VQTagLibRecord& record) {
        m_cells.fill(QString(), m_identifiers.size());
        record.song().visitTexts([&](Field field, const QString& text) {
            if (const int column = m_columns[field.index()]; column >= 0) m_cells[column] = text;
        });
        for (const int column : m_factColumns) m_cells[column] = record.textForKey(m_identifiers[column]);
        return m_cells;
    }

  private:
    const QStringList& m_identifiers;
    QList<int> m_columns; // by field
    QList<int> m_factColumns;
    QStringList m_cells;
};

// Adds the first line of the value, without what would break the grid. False when a paste of the text would
// not bring the value back.
bool appendCell(QString& text, const QString& value) {
    const QString line = VQTextFirstLine(value).remove(u'\t').remove(QChar(0));
    text += line;
    return line.size() == value.size() &&
           (line.isEmpty() || !(line.front().isSpace() || line.back().isSpace()));
}

constexpr int linesOfPart = 500; // for one processor at a time

struct CopiedLines {
    QString text;
    QHash<std::pair<int, int>, QVariant> fullValues;
};

CopiedLines copyLines(const VQTagLibRecordArrayController::Records& records, const QStringList& identifiers,
                      int firstLine) {
    CopiedLines lines;
    CellReader reader(identifiers);
    const int imageColumn = int(identifiers.indexOf(imageKey));
    for (int line = 0; line < records.size(); ++line) {
        QStringList& cells = reader.cellsOf(*records[line]);
        if (imageColumn >= 0 && records[line]->hasImage()) cells[imageColumn] = nameOfNextImage();
        if (line > 0) lines.text += u'\n';
        for (int column = 0; column < cells.size(); ++column) {
            if (column > 0) lines.text += u'\t';
            if (!appendCell(lines.text, cells[column]))
                lines.fullValues[{firstLine + line, column}] = cells[column];
        }
    }
    return lines;
}

// Puts the picture itself where the path of its song was, so that all songs it goes into share it. A path
// whose picture is no longer there stays and is refused.
void readPicture(QVariant& value) {
    QImage image = value.value<QImage>();
    if (value.typeId() == QMetaType::QByteArray)
        if (const auto file = VQTagFile::createWithPath(value.toByteArray().toStdString()))
            image = file->getimg().image();
    if (!image.isNull()) value = VQNSImageResetDPI(image);
}

// What a paste brings, line by line.
class PastedCells {
  public:
    PastedCells(const Content& content, bool isForImages)
        : m_text(content.text), m_fullValues(content.fullValues) {
        m_text.replace("\r\n"_L1, "\n"_L1).replace(u'\r', u'\n');
        // Other programs end their last line, too.
        if (!content.isOwn && m_text.endsWith(u'\n')) m_text.chop(1);
        if (!m_text.isNull()) m_lines = QStringView(m_text).split(u'\n');
        // A picture from elsewhere comes with its name or address.
        const bool wantsImage = m_lines.isEmpty() || (isForImages && !m_text.contains(u'\t'));
        if (!wantsImage || content.image.isNull() || !m_fullValues.isEmpty()) return;
        m_lines = {QStringView()};
        m_fullValues[{0, 0}] = content.image;
    }
    int lineCount() const { return int(m_lines.size()); }

    // At most one for each column.
    QVariantList cellsOfLine(int line, const QStringList& columns) {
        QVariantList cells;
        for (const QStringView text : m_lines[line].split(u'\t')) {
            const int column = int(cells.size());
            if (column == columns.size()) break;
            const auto full = m_fullValues.find({line, column});
            if (full == m_fullValues.end()) {
                cells.append(text.trimmed().toString());
            } else {
                if (columns[column] == imageKey) readPicture(*full);
                cells.append(*full);
            }
        }
        return cells;
    }

  private:
    QString m_text;
    QList<QStringView> m_lines;
    QHash<std::pair<int, int>, QVariant> m_fullValues;
};

} // namespace

Content VQTagLibRecordArrayController::copyValues(const QStringList& identifiers, const QList<int>& rows,
                                                  const VQTagLibRecord* selectedObject,
                                                  bool keepsPictures) const {
    Records records;
    for (const int row : rows)
        if (const VQTagLibRecordPtr record = objectAtIndexSafe(row)) records.append(record);

    Content content;
    content.isOwn = true;
    content.count = int(records.size() * identifiers.size());
    std::vector<CopiedLines> parts((records.size() + linesOfPart - 1) / linesOfPart);
    VQProcessInterfaceStd job;
    lorimel::inOrder(
        job, int(parts.size()),
        [&](int part) {
            const int first = part * linesOfPart;
            parts[part] = copyLines(records.mid(first, linesOfPart), identifiers, first);
        },
        [&](int part) {
            if (part > 0) content.text += u'\n';
            content.text += std::exchange(parts[part].text, {});
            content.fullValues.insert(parts[part].fullValues);
        });

    const int column = int(identifiers.indexOf(imageKey));
    qsizetype room = keepsPictures ? mostBytesOfPictures : 0;
    for (int line = 0; column >= 0 && line < records.size(); ++line) {
        VQTagLibRecord& record = *records[line];
        if (!record.hasImage()) continue;
        const bool isChosen = &record == selectedObject || content.image.isNull();
        const bool isRead = isChosen || room > 0 || record.isModified(imageKey);
        const QImage image = isRead ? record.image() : QImage();
        QVariant& value = content.fullValues[{line, column}];
        value = image.isNull() ? QVariant(QByteArray::fromStdString(record.path())) : QVariant(image);
        if (isChosen && !image.isNull()) content.image = image;
        room -= image.sizeInBytes();
    }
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
    PastedCells pasted(content, identifiers.first() == imageKey);
    if (pasted.lineCount() == 0) return false;

    // A single cell grows to the size of what is pasted.
    QList<int> targetRows = rows;
    QStringList columns = identifiers;
    if (rows.size() == 1 && identifiers.size() == 1) {
        for (int row = rows.first() + 1; row < arrangedCount() && targetRows.size() < pasted.lineCount();
             ++row)
            targetRows.append(row);
        if (!identifiersRest.isEmpty()) columns = identifiersRest;
    }

    int next = 0;
    for (const int row : targetRows) {
        const VQTagLibRecordPtr record = objectAtIndexSafe(row);
        if (!record) continue;
        const int line = next++ % pasted.lineCount();
        result.maxRowShift = std::max(result.maxRowShift, row - rows.first());
        if (!record->isEditable()) {
            ++result.readOnlySkipped;
            if (refusal) refusal(record, columns.first(), row, {});
            continue;
        }
        const QVariantList cells = pasted.cellsOfLine(line, columns);
        result.maxColShift = std::max(result.maxColShift, int(cells.size()) - 1);
        for (int column = 0; column < cells.size(); ++column) {
            const QString message = pasteCell(cells[column], *record, columns[column], result);
            if (refusal && !message.isEmpty()) refusal(record, columns[column], row, message);
        }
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

/*
 * Turns cells of songs into text and puts such text, or that of other programs, back into songs.
 * copyCells writes lines and tabs in parts of 500 songs and keeps in fullValues, by line and
 * column, what the plain text would lose, pictures among it. PastedCells splits the text again and
 * takes in those full values; pasteLine then handles one song and prefers the full value of a
 * place to its text. Places count lines over the whole copy, so both sides must split the text
 * alike.
 */
#include "commands/CopiedCells.h"

#include <algorithm>
#include <atomic>

#include "columns/VQTagLibTableColumn.h"
#include "files/Path.h"
#include "jobs/Job.h"
#include "text/TextLines.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr Field image = "image";

// Those beyond stay in their files, from which a later paste reads them.
constexpr qsizetype mostBytesOfPictures = 256 * 1024 * 1024;

// What the text of a copy holds for a picture: "image1f".
constexpr QLatin1StringView startOfImageName("image");

// The counter is atomic because parts of a copy may call this at the same time; the numbers need
// not follow the order of the lines. The 31st call gives "image1f".
QString nameOfNextImage() {
    static std::atomic<unsigned> last = 0;
    return startOfImageName + QString::number(++last, 16);
}

bool isNameOfImage(const QString& text) {
    bool isNumber = false;
    (void)text.mid(startOfImageName.size()).toUInt(&isNumber, 16);
    return isNumber && text.startsWith(startOfImageName);
}

// The texts of one song after another. Most cells of a large table are empty: the song tells the others.
class CellReader {
  public:
    explicit CellReader(const Columns& columns) : m_all(columns), m_columns(Field::count, -1) {
        for (int column = 0; column < columns.size(); ++column)
            if (const std::optional<Field> field = columns[column]->field)
                m_columns[field->index()] = column;
            else
                m_factColumns.append(column);
    }
    QStringList& cellsOf(const Song& song) {
        // Also clears what the song before left, since the list is used again. The result is valid
        // only until the next call.
        m_cells.fill(QString(), m_all.size());
        song.visitTexts([&](Field field, const QString& text) {
            if (const int column = m_columns[field.index()]; column >= 0) m_cells[column] = text;
        });
        for (const int column : m_factColumns) m_cells[column] = m_all[column]->textOf(song);
        if (const int column = m_columns[image.index()]; column >= 0 && song.hasPicture())
            m_cells[column] = nameOfNextImage();
        return m_cells;
    }

  private:
    const Columns& m_all;
    QList<int> m_columns; // by field
    QList<int> m_factColumns;
    QStringList m_cells;
};

// The first line of the value, without what would break the grid.
QString lineInText(const QString& value) {
    return VQTextFirstLine(value).remove(u'\t').remove(QChar(0));
}

// False when a paste of the text would not bring the value back.
bool appendCell(QString& text, const QString& value) {
    const QString line = lineInText(value);
    text += line;
    // The line was made only by leaving things out, so an equal length means an equal text. Spaces
    // at the ends count as a loss, because pasteLine trims: " a" would come back as "a".
    return line.size() == value.size() &&
           (line.isEmpty() || !(line.front().isSpace() || line.back().isSpace()));
}

qsizetype sizeOf(const Picture& picture) {
    return picture.file().isEmpty() ? picture.image().sizeInBytes() : picture.file().size();
}

constexpr int linesOfPart = 500; // for one processor at a time

CopiedCells copyLines(const QList<Song>& songs, const Columns& columns, int firstLine) {
    CopiedCells lines;
    CellReader reader(columns);
    for (int line = 0; line < songs.size(); ++line) {
        const QStringList& cells = reader.cellsOf(songs[line]);
        if (line > 0) lines.text += u'\n';
        for (int column = 0; column < cells.size(); ++column) {
            if (column > 0) lines.text += u'\t';
            if (!appendCell(lines.text, cells[column]))
                lines.fullValues[{firstLine + line, column}] = cells[column];
        }
    }
    return lines;
}

} // namespace

CopiedCells copyCells(VQProcessInterface& job, const QList<Song>& songs, const Columns& columns, int chosen,
                      bool keepsPictures) {
    // A single empty cell is a text, too.
    CopiedCells copied{.text = u""_s, .isOwn = true, .count = int(songs.size() * columns.size())};
    // Rounds up: 1001 songs make (1001 + 499) / 500 = 3 parts, and no songs make none.
    std::vector<CopiedCells> parts((songs.size() + linesOfPart - 1) / linesOfPart);
    inOrder(
        job, int(parts.size()),
        [&](int part) {
            const int first = part * linesOfPart;
            parts[part] = copyLines(songs.mid(first, linesOfPart), columns, first);
        },
        [&](int part) {
            // copyLines sets no break after its last line, so parts need one between them. The
            // text is moved out, which frees that of each part once it is joined.
            if (part > 0) copied.text += u'\n';
            copied.text += std::exchange(parts[part].text, {});
            copied.fullValues.insert(parts[part].fullValues);
        });

    const int column = int(columns.indexOf(&VQTagLibTableColumn::of(image)));
    qsizetype room = keepsPictures ? mostBytesOfPictures : 0;
    for (int line = 0; column >= 0 && line < songs.size(); ++line) {
        const Song& song = songs[line];
        if (!song.hasPicture()) continue;
        // Until a picture was found each line counts as chosen, so the first one that can be read
        // stands in when the chosen line has none; the chosen line replaces it later.
        const bool isChosen = line == chosen || copied.image.isEmpty();
        // An edited picture must be read, as the file does not hold it yet. The room is tested
        // before the read and may go below zero: after 200 MB, 56 remain, so one of 100 MB is
        // still kept and the next is left in its file.
        const bool isRead = isChosen || room > 0 || song.edited().contains(image);
        const Picture picture = isRead ? song.picture() : Picture();
        const PictureSource source =
            picture.isNull() ? PictureSource{.files = {song.path()}} : PictureSource{.picture = picture};
        copied.fullValues[{line, column}] = QVariant::fromValue(source);
        if (isChosen && !picture.isNull()) copied.image = source;
        room -= sizeOf(picture);
    }
    return copied;
}

CopiedCells copyFiles(const QList<Song>& songs) {
    CopiedCells copied{.count = int(songs.size())};
    for (const Song& song : songs) {
        copied.files.push_back(song.path());
        copied.text += QString::fromStdString(VQPath::GetFullFileNameFromPath(song.path())) + u'\n';
    }
    return copied;
}

PastedCells::PastedCells(const CopiedCells& cells, bool isForImages)
    : m_text(cells.text), m_isOwn(cells.isOwn), m_hasLinesOnly(cells.hasLinesOnly) {
    // Pairs go first, or each "\r\n" would become two line breaks.
    m_text.replace("\r\n"_L1, "\n"_L1).replace(u'\r', u'\n');
    // Other programs end their last line, too.
    if (!m_isOwn && m_text.endsWith(u'\n')) m_text.chop(1);
    // A null text has no lines at all, while an empty one gives a single empty cell. The lines are
    // views into m_text, which must not change from here on.
    if (!m_text.isNull()) m_lines = QStringView(m_text).split(u'\n');
    for (auto value = cells.fullValues.begin(); value != cells.fullValues.end(); ++value)
        take(value.key(), *value);
    // A picture from elsewhere comes with its name or address.
    const bool wantsImage = m_lines.isEmpty() || (isForImages && !m_text.contains(u'\t'));
    if (!wantsImage || cells.image.isEmpty() || m_isOwn) return;
    // One empty line gives pasteLine a cell at {0, 0} to which the picture can belong.
    m_lines = {QStringView()};
    take({0, 0}, QVariant::fromValue(cells.image));
}

void PastedCells::take(const std::pair<int, int>& place, const QVariant& value) {
    if (value.typeId() == QMetaType::QString) {
        m_longTexts[place] = value.toString();
        return;
    }
    auto copied = std::make_unique<CopiedPicture>();
    copied->source = value.value<PictureSource>();
    m_filesToRead += copied->source.countToRead();
    m_pictures[place] = std::move(copied);
}

// All songs that it goes into share it.
const Picture& PastedCells::read(CopiedPicture& copied) {
    // Read at the first need; other threads that ask for the same picture wait here for it.
    std::call_once(copied.isRead, [&] { copied.picture = copied.source.read(); });
    return copied.picture;
}

// Most cells of a table that was corrected elsewhere are as they were. Its text has no room for other lines,
// nor for pictures.
bool PastedCells::comesBack(QStringView pasted, const QString& value, const Song& song,
                            const VQTagLibTableColumn& column) const {
    if (column.field == image)
        return song.hasPicture() ? m_hasLinesOnly && isNameOfImage(value) : value.isEmpty();
    const QString text = column.textOf(song);
    if (value == text) return true;
    // An empty value is a wish to clear the cell, not a shortened text, so only an exact match
    // counts as unchanged.
    if (!m_hasLinesOnly || value.isEmpty()) return false;
    // "One\nTwo" is copied as "One", and pasting that keeps both lines. A text of one line is
    // compared untrimmed, so taking a space off its end counts as a change.
    return text.contains(u'\n') ? value == lineInText(text).trimmed() : pasted == lineInText(text);
}

PastedCells::Line PastedCells::pasteLine(int line, Song& song, const Columns& columns) const {
    Line pasted;
    for (const QStringView text : m_lines[line].split(u'\t')) {
        if (pasted.width == columns.size()) break;
        const VQTagLibTableColumn* const column = columns[pasted.width];
        // The width moves on before any continue, so skipped cells keep their place, too.
        const std::pair place(line, pasted.width++);
        const auto picture = m_pictures.find(place);
        const bool isPicture = picture != m_pictures.end();
        const std::optional<Field> field = column ? column->field : std::nullopt;
        if (!column || (isPicture && field != image)) continue;

        const auto longText = m_longTexts.find(place);
        QString value = longText == m_longTexts.end() ? text.trimmed().toString() : *longText;
        // Stands before the test for read-only columns, so values that come back unchanged there
        // are not refused.
        if (!isPicture && comesBack(text, value, song, *column)) {
            ++pasted.accepted;
            continue;
        }
        QString why = field ? QString() : u"Column '{{TITLE}}' is read-only."_s;
        if (!field || !song.isEditable(*field, &why)) {
            ++pasted.readOnly;
            pasted.refusals.push_back({column, why});
            continue;
        }
        if (!m_isOwn && column->row.kind != ColumnRow::Kind::Multiline) value = textInOneLine(value);
        if (isPicture && !read(*picture->second).isNull())
            song.setPicture(picture->second->picture);
        else if (field == image && (isPicture || !value.isEmpty()))
            why = u"Image is required for Artwork."_s;
        else if (field == image)
            song.setPicture({});
        else if (song.accept(*field, value, &why))
            song.set(*field, value);
        // An empty reason is the sign of success, so accept has to give one when it refuses.
        if (why.isEmpty())
            ++pasted.accepted;
        else
            pasted.refusals.push_back({column, why});
    }
    return pasted;
}

} // namespace lorimel

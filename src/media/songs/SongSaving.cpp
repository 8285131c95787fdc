#include <chrono>
#include <functional>
#include <stdexcept>
#include <thread>

#include "files/FilePlace.h"
#include "files/FileRename.h"
#include "files/Path.h"
#include "jobs/Job.h"
#include "songs/FieldTexts.h"
#include "songs/SongData.h"
#include "songs/TagMemory.h"
#include "tags/TagFormats.h"
#include "tags/TagText.h"
#include "tags/VQTagFile.h"
#include "tags/WholeFile.h"

namespace lorimel {

namespace {

// The value of the cell as the file holds it.
std::string fileText(const Song& song, Field field) {
    const QString text = song.text(field);
    switch (field.row().form) {
        case FieldRow::Flag:
            return cellTextToBoolStringValue(text).toStdString();
        case FieldRow::Advisory:
            return cellTextToTunesAdvisoryValue(text).toStdString();
        default:
            return text.toStdString();
    }
}

// What a file holds and nobody could type stays as it is there.
bool isTypable(const Song& song, Field field) {
    const FieldRow::Form form = field.row().form;
    const bool isChecked = form == FieldRow::Number || form == FieldRow::Tempo || form == FieldRow::Date;
    return !isChecked || song.accept(field, song.text(field));
}

// Both halves have one place. One that is not written stays as it is in the file.
void writePair(const Song& song, const Fields& written, Field number, VQTagFile& file) {
    const Field total = Field::at(number.index() + 1);
    if (!written.contains(number) && !written.contains(total)) return;
    IntPair pair = VQIntPairParse(file.getTagValue(number.row().tagKey));
    if (written.contains(number)) pair.number = int(parseInt(song.text(number).toStdString()));
    if (written.contains(total)) pair.total = int(parseInt(song.text(total).toStdString()));
    file.setTagValue(VQIntPairFormat(pair), number.row().tagKey);
}

void writeTexts(const Song& song, const Fields& written, VQTagFile& file) {
    for (int index = 0; index < Field::textCount; ++index) {
        const Field field = Field::at(index);
        const FieldRow& row = field.row();
        if (row.form == FieldRow::Pair)
            writePair(song, written, field, file);
        else if (row.tagKey && row.form != FieldRow::PairTotal && written.contains(field) &&
                 isTypable(song, field))
            file.setTagValue(fileText(song, field), row.tagKey);
    }
}

void writeArtwork(VQTagLibArtworkRecord artwork, VQTagFile& file) {
    const Picture picture = artwork.imageWithTagProvider([&] { return &file; });
    // Without a picture the artwork would be removed: a damaged one stays as it is.
    if (!picture.isNull() || !artwork.hasImage()) file.setimg(picture, &artwork.imageAttributes());
}

// Whoever has the song open to write has it first. Then the change is made to what stands there now.
std::unique_ptr<VQTagFile> changeFile(const FileMark& mark, const std::function<bool(VQTagFile&)>& change) {
    using std::chrono::steady_clock;
    constexpr std::chrono::seconds longestWait(3);
    constexpr std::chrono::milliseconds pause(20);
    for (const auto end = steady_clock::now() + longestWait;; std::this_thread::sleep_for(pause)) try {
            std::unique_ptr<VQTagFile> file = VQTagFile::createForSaving(mark);
            if (change(*file)) return file;
            if (file->isOvertaken()) throw FileInUse();
            throw std::runtime_error(file->error().toStdString());
        } catch (const FileInUse&) {
            if (steady_clock::now() > end) throw;
        }
}

} // namespace

bool Song::save(unsigned formatFlags, Write what) {
    if (readError() == ReadError::InvalidTags) return false;
    d->error.clear();
    // Without values that were read there is nothing to write, even when the file has come back.
    d->hasWriteError = readError() != ReadError::None;
    if (d->hasWriteError) return false;
    if (what == Write::Edits && edited() == Fields{"filename"}) return true;
    try {
        const std::unique_ptr<VQTagFile> written = write(formatFlags, what);
        const QString name = text("filename");
        readWritten(*written);
        d->wasRepaired = written->wasRepaired();
        if (!isReadOnly()) store("filename", name);
        return true;
    } catch (...) {
        d->error = currentExceptionText();
        d->hasWriteError = true;
        return false;
    }
}

std::unique_ptr<VQTagFile> Song::write(unsigned formatFlags, Write what) {
    // Two fields may share a place in the file: what was edited counts.
    const Fields edited = this->edited();
    if (!formatFlags && edited.contains("tagFormat"))
        formatFlags = VQTagFormatFlagsFromText(text("tagFormat").toStdString());
    const FileMark& mark = std::as_const(d)->file->mark;
    const auto& artwork = std::as_const(d)->artwork;
    const TagMemory memory(mark.stamp.size - mark.soundSize + (artwork ? artwork->newFileSize() : 0));
    return changeFile(mark, [&](VQTagFile& file) {
        if (what == Write::AllShown) {
            writeTexts(*this, Fields::all(), file);
            file.encodeTexts();
        }
        writeTexts(*this, edited, file);
        if (artwork) writeArtwork(*artwork, file);
        return file.save(formatFlags);
    });
}

// It lies where it was written, whatever its path leads to by now.
void Song::readWritten(const VQTagFile& tags) {
    const auto file = std::make_shared<File>();
    file->path = place();
    file->readFacts();
    file->readTags(tags);
    file->path = path();
    show(file);
    if (hasSound()) readSound();
}

bool Song::rename() try {
    d->hasRenameError = false;
    if (!edited().contains("filename")) return true;
    const auto file = std::make_shared<File>(*std::as_const(d)->file);
    if (!file->mark.isOfSameFile(FilePlace(place()).stamp())) VQTagFile::createForSaving(file->mark);
    file->mark.path = renameFileWithName(place(), text("filename"));
    file->path = VQPathJoin::JoinEntry(VQPath::GetFolderFromPath(path()),
                                       VQPath::GetFullFileNameFromPath(file->mark.path));
    file->texts.set("filename", QString::fromStdString(VQPath::GetFileNameFromPath(file->path)));
    d->file = file;
    d->edits.remove("filename");
    return true;
} catch (const FileError& error) { // the name stays an edit, the disk may come back
    d->hasRenameError = true;
    d->error = QString::fromUtf8(error.what());
    return false;
}

bool Song::strip() try {
    d->error.clear();
    readWritten(*changeFile(std::as_const(d)->file->mark, [](VQTagFile& file) { return file.strip(); }));
    return true;
} catch (const std::exception& error) {
    // Some tags are such that only a save cannot handle them.
    if (readError() == ReadError::InvalidTags && VQTagLibRemoveAllTags(place())) {
        readAgain(path());
        return true;
    }
    d->error = QString::fromUtf8(error.what());
    return false;
}

} // namespace lorimel

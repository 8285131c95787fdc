/*
 * Writes the cells of a record to its file, renames the file if its name was edited, and loads it
 * again. save() works on a copy of the content and holds fileMutex from start to end, while the
 * content lock is taken only for short steps. Tags go to the old path first, then comes the
 * renaming, then the reload from the path that is now valid. Failures of the two steps are kept
 * apart in hasWriteError and hasRenameError. A second mutex, shared by all records, lets one file
 * be written at a time.
 */
#include "records/FileRename.h"
#include "records/RecordValues.h"
#include "records/VQTagLibRecord_Private.h"
#include "tags/TagFormats.h"
#include "tags/TagText.h"
#include "tags/VQTagFile.h"
#include "tags/WholeFile.h"

using namespace Qt::StringLiterals;

using Content = VQTagLibRecordContent;
using Key = VQTagLibRecordKey;

namespace {

constexpr int fileNameKey = VQTagLibRecordKeyOf("filename"), tagFormatKey = VQTagLibRecordKeyOf("tagFormat");

// Files are written one after another, whoever asks.
std::mutex writingMutex;

// The value of the cell as the file holds it.
std::string fileText(const Content& content, int key) {
    const QString text = content.text(key);
    switch (VQTagLibRecordKeys[key].form) {
        case Key::Flag:
            return cellTextToBoolStringValue(text).toStdString();
        case Key::Advisory:
            return cellTextToTunesAdvisoryValue(text).toStdString();
        // The total is taken from the next key, so its row has to follow the number's row
        // directly. Cells "3" and "12" give the pair {3, 12}.
        case Key::Pair:
            return VQIntPairFormat(
                {int(VQIntParse(text.toStdString())), int(VQIntParse(content.text(key + 1).toStdString()))});
        default:
            return text.toStdString();
    }
}

// What a file holds and nobody could type stays as it is there.
bool isWritable(const Content& content, int key) {
    switch (VQTagLibRecordKeys[key].form) {
        case Key::Number:
        case Key::Tempo:
        case Key::Date:
            return content.normalize(key, content.text(key)).has_value();
        case Key::PairTotal: // written with the number
            return false;
        default:
            return VQTagLibRecordKeys[key].tagKey != 0;
    }
}

// If only the total changes, say from 10 to 12, the number must count as edited too, because the
// total is not written by itself.
bool isEdited(const Content& content, int key) {
    const bool isPair = VQTagLibRecordKeys[key].form == Key::Pair;
    return content.isModified(key) || (isPair && content.isModified(key + 1));
}

// Two fields may share a place in the file: what was edited counts.
void writeTexts(const Content& content, VQTagFile& file, bool onlyEdited) {
    // Unedited cells go first and edited ones second, so an edit overwrites an untouched field in
    // the same place. With onlyEdited the first round writes nothing.
    for (const bool edited : {false, true})
        for (int key = 0; key < VQTagLibRecordKeyCount; ++key)
            if (isWritable(content, key) && isEdited(content, key) == edited && (edited || !onlyEdited))
                file.setTagValue(fileText(content, key), VQTagLibRecordKeys[key].tagKey);
}

void writeArtwork(const Content& content, VQTagFile& file) {
    if (!content.artwork) return;
    // A new format, title or type means writing the artwork again even if the image is the same.
    const bool isDescribedAnew = content.isModified(VQTagLibRecordKeyOf("imageFormat")) ||
                                 content.isModified(VQTagLibRecordKeyOf("imageTitle")) ||
                                 content.isModified(VQTagLibRecordKeyOf("imageType"));
    if (!content.artwork->isModified() && !isDescribedAnew) return;
    VQTagLibArtworkRecord artwork = *content.artwork;
    const QImage image = artwork.imageWithTagProvider([&] { return &file; });
    // Without an image the artwork would be removed: a damaged one stays as it is.
    if (!image.isNull() || !artwork.hasImage()) file.setimg(image, &artwork.imageAttributes());
}

bool writeTags(const Content& content, unsigned formatFlags, bool onlyEdited) {
    const std::unique_ptr<VQTagFile> file = VQTagFile::createWithPath(content.path, VQTagFile::ForWriting);
    if (!file) return false;
    writeTexts(content, *file, onlyEdited);
    writeArtwork(content, *file);
    // Opening and filling the file may overlap with other records; just the final write waits its
    // turn.
    const std::lock_guard lock(writingMutex);
    // Zero is passed when single edits are saved and the tag format is not among them.
    return file->save(onlyEdited && !content.isModified(tagFormatKey) ? 0 : formatFlags);
}

// True if the file name is the single edited text and the artwork is untouched. Then the tags need
// no writing, and renaming alone does the job.
bool isOnlyRenamed(const Content& content) {
    return content.isModified(fileNameKey) && content.loadedTexts.entries().size() == 1 &&
           !(content.artwork && content.artwork->isModified());
}

} // namespace

bool VQTagLibRecord::save() {
    return save(saveFlags());
}

bool VQTagLibRecord::save(unsigned formatFlags) {
    return save(formatFlags, false);
}

// Without edits this succeeds and leaves the file alone.
bool VQTagLibRecord::saveModified() {
    return !isModified() || save(saveFlags(), true);
}

unsigned VQTagLibRecord::saveFlags() const {
    return VQTagFormatFlagsFromText(
        d->read([](const Content& content) { return content.text(tagFormatKey); }).toStdString());
}

bool VQTagLibRecord::save(unsigned formatFlags, bool onlyEdited) {
    const std::lock_guard fileLock(d->fileMutex);
    const Content content = d->read([](const Content& current) { return current; });
    // Returns before the flags are touched, so both keep what an earlier save left in them.
    if (content.loadError == InvalidTags) return false;
    {
        // This Edit has to end before the next one begins: both lock the same mutex.
        Edit edit(*this);
        edit->hasRenameError = false;
        // Without loaded values there is nothing to write, even when the file has come back.
        edit->hasWriteError = content.loadError != NoError;
        if (edit->hasWriteError) return false;
    }
    if (!isOnlyRenamed(content) && !writeTags(content, formatFlags, onlyEdited)) {
        Edit(*this)->hasWriteError = true;
        return false;
    }

    const QString name = content.text(fileNameKey);
    const bool isRenamed = content.isModified(fileNameKey);
    // Empty only if renaming failed; without a new name it is the old path.
    const std::optional<std::string> newPath =
        isRenamed ? VQFileRenameWithName(content.path, name) : content.path;
    // Needed after a failed rename as well, since the tags may have been written by then.
    reload(newPath.value_or(content.path));
    if (newPath) return true;

    Edit edit(*this);
    edit->hasRenameError = !edit->loadError; // a file that is gone cannot be renamed later either
    // The reload has put the real file name into the cell. The wanted one goes back in, so that
    // another attempt, as in retryRenaming(), still has it.
    edit->setText(fileNameKey, name);
    return false;
}

// Edits are lost with the tags, but only when those are really gone.
bool VQTagLibRecord::stripTags() {
    const std::lock_guard fileLock(d->fileMutex);
    const std::string path = this->path();
    {
        // Released before the reload, which writes nothing. On failure the method returns without
        // reloading, and the edits stay.
        const std::lock_guard lock(writingMutex);
        if (!VQTagLibRemoveAllTags(path)) return false;
    }
    reload(path);
    return true;
}

bool VQTagLibRecord::hasWriteError() const {
    return d->read([](const Content& content) { return content.hasWriteError; });
}

bool VQTagLibRecord::hasRenameError() const {
    return d->read([](const Content& content) { return content.hasRenameError; });
}

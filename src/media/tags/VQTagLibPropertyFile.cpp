/*
 * Opens a media file as one of five kinds and keeps its tags as a list of parts, each with its
 * place in the file. Reading asks the parts in their order, while a change goes to every tag
 * concerned, so that they do not contradict each other. A file opened for reading is skimmed at
 * first; whatever changes it calls readWhole before, because open throws the old parts away.
 * Saving changes the stream, reads the tags from it again to see that the edits are there, and
 * only then commits.
 */
#include "tags/VQTagLibPropertyFile.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <stdexcept>

#include "audio/MediaFile.h"
#include "files/FileInfo.h"
#include "files/Path.h"
#include "filetypes/AudioFormat.h"
#include "tags/Bytes.h"
#include "tags/ID3v1Tag.h"
#include "tags/TagText.h"
#include "tags/VQTagLibPropertyFileAIFF.h"
#include "tags/VQTagLibPropertyFileFLAC.h"
#include "tags/VQTagLibPropertyFileMP3.h"
#include "tags/VQTagLibPropertyFileMP4.h"
#include "tags/VQTagLibPropertyFileWAV.h"

namespace lorimel {

using TagLib::ByteVector;

namespace {

struct FileType {
    VQAudioFormat format;
    // The blanks at both ends count too: typeOfExtension searches for the extension with a blank
    // on each side.
    std::string_view extensions; // each between blanks
    std::unique_ptr<VQTagLibPropertyFile> (*create)(const std::string& path, unsigned openFlags);
};

template <typename Kind>
std::unique_ptr<VQTagLibPropertyFile> create(const std::string& path, unsigned openFlags) {
    return std::make_unique<Kind>(path, openFlags);
}

constexpr FileType VQTagFileTypeTable[] = {
    {VQAudioFormat_AIFF, " aif aiff aifc ", create<VQTagLibPropertyFileAIFF>},
    {VQAudioFormat_FLAC, " flac fla ", create<VQTagLibPropertyFileFLAC>},
    {VQAudioFormat_MP3, " mp3 ", create<VQTagLibPropertyFileMP3>},
    {VQAudioFormat_MP4, " m4a m4b m4r m4v mp4 mov 3gp 3g2 m4p ", create<VQTagLibPropertyFileMP4>},
    {VQAudioFormat_WAV, " wav ", create<VQTagLibPropertyFileWAV>},
};

const FileType* typeOfExtension(std::string_view path) {
    std::string extension = VQFileExt::GetLowerExtension(path);
    // Drops leading dots. When nothing else is left, find_first_not_of gives npos and the whole
    // text goes.
    extension.erase(0, extension.find_first_not_of('.'));
    if (extension.empty()) return nullptr;
    // With its blanks, " mp3 " is found but " mp " is not, although "mp" is a part of several
    // entries.
    const std::string wanted = ' ' + extension + ' ';
    const auto* type =
        std::find_if(std::begin(VQTagFileTypeTable), std::end(VQTagFileTypeTable),
                     [&](const FileType& row) { return row.extensions.find(wanted) != row.extensions.npos; });
    return type == std::end(VQTagFileTypeTable) ? nullptr : type;
}

// Finds another kind to try after the one that the name suggests. The content is judged without
// the extension first, and the extension helps only when that tells nothing.
const FileType* typeOfContent(const std::string& path, VQAudioFormat formatByName) {
    FileHead head;
    VQAudioFormat format = VQAudioFormatOfFile(path, {}, &head);
    if (format == VQAudioFormat_Unknown)
        format = VQAudioFormatOfFile(path, VQFileExt::GetLowerExtension(path));
    // An MP3 stream under another name.
    if (format == formatByName && (format == VQAudioFormat_WAV || format == VQAudioFormat_MP4) &&
        head.kind == VQFileFormatMagickType_ID3)
        format = VQAudioFormat_MP3;
    // That kind has failed already, so trying it again would be useless. For a caller that passes
    // Unknown, this is also where unrecognised content ends.
    if (format == formatByName) return nullptr;
    const auto* type = std::find_if(std::begin(VQTagFileTypeTable), std::end(VQTagFileTypeTable),
                                    [&](const FileType& row) { return row.format == format; });
    return type == std::end(VQTagFileTypeTable) ? nullptr : type;
}

std::unique_ptr<VQTagLibPropertyFile> createAs(const FileType* type, const std::string& path,
                                               unsigned openFlags) {
    std::unique_ptr<VQTagLibPropertyFile> file = type ? type->create(path, openFlags) : nullptr;
    // The kind's constructor has tried to read the file by now; one that it could not use is
    // dropped here, so callers get a usable object or null.
    return file && file->isOk() ? std::move(file) : nullptr;
}

std::unique_ptr<VQTagLibPropertyFile> createAs(const FileType* typeByName, const std::string& path,
                                               unsigned openFlags, VQAudioFormat formatByName) {
    if (auto file = createAs(typeByName, path, openFlags)) return file;
    return createAs(typeOfContent(path, formatByName), path, openFlags);
}

// Songs that cannot be read here are damaged. What is no song is none of our business.
bool isHarmlessForFFmpeg(const std::string& path, std::string_view name) {
    const FileType* type = typeOfExtension(name);
    // The extension comes from the name and the bytes from the path, as the two may differ. When
    // nothing can be opened, the answer is false for a known song extension and true for others.
    const auto file =
        createAs(type, path, VQTagLibPropertyFile::ForReading, type ? type->format : VQAudioFormat_Unknown);
    return file ? file->isHarmless() : !type;
}
// Exists for its initializer, which registers the check when the program starts; the value itself
// says nothing.
const bool isFFmpegWatched = [] {
    setMediaCheck(isHarmlessForFFmpeg);
    return true;
}();

} // namespace

// Does not call open, because openFile is virtual and the class that implements it is not
// constructed yet at this point.
VQTagLibPropertyFile::VQTagLibPropertyFile(const std::string& path, unsigned openFlags)
    : m_stream(path, openFlags == ForSaving ? TagFileStream::ForSaving : TagFileStream::ForReading),
      m_path(path) {
    // ForSaving is 3 and contains the bit of ForWriting, so only ForReading leaves skimming on.
    m_stream.setSkimming(!(openFlags & ForWriting));
}

void VQTagLibPropertyFile::open() try {
    // This runs again after readWhole, checkEdits and a failed save; without clearing, every tag
    // would be listed twice.
    m_parts.clear();
    if (m_path.empty())
        m_error = TagFileError::NoPath;
    else if (m_stream.isOpen())
        m_error = openFile();
    else
        m_error = VQFileSystem::PathExists(m_path) ? TagFileError::NotThisKind : TagFileError::NoFile;
    // Hidden tags do not count, so a file that has nothing else is treated by chooseFormats like
    // one without tags.
    m_hadTags = std::ranges::any_of(
        m_parts, [](const Part& part) { return part.role != Part::Hidden && !part.tag->isEmpty(); });
} catch (const std::exception&) {
    m_error = TagFileError::NotThisKind;
}

long VQTagLibPropertyFile::addID3v2(long offset) {
    constexpr int mostTags = 100; // no song has that many
    for (int count = 0; count < mostTags; ++count) {
        auto tag = std::make_unique<ID3v2Tag>();
        const long size = tag->frames().read(m_stream, offset, m_stream.length());
        // The first tag is added even when it is absent, as an empty part of size 0 that setValue
        // or chooseFormats can fill later. With tags of 2000 and 500 bytes from offset 0 on, the
        // parts are Main at 0 and Second at 2000, and the answer is 2500.
        if (size > 0 || count == 0) add(std::move(tag), offset, size, count == 0 ? Part::Main : Part::Second);
        if (size == 0) break;
        offset += size;
    }
    return offset;
}

void VQTagLibPropertyFile::addID3v1() {
    // A file shorter than the block is read from its beginning, since the position must not become
    // negative.
    m_stream.seek(std::max(0L, m_stream.length() - bytesThatTellID3v1));
    const ByteVector last = m_stream.readBlock(bytesThatTellID3v1);
    const unsigned size = endsWithID3v1(viewOf(last)) ? id3v1Size : 0;
    // Without such a tag an empty part of size 0 is added at the very end, which is where a new
    // one will be inserted.
    add(std::make_unique<ID3v1Tag>(size > 0 ? last.mid(last.size() - size) : ByteVector()),
        m_stream.length() - size, size);
}

// Values

std::string VQTagLibPropertyFile::getValue(VQTagKey key) {
    return isOk() ? readValue(key) : std::string();
}

std::string VQTagLibPropertyFile::readValue(VQTagKey key) const {
    std::string value;
    // The first part that has a value wins, so the order in which openFile adds the parts is their
    // order of precedence.
    for (const Part& part : m_parts)
        if (part.role != Part::Hidden && !(value = part.tag->read(key)).empty()) break;
    return value;
}

void VQTagLibPropertyFile::setValue(VQTagKey key, const std::string& value) {
    if (!isOk() || isReadOnly()) return;
    readWhole();
    // The raw text is only noted for now; saveChange puts what the tags really show in its place
    // before checkEdits compares.
    m_edits[key] = value;
    // An empty value counts as held from the start, because no tag has to be made just to say
    // nothing.
    bool isHeld = VQTagValueNormalize(value, key).empty();
    // Has to be found out before the loop, which changes what readValue answers.
    const bool isShown = readValue(key) == VQTagValueNormalize(value, key);
    for (Part& part : m_parts) {
        Tag& tag = *part.tag;
        if (part.role == Part::Hidden && isShown) continue; // nobody has seen what it says
        // An empty tag stays empty, since writing one value would create a tag that lacks all
        // others. Second and Hidden tags are changed only where they have a value for the key,
        // which would otherwise go on saying the old one.
        if (tag.isEmpty() || (part.role != Part::Main && tag.read(key).empty())) continue;
        tag.write(key, value);
        isHeld |= part.role != Part::Hidden && tag.canHold(key, value);
    }
    if (isHeld) return;
    const auto isMade = [&](const Part& part) {
        return part.role == Part::Main && part.tag->isEmpty() && part.tag->canHold(key, value);
    };
    const auto part = std::find_if(m_parts.begin(), m_parts.end(), isMade);
    if (part == m_parts.end()) return;
    // Comes before the write, as it copies every key including this one and would put the old
    // value over the new.
    fill(*part->tag);
    part->tag->write(key, value);
}

void VQTagLibPropertyFile::encodeTexts() {
    readWhole();
    for (const Part& part : m_parts)
        if (auto* tag = dynamic_cast<ID3v2Tag*>(part.tag.get())) tag->encodeTexts();
}

// What the file shows, also of other tags.
void VQTagLibPropertyFile::fill(Tag& tag) {
    const std::optional<TagPicture> picture = shownPicture();
    // The tag to be filled is empty when it comes here and may itself be one of the parts asked,
    // so each value comes from the others.
    for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
        tag.write(VQTagKey(key), readValue(VQTagKey(key)));
    if (picture && tag.canHoldPictures()) tag.writePicture(nullptr, picture->data, &picture->attributes);
}

// Pictures

std::vector<TagPicture> VQTagLibPropertyFile::pictures() const {
    std::vector<TagPicture> pictures;
    for (const Part& part : m_parts)
        if (part.role != Part::Hidden && !(pictures = part.tag->pictures()).empty()) break;
    // Pictures of the default type move to the front and both groups keep their order: back,
    // front, artist, front becomes front, front, back, artist.
    std::stable_partition(pictures.begin(), pictures.end(), [](const TagPicture& picture) {
        return picture.attributes.type == VQTagLibPropertyImageAttributes().type;
    });
    return pictures;
}

std::optional<TagPicture> VQTagLibPropertyFile::shownPicture() const {
    std::vector<TagPicture> all = pictures();
    return all.empty() ? std::nullopt : std::optional(std::move(all.front()));
}

bool VQTagLibPropertyFile::hasImage() {
    return !pictures().empty();
}

void VQTagLibPropertyFile::enumerateImages(const ImageVisitor& visitor) {
    for (const TagPicture& picture : pictures())
        if (!visitor(picture.data, picture.attributes)) return;
}

void VQTagLibPropertyFile::setImage(const ByteVector& data,
                                    const VQTagLibPropertyImageAttributes* attributes) {
    if (!isOk() || isReadOnly()) return;
    // Empty data passes, as it stands for removal; bytes without a known picture type are refused
    // before anything changes.
    if (!data.isEmpty() && VQImageMimeTypeOfData(viewOf(data)).empty()) return;
    // Copies are recognised by comparing pictures, and a skimmed file would offer just their
    // beginnings for that.
    readWhole();
    if (const std::optional<TagPicture> shown = shownPicture()) {
        for (Part& part : m_parts) {
            const std::vector<TagPicture> all = part.tag->pictures();
            // Every copy, and from the end, since the places of the others may move.
            for (auto picture = all.rbegin(); picture != all.rend(); ++picture)
                if (picture->isCopyOf(*shown)) part.tag->writePicture(&*picture, data, attributes);
        }
        return;
    }
    const auto part = std::find_if(m_parts.begin(), m_parts.end(),
                                   [](const Part& part) { return part.tag->canHoldPictures(); });
    if (data.isEmpty() || part == m_parts.end()) return;
    // Otherwise the file would get a tag that has a picture but none of the values known from the
    // other tags.
    if (part->tag->isEmpty()) fill(*part->tag);
    part->tag->writePicture(nullptr, data, attributes);
}

void VQTagLibPropertyFile::readWhole() {
    // A second call costs nothing and, more important, does not call open, which would lose edits
    // that are not saved yet.
    if (!m_stream.isSkimming()) return;
    m_stream.setSkimming(false);
    open();
}

// Formats

std::uint32_t VQTagLibPropertyFile::currentFormatFlags() {
    std::uint32_t flags = kindFlag();
    // Second and Hidden tags are left out, so the flags name the formats the file has of its own.
    for (const Part& part : m_parts)
        if (part.role == Part::Main && !part.tag->isEmpty()) flags |= part.tag->format();
    return flags;
}

void VQTagLibPropertyFile::chooseFormats(std::uint32_t flags) {
    // Looks at the state when the file was opened, not at the present one: in a file without tags,
    // setValue may have made one by now, and the usual set of formats is still to be chosen.
    if (flags == 0 && m_hadTags) return;
    flags = formatsToWrite(flags) | kindFlag();
    // Every ID3v2 version stands for all of them, so a tag in another version than the one asked
    // for is kept and converted below instead of removed. A part whose format is 0 stays in any
    // case.
    const auto isWanted = [&](const Part& part) {
        const std::uint32_t format = part.tag->format();
        return format == 0 || flags & (format & TagFormat_ID3v2Any ? TagFormat_ID3v2Any : format);
    };
    for (Part& part : m_parts) {
        if (part.role == Part::Main && part.tag->isEmpty() && isWanted(part)) fill(*part.tag);
        if (auto* tag = dynamic_cast<ID3v2Tag*>(part.tag.get()); tag && flags & TagFormat_ID3v2Written)
            tag->setVersion(flags & TagFormat_ID3v23 ? ID3v2Version::v3 : ID3v2Version::v4);
    }
    if (std::all_of(m_parts.begin(), m_parts.end(),
                    [&](const Part& part) { return isWanted(part) || part.tag->isEmpty(); }))
        return;

    // What stood only in a tag that goes moves to the others.
    std::vector<std::string> shown;
    // Starts at 0 and not at VQTagKey_First, so that the index in the list equals the key.
    for (std::uint32_t key = 0; key <= VQTagKey_Last; ++key) shown.push_back(readValue(VQTagKey(key)));
    const std::optional<TagPicture> picture = shownPicture();
    for (Part& part : m_parts)
        if (!isWanted(part)) part.tag->removeAll();
    // Only values that vanished or now read differently are set again. Through setValue they also
    // become edits, which checkEdits then looks for in the written stream.
    for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
        if (readValue(VQTagKey(key)) != shown[key]) setValue(VQTagKey(key), shown[key]);
    if (picture && !hasImage()) setImage(picture->data, &picture->attributes);
}

long VQTagLibPropertyFile::valueCount() const {
    long count = 0;
    for (const Part& part : m_parts) count += part.tag->fieldCount();
    return count;
}

bool VQTagLibPropertyFile::isHarmless() const {
    constexpr long mostValues = 5'000;
    // Both conditions are needed: the flag is about claimed sizes, the count about values that are
    // really there.
    return !m_claimsTooMuch && valueCount() <= mostValues;
}

// Saving

bool VQTagLibPropertyFile::save(std::uint32_t flags) {
    return saveChange([&] {
        chooseFormats(flags);
        for (const Part& part : m_parts) {
            // Other versions are read, but only written where nothing else is possible.
            auto* tag = dynamic_cast<ID3v2Tag*>(part.tag.get());
            // An unchanged tag keeps its version, since converting it would rewrite bytes that
            // nobody asked to change.
            if (tag && tag->isChanged() && !(tag->format() & TagFormat_ID3v2Written) &&
                tag->frames().canConvert())
                tag->setVersion(ID3v2Version::v4);
        }
    });
}

bool VQTagLibPropertyFile::stripTags() {
    return saveChange([&] {
        // Takes Second and Hidden tags along, so no part is left over.
        for (Part& part : m_parts) part.tag->removeAll();
    });
}

// From the end, so that every part stands where it was found.
void VQTagLibPropertyFile::writeParts() {
    std::vector<const Part*> changed;
    for (const Part& part : m_parts)
        if (part.tag->isChanged()) changed.push_back(&part);
    // If a part at 0 grew from 2000 to 2500 bytes first, the one found at 5000 would stand at
    // 5500, and its noted start would be wrong.
    std::stable_sort(changed.begin(), changed.end(),
                     [](const Part* a, const Part* b) { return a->start > b->start; });
    for (const Part* part : changed) {
        // An emptied tag is replaced by no bytes at all, which cuts its old place out of the file.
        const bool isRemoved = part->tag->isEmpty();
        m_stream.insert(isRemoved ? ByteVector() : part->tag->render(part->size, m_stream.length()),
                        part->start, part->size);
    }
}

// The frame around save and stripTags: it runs the change, writes and checks it, and turns
// exceptions into a text in m_failure and the answer false.
bool VQTagLibPropertyFile::saveChange(const std::function<void()>& change) {
    m_failure.clear();
    if (!isOk() || isReadOnly()) {
        m_failure = isOk() ? "You are not permitted to change the file." : "The file cannot be read.";
        return false;
    }
    readWhole();
    try {
        change();
        // A tag may store a value in another form than it was given, so the later comparison is
        // made with what the tags show now.
        for (auto& [key, value] : m_edits) value = readValue(key);
        writeParts();
        // Stands between writing and committing, so that a result which does not read back
        // correctly never gets to the commit.
        checkEdits();
        commit();
    } catch (const FileError& error) {
        m_failure = error.what();
        m_isOvertaken = dynamic_cast<const FileInUse*>(&error) != nullptr;
    } catch (const std::exception&) {
        m_failure = "The file is too damaged.";
    }
    if (m_failure.empty()) return true;
    // The tags are read from the file again, so the edits are no longer in them; another attempt
    // has to set them anew.
    m_stream.reopen();
    open();
    return false;
}

// In a damaged file another tag may come first now. Pictures are not read again for that.
void VQTagLibPropertyFile::checkEdits() {
    // Leaves the file skimmed after a successful save, too, so the next change reads it whole once
    // more.
    m_stream.setSkimming(true);
    open();
    const auto isShown = [&](const auto& edit) { return readValue(edit.first) == edit.second; };
    // The exchange also empties the list, so the next save starts without old edits. The exception
    // ends in saveChange, which reports it as damage.
    if (!isOk() || !std::ranges::all_of(std::exchange(m_edits, {}), isShown))
        throw std::runtime_error("An edit is lost");
}

std::unique_ptr<VQTagLibPropertyFile> VQTagLibPropertyFileCreate(const std::string& path,
                                                                 unsigned openFlags) {
    const FileType* type = typeOfExtension(path);
    // An unknown extension gives null even when the content could be read; createAnyPropertyFile
    // is the way in for such files.
    return type && VQFileSystem::PathExists(path) ? createAs(type, path, openFlags, type->format) : nullptr;
}

std::unique_ptr<VQTagLibPropertyFile> createAnyPropertyFile(const std::string& path, unsigned openFlags) {
    if (VQTagFileIsSupportedExtension(path)) return VQTagLibPropertyFileCreate(path, openFlags);
    return createAs(typeOfContent(path, VQAudioFormat_Unknown), path, openFlags);
}

TagFileError tagFileErrorOf(const std::string& path) {
    const FileType* type = typeOfExtension(path);
    // Tries the kind of the extension alone, so it can report an error for a file that
    // VQTagLibPropertyFileCreate opens by its content.
    return type ? type->create(path, VQTagLibPropertyFile::ForReading)->error() : TagFileError::NotThisKind;
}

bool VQTagFileIsSupportedExtension(std::string_view path) {
    return typeOfExtension(path) != nullptr;
}

std::vector<std::string> songExtensions() {
    std::vector<std::string> all;
    // " aif aiff aifc " gives ".aif", ".aiff" and ".aifc"; the outer blanks yield empty pieces,
    // which the tokenizer leaves out.
    for (const FileType& type : VQTagFileTypeTable)
        for (const std::string& extension : VQStringTokenize(type.extensions, " "))
            all.push_back('.' + extension);
    return all;
}

ByteVector VQTagLibPropertyFileReadFirstImage(VQTagLibPropertyFile& file,
                                              VQTagLibPropertyImageAttributes* attributes) {
    file.readWhole();
    ByteVector first;
    file.enumerateImages([&](const ByteVector& data, const VQTagLibPropertyImageAttributes& found) {
        first = data;
        if (attributes) *attributes = found;
        // Stops after the first picture, even one that cannot be decoded, whereas
        // VQTagFile::getimg goes on to the next. Without a picture the attributes stay untouched.
        return false;
    });
    return first;
}

} // namespace lorimel

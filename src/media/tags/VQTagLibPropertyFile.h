#pragma once

#include <tbytevector.h>

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "tags/Artwork.h"
#include "tags/FileMark.h"
#include "tags/ID3v2Tag.h"
#include "tags/Tag.h"
#include "tags/TagFileStream.h"
#include "tags/TagFormats.h"
#include "tags/TagKeys.h"

namespace lorimel {

enum class TagFileError {
    None = 0,
    NoPath = 1,
    NoFile = 2,
    NotThisKind = 3,
    NoSound = 7,
};

// The tags of one opened media file, whatever its format; each kind of file has a class below this one.
// Not to be used by two threads at once.
class VQTagLibPropertyFile {
  public:
    enum OpenFlags : unsigned {
        ForReading = 0,
        ForWriting = 1,
        ForSaving = 3, // a song that was read before: see TagFileStream
    };

    virtual ~VQTagLibPropertyFile() = default;
    VQTagLibPropertyFile(const VQTagLibPropertyFile&) = delete;
    VQTagLibPropertyFile& operator=(const VQTagLibPropertyFile&) = delete;

    bool isOk() const { return m_error == TagFileError::None; }
    TagFileError error() const { return m_error; }
    const std::string& path() const { return m_path; }
    bool isReadOnly() const { return m_stream.readOnly(); }
    FileMark mark() const {
        return {m_stream.realPath(), m_stream.stamp(), m_stream.openedAt(), m_soundSize};
    }

    // UTF-8; an empty text when the key has no value.
    std::string getValue(VQTagKey key);
    // Changes the value in every tag that the file has. A new tag is made, with all other values in it, where
    // none of them can hold this one.
    void setValue(VQTagKey key, const std::string& value);
    // Encodes the texts of ID3v2 tags anew: some are UTF-8 that calls itself Latin-1, which others misread.
    void encodeTexts();

    // Writes what was changed. The flags name the formats that the file is to have; without any it keeps
    // those it has. On false the file is as it was, and `failure` tells why.
    bool save(std::uint32_t flags);
    bool stripTags();
    const std::string& failure() const { return m_failure; }
    // It failed since another program was faster. The edits may fit into what stands there now.
    bool isOvertaken() const { return m_isOvertaken; }
    // It was damaged, and the old file stands beside it now, with ".bak" behind its name.
    bool wasRepaired() const { return m_wasRepaired; }

    // Calls the visitor with each picture until it answers false: first the one that stands for the song, the
    // front cover where there is one. Of a file that was opened for reading it is the beginning of the
    // picture, enough for its size, until `readWhole` was called.
    using ImageVisitor = std::function<bool(const TagLib::ByteVector& data,
                                            const VQTagLibPropertyImageAttributes& attributes)>;
    bool hasImage();
    void enumerateImages(const ImageVisitor& visitor);
    void readWhole();

    // Replaces the picture that stands for the song, or removes it without data. Bytes that are no picture
    // change nothing.
    void setImage(const TagLib::ByteVector& data, const VQTagLibPropertyImageAttributes* attributes);

    // The kind of file and the tags in it.
    std::uint32_t currentFormatFlags();

    // False when it claims to hold more than there is, or has more values than any song: others take their
    // time for that, and memory.
    bool isHarmless() const;

  protected:
    // A tag and its bytes in the file.
    struct Part {
        std::unique_ptr<Tag> tag;
        enum Role {
            Main,   // of its format
            Second, // of the same format: read where the others have nothing
            Hidden, // of another program
        } role = Main;
        long start = 0, size = 0;
    };

    // Opens the stream. The kind's constructor then calls `open`.
    VQTagLibPropertyFile(const std::string& path, unsigned openFlags);
    void open();

    // Reads the file from the stream and adds its parts, also for tags that it may get, in the order in which
    // their values are read. Anything but `None` means that the file cannot be used. May throw.
    virtual TagFileError openFile() = 0;
    template <typename Kind>
    Kind& add(std::unique_ptr<Kind> tag, long start = 0, long size = 0, Part::Role role = Part::Main) {
        m_parts.push_back({std::move(tag), role, start, size});
        return static_cast<Kind&>(*m_parts.back().tag);
    }
    // Adds the ID3v2 tags that follow each other from the offset on. Answers where they end.
    long addID3v2(long offset);
    void addID3v1();

    virtual std::uint32_t kindFlag() const = 0;
    // The formats that a file gets when these are asked for, or none at all.
    virtual std::uint32_t formatsToWrite(std::uint32_t flags) = 0;
    virtual std::string readValue(VQTagKey key) const;
    // Of all that others may read.
    virtual long valueCount() const;

    // Changes the stream only. May throw.
    virtual void writeParts();
    virtual void commit() { m_stream.commit(); }

    TagFileStream m_stream;
    std::vector<Part> m_parts;
    long m_soundSize = 0;
    bool m_claimsTooMuch = false, m_wasRepaired = false;

  private:
    bool saveChange(const std::function<void()>& change);
    void checkEdits();
    void chooseFormats(std::uint32_t flags);
    void fill(Tag& tag);
    std::vector<TagPicture> pictures() const;
    std::optional<TagPicture> shownPicture() const;

    std::string m_path;
    TagFileError m_error;
    bool m_hadTags = false; // when it was opened
    std::map<VQTagKey, std::string> m_edits;
    std::string m_failure;
    bool m_isOvertaken = false;
};

// Opens the file as what its extension says, or as what its content is when that fails. Null when neither
// works.
std::unique_ptr<VQTagLibPropertyFile> VQTagLibPropertyFileCreate(
    const std::string& path, unsigned openFlags = VQTagLibPropertyFile::ForReading);

// The same for a file whose extension says nothing about tags.
std::unique_ptr<VQTagLibPropertyFile> createAnyPropertyFile(
    const std::string& path, unsigned openFlags = VQTagLibPropertyFile::ForReading);

// Why it cannot be opened as what its extension says.
TagFileError tagFileErrorOf(const std::string& path);

// Whether files with the extension of this path have tags that can be edited.
bool VQTagFileIsSupportedExtension(std::string_view path);
// Those extensions, with their dots.
std::vector<std::string> songExtensions();

// The picture that stands for the song, whatever its bytes are; empty when there is none.
TagLib::ByteVector VQTagLibPropertyFileReadFirstImage(VQTagLibPropertyFile& file,
                                                      VQTagLibPropertyImageAttributes* attributes = nullptr);

} // namespace lorimel

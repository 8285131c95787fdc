#pragma once

#include <tbytevector.h>
#include <tstring.h>

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "tags/Artwork.h"
#include "tags/TagFileStream.h"
#include "tags/TagFormats.h"
#include "tags/TagKeys.h"

enum class VQTagFileError {
    None = 0,
    NoPath = 1,
    NoFile = 2,
    NotThisKind = 3,
    NoID3v2 = 4,
    NoMP4Tag = 5,
    NoXiphComment = 6,
};

// The tags of one opened media file, whatever its format; each kind of file has a class below this one.
// Not to be used by two threads at once.
class VQTagLibPropertyFile {
  public:
    enum OpenFlags : unsigned { ForReading = 0, ForWriting = 1 };

    virtual ~VQTagLibPropertyFile() = default;
    VQTagLibPropertyFile(const VQTagLibPropertyFile&) = delete;
    VQTagLibPropertyFile& operator=(const VQTagLibPropertyFile&) = delete;

    bool isOk() const { return m_error == VQTagFileError::None; }
    VQTagFileError error() const { return m_error; }
    const std::string& path() const { return m_path; }
    bool isReadOnly() const { return m_stream.readOnly(); }

    // An empty text when the key has no value.
    TagLib::String getValue(VQTagKey key) const;
    void setValue(VQTagKey key, const TagLib::String& text);

    // Leaves the value alone when the tag that a save with these flags writes from has it already.
    void updateValue(VQTagKey key, const TagLib::String& text, std::uint32_t saveFlags);

    // Writes the named formats; `written` tells which of them the file has now. On false the file is as it
    // was.
    bool save(std::uint32_t flags, std::uint32_t* written = nullptr);
    bool stripTags();

    // Calls the visitor with each picture until it answers false. Of a file that was opened for reading it is
    // the beginning of the picture, enough for its size, until `readWhole` was called.
    using ImageVisitor = std::function<bool(const TagLib::ByteVector& data,
                                            const VQTagLibPropertyImageAttributes& attributes)>;
    virtual bool hasImage() const = 0;
    virtual void enumerateImages(const ImageVisitor& visitor) const = 0;
    void readWhole();

    // Replaces the first picture; empty data removes all. Bytes that are no picture change nothing.
    void setImage(const TagLib::ByteVector& data, const VQTagLibPropertyImageAttributes* attributes);

    // The kind of file and the tags in it.
    virtual std::uint32_t currentFormatFlags() const = 0;
    virtual int tagFieldCount() const = 0;

  protected:
    // Opens the stream. The kind's constructor then calls `open`.
    VQTagLibPropertyFile(const std::string& path, unsigned openFlags);
    void open();

    // Reads the file from the stream; anything but `None` means that it cannot be used. May throw.
    virtual VQTagFileError openFile() = 0;

    virtual TagLib::String readValue(VQTagKey key) const = 0;
    virtual void writeValue(VQTagKey key, const TagLib::String& text) = 0;
    virtual void writeImage(const TagLib::ByteVector& data,
                            const VQTagLibPropertyImageAttributes* attributes) = 0;

    // The value in the tag that a save with these flags takes all others from, and whether that tag is of
    // another version then.
    virtual TagLib::String readSavedValue(VQTagKey key, std::uint32_t saveFlags) const = 0;
    virtual bool changesVersion(std::uint32_t saveFlags) const = 0;

    // Change the stream only; its changes reach the disk when the answer is true. May throw.
    virtual bool writeTags(std::uint32_t& flags) = 0;
    virtual bool removeTags() = 0;
    virtual bool commit() { return m_stream.commit(); }

    TagFileStream m_stream;
    unsigned m_openFlags;

  private:
    bool saveChange(const std::function<bool()>& change);

    std::string m_path;
    VQTagFileError m_error;
};

// Opens the file as what its extension says, or as what its content is when that fails. Null when neither
// works.
std::unique_ptr<VQTagLibPropertyFile> VQTagLibPropertyFileCreate(
    const std::string& path, unsigned openFlags = VQTagLibPropertyFile::ForReading);

// The same for a file whose extension says nothing about tags.
std::unique_ptr<VQTagLibPropertyFile> VQTagLibPropertyFileCreateAny(
    const std::string& path, unsigned openFlags = VQTagLibPropertyFile::ForReading);

// Whether files with the extension of this path have tags that can be edited.
bool VQTagFileIsSupportedExtension(std::string_view path);

// The first picture, whatever its bytes are; empty when there is none.
TagLib::ByteVector VQTagLibPropertyFileReadFirstImage(VQTagLibPropertyFile& file,
                                                      VQTagLibPropertyImageAttributes* attributes = nullptr);

/*
 * Gets the first picture out of a file or strips its tags, whatever its kind. Both functions at
 * the end try createAnyPropertyFile first and fall back on TagLib if it gives nothing: for
 * pictures with ASF files, for removal with kinds that isReadHere does not claim. Exceptions in
 * these fallbacks turn into an empty picture or false.
 */
#include "tags/WholeFile.h"

#include <asffile.h>
#include <fileref.h>
#include <tpropertymap.h>

#include "filetypes/ContentSignature.h"
#include "pictures/Images.h"
#include "tags/VQTagLibPropertyFile.h"

namespace lorimel {

using TagLib::ByteVector;

namespace {

ByteVector readASFPicture(const std::string& path) try {
    TagFileStream stream(path);
    if (!stream.isOpen()) return {};
    // The false leaves out the audio properties, which are not needed here.
    TagLib::ASF::File file(&stream, false);
    if (!file.isValid() || !file.tag()) return {};
    const auto& attributes = file.tag()->attributeListMap();
    const auto it = attributes.find("WM/Picture");
    return it == attributes.end() || it->second.isEmpty() ? ByteVector()
                                                          : it->second.front().toPicture().picture();
} catch (const std::exception&) {
    return {};
}

bool isImage(VQFileFormatMagickType kind) {
    return !VQImageMimeType(kind).empty();
}

// A file of these kinds that could not be opened is damaged. TagLib might try all the same.
bool isReadHere(const std::string& path) {
    switch (VQFileFormatMagickTypeOfFile(path)) {
        case VQFileFormatMagickType_MP4:
        case VQFileFormatMagickType_RIFF:
        case VQFileFormatMagickType_RF64:
        case VQFileFormatMagickType_AIFF:
        case VQFileFormatMagickType_FLAC:
        case VQFileFormatMagickType_ID3:
        case VQFileFormatMagickType_MP3:
            return true;
        default:
            // Where the content does not tell, the extension decides.
            return VQTagFileIsSupportedExtension(path);
    }
}

// Other formats: Ogg, APE, Musepack and their like.
bool removeTagsWithTagLib(const std::string& path) try {
    TagFileStream stream(path);
    if (!stream.isOpen() || stream.readOnly()) return false;
    // Declared after the stream it uses, so it is destroyed before it.
    const TagLib::FileRef file(&stream, false);
    if (file.isNull() || !file.file()->isValid()) return false;
    file.file()->setProperties({});
    if (!file.file()->save()) return false;
    // Reached after a successful save alone; the earlier returns leave the changes uncommitted.
    stream.commit();
    return true;
} catch (const std::exception&) {
    return false;
}

} // namespace

bool VQTagLibReadArtwork(const std::string& path, QByteArray& picture,
                         VQTagLibPropertyImageAttributes* attributes) {
    // Cleared first, so that a failure leaves no values of an earlier file.
    if (attributes) *attributes = {};
    const VQFileFormatMagickType kind = VQFileFormatMagickTypeOfFile(path);
    if (isImage(kind)) {
        picture = loadImageFile(path);
    } else {
        ByteVector data;
        if (const auto file = createAnyPropertyFile(path))
            data = VQTagLibPropertyFileReadFirstImage(*file, attributes);
        else if (kind == VQFileFormatMagickType_ASF)
            data = readASFPicture(path);
        picture = QByteArray(data.data(), qsizetype(data.size()));
    }
    // The type comes from the bytes and replaces what the tag claimed. Data that are no known
    // image are dropped, and the answer is false.
    const std::string mimeType = VQImageMimeTypeOfData({picture.constData(), std::size_t(picture.size())});
    if (mimeType.empty()) picture.clear();
    if (attributes) attributes->mimeType = mimeType;
    return !picture.isEmpty();
}

bool VQTagLibRemoveAllTags(const std::string& path) {
    // Once a file is opened here its answer is final; TagLib is not tried after a failed
    // stripTags.
    if (const auto file = createAnyPropertyFile(path, VQTagLibPropertyFile::ForWriting))
        return file->stripTags();
    return !isReadHere(path) && removeTagsWithTagLib(path);
}

} // namespace lorimel

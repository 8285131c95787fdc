/*
 * Gets the artwork out of a file and strips tags from one, whatever its format. Both functions
 * first try the property file classes and fall back on TagLib itself for formats these do not
 * take. Artwork may also be the file itself, when that is an image.
 */
#include "tags/WholeFile.h"

#include <asffile.h>
#include <fileref.h>
#include <tpropertymap.h>

#include "core/Buffer.h"
#include "core/Codecs.h"
#include "filetypes/ContentSignature.h"
#include "tags/TextHandlers.h"
#include "tags/VQTagLibPropertyFile.h"

using TagLib::ByteVector;

namespace {

ByteVector readASFPicture(const std::string& path) {
    // The stream is declared before the file that uses it and so outlives it. Of several pictures
    // the first is taken, and every failure gives empty data.
    TagFileStream stream(path);
    if (!stream.isOpen()) return {};
    TagLib::ASF::File file(&stream, false);
    if (!file.isValid() || !file.tag()) return {};
    const auto& attributes = file.tag()->attributeListMap();
    const auto it = attributes.find("WM/Picture");
    return it == attributes.end() || it->second.isEmpty() ? ByteVector()
                                                          : it->second.front().toPicture().picture();
}

bool isImage(VQFileFormatMagickType kind) {
    return !VQImageMimeType(kind).empty();
}

} // namespace

bool VQTagLibReadArtwork(const std::string& path, VQBuffer& buffer,
                         VQTagLibPropertyImageAttributes* attributes) {
    // Cleared first, so that nothing of an earlier call is left when no picture is found.
    buffer.clear();
    if (attributes) *attributes = {};
    const VQFileFormatMagickType kind = VQFileFormatMagickTypeOfFile(path);
    if (isImage(kind)) {
        // A file that cannot be loaded counts as empty and ends in false below.
        buffer.writeString(VQFileLoad(path).value_or(std::string()));
    } else {
        ByteVector data;
        if (const auto file = VQTagLibPropertyFileCreateAny(path))
            data = VQTagLibPropertyFileReadFirstImage(*file, attributes);
        else if (kind == VQFileFormatMagickType_ASF)
            data = readASFPicture(path);
        buffer.write(data.data(), data.size());
    }
    // The type is judged by the bytes, whatever the tag says of them. Data that is no known image
    // is thrown away.
    const std::string mimeType = VQImageMimeTypeOfData(buffer.view());
    if (mimeType.empty()) buffer.clear();
    if (attributes) attributes->mimeType = mimeType;
    return !buffer.isEmpty();
}

bool VQTagLibRemoveAllTags(const std::string& path) {
    // Once a property file could be created, its answer is final and the way below is not tried.
    if (const auto file = VQTagLibPropertyFileCreate(path, VQTagLibPropertyFile::ForWriting))
        return file->stripTags();

    // Other formats that TagLib knows.
    VQTagLibInstallTextHandlers();
    TagFileStream stream(path);
    if (!stream.isOpen() || stream.readOnly()) return false;
    try {
        const TagLib::FileRef file(&stream, false);
        if (file.isNull() || !file.file()->isValid()) return false;
        // An empty property map stands for no fields at all. Saving and the commit of the stream
        // must both succeed.
        file.file()->setProperties({});
        return file.file()->save() && stream.commit();
    } catch (const std::exception&) {
        return false;
    }
}

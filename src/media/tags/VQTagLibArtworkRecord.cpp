/*
 * Tracks what the user has done to a song's artwork without touching the file. The constructor
 * notes the size and attributes of the file's picture, and m_status then decides what the getters
 * show and whether the setters do anything. The picture itself is loaded through the provider at
 * the first request and kept.
 */
#include "tags/VQTagLibArtworkRecord.h"

#include <algorithm>
#include <cstdio>

#include "tags/VQTagFile.h"

namespace lorimel {

VQTagLibArtworkRecord::VQTagLibArtworkRecord(const VQTagFile& tag) {
    m_fileImageSize = tag.getimgSize(&m_attributes);
    m_fileHasImage = m_fileImageSize.isValid();
    m_fileMimeType = m_attributes.mimeType;
    // The status is still None here, so this call sets it. It has to come after the fields it
    // reads.
    revertChanges();
}

Picture VQTagLibArtworkRecord::imageWithTagProvider(const TagProvider& provider) {
    if (m_status == FromFile && m_image.isNull()) {
        const VQTagFile* tag = provider();
        if (tag) m_image = tag->getimg();
    }
    return hasImage() ? m_image : Picture();
}

void VQTagLibArtworkRecord::setImage(const Picture& image) {
    m_image = image;
    if (image.isNull()) {
        // Removed is kept for a picture that the file really has; taking away one that was merely
        // added leads back to None.
        m_status = m_fileHasImage ? Removed : None;
        return;
    }
    m_status = New;
    // Those of the old picture would be stored with the new one.
    m_attributes.width = m_attributes.height = 0;
    const std::string type = image.mimeType();
    // Few players show a GIF; as PNG it looks the same.
    if (!type.empty()) m_attributes.mimeType = type == "image/gif" ? "image/png" : type;
}

void VQTagLibArtworkRecord::revertChanges() {
    if (m_status == FromFile) return;
    m_image = {};
    m_attributes.mimeType = m_fileMimeType;
    m_status = m_fileHasImage ? FromFile : None;
}

std::string VQTagLibArtworkRecord::imageFormat() const {
    if (!hasImage()) return {};
    const std::string format = VQImageFormatName(m_attributes.mimeType);
    return format.empty() ? "JPEG" : format;
}

void VQTagLibArtworkRecord::setImageFormat(std::string_view format) {
    if (hasImage() && !format.empty()) VQImageAttributesSetFormat(m_attributes, format);
}

QSize VQTagLibArtworkRecord::size() const {
    if (!hasImage()) return {};
    return m_image.isNull() ? m_fileImageSize : m_image.size();
}

std::string VQTagLibArtworkRecord::imageSize() const {
    if (!hasImage()) return {};
    char text[32];
    std::snprintf(text, sizeof text, "%4i x %4i", size().width(), size().height());
    return text;
}

qint64 VQTagLibArtworkRecord::imageSizeSort() const {
    if (!hasImage()) return 0;
    // The longer side decides, then the shorter: 600 x 400 and 400 x 600 both give 600 * 65536 +
    // 400 = 39322000.
    const auto [smaller, larger] = std::minmax({size().width(), size().height()});
    return qint64(larger) << 16 | (smaller & 0xFFFF);
}

std::string VQTagLibArtworkRecord::imageTitle() const {
    return hasImage() ? m_attributes.title : std::string();
}

void VQTagLibArtworkRecord::setImageTitle(std::string_view title) {
    if (hasImage()) m_attributes.title = title;
}

std::string VQTagLibArtworkRecord::imageType() const {
    return hasImage() ? VQPictureTypeName(m_attributes.type) : std::string();
}

void VQTagLibArtworkRecord::setImageType(std::string_view type) {
    if (hasImage()) m_attributes.type = VQPictureTypeFromText(type);
}

int VQTagLibArtworkRecord::sortValue() const {
    // Indexed by the values of Status, so FromFile sorts first, then New, None and Removed.
    static constexpr int ranks[] = {2, 0, 3, 1}; // by status
    return ranks[m_status];
}

} // namespace lorimel

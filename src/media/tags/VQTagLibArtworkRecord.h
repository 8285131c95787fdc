#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "pictures/Picture.h"
#include "tags/Artwork.h"

namespace lorimel {

class VQTagFile;

// The artwork of one song as the user sees it: that of the file, a new one, or none. The picture of the file
// is read when it is asked for.
class VQTagLibArtworkRecord {
  public:
    enum Status { None = 0, FromFile = 1, Removed = 2, New = 3 };
    using TagProvider = std::function<VQTagFile*()>; // the song's file, or null

    explicit VQTagLibArtworkRecord(const VQTagFile& tag);

    Picture imageWithTagProvider(const TagProvider& provider);

    Status status() const { return m_status; }
    bool hasImage() const { return m_status == FromFile || m_status == New; }
    bool isModified() const { return m_status == Removed || m_status == New; }

    std::int64_t newFileSize() const { return m_status == New ? m_image.file().size() : 0; }

    // Comes with its own format, when it has one. A null picture removes the artwork.
    void setImage(const Picture& image);
    void revertChanges();

    // What the columns of the table show and change. Empty without an image, and then nothing can be set.
    std::string imageFormat() const;
    void setImageFormat(std::string_view format);
    QSize size() const;
    std::string imageSize() const; // " 600 x  400"
    std::string imageTitle() const;
    void setImageTitle(std::string_view title);
    std::string imageType() const;
    void setImageType(std::string_view type);

    int sortValue() const;
    qint64 imageSizeSort() const;

    const VQTagLibPropertyImageAttributes& imageAttributes() const { return m_attributes; }

  private:
    bool m_fileHasImage = false;
    Status m_status = None;
    Picture m_image;
    QSize m_fileImageSize;
    std::string m_fileMimeType;
    VQTagLibPropertyImageAttributes m_attributes;
};

} // namespace lorimel

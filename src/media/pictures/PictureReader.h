#pragma once

#include <QBuffer>
#include <QImage>
#include <QImageReader>
#include <string_view>

namespace lorimel {

// The one way from the bytes of a picture to what they show. They come from strangers. The first bytes decide
// which format is read; whatever is none of those that covers have is no picture, even where a plug-in of Qt
// would read it: a drawing can name other files, and brings them along.
class PictureReader {
  public:
    explicit PictureReader(QByteArray file);

    bool isPicture() const;
    // As it is stored, maybe on its side. Reads the head only, and is empty when that does not tell.
    QSize size() const { return m_reader.size(); }
    QImageIOHandler::Transformations transformation() const { return m_reader.transformation(); }

    // Upright, and shrunk to a size that may be given as it is stored. Null when the picture is damaged, and
    // when it claims to be larger than any cover.
    QImage read(const QSize& size = {});

  private:
    QByteArray m_file;
    QBuffer m_buffer;
    QImageReader m_reader;
    bool m_isForCodec; // of a format that Qt does not know
};

// Reads no more than the head of the picture; an invalid size when it is none.
QSize VQImageSizeFromData(std::string_view bytes);

// As long as there is one, its picture is in memory. A few bytes can claim a huge picture: large ones wait
// until there is room for them, unless the main thread wants them. A thread that has one gets others at once.
class PictureMemory {
  public:
    explicit PictureMemory(const QSize& size); // an empty one counts as the largest
    ~PictureMemory();
    PictureMemory(const PictureMemory&) = delete;
    PictureMemory& operator=(const PictureMemory&) = delete;

  private:
    int m_taken = 0;
};

} // namespace lorimel

#pragma once

#include <QByteArray>
#include <QImage>
#include <QMetaType>
#include <string>

#include "pictures/Images.h"

namespace lorimel {

// A picture as it came: the bytes of its file, which are decoded only when somebody looks at it. Or pixels
// that have no file yet. A copy costs next to nothing, and every thread may have one.
class Picture {
  public:
    Picture() = default;
    Picture(const QImage& pixels);

    // The file of a picture; null when it is none. `read` is for what comes from elsewhere: it tries whether
    // the picture can be shown, and makes a usual file of one that lies on its side or that few programs
    // know.
    static Picture ofFile(const QByteArray& file);
    static Picture read(const QByteArray& file);

    bool isNull() const { return m_size.isEmpty(); }
    QSize size() const { return m_size; }
    const QByteArray& file() const { return m_file; } // empty without one
    std::string mimeType() const;                     // that of the file

    // Decodes at every call. What fits into a small area, or just covers it, costs little also of a large
    // photograph. It is never enlarged.
    QImage image() const { return image(m_size); }
    QImage image(const QSize& area, Qt::AspectRatioMode mode = Qt::KeepAspectRatio) const;

    // The file as it is when it is of that type already.
    QByteArray fileOfType(BitmapType type) const;
    // With a file, and with no side longer than that.
    Picture packed(int longestSide = 1 << 20) const;

    bool operator==(const Picture& other) const;

  private:
    QByteArray m_file;
    QImage m_pixels;
    QSize m_size;
    bool m_isOnItsSide = false; // in its file
};

} // namespace lorimel

Q_DECLARE_METATYPE(lorimel::Picture)

/*
 * Gets a picture for a file from the desktop's icon theme, or paints a sheet of paper bearing the
 * extension when the theme has none. The kind is judged by the file's name. With several paths,
 * they are tried in order until one gives a picture; paths that do not exist give a null image and
 * are passed over.
 */
#include "appkit/FileIcons.h"

#include <QFile>
#include <QFileInfo>
#include <QIcon>
#include <QMimeDatabase>
#include <QPainter>
#include <QPainterPath>

#include "pictures/Images.h"
#include "core/FileInfo.h"

namespace {

constexpr int iconSize = 256;

// For desktops whose icon theme knows nothing of the file's kind.
void drawPage(QPainter& painter, const QString& extension) {
    // The page spans x 44 to 212 and y 16 to 240 of the 256 square, so the fold runs from (168,
    // 16) to (212, 60).
    constexpr QRectF page(44, 16, 168, 224);
    constexpr qreal fold = 44;
    const QPointF foldStart(page.right() - fold, page.top()), foldEnd(page.right(), page.top() + fold);
    QPainterPath outline(page.topLeft());
    for (const QPointF& corner : {foldStart, foldEnd, page.bottomRight(), page.bottomLeft()})
        outline.lineTo(corner);
    outline.closeSubpath();

    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QColor(0x9A, 0xA0, 0xA6), 4, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.setBrush(QColor(0xF8, 0xF9, 0xFA));
    painter.drawPath(outline);
    // Draws the flap over the filled page; its inner corner is (168, 60).
    painter.drawPolyline(QPolygonF{foldStart, {foldStart.x(), foldEnd.y()}, foldEnd});

    QFont font;
    font.setBold(true);
    // "FLAC" gets the large type, "TORRENT" the small one and is cut to "TORREN".
    font.setPixelSize(extension.size() > 4 ? 34 : 48);
    painter.setFont(font);
    painter.setPen(QColor(0x5F, 0x63, 0x68));
    painter.drawText(page.adjusted(6, fold, -6, 0), Qt::AlignCenter, extension.left(6));
}

} // namespace

QImage VQNSImageLoadSystemIconForPath(const std::string& path) {
    if (!VQFileSystem::PathExists(path)) return {};
    const QFileInfo file(QFile::decodeName(path.c_str()));
    const QMimeType kind = QMimeDatabase().mimeTypeForFile(file, QMimeDatabase::MatchExtension);
    // The generic icon is the fallback for a theme that lacks the specific one.
    const QIcon icon = QIcon::fromTheme(kind.iconName(), QIcon::fromTheme(kind.genericIconName()));
    if (!icon.isNull()) return VQNSImageResetDPI(icon.pixmap(iconSize).toImage());
    return VQNSImageCreateWithSize([&](QPainter& painter) { drawPage(painter, file.suffix().toUpper()); },
                                   iconSize, iconSize);
}

QImage VQNSImageLoadSystemIconForPaths(const std::vector<std::string>& paths) {
    for (const std::string& path : paths)
        if (const QImage icon = VQNSImageLoadSystemIconForPath(path); !icon.isNull()) return icon;
    return {};
}

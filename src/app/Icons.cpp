/*
 * Draws the program's symbols in the button text colour of the current palette. The icon engine
 * holds just the path of a resource; for a pixmap it reads the palette anew, asks the shared
 * pixmap cache and renders the SVG on a miss.
 */
#include "app/Icons.h"

#include <QBuffer>
#include <QFile>
#include <QGuiApplication>
#include <QIconEngine>
#include <QImageReader>
#include <QPainter>
#include <QPalette>
#include <QPixmapCache>

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

class SymbolEngine : public QIconEngine {
  public:
    explicit SymbolEngine(QString path) : m_path(std::move(path)) {}
    QIconEngine* clone() const override { return new SymbolEngine(m_path); }

    void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State state) override {
        // The rect counts logical pixels: at a ratio of 2, one of 16 by 16 asks for a pixmap of 32
        // by 32 and stays sharp.
        const qreal scale = painter->device()->devicePixelRatio();
        painter->drawPixmap(rect, pixmap(rect.size() * scale, mode, state));
    }

    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State) override {
        const QPalette palette = QGuiApplication::palette();
        const auto group = mode == QIcon::Disabled ? QPalette::Disabled : QPalette::Active;
        const QByteArray color = palette.color(group, QPalette::ButtonText).name().toLatin1();
        // With the colour in the key, a changed palette misses the cache and gets a new drawing
        // instead of the old one.
        const QString key = m_path + QString::fromLatin1(color) + QString::number(size.width()) + u'x' +
                            QString::number(size.height());
        QPixmap pixmap;
        if (QPixmapCache::find(key, &pixmap)) return pixmap;

        QFile file(m_path);
        if (!file.open(QFile::ReadOnly)) return {};
        // The drawings have to spell their colour as #000 exactly; #000000 would turn into the new
        // colour with three zeros behind it.
        QByteArray drawing = file.readAll().replace("#000", color);
        QBuffer buffer(&drawing);
        QImageReader reader(&buffer, "svg");
        reader.setScaledSize(size);
        pixmap = QPixmap::fromImageReader(&reader);
        QPixmapCache::insert(key, pixmap);
        return pixmap;
    }

  private:
    QString m_path;
};

} // namespace

QIcon appSymbol(const char* name) {
    return QIcon(new SymbolEngine(":/lorimel/"_L1 + QLatin1String(name) + ".svg"_L1));
}

QIcon appIcon() {
    return QIcon(u":/lorimel/lorimel.svg"_s);
}

} // namespace lorimel

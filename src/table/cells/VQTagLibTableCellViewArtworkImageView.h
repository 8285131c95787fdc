#pragma once

#include <QImage>
#include <QWidget>

namespace lorimel {

// A picture in the size that it has on the screen, with room around a small one; until it has come, or when
// it never does, a text.
class VQTagLibTableCellViewArtworkImageView : public QWidget {
    Q_OBJECT

  public:
    explicit VQTagLibTableCellViewArtworkImageView(const QSize& size);

    void setImage(const QImage& image);

  Q_SIGNALS:
    void doubleClicked();

  protected:
    void paintEvent(QPaintEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

  private:
    QSize m_size;
    QImage m_image;
    QString m_text;
};

} // namespace lorimel

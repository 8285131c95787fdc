#pragma once

#include <QFontMetricsF>
#include <QStringView>
#include <vector>

// How wide texts are, summed up from their letters: to shape every text would take a hundred times as long.
class VQLetterWidths {
  public:
    explicit VQLetterWidths(const QFont& font) : m_metrics(font) {}

    double widthOfFirstLine(QStringView text) {
        double width = 0;
        for (const QChar letter : text) {
            if (letter == u'\n') break;
            width += widthOf(letter);
        }
        return width;
    }

  private:
    float widthOf(QChar letter) {
        float& width = m_widths[letter.unicode()];
        if (width < 0)
            width =
                float(letter.isSurrogate() ? m_metrics.height() / 2 : m_metrics.horizontalAdvance(letter));
        return width;
    }

    QFontMetricsF m_metrics;
    std::vector<float> m_widths = std::vector<float>(0x10000, -1);
};

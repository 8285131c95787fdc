#pragma once

#include <QFontMetricsF>
#include <QStringView>
#include <algorithm>
#include <vector>

namespace lorimel {

// How wide texts are, summed up from their letters: to shape every text would take a hundred times as long.
class LetterWidths {
  public:
    explicit LetterWidths(const QFont& font)
        : m_metrics(font), m_widest(std::max(m_metrics.horizontalAdvance(u'W'), m_metrics.height())) {}

    double widthOfFirstLine(QStringView text) {
        double width = 0;
        for (const QChar letter : text) {
            if (letter == u'\n') break;
            width += widthOf(letter);
        }
        return width;
    }

    // No text of that many letters is wider.
    double atMost(qsizetype letters) const { return double(letters) * m_widest; }

  private:
    float widthOf(QChar letter) {
        float& width = m_widths[letter.unicode()];
        if (width < 0)
            width =
                float(letter.isSurrogate() ? m_metrics.height() / 2 : m_metrics.horizontalAdvance(letter));
        return width;
    }

    QFontMetricsF m_metrics;
    double m_widest;
    std::vector<float> m_widths = std::vector<float>(0x10000, -1);
};

} // namespace lorimel

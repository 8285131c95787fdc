#pragma once

#include <QString>
#include <QWidget>

namespace lorimel {

// The text of a message as a view: plain, wrapped at the width, and scrolling when it is very long.
QWidget* makeMessageText(const QString& text, const QFont& font, int width);

// The width up to `limit` at which the text fills its lines.
int widthOfMessageText(const QString& text, const QFont& font, int limit);

} // namespace lorimel

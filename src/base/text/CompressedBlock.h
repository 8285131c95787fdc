#pragma once

#include <QByteArray>
#include <QDataStream>
#include <QIODevice>
#include <optional>

namespace lorimel {

// The size of some bytes, and these bytes compressed. False, with nothing written, when no reader would
// accept them.
[[nodiscard]] bool writeCompressed(QDataStream& stream, const QByteArray& bytes);

// The same back, or bytes that were stored as they are. The end of the data is an empty block. Nothing when
// it is damaged.
std::optional<QByteArray> readCompressed(QDataStream& stream);

} // namespace lorimel

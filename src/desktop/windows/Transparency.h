#pragma once

namespace lorimel {

// On a desktop without it, the transparent parts of a window are black.
bool showsTransparency();

} // namespace lorimel

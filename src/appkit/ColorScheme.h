#pragma once

namespace lorimel {

// Shows the program in dark colours while the desktop prefers them and Qt has not noticed.
void followColorScheme();

} // namespace lorimel

#pragma once

#include <string_view>

namespace lorimel {

// 0 also for what holds no sound.
int VQAVMediaCountAudioStreams(std::string_view path);

} // namespace lorimel

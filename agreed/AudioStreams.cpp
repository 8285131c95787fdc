#include "agreed/AudioStreams.h"

#include "audio/MediaProbe.h"

namespace lorimel {

int VQAVMediaCountAudioStreams(std::string_view path) {
    const VQAVFormatContextHolder context = VQAVMediaProbe(path);
    return context ? VQAVFormatCountStreams(context.get(), AVMEDIA_TYPE_AUDIO) : 0;
}

} // namespace lorimel

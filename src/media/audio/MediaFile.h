#pragma once

#include <string_view>

#include "audio/FFmpeg.h"

namespace lorimel {

class VQProcessInterface;

// Opens a file for FFmpeg, which gets its bytes and nothing else: it knows formats of sound and film only,
// and no file or address that a hostile text may name is opened. Null and FFmpeg's error when that fails;
// something other than a file, such as a pipe, is never waited for.
VQAVFormatContextHolder openMediaFile(std::string_view path, int& error,
                                      const AVInputFormat* format = nullptr);

// Looks for the sound near the start. FFmpeg itself searches the whole of a damaged file, in memory.
int findStreamInfoNearby(AVFormatContext* context);

// While it exists, what this thread reads through FFmpeg ends soon after the job was stopped.
class FFmpegInterruption {
  public:
    explicit FFmpegInterruption(VQProcessInterface& job);
    ~FFmpegInterruption();
    FFmpegInterruption(const FFmpegInterruption&) = delete;
    FFmpegInterruption& operator=(const FFmpegInterruption&) = delete;

  private:
    VQProcessInterface* m_outer;
};

} // namespace lorimel

#pragma once

#include <string>
#include <string_view>

#include "audio/FFmpeg.h"
#include "files/FileHandle.h"

namespace lorimel {

class VQProcessInterface;

// For FFmpeg. Closed when it is no file, since a pipe could keep its reader waiting for good, and when FFmpeg
// may not see it.
VQFileHandle openMediaFile(std::string_view path);

// What FFmpeg believes of a hostile file can cost hours and gigabytes. Whoever knows the songs better tells
// whether it may see one: the file is open at the first path, and was called by the second.
using MediaCheck = bool (*)(const std::string& openFile, std::string_view name);
void setMediaCheck(MediaCheck isHarmless);

// Lets FFmpeg look at an open file, of which it gets the bytes and nothing else: it knows formats of sound
// and film only, and no file or address that a hostile text may name is opened. Null and FFmpeg's error when
// that fails; the file can be looked at again. The path only helps to guess. FFmpeg would search all of a
// damaged file: it seems to end after `mostBytes`, which becomes what is left of them.
VQAVFormatContextHolder openMedia(const VQFileHandle& file, std::string_view path, int& error,
                                  int64_t& mostBytes, const AVInputFormat* format = nullptr);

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

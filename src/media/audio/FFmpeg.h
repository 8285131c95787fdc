#pragma once

#include <atomic>
#include <memory>
#include <type_traits>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/channel_layout.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

namespace lorimel {

// The FFmpeg libraries are opened when the first of their functions is called, and only in the version that
// these headers belong to. The program works without them; then every function answers null or -1.

// The functions that are used, under the names that they have here.
#define FFMPEG_UTIL_FUNCTIONS(F)                           \
    F(VQAVLogSetLevel, av_log_set_level)                   \
    F(VQAVMaxAlloc, av_max_alloc)                          \
    F(VQAVMalloc, av_malloc)                               \
    F(VQAVFree, av_free)                                   \
    F(VQAVStrdup, av_strdup)                               \
    F(VQAVRescaleQRnd, av_rescale_q_rnd)                   \
    F(VQAVDictGet, av_dict_get)                            \
    F(VQAVDictSet, av_dict_set)                            \
    F(VQAVDictFree, av_dict_free)                          \
    F(VQAVGetBytesPerSample, av_get_bytes_per_sample)      \
    F(VQAVFrameAlloc, av_frame_alloc)                      \
    F(VQAVFrameFree, av_frame_free)                        \
    F(VQAVChannelLayoutDefault, av_channel_layout_default) \
    F(VQAVChannelLayoutDescribe, av_channel_layout_describe)

#define FFMPEG_CODEC_FUNCTIONS(F)                                  \
    F(VQAVCodecFindDecoder, avcodec_find_decoder)                  \
    F(VQAVCodecFindDecoderByName, avcodec_find_decoder_by_name)    \
    F(VQAVCodecAllocContext, avcodec_alloc_context3)               \
    F(VQAVCodecFreeContext, avcodec_free_context)                  \
    F(VQAVCodecParametersToContext, avcodec_parameters_to_context) \
    F(VQAVCodecOpen2, avcodec_open2)                               \
    F(VQAVCodecFlushBuffers, avcodec_flush_buffers)                \
    F(VQAVCodecSendPacket, avcodec_send_packet)                    \
    F(VQAVCodecReceiveFrame, avcodec_receive_frame)                \
    F(VQAVGetProfileName, av_get_profile_name)                     \
    F(VQAVGetBitsPerSample, av_get_bits_per_sample)                \
    F(VQAVPacketAlloc, av_packet_alloc)                            \
    F(VQAVNewPacket, av_new_packet)                                \
    F(VQAVPacketFree, av_packet_free)                              \
    F(VQAVPacketUnref, av_packet_unref)

#define FFMPEG_FORMAT_FUNCTIONS(F)                         \
    F(VQAVFormatAllocContext, avformat_alloc_context)      \
    F(VQAVFormatFreeContext, avformat_free_context)        \
    F(VQAVIOAllocContext, avio_alloc_context)              \
    F(VQAVIOContextFree, avio_context_free)                \
    F(VQAVProbeInputFormat, av_probe_input_format3)        \
    F(VQAVFormatOpenInput, avformat_open_input)            \
    F(VQAVFormatCloseInput, avformat_close_input)          \
    F(VQAVFormatFindStreamInfo, avformat_find_stream_info) \
    F(VQAVReadFrame, av_read_frame)                        \
    F(VQAVSeekFrame, av_seek_frame)

#define FFMPEG_RESAMPLE_FUNCTIONS(F)           \
    F(VQSwrAllocSetOpts, swr_alloc_set_opts2)  \
    F(VQSwrInit, swr_init)                     \
    F(VQSwrFree, swr_free)                     \
    F(VQSwrGetOutSamples, swr_get_out_samples) \
    F(VQSwrConvert, swr_convert)

#define FFMPEG_SCALE_FUNCTIONS(F)      \
    F(VQSwsGetContext, sws_getContext) \
    F(VQSwsScale, sws_scale)           \
    F(VQSwsFreeContext, sws_freeContext)

// What a stream of AAC is; the names that FFmpeg gives these numbers change.
enum AACProfile {
    AACLowComplexity = 1,
    AACHighEfficiency = 4,
    AACLowDelay = 22,
    AACHighEfficiency2 = 28,
    AACEnhancedLowDelay = 38
};

// Whether media files can be opened and decoded with FFmpeg.
bool VQAVLibAvailable();

// Without FFmpeg, as on a machine that has none. For tests, while nothing of FFmpeg is in use.
void setFFmpegEnabled(bool enabled);

// As long as there is one, FFmpeg may take as much memory as large pictures need. Songs need little, and
// damaged ones claim to need a lot.
class LargeFFmpegMemory {
  public:
    LargeFFmpegMemory();
    ~LargeFFmpegMemory();
    LargeFFmpegMemory(const LargeFFmpegMemory&) = delete;
    LargeFFmpegMemory& operator=(const LargeFFmpegMemory&) = delete;
};

enum class FFmpegLibrary { Util, Codec, Format, Resample, Scale };

class FFmpegFunctionBase {
  public:
    constexpr FFmpegFunctionBase(FFmpegLibrary library, const char* name)
        : m_library(library), m_name(name) {}

    const char* name() const { return m_name; }
    void setAddress(void* address) { m_address.store(address, std::memory_order_release); }

  protected:
    // Null when the library is missing.
    void* address() const {
        void* known = m_address.load(std::memory_order_acquire);
        return known ? known : bind();
    }

  private:
    void* bind() const;

    FFmpegLibrary m_library;
    const char* m_name;
    std::atomic<void*> m_address = nullptr;
};

template <typename Signature>
class FFmpegFunction;

template <typename Result, typename... Arguments>
class FFmpegFunction<Result(Arguments...)> : public FFmpegFunctionBase {
  public:
    using FFmpegFunctionBase::FFmpegFunctionBase;

    Result operator()(Arguments... arguments) const {
        if (void* function = address())
            return reinterpret_cast<Result (*)(Arguments...)>(function)(arguments...);
        if constexpr (std::is_arithmetic_v<Result>) return Result(-1);
        if constexpr (std::is_pointer_v<Result>) return nullptr;
    }
};

// Some functions have attributes that matter to their callers only.
#pragma GCC diagnostic ignored "-Wignored-attributes"
#define FFMPEG_DECLARE(stub, function) extern FFmpegFunction<decltype(function)> stub;
FFMPEG_UTIL_FUNCTIONS(FFMPEG_DECLARE)
FFMPEG_CODEC_FUNCTIONS(FFMPEG_DECLARE)
FFMPEG_FORMAT_FUNCTIONS(FFMPEG_DECLARE)
FFMPEG_RESAMPLE_FUNCTIONS(FFMPEG_DECLARE)
FFMPEG_SCALE_FUNCTIONS(FFMPEG_DECLARE)
#undef FFMPEG_DECLARE

void freeMediaInput(AVIOContext* input); // with the file that it reads

struct FFmpegDeleter {
    void operator()(AVFormatContext* context) const {
        AVIOContext* const input = context->pb;
        VQAVFormatCloseInput(&context);
        freeMediaInput(input);
    }
    void operator()(AVCodecContext* context) const { VQAVCodecFreeContext(&context); }
    void operator()(AVFrame* frame) const { VQAVFrameFree(&frame); }
    void operator()(AVPacket* packet) const { VQAVPacketFree(&packet); }
    void operator()(SwrContext* context) const { VQSwrFree(&context); }
    void operator()(SwsContext* context) const { VQSwsFreeContext(context); }
};
using VQAVFormatContextHolder = std::unique_ptr<AVFormatContext, FFmpegDeleter>;
using CodecContextHolder = std::unique_ptr<AVCodecContext, FFmpegDeleter>;
using FrameHolder = std::unique_ptr<AVFrame, FFmpegDeleter>;
using PacketHolder = std::unique_ptr<AVPacket, FFmpegDeleter>;

} // namespace lorimel

/*
 * Decodes picture bytes with FFmpeg libraries that are loaded at run time. A signature in the
 * bytes picks the codec, and only a known one leads to opening the libraries. A decoder object
 * then makes one frame, which is converted to RGBA straight into the pixels of a QImage. The frame
 * belongs to the decoder, so the conversion has to end before the decoder goes. A failure at a
 * checked step ends in a null image.
 */
#include "pictures/PictureCodec.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavutil/dict.h>
#include <libavutil/log.h>
#include <libswscale/swscale.h>
}

#include <QLibrary>
#include <cstring>
#include <memory>

using namespace Qt::StringLiterals;

namespace {

// FFmpeg's libraries, opened when the first of these pictures comes along: most users never have one.
class Library {
  public:
    // Null when a library is missing.
    static const Library* shared() {
        // Made once and never deleted, so the function pointers stay good until the process ends.
        // A failed load is remembered as well and not tried again.
        static const auto* const library = new Library;
        return library->m_isComplete ? library : nullptr;
    }

  private:
    // The major versions are those of the headers compiled against: the code reads and writes
    // fields of FFmpeg's structures directly, and their layout may differ in another major
    // version.
    QLibrary m_avutil{u"avutil"_s, LIBAVUTIL_VERSION_MAJOR};
    QLibrary m_avcodec{u"avcodec"_s, LIBAVCODEC_VERSION_MAJOR};
    QLibrary m_swscale{u"swscale"_s, LIBSWSCALE_VERSION_MAJOR};
    // Has to stand above the function pointers: members are initialized in the order of
    // declaration, and each `find` below may clear it.
    bool m_isComplete = true;

    template <typename Function>
    Function* find(QLibrary& library, const char* name) {
        auto* function = reinterpret_cast<Function*>(library.resolve(name));
        m_isComplete &= function != nullptr;
        return function;
    }

    // The body runs after all members are initialized, also those declared further down, so the
    // flag is final here.
    Library() {
        if (m_isComplete) av_log_set_level(AV_LOG_QUIET);
    }

  public:
// The type comes from the header's declaration, and the member has the function's own name, so
// calls read as `av.name(...)` and are checked by the compiler.
#define FUNCTION(library, name) decltype(::name)* const name = find<decltype(::name)>(library, #name)
    FUNCTION(m_avutil, av_log_set_level);
    FUNCTION(m_avutil, av_dict_set);
    FUNCTION(m_avutil, av_dict_free);
    FUNCTION(m_avutil, av_frame_alloc);
    FUNCTION(m_avutil, av_frame_free);
    FUNCTION(m_avcodec, avcodec_find_decoder);
    FUNCTION(m_avcodec, avcodec_alloc_context3);
    FUNCTION(m_avcodec, avcodec_free_context);
    FUNCTION(m_avcodec, avcodec_open2);
    FUNCTION(m_avcodec, avcodec_send_packet);
    FUNCTION(m_avcodec, avcodec_receive_frame);
    FUNCTION(m_avcodec, av_packet_alloc);
    FUNCTION(m_avcodec, av_packet_free);
    FUNCTION(m_avcodec, av_new_packet);
    FUNCTION(m_swscale, sws_getContext);
    FUNCTION(m_swscale, sws_scale);
    FUNCTION(m_swscale, sws_freeContext);
#undef FUNCTION
};

struct Kind {
    size_t offset;
    std::string_view signature;
    AVCodecID codec;
};
// The explicit length 4 keeps the zero byte in the signature. Made from the plain literal, the
// view of "MM\0*" would end after "MM".
constexpr Kind kinds[] = {
    {0, {"II*\0", 4}, AV_CODEC_ID_TIFF},
    {0, {"MM\0*", 4}, AV_CODEC_ID_TIFF},
    {4, "jP  \r\n\x87\n", AV_CODEC_ID_JPEG2000},
    {0, "\xFF\x4F\xFF\x51", AV_CODEC_ID_JPEG2000}, // without a container
    {0, "\x76\x2F\x31\x01", AV_CODEC_ID_EXR},
    {8, "WEBP", AV_CODEC_ID_WEBP},
};

AVCodecID codecOf(std::string_view bytes) {
    // The size is tested first because `substr` throws when the offset lies beyond the end. The
    // first match wins.
    for (const Kind& kind : kinds)
        if (bytes.size() > kind.offset && bytes.substr(kind.offset).starts_with(kind.signature))
            return kind.codec;
    return AV_CODEC_ID_NONE;
}

// The same measure as for the formats that Qt reads, in pixels.
constexpr int64_t largestPicture = 256 * 1024 * 1024;

// Good for one `decode`: each call of `open` puts a new context into `m_context`.
class Decoder {
  public:
    explicit Decoder(const Library& library) : av(library) {}
    // FFmpeg's free functions take the address of the pointer and accept a null one, so a decoder
    // that failed halfway needs no special care.
    ~Decoder() {
        av.av_frame_free(&m_frame);
        av.av_packet_free(&m_packet);
        av.avcodec_free_context(&m_context);
    }
    Decoder(const Decoder&) = delete;
    Decoder& operator=(const Decoder&) = delete;

    const AVFrame* decode(AVCodecID codecId, std::string_view bytes) {
        const AVCodec* codec = av.avcodec_find_decoder(codecId);
        if (!codec || !open(codec) || !m_packet || !m_frame) return nullptr;
        // A packet's size is an int. The limit of half its range leaves room for the padding that
        // `av_new_packet` adds behind the data.
        if (bytes.size() > size_t(INT_MAX) / 2 || av.av_new_packet(m_packet, int(bytes.size())) < 0)
            return nullptr;
        std::memcpy(m_packet->data, bytes.data(), bytes.size());
        // The null packet announces the end of the input, so a decoder that holds its frame back
        // for more data gives it out now.
        const bool isDecoded = av.avcodec_send_packet(m_context, m_packet) == 0 &&
                               av.avcodec_send_packet(m_context, nullptr) == 0 &&
                               av.avcodec_receive_frame(m_context, m_frame) == 0;
        return isDecoded ? m_frame : nullptr;
    }

  private:
    bool open(const AVCodec* codec) {
        m_context = av.avcodec_alloc_context3(codec);
        if (!m_context) return false;
        // FFmpeg refuses pictures with more pixels than this; 16384 x 16384 is exactly the limit.
        m_context->max_pixels = largestPicture;
        m_context->thread_count = 1;
        AVDictionary* options = nullptr;
        av.av_dict_set(&options, "apply_trc", "iec61966_2_1", 0); // OpenEXR holds linear light
        // Opening leaves the options it did not use in the dictionary. Codecs without "apply_trc"
        // therefore open all the same, and the rest must be freed either way.
        const bool isOpen = av.avcodec_open2(m_context, codec, &options) == 0;
        av.av_dict_free(&options);
        return isOpen;
    }

    // Declared before the packet and the frame, whose initializers already call through it.
    const Library& av;
    AVCodecContext* m_context = nullptr;
    AVPacket* m_packet = av.av_packet_alloc();
    AVFrame* m_frame = av.av_frame_alloc();
};

QImage imageOf(const Library& av, const AVFrame& frame) {
    // This format and AV_PIX_FMT_RGBA have the same byte order, so swscale can write into the
    // image without a copy. Source and target sizes are equal: only the pixel format changes.
    QImage image(frame.width, frame.height, QImage::Format_RGBA8888);
    if (image.isNull()) return {};
    const std::unique_ptr<SwsContext, decltype(av.sws_freeContext)> scaler(
        av.sws_getContext(frame.width, frame.height, AVPixelFormat(frame.format), frame.width, frame.height,
                          AV_PIX_FMT_RGBA, SWS_BILINEAR | SWS_FULL_CHR_H_INT | SWS_ACCURATE_RND, nullptr,
                          nullptr, nullptr),
        av.sws_freeContext);
    if (!scaler) return {};
    uint8_t* const target[] = {image.bits()};
    const int stride[] = {int(image.bytesPerLine())};
    av.sws_scale(scaler.get(), frame.data, frame.linesize, 0, frame.height, target, stride);
    return image;
}

} // namespace

QImage VQPictureDecode(std::string_view bytes) {
    const AVCodecID codec = codecOf(bytes);
    const Library* library = codec == AV_CODEC_ID_NONE ? nullptr : Library::shared();
    if (!library) return {};
    Decoder decoder(*library);
    const AVFrame* frame = decoder.decode(codec, bytes);
    return frame ? imageOf(*library, *frame) : QImage();
}

/*
 * Decodes pictures through FFmpeg. The first bytes pick a decoder from a fixed table, the whole
 * file goes to it as a single packet, and the frame that comes out is converted to an RGBA QImage.
 * A format that is not in the table, a decoder that fails and a picture beyond the pixel limit
 * lead to a null image.
 */
#include "pictures/PictureCodec.h"

#include <cstring>

#include "audio/FFmpeg.h"

namespace lorimel {

namespace {

struct Kind {
    size_t offset;
    std::string_view signature;
    AVCodecID codec;
};
// The first two contain a zero byte, so their length is given. Without it the text would end
// there, and "MM\0*" would match whatever begins with "MM".
constexpr Kind kinds[] = {
    {0, {"II*\0", 4}, AV_CODEC_ID_TIFF},
    {0, {"MM\0*", 4}, AV_CODEC_ID_TIFF},
    {4, "jP  \r\n\x87\n", AV_CODEC_ID_JPEG2000},
    {0, "\xFF\x4F\xFF\x51", AV_CODEC_ID_JPEG2000}, // without a container
    {0, "\x76\x2F\x31\x01", AV_CODEC_ID_EXR},
    {8, "WEBP", AV_CODEC_ID_WEBP},
};

AVCodecID codecOf(std::string_view bytes) {
    // The size is compared first, because substr throws when it starts beyond the end.
    for (const Kind& kind : kinds)
        if (bytes.size() > kind.offset && bytes.substr(kind.offset).starts_with(kind.signature))
            return kind.codec;
    return AV_CODEC_ID_NONE;
}

CodecContextHolder open(const AVCodec* codec, std::int64_t mostPixels) {
    CodecContextHolder context(VQAVCodecAllocContext(codec));
    if (!context) return nullptr;
    context->max_pixels = mostPixels;
    context->thread_count = 1;
    AVDictionary* options = nullptr;
    // A decoder that does not know this option leaves it in the dictionary and opens all the same.
    // Whatever is left there is freed below.
    VQAVDictSet(&options, "apply_trc", "iec61966_2_1", 0); // OpenEXR holds linear light
    const bool isOpen = VQAVCodecOpen2(context.get(), codec, &options) == 0;
    VQAVDictFree(&options);
    return isOpen ? std::move(context) : nullptr;
}

FrameHolder decode(AVCodecID codecId, std::string_view bytes, std::int64_t mostPixels) {
    const AVCodec* codec = VQAVCodecFindDecoder(codecId);
    const CodecContextHolder context = codec ? open(codec, mostPixels) : nullptr;
    const PacketHolder packet(VQAVPacketAlloc());
    FrameHolder frame(VQAVFrameAlloc());
    if (!context || !packet || !frame || bytes.size() > size_t(INT_MAX) / 2 ||
        VQAVNewPacket(packet.get(), int(bytes.size())) < 0)
        return nullptr;
    std::memcpy(packet->data, bytes.data(), bytes.size());
    // The null packet says that nothing more comes, so a decoder that holds a frame back gives it
    // out. One frame is taken, also of a file with several.
    const bool isDecoded = VQAVCodecSendPacket(context.get(), packet.get()) == 0 &&
                           VQAVCodecSendPacket(context.get(), nullptr) == 0 &&
                           VQAVCodecReceiveFrame(context.get(), frame.get()) == 0;
    return isDecoded ? std::move(frame) : nullptr;
}

QImage imageOf(const AVFrame& frame) {
    QImage image(frame.width, frame.height, QImage::Format_RGBA8888);
    // Both sizes are the same: nothing is scaled, only the pixel format changes.
    const std::unique_ptr<SwsContext, FFmpegDeleter> scaler(VQSwsGetContext(
        frame.width, frame.height, AVPixelFormat(frame.format), frame.width, frame.height, AV_PIX_FMT_RGBA,
        SWS_BILINEAR | SWS_FULL_CHR_H_INT | SWS_ACCURATE_RND, nullptr, nullptr, nullptr));
    if (image.isNull() || !scaler) return {};
    uint8_t* const target[] = {image.bits()};
    const int stride[] = {int(image.bytesPerLine())};
    VQSwsScale(scaler.get(), frame.data, frame.linesize, 0, frame.height, target, stride);
    return image;
}

} // namespace

bool isForPictureCodec(std::string_view bytes) {
    return codecOf(bytes) != AV_CODEC_ID_NONE;
}

QImage decodePicture(std::string_view bytes, std::int64_t mostPixels) {
    const AVCodecID codec = codecOf(bytes);
    if (codec == AV_CODEC_ID_NONE) return {};
    // Declared before the frame, so it still exists when the frame is freed.
    const LargeFFmpegMemory memory;
    const FrameHolder frame = decode(codec, bytes, mostPixels);
    return frame ? imageOf(*frame) : QImage();
}

} // namespace lorimel

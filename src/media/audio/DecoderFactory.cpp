#include "audio/DecoderFactory.h"

#include <algorithm>
#include <exception>

#include "audio/FFmpeg.h"
#include "audio/MediaProbe.h"
#include "files/FileInfo.h"
#include "files/Path.h"
#include "filetypes/ContentSignature.h"

namespace lorimel {

namespace {

constexpr char defaultOrder[] = {AudioDecoderFamily_MIDI, AudioDecoderFamily_FFmpeg,
                                 AudioDecoderFamily_System, AudioDecoderFamily_Own};
constexpr char orderWithoutSystem[] = {AudioDecoderFamily_MIDI, AudioDecoderFamily_FFmpeg,
                                       AudioDecoderFamily_Own};
constexpr char systemFirstOrder[] = {AudioDecoderFamily_MIDI, AudioDecoderFamily_System,
                                     AudioDecoderFamily_FFmpeg, AudioDecoderFamily_Own};

template <size_t N>
constexpr std::string_view text(const char (&order)[N]) {
    return {order, N};
}

bool isMIDIExtension(std::string_view extension) {
    return extension == ".mid" || extension == ".midi";
}

// A file that opened, or one that must not be played by anybody.
bool endsSearch(const VQAudioDecoderRef& decoder) {
    return decoder->status == MediaError_None || decoder->status == MediaError_Protected;
}

VQAudioDecoderRef openWithOrder(std::string_view path, int32_t flags, std::string_view order) {
    if (!VQFileSystem::PathExists(path)) return VQAudioDecoderRef(MediaError_NotFound);
    if (order.empty()) order = VQAudioDecoderOrderForFile(path);
    const std::string extension = VQFileExt::GetLowerExtension(path);
    if (isMIDIExtension(extension)) {
        const bool isAllowed =
            !(flags & AudioDecoderFlag_NoMIDI) && order.find(AudioDecoderFamily_MIDI) != order.npos;
        return isAllowed ? VQAudioDecoderMIDICreate(path) : VQAudioDecoderRef(MediaError_Open);
    }
    if (extension == ".vqnative")
        if (const VQAudioDecoderRef decoder = VQAudioDecoderNativeCreate(path); endsSearch(decoder))
            return decoder;

    for (size_t i = 0; i < order.size(); ++i) {
        switch (order[i]) {
            case AudioDecoderFamily_MIDI:
                if (!(flags & AudioDecoderFlag_NoMIDI) && VQAudioDecoderChooser::isMIDIFile(path))
                    return VQAudioDecoderMIDICreate(path);
                break;
            case AudioDecoderFamily_System:
                if (!(flags & AudioDecoderFlag_NoSystem))
                    if (const VQAudioDecoderRef decoder = VQAudioDecoderExtAudioFileCreate(path);
                        endsSearch(decoder))
                        return decoder;
                break;
            case AudioDecoderFamily_FFmpeg:
                if (!(flags & AudioDecoderFlag_NoFFmpeg) && VQAudioDecoderCanUseFFmpeg()) {
                    if (const VQAudioDecoderRef decoder = VQAudioDecoderOpenFFmpeg(path); endsSearch(decoder))
                        return decoder;
                    // The system would take any of several streams.
                    if (order.find(AudioDecoderFamily_System, i) != order.npos &&
                        VQAVMediaCountAudioStreams(path) > 1)
                        flags |= AudioDecoderFlag_NoSystem;
                }
                break;
            case AudioDecoderFamily_Own:
                if (extension == ".mp3") return VQAudioDecoderMP3Create(path, false);
                if (extension == ".wav") return VQAudioDecoderOpenWAV(path);
                if (extension == ".vqnative") return VQAudioDecoderNativeCreate(path);
                break;
        }
    }
    return VQAudioDecoderRef(MediaError_Format);
}

} // namespace

VQAudioDecoderRef VQAudioDecoderOpen(std::string_view path, int32_t flags, std::string_view order) {
    try {
        return openWithOrder(path, flags, order);
    } catch (const std::exception&) {
        return VQAudioDecoderRef(MediaError_Open);
    }
}

std::string_view VQAudioDecoderOrderForFile(std::string_view path) {
    if (path.empty() || !VQAudioDecoderCanUseFFmpeg() ||
        VQFileFormatMagickTypeOfFile(path, VQFileFormatMagickType_MP4) == VQFileFormatMagickType_None)
        return text(defaultOrder);
    if (VQAVMediaCountAudioStreams(path) > 1) return text(orderWithoutSystem);
    const std::string extension = VQFileExt::GetLowerExtension(path);
    const bool isMusic = extension == ".m4a" || extension == ".m4b" || extension == ".m4r";
    return isMusic ? text(systemFirstOrder) : text(defaultOrder);
}

bool VQAudioDecoderChooser::isMIDIFile(std::string_view path) {
    if (path.empty()) return false;
    return isMIDIExtension(VQFileExt::GetLowerExtension(path)) ||
           VQFileFormatMagickTypeOfFile(path, VQFileFormatMagickType_MIDI) != VQFileFormatMagickType_None;
}

bool VQAudioDecoderCanUseFFmpeg() {
    return VQAVLibAvailable();
}

} // namespace lorimel

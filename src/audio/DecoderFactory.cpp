/*
 * Finds a decoder for an audio file by walking a string of family bytes from front to back. The
 * walk ends at the first decoder that opened the file or found it protected. VQAudioDecoderOpen
 * turns exceptions into a status, and openWithOrder does the walking. An empty order is replaced
 * by that of VQAudioDecoderOrderForFile, which judges by content, number of audio streams and
 * extension. Flags take families out of the walk, which can also set one itself.
 */
#include "audio/DecoderFactory.h"

#include <algorithm>
#include <exception>

#include "audio/FFmpeg.h"
#include "audio/MediaProbe.h"
#include "core/FileInfo.h"
#include "core/Path.h"
#include "filetypes/ContentSignature.h"

namespace {

// These are raw bytes without a closing zero, so their length must come from the array and not
// from a search for its end.
constexpr char defaultOrder[] = {VQAudioDecoderFamily_MIDI, VQAudioDecoderFamily_FFmpeg,
                                 VQAudioDecoderFamily_System, VQAudioDecoderFamily_Own};
constexpr char orderWithoutSystem[] = {VQAudioDecoderFamily_MIDI, VQAudioDecoderFamily_FFmpeg,
                                       VQAudioDecoderFamily_Own};
constexpr char systemFirstOrder[] = {VQAudioDecoderFamily_MIDI, VQAudioDecoderFamily_System,
                                     VQAudioDecoderFamily_FFmpeg, VQAudioDecoderFamily_Own};

template <size_t N>
constexpr std::string_view text(const char (&order)[N]) {
    // The view points into a constant that lives as long as the program, so callers may keep it.
    return {order, N};
}

bool isMIDIExtension(std::string_view extension) {
    return extension == ".mid" || extension == ".midi";
}

// A file that opened, or one that must not be played by anybody.
bool endsSearch(const VQAudioDecoderRef& decoder) {
    return decoder->status == VQMediaError_None || decoder->status == VQMediaError_Protected;
}

VQAudioDecoderRef openWithOrder(std::string_view path, int32_t flags, std::string_view order) {
    if (!VQFileSystem::PathExists(path)) return VQAudioDecoderRef(VQMediaError_NotFound);
    if (order.empty()) order = VQAudioDecoderOrderForFile(path);
    const std::string extension = VQFileExt::GetLowerExtension(path);
    // A MIDI extension settles the matter before the walk: the file goes to the MIDI decoder or
    // fails, whatever other families the order holds.
    if (isMIDIExtension(extension)) {
        const bool isAllowed =
            !(flags & VQAudioDecoderFlag_NoMIDI) && order.find(VQAudioDecoderFamily_MIDI) != order.npos;
        return isAllowed ? VQAudioDecoderMIDICreate(path) : VQAudioDecoderRef(VQMediaError_Open);
    }
    // Tried ahead of every order. After a failure the walk still runs, and the Own family may open
    // it once more.
    if (extension == ".vqnative")
        if (const VQAudioDecoderRef decoder = VQAudioDecoderNativeCreate(path); endsSearch(decoder))
            return decoder;

    for (size_t i = 0; i < order.size(); ++i) {
        switch (order[i]) {
            case VQAudioDecoderFamily_MIDI:
                // Files with a MIDI extension have already returned, so here it is the content
                // that decides.
                if (!(flags & VQAudioDecoderFlag_NoMIDI) && VQAudioDecoderChooser::isMIDIFile(path))
                    return VQAudioDecoderMIDICreate(path);
                break;
            case VQAudioDecoderFamily_System:
                if (!(flags & VQAudioDecoderFlag_NoSystem))
                    if (const VQAudioDecoderRef decoder = VQAudioDecoderExtAudioFileCreate(path);
                        endsSearch(decoder))
                        return decoder;
                break;
            case VQAudioDecoderFamily_FFmpeg:
                // The search for System starts at this place, so streams are counted only if
                // System is still to come. In defaultOrder FFmpeg is at 1 and System at 2, so two
                // streams rule System out; in systemFirstOrder System is already past.
                if (!(flags & VQAudioDecoderFlag_NoFFmpeg) && VQAudioDecoderCanUseFFmpeg()) {
                    if (const VQAudioDecoderRef decoder = VQAudioDecoderOpenFFmpeg(path); endsSearch(decoder))
                        return decoder;
                    // The system would take any of several streams.
                    if (order.find(VQAudioDecoderFamily_System, i) != order.npos &&
                        VQAVMediaCountAudioStreams(path) > 1)
                        flags |= VQAudioDecoderFlag_NoSystem;
                }
                break;
            case VQAudioDecoderFamily_Own:
                // Returned even if it failed, so the caller gets this decoder's own status and no
                // later family is tried.
                if (extension == ".mp3") return VQAudioDecoderMP3Create(path, false);
                if (extension == ".wav") return VQAudioDecoderOpenWAV(path);
                if (extension == ".vqnative") return VQAudioDecoderNativeCreate(path);
                break;
        }
    }
    return VQAudioDecoderRef(VQMediaError_Format);
}

} // namespace

VQAudioDecoderRef VQAudioDecoderOpen(std::string_view path, int32_t flags, std::string_view order) {
    try {
        return openWithOrder(path, flags, order);
    } catch (const std::exception&) {
        return VQAudioDecoderRef(VQMediaError_Open);
    }
}

std::string_view VQAudioDecoderOrderForFile(std::string_view path) {
    // Without FFmpeg the test stops before the content of the file is looked at.
    if (path.empty() || !VQAudioDecoderCanUseFFmpeg() ||
        VQFileFormatMagickTypeOfFile(path, VQFileFormatMagickType_MP4) == VQFileFormatMagickType_None)
        return text(defaultOrder);
    // Counted before the extension is looked at: an .m4a file with two streams avoids System,
    // while one with a single stream gets it first.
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
    // Loading libavformat first loads libavcodec, and that libavutil, so one question covers all
    // three.
    return VQAVLibAvailable();
}

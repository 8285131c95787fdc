/*
 * Picks a decoder for a file by trying families in an order, which the caller gives or which
 * follows from the file's content and extension. A missing file is reported before anything is
 * opened, and a MIDI extension settles the choice at once; otherwise the families are asked in
 * turn until one settles the result. One candidate object serves the whole search, so an FFmpeg
 * decoder opened to count streams can go on to play the file. Failures, standard exceptions
 * included, come back as a silent decoder that carries the error.
 */
#include "audio/DecoderFactory.h"

#include <algorithm>
#include <exception>

#include "audio/FFmpeg.h"
#include "audio/SystemDecoder.h"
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

// The arrays have no terminating zero, so the length comes from their type. The views point to
// static storage and stay valid after the call.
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

// One file, which is opened for FFmpeg once, and only when somebody asks for that.
class Candidate {
  public:
    explicit Candidate(std::string_view path) : m_path(path) {}

    int audioStreams() { return opened()->audioStreams(); }

    VQAudioDecoderRef takeFFmpeg() { return handOver(opened()); }
    VQAudioDecoderRef takeSystem() {
        // This opens the file for FFmpeg too, if that has not happened yet.
        auto decoder = std::make_unique<VQAudioDecoderExtAudioFile>(opened(), m_path);
        return handOver(decoder);
    }

  private:
    std::unique_ptr<VQAudioDecoderFFmpeg>& opened() {
        if (!m_opened) m_opened = std::make_unique<VQAudioDecoderFFmpeg>(m_path);
        return m_opened;
    }
    // On success the decoder moves into the result and the holder is left empty. On failure it
    // stays where it was, so the streams of an FFmpeg decoder can still be counted without opening
    // the file again.
    template <typename Decoder>
    static VQAudioDecoderRef handOver(std::unique_ptr<Decoder>& decoder) {
        return decoder->status == MediaError_None ? VQAudioDecoderRef(std::move(decoder))
                                                  : VQAudioDecoderRef(decoder->status);
    }

    const std::string m_path;
    std::unique_ptr<VQAudioDecoderFFmpeg> m_opened;
};

VQAudioDecoderRef openWithOrder(std::string_view path, int32_t flags, std::string_view order) {
    constexpr int32_t neither = AudioDecoderFlag_NoFFmpeg | AudioDecoderFlag_NoSystem;
    if (!VQFileSystem::PathExists(path)) return VQAudioDecoderRef(MediaError_NotFound);
    Candidate candidate(path);
    // An order from the caller is used as it is. With both FFmpeg and the system ruled out,
    // counting streams would open the file for nothing, so the default order does.
    if (order.empty())
        order = (flags & neither) == neither
                    ? text(defaultOrder)
                    : decoderOrderFor(path, [&] { return candidate.audioStreams(); });
    const std::string extension = VQFileExt::GetLowerExtension(path);
    if (isMIDIExtension(extension)) {
        // No other family is asked for these extensions: if the flags or the order rule MIDI out,
        // opening fails here.
        const bool isAllowed =
            !(flags & AudioDecoderFlag_NoMIDI) && order.find(AudioDecoderFamily_MIDI) != order.npos;
        return isAllowed ? VQAudioDecoderMIDICreate(path) : VQAudioDecoderRef(MediaError_Open);
    }
    // Comes ahead of any order. If this decoder fails, the families below still get their chance.
    if (extension == ".vqnative")
        if (const VQAudioDecoderRef decoder = VQAudioDecoderNativeCreate(path); endsSearch(decoder))
            return decoder;

    // Characters that stand for no family are passed over.
    for (size_t i = 0; i < order.size(); ++i) {
        switch (order[i]) {
            case AudioDecoderFamily_MIDI:
                // Only files with MIDI content under another extension get this far, as the
                // extensions were dealt with above.
                if (!(flags & AudioDecoderFlag_NoMIDI) && VQAudioDecoderChooser::isMIDIFile(path))
                    return VQAudioDecoderMIDICreate(path);
                break;
            case AudioDecoderFamily_System:
                if (!(flags & AudioDecoderFlag_NoSystem))
                    if (const VQAudioDecoderRef decoder = candidate.takeSystem(); endsSearch(decoder))
                        return decoder;
                break;
            case AudioDecoderFamily_FFmpeg:
                if (!(flags & AudioDecoderFlag_NoFFmpeg) && VQAudioDecoderCanUseFFmpeg()) {
                    if (const VQAudioDecoderRef decoder = candidate.takeFFmpeg(); endsSearch(decoder))
                        return decoder;
                    // The system would take any of several streams.
                    if (order.find(AudioDecoderFamily_System, i) != order.npos &&
                        candidate.audioStreams() > 1)
                        flags |= AudioDecoderFlag_NoSystem;
                }
                break;
            case AudioDecoderFamily_Own:
                // These three are returned whatever their status, so for such extensions the
                // families that follow in the order are not reached.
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

std::string_view decoderOrderFor(std::string_view path, const std::function<int()>& countAudioStreams) {
    // Only MP4 content can lead away from the default order, and only for it are the streams
    // counted, which may mean opening the file.
    if (path.empty() || !VQAudioDecoderCanUseFFmpeg() ||
        VQFileFormatMagickTypeOfFile(path, VQFileFormatMagickType_MP4) == VQFileFormatMagickType_None)
        return text(defaultOrder);
    if (countAudioStreams() > 1) return text(orderWithoutSystem);
    const std::string extension = VQFileExt::GetLowerExtension(path);
    // With a single audio stream, an ".m4a" goes to the system before FFmpeg, while an ".mp4" goes
    // to FFmpeg first.
    const bool isMusic = extension == ".m4a" || extension == ".m4b" || extension == ".m4r";
    return isMusic ? text(systemFirstOrder) : text(defaultOrder);
}

bool VQAudioDecoderChooser::isMIDIFile(std::string_view path) {
    if (path.empty()) return false;
    // The extension is checked first, so the content is looked at only when the name does not
    // decide.
    return isMIDIExtension(VQFileExt::GetLowerExtension(path)) ||
           VQFileFormatMagickTypeOfFile(path, VQFileFormatMagickType_MIDI) != VQFileFormatMagickType_None;
}

bool VQAudioDecoderCanUseFFmpeg() {
    return VQAVLibAvailable();
}

} // namespace lorimel

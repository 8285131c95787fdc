/*
 * Tells the format of a media file from its first bytes and, where these leave it open, from its
 * extension. VQAudioFormatOfFile reads the head with VQFileHeadRead and passes it to
 * VQAudioFormatOfData, where formatOfContent refines the kind that the signature table gives. An
 * ID3v2 tag can be stepped over in two places: by a seek in the file, and by formatOfID3 within
 * bytes already in memory. No state is kept between calls.
 */
#include "filetypes/AudioFormat.h"

#include <utility>

#include "files/FileAccess.h"
#include "files/FileHandle.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

constexpr std::size_t headSize = 4096;

struct ExtensionRow {
    std::string_view extension;
    VQAudioFormat format;
};
constexpr ExtensionRow formatsOfExtensions[] = {
    {".mp3", VQAudioFormat_MP3},       {".aiff", VQAudioFormat_AIFF}, {".aif", VQAudioFormat_AIFF},
    {".flac", VQAudioFormat_FLAC},     {".fla", VQAudioFormat_FLAC},  {".mp4", VQAudioFormat_MP4},
    {".m4a", VQAudioFormat_MP4},       {".m4b", VQAudioFormat_MP4},   {".m4r", VQAudioFormat_MP4},
    {".mov", VQAudioFormat_MP4},       {".wav", VQAudioFormat_WAV},   {".avi", VQAudioFormat_AVI},
    {".mid", VQAudioFormat_MIDI},      {".midi", VQAudioFormat_MIDI}, {".asf", VQAudioFormat_ASF},
    {".wma", VQAudioFormat_ASF},       {".amr", VQAudioFormat_AMR},   {".vob", VQAudioFormat_VOB},
    {".swf", VQAudioFormat_SWF},       {".flv", VQAudioFormat_FLV},   {".ra", VQAudioFormat_RealMedia},
    {".ram", VQAudioFormat_RealMedia},
};

// The three letters behind the size of a RIFF file; empty when the file is too short to have a size.
std::string_view riffForm(std::string_view bytes) {
    return bytes.size() >= 12 ? bytes.substr(8, 3) : std::string_view();
}

// The form name outranks the extension: a file named .wav that holds "AVI" is an AVI file. The
// extension counts only for an unknown form or fewer than 12 bytes, and only if it belongs to one
// of the three formats listed; otherwise the bare container bit is the answer.
VQAudioFormat formatOfRIFF(std::string_view bytes, VQAudioFormat byExtension) {
    const std::string_view form = riffForm(bytes);
    if (form == "AVI" || form == "AMV") return VQAudioFormat_AVI;
    if (form == "WAV") return VQAudioFormat_WAV;
    if (form == "RMI") return VQAudioFormat_RIFF_MIDI;
    const bool isRIFF = byExtension == VQAudioFormat_AVI || byExtension == VQAudioFormat_WAV ||
                        byExtension == VQAudioFormat_MIDI;
    return isRIFF ? byExtension : VQAudioFormat_RIFF;
}

// What a file is whose tag is known but not what follows it.
VQAudioFormat formatBehindID3(VQAudioFormat byExtension) {
    const bool hasTags = byExtension == VQAudioFormat_WAV || byExtension == VQAudioFormat_FLAC;
    return hasTags ? byExtension : VQAudioFormat_MP3;
}

// Declared ahead because it and formatOfID3 call each other, one round for each tag stepped over.
VQAudioFormat formatOfContent(std::string_view bytes, VQAudioFormat byExtension, int tagsSkipped);

VQAudioFormat formatOfID3(std::string_view bytes, VQAudioFormat byExtension, int tagsSkipped) {
    constexpr std::size_t shortestContent = 8;
    const std::size_t tagSize = VQID3v2TagSize(bytes);
    // With fewer than eight bytes behind the tag there is too little to judge, and the answer is
    // MP3 whatever the extension. A tag of 4090 bytes in a head of 4096 ends here, since 4096 is
    // less than 4098.
    if (tagSize == 0 || bytes.size() < tagSize + shortestContent) return VQAudioFormat_MP3;
    const VQAudioFormat content = formatOfContent(bytes.substr(tagSize), byExtension, tagsSkipped + 1);
    return content == VQAudioFormat_Unknown ? formatBehindID3(byExtension) : content;
}

VQAudioFormat formatOfContent(std::string_view bytes, VQAudioFormat byExtension, int tagsSkipped) {
    constexpr int mostTags = 2;
    // Ends the recursion. Content behind two tags is still looked at; a third tag in a row leads
    // here with 3, and the Unknown makes formatOfID3 fall back on the extension.
    if (tagsSkipped > mostTags) return VQAudioFormat_Unknown;

    const VQFileFormatMagickType kind = VQFileFormatMagickTypeOfData(bytes);
    switch (kind) {
        case VQFileFormatMagickType_MP4:
            return VQAudioFormat_MP4;
        case VQFileFormatMagickType_RIFF:
            return formatOfRIFF(bytes, byExtension);
        case VQFileFormatMagickType_RF64:
            return riffForm(bytes) == "WAV" || byExtension == VQAudioFormat_WAV ? VQAudioFormat_RF64_WAV
                                                                                : VQAudioFormat_RF64;
        case VQFileFormatMagickType_RealMedia:
            return VQAudioFormat_RealMedia;
        case VQFileFormatMagickType_MIDI:
            return VQAudioFormat_MIDI;
        case VQFileFormatMagickType_AIFF:
            return VQAudioFormat_AIFF;
        case VQFileFormatMagickType_FLAC:
            return VQAudioFormat_FLAC;
        case VQFileFormatMagickType_ID3:
            return formatOfID3(bytes, byExtension, tagsSkipped);
        case VQFileFormatMagickType_ASF:
            return VQAudioFormat_ASF;
        case VQFileFormatMagickType_AMR:
            return VQAudioFormat_AMR;
        case VQFileFormatMagickType_MP3:
            return VQAudioFormat_MP3;
        case VQFileFormatMagickType_FLV:
            return VQAudioFormat_FLV;
        case VQFileFormatMagickType_VOB_MPEG:
            return VQAudioFormat_VOB;
        case VQFileFormatMagickType_SWF:
            return VQAudioFormat_SWF;
        default:
            break;
    }
    // A recognised kind without the media bit is no audio: PNG is 0x20009, and 0x20009 & 0x10000
    // is 0. VOC_RCA (0x10010) has the bit but no case above, so it is judged by extension like
    // unknown bytes.
    if (kind != VQFileFormatMagickType_None && !(kind & VQFileFormatMagickType_ClassMedia))
        return VQAudioFormat_NonAudio;
    // Files named .wav whose content nobody knows are MPEG audio more often than not.
    const bool isMPEG = byExtension == VQAudioFormat_MP3 || byExtension == VQAudioFormat_WAV;
    return isMPEG ? VQAudioFormat_MP3 : VQAudioFormat_Unknown;
}

} // namespace

VQAudioFormat VQAudioFormatFromExtension(std::string_view extension) {
    for (const ExtensionRow& row : formatsOfExtensions)
        if (equalsIgnoringCase(row.extension, extension)) return row.format;
    return VQAudioFormat_Unknown;
}

// Without bytes the extension alone decides. A file that could not be read therefore still gets
// the format its name promises, and only FileHead::error tells of the failure.
VQAudioFormat VQAudioFormatOfData(std::string_view bytes, std::string_view extension) {
    const VQAudioFormat byExtension = VQAudioFormatFromExtension(extension);
    return bytes.empty() ? byExtension : formatOfContent(bytes, byExtension, 0);
}

VQAudioFormat VQAudioFormatOfFile(std::string_view path, std::string_view extension, FileHead* head) {
    FileHead read = VQFileHeadRead(path);
    VQAudioFormat format = VQAudioFormatOfData(read.bytes, extension);
    // The bytes already come from behind the tag, so formatOfContent could not know of it; only
    // read.kind still tells. Unknown content behind a tag becomes FLAC in a .flac file and MP3 in
    // an .ogg file.
    if (format == VQAudioFormat_Unknown && read.kind == VQFileFormatMagickType_ID3)
        format = formatBehindID3(VQAudioFormatFromExtension(extension));
    if (head) *head = std::move(read);
    return format;
}

FileHead VQFileHeadRead(std::string_view path) {
    FileHead head;
    VQFileHandle file(path);
    if (!file.isopen()) {
        head.error = VQFileSystem::TestPathReadable(path) ? FileReadError_Open : FileReadError_Permission;
        return head;
    }
    const auto readBytes = [&] {
        head.bytes.resize(headSize);
        // Shrinks the buffer to the count that was read, so that a short file leaves no zero
        // padding behind its content.
        head.bytes.resize(file.Read(head.bytes.data(), headSize));
        return !head.bytes.empty();
    };
    if (!readBytes()) {
        head.error = FileReadError_Empty;
        return head;
    }
    head.kind = VQFileFormatMagickTypeOfData(head.bytes);
    if (head.kind != VQFileFormatMagickType_ID3) return head;

    const std::size_t tagSize = VQID3v2TagSize(head.bytes);
    // A tag without a usable size, or one that claims to reach the end of the file or beyond, is
    // not skipped. The bytes then still begin with the tag, and formatOfID3 settles on MP3.
    if (tagSize == 0 || tagSize >= file.Size()) return head;
    if (file.Seek(tagSize) < 0 || !readBytes()) {
        head.bytes.clear();
        head.error = FileReadError_Read;
    }
    return head;
}

std::string VQAudioFormatName(VQAudioFormat format) {
    switch (format) {
        case VQAudioFormat_NonAudio:
            return "Non Audio Format";
        case VQAudioFormat_MP3:
            return "MP2/3 (MPEG audio layer 2/3)";
        case VQAudioFormat_MP4:
            return "MP4 (MPEG-4 Part 14)";
        case VQAudioFormat_FLAC:
            return "FLAC (Free Lossless Audio Codec)";
        case VQAudioFormat_AIFF:
            return "Audio IFF";
        case VQAudioFormat_MIDI:
            return "MIDI File";
        case VQAudioFormat_ASF:
            return "Advanced/Active Streaming Format";
        case VQAudioFormat_AMR:
            return "Adaptive Multi-Rate ACELP (GSM)";
        case VQAudioFormat_VOB:
            return "DVD (VOB/MPEG) Video File";
        case VQAudioFormat_SWF:
            return "Shockwave Flash File";
        case VQAudioFormat_FLV:
            return "Flash Video File";
        case VQAudioFormat_RealMedia:
            return "Real Media File";
        case VQAudioFormat_RIFF_MIDI:
            return "RIFF/MIDI File";
        case VQAudioFormat_WAV:
            return "WAV / WAVE (Waveform Audio)";
        case VQAudioFormat_AVI:
            return "AVI (Audio Video Interleaved)";
        case VQAudioFormat_RF64_WAV:
            return "WAV / WAVE / RF64 (Waveform Audio)";
        // Bare containers share the text of Unknown. Listing them instead of using a default lets
        // the compiler warn about an enumerator without a name.
        case VQAudioFormat_Unknown:
        case VQAudioFormat_RIFF:
        case VQAudioFormat_RF64:
            break;
    }
    return "Unknown Format";
}

std::string VQFileReadErrorName(FileReadError error) {
    switch (error) {
        case FileReadError_None:
            break;
        case FileReadError_Open:
            return "Could not open file";
        case FileReadError_Permission:
            return "No permission";
        case FileReadError_Empty:
            return "Zero length file";
        case FileReadError_Read:
            return "Could not read from file";
    }
    return {};
}

std::size_t VQID3v2TagSize(std::string_view bytes) {
    constexpr std::size_t headerSize = 10;
    // The letters "ID3" are not checked here; both callers have already seen that kind.
    if (bytes.size() < headerSize + 2) return 0;
    std::size_t size = 0;
    for (const char byte : bytes.substr(6, 4)) {
        // Each size byte carries seven bits, and a set top bit makes the size invalid. The bytes
        // 00 00 02 01 give 2 * 128 + 1 = 257, or 267 with the header. Four such bytes stay below
        // 2^28, so nothing overflows.
        if (byte & 0x80) return 0;
        size = size << 7 | static_cast<unsigned char>(byte);
    }
    return size + headerSize;
}

// The APE check needs exactly the last 131 bytes: "APETAGEX" at offset 0 has its "TAG" at offset
// 3, which is 131 - 128. Fewer than 128 bytes give false.
bool endsWithID3v1(std::string_view lastBytes) {
    return lastBytes.size() >= id3v1Size && !lastBytes.starts_with("APETAGEX") &&
           lastBytes.substr(lastBytes.size() - id3v1Size).starts_with("TAG");
}

} // namespace lorimel

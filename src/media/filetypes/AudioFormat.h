#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "filetypes/ContentSignature.h"

namespace lorimel {

// A container bit alone stands for a RIFF or RF64 file with content that was not recognised.
enum VQAudioFormat : std::uint32_t {
    VQAudioFormat_Unknown = 0,
    VQAudioFormat_NonAudio = 1,
    VQAudioFormat_MP3 = 2,
    VQAudioFormat_MP4 = 3,
    VQAudioFormat_FLAC = 4,
    VQAudioFormat_AIFF = 5,
    VQAudioFormat_MIDI = 6,
    VQAudioFormat_ASF = 10,
    VQAudioFormat_AMR = 11,
    VQAudioFormat_VOB = 12,
    VQAudioFormat_SWF = 13,
    VQAudioFormat_FLV = 14,
    VQAudioFormat_RealMedia = 15,
    VQAudioFormat_RIFF = 0x100000,
    VQAudioFormat_RIFF_MIDI = 0x100006,
    VQAudioFormat_WAV = 0x100007,
    VQAudioFormat_AVI = 0x100008,
    VQAudioFormat_RF64 = 0x200000,
    VQAudioFormat_RF64_WAV = 0x200009,
};

enum FileReadError : std::uint32_t {
    FileReadError_None = 0,
    FileReadError_Open = 1,
    FileReadError_Permission = 2, // a missing file reads as this one too
    FileReadError_Empty = 3,
    FileReadError_Read = 4,
};

// The beginning of a file. An ID3v2 tag in front is stepped over: then `bytes` come from behind it, while
// `kind` stays the tag's.
struct FileHead {
    std::string bytes;
    VQFileFormatMagickType kind = VQFileFormatMagickType_None;
    FileReadError error = FileReadError_None;
};
FileHead VQFileHeadRead(std::string_view path);

// Extensions carry their dot here: ".mp3". With an empty one, only the content counts.
VQAudioFormat VQAudioFormatFromExtension(std::string_view extension);
VQAudioFormat VQAudioFormatOfData(std::string_view bytes, std::string_view extension);
VQAudioFormat VQAudioFormatOfFile(std::string_view path, std::string_view extension,
                                  FileHead* head = nullptr);

std::string VQAudioFormatName(VQAudioFormat format);
std::string VQFileReadErrorName(FileReadError error);

// The size of the ID3v2 tag that the bytes begin with, its header included; 0 when it makes no sense.
std::size_t VQID3v2TagSize(std::string_view bytes);

// Whether a file ends with an ID3v1 tag, which its last bytes tell: an APE tag of that many has the same
// letters there, in its own name.
constexpr int id3v1Size = 128, bytesThatTellID3v1 = id3v1Size + 3;
bool endsWithID3v1(std::string_view lastBytes);

} // namespace lorimel

#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace lorimel {

// What the first bytes of a file say it is. The upper half of a kind is its class.
enum VQFileFormatMagickType : std::uint32_t {
    VQFileFormatMagickType_None = 0,

    VQFileFormatMagickType_ClassMedia = 0x10000,
    VQFileFormatMagickType_ClassImage = 0x20000,
    VQFileFormatMagickType_ClassExecutable = 0x40000,
    VQFileFormatMagickType_ClassDocument = 0x80000,

    VQFileFormatMagickType_MP4 = 0x10001,
    VQFileFormatMagickType_RIFF = 0x10002,
    VQFileFormatMagickType_RealMedia = 0x10003,
    VQFileFormatMagickType_MIDI = 0x10004,
    VQFileFormatMagickType_AIFF = 0x10005,
    VQFileFormatMagickType_FLAC = 0x10006,
    VQFileFormatMagickType_ID3 = 0x10007,
    VQFileFormatMagickType_ASF = 0x10008,
    VQFileFormatMagickType_VOC_RCA = 0x10010,
    VQFileFormatMagickType_RF64 = 0x10011,
    VQFileFormatMagickType_AMR = 0x10015,
    VQFileFormatMagickType_MP3 = 0x10016,
    VQFileFormatMagickType_FLV = 0x10017,
    VQFileFormatMagickType_VOB_MPEG = 0x10018,
    VQFileFormatMagickType_SWF = 0x10019,

    VQFileFormatMagickType_PNG = 0x20009,
    VQFileFormatMagickType_GIF = 0x2000A,
    VQFileFormatMagickType_BMP = 0x2000B,
    VQFileFormatMagickType_JPG = 0x2000C,

    VQFileFormatMagickType_Exec = 0x4000E,

    VQFileFormatMagickType_MSDoc = 0x80012,
    VQFileFormatMagickType_PKZip = 0x80013,
    VQFileFormatMagickType_Bookmark = 0x80014,
};

// With a wanted kind, the answer is that kind or none.
VQFileFormatMagickType VQFileFormatMagickTypeOfData(
    std::string_view bytes, VQFileFormatMagickType wanted = VQFileFormatMagickType_None);
VQFileFormatMagickType VQFileFormatMagickTypeOfFile(
    std::string_view path, VQFileFormatMagickType wanted = VQFileFormatMagickType_None);

// "image/png" and its like; empty for what is no image.
std::string VQImageMimeType(VQFileFormatMagickType kind);

} // namespace lorimel

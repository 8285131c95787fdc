/*
 * Recognises a file by its first bytes, whatever its name. One table lists the kinds in order of
 * precedence, each with fixed leading bytes or, where these are not enough, a test function. The
 * data lookup walks this table, and the file lookup only fetches the bytes for it. Both work
 * without shared state.
 */
#include "filetypes/ContentSignature.h"

#include <algorithm>
#include <cstddef>

#include "files/FileHandle.h"

using namespace std::string_view_literals;

namespace lorimel {

namespace {

// Three letters alone could begin a plain text, so the two version bytes must be small as well;
// printable characters are above 16.
bool isID3(std::string_view bytes) {
    constexpr unsigned char newestVersion = 16;
    return bytes.size() >= 5 && bytes.starts_with("ID3") &&
           static_cast<unsigned char>(bytes[3]) <= newestVersion &&
           static_cast<unsigned char>(bytes[4]) <= newestVersion;
}

// An MP4 file begins with a box: four bytes of length, then four letters of type. The length
// varies, so only the type at offset 4 is compared.
bool isMP4(std::string_view bytes) {
    constexpr std::string_view firstBoxes[] = {"ftyp", "moov", "mdat", "skip",
                                               "wide", "pnot", "free", "udta"};
    return bytes.size() >= 16 &&
           std::ranges::find(firstBoxes, bytes.substr(4, 4)) != std::ranges::end(firstBoxes);
}

// Three letters of the form type are compared, which lets both "AIFF" and "AIFC" pass.
bool isAIFF(std::string_view bytes) {
    return bytes.size() >= 12 && bytes.starts_with("FORM") && bytes.substr(8, 3) == "AIF";
}

bool isVOC(std::string_view bytes) {
    return bytes.size() >= 16 && bytes.substr(6, 9) == "_VOC_File" &&
           std::ranges::all_of(bytes.substr(0, 6), [](char c) { return c > ' ' && c < 0x7F; });
}

bool isProgram(std::string_view bytes) {
    constexpr std::string_view magics[] = {"\xCA\xFE\xBA\xBE", "\xCF\xFA\xED\xFE", "\xCE\xFA\xED\xFE",
                                           "\xFE\xED\xFA\xCE"};
    return std::ranges::any_of(magics, [&](auto magic) { return bytes.starts_with(magic); });
}

// With a test set, magic is ignored. A magic that contains zero bytes needs the sv suffix: a plain
// literal ends at its first zero, so "\0\0\x01\xBA" would become an empty magic, which every input
// starts with.
struct Signature {
    VQFileFormatMagickType kind;
    std::string_view magic;
    bool (*test)(std::string_view bytes) = nullptr;
};

// The first row that fits decides.
constexpr Signature signatures[] = {
    {VQFileFormatMagickType_RIFF, "RIFF"},
    {VQFileFormatMagickType_RF64, "RF64"},
    {VQFileFormatMagickType_AMR, "#!AMR"},
    {VQFileFormatMagickType_RealMedia, ".RMF"},
    {VQFileFormatMagickType_RealMedia, ".ra"},
    {VQFileFormatMagickType_MIDI, "MThd"},
    {VQFileFormatMagickType_FLAC, "fLaC"},
    {VQFileFormatMagickType_ASF, "\x30\x26\xB2\x75"},
    {VQFileFormatMagickType_GIF, "GIF89a"},
    {VQFileFormatMagickType_GIF, "GIF87a"},
    {VQFileFormatMagickType_FLV, "FLV"},
    {VQFileFormatMagickType_SWF, "FWS"},
    {VQFileFormatMagickType_PNG, "\x89PNG\r\n\x1A\n"},
    {VQFileFormatMagickType_JPG, "\0\0\0\x0CjP  "sv},
    {VQFileFormatMagickType_JPG, "\xFF\xD8\xFF"},
    {VQFileFormatMagickType_MSDoc, "\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1"},
    {VQFileFormatMagickType_PKZip, "PK\x03\x04"},
    {VQFileFormatMagickType_Bookmark, "book\0\0\0\0"sv},
    {VQFileFormatMagickType_VOB_MPEG, "\0\0\x01\xBA"sv},
    {VQFileFormatMagickType_ID3, {}, isID3},
    {VQFileFormatMagickType_MP4, {}, isMP4},
    {VQFileFormatMagickType_AIFF, {}, isAIFF},
    {VQFileFormatMagickType_VOC_RCA, {}, isVOC},
    {VQFileFormatMagickType_BMP, "BM"},
    {VQFileFormatMagickType_Exec, {}, isProgram},
    {VQFileFormatMagickType_MP3, "\xFF\xFB"}, // MPEG 1, 2 and 2.5 frames, layer III
    {VQFileFormatMagickType_MP3, "\xFF\xFA"},
    {VQFileFormatMagickType_MP3, "\xFF\xF2"},
    {VQFileFormatMagickType_MP3, "\xFF\xF3"},
    {VQFileFormatMagickType_MP3, "\xFF\xE3"},
};

} // namespace

// A wanted kind skips the other rows, so it can be found where an earlier row would otherwise win.
// Sixteen bytes that begin with "BMxxfree" are MP4 by default, but BMP when BMP is wanted. A class
// value is the kind of no row and gives None, as empty input does.
VQFileFormatMagickType VQFileFormatMagickTypeOfData(std::string_view bytes, VQFileFormatMagickType wanted) {
    for (const Signature& row : signatures) {
        if (wanted != VQFileFormatMagickType_None && row.kind != wanted) continue;
        if (row.test ? row.test(bytes) : bytes.starts_with(row.magic)) return row.kind;
    }
    return VQFileFormatMagickType_None;
}

// The table looks at no more than the first 16 bytes, so this small buffer is enough.
VQFileFormatMagickType VQFileFormatMagickTypeOfFile(std::string_view path, VQFileFormatMagickType wanted) {
    char head[128];
    const std::size_t size = VQFileHandle(path).Read(head, sizeof head);
    return VQFileFormatMagickTypeOfData({head, size}, wanted);
}

std::string VQImageMimeType(VQFileFormatMagickType kind) {
    switch (kind) {
        case VQFileFormatMagickType_PNG:
            return "image/png";
        case VQFileFormatMagickType_GIF:
            return "image/gif";
        case VQFileFormatMagickType_BMP:
            return "image/bmp";
        case VQFileFormatMagickType_JPG:
            return "image/jpeg";
        default:
            return {};
    }
}

} // namespace lorimel

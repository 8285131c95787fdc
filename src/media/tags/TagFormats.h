#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

// The kinds of tags in a file. The low byte tells what kind of file it is.
enum VQTagFormatFlags : std::uint32_t {
    TagFormat_MP3File = 0x01,
    TagFormat_MP4File = 0x02,
    TagFormat_WAVFile = 0x04,
    TagFormat_AIFFFile = 0x08,
    TagFormat_FLACFile = 0x10,

    TagFormat_ID3v24 = 0x0100,
    TagFormat_ID3v1 = 0x0200,
    TagFormat_Info = 0x0400,
    TagFormat_Vorbis = 0x0800,
    TagFormat_MP4 = 0x1000,
    TagFormat_ID3v23 = 0x2000,
    TagFormat_ID3v22 = 0x4000,
    TagFormat_ID3v2Other = 0x8000,

    TagFormat_ID3v2Written = TagFormat_ID3v23 | TagFormat_ID3v24,
    TagFormat_ID3v2Any = TagFormat_ID3v2Written | TagFormat_ID3v22 | TagFormat_ID3v2Other,
};

// "Vorbis, ID3v2.4.0, ID3v1", or "No tags".
std::string VQTagFormatFlagsToText(std::uint32_t flags);

// Takes the names in any order and letter case. The kind of file is never among the flags.
std::uint32_t VQTagFormatFlagsFromText(std::string_view text);

// Leaves one version of ID3v2 at most, one that can be written: 2.3 when it was asked for, else 2.4.
std::uint32_t chooseID3v2Format(std::uint32_t flags);

// The same for files that always get such a tag: 2.4 when none was asked for.
std::uint32_t tagFormatsWithID3v2(std::uint32_t flags);

// The choices for a file of the kind that these flags tell, and those when no file is at hand.
const std::vector<std::string>& tagFormatsOf(std::uint32_t flags);
const std::vector<std::string>& VQTagFormatDefaultList();

} // namespace lorimel

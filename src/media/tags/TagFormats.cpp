/*
 * Turns sets of tag format flags into lists of names and back, and settles which version of ID3v2
 * a file gets. Both directions go through one table and one walk over it, so a name and its flag
 * cannot drift apart and one version of ID3v2 counts at most. The choices for a known kind of file
 * are built with the same conversion to text.
 */
#include "tags/TagFormats.h"

#include <algorithm>

#include "text/Characters.h"

namespace lorimel {

namespace {

struct FormatName {
    std::uint32_t flag;
    std::string_view name;
    bool isID3v2 = false; // of these only the first one counts
};
// Names that begin another one come after it.
constexpr FormatName formatNames[] = {
    {TagFormat_Vorbis, "Vorbis"},
    {TagFormat_ID3v24, "ID3v2.4.0", true},
    {TagFormat_ID3v23, "ID3v2.3.0", true},
    {TagFormat_ID3v22, "ID3v2.2.0", true},
    {TagFormat_ID3v2Other, "ID3v2", true},
    {TagFormat_MP4, "MP4"},
    {TagFormat_Info, "Info"},
    {TagFormat_ID3v1, "ID3v1"},
};

// Calls `take` with each row that applies.
template <typename Applies, typename Take>
void chooseFormats(Applies&& applies, Take&& take) {
    bool hasID3v2 = false;
    for (const FormatName& format : formatNames) {
        // A later ID3v2 row is passed over once one has applied. "ID3v2.3.0" also contains
        // "ID3v2", and without this it would set TagFormat_ID3v2Other as well.
        if ((format.isID3v2 && hasID3v2) || !applies(format)) continue;
        hasID3v2 |= format.isID3v2;
        take(format);
    }
}

std::vector<std::string> textsOf(std::initializer_list<std::uint32_t> choices) {
    std::vector<std::string> texts;
    for (const std::uint32_t flags : choices) texts.push_back(VQTagFormatFlagsToText(flags));
    return texts;
}

} // namespace

std::string VQTagFormatFlagsToText(std::uint32_t flags) {
    std::string text;
    chooseFormats([&](const FormatName& format) { return (flags & format.flag) != 0; },
                  [&](const FormatName& format) {
                      if (!text.empty()) text += ", ";
                      text += format.name;
                  });
    return text.empty() ? "No tags" : text;
}

// "No tags" contains none of the names, so it comes back as 0.
std::uint32_t VQTagFormatFlagsFromText(std::string_view text) {
    std::uint32_t flags = 0;
    chooseFormats([&](const FormatName& format) { return VQStrCaseStr(text, format.name).has_value(); },
                  [&](const FormatName& format) { flags |= format.flag; });
    return flags;
}

std::uint32_t chooseID3v2Format(std::uint32_t flags) {
    constexpr std::uint32_t notWritten = TagFormat_ID3v22 | TagFormat_ID3v2Other;
    // The order counts: 2.2 together with 2.3 first gains 2.4, which the next line takes away
    // again, so 2.3 is left. 2.2 alone becomes 2.4. Bits outside ID3v2, such as the kind of file,
    // pass through.
    if (flags & notWritten) flags |= TagFormat_ID3v24;
    if (flags & TagFormat_ID3v23) flags &= ~TagFormat_ID3v24;
    return flags & ~notWritten;
}

std::uint32_t tagFormatsWithID3v2(std::uint32_t flags) {
    flags = chooseID3v2Format(flags);
    return flags & TagFormat_ID3v2Written ? flags : flags | TagFormat_ID3v24;
}

const std::vector<std::string>& tagFormatsOf(std::uint32_t flags) {
    constexpr std::uint32_t v23 = TagFormat_ID3v23, v24 = TagFormat_ID3v24, v1 = TagFormat_ID3v1,
                            info = TagFormat_Info, vorbis = TagFormat_Vorbis;
    // Built at the first call and never freed, so the returned references stay valid until the
    // program ends. When several kinds are set, the first row here wins.
    static const auto& lists = *new std::vector<std::pair<std::uint32_t, std::vector<std::string>>>{
        {TagFormat_MP3File, textsOf({v23, v24, v23 | v1, v24 | v1})},
        {TagFormat_MP4File, textsOf({TagFormat_MP4})},
        {TagFormat_FLACFile,
         textsOf({vorbis, vorbis | v1, vorbis | v23, vorbis | v24, vorbis | v23 | v1, vorbis | v24 | v1})},
        {TagFormat_WAVFile, textsOf({v23, v24, v23 | info, v24 | info})},
        {TagFormat_AIFFFile, textsOf({v23, v24})},
    };
    for (const auto& [kind, texts] : lists)
        if (flags & kind) return texts;
    return VQTagFormatDefaultList();
}

const std::vector<std::string>& VQTagFormatDefaultList() {
    // Some names here stand in another order than VQTagFormatFlagsToText writes them, so compare
    // such texts through their flags.
    static const auto& list = *new std::vector<std::string>{
        "ID3v1, ID3v2.4.0",         "ID3v2.4.0",        "ID3v2.4.0, Info", "Info", "MP4", "Vorbis",
        "Vorbis, ID3v1, ID3v2.4.0", "Vorbis, ID3v2.4.0"};
    return list;
}

} // namespace lorimel

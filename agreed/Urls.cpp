/*
 * Derives short names from URLs: the file name at the end of a path, or the host cut down to its
 * last levels. Both ways start from the parts that VQURLPartsFromText finds, except for file URLs,
 * whose text goes straight to the path functions.
 */
#include "agreed/Urls.h"

#include <algorithm>
#include <vector>

#include "files/Path.h"
#include "files/Url.h"
#include "text/TextLines.h"

namespace lorimel {

namespace {

bool isOneOf(std::string_view text, std::initializer_list<std::string_view> words) {
    return std::any_of(words.begin(), words.end(),
                       [&](std::string_view word) { return equalsIgnoringCase(text, word); });
}

} // namespace

std::string VQURLFullFileName(std::string_view text) {
    if (isURLOfFile(text)) return VQPath::GetFullFileNameFromPath(text);
    // The query and fragment go first, so that a slash or dot in them is not taken for part of the
    // file name.
    const std::string path = VQURLStripQueryAndFragment(VQURLPartsFromText(text).path);
    return VQPath::GetFullFileNameFromPath(VQPathNormalize(path));
}

std::string VQURLHostShortName(std::string_view host, bool keepThirdLevel) {
    std::vector<std::string_view> levels;
    VQTextForEachLine(host, '.', LineBlanks::Trim, [&](std::string_view level) {
        if (!level.empty()) levels.push_back(level);
        return true;
    });
    const bool isAddress = std::all_of(levels.begin(), levels.end(), [](std::string_view level) {
        return std::none_of(level.begin(), level.end(), VQCharIsNotDigit);
    });
    // A host of numbers alone is an address and is kept whole. The size test also guarantees the
    // three levels that the iterators below step back over.
    if (levels.size() <= 2 || isAddress) return std::string(host);

    const auto last = levels.end() - 1, second = last - 1, third = second - 1;
    std::string name;
    const bool isCompanyPart = isOneOf(*second, {"com", "org", "edu", "co"});
    if ((keepThirdLevel || isCompanyPart) && !isOneOf(*third, {"www", "m", "manifest", "video", "audio"}))
        name.append(*third) += '.';
    return name.append(*second).append(".").append(*last);
}

std::string VQURLMakeFileName(std::string_view url, bool keepThirdLevel) {
    return url.empty() ? std::string() : VQURLHostShortName(VQURLPartsFromText(url).host, keepThirdLevel);
}

} // namespace lorimel

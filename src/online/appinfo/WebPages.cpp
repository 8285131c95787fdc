#include "appinfo/WebPages.h"

#include <atomic>

#include "files/Url.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

std::atomic<bool (*)(const std::string&)> opener = nullptr;

} // namespace

void setPageOpener(bool (*open)(const std::string& url)) {
    opener = open;
}

bool openPage(const std::string& url) {
    const auto open = opener.load();
    return open && !url.empty() && open(url);
}

bool isWebPage(const std::string& url) {
    const std::string scheme = asLowerCase(VQURLSplit(url).scheme);
    return scheme == "http" || scheme == "https";
}

} // namespace lorimel

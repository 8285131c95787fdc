#include "appinfo/WebPages.h"

#include <atomic>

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

} // namespace lorimel

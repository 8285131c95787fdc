#pragma once

#include <string>

namespace lorimel {

// Opens a page in the web browser. Whoever knows how registers it; until then no page opens.
void setPageOpener(bool (*open)(const std::string& url));
bool openPage(const std::string& url);

} // namespace lorimel

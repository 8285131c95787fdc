#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "appinfo/AppLinks.h"

namespace lorimel {

// Chooses the link that one status bar shows. A link is a candidate when it wants one of the keywords that
// the status bar has heard of; the one shown least comes next. What was shown and clicked is remembered
// across starts. Keywords may come from any thread, the rest belongs to one.
class VQBaseAppInfoNetworkLinkAdvCtx {
  public:
    VQBaseAppInfoNetworkLinkAdvCtx() { keywordRegister("init"); }

    // False when it is empty or known already.
    bool keywordRegister(std::string_view keyword);

    // The same link again until its time is over. Nothing when there is none to show now.
    std::optional<VQAppLink> select();

    // Hides the link for long, and shortens its stay when it is the one that is shown.
    bool clickRegister(std::string_view link);

  private:
    void shortenStay(std::int64_t now);

    std::mutex m_mutex; // guards the keywords
    std::vector<std::string> m_keywords;
    std::optional<VQAppLink> m_shown;
    std::int64_t m_shownSince = 0;
};

} // namespace lorimel

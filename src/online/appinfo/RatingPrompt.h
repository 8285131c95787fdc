#pragma once

#include <functional>
#include <string>

namespace lorimel {

// Asks the user to rate the program after some windows with saved work have been closed, and remembers the
// answer. The remote configuration has the texts and the page; without them nothing is counted or asked.
// Main thread only.

enum class RatingAnswer { Rate, Decline, Later };

struct RatingAlert {
    std::string title, question;
    std::function<void(RatingAnswer)> answered;
};

// Shows the question, or brings it forward when it is there already; whoever has windows registers it.
void setRatingAlert(std::function<void(const RatingAlert&)> show);

// Counts such a window. True when the question is shown.
bool VQRatelureIncrementSigEvent();

} // namespace lorimel

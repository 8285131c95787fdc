#pragma once

#include <stdexcept>

namespace lorimel {

// Why a song cannot be saved, in words for the user.
class SaveError : public std::runtime_error {
  public:
    using std::runtime_error::runtime_error;
};

} // namespace lorimel

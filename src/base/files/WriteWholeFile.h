#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "files/FilePlace.h"

namespace lorimel {

// Writes the whole file or nothing of it: on a full disk an old file stays as it was, and nobody ever reads
// half of a new one. `write` fills a file that takes its place on true. Throws a FileError when that cannot
// be done. A link in the place of the file that another user has made is replaced.
bool writeWholeFile(const std::string& path, const std::function<bool(VQFileHandle& file)>& write);
bool writeWholeFile(const std::string& path, std::string_view bytes);

// The same for those who tell nobody why: false.
bool writeFileAtOnce(const std::string& path, const std::function<bool(VQFileHandle& file)>& write);
// `isWanted` is asked last, when everything is ready.
bool writeFileAtOnce(const std::string& path, std::string_view bytes,
                     const std::function<bool()>& isWanted = {});

} // namespace lorimel

#pragma once

#include <functional>
#include <string>
#include <string_view>

class VQFileHandle;

// Puts the new file, which lies in the same folder, in the place of the target and gives it the target's
// owner and permissions. The old bytes stay under the name `keepOldAs`, unless that is empty. On false the
// target holds its old bytes, and the new file is still there.
bool replaceFile(const std::string& target, const std::string& newFile, const std::string& keepOldAs = {});

// Writes the whole file or nothing of it: on a full disk an old file stays as it was, and nobody ever reads
// half of a new one. `write` fills a file that takes its place on true.
bool writeFileAtOnce(const std::string& path, const std::function<bool(VQFileHandle& file)>& write);
// `isWanted` is asked last, when everything is ready.
bool writeFileAtOnce(const std::string& path, std::string_view bytes,
                     const std::function<bool()>& isWanted = {});

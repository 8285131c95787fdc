#pragma once

#include "loadtags/TagValues.h"

namespace lorimel {

// Takes out of the tags that a path tells what is no better than the song's own: names of files are cut, lose
// characters that file systems do not take, and hold years and numbers of discs.
void dropWorseTags(TagDictionary& guessed, const TagDictionary& own);

} // namespace lorimel

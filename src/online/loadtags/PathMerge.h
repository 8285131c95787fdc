#pragma once

#include "loadtags/TagValues.h"

namespace lorimel {

// Takes out of the tags that a path tells what is no better than the song's own. What is left fills empty
// fields, spells out what was cut off, and replaces the tags of another song.
void dropWorseTags(TagDictionary& guessed, TagDictionary own);

} // namespace lorimel

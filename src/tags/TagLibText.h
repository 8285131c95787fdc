#pragma once

#include <tag.h>
#include <tstring.h>
#include <tstringlist.h>

#include <string>
#include <string_view>

#include "tags/TagKeys.h"

// TagLib's texts and lists of texts, as the fields of a song need them.

std::string VQTagLibStringToStdString(const TagLib::String& text);
TagLib::String VQTagLibStringFromUTF8(std::string_view text);

// The values that one text stands for, and the text that stands for several values.
TagLib::StringList VQTagLibStringSplit(const TagLib::String& text);
TagLib::String VQTagLibStringListJoin(const TagLib::StringList& values);

// The form in which the value of a key is stored: "007" is no track number, "7" is. What cannot be stored
// becomes empty.
TagLib::String VQTagValueNormalize(const TagLib::String& text, VQTagKey key);

// True when a song's record shows the same for both: "2019" for "2019-05-01", "3" for "03".
bool VQTagValueIsSame(const TagLib::String& a, const TagLib::String& b, VQTagKey key);

// Title to track number of any kind of tag. Other keys read nothing and write nothing.
TagLib::String VQGenericTagRead(const TagLib::Tag& tag, VQTagKey key);
void VQGenericTagWrite(TagLib::Tag& tag, VQTagKey key, const TagLib::String& text);

// Ratings on a scale from 0 to `scale`, and 0 to 5 stars.
int VQRatingToStars(int rating, int scale);
int VQRatingFromStars(int stars, int scale);

// Lists in which the name of a role and the person in it take turns. Roles are the same in any letter case.
TagLib::String VQStringListPairGet(const TagLib::StringList& people, const TagLib::String& role);
void VQStringListPairSet(TagLib::StringList& people, const TagLib::String& role,
                         const TagLib::String& person);
bool VQStringListPairRemove(TagLib::StringList& people, const TagLib::String& role);

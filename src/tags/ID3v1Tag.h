#pragma once

#include <id3v1tag.h>

// How many fields have something that this kind of tag can hold: a number, or a text in Latin-1. A tag
// without any is not worth writing.
int VQID3v1FieldCount(const TagLib::ID3v1::Tag& tag);

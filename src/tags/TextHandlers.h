#pragma once

#include <tbytevector.h>
#include <tstring.h>

// Bytes of a tag that do not name their encoding, or call it Latin-1: UTF-8 when they can be, since many
// programs write that into every field, and Latin-1 otherwise.
TagLib::String VQTagTextDecode(const TagLib::ByteVector& bytes);

// Has TagLib read such texts in this way. Needed once, before the first file is opened.
void VQTagLibInstallTextHandlers();

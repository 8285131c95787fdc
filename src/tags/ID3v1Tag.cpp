#include "tags/ID3v1Tag.h"

int VQID3v1FieldCount(const TagLib::ID3v1::Tag& tag) {
    int count = (tag.year() != 0) + (tag.track() != 0);
    for (const TagLib::String& text : {tag.title(), tag.artist(), tag.album(), tag.comment(), tag.genre()})
        count += !text.isEmpty() && text.isLatin1();
    return count;
}

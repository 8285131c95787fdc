#include "tags/TextHandlers.h"

#include <id3v1tag.h>
#include <id3v2tag.h>

using TagLib::ByteVector;
using TagLib::String;

namespace {

class VQTagLibPropertyID3v2StringHandler : public TagLib::ID3v2::Latin1StringHandler {
    String parse(const ByteVector& bytes) const override { return VQTagTextDecode(bytes); }
};

// The fields of an ID3v1 tag are filled up to their width.
class VQTagLibPropertyID3v1StringHandler : public TagLib::ID3v1::StringHandler {
    String parse(const ByteVector& bytes) const override { return VQTagTextDecode(bytes).stripWhiteSpace(); }
};

} // namespace

String VQTagTextDecode(const ByteVector& bytes) {
    const String text(bytes, String::UTF8);
    return text.isEmpty() && !bytes.isEmpty() ? String(bytes, String::Latin1) : text;
}

void VQTagLibInstallTextHandlers() {
    // Never destroyed: TagLib may read a text as long as the program runs.
    static const bool installed = [] {
        TagLib::ID3v1::Tag::setStringHandler(new VQTagLibPropertyID3v1StringHandler);
        TagLib::ID3v2::Tag::setLatin1StringHandler(new VQTagLibPropertyID3v2StringHandler);
        return true;
    }();
    static_cast<void>(installed);
}

/*
 * Reads and writes the three playlist formats built from XML. The readers pass through readItems,
 * which converts the encoding, parses the text, walks down to the container and hands its items to
 * a function for the format. The writers assemble the text by hand, so whatever comes from an
 * entry must go through escaped() exactly once, directly or by way of element(), storedLocation()
 * or storedPath(). Relative paths in ASX and WPL stay readable instead of being URL-encoded, and
 * isPlainPath makes that choice for both reading and writing.
 */
#include <algorithm>

#include "files/Url.h"
#include "text/Characters.h"
#include "text/Codecs.h"
#include "text/JsonXml.h"
#include "text/TextEncoding.h"
#include "worklist/PlaylistFormats.h"

namespace lorimel {

// XSPF, ASX and WPL.

namespace {

constexpr std::string_view unknownToXML[] = {"\uFFFE", "\uFFFF"}; // beside control characters

std::string escaped(std::string_view text) {
    std::string known = VQStringAssignText(trimBlanks(text)), result;
    for (const std::string_view character : unknownToXML) known = VQStringReplaceAll(known, character, " ");
    // One pass over the characters keeps the "&" of a new entity from being escaped again: `a<b &
    // c` becomes `a&lt;b &amp; c`. Line breaks and control characters turn into blanks, so the
    // text stays on one line.
    for (const char character : known) {
        switch (character) {
            case '&':
                result += "&amp;";
                break;
            case '<':
                result += "&lt;";
                break;
            case '>':
                result += "&gt;";
                break;
            case '"':
                result += "&quot;";
                break;
            case '\'':
                result += "&apos;";
                break;
            default:
                result += VQIsSpaceOrControl(character) ? ' ' : character;
        }
    }
    return result;
}

// An element with a text, on a line of its own; nothing without a text.
std::string element(const std::string& name, std::string_view text) {
    // Lets the writers name optional fields without asking first whether they are filled. The name
    // is written as it is, so it must be valid XML.
    if (text.empty()) return {};
    return '<' + name + '>' + escaped(text) + "</" + name + ">\n";
}

std::string withoutBlanks(std::string_view address) {
    std::string text;
    // An encoded blank survives escaped(), which trims the ends of its text.
    for (const char character : address) character == ' ' ? text += "%20" : text += character;
    return text;
}

// Addresses may be escaped already; in a path every character stands for itself.
std::string storedLocation(const VQPlaylistEntry& entry) {
    if (!isURLOfFile(entry.location))
        return escaped(VQBufferAppendURLEncoded(entry.location, URLEncode_PlaylistLocation));
    const bool asURL = entry.isPath && entry.location.starts_with('/');
    return escaped((asURL ? "file://" : "") +
                   withoutBlanks(VQBufferAppendURLEncoded(entry.location, URLEncode_FileURL)));
}

std::string readLocation(const char* stored) {
    // tinyxml2 answers null for an element without text, and a string_view must not be made from
    // that.
    const std::string_view text = stored ? stored : "";
    return std::string(trimBlanks(VQBufferAppendURLDecoded(text, URLDecode_Path)));
}

// XSPF holds addresses. In ASX and WPL files a relative path stands as the file system has it, and players
// take it so; only what XML cannot hold is escaped.
bool isPlainPath(std::string_view location) {
    // An empty location counts as plain too. Bytes that are not UTF-8 make a path unfit, because
    // the files are written as UTF-8; URL encoding then carries them.
    const auto isFound = [&](std::string_view text) { return location.find(text) != location.npos; };
    return !location.starts_with('/') && !isFound("://") && std::ranges::none_of(unknownToXML, isFound) &&
           VQUTF8ValidPrefixLength(location) == location.size() &&
           std::ranges::none_of(location, [](char c) { return c != ' ' && VQIsSpaceOrControl(c); });
}

std::string storedPath(const VQPlaylistEntry& entry) {
    // A relative "100%.mp3" is stored with its percent sign untouched, and readPath gives it back
    // the same way.
    return isPlainPath(entry.location) ? escaped(entry.location) : storedLocation(entry);
}

// Whether a path is escaped shows when its file is looked for.
std::string readPath(const char* stored) {
    const std::string_view text = trimBlanks(stored ? stored : "");
    // "a%20b.mp3" is not decoded here, since the name may really contain "%20". findFileAsWritten
    // tries it as written first and decoded afterwards.
    return isPlainPath(text) ? std::string(text) : readLocation(stored);
}

// Players write names in any letter case, and with the prefix of a name space.
const tinyxml2::XMLElement* firstNamed(const tinyxml2::XMLElement* element, std::string_view name) {
    const auto hasName = [&](const tinyxml2::XMLElement& candidate) {
        const std::string_view full = candidate.Name();
        // Without a colon find() gives npos, and adding 1 wraps it to 0, so the whole name is
        // compared; "x:Track" is compared as "Track".
        return equalsIgnoringCase(full.substr(full.find(':') + 1), name);
    };
    while (element && !hasName(*element)) element = element->NextSiblingElement();
    return element;
}

// The search covers direct children, not deeper levels.
const tinyxml2::XMLElement* childNamed(const tinyxml2::XMLNode* node, std::string_view name) {
    return firstNamed(node->FirstChildElement(), name);
}

// Null when the attribute is missing; readPath accepts that. Unlike names of elements, a prefix is
// not skipped here.
const char* attributeNamed(const tinyxml2::XMLElement* element, std::string_view name) {
    const tinyxml2::XMLAttribute* attribute = element->FirstAttribute();
    while (attribute && !equalsIgnoringCase(attribute->Name(), name)) attribute = attribute->Next();
    return attribute ? attribute->Value() : nullptr;
}

// The text as UTF-8, when its first line declares that it is in another encoding.
std::string inUTF8(std::string_view text) {
    constexpr std::string_view start = "<?xml", name = "encoding=";
    // The text before "?>" is enough, so an "encoding=" further down in the playlist is not
    // mistaken for the declaration.
    const std::string_view declaration = trimBlanks(text.substr(0, text.find("?>")));
    const std::size_t position = declaration.find(name);
    if (!declaration.starts_with(start) || position == declaration.npos) return std::string(text);
    std::string_view encoding = declaration.substr(position + name.size());
    // From `"CP1252" standalone="yes"` this leaves `"CP1252"`, and withoutQuotes then takes the
    // quotes away.
    encoding = encoding.substr(0, encoding.find_first_of(" ?"));
    // With an encoding that cannot be decoded, the parser gets the original bytes.
    return decodeText(text, std::string(withoutQuotes(encoding)).c_str()).value_or(std::string(text));
}

// Calls `addEntries(item, collector)` for the item elements, which lie behind the elements of the way.
template <typename AddEntries>
std::optional<VQPlaylist> readItems(VQProcessInterface& process, std::string_view text,
                                    VQPlaylistFormat format, std::initializer_list<std::string_view> way,
                                    std::string_view itemName, AddEntries addEntries) {
    // A cheap refusal before parsing, which also leaves the line formats to their own readers.
    if (!trimBlanks(text).starts_with('<')) return std::nullopt;
    tinyxml2::XMLDocument document;
    if (!parseXML(document, inUTF8(text))) return std::nullopt;
    const tinyxml2::XMLNode* container = &document;
    for (const std::string_view name : way) {
        container = childNamed(container, name);
        // Valid XML without this container is a different format, whereas a container without
        // items gives an empty playlist.
        if (!container) return std::nullopt;
    }
    PlaylistCollector collector(format);
    const tinyxml2::XMLElement* item = childNamed(container, itemName);
    for (; item; item = item->NextSiblingElement()) {
        if (process.isStopRequested()) return std::nullopt;
        addEntries(*item, collector);
    }
    return std::move(collector.playlist);
}

const char* textOf(const tinyxml2::XMLElement& item, std::string_view name) {
    const tinyxml2::XMLElement* child = childNamed(&item, name);
    const char* text = child ? child->GetText() : nullptr;
    // Never null, so the callers can make a string_view of it directly.
    return text ? text : "";
}

// Many ASX files are no XML: names of elements end in other letters than they begin, and "<ref>" has no end.
std::string asXML(std::string_view text) {
    std::string xml;
    // Each round takes one piece, from a "<" up to the next one. `<Entry><Ref
    // href="a.mp3"></ENTRY>` comes out as `<entry><ref href="a.mp3"/></entry>`.
    for (std::size_t at = 0, end; at < text.size(); at = end) {
        end = std::min(text.find('<', at + 1), text.size());
        // The tag without its ">", which is copied later with the text behind it; that leaves room
        // to add a slash before it.
        const std::string_view tag = text.substr(at, std::min(text.find('>', at), end) - at);
        // The search starts at 2 to pass over the slash of a closing tag: "</Ref" is a name as a
        // whole, while "<br/" ends before its slash.
        const std::size_t nameLength = std::min(tag.find_first_of(" \t\r\n/", 2), tag.size());
        const std::string name = asLowerCase(tag.substr(0, nameLength));
        const bool isOpenReference = name == "<ref" && !tag.ends_with('/');
        // The opening tag has been closed by itself, so a closing one would no longer match. Text
        // up to the next "<" goes with it.
        if (name == "</ref") continue;
        xml += name;
        xml += tag.substr(nameLength);
        // A reference that already ends with a slash must not get a second one.
        if (isOpenReference) xml += '/';
        xml += text.substr(at + tag.size(), end - at - tag.size());
    }
    return xml;
}

} // namespace

std::optional<VQPlaylist> readXSPFPlaylist(VQProcessInterface& process, std::string_view text) {
    return readItems(process, text, VQPlaylistFormat_XSPF, {"playlist", "trackList"}, "track",
                     [](const tinyxml2::XMLElement& track, PlaylistCollector& collector) {
                         VQPlaylistEntry entry;
                         entry.location = readLocation(textOf(track, "location"));
                         const auto* other = childNamed(&track, "location");
                         // The first location is already in the entry, so the search goes on
                         // behind it. VQPlaylistSanitize later swaps in one of the others if that
                         // leads to a file and the first does not.
                         while (other && (other = firstNamed(other->NextSiblingElement(), "location")))
                             entry.otherLocations.push_back(readLocation(other->GetText()));
                         entry.setTitle(textOf(track, "title"));
                         const int ms = playlistNumber(trimBlanks(textOf(track, "duration")));
                         // XSPF counts in milliseconds: 123456 gives 123 seconds, and less than a
                         // second gives 0, which means unknown. Dividing -1 would give 0 as well,
                         // so it is kept apart.
                         entry.duration = ms < 0 ? -1 : ms / 1000;
                         collector.add(std::move(entry));
                     });
}

std::optional<std::string> writeXSPFPlaylist(VQProcessInterface& process, const VQPlaylist& playlist) {
    std::string text =
        "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
        "<playlist version=\"1\" xmlns=\"http://xspf.org/ns/0/\">\n\n" +
        element("title", playlistHeading("XSPF PlayList", playlist)) + element("info", playlistCreator()) +
        "\n<trackList>\n\n";
    const auto write = [&](const VQPlaylistEntry& entry, std::size_t) {
        // Not through element(), because the location is escaped already and its "&amp;" would
        // become "&amp;amp;".
        text += "<track>\n<location>" + storedLocation(entry) + "</location>\n";
        text +=
            element("title", entry.title) + element("creator", entry.artist) + element("album", entry.album);
        if (entry.trackNumber > 0) text += element("trackNum", std::to_string(entry.trackNumber));
        // The long factor avoids an overflow of int, which would begin at about 2.1 million
        // seconds.
        if (entry.duration > 0) text += element("duration", std::to_string(entry.duration * 1000LL));
        text += "</track>\n\n";
    };
    if (!writePlaylistEntries(process, playlist, write)) return std::nullopt;
    return text + "</trackList>\n</playlist>\n";
}

std::optional<VQPlaylist> readASXPlaylist(VQProcessInterface& process, std::string_view text) {
    const auto read = [&](std::string_view xml) {
        return readItems(process, xml, VQPlaylistFormat_ASX, {"asx"}, "entry",
                         [](const tinyxml2::XMLElement& item, PlaylistCollector& collector) {
                             VQPlaylistEntry entry;
                             entry.setTitle(textOf(item, "title"));
                             const auto* reference = childNamed(&item, "ref");
                             for (; reference; reference = reference->NextSiblingElement()) {
                                 entry.location = readPath(attributeNamed(reference, "href"));
                                 // Added as a copy, because the references of one entry share its
                                 // title and the next one needs it again.
                                 collector.add(entry);
                             }
                         });
    };
    const auto playlist = read(text);
    // The text is tried unchanged first; the repaired form serves files that the parser refuses or
    // in which no "asx" element is found.
    return playlist ? playlist : read(asXML(text));
}

std::optional<std::string> writeASXPlaylist(VQProcessInterface& process, const VQPlaylist& playlist) {
    std::string text =
        "<asx version=\"3.0\">\n" + element("title", playlistHeading("ASX PlayList", playlist)) + '\n';
    const auto write = [&](const VQPlaylistEntry& entry, std::size_t) {
        text += "<entry>\n" + element("title", entry.title) + element("author", entry.artist) +
                "<ref href=\"" + storedPath(entry) + "\" />\n</entry>\n\n";
    };
    if (!writePlaylistEntries(process, playlist, write)) return std::nullopt;
    return text + "</asx>";
}

std::optional<VQPlaylist> readWPLPlaylist(VQProcessInterface& process, std::string_view text) {
    return readItems(process, text, VQPlaylistFormat_WPL, {"smil", "body", "seq"}, "media",
                     [](const tinyxml2::XMLElement& media, PlaylistCollector& collector) {
                         VQPlaylistEntry entry;
                         entry.location = readPath(attributeNamed(&media, "src"));
                         collector.add(std::move(entry));
                     });
}

std::optional<std::string> writeWPLPlaylist(VQProcessInterface& process, const VQPlaylist& playlist) {
    std::string text = "<?wpl version=\"1.0\"?>\n<smil>\n\n<head>\n<meta name=\"Generator\" content=\"" +
                       escaped(playlistCreator()) + "\"/>\n" +
                       element("title", playlistHeading("WPL PlayList", playlist)) +
                       "</head>\n\n<body>\n<seq>\n";
    const auto write = [&](const VQPlaylistEntry& entry, std::size_t) {
        // A WPL entry holds just its location; title, artist and duration are not written.
        text += "<media src=\"" + storedPath(entry) + "\" />\n";
    };
    if (!writePlaylistEntries(process, playlist, write)) return std::nullopt;
    return text + "</seq>\n</body>\n\n</smil>\n";
}

} // namespace lorimel

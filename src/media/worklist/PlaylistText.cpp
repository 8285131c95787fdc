/*
 * Reads and writes the two playlist formats that consist of plain lines. The readers begin with
 * the format `Plain` and raise it to their own once a line proves it, which decides whether other
 * readers are asked too. The M3U reader carries the facts of an info line forward to the next
 * location, while the PLS reader gathers numbered keys first and builds the entries at the end.
 * The writers put titles on one line, because a line break would start something new for a reader.
 */
#include <charconv>
#include <map>

#include "text/Characters.h"
#include "text/TextLines.h"
#include "worklist/PathList.h"
#include "worklist/PlaylistFormats.h"

namespace lorimel {

// M3U and PLS: one thing on each line.

namespace {

std::string titleWithArtist(const VQPlaylistEntry& entry) {
    return entry.artist + (entry.artist.empty() || entry.title.empty() ? "" : " - ") + entry.title;
}

// "#EXTINF:123,Title" tells the duration and the title of the next location.
VQPlaylistEntry entryOfInfoLine(std::string_view line) {
    VQPlaylistEntry entry;
    // Without a colon this is empty, so no comma is found and the entry stays blank.
    // "#EXTINF:123,Title" leaves "123,Title", which gives 123 seconds and "Title".
    const std::string_view info = line.substr(std::min(line.find(':'), line.size() - 1) + 1);
    if (const std::size_t comma = info.find(','); comma != info.npos) {
        entry.duration = playlistNumber(trimBlanks(info.substr(0, comma)));
        entry.setTitle(info.substr(comma + 1));
    }
    return entry;
}

// The lines of a PLS file: "File1=...", "Title1=..." and "Length1=..." in any order.
class NumberedEntries {
  public:
    // False means that the line is no PLS key, and readPLSPlaylist may then take it as a location;
    // a path like "/a/b=c.mp3" ends there.
    bool takeLine(std::string_view line) {
        const std::size_t equals = line.find('=');
        if (equals == line.npos) return false;
        const std::string_view key = trimBlanks(line.substr(0, equals)),
                               value = trimBlanks(line.substr(equals + 1));
        if (equalsIgnoringCase(key, "NumberOfEntries") || equalsIgnoringCase(key, "Version")) return true;
        if (VQPlaylistEntry* entry = entryOfKey(key, "File")) {
            entry->location = value;
        } else if ((entry = entryOfKey(key, "Title"))) {
            entry->setTitle(value);
        } else if ((entry = entryOfKey(key, "Length"))) {
            entry->duration = playlistNumber(value);
        } else {
            return false;
        }
        return true;
    }

    // Sorted by number, so "File2" may stand before "File1" in the file.
    std::map<int, VQPlaylistEntry> entries;

  private:
    VQPlaylistEntry* entryOfKey(std::string_view key, std::string_view name) {
        if (!startsIgnoringCase(key, name)) return nullptr;
        const std::string_view digits = key.substr(name.size());
        int number = 0;
        const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
        // The whole rest must be a number: "File" alone and "File1x" are no keys. "File01" and
        // "File1" mean the same entry, and a repeated key replaces the earlier value.
        const bool isNumber = error == std::errc() && end == digits.data() + digits.size();
        return isNumber ? &entries[number] : nullptr;
    }
};

} // namespace

std::optional<VQPlaylist> readM3UPlaylist(VQProcessInterface& process, std::string_view text) {
    const std::string_view start = trimBlanks(text);
    // Markup and a section like "[playlist]" belong to other formats; read as M3U, their lines
    // would become locations.
    if (start.starts_with('<') || start.starts_with('[')) return std::nullopt;

    PlaylistCollector collector(VQPlaylistFormat_Plain);
    VQPlaylistEntry next;
    VQTextForEachLine(text, '\n', LineBlanks::Trim, [&](std::string_view line) {
        if (process.isStopRequested()) return false;
        if (line.starts_with('#')) {
            const bool isInfo = startsIgnoringCase(line, "#EXTINF");
            if (isInfo) next = entryOfInfoLine(line);
            if (isInfo || startsIgnoringCase(line, "#EXTM3U"))
                collector.playlist.format = VQPlaylistFormat_M3U;
        } else if (!line.empty()) {
            next.location = line;
            // Empties `next`, so that a title or duration does not pass on to a later location
            // without an info line.
            collector.add(std::exchange(next, {}));
        }
        return true;
    });
    return std::move(collector.playlist);
}

std::optional<std::string> writeM3UPlaylist(VQProcessInterface& process, const VQPlaylist& playlist) {
    std::string text = "#EXTM3U\n\n#EXTCMT: " + playlistHeading("M3U playlist", playlist) +
                       "\n#EXTCMT: Created by " + playlistCreator() + "\n\n";
    const auto write = [&](const VQPlaylistEntry& entry, std::size_t) {
        const std::string title = textInOneLine(titleWithArtist(entry));
        text += "#EXTINF: " + std::to_string(entry.duration);
        // Artist and title are joined with " - " here; entryOfInfoLine takes the joined text back
        // as the title alone.
        if (!title.empty()) text += ", " + title;
        text += '\n' + entry.location + "\n\n";
    };
    return writePlaylistEntries(process, playlist, write) ? std::optional(text) : std::nullopt;
}

std::optional<VQPlaylist> readPLSPlaylist(VQProcessInterface& process, std::string_view text) {
    if (trimBlanks(text).starts_with('<')) return std::nullopt;

    VQPlaylist playlist{{}, VQPlaylistFormat_Plain};
    NumberedEntries numbered;
    std::vector<VQPlaylistEntry> others;
    VQTextForEachLine(text, '\n', LineBlanks::Trim, [&](std::string_view line) {
        if (equalsIgnoringCase(line, "[playlist]") || numbered.takeLine(line)) {
            // One such line is enough to settle the format; bare locations leave it at `Plain`.
            playlist.format = VQPlaylistFormat_PLS;
        } else if (!line.starts_with('#') && !(line.starts_with('[') && line.ends_with(']'))) {
            others.emplace_back().location = line;
        }
        return !process.isStopRequested();
    });

    const auto add = [&](VQPlaylistEntry& entry) {
        // An entry with just a title or a length arrives here with an empty location.
        if (!VQPathLengthIsValid(entry.location)) return;
        entry.setTitleFromPath();
        playlist.entries.push_back(std::move(entry));
    };
    // Numbered entries come first, then the bare lines in the order of the file. They do not pass
    // through a PlaylistCollector, so a location under two numbers stays twice.
    for (auto& [number, entry] : numbered.entries) add(entry);
    for (VQPlaylistEntry& entry : others) add(entry);
    return playlist;
}

std::optional<std::string> writePLSPlaylist(VQProcessInterface& process, const VQPlaylist& playlist) {
    std::string text = "[playlist]\n\nNumberOfEntries=" + std::to_string(playlist.entries.size()) + "\n\n";
    const auto write = [&](const VQPlaylistEntry& entry, std::size_t index) {
        const std::string number = std::to_string(index);
        text += "File" + number + '=' + entry.location + '\n';
        text += "Title" + number + '=' + textInOneLine(entry.title) + '\n';
        // An unknown length of 0 is left out, but a negative one is written.
        if (entry.duration != 0) text += "Length" + number + '=' + std::to_string(entry.duration) + '\n';
        text += '\n';
    };
    if (!writePlaylistEntries(process, playlist, write)) return std::nullopt;
    return text + "Version=2\n";
}

} // namespace lorimel

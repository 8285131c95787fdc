/*
 * Reads cue sheets and finds the sound files they describe. Parse() feeds each line to a Reader,
 * which splits it into words and writes to the sheet, or to the track that is open at that moment.
 * A track counts only once it has a number and a position; finishTrack() drops it otherwise.
 * VQMediaReferenceResolve() works afterwards on the finished sheet and needs its path, because
 * names in it are looked up from the sheet's folder.
 */
#include "worklist/CueSheet.h"
#include "files/FileBytes.h"

#include <algorithm>
#include <set>
#include <utility>

#include "files/FileInfo.h"
#include "files/Path.h"
#include "text/Characters.h"
#include "text/TextEncoding.h"
#include "text/TextLines.h"
#include "worklist/PlaylistPaths.h"

namespace lorimel {

namespace {

// Takes the next word, or text in quotes, from the front of the line; empty at its end.
std::string_view takeToken(std::string_view& line) {
    // Loops because empty quotes yield no token: for '"" Live' the first round takes only the
    // quotes and the second returns "Live". A missing closing quote lets the text run to the end
    // of the line.
    while (!(line = trimBlanks(line)).empty()) {
        const char quote = line.front() == '"' || line.front() == '\'' ? line.front() : '\0';
        if (quote) line.remove_prefix(1);
        std::size_t end = 0;
        while (end < line.size() && (quote ? line[end] != quote : !VQIsSpaceOrControl(line[end]))) ++end;
        const std::string_view token = line.substr(0, end);
        // Skips the closing quote or the blank as well; the minimum covers a token that ends with
        // the line.
        line.remove_prefix(std::min(end + 1, line.size()));
        if (!token.empty()) return token;
    }
    return {};
}

std::string cleanValue(std::string_view value) {
    constexpr std::size_t longest = 259;
    constexpr std::string_view surroundings = " \\/-='\"";
    const std::string text = VQStrCopyUTF8(readableText(value), longest + 1);
    // Only the ends are stripped: "- Intro /" becomes "Intro", while "AC/DC" keeps its slash. A
    // value made of nothing but such characters becomes empty.
    const std::size_t start = text.find_first_not_of(surroundings);
    return start == text.npos ? std::string()
                              : text.substr(start, text.find_last_not_of(surroundings) + 1 - start);
}

// "03:25:40" are minutes, seconds and frames; hours may stand in front. -1 for anything shorter.
std::int64_t positionMsOf(std::string_view time) {
    constexpr std::size_t shortest = 8;
    constexpr std::int64_t framesPerSecond = 75;
    if (time.size() < shortest) return -1;
    std::int64_t numbers[4] = {}; // from hours to frames
    while (!time.empty()) {
        const std::size_t end =
            std::min(std::size_t(std::ranges::find_if_not(time, isDigitByte) - time.begin()), time.size());
        if (end > 0) {
            // Each new number pushes the earlier ones to the left, so the last one read is always
            // the frames and absent hours stay 0. "03:25:40" ends as 0, 3, 25, 40, which gives
            // 205000 ms and 40 * 1000 / 75 = 533 ms, together 205533.
            std::shift_left(std::begin(numbers), std::end(numbers), 1);
            numbers[3] = numberAtStart(time.substr(0, end));
        }
        time.remove_prefix(std::min(end + 1, time.size()));
    }
    const auto [hours, minutes, seconds, frames] = numbers;
    return ((hours * 60 + minutes) * 60 + seconds) * 1000 + frames * 1000 / framesPerSecond;
}

// Holds the state between lines: the last FILE name and the open track. m_track points into the
// sheet's vector, which may move its elements when it grows, so a track is closed before the next
// one is added.
class Reader {
  public:
    explicit Reader(VQCueSheet& sheet) : m_sheet(sheet) {}
    // No line marks the end of the last track, so it is checked here.
    ~Reader() { finishTrack(); }

    // A command and its values. A value with blanks stands in quotes; of one without, the first word counts.
    void takeLine(std::string_view line) {
        // The order matters, as each call shortens the line for the next. The views point into the
        // caller's text and last no longer than it does.
        const std::string_view command = takeToken(line), first = takeToken(line), second = takeToken(line);
        const auto is = [&](std::string_view name) { return equalsIgnoringCase(command, name); };
        if (first.empty()) return;
        if (is("REM"))
            takeRemark(first, second);
        else if (is("TITLE"))
            (m_track ? m_track->title : m_sheet.title) = cleanValue(first);
        else if (is("PERFORMER"))
            (m_track ? m_track->performer : m_sheet.performer) = cleanValue(first);
        else if (is("FILE"))
            m_file = first;
        else if (is("TRACK") && !second.empty())
            beginTrack(first, second);
        else if (is("CATALOG") && !m_track)
            m_sheet.catalog = cleanValue(first);
        else if (m_track && is("ISRC"))
            m_track->isrc = cleanValue(first);
        else if (m_track && is("FLAGS"))
            m_track->flags = first;
        else if (m_track && is("INDEX") && numberAtStart(first) == 1)
            beginSound(positionMsOf(second));
    }

  private:
    void takeRemark(std::string_view name, std::string_view value) {
        constexpr std::pair<std::string_view, std::string VQCueSheet::*> remarks[] = {
            {"GENRE", &VQCueSheet::genre},
            {"DATE", &VQCueSheet::date},
            {"DISCID", &VQCueSheet::discId},
            {"COMMENT", &VQCueSheet::comment},
        };
        // A remark without a value leaves the field as an earlier line set it.
        for (const auto& [remark, field] : remarks)
            if (equalsIgnoringCase(name, remark) && !value.empty()) m_sheet.*field = cleanValue(value);
    }

    void beginTrack(std::string_view number, std::string_view type) {
        // Comes before the check of the type, so that a track of another kind also ends the one
        // before it.
        finishTrack();
        if (!equalsIgnoringCase(type, "AUDIO")) return;
        m_track = &m_sheet.tracks.emplace_back();
        m_track->number = numberAtStart(number);
        m_track->file = m_file;
    }

    // The gap in front of a track may be the end of the file before, so the track lies where its sound
    // begins.
    void beginSound(std::int64_t positionMs) {
        if (positionMs < 0) return;
        m_track->positionMs = positionMs;
        // Replaces the file noted by beginTrack(). If TRACK 02 starts under "a.wav" and FILE
        // "b.wav" comes before its INDEX 01, the track belongs to "b.wav".
        m_track->file = m_file;
    }

    // Can be called again without effect, since m_track is null afterwards. The open track is the
    // last in the vector, so pop_back() removes just that one.
    void finishTrack() {
        if (m_track && (m_track->number < 0 || m_track->positionMs < 0)) m_sheet.tracks.pop_back();
        m_track = nullptr;
    }

    VQCueSheet& m_sheet;
    std::string m_file;
    VQCueSheetTrack* m_track = nullptr; // the last of the sheet, while lines belong to it
};

// The file in whatever format it is there; empty when it is in none.
std::string findInAnyFormat(std::string_view folder, std::string_view name) {
    constexpr std::string_view extensions[] = {".wav", ".flac", ".fla",  ".ape", ".mp3",
                                               ".ogg", ".aif",  ".aiff", ".m4a", ".mp4"};
    for (const std::string_view extension : extensions) {
        // The extension is added, not exchanged, so the name must come without its own. If several
        // formats exist, the earlier in the list wins.
        std::string path = VQPathJoin::JoinEntry(folder, name).append(extension);
        if (VQFileInfo::IsFile(path)) return path;
    }
    return {};
}

std::string findFile(std::string_view folder, std::string_view entry) {
    std::string path;
    // Tries one reading of the name and leaves the result in path, which is empty again after a
    // reading that finds nothing.
    const auto findAsWritten = [&](const std::string& reading) {
        path = VQPathStandardize(VQPathJoin::Join(folder, reading));
        if (!VQFileInfo::IsFile(path)) path = findInAnyFormat(folder, VQPath::GetFileNameFromPath(reading));
        return !path.empty();
    };
    return findReadingOfFileName(entry, findAsWritten) ? path : std::string();
}

} // namespace

bool VQCueSheet::Load(const std::string& sheetPath) {
    const std::optional<std::string> text = VQTextFileLoad(sheetPath);
    if (!text) return false;
    Parse(*text);
    // Set after Parse(), which resets the whole sheet including its path. An unreadable file
    // returns earlier and leaves the sheet untouched.
    path = sheetPath;
    return true;
}

void VQCueSheet::Parse(std::string_view text) {
    *this = {};
    Reader reader(*this);
    VQTextForEachLine(text, '\n', LineBlanks::Trim, [&](std::string_view line) {
        reader.takeLine(line);
        return true;
    });
}

bool VQPathIsCueSheet(std::string_view path) {
    return VQFileExt::GetLowerExtension(path) == ".cue";
}

std::vector<std::string> VQMediaReferenceResolve(const VQCueSheet& sheet) {
    const std::string folder = VQPath::GetFolderFromPath(sheet.path);
    std::set<std::string_view> entries;
    std::set<std::string> known;
    std::vector<std::string> files;
    for (const VQCueSheetTrack& track : sheet.tracks) {
        // Tracks that share a file are looked up once. The views in entries point into the sheet,
        // which stays unchanged here.
        if (track.file.empty() || !entries.insert(track.file).second) continue;
        std::string file = findFile(folder, track.file);
        if (!file.empty() && known.insert(file).second) files.push_back(std::move(file));
    }
    // The sheet's own name is a guess that fits only one sound file. A sheet that names two files,
    // both missing, therefore yields nothing.
    if (!files.empty() || entries.size() > 1) return files;

    // "album.flac.cue" may belong to "album.flac".
    const std::string name = VQPath::GetFileNameFromPath(sheet.path);
    std::string file = findInAnyFormat(folder, name);
    if (file.empty()) file = findInAnyFormat(folder, VQPath::GetFileNameFromPath(name));
    if (!file.empty()) files.push_back(std::move(file));
    return files;
}

} // namespace lorimel

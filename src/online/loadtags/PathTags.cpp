#include "loadtags/PathTags.h"

#include <algorithm>

#include "loadtags/PathParts.h"
#include "loadtags/TextCase.h"
#include "matching/NameMatch.h"
#include "matching/TextCleanup.h"
#include "services/ReleaseRanking.h"
#include "text/Characters.h"
#include "text/Dates.h"
#include "text/Unicode.h"
#include "text/WordList.h"

namespace lorimel {

namespace {

bool containsText(const std::string& text, const std::string& part) {
    return VQStringUnicodeLowercase(text).find(VQStringUnicodeLowercase(part)) != text.npos;
}

// Whether a value was found in this name, however its separators are written.
bool nameContains(const std::string& name, const std::string& value) {
    return !value.empty() && (containsText(name, value) || containsText(VQTextUnifySeparators(name), value));
}

// Years and numbers with a zero order the folders: "1998 Night Drive", "01 Night Drive". Others belong to the
// name.
std::string withoutOrder(const std::string& folder) {
    const bool isOrdered = folder.starts_with('0') || VQYearIsPlausible(numberAtStart(folder));
    return isOrdered ? VQTextStripLeadingNumber(folder) : withoutSignsAround(folder);
}

class PathReader {
  public:
    explicit PathReader(PathNames names) : m_names(std::move(names)) {}

    void readTexts() {
        readFolders();
        readFile();
        findSampler();
        cleanTexts();
    }

    void readNumbers() {
        const auto text = [](int number) { return number > 0 ? std::to_string(number) : std::string(); };
        m_year = text(VQTagLibImportYearFromNames(m_names));
        m_trackNumber = text(VQTagLibImportNumberFromPart(m_names.file, m_names.folder));
    }

    void settle() {
        if (m_album.empty()) m_album = m_album2;
        if (m_album2.empty()) m_album2 = VQTagLibImportCleanName(m_album);
        for (std::string* artist : {&m_artists[0], &m_artists[1]})
            if (VQTextIsDigitsSpacesOrPunctuation(*artist) && !isNameOfSigns(*artist)) artist->clear();
        if (m_artists[0].empty()) m_artists[0] = m_artists[1];
        if (m_album2 == m_album) m_album2.clear();
    }

    void capitalize() {
        for (std::string* text : {&m_title, &m_artists[0], &m_artists[1], &m_artists[2], &m_album, &m_album2})
            *text = VQTextCapitalize(*text);
    }

    TagDictionary result() && {
        m_result["title"] = std::move(m_title);
        m_result["albumArtist"] = m_isOfMany ? m_albumArtist : m_artists[0];
        m_result["artist"] = std::move(m_artists[0]);
        m_result["artist2"] = std::move(m_artists[1]);
        m_result["artist3"] = std::move(m_artists[2]);
        m_result["album"] = std::move(m_album);
        m_result["album2"] = std::move(m_album2);
        m_result["year"] = std::move(m_year);
        m_result["trackNumber"] = std::move(m_trackNumber);
        return std::move(m_result);
    }

  private:
    void offer(TagName key, const std::string& text) {
        if (!text.empty()) m_result[key] = text;
    }

    // "Artist - Album" or "Album", in a folder that may be the artist's.
    void readFolders() {
        const std::string folder = withoutOrder(m_names.folder);
        const std::string name = VQTagLibImportTitleCleanup(folder, ImportKeepNumbers).text;
        const std::vector<std::string> fields = VQTextSplitFields(name, 2);
        m_album = fields[0];
        if (!fields[0].empty() && !fields[1].empty()) {
            m_artists[1] = fields[0];
            m_album = fields[1];
        }
        m_artists[2] = VQTextSplitFields(withoutOrder(m_names.parent), 2)[0];

        offer("folder10", name);
        offer("folder11", m_names.folder);
        offer("folder12", folder);
        offer("folder13", fields[0]);
        offer("folder14", fields[1]);
        offer("folder15", m_artists[2]);
    }

    // "Artist - Album - Title", "Artist - Title" or "Title".
    void readFile() {
        const std::string file =
            withoutSignsAround(std::string_view(m_names.file).substr(frontNumberOf(m_names.file).length));
        auto [name, rounds] = VQTagLibImportTitleCleanup(file, m_titleParts);
        offer("file10", name);
        // A single remark such as "(Live)" belongs to the title.
        if (rounds == 1) {
            m_titleParts = ImportKeepNumbers;
            name = file;
            offer("file11", name);
        }

        std::vector<std::string> fields = VQTextSplitFields(name, 3);
        auto count = std::ranges::find(fields, std::string()) - fields.begin();
        // "Prince - 1999"
        VQTokenList parts;
        parts.SplitDashParts(name);
        if (parts.size() > 1 && VQTextIsDigitsSpacesOrPunctuation(parts.back().text) && count < 3)
            fields[count++] = parts.back().text;
        if (count > 0) m_title = fields[count - 1];
        if (count > 1) m_artists[0] = fields[0];
        if (count > 2) m_album2 = fields[1];
        offer("file12", fields[0]);
        offer("file13", fields[1]);
        offer("file14", fields[2]);

        const std::vector<std::string> moreFields = VQTextSplitFields(name, 6);
        offer("file15", moreFields[2]);
        offer("file16", moreFields[3]);
        offer("file17", moreFields[4]);
        offer("file18", moreFields[5]);
    }

    // The songs of a sampler do not give their artists to it.
    void findSampler() {
        for (std::string* folderArtist : {&m_artists[1], &m_artists[2]}) {
            const bool isCompilations = equalsIgnoringCase(*folderArtist, "compilations");
            if (!isCompilations && !VQIsVariousArtistsName(*folderArtist)) continue;
            m_isOfMany = true;
            if (!isCompilations) m_albumArtist = *folderArtist;
            if (isCompilations) folderArtist->clear();
        }
    }

    void cleanTexts() {
        std::vector<std::string> artists;
        for (const std::string& artist : m_artists) {
            std::string name = VQTagLibImportCleanName(artist, ImportCleanBrackets | ImportKeepNumbers);
            const auto isName = [lower = VQStringUnicodeLowercase(name)](const std::string& other) {
                return VQStringUnicodeLowercase(other) == lower;
            };
            if (!name.empty() && std::ranges::none_of(artists, isName)) artists.push_back(std::move(name));
        }
        artists.resize(std::size(m_artists));
        std::ranges::move(artists, m_artists);
        m_album = VQTagLibImportCleanName(m_album, ImportKeepNumbers);
        m_title = VQTagLibImportCleanName(m_title, m_titleParts);

        offer("file0", m_title);
        if (nameContains(m_names.file, m_album2)) offer("file1", m_album2);
        if (nameContains(m_names.file, m_artists[0])) offer("file2", m_artists[0]);
        offer("folder0", m_artists[1]);
        offer("folder1", m_artists[2]);
        offer("folder2", m_album);
    }

    const PathNames m_names;
    unsigned m_titleParts = ImportCleanBrackets | ImportKeepNumbers;
    bool m_isOfMany = false;
    std::string m_albumArtist; // of a sampler
    std::string m_title, m_artists[3], m_album, m_album2, m_year, m_trackNumber;
    TagDictionary m_result;
};

} // namespace

TagDictionary VQTagLibImportTagsFromPath(std::string_view path, unsigned flags) {
    PathNames names;
    if (!path.empty() && flags != 0) {
        if (flags & ImportPathSingleName)
            names.file = readableName(path);
        else
            names = namesOfPath(path);
    }
    PathReader reader(std::move(names));
    if (flags & ImportPathTexts) reader.readTexts();
    if (flags & ImportPathNumbers) reader.readNumbers();
    reader.settle();
    if (flags & ImportPathCapitalize) reader.capitalize();
    return std::move(reader).result();
}

TagDictionary VQTagLibImportTagsFromName(std::string_view name, unsigned flags) {
    return VQTagLibImportTagsFromPath(name, flags | ImportPathSingleName);
}

} // namespace lorimel

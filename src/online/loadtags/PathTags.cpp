#include "loadtags/PathTags.h"

#include <algorithm>

#include "loadtags/PathParts.h"
#include "loadtags/TextCase.h"
#include "matching/TextCleanup.h"
#include "text/Characters.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

bool containsText(const std::string& text, const std::string& part) {
    return VQStringUnicodeLowercase(text).find(VQStringUnicodeLowercase(part)) != text.npos;
}

// Whether a value was found in this name, however its separators are written.
bool nameContains(const std::string& name, const std::string& value) {
    return !value.empty() && (containsText(name, value) || containsText(VQTextUnifySeparators(name), value));
}

class PathReader {
  public:
    explicit PathReader(PathNames names) : m_names(std::move(names)) {}

    void readTexts() {
        readFolders();
        readFile();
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
            if (VQTextIsDigitsSpacesOrPunctuation(*artist)) artist->clear();
        if (m_artists[0].empty()) m_artists[0] = m_artists[1];
        if (m_album2 == m_album) m_album2.clear();
    }

    void capitalize() {
        for (std::string* text : {&m_title, &m_artists[0], &m_artists[1], &m_artists[2], &m_album, &m_album2})
            *text = VQTextCapitalize(*text);
    }

    TagDictionary result() && {
        m_result["title"] = std::move(m_title);
        m_result["albumArtist"] = m_artists[0];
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
    void offer(const char* key, const std::string& text) {
        if (!text.empty()) m_result[key] = text;
    }

    // "Artist - Album" or "Album", in a folder that may be the artist's.
    void readFolders() {
        const std::string folder = VQTextStripLeadingNumber(m_names.folder);
        const std::string name = VQTagLibImportTitleCleanup(folder, ImportCleanYears).text;
        const std::vector<std::string> fields = VQTextSplitFields(name, 2);
        m_album = fields[0];
        if (!fields[0].empty() && !fields[1].empty()) {
            m_artists[1] = fields[0];
            m_album = fields[1];
        }
        m_artists[2] = VQTextSplitFields(VQTextStripLeadingNumber(m_names.parent), 2)[0];

        offer("folder10", name);
        offer("folder11", m_names.folder);
        offer("folder12", folder);
        offer("folder13", fields[0]);
        offer("folder14", fields[1]);
        offer("folder15", m_artists[2]);
    }

    // "Artist - Album - Title", "Artist - Title" or "Title".
    void readFile() {
        const std::string file = VQTextStripLeadingNumber(m_names.file);
        auto [name, rounds] = VQTagLibImportTitleCleanup(file, ImportCleanAll);
        offer("file10", name);
        // A single remark such as "(Live)" belongs to the title.
        if (rounds == 1) {
            m_titleParts = ImportCleanYears;
            name = VQTagLibImportTitleCleanup(file, m_titleParts).text;
            offer("file11", name);
        }

        const std::vector<std::string> fields = VQTextSplitFields(name, 3);
        const auto count = std::ranges::find(fields, std::string()) - fields.begin();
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

    void cleanTexts() {
        std::vector<std::string> artists;
        for (const std::string& artist : m_artists) {
            std::string name = VQTagLibImportCleanName(artist);
            const auto isName = [lower = VQStringUnicodeLowercase(name)](const std::string& other) {
                return VQStringUnicodeLowercase(other) == lower;
            };
            if (!name.empty() && std::ranges::none_of(artists, isName)) artists.push_back(std::move(name));
        }
        artists.resize(std::size(m_artists));
        std::ranges::move(artists, m_artists);
        m_album = VQTagLibImportCleanName(m_album, ImportCleanYears);
        m_title = VQTagLibImportCleanName(m_title, m_titleParts);

        offer("file0", m_title);
        if (nameContains(m_names.file, m_album2)) offer("file1", m_album2);
        if (nameContains(m_names.file, m_artists[0])) offer("file2", m_artists[0]);
        offer("folder0", m_artists[1]);
        offer("folder1", m_artists[2]);
        offer("folder2", m_album);
    }

    const PathNames m_names;
    unsigned m_titleParts = ImportCleanAll;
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

std::vector<std::pair<std::string, std::string>> VQTagLibImportTagListFromName(std::string_view name) {
    constexpr std::pair<const char*, const char*> fields[] = {{"title", "TITLE"},
                                                              {"album", "ALBUM"},
                                                              {"artist", "ARTIST"},
                                                              {"albumArtist", "ALBUMARTIST"},
                                                              {"year", "YEAR"}};
    const TagDictionary tags = VQTagLibImportTagsFromName(name);
    std::vector<std::pair<std::string, std::string>> list;
    for (const auto& [key, field] : fields)
        if (const std::string& value = tags.find(key)->second; !value.empty())
            list.emplace_back(field, VQTextStripLeadingNumber(value));
    return list;
}

} // namespace lorimel

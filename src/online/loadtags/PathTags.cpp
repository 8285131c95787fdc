/*
 * Turns the names on a song's path into a tag dictionary. The path is first split into file and
 * folder names, which readNames interprets as title, artists, album and numbers. Those readings
 * fill the fixed keys, and then the raw names are cut up once more into the numbered candidates.
 * Pieces writes into the same dictionary through a reference, so candidates are added to the
 * readings. A fixed key is present even when its value is empty, whereas an empty candidate gets
 * no key at all.
 */
#include "loadtags/PathTags.h"

#include "loadtags/NamePieces.h"
#include "loadtags/PathParts.h"
#include "loadtags/PathReading.h"
#include "loadtags/TextCase.h"
#include "matching/TextCleanup.h"
#include "text/Characters.h"
#include "text/Dates.h"

namespace lorimel {

namespace {

// Years and numbers with a zero order the folders: "1998 Night Drive", "01 Night Drive". Others belong to the
// name.
std::string withoutOrder(const std::string& folder) {
    // "1998 Night Drive" passes by its year and "01 Night Drive" by its zero; both lose the number
    // and leave "Night Drive".
    const bool isOrdered = folder.starts_with('0') || VQYearIsPlausible(numberAtStart(folder));
    return isOrdered ? VQTextStripLeadingNumber(folder) : withoutSignsAround(folder);
}

// The pieces of a path for the user to pick from.
class Pieces {
  public:
    explicit Pieces(TagDictionary& tags) : m_tags(tags) {}

    // "Artist - Album" or "Album", in a folder that may be the artist's.
    void addFolders(const PathNames& names, const QStringList& artists) {
        const std::string folder = withoutOrder(names.folder);
        const std::string name = VQTagLibImportTitleCleanup(folder, ImportKeepNumbers).text;
        const std::vector<std::string> fields = VQTextSplitFields(name, 2);
        // The likeliest artist is left out here, since it is already stored as "artist".
        // QStringList::value gives an empty string past the end, so a short list adds nothing.
        add("folder0", artists.value(1).toStdString());
        add("folder1", artists.value(2).toStdString());
        // With "Artist - Album" the second field is the album; with a lone "Album" the second
        // field is empty and the first one is taken.
        add("folder2", VQTagLibImportCleanName(fields[fields[1].empty() ? 0 : 1], ImportKeepNumbers));
        add("folder10", name);
        add("folder11", names.folder);
        add("folder12", folder);
        add("folder13", fields[0]);
        add("folder14", fields[1]);
        add("folder15", VQTextSplitFields(withoutOrder(names.parent), 2)[0]);
    }

    // "Artist - Album - Title", "Artist - Title" or "Title".
    void addFile(const std::string& file, const PathReading& reading) {
        // Only the number at the front is cut off, by its length in QString characters, which is
        // why the text is converted before slicing.
        const std::string numberless =
            withoutSignsAround(QString::fromStdString(file)
                                   .sliced(frontNumberOf(QString::fromStdString(file), false).length)
                                   .toStdString());
        auto [name, rounds] = VQTagLibImportTitleCleanup(numberless, ImportCleanBrackets | ImportKeepNumbers);
        add("file10", name);
        // A single remark such as "(Live)" belongs to the title.
        if (rounds == 1) {
            // After exactly one round of cleaning, the uncleaned name goes on into the splitting
            // below, so "Salt (Live)" keeps its remark there. The cleaned form stays available as
            // "file10".
            name = numberless;
            add("file11", name);
        }
        const std::vector<std::string> fields = VQTextSplitFields(name, 3), more = VQTextSplitFields(name, 6);
        add("file0", reading.title.toStdString());
        // The middle field counts as a piece of its own only if a third follows: "Artist - Album -
        // Title" gives the album, "Artist - Title" gives nothing.
        if (!fields[2].empty()) add("file1", fields[1]);
        if (!reading.artist.isEmpty() && isSameName(reading.artist, QString::fromStdString(fields[0])))
            add("file2", reading.artist.toStdString());
        constexpr TagName ofThree[] = {"file12", "file13", "file14"},
                          ofSix[] = {"file15", "file16", "file17", "file18"};
        for (int i = 0; i < 3; ++i) add(ofThree[i], fields[i]);
        // The first two of the six fields are skipped, so the four keys take fields 2 to 5,
        // counted from zero.
        for (int i = 0; i < 4; ++i) add(ofSix[i], more[i + 2]);
    }

  private:
    void add(TagName key, const std::string& text) {
        if (!text.empty()) m_tags[key] = text;
    }
    TagDictionary& m_tags;
};

} // namespace

TagDictionary VQTagLibImportTagsFromPath(std::string_view path, unsigned flags) {
    PathNames names;
    // Without a path or flags the names stay empty, and the code below still runs to fill in the
    // fixed keys.
    if (!path.empty() && flags != 0) {
        if (flags & ImportPathSingleName)
            names.file = readableName(path);
        else
            names = namesOfPath(path);
    }
    const PathReading reading = readNames(names);
    const QString album2 = QString::fromStdString(VQTagLibImportCleanName(reading.album.toStdString()));
    TagDictionary tags;
    const auto addText = [&](TagName key, const QString& text) {
        // Capitalizing applies to the fixed text keys alone; the candidates from Pieces keep the
        // case of the path.
        const std::string value = text.toStdString();
        tags[key] = !(flags & ImportPathTexts)     ? ""
                    : flags & ImportPathCapitalize ? VQTextCapitalize(value)
                                                   : value;
    };
    const auto addNumber = [&](TagName key, int number) {
        tags[key] = (flags & ImportPathNumbers) && number > 0 ? std::to_string(number) : "";
    };
    addText("title", reading.title);
    addText("artist", reading.artist);
    addText("artist2", reading.artists.value(1));
    addText("artist3", reading.artists.value(2));
    addText("albumArtist", reading.albumArtist);
    addText("album", reading.album);
    // The cleaned album is offered only where it differs, so that the user doesn't see one name
    // twice.
    addText("album2", album2 == reading.album ? QString() : album2);
    addNumber("year", reading.year);
    addNumber("trackNumber", reading.track);
    // Unlike year and track number, the disc gets a key only when one was read.
    if (reading.disc > 0) addNumber("discNumber", reading.disc);
    if (flags & ImportPathTexts) {
        Pieces pieces(tags);
        pieces.addFolders(names, reading.artists);
        pieces.addFile(names.file, reading);
    }
    return tags;
}

TagDictionary VQTagLibImportTagsFromName(std::string_view name, unsigned flags) {
    return VQTagLibImportTagsFromPath(name, flags | ImportPathSingleName);
}

} // namespace lorimel

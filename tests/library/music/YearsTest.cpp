/*
 * Plays random histories of a music collection against a real library in a temporary folder. Each
 * round records, copies, renames, exchanges, removes and links files, takes a stick out and in,
 * and exports songs to two playlists. A model of the files is kept beside it and compared with the
 * playlist and the known ratings after each export, and once more at the end. All chance comes
 * from one seed, which is shown on failure and can be given again to repeat the round.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <iostream>
#include <random>

#include "TestLibrary.h"

using namespace lorimel;

namespace fs = std::filesystem;

namespace {

// Draws what happens to a collection in the course of the years, and asks after each export what its owner
// would: is everything in the list that was put there, once, and does the library still know it?
class Years {
  public:
    // The notes bring the four folders into being.
    explicit Years(unsigned seed) : m_random(seed) {
        // An empty folder is that of a disk which is not there.
        for (const char* note : {"disk/Music/note", "disk/Music/Live/note", "stick/Live/note", "home/note"})
            library.folder.write(QString::fromLatin1(note));
        // Music is only a link to the folder on the disk, so each song there has two paths. It has
        // to be made before the playlists, which are written through it.
        fs::create_directory_symlink(at("disk/Music"), at("Music"));
        fs::create_directory_symlink(at("stick"), at("way"));
        library->createPlaylist(u"List"_s);
        library->createPlaylist(u"Other"_s);
    }

    // Four of the twelve faces of the dice export, two rename, and the others do one thing each. A
    // step may come to nothing, for example when the drawn file is on the absent stick. It stops
    // at the first failure, while the log still ends with the cause.
    void pass() {
        constexpr int steps = 60;
        // There must be files before the first step, since any() draws from the list and can't do
        // so from an empty one.
        for (int number = 0; number < 6; ++number) record();
        for (int step = 0; step < steps && !testing::Test::HasFailure(); ++step) {
            const int dice = draw(12);
            if (dice < 1) record();
            if (dice == 1) copy();
            if (dice == 2 || dice == 3) rename();
            if (dice == 4) exchangeNames();
            if (dice == 5) remove();
            if (dice == 6) takeStick(!m_isStickAway);
            if (dice == 7) link();
            if (dice > 7) exportSome();
        }
        // With the stick back in, no file is skipped in the last check.
        takeStick(false);
        for (const QString& list : {u"List"_s, u"Other"_s}) expectAll(list);
    }

  private:
    // What the test expects of one real file. The same recording may be in several of them.
    struct File {
        std::string path; // relative, without links
        int recording;
        int rating = 0;
        // By list: 0 is List, 1 is Other.
        bool isListed[2] = {};
    };

    // Answers 0 to count - 1, so count must not be 0. The plain remainder gives the same numbers
    // for a seed with any standard library, which the distributions of the standard don't promise.
    int draw(int count) { return int(m_random() % unsigned(count)); }
    std::string at(const std::string& path) const { return library.path(QString::fromStdString(path)); }
    void log(const std::string& text) { m_log += text + '\n'; }

    // The number only grows, so a new path never meets an existing file. While the stick is out,
    // its share of the new files goes to home.
    std::string newPath() {
        const char* folders[] = {"disk/Music", "disk/Music/Live", "stick/Live", "home"};
        std::string folder = folders[draw(4)];
        if (m_isStickAway && folder.starts_with("stick")) folder = "home";
        return folder + '/' + std::to_string(++m_names) + ".wav";
    }

    // What differs in length only does so by more than 3 s.
    void record() {
        const int recording = m_recordings++;
        const QVariantMap tags{{u"title"_s, u"Track %1"_s.arg(recording)}, {u"artist"_s, u"Band"_s}};
        const std::string path = newPath();
        constexpr int rate = 1'000;
        // At 1,000 samples a second, recording 2 has 9,000 to 9,499 samples and recording 3 at
        // least 13,000, so two recordings can't be taken for each other by their length.
        const int samples = (recording * 4 + 1) * rate + draw(500);
        QByteArray sound(samples, 0);
        // Noise, so that recordings differ in their sound too.
        for (char& sample : sound) sample = char(m_random());
        library.folder.write(QString::fromStdString(path), wav(sound, rate));
        Song song = Song::read(at(path));
        for (auto tag = tags.begin(); tag != tags.end(); ++tag)
            song.set(*Field::named(tag.key()), tag->toString());
        ASSERT_TRUE(song.save());
        m_files.push_back({.path = path, .recording = recording});
        log("record " + std::to_string(recording) + " as " + path);
    }

    // Builds a WAV file of one channel with 8 bits a sample. A sample is thus one byte, which is
    // why the rate also stands for the bytes per second.
    static QByteArray wav(const QByteArray& sound, quint32 rate) {
        const auto number = [](quint32 value, int size) {
            QByteArray bytes;
            // Lowest byte first, as the format wants it: 1,000 in four bytes is E8 03 00 00.
            for (int i = 0; i < size; ++i) bytes += char(value >> (8 * i));
            return bytes;
        };
        const QByteArray form = "WAVEfmt " + number(16, 4) + number(1, 2) + number(1, 2) + number(rate, 4) +
                                number(rate, 4) + number(1, 2) + number(8, 2) + "data" +
                                number(quint32(sound.size()), 4) + sound;
        return "RIFF" + number(quint32(form.size()), 4) + form;
    }

    bool isThere(const File& file) const { return !m_isStickAway || !file.path.starts_with("stick"); }
    // Answers null if the drawn file is on the absent stick, and the caller then does nothing. The
    // pointer goes into m_files and is void once that grows or shrinks.
    File* any() {
        File& file = m_files[draw(int(m_files.size()))];
        return isThere(file) ? &file : nullptr;
    }

    // On another disk it is another file.
    void move(const std::string& from, const std::string& to) const {
        // Within one disk a rename keeps the identity of the file. Between the stick and the rest,
        // the copy gets a new one, as it would on real disks.
        if (from.starts_with("stick") == to.starts_with("stick")) return fs::rename(at(from), at(to));
        fs::copy_file(at(from), at(to));
        fs::remove(at(from));
    }
    void copy() {
        const File* file = any();
        if (!file) return;
        File second{.path = newPath(), .recording = file->recording};
        fs::copy_file(at(file->path), at(second.path));
        // From now on, the rating of one file of this recording may turn up at another.
        m_copied.insert(file->recording);
        // Has to come before the push_back, which may move the files and leave the pointer
        // dangling.
        log("copy " + file->path + " to " + second.path);
        m_files.push_back(second);
    }
    void rename() {
        File* file = any();
        if (!file) return;
        const std::string path = newPath();
        // The library sees a new file and a missing one here, the same as after a copy.
        if (file->path.starts_with("stick") != path.starts_with("stick")) m_copied.insert(file->recording);
        move(file->path, path);
        log("rename " + file->path + " to " + path);
        file->path = path;
        file->isListed[0] = file->isListed[1] = false; // until the next export shows what became of it
    }
    void exchangeNames() {
        File *one = any(), *other = any();
        const auto isOnStick = [](const File* file) { return file->path.starts_with("stick"); };
        // Both have to be on the same side, so that the moves are mere renames and the files stay
        // the same ones.
        if (!one || !other || one == other || isOnStick(one) != isOnStick(other)) return;
        const std::string between = one->path + ".between";
        move(one->path, between);
        move(other->path, one->path);
        move(between, other->path);
        log("exchange " + one->path + " and " + other->path);
        // Recording and rating stay with the file, which now has the other path. The list names
        // paths, so being listed stays with the path and is swapped back.
        std::swap(one->path, other->path);
        std::swap(one->isListed, other->isListed); // as every player understands the list
    }
    void remove() {
        File* file = any();
        // At least three files remain, so there is something to draw from.
        if (!file || m_files.size() < 4) return;
        fs::remove(at(file->path));
        log("remove " + file->path);
        m_files.erase(m_files.begin() + (file - m_files.data()));
    }
    void takeStick(bool isAway) {
        if (isAway == m_isStickAway) return;
        // Taking it out renames the whole folder. Its files keep their identity, but "way" and the
        // links to its songs lead nowhere until it is back.
        isAway ? fs::rename(at("stick"), at("pocket")) : fs::rename(at("pocket"), at("stick"));
        m_isStickAway = isAway;
        log(isAway ? "stick out" : "stick in");
    }
    // Another name of the same file.
    void link() {
        File* file = any();
        if (!file) return;
        // The link is kept with the path it leads to, not with a file: after an exchange it
        // rightly belongs to whichever file has that path now.
        m_links.emplace_back(at("home/link " + std::to_string(++m_names) + ".wav"), file->path);
        fs::create_symlink(at(file->path), m_links.back().first);
    }

    // Answers one of the paths that lead to the file, so that exports also come through links and
    // the library has to see that it is the same song.
    std::string someWayTo(const File& file) {
        // "disk/Music/Live/7.wav" becomes "Music/Live/7.wav", and below "stick/Live/7.wav" becomes
        // "way/Live/7.wav".
        if (draw(2) && file.path.starts_with("disk/Music")) return at(file.path.substr(5));
        if (draw(2) && file.path.starts_with("stick")) return at("way" + file.path.substr(5));
        for (const auto& [link, path] : m_links)
            if (path == file.path && fs::exists(link) && draw(2)) return link;
        return at(file.path);
    }

    void exportSome() {
        const int list = draw(2);
        std::vector<std::string> paths;
        std::vector<File*> exported;
        // Takes about a third of the files that are there. m_files doesn't change until the end of
        // this method, so the pointers hold.
        for (File& file : m_files)
            if (isThere(file) && draw(3) == 0) {
                exported.push_back(&file);
                paths.push_back(someWayTo(file));
                log("export " + paths.back() + " to " + std::to_string(list));
            }
        const QString name = list ? u"Other"_s : u"List"_s;
        EXPECT_EQ(send(paths, name).joined.size(), paths.size()) << m_log;
        for (File* file : exported) {
            file->isListed[list] = true;
            // Asked by the plain path, even if the song was sent by another.
            const int rating = library.known(at(file->path))[u"rating"_s].toInt();
            // A copy may take the place of a song that is gone.
            const bool isInherited = m_copied.contains(file->recording) &&
                                     (rating == 0 || m_ratings.contains({file->recording, rating}));
            // A file that was never copied must have exactly the rating it was last given. With
            // copies, none is fine too, or one that this recording has had at some time.
            EXPECT_TRUE(rating == file->rating || isInherited)
                << file->path << " has " << rating << " in place of " << file->rating << '\n'
                << m_log;
            // 20 to 100 and never 0, so that 0 can only mean that the library has no rating.
            file->rating = 20 * (1 + draw(5));
            m_ratings.emplace(file->recording, file->rating);
            library.know(at(file->path), {{u"rating"_s, file->rating}});
        }
        expectAll(name);
    }

    using FileNumbers = std::multiset<FileStamp::Id>;
    // Counts files by identity, not by path, so a song listed under two of its names shows up
    // twice. Entries whose file is missing, such as those on the absent stick, are left out.
    FileNumbers filesIn(const QString& name) const {
        FileNumbers files;
        for (const std::string& track : library->files(library.playlist(name)))
            if (const FileStamp file = FileStamp::of(track); file.exists()) files.insert(file.id());
        return files;
    }
    bool isIn(const FileNumbers& files, const File& file) const {
        return files.contains(FileStamp::of(at(file.path)).id());
    }

    // Compares a playlist with the model, and then brings the model up to date with what the list
    // really holds.
    void expectAll(const QString& name) {
        const int list = name == u"Other"_s;
        const FileNumbers files = filesIn(name);
        const std::string text = library.folder.read(u"Music/"_s + name + u".m3u8"_s).toStdString();
        std::set<int> recordings;
        for (const File& file : m_files)
            if (isThere(file) && isIn(files, file)) recordings.insert(file.recording);
        for (const auto& file : files) EXPECT_EQ(files.count(file), 1) << "twice\n" << text << m_log;
        // An absolute path to a song in the library would contain its Music folder.
        EXPECT_THAT(text, testing::Not(testing::HasSubstr("/Music/"))) << "not relative\n" << m_log;
        for (File& file : m_files) {
            if (!isThere(file)) continue;
            // Any file of the same recording will do, since a copy may stand for a song that is
            // gone.
            EXPECT_TRUE(!file.isListed[list] || recordings.contains(file.recording))
                << file.path << " is not in " << list << '\n'
                << text << m_log;
            // This is also where a renamed file counts as listed again, if the library has
            // followed it.
            file.isListed[list] = isIn(files, file); // not one whose copy stands for it
        }
    }

    std::mt19937 m_random;
    TestLibrary library;
    std::vector<File> m_files;
    std::vector<std::pair<std::string, std::string>> m_links;
    std::set<int> m_copied;                  // recordings
    std::set<std::pair<int, int>> m_ratings; // ever given to a recording
    int m_recordings = 0, m_names = 0;
    bool m_isStickAway = false;
    std::string m_log;
};

} // namespace

// With SEED set, exactly that round is played. Otherwise it begins at a random seed and plays at
// least three, or more if ROUNDS says so.
TEST(Years, LeaveSongsInTheirLists) {
    const QByteArray given = qgetenv("SEED");
    const unsigned first = given.isEmpty() ? std::random_device()() % 1'000'000 : given.toUInt();
    const int rounds = given.isEmpty() ? std::max(qEnvironmentVariableIntValue("ROUNDS"), 3) : 1;
    for (unsigned seed = first; seed < first + unsigned(rounds) && !HasFailure(); ++seed) {
        SCOPED_TRACE(testing::Message() << "SEED=" << seed);
        Years(seed).pass();
    }
}

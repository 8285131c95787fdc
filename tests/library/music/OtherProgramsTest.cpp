/*
 * Checks that the library gets along with others who write to its files at the same moment. One
 * test lets a thread append to a playlist while a song is being added to it, the other overwrites
 * the database while two objects have it open.
 */
#include <gtest/gtest.h>
#include <poll.h>
#include <sys/inotify.h>
#include <unistd.h>

#include <fstream>
#include <thread>

#include "TestLibrary.h"

using namespace lorimel;

TEST(OtherPrograms, KeepWhatTheyWriteIntoAPlaylistMeanwhile) {
    const TestLibrary library;
    const std::string song = library.song(u"Music/1.mp3"_s), list = library.path(u"Music/mine.m3u"_s);
    // So long that writing it anew takes a moment.
    library.folder.write(u"Music/mine.m3u"_s, "#" + QByteArray(4'000'000, 'x') + '\n');
    const MusicPlaylist playlist = library.playlist(u"mine"_s);

    // Another program changes the list right after it was read, a few times.
    constexpr int mostChanges = 3, mostMs = 300;
    int changes = 0;
    // Only the closing of a file that was open for reading is watched. The thread itself closes
    // the list after writing, so its own changes don't wake it.
    pollfd watch{.fd = inotify_init1(IN_CLOEXEC), .events = POLLIN, .revents = 0};
    ASSERT_GE(inotify_add_watch(watch.fd, list.c_str(), IN_CLOSE_NOWRITE), 0);
    std::thread other([&] {
        // A watched file, unlike a folder, sends events without a name, so the bare structure has
        // room for one.
        char event[sizeof(inotify_event)];
        // Ends after three changes, or when nobody has read the list for 300 ms. The count may be
        // read by the test only after the join.
        while (changes < mostChanges && poll(&watch, 1, mostMs) > 0 &&
               read(watch.fd, event, sizeof event) > 0)
            std::ofstream(list, std::ios::app) << "#change " << ++changes << '\n';
    });
    EXPECT_TRUE(library->add(read({song}), playlist));
    other.join();
    close(watch.fd);
    const QByteArray text = library.folder.read(u"Music/mine.m3u"_s);
    EXPECT_TRUE(text.contains("\n1.mp3\n"));
    EXPECT_GT(changes, 0);
    for (int change = 1; change <= changes; ++change)
        EXPECT_TRUE(text.contains("#change " + QByteArray::number(change))) << change;
}

TEST(OtherPrograms, KeepTheDatabaseThatTheyHaveBegunAnew) {
    const TempFolder folder;
    const std::string path = folder.path(u"music.sqlite"_s).toStdString();
    TrackDatabase first(path), second(path);
    const auto add = [](TrackDatabase& database, const char* file) {
        return database.change(0, [&](QVariantMap& song) { song[u"path"_s] = QByteArray(file); });
    };
    ASSERT_TRUE(add(first, "/a.mp3"));
    folder.write(u"music.sqlite"_s, QByteArray(8'192, 'x'));
    ASSERT_TRUE(add(second, "/b.mp3")); // puts the damaged one aside
    // Here the first object has to move over to the new file. "/a.mp3" went with the damaged one,
    // so a fresh look at the path finds only b and c.
    EXPECT_TRUE(add(first, "/c.mp3"));  // still has that open
    EXPECT_EQ(TrackDatabase(path).paths({}), (std::vector<std::string>{"/b.mp3", "/c.mp3"}));
}

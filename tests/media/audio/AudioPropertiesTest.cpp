/*
 * Checks what is told about an audio file, such as its format, codec, channels, rates and
 * duration, how long these answers are remembered, and how they are shown as text. Most tests
 * write small files into a temporary folder and ask through propertiesOf or comesFromCache. The
 * cache and the FFmpeg switch belong to the whole process, so tests that depend on them clear or
 * restore them. The death tests let a child process read a file first, so that the parent can find
 * the answer on disk alone.
 */
#include "audio/AudioProperties.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <QDateTime>
#include <QFile>
#include <set>

#include "audio/FFmpeg.h"
#include "audio/SoundTable.h"
#include "audio/Sounds.h"
#include "files/DiskCache.h"
#include "text/Codecs.h"

using namespace lorimel;

namespace {

// Expects success, which says less than it seems: empty and broken files succeed too and carry the
// reason in their texts. A failed expectation does not end the test, so the caller still gets what
// was filled in.
VQAudioPropertiesInfo propertiesOf(const std::string& path) {
    VQAudioPropertiesInfo properties;
    EXPECT_TRUE(VQAudioPropertiesGet(properties, path));
    return properties;
}

// Asking changes the answer: a first call reads the file and leaves it in the cache, so a second
// one is true. The order of calls in the tests below therefore matters.
bool comesFromCache(const std::string& path) {
    VQAudioPropertiesInfo properties;
    bool fromCache = false;
    VQAudioPropertiesGet(properties, path, &fromCache);
    return fromCache;
}

} // namespace

TEST(VQAudioProperties, DescribeEveryFormat) {
    const struct {
        const char *name, *format, *codec, *channels;
        // The bit rate is in kilobits per second and the duration in milliseconds. For music.wav,
        // 44100 frames of 2 channels with 16 bits make 1,411,200 bits a second, hence 1411.
        int32_t sampleRate, bitRate, duration;
    } files[] = {
        {"music.wav", "WAV / WAVE (Waveform Audio)", "PCM signed 16-bit little-endian", "Stereo", 44100, 1411,
         1000},
        {"music.aiff", "Audio IFF", "PCM signed 16-bit big-endian", "Stereo", 44100, 1411, 1000},
        {"music.flac", "FLAC (Free Lossless Audio Codec)", "FLAC (Free Lossless Audio Codec)", "Stereo",
         44100, 880, 1000},
        {"music.m4a", "MP4 (MPEG-4 Part 14)", "Low Complexity AAC", "Stereo", 44100, 128, 1000},
        {"lossless.m4a", "MP4 (MPEG-4 Part 14)", "Apple Lossless Audio Codec", "Stereo", 44100, 477, 1000},
        {"music.mp3", "MP2/3 (MPEG audio layer 2/3)", "MP3 (MPEG audio layer 3)", "Joint Stereo", 44100, 128,
         1050},
        {"music-vbr.mp3", "MP2/3 (MPEG audio layer 2/3)", "MP3 (MPEG audio layer 3) (VBR)", "Joint Stereo",
         44100, 90, 1050},
        {"attacks-mono.mp3", "MP2/3 (MPEG audio layer 2/3)", "MP3 (MPEG audio layer 3)", "mono", 44100, 64,
         1050},
        {"surround.flac", "FLAC (Free Lossless Audio Codec)", "FLAC (Free Lossless Audio Codec)", "5.1",
         44100, 817, 100},
        {"surround.m4a", "MP4 (MPEG-4 Part 14)", "Low Complexity AAC", "5.1", 44100, 340, 1000},
    };
    for (const auto& file : files) {
        const VQAudioPropertiesInfo properties = propertiesOf(mediaPath(file.name));
        EXPECT_EQ(properties.formatText, file.format) << file.name;
        EXPECT_EQ(properties.codecText, file.codec) << file.name;
        EXPECT_EQ(properties.channelsText, file.channels) << file.name;
        EXPECT_EQ(properties.sampleRate, file.sampleRate) << file.name;
        // A quarter of the rate is allowed either way, in whole numbers: 128 lets 96 to 160 pass.
        // The 50 ms below let an MP3 of 1050 last from 1000 to 1100, as its padding may or may not
        // count.
        EXPECT_NEAR(properties.bitRate, file.bitRate, file.bitRate / 4) << file.name;
        EXPECT_NEAR(properties.duration, file.duration, 50) << file.name;
    }
}

TEST(VQAudioProperties, OpenNothingButTheFile) {
    const TempFolder folder;
    const std::string pipe = folder.path(QStringLiteral("pipe")).toStdString(), song = mediaPath("music.wav");
    // Opening a pipe that nobody writes to blocks, so a reader that followed the list would hang
    // here instead of passing unnoticed.
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    // The lists name a pipe, a real song and list.mp3, which is the first list itself. Had the
    // song been followed, its duration would be 1000 and not 0.
    for (const std::string& named : {pipe, song, std::string("list.mp3")}) {
        // FFmpeg also judges a file by its content, so a script for joining files is recognised in
        // spite of the name list.mp3. The second text does the same with a streaming playlist.
        const std::string text = "ffconcat version 1.0\nfile '" + named + "'\n";
        EXPECT_EQ(propertiesOf(writeFile(folder, "list.mp3", text)).duration, 0) << named;
        const std::string stream =
            "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\n" + named + "\n#EXT-X-ENDLIST\n";
        EXPECT_EQ(propertiesOf(writeFile(folder, "list.aac", stream)).duration, 0) << named;
    }
}

TEST(VQAudioProperties, KnowMP3InOtherFiles) {
    const TempFolder folder;
    const std::string music = readFile(mediaPath("music.mp3"));
    // Tag 85 marks MP3 within a WAV file. Compressed sound has no fixed size for a sample, hence
    // no bits and blocks of a single byte.
    const WaveFormat mp3 = {.tag = 85, .channels = 2, .bits = 0, .blockSize = 1};
    const VQAudioPropertiesInfo wav = propertiesOf(writeFile(folder, "a.wav", wave(mp3, music)));
    EXPECT_EQ(wav.formatText, "WAV / WAVE (Waveform Audio)");
    EXPECT_EQ(wav.codecText, "MP3 (MPEG audio layer 3)");
    EXPECT_EQ(wav.channelsText, "Joint Stereo");

    // Without the chunk that describes it, only the sound itself shows what it is.
    const VQAudioPropertiesInfo damaged =
        propertiesOf(writeFile(folder, "damaged.wav", riff(chunk("data", music))));
    EXPECT_EQ(damaged.formatText, "MP2/3 (MPEG audio layer 2/3)");
    EXPECT_EQ(damaged.sampleRate, 44'100);
}

TEST(VQAudioProperties, NeedNoFFmpegForWAV) {
    const TempFolder folder;
    // Three seconds: 3 * 44,100 frames of 4 bytes, two for each channel.
    const std::string path =
        writeFile(folder, "a.wav", wave({.channels = 2, .blockSize = 4}, std::string(3 * 44'100 * 4, 'x')));
    for (const bool hasFFmpeg : {true, false}) {
        // Without this the second round would get the answer that FFmpeg helped to find in the
        // first.
        VQAudioPropertiesCacheClear();
        setFFmpegEnabled(hasFFmpeg);
        const VQAudioPropertiesInfo properties = propertiesOf(path);
        EXPECT_EQ(properties.bitRate, 1411);
        EXPECT_EQ(properties.duration, 3000);
        EXPECT_EQ(properties.channels, 2);
        EXPECT_EQ(properties.channelsText, "Stereo");
        EXPECT_EQ(properties.codecText, "PCM signed 16-bit little-endian");
    }
    // The switch outlasts the test, and later ones need FFmpeg.
    setFFmpegEnabled(true);
}

TEST(VQAudioProperties, TellWhatIsWrong) {
    const TempFolder folder;
    VQAudioPropertiesInfo properties;
    // A missing file is the case that returns false, yet the texts are filled in and tell why.
    EXPECT_FALSE(VQAudioPropertiesGet(properties, "/nowhere.mp3"));
    EXPECT_EQ(properties.formatText, "Unknown Format (File does not exist)");
    EXPECT_EQ(properties.channelsText, "Unknown Channels (File does not exist)");

    // The extension alone gives the format of an empty file, and the codec text tells what is
    // missing. An unknown extension such as .xyz leaves the size as the reason.
    properties = propertiesOf(writeFile(folder, "empty.mp3", ""));
    EXPECT_EQ(properties.formatText, "MP2/3 (MPEG audio layer 2/3)");
    EXPECT_EQ(properties.codecText, "Unknown Codec (Could not find audio stream)");
    EXPECT_EQ(propertiesOf(writeFile(folder, "empty.xyz", "")).codecText, "Unknown Codec (Zero length file)");

    // Here there are bytes, but not those of an MP4 file, so the extension no longer counts and
    // both texts give the same reason.
    properties = propertiesOf(writeFile(folder, "broken.m4a", "nothing"));
    EXPECT_EQ(properties.formatText, "Unknown (Corrupted media file)");
    EXPECT_EQ(properties.codecText, "Unknown (Corrupted media file)");
    EXPECT_EQ(properties.duration, 0);
}

TEST(VQAudioProperties, AreRememberedUntilTheFileChanges) {
    const TempFolder folder;
    const std::string path = writeFile(folder, "a.flac", readFile(mediaPath("music.flac")));
    VQAudioPropertiesCacheClear();
    EXPECT_FALSE(comesFromCache(path));
    EXPECT_TRUE(comesFromCache(path));

    QFile file(QString::fromStdString(path));
    ASSERT_TRUE(file.open(QFile::ReadWrite));
    // The bytes and the size stay the same and the time becomes older, not newer. Any difference
    // in time has to make the entry stale, and the next reading has to replace it.
    ASSERT_TRUE(file.setFileTime(QDateTime::fromSecsSinceEpoch(1'000'000), QFile::FileModificationTime));
    EXPECT_FALSE(comesFromCache(path));
    EXPECT_TRUE(comesFromCache(path));
    VQAudioPropertiesCacheClear();
    EXPECT_FALSE(comesFromCache(path));
}

TEST(VQAudioPropertiesDeathTest, AreRememberedForTheNextRun) {
    const TempFolder folder;
    const std::string path = writeFile(folder, "a.wav", readFile(mediaPath("music.wav")));
    const std::string large = writeFile(folder, "large.flac", readFile(mediaPath("music.flac")));
    // More than 32 bits can count. The number needs its LL, as 5 << 30 does not fit into an int.
    ASSERT_TRUE(QFile::resize(QString::fromStdString(large), 5LL << 30));
    // Another process reads the files first.
    EXPECT_EXIT(std::exit(comesFromCache(large) || propertiesOf(path).duration != 1000),
                testing::ExitedWithCode(0), "");
    // The child exits with 0 if the large file was new to it and the other lasted 1000 ms. What it
    // kept in memory never reaches this process, so a hit here comes from the disk.
    EXPECT_TRUE(comesFromCache(path));
    EXPECT_TRUE(comesFromCache(large));
    EXPECT_EQ(propertiesOf(path).codecText, "PCM signed 16-bit little-endian");

    // What nobody could read may be readable by then.
    const std::string broken = writeFile(folder, "broken.m4a", "nothing");
    // The duration of a broken file is 0, which serves as the exit code.
    EXPECT_EXIT(std::exit(propertiesOf(broken).duration), testing::ExitedWithCode(0), "");
    // A failure is remembered within a process but not handed on to the next: the child's finding
    // is unknown here, while the second call finds that of the first.
    EXPECT_FALSE(comesFromCache(broken));
    EXPECT_TRUE(comesFromCache(broken));
}

// An earlier version of the program has left what a FLAC song's entry held then.
TEST(VQAudioPropertiesDeathTest, AreReadAgainWhenMoreIsToBeKnown) {
    const TempFolder folder;
    const std::string path = writeFile(folder, "a.flac", readFile(mediaPath("music.flac")));
    // Has to be built just as the cache builds it, from the digest of the path and the size in
    // bytes. Otherwise the entry is not found below.
    const std::string key = VQMD5HexDigest(path) + '_' + std::to_string(readFile(path).size());
    VQNetworkDiskCache entries("AudioProperties1", 0, VQNetworkDiskCache::usualSize);
    // The child writes the entry. Had this process read the song itself, its memory would answer
    // later and hide the changed entry.
    EXPECT_EXIT(std::exit(propertiesOf(path).duration != 1000), testing::ExitedWithCode(0), "");
    std::string entry;
    ASSERT_TRUE(entries.read(key, entry));
    constexpr size_t kind = 6; // behind a number and a word that all entries have
    // Any other value would do: the entry now claims to hold another set of rows than the program
    // knows.
    entry[kind] = char(entry[kind] + 1);
    entries.write(key, entry);
    // Meets the changed entry on disk, turns it down and reads the song again, which puts a good
    // entry in its place.
    EXPECT_FALSE(comesFromCache(path));
    EXPECT_TRUE(comesFromCache(path));

    std::vector<SoundRow> rows(soundRows().begin(), soundRows().end());
    // Equal numbers fall together in a set, so three of them at the end prove that both the order
    // of the rows and their number change the kind.
    std::set<uint32_t> kinds = {kindOfEntries(rows)};
    std::swap(rows.front(), rows.back());
    kinds.insert(kindOfEntries(rows));
    rows.pop_back();
    kinds.insert(kindOfEntries(rows));
    EXPECT_EQ(kinds.size(), 3);
}

TEST(VQAudioProperties, AreShownAsPeopleReadThem) {
    // The name must stand in the table, as the row found is used without a test.
    const auto shown = [](std::string_view name, const VQAudioPropertiesInfo& sound) {
        return std::ranges::find(soundRows(), name, &SoundRow::name)->shown(sound);
    };
    EXPECT_EQ(shown("frequency", {}), "-");
    EXPECT_EQ(shown("frequency", {.sampleRate = 44'100}), "44100");
    // The number of channels decides, not the text: without it there is a dash, even though a text
    // is there.
    EXPECT_EQ(shown("channels", {.channelsText = "Unknown Channels"}), "-");
    // Words get a capital letter, also within brackets.
    EXPECT_EQ(shown("channels", {.channels = 1, .channelsText = "mono"}), "Mono");
    EXPECT_EQ(shown("channels", {.channels = 6, .channelsText = "5.1(side)"}), "5.1(Side)");
    // A duration of 0 means unknown and gives a dash, while 300 ms are known and merely round down
    // to no seconds.
    for (const auto& [ms, text] :
         {std::pair(0, "-"), {300, "0:00:00"}, {700, "0:00:01"}, {61'000, "0:01:01"}})
        EXPECT_EQ(shown("duration", {.duration = ms}), text);
}

TEST(VQDurationFormat, RoundsToSeconds) {
    // Half a second rounds down, anything above it up: 1500 gives one second, 1501 two. The first
    // row is 1 hour, 2 minutes and 3.6 seconds. The sign stands before the hours, and these may
    // take more than two digits.
    const std::pair<int64_t, const char*> durations[] = {{3'723'600, "1:02:04"},
                                                         {1500, "0:00:01"},
                                                         {1501, "0:00:02"},
                                                         {-61'000, "-0:01:01"},
                                                         {360'000'000, "100:00:00"}};
    for (const auto& [ms, text] : durations) EXPECT_EQ(VQDurationFormat(ms), text);
}

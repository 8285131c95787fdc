/*
 * Checks how an audio format is chosen from the first bytes of a file and its extension. Content
 * that is recognised wins, and the extension decides or narrows down the rest. ID3 tags in front
 * are stepped over to see what they precede. The same choice is tested on bytes in memory and on
 * files, where a head structure also reports the bytes behind the tag, the kind of the file's
 * start and a read error.
 */
#include "filetypes/AudioFormat.h"

#include <gtest/gtest.h>

#include "support/TempFolder.h"
#include "support/TestMedia.h"

using namespace Qt::StringLiterals;
using namespace std::string_literals;
using namespace lorimel;

namespace {

// The size goes into the last of four bytes with 7 bits each, so it must stay below 128. The s
// suffix keeps the zero bytes in the literal.
std::string id3Tag(char contentSize = 20) {
    return "ID3\x03\0\0\0\0\0"s + contentSize + std::string(contentSize, '\0');
}
const std::string flac = "fLaC and what follows", unknown = "nobody knows this";

} // namespace

TEST(AudioFormat, GoesByContentBeforeExtension) {
    struct Row {
        std::string bytes, extension;
        unsigned format;
    };
    // A RIFF or RF64 file is told apart by the four letters at byte 8; with only 11 bytes they are
    // incomplete and the extension decides. Unrecognised bytes count as MP3 under .mp3 and .wav
    // but stay unknown under .flac, whereas no bytes at all leave the choice to the extension. Two
    // tags are stepped over, a third is not: what follows is then not looked at. A tag that is cut
    // off gives MP3 even under .flac.
    for (const auto& [bytes, extension, format] : std::initializer_list<Row>{
             {"RIFF....WAVE", ".ogg", VQAudioFormat_WAV},
             {"RIFF....AMV ", ".ogg", VQAudioFormat_AVI},
             {"RIFF....RMID", ".ogg", VQAudioFormat_RIFF_MIDI},
             {"RIFF....junk", ".mid", VQAudioFormat_MIDI},
             {"RIFF....junk", ".ogg", VQAudioFormat_RIFF},
             {"RIFF....WAV", ".WAV", VQAudioFormat_WAV},
             {"RF64....WAVE", "", VQAudioFormat_RF64_WAV},
             {"RF64....junk", "", VQAudioFormat_RF64},
             {"\x89PNG\r\n\x1A\n", ".mp3", VQAudioFormat_NonAudio},
             {unknown, ".mp3", VQAudioFormat_MP3},
             {unknown, ".wav", VQAudioFormat_MP3},
             {unknown, ".flac", VQAudioFormat_Unknown},
             {"", ".flac", VQAudioFormat_FLAC},
             {id3Tag() + id3Tag() + flac, ".ogg", VQAudioFormat_FLAC},
             {id3Tag() + id3Tag() + id3Tag() + flac, ".ogg", VQAudioFormat_MP3},
             {id3Tag() + id3Tag() + id3Tag() + flac, ".wav", VQAudioFormat_WAV},
             {id3Tag(100).substr(0, 50), ".flac", VQAudioFormat_MP3},
         })
        EXPECT_EQ(VQAudioFormatOfData(bytes, extension), format) << bytes << extension;
}

TEST(AudioFormat, KnowsExtensions) {
    // Case does not matter, but the leading dot does.
    EXPECT_EQ(VQAudioFormatFromExtension(".MP3"), VQAudioFormat_MP3);
    EXPECT_EQ(VQAudioFormatFromExtension("mp3"), VQAudioFormat_Unknown);
    EXPECT_EQ(VQAudioFormatFromExtension(".ogg"), VQAudioFormat_Unknown);
}

TEST(AudioFormat, ReadsFilesBehindTheirTags) {
    const TempFolder folder;
    // The size bytes \x40\0 mean 64 * 128 = 8,192, so the music begins at byte 8,202 and has to be
    // read from there.
    const QByteArray largeTag = QByteArray("ID3\x03\0\0\0\0\x40\0", 10) + QByteArray(8192, '\0');
    const auto formatOf = [&](const QByteArray& content, const char* extension, FileHead* head = nullptr) {
        return VQAudioFormatOfFile(folder.write(u"song"_s, content).toStdString(), extension, head);
    };

    FileHead head;
    EXPECT_EQ(formatOf(largeTag + "fLaC...", ".mp3", &head), VQAudioFormat_FLAC);
    // The bytes are those behind the tag, while the kind still describes the start of the file.
    EXPECT_EQ(head.bytes, "fLaC...");
    EXPECT_EQ(head.kind, VQFileFormatMagickType_ID3);
    EXPECT_EQ(head.error, FileReadError_None);

    // Behind a whole tag, unrecognised bytes go by the extension, and without one they count as
    // MP3.
    EXPECT_EQ(formatOf(largeTag + "?", ".flac"), VQAudioFormat_FLAC);
    EXPECT_EQ(formatOf(largeTag + "?", ""), VQAudioFormat_MP3);
    EXPECT_EQ(formatOf(largeTag.left(5000), ".flac"), VQAudioFormat_MP3) << "a tag longer than its file";
}

TEST(AudioFormat, TellsWhyAFileWasNotRead) {
    const TempFolder folder;
    // One head serves both calls, so the second has to replace the error of the first. The format
    // comes from the extension in both cases.
    FileHead head;
    EXPECT_EQ(VQAudioFormatOfFile(folder.write(u"c.flac"_s).toStdString(), ".flac", &head),
              VQAudioFormat_FLAC);
    EXPECT_EQ(VQFileReadErrorName(head.error), "Zero length file");
    EXPECT_EQ(VQAudioFormatOfFile(folder.path(u"none"_s).toStdString(), ".mp3", &head), VQAudioFormat_MP3);
    EXPECT_EQ(VQFileReadErrorName(head.error), "No permission");
}

TEST(AudioFormat, RecognisesRealMusic) {
    // No extension is passed, so the content alone has to decide.
    for (const auto& [name, format] :
         {std::pair(u"music.mp3"_s, "MP2/3 (MPEG audio layer 2/3)"),
          std::pair(u"music.m4a"_s, "MP4 (MPEG-4 Part 14)"),
          std::pair(u"music.flac"_s, "FLAC (Free Lossless Audio Codec)"),
          std::pair(u"music.wav"_s, "WAV / WAVE (Waveform Audio)"), std::pair(u"music.aiff"_s, "Audio IFF")})
        EXPECT_EQ(VQAudioFormatName(VQAudioFormatOfFile(TestMedia::path(name).toStdString(), {})), format);
}

TEST(AudioFormat, MeasuresTags) {
    // Two size bytes of 7 bits give 2 * 128 + 1 = 257, plus 10 for the header. The tag may be
    // longer than the bytes at hand, but a size byte with its top bit set, or a header with
    // nothing behind it, gives 0.
    EXPECT_EQ(VQID3v2TagSize("ID3\x03\0\0\0\0\x02\x01.."s), 267u);
    EXPECT_EQ(VQID3v2TagSize("ID3\x03\0\0\0\0\x82\x01.."s), 0u);
    EXPECT_EQ(VQID3v2TagSize("ID3\x03\0\0\0\0\x02\x01"s), 0u);
}

/*
 * Takes ordinary test media, edits the container bytes by hand so that counts and sizes grow or
 * claim too much, and checks whether VQAVMediaProbe still returns an object or gives null. The
 * helpers build the bytes, the table pairs them with a file name and the expected answer, and the
 * loop writes and probes one song after the other.
 */
#include <gtest/gtest.h>

#include "audio/MediaProbe.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"
#include "tags/RawID3v2.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using RawID3v2::number;

namespace {

// Four bytes with the lowest first, as FLAC comments and RIFF chunks need them: 8 becomes 08 00 00
// 00.
QByteArray little(qsizetype value) {
    QByteArray bytes = number(value, 8);
    std::reverse(bytes.begin(), bytes.end());
    return bytes;
}

// The size counts its own four bytes and the four of the type, so five bytes of content give 13.
QByteArray atom(const QByteArray& type, const QByteArray& content) {
    return number(content.size() + 8, 8) + type + content;
}

// A comment in front of the other blocks but the first.
QByteArray flacWith(int count) {
    const QByteArray music = TempFolder::readFile(TestMedia::path(u"music.flac"_s));
    QByteArray comment = little(0) + little(count);
    for (int i = 0; i < count; ++i) comment += little(7) + "N" + QByteArray::number(100'000 + i);
    // The mark "fLaC" takes 4 bytes, the header of the first block 4 and its stream data 34.
    constexpr qsizetype firstBlockEnd = 42;
    return music.left(firstBlockEnd) + '\4' + number(comment.size(), 8).mid(1) + comment +
           music.mid(firstBlockEnd);
}

// Texts beside the list of items, where the program itself does not read them.
QByteArray mp4With(int count) {
    const QByteArray music = TempFolder::readFile(TestMedia::path(u"music.m4a"_s));
    const qsizetype moov = music.indexOf("moov") - 4, size = RawID3v2::readNumber(music, moov, 8);
    QByteArray texts;
    for (int i = 0; i < count; ++i) texts += atom("\251nam", QByteArray("\0\1\0\0x", 5));
    return music.left(moov) + atom("moov", music.mid(moov + 8, size - 8) + atom("udta", texts)) +
           music.mid(moov + size);
}

QByteArray mp4WithSamples(int count) {
    QByteArray music = mp4With(0);
    // The count stands behind the type, the version with its flags and the common sample size, 4
    // bytes each. It is overwritten in place, so no atom changes its size.
    return music.replace(music.indexOf("stsz") + 12, 4, number(count, 8));
}

QByteArray wavWith(const QByteArray& chunk) {
    const QByteArray music = TempFolder::readFile(TestMedia::path(u"music.wav"_s));
    return music + chunk;
}

} // namespace

// FFmpeg compares each value with all before, and takes the memory that a chunk claims.
TEST(HarmlessSongs, FFmpegSeesNoOthers) {
    const QByteArray list = "INFOINAM" + little(200'000'000);
    // The last two rows hold the same bytes, so only the name can decide between them.
    const struct {
        QString name;
        QByteArray bytes;
        bool isSeen;
    } songs[] = {
        {u"some comments.flac"_s, flacWith(100), true},
        {u"too many comments.flac"_s, flacWith(6'000), false},
        {u"some texts.m4a"_s, mp4With(100), true},
        {u"too many texts.m4a"_s, mp4With(6'000), false},
        {u"more samples than bytes.m4a"_s, mp4WithSamples(10'000'000), false},
        {u"a short list.wav"_s, wavWith("LIST" + little(8) + "INFOxxxx"), true},
        {u"a list that claims too much.wav"_s, wavWith("LIST" + little(250'000'000) + list), false},
        {u"sound that breaks off.wav"_s, wavWith({}).chopped(1000), true},
        {u"not refused under its own name.aac"_s, TempFolder::readFile(TestMedia::path(u"changing.aac"_s)),
         true},
        {u"refused as a song.m4a"_s, TempFolder::readFile(TestMedia::path(u"changing.aac"_s)), false},
    };
    const TempFolder folder;
    for (const auto& [name, bytes, isSeen] : songs)
        EXPECT_EQ(VQAVMediaProbe(folder.write(name, bytes).toStdString()) != nullptr, isSeen)
            << name.toStdString();
}

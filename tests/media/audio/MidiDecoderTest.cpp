/*
 * Builds small MIDI files byte by byte and checks what the decoder makes of them. Tracks are
 * wrapped into a file image, written to a temporary folder and opened from there, and then status,
 * length and sound are compared. The expected lengths include some time that the decoder adds
 * after the last event.
 */
#include "audio/MidiDecoder.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "audio/DecoderFactory.h"
#include "audio/Sounds.h"

using namespace lorimel;

namespace {

std::string bigEndian(uint32_t number, int bytes) {
    std::string text;
    while (bytes-- > 0) text += char(number >> (8 * bytes));
    return text;
}

std::string song(int format, uint16_t division, const std::vector<std::string>& tracks) {
    std::string bytes = "MThd" + bigEndian(6, 4) + bigEndian(uint32_t(format), 2) +
                        bigEndian(uint32_t(tracks.size()), 2) + bigEndian(division, 2);
    for (const std::string& track : tracks) bytes += "MTrk" + bigEndian(uint32_t(track.size()), 4) + track;
    return bytes;
}

// Takes the size from the literal, since MIDI data holds zero bytes at which a plain conversion
// from const char* would stop. The terminating zero is left off.
template <size_t Size>
std::string bytes(const char (&text)[Size]) {
    return {text, Size - 1};
}

// A concert pitch A from beat 1 to beat 2 and silence up to beat 16, 96 ticks to a beat.
const std::string flute = bytes("\0\xC0\x49\x60\x90\x45\x7F\x60\x45\0\x8A\x40\xFF\x2F\0");

// Counts the steps from negative to non-negative in the left channel of stereo samples, one for
// each period of a simple tone.
int countRises(const Samples& samples, size_t first, size_t last) {
    int count = 0;
    for (size_t frame = first + 1; frame < last; ++frame)
        count += samples[2 * frame - 2] < 0 && samples[2 * frame] >= 0;
    return count;
}

} // namespace

TEST(VQAudioDecoderMIDI, PlaysNotes) {
    const TempFolder folder;
    VQAudioDecoderMIDI decoder(writeFile(folder, "a.mid", song(0, 96, {flute})));
    EXPECT_EQ(decoder.status, MediaError_None);
    EXPECT_EQ(decoder.length(), 529'200); // eight beats more, at 120 a minute

    const Samples samples = readFrames(decoder, 66'150);
    const auto isSilent = [&](size_t first, size_t last) {
        return std::all_of(samples.begin() + long(2 * first), samples.begin() + long(2 * last),
                           [](int32_t sample) { return sample == 0; });
    };
    EXPECT_TRUE(isSilent(0, 22'050));
    EXPECT_FALSE(isSilent(22'050, 22'100));
    // The note lasts half a second, and 440 Hz give 220 periods in that time.
    EXPECT_NEAR(countRises(samples, 22'050, 44'100), 220, 2);
    EXPECT_TRUE(isSilent(60'000, 66'150));
}

TEST(VQAudioDecoderMIDI, KnowsHowLongFilesPlay) {
    const TempFolder folder;
    const std::string slowFromBeat8 = bytes("\x86\0\xFF\x51\3\x0F\x42\x40\0\xFF\x2F\0"); // 60 beats a minute
    const std::string textBetweenNotes = bytes("\0\x90\x45\x7F\0\xFF\1\1x\x60\x45\x7F\x60\xFF\x2F\0");
    // With 96 ticks to a beat, slowFromBeat8 gives 8 beats at 120 a minute (4 s), then 8 up to
    // beat 16 and 8 added ones at 60 (16 s). A division of 0xE704 means 25 * 4 = 100 ticks a
    // second whatever the tempo, so the 1,536 ticks of the flute last 15.36 s. The file cut to 29
    // bytes ends right after the note starts at 0.5 s.
    const struct {
        const char* what;
        std::string bytes;
        MediaError error;
        double seconds;
    } files[] = {
        {"tempo in a track of its own", song(1, 96, {slowFromBeat8, flute}), MediaError_None, 4 + 16},
        {"25 pictures with 4 ticks", song(1, 0xE704, {flute, slowFromBeat8}), MediaError_None, 15.36 + 4},
        {"a text between notes", song(0, 96, {textBetweenNotes}), MediaError_None, 1 + 4},
        {"separate songs", song(2, 96, {flute}), MediaError_Open, 0},
        {"no time at all", song(0, 0, {flute}), MediaError_Open, 0},
        {"breaks off", song(0, 96, {flute}).substr(0, 29), MediaError_None, 4.5},
        {"no track", song(0, 96, {}), MediaError_Open, 0},
        {"nothing", "", MediaError_Open, 0},
    };
    for (const auto& [what, bytes, error, seconds] : files) {
        VQAudioDecoderMIDI decoder(writeFile(folder, "a.mid", bytes));
        EXPECT_EQ(decoder.status, error) << what;
        EXPECT_NEAR(double(decoder.length()), seconds * 44'100, 1) << what;
        EXPECT_EQ(readFrames(decoder, 100).size(), 200u);
    }
    EXPECT_EQ(VQAudioDecoderMIDI("/nowhere.mid").status, MediaError_NotFound);
}

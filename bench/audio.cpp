/*
 * Compares the program's reading of audio properties and its MP3 decoder with FFmpeg, on sounds
 * that the ffmpeg command makes. A small struct for each kind names the file and makes it; Files
 * turns that one file into a thousand names, and the templates below run the same measurement for
 * whichever kind they are given. The sounds and names come into being when a benchmark first asks
 * for them, and the properties need new names before every round.
 */
#include <QProcess>
#include <QTemporaryDir>
#include <filesystem>
#include <string>
#include <vector>

#include "Ratio.h"
#include "audio/AudioProperties.h"
#include "audio/DecoderFactory.h"
#include "audio/MediaProbe.h"
#include "audio/ReadFrames.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

constexpr int fileCount = 1000;

// Half a minute of sound, made once for each kind.
template <typename... Options>
std::string makeSound(const char* name, Options... options) {
    // One folder for each list of option types: the two MP3 kinds share one, the kinds with a
    // single option another. Kinds that share a folder must have different names.
    static const QTemporaryDir folder;
    const QString path = folder.filePath(QString::fromUtf8(name));
    // The left channel is a tone of 440 Hz with a burst of noise every 0.4 seconds, the right one
    // a tone that climbs by 400 Hz a second, up to 12,000 Hz at the end. The comma within mod is
    // escaped, as a bare one would end the filter. The first option is the sample format, because
    // the pack follows -sample_fmt; ffmpeg picks the container by the ending of the path.
    QProcess::execute(u"ffmpeg"_s,
                      {u"-nostdin"_s, u"-loglevel"_s, u"error"_s, u"-f"_s, u"lavfi"_s, u"-i"_s,
                       u"aevalsrc=exprs=0.3*sin(2*PI*440*t)+0.2*(random(0)-0.5)*exp(-9*mod(t\\,0.4))"
                       u"|0.3*sin(2*PI*200*t*t):s=44100:d=30"_s,
                       u"-sample_fmt"_s, QString::fromUtf8(options)..., path});
    return path.toStdString();
}

struct MP3 {
    // Also ends the names of the links, which so keep the extension: the first is 1a.mp3.
    static constexpr char name[] = "a.mp3";
    static std::string make() { return makeSound(name, "fltp", "-b:a", "128k"); }
};
struct VariableMP3 {
    static constexpr char name[] = "vbr.mp3";
    // Asks for a quality instead of a bit rate, which lets the size of the frames vary.
    static std::string make() { return makeSound(name, "fltp", "-q:a", "2"); }
};
struct M4A {
    static constexpr char name[] = "a.m4a";
    static std::string make() { return makeSound(name, "fltp"); }
};
struct FLAC {
    static constexpr char name[] = "a.flac";
    static std::string make() { return makeSound(name, "s16"); }
};
struct WAV {
    static constexpr char name[] = "a.wav";
    static std::string make() { return makeSound(name, "s16"); }
};
struct AIFF {
    static constexpr char name[] = "a.aiff";
    static std::string make() { return makeSound(name, "s16"); }
};

// A thousand names for one file; the cache of the properties goes by names.
template <typename Sound>
class Files {
  public:
    static const std::vector<std::string>& names() { return all().m_names; }
    // Must run before each round that measures properties; names that were read before would be
    // answered from the cache.
    static void rename() { all().makeNames(); }

  private:
    Files() {
        makeNames();
        VQAVLibAvailable(); // opens the libraries, once for the whole program
    }
    // One set of files for each kind of sound, made at the first use.
    static Files& all() {
        static Files files;
        return files;
    }
    void makeNames() {
        for (const std::string& name : m_names) std::filesystem::remove(name);
        m_names.clear();
        for (int i = 0; i < fileCount; ++i) {
            // The count goes on from round to round: the first has 1 to 1000, the second 1001 to
            // 2000. No name ever comes back, though the old links are gone.
            m_names.push_back(m_folder.path().toStdString() + '/' + std::to_string(++m_count) + Sound::name);
            // A link costs no copy of the sound, but needs both folders on the same file system.
            std::filesystem::create_hard_link(m_sound, m_names.back());
        }
    }

    // The sound, the folder and the count are initialised before the constructor's body, where
    // makeNames uses them.
    const std::string m_sound = Sound::make();
    const QTemporaryDir m_folder;
    std::vector<std::string> m_names;
    int m_count = 0;
};

template <typename Sound>
void getProperties(benchmark::State& state) {
    for (auto _ : state) {
        // Removing and making a thousand links is not part of what is measured.
        state.PauseTiming();
        Files<Sound>::rename();
        state.ResumeTiming();
        VQAudioPropertiesInfo properties;
        for (const std::string& file : Files<Sound>::names()) VQAudioPropertiesGet(properties, file);
        // Looks at the last file only. It holds 30 seconds of sound, so anything below 29,000
        // means that the properties were not read.
        if (properties.duration < 29'000) state.SkipWithError("no properties");
    }
}

template <typename Sound>
void findStreamInfo(benchmark::State& state) {
    for (auto _ : state) {
        // Keeps its names from round to round, as it calls FFmpeg directly and passes by the cache
        // of the properties.
        for (const std::string& file : Files<Sound>::names()) {
            AVFormatContext* context = nullptr;
            VQAVFormatOpenInput(&context, file.c_str(), nullptr, nullptr);
            VQAVFormatFindStreamInfo(context, nullptr);
            VQAVFormatCloseInput(&context);
        }
    }
}

template <typename Sound>
struct Properties {
    // The name of the kind becomes part of the title, so that the six ratios can be told apart.
    Ratio ratio{std::string("properties of 1,000 files like ") + Sound::name, 2, getProperties<Sound>,
                "FFmpeg opens them", findStreamInfo<Sound>};
};
const Properties<MP3> mp3;
const Properties<VariableMP3> variableMP3;
const Properties<M4A> m4a;
const Properties<FLAC> flac;
const Properties<WAV> wav;
const Properties<AIFF> aiff;

template <typename Sound>
void decode(benchmark::State& state, VQAudioDecoderRef (*open)(std::string_view path)) {
    // Asked for before the loop, so that making the sound is not timed.
    const std::string& file = Files<Sound>::names().front();
    constexpr int32_t framesAtOnce = 8192;
    // Two channels, so two samples to a frame.
    std::vector<int32_t> samples(2 * framesAtOnce);
    for (auto _ : state) {
        // A new decoder for each round: opening the file counts too, on both sides.
        const VQAudioDecoderRef decoder = open(file);
        // The first read that brings less than it was asked for ends the loop. 30 seconds at
        // 44,100 Hz are 1,323,000 frames: 161 full reads and one of 4,088.
        while (VQAudioDecoderReadFrames(decoder, samples.data(), framesAtOnce) == framesAtOnce) {
        }
        // In frames: 29 seconds are 1,278,900. The second that may be missing leaves room for what
        // decoders cut off or add at the ends.
        if (decoder->position() < 29 * 44'100) state.SkipWithError("too short");
    }
}

template <typename Sound>
void decodeOwn(benchmark::State& state) {
    decode<Sound>(state, [](std::string_view path) { return VQAudioDecoderMP3Create(path, false); });
}
template <typename Sound>
void decodeWithFFmpeg(benchmark::State& state) {
    decode<Sound>(state, [](std::string_view path) { return VQAudioDecoderOpenFFmpeg(path); });
}

const Ratio decodeMP3("decode half a minute of MP3", 2, decodeOwn<MP3>, "FFmpeg's decoder",
                      decodeWithFFmpeg<MP3>);
const Ratio decodeVariable("decode half a minute of MP3, variable", 2, decodeOwn<VariableMP3>,
                           "FFmpeg's decoder", decodeWithFFmpeg<VariableMP3>);

} // namespace

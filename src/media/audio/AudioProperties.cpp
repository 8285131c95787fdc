/*
 * Finds what the audio columns show of a file and remembers it. A request takes the file's size
 * and time, looks in the cache, and on a miss analyzes the file: by extension alone if it is
 * empty, else with the program's MP3 decoder, FFmpeg or the remaining decoders. The table of sound
 * rows drives both the reading of properties from an opened sound and their storage, so its order
 * is also that of the stored tags. Definite results are saved, undetermined ones only remembered,
 * and those of unreadable files not kept.
 */
#include "audio/AudioProperties.h"

#include <optional>

#include "audio/AudioFormatTexts.h"
#include "audio/DecoderFactory.h"
#include "audio/MediaProbe.h"
#include "audio/SoundTable.h"
#include "files/FileHandle.h"
#include "files/FileStamp.h"
#include "files/ObjectCache.h"
#include "files/Path.h"
#include "filetypes/AudioFormat.h"
#include "platform/Library.h"
#include "text/ChunkFormat.h"
#include "text/Codecs.h"

namespace lorimel {

namespace {

// Derived once from the row table and handed to both writer and reader, so that the two go by the
// same table.
uint32_t kindOfEntries() {
    static const uint32_t kind = kindOfEntries(soundRows());
    return kind;
}

// These four overloads let the visitors below treat numbers and texts alike; the type of the row's
// member picks the one to call.
void write(VQChunkWriter& writer, uint16_t tag, int32_t value) {
    writer.writeInt32(tag, value);
}
void write(VQChunkWriter& writer, uint16_t tag, const std::string& value) {
    writer.writeText(tag, value);
}
bool read(VQChunkReader& reader, uint16_t tag, int32_t& value) {
    return reader.readInt32(tag, value);
}
bool read(VQChunkReader& reader, uint16_t tag, std::string& value) {
    return reader.readText(tag, value);
}

struct KnownProperties : VQAudioPropertiesInfo {
    // Tags count up from 1: the size takes 1, the time 2, and the rows follow from 3 in table
    // order. `deserialize` has to count in the same way.
    std::string serialize() const {
        VQChunkWriter writer(kindOfEntries());
        uint16_t tag = 0;
        // A double holds whole numbers up to 2^53 exactly, which is ample for sizes and for times
        // in seconds.
        writer.writeDouble(++tag, double(fileSize));
        writer.writeDouble(++tag, double(modificationTime));
        for (const SoundRow& row : soundRows())
            std::visit([&](const auto& value) { write(writer, ++tag, this->*value.member); }, row.value);
        return writer.finish();
    }

    static std::optional<KnownProperties> deserialize(std::string_view document) {
        VQChunkReader reader(document, kindOfEntries());
        KnownProperties known;
        uint16_t tag = 0;
        double size = 0, time = 0;
        bool isWhole = reader.readDouble(++tag, size) && reader.readDouble(++tag, time);
        const auto take = [&](const auto& value) {
            // After the first failed read nothing more is read, and the partly filled result is
            // dropped below: a document counts as a whole or not at all.
            isWhole = isWhole && read(reader, ++tag, known.*value.member);
        };
        for (const SoundRow& row : soundRows()) std::visit(take, row.value);
        if (!isWhole) return {};
        known.fileSize = uint64_t(size);
        known.modificationTime = int64_t(time);
        return known;
    }
};

ObjectCache<KnownProperties>& cache() {
    constexpr uint32_t maximumAge = 86'400'000; // 1,000 days
    constexpr size_t capacity = 16'384;
    // Allocated and never deleted, so it can still be used while other static objects are
    // destroyed at exit.
    static auto* const shared = new ObjectCache<KnownProperties>("AudioProperties1", maximumAge, capacity);
    return *shared;
}

const LibraryCache cacheOfLibrary([] { VQAudioPropertiesCacheClear(); });

void describe(VQAudioPropertiesInfo& properties, const OpenSound& sound) {
    const auto take = [&](const auto& value) {
        // A zero or an empty text counts as not found and leaves in place what an earlier step
        // wrote.
        if (auto found = value.read(sound); found != decltype(found)())
            properties.*value.member = std::move(found);
    };
    for (const SoundRow& row : soundRows()) std::visit(take, row.value);
}

// Writes nothing unless the decoder opened without error, so a failed attempt leaves the
// properties as they were for the next one.
MediaError describeByDecoder(VQAudioPropertiesInfo& properties, const std::string& path,
                             const VQAudioDecoderRef& decoder) {
    if (decoder->status == MediaError_None) describe(properties, {.path = path, .decoder = decoder});
    return decoder->status;
}

// Through FFmpeg, or else through any decoder that opens the file.
MediaError describeMedia(VQAudioPropertiesInfo& properties, const std::string& path) {
    const auto describeOtherwise = [&] {
        // Rules out the system as well as FFmpeg, which has had its turn by the time this is
        // called.
        constexpr int32_t flags = AudioDecoderFlag_NoFFmpeg | AudioDecoderFlag_NoSystem;
        return describeByDecoder(properties, path, VQAudioDecoderOpen(path, flags));
    };
    MediaError error;
    const VQAVFormatContextHolder format = VQAVMediaProbe(path, &error);
    if (!format) {
        // These two errors say nothing about the content of the file, so a missing audio stream is
        // reported in their place if the other decoders fail too.
        const bool tellsNothing = error == MediaError_Open || error == MediaError_NoFFmpeg;
        if (describeOtherwise() == MediaError_None) return MediaError_None;
        return tellsNothing ? MediaError_NoAudioStream : error;
    }
    const AVStream* stream = VQAVFormatBestAudioStream(format.get());
    const CodecContextHolder codec = stream ? createFFmpegDecoder(stream) : nullptr;
    if (codec) {
        describe(properties, {path, format.get(), stream, codec.get()});
        return MediaError_None;
    }
    // Set before the last attempt, so that the container is still named when its sound cannot be
    // decoded.
    properties.formatText = VQAVFormatDescription(format.get());
    // Among several audio streams another decoder might describe a different one than the stream
    // chosen here, so it is not asked then.
    const bool hasOthers = stream && VQAVFormatCountStreams(format.get(), AVMEDIA_TYPE_AUDIO) != 1;
    return !hasOthers && describeOtherwise() == MediaError_None ? MediaError_None : MediaError_NoAudioStream;
}

enum class Outcome { Unreadable, Unknown, Known };

Outcome analyze(VQAudioPropertiesInfo& properties, const std::string& path) {
    const std::string extension = VQFileExt::GetLowerExtension(path);
    // The caller must have filled in the size. An empty file is settled by its extension, without
    // being opened.
    if (properties.fileSize == 0) {
        VQAudioPropertiesFromExtension(properties, extension);
        return Outcome::Known;
    }
    FileHead head;
    const VQAudioFormat format = VQAudioFormatOfFile(path, extension, &head);
    if (head.error != FileReadError_None) {
        VQAudioPropertiesSetUnknown(properties, VQFileReadErrorName(head.error));
        return Outcome::Unreadable;
    }
    // The program's own decoder is faster than FFmpeg, and counts frames where that one guesses.
    const bool isMP3 =
        format == VQAudioFormat_MP3 &&
        describeByDecoder(properties, path, VQAudioDecoderMP3Create(path, true)) == MediaError_None;
    const MediaError error = isMP3 ? MediaError_None : describeMedia(properties, path);
    const std::string reason = VQMediaErrorName(error);
    const std::string unknown = reason.empty() ? "Unknown" : "Unknown (" + reason + ')';
    // Only gaps are filled: a format text found before the codec failed is kept.
    if (properties.formatText.empty()) properties.formatText = unknown;
    if (properties.codecText.empty()) properties.codecText = unknown;
    return error == MediaError_None ? Outcome::Known : Outcome::Unknown;
}

} // namespace

bool VQAudioPropertiesGet(VQAudioPropertiesInfo& properties, std::string_view path, bool* fromCache) {
    properties = {};
    if (fromCache) *fromCache = false;
    const FileStamp file = FileStamp::of(path);
    // From nanoseconds to seconds, the unit in which the time is stored and compared.
    const std::int64_t writtenAt = file.writtenAt / 1'000'000'000;
    if (!file.exists()) {
        VQAudioPropertiesSetUnknown(properties, VQMediaErrorName(MediaError_NotFound));
        return false;
    }
    // The size is cut to 32 bits here, so sizes that lie 2^32 apart share a key for the same path;
    // the comparison with the full size below tells them apart.
    const std::string key = VQMD5HexDigest(path) + '_' + std::to_string(int32_t(file.size));
    KnownProperties known;
    // A file rewritten at the same size still finds its old entry, but the differing time rejects
    // it and the file is analyzed again.
    if (cache().load(known, key) && known.fileSize == uint64_t(file.size) &&
        known.modificationTime == writtenAt) {
        properties = std::move(known);
        if (fromCache) *fromCache = true;
        return true;
    }

    properties.fileSize = uint64_t(file.size);
    properties.modificationTime = writtenAt;
    const Outcome outcome = analyze(properties, std::string(path));
    if (outcome == Outcome::Unreadable) return false;
    // What could not be read now may well be readable in the next run.
    if (outcome == Outcome::Known)
        cache().save({properties}, key);
    else
        cache().remember({properties}, key);
    return true;
}

SharedSqlite::Batch audioPropertiesBatch() {
    return cache().batch();
}

bool VQAudioPropertiesCacheClear() {
    cache().clear();
    return true;
}

std::string VQDurationFormat(int64_t milliseconds) {
    // Negating the unsigned value also works for the lowest int64_t, whose positive counterpart
    // does not fit the signed type.
    const uint64_t amount = milliseconds < 0 ? -uint64_t(milliseconds) : uint64_t(milliseconds);
    // Rounds to the nearest second, with an exact half going down: 3,723,600 gives 3723 + 1 =
    // 3724, while 500 gives 0.
    const uint64_t seconds = amount / 1000 + (amount % 1000 > 500);
    const auto twoDigits = [](uint64_t number) {
        // Right only for numbers below 100; the remainders by 60 see to that.
        return std::string{':', char('0' + number / 10), char('0' + number % 10)};
    };
    return (milliseconds < 0 ? "-" : "") + std::to_string(seconds / 3600) + twoDigits(seconds / 60 % 60) +
           twoDigits(seconds % 60);
}

} // namespace lorimel

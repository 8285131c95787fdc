#pragma once

#include <memory>
#include <string>
#include <vector>

#include "audio/AudioProperties.h"
#include "songs/Song.h"
#include "songs/SongTexts.h"
#include "tags/FileMark.h"
#include "tags/VQTagLibArtworkRecord.h"

namespace lorimel {

struct ReadErrorTexts;

// What was read. All copies of a song share it, and it never changes.
struct Song::File {
    std::string path;
    FileMark mark;
    SongTexts texts;
    std::shared_ptr<const VQTagLibArtworkRecord> artwork; // missing when the file could not be read
    ReadError error = ReadError::None;
    bool hasNoSound = false; // why its tags are called invalid
    bool isReadOnly = false, isMP4 = false;
    const std::vector<std::string>* formats = nullptr; // those that can be chosen for its tags

    quint64 size = 0;
    qint64 dateModified = 0, dateCreated = 0; // seconds since 1970
    std::optional<unsigned> owner;

    const ReadErrorTexts& errorTexts() const;
    void readFacts();
    void readTags(const VQTagFile& tags);
};

struct Song::Data : QSharedData {
    std::shared_ptr<const File> file;
    std::shared_ptr<const VQAudioPropertiesInfo> audio;

    SongTexts edits;                                      // never what equals the file
    std::shared_ptr<const VQTagLibArtworkRecord> artwork; // null when it is that of the file

    QString error;
    bool hasWriteError = false, hasRenameError = false, wasRepaired = false;

    const VQTagLibArtworkRecord* shownArtwork() const {
        return artwork ? artwork.get() : file->artwork.get();
    }
};

} // namespace lorimel

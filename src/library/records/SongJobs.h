#pragma once

#include <QList>
#include <QSet>
#include <QStringList>
#include <functional>
#include <string>
#include <vector>

#include "files/ChangedDisks.h"
#include "jobs/ProcessInterface.h"
#include "songs/Song.h"

namespace lorimel {

// What a preparation of opened or reloaded songs has changed.
struct VQTagLibPreprocessStats {
    quint64 tagsUpdated = 0;   // values other than artwork
    quint64 artworkLoaded = 0; // songs
    quint64 notEditable = 0;
    quint64 nothingRequested = 0;
    bool accessRefused = false; // something could not be read
};

// Asks for each folder that keeps the program from reading them, up to the first refusal.
bool canReadAll(VQProcessInterface& job, const std::vector<std::string>& paths, const QString& text = {});

// The long work on the songs of a table. It gets copies and gives back what became of them.

struct ReadOptions {
    bool withSound = false;
    bool unlock = false;     // files that are locked
    bool keepsOrder = false; // of opened items, as in a playlist; others are sorted by their names

    // What is done with songs that were just read, as the user has chosen in the settings.
    enum Preparation { FillFromPath = 1, RemoveExtraSpaces = 4 };
    int preparation = 0;
};

struct OpenedSongs {
    QList<Song> songs = {};
    int ignored = 0; // those that were there already
    int unsupported = 0;
    QStringList missing = {}; // names that were opened or stand in a playlist, of files that were not found
    int notOpened = 0;        // found, but the job was stopped
    int beyondMost = 0;
    QSet<QString> supportedExtensions = {}, unsupportedExtensions = {};
    VQTagLibPreprocessStats stats = {};
    Fields filled = {}; // by the preparation
};
// The songs among opened items: those in folders and playlists, and behind shortcuts and CUE sheets. With
// those that are there already they are no more than `most`.
OpenedSongs openSongs(VQProcessInterface& job, const std::vector<std::string>& items,
                      const QList<Song>& present = {}, int most = 0, const ReadOptions& options = {});

struct ReadSongs {
    QList<Song> songs; // all, in their order; those behind `count` as they were
    int count = 0;
    VQTagLibPreprocessStats stats;
    Fields filled;
};
ReadSongs reloadSongs(VQProcessInterface& job, QList<Song> songs, const ReadOptions& options = {});
// Reads the sound of those whose sound was not read yet.
ReadSongs readSounds(VQProcessInterface& job, QList<Song> songs);

struct SavedSongs {
    QList<Song> songs = {}; // all, in their order
    int saved = 0, failed = 0, renameFailed = 0;
    int numbered = 0;          // "Song 2", since another file is called "Song"
    int repaired = 0;          // damaged ones, whose old files stand beside them
    int notSaved = 0;          // since the job was stopped
    int hidden = 0;            // edited ones that a filter has kept from it
    QStringList failures = {}; // "Song.mp3: No space left on device"
    ChangedDisks disks = {};
};
struct SaveTexts {
    QString saving = QStringLiteral("Saving"); // "3 files"
    QString renaming = QStringLiteral("Renaming files");
};
// `save` writes one song, for several at once. Then the files get their new names, exchanged ones too; when
// their folder does not allow it, the user is asked.
SavedSongs saveSongs(
    VQProcessInterface& job, QList<Song> songs,
    const std::function<bool(Song&)>& save = [](Song& song) { return !song.isEdited() || song.save(); },
    const SaveTexts& texts = {});
// Waits for their disks. Songs that a disk has not taken are as before the save again, and have failed.
void bringToDisk(SavedSongs& saved, const QList<Song>& before);

// The text without blanks around it and without several in a row; longer texts keep their lines.
QString withoutExtraSpaces(const QString& text, Field field);

// The deepest folder that holds the files of all of them; empty without songs.
std::string commonFolderOf(const QList<Song>& songs);

} // namespace lorimel

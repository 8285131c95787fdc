#pragma once

#include <gtest/gtest.h>

#include <QVariantMap>
#include <memory>
#include <string>

#include "jobs/ProcessInterface.h"
#include "music/ExportFiles.h"
#include "music/MusicLibrary.h"
#include "songs/Song.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"

using namespace Qt::StringLiterals;

namespace lorimel {

// An empty music library in the place of the user's, for as long as the object exists.
class TestLibrary {
  public:
    TestLibrary() { reopen(); }
    ~TestLibrary() { MusicLibrary::replaceShared(nullptr); }

    // As the next start of the program would.
    void reopen() {
        MusicLibrary::replaceShared(std::make_unique<MusicLibrary>(path(u"Music"_s), database()));
    }
    MusicLibrary* operator->() const { return &MusicLibrary::shared(); }

    std::string path(const QString& name) const { return folder.path(name).toStdString(); }
    std::string database() const { return path(u"data/music.sqlite"_s); }

    // Makes a song with these tags and answers its path.
    std::string song(const QString& name, const QVariantMap& tags = {}) const {
        QFile::remove(folder.path(name));
        const std::string song = TestMedia::copyTo(folder.path(name)).toStdString();
        Song edited = Song::read(song);
        for (auto tag = tags.begin(); tag != tags.end(); ++tag) {
            const Field field = *Field::named(tag.key());
            if (tag.value().typeId() == QMetaType::QImage)
                edited.setPicture(tag.value().value<QImage>());
            else
                edited.set(field, tag.value().toString());
        }
        if (!tags.isEmpty() && !edited.save()) qFatal("Cannot save a test song");
        return song;
    }

    MusicPlaylist playlist(const QString& name) const {
        for (const MusicPlaylist& playlist : MusicLibrary::shared().playlists())
            if (playlist.name == name) return playlist;
        return {};
    }

    // What the library knows of the song in this file, which may be missing, and its texts.
    QVariantMap known(const std::string& file) const {
        return MusicLibrary::shared().properties(MusicLibrary::shared().trackOf(file));
    }
    void know(const std::string& file, const QVariantMap& properties = {}) const {
        const Song song = QFile::exists(QString::fromStdString(file)) ? Song::read(file) : Song();
        EXPECT_TRUE(MusicLibrary::shared().takeOver(file, song, properties));
    }

    const TempFolder folder;
};

inline QList<Song> read(const std::vector<std::string>& files) {
    QList<Song> songs;
    for (const std::string& file : files) songs.append(Song::read(file));
    return songs;
}

inline MusicExport send(const std::vector<std::string>& files, const QString& playlist = u"Road Trip"_s) {
    VQProcessInterfaceStd nobody;
    return VQScriptingBridgeiTunesExportFilesToPlaylist(nobody, playlist, read(files));
}

} // namespace lorimel

#pragma once

#include <QVariantMap>
#include <memory>
#include <string>

#include "music/MusicLibrary.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"
#include "tags/Song.h"

using namespace Qt::StringLiterals;

// An empty music library in the place of the user's, for as long as the object exists.
class TestLibrary {
  public:
    TestLibrary() { reopen(); }
    ~TestLibrary() { lorimel::MusicLibrary::replaceShared(nullptr); }

    // As the next start of the program would.
    void reopen() {
        lorimel::MusicLibrary::replaceShared(
            std::make_unique<lorimel::MusicLibrary>(path(u"Music"_s), database()));
    }
    lorimel::MusicLibrary* operator->() const { return &lorimel::MusicLibrary::shared(); }

    std::string path(const QString& name) const { return folder.path(name).toStdString(); }
    std::string database() const { return path(u"data/music.sqlite"_s); }

    // Makes a song with these tags and answers its path.
    std::string song(const QString& name, const QVariantMap& tags = {}) const {
        QFile::remove(folder.path(name));
        const std::string song = TestMedia::copyTo(folder.path(name)).toStdString();
        lorimel::Song edited = lorimel::Song::read(song);
        for (auto tag = tags.begin(); tag != tags.end(); ++tag) {
            const lorimel::Field field = *lorimel::Field::named(tag.key());
            if (tag.value().typeId() == QMetaType::QImage)
                edited.setPicture(tag.value().value<QImage>());
            else
                edited.set(field, tag.value().toString());
        }
        if (!tags.isEmpty() && !edited.save()) qFatal("Cannot save a test song");
        return song;
    }

    lorimel::MusicPlaylist playlist(const QString& name) const {
        for (const lorimel::MusicPlaylist& playlist : lorimel::MusicLibrary::shared().playlists())
            if (playlist.name == name) return playlist;
        return {};
    }

    const TempFolder folder;
};

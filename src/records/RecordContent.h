#pragma once

#include <QImage>
#include <QString>
#include <QVariant>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "audio/AudioProperties.h"
#include "records/RecordKeys.h"
#include "records/VQTagLibRecord.h"
#include "tags/VQTagLibArtworkRecord.h"

// Texts by the row of their key. Most records fill a few of the many keys; the others cost nothing.
class VQTagLibRecordTexts {
  public:
    const QString* find(int key) const;
    void set(int key, const QString& text);
    void remove(int key);
    void squeeze() { m_entries.shrink_to_fit(); }
    bool isEmpty() const { return m_entries.empty(); }

    struct Entry {
        int key;
        QString text;
    };
    const std::vector<Entry>& entries() const { return m_entries; } // by key

  private:
    std::vector<Entry>::const_iterator position(int key) const;
    std::vector<Entry> m_entries;
};

// All that a record knows of its file. A plain value: the record guards it.
struct VQTagLibRecordContent {
    std::string path;
    VQTagLibRecordTexts texts;
    VQTagLibRecordTexts loadedTexts; // what those that were changed had been when they were loaded
    std::optional<VQTagLibArtworkRecord> artwork; // missing when the file could not be loaded
    QImage fileImage;                             // the picture of the file while it is in use

    VQTagLibRecord::LoadError loadError = VQTagLibRecord::NoError;
    bool isReadOnly = false, isMP4 = false, hasWriteError = false, hasRenameError = false;
    const std::vector<std::string>* tagFormatList = nullptr;

    quint64 size = 0;
    qint64 dateModified = 0, dateCreated = 0; // seconds since 1970
    std::optional<unsigned> owner;
    std::shared_ptr<const VQAudioPropertiesInfo> audio;

    // The 87 keys.
    QString text(int key) const;
    void setText(int key, const QString& text); // stores it as it is
    void visitTexts(const std::function<void(int key, const QString& text)>& visit) const;

    // The form in which the text is stored, or nothing and the reason why it is refused.
    std::optional<QString> normalize(int key, const QString& text, QString* error = nullptr) const;
    void edit(int key, const QString& text); // normalises it and drops what is refused

    // Every change of the artwork goes through here: it changes the texts that describe it too.
    void setImage(const QImage& image);
    void revertImage();

    bool isModified(int key) const { return !isReadOnly && loadedTexts.find(key); }
    bool isModified() const;
    void revert(int key);
    void revertAll();

    // The facts of the file and of its sound, and what the table sorts by. Invalid for any other key.
    QVariant fact(const QString& key) const;

  private:
    QString convertTagFormat(const QString& text) const;
    void noteChange(int key, const QString& before);
    template <typename Change>
    void changeArtwork(Change change);
};

// The row of the key, or -1.
int VQTagLibRecordKeyFind(const QString& name);

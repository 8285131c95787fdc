#pragma once

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

namespace lorimel {

// A folder that exists as long as the object does.
class TempFolder {
  public:
    TempFolder() = default;
    explicit TempFolder(const QString& place) : m_folder(place + QStringLiteral("/XXXXXX")) {}

    QString path() const { return m_folder.path(); }
    QString path(const QString& name) const { return m_folder.filePath(name); }

    // Makes the file, with the folders it lies in, and answers its path.
    QString write(const QString& name, const QByteArray& content = {}) const {
        const QString filePath = path(name);
        QDir().mkpath(QFileInfo(filePath).path());
        QFile file(filePath);
        if (!file.open(QFile::WriteOnly) || file.write(content) != content.size())
            qFatal("Cannot write a test file");
        return filePath;
    }
    QByteArray read(const QString& name) const { return readFile(path(name)); }
    QString makeFolder(const QString& name) const {
        QDir().mkpath(path(name));
        return path(name);
    }

    static QByteArray readFile(const QString& filePath) {
        QFile file(filePath);
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }

  private:
    QTemporaryDir m_folder;
};

} // namespace lorimel

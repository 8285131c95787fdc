/*
 * Gives the record tests real files to read: test media is copied to the wanted path, tags are
 * written into the copy, and only then is a record made from it. Pictures for artwork tests are
 * drawn in memory.
 */
#pragma once

#include <QImage>
#include <initializer_list>
#include <string>
#include <utility>

#include "agreed/Records.h"
#include "records/VQTagLibRecord.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"
#include "tags/TagFormats.h"
#include "tags/VQTagFile.h"

namespace lorimel {

// A short song with these tags, and its record.
class TaggedFile {
  public:
    using Tags = std::initializer_list<std::pair<VQTagKey, std::string>>;

    static std::string make(const QString& path, Tags tags = {}, unsigned formatFlags = TagFormat_ID3v24) {
        const std::string target = TestMedia::copyTo(path).toStdString();
        const auto file = VQTagFile::createWithPath(target, VQTagFile::ForWriting);
        for (const auto& [key, value] : tags) file->setTagValue(value, key);
        // Without tags the copy is not saved again and stays as it was copied; a failed save ends
        // the whole test program through qFatal.
        if (tags.size() > 0 && !file->save(formatFlags)) qFatal("Cannot write the tags of a test file");
        return target;
    }
    static VQTagLibRecordPtr record(const TempFolder& folder, Tags tags = {}, const char* name = "Song.mp3") {
        return makeRecord(make(folder.path(QString::fromUtf8(name)), tags));
    }

    static QImage picture(Qt::GlobalColor color, int width = 8, int height = 4) {
        QImage image(width, height, QImage::Format_RGB32);
        image.fill(color);
        return image;
    }
};

} // namespace lorimel

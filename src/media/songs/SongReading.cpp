/*
 * Reads a file into a new File record, puts that into a Song, and tells from it whether the song
 * or one of its fields may be edited. readAgain takes the facts of the file system first and the
 * tags second, looks for a cause when there are no tags, and ends in show(), which replaces the
 * data of the song. From then on the record is shared as const, so whatever fills it has to come
 * before. Sound is read apart from the tags, and a new reading of the tags keeps the sound known
 * so far.
 */
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "audio/MediaFile.h"
#include "files/FileAccess.h"
#include "files/FileHandle.h"
#include "files/FileInfo.h"
#include "files/Path.h"
#include "files/SystemPath.h"
#include "jobs/Disk.h"
#include "jobs/ProcessInterface.h"
#include "songs/FieldTexts.h"
#include "songs/SongData.h"
#include "tags/TagText.h"
#include "tags/VQTagFile.h"
#include "tags/VQTagLibPropertyFile.h"

using namespace Qt::StringLiterals;

namespace lorimel {

// inCell stands in the comment and tag format of a song that could not be read; message is the
// reason that isEditable gives.
struct ReadErrorTexts {
    QLatin1StringView inCell, message;
};

namespace {

// Indexed by the value of ReadError, so the rows have to keep the order of that enum, with the
// empty one for None.
constexpr ReadErrorTexts readErrorTexts[] = {
    {},
    {"Invalid tags"_L1, "The media file contains invalid tags."_L1},
    {"File does not exist"_L1, "The media file does not exist"_L1},
    {"No permission"_L1, "The media file has no permission for opening and reading."_L1},
    {"Could not open file"_L1, "Could not open media file."_L1},
};
// Both are finer cases of InvalidTags without an enum value of their own; errorTexts() picks them.
constexpr ReadErrorTexts emptyFile = {"Empty file"_L1, "The media file is empty."_L1},
                         withoutSound = {"No sound"_L1, "The media file holds no sound."_L1};

// What a cell shows of the value in the file.
QString cellText(const VQTagFile& file, const FieldRow& row) {
    const auto text = [&] { return QString::fromStdString(file.getTagValue(row.tagKey)); };
    const auto number = [&] { return QString::fromStdString(file.getTagValueIntStr(row.tagKey)); };
    // Pair and PairTotal parse the same kind of tag and keep one half each: of 3 out of 12, the
    // first shows the 3 and the second the 12.
    switch (row.form) {
        case FieldRow::Number:
            return number();
        case FieldRow::Flag:
            return boolStringValueToCellText(number());
        case FieldRow::Advisory:
            return tunesAdvisoryToCellText(number());
        case FieldRow::Pair:
            return QString::fromStdString(VQIntFormat(VQIntPairParse(file.getTagValue(row.tagKey)).number));
        case FieldRow::PairTotal:
            return QString::fromStdString(VQIntFormat(VQIntPairParse(file.getTagValue(row.tagKey)).total));
        default:
            return text();
    }
}

// A closed folder is looked for first, because a file behind it cannot be seen and would otherwise
// be called missing. InvalidTags is what remains when the file is there, readable and can be
// opened.
Song::ReadError causeOfFailure(const std::string& path) {
    const bool isClosed = !VQFileSystem::FolderInTheWay(path).empty();
    if (!isClosed && !VQFileSystem::PathExists(path)) return Song::ReadError::FileMissing;
    if (isClosed || !VQFileSystem::TestPathReadable(path)) return Song::ReadError::NoPermission;
    return VQFileHandle(path).isopen() ? Song::ReadError::InvalidTags : Song::ReadError::CouldNotOpen;
}

QString reasonForReadOnly(const std::string& path) {
    const QString message = u"Could not open media file for writing.\n"_s;
    if (VQFileInfo::IsLocked(path)) return message + "The file is locked."_L1;
    // access() fails for a missing file too, so without the check for existence that file would be
    // called read-only.
    if (VQFileSystem::PathExists(path) && access(SystemPath(path), W_OK) != 0)
        return message + "The file is read-only."_L1;
    return message + "The file has no permission for writing."_L1;
}

bool refuse(const QString& reason, QString* why) {
    if (why) *why = reason;
    return false;
}

} // namespace

const ReadErrorTexts& Song::File::errorTexts() const {
    if (error != ReadError::InvalidTags) return readErrorTexts[int(error)];
    return size == 0 ? emptyFile : hasNoSound ? withoutSound : readErrorTexts[int(error)];
}

void Song::File::readFacts() {
    struct statx facts;
    // Follows links, so the facts are those of the target. On failure the defaults stay, such as
    // size 0 and no owner, and readAgain finds the cause later.
    if (statx(AT_FDCWD, SystemPath(path), 0, STATX_BASIC_STATS | STATX_BTIME, &facts) != 0) return;
    size = facts.stx_size;
    owner = facts.stx_uid;
    dateModified = facts.stx_mtime.tv_sec;
    // Not every file system records a time of creation. The mask tells whether the field was
    // filled; if not, the date is 0.
    dateCreated = facts.stx_mask & STATX_BTIME ? facts.stx_btime.tv_sec : 0;
}

void Song::File::readTags(const VQTagFile& tags) {
    for (int index = 0; index < Field::textCount; ++index) {
        const Field field = Field::at(index);
        if (!field.row().tagKey) continue;
        if (const QString text = cellText(tags, field.row()); !text.isEmpty()) texts.set(field, text);
    }
    const QString format = QString::fromStdString(tags.tagFormat());
    texts.set("tagFormat", format);
    // Keeps only an address, so the list has to outlive the tags object, which readAgain destroys
    // soon after.
    formats = &tags.tagFormatList();
    isReadOnly = tags.isReadOnly();
    isMP4 = format.contains("MP4"_L1, Qt::CaseInsensitive);
    artwork = std::make_shared<VQTagLibArtworkRecord>(tags);
    mark = tags.mark();
}

Song Song::read(const std::string& path, unsigned flags) {
    Song song;
    song.readAgain(path, flags);
    return song;
}

void Song::readAgain(const std::string& path, unsigned flags) {
    const Disk::Reader reader(path);
    const auto file = std::make_shared<File>();
    file->path = path;
    file->readFacts();
    try {
        if (const std::unique_ptr<VQTagFile> tags = VQTagFile::createWithPath(path))
            file->readTags(*tags);
        else
            file->error = causeOfFailure(path);
        file->hasNoSound =
            file->error == ReadError::InvalidTags && tagFileErrorOf(path) == TagFileError::NoSound;
    } catch (const std::exception&) {
        // readTags may have been broken off halfway, so the record can already hold some texts and
        // an artwork. The branch below clears them.
        file->error = ReadError::InvalidTags;
    }
    if (file->error != ReadError::None) {
        file->texts = {};
        // Takes over what the song showed before this reading. Forms from ImageFormat on are left
        // out, as the artwork is dropped too; the comparison relies on the order of the forms in
        // FieldRow.
        visitTexts([&](Field field, const QString& text) {
            if (field.row().form < FieldRow::ImageFormat) file->texts.set(field, text);
        });
        // Has to follow the copying above, since it replaces the old comment and tag format with
        // the error, such as "No permission".
        for (const Field field : Fields{"comment", "tagFormat"})
            file->texts.set(field, file->errorTexts().inCell);
        file->artwork.reset();
        file->mark.path = FilePlace::resolve(path);
        file->isReadOnly = true;
        // as_const keeps d from detaching: a plain access would copy the shared data just to read
        // one flag.
        file->isMP4 = std::as_const(d)->file->isMP4;
    }
    show(file);
    if (flags & WithSound) readSound();
}

// Without the edits.
void Song::show(const std::shared_ptr<File>& file) {
    // The name comes from the path and no tag, so it is right after a failed reading too, where it
    // replaces the one taken over from before.
    file->texts.set("filename", QString::fromStdString(VQPath::GetFileNameFromPath(file->path)));
    file->texts.squeeze();

    // Holds the old data while d gets new ones. Only what is copied below survives; edits, an
    // edited picture and the error text do not.
    const Song before = *this;
    d = new Data;
    d->file = file;
    d->audio = before.d->audio;
    d->hasRenameError = before.d->hasRenameError;
    // A successful reading clears the write error, and the song can be edited again. After a
    // failed one it stays.
    d->hasWriteError = file->error != ReadError::None && before.d->hasWriteError;
}

void Song::readSound() {
    const Disk::Reader reader(path());
    // Fills a new object and then exchanges the pointer, so copies of this song keep the sound
    // they have.
    const auto audio = std::make_shared<VQAudioPropertiesInfo>();
    VQAudioPropertiesGet(*audio, path());
    d->audio = audio;
}

void Song::readSound(VQProcessInterface& job) {
    const FFmpegInterruption interruption(job);
    // The reading goes into a copy, which is thrown away when a stop was requested meanwhile.
    Song heard = *this;
    heard.readSound();
    if (!job.isStopRequested()) *this = std::move(heard);
}

bool Song::isEditable(QString* why) const {
    if (why) why->clear();
    // Comes before the read-only check, because a failed reading sets isReadOnly as well and its
    // own message says more.
    if (d->file->error != ReadError::None) return refuse(d->file->errorTexts().message, why);
    // Finding the reason asks the file system again, so it is done only for a caller who wants to
    // know.
    if (d->file->isReadOnly) return refuse(why ? reasonForReadOnly(path()) : QString(), why);
    if (!d->hasWriteError) return true;
    const QString reason = d->error.isEmpty() ? QString() : u'\n' + d->error;
    return refuse("Could not write to the media file."_L1 + reason, why);
}

bool Song::isEditable(Field field, QString* why) const {
    if (!isEditable(why)) return false;
    const FieldRow::Form form = field.row().form;
    const bool describesArtwork =
        form == FieldRow::ImageFormat || form == FieldRow::ImageTitle || form == FieldRow::ImageType;
    // Comes before the check for a picture: in an MP4 file, setting one would not make the title
    // or type editable. The image format goes on to that check.
    if (describesArtwork && d->file->isMP4 && form != FieldRow::ImageFormat)
        return refuse(u"{{TITLE}} is not supported by MP4 format."_s, why);
    if (describesArtwork && !hasPicture()) return refuse(u"Please set the Artwork to edit {{TITLE}}."_s, why);
    // There is something to choose only with two formats or more; the pointer is null when no list
    // was read.
    if (form == FieldRow::TagFormat && !(d->file->formats && d->file->formats->size() > 1))
        return refuse(u"Tag Format is read-only for this type of file"_s, why);
    return true;
}

} // namespace lorimel

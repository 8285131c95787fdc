/*
 * Fills a record from its file. load() gathers file facts, tags and audio properties in a fresh
 * content without holding the content lock, then puts it in place under a single Edit, so other
 * threads see either the old state or the new one. After a failure the earlier texts stay, and two
 * cells show the cause. load() and reload() leave fileMutex to their callers: loadWithPath(),
 * save() and stripTags() hold it around them.
 */
#include <fcntl.h>
#include <sys/stat.h>

#include "core/FileAccess.h"
#include "core/FileHandle.h"
#include "core/Path.h"
#include "core/SystemPath.h"
#include "records/RecordValues.h"
#include "records/VQTagLibRecord_Private.h"
#include "tags/TagText.h"
#include "tags/VQTagFile.h"

using namespace Qt::StringLiterals;

using Content = VQTagLibRecordContent;
using Key = VQTagLibRecordKey;

namespace {

constexpr int commentKey = VQTagLibRecordKeyOf("comment"), fileNameKey = VQTagLibRecordKeyOf("filename"),
              tagFormatKey = VQTagLibRecordKeyOf("tagFormat");

// Indexed by LoadError, so the order has to follow that enum. The first entry belongs to no error,
// and load() does not look it up.
constexpr QLatin1StringView loadErrorTexts[] = {""_L1, "Invalid tags"_L1, "File does not exist"_L1,
                                                "No permission"_L1, "Could not open file"_L1};

void readFileFacts(Content& content) {
    struct statx file;
    // A failure here is no load error; the facts just keep their initial values.
    if (statx(AT_FDCWD, VQSystemPath(content.path), 0, STATX_BASIC_STATS | STATX_BTIME, &file) != 0) return;
    content.size = file.stx_size;
    content.owner = file.stx_uid;
    content.dateModified = file.stx_mtime.tv_sec;
    // Not every file system records a creation time; the mask tells whether this one did.
    content.dateCreated = file.stx_mask & STATX_BTIME ? file.stx_btime.tv_sec : 0;
}

// What a cell shows of the value in the file.
QString cellText(const VQTagFile& file, const Key& row) {
    const auto text = [&] { return QString::fromStdString(file.getTagValue(row.tagKey)); };
    const auto number = [&] { return QString::fromStdString(file.getTagValueIntStr(row.tagKey)); };
    switch (row.form) {
        case Key::Number:
            return number();
        case Key::Flag:
            return boolStringValueToCellText(number());
        case Key::Advisory:
            return tunesAdvisoryToCellText(number());
        case Key::Pair:
            // Number and total lie in one tag: from a pair of 3 and 12 this cell shows 3 and the
            // PairTotal cell 12.
            return QString::fromStdString(VQIntFormat(VQIntPairParse(file.getTagValue(row.tagKey)).number));
        case Key::PairTotal:
            return QString::fromStdString(VQIntFormat(VQIntPairParse(file.getTagValue(row.tagKey)).total));
        default:
            return text();
    }
}

void readTags(Content& content, const VQTagFile& file) {
    for (int key = 0; key < VQTagLibRecordKeyCount; ++key) {
        const Key& row = VQTagLibRecordKeys[key];
        if (!row.tagKey) continue;
        if (const QString text = cellText(file, row); !text.isEmpty()) content.texts.set(key, text);
    }
    const QString tagFormat = QString::fromStdString(file.tagFormat());
    content.texts.set(tagFormatKey, tagFormat);
    // Only the address is kept, and load() drops the file soon after, so the list has to outlive
    // the VQTagFile.
    content.tagFormatList = &file.tagFormatList();
    content.isReadOnly = file.isReadOnly();
    content.isMP4 = tagFormat.contains("MP4"_L1, Qt::CaseInsensitive);
    content.artwork.emplace(file);
}

VQTagLibRecord::LoadError causeOfFailure(const std::string& path) {
    // The order matters: a missing file is not readable either. A file that can be opened after
    // all must have failed because of its tags.
    if (!VQFileSystem::PathExists(path)) return VQTagLibRecord::FileMissing;
    if (!VQFileSystem::TestPathReadable(path)) return VQTagLibRecord::NoPermission;
    return VQFileHandle(path).isopen() ? VQTagLibRecord::InvalidTags : VQTagLibRecord::CouldNotOpen;
}

// The result is never null, so after a call hasAudioProperties() tells that reading was tried, not
// that it succeeded.
std::shared_ptr<const VQAudioPropertiesInfo> readAudioProperties(const std::string& path) {
    auto audio = std::make_shared<VQAudioPropertiesInfo>();
    VQAudioPropertiesGet(*audio, path);
    return audio;
}

} // namespace

void VQTagLibRecord::loadWithPath(const std::string& path, unsigned flags) {
    const std::lock_guard lock(d->fileMutex);
    load(path, flags);
}

// Everything is read before the record changes, in one step.
void VQTagLibRecord::load(const std::string& path, unsigned flags) {
    Content content;
    content.path = path;
    readFileFacts(content);
    if (flags & LoadAudioProperties) content.audio = readAudioProperties(path);
    try {
        if (const std::unique_ptr<VQTagFile> file = VQTagFile::createWithPath(path))
            readTags(content, *file);
        else
            content.loadError = causeOfFailure(path);
    } catch (const std::exception&) {
        // Texts read before the exception do not stay; the block below replaces them.
        content.loadError = InvalidTags;
    }

    {
        // The braces end the Edit, and with it the lock, before ownerLocked() takes the same
        // mutex, which is not recursive.
        Edit edit(*this);
        if (content.loadError) {
            // Taking over the old texts comes first, or it would wipe out the error texts and the
            // file name set after it.
            content.texts = std::move(edit->texts);
            content.texts.set(commentKey, loadErrorTexts[content.loadError]);
            content.texts.set(tagFormatKey, loadErrorTexts[content.loadError]);
            content.isReadOnly = true;
            content.isMP4 = edit->isMP4;
            content.hasWriteError = edit->hasWriteError;
        }
        content.texts.set(fileNameKey, QString::fromStdString(VQPath::GetFileNameFromPath(path)));
        content.texts.squeeze();
        // Loading does not settle a failed rename; save() clears the flag itself before it starts.
        content.hasRenameError = edit->hasRenameError;
        // Properties that were not asked for this time are carried over.
        if (!content.audio) content.audio = edit->audio;
        *edit = std::move(content);
    }
    if (const auto owner = d->ownerLocked()) owner->imageChanged(*this);
}

void VQTagLibRecord::reload(const std::string& path) {
    load(path, hasAudioProperties() ? unsigned(LoadAudioProperties) : 0);
}

void VQTagLibRecord::loadAudioProperties() {
    // Read before the Edit exists, so the content is locked just for the assignment.
    const auto audio = readAudioProperties(path());
    Edit(*this)->audio = audio;
}

std::string VQTagLibRecord::path() const {
    return d->read([](const Content& content) { return content.path; });
}

VQTagLibRecord::LoadError VQTagLibRecord::loadError() const {
    return d->read([](const Content& content) { return content.loadError; });
}

bool VQTagLibRecord::hasAudioProperties() const {
    return d->read([](const Content& content) { return content.audio != nullptr; });
}

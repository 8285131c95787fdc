/*
 * Decides whether a record or one of its columns can be edited, and checks values that were
 * entered. The check of a column begins with that of the record and then adds rules for artwork,
 * MP4 and tag format. validateValue() judges only the value and does not ask whether editing is
 * allowed. Reasons go to an optional message, in which {{TITLE}} is left standing.
 */
#include <unistd.h>

#include "core/FileInfo.h"
#include "core/SystemPath.h"
#include "records/VQTagLibRecord_Private.h"

using namespace Qt::StringLiterals;

using Content = VQTagLibRecordContent;
using Key = VQTagLibRecordKey;

namespace {

const QString imageKey = u"image"_s;

// Indexed by LoadError, in the same order as loadErrorTexts.
constexpr QLatin1StringView loadErrorMessages[] = {
    ""_L1, "The media file contains invalid tags."_L1, "The media file does not exist"_L1,
    "The media file has no permission for opening and reading."_L1, "Could not open media file."_L1};

QString reasonForReadOnly(const std::string& path) {
    const QString message = u"Could not open media file for writing.\n"_s;
    if (VQFileInfo::IsLocked(path)) return message + "The file is locked."_L1;
    // access() fails for a missing file too, so existence is tested first; such a file gets the
    // last message.
    if (VQFileSystem::PathExists(path) && access(VQSystemPath(path), W_OK) != 0)
        return message + "The file is read-only."_L1;
    return message + "The file has no permission for writing."_L1;
}

bool refuse(const QString& reason, QString* message) {
    if (message) *message = reason;
    return false;
}

bool isArtworkText(const Key& row) {
    return row.form == Key::ImageFormat || row.form == Key::ImageTitle || row.form == Key::ImageType;
}

} // namespace

bool VQTagLibRecord::isReadOnly() const {
    return d->read([](const Content& content) { return content.isReadOnly; });
}

bool VQTagLibRecord::isEditable(QString* message) const {
    struct State {
        LoadError loadError;
        bool isReadOnly, hasWriteError;
    };
    // The three values are read under one lock and so belong together. The reasons are made
    // outside it, because path() locks again.
    const State state = d->read([](const Content& content) -> State {
        return {content.loadError, content.isReadOnly, content.hasWriteError};
    });
    if (message) message->clear();
    // Comes before the read-only test: load() marks a failed record as read-only, which would hide
    // the real cause.
    if (state.loadError) return refuse(loadErrorMessages[state.loadError], message);
    // Finding the reason asks the file system, so it is left out when nobody wants the message.
    if (state.isReadOnly) return refuse(message ? reasonForReadOnly(path()) : QString(), message);
    return state.hasWriteError ? refuse(u"Could not write to the media file."_s, message) : true;
}

bool VQTagLibRecord::isEditable(const QString& name, QString* message) const {
    if (!isEditable(message)) return false;
    if (name.isEmpty()) return false;
    if (name == imageKey) return true;
    const int key = VQTagLibRecordKeyFind(name);
    if (key < 0) return refuse(u"Column '{{TITLE}}' is read-only."_s, message);

    const Key& row = VQTagLibRecordKeys[key];
    return d->read([&](const Content& content) {
        // In MP4 files the image format passes this test and goes on to the next, which requires
        // an image.
        if (content.isMP4 && isArtworkText(row) && row.form != Key::ImageFormat)
            return refuse(u"{{TITLE}} is not supported by MP4 format."_s, message);
        if (isArtworkText(row) && !(content.artwork && content.artwork->hasImage()))
            return refuse(u"Please set the Artwork to edit {{TITLE}}."_s, message);
        // With a single format there is nothing to choose.
        if (row.form == Key::TagFormat && !(content.tagFormatList && content.tagFormatList->size() > 1))
            return refuse(u"Tag Format is read-only for this type of file"_s, message);
        return true;
    });
}

bool VQTagLibRecord::validateValue(QVariant& value, const QString& name, QString* error) const {
    if (name == imageKey) {
        const QImage image = value.value<QImage>();
        // An empty value is accepted and becomes an invalid QVariant; other text that is no image
        // is refused.
        if (image.isNull() && !value.toString().isEmpty())
            return refuse(u"Image is required for Artwork."_s, error);
        value = image.isNull() ? QVariant() : QVariant(image);
        return true;
    }
    const int key = VQTagLibRecordKeyFind(name);
    if (key < 0) return true;

    const QString text = value.toString();
    const std::optional<QString> stored =
        d->read([&](const Content& content) { return content.normalize(key, text, error); });
    const Key& row = VQTagLibRecordKeys[key];
    if (!stored) {
        // A refused artwork text is also emptied; in other columns the value stays as entered.
        if (isArtworkText(row) && !text.trimmed().isEmpty()) value = QString();
        return false;
    }
    // Relies on the order of the forms: those from FileName on are replaced by their normalized
    // text, so the place of a new form in the enum matters.
    if (row.form >= Key::FileName) value = *stored; // numbers and dates stay as they were typed
    return true;
}

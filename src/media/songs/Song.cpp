/*
 * Holds one song as two layers: what was read from its file, which copies share and nothing here
 * changes, and the edits on top of it. Texts are looked up in the edits first and then in the
 * reading; the texts about the artwork come from an artwork record, which is copied when it is
 * changed. A typed text passes through set, accept and store, where accept checks and store
 * writes. An edit that equals the reading is dropped again, so what remains is what differs.
 * Copies share their data until one is written to.
 */
#include "songs/Song.h"

#include <QDate>
#include <QRegularExpression>
#include <algorithm>

#include "files/FileRename.h"
#include "files/Path.h"
#include "jobs/Disk.h"
#include "songs/FieldTexts.h"
#include "songs/SongData.h"
#include "tags/VQTagFile.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// These three live in the artwork record and never among the edits, so they are treated apart
// wherever texts are read, stored or compared.
constexpr Fields artworkTexts = {"imageFormat", "imageTitle", "imageType"};

// True for an empty text too.
bool isBlank(const QString& text) {
    return std::all_of(text.begin(), text.end(), [](QChar c) { return c.isSpace(); });
}

QString latin1(std::string_view text) {
    return QString::fromLatin1(text.data(), qsizetype(text.size()));
}

// Lets a caller refuse and give the reason in a single return. `why` may be null.
std::optional<QString> refuse(const QString& reason, QString* why) {
    if (why) *why = reason;
    return std::nullopt;
}

std::optional<QString> acceptNumber(const FieldRow& row, const QString& text, QString* why) {
    // An empty text clears the field, so it is accepted whatever the range.
    if (text.isEmpty()) return QString();
    const QString title = latin1(row.title);
    const std::optional<double> number = parseRecordNumber(text);
    if (!number) return refuse("Number is required for "_L1 + title + u'.', why);
    // Written as a negation so that "nan" is refused as well, since it fails both comparisons. The
    // typed number is compared, not the shortened one: a rating of "5.5" is refused although it
    // would become 5.
    if (!(*number >= row.minimum && *number <= row.maximum))
        return refuse(
            u"Number is required between %1 and %2 for "_s.arg(row.minimum).arg(row.maximum) + title + u'.',
            why);
    return row.form == FieldRow::Tempo ? convertFloatStringPositiveNoTrailingZeros(text)
                                       : convertNumericString(text);
}

std::optional<QString> acceptDate(const FieldRow& row, const QString& text, QString* why) {
    if (text.isEmpty()) return text;
    // Takes the first three groups of digits as year, month and day. "2019-02-30" is refused
    // because there is no such day, and "03/07/2019" because 2019 cannot be a day.
    static const auto& day = *new QRegularExpression(uR"(^\D*(\d+)\D+(\d+)\D+(\d+))"_s);
    const QRegularExpressionMatch typed = day.match(text);
    const auto number = [&](int part) { return typed.capturedView(part).toInt(); };
    const bool isDay = QDate::isValid(number(1), number(2), number(3));
    if (const QString date = VQNSDateStringNormalize(text); isDay && !date.isEmpty()) return date;
    return refuse("Date is required for "_L1 + latin1(row.title) +
                      ".\nAllowed formats:\nYYYY-MM-DD\nYYYY-MM-DDTHH:MM::SS"_L1,
                  why);
}

// Who types the extension as well means the same name.
std::optional<QString> acceptFileName(const std::string& path, const QString& text, QString* why) {
    if (isBlank(text)) return refuse(u"File Name cannot be empty."_s, why);
    QString name = QString::fromStdString(VQFileNameReplaceUnsafe(possibleFileName(text).toStdString()));
    const QString extension = QString::fromStdString(VQFileExt::GetLowerExtension(path));
    // For a path without extension this removes nothing, as every text ends with an empty one. A
    // text that is only the extension leaves nothing over, so the name is checked again below.
    if (name.endsWith(extension, Qt::CaseInsensitive)) name.chop(extension.size());
    return isBlank(name) ? refuse(u"File Name contains invalid characters only."_s, why) : name;
}

// Serves the shown record as well as the one that was read, so both follow the same rules when
// they are compared.
QString artworkText(const VQTagLibArtworkRecord* artwork, bool isMP4, Field field) {
    if (!artwork) return {};
    const FieldRow::Form form = field.row().form;
    if (form == FieldRow::ImageFormat) return QString::fromStdString(artwork->imageFormat());
    if (isMP4) return {}; // knows nothing but the picture
    return QString::fromStdString(form == FieldRow::ImageTitle ? artwork->imageTitle()
                                                               : artwork->imageType());
}

// Only a picture that was set here counts; for any other status the result is null. The record
// gets no way to reach a tag file, so the disk is not needed.
Picture newPicture(const VQTagLibArtworkRecord& artwork) {
    return artwork.status() == VQTagLibArtworkRecord::New
               ? VQTagLibArtworkRecord(artwork).imageWithTagProvider({})
               : Picture();
}

} // namespace

Song::Song() {
    // All songs without a file share this one. The static pointer keeps a reference of its own, so
    // a song that is written to gets its own copy first. Being read-only, such a song never counts
    // as edited.
    static const auto& nothing = *[] {
        auto* data = new Data;
        auto file = std::make_shared<File>();
        file->isReadOnly = true;
        data->file = std::move(file);
        return new QSharedDataPointer<Data>(data);
    }();
    d = nothing;
}
// These are defaulted here, where Data is complete: QSharedDataPointer needs that to copy and
// delete it.
Song::~Song() = default;
Song::Song(const Song&) = default;
Song::Song(Song&&) noexcept = default;
Song& Song::operator=(const Song&) = default;
Song& Song::operator=(Song&&) noexcept = default;

std::string Song::path() const {
    return d->file->path;
}

std::string Song::place() const {
    return d->file->mark.path;
}

const FileStamp& Song::stamp() const {
    return d->file->mark.stamp;
}
bool Song::hasSameReadingAs(const Song& other) const {
    // Compares the pointers, not the contents: two readings of one file are different.
    return d->file == other.d->file;
}
Song::ReadError Song::readError() const {
    return d->file->error;
}
bool Song::isReadOnly() const {
    return d->file->isReadOnly;
}
std::string Song::pathToBe() const {
    // A read-only song has no edited fields, so it keeps its path.
    if (!edited().contains("filename")) return path(); // which may have bytes that are no text
    return filePathWithName(path(), text("filename"));
}
bool Song::hasSound() const {
    return d->audio != nullptr;
}
QString Song::error() const {
    return d->error;
}
bool Song::wasRepaired() const {
    return d->wasRepaired;
}
bool Song::hasWriteError() const {
    return d->hasWriteError;
}
bool Song::hasRenameError() const {
    return d->hasRenameError;
}

// Texts

QString Song::text(Field field) const {
    // The artwork texts must not reach ownText, which knows the edits and the reading but not the
    // record.
    if (artworkTexts.contains(field)) return artworkText(d->shownArtwork(), d->file->isMP4, field);
    return ownText(field);
}

bool Song::has(Field field) const {
    // The picture has no text to ask for. Elsewhere, mere spaces count as nothing.
    return field == Field("image") ? hasPicture() : !isBlank(text(field));
}

// Of any field that does not describe the artwork.
const QString& Song::ownText(Field field) const {
    static const auto& none = *new QString;
    const QString* edit = d->edits.find(field);
    // An edit wins even when it is empty; that is how a cleared field hides what was read. The
    // result refers into the data of the song, so it must not be kept beyond a change.
    const QString* text = edit ? edit : d->file->texts.find(field);
    return text ? *text : none;
}

QString Song::textOf(const QString& name) const {
    // Fields come before facts, and a fact that is not a string gives an empty text.
    if (const std::optional<Field> field = Field::named(name)) return text(*field);
    const QVariant fact = this->fact(name);
    return fact.typeId() == QMetaType::QString ? fact.toString() : QString();
}

// Passes over the edits. It is what store, edited and revert measure a text against.
QString Song::textAsRead(Field field) const {
    if (artworkTexts.contains(field)) return artworkText(d->file->artwork.get(), d->file->isMP4, field);
    const QString* text = d->file->texts.find(field);
    return text ? *text : QString();
}

void Song::visitTexts(const std::function<void(Field, const QString&)>& visit) const {
    // Merges two lists, which must both be in the order of the table. With title and album read,
    // artist edited to "X" and album cleared, it visits title, then artist. The album that was
    // read is passed over because an edit exists, and the edit itself because it is empty.
    const auto& edits = d->edits.entries();
    auto edit = edits.begin();
    const auto visitEditsBefore = [&](int end) {
        for (; edit != edits.end() && edit->field.index() < end; ++edit)
            if (!edit->text.isEmpty()) visit(edit->field, edit->text);
    };
    for (const SongTexts::Entry& read : d->file->texts.entries()) {
        visitEditsBefore(read.field.index());
        if (edit == edits.end() || edit->field != read.field) visit(read.field, read.text);
    }
    visitEditsBefore(Field::count);
    if (!hasPicture()) return;
    // These come after the rest, so the visit as a whole does not follow the table.
    for (const Field field : artworkTexts)
        if (const QString text = this->text(field); !text.isEmpty()) visit(field, text);
}

// Gives the text as it should be stored, or nothing and the reason in `why`. It changes nothing,
// so it can be asked beforehand.
std::optional<QString> Song::accept(Field field, const QString& text, QString* why) const {
    const FieldRow& row = field.row();
    const QString needsArtwork = u"Please set the Artwork to edit "_s;
    switch (row.form) {
        case FieldRow::Text:
            return text;
        case FieldRow::Number:
        case FieldRow::Tempo:
        case FieldRow::Pair:
        case FieldRow::PairTotal:
            return acceptNumber(row, text, why);
        case FieldRow::Date:
            return acceptDate(row, text, why);
        case FieldRow::Flag:
            return boolStringValueToCellText(text);
        case FieldRow::Advisory:
            return tunesAdvisoryToCellText(text);
        case FieldRow::FileName:
            return acceptFileName(path(), text, why);

        case FieldRow::ImageFormat:
            // Without a picture there is nothing to describe, so leaving the cell blank is fine
            // and only a real text is refused.
            if (!hasPicture()) return isBlank(text) ? text : refuse(needsArtwork + "Artwork Format"_L1, why);
            if (isBlank(text)) return refuse(u"Artwork Format cannot be empty."_s, why);
            return QString::fromStdString(VQImageFormatName(text.toStdString()));
        case FieldRow::ImageTitle:
            if (isBlank(text)) return text;
            if (!hasPicture()) return refuse(needsArtwork + "Artwork Title"_L1, why);
            return d->file->isMP4 ? refuse(u"Artwork Title is not supported by MP4 format."_s, why) : text;
        case FieldRow::ImageType:
            if (!hasPicture()) return isBlank(text) ? text : refuse(needsArtwork + "Artwork Type"_L1, why);
            if (d->file->isMP4) return refuse(u"Artwork Type is not supported by MP4 format."_s, why);
            if (isBlank(text)) return refuse(u"Artwork Type cannot be empty."_s, why);
            // Turned into a type and back, so the name is stored in one spelling.
            return QString::fromStdString(VQPictureTypeName(VQPictureTypeFromText(text.toStdString())));

        case FieldRow::TagFormat: {
            if (isBlank(text)) return refuse(u"Tag Format cannot be empty"_s, why);
            const QString format = formatCalled(text);
            return format.isEmpty() ? refuse(u"The format is not supported by this file"_s, why) : format;
        }
        case FieldRow::Image:
            // A text cannot become a picture; setPicture is the way.
            return refuse(u"Image is required for Artwork."_s, why);
    }
    return std::nullopt;
}

QString Song::formatCalled(const QString& text) const {
    const auto isMeant = [&](const QString& format) {
        return format.compare(text, Qt::CaseInsensitive) == 0;
    };
    // The present format comes first, so it is accepted even when the file has no list of formats.
    // The result has the spelling of the file, not that of the user.
    if (const QString present = textAsRead("tagFormat"); isMeant(present)) return present;
    if (!d->file->formats) return {};
    for (const std::string& format : *d->file->formats)
        if (isMeant(QString::fromStdString(format))) return QString::fromStdString(format);
    return {};
}

bool Song::set(Field field, const QString& text) {
    const QString before = std::as_const(*this).text(field);
    if (text == before) return false;
    const std::optional<QString> stored = accept(field, text);
    // Compared again in its stored form: "04" typed over a track number "4" becomes "4" and is no
    // change.
    if (!stored || *stored == before) return false;
    store(field, *stored);
    // Asked once more, because store does nothing to an artwork text when there is no record.
    return std::as_const(*this).text(field) != before;
}

// Does not check the text: set has accepted it before, while revert and adopt bring texts that a
// song already had.
void Song::store(Field field, const QString& text) {
    const auto describe = [&](void (VQTagLibArtworkRecord::*set)(std::string_view)) {
        changeArtwork([&](VQTagLibArtworkRecord& artwork) { (artwork.*set)(text.toStdString()); });
    };
    switch (field.row().form) {
        case FieldRow::ImageFormat:
            return describe(&VQTagLibArtworkRecord::setImageFormat);
        case FieldRow::ImageTitle:
            return describe(&VQTagLibArtworkRecord::setImageTitle);
        case FieldRow::ImageType:
            return describe(&VQTagLibArtworkRecord::setImageType);
        default:
            // Typing the old text again removes the edit, so the song no longer counts as edited.
            if (text == textAsRead(field))
                d->edits.remove(field);
            else
                d->edits.set(field, text);
    }
}

// The picture

template <typename Change>
void Song::changeArtwork(Change change) {
    // Read through as_const, since access to a non-const `d` would copy the shared data even if
    // nothing is changed.
    const VQTagLibArtworkRecord* shown = std::as_const(d)->shownArtwork();
    if (!shown) return;
    // The record may belong to the reading or to other copies of the song, so a copy of it is
    // changed.
    const auto changed = std::make_shared<VQTagLibArtworkRecord>(*shown);
    change(*changed);
    // Has to be in place before the comparison below, as text() reads the record that is shown.
    d->artwork = changed;
    const bool isAsRead =
        !changed->isModified() && std::none_of(artworkTexts.begin(), artworkTexts.end(), [this](Field field) {
            return std::as_const(*this).text(field) != textAsRead(field);
        });
    // A record that no longer differs is dropped. isEdited relies on that, for it asks only
    // whether there is one.
    if (isAsRead) d->artwork.reset();
}

bool Song::hasPicture() const {
    const VQTagLibArtworkRecord* artwork = d->shownArtwork();
    return artwork && artwork->hasImage();
}

QSize Song::pictureSize() const {
    const VQTagLibArtworkRecord* artwork = d->shownArtwork();
    return artwork ? artwork->size() : QSize();
}

Picture Song::picture() const {
    const VQTagLibArtworkRecord* artwork = d->shownArtwork();
    if (!artwork) return {};
    // Both are declared out here because the lambda returns a bare pointer: the file must stay
    // open until the picture has been taken from it.
    std::optional<Disk::Reader> reader;
    std::unique_ptr<VQTagFile> file;
    return VQTagLibArtworkRecord(*artwork).imageWithTagProvider([&] {
        reader.emplace(path());
        file = VQTagFile::createWithPath(path());
        // A file whose mark names another path than at the reading is not used.
        return file && file->mark().path == place() ? file.get() : nullptr;
    });
}

bool Song::setPicture(const Picture& picture) {
    // Refused without a record to hold the picture, and when there is no picture to remove.
    // Otherwise the result is true, even if the same picture is set again.
    if (!std::as_const(d)->shownArtwork() || (picture.isNull() && !hasPicture())) return false;
    changeArtwork([&](VQTagLibArtworkRecord& artwork) { artwork.setImage(picture); });
    return true;
}

// Edits

bool Song::isEdited() const {
    return !isReadOnly() && (!d->edits.isEmpty() || d->artwork);
}

Fields Song::edited() const {
    Fields fields;
    if (isReadOnly()) return fields;
    for (const SongTexts::Entry& edit : d->edits.entries()) fields.insert(edit.field);
    if (!d->artwork) return fields;
    // A changed record does not tell which text was changed, so each is compared with the reading.
    for (const Field field : artworkTexts)
        if (text(field) != textAsRead(field)) fields.insert(field);
    if (d->artwork->isModified()) fields.insert("image");
    return fields;
}

// What was read comes back as it was, even when the user could not type it.
void Song::revert(Fields fields) {
    // Returns before the first write, which would copy the shared data for nothing.
    if (!isEdited() && !std::as_const(d)->hasWriteError && !std::as_const(d)->hasRenameError) return;
    // The picture goes first, so that the edited fields are determined afterwards, from the record
    // as it then is.
    if (fields.contains("image"))
        changeArtwork([](VQTagLibArtworkRecord& artwork) { artwork.revertChanges(); });
    const Fields reverted = edited() & fields, describing = reverted & artworkTexts;
    for (const Field field : describing) store(field, textAsRead(field));
    for (const Field field : reverted) d->edits.remove(field);
    // The errors also go when only some fields were named but no edit is left.
    if (fields == Fields::all() || !isEdited()) d->hasWriteError = d->hasRenameError = false;
}

Fields Song::differences(const Song& other) const {
    Fields fields;
    if (d == other.d) return fields;
    // Looks at the fields that one side has, so it runs for both songs: a field may have an entry
    // in only one of them.
    const auto compare = [&](const SongTexts& texts) {
        for (const SongTexts::Entry& entry : texts.entries())
            if (ownText(entry.field) != other.ownText(entry.field)) fields.insert(entry.field);
    };
    // With a common reading only edits can differ, which saves comparing all the texts that were
    // read.
    const bool isSameFile = d->file == other.d->file;
    for (const Song* song : {this, &other}) {
        compare(song->d->edits);
        if (!isSameFile) compare(song->d->file->texts);
    }

    const VQTagLibArtworkRecord *here = d->shownArtwork(), *there = other.d->shownArtwork();
    if (here == there) return fields;
    for (const Field field : artworkTexts)
        if (text(field) != other.text(field)) fields.insert(field);
    // Pictures of different readings count as different without a look at them, as that would need
    // the disk. Within one reading the status has to agree, and so has a picture that was set; for
    // others both sides are null and equal.
    const bool isSamePicture = hasPicture() == other.hasPicture() &&
                               (!hasPicture() || (isSameFile && here->status() == there->status() &&
                                                  newPicture(*here) == newPicture(*there)));
    if (!isSamePicture) fields.insert("image");
    return fields;
}

void Song::adopt(Field field, const Song& other) {
    // Stored without accept, since the other song holds the text already.
    if (field != Field("image")) return store(field, other.text(field));
    const VQTagLibArtworkRecord* there = other.d->shownArtwork();
    changeArtwork([&](VQTagLibArtworkRecord& artwork) {
        // Goes back to this song's own picture. That is the one of the other song only when both
        // have the same reading.
        if (!there || !there->isModified()) return artwork.revertChanges();
        // When the other record was modified but has no new picture, this passes a null one. Title
        // and type are not taken along, being fields of their own.
        artwork.setImage(newPicture(*there));
        artwork.setImageFormat(there->imageFormat());
    });
}

} // namespace lorimel

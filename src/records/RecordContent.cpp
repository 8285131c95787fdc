/*
 * Holds the texts of a record and what they were when loaded. Most texts lie in a list sorted by
 * key, while those of the artwork are read from and written to the artwork itself. An edit is
 * normalized, stored by `setText` and then compared by `noteChange`, which keeps the loaded text
 * for just as long as the present one differs. Reverting and the test for modifications build on
 * those loaded texts.
 */
#include "records/RecordContent.h"

#include <QHash>
#include <algorithm>
#include <array>

#include "loadtags/FileNames.h"
#include "records/RecordValues.h"

using namespace Qt::StringLiterals;
using Key = VQTagLibRecordKey;

namespace {

constexpr int tagFormatKey = VQTagLibRecordKeyOf("tagFormat");
constexpr std::array artworkKeys = {VQTagLibRecordKeyOf("imageFormat"), VQTagLibRecordKeyOf("imageTitle"),
                                    VQTagLibRecordKeyOf("imageType")};

QString latin1(std::string_view text) {
    return QString::fromLatin1(text.data(), qsizetype(text.size()));
}

bool isBlank(const QString& text) {
    // True for an empty text as well.
    return std::all_of(text.begin(), text.end(), [](QChar c) { return c.isSpace(); });
}

// Lets a caller set the message and give up in one expression; `error` may be null.
std::optional<QString> refuse(const QString& message, QString* error) {
    if (error) *error = message;
    return std::nullopt;
}

std::optional<QString> normalizeNumber(const Key& row, const QString& text, QString* error) {
    // An empty answer means that the value is cleared, and is not the same as the missing one of a
    // refusal.
    if (text.isEmpty()) return QString();
    const QString title = latin1(row.title);
    const std::optional<double> number = VQRecordNumberParse(text);
    if (!number) return refuse("Number is required for "_L1 + title + u'.', error);
    // Written as a negation so that NaN, for which both comparisons are false, is refused too.
    if (!(*number >= row.minimum && *number <= row.maximum))
        return refuse(
            u"Number is required between %1 and %2 for "_s.arg(row.minimum).arg(row.maximum) + title + u'.',
            error);
    return row.form == Key::Tempo ? convertFloatStringPositiveNoTrailingZeros(text)
                                  : convertNumericString(text);
}

std::optional<QString> normalizeDate(const Key& row, const QString& text, QString* error) {
    const QString date = VQNSDateStringNormalize(text);
    // An empty date is a failure only if something was typed; empty input clears the value.
    if (!date.isEmpty() || text.isEmpty()) return date;
    return refuse("Date is required for "_L1 + latin1(row.title) +
                      ".\nAllowed formats:\nYYYY-MM-DD\nYYYY-MM-DDTHH:MM::SS"_L1,
                  error);
}

std::optional<QString> normalizeFileName(const QString& text, QString* error) {
    if (isBlank(text)) return refuse(u"File Name cannot be empty."_s, error);
    const QString name = QString::fromStdString(VQFileNameReplaceUnsafe(text.toStdString()));
    // Tested again, because the replacement may leave nothing but blanks.
    return isBlank(name) ? refuse(u"File Name contains invalid characters only."_s, error) : name;
}

} // namespace

std::vector<VQTagLibRecordTexts::Entry>::const_iterator VQTagLibRecordTexts::position(int key) const {
    // Relies on entries sorted by key without duplicates. Answers the first entry whose key is not
    // smaller: the wanted one or the place to insert it.
    return std::lower_bound(m_entries.begin(), m_entries.end(), key,
                            [](const Entry& entry, int wanted) { return entry.key < wanted; });
}

// The pointer leads into the vector and holds only until the next `set` or `remove`.
const QString* VQTagLibRecordTexts::find(int key) const {
    const auto it = position(key);
    return it != m_entries.end() && it->key == key ? &it->text : nullptr;
}

void VQTagLibRecordTexts::set(int key, const QString& text) {
    // With the keys 2, 5 and 9, key 7 gives the position of 9; inserting there keeps the order.
    // The iterator is a const one, so an existing entry is written through its index.
    const auto it = position(key);
    if (it != m_entries.end() && it->key == key)
        m_entries[it - m_entries.begin()].text = text;
    else
        m_entries.insert(it, {key, text});
}

void VQTagLibRecordTexts::remove(int key) {
    const auto it = position(key);
    if (it != m_entries.end() && it->key == key) m_entries.erase(it);
}

int VQTagLibRecordKeyFind(const QString& name) {
    // Filled once, on the first call. The numbers are the rows' places in the table of keys; an
    // unknown name gives -1.
    static const QHash<QString, int> rows = [] {
        QHash<QString, int> hash;
        for (int key = 0; key < VQTagLibRecordKeyCount; ++key)
            hash.insert(latin1(VQTagLibRecordKeys[key].name), key);
        return hash;
    }();
    return rows.value(name, -1);
}

QString VQTagLibRecordContent::text(int key) const {
    // Takes the getter as a member pointer, so the three artwork cases share the test for missing
    // artwork.
    const auto ofArtwork = [&](std::string (VQTagLibArtworkRecord::*read)() const) {
        return artwork ? QString::fromStdString((*artwork.*read)()) : QString();
    };
    switch (VQTagLibRecordKeys[key].form) {
        case Key::ImageFormat:
            return ofArtwork(&VQTagLibArtworkRecord::imageFormat);
        case Key::ImageTitle:
            return isMP4 ? QString() : ofArtwork(&VQTagLibArtworkRecord::imageTitle);
        case Key::ImageType:
            return isMP4 ? QString() : ofArtwork(&VQTagLibArtworkRecord::imageType);
        default:
            const QString* text = texts.find(key);
            return text ? *text : QString();
    }
}

void VQTagLibRecordContent::visitTexts(const std::function<void(int, const QString&)>& visit) const {
    // `visit` must not change the texts, since the loop runs over the stored vector itself.
    for (const auto& [key, text] : texts.entries()) visit(key, text);
    if (!artwork || !artwork->hasImage()) return;
    for (const int key : artworkKeys)
        if (const QString text = this->text(key); !text.isEmpty()) visit(key, text);
}

void VQTagLibRecordContent::setText(int key, const QString& text) {
    // Goes through `changeArtwork`, so that a change which also affects the other artwork texts is
    // noted for them too.
    const auto toArtwork = [&](void (VQTagLibArtworkRecord::*write)(std::string_view)) {
        changeArtwork([&] { (*artwork.*write)(text.toStdString()); });
    };
    switch (VQTagLibRecordKeys[key].form) {
        case Key::ImageFormat:
            return toArtwork(&VQTagLibArtworkRecord::setImageFormat);
        case Key::ImageTitle:
            if (!isMP4) toArtwork(&VQTagLibArtworkRecord::setImageTitle);
            return;
        case Key::ImageType:
            if (!isMP4) toArtwork(&VQTagLibArtworkRecord::setImageType);
            return;
        default:
            // Taken before the write: `noteChange` needs the old text in case this is the first
            // change.
            const QString before = this->text(key);
            // An empty text is stored as no entry; `text` reads both alike.
            if (text.isEmpty())
                texts.remove(key);
            else
                texts.set(key, text);
            noteChange(key, before);
    }
}

// To be called after each change with the text from before. Loaded "A", then "B": "A" is
// remembered. Then "C": "A" stays. Back to "A": the entry goes, and the key counts as unchanged.
void VQTagLibRecordContent::noteChange(int key, const QString& before) {
    const QString now = text(key);
    if (now == before) return;
    const QString* loaded = loadedTexts.find(key);
    if (!loaded)
        loadedTexts.set(key, before);
    else if (*loaded == now)
        loadedTexts.remove(key);
}

template <typename Change>
void VQTagLibRecordContent::changeArtwork(Change change) {
    // Without artwork the change is not run at all, so the functions passed in may use the pointer
    // freely.
    if (!artwork) return;
    // All artwork texts are compared, because one change, such as a new image, can alter several
    // of them.
    QString before[artworkKeys.size()];
    for (size_t i = 0; i < artworkKeys.size(); ++i) before[i] = text(artworkKeys[i]);
    change();
    for (size_t i = 0; i < artworkKeys.size(); ++i) noteChange(artworkKeys[i], before[i]);
}

void VQTagLibRecordContent::setImage(const QImage& image) {
    changeArtwork([&] { artwork->setImage(image); });
}

void VQTagLibRecordContent::revertImage() {
    changeArtwork([&] { artwork->revertChanges(); });
}

// Answers the text to store, or nothing with a message in `error` when the input is refused. It
// changes nothing itself.
std::optional<QString> VQTagLibRecordContent::normalize(int key, const QString& text, QString* error) const {
    const Key& row = VQTagLibRecordKeys[key];
    const bool hasImage = artwork && artwork->hasImage();
    const QString needsArtwork = u"Please set the Artwork to edit "_s;
    switch (row.form) {
        case Key::Text:
            return text;
        case Key::Number:
        case Key::Tempo:
        case Key::Pair:
        case Key::PairTotal:
            return normalizeNumber(row, text, error);
        case Key::Date:
            return normalizeDate(row, text, error);
        case Key::Flag:
            return boolStringValueToCellText(text);
        case Key::Advisory:
            return tunesAdvisoryToCellText(text);
        case Key::FileName:
            return normalizeFileName(text, error);

        case Key::ImageFormat:
            // Without an image, blank input is no error, as there is nothing to name.
            if (!hasImage) return isBlank(text) ? text : refuse(needsArtwork + "Artwork Format"_L1, error);
            if (isBlank(text)) return refuse(u"Artwork Format cannot be empty."_s, error);
            return QString::fromStdString(VQImageFormatName(text.toStdString()));
        case Key::ImageTitle:
            // Unlike format and type, a title may be blank even when there is an image.
            if (isBlank(text)) return text;
            if (!hasImage) return refuse(needsArtwork + "Artwork Title"_L1, error);
            return isMP4 ? refuse(u"Artwork Title is not supported by MP4 format."_s, error) : text;
        case Key::ImageType:
            if (!hasImage) return isBlank(text) ? text : refuse(needsArtwork + "Artwork Type"_L1, error);
            if (isMP4) return refuse(u"Artwork Type is not supported by MP4 format."_s, error);
            if (isBlank(text)) return refuse(u"Artwork Type cannot be empty."_s, error);
            // The detour over the type makes the stored text the type's own name, however it was
            // typed.
            return QString::fromStdString(VQPictureTypeName(VQPictureTypeFromText(text.toStdString())));

        case Key::TagFormat:
            if (isBlank(text)) return refuse(u"Tag Format cannot be empty"_s, error);
            const QString format = convertTagFormat(text);
            return format.isEmpty() ? refuse(u"The format is not supported by this file"_s, error) : format;
    }
    return std::nullopt;
}

void VQTagLibRecordContent::edit(int key, const QString& text) {
    // Leaves early for an unchanged text, so a loaded one that `normalize` would refuse or rewrite
    // stays as it is.
    if (text == this->text(key)) return;
    // Artwork texts go to the artwork without `normalize`.
    if (std::find(artworkKeys.begin(), artworkKeys.end(), key) != artworkKeys.end())
        return setText(key, text);
    // No message is asked for here: a refused text is dropped silently and the former one stays.
    if (const std::optional<QString> stored = normalize(key, text)) setText(key, *stored);
}

QString VQTagLibRecordContent::convertTagFormat(const QString& text) const {
    const auto isMeant = [&](const QString& format) {
        return format.compare(text, Qt::CaseInsensitive) == 0;
    };
    // An entry exists only for a changed key; without one the present text is still the loaded
    // one.
    const QString* changed = loadedTexts.find(tagFormatKey);
    const QString loaded = changed ? *changed : this->text(tagFormatKey);
    // The loaded format is accepted even if the list lacks it, so the user can always go back to
    // it. The answer has the spelling of the record or the list, not the typed one.
    if (isMeant(loaded)) return loaded;
    if (!tagFormatList) return {};
    for (const std::string& format : *tagFormatList)
        if (isMeant(QString::fromStdString(format))) return QString::fromStdString(format);
    return {};
}

bool VQTagLibRecordContent::isModified() const {
    // The artwork is asked itself, since a new image may leave its format, title and type the
    // same.
    return (!isReadOnly && !loadedTexts.isEmpty()) || (artwork && artwork->isModified());
}

// What was loaded comes back as it was, even when the user could not type it.
void VQTagLibRecordContent::revert(int key) {
    // Passes a copy: `noteChange` removes the entry that `loaded` points to as soon as the text is
    // back.
    if (const QString* loaded = loadedTexts.find(key)) setText(key, QString(*loaded));
}

void VQTagLibRecordContent::revertAll() {
    // Comes first: artwork texts that are back with it lose their entries, and the loop need not
    // write them again.
    revertImage();
    // Runs over a copy, because each `setText` may remove entries from `loadedTexts`.
    for (const auto& [key, text] : std::vector(loadedTexts.entries())) setText(key, text);
    hasWriteError = hasRenameError = false;
}

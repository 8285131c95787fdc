/*
 * Reads and writes text, pictures and file lists as QMimeData, for the clipboard and for drops.
 * The reading functions accept a null pointer and then answer with nothing, except
 * VQNSPasteboardStartRead, which is where the pointer comes from. Writing begins with
 * VQNSPasteboardStartWrite: the setters fill the object, and its deleter hands it to the
 * clipboard. Costly forms are only announced by formats() and made in retrieveData() when asked
 * for, so whatever makeHTML captures must stay valid until then.
 */
#include "appkit/Pasteboard.h"

#include <QClipboard>
#include <QGuiApplication>

#include "files/Path.h"
#include "files/Url.h"
#include "pictures/Images.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr auto cellsFormat = "text/tab-separated-values"_L1;
constexpr auto textFormat = "text/plain"_L1;
constexpr auto htmlFormat = "text/html"_L1;
constexpr auto filesFormat = "text/uri-list"_L1;
constexpr auto copiedFilesFormat = "x-special/gnome-copied-files"_L1; // what some file managers paste
constexpr auto ownImageFormat = "image/png"_L1;
// The order is the preference: imageFormat() answers with the first one on offer.
constexpr QLatin1StringView imageFormats[] = {ownImageFormat,  "image/jpeg"_L1, "image/tiff"_L1,
                                              "image/webp"_L1, "image/bmp"_L1,  "image/gif"_L1};

// Behind the picture, where other programs take no notice of it.
constexpr QByteArrayView ownImageMark("\nvqimg\0\0", 8);

// Whether a text names any file is asked often, and only of its beginning.
constexpr qsizetype textLengthForATest = 20'000;
constexpr size_t textLinesForATest = 50;

QString imageFormat(const QMimeData& pasteboard) {
    for (const auto format : imageFormats)
        if (pasteboard.hasFormat(format)) return format;
    return {};
}

// While `take` wants more of them: a drag may bring a whole collection, and is asked at each move of the
// mouse.
void takeFiles(const QMimeData& pasteboard, const std::function<bool(const std::string& path)>& take) {
    const QByteArray list = pasteboard.data(filesFormat);
    // Lines may end with CR LF or LF alone, as trimmed() removes the CR. In "a\r\nb" the first
    // line ends at 2 and gives "a", the second runs from 3 to the end. Lines with # are comments
    // in this format.
    for (qsizetype start = 0, end; start < list.size(); start = end + 1) {
        end = list.indexOf('\n', start);
        if (end < 0) end = list.size();
        const QByteArrayView url = QByteArrayView(list).sliced(start, end - start).trimmed();
        if (!url.isEmpty() && !url.startsWith('#') && !take(VQURLToPath({url.data(), size_t(url.size())})))
            return;
    }
}

std::vector<std::string> filesNamedInText(const QMimeData& pasteboard, size_t limit) {
    const QString text = pasteboard.text();
    // Limit 0 asks for every file, so the whole text is searched. Any other limit, however large,
    // sees only the beginning.
    if (limit == 0) return VQTextCollectPathsAndURLs(text.toStdString(), 0);
    return VQTextCollectPathsAndURLs(text.left(textLengthForATest).toStdString(), textLinesForATest);
}

} // namespace

QStringList WrittenPasteboard::formats() const {
    QStringList formats = QMimeData::formats();
    // The cells are not stored: they are the plain text under a second name, listed before it.
    if (formats.contains(textFormat)) formats.prepend(cellsFormat);
    if (makeHTML) formats.append(htmlFormat);
    if (!picture.isNull()) formats.append(ownImageFormat);
    return formats;
}

QVariant WrittenPasteboard::retrieveData(const QString& format, QMetaType type) const {
    if (format == cellsFormat)
        return QMimeData::retrieveData(textFormat, QMetaType::fromType<QString>()).toString().toUtf8();
    if (format == htmlFormat && makeHTML) return makeHTML();
    if (format != ownImageFormat || picture.isNull()) return QMimeData::retrieveData(format, type);
    // Kept after the first request, so a picture or mark that is set later would not show.
    if (m_usualPicture.isEmpty()) {
        m_usualPicture = picture.fileOfType(BitmapPNG);
        if (isPictureMarked) m_usualPicture += ownImageMark;
    }
    return m_usualPicture;
}

const QMimeData* VQNSPasteboardStartRead() {
    return QGuiApplication::clipboard()->mimeData();
}

// The clipboard takes ownership, so this deleter must not delete. It runs even when nothing was
// set, and then replaces the clipboard with empty content.
void PutOnClipboard::operator()(QMimeData* content) const {
    QGuiApplication::clipboard()->setMimeData(content);
}

std::unique_ptr<WrittenPasteboard, PutOnClipboard> VQNSPasteboardStartWrite() {
    return std::unique_ptr<WrittenPasteboard, PutOnClipboard>(new WrittenPasteboard);
}

bool VQNSPasteboardStringHas(const QMimeData* pasteboard) {
    return pasteboard && (pasteboard->hasFormat(cellsFormat) || pasteboard->hasText());
}

QString VQNSPasteboardStringGet(const QMimeData* pasteboard) {
    if (!VQNSPasteboardStringHas(pasteboard)) return {};
    if (!pasteboard->hasFormat(cellsFormat)) return pasteboard->text();
    return QString::fromUtf8(pasteboard->data(cellsFormat));
}

void VQNSPasteboardStringSet(QMimeData& pasteboard, const QString& text) {
    pasteboard.setText(text);
}

bool VQNSPasterboardImageHas(const QMimeData* pasteboard) {
    return pasteboard && !imageFormat(*pasteboard).isEmpty();
}

// Never `imageData`: Qt would read whatever format another program offers.
QByteArray VQNSPasteboardImageGet(const QMimeData* pasteboard, bool* isOwn) {
    const QString format = pasteboard ? imageFormat(*pasteboard) : QString();
    // A format that is not empty implies a pasteboard that is not null.
    const QByteArray file = format.isEmpty() ? QByteArray() : pasteboard->data(format);
    if (isOwn) *isOwn = file.endsWith(ownImageMark);
    return file;
}

// A null picture leaves the pasteboard as it was. Otherwise nothing is encoded yet; retrieveData()
// does that.
bool VQNSPasteboardImageSet(WrittenPasteboard& pasteboard, const Picture& picture, bool markAsOwn) {
    if (picture.isNull()) return false;
    pasteboard.picture = picture;
    pasteboard.isPictureMarked = markAsOwn;
    return true;
}

bool VQNSPasteboardURLSet(QMimeData& pasteboard, const std::vector<std::string>& paths) {
    if (paths.empty()) return false;
    QByteArrayList urls;
    for (const std::string& path : paths) urls += QByteArray::fromStdString(VQCFURLFromPath(path));
    // Two paths give "u1\r\nu2\r\n" here, with an end to each line, but "copy\nu1\nu2" below,
    // where the first line is the action and nothing follows the last address.
    pasteboard.setData(filesFormat, urls.join("\r\n") + "\r\n");
    pasteboard.setData(copiedFilesFormat, "copy\n" + urls.join('\n'));
    return true;
}

std::vector<std::string> VQNSPasteboardParseFilePathsPred(const QMimeData* pasteboard, size_t limit,
                                                          const PathPredicate& predicate) {
    std::vector<std::string> accepted;
    if (!pasteboard) return accepted;
    // Answers whether to go on. With limit 2 the first accepted path gives 1 < 2 and continues,
    // the second gives 2 < 2 and stops.
    const auto take = [&](const std::string& candidate) {
        // What is still a file address and no absolute path never reaches the predicate, but does
        // not end the search.
        if (!VQPathIsAbsolute(candidate) && isURLOfFile(candidate)) return true;
        if (std::string path = predicate(candidate); !path.empty()) accepted.push_back(std::move(path));
        return limit == 0 || accepted.size() < limit;
    };
    takeFiles(*pasteboard, take);
    // The text is also consulted when files were listed but none was accepted.
    if (!accepted.empty()) return accepted;
    for (const std::string& candidate : filesNamedInText(*pasteboard, limit))
        if (!take(candidate)) break;
    return accepted;
}

} // namespace lorimel

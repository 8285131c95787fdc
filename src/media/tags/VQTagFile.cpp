/*
 * Gives callers one way to read and change the tags and picture of a song, whatever its file
 * format. The work is done by the VQTagLibPropertyFile held here; this layer adds number parsing,
 * the choice of a usable picture and its conversion to the bytes that get stored. Changes gather
 * in that object and reach the disk with save or strip. A song that was read earlier is opened
 * anew by createForSaving, which compares the FileMarks so that edits do not land in another song.
 */
#include "tags/VQTagFile.h"

#include "pictures/PictureReader.h"
#include "tags/Bytes.h"
#include "tags/TagFormats.h"
#include "tags/TagText.h"
#include "tags/VQTagLibPropertyFile.h"

using namespace Qt::StringLiterals;

namespace lorimel {

using TagLib::ByteVector;

namespace {

// A name other than PNG and BMP, also an empty one, gives JPEG.
BitmapType bitmapType(const std::string& format) {
    return format == "PNG" ? BitmapPNG : format == "BMP" ? BitmapBMP : BitmapJPEG;
}

} // namespace

VQTagFile::VQTagFile(std::string path, std::unique_ptr<VQTagLibPropertyFile> file)
    : m_path(std::move(path)), m_file(std::move(file)) {}

VQTagFile::~VQTagFile() = default;

std::unique_ptr<VQTagFile> VQTagFile::createWithPath(const std::string& path, unsigned flags) {
    std::unique_ptr<VQTagLibPropertyFile> file = VQTagLibPropertyFileCreate(path, flags);
    return file ? std::unique_ptr<VQTagFile>(new VQTagFile(path, std::move(file))) : nullptr;
}

std::unique_ptr<VQTagFile> VQTagFile::createForSaving(const FileMark& mark) {
    std::unique_ptr<VQTagFile> file = createWithPath(mark.path, VQTagLibPropertyFile::ForSaving);
    // The path alone proves nothing, since another file may have been put there after the song was
    // read.
    if (file && mark.isOfSameSong(file->mark())) return file;
    if (file) throw FileError("Another song has taken the place of the file. Please load it again.");
    const TagFileStream stream(mark.path, TagFileStream::ForSaving); // tells why, if it is gone
    throw FileError("The song cannot be read any more.");
}

FileMark VQTagFile::mark() const {
    return m_file->mark();
}

bool VQTagFile::isReadOnly() const {
    return m_file->isReadOnly();
}

std::string VQTagFile::getTagValue(VQTagKey key) const {
    return m_file->getValue(key);
}

std::int64_t VQTagFile::getTagValueInt(VQTagKey key) const {
    return parseInt(getTagValue(key));
}

// A stored "3/12" comes back as "3", and "0" as an empty text.
std::string VQTagFile::getTagValueIntStr(VQTagKey key) const {
    return VQIntFormat(getTagValueInt(key));
}

void VQTagFile::setTagValue(std::string_view value, VQTagKey key) {
    m_file->setValue(key, std::string(value));
}

void VQTagFile::encodeTexts() {
    m_file->encodeTexts();
}

Picture VQTagFile::getimg(VQTagLibPropertyImageAttributes* attributes) const {
    Picture picture;
    if (attributes) *attributes = {};
    // A file opened for reading holds only the beginning of its pictures until this call, too
    // little to decode one.
    m_file->readWhole();
    m_file->enumerateImages([&](const ByteVector& data, const VQTagLibPropertyImageAttributes& found) {
        picture = Picture::ofFile(QByteArray(data.data(), qsizetype(data.size())));
        if (!picture.isNull() && attributes) *attributes = found;
        // True asks for the next picture, so one that cannot be decoded is passed over.
        return picture.isNull();
    });
    return picture;
}

QSize VQTagFile::getimgSize(VQTagLibPropertyImageAttributes* attributes) const {
    QSize size;
    if (attributes) *attributes = {};
    if (!hasimg()) return size;
    // Runs at first on what has been read so far; the costly reading of the whole file follows
    // only when no size was found there.
    const auto look = [&] {
        m_file->enumerateImages([&](const ByteVector& data, const VQTagLibPropertyImageAttributes& found) {
            size = VQImageSizeFromData(viewOf(data));
            if (size.isValid() && attributes) *attributes = found;
            return !size.isValid();
        });
    };
    look();
    if (size.isValid()) return size;
    // Some pictures have a lot in front of their size.
    m_file->readWhole();
    look();
    return size;
}

bool VQTagFile::hasimg() const {
    return m_file->hasImage();
}

void VQTagFile::setimg(const Picture& picture, const VQTagLibPropertyImageAttributes* attributes) {
    if (picture.isNull()) return m_file->setImage({}, nullptr);

    const std::string mimeType = attributes ? attributes->mimeType : picture.mimeType();
    // The original bytes are kept when they already have the wanted type, which spares a JPEG a
    // second lossy encoding.
    const QByteArray file = !picture.file().isEmpty() && picture.mimeType() == mimeType
                                ? picture.file()
                                : picture.fileOfType(bitmapType(VQImageFormatName(mimeType)));
    if (file.isEmpty()) throw FileError("The picture cannot be stored in this format.");
    const ByteVector data(file.constData(), unsigned(file.size()));
    if (!attributes) return m_file->setImage(data, nullptr);

    VQTagLibPropertyImageAttributes written = *attributes;
    // The type comes from the finished bytes and not from the request: a wanted type that
    // bitmapType does not know ends as JPEG and has to be labelled as that.
    written.mimeType = VQImageMimeTypeOfData(viewOf(data));
    // VQTagLibArtworkRecord::setImage leaves 0 x 0 for a new picture, so its real size is filled
    // in here.
    if (written.width < 1 || written.height < 1) {
        written.width = picture.size().width();
        written.height = picture.size().height();
    }
    m_file->setImage(data, &written);
}

bool VQTagFile::save(std::uint32_t formatFlags) {
    return m_file->save(formatFlags);
}

bool VQTagFile::strip() {
    return m_file->stripTags();
}

QString VQTagFile::error() const {
    return QString::fromStdString(m_file->failure());
}

bool VQTagFile::wasRepaired() const {
    return m_file->wasRepaired();
}
bool VQTagFile::isOvertaken() const {
    return m_file->isOvertaken();
}

std::string VQTagFile::tagFormat() const {
    return VQTagFormatFlagsToText(m_file->currentFormatFlags());
}

const std::vector<std::string>& VQTagFile::tagFormatList() const {
    return tagFormatsOf(m_file->currentFormatFlags());
}

} // namespace lorimel

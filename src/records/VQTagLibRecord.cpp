#include "records/VQTagLibRecord.h"

#include <QVarLengthArray>
#include <algorithm>

#include "pictures/Images.h"
#include "records/VQTagLibRecord_Private.h"
#include "tags/VQTagFile.h"

using namespace Qt::StringLiterals;

using Content = VQTagLibRecordContent;

namespace {

const QString imageKey = u"image"_s;

QImage readImage(const std::string& path) {
    const std::unique_ptr<VQTagFile> file = VQTagFile::createWithPath(path);
    return file ? file->getimg() : QImage();
}

} // namespace

VQTagLibRecord::VQTagLibRecord() : d(std::make_unique<Private>()) {}
VQTagLibRecord::~VQTagLibRecord() = default;

VQTagLibRecordPtr VQTagLibRecord::make(const std::string& path, unsigned flags) {
    VQTagLibRecordPtr record(new VQTagLibRecord);
    record->loadWithPath(path, flags);
    return record;
}

VQTagLibRecord::Edit::~Edit() {
    const bool isModified = m_record.d->content.isModified();
    const bool wasModified = m_record.d->isModified.exchange(isModified);
    const std::shared_ptr<VQTagLibRecordOwner> owner = m_record.d->owner.lock();
    m_lock.unlock();
    if (!owner) return;
    if (isModified != wasModified) owner->isModifiedChanged(m_record);
    owner->valuesChanged();
}

const QStringList& VQTagLibRecord::tagKeys() {
    static const QStringList keys = [] {
        QStringList names;
        for (const VQTagLibRecordKey& key : VQTagLibRecordKeys)
            names.append(QString::fromLatin1(key.name.data(), qsizetype(key.name.size())));
        return names;
    }();
    return keys;
}

const QStringList& VQTagLibRecord::editableTextKeys() {
    static const QStringList keys = {u"comment"_s, u"podcastDescription"_s, u"lyrics"_s};
    return keys;
}

// Values by key

QVariant VQTagLibRecord::valueForKey(const QString& name) const {
    if (name == imageKey) return image();
    const int key = VQTagLibRecordKeyFind(name);
    return d->read(
        [&](const Content& content) { return key < 0 ? content.fact(name) : QVariant(content.text(key)); });
}

QString VQTagLibRecord::textForKey(const QString& name) const {
    if (const int key = VQTagLibRecordKeyFind(name); key >= 0)
        return d->read([&](const Content& content) { return content.text(key); });
    if (name == imageKey) return {};
    const QVariant fact = d->read([&](const Content& content) { return content.fact(name); });
    return fact.typeId() == QMetaType::QString ? fact.toString() : QString();
}

void VQTagLibRecord::visitTexts(const std::function<void(int, const QString&)>& visit) const {
    d->read([&](const Content& content) { content.visitTexts(visit); });
}

void VQTagLibRecord::setImage(const QImage& image) {
    Edit(*this)->setImage(VQNSImageResetDPI(image));
    if (const auto owner = d->ownerLocked()) owner->imageChanged(*this);
}

void VQTagLibRecord::setValueForKey(const QVariant& value, const QString& name) {
    if (name == imageKey) {
        QVariant image = value;
        if (validateValue(image, name)) setImage(image.value<QImage>());
    } else if (const int key = VQTagLibRecordKeyFind(name); key >= 0) {
        Edit(*this)->edit(key, value.toString());
    }
}

bool VQTagLibRecord::setValueAndCheck(const QVariant& value, const QString& name) {
    if (name == imageKey) {
        QVariant image = value;
        if (!validateValue(image, name)) return false;
        const bool hadImage = hasImage();
        setImage(image.value<QImage>());
        return hadImage || hasImage();
    }
    const int key = VQTagLibRecordKeyFind(name);
    if (key < 0) return false;
    Edit edit(*this);
    const QString before = edit->text(key);
    edit->edit(key, value.toString());
    return edit->text(key) != before;
}

// Changes since loading

bool VQTagLibRecord::isModified() const {
    return d->isModified;
}

bool VQTagLibRecord::isModified(const QString& name) const {
    const int key = VQTagLibRecordKeyFind(name);
    return d->read([&](const Content& content) {
        if (name == imageKey) return !content.isReadOnly && content.artwork && content.artwork->isModified();
        return key >= 0 && content.isModified(key);
    });
}

QStringList VQTagLibRecord::modifiedKeys() const {
    return d->read([](const Content& content) {
        QStringList keys;
        if (!content.isReadOnly)
            for (const auto& entry : content.loadedTexts.entries()) keys.append(tagKeys()[entry.key]);
        if (content.artwork && content.artwork->isModified()) keys.append(imageKey);
        return keys;
    });
}

void VQTagLibRecord::revertAllValues() {
    Edit(*this)->revertAll();
    if (const auto owner = d->ownerLocked()) owner->imageChanged(*this);
}

void VQTagLibRecord::revertValueForKey(const QString& name) {
    if (name == imageKey) {
        Edit(*this)->revertImage();
        if (const auto owner = d->ownerLocked()) owner->imageChanged(*this);
    } else if (const int key = VQTagLibRecordKeyFind(name); key >= 0) {
        Edit(*this)->revert(key);
    }
}

VQTagLibRecord::TagKeySet VQTagLibRecord::tagKeySet(const QStringList& names) {
    TagKeySet keys(VQTagLibRecordKeyCount);
    for (const QString& name : names)
        if (const int key = VQTagLibRecordKeyFind(name); key >= 0) keys[key] = true;
    return keys;
}

int VQTagLibRecord::clearTexts(const TagKeySet& keys) {
    Edit edit(*this);
    QVarLengthArray<int, VQTagLibRecordKeyCount> filled;
    edit->visitTexts([&](int key, const QString&) {
        if (keys[key]) filled.append(key);
    });
    for (const int key : filled) edit->edit(key, {});
    return int(std::ranges::count_if(filled, [&](int key) { return edit->text(key).isEmpty(); }));
}

int VQTagLibRecord::revertTexts(const TagKeySet& keys) {
    if (!isModified()) return 0;
    Edit edit(*this);
    QVarLengthArray<int, VQTagLibRecordKeyCount> modified;
    for (const auto& entry : edit->loadedTexts.entries())
        if (keys[entry.key]) modified.append(entry.key);
    for (const int key : modified) edit->revert(key);
    return int(modified.size());
}

// Artwork

bool VQTagLibRecord::hasImage() const {
    return d->read([](const Content& content) { return content.artwork && content.artwork->hasImage(); });
}

QImage VQTagLibRecord::image() const {
    const auto isOfFile = [](const Content& content) {
        return content.artwork && content.artwork->status() == VQTagLibArtworkRecord::FromFile;
    };
    std::unique_lock lock(d->mutex);
    Content& content = d->content;
    if (!content.artwork) return {};
    if (!isOfFile(content)) return VQTagLibArtworkRecord(*content.artwork).imageWithTagProvider({});
    if (!content.fileImage.isNull()) return content.fileImage;

    const std::string path = content.path;
    lock.unlock();
    const QImage image = readImage(path);
    lock.lock();
    if (isOfFile(content) && content.path == path) content.fileImage = image;
    return image;
}

void VQTagLibRecord::unloadTag() {
    const std::lock_guard lock(d->mutex);
    d->content.fileImage = {};
}

// Owner

void VQTagLibRecord::setOwner(const std::shared_ptr<VQTagLibRecordOwner>& owner) {
    const std::lock_guard lock(d->mutex);
    d->owner = owner;
}

bool VQTagLibRecord::isOwnedBy(const VQTagLibRecordOwner* owner) const {
    const std::lock_guard lock(d->mutex);
    return d->owner.lock().get() == owner;
}

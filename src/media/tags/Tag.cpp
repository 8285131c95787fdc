/*
 * Notes each change made through the format's own store, storePicture and clear; write does
 * neither when the normalized value is what read already gives.
 */
#include "tags/Tag.h"

#include "tags/TagText.h"

namespace lorimel {

void Tag::write(VQTagKey key, const std::string& value) {
    const std::string stored = VQTagValueNormalize(value, key);
    if (read(key) == stored) return;
    store(key, stored);
    m_isChanged = true;
}

void Tag::writePicture(const TagPicture* old, const TagLib::ByteVector& data,
                       const VQTagLibPropertyImageAttributes* attributes) {
    storePicture(old, data, attributes);
    m_isChanged = true;
}

void Tag::removeAll() {
    clear();
    m_isChanged = true;
}

} // namespace lorimel

/*
 * Finds a type's extension by binary search, so VQFileTypeMimeTable must stay sorted by type; an
 * unknown type gives an empty view.
 */
#include "agreed/MimeTypes.h"

#include <algorithm>
#include <iterator>

namespace lorimel {

std::string_view extensionOfMimeType(std::string_view type) {
    const auto row = std::ranges::lower_bound(VQFileTypeMimeTable, type, {}, &MimeType::type);
    return row != std::end(VQFileTypeMimeTable) && row->type == type ? row->extension : std::string_view();
}

} // namespace lorimel

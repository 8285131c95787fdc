/*
 * Checks the order and size of the MIME type table and looks up extensions in it.
 */
#include "agreed/MimeTypes.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

using namespace lorimel;

TEST(MimeTypes, EachHasItsExtension) {
    // Using less_equal as the order makes equal neighbours fail too, so the types must be strictly
    // ascending and thus unique.
    EXPECT_TRUE(std::ranges::is_sorted(VQFileTypeMimeTable, std::ranges::less_equal(), &MimeType::type));
    std::set<std::string_view> extensions;
    for (const MimeType& row : VQFileTypeMimeTable) extensions.insert(row.extension);
    // 785 rows with 765 extensions: 20 rows repeat one already used.
    EXPECT_EQ(std::size(VQFileTypeMimeTable), 785u);
    EXPECT_EQ(extensions.size(), 765u);
    EXPECT_EQ(extensionOfMimeType("audio/mpeg"), "mp3");
    EXPECT_EQ(extensionOfMimeType("application/vnd.nokia.n-gage.symbian.install"), "n-gage");
    EXPECT_EQ(extensionOfMimeType("audio/unheard-of"), "");
}

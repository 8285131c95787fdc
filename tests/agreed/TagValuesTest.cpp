/*
 * Writes tag values to a copy of a song and reads them back from the same open file, to show which
 * texts are kept as numbers and which clear the tag.
 */
#include "agreed/TagValues.h"

#include <gtest/gtest.h>

#include "support/TempFolder.h"
#include "support/TestMedia.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(TagValues, AreNumbersOrNothing) {
    const TempFolder folder;
    const std::string path = TestMedia::copyTo(folder.path(u"song.mp3"_s)).toStdString();
    const auto file = VQTagFile::createWithPath(path, VQTagFile::ForWriting);
    // This number does not fit into 32 bits, so a narrower type anywhere on the way would change
    // it.
    setTagValueInt(*file, 5'000'000'000, VQTagKey_PlayCounter);
    EXPECT_EQ(file->getTagValueInt(VQTagKey_PlayCounter), 5'000'000'000);
    for (const char* none : {"0", "-3", "none"}) {
        // The rating is set anew in each round. Otherwise the second and third text would find the
        // tag empty already and prove nothing.
        setTagValueIntStr(*file, "3 stars", VQTagKey_Rating);
        EXPECT_EQ(file->getTagValue(VQTagKey_Rating), "3");
        setTagValueIntStr(*file, none, VQTagKey_Rating);
        EXPECT_EQ(file->getTagValue(VQTagKey_Rating), "");
    }
    EXPECT_EQ(VQDateToISO8601String(QDateTime(QDate(2019, 3, 7), QTime(14, 5, 9))),
              u"2019-03-07T14:05:09Z"_s);
}

#include "tags/ID3v2Tag.h"

#include <attachedpictureframe.h>
#include <commentsframe.h>
#include <gtest/gtest.h>
#include <popularimeterframe.h>
#include <textidentificationframe.h>

#include "tags/SaveSong.h"
#include "tags/TagLibText.h"

using namespace TagLib::ID3v2;
using TagLib::String;

namespace {

class ID3v2TagTest : public testing::Test {
  protected:
    std::string read(VQTagKey key) const { return VQTagLibStringToStdString(VQID3v2TagRead(tag, key)); }
    void write(VQTagKey key, const char* text) { VQID3v2TagWrite(tag, key, String(text, String::UTF8)); }

    void addText(const char* id, const TagLib::StringList& values) {
        auto* frame = new TextIdentificationFrame(id, String::UTF8);
        frame->setText(values);
        tag.addFrame(frame);
    }
    CommentsFrame* addComment(const char* language, const char* description, const char* text) {
        auto* frame = new CommentsFrame(String::UTF8);
        frame->setLanguage(language);
        frame->setDescription(description);
        frame->setText(text);
        tag.addFrame(frame);
        return frame;
    }
    TagLib::StringList fields(const char* id) const {
        const auto& frames = tag.frameList(id);
        return frames.isEmpty() ? TagLib::StringList()
                                : dynamic_cast<TextIdentificationFrame*>(frames.front())->fieldList();
    }

    Tag tag;
};

} // namespace

TEST_F(ID3v2TagTest, EveryFieldReadsBackWhatWasWritten) {
    for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
        write(VQTagKey(key), sampleValue(key).c_str());
    for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
        EXPECT_EQ(read(VQTagKey(key)), sampleValue(key)) << key;
    for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key) write(VQTagKey(key), " ");
    EXPECT_TRUE(tag.isEmpty());
    EXPECT_EQ(read(VQTagKey(0)), "");
    EXPECT_EQ(read(VQTagKey(80)), "");
}

TEST_F(ID3v2TagTest, StoresValuesWhereOthersLookForThem) {
    write(VQTagKey_Artist, "A; B");
    write(VQTagKey_MovementNumber, "3/5");
    write(VQTagKey_Language, "German");
    EXPECT_EQ(fields("TPE1").toString("|"), "A|B");
    EXPECT_EQ(fields("MVIN").front(), "3/5");
    EXPECT_EQ(fields("TLAN").front(), "ger");
    std::string texts;
    for (const Frame* frame : tag.frameList("TXXX"))
        texts += VQTagLibStringToStdString(frame->toString()) + "|";
    EXPECT_EQ(texts, "[MOVEMENT_NO] 3|[MOVEMENT_TOTAL] 5|[LANGUAGE] German|[TLAN] ger|");

    addText("TIT2", {"First"});
    addText("TIT2", {"Second"});
    write(VQTagKey_Title, "New");
    EXPECT_EQ(tag.frameList("TIT2").size(), 1u);

    for (const char* code : {"1", "2"}) tag.addFrame(new UserTextIdentificationFrame("BARCODE", {code}));
    const auto userTexts = tag.frameList("TXXX").size();
    write(VQTagKey_BarCode, "3");
    EXPECT_EQ(read(VQTagKey_BarCode), "3");
    EXPECT_EQ(tag.frameList("TXXX").size(), userTexts - 1);
    tag.addFrame(new UserTextIdentificationFrame("BARCODE", {"4"}));
    write(VQTagKey_BarCode, "");
    EXPECT_EQ(read(VQTagKey_BarCode), "");
}

TEST_F(ID3v2TagTest, ReadsGenresByNumberAndByName) {
    const std::pair<TagLib::StringList, const char*> genres[] = {{{"17"}, "Rock"},
                                                                 {{"255"}, ""},
                                                                 {{"(17)Rock"}, "Rock"},
                                                                 {{"(17)(31)Own"}, "Rock; Trance; Own"},
                                                                 {{"(Live)"}, "(Live)"}};
    for (const auto& [stored, shown] : genres) {
        addText("TCON", stored);
        EXPECT_EQ(read(VQTagKey_Genre), shown);
        write(VQTagKey_Genre, "");
    }
    addText("TCON", TagLib::StringList("17").append("20"));
    EXPECT_EQ(read(VQTagKey_Genre), "17; 20");
}

TEST_F(ID3v2TagTest, ReadsRatingsOnBothScales) {
    auto* rating = new PopularimeterFrame;
    tag.addFrame(rating);
    const std::tuple<const char*, int, const char*> ratings[] = {{"other@example.org", 196, "3"},
                                                                 {"other@example.org", 50, ""},
                                                                 {"other@example.org", 255, "5"},
                                                                 {"User@Example.com", 60, "3"},
                                                                 {"user@example.com", 255, "5"}};
    for (const auto& [rater, value, stars] : ratings) {
        rating->setEmail(rater);
        rating->setRating(value);
        EXPECT_EQ(read(VQTagKey_Rating), stars) << rater << value;
    }
    tag.addFrame(new PopularimeterFrame);
    write(VQTagKey_Rating, "4");
    EXPECT_EQ(rating->rating(), 204);
    EXPECT_EQ(tag.frameList("POPM").size(), 2u);
    write(VQTagKey_Rating, "0");
    EXPECT_TRUE(tag.isEmpty());
}

TEST_F(ID3v2TagTest, LeavesTheCommentsOfOtherProgramsAlone) {
    const CommentsFrame* gapless = addComment("eng", "iTunNORM", "0001");
    const CommentsFrame* unknown = addComment("q?x", "", "of a made-up language");
    EXPECT_EQ(read(VQTagKey_Comment), "");
    const CommentsFrame* described = addComment("XXX", "note", "Mine");
    addComment("eng", "Note", "");
    EXPECT_EQ(read(VQTagKey_Comment), "Mine");

    write(VQTagKey_Comment, "New");
    EXPECT_EQ(gapless->text(), "0001");
    EXPECT_EQ(unknown->text(), "of a made-up language");
    EXPECT_EQ(described->text(), "New");
    EXPECT_EQ(tag.frameList("COMM").size(), 5u); // one more, without a description
    addComment("ENG", "", "doubled");
    write(VQTagKey_Comment, "Newer");
    EXPECT_EQ(tag.frameList("COMM").size(), 5u);
    write(VQTagKey_Comment, "");
    EXPECT_TRUE(tag.isEmpty());
}

TEST_F(ID3v2TagTest, ReplacesTheFirstPicture) {
    const TagLib::ByteVector png("\x89PNG\r\n\x1A\n\0\0\0\rIHDR", 16),
        jpeg("\xFF\xD8\xFF\xE0\0\x10JFIF\0\1", 12);
    VQTagLibPropertyImageAttributes attributes;
    attributes.title = "Обложка";
    attributes.type = 4;
    EXPECT_TRUE(VQID3v2PictureSet(tag, png, &attributes));
    tag.addFrame(new AttachedPictureFrame);
    EXPECT_FALSE(VQID3v2PictureSet(tag, "no picture", nullptr));
    EXPECT_TRUE(VQID3v2PictureSet(tag, jpeg, nullptr));

    int count = 0;
    VQID3v2EnumeratePictures(
        tag, [&](const TagLib::ByteVector& data, const VQTagLibPropertyImageAttributes& found) {
            ++count;
            EXPECT_EQ(data, jpeg);
            EXPECT_EQ(found.mimeType, "image/jpeg");
            EXPECT_EQ(found.title, "Обложка");
            EXPECT_EQ(found.type, 4u);
            return true;
        });
    EXPECT_EQ(count, 1);
    EXPECT_TRUE(VQID3v2PictureSet(tag, {}, nullptr));
    EXPECT_FALSE(VQID3v2HasPicture(tag));
}

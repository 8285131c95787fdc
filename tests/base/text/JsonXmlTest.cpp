/*
 * Checks tolerant lookups in JSON and XML replies. Missing parts, null parents and values of the
 * wrong kind give null, zero or an empty string, so callers can chain lookups without testing each
 * step. A last test makes sure that XML with a huge number of attributes is turned away.
 */
#include "text/JsonXml.h"

#include <gtest/gtest.h>

using namespace lorimel;

TEST(JsonXml, FindsMembersOfTheExpectedKind) {
    rapidjson::Document reply;
    reply.Parse(R"({"images": {"large": "l.png"}, "list": [{"a": 1}], "number": 5, "text": "t"})");
    // The member exists but is an object, so asking for an array finds nothing.
    EXPECT_EQ(VQJSONArrayMember(&reply, "images"), nullptr);
    EXPECT_NE(VQJSONObjectMember(&reply, "images"), nullptr);
    EXPECT_NE(VQJSONArrayMember(&reply, "list"), nullptr);
    EXPECT_EQ(VQJSONStringMember(&reply, "text"), "t");
    EXPECT_EQ(VQJSONStringMember(&reply, "number"), "");
    EXPECT_EQ(VQJSONNestedStringMember(&reply, "images", "large"), "l.png");
    // The list holds an object with "a", but nested lookup goes through objects only, not into
    // arrays.
    EXPECT_EQ(VQJSONNestedStringMember(&reply, "list", "a"), "");
    EXPECT_EQ(VQJSONStringMember(nullptr, "text"), "");
}

TEST(JsonXml, OnlyObjectsHaveMembers) {
    for (const char* text : {"[1]", "5", "\"text\"", "null", "true"}) {
        rapidjson::Document reply;
        reply.Parse(text);
        // In RapidJSON, looking for a member in something that is not an object is an assertion
        // failure, so the kind must be checked first.
        EXPECT_EQ(VQJSONFindMember(&reply, "a"), nullptr) << text;
    }
}

TEST(JsonXml, ReadsNumbersFromWhateverHoldsOne) {
    // Strings count up to their first character that is no digit, after leading blanks. Fractions
    // are cut off, -1 wraps to the highest value, and 1e300 gives 0 because it fits no integer.
    const std::pair<const char*, std::uint32_t> values[] = {
        {"true", 1},
        {"false", 0},
        {"null", 0},
        {"\" 42\"", 42},
        {"\"12abc\"", 12},
        {"\"abc\"", 0},
        {"3.9", 3},
        {"-1", 4294967295},
        {"4294967295", 4294967295},
        {"18446744073709551615", 4294967295},
        {"1e300", 0},
        {"[7]", 0},
    };
    for (const auto& [text, number] : values) {
        rapidjson::Document reply;
        reply.Parse((R"({"value": )" + std::string(text) + "}").c_str());
        EXPECT_EQ(VQJSONUnsignedMember(&reply, "value"), number) << text;
    }
    EXPECT_EQ(VQJSONValueUnsigned(nullptr), 0U);
}

TEST(JsonXml, FindsElementsAndAttributesInTheUsualSpellings) {
    tinyxml2::XMLDocument document;
    // The elements differ only in case and stand with the lower-case one behind the others, so the
    // results show which spelling is preferred.
    document.Parse(R"(<list Href="h" SRC="s"><Entry/><ENTRY n="1"/><entry n="2"/><tItLe/></list>)");
    const tinyxml2::XMLElement* list = document.RootElement();
    const auto name = [&](const char* asked) {
        const tinyxml2::XMLElement* element = VQXMLFirstChildElementNoCase(list, asked);
        return std::string(element ? element->Name() : "");
    };
    // The exact spelling wins over the earlier Entry and ENTRY.
    EXPECT_EQ(name("entry"), "entry");
    // With no exact match the lower-case form is found, again before the earlier ones.
    EXPECT_EQ(name("eNTRY"), "entry");
    // Mixed case is found only when asked for exactly: this is no full comparison without case.
    EXPECT_EQ(name("title"), "");
    EXPECT_EQ(name("tItLe"), "tItLe");
    EXPECT_EQ(name(""), "");
    EXPECT_STREQ(VQXMLAttributeNoCase(list, "href"), "h");
    EXPECT_STREQ(VQXMLAttributeNoCase(list, "src"), "s");
    EXPECT_EQ(VQXMLAttributeNoCase(list, "id"), nullptr);
    EXPECT_EQ(VQXMLAttributeNoCase(nullptr, "id"), nullptr);
    EXPECT_EQ(VQXMLFirstChildElementNoCase(nullptr, "entry"), nullptr);
}

TEST(JsonXml, AnElementWithThousandsOfAttributesHoldsUpNobody) {
    std::string attributes;
    // Each value holds a ">", so a check that takes the first one for the end of the tag would
    // count a single attribute.
    for (int i = 0; i < 500'000; ++i) attributes += " a" + std::to_string(i) + "='>'";
    tinyxml2::XMLDocument document;
    // The openings try to mislead the count with a quote inside a comment, a comment opening
    // inside a value, and a declaration before the element.
    for (const char* start :
         {"<list><entry", "<!-- ' --><list", "<list a=\"<!--\"", "<?xml version='1.0'?><list"})
        EXPECT_FALSE(parseXML(document, start + attributes + "/>")) << start;
    // The same text is harmless as content or inside a comment, since it makes no attributes
    // there.
    EXPECT_TRUE(parseXML(document, "<list>" + attributes + "<!--" + attributes + "--></list>"));
}

/*
 * Checks the search in single texts against lists of a query, a text and the ranges or the result
 * wanted. Replacing has to use the same matches, and searching many texts joined into one string
 * has to find as many as searching them one by one. The last test saves the options and loads them
 * again.
 */
#include "find/TextMatcher.h"

#include <gtest/gtest.h>

#include "support/PrivateSettings.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

constexpr int contains = VQTextFinderSearchTypeContains, startsWith = VQTextFinderSearchTypeStartsWith,
              endsWith = VQTextFinderSearchTypeEndsWith, matches = VQTextFinderSearchTypeMatches;

// The query has to end with a null character, as literals do, because fromUtf16() gets no length.
TextMatcher matcher(const char16_t* query, int type = contains, bool isCaseSensitive = false) {
    return {QString::fromUtf16(query), {.caseSensitiveSearch = isCaseSensitive, .searchType = type}};
}

// Ranges are a start and a length in UTF-16 units of the text as it was given, not of a folded or
// composed form. So "😀b" in "a😀B" is {1, 3}, the emoji being two units, and an é written as two
// characters makes "café" five long. No ranges means no match.
struct Row {
    const char16_t *query, *text;
    int type;
    bool isCaseSensitive;
    QList<TextRange> ranges;
};

} // namespace

TEST(TextMatcher, FindsTheQueryWhereTheOptionsWantIt) {
    const Row rows[] = {
        {u"", u"abc", contains, false, {}},
        {u"b", u"", contains, false, {}},
        {u"aa", u"aaa", contains, false, {{0, 2}}},
        {u"aa", u"aaa", endsWith, false, {}}, // they are taken from the left
        {u"a", u"Banana", contains, false, {{1, 1}, {3, 1}, {5, 1}}},
        {u"a", u"Abc", startsWith, false, {{0, 1}}},
        {u"a", u"Abc", startsWith, true, {}},
        {u"a", u"banana", endsWith, false, {{5, 1}}},
        {u"abc", u"ABC", matches, false, {{0, 3}}},
        {u"abc", u"abcd", matches, false, {}},
        {u"a", u"a", 4, false, {}},
        {u"a", u"a", -1, false, {}},
        {u"ночь", u"Белая НОЧЬ", contains, false, {{6, 4}}},
        {u"ночь", u"Белая НОЧЬ", contains, true, {}},
        {u"deli", u"Bu DELİ", contains, false, {{3, 4}}},
        {u"😀b", u"a😀B", contains, false, {{1, 3}}},

        // Letters and accents, as one character or as two.
        {u"caf\u00E9", u"Le Cafe\u0301 noir", contains, false, {{3, 5}}},
        {u"cafe\u0301", u"Le Caf\u00C9 noir", contains, false, {{3, 4}}},
        {u"e", u"Cafe\u0301 e", contains, false, {{6, 1}}},
        {u"e", u"e\u0301", startsWith, false, {}},
        {u"\u0301", u"e\u0301", contains, false, {}},
        {u"x", u"x\u0302 x", contains, false, {{3, 1}}}, // has no form of one character
        {u"noir", u"Cafe\u0301 noir", endsWith, false, {{6, 4}}},
        {u"\uD55C", u"\u1112\u1161\u11AB\u1100\u1173\u11AF", contains, false, {{0, 3}}},
        {u"\uD558", u"\u1112\u1161\u11AB", contains, false, {}}, // the first two letters of a syllable
    };
    for (const Row& row : rows)
        EXPECT_EQ(matcher(row.query, row.type, row.isCaseSensitive).matches(QString::fromUtf16(row.text)),
                  row.ranges)
            << QString::fromUtf16(row.query).toStdString() << " in "
            << QString::fromUtf16(row.text).toStdString() << ", type " << row.type;
}

TEST(TextMatcher, ReplacesEveryMatchAndNeverWhatItPutThere) {
    const struct {
        const char16_t *query, *text, *replacement;
        int type;
        const char16_t* result;
    } rows[] = {
        {u"a", u"aaa", u"aa", contains, u"aaaaaa"}, {u"a", u"aaa", u"", startsWith, u"aa"},
        {u"a", u"baa", u"x", endsWith, u"bax"},     {u"\u00E9", u"E\u0301te\u0301 ", u"e", contains, u"ete "},
        {u"b", u"aaa", u"x", contains, u"aaa"},
    };
    for (const auto& row : rows)
        EXPECT_EQ(matcher(row.query, row.type)
                      .replaced(QString::fromUtf16(row.text), QString::fromUtf16(row.replacement)),
                  QString::fromUtf16(row.result));
}

TEST(TextMatcher, SearchesJoinedTextsLikeEachOfThem) {
    // Neighbours are chosen so that a lost border would show. "an" begins two of these texts, ends
    // two and is one of them as a whole; run together, they would have only one beginning and one
    // end.
    const QStringList texts = {u"Anna"_s, {}, u"Cafe\u0301"_s, u"an"_s, u"NAN"_s};
    for (const char16_t* query : {u"a", u"an", u"n", u"\u00E9"})
        for (const int type : {contains, startsWith, endsWith, matches}) {
            const TextMatcher finder = matcher(query, type);
            std::string joined;
            qsizetype expected = 0, found = 0;
            for (const QString& text : texts) {
                // The matcher that searches the joined string also has to build it, text by text.
                finder.join(joined, text);
                expected += finder.matches(text).size();
            }
            // Returning true asks for the next match, and the count is above zero after the first,
            // so the visit goes on to the end.
            finder.visitMatches(joined, [&](std::size_t) { return ++found > 0; });
            EXPECT_EQ(found, expected) << QString::fromUtf16(query).toStdString() << ", type " << type;
        }
}

TEST(VQTextFinderOptions, AreStoredForTheNextWindow) {
    const PrivateSettings settings;
    EXPECT_EQ(VQTextFinderOptionsLoad(), VQTextFinderOptions());
    // These three differ from the defaults, so an option that is not stored would be noticed.
    const VQTextFinderOptions chosen = {
        .filterEnabled = false, .caseSensitiveSearch = true, .searchType = endsWith};
    VQTextFinderOptionsSave(chosen);
    EXPECT_EQ(VQTextFinderOptionsLoad(), chosen);
}

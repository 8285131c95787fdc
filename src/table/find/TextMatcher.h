#pragma once

#include <QList>
#include <QString>
#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

enum VQTextFinderSearchType : int {
    VQTextFinderSearchTypeContains,
    VQTextFinderSearchTypeStartsWith,
    VQTextFinderSearchTypeEndsWith,
    VQTextFinderSearchTypeMatches,
};

struct VQTextFinderOptions {
    bool filterEnabled = true; // only rows with a match are shown
    bool caseSensitiveSearch = false;
    int searchType = VQTextFinderSearchTypeContains; // any other number finds nothing

    bool operator==(const VQTextFinderOptions&) const = default;
};

// Those the user chose last, in any window.
VQTextFinderOptions VQTextFinderOptionsLoad();
void VQTextFinderOptionsSave(const VQTextFinderOptions& options);

struct TextRange {
    qsizetype location = 0, length = 0;

    qsizetype end() const { return location + length; }
    bool operator==(const TextRange&) const = default;
};

// Finds a text in others, and never a letter without its accent. When case does not count, neither does
// whether letter and accent are one character or two.
class TextMatcher {
  public:
    TextMatcher() = default; // finds nothing
    TextMatcher(const QString& query, const VQTextFinderOptions& options);

    bool isEmpty() const { return m_query.empty(); }

    QList<TextRange> matches(const QString& text) const; // from left to right, without overlap
    QString replaced(const QString& text, const QString& replacement) const;

    // To search the same texts again and again: all of them in one, as they are compared, each with a
    // separator behind it. What is joined for one query is good for all that treat case alike.
    static constexpr char separator = '\xFF';
    void join(std::string& texts, const QString& text) const;
    bool joinsLike(const TextMatcher& other) const { return m_isCaseSensitive == other.m_isCaseSensitive; }
    // Calls `visit(position)` until it answers false.
    template <typename Visit>
    void visitMatches(std::string_view texts, Visit visit) const;

  private:
    std::string compared(const QString& text) const;
    QList<TextRange> originalRanges(const QString& text, std::string_view searched,
                                    const std::vector<std::size_t>& positions) const;
    std::size_t nextMatch(std::string_view texts, std::size_t& from) const;
    bool isWhole(std::string_view texts, std::size_t position) const;
    bool isWanted(std::string_view texts, std::size_t position) const;

    std::string m_query;
    bool m_isCaseSensitive = false;
    int m_searchType = VQTextFinderSearchTypeContains;
};

template <typename Visit>
void TextMatcher::visitMatches(std::string_view texts, Visit visit) const {
    std::size_t from = 0;
    for (std::size_t position = nextMatch(texts, from); position != std::string_view::npos;
         position = nextMatch(texts, from))
        if (!visit(position)) return;
}

} // namespace lorimel

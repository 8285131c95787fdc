/*
 * Builds the addresses of web searches from names that may be partly empty. The public functions
 * differ in the page, the parameter names and the separator; Link joins the parts and escapes the
 * values. When all values are empty the result is an empty text, not the bare page, so a caller
 * can tell that there is nothing to search for.
 */
#include "services/WebSearch.h"

#include "net/HttpRequest.h"

namespace lorimel {

namespace {

constexpr std::string_view google = "https://www.google.com/search?q=",
                           genius = "https://genius.com/search?q=",
                           discogs = "https://www.discogs.com/search/?",
                           isrc = "https://isrcsearch.ifpi.org/#!/search?",
                           tagLookup = "https://musicbrainz.org/taglookup?";

// What is empty is left out.
class Link {
  public:
    Link(std::string_view page, char separator) : m_page(page), m_separator(separator) {}

    // The value is escaped, while before and after are added as they are and must already be fit
    // for an address.
    Link& add(std::string_view before, std::string_view value, std::string_view after = {}) {
        if (value.empty()) return *this;
        // The page goes in with the first value that is not empty, and a separator with the later
        // ones, so a missing artist leaves no stray separator behind.
        if (m_text.empty())
            m_text = m_page;
        else
            m_text += m_separator;
        m_text.append(before).append(VQCurlEscapeString(value)).append(after);
        return *this;
    }
    // The end is left out when nothing was added, as it would make an address without a page.
    std::string text(std::string_view end = {}) const {
        return m_text.empty() ? m_text : m_text + std::string(end);
    }

  private:
    std::string_view m_page;
    char m_separator;
    std::string m_text;
};

std::string textSearch(std::string_view page, std::initializer_list<std::string_view> names,
                       std::string_view word) {
    // %22 is an escaped quotation mark, which keeps the words of a name together; the extra word
    // stays outside. "Anna", no album, "Home" and "lyrics" give %22Anna%22+%22Home%22+lyrics after
    // the page.
    Link link(page, '+');
    for (const std::string_view name : names) link.add("%22", name, "%22");
    return link.add("", word).text();
}

} // namespace

std::string VQWebSearchGoogleURL(std::string_view artist, std::string_view album, std::string_view title,
                                 std::string_view word) {
    return textSearch(google, {artist, album, title}, word);
}

std::string VQWebSearchLyricsURL(std::string_view artist, std::string_view album, std::string_view title,
                                 std::string_view word) {
    return textSearch(genius, {artist, album, title}, word);
}

std::string VQWebSearchDiscogsURL(std::string_view artist, std::string_view album, std::string_view title) {
    return Link(discogs, '&').add("artist=", artist).add("title=", album).add("track=", title).text();
}

std::string VQWebSearchISRCArtistURL(std::string_view artist, std::string_view album,
                                     std::string_view title) {
    // The fixed parameters go in through text(), not add(), so that they do not count as something
    // to search for.
    return Link(isrc, '&')
        .add("artistName=", artist)
        .add("releaseName=", album)
        .add("trackTitle=", title)
        .text("&tab=search&showReleases");
}

std::string VQWebSearchISRCCodeURL(std::string_view code) {
    return Link(isrc, '&').add("isrcCode=", code).text("&tab=lookup&showReleases=false");
}

std::string VQMusicBrainzTagLookupURL(std::string_view artist, std::string_view release,
                                      std::string_view track) {
    return Link(tagLookup, '&')
        .add("tag-lookup.artist=", artist)
        .add("tag-lookup.release=", release)
        .add("tag-lookup.track=", track)
        .text();
}

} // namespace lorimel

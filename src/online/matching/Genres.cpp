/*
 * Recognizes genre words in varying spellings and turns lists of them into the names that the
 * tables use. The tables are indexed once, under keys made by VQStringMatchNormalize, so a word
 * must be normalized the same way before it is looked up. VQGenreNormalize classifies the words,
 * sorts them by the tables that know them, adds a main genre if asked to, and drops repeated
 * names. Completion uses a separate sorted map with lower-case keys.
 */
#include "matching/Genres.h"

#include <algorithm>
#include <map>
#include <unordered_map>

#include "matching/GenreTables.h"
#include "matching/NameMatch.h"
#include "matching/TextCleanup.h"
#include "text/Characters.h"
#include "text/TextEncoding.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

// A missing key gives an empty view, which the callers read as no entry.
std::string_view findName(const auto& map, const std::string& key) {
    const auto entry = map.find(key);
    return entry == map.end() ? std::string_view() : entry->second;
}

// The tables by the forms in which words are compared.
struct Vocabulary {
    std::unordered_map<std::string, GenreClass> classes;
    // The values are views that hold no text of their own, so the table texts must live as long as
    // the vocabulary.
    std::unordered_map<std::string, std::string_view> aliases, mainGenres;
    std::map<std::string, std::string_view> completions; // by name in lower case

    Vocabulary() {
        // The aliases must be filled before complete() runs, because it looks names up in them.
        for (const auto& [name, genre] : genreAliases) aliases[VQStringMatchNormalize(name)] = genre;
        for (const auto& [name, genre] : mainGenresOfStyles) mainGenres[VQStringMatchNormalize(name)] = genre;
        // The first table that knows a word decides how it is written.
        classify(discogsGenres, kVQGenreClassDiscogsGenre);
        classify(discogsStyles, kVQGenreClassDiscogsStyle);
        classify(id3v1Genres, kVQGenreClassID3v1Genre);
        classify(musicBrainzGenres, kVQGenreClassMusicBrainzGenre);
        // Here too the order decides: emplace keeps the entry that is already there, so the
        // Discogs spelling wins over later ones with the same lower-case key.
        complete(discogsGenres);
        complete(discogsStyles);
        complete(musicBrainzGenres);
        complete(id3v1Genres);
    }

    void classify(std::span<const std::string_view> names, VQGenreClassFlags flag) {
        for (const std::string_view name : names) {
            GenreClass& entry = classes[VQStringMatchNormalize(name)];
            // The flags of several tables add up: a Discogs style that is also an ID3v1 genre has
            // 0x0001 | 0x0100 = 0x0101.
            entry.flags |= flag;
            if (entry.name.empty()) entry.name = name;
        }
    }

    void complete(std::span<const std::string_view> names) {
        for (std::string_view name : names) {
            // A name that is an alias of another genre is offered under that genre's name, so
            // completion does not suggest both.
            if (const auto alias = findName(aliases, VQStringMatchNormalize(name)); !alias.empty())
                name = alias;
            if (isASCIIText(name)) completions.emplace(asLowerCase(name), name);
        }
    }
};

const Vocabulary& vocabulary() {
    // Built at the first call, by one thread even if several ask at once. It is never destroyed,
    // so the views taken from it stay valid while the program ends.
    static const auto* all = new Vocabulary;
    return *all;
}

GenreClass findClass(const std::string& key) {
    const auto& classes = vocabulary().classes;
    const auto entry = classes.find(key);
    return entry == classes.end() ? GenreClass() : entry->second;
}

// The part is searched for anywhere in a normalized word. An empty main genre ends the search
// without a result: zamrock has to stand before rock, or it would be found as Rock.
struct Keyword {
    std::string_view part, mainGenre;
};
// For words without an entry of their own; the first one decides. They stand here as names are compared,
// without the letter s.
constexpr Keyword keywords[] = {
    {"death", "Rock"},
    {"metal", "Rock"},
    {"punk", "Rock"},
    {"grunge", "Rock"},
    {"jazz", "Jazz"},
    {"zamrock", ""},
    {"rock", "Rock"},
    {"ambient", "Electronic"},
    {"pybient", "Electronic"},
    {"electro", "Electronic"},
    {"techno", "Electronic"},
    {"funk", "Funk / Soul"},
    {"oul", "Funk / Soul"},
    {"pop", "Pop"},
    {"folk", "Folk, World, & Country"},
    {"hiphop", "Hip-Hop"},
    {"blue", "Blues"},
};

struct Candidate {
    unsigned flags;
    std::string word, name;
};

// The word is kept as it came because the main genre is looked up by it, while the name is what
// gets shown. A word without flags gets capitals in place of a table's spelling.
Candidate candidateOf(const std::string& word) {
    const auto [flags, name] = VQGenreClassify(word);
    return {flags, word, flags ? std::string(name) : VQStringCapitalizeWords(word)};
}

void sortCandidates(std::vector<Candidate>& candidates) {
    std::ranges::stable_sort(candidates, [](const Candidate& a, const Candidate& b) {
        // A more general table outweighs all lower ones together, as 0x1000 is above 0x0111. Equal
        // flags go by name without regard to case.
        return a.flags != b.flags ? a.flags > b.flags : asLowerCase(a.name) < asLowerCase(b.name);
    });
}

// The main genre that the first known word implies, unless the words name it already.
std::string_view missingMainGenre(const std::vector<Candidate>& candidates) {
    for (const Candidate& candidate : candidates) {
        if (!candidate.flags) continue;
        const std::string_view genre = VQGenreFromStyle(candidate.word);
        const auto isGenre = [&](const Candidate& other) {
            return VQStringMatchFuzzy(other.word, genre, StringMatchSame);
        };
        // When the implied genre is empty or already in the list, the search goes on with the next
        // known word.
        if (!genre.empty() && std::ranges::none_of(candidates, isGenre)) return genre;
    }
    return {};
}

// Of names that differ only in case the first one stays, so the list must be sorted before. Names
// that hasNoValue() rejects are left out even without classifiedOnly.
std::vector<std::string> namesOf(const std::vector<Candidate>& candidates, bool classifiedOnly) {
    std::vector<std::string> names;
    for (const Candidate& candidate : candidates) {
        const auto isName = [&](const std::string& other) {
            return equalsIgnoringCase(other, candidate.name);
        };
        if ((classifiedOnly && !candidate.flags) || hasNoValue(candidate.name) ||
            std::ranges::any_of(names, isName))
            continue;
        names.push_back(candidate.name);
    }
    return names;
}

} // namespace

std::span<const std::string_view> VQGenreTableDiscogsGenres() {
    return discogsGenres;
}

std::span<const std::string_view> VQGenreTableDiscogsStyles() {
    return discogsStyles;
}

std::span<const std::string_view> VQGenreTableMusicBrainzGenres() {
    return musicBrainzGenres;
}

std::span<const std::string_view> VQGenreTableID3v1Genres() {
    return id3v1Genres;
}

GenreClass VQGenreClassify(std::string_view word) {
    const std::string_view alias = VQGenreResolveAlias(word);
    // The alias is normalized again, since the alias table holds genres as they are written and
    // the classes are keyed by normalized form. So "drum n bass" gets the flags and the name of
    // "Drum & Bass".
    return findClass(VQStringMatchNormalize(alias.empty() ? word : alias));
}

std::string_view VQGenreResolveAlias(std::string_view word) {
    return findName(vocabulary().aliases, VQStringMatchNormalize(word));
}

std::string_view VQGenreFromStyle(std::string_view word) {
    const std::string key = VQStringMatchNormalize(word);
    // The table of styles goes before the keywords, which only guess from a part of the word.
    if (const auto genre = findName(vocabulary().mainGenres, key); !genre.empty()) return genre;
    // Without this step the main genre "Rock" would reach the keyword rock and be named as its own
    // main genre.
    if (findClass(key).flags & kVQGenreClassDiscogsGenre) return {};
    // The order of the rows decides when several match: "electrofunk" contains both electro and
    // funk and gives Electronic, because electro stands first.
    const auto keyword =
        std::ranges::find_if(keywords, [&](const Keyword& row) { return key.find(row.part) != key.npos; });
    return keyword == std::end(keywords) ? std::string_view() : keyword->mainGenre;
}

std::vector<std::string> VQGenreNormalize(const std::vector<std::string>& words, unsigned normalizeFlags) {
    std::vector<Candidate> candidates;
    unsigned allFlags = 0;
    for (const std::string& word : words) allFlags |= candidates.emplace_back(candidateOf(word)).flags;
    // missingMainGenre() takes the first known word that implies something, so the sorting has to
    // come before it.
    sortCandidates(candidates);

    const bool hasMainGenre = allFlags & kVQGenreClassDiscogsGenre;
    if ((normalizeFlags & kVQGenreNormalizeAddMainGenre) &&
        (!hasMainGenre || (normalizeFlags & kVQGenreNormalizeAddMainGenreAlways))) {
        if (const std::string_view genre = missingMainGenre(candidates); !genre.empty()) {
            // Going through candidateOf() gives the added genre its flags, and the second sort
            // moves it to its place among the others instead of leaving it at the end.
            candidates.push_back(candidateOf(std::string(genre)));
            sortCandidates(candidates);
        }
    }

    const std::vector<std::string> names =
        namesOf(candidates, normalizeFlags & kVQGenreNormalizeClassifiedOnly);
    // With ClassifiedOnly and FallbackAll together, a list of unknown words comes back
    // capitalized. With ClassifiedOnly alone it comes back empty.
    return names.empty() && (normalizeFlags & kVQGenreNormalizeFallbackAll) ? namesOf(candidates, false)
                                                                            : names;
}

std::vector<std::string_view> VQGenreFindByPrefix(std::string_view prefix) {
    std::vector<std::string_view> names;
    // Each key starts with an empty prefix, so without this line the whole vocabulary would be
    // returned.
    if (prefix.empty()) return names;
    const std::string key = asLowerCase(prefix);
    const auto& completions = vocabulary().completions;
    // In a sorted map the keys with a common prefix stand side by side. The loop begins at the
    // first key not below the prefix and may stop at the first one that does not start with it.
    for (auto entry = completions.lower_bound(key);
         entry != completions.end() && entry->first.starts_with(key); ++entry)
        names.push_back(entry->second);
    return names;
}

std::vector<std::string_view> VQGenreAllNames() {
    std::vector<std::string_view> names;
    // The map is sorted by lower-case name, so no further sorting is needed.
    for (const auto& [key, name] : vocabulary().completions) names.push_back(name);
    return names;
}

} // namespace lorimel

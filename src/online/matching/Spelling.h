#pragma once

#include <string>
#include <string_view>

namespace lorimel {

// What a name says, however it is written.

enum class Fit {
    Contrary, // another name
    Silent,   // one of them says nothing
    Alike,    // misspelt or cut off, perhaps
    Same,     // but for case, accents, signs and abbreviations
};

// "harbourbandlivept2" for "The Harbour Band: Live, Part 2", "strasse" for "Straße". Of a name of signs alone
// these signs.
std::string lettersOf(std::string_view name);

// "Track 07", "Unknown Artist" in all languages: what programs write for want of a name.
bool standsForNoName(std::string_view name);

Fit fitOfNames(std::string_view own, std::string_view known);
// Guests may be missing on either side.
Fit fitOfCredits(std::string_view own, std::string_view known);
// Remarks on guests and remasters say nothing about a title, those on versions do.
Fit fitOfTitles(std::string_view own, std::string_view known);
// "Hits (Deluxe)" is an edition of "Hits", "Hits (Live)" is none.
Fit fitOfAlbumNames(std::string_view own, std::string_view known);
// Only remarks on discs and files say nothing about an edition: "Hits [Disc 2]".
Fit fitOfEditionNames(std::string_view own, std::string_view known);

} // namespace lorimel

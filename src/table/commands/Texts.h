#pragma once

#include "commands/Table.h"

namespace lorimel {

// Mends the texts of the selected cells. With a single cell selected, each of them offers to take all first.

void fixEncoding(Table& table, int encoding); // a number for `VQStringEncodingRoundTrip`
void changeCase(Table& table, int letterCase);
void removeExtraSpaces(Table& table);
void removeExtraCharacters(Table& table);

enum LetterCase : int {
    SentenceCase = 10001,
    CapitalizedWords = 10002, // as any other number
    LowerCase = 10003,
    UpperCase = 10004,
    TitleCase = 10005,
};

} // namespace lorimel

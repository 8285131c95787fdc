#pragma once

#include "commands/Table.h"

namespace lorimel {

// Mends the texts of the selected cells. With a single cell selected, each of them offers to take all first.

// The name of an encoding: "KOI8-R".
struct Encoding {
    consteval Encoding(const char* text) {
        for (char* each = name; *text;) *each++ = *text++;
    }
    char name[16] = {};
};
void fixEncoding(Table& table, Encoding encoding); // reads their bytes again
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

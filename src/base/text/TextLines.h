#pragma once

#include <QString>
#include <cstddef>
#include <functional>
#include <string>
#include <string_view>

namespace lorimel {

// The lines of a text, whatever line breaks it has.

QString VQTextFirstLine(const QString& text);
bool VQTextIsMultiline(const QString& text); // white space around it does not count
QString textInOneLine(QString text);         // a blank in place of each line break
std::string textInOneLine(std::string text); // of any encoding; for files, so also of what rings a bell
// What a terminal would obey is replaced, in UTF-8; tabs stay.
std::string withoutTerminalCodes(std::string text, char substitute);
QString trimLineBreaks(const QString& text); // at both ends; other white space stays

enum class LineBlanks { Trim, Keep };

// Calls the handler with each line of the text, empty ones too, until it answers false. Lines end with the
// given character; for '\n' that may also be CR LF, or CR alone. Answers how often the handler answered
// true.
std::size_t VQTextForEachLine(std::string_view text, char lineCharacter, LineBlanks blanks,
                              const std::function<bool(std::string_view line)>& handler);

} // namespace lorimel

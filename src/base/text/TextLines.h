#pragma once

#include <QString>
#include <string>

namespace lorimel {

// The lines of a value, whatever line breaks it has.

QString VQTextFirstLine(const QString& text);
bool VQTextIsMultiline(const QString& text); // white space around it does not count
QString textInOneLine(QString text);         // a blank in place of each line break
std::string textInOneLine(std::string text); // of any encoding; for files, so also of what rings a bell
// What a terminal would obey is replaced, in UTF-8; tabs stay.
std::string withoutTerminalCodes(std::string text, char substitute);
QString trimLineBreaks(const QString& text); // at both ends; other white space stays

} // namespace lorimel

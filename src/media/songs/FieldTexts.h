#pragma once

#include <QDateTime>
#include <QString>
#include <optional>

namespace lorimel {

// Between what a user types, what a cell shows and what a tag holds. Every text may be empty, which stands
// for no value.

// As the user's language writes it, else with a decimal point: "1,500" is 1500 in English, "120,5" is 120.5
// in German. Nothing when the text is no number.
std::optional<double> parseRecordNumber(const QString& text);

QString convertNumericString(const QString& text);                      // "4" for "04", empty below 1
QString convertFloatStringPositiveNoTrailingZeros(const QString& text); // "120.5" for "120.50"

// Any text sets a flag, "0" and "No" too.
QString boolStringValueToCellText(const QString& value); // "Y"
QString cellTextToBoolStringValue(const QString& text);  // "1"

QString tunesAdvisoryToCellText(const QString& value);     // "E" explicit, "C" clean
QString cellTextToTunesAdvisoryValue(const QString& text); // "1" and "2"

// "2019-03-07" or "2019-03-07T14:05:09Z"; empty when the text is no date.
QString VQNSDateStringNormalize(const QString& text);

// "Mar 7, 2019 2:05 PM", as the user's language writes it; empty for 0.
QString recordDateText(qint64 secondsSince1970);

} // namespace lorimel

/*
 * Converts between the values kept in tags and the texts shown in cells: numbers, yes or no,
 * advisories and dates. The conversions are independent of each other, apart from the number
 * formats, which share one parser. Date texts are put together from cached parts, because they are
 * asked for in bulk.
 */
#include "tags/FieldTexts.h"

#include <QHash>
#include <QLocale>
#include <QRegularExpression>
#include <QTimeZone>
#include <algorithm>
#include <vector>

#include "tags/TagDates.h"
#include "tags/TagText.h"

using namespace Qt::StringLiterals;

namespace {

qint64 integer(const QString& text) {
    return VQIntParse(text.toStdString());
}

QChar firstLetter(const QString& text) {
    return text.isEmpty() ? QChar() : text.front().toUpper();
}

// Qt has a short form, all in numbers, and a long one with the weekday and the whole name of the month.
QString mediumDateFormat(const QLocale& locale) {
    // Takes the commas and spaces around the weekday along: "dddd, MMMM d, yyyy" ends up as "MMM
    // d, yyyy".
    static const QRegularExpression weekday(u"[,،]?\\s*dddd\\s*[,،]?\\s*"_s);
    return locale.dateFormat(QLocale::LongFormat).remove(weekday).replace(u"MMMM"_s, u"MMM"_s);
}

// Seconds east of Greenwich. Qt looks into a file for each date, or waits for a lock.
qint64 offsetOfLocalTime(qint64 secondsSince1970) {
    // Read once, so a time zone changed while the program runs has no effect here.
    static const QTimeZone zone = QTimeZone::systemTimeZone();
    struct Change {
        qint64 time;
        int offset;
    };
    static const std::vector<Change> changes = [] {
        std::vector<Change> all;
        const QDateTime first(QDate(1970, 1, 1), {}, Qt::UTC), last(QDate(2100, 1, 1), {}, Qt::UTC);
        for (const QTimeZone::OffsetData& change : zone.transitions(first, last))
            all.push_back({change.atUtc.toSecsSinceEpoch(), change.offsetFromUtc});
        return all;
    }();
    // Finds the first change after the given time; the one before it holds, and a change counts
    // from its very second.
    const auto next = std::ranges::upper_bound(changes, secondsSince1970, {}, &Change::time);
    if (next != changes.begin()) return std::prev(next)->offset;
    // For times before the first change, and for zones without any.
    return zone.offsetFromUtc(QDateTime::fromSecsSinceEpoch(secondsSince1970, Qt::UTC));
}

} // namespace

std::optional<double> VQRecordNumberParse(const QString& text) {
    bool isNumber = false;
    if (const int whole = text.toInt(&isNumber); isNumber) return whole; // without asking for the language
    // The user's language goes first, then the C locale: in French "1,5" is read here and "1.5" by
    // the next line.
    double number = QLocale().toDouble(text.trimmed(), &isNumber);
    if (!isNumber) number = QLocale::c().toDouble(text.trimmed(), &isNumber);
    return isNumber ? std::optional(number) : std::nullopt;
}

QString convertNumericString(const QString& text) {
    // Text that is no number counts as 0 and gives an empty text, as does "0.5"; "7.9" gives "7".
    // The upper bound keeps the cast within the range of int.
    const double number = VQRecordNumberParse(text).value_or(0);
    return number >= 1 && number <= std::numeric_limits<int>::max() ? QString::number(int(number))
                                                                    : QString();
}

QString convertFloatStringPositiveNoTrailingZeros(const QString& text) {
    return QString::fromStdString(VQDoubleFormat(VQRecordNumberParse(text).value_or(0)));
}

QString boolStringValueToCellText(const QString& value) {
    // Off is an empty value, which is also what cellTextToBoolStringValue returns for it.
    return value.isEmpty() ? QString() : u"Y"_s;
}

QString cellTextToBoolStringValue(const QString& text) {
    return integer(text) != 0 || text.compare("Y"_L1, Qt::CaseInsensitive) == 0 ? u"1"_s : QString();
}

QString tunesAdvisoryToCellText(const QString& value) {
    const qint64 number = integer(value);
    // Every number above 1 shows as C, but C is written back as "2": a stored 4 does not survive
    // the round trip.
    if (number > 0) return number == 1 ? u"E"_s : u"C"_s;
    const QChar letter = firstLetter(value.trimmed());
    return letter == u'E' || letter == u'C' ? QString(letter) : QString();
}

QString cellTextToTunesAdvisoryValue(const QString& text) {
    const qint64 number = integer(text);
    const QChar letter = firstLetter(text.trimmed());
    if (number == 1 || letter == u'E') return u"1"_s;
    return number == 2 || letter == u'C' ? u"2"_s : QString();
}

QString VQNSDateStringNormalize(const QString& text) {
    return QString::fromStdString(VQDateNormalize(text.toStdString()));
}

QString VQDateToISO8601String(const QDateTime& date) {
    return VQNSDateStringNormalize(date.toString(u"yyyy-MM-ddTHH:mm:ss"_s));
}

// Sorting, searching and exporting ask for the dates of all songs: many have the same day.
QString VQRecordDateText(qint64 secondsSince1970) {
    // Zero stands for no date.
    if (secondsSince1970 == 0) return {};
    static const QLocale locale;
    static const QString dateFormat = mediumDateFormat(locale),
                         timeFormat = locale.timeFormat(QLocale::ShortFormat);
    // One cache for each thread, so no lock is needed. Texts of minutes number 1440 at most.
    thread_local QHash<qint64, QString> days, minutes;
    const auto text = [](QHash<qint64, QString>& known, qint64 key, const auto& make) {
        QString& text = known[key];
        // A key that is new to the hash comes with a null string, the sign that its text is still
        // to be made.
        if (text.isNull()) text = make();
        return text;
    };
    constexpr qint64 secondsOfDay = 86'400;
    // A local time of 90,061 seconds gives minute 61 and day 1, so 01:01 on 2 January 1970.
    const qint64 local = secondsSince1970 + offsetOfLocalTime(secondsSince1970);
    const qint64 minute = (local % secondsOfDay + secondsOfDay) % secondsOfDay / 60;
    const qint64 day = (local - minute * 60) / secondsOfDay;
    return text(days, day, [&] { return locale.toString(QDate(1970, 1, 1).addDays(day), dateFormat); }) +
           u' ' + text(minutes, minute, [&] {
               return locale.toString(QTime(int(minute / 60), int(minute % 60)), timeFormat);
           });
}

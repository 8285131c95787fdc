/*
 * Converts field values between typed text, cell text and tag text, and writes dates for display.
 * The conversions are plain functions that keep nothing and give an empty text for what they
 * cannot use. The dates work differently: time zone changes, formats and the texts of all minutes
 * are prepared at the first call and then only read, while each thread remembers the days it has
 * already written.
 */
#include "songs/FieldTexts.h"

#include <QHash>
#include <QLocale>
#include <QRegularExpression>
#include <QTimeZone>
#include <algorithm>
#include <vector>

#include "tags/TagDates.h"
#include "tags/TagText.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

qint64 integer(const QString& text) {
    return parseInt(text.toStdString());
}

QChar firstLetter(const QString& text) {
    return text.isEmpty() ? QChar() : text.front().toUpper();
}

// Qt has a short form, all in numbers, and a long one with the weekday and the whole name of the month.
QString mediumDateFormat(const QLocale& locale) {
    // "dddd, MMMM d, yyyy" becomes "MMM d, yyyy": the weekday goes together with the commas and
    // spaces around it.
    static const auto& weekday = *new QRegularExpression(u"[,،]?\\s*dddd\\s*[,،]?\\s*"_s);
    return locale.dateFormat(QLocale::LongFormat).remove(weekday).replace(u"MMMM"_s, u"MMM"_s);
}

// Seconds east of Greenwich. Qt looks into a file for each date, or waits for a lock.
qint64 offsetOfLocalTime(qint64 secondsSince1970) {
    struct Change {
        qint64 time;
        int offset;
    };
    static const auto& changes = *[] {
        const QTimeZone zone = QTimeZone::systemTimeZone();
        const QDateTime first = QDate(1970, 1, 1).startOfDay(QTimeZone::utc()),
                        last = QDate(2100, 1, 1).startOfDay(QTimeZone::utc());
        // The first entry is the offset at the start of 1970, so the list is never empty, even for
        // a zone without changes.
        auto* all = new std::vector<Change>{{first.toSecsSinceEpoch(), zone.offsetFromUtc(first)}};
        for (const QTimeZone::OffsetData& change : zone.transitions(first, last))
            all->push_back({change.atUtc.toSecsSinceEpoch(), change.offsetFromUtc});
        return all;
    }();
    // Finds the first change after the given time; the one before it is in force. Times before
    // 1970 get the first offset, and those after the last change keep that one.
    const auto next = std::ranges::upper_bound(changes, secondsSince1970, {}, &Change::time);
    return next == changes.begin() ? next->offset : std::prev(next)->offset;
}

} // namespace

std::optional<double> parseRecordNumber(const QString& text) {
    bool isNumber = false;
    if (const int whole = text.toInt(&isNumber); isNumber) return whole; // without asking for the language
    double number = QLocale().toDouble(text.trimmed(), &isNumber);
    // "120.5" is no German number, as the point separates thousands there, so it is read here.
    // "1.500" never comes this far in German: it is 1500.
    if (!isNumber) number = QLocale::c().toDouble(text.trimmed(), &isNumber);
    return isNumber ? std::optional(number) : std::nullopt;
}

QString convertNumericString(const QString& text) {
    const double number = parseRecordNumber(text).value_or(0);
    // The range is checked before the cast, which is undefined for a double that does not fit.
    // Fractions are cut off: "4.7" gives "4".
    return number >= 1 && number <= std::numeric_limits<int>::max() ? QString::number(int(number))
                                                                    : QString();
}

QString convertFloatStringPositiveNoTrailingZeros(const QString& text) {
    return QString::fromStdString(VQDoubleFormat(parseRecordNumber(text).value_or(0)));
}

QString boolStringValueToCellText(const QString& value) {
    return value.isEmpty() ? QString() : u"Y"_s;
}

QString cellTextToBoolStringValue(const QString& text) {
    // Unlike the other direction, this wants a number other than 0 or a "Y" in either case.
    return integer(text) != 0 || text.compare("Y"_L1, Qt::CaseInsensitive) == 0 ? u"1"_s : QString();
}

QString tunesAdvisoryToCellText(const QString& value) {
    const qint64 number = integer(value);
    // Any number above 1 counts as "C" here, while the way back takes only 2. Words go by their
    // first letter.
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

// Sorting, searching and exporting ask for the dates of all songs: many have the same day.
QString recordDateText(qint64 secondsSince1970) {
    if (secondsSince1970 == 0) return {};
    constexpr qint64 secondsOfDay = 86'400;
    static const auto& locale = *new QLocale;
    static const auto& dateFormat = *new QString(mediumDateFormat(locale));
    static const auto& minutes = *[] {
        const QString format = u' ' + locale.timeFormat(QLocale::ShortFormat).remove(u":ss"_s);
        auto* texts = new QStringList;
        for (int minute = 0; minute < secondsOfDay / 60; ++minute)
            texts->append(locale.toString(QTime(minute / 60, minute % 60), format));
        return texts;
    }();
    // One for each thread, so no lock is needed.
    thread_local QHash<qint64, QString> days;

    const qint64 local = secondsSince1970 + offsetOfLocalTime(secondsSince1970);
    // Division rounds towards zero, so times before 1970 need one day less: -1 is day -1, and its
    // minute is 1439, which is 23:59.
    const qint64 day = local / secondsOfDay - (local % secondsOfDay < 0);
    QString& date = days[day];
    if (date.isNull()) date = locale.toString(QDate(1970, 1, 1).addDays(day), dateFormat);
    // In UTC, 1551967500 is day 17962 with 50700 seconds left, hence minute 845, which is 14:05.
    return date + minutes[(local - day * secondsOfDay) / 60];
}

} // namespace lorimel

#include "tags/FieldTexts.h"

#include <QLocale>
#include <QRegularExpression>
#include <QTimeZone>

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
    static const QRegularExpression weekday(u"[,،]?\\s*dddd\\s*[,،]?\\s*"_s);
    QString format = locale.dateFormat(QLocale::LongFormat);
    format.remove(weekday).replace(u"MMMM"_s, u"MMM"_s);
    return format + u' ' + locale.timeFormat(QLocale::ShortFormat);
}

} // namespace

std::optional<double> VQRecordNumberParse(const QString& text) {
    bool isNumber = false;
    if (const int whole = text.toInt(&isNumber); isNumber) return whole; // without asking for the language
    double number = QLocale().toDouble(text.trimmed(), &isNumber);
    if (!isNumber) number = QLocale::c().toDouble(text.trimmed(), &isNumber);
    return isNumber ? std::optional(number) : std::nullopt;
}

QString convertNumericString(const QString& text) {
    const double number = VQRecordNumberParse(text).value_or(0);
    return number >= 1 && number <= std::numeric_limits<int>::max() ? QString::number(int(number))
                                                                    : QString();
}

QString convertFloatStringPositiveNoTrailingZeros(const QString& text) {
    return QString::fromStdString(VQDoubleFormat(VQRecordNumberParse(text).value_or(0)));
}

QString boolStringValueToCellText(const QString& value) {
    return value.isEmpty() ? QString() : u"Y"_s;
}

QString cellTextToBoolStringValue(const QString& text) {
    return integer(text) != 0 || text.compare("Y"_L1, Qt::CaseInsensitive) == 0 ? u"1"_s : QString();
}

QString tunesAdvisoryToCellText(const QString& value) {
    const qint64 number = integer(value);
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

QString VQRecordDateText(qint64 secondsSince1970) {
    if (secondsSince1970 == 0) return {};
    static const QLocale locale;
    static const QString format = mediumDateFormat(locale);
    static const QTimeZone zone = QTimeZone::systemTimeZone(); // without it each date looks at a file
    return locale.toString(QDateTime::fromSecsSinceEpoch(secondsSince1970, zone), format);
}

#pragma once

#include <QRegularExpression>
#include <QString>
#include <bitset>
#include <string_view>
#include <vector>

namespace lorimel {

// What the names of songs and folders are made of.

// A pattern for names, whatever their case. Only texts with one of the needed characters are searched. One
// that lasts is never destroyed, since workers may read at the end of the program.
class Pattern {
  public:
    explicit Pattern(const QString& text, std::string_view needed = {});
    QRegularExpressionMatch in(const QString& text, qsizetype start = 0) const;
    bool isIn(const QString& text) const { return in(text).hasMatch(); }

    static constexpr std::string_view digits = "0123456789";
    static constexpr QStringView year = uR"(\b((?:19|20)\d\d)\b)";

  private:
    const QRegularExpression m_expression;
    std::bitset<128> m_needed;
};

// A name, and what was written beside it.
struct BareName {
    QString name;
    int year = 0, disc = 0;

    // Takes a remark off, unless the name is nothing else.
    bool take(const Pattern& remark);
    // "[2014, MP3, 320]", "(Disc 1 of 2)", "(Official Video)"
    bool takeBrackets();
    // Keeps the year and the disc that a remark tells.
    void note(const QString& remark);
};
// "Night Drive" for "1998 - Night Drive CD2 [FLAC]", and nothing for "CD2".
BareName bareFolder(const QString& folder);

// The number in front of a file's name: 7 for "07 - Title" and "2-07 Title", where 2 is the disc. The name
// begins behind `length`.
struct FrontNumber {
    qsizetype length = 0;
    int disc = 0, track = 0;
};
FrontNumber frontNumberOf(const QString& file, bool isInAlbum);

// The parts of "Artist - Album - Title". Nothing in brackets or quotes separates.
struct NamePart {
    qsizetype start;
    QString text;
};
std::vector<NamePart> partsOf(const QString& name);

// With blanks in place of the underscores and dots of "low_tide" and "The.Low.Tide".
QString withBlanks(const QString& name);

// Without the dashes and commas around it.
QString withoutSigns(const QString& name);

// Whether two names have the same letters and digits.
bool isSameName(const QString& a, const QString& b);

} // namespace lorimel

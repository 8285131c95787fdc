/*
 * Takes the names of files and folders apart with regular expressions. A Pattern first looks for
 * characters without which it can't match, then runs its expression. A BareName shrinks step by
 * step: take() cuts one match out and hands it to note(), which keeps year and disc. readFolder()
 * runs these steps in a fixed order, and bareFolder() remembers its answers. For files,
 * frontNumberOf() reads the number and partsOf() cuts at dashes, slashes and bars.
 */
#include "loadtags/NamePieces.h"

#include <QCache>
#include <QStringList>
#include <algorithm>

#include "matching/Spelling.h"
#include "text/Dates.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr auto digits = Pattern::digits;
// Pieces of larger expressions, hence without anchors. oneDisc has one capturing group, as
// Pattern::year has, and the others have none: note() reads group 1, and readFolder() counts on
// the year being group 3 of its scene pattern.
constexpr QStringView
    // "CD2", "Disc Two", "Disk 1 of 2"
    oneDisc = uR"(\b(?:cd|dis[ck])[ .#]*(\d{1,2}|one|two|three|four|five|six)\b(?: ?(?:of|/) ?\w+)?)",
    // What is said of a file instead of its music.
    amounts =
        uR"(\d+(?:\.\d)? ?(?:kbps|kbit/s|kb|k|khz|bits?|cds?|lps?|discs?)|(?:16|24|44(?:\.1)?|48|88|96))",
    qualities = u"128|160|192|224|256|320|kbps|khz|bit|vbr|cbr|v0|v2|lossless|hi-?res|hd|hq|4k|1080p|720p",
    sources =
        u"mp3|flac|alac|aac|m4a|ogg|opus|ape|wav|wma|dsd|web(?:-?dl|-?rip)?|(?:cd|vinyl)-?rip|vinyl|cds?|lp",
    uploads =
        u"official|lyrics?|music|video|audio|visuali[sz]er|explicit|retail|promo|copy|[1-9]|"
        // the name of a film on the web, such as dQw4w9WgXcQ
        uR"((?-i:(?=[\w-]*(?:\d|[a-z][A-Z]))[\w-]{11}))";

// What a file system did not take, where a name with blanks has an underscore: "Why_", "Part 1_ Rain",
// "24_7".
QChar signAt(const QString& name, qsizetype index) {
    const auto at = [&](qsizetype i) { return i >= 0 && i < name.size() ? name[i] : QChar(); };
    const QChar before = at(index - 1), next = at(index + 1), afterNext = at(index + 2);
    constexpr qsizetype longestTrack = 2;
    // In "Open 24_7" the sign is at index 7 and becomes a slash. In "07_99 Kites" it is at index
    // 2, where the digits before it may be a track number, so it ends as a blank.
    if (before.isDigit() && next.isDigit() && index > longestTrack) return u'/';
    if (!before.isLetterOrNumber()) return u' ';
    if (next.isNull() || (next == u' ' && (afterNext == u'(' || afterNext == u'['))) return u'?';
    return next == u' ' && afterNext.isLetterOrNumber() ? u':' : u' ';
}

} // namespace

// The needed characters must be ASCII, as the bitset has 128 places and set() throws beyond them.
// Each possible match must contain one of them, or in() loses it. They are compared with case,
// unlike the expression, which is why "dD" is given for a disc.
Pattern::Pattern(const QString& text, std::string_view needed)
    : m_expression(
          text, QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption) {
    for (const char c : needed) m_needed.set(c);
}

QRegularExpressionMatch Pattern::in(const QString& text, qsizetype start) const {
    const auto isNeeded = [this](QChar c) { return c.unicode() < m_needed.size() && m_needed[c.unicode()]; };
    return m_needed.none() || std::ranges::any_of(text, isNeeded) ? m_expression.match(text, start)
                                                                  : QRegularExpressionMatch();
}

// The match gives way to a blank, so that the words on both sides don't grow together. When
// nothing but signs would be left, it returns before note(), and name, year and disc stay as they
// were.
bool BareName::take(const Pattern& remark) {
    const auto match = remark.in(name);
    if (!match.hasMatch()) return false;
    // A name of nothing but remarks is a name all the same.
    const QString rest =
        withoutSigns(QString(name).replace(match.capturedStart(), match.capturedLength(), u" "_s));
    if (rest.isEmpty()) return false;
    note(match.captured());
    name = rest.simplified();
    return true;
}

bool BareName::takeBrackets() {
    // Each entry between the brackets must be a known remark, so "(Live 2014)" stays whole while
    // "[2014, MP3]" goes.
    static const auto& brackets =
        *new Pattern(uR"([(\[{][\s,;./+-]*(?>(?:%1|%2|%3|%4|%5|%6)\b[\s,;./+-]*)++[)\]}])"_s.arg(
                         oneDisc, Pattern::year, amounts, qualities, sources, uploads),
                     "([{");
    bool isFound = false;
    while (take(brackets)) isFound = true;
    return isFound;
}

void BareName::note(const QString& remark) {
    static const auto &aYear = *new Pattern(Pattern::year.toString(), digits),
                      &aDisc = *new Pattern(oneDisc.toString(), "dD");
    static const auto& words =
        *new QStringList{u"one"_s, u"two"_s, u"three"_s, u"four"_s, u"five"_s, u"six"_s};
    // For "2" toInt() gives 2 and the list -1 + 1 = 0; for "two" they give 0 and 1 + 1 = 2, so the
    // larger one is right. A later disc replaces an earlier one, whereas the first plausible year
    // stays.
    if (const QString number = aDisc.in(remark).captured(1).toLower(); !number.isEmpty())
        disc = std::max<int>(number.toInt(), words.indexOf(number) + 1);
    const int found = aYear.in(remark).captured(1).toInt();
    if (year == 0 && VQYearIsPlausible(found)) year = found;
}

namespace {

BareName readFolder(const QString& name) {
    static const auto &
        scene = *new Pattern(
           uR"(^([^\s-]+)-(\S+?)(?:-(?:\([^)]*\)|(?-i:[A-Z0-9]*[A-Z][A-Z0-9]*)))*-%1(?:-(?!(?:19|20)\d\d\b)\w+){0,3}$)"_s
               .arg(Pattern::year),
           digits),
       &discBehind = *new Pattern(uR"((?:^%1.*|[\s,-]+%1(?:\s*[-:(].*)?)$)"_s.arg(oneDisc), "dD"),
       &yearInFront = *new Pattern(
           uR"(^%1(?:[-.]\d\d){0,2}(?:\s*-\s*|[\s.]+)(?!\d{4}\b)(?=[^\s(\[]))"_s.arg(Pattern::year), digits),
       &yearBehind = *new Pattern(
           uR"((?<=[^\s-]{3})(?<!\bfrom|\bof|\bin|\bsince|\bto)\s%1$)"_s.arg(Pattern::year), digits),
       // "[WIGLP123]", but not "(BWV 988)"
           &catalogue = *new Pattern(uR"(\s[(\[{](?!BWV)(?-i:[A-Z]{2,}[- ]?\d{2,}[A-Z]*)[)\]}])"_s, "([{"),
       &filesBehind =
           *new Pattern(uR"((?:[\s-]+(?:mp3|flac|alac|lossless|320|\d{3} ?kbps|v0|vbr|web|cd-?rip)\b)+$)"_s),
       &discography = *new Pattern(uR"([\s,-]+(?:complete )?discography$)"_s, "dD"),
       &order = *new Pattern(uR"(^0\d+[\s.-]+(?=\S))"_s, "0");
    BareName folder{name};
    // "Low_Gods-Night_Drive-WEB-2014-ABC" becomes "Low_Gods - Night_Drive" with the year 2014.
    // Dots have to be replaced here, because withBlanks() leaves them alone once the name has a
    // blank.
    if (const auto match = scene.in(name); match.hasMatch()) {
        folder.note(match.captured(3));
        folder.name = match.captured(1) + u" - "_s + match.captured(2);
        if (!name.contains(u'_')) folder.name.replace(u'.', u' ');
    }
    folder.name = withBlanks(folder.name);
    folder.take(catalogue);
    // The single | makes both removals run, where || could skip one. Brackets that told a disc
    // don't count as a sign of files, so in "Night Drive 2014 (CD2)" the year is noted but stays
    // in the name.
    const bool isOfFiles = (folder.takeBrackets() && !folder.disc) | folder.take(filesBehind);
    // Cut off without take(), since "CD2" alone must leave an empty name. What follows the disc
    // goes as well: "Night Drive CD2 - Bonus" becomes "Night Drive".
    if (const auto match = discBehind.in(folder.name); match.hasMatch()) {
        folder.note(match.captured());
        folder.name.truncate(match.capturedStart());
    }
    // "Alive 2007" is called so, "Low Gods 2014 [MP3]" is not.
    if (!folder.take(yearInFront) && !(isOfFiles && folder.take(yearBehind)))
        folder.note(yearBehind.in(folder.name).captured());
    folder.take(discography);
    folder.take(order);
    return folder;
}

} // namespace

BareName bareFolder(const QString& name) {
    constexpr int mostFolders = 64; // the next song mostly lies in the same ones
    // One cache per thread needs no lock. It owns its entries and may delete them on a later
    // insert, so callers get a copy.
    thread_local QCache<QString, BareName> known(mostFolders);
    if (const BareName* folder = known.object(name)) return *folder;
    BareName folder = readFolder(name);
    known.insert(name, new BareName(folder));
    return folder;
}

FrontNumber frontNumberOf(const QString& file, bool isInAlbum) {
    // The first number of each is the disc, the second one the track.
    const auto make = [](const QString& ofAlbums) {
        // The (?|...) around the alternatives numbers the groups of each from 1, and an empty ()
        // holds the place of a missing disc. The first alternative that fits wins: "2-07 Title"
        // gives disc 2 and track 7. The lookahead at the end refuses what goes on like a sum or a
        // list, so "4 + 4" has no number.
        const QString separator = uR"((?:[\s_]*(?:[.)](?!\.)|-)[\s_]*|[\s_]+))"_s,
                      everywhere =
                          uR"(d(\d)t(\d\d)%1)"
                          uR"(|()[(\[](\d{1,2})[)\]][\s_.-]*)"
                          uR"(|(?:cd ?|d)?0?([1-9])[-.](\d\d)(?![-.]\d)%1)"
                          uR"(|cd ?([1-9]) - (\d\d)%1|([1-9]) - (0\d)%1)"
                          uR"(|()#(\d{1,3})%1)"
                          uR"(|()#?(0\d{1,2})(?: of \d+)?(?:%1|(?=\p{L})))"
                          uR"(|()(\d{1,2})(?!-\d|\.\d)(?: of \d+)?[\s_]*(?:[.)](?!\.)|-)[\s_]*)"
                          uR"(|()([12]\d)[\s_]+)"_s;
        return new Pattern(uR"(^[\s_]*(?|%1)(?=$|[^\s+,=/&]))"_s.arg((everywhere + ofAlbums).arg(separator)),
                           digits);
    };
    // "9 Kites", "09", "109 Kites" of the first disc, "B2 Kites" of a record
    static const auto &anywhere = *make({}),
                      &inAlbum =
                          *make(uR"(|()(\d)[\s_]+|()(\d{1,2})$|([1-5])(0[1-9]|[12]\d)%1|()()[A-D]0?\d%1)"_s);
    // "Track 07", in all languages
    static const auto& noName = *new Pattern(uR"(^(\D+?)[\s_]*(\d{1,3})(?:$|[\s_]*[.-][\s_]*))"_s, digits);
    // Tried first, because the word belongs to the length: if "Track07" stands for no name, "Track
    // 07 - Kites" gives length 11 and track 7.
    if (const auto match = noName.in(file);
        match.hasMatch() && standsForNoName((match.captured(1) + match.captured(2)).toStdString()))
        return {match.capturedLength(), 0, match.captured(2).toInt()};
    const auto match = (isInAlbum ? inAlbum : anywhere).in(file);
    return {match.capturedLength(), match.captured(1).toInt(), match.captured(2).toInt()};
}

bool isSameName(const QString& a, const QString& b) {
    return a == b || lettersOf(a.toStdString()) == lettersOf(b.toStdString());
}

std::vector<NamePart> partsOf(const QString& name) {
    // Brackets and quotes are matched and then thrown away by (*SKIP)(*FAIL), which resumes the
    // search behind them. A dash needs a blank in front, so "Lo-Fi" stays whole.
    static const auto& separator = *new Pattern(
        uR"((?:\([^)]*\)|\[[^]]*\]|\{[^}]*\}|"[^"]*")(*SKIP)(*FAIL)|\s+-\s*|\s+/\s+|\s*\|\s*)"_s, "-/|");
    std::vector<NamePart> parts;
    qsizetype start = 0;
    const auto add = [&](qsizetype end) {
        if (end > start) parts.push_back({start, name.sliced(start, end - start)});
    };
    for (auto match = separator.in(name); match.hasMatch(); match = separator.in(name, start)) {
        add(match.capturedStart());
        start = match.capturedEnd();
    }
    add(name.size());
    return parts;
}

QString withBlanks(const QString& written) {
    static const auto &dots =
                          *new Pattern(uR"(^[^\s_]*(?:\d\d|\p{L}{2,})\.\p{L}{2,}\.\p{L}{2,}[^\s_]*$)"_s, "."),
                      &quoted = *new Pattern(uR"((?<!\w)_([^_]+)_(?!\w))"_s, "_");
    QString name = written;
    if (dots.isIn(name)) name.replace(u'.', u' ');
    // Read before the loop, as the first replaced underscore would make a blank and change how the
    // later ones are read.
    const bool hasBlanks = name.contains(u' ');
    if (const auto match = quoted.in(name); hasBlanks && match.hasMatch())
        name[match.capturedStart()] = name[match.capturedEnd() - 1] = u'"';
    for (qsizetype i = 0; i < name.size(); ++i)
        if (name[i] == u'_') name[i] = hasBlanks ? signAt(name, i) : QChar(u' ');
    return name.simplified();
}

QString withoutSigns(const QString& name) {
    const auto isSign = [](QChar c) { return c.isSpace() || u",=-"_s.contains(c); };
    const auto start = std::ranges::find_if_not(name, isSign);
    // Stops at start, so a name of nothing but signs gives an empty string, on which take()
    // relies.
    auto end = name.end();
    while (end != start && isSign(*(end - 1))) --end;
    return QString(start, end - start);
}

} // namespace lorimel

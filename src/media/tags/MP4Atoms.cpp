#include "tags/MP4Atoms.h"

#include <algorithm>
#include <stdexcept>

#include "tags/Bytes.h"
#include "tags/TagPadding.h"

namespace lorimel {

using TagLib::ByteVector;

namespace {

constexpr long headSize = 8, longHeadSize = 16;
constexpr long smallestTable = 20; // fewer bytes that are no atom hold nothing

std::int64_t readNumber(const ByteVector& bytes, unsigned offset, unsigned width) {
    return width == 8 ? bytes.toLongLong(offset) : bytes.toUInt(offset, width);
}

ByteVector renderNumber(std::int64_t value, unsigned width) {
    if (width == 4 && (value < 0 || value > 0xFFFFFFFF))
        throw FileError("The file is too large for its format.");
    return width == 8 ? ByteVector::fromLongLong(value) : ByteVector::fromUInt(unsigned(value));
}

bool isFree(const MP4Atoms::Atom& atom) {
    return atom.type == "free" || atom.type == "skip";
}

bool isContainer(const MP4Atoms::Atom& atom, int depth) {
    static constexpr std::string_view containers[] = {"moov", "trak", "udta", "meta",
                                                      "ilst", "mdia", "minf", "stbl"};
    constexpr int deepest = 5; // moov, trak, mdia, minf, stbl
    return depth < deepest && std::ranges::find(containers, viewOf(atom.type)) != std::end(containers);
}

// Offsets among other numbers.
struct Table {
    unsigned count = 0, first = 0, width = 0, stride = 0;
};

// True when an offset had to be changed.
bool moveTable(ByteVector& content, const Table& table, long behind, long delta) {
    bool isChanged = false;
    std::size_t position = table.first;
    for (unsigned i = 0; i < table.count && position + table.width <= content.size();
         ++i, position += table.stride) {
        const std::int64_t offset = readNumber(content, unsigned(position), table.width);
        if (offset < behind) continue;
        const ByteVector moved = renderNumber(offset + delta, table.width);
        std::copy(moved.begin(), moved.end(), content.begin() + position);
        isChanged = true;
    }
    return isChanged;
}

} // namespace

ByteVector MP4Atoms::makeAtom(std::string_view type, const ByteVector& content) {
    ByteVector atom = ByteVector::fromUInt(content.size() + headSize);
    atom.append(ByteVector(type.data(), unsigned(type.size())));
    atom.append(content);
    return atom;
}

// Reading

// An atom that does not end before `end` is none.
MP4Atoms::Atom MP4Atoms::read(long offset, long end) const {
    if (offset + headSize > end) return {};
    m_stream.seek(offset);
    const ByteVector head = m_stream.readBlock(longHeadSize);
    if (head.size() < headSize) return {};
    Atom atom = {head.mid(4, 4), offset, headSize, long(head.toUInt(0u))};
    if (atom.size == 0 && end == m_stream.length()) atom.size = end - offset;
    if (atom.size == 1 && head.size() == longHeadSize) {
        atom.size = head.toLongLong(8u);
        atom.headSize = longHeadSize;
    }
    return atom.size >= atom.headSize && atom.size <= end - offset ? atom : Atom();
}

// Answers the length of what is no atom at the end.
long MP4Atoms::forEach(long start, long end, const Visitor& visitor) const {
    long position = start;
    for (Atom atom = read(start, end); atom; atom = read(position, end)) {
        visitor(atom);
        position = atom.end();
    }
    return end - position;
}

// Some programs write sizes that are too small for what is inside. One that is larger than the file ends with
// its parent.
MP4Atoms::Atom MP4Atoms::child(const Atom& parent, std::string_view type) const {
    if (!parent) return {};
    for (long position = childrenStart(parent); position + headSize <= parent.end();) {
        Atom atom = read(position, m_stream.length());
        if (!atom) {
            m_stream.seek(position + 4);
            atom = {m_stream.readBlock(4), position, headSize, parent.end() - position};
        }
        if (viewOf(atom.type) == type) return atom;
        position = atom.end();
    }
    return {};
}

// "meta" begins with four more bytes, but not in every file.
long MP4Atoms::childrenStart(const Atom& atom) const {
    if (atom.type != "meta") return atom.start();
    m_stream.seek(atom.start());
    const ByteVector bytes = m_stream.readBlock(headSize);
    for (const char* first : {"hdlr", "ilst", "mhdr", "ctry", "lang"})
        if (bytes.containsAt(first, 4)) return atom.start();
    return atom.start() + 4;
}

// What stands behind the last readable atom would hide a new one, and others may find tags in it.
long MP4Atoms::childrenEnd(const Atom& atom) const {
    const long rest = forEach(childrenStart(atom), atom.end(), [](const Atom&) {}), end = atom.end() - rest;
    if (rest >= smallestTable || endForOthers(atom, atom.end(), 0) != end)
        throw FileError("The file is too damaged.");
    return end;
}

// They go on where the last atom inside has ended, also when that is behind the end of the one around it.
// Zeros end it.
long MP4Atoms::endForOthers(const Atom& atom, long end, int depth) const {
    if (!isContainer(atom, depth)) return end;
    long position = childrenStart(atom);
    while (position < end) {
        const Atom inner = read(position, m_stream.length());
        m_stream.seek(position);
        if (!inner || m_stream.readBlock(4).toUInt() == 0) break;
        position = std::max(inner.end(), endForOthers(inner, inner.end(), depth + 1));
    }
    return position;
}

void MP4Atoms::find() {
    m_moov = {};
    m_soundSize = 0;
    forEach(0, m_stream.length(), [&](const Atom& atom) {
        if (atom.type == "mdat") m_soundSize += atom.size;
        if (atom.type == "moov" && !m_moov) m_moov = atom;
    });
    m_udta = child(m_moov, "udta");
    m_meta = child(m_udta, "meta");
    m_ilst = child(m_meta, "ilst");
}

long MP4Atoms::countValues(const Atom& atom, int depth) const {
    if (viewOf(atom.type) == "stsz") {
        constexpr long countAt = 8;
        m_stream.seek(atom.start() + countAt);
        const long sampleCount = m_stream.readBlock(4).toUInt();
        return sampleCount > m_stream.length() ? sampleCount : 1;
    }
    if (!isContainer(atom, depth)) return 1;
    long count = 0;
    forEach(childrenStart(atom), atom.end(),
            [&](const Atom& inner) { count += countValues(inner, depth + 1); });
    return count;
}

ByteVector MP4Atoms::items() const {
    std::vector<ByteVector> atoms;
    const long rest = forEach(m_ilst.start(), m_ilst.end(), [&](const Atom& atom) {
        m_stream.seek(atom.offset);
        atoms.push_back(atom.type == "covr" ? m_stream.readPicture(atom.size)
                                            : m_stream.readBlock(atom.size));
        atoms.back().resize(unsigned(atom.size), '\0'); // where a picture was not read to its end
    });
    m_stream.seek(m_ilst.end() - rest);
    atoms.push_back(m_stream.readBlock(rest));
    return joinBytes(atoms);
}

// Writing

void MP4Atoms::setItems(const ByteVector& bytes) {
    const ByteVector list = makeAtom("ilst", bytes);
    if (m_ilst)
        replaceItems(list);
    else if (!bytes.isEmpty())
        addItems(list);
    if (items() != bytes) throw FileError("The file is too damaged.");
}

void MP4Atoms::replaceItems(const ByteVector& list) {
    // The list may use the free room on both sides of it, unless it is damaged: then what follows may belong
    // to its last item.
    const bool isDamaged = forEach(m_ilst.start(), m_ilst.end(), [](const Atom&) {}) > 0;
    long start = m_ilst.offset, end = m_ilst.end();
    forEach(childrenStart(m_meta), m_meta.end(), [&](const Atom& atom) {
        if (isFree(atom) && atom.end() == m_ilst.offset) start = atom.offset;
        if (isFree(atom) && atom.offset == end && !isDamaged) end = atom.end();
    });
    replace(start, end - start, list, {m_moov, m_udta, m_meta}, isDamaged);
}

void MP4Atoms::addItems(const ByteVector& list) {
    if (m_udta && endForOthers(m_moov, m_udta.offset, 0) != m_udta.offset)
        throw FileError("The file is too damaged.");
    if (m_meta) return replace(childrenEnd(m_meta), 0, list, {m_moov, m_udta, m_meta});
    const ByteVector handler =
        makeAtom("hdlr", ByteVector(8, '\0') + ByteVector("mdirappl") + ByteVector(9, '\0'));
    ByteVector meta = ByteVector(4, '\0') + handler + list;
    meta.append(makeAtom("free", ByteVector(tagPadding, '\0')));
    meta = makeAtom("meta", meta);
    if (m_udta) return replace(m_udta.start(), 0, meta, {m_moov, m_udta});
    replace(childrenEnd(m_moov), 0, makeAtom("udta", meta), {m_moov});
}

// Keeps the length where it can, so that nothing behind has to move.
void MP4Atoms::replace(long start, long length, ByteVector bytes, const std::vector<Atom>& parents,
                       bool isBehindKept) {
    const long rest = length - long(bytes.size());
    const long largestPadding = tagPaddingLimit(m_stream.length());
    if (length > 0 && rest != 0) {
        const bool fits = rest >= headSize && rest <= largestPadding;
        const ByteVector free =
            makeAtom("free", ByteVector(unsigned(fits ? rest - headSize : tagPadding), '\0'));
        bytes = isBehindKept ? free + bytes : bytes + free;
    }
    const long delta = long(bytes.size()) - length;
    m_stream.insert(bytes, start, length);
    if (delta != 0) {
        growParents(parents, delta);
        m_moov.size += delta;
        const bool isLast = m_moov.end() == m_stream.length();
        if (const long moved = isLast ? 0 : isBehindKept ? delta : takeFromFreeAtom(delta)) {
            std::set<long> tables;
            forEach(0, m_stream.length(),
                    [&](const Atom& atom) { moveOffsets(atom, start, moved, 0, tables); });
        }
    }
    find();
}

// Room between "moov" and the sound saves moving the sound, unless too much of it would stay free. Answers
// how far the sound moves.
long MP4Atoms::takeFromFreeAtom(long delta) {
    const Atom next = read(m_moov.end(), m_stream.length());
    long rest = next.size - delta;
    if (!next || !isFree(next) || next.headSize != headSize || rest > 0xFFFFFFFF ||
        (rest != 0 && rest < headSize))
        return delta;
    if (delta < 0 && rest > tagPaddingLimit(m_stream.length())) rest = tagPadding;
    const long start = std::min(next.size, rest), removed = next.size - start;
    m_stream.insert(ByteVector(unsigned(rest - start), '\0'), next.offset + start, removed);
    if (rest > 0) m_stream.insert(renderNumber(rest, 4), next.offset, 4);
    return delta + rest - next.size;
}

void MP4Atoms::growParents(const std::vector<Atom>& parents, long delta) {
    for (const Atom& atom : parents) {
        m_stream.seek(atom.offset);
        if (m_stream.readBlock(4).toUInt() == 0) continue; // reaches to the end of the file anyway
        const bool isLong = atom.headSize == longHeadSize;
        const ByteVector size = renderNumber(atom.size + delta, isLong ? 8 : 4);
        m_stream.insert(size, isLong ? atom.offset + headSize : atom.offset, size.size());
    }
}

// Corrects what points behind the given place. Damaged sizes may lead to a table twice.
void MP4Atoms::moveOffsets(const Atom& atom, long behind, long delta, int depth, std::set<long>& tables) {
    static constexpr std::string_view containers[] = {"moov", "trak", "mdia", "minf",
                                                      "stbl", "moof", "traf", "mfra"};
    constexpr int deepest = 5; // moov, trak, mdia, minf, stbl
    const std::string_view type(atom.type.data(), atom.type.size());
    if (std::find(std::begin(containers), std::end(containers), type) != std::end(containers)) {
        if (depth == deepest) return;
        long position = atom.start();
        for (Atom inner; position < atom.end() && (inner = read(position, m_stream.length()));
             position = inner.end())
            moveOffsets(inner, behind, delta, depth + 1, tables);
        if (atom.end() - position >= smallestTable) throw FileError("The file is too damaged.");
        return;
    }
    if (type != "stco" && type != "co64" && type != "tfhd" && type != "tfra") return;
    if (!tables.insert(atom.offset).second) return;

    m_stream.seek(atom.start());
    ByteVector content = m_stream.readBlock(atom.size - atom.headSize);
    if (content.size() < 8) return;
    Table table;
    if (type == "stco") {
        table = {content.toUInt(4u), 8, 4, 4};
    } else if (type == "co64") {
        table = {content.toUInt(4u), 8, 8, 8};
    } else if (type == "tfhd") {
        if (content[3] & 1) table = {1, 8, 8, 8};
    } else {
        // Each entry has a time, the offset, and three numbers whose widths the head tells.
        const unsigned width = content[0] == 1 ? 8 : 4, widths = content.toUInt(8u);
        const unsigned others = (widths >> 4 & 3) + (widths >> 2 & 3) + (widths & 3) + 3;
        table = {content.toUInt(12u), 16 + width, width, 2 * width + others};
    }
    if (moveTable(content, table, behind, delta)) m_stream.insert(content, atom.start(), content.size());
}

} // namespace lorimel

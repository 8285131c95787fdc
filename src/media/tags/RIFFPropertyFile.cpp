/*
 * Ties tags to the chunks they were read from. Each part remembers where its chunk's content
 * starts, and writeParts finds the chunk again by that position. m_chunks must be filled before
 * either step.
 */
#include "tags/RIFFPropertyFile.h"

#include <algorithm>

namespace lorimel {

using TagLib::ByteVector;

void RIFFPropertyFile::addID3v2Chunks() {
    m_claimsTooMuch = m_chunks->claimsTooMuch();
    Part::Role role = Part::Main;
    for (const RIFFChunks::Chunk& chunk : m_chunks->chunks()) {
        if (chunk.id == "data" || chunk.id == "SSND") m_soundSize = chunk.size;
        if (chunk.id != "ID3 " && chunk.id != "id3 ") continue;
        auto tag = std::make_unique<ID3v2Tag>();
        // A chunk that yields no tag becomes no part, so writeParts leaves it alone.
        if (tag->frames().read(m_stream, chunk.start, chunk.start + chunk.size, false) == 0) continue;
        add(std::move(tag), chunk.start, chunk.size, role);
        role = Part::Second;
    }
    // Still Main when no chunk gave a tag: an empty one is added to take new values.
    if (role == Part::Main) add(std::make_unique<ID3v2Tag>());
}

ByteVector RIFFPropertyFile::contentOf(const Part& part) {
    // No bytes make writeParts remove the chunk, or append none.
    return part.tag->isEmpty() ? ByteVector() : part.tag->render(part.size, m_stream.length());
}

// From the end, so that every chunk has the number that it was found with. New ones follow.
void RIFFPropertyFile::writeParts() {
    std::stable_sort(m_parts.begin(), m_parts.end(),
                     [](const Part& a, const Part& b) { return a.start > b.start; });
    // All numbers are looked up before the first write, since writing can move chunks and their
    // starts would no longer match. A number equal to count means that the tag has no chunk yet.
    std::vector<std::size_t> numbers;
    const std::size_t count = m_chunks->chunks().size();
    for (const Part& part : m_parts) {
        std::size_t& number = numbers.emplace_back(0);
        while (number < count && m_chunks->chunks()[number].start != part.start) ++number;
    }
    for (std::size_t i = 0; i < m_parts.size(); ++i) {
        const Part& part = m_parts[i];
        if (!part.tag->isChanged()) continue;
        const ByteVector content = contentOf(part);
        if (numbers[i] < count)
            m_chunks->write(numbers[i], content);
        else if (!content.isEmpty())
            m_chunks->append(part.tag->format() == TagFormat_Info ? "LIST" : "ID3 ", content);
    }
    m_chunks->check();
}

} // namespace lorimel

/*
 * Turns the bytes of a MIDI file into one list of events with their times in seconds. `load` goes
 * through the chunks: `readHeader` sets the length of a tick, `readTrack` collects events and
 * tempos by tick, and `setTimes` sorts both and calculates the seconds. Tracks before the header
 * are passed over, as their ticks would have no meaning. `secondsForBeats` needs a successful
 * `load`, because only `setTimes` makes sure that there is a tempo.
 */
#include "audio/MidiSequence.h"

#include <QtEndian>
#include <algorithm>

namespace lorimel {

namespace {

constexpr double usualSecondsPerBeat = 0.5;

// Bytes that are taken from the front; behind the end there are only zeros.
class Bytes {
  public:
    explicit Bytes(std::string_view bytes) : m_bytes(bytes) {}

    bool isEmpty() const { return m_bytes.empty(); }
    std::string_view take(size_t count) {
        // `substr` gives less when less is there, so a size that a damaged file exaggerates does
        // no more than empty the rest.
        const std::string_view taken = m_bytes.substr(0, count);
        m_bytes.remove_prefix(taken.size());
        return taken;
    }
    uint8_t peek() const { return m_bytes.empty() ? 0 : uint8_t(m_bytes.front()); }
    uint8_t takeByte() {
        const uint8_t byte = peek();
        take(1);
        return byte;
    }
    // Seven bits in each byte, at most four bytes.
    uint32_t takeNumber() {
        // The highest bit tells that another byte follows: 0x81 0x48 is 1 * 128 + 72 = 200. After
        // four bytes it ends in any case, so a number has 28 bits at most.
        uint32_t number = 0;
        for (int i = 0; i < 4; ++i) {
            const uint8_t byte = takeByte();
            number = number << 7 | (byte & 127);
            if (byte < 128) break;
        }
        return number;
    }

  private:
    std::string_view m_bytes;
};

} // namespace

bool MidiSequence::readHeader(std::string_view header) {
    constexpr size_t smallest = 6;
    constexpr uint16_t separateSongs = 2;
    // Songs that are separate from each other cannot be merged into one list. A longer header is
    // accepted, and what follows the six bytes is ignored.
    if (header.size() < smallest || qFromBigEndian<uint16_t>(header.data()) >= separateSongs) return false;
    const int16_t division = qFromBigEndian<int16_t>(header.data() + 4);
    if (division > 0) {
        m_ticksPerBeat = division;
    } else { // pictures in a second and ticks in a picture
        // 0xE728 is -25 and 40: 25 pictures of 40 ticks are 1000 ticks in a second, so 500 in a
        // beat of half a second.
        const int pictures = -(division >> 8), ticks = division & 255;
        m_ticksPerBeat = (pictures == 29 ? 29.97 : pictures) * ticks * usualSecondsPerBeat;
        // Ticks are a fixed time here, so tempos in the tracks must not change them.
        m_hasTempos = false;
    }
    // Zero would be divided by later on.
    return m_ticksPerBeat > 0;
}

void MidiSequence::readTrack(std::string_view track) {
    enum : uint8_t { System = 0xF0, SystemRest = 0xF7, Meta = 0xFF, EndOfTrack = 0x2F, SetTempo = 0x51 };
    int64_t tick = 0;
    uint8_t running = 0; // the status of messages that have none of their own
    for (Bytes bytes(track); !bytes.isEmpty();) {
        tick += bytes.takeNumber();
        // A byte below 128 is already data of a message that repeats the last status. It is only
        // looked at, so that it is still there to be taken.
        const uint8_t status = bytes.peek() >= 128 ? bytes.takeByte() : running;
        // Data without any status before it cannot be understood. The track ends here and keeps
        // the events so far.
        if (status < 128) break;
        // Only channel messages can be repeated; the others leave the last status as it was.
        if (status < System) running = status;
        if (status == Meta) {
            const uint8_t type = bytes.takeByte();
            const std::string_view data = bytes.take(bytes.takeNumber());
            if (type == EndOfTrack) break;
            if (type == SetTempo && data.size() == 3 && m_hasTempos) {
                // The bytes 07 A1 20 are 500000 microseconds, so 0.5 seconds per beat.
                const uint32_t microseconds =
                    uint32_t(uint8_t(data[0])) << 16 | uint32_t(uint8_t(data[1])) << 8 | uint8_t(data[2]);
                m_tempos.push_back({tick, microseconds / 1e6});
            }
        } else if (status == System || status == SystemRest) {
            bytes.take(bytes.takeNumber());
        } else if (status < System) {
            // Program changes and channel pressure have a single data byte. Taking two would eat
            // the start of the next message.
            const bool hasOneByte = (status & 0xF0) == 0xC0 || (status & 0xF0) == 0xD0;
            const uint8_t first = bytes.takeByte() & 127, second = hasOneByte ? 0 : bytes.takeByte() & 127;
            m_events.push_back({tick, 0, status, first, second});
        }
    }
    // The pause before the end mark is included, so a track may end later than its last event. The
    // longest track counts.
    m_endTick = std::max(m_endTick, tick);
}

bool MidiSequence::load(std::string_view bytes) {
    *this = MidiSequence();
    bool hasHeader = false, hasTrack = false;
    for (Bytes chunks(bytes); !chunks.isEmpty();) {
        const std::string_view name = chunks.take(4), size = chunks.take(4);
        // The file breaks off within the head of a chunk; the tracks read so far still count.
        if (size.size() < 4) break;
        const std::string_view content = chunks.take(qFromBigEndian<uint32_t>(size.data()));
        if (name == "MThd") {
            if (!readHeader(content)) return false;
            hasHeader = true;
        } else if (name == "MTrk" && hasHeader) {
            readTrack(content);
            hasTrack = true;
        }
    }
    if (hasTrack) setTimes();
    return hasTrack;
}

void MidiSequence::setTimes() {
    const auto byTick = [](const auto& first, const auto& second) { return first.tick < second.tick; };
    // Stable, so that events of the same tick keep their order, such as a program change before
    // the note that needs it.
    std::stable_sort(m_tempos.begin(), m_tempos.end(), byTick);
    std::stable_sort(m_events.begin(), m_events.end(), byTick);
    // Music before the first tempo needs one too. It is put in front after sorting, so a tempo of
    // the file at tick 0 comes later and wins.
    m_tempos.insert(m_tempos.begin(), {0, usualSecondsPerBeat});
    // Each start builds on the one before. With 480 ticks per beat and a change to 0.25 seconds
    // per beat at tick 960, that tempo begins at 2 * 0.5 = 1 second, and an event at tick 1440
    // comes at 1.25.
    for (size_t i = 1; i < m_tempos.size(); ++i) {
        const Tempo& previous = m_tempos[i - 1];
        m_tempos[i].seconds = previous.seconds + double(m_tempos[i].tick - previous.tick) / m_ticksPerBeat *
                                                     previous.secondsPerBeat;
    }
    // Both lists are in order, so `tempo` never has to go back and one pass is enough.
    size_t tempo = 0;
    for (MidiEvent& event : m_events) {
        while (tempo + 1 < m_tempos.size() && m_tempos[tempo + 1].tick <= event.tick) ++tempo;
        event.seconds = m_tempos[tempo].seconds + double(event.tick - m_tempos[tempo].tick) / m_ticksPerBeat *
                                                      m_tempos[tempo].secondsPerBeat;
    }
}

double MidiSequence::secondsForBeats(double beats) const {
    const double tick = beats * m_ticksPerBeat;
    // The first tempo is left out of the search, so there is always one before `next`. Behind the
    // last change its tempo goes on, which also serves beats after the end.
    const auto next =
        std::upper_bound(m_tempos.begin() + 1, m_tempos.end(), tick,
                         [](double wanted, const Tempo& tempo) { return wanted < double(tempo.tick); });
    const Tempo& tempo = *std::prev(next);
    return tempo.seconds + (tick - double(tempo.tick)) / m_ticksPerBeat * tempo.secondsPerBeat;
}

} // namespace lorimel

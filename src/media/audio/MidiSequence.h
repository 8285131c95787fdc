#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace lorimel {

struct MidiEvent {
    int64_t tick;
    double seconds;
    uint8_t status, data1, data2; // the message, with its channel
};

// A Standard MIDI File, its tracks merged into one.
class MidiSequence {
  public:
    // False when there is no music in it. A file that breaks off gives what is there.
    bool load(std::string_view bytes);

    const std::vector<MidiEvent>& events() const { return m_events; }
    double endBeats() const { return double(m_endTick) / m_ticksPerBeat; }
    double secondsForBeats(double beats) const;

  private:
    struct Tempo {
        int64_t tick;
        double secondsPerBeat;
        double seconds = 0; // when it begins
    };

    bool readHeader(std::string_view header);
    void readTrack(std::string_view track);
    void setTimes();

    std::vector<MidiEvent> m_events;
    std::vector<Tempo> m_tempos;
    double m_ticksPerBeat = 1;
    bool m_hasTempos = true;
    int64_t m_endTick = 0;
};

} // namespace lorimel

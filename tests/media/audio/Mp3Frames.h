#pragma once

#include <algorithm>
#include <random>
#include <string>

namespace lorimel {

// Makes frames of Layer III that no encoder would write: each granule has another kind of blocks, code tables
// by chance and noise for its lines. They need no bits of the frames before.
class Mp3Frames {
  public:
    enum Version { MPEG1, MPEG2, MPEG25 }; // at 44,100, 22,050 and 11,025 Hz
    enum Stereo { Separate, Intensity, MiddleAndSide, Both };

    Mp3Frames(Version version, Stereo stereo) : m_version(version), m_stereo(stereo) {}

    std::string make(int count) {
        std::string frames;
        while (count-- > 0) frames += frame();
        return frames;
    }

  private:
    struct Bits {
        void add(int value, int count) {
            while (count-- > 0) {
                if (size++ % 8 == 0) bytes += '\0';
                bytes.back() = char(bytes.back() | (value >> count & 1) << ((8 - size % 8) % 8));
            }
        }
        int size = 0;
        std::string bytes;
    };

    int random(int count) { return int(m_random() % unsigned(count)); }

    std::string frame() {
        constexpr int versionBits[] = {3, 2, 0}, frameSizes[] = {1044, 522, 1044};
        constexpr int layer3 = 1, noChecksum = 1, highestBitRate = 14;
        Bits header, side, data;
        header.add(0x7FF, 11);
        header.add(versionBits[m_version], 2);
        header.add(layer3, 2);
        header.add(noChecksum, 1);
        header.add(highestBitRate, 4);
        header.add(0, 4);
        header.add(m_stereo == Separate ? 0 : 1, 2);
        header.add(m_stereo, 2);
        header.add(0, 4);
        side.add(0, m_version == MPEG1 ? 20 : 10);
        for (int granule = 0; granule < (m_version == MPEG1 ? 2 : 1); ++granule) addGranule(side, data);
        std::string frame = header.bytes + side.bytes + data.bytes;
        frame.resize(size_t(frameSizes[m_version]));
        return frame;
    }

    void addGranule(Bits& side, Bits& data) {
        constexpr int scaleFactorBits = 130; // at most
        constexpr int codeTables[] = {0, 1, 2, 3, 5, 6, 7, 8, 9, 10, 11, 12, 13, 15};
        // Long blocks turn into short ones by way of a block of type 1, and back by way of one of type 3.
        m_blockType = m_blockType == 1 ? 2 : m_blockType == 2 ? 2 + random(2) : random(2);
        if (m_blockType < 2) m_isMixed = random(2);
        const bool isLoud = random(2);
        for (int channel = 0; channel < 2; ++channel) {
            // Intensity stereo begins where the right channel ends.
            const bool hasPositions = channel == 1 && (m_stereo & Intensity);
            const int size = hasPositions ? 300 : 1990, longestPair = isLoud ? 47 : 21;
            const auto addTable = [&] { side.add(isLoud ? 16 + random(16) : codeTables[random(14)], 5); };

            side.add(size, 12);
            side.add((size - scaleFactorBits) / longestPair, 9);
            side.add((isLoud ? 105 : 165) + random(10), 8);
            if (m_version == MPEG1) {
                side.add(15, 4);
            } else {
                side.add(hasPositions ? 244 + random(2) : 315, 9);
            }
            side.add(m_blockType != 0, 1);
            if (m_blockType != 0) {
                side.add(m_blockType, 2);
                side.add(m_isMixed, 1);
                for (int i = 0; i < 2; ++i) addTable();
                for (int i = 0; i < 3; ++i) side.add(random(3), 3);
            } else {
                for (int i = 0; i < 3; ++i) addTable();
                side.add(random(16), 4);
                side.add(random(8), 3);
            }
            if (m_version == MPEG1) side.add(random(2), 1);
            side.add(random(4), 2);

            // Scale factors without two set bits in a row: decoders disagree about the highest positions.
            for (int i = 0; i < size; ++i) data.add(i < scaleFactorBits ? i % 2 : random(2), 1);
        }
    }

    Version m_version;
    Stereo m_stereo;
    int m_blockType = 0;
    bool m_isMixed = false;
    std::minstd_rand m_random;
};

} // namespace lorimel

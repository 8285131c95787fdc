#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct ChromaprintContextPrivate;

namespace lorimel {

class VQProcessInterface;

// An acoustic fingerprint in the making.
class VQChromaprint {
  public:
    VQChromaprint();
    ~VQChromaprint();
    VQChromaprint(const VQChromaprint&) = delete;
    VQChromaprint& operator=(const VQChromaprint&) = delete;

    // Samples are those of `VQAudioDecoder::read`.
    bool start(int32_t sampleRate, int32_t channels);
    bool feed(const int32_t* samples, int32_t frames);
    bool finish();

    // As the online service takes it; empty until `finish` was successful.
    std::string fingerprint() const { return m_channels == 0 ? m_fingerprint : std::string(); }

  private:
    ChromaprintContextPrivate* m_context;
    int32_t m_channels = 0; // 0 when no sound is expected
    std::vector<int16_t> m_samples;
    std::string m_fingerprint;
};

// Makes the fingerprint of the first two minutes of a file, or of so many seconds, and tells how long the
// file plays. False when there is no fingerprint, when the job is stopped, and when the file is too short
// (5 seconds or less) to be found by it.
bool VQFingerprintCompute(VQProcessInterface& process, std::string_view path, VQChromaprint& holder,
                          int32_t& durationSeconds, int32_t maximumSeconds = 0);

} // namespace lorimel

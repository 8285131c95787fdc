#pragma once

#include <string>
#include <vector>

#include "tags/ID3v2FrameList.h"
#include "tags/Tag.h"

namespace lorimel {

// The fields of a song in the frames of an ID3v2 tag. Several frames may hold the value of a key: the first
// with a text is read.
std::string VQID3v2TagRead(const ID3v2FrameList& frames, VQTagKey key);
// Writes all of them but those that say something else.
void VQID3v2TagWrite(ID3v2FrameList& frames, VQTagKey key, const std::string& value);

// An ID3v2 tag, whatever file it stands in.
class ID3v2Tag final : public Tag {
  public:
    ID3v2FrameList& frames() { return m_frames; }
    const ID3v2FrameList& frames() const { return m_frames; }
    void setVersion(ID3v2Version version);

    std::uint32_t format() const override;
    int fieldCount() const override { return m_frames.count(); }
    std::string read(VQTagKey key) const override { return VQID3v2TagRead(m_frames, key); }
    std::vector<TagPicture> pictures() const override;
    bool canHoldPictures() const override { return true; }
    TagLib::ByteVector render(long room, long fileSize) const override;

  private:
    void store(VQTagKey key, const std::string& value) override { VQID3v2TagWrite(m_frames, key, value); }
    void storePicture(const TagPicture* old, const TagLib::ByteVector& data,
                      const VQTagLibPropertyImageAttributes* attributes) override;
    void clear() override { m_frames.clear(); }

    ID3v2FrameList m_frames;
};

} // namespace lorimel

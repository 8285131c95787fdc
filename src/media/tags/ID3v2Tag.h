/*
 * Offers an ID3v2FrameList through the interface of FieldTag, so that callers can use names of
 * fields instead of frames. The class owns the list and adds no other data to it.
 */
#pragma once

#include <string>
#include <vector>

#include "tags/FieldTag.h"
#include "tags/ID3v2FrameList.h"

namespace lorimel {

// An ID3v2 tag, whatever file it stands in.
class ID3v2Tag final : public FieldTag {
  public:
    ID3v2Tag() : FieldTag(&TagField::id3v2) {}

    // Changes made through this reference do not call noteChange(), as setVersion() and
    // encodeTexts() do.
    ID3v2FrameList& frames() { return m_frames; }
    const ID3v2FrameList& frames() const { return m_frames; }
    void setVersion(ID3v2Version version);
    void encodeTexts();

    std::uint32_t format() const override;
    // A damaged part counts as one more, so a tag with nothing else does not seem empty.
    int fieldCount() const override { return m_frames.count(); }
    Texts values(std::string_view name) const override;
    std::string text(std::string_view name) const override;
    void setValues(std::string_view name, const Texts& values) override;
    std::vector<TagPicture> pictures() const override;
    bool canHoldPictures() const override { return true; }
    TagLib::ByteVector render(long room, long fileSize) const override;

  private:
    void storePicture(const TagPicture* old, const TagLib::ByteVector& data,
                      const VQTagLibPropertyImageAttributes* attributes) override;
    void clear() override { m_frames.clear(); }

    ID3v2FrameList m_frames;
};

} // namespace lorimel

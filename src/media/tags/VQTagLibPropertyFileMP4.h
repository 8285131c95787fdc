/*
 * Carries the items of an MP4 file into a single tag and back. openFile builds m_atoms from the
 * stream and fills the tag from it; writeParts hands the rendered tag to the same m_atoms, so
 * opening has to come first.
 */
#pragma once

#include <optional>

#include "tags/MP4Atoms.h"
#include "tags/MP4Tag.h"
#include "tags/VQTagLibPropertyFile.h"

namespace lorimel {

// MP4 files have one tag, a list of items.
class VQTagLibPropertyFileMP4 final : public VQTagLibPropertyFile {
  public:
    VQTagLibPropertyFileMP4(const std::string& path, unsigned openFlags)
        : VQTagLibPropertyFile(path, openFlags) {
        open();
    }

  private:
    TagFileError openFile() override {
        m_atoms.emplace(m_stream);
        add(std::make_unique<MP4Tag>(m_atoms->items()));
        m_soundSize = m_atoms->soundSize();
        return m_atoms->isValid() ? TagFileError::None : TagFileError::NotThisKind;
    }
    void writeParts() override {
        const Tag& tag = *m_parts.front().tag;
        // An unchanged tag leaves the atoms as they are.
        if (tag.isChanged()) m_atoms->setItems(tag.render(0, 0));
    }
    long valueCount() const override { return m_atoms->countValues(); }
    std::uint32_t kindFlag() const override { return TagFormat_MP4File; }
    std::uint32_t formatsToWrite(std::uint32_t) override { return TagFormat_MP4; }

    // Empty until openFile, which reads the stream.
    std::optional<MP4Atoms> m_atoms;
};

} // namespace lorimel

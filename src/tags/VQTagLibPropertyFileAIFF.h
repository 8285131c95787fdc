/*
 * Ties AIFF files to the shared handling of chunked files by supplying the container check, the
 * file's format flag and the choice of ID3v2 for saving.
 */
#pragma once

#include "tags/VQTagLibPropertyFileRIFF.h"

// The tag of an AIFF file is ID3v2.
class VQTagLibPropertyFileAIFF final : public VQTagLibPropertyFileRIFF {
  public:
    VQTagLibPropertyFileAIFF(const std::string& path, unsigned openFlags)
        : VQTagLibPropertyFileRIFF(path, openFlags) {
        // Runs here so that the openFile below is the one called.
        open();
    }

  private:
    VQTagFileError openFile() override {
        m_chunks.emplace(m_stream, VQRIFFChunks::FORM);
        if (m_chunks->type() != "AIFF" && m_chunks->type() != "AIFC") return VQTagFileError::NotThisKind;
        // Reached only once the type has matched.
        addID3v2Chunks();
        return VQTagFileError::None;
    }
    std::uint32_t kindFlag() const override { return VQTagFormat_AIFFFile; }
    std::uint32_t formatsToWrite(std::uint32_t flags) override { return VQTagFormatFlagsWithID3v2(flags); }
};

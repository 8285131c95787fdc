#pragma once

#include <QString>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "pictures/Picture.h"
#include "tags/Artwork.h"
#include "tags/FileMark.h"
#include "tags/TagKeys.h"

namespace lorimel {

class VQTagLibPropertyFile;

// The tags of one media file, opened. Texts are UTF-8. Not to be used by two threads at once.
class VQTagFile {
  public:
    enum OpenFlags : unsigned { ForReading = 0, ForWriting = 1 };

    // Null when there is no such file or its tags cannot be read.
    static std::unique_ptr<VQTagFile> createWithPath(const std::string& path, unsigned flags = ForReading);
    ~VQTagFile();

    // To change a song that was read before. What others have written since then is there. Throws FileError
    // when the file cannot be changed or is another one now.
    static std::unique_ptr<VQTagFile> createForSaving(const FileMark& mark);
    FileMark mark() const;

    const std::string& path() const { return m_path; }
    bool isReadOnly() const;

    std::string getTagValue(VQTagKey key) const;
    std::int64_t getTagValueInt(VQTagKey key) const;   // the number at the start, else 0
    std::string getTagValueIntStr(VQTagKey key) const; // the same as text, empty below 1

    // Reach the file with `save`. Only what is set there changes; a tag that says the same already keeps its
    // details.
    void setTagValue(std::string_view value, VQTagKey key);
    // Encodes the texts of ID3v2 tags anew: some are UTF-8 that calls itself Latin-1, which others misread.
    void encodeTexts();

    // The picture that stands for the song: the front cover where there is one.
    Picture getimg(VQTagLibPropertyImageAttributes* attributes = nullptr) const;
    // The size of that picture, without decoding it; an invalid one when there is none.
    QSize getimgSize(VQTagLibPropertyImageAttributes* attributes = nullptr) const;
    bool hasimg() const;

    // Replaces that picture; a null one removes it. It is stored as it came, unless the attributes name
    // another format.
    void setimg(const Picture& picture, const VQTagLibPropertyImageAttributes* attributes = nullptr);

    // Writes the tags in the formats that the flags name; without flags in those that the file has. On false
    // the file is as it was, and `error` tells why.
    bool save(std::uint32_t formatFlags = 0);
    QString error() const;
    bool wasRepaired() const; // the old file stands beside it now, with ".bak" behind its name
    bool isOvertaken() const; // by another program: whoever begins anew may have more luck
    // Removes every tag from the file; the same on false.
    bool strip();

    std::string tagFormat() const;                         // "ID3v2.3.0, ID3v1"
    const std::vector<std::string>& tagFormatList() const; // what can be chosen for this file

  private:
    explicit VQTagFile(std::string path, std::unique_ptr<VQTagLibPropertyFile> file);

    std::string m_path;
    std::unique_ptr<VQTagLibPropertyFile> m_file;
};

} // namespace lorimel

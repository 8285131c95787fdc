#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "tags/ID3v2Frame.h"
#include "tags/TagFileStream.h"

namespace lorimel {

// The frames of an ID3v2 tag in their order, and its bytes in a file. Frames that are not changed keep
// theirs, unless the tag gets another version.
class ID3v2FrameList {
  public:
    // Reads the tag that begins at the offset and has room up to the end. Answers its length there, 0 when
    // there is none. One that claims more than that has the sound behind its frames, or damaged ones.
    long read(TagFileStream& file, long offset, long end, bool isSoundBehind = true);

    // Fills the room of the old tag when the new one fits in there and does not leave too much of it empty.
    // Throws when the tag is larger than ID3v2 permits.
    TagLib::ByteVector render(long room, long fileSize) const;

    // What the file says: a tag of version 2.2 has its frames in the form of 2.3.
    int majorVersion() const { return m_majorVersion; }
    ID3v2Version version() const { return m_majorVersion < 4 ? ID3v2Version::v3 : ID3v2Version::v4; }
    // Gives frames that look another way in that version their new form: dates and people.
    void convert(ID3v2Version version);
    // What is damaged in a tag of version 2.2 can only be read there.
    bool canConvert() const { return m_majorVersion > 2 || !isDamaged(); }

    const std::vector<ID3v2Frame>& frames() const { return m_frames; }
    // Others may read what is damaged here.
    int count() const { return int(m_frames.size()) + isDamaged(); }
    ID3v2Frame* find(std::string_view id, std::string_view userName = {});
    const ID3v2Frame* find(std::string_view id, std::string_view userName = {}) const;
    // The first frame of that name, made when missing. There is no other of the name afterwards.
    ID3v2Frame& only(std::string_view id, std::string_view userName = {});
    ID3v2Frame& add(std::string_view id);
    ID3v2Frame& operator[](std::size_t index) { return m_frames[index]; }
    void remove(std::string_view id, std::string_view userName = {});
    void remove(std::size_t index) { m_frames.erase(m_frames.begin() + std::ptrdiff_t(index)); }
    void clear();

    std::vector<std::string> values(std::string_view id, std::string_view userName = {}) const;
    // Without values the frame is removed.
    void setValues(const std::vector<std::string>& values, std::string_view id,
                   std::string_view userName = {});

  private:
    bool isDamaged() const { return !m_damaged.isEmpty() || !m_behindFreeRoom.isEmpty(); }
    void keepRest(const TagLib::ByteVector& rest, long start);
    void convertDates(ID3v2Version to);
    void convertPeople(ID3v2Version to);

    int m_majorVersion = 4;
    std::vector<ID3v2Frame> m_frames;
    TagLib::ByteVector m_damaged; // written as it came, but behind the frames: not everybody reads on there
    TagLib::ByteVector m_behindFreeRoom; // keeps its place as long as there is free room in front of it
    long m_behindFreeRoomAt = 0;
};

// Lists in which the name of a role and the person in it take turns. Roles are the same in any letter case.
std::string VQStringListPairGet(const std::vector<std::string>& people, std::string_view role);
void VQStringListPairSet(std::vector<std::string>& people, const std::string& role,
                         const std::string& person);
bool VQStringListPairRemove(std::vector<std::string>& people, std::string_view role);

} // namespace lorimel

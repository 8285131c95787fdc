/*
 * Checks how a shortcut file is turned into the address it leads to. The fixture writes small
 * shortcut files into a temporary folder and cuts each answer down to its last path part, so that
 * expectations need no folder names. An empty answer stands for a shortcut that leads nowhere,
 * which differs from a file that is no shortcut. A hand-built binary property list feeds both the
 * shortcut tests and the damage test.
 */
#include "worklist/SourceFiles.h"

#include <gmock/gmock.h>

#include "support/TempFolder.h"
#include "worklist/PropertyList.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::ElementsAre;

namespace {

// The binary form of {"URL": address}.
QByteArray binaryPropertyList(const QByteArray& address) {
    QByteArray file = "bplist00"_ba + "\xD1\x01\x02" + "\x53URL";
    // The signature takes bytes 0 to 7, the dictionary 8 to 10 and the key 11 to 14, so the
    // address begins at 15.
    const char addressAt = char(file.size());
    file += "\x5F\x10"_ba + char(address.size()) + address;
    // All offsets are single bytes. The table lies at 15 + 3 + the address length, so an address
    // may have at most 237 bytes.
    const char tableAt = char(file.size());
    file += "\x08\x0B"_ba + addressAt;
    const auto number = [](char value) { return QByteArray(7, '\0') + value; };
    return file + QByteArray(6, '\0') + "\x01\x01" + number(3) + number(0) + number(tableAt);
}

class SourceFilesTest : public testing::Test {
  protected:
    std::string write(const QString& name, const QByteArray& content) {
        return folder.write(name, content).toStdString();
    }
    // Where the file leads, without the folder.
    static std::string target(const std::string& path) {
        const auto found = VQShortcutFileTarget(path);
        // Without a slash, rfind gives npos, and adding 1 wraps to 0, so the whole text is kept
        // and an empty target stays empty.
        return !found ? "no shortcut" : found->substr(found->rfind('/') + 1);
    }

    TempFolder folder;
    QByteArray address(const QByteArray& name) { return "file://" + folder.path().toUtf8() + '/' + name; }
};

} // namespace

TEST_F(SourceFilesTest, ShortcutsLeadToFiles) {
    const std::string song = write(u"my song.mp3"_s, {});
    const QByteArray url = address("my%20song.mp3");
    EXPECT_EQ(target(write(u"binary.webloc"_s, binaryPropertyList(url))), "my song.mp3");
    EXPECT_EQ(target(write(u"text.fileloc"_s,
                           "<?xml version=\"1.0\"?><!DOCTYPE plist><plist><dict><key>A</key>"
                           "<string>b</string><key>URL</key><string>" +
                               url + "</string></dict></plist>")),
              "my song.mp3");
    // The URL in the other section is passed over, the section and key match in any case, and the
    // first of two URLs wins.
    EXPECT_EQ(target(write(u"internet.url"_s,
                           "\r\n[Other]\r\nURL=x\r\n[internetshortcut]\r\nurl = " + url + "\r\nURL=second")),
              "my song.mp3");
    EXPECT_EQ(target(write(u"link.desktop"_s, "#!/bin/x\n[Desktop Entry]\nURL=" + url + "\nType=Link\n")),
              "my song.mp3");
    EXPECT_EQ(target(write(u"list.ram"_s, "# remark\n" + url + "\nhttp://example.org/")), "my song.mp3");
    EXPECT_EQ(target(write(u"web.url"_s, "[InternetShortcut]\nURL=http://example.org/a.mp3")), "a.mp3");

    EXPECT_EQ(target(write(u"other section.url"_s, "[InternetShortcut]\nA=b\n[Other]\nURL=" + url)), "");
    EXPECT_EQ(target(write(u"program.desktop"_s, "[Desktop Entry]\nType=Application\nURL=" + url)),
              "no shortcut");
    // The content decides here: this .ram file does not hold a list of addresses as the one above
    // does.
    EXPECT_EQ(target(write(u"sound.ram"_s, ".RMF\0\0\0\x12"_ba)), "no shortcut");
    // A valid URL stands at the top, yet a file of over a million bytes yields nothing.
    EXPECT_EQ(target(write(u"large.url"_s, "[InternetShortcut]\nURL=" + url + QByteArray(1'000'000, '\n'))),
              "");
    EXPECT_EQ(target(song), "no shortcut");
    EXPECT_EQ(target("/missing.url"), "no shortcut");
}

TEST_F(SourceFilesTest, CirclesEnd) {
    const std::string first = write(u"a.webloc"_s, binaryPropertyList(address("b.url")));
    write(u"b.url"_s, "[InternetShortcut]\nURL=" + address("a.webloc"));
    EXPECT_EQ(target(first), "");
}

TEST_F(SourceFilesTest, DamagedPropertyListsHoldNothing) {
    const std::string whole = binaryPropertyList("http://example.org/").toStdString();
    ASSERT_EQ(propertyListText(whole, "URL"), "http://example.org/");
    // The intact list has 72 bytes, which makes 72 shortened copies and 288 with one byte
    // replaced. The results are ignored, since the calls only have to return.
    for (std::size_t i = 0; i < whole.size(); ++i) {
        propertyListText(whole.substr(0, i), "URL");
        for (const char byte : {'\0', '\x7F', '\xDF', '\xFF'}) {
            std::string damaged = whole;
            damaged[i] = byte;
            propertyListText(damaged, "URL");
        }
    }
}

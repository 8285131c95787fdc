/*
 * Checks how a list of arguments and a working folder become paths, a command, an answer or a
 * complaint. Nothing is opened or printed: the results are read from the returned value.
 */
#include "app/CommandLine.h"

#include <gmock/gmock.h>

#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

TEST(CommandLine, FilesArePathsOrAddresses) {
    const auto line = CommandLine::read(
        {"a.mp3", "/b/../c.mp3", "file:///music/a%20%C3%A9.mp3", "", "100%25.mp3", "-platformpluginpath"},
        "/here");
    // Six arguments give five paths, as the empty one is dropped. Percent codes are decoded only
    // in file addresses: %20%C3%A9 becomes a space and é there, while 100%25.mp3 keeps its name.
    EXPECT_THAT(line.paths, ElementsAre("/here/a.mp3", "/c.mp3", "/music/a é.mp3", "/here/100%25.mp3",
                                        "/here/-platformpluginpath"));
    EXPECT_EQ(line.answer, "");
}

TEST(CommandLine, WhatIsMistypedOrMissingIsToldOnTheTerminal) {
    const TempFolder folder;
    // The file has to exist: a first argument with a dash that names a file is taken as that file
    // and not as a mistyped option.
    folder.write(u"-odd.mp3"_s);
    const auto read = [&](const std::vector<std::string>& arguments) {
        return CommandLine::read(arguments, folder.path().toStdString());
    };
    EXPECT_THAT(read({"--new-windw"}).complaint, StartsWith("lorimel: unknown option --new-windw\n"));
    EXPECT_EQ(read({"-odd.mp3"}).complaint, "");
    EXPECT_EQ(read({"--", "--new-windw"}).complaint, "");
    // Control characters must not reach the terminal. ESC becomes one question mark, and the two
    // bytes C2 9B, a single control character in UTF-8, become two. The file that exists is not
    // listed.
    EXPECT_EQ(read({"-odd.mp3", "/not\x1B[2Jthe\xC2\x9Bre.mp3"}).missingFiles(),
              "lorimel: no such file: /not?[2Jthe??re.mp3\n");
}

TEST(CommandLine, OnlyTheFirstArgumentCanBeAnOption) {
    EXPECT_THAT(CommandLine::read({"--help", "a.mp3"}, "/here").answer, StartsWith("Usage: lorimel"));
    EXPECT_THAT(CommandLine::read({"--version"}, "/here").answer, StartsWith("Lorimel "));
    EXPECT_THAT(CommandLine::read({"--help"}, "/here").paths, IsEmpty());
    // The two dashes end the options and are no path themselves.
    EXPECT_THAT(CommandLine::read({"--", "--help"}, "/here").paths, ElementsAre("/here/--help"));
    EXPECT_THAT(CommandLine::read({"a.mp3", "--help"}, "/here").paths,
                ElementsAre("/here/a.mp3", "/here/--help"));
    EXPECT_THAT(CommandLine::read({}, "/here").paths, IsEmpty());
    const auto inNewWindow = CommandLine::read({"--new-window", "a.mp3"}, "/here");
    EXPECT_EQ(inNewWindow.command, "newWindow");
    EXPECT_THAT(inNewWindow.paths, ElementsAre("/here/a.mp3"));
    // After a file name the option is read as one more file, so no command is set.
    EXPECT_EQ(CommandLine::read({"a.mp3", "--new-window"}, "/here").command, "");
}

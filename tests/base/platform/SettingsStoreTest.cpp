/*
 * Checks that settings survive being written to a file and read again, with awkward keys, empty
 * texts and typed values. Changes are visible in the store at once but reach the file later, so
 * tests call finishWriting() or reopen the store before they look at it. A batch holds writing
 * back until it ends, and two stores on one file merge their changes.
 */
#include "platform/SettingsStore.h"

#include <gtest/gtest.h>

#include <QThread>

#include "support/PrivateSettings.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(SettingsStore, KeysAndTextsSurviveARestart) {
    PrivateSettings settings;
    // Slashes, dots, "~1" and "%1" could be mistaken for the file's own separators or escapes.
    // "a//b" and "a/b" must stay two keys.
    const QStringList keys = {u"/leading"_s, u"a//b"_s, u"a/b"_s, u"~1"_s, u"Größe %1"_s, u"-1.2/-3"_s};
    for (const QString& key : keys) settings.store().setText(key, u"of "_s + key);
    // An empty text is a value of its own: after the restart it is present, while a missing key
    // gives no value.
    settings.store().setText(u"empty"_s, {});
    // Quotes, semicolons, commas, a leading "@" and outer blanks all have a meaning in INI files.
    settings.store().setText(u"odd"_s, u" @a;\"b\"\n, c "_s);
    settings.reopen();

    for (const QString& key : keys) EXPECT_EQ(settings.store().text(key), u"of "_s + key);
    EXPECT_EQ(settings.store().text(u"empty"_s), QString());
    EXPECT_TRUE(settings.store().text(u"empty"_s).has_value());
    EXPECT_FALSE(settings.store().text(u"missing"_s).has_value());
    EXPECT_EQ(settings.store().text(u"odd"_s), u" @a;\"b\"\n, c "_s);
    EXPECT_EQ(settings.store().keys().size(), keys.size() + 2);
}

TEST(SettingsStore, LinesThatUsersAddKeepTheirSpelling) {
    const TempFolder folder;
    // The three lines separate the parts of their keys with ".", "%7E1" and "~1". Writing the
    // store brings them all to the dotted form, and a/b becomes a.b as well.
    const QString path = folder.write(
        u"s.ini"_s,
        "[General]\nServices.MusicBrainz=new\nServices%7E1LastFmKeys=old\nServices~1Discogs=older\n");
    {
        SettingsStore store(path);
        store.setText(u"a/b"_s, u"c"_s);
        // Only after this is the file sure to hold the change that is read back below.
        store.finishWriting();
    }
    const QByteArray written = folder.read(u"s.ini"_s);
    for (const char* line :
         {"Services.MusicBrainz=new\n", "Services.LastFmKeys=old\n", "Services.Discogs=older\n", "a.b=c\n"})
        EXPECT_TRUE(written.contains(line)) << line << written.constData();
    // Programs ask with a slash, whichever spelling the file has.
    EXPECT_EQ(SettingsStore(path).text(u"Services/LastFmKeys"_s), u"old"_s);
}

TEST(SettingsStore, TypedValuesAndRemoval) {
    PrivateSettings settings;
    const QVariantMap column = {{u"width"_s, 120}, {u"shown"_s, true}};
    settings.store().setValue(u"column"_s, column);
    settings.store().setValue(u"count"_s, 7);
    settings.reopen();
    EXPECT_EQ(settings.store().value(u"column"_s).toMap(), column);
    EXPECT_EQ(settings.store().value(u"count"_s).toInt(), 7);

    // An invalid QVariant removes the key, so the default of 3 is returned after the restart.
    settings.store().setValue(u"count"_s, {});
    settings.reopen();
    EXPECT_EQ(settings.store().value(u"count"_s, 3).toInt(), 3);
}

TEST(SettingsStore, ABatchIsWrittenAtItsEnd) {
    const TempFolder folder;
    const QString path = folder.path(u"s.ini"_s);
    const auto store = std::make_shared<SettingsStore>(path);
    {
        const SettingsStore::Batch batch(store);
        store->setText(u"a"_s, u"1"_s);
        // Gives a write that wrongly ignores the batch time to reach the disk; without the pause
        // the check could pass by luck.
        QThread::msleep(20);
        EXPECT_FALSE(QFile::exists(path));
        // The batch delays the file only; reading from the store gives the new value.
        EXPECT_EQ(store->text(u"a"_s), u"1"_s);
    }
    store->finishWriting();
    EXPECT_TRUE(folder.read(u"s.ini"_s).contains("a=1"));
}

TEST(SettingsStore, TwoProgramsKeepTheSettingsOfBoth) {
    const TempFolder folder;
    const QString path = folder.path(u"s.ini"_s);
    // Both stores open before the file exists, so neither can learn of the other's keys except by
    // reading the file again.
    SettingsStore one(path), other(path);
    for (int number = 0; number < 50; ++number) {
        one.setValue(u"one%1"_s.arg(number), number);
        other.setValue(u"other%1"_s.arg(number), number);
    }
    one.finishWriting();
    other.finishWriting();
    EXPECT_EQ(SettingsStore(path).keys().size(), 100);
    one.remove(u"one0"_s);
    one.finishWriting();
    // 49 of its own and 50 of the other: removing one key must not write back a stale view of the
    // file.
    EXPECT_EQ(one.keys().size(), 99) << "it has seen what the other wrote";
}

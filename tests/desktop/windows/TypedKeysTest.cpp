/*
 * Checks that latinKey turns a letter of another alphabet into the Latin key at the same place of
 * the keyboard, and returns other keys unchanged.
 */
#include "windows/TypedKeys.h"

#include <gtest/gtest.h>

using namespace lorimel;

TEST(TypedKeys, AnotherAlphabetHasTheShortcutsOfItsPlaces) {
    const struct {
        int key;
        quint32 place;
        int latin;
    } rows[] = {
        {0x0421, 54, Qt::Key_C},      // Cyrillic
        {0x0424, 38, Qt::Key_A},      //
        {0x0411, 59, Qt::Key_Comma},  //
        {0x03a6, 41, Qt::Key_F},      // Greek
        {Qt::Key_C, 31, Qt::Key_C},   // Latin letters have their own places
        {0x00d6, 47, 0x00d6},         //
        {Qt::Key_F2, 54, Qt::Key_F2}, // no letter
        {0x0421, 0, 0x0421},          // typed by a program
    };
    for (const auto& row : rows) {
        // The place goes in as native scan code: 0x0421 at 54 gives C, at 0 it stays.
        const QKeyEvent event(QEvent::KeyPress, row.key, Qt::ControlModifier, row.place, 0, 0);
        EXPECT_EQ(latinKey(event), row.latin) << row.key;
    }
}

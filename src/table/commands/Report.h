#pragma once

#include <QString>
#include <string>

#include "columns/VQTagLibTableColumn.h"
#include "commands/TableSettings.h"
#include "records/VQTagLibRecord.h"

namespace lorimel {

// How many cells a command has changed, and how many files it had to leave alone. Files get the names among
// the cells when they are saved.
struct Changed {
    Changed(int values = 0, int fileNames = 0, int ignoredFiles = 0)
        : values(values), fileNames(fileNames), ignoredFiles(ignoredFiles) {}
    int values, fileNames, ignoredFiles;
    int pictures = 0; // among the values
    bool wasStopped = false;
};

// What a command tells the user when it is done. The status bar shows the title with the summary, and the
// message when it is clicked. Without a title there is nothing to tell.
struct Report {
    QString title = {}, summary = {}, message = {};
    int priority = 3;
    bool isAnswer = true; // to what the user has just done: it also replaces what is more important

    enum Where {
        StatusBar,
        Bubble, // of the status bar
        Box,
        AtCell,
    };
    Where where = StatusBar;
    bool isFailure = false;              // where no status bar can tell it, a box does
    QString boxTitle = {}, boxText = {}; // in the box or at the cell, when they are others there
    QString boxButton = QStringLiteral("OK");
    const TableSetting<bool>* wantsBox = nullptr; // when it is off, a bubble; the box offers to switch it off
    std::string file = {};                        // the box offers to show it in the file manager
    VQTagLibRecordPtr record = {};                // of the cell
    const VQTagLibTableColumn* column = nullptr;

    Where whereNow() const { return where == Box && wantsBox && !(*wantsBox)() ? Bubble : where; }
    QString shownTitle() const { return boxTitle.isEmpty() ? title : boxTitle; }
    QString shownText() const { return boxText.isEmpty() ? message : boxText; }
};

} // namespace lorimel

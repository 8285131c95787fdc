#pragma once

#include <string>
#include <vector>

#include "commands/Table.h"

namespace lorimel {

// What a table does with the files of its songs. All of it goes on behind a progress box.

// ---- Opening

void askForFiles(Table& table);
enum class OpenedOrder { ByName, AsGiven };
// Also folders, playlists and the like.
void openFiles(Table& table, const std::vector<std::string>& paths, OpenedOrder order = OpenedOrder::ByName);
void addRecords(Table& table, const Records& records);

void reload(Table& table);

// ---- Saving

using WhenSaved = std::function<void(bool isDone)>; // false also for a stopped one
enum class Tell { Always, Failures };

void saveEdits(Table& table, const Records& records, Tell tell = Tell::Always, const WhenSaved& done = {});
bool haveEdits(const Records& records);
void saveBefore(Table& table, const Records& records, const std::function<void()>& next); // if all went well
// Answers with VQMessageBoxAnswerSave, -DontSave or -Cancel.
void askToSave(QWidget* window, const QString& title, QObject* receiver,
               const std::function<void(int answer)>& done);
// Offers to save the edits before something takes them away, which `next` does unless the user gave up.
void offerToSave(Table& table, const QString& title, const Records& records,
                 const std::function<void()>& next);

void save(Table& table);
void saveAllValues(Table& table);

// ---- The selected ones

void stripTags(Table& table);
std::string currentFile(const Table& table); // of the current row; empty unless it is there
bool hasCurrentFile(const Table& table);
void showInFileManager(Table& table);

} // namespace lorimel

#pragma once

#include <QString>
#include <QWidget>
#include <functional>
#include <string>

// May the program read and write a folder, and what to do when it may not. What counts is always a fresh
// test.

bool VQSandBoxAccessForPath(const std::string& folder);

// Explains what is missing and asks the user for the folder or one above it. The completion gets the path
// that was chosen, or an empty one. From any thread; the panel and the completion run on the main thread.
void VQSandBoxRequestAccessPanel(QWidget* window, const std::string& folder, const QString& message,
                                 std::function<void(const std::string& path)> completion);

enum VQAccessRequestFlags : unsigned {
    VQAccessRequestWait = 1,     // until the user has answered; never on the main thread
    VQAccessRequestAsk = 2,      // otherwise nothing is shown
    VQAccessRequestWritable = 4, // reading is not enough
};
bool VQSandBoxRequestAccessAndWait(QWidget* window, const std::string& folder, const QString& message,
                                   unsigned flags);

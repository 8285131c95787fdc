#pragma once

#include <QString>
#include <QWidget>
#include <functional>
#include <string>
#include <vector>

namespace lorimel {

// Panels that let the user choose files. The answer comes when the panel is gone, so that whatever follows
// has the window for itself.

struct ChoosingTexts {
    QString prompt, message;
    std::string directory; // in which it begins
};

using ChosenFiles = std::function<void(const std::vector<std::string>& paths)>;

// What a table can open; not called when the user gave up.
void chooseFiles(QWidget* page, QObject* receiver, const ChosenFiles& done);
void chooseFile(QWidget* page, const ChoosingTexts& texts, QObject* receiver,
                const ChosenFiles& done); // or no path
void chooseFolder(QWidget* page, const ChoosingTexts& texts, QObject* receiver,
                  const std::function<void(const std::string& folder)>& done);

} // namespace lorimel

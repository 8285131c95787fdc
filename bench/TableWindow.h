/*
 * Two helpers for benchmarks that need a real window: a table whose settings lie in a temporary
 * folder, and a thread that measures how long the main thread lets a call wait. Both live on
 * events: finishWork handles them until no sheet is open and no fitting of columns is waiting, and
 * stop handles them until the measuring thread has had its last answer. Both therefore belong on
 * the main thread.
 */
#pragma once

#include <QCoreApplication>
#include <QMainWindow>
#include <QTemporaryDir>
#include <atomic>
#include <thread>

#include "commands/Files.h"
#include "files/Settings.h"
#include "jobs/Job.h"
#include "platform/MainQueue.h"
#include "platform/SettingsStore.h"
#include "view/VQTagLibTableView.h"
#include "windows/SheetRegistry.h"

namespace lorimel {

// A table in a window of its own, with the usual settings.
struct TableWindow {
    TableWindow() {
        SettingsStore::replaceShared(
            std::make_shared<SettingsStore>(settings.filePath(QStringLiteral("settings.ini"))));
        VQTableSettingShowConfirmationAfterTagsUpdateAtOpening(false);
        window.resize(1920, 1080);
        window.setCentralWidget(view = new VQTagLibTableView);
        window.show();
        QCoreApplication::processEvents();
    }
    ~TableWindow() { SettingsStore::replaceShared(nullptr); }
    void finishWork() {
        QCoreApplication::processEvents();
        while (SheetRegistry::sheetOf(&window) ||
               MainQueue::isWaiting(&view->table(), QStringLiteral("fitColumns")))
            QCoreApplication::processEvents(QEventLoop::AllEvents | QEventLoop::WaitForMoreEvents);
        waitForWorkers(); // who measure the texts of all columns
        QCoreApplication::processEvents();
    }

    // Declared before the window and so removed after it. The destructor's body, which takes the
    // settings store away, runs before either.
    QTemporaryDir settings;
    QMainWindow window;
    // Owned by the window, which takes it as its central widget.
    VQTagLibTableView* view;
};

// Asks the main thread every few milliseconds how it is, and keeps the longest time without an answer.
class AnswerWatch {
  public:
    AnswerWatch() : m_thread([this] { ask(); }) {}
    double stop() {
        // The thread may be waiting in callAndWait for this very thread, so events go on until it
        // has left its loop. Joining at once could wait for ever.
        m_isOver = true;
        while (!m_isDone) QCoreApplication::processEvents();
        m_thread.join();
        return m_longest;
    }

  private:
    using Clock = std::chrono::steady_clock;
    void ask() {
        while (!m_isOver) {
            const Clock::time_point asked = Clock::now();
            (void)MainQueue::callAndWait([] {});
            m_longest = std::max(m_longest, std::chrono::duration<double>(Clock::now() - asked).count());
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        m_isDone = true;
    }

    std::atomic<bool> m_isOver = false, m_isDone = false;
    // Not atomic: only the thread writes it, and stop reads it after the join.
    double m_longest = 0;
    // Stands last because the thread starts as soon as it is constructed, and uses the members
    // above.
    std::thread m_thread;
};

} // namespace lorimel

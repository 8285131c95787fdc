#include "app/SuddenEnd.h"

#include <fcntl.h>
#include <unistd.h>

#include <QString>
#include <cerrno>
#include <csignal>
#include <thread>

#include "files/SaveInProgress.h"
#include "files/SaveJournal.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

int signalPipe[2];
QtMessageHandler showMessage = nullptr;

void finishSongs() {
    if (SaveInProgress::finishAll()) SaveJournal::shared().bringSongsToDisk();
}

// Hardly anything may be done here.
void passOn(int signal) {
    const int error = errno;
    const char byte = char(signal);
    [[maybe_unused]] const ssize_t count = write(signalPipe[1], &byte, 1);
    errno = error;
}

void waitForSignal() {
    char signal = 0;
    while (read(signalPipe[0], &signal, 1) != 1) {
    }
    finishSongs();
    std::signal(signal, SIG_DFL);
    raise(signal);
}

// Qt reports the loss of the display and then calls exit(), which takes apart what other threads still use.
void watchForLostDisplay(QtMsgType type, const QMessageLogContext& context, const QString& text) {
    // Other messages quote songs and covers, which may say the same further on.
    if (text.startsWith("The X11 connection broke"_L1) || text.startsWith("The Wayland connection "_L1)) {
        finishSongs();
        _exit(EXIT_FAILURE);
    }
    showMessage(type, context, text);
}

} // namespace

void prepareForSuddenEnd() {
    showMessage = qInstallMessageHandler(watchForLostDisplay);
    if (pipe2(signalPipe, O_CLOEXEC) != 0) return;
    std::thread(waitForSignal).detach();
    for (const int signal : {SIGTERM, SIGINT, SIGHUP}) {
        struct sigaction action = {};
        sigaction(signal, nullptr, &action);
        if (action.sa_handler == SIG_IGN) continue; // as "nohup" wants it
        action = {};
        action.sa_handler = passOn;
        action.sa_flags = SA_RESTART;
        sigaction(signal, &action, nullptr);
    }
}

} // namespace lorimel

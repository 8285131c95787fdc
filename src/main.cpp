#include <QApplication>
#include <QMenuBar>
#include <clocale>

#include "appkit/ProcessActivity.h"
#include "loadtags/PathTags.h"
#include "platform/MainQueue.h"
#include "platform/window/Responder.h"
#include "platform/window/WindowFrame.h"
#include "worklist/WorkList.h"

using namespace Qt::StringLiterals;

namespace {

QMainWindow* makeWindow() {
    auto* window = new QMainWindow;
    window->setAttribute(Qt::WA_DeleteOnClose);
    window->setWindowTitle(u"Lorimel"_s);
    window->resize(1100, 680);

    QMenu* file = window->menuBar()->addMenu(u"File"_s);
    QAction* close = file->addAction(u"Close"_s);
    close->setShortcut(QKeySequence::Close);
    QObject::connect(close, &QAction::triggered, window, &QWidget::close);
    return window;
}

} // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    std::setlocale(LC_NUMERIC, "C"); // tags and files use a decimal point in every language
    QObject::connect(&application, &QCoreApplication::aboutToQuit, &MainQueue::close);
    VQProcessUserActivityRegister({VQNSProcessInfoUserActivityBegin, VQNSProcessInfoUserActivityEnd});
    VQCListRegisterTitleParser(VQTagLibImportTagListFromName);

    QMainWindow* window = makeWindow();
    WindowFrame::open(window);
    WindowFrame::activate(window);
    return QApplication::exec();
}

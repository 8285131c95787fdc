#include <gmock/gmock.h>

#include <QDir>
#include <QTemporaryDir>
#include <clocale>
#include <iostream>

#ifdef TEST_WITH_WINDOWS
#include <QApplication>
#include <QWidget>
using Application = QApplication;
#else
#include <QCoreApplication>
using Application = QCoreApplication;
#endif

using namespace Qt::StringLiterals;

// What libraries never give back.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libsrt\nleak:libfontconfig";
}

// Every test program runs with a home folder of its own, so that it never meets the user's files.
int main(int argc, char** argv) {
    const QTemporaryDir home;
    const QByteArray path = home.path().toUtf8();
    qputenv("HOME", path);
    for (const char* name :
         {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_RUNTIME_DIR", "TMPDIR"}) {
        const QByteArray folder = path + '/' + QByteArray(name).toLower();
        QDir().mkpath(QString::fromUtf8(folder));
        QFile::setPermissions(QString::fromUtf8(folder),
                              QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        qputenv(name, folder);
    }
    // TEST_PLATFORM=xcb shows the windows on a real screen.
    qputenv("QT_QPA_PLATFORM", qEnvironmentVariable("TEST_PLATFORM", u"offscreen"_s).toUtf8());

    testing::InitGoogleMock(&argc, argv);
    const Application application(argc, argv);
#ifdef TEST_WITH_WINDOWS
    QApplication::setQuitOnLastWindowClosed(false);
#endif
    std::setlocale(LC_NUMERIC, "C");
    int result = RUN_ALL_TESTS();
    if (testing::UnitTest::GetInstance()->test_to_run_count() == 0) {
        std::cerr << "No test has such a name.\n";
        result = 1;
    }
#ifdef TEST_WITH_WINDOWS
    while (!QApplication::topLevelWidgets().isEmpty()) // closed questions wait for late keys
        delete QApplication::topLevelWidgets().first();
#endif
    return result;
}

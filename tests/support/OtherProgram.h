#pragma once

#include <QGuiApplication>

// Exported by Qt, but not declared for others: no test can give the keyboard to another program.
class QGuiApplicationPrivate {
  public:
    static void setApplicationState(Qt::ApplicationState state, bool isToldAnyway = false);
};

namespace lorimel {

// The user works in another program as long as this lives.
class OtherProgram {
  public:
    OtherProgram() { QGuiApplicationPrivate::setApplicationState(Qt::ApplicationInactive); }
    ~OtherProgram() { QGuiApplicationPrivate::setApplicationState(Qt::ApplicationActive); }
    OtherProgram(const OtherProgram&) = delete;
    OtherProgram& operator=(const OtherProgram&) = delete;
};

} // namespace lorimel

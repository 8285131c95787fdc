#pragma once

#include <QObject>

#include "windows/Responder.h"

namespace lorimel {

// Answers where no table window has the keyboard: a command is for the one in front.
class VQTagLibTableAppDelegate : public QObject, public CommandTarget {
    Q_OBJECT

  public:
    std::optional<NamedCommand> answerCommand(const QString& name) override;
};

} // namespace lorimel

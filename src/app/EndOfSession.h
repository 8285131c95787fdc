#pragma once

#include <QObject>

class QSessionManager;

namespace lorimel {

// What happens when the user logs out. The desktop first asks whether anything keeps it from that, and ends
// the program when nobody has objected: from there on there are no questions.
class EndOfSession : public QObject {
  public:
    EndOfSession();

    // Only unsaved edits are worth a question. False when the user wants to stay.
    static bool mayEnd();

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    static void prepare(QSessionManager& session);
};

} // namespace lorimel

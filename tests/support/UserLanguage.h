#pragma once

#include <QLocale>

namespace lorimel {

// What the desktop speaks while this exists.
class UserLanguage {
  public:
    explicit UserLanguage(QLocale::Language language) { QLocale::setDefault(QLocale(language)); }
    ~UserLanguage() { QLocale::setDefault(m_before); }
    UserLanguage(const UserLanguage&) = delete;
    UserLanguage& operator=(const UserLanguage&) = delete;

  private:
    const QLocale m_before;
};

} // namespace lorimel

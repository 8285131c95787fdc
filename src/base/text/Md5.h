#pragma once

#include <QCryptographicHash>
#include <string>
#include <string_view>

namespace lorimel {

// An MD5 digest of bytes that come in pieces. For names and keys, never for anything secret.
class VQMD5 {
  public:
    void init() { m_hash.reset(); }
    void update(std::string_view bytes) { m_hash.addData({bytes.data(), qsizetype(bytes.size())}); }

    // 32 hexadecimal digits in lower case.
    std::string finalHex() const { return m_hash.result().toHex().toStdString(); }

  private:
    QCryptographicHash m_hash{QCryptographicHash::Md5};
};

} // namespace lorimel

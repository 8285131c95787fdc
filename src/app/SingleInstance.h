#pragma once

#include <QLocalServer>
#include <QLockFile>
#include <functional>
#include <string>
#include <vector>

namespace lorimel {

// One process shows all windows of a display: a later one hands it the files that it was started with.
class SingleInstance {
  public:
    struct Start {
        std::vector<std::string> paths;           // absolute
        std::string permissionToComeForward = {}; // from the desktop
        std::string command = {};                 // before the paths are opened
        bool operator==(const Start&) const = default;
    };

    // The folder belongs to the user alone and holds the socket.
    SingleInstance(const QString& folder, const QByteArray& display);

    // True when the running program has taken over. Otherwise this process is the first, or stands alone
    // because the other one does not answer.
    bool handOver(const Start& start);

    // Receives what later processes bring, which may be no files at all.
    void listen(std::function<void(const Start&)> receive);

  private:
    bool send(const Start& start) const;
    void serve(QLocalSocket* client);

    QString m_socket;
    QLockFile m_lock;
    QLocalServer m_server;
    std::function<void(const Start&)> m_receive;
};

} // namespace lorimel

#pragma once

#include <QLocalServer>
#include <QLockFile>
#include <functional>
#include <string>
#include <vector>

// One process shows all windows: a later one hands it the files that it was started with.
class SingleInstance {
  public:
    using Paths = std::vector<std::string>; // absolute

    // The folder belongs to the user alone and holds the socket.
    explicit SingleInstance(const QString& folder);

    // True when the running program has taken the paths. Otherwise this process is the first, or stands
    // alone because the other one does not answer.
    bool handOver(const Paths& paths);

    // Receives what later processes bring, which may be nothing at all.
    void listen(std::function<void(const Paths&)> receive);

  private:
    bool send(const Paths& paths) const;
    void serve(QLocalSocket* client);

    QString m_socket;
    QLockFile m_lock;
    QLocalServer m_server;
    std::function<void(const Paths&)> m_receive;
};

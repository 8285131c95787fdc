#pragma once

#include <QByteArray>
#include <QVariant>
#include <functional>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <string>
#include <unordered_map>
#include <utility>

struct sqlite3;
struct sqlite3_stmt;

namespace lorimel {

class SqliteError : public std::runtime_error {
  public:
    SqliteError(int code, const std::string& message) : std::runtime_error(message), m_code(code) {}
    bool isDamagedFile() const;
    bool isFull() const; // the disk, or the file has reached the size it may have

  private:
    int m_code;
};

// An open SQLite database. Whatever fails throws a SqliteError. For one thread at a time.
class Sqlite {
  public:
    // The rows of one statement. Columns count from 0.
    class Rows {
      public:
        explicit Rows(sqlite3_stmt* statement) : m_statement(statement) {}
        ~Rows();
        Rows(const Rows&) = delete;
        Rows& operator=(const Rows&) = delete;

        bool next();
        qint64 number(int column) const;
        std::string bytes(int column) const; // of a text, too
        QVariant value(int column) const;    // a number, a text, bytes, or nothing

      private:
        sqlite3_stmt* m_statement;
    };

    explicit Sqlite(const std::string& path); // makes the file when it is missing
    ~Sqlite();
    Sqlite(const Sqlite&) = delete;
    Sqlite& operator=(const Sqlite&) = delete;

    // Statements stay prepared.
    Rows rows(const std::string& sql, const QVariantList& values = {});
    void run(const std::string& sql, const QVariantList& values = {});
    void runAll(const std::string& statements);

    bool isInTransaction() const;

  private:
    sqlite3* m_database = nullptr;
    std::unordered_map<std::string, sqlite3_stmt*> m_statements;
};

// A database that all threads share. It is opened when it is first used. What cannot be done answers an empty
// value. A damaged file is taken away, and the work begins anew.
class SharedSqlite {
  public:
    using Open = std::function<std::unique_ptr<Sqlite>()>;
    SharedSqlite(Open open, std::function<void()> takeAway)
        : m_open(std::move(open)), m_takeAway(std::move(takeAway)) {}

    template <typename Work>
    auto use(Work work) -> decltype(work(std::declval<Sqlite&>()));
    // As one transaction.
    template <typename Work>
    auto change(Work work);
    void takeAway();

    // What is changed while one exists is stored together, about every second: each time takes as long as the
    // disk needs. Once something fails, which may take back what was changed shortly before, nothing is
    // changed any more until the last of them ends.
    class Batch {
      public:
        explicit Batch(SharedSqlite& database);
        ~Batch();
        bool store(); // now; false when anything has failed
        Batch(const Batch&) = delete;
        Batch& operator=(const Batch&) = delete;

      private:
        SharedSqlite& m_database;
    };

  private:
    void closeAndTakeAway();
    void begin();
    void storeUnlessTogether();
    bool end(const char* how);

    const Open m_open;
    const std::function<void()> m_takeAway;
    std::mutex m_mutex;
    std::unique_ptr<Sqlite> m_file;
    int m_batches = 0;
    bool m_hasFailed = false;
    qint64 m_transactionBegan = 0;
};

template <typename Work>
auto SharedSqlite::use(Work work) -> decltype(work(std::declval<Sqlite&>())) {
    const std::lock_guard lock(m_mutex);
    for (const bool isLastTry : {false, true}) {
        try {
            if (!m_file) m_file = m_open();
            return work(*m_file);
        } catch (const SqliteError& error) {
            end("ROLLBACK");
            if (!error.isDamagedFile() || isLastTry) {
                m_hasFailed = m_batches > 0;
                break;
            }
            closeAndTakeAway();
        }
    }
    return {};
}

template <typename Work>
auto SharedSqlite::change(Work work) {
    return use([&](Sqlite& file) {
        if (m_hasFailed) return decltype(work(file))();
        begin();
        auto result = work(file);
        storeUnlessTogether();
        return result;
    });
}

} // namespace lorimel

#pragma once

#include <QByteArray>
#include <QVariant>
#include <stdexcept>
#include <string>
#include <unordered_map>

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

// Answers what the work answers, or an empty value when it cannot be done. Should the file be damaged, it is
// taken away, and the work begins anew.
template <typename Work, typename TakeAway>
auto useSqlite(Work work, TakeAway takeAway) -> decltype(work()) {
    for (const bool isLastTry : {false, true}) {
        try {
            return work();
        } catch (const SqliteError& error) {
            if (!error.isDamagedFile() || isLastTry) break;
            takeAway();
        }
    }
    return {};
}

} // namespace lorimel

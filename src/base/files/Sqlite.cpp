/*
 * Runs SQL on one SQLite connection and lets threads take turns on it under a mutex. A statement
 * is prepared once for each SQL text, then bound, stepped through Rows and reset when the Rows
 * end. A shared change opens a transaction or joins the open one, which is committed at once
 * unless a Batch lives. A failed commit closes the file, and the next use opens it again.
 */
#include "files/Sqlite.h"

#include <sqlite3.h>

#include "platform/Clock.h"

namespace lorimel {

namespace {

constexpr int patienceMs = 10'000; // while another process writes

void check(int code, sqlite3* database) {
    if (code != SQLITE_OK && code != SQLITE_ROW && code != SQLITE_DONE)
        throw SqliteError(code, database ? sqlite3_errmsg(database) : sqlite3_errstr(code));
}

int bind(sqlite3_stmt* statement, int place, const QVariant& value) {
    if (value.isNull()) return sqlite3_bind_null(statement, place);
    const int type = value.typeId();
    if (type != QMetaType::QString && type != QMetaType::QByteArray)
        return sqlite3_bind_int64(statement, place, value.toLongLong());
    // A text becomes UTF-8 here. SQLite has to copy the bytes, as they are gone when this function
    // returns.
    const QByteArray bytes = value.toByteArray();
    return type == QMetaType::QString
               ? sqlite3_bind_text64(statement, place, bytes.constData(), bytes.size(), SQLITE_TRANSIENT,
                                     SQLITE_UTF8)
               : sqlite3_bind_blob64(statement, place, bytes.constData(), bytes.size(), SQLITE_TRANSIENT);
}

} // namespace

bool SqliteError::isDamagedFile() const {
    // The low byte is the general kind of an extended code: 267 & 0xFF is 11, SQLITE_CORRUPT.
    const int kind = m_code & 0xFF;
    return kind == SQLITE_CORRUPT || kind == SQLITE_NOTADB;
}

bool SqliteError::isFull() const {
    return (m_code & 0xFF) == SQLITE_FULL;
}

Sqlite::Rows::~Rows() {
    // The statement stays in the cache for the next call, and a reset alone would keep its old
    // values. Two Rows of the same SQL must not live at once, as they share it.
    sqlite3_reset(m_statement);
    sqlite3_clear_bindings(m_statement);
}

bool Sqlite::Rows::next() {
    const int code = sqlite3_step(m_statement);
    check(code, sqlite3_db_handle(m_statement));
    return code == SQLITE_ROW;
}

qint64 Sqlite::Rows::number(int column) const {
    return sqlite3_column_int64(m_statement, column);
}

std::string Sqlite::Rows::bytes(int column) const {
    const auto* start = static_cast<const char*>(sqlite3_column_blob(m_statement, column));
    // SQLite gives a null pointer for NULL and for a blob of no length, so both come out empty.
    return start ? std::string(start, sqlite3_column_bytes(m_statement, column)) : std::string();
}

QVariant Sqlite::Rows::value(int column) const {
    switch (sqlite3_column_type(m_statement, column)) {
        case SQLITE_INTEGER:
            return number(column);
        case SQLITE_TEXT:
            return QString::fromStdString(bytes(column));
        case SQLITE_BLOB:
            return QByteArray::fromStdString(bytes(column));
        default:
            return {};
    }
}

Sqlite::Sqlite(const std::string& path) {
    const int code = sqlite3_open(path.c_str(), &m_database);
    if (code != SQLITE_OK) {
        // SQLite mostly leaves a handle even when opening fails. Its message must be copied before
        // the close, and the close belongs here because no destructor runs after a throw.
        const SqliteError error(code, m_database ? sqlite3_errmsg(m_database) : sqlite3_errstr(code));
        sqlite3_close(m_database);
        throw error;
    }
    sqlite3_busy_timeout(m_database, patienceMs);
    // Else each change of a row copies the pages that it touches to a file.
    sqlite3_exec(m_database, "PRAGMA temp_store = MEMORY", nullptr, nullptr, nullptr);
}

Sqlite::~Sqlite() {
    // Statements go first: sqlite3_close refuses while one is left.
    for (const auto& [sql, statement] : m_statements) sqlite3_finalize(statement);
    sqlite3_close(m_database);
}

void Sqlite::runAll(const std::string& statements) {
    check(sqlite3_exec(m_database, statements.c_str(), nullptr, nullptr, nullptr), m_database);
}

bool Sqlite::isInTransaction() const {
    return !sqlite3_get_autocommit(m_database);
}

Sqlite::Rows Sqlite::rows(const std::string& sql, const QVariantList& values) {
    // If preparing fails, the entry stays null and the next call tries again.
    sqlite3_stmt*& statement = m_statements[sql];
    if (!statement) check(sqlite3_prepare_v2(m_database, sql.c_str(), -1, &statement, nullptr), m_database);
    for (int at = 0; at < values.size(); ++at) check(bind(statement, at + 1, values[at]), m_database);
    return Rows(statement);
}

void Sqlite::run(const std::string& sql, const QVariantList& values) {
    Rows all = rows(sql, values);
    while (all.next()) {
    }
}

void SharedSqlite::begin() {
    if (m_file->isInTransaction()) return;
    // Takes the write lock now, so that waiting for another process happens before any work is
    // done.
    m_file->runAll("BEGIN IMMEDIATE");
    m_transactionBegan = Clock::monotonicMs();
}

void SharedSqlite::storeUnlessTogether() {
    constexpr qint64 storeAfterMs = 1'000;
    // Within a Batch, a transaction begun at 5000 stays open after a change at 5400 and is
    // committed after one at 6000 or later. No timer does this.
    const bool isDue = !m_batches || Clock::monotonicMs() - m_transactionBegan >= storeAfterMs;
    if (isDue && m_file->isInTransaction()) m_file->runAll("COMMIT");
}

bool SharedSqlite::end(const char* how) {
    try {
        if (m_file && m_file->isInTransaction()) m_file->runAll(how);
        return true;
    } catch (const SqliteError&) {
        m_file.reset(); // which takes back what was not stored
        return false;
    }
}

void SharedSqlite::closeAndTakeAway() {
    // The file is closed before it is taken away. Callers hold the mutex, which cannot be locked
    // twice.
    m_file.reset();
    m_takeAway();
}

void SharedSqlite::takeAway() {
    const std::lock_guard lock(m_mutex);
    closeAndTakeAway();
}

SharedSqlite::Batch::Batch(SharedSqlite& database) : m_database(database) {
    const std::lock_guard lock(m_database.m_mutex);
    ++m_database.m_batches;
}

bool SharedSqlite::Batch::store() {
    const std::lock_guard lock(m_database.m_mutex);
    return !m_database.m_hasFailed && m_database.end("COMMIT");
}

SharedSqlite::Batch::~Batch() {
    const std::lock_guard lock(m_database.m_mutex);
    // Batches share one transaction, so only the last to end commits it and allows changes again
    // after a failure.
    if (--m_database.m_batches > 0) return;
    m_database.end("COMMIT");
    m_database.m_hasFailed = false;
}

} // namespace lorimel

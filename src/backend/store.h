// The database: one SQLite file in which every confirmed change survives a crash. Rows and transactions only;
// what they mean stands elsewhere.
#pragma once

#include "core/guid.h"

struct sqlite3;
struct sqlite3_stmt;

namespace torvex::backend {

// One result row; columns count from 0.
class Row {
public:
    explicit Row(sqlite3_stmt* statement) : m_statement(statement) {}
    bool IsNull(int column) const;
    int64_t Number(int column) const;
    double Real(int column) const;
    std::string Text(int column) const;  // also bytes
    Guid Id(int column) const;

private:
    sqlite3_stmt* m_statement;
};

// Bytes, to be told from text.
struct Blob {
    std::string_view bytes;
};

class Store {
public:
    // Makes the file and its tables when they are missing. Throws Error when it can't be used, or when it was
    // written by a newer program.
    //
    // A statement that reads a whole table gets slower with every player. It is logged, or with forbidsScans throws
    // Error, unless its text says /* full scan */.
    explicit Store(const std::string& file, bool forbidsScans = false);
    ~Store();
    Store(const Store&) = delete;
    Store& operator=(const Store&) = delete;

    // Runs a statement with its values bound in order; calls visit for each row.
    template <class... Values>
    void Each(const char* sql, const std::function<void(const Row&)>& visit, const Values&... values) {
        sqlite3_stmt* statement = Prepare(sql);
        int place = 0;
        (Bind(statement, ++place, values), ...);
        Run(statement, visit);
    }
    template <class... Values>
    void Do(const char* sql, const Values&... values) {
        Each(sql, nullptr, values...);
    }
    // False when there is no row.
    template <class... Values>
    bool One(const char* sql, const std::function<void(const Row&)>& visit, const Values&... values) {
        bool isReady = false;
        const auto once = [&](const Row& row) {
            if (!isReady) visit(row);
            isReady = true;
        };
        Each(sql, once, values...);
        return isReady;
    }
    int Changes() const;  // rows that the last statement changed

    // A statement has found the file so. What its records hold is no matter of the file.
    bool IsDamaged() const { return m_isDamaged; }

    void Begin();
    void Commit();  // throws when the disk refuses: nobody may be told of a success then
    // Inside a transaction: what work does is undone when it throws.
    void InSavepoint(const std::function<void()>& work);

private:
    sqlite3_stmt* Prepare(const char* sql);
    void Run(sqlite3_stmt* statement, const std::function<void(const Row&)>& visit);
    void Bind(sqlite3_stmt* statement, int place, int64_t value);
    void Bind(sqlite3_stmt* statement, int place, int value) { Bind(statement, place, int64_t{value}); }
    void Bind(sqlite3_stmt* statement, int place, double value);
    void Bind(sqlite3_stmt* statement, int place, std::string_view value);
    void Bind(sqlite3_stmt* statement, int place, const std::string& value) {
        Bind(statement, place, std::string_view(value));
    }
    void Bind(sqlite3_stmt* statement, int place, const char* value) {
        Bind(statement, place, std::string_view(value));
    }
    void Bind(sqlite3_stmt* statement, int place, const Guid& value) {
        Bind(statement, place, value.ToString());
    }
    void Bind(sqlite3_stmt* statement, int place, const Blob& value);
    void Bind(sqlite3_stmt* statement, int place, std::nullptr_t);
    template <class T>
    void Bind(sqlite3_stmt* statement, int place, const std::optional<T>& value) {
        if (value)
            Bind(statement, place, *value);
        else
            Bind(statement, place, nullptr);
    }
    void Migrate();
    void CheckForScan(const char* sql);
    [[noreturn]] void Fail(const std::string& what) const;

    sqlite3* m_database = nullptr;
    mutable bool m_isDamaged = false;
    bool m_forbidsScans;
    std::unordered_map<const char*, sqlite3_stmt*> m_statements;  // by the address of their literal
};

}  // namespace torvex::backend

#include "backend/backups.h"

#include <sqlite3.h>

#include <chrono>
#include <filesystem>
#include <set>

#include "core/error.h"
#include "core/files.h"
#include "core/format.h"
#include "core/log.h"

namespace torvex::backend {
namespace {

namespace fs = std::filesystem;

constexpr auto kTimeBetweenCopies = std::chrono::hours(1);
constexpr size_t kHourlyCopies = 24, kDailyCopies = 14;
constexpr const char *kDamageNote = ".damaged", *kCheck = "PRAGMA quick_check(1)";

class Connection {
public:
    explicit Connection(const std::string& file) {
        if (sqlite3_open_v2(file.c_str(), &m_database, SQLITE_OPEN_READWRITE, nullptr) == SQLITE_OK)
            sqlite3_busy_timeout(m_database, 5000);
    }
    ~Connection() { sqlite3_close(m_database); }
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    // The first column of the first row, or what went wrong.
    std::string Ask(const std::string& sql) {
        sqlite3_stmt* statement = nullptr;
        std::string answer;
        if (sqlite3_prepare_v2(m_database, sql.c_str(), -1, &statement, nullptr) != SQLITE_OK)
            return sqlite3_errmsg(m_database);
        const int result = sqlite3_step(statement);
        if (result == SQLITE_ROW)
            answer = reinterpret_cast<const char*>(sqlite3_column_text(statement, 0));
        else if (result != SQLITE_DONE)
            answer = sqlite3_errmsg(m_database);
        sqlite3_finalize(statement);
        return answer;
    }
    // The last question failed for a reason that says nothing about the file: a full disk, or missing rights.
    bool WasHindered() const {
        const int code = sqlite3_extended_errcode(m_database);
        return code != SQLITE_OK && (code & 0xFF) != SQLITE_CORRUPT && code != SQLITE_NOTADB &&
               code != SQLITE_IOERR_READ && code != SQLITE_IOERR_SHORT_READ;
    }

private:
    sqlite3* m_database = nullptr;
};

// The first start was broken off before its tables were made.
bool IsNew(const std::string& file) { return Connection(file).Ask("PRAGMA user_version") == "0"; }

// What is wrong with a database; empty for a sound one. Throws Error when nobody can tell.
std::string FaultOf(const std::string& file) {
    Connection database(file);
    const std::string found = database.Ask(kCheck);
    if (database.WasHindered()) throw Error(Format("{0} can't be checked: {1}", file, found));
    return found != "ok" ? found : IsNew(file) ? "it is empty" : "";
}

// Copies are numbered, since the clock may have been wrong: "000017 2026-12-28T03".
int64_t NumberOf(const std::string& copy) { return std::atoll(fs::path(copy).filename().c_str()); }
std::string DayOf(const std::string& copy) { return fs::path(copy).filename().string().substr(7, 10); }

// Whoever wants to save what he can from a damaged file finds it under a number of its own.
std::string UnusedName(const std::string& folder) {
    std::error_code ignored;
    for (int number = 1;; ++number)
        if (const std::string name = Format("{0}/damaged-{1}", folder, number);
            !fs::exists(name, ignored) && !fs::exists(name + "-wal", ignored))
            return name;
}

}  // namespace

Backups::Backups(const std::string& folder)
    : m_database(folder + "/torvex.db"), m_folder(folder + "/copies") {
    Restore();
}

Backups::~Backups() {
    {
        const std::lock_guard guard(m_lock);
        m_isStopping = true;
    }
    m_changed.notify_all();
    if (m_thread.joinable()) m_thread.join();
}

std::vector<std::string> Backups::Copies() const {
    std::vector<std::string> copies;
    std::error_code missing;
    for (const auto& file : fs::directory_iterator(m_folder, missing))
        if (file.path().extension() == ".db") copies.push_back(file.path());
    std::ranges::sort(copies, std::greater(), &NumberOf);
    return copies;
}

// Without any good copy the player begins anew, but nothing is thrown away.
void Backups::Restore() {
    std::error_code ignored;
    const std::string note = m_database + kDamageNote;
    const bool isReported = fs::exists(note, ignored);
    if (!fs::exists(m_database, ignored) && (!isReported && Copies().empty())) return;  // the first start
    const std::string fault = !fs::exists(m_database, ignored) ? "the file is gone"
                              : isReported                     ? "a query found it damaged"
                                                               : FaultOf(m_database);
    if (fault.empty() || (Copies().empty() && IsNew(m_database))) return;

    const std::vector<std::string> copies = Copies();
    const auto good = std::ranges::find_if(copies, [](const auto& copy) { return FaultOf(copy).empty(); });
    const std::string aside = UnusedName(m_folder);
    fs::create_directories(m_folder, ignored);
    const auto move = [&](const std::string& from, const std::string& to) {
        for (const char* part : {"", "-wal", "-shm"}) fs::rename(from + part, to + part, ignored);
    };
    move(m_database, aside);
    if (good == copies.end()) {
        LogError(
            Format("the database is damaged ({0}) and has no good copy; a new one begins, and the old file "
                   "is now {1}",
                   fault, aside));
    } else if (const auto bytes = ReadFile(*good); bytes && ReplaceFile(m_database, *bytes)) {
        LogError(Format("the database is damaged ({0}); {1} takes its place, and the old file is now {2}",
                        fault, *good, aside));
        const auto copied = std::chrono::file_clock::to_sys(fs::last_write_time(*good)).time_since_epoch();
        m_restoredFrom = DateTime::FromUnixSeconds(std::chrono::duration<double>(copied).count());
    } else {
        move(aside, m_database);
        throw Error(Format("the database is damaged ({0}), and {1} can't take its place", fault, *good));
    }
    fs::remove(note, ignored);
}

void Backups::ReportDamage() const { ReplaceFile(m_database + kDamageNote, ""); }

bool Backups::Copy() {
    std::error_code error;
    fs::create_directories(m_folder, error);
    const std::vector<std::string> copies = Copies();
    const auto now = std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch());
    const std::string name =
        Format("{0}/{1:D6} {2}", m_folder, copies.empty() ? int64_t{1} : NumberOf(copies[0]) + 1,
               DateTime::FromUnixSeconds(now.count()).ToIso().substr(0, 13));
    const std::string unfinished = name + ".new";
    fs::remove(unfinished, error);
    std::string quoted;
    for (const char letter : unfinished) quoted += letter == '\'' ? "''" : std::string(1, letter);

    std::string fault = Connection(m_database).Ask("VACUUM INTO '" + quoted + "'");
    if (fault.empty()) fault = Connection(unfinished).Ask(kCheck);
    if (fault == "ok") fault.clear();
    if (fault.empty()) fs::rename(unfinished, name + ".db", error);
    if (!fault.empty() || error) {
        LogWarning("the database can't be copied: " + (fault.empty() ? error.message() : fault));
        fs::remove(unfinished, error);
        return false;
    }

    std::set<std::string> days;
    for (size_t i = kHourlyCopies - 1; i < copies.size(); ++i)
        if (days.size() >= kDailyCopies || !days.insert(DayOf(copies[i])).second)
            fs::remove(copies[i], error);
    return true;
}

// The last copy of an earlier run counts, so that many short games are copied as often as a long one.
void Backups::Start(std::chrono::seconds untilFirstCopy) {
    m_thread = std::thread([this, untilFirstCopy] {
        const std::vector<std::string> copies = Copies();
        std::error_code error;
        auto last = copies.empty() ? fs::file_time_type::clock::now() - kTimeBetweenCopies + untilFirstCopy
                                   : fs::last_write_time(copies[0], error);
        Connection database(m_database);
        std::string copied;
        for (std::unique_lock guard(m_lock); !m_isStopping;) {
            const auto now = fs::file_time_type::clock::now();
            if (last > now) last = now;
            if (m_changed.wait_for(guard, last + kTimeBetweenCopies - now, [this] { return m_isStopping; }))
                return;
            guard.unlock();
            const std::string version = database.Ask("PRAGMA data_version");
            if (version != copied && Copy()) copied = version;
            last = fs::file_time_type::clock::now();
            guard.lock();
        }
    });
}

}  // namespace torvex::backend

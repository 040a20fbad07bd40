#include "backend/backups.h"

#include <sqlite3.h>

#include <chrono>
#include <filesystem>
#include <set>

#include "backend/store.h"
#include "core/error.h"
#include "core/files.h"
#include "core/format.h"
#include "core/log.h"

namespace torvex::backend {
namespace {

namespace fs = std::filesystem;

constexpr auto kTimeBetweenCopies = std::chrono::hours(1);
constexpr auto kTimeBeforeFirstCopy = std::chrono::minutes(3);
constexpr size_t kHourlyCopies = 24, kDailyCopies = 14;
constexpr const char* kDamageNote = ".damaged";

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
bool IsNew(Connection& database) { return database.Ask("PRAGMA user_version") == "0"; }

// The quick one leaves out the indexes. They may be damaged for long before a query meets it; in a copy that takes over,
// they must not be.
constexpr const char *kQuickCheck = "PRAGMA quick_check(1)", *kWholeCheck = "PRAGMA integrity_check(1)";

// What is wrong with a database; empty for a sound one.
std::string FaultOf(Connection& database, const char* check) {
    const std::string found = database.Ask(check);
    return found != "ok" ? found : IsNew(database) ? "it is empty" : "";
}

// Throws Error when nobody can tell.
std::string FaultOf(const std::string& file, const char* check) {
    Connection database(file);
    const std::string fault = FaultOf(database, check);
    if (database.WasHindered()) throw Error(Format("{0} can't be checked: {1}", file, fault));
    return fault;
}

// Copies are numbered, since the clock may have been wrong: "000017 2026-12-28T03.db". Other files are none of ours.
bool IsCopy(const fs::path& file) {
    const std::string name = file.filename();
    return name.size() == 23 && name[6] == ' ' && name.ends_with(".db") &&
           std::all_of(name.begin(), name.begin() + 6,
                       [](char letter) { return '0' <= letter && letter <= '9'; });
}
int64_t NumberOf(const std::string& copy) { return std::atoll(fs::path(copy).filename().c_str()); }
std::string DayOf(const std::string& copy) { return fs::path(copy).filename().string().substr(7, 10); }
DateTime TimeOf(const std::string& copy) {
    const auto time = std::chrono::file_clock::to_sys(fs::last_write_time(copy)).time_since_epoch();
    return DateTime::FromUnixSeconds(std::chrono::duration<double>(time).count());
}

void Remove(const std::string& database) {
    std::error_code ignored;
    for (const char* part : {"", "-wal", "-shm"}) fs::remove(database + part, ignored);
}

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
    std::error_code missing;
    for (const char* part : {"", "-wal", "-shm"})
        fs::permissions(m_database + part, fs::perms::owner_read | fs::perms::owner_write, missing);
    fs::permissions(m_folder, fs::perms::owner_all, missing);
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
        if (IsCopy(file.path())) copies.push_back(file.path());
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
                                                               : FaultOf(m_database, kQuickCheck);
    const std::vector<std::string> copies = Copies();
    if (fault.empty()) return;
    if (Connection database(m_database); copies.empty() && IsNew(database)) return;

    const auto good =
        std::ranges::find_if(copies, [](const auto& copy) { return FaultOf(copy, kWholeCheck).empty(); });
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
        m_restoredFrom = TimeOf(*good);
    } else {
        move(aside, m_database);
        throw Error(Format("the database is damaged ({0}), and {1} can't take its place", fault, *good));
    }
    fs::remove(note, ignored);
}

void Backups::ReportDamage() const { ReplaceFile(m_database + kDamageNote, ""); }

bool Backups::Copy() {
    const std::lock_guard guard(m_copying);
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
    if (Connection copy(unfinished); fault.empty()) fault = FaultOf(copy, kWholeCheck);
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

// Each in a file of its own, as an older one gets the tables of today.
bool Backups::FindCopy(const std::function<bool(Store& copy, DateTime copied)>& serves) {
    const std::lock_guard guard(m_copying);
    const std::string opened = m_folder + "/opened.new";
    bool isFound = false;
    for (const std::string& copy : Copies()) {
        if (!FaultOf(copy, kWholeCheck).empty()) continue;
        Remove(opened);
        fs::copy_file(copy, opened);
        Store store(opened);
        isFound = serves(store, TimeOf(copy));
        if (isFound) break;
    }
    Remove(opened);
    return isFound;
}

// Each is changed beside the old one, so that a crash leaves either. A damaged file can't be changed with certainty.
void Backups::ChangeCopies(const std::string& concerns, const std::function<void(Store& copy)>& change) {
    const std::lock_guard guard(m_copying);
    std::error_code missing;
    for (const std::string& copy : Copies()) {
        if (Connection(copy).Ask(concerns).empty()) continue;
        const std::string fresh = copy + ".new";
        try {
            Remove(fresh);
            fs::copy_file(copy, fresh);
            {
                Store store(fresh);
                store.Begin();
                change(store);
                store.Commit();
            }
            fs::last_write_time(fresh, fs::last_write_time(copy));
            fs::rename(fresh, copy);
        } catch (const std::exception& error) {
            LogWarning(Format("{0} can't be changed, and goes: {1}", copy, error.what()));
            Remove(fresh);
            Remove(copy);
        }
    }
    for (const std::string& file : FilesBelow(m_folder)) {
        const std::string name = fs::path(file).filename();
        const bool isLeft = name.find(".new") != name.npos;  // by a crash
        if (isLeft || name.starts_with("damaged-")) fs::remove(file, missing);
    }
}

// The last copy of an earlier run counts, so that many short games are copied as often as a long one. Before there is
// one, the age of the server's key does.
void Backups::Start() {
    m_thread = std::thread([this] {
        const std::vector<std::string> copies = Copies();
        std::error_code error;
        auto last = copies.empty()
                        ? fs::last_write_time(fs::path(m_folder).replace_filename("server.key"), error) -
                              kTimeBetweenCopies + kTimeBeforeFirstCopy
                        : fs::last_write_time(copies[0], error);
        Connection database(m_database);
        std::string copied;
        for (std::unique_lock guard(m_lock); !m_isStopping;) {
            const auto now = fs::file_time_type::clock::now();
            if (last > now || last < now - kTimeBetweenCopies) last = now - kTimeBetweenCopies;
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

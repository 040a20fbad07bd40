/*
 * Wraps one SQLite connection: it opens the file, brings its tables up to date and runs statements
 * on it. Prepare checks a query's plan once and keeps the compiled statement; Bind fills in its
 * values, and Run steps through it and hands each row to a visitor. Errors of preparing and
 * stepping end in Fail, which throws. Begin and Commit frame a transaction, in which InSavepoint
 * can undo one piece of work without losing the rest.
 */
#include "backend/store.h"

#include <sqlite3.h>

#include "core/log.h"

namespace torvex::backend {
namespace {

// Each step raises the file's version by one. Steps are added, never changed. One wrong byte in a record must not stop
// them, so json_valid comes first.
constexpr const char* kMigrations[] = {
    R"(
CREATE TABLE player (
  id TEXT PRIMARY KEY NOT NULL,
  state INTEGER NOT NULL DEFAULT 0,
  gold INTEGER NOT NULL CHECK (gold >= 0),
  cash INTEGER NOT NULL CHECK (cash >= 0),
  resourceKeys INTEGER NOT NULL CHECK (resourceKeys >= 0),
  fusionKeys INTEGER NOT NULL CHECK (fusionKeys >= 0),
  bronzeKeys INTEGER NOT NULL CHECK (bronzeKeys >= 0),
  silverKeys INTEGER NOT NULL CHECK (silverKeys >= 0),
  goldKeys INTEGER NOT NULL CHECK (goldKeys >= 0),
  customisationCredits INTEGER NOT NULL CHECK (customisationCredits >= 0),
  xp INTEGER NOT NULL, level INTEGER NOT NULL, trophies INTEGER NOT NULL, flags INTEGER NOT NULL,
  fuel INTEGER NOT NULL, fuelSince INTEGER,
  seed BLOB NOT NULL,
  data TEXT NOT NULL) STRICT;
CREATE TABLE device (hash BLOB PRIMARY KEY, player TEXT NOT NULL REFERENCES player) WITHOUT ROWID, STRICT;
CREATE TABLE link (type TEXT, socialId TEXT, player TEXT NOT NULL REFERENCES player, PRIMARY KEY (type, socialId)) WITHOUT ROWID, STRICT;
CREATE TABLE item (player TEXT, kind TEXT, id TEXT, data TEXT NOT NULL, PRIMARY KEY (player, kind, id)) WITHOUT ROWID, STRICT;
CREATE TABLE race (token TEXT PRIMARY KEY, player TEXT NOT NULL, kind INTEGER NOT NULL, started INTEGER NOT NULL, data TEXT NOT NULL, UNIQUE (player, kind)) WITHOUT ROWID, STRICT;
CREATE TABLE answered (player TEXT, nonce TEXT, device BLOB, number INTEGER, path TEXT, answer TEXT, PRIMARY KEY (player, nonce)) WITHOUT ROWID, STRICT;
CREATE TABLE ledger (number INTEGER PRIMARY KEY, player TEXT NOT NULL, time INTEGER, reason TEXT, currency TEXT, change INTEGER, balance INTEGER) STRICT;
CREATE INDEX ledgerByPlayer ON ledger (player, number);
CREATE TABLE result (number INTEGER PRIMARY KEY, player TEXT NOT NULL, race TEXT NOT NULL, car TEXT NOT NULL, time INTEGER NOT NULL, seconds REAL NOT NULL, position INTEGER NOT NULL, won INTEGER NOT NULL) STRICT;
CREATE INDEX resultByPlayer ON result (player, number);
)",
    R"(
CREATE INDEX answeredByDevice ON answered (device, number);
CREATE INDEX deviceByPlayer ON device (player);
CREATE INDEX linkByPlayer ON link (player, type);
)",
    R"(
CREATE TABLE purchase (id TEXT PRIMARY KEY, device BLOB NOT NULL, product TEXT NOT NULL, state INTEGER NOT NULL, time INTEGER NOT NULL, player TEXT, answer TEXT) WITHOUT ROWID, STRICT;
CREATE INDEX purchaseByDevice ON purchase (device, state, time);
CREATE INDEX purchaseByPlayer ON purchase (player);
)",
    R"(
CREATE TABLE entrant (event TEXT NOT NULL, player TEXT NOT NULL, bucket TEXT NOT NULL, trophies INTEGER NOT NULL, wins INTEGER NOT NULL, losses INTEGER NOT NULL, PRIMARY KEY (event, player)) WITHOUT ROWID, STRICT;
CREATE INDEX entrantByBucket ON entrant (bucket);
CREATE TABLE ghost (number INTEGER PRIMARY KEY, id TEXT NOT NULL UNIQUE, track TEXT NOT NULL, power REAL NOT NULL, player TEXT NOT NULL, driver TEXT NOT NULL, drive BLOB NOT NULL) STRICT;
CREATE INDEX ghostByTrack ON ghost (track, power);
CREATE INDEX ghostByPlayer ON ghost (player, track);
)",
    R"(
CREATE TABLE club (id TEXT PRIMARY KEY NOT NULL, data TEXT NOT NULL) WITHOUT ROWID, STRICT;
CREATE TABLE member (player TEXT PRIMARY KEY NOT NULL, club TEXT NOT NULL, joined INTEGER NOT NULL) WITHOUT ROWID, STRICT;
CREATE INDEX memberByClub ON member (club, joined);
CREATE TABLE score (season INTEGER NOT NULL, club TEXT NOT NULL, player TEXT NOT NULL, points INTEGER NOT NULL, prize INTEGER NOT NULL, PRIMARY KEY (season, club, player)) WITHOUT ROWID, STRICT;
CREATE INDEX scoreByPlayer ON score (player, season);
CREATE TABLE clubReport (club TEXT NOT NULL, player TEXT NOT NULL, reason INTEGER NOT NULL, time INTEGER NOT NULL, PRIMARY KEY (club, player)) WITHOUT ROWID, STRICT;
)",
    R"(
CREATE TABLE playerReport (reported TEXT NOT NULL, player TEXT NOT NULL, reason INTEGER NOT NULL, time INTEGER NOT NULL, PRIMARY KEY (reported, player)) WITHOUT ROWID, STRICT;
)",
    // A bought smash run became a kind of race of its own.
    R"(
UPDATE race SET kind = 8 WHERE kind = 4 AND data LIKE '%"isPaid":true%';
)",
    // Who bought it; "player" is who got the goods.
    R"(
ALTER TABLE purchase ADD COLUMN buyer TEXT;
CREATE INDEX purchaseByBuyer ON purchase (buyer);
ALTER TABLE entrant ADD COLUMN trophiesBefore INTEGER;
CREATE INDEX entrantByPlayer ON entrant (player);
)",
    // Results of all kinds of races are kept, not only of those on the map.
    R"(
ALTER TABLE result ADD COLUMN kind INTEGER NOT NULL DEFAULT 0;
)",
    // Each season keeps a record of its own.
    R"(
UPDATE item SET id = coalesce((SELECT data ->> 'passId' FROM item AS pass WHERE pass.player = item.player AND pass.kind = 'pass' AND pass.id = 'state' AND json_valid(data)), id) WHERE kind = 'season' AND id = 'state';
UPDATE item SET id = coalesce(data ->> 'passId', id) WHERE kind = 'pass' AND id = 'state' AND json_valid(data);
)",
    // A bought smash run waits in its event's entry, and is no race before it begins.
    R"(
UPDATE item SET data = json_set(data, '$.hasPaidRun', json('true')) WHERE kind = 'smash entry' AND json_valid(data) AND data ->> 'eventId' IN (SELECT race.data ->> 'eventId' FROM race WHERE race.player = item.player AND race.kind = 8 AND json_valid(race.data));
DELETE FROM race WHERE kind = 8;
UPDATE result SET kind = 4 WHERE kind = 8;
)",
    // A race's time is also counted by a clock that nobody sets. Others no longer see with what id a player signs in.
    R"(
ALTER TABLE race ADD COLUMN uptime REAL NOT NULL DEFAULT 0;
UPDATE item SET data = json_remove(data, '$.opponentSocialId') WHERE json_valid(data) AND data ->> 'opponentSocialId' IN (SELECT socialId FROM link);
)",
    // A ghost event pays by the trophies that the player has when he collects.
    R"(
ALTER TABLE entrant DROP COLUMN trophiesBefore;
)",
    // How clubs came out of seasons that are over.
    R"(
CREATE TABLE clubResult (season INTEGER NOT NULL, club TEXT NOT NULL, data TEXT NOT NULL, PRIMARY KEY (season, club)) WITHOUT ROWID, STRICT;
CREATE INDEX scoreByClub ON score (club, season);
)",
    // Clubs that hid or were closed before they knew since when.
    R"(
UPDATE club SET data = json_set(data, '$.closed', data ->> '$.since') WHERE json_valid(data) AND data ->> '$.closed' IS NULL AND data ->> '$.since' IS NOT NULL AND (data ->> '$.club.hidden' OR data ->> '$.club.joinType' <> 0);
)",
};
// The number of steps is the version, now 15, so a step added at the end raises it by itself.
// Steps build on each other: the seventh gives bought runs kind 8, and the eleventh moves them
// into their entries and deletes those races. Order counts inside a step too: the tenth renames
// the season records first, since they look up the pass under the id 'state', which the next
// statement takes away.
constexpr int kVersion = static_cast<int>(std::size(kMigrations));

}  // namespace

// Number and Real give 0 for NULL, so only this tells the two apart.
bool Row::IsNull(int column) const { return sqlite3_column_type(m_statement, column) == SQLITE_NULL; }
int64_t Row::Number(int column) const { return sqlite3_column_int64(m_statement, column); }
double Row::Real(int column) const { return sqlite3_column_double(m_statement, column); }
// The length comes from SQLite, so zero bytes inside a value survive. SQLite gives a null pointer
// for NULL and for an empty blob; both become an empty string.
std::string Row::Text(int column) const {
    const void* bytes = sqlite3_column_blob(m_statement, column);
    return bytes ? std::string(static_cast<const char*>(bytes),
                               static_cast<size_t>(sqlite3_column_bytes(m_statement, column)))
                 : std::string();
}
// NULL or a text that is no Guid gives the default Guid instead of an error.
Guid Row::Id(int column) const { return Guid::Parse(Text(column)).value_or(Guid()); }

Store::Store(const std::string& file, bool forbidsScans) : m_forbidsScans(forbidsScans) {
    if (sqlite3_open(file.c_str(), &m_database) != SQLITE_OK) {
        // SQLite hands out a connection even when opening fails, and the message belongs to it. So
        // the text is copied before the close, which must happen here, as no destructor runs after
        // a throwing constructor.
        const std::string reason = sqlite3_errmsg(m_database);
        sqlite3_close(m_database);
        throw Error(file + " can't be opened: " + reason);
    }
    // Waits up to five seconds for another connection's lock before a statement fails as busy.
    sqlite3_busy_timeout(m_database, 5000);
    Do("PRAGMA journal_mode = WAL");
    Do("PRAGMA synchronous = FULL");  // a confirmed change survives a power cut
    // SQLite has this off by default for each connection, and ignores the switch inside a
    // transaction. Without it the REFERENCES of device and link would not be enforced.
    Do("PRAGMA foreign_keys = ON");
    Migrate();
}

Store::~Store() {
    // Statements go first, since sqlite3_close refuses while one is left. Finalizing a null one,
    // left by a failed Prepare, does nothing.
    for (const auto& [sql, statement] : m_statements) sqlite3_finalize(statement);
    sqlite3_close(m_database);
}

// The version stands in the file itself and is 0 in a new one, which therefore runs through all
// steps. A file of version 13 runs kMigrations[13] and [14] and ends at 15.
void Store::Migrate() {
    int version = 0;
    One("PRAGMA user_version", [&](const Row& row) { version = static_cast<int>(row.Number(0)); });
    // Tables of a newer program are refused before anything in them is changed.
    if (version > kVersion)
        throw Error("the database is of version " + std::to_string(version) + ", this program knows " +
                    std::to_string(kVersion));
    for (; version < kVersion; ++version) {
        // The step and its new version are committed together. If one statement fails,
        // sqlite3_exec stops before COMMIT, so the file keeps its old version and the step can run
        // again at the next start.
        const std::string step = std::string("BEGIN;") + kMigrations[version] +
                                 "PRAGMA user_version = " + std::to_string(version + 1) + "; COMMIT;";
        if (sqlite3_exec(m_database, step.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK)
            Fail("a new version of the tables");
    }
}

sqlite3_stmt* Store::Prepare(const char* sql) {
    // A reference to the slot, so preparing fills the cache directly. If the check or the
    // preparing fails, the slot stays null and the next call tries again.
    sqlite3_stmt*& statement = m_statements[sql];
    if (statement) return statement;
    CheckForScan(sql);
    if (sqlite3_prepare_v2(m_database, sql, -1, &statement, nullptr) != SQLITE_OK) Fail(sql);
    return statement;
}

// Asks the query plan, which tells of a scan however few rows the table has. A step that uses an index ends with its
// condition: "SEARCH item USING PRIMARY KEY (player=? AND kind=?)".
void Store::CheckForScan(const char* sql) {
    const std::string text = sql;
    if (text.starts_with("PRAGMA") || text.find("/* full scan */") != text.npos) return;

    sqlite3_stmt* prepared = nullptr;
    if (sqlite3_prepare_v2(m_database, ("EXPLAIN QUERY PLAN " + text).c_str(), -1, &prepared, nullptr) !=
        SQLITE_OK)
        Fail(text);
    // Not cached, so it is finalized here, also when the visitor throws.
    const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> plan(prepared, &sqlite3_finalize);
    Run(plan.get(), [&](const Row& row) {
        const std::string step = row.Text(3);
        // "SCAN item" counts, even when it walks an index; a constant row reads no table. A SEARCH
        // without a condition in brackets counts too, and so does an AUTOMATIC index, which SQLite
        // builds for this one query by reading the table.
        const bool isScan =
            step.starts_with("SCAN")
                ? step != "SCAN CONSTANT ROW"
                : step.starts_with("SEARCH") && (!step.ends_with(')') || step.find("AUTOMATIC") != step.npos);
        if (!isScan) return;
        const std::string message = "a query reads a whole table (" + step + ") and needs an index: " + text;
        if (m_forbidsScans) throw Error(message);
        LogError(message);
    });
}

// Steps until SQLite is done. The guard resets the statement and clears its values even when visit
// throws, so a cached one is ready for its next use. A Row is good only during its visit. The
// visitor must not run the same SQL again: it would get the very statement that is being stepped.
void Store::Run(sqlite3_stmt* statement, const std::function<void(const Row&)>& visit) {
    const auto reset = [](sqlite3_stmt* used) {
        sqlite3_reset(used);
        sqlite3_clear_bindings(used);
    };
    const std::unique_ptr<sqlite3_stmt, decltype(reset)> guard(statement, reset);
    for (;;) {
        const int result = sqlite3_step(statement);
        if (result == SQLITE_DONE) return;
        if (result != SQLITE_ROW) Fail(sqlite3_sql(statement));
        if (visit) visit(Row(statement));
    }
}

void Store::Bind(sqlite3_stmt* statement, int place, int64_t value) {
    sqlite3_bind_int64(statement, place, value);
}
void Store::Bind(sqlite3_stmt* statement, int place, double value) {
    sqlite3_bind_double(statement, place, value);
}
void Store::Bind(sqlite3_stmt* statement, int place, std::nullptr_t) { sqlite3_bind_null(statement, place); }
// SQLite takes a null pointer for NULL, which a NOT NULL column refuses, so an empty view is bound
// as empty text. SQLITE_TRANSIENT makes SQLite copy the bytes, so the caller's value may be gone
// before the statement runs.
void Store::Bind(sqlite3_stmt* statement, int place, std::string_view value) {
    sqlite3_bind_text(statement, place, value.data() ? value.data() : "", static_cast<int>(value.size()),
                      SQLITE_TRANSIENT);
}
// As with text, an empty blob must not turn into NULL.
void Store::Bind(sqlite3_stmt* statement, int place, const Blob& value) {
    sqlite3_bind_blob(statement, place, value.bytes.data() ? value.bytes.data() : "",
                      static_cast<int>(value.bytes.size()), SQLITE_TRANSIENT);
}

// Counts the rows of the latest INSERT, UPDATE or DELETE, so ask before the next one runs.
int Store::Changes() const { return sqlite3_changes(m_database); }
// Takes the write lock at once, so waiting for another writer happens here and not halfway through
// the work.
void Store::Begin() { Do("BEGIN IMMEDIATE"); }
void Store::Commit() { Do("COMMIT"); }

// Inside a transaction, work that throws loses only its own changes: if the second of three fails,
// the first and third stay. Releasing makes nothing permanent there; that takes the Commit around
// it.
void Store::InSavepoint(const std::function<void()>& work) {
    Do("SAVEPOINT request");
    try {
        work();
    } catch (...) {  // undone, whatever it was; the caller answers for it
        Do("ROLLBACK TO request");
        // ROLLBACK TO undoes the changes but leaves the savepoint open, so it must be released as
        // well.
        Do("RELEASE request");
        throw;
    }
    Do("RELEASE request");
}

// Never returns, and callers such as Run's loop count on that. Once damage is seen, m_isDamaged
// stays set, whatever errors follow.
void Store::Fail(const std::string& what) const {
    const int code = sqlite3_errcode(m_database);
    m_isDamaged |= code == SQLITE_CORRUPT || code == SQLITE_NOTADB;
    throw Error("the database refuses (" + std::string(sqlite3_errmsg(m_database)) + "): " + what);
}

}  // namespace torvex::backend

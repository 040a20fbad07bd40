// Learns from each response whether the backend has other tables, downloads them and swaps them in.
#include "core/stored_json.h"
#include "engine/app/main_thread.h"
#include "engine/devgui/gui.h"
#include "engine/net/http.h"
#include "game/base/analytics.h"
#include "game/base/database_asset_manager.h"
#include "game/base/request.h"
#include "game/data/api/sync.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/data_source.h"
#include "platform/backend/rest_api.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

using DatabaseRequest = DatabaseAssetManager::DatabaseRequest;
using Report = Analytics::DatabaseAsset;

// Compares the content version in the backend's responses with the one held, and replaces the car
// and loot crate tables when they differ. OnReceivedContentVersion raises the need for an update;
// RequestUpdatedData then asks for the URLs and has DownloadDatabases fetch each table whose hash
// differs. A table is downloaded, parsed and written to its override file on a worker, and then
// swapped in if overrides are in use. The new hashes are recorded only once nothing has failed, so
// a failed update stays due. The kill switch in the content version drops all overrides instead.
constexpr int kNumDownloadAttempts = 3;
// One entry fewer than the attempts, as the first has no wait: 0.2 goes before the second and 1
// before the third. More attempts need more entries, or the index in RequestJsonRoutine runs past
// the end.
constexpr double kDownloadBackoffStrategy[] = {0.2, 1};  // seconds between attempts
constexpr double kDownloadTimeout = 31;                  // seconds
// Divides the progress in DataDownloadProgress, so it must match the number of tables that
// DownloadDatabases goes through.
constexpr int kNumTables = 2;

// Apart from the manager's flags, since only the functions below touch it.
struct {
    // Taken from the last valid response, and null until one has come. It becomes the held version
    // only after a successful update.
    Shared<DatabaseContentVersion> latestServerContentVersion;
    // The first flag stays up until an update succeeds; the second is used up by the next table
    // that gets as far as saving.
    bool debugDataUpdateRequired = false, debugForceFailSave = false;
    float downloadProgress = 0;  // of the current table
    int downloadsCompleted = 0;
} g_update;

const char* ResourceNameOf(DatabaseRequest table) {
    return table == DatabaseRequest::CarDatabase ? CarDatabase::ResourceName
                                                 : LootCratesDatabase::ResourceName;
}

// ---------------------------------------------------------------- one table

float MegabytesOf(const HttpResponse& response) {
    // A response without this header counts as 0 megabytes; a length of 5242880 gives 5.
    const auto length = response.headers.find("Content-Length");
    return length == response.headers.end()
               ? 0
               : static_cast<float>(std::atof(length->second.c_str()) / (1 << 20));
}

std::string WhyItFailed(const HttpResponse& response, int attempt) {
    // Status 0 stands for a request that got no HTTP status at all, so only the network error is
    // worth telling.
    if (response.status == 0) return "Network error: " + (response.error.empty() ? "unkown" : response.error);
    return Format("Failed to download database asset data from ({0} - {1}), attempt {2}/{3}", response.status,
                  response.statusLine, attempt, kNumDownloadAttempts);
}

// A plain GET, without the login token or any header of the game. Gives an empty text when it has failed.
Routine RequestJsonRoutine(std::string url, Answer<std::string> text) {
    // Any status but 200 leads to another attempt, whether it is a 404 or a network error. The
    // answer is given exactly once, either on success or after the last attempt.
    for (int attempt = 1; attempt <= kNumDownloadAttempts; ++attempt) {
        if (attempt > 1) co_await RealSeconds(kDownloadBackoffStrategy[attempt - 2]);
        Debug::Log("[DATA UPDATE][{0}] Downloading data, attempt {1}/{2}", url, attempt,
                   kNumDownloadAttempts);
        Report::DownloadStarted();
        const double start = Clock::RealTime();

        // The callback captures a copy that shares its result with this one, which is how the loop
        // below learns that the response has come.
        const Answer<HttpResponse> pending;
        const Http::Ticket ticket =
            Http::Send({.url = url, .timeout = kDownloadTimeout},
                       [pending](const HttpResponse& response) { pending.Give(response); });
        // Polls once a frame and starts from 0 on each attempt, so the shown progress falls back
        // on a retry.
        for (g_update.downloadProgress = 0; !pending.IsReady(); co_await NextFrame())
            g_update.downloadProgress = Http::Progress(ticket);

        const HttpResponse& response = pending.Get();
        const float megabytes = MegabytesOf(response);
        if (response.status == 200) {
            Report::DownloadCompleted(megabytes, static_cast<float>(Clock::RealTime() - start));
            // Logs the body up to its first comma and at most 200 characters of it, since a whole
            // table would flood the log.
            Debug::Log("[DATA UPDATE][{0}]: Received raw response {1}", url,
                       response.body.substr(0, response.body.find(',')).substr(0, 200));
            text.Give(response.body);
            co_return;
        }
        const std::string message = WhyItFailed(response, attempt);
        Debug::LogError("[DATA UPDATE][{0}]: {1}", url, message);
        // The amount received is estimated from the full size: 5 megabytes at a progress of 0.4
        // are reported as 2.
        Report::DownloadFailed(megabytes, megabytes * g_update.downloadProgress,
                               Format("{0} - {1}", response.status, message));
    }
    // RequestAssetRoutine takes the empty text for a failure, so a 200 with an empty body ends the
    // same way.
    text.Give("");
}

// Throws Error for a text that is no such table.
Shared<Record> ParseTable(DatabaseRequest table, const std::string& text) {
    if (table == DatabaseRequest::CarDatabase) {
        const auto cars = ParseStoredJson<CarDatabaseAsset>(text);
        // A catalogue without cars is refused even if it parses, whereas an empty list of crates
        // is accepted below and only a missing one is refused.
        if (!cars || cars->AllCars.IsEmpty()) throw JsonError("the catalogue has no cars");
        return cars;
    }
    // Made here rather than by ParseStoredJson, so that Data can be set to null before the reading
    // starts.
    const auto crates = Make<LootCratesDatabaseAsset>();
    crates->Data = nullptr;  // to tell a missing list from an empty one
    JsonReader reader(text);
    ReadStoredJson(reader, ShapeOf<LootCratesDatabaseAsset>(), crates.Get());
    reader.End();
    if (!crates->Data.Exists()) throw JsonError("the table has no list of crates");
    return crates;
}

struct SavedTable {
    Shared<Record> asset;  // none when it has failed
    std::string error;
};

// Off the main thread, since a large table takes many frames.
Answer<SavedTable> ParseAndSave(DatabaseRequest table, std::string text) {
    const Answer<SavedTable> answer;
    // Worked out before the worker starts, which then needs only the values it has captured.
    const std::string path = DatabaseAssetUtility::GetOverrideFilePath(ResourceNameOf(table));
    Workers::Run([answer, table, path, text = std::move(text)] {
        SavedTable saved;
        try {
            saved.asset = ParseTable(table, text);
            // Writes the parsed table, not the downloaded text, so nothing that failed to parse
            // reaches the file. If writing fails, the parsed table is dropped as well, which keeps
            // memory from running ahead of the disk.
            if (!ReplaceFile(path, ToStoredJson(*saved.asset))) saved = {nullptr, path + " can't be written"};
        } catch (const Error& error) {
            saved = {nullptr, error.what()};
        }
        // The answer is given on the main thread, where the waiting routine reads it, and not on
        // the worker.
        MainThread::Post([answer, saved] { answer.Give(saved); });
    });
    return answer;
}

// Takes one table through download, saving and swapping in. Every path gives isSaved, which
// DownloadDatabases reads as soon as this routine has ended.
Routine RequestAssetRoutine(DatabaseRequest table, std::string url, Answer<bool> isSaved) {
    // Set before the download because the Report calls that follow don't name the table
    // themselves.
    Report::AssetType = NameOf(table);
    const Answer<std::string> text;
    co_await RequestJsonRoutine(url, text);
    if (text.Get().empty()) co_return isSaved.Give(false);

    // Starts out as the forced failure and is overwritten by the real result unless the debug flag
    // is up. The exchange lowers that flag, so one press of the button fails one table.
    SavedTable saved{nullptr, "DEBUG - Force save fail"};
    if (!std::exchange(g_update.debugForceFailSave, false)) saved = co_await ParseAndSave(table, text.Get());
    isSaved.Give(saved.asset != nullptr);
    if (!saved.asset) {
        Debug::LogError("[DATA UPDATE][{0}]: {1}. The old table stays.", url, saved.error);
        co_return Report::SaveFailed(saved.error);
    }
    Report::SaveCompleted();

    // A game on its built-in tables keeps them until it loads them again.
    if (!DatabaseAssetManager::UseDatabaseOverrides()) co_return;
    // By now the file is written, so the table in memory and the one on disk agree.
    if (table == DatabaseRequest::CarDatabase)
        CarDatabase::SetDatabaseAsset(saved.asset.As<CarDatabaseAsset>());
    else
        LootCratesDatabase::SetDatabaseAsset(saved.asset.As<LootCratesDatabaseAsset>());
}

}  // namespace

// ---------------------------------------------------------------- the update

void DatabaseAssetManager::Init() {
    g_update = {};
    // With no active hash there is nothing to compare, so an update is due even before the first
    // response.
    m_dataUpdateRequired = GlobalHash().empty();
    m_dataUpdateSucceeded = m_dataDownloadRequested = m_dataDownloadInProgress = m_dataDownloadFailed = false;
}

void DatabaseAssetManager::OnReceivedContentVersion(const Value& payload) {
    // Expects a list of exactly two values, the content version and the place that triggered the
    // request. A payload of another shape is ignored and leaves all state alone.
    const List<Value> pair = payload.If<List<Value>>().value_or(nullptr);
    const auto version =
        pair.Count() == 2 ? pair[0].If<Shared<DatabaseContentVersion>>().value_or(nullptr) : nullptr;
    if (!version) return;

    const bool kill = version->killDynamicAssets;
    // Written only when it changes, as this runs for most responses.
    if (kill != KillDatabaseOverrides())
        VantorPlayerPrefs::SetBool(kKillDatabaseOverridesPlayerPrefsKey, kill);
    // When the server wants the tables built into the game, the downloaded ones have no more use.
    // Only files and hashes go here; tables already in memory stay until they are loaded again.
    if (kill || version->globalHash == kGlobalHash()) {
        DeleteOverrideFiles();
        ClearDatabaseHashes();
        SaveData()->CheckSavedData(DatabaseSaveDataFilePath());
    }
    // Only raises the flag and never lowers it, so a need once found lasts until
    // RequestUpdatedData succeeds or Init runs again.
    if (kill || version->globalHash != GlobalHash()) {
        m_dataUpdateRequired = true;
        Report::SetTriggerLocation(pair[1].If<std::string>().value_or(""));
    }
    g_update.latestServerContentVersion = version;
}

Routine DatabaseAssetManager::RequestUpdatedData() {
    const Clock::Hold inRealTime;
    // Clears the outcome of an earlier run, so that a retry is judged by itself.
    m_dataUpdateSucceeded = m_dataDownloadFailed = false;
    m_dataDownloadRequested = true;
    g_update.downloadProgress = 0;
    g_update.downloadsCompleted = 0;
    Debug::Log("[DATA UPDATE] Downloading Database Assets...");

    const auto urls = co_await Request(Api::AssetSync, kQuiet);
    m_dataDownloadFailed = !urls;
    // Read after the request, since a response can change the setting through
    // OnReceivedContentVersion.
    const bool isKilled = KillDatabaseOverrides();
    if (isKilled) {
        ClearOverrideFiles();
        ClearDatabaseHashes();
    } else if (urls && m_dataUpdateRequired) {
        co_await DownloadDatabases(urls->carDatabaseUrl.value_or(""),
                                   urls->lootCratesDatabaseUrl.value_or(""));
    }

    // After a failure the held version and the flags stay, so the next run tries again. If the
    // cars were saved but the crates failed, the car hash is still the old one and both tables are
    // downloaded again.
    if (!m_dataDownloadFailed) {
        if (g_update.latestServerContentVersion)
            SetDatabaseContentVersion(*g_update.latestServerContentVersion);
        m_dataUpdateRequired = g_update.debugDataUpdateRequired = false;
        m_dataUpdateSucceeded = true;
    }
    Debug::Log(isKilled ? "[DATA UPDATE] Database Asset Overrides Killed"
                        : "[DATA UPDATE] Database Asset Download complete");
    m_dataDownloadRequested = false;
}

Routine DatabaseAssetManager::DownloadDatabases(std::string carUrl, std::string cratesUrl) {
    m_dataDownloadInProgress = true;
    for (const DatabaseRequest table : {DatabaseRequest::CarDatabase, DatabaseRequest::LootCrateDatabase}) {
        if (!CheckDatabaseRequired(table)) continue;
        const std::string& url = table == DatabaseRequest::CarDatabase ? carUrl : cratesUrl;
        if (!url.empty()) {
            const Answer<bool> isSaved;
            co_await RequestAssetRoutine(table, url, isSaved);
            // The first failure ends the loop, and RequestUpdatedData then sees
            // m_dataDownloadFailed and doesn't record the version.
            if ((m_dataDownloadFailed = !isSaved.Get())) break;
        }
        // The finished table moves from the fraction to the count. Without this reset, a first
        // table last polled at 0.9 would show as (0.9 + 1) / 2 = 0.95 instead of 0.5.
        g_update.downloadProgress = 0;
        ++g_update.downloadsCompleted;
    }
    Analytics::Boot::PerformedUpdate = true;
    // Keeps the flag up for one more frame, so that code polling each frame can still see the
    // final progress.
    co_await NextFrame();
    m_dataDownloadInProgress = false;
}

// Picks the hash to compare through a pointer to member. Nothing is required before a server
// version is known, and everything is when none is held. With "a" and "b" held and "a" and "c" on
// the server, only the crates are downloaded.
bool DatabaseAssetManager::CheckDatabaseRequired(DatabaseRequest table) {
    const auto& latest = g_update.latestServerContentVersion;
    const auto& held = SaveData()->m_databaseContentVersion;
    const auto hash = table == DatabaseRequest::CarDatabase ? &DatabaseContentVersion::carHash
                                                            : &DatabaseContentVersion::lootCratesHash;
    return latest && (!held || *held.*hash != *latest.*hash);
}

bool DatabaseAssetManager::DataUpdateRequired() {
    return m_dataUpdateRequired || g_update.debugDataUpdateRequired;
}

float DatabaseAssetManager::DataDownloadProgress() {
    // With one table done and the second half loaded, this gives (0.5 + 1) / 2 = 0.75.
    return (g_update.downloadProgress + static_cast<float>(g_update.downloadsCompleted)) / kNumTables;
}

// ---------------------------------------------------------------- what the device holds

// A copy, since the held hashes get cleared.
void DatabaseAssetManager::SetDatabaseContentVersion(const DatabaseContentVersion& version) {
    SaveData()->SetDatabaseContentVersion(Make<DatabaseContentVersion>(version));
    SaveData()->CheckSavedData(DatabaseSaveDataFilePath());
    // Stored together with the hashes, so the saved game version belongs to the same update as
    // they do.
    VantorPlayerPrefs::SetString(kDatabaseAssetsGameVersionPlayerPrefsKey,
                                 VantorBackend_RESTAPI_Helpers::GetSafeAppVersion());
    Report::ContentVersionUpdated();
}

void DatabaseAssetManager::DeleteOverrideFiles() {
    DatabaseAssetUtility::DeleteDatabaseAsset(CarDatabase::ResourceName);
    DatabaseAssetUtility::DeleteDatabaseAsset(LootCratesDatabase::ResourceName);
}

// The files must go first, so that loading again can't pick up the override that is being removed.
// A table that didn't come from an override is left alone.
void DatabaseAssetManager::ClearOverrideFiles() {
    DeleteOverrideFiles();
    if (CarDatabase::AssetLocation() == AssetLocation::Override) CarDatabase::LoadDatabaseAsset();
    if (LootCratesDatabase::AssetLocation() == AssetLocation::Override)
        LootCratesDatabase::LoadDatabaseAsset();
}

// Most responses come here, so the save file is only touched when there is something to clear.
void DatabaseAssetManager::ClearDatabaseHashes() {
    const auto& held = SaveData()->m_databaseContentVersion;
    if (held && held->carHash) SaveData()->ClearCarDatabaseHash();
    if (held && held->lootCratesHash) SaveData()->ClearLootCrateDatabaseHash();
}

// Goes further than ClearDatabaseHashes: the data file is destroyed and the object in memory is
// replaced, so that old values can't be written back from it.
void DatabaseAssetManager::ClearDatabaseContentVersion() {
    DatabaseAssetSaveData::DestroyDataFile(DatabaseSaveDataFilePath());
    m_databaseAssetSaveData = Make<DatabaseAssetSaveData>();
}

// ---------------------------------------------------------------- for developers

class DatabaseAssetPage : public Component {
    REGISTERED(DatabaseAssetPage)
public:
    void OnDeveloperPage() override { DatabaseAssetManager::RenderDebugPanel(); }
};
DESCRIBE(DatabaseAssetPage, Component) { DEVELOPER_PAGE("Database Assets"); }

// The labels are drawn before the buttons act, so the effect of a press shows the next time the
// panel is drawn.
void DatabaseAssetManager::RenderDebugPanel() {
    Gui::Label("Active Global Hash: " + GlobalHash());
    Gui::Label(GlobalHash() == kGlobalHash() ? "Using Baked in Global Hash" : "Using Saved Global Hash");
    Gui::Label(Format("Using Database Overrides? {0}", UseDatabaseOverrides()));
    const std::string gameVersion = DatabaseAssetsGameVersion();
    Gui::Label(gameVersion.empty() ? "No game version has been saved for the current assets"
                                   : gameVersion + " is the saved game version for the current assets");
    Gui::Label("Baked in Global Hash: " + kGlobalHash());
    const auto show = [](const char* label, const std::string& value) {
        Gui::Label(label + (value.empty() ? "-" : value));
    };
    show("Global Hash: ", SaveData()->GlobalHash());
    show("CarDatabase Hash: ", SaveData()->CarDatabaseHash());
    show("LootCrateDatabase Hash: ", SaveData()->LootCratesDatabaseHash());
    show("Content Version Number: ", SaveData()->ContentVersionNumber());
    if (GlobalHash().empty())
        Gui::Label("Global Hash cleared. Downloading new hash on next available chance");

    // Starts nothing by itself; it makes DataUpdateRequired true until an update succeeds.
    if (Gui::Button("Force Data Upgrade on Splash Screen")) g_update.debugDataUpdateRequired = true;
    if (Gui::Button("Force Fail Save")) g_update.debugForceFailSave = true;
    if (Gui::Button("Force Wrong Global Data Hash")) {
        DatabaseContentVersion wrong;
        // A made-up hash that differs from the server's, so the next content version received
        // finds a mismatch and raises the need for an update.
        wrong.globalHash = wrong.carHash = wrong.lootCratesHash = "FAIL TEST";
        SetDatabaseContentVersion(wrong);
    }
    if (Gui::Button("Clear override files")) {
        ClearOverrideFiles();
        ClearDatabaseHashes();
    }
    if (Gui::Button("Clear Global Hash")) {
        ClearDatabaseContentVersion();
        // Raised by hand, so the update is due without waiting for a response to show a different
        // hash.
        m_dataUpdateRequired = true;
    }
    if (Gui::Button("Clear saved Game Version"))
        VantorPlayerPrefs::DeleteKey(kDatabaseAssetsGameVersionPlayerPrefsKey);
}

}  // namespace torvex::game

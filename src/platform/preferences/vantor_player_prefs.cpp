/*
 * Routes the game's settings between a local Prefs set and a cloud provider, if one is in use.
 * Writes go to both, while reads ask the cloud first and can fall back to the local set. Cloud()
 * decides this anew at each call, so turning UseCloud off during a conflict sends everything to
 * the local set at once. That set is made in OnCreate, saved at the end of frames, on pause and on
 * quit, and released in OnDestroy, so each use of it tests for null.
 */
#include "platform/preferences/vantor_player_prefs.h"

#include "platform/device/vantor_core.h"

namespace torvex::game {
namespace {

constexpr const char* k_sPlayerPrefsChannel = "PlayerPrefs";

void LogLine(const std::string& text) {
    VantorCore::Log("VantorPlayerPrefs: " + text, {k_sPlayerPrefsChannel});
}

// Prefs takes values only through its typed setters. A variant holds one type at a time, so just
// one of these lines acts.
void SetIn(Prefs& prefs, const std::string& key, const Prefs::Value& value) {
    if (const auto* number = std::get_if<int32_t>(&value)) prefs.SetInt(key, *number);
    if (const auto* real = std::get_if<float>(&value)) prefs.SetFloat(key, *real);
    if (const auto* flag = std::get_if<bool>(&value)) prefs.SetBool(key, *flag);
    if (const auto* text = std::get_if<std::string>(&value)) prefs.SetString(key, *text);
}

// The cloud's value; none when the device decides.
template <class T>
std::optional<T> FromCloud(const ICloudPrefsProvider* cloud, const std::string& key, const T& otherwise) {
    // None makes the getters' value_or take the local value.
    if (!cloud) return std::nullopt;
    const Prefs::Value* value = cloud->Find(key);
    // For a key the cloud lacks, UseLocalFallThru chooses: on, the local set is asked; off, the
    // caller's default is the answer.
    if (!value) return VantorPlayerPrefs::UseLocalFallThru ? std::nullopt : std::optional(otherwise);
    const T* typed = std::get_if<T>(value);
    // A cloud value of another type still counts as an answer: the caller's default comes back,
    // not the local value.
    return typed ? *typed : otherwise;
}

}  // namespace

DESCRIBE(VantorPlayerPrefs, Component) {}

// The order matters: the instance and the local set are there before the signal goes out, so a
// listener can already use the settings. The log line comes after it, because only then may a
// provider have installed itself.
void VantorPlayerPrefs::OnCreate() {
    SetInstance();
    g_localPrefs = std::make_unique<Prefs>(kLocalPrefsName, false);
    Start(SaveAtTheEndOfFrames());
    RequestCloudPrefsInstance();
    LogLine(std::string("Cloud storage is ") + (Cloud(true) ? "AVAILABLE" : "UNAVAILABLE"));
}

// However many values change in a frame, they cost one write. After a failed write the set is
// still dirty, so the next frame tries again.
Routine VantorPlayerPrefs::SaveAtTheEndOfFrames() {
    for (;;) {
        co_await EndOfFrame();
        if (g_localPrefs && g_localPrefs->Dirty()) g_localPrefs->Save();
    }
}

// Forced, so the file is written even while m_blockAutoSave is on or when nothing changed. The
// save on quitting isn't forced and keeps to both conditions.
void VantorPlayerPrefs::OnAppPause(bool isPaused) {
    if (isPaused && g_localPrefs) g_localPrefs->Save(true);
}
void VantorPlayerPrefs::OnAppQuit() {
    if (g_localPrefs) g_localPrefs->Save();
}

// Get makes the service on first use, and with it the local set. After the service was destroyed
// this gives null.
Prefs* VantorPlayerPrefs::LocalPrefs() {
    Get();
    return g_localPrefs.get();
}

// Null stands for "local only", so callers need no other test. The provider isn't owned here and
// has to outlive its use.
ICloudPrefsProvider* VantorPlayerPrefs::Cloud(bool bUseCloudIfAvailable) {
    return g_cloudProvider && g_cloudProvider->IsAvailable() && UseCloud && bUseCloudIfAvailable
               ? g_cloudProvider
               : nullptr;
}

void VantorPlayerPrefs::Set(const std::string& key, const Prefs::Value& value, bool bUseCloudIfAvailable) {
    Prefs* local = LocalPrefs();
    // Without the service nothing is set in the cloud either. A key the cloud refuses is still
    // kept locally.
    if (!local) return;
    if (ICloudPrefsProvider* cloud = Cloud(bUseCloudIfAvailable); cloud && cloud->IsValidKey(key))
        cloud->Set(key, value);
    SetIn(*local, key, value);
}

int32_t VantorPlayerPrefs::GetInt(const std::string& key, int32_t otherwise, bool bUseCloudIfAvailable) {
    // Asked before Cloud(), here and in the other calls: it may create the service, and only that
    // gives a provider the chance to install itself. value_or works out the local value in any
    // case, so the local set can warn of another type even when the cloud's value is returned.
    const Prefs* local = LocalPrefs();
    return FromCloud(Cloud(bUseCloudIfAvailable), key, otherwise)
        .value_or(local ? local->GetInt(key, otherwise) : otherwise);
}
bool VantorPlayerPrefs::GetBool(const std::string& key, bool otherwise, bool bUseCloudIfAvailable) {
    const Prefs* local = LocalPrefs();
    return FromCloud(Cloud(bUseCloudIfAvailable), key, otherwise)
        .value_or(local ? local->GetBool(key, otherwise) : otherwise);
}
float VantorPlayerPrefs::GetFloat(const std::string& key, float otherwise, bool bUseCloudIfAvailable) {
    const Prefs* local = LocalPrefs();
    return FromCloud(Cloud(bUseCloudIfAvailable), key, otherwise)
        .value_or(local ? local->GetFloat(key, otherwise) : otherwise);
}
std::string VantorPlayerPrefs::GetString(const std::string& key, const std::string& otherwise,
                                         bool bUseCloudIfAvailable) {
    const Prefs* local = LocalPrefs();
    return FromCloud(Cloud(bUseCloudIfAvailable), key, otherwise)
        .value_or(local ? local->GetString(key, otherwise) : otherwise);
}

bool VantorPlayerPrefs::HasKey(const std::string& key, bool bUseCloudIfAvailable) {
    const Prefs* local = LocalPrefs();
    if (const ICloudPrefsProvider* cloud = Cloud(bUseCloudIfAvailable)) return cloud->Find(key) != nullptr;
    return local && local->HasKey(key);
}

void VantorPlayerPrefs::DeleteKey(const std::string& key, bool bUseCloudIfAvailable) {
    Prefs* local = LocalPrefs();
    if (ICloudPrefsProvider* cloud = Cloud(bUseCloudIfAvailable)) cloud->Delete(key);
    if (local) local->DeleteKey(key);
}

void VantorPlayerPrefs::DeleteAll(bool bUseCloudIfAvailable) {
    Prefs* local = LocalPrefs();
    if (ICloudPrefsProvider* cloud = Cloud(bUseCloudIfAvailable)) cloud->DeleteAll();
    if (local) local->Clear();
}

// ---------------------------------------------------------------- cloud and copies

void VantorPlayerPrefs::CloudSync() {
    LogLine("CloudSync called");
    if (Prefs* local = LocalPrefs()) local->Save();
    if (ICloudPrefsProvider* cloud = Cloud(true)) cloud->Sync();
}

// With UseCloud off, Cloud() gives null, so until MarkResolved changes reach only the local set.
void VantorPlayerPrefs::MarkUnresolved() {
    LogLine("cloud-local prefs conflict - disabling cloud until resolved.");
    UseCloud = false;
    g_bConflictInProgress = true;
}

void VantorPlayerPrefs::MarkResolved() {
    LogLine("conflict resolved - re-enabling cloud.");
    UseCloud = true;
    g_bConflictInProgress = false;
}

void VantorPlayerPrefs::ResolveConflictTakeCloudPrefs() {
    LogLine("resolving conflict by taking CLOUD prefs.");
    // Has to come first: while UseCloud is off Cloud() gives null, and the provider would never
    // hear of the choice.
    MarkResolved();
    if (ICloudPrefsProvider* cloud = Cloud(true)) cloud->ResolveConflictTakeCloudPrefs();
    PrefsUpdatedEvent();
}

void VantorPlayerPrefs::ResolveConflictTakeLocalPrefs() {
    LogLine("resolving conflict by taking LOCAL prefs.");
    MarkResolved();
    if (ICloudPrefsProvider* cloud = Cloud(true)) cloud->ResolveConflictTakeLocalPrefs();
}

void VantorPlayerPrefs::BackupTo(const std::string& database) {
    Prefs* local = LocalPrefs();
    if (!local) return;
    // Loads an older backup of that name if there is one; Copy then replaces all its entries. The
    // forced save writes even while m_blockAutoSave is on.
    Prefs backup(database, false);
    backup.Copy(*local);
    backup.Save(true);
}

void VantorPlayerPrefs::RestoreFrom(const std::string& database) {
    Prefs* local = LocalPrefs();
    const Prefs backup(database, false);
    // Tested before copying, since a backup that failed to load is an empty set and would wipe the
    // player's settings.
    if (!backup.WasLoaded()) return VantorCore::LogError("VantorPlayerPrefs: there is no backup " + database);
    if (!local) return;
    local->Copy(backup);
    local->Save();
}

}  // namespace torvex::game

// The game's small settings, by key. They are read from anywhere and written once at the end of a frame in which
// something changed. A cloud service can hold a second copy; none is installed.
#pragma once

#include "core/signal.h"
#include "platform/preferences/prefs.h"
#include "platform/service.h"

namespace torvex::game {

class ICloudPrefsProvider {
public:
    virtual ~ICloudPrefsProvider() = default;
    virtual bool IsAvailable() const = 0;
    virtual bool IsSignedIn() const = 0;
    virtual bool IsValidKey(const std::string& key) const = 0;
    virtual const Prefs::Value* Find(const std::string& key) const = 0;  // none when the cloud lacks the key
    virtual void Set(const std::string& key, const Prefs::Value& value) = 0;
    virtual void Delete(const std::string& key) = 0;
    virtual void DeleteAll() = 0;
    virtual void Sync() = 0;
    virtual void ResolveConflictTakeCloudPrefs() = 0;
    virtual void ResolveConflictTakeLocalPrefs() = 0;
};

class VantorPlayerPrefs : public VantorSingleton<VantorPlayerPrefs> {
    REGISTERED(VantorPlayerPrefs)
public:
    static constexpr const char* kLocalPrefsName = "user";

    static void SetInt(const std::string& key, int32_t value, bool bUseCloudIfAvailable = true) {
        Set(key, value, bUseCloudIfAvailable);
    }
    static void SetBool(const std::string& key, bool value, bool bUseCloudIfAvailable = true) {
        Set(key, value, bUseCloudIfAvailable);
    }
    static void SetFloat(const std::string& key, float value, bool bUseCloudIfAvailable = true) {
        Set(key, value, bUseCloudIfAvailable);
    }
    static void SetString(const std::string& key, const std::string& value,
                          bool bUseCloudIfAvailable = true) {
        Set(key, value, bUseCloudIfAvailable);
    }
    static int32_t GetInt(const std::string& key, int32_t otherwise = 0, bool bUseCloudIfAvailable = true);
    static bool GetBool(const std::string& key, bool otherwise = false, bool bUseCloudIfAvailable = true);
    static float GetFloat(const std::string& key, float otherwise = 0, bool bUseCloudIfAvailable = true);
    static std::string GetString(const std::string& key, const std::string& otherwise = "",
                                 bool bUseCloudIfAvailable = true);
    static bool HasKey(const std::string& key, bool bUseCloudIfAvailable = true);
    static void DeleteKey(const std::string& key, bool bUseCloudIfAvailable = true);
    static void DeleteAll(bool bUseCloudIfAvailable = true);

    static void CloudSync();
    static void MarkUnresolved();  // the cloud rests until the conflict is resolved
    static void MarkResolved();
    static void ResolveConflictTakeCloudPrefs();
    static void ResolveConflictTakeLocalPrefs();
    static bool ConflictInProgress() { return g_bConflictInProgress; }
    static void SetCloudPrefsInstance(ICloudPrefsProvider* provider) { g_cloudProvider = provider; }

    static void BackupTo(const std::string& database);
    // A backup that is missing or broken changes nothing.
    static void RestoreFrom(const std::string& database);
    static Prefs* LocalPrefs();  // none when the service is gone

    static inline bool UseCloud = true, UseLocalFallThru = true;
    static inline Signal<> PrefsUpdatedEvent;          // the values were replaced by the cloud's
    static inline Signal<> RequestCloudPrefsInstance;  // a cloud service installs itself now

    void OnCreate() override;
    void OnAppPause(bool isPaused) override;
    void OnAppQuit() override;
    void OnDestroy() override { g_localPrefs.reset(); }

private:
    static ICloudPrefsProvider* Cloud(bool bUseCloudIfAvailable);
    static void Set(const std::string& key, const Prefs::Value& value, bool bUseCloudIfAvailable);
    Routine SaveAtTheEndOfFrames();

    static inline std::unique_ptr<Prefs> g_localPrefs;
    static inline ICloudPrefsProvider* g_cloudProvider = nullptr;
    static inline bool g_bConflictInProgress = false;
};

}  // namespace torvex::game

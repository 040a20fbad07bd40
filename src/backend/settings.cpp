#include "backend/settings.h"

#include "core/crypto.h"
#include "core/files.h"
#include "core/json.h"
#include "core/log.h"

namespace torvex::backend {
namespace {

// A key from its file, or a new one.
std::string LoadKey(const std::string& path, const std::function<std::string()>& make) {
    if (auto key = ReadFile(path); key && !key->empty()) return *key;
    const std::string key = make();
    if (!ReplaceFile(path, key, FileAccess::OwnerOnly))
        throw Error("the server's keys can't be stored in " + path);
    return key;
}

struct SharedKeys : Record {
    REGISTERED(SharedKeys)
public:
    std::string raceEndKey, raceEndVector;
};
DESCRIBE(SharedKeys, Record) { KEYS("raceEndKey", raceEndKey, "raceEndVector", raceEndVector); }

}  // namespace

DESCRIBE(Settings, Record) {
    KEYS("port", port, "oldestApp", oldestApp, "regionEnds", regionEnds, "killDynamicAssets",
         killDynamicAssets, "needsAgeGate", needsAgeGate, "needsConsentForm", needsConsentForm,
         "isCcpaRegion", isCcpaRegion);
}

Shared<Settings> Settings::Load(const std::string& folder) {
    const std::string path = folder + "/settings.json";
    const auto text = ReadFile(path);
    if (!text) return Make<Settings>();
    try {
        if (auto settings = ParseJson<Settings>(*text)) return settings;
    } catch (const JsonError& error) {
        LogError(path + " is broken and starts anew: " + error.what());
    }
    return Make<Settings>();
}

void Settings::Save(const std::string& folder) const {
    ReplaceFile(folder + "/settings.json", ToJson(*this));
}

Keys Keys::Load(const std::string& folder) {
    Keys keys;
    keys.server = LoadKey(folder + "/server.key", [] { return RandomBytes(32); });
    const std::string shared = LoadKey(folder + "/shared.key", [] {
        SharedKeys made;
        made.raceEndKey = ToHex(RandomBytes(8));  // 16 characters
        made.raceEndVector = ToHex(RandomBytes(8));
        return ToJson(made);
    });
    const auto read = ParseJson<SharedKeys>(shared);
    keys.seal = read->raceEndKey;
    keys.vector = read->raceEndVector;
    return keys;
}

}  // namespace torvex::backend

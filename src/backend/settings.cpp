/*
 * Loads the operator's switches and the secret keys from one folder. The two treat trouble
 * differently: settings that are missing or broken give way to the defaults, while a key that
 * can't be stored throws, since the next start would make another one.
 */
#include "backend/settings.h"

#include <filesystem>

#include "core/crypto.h"
#include "core/files.h"
#include "core/json.h"
#include "core/log.h"

namespace torvex::backend {
namespace {

// A key from its file, or a new one. Players then log in anew.
std::string LoadKey(const std::string& path, const std::function<bool(const std::string&)>& isWhole,
                    const std::function<std::string()>& make) {
    // Both a missing and a damaged file lead to a new key; only the damaged one is worth a
    // warning. The key is returned only once it is stored.
    const auto known = ReadIfExists(path);
    if (known && isWhole(*known)) return *known;
    if (known) LogWarning(path + " is damaged; a new key takes its place");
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
DESCRIBE(SharedKeys, Record) { MEMBER_KEYS(raceEndKey, raceEndVector); }

// Checks lengths only: 8 or 16 characters each. The keys made below have 16, since 8 random bytes
// give two hex digits each, so they pass at the next start.
bool AreWhole(const std::string& text) {
    const auto isKey = [](const std::string& key) { return key.size() == 8 || key.size() == 16; };
    try {
        const auto keys = ParseJson<SharedKeys>(text);
        return keys && isKey(keys->raceEndKey) && isKey(keys->raceEndVector);
    } catch (const JsonError&) {
        return false;
    }
}

}  // namespace

DESCRIBE(Settings, Record) {
    MEMBER_KEYS(port, oldestApp, regionEnds, killDynamicAssets, needsAgeGate, needsConsentForm, isCcpaRegion);
}

Shared<Settings> Settings::Load(const std::string& folder) {
    const std::string path = folder + "/settings.json";
    const auto text = ReadFile(path);
    std::error_code ignored;
    // A missing file is normal and stays silent. The error code keeps exists from throwing.
    if (!text && std::filesystem::exists(path, ignored))
        LogError(path + " can't be read; the usual settings count");
    if (!text) return Make<Settings>();
    try {
        // A text that parses to nothing falls through to the defaults as well.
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
    constexpr size_t kLength = 32;
    keys.server = LoadKey(
        folder + "/server.key", [](const std::string& key) { return key.size() == kLength; },
        [] { return RandomBytes(kLength); });
    const std::string shared = LoadKey(folder + "/shared.key", &AreWhole, [] {
        SharedKeys made;
        made.raceEndKey = ToHex(RandomBytes(8));  // 16 characters
        made.raceEndVector = ToHex(RandomBytes(8));
        return ToJson(made);
    });
    // Needs no check for null: the text either passed AreWhole or was just written from a
    // SharedKeys.
    const auto read = ParseJson<SharedKeys>(shared);
    keys.seal = read->raceEndKey;
    keys.vector = read->raceEndVector;
    return keys;
}

}  // namespace torvex::backend

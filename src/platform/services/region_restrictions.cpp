/*
 * Fetches the restrictions of the player's region and keeps them as JSON in the player
 * preferences. Fetch sends a request only when IsFresh finds no stored record that is young
 * enough. Latest, IsFresh and Reset work on the same key. A failed request or an unreadable answer
 * is logged and leaves the stored record alone, so Latest can still return it.
 */
#include "platform/services/region_restrictions.h"

#include "core/debug.h"
#include "core/json.h"
#include "engine/app/clock.h"
#include "engine/net/http.h"
#include "platform/backend/local_backend.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

constexpr size_t kLargestAnswer = 4096;  // bytes; a real one has 200

std::optional<DateTime> TimeOf(const CMPRestrictionsDTO& restrictions) {
    return restrictions.serverTime ? DateTime::ParseIso(*restrictions.serverTime) : std::nullopt;
}

void LogFailure(int code, const std::string& reason) {
    VantorCore::LogError(Format("Failed to fetch CMP restrictions. {0} - {1}", code, reason));
}

}  // namespace

DESCRIBE(CMPRestrictionsDTO, Record) {
    KEYS("serverId", serverId, "requestId", requestId, "serverTime", serverTime, "IsCMPRequired",
         IsCMPRequired, "IsInCCPARegion", IsInCCPARegion, "IsAgeGateRequired", IsAgeGateRequired);
}

std::string RegionRestrictions::DefaultAddress() {
    return LocalBackend::Address() + "api/cmp/cmp_restrictions/" + VantorCore::GetBundleIdentifier();
}

Shared<CMPRestrictionsDTO> RegionRestrictions::Read(const std::string& text) {
    try {
        return ParseJson<CMPRestrictionsDTO>(text);
    } catch (const std::exception&) {
        // Turns a parse failure into none. Fetch then logs it, and Latest treats damaged stored
        // text like a missing record.
        return nullptr;
    }
}

Routine RegionRestrictions::Fetch(std::string address) {
    if (IsFresh()) co_return;

    const Answer<HttpResponse> answer;
    Http::Send({.url = address, .timeout = kRequestTimeout, .largestAnswer = kLargestAnswer},
               [answer](const HttpResponse& response) { answer.Give(response); });
    co_await answer;
    const HttpResponse response = answer.Get();
    if (!response.IsGood() || !response.error.empty()) {
        // An error text means that the connection failed. Without one the status is to blame: a
        // 404 with an empty error becomes ProtocolError, with the status line as its reason.
        const char* result = response.error.empty() ? "ProtocolError" : "ConnectionError";
        const std::string& reason = response.error.empty() ? response.statusLine : response.error;
        VantorCore::LogError(
            Format("Request to Vantor CMP failed: {0}. Result type was {1}. Response code: {2}.", reason,
                   result, response.status));
        co_return LogFailure(response.status, reason);
    }
    const Shared<CMPRestrictionsDTO> restrictions = Read(response.body);
    if (!restrictions) {
        VantorCore::LogError("Vantor CMP info Deserialization failed. Raw string: " + response.body + ".");
        // The request itself went well, so 0 is logged in place of a status.
        co_return LogFailure(0, "CMP info deserialization failed.");
    }
    VantorPlayerPrefs::SetString(k_serialisedCMPRestrictionModelKey, ToJson(*restrictions));
}

Shared<CMPRestrictionsDTO> RegionRestrictions::Latest() {
    const std::string text = VantorPlayerPrefs::GetString(k_serialisedCMPRestrictionModelKey);
    return text.empty() ? nullptr : Read(text);
}

bool RegionRestrictions::IsFresh() {
    const Shared<CMPRestrictionsDTO> restrictions = Latest();
    const std::optional<DateTime> time = restrictions ? TimeOf(*restrictions) : std::nullopt;
    // The age counts from the server's time, not from the arrival of the answer. A serverTime of
    // Monday noon stays fresh until just before Tuesday noon.
    return time && Clock::UtcNow() < *time + kCacheValidity;
}

void RegionRestrictions::Reset() { VantorPlayerPrefs::DeleteKey(k_serialisedCMPRestrictionModelKey); }

}  // namespace torvex::game

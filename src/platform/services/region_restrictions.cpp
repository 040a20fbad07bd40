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
        VantorCore::LogError(Format("Request to Vantor CMP failed: {0}. Response code: {1}.", response.error,
                                    response.status));
        co_return;
    }
    const Shared<CMPRestrictionsDTO> restrictions = Read(response.body);
    if (!restrictions)
        co_return VantorCore::LogError(
            "Vantor CMP info Deserialization failed. Raw string: " + response.body + ".");
    VantorPlayerPrefs::SetString(k_serialisedCMPRestrictionModelKey, ToJson(*restrictions));
}

Shared<CMPRestrictionsDTO> RegionRestrictions::Latest() {
    const std::string text = VantorPlayerPrefs::GetString(k_serialisedCMPRestrictionModelKey);
    return text.empty() ? nullptr : Read(text);
}

bool RegionRestrictions::IsFresh() {
    const Shared<CMPRestrictionsDTO> restrictions = Latest();
    const std::optional<DateTime> time = restrictions ? TimeOf(*restrictions) : std::nullopt;
    return time && Clock::UtcNow() < *time + kCacheValidity;
}

void RegionRestrictions::Reset() { VantorPlayerPrefs::DeleteKey(k_serialisedCMPRestrictionModelKey); }

}  // namespace torvex::game

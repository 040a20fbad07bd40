// Events of the start, the tutorial, consent, screens and services.
#include "core/time_text.h"
#include "game/analytics/payload_blocks.h"
#include "game/base/database_asset_manager.h"
#include "game/base/game.h"
#include "game/data/wire/profile.h"
#include "platform/analytics/vantor_analytics.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

using namespace analytics;

namespace {

// ZevoCrossPromo sends under these same two names, so its events arrive beside the campaign ones.
// What tells them apart is the payload: SendCrossPromo adds Type with "CrossPromo", while
// CampaignPayload writes the campaign's id, name and version and no Type.
constexpr const char *kCampaignOpened = "VantorCampaigns.CampaignOpened",
                     *kCallToActionPressed = "VantorCampaigns.CallToActionPressed";

// Reads the static TriggerLocation and AssetType at the moment of sending, so a download event
// carries whatever location was set last, not one tied to that download. The caller's entries are
// added after these two.
void SendDownloadEvent(const char* eventName, const Payload& entries = {}) {
    using Asset = Analytics::DatabaseAsset;
    Payload payload{{"DownloadTriggerLocation", Asset::TriggerLocation}, {"Type", Asset::AssetType}};
    SetAll(payload, entries);
    Analytics::Send(eventName, payload);
}

// An absent campaign gives an empty payload rather than stopping the caller, so both campaign
// events still go out, just without these fields.
Payload CampaignPayload(const std::optional<Analytics::VantorCampaigns::Campaign>& campaign) {
    if (!campaign) return {};
    return {{"CampaignId", campaign->id},
            {"CampaignName", campaign->name},
            {"CampaignVersion", Text(campaign->version)}};
}

// The key differs from one promotion event to the next, since the event name alone does not say
// which step of the promotion happened.
void SendCrossPromo(const char* eventName, const char* key, const std::string& value) {
    Analytics::Send(eventName, {{key, value}, {"Type", "CrossPromo"}});
}

}  // namespace

// ---------------------------------------------------------------- the start

void Analytics::Flow::AgeGateComplete(const std::string& ageGroup) {
    Report("Flow.AgeGateComplete", [&](Payload& payload) {
        payload["Age"] = ageGroup;
        AddDefaultPayload(payload);
    });
}

// Both flags go out as words, not as booleans. A player who accepts now after refusing before
// gives DecisionMade "Accept" and PreviousDecision "Decline".
void Analytics::GDPR::PopUp(bool decisionMade, int count, const std::string& source, bool previousDecision) {
    Report("GDPR.PopUp", [&](Payload& payload) {
        payload["DecisionMade"] = decisionMade ? "Accept" : "Decline";
        payload["Count"] = Text(count);
        payload["Source"] = source;
        payload["PreviousDecision"] = previousDecision ? "Accept" : "Decline";
        AddDefaultPayload(payload);
    });
}

// Updates a property of the user instead of sending an event. When Exists() is false the value is
// dropped here; it is not kept for later as the force-update popup is.
void Analytics::Notifications::NotificationsUserProperty(bool notificationsEnabled) {
    if (Exists())
        VantorAnalytics::Get()->LogUserUpdate(Payload{{"Notifications Enabled", Text(notificationsEnabled)}});
}

// When the event cannot be sent yet, a flag in the player preferences remembers it for
// TryLogCachedPopupEvent. It is a flag and not a count, so several popups shown before then end up
// as one event.
void Analytics::ForceUpdate::TryLogPopup() {
    if (Exists())
        Send("ForceUpdatePopUp");
    else
        VantorPlayerPrefs::SetBool(kForceUpgradePlayerPrefsKey, true);
}

void Analytics::ForceUpdate::TryLogCachedPopupEvent() {
    if (!VantorPlayerPrefs::HasKey(kForceUpgradePlayerPrefsKey)) return;
    // The key must go before the retry: if Exists() is still false, TryLogPopup sets it again.
    // Deleting it afterwards would wipe that new flag and lose the event.
    VantorPlayerPrefs::DeleteKey(kForceUpgradePlayerPrefsKey);
    TryLogPopup();
}

// There is one start time, so popups must open and close in turn. Opening a second one before the
// first closes replaces the first start time.
void Analytics::Boot::OpenedPopupDuringBoot() { m_startedShowingPopup = Clock::RealTime(); }
void Analytics::Boot::ClosedPopupDuringBoot() {
    // Adds the length of the popup just closed to the running total: opened at 3.0 and closed at
    // 5.5 adds 2.5. A popup still open when BootTime reports is therefore not counted.
    m_timeSpentInBootPopups += Clock::RealTime() - m_startedShowingPopup;
}

void Analytics::Boot::BootTime(FirstInteractionLocation firstInteractionLocation) {
    // The exchange raises the flag and returns its old value in one step, so the first call goes
    // on and later calls return here. The first interaction reported is thus the one that counts.
    if (std::exchange(m_hasSentBootTime, true)) return;
    Report("BootTime", [&](Payload& payload) {
        AddInstallAndLoginPayload(payload);
        // The raw clock reading, with popup time still inside it. TimeSpentInPopups is sent next
        // to it so that the two can be subtracted.
        payload["InteractTime"] = FormatFloat(2, static_cast<float>(Clock::RealTime()));
        payload["Update"] = Text(PerformedUpdate);
        payload["InteractionPoint"] = NameOf(firstInteractionLocation);
        payload["TimeSpentInPopups"] = FormatFloat(2, static_cast<float>(m_timeSpentInBootPopups));
        DatabaseAsset::AddContentVersion(payload);
    });
}

// ---------------------------------------------------------------- the device and the player's choices

void Analytics::MemoryPressure(float megabytes) {
    Report("MemoryPressure", [&](Payload& payload) { AddMemoryPressurePayload(payload, megabytes); });
}

void Analytics::Error::RaceLoad(const std::string& errorMessage) {
    Report("Error.RaceLoad", [&](Payload& payload) {
        // The cast comes before the divisions so that fractions survive: 1572864 gives 1.5 and not
        // 1. Two divisions by 1024 turn bytes into the megabytes that MemoryPressure also passes
        // to this block.
        AddMemoryPressurePayload(payload, static_cast<float>(VantorCore::GetProcessMemUsed()) / 1024 / 1024);
        payload["ErrorMessage"] = errorMessage;
    });
}

void Analytics::TermsOfServiceAccepted(const std::string& dateTime) {
    Send("TermsOfServiceAccepted", {{"TermsOfServiceAcceptanceDateTime", dateTime}});
}
void Analytics::AllowAppTracking(bool isAllowed) {
    Send("IDFA.Choice", {{"Choice", isAllowed ? "opt in" : "opt out"}});
}
void Analytics::TiltControlsToggle(bool isOn) {
    // The state is carried by the event name itself, and the event has no payload.
    Send(isOn ? "Options.TiltControls.On" : "Options.TiltControls.Off");
}

// ---------------------------------------------------------------- the tutorial and screens

void Analytics::FTUE::Upgrade(CarUpgradeType upgradeType, int upgradeLevel) {
    Report("Ftue.5.upgrade", [&](Payload& payload) {
        payload["Model"] = CarDataModel(SelectedCarData());
        payload["Manufacturer"] = CarDataManufacturer(SelectedCarData());
        payload["UpgradeType"] = NameOf(upgradeType);
        payload["UpgradeLevel"] = Text(upgradeLevel);
    });
}

// Carries the same two fields as CompleteStep, so a start and its completion can be matched by
// Story and Step.
void Analytics::FTUE::StartStep(FTUEStory story, FTUEStep step) {
    Send("Ftue.startStep", {{"Story", NameOf(story)}, {"Step", NameOf(step)}});
}
void Analytics::FTUE::CompleteStep(FTUEStory story, FTUEStep step) {
    Send("Ftue.completeStep", {{"Story", NameOf(story)}, {"Step", NameOf(step)}});
}
void Analytics::FTUE::InfoPopup(InfoType infoType) {
    Send("Ftue.infoPopup", {{"InfoType", NameOf(infoType)}});
}

void Analytics::UI::ScreenOpen(const std::string& screenName, const Payload& payload) {
    const auto profile = Profile();
    // A missing profile, or a registration date that does not parse, leaves this empty, and the
    // screen event is then not sent.
    const auto registered = profile ? DateTime::ParseIso(OrEmpty(profile->registrationDate)) : std::nullopt;
    if (!registered) return;
    // Dividing seconds keeps the part of a day: 36 hours after registration is 129600 / 86400 =
    // 1.5 days. The age is measured against the server's time, not the device's.
    const double days = (Game::ServerUtcDateTime() - *registered).TotalSeconds() / SingleDay.TotalSeconds();
    if (days < kNumDaysToLogScreenOpenEvents) SocialOpen(screenName, payload);
}

// Has no check of the player's age, so a direct call reports for old accounts too; ScreenOpen adds
// that check and then comes here. The screen name "Shop" gives the event "Shop.Open".
void Analytics::UI::SocialOpen(const std::string& screenName, const Payload& payload) {
    Send(Format("{0}.Open", screenName), payload);
}

// ---------------------------------------------------------------- newer tables

std::string Analytics::DatabaseAsset::AssetType = "CarDatabase";
// Empty until the first SetTriggerLocation, then kept for the download and save events that
// follow.
std::optional<std::string> Analytics::DatabaseAsset::TriggerLocation;

void Analytics::DatabaseAsset::SetTriggerLocation(const std::string& location) {
    // The sync call itself is not taken as a location, so the one set before it stays in place:
    // "garage" followed by the sync path still reports "garage".
    if (location != "api/game/asset/sync") TriggerLocation = location;
}

void Analytics::DatabaseAsset::DownloadStarted() { SendDownloadEvent("AutoDownload.Start"); }

void Analytics::DatabaseAsset::DownloadCompleted(float sizeInMegabytes, float completionTime) {
    SendDownloadEvent("AutoDownload.Complete",
                      {{"DownloadSizeMB", FormatFloat(4, sizeInMegabytes)}, {"Time", Text(completionTime)}});
}

// Sends the full size as well as the part that arrived, so the progress at the moment of failure
// can be worked out, for example 12.5 of 50 megabytes.
void Analytics::DatabaseAsset::DownloadFailed(float sizeInMegabytes, float downloadedDataInMegabytes,
                                              const std::string& failureReason) {
    SendDownloadEvent("AutoDownload.Failed", {{"DownloadSizeMB", FormatFloat(4, sizeInMegabytes)},
                                              {"DownloadFailedReason", failureReason},
                                              {"DownloadedMB", FormatFloat(4, downloadedDataInMegabytes)}});
}

void Analytics::DatabaseAsset::SaveCompleted() { SendDownloadEvent("AutoDownload.SaveCompleted"); }
void Analytics::DatabaseAsset::SaveFailed(const std::string& failureReason) {
    SendDownloadEvent("AutoDownload.SaveFailed", {{"SaveFailedReason", failureReason}});
}

// Fills the caller's payload and sends nothing; BootTime uses it. The three hashes go into one
// event so that they can be compared with each other.
void Analytics::DatabaseAsset::AddContentVersion(Payload& payload) {
    payload["UseDatabaseOverrides"] = Text(DatabaseAssetManager::UseDatabaseOverrides());
    payload["kGlobalHash"] = OrNone(DatabaseAssetManager::kGlobalHash());
    payload["LatestGlobalHash"] = OrNone(DatabaseAssetManager::ReceivedGlobalHash());
    payload["ActiveGlobalHash"] = OrNone(DatabaseAssetManager::GlobalHash());
}

// ---------------------------------------------------------------- campaigns and cross-promotion

void Analytics::VantorCampaigns::CampaignOpened(const std::optional<Campaign>& campaign) {
    Send(kCampaignOpened, CampaignPayload(campaign));
}

void Analytics::VantorCampaigns::CallToActionPressed(const std::optional<Campaign>& campaign) {
    Payload payload = CampaignPayload(campaign);
    // CampaignPayload's own check does not cover these fields, and reading through an empty
    // optional is undefined behaviour. Without a campaign the event goes out with an empty
    // payload.
    if (campaign)
        SetAll(payload,
               {{"CampaignCTA.Type", campaign->ctaType}, {"CampaignCTA.Target", campaign->ctaTarget}});
    Send(kCallToActionPressed, payload);
}

void Analytics::ZevoCrossPromo::PromoTriggered(const std::string& gameName, const std::string& placement) {
    // Game and placement are joined into one value: "Racer" and "Menu" give "Racer.Menu".
    SendCrossPromo(kCampaignOpened, "RewardedAds.triggered", gameName + "." + placement);
}
void Analytics::ZevoCrossPromo::PromoButtonPushed() {
    // Shares its event name with PromoButtonClickThrough; the payload key separates the two. No
    // game or placement is passed in, so the value is fixed.
    SendCrossPromo(kCallToActionPressed, "PromoButtonPushed", "(main)");
}
void Analytics::ZevoCrossPromo::PromoButtonClickThrough(const std::string& gameName,
                                                        const std::string& placement) {
    SendCrossPromo(kCallToActionPressed, "PromoButtonClickThrough", gameName + "." + placement);
}

}  // namespace torvex::game

// Tells how the game is played. Each event has a name and a few texts; nothing in them says who the player is.
#pragma once

#include "core/registry.h"
#include "core/signal.h"

namespace torvex::game {

// Naming the underlying type allows the enum to be used below without its values. It has to be the
// same type where the enum is defined.
enum class CarUpgradeType : int32_t;
struct CarData;
struct Prizes;
struct Refunds;
struct UpgradeAugmentsData;
struct UserAugment;
struct UserCar;

// A set of static functions without any state per object. The nested structs only group events by
// area; their inline functions fix the name and the payload's keys in one place and hand both to
// LogEvent, so callers pass values and don't repeat the strings.
class Analytics {
public:
    using Payload = std::map<std::string, std::string>;

    // The payload may be left out for events whose name says it all.
    static void LogEvent(const std::string& name, const Payload& payload = {});
    // One signal shared by the whole program. A listener gets references, so it must copy the name
    // and payload if it keeps them beyond the call.
    static inline Signal<const std::string&, const Payload&> Logged;  // for whoever sends them on

    struct Race;  // race_analytics.h
    struct Error {
        static void RaceLoad(const std::string& message) {
            LogEvent("Error.RaceLoad", {{"Message", message}});
        }
    };
    // What the changes of money that follow are booked on.
    NESTED_ENUM(CurrencyContextSource, int32_t, None = -1, Campaign, Car, Crate, DailyReward, Fuel = 5,
                Shop = 11)
    NESTED_ENUM(CurrencyContextCategory, int32_t, None = -1, CampaignRaceReward, CarBuy, CarBuyCustomisations,
                CarSell, CarSellAugments, CarSkipUpgrade, CarStartUpgrade, CarBuyResource, CarBuyResources,
                CarStartFusion, CarSkipFusion, DailyReward = 23, FuelBuy = 27)
    // TODO(analytics): keep it for the currency events.
    static void SetCurrencyContext(CurrencyContextSource, CurrencyContextCategory,
                                   const std::string& /*name*/ = "", const std::string& /*id*/ = "",
                                   const std::string& /*tier*/ = "") {}

    // garage_analytics.h
    struct Car;
    static void StartFusion(const Guid& userCarId, const CarData& car, const List<Shared<UserCar>>& feeders);
    // The time left comes as finished text, so the caller decides on its format.
    static void SkipFusion(const Guid& userCarId, const CarData& car, const std::string& timeLeft);
    static void DailyReward(int32_t day, const Shared<Prizes>& prizes, const Shared<Refunds>& refunds);
    static void AugmentUnlock(const UserAugment& augment, const UpgradeAugmentsData& kind);
    static void AugmentSold(const UpgradeAugmentsData& kind, int32_t quantity);

    // The caller builds the payload, and both outcomes take the same type, so one payload can
    // serve a request from start to failure.
    struct SocketRequest {
        static void InProgress(const Payload& payload) { LogEvent("SocketRequest.InProgress", payload); }
        static void Failed(const Payload& payload) { LogEvent("SocketRequest.Fail", payload); }
    };

    // Same shape as SocketRequest but with its own event names, which keeps the two kinds of
    // request apart in the reports.
    struct NetworkRequest {
        static void InProgress(const Payload& payload) { LogEvent("NetworkRequest.InProgress", payload); }
        static void Failed(const Payload& payload) { LogEvent("NetworkRequest.Fail", payload); }
    };
    struct ForceUpdate {
        static void TryLogPopup() { LogEvent("ForceUpdatePopUp"); }
        // Belongs to an earlier run, unlike TryLogPopup, which logs at once.
        static void TryLogCachedPopupEvent();  // of the run that ended in the store
    };
    struct Flow {
        static void FirstBoot() { LogEvent("Flow.FirstBoot"); }
        // Sent as the text it is given; no range is checked here.
        static void AgeGateComplete(const std::string& age) {
            LogEvent("Flow.AgeGateComplete", {{"Age", age}});
        }
    };
    struct GDPR {
        static void PopUp(bool decisionMade, int count, const std::string& source, bool previousDecision);
    };
    struct Ads {
        // The amount is text as well, so a caller with a number has to format it first.
        static void AdWatched(const std::string& reward, const std::string& amount,
                              const std::string& placement) {
            LogEvent("Ad.Watched",
                     {{"Reward", reward}, {"AdRewardAmount", amount}, {"AdPlacement", placement}});
        }
        static void TargetedAdsAccepted(const std::string& time) {
            LogEvent("Ad.AcceptedTargetedAds", {{"AcceptedDateTime", time}});
        }
        // Accepting and declining differ in the event's name and also in the key of the time,
        // AcceptedDateTime or DeclinedDateTime, so a reader of the payload has to look for the
        // right one.
        static void TargetedAdsDeclined(const std::string& time) {
            LogEvent("Ad.DeclinedTargetedAds", {{"DeclinedDateTime", time}});
        }
    };
    struct DatabaseAsset {
        static void SetTriggerLocation(
            const std::string& location);  // what made the game ask for newer tables
        // Shared by the whole program and empty until a location is set.
        static inline std::string TriggerLocation;
        // Keeps its last value until someone assigns another, so code that downloads a different
        // table has to set it before the download begins.
        static inline std::string AssetType = "CarDatabase";  // the table that is being downloaded
        static void DownloadStarted() { LogEvent("DatabaseAsset.DownloadStarted"); }
        static void DownloadCompleted(float, float) { LogEvent("DatabaseAsset.DownloadCompleted"); }
        static void DownloadFailed(float, float, const std::string&) {
            LogEvent("DatabaseAsset.DownloadFailed");
        }
        static void SaveCompleted() { LogEvent("DatabaseAsset.SaveCompleted"); }
        static void SaveFailed(const std::string&) { LogEvent("DatabaseAsset.SaveFailed"); }
        // Grouped here with the downloads, though its event name begins with ContentVersion.
        static void ContentVersionUpdated() { LogEvent("ContentVersion.Updated"); }
    };
    struct Boot {
        // False at the start of each run, as it is held only in memory.
        static inline bool PerformedUpdate = false;  // newer tables were downloaded in this run
    };
    static void TermsOfServiceAccepted(const std::string& time) {
        LogEvent("TermsOfServiceAccepted", {{"TermsOfServiceAcceptanceDateTime", time}});
    }
    static void AllowAppTracking(bool isAllowed) {
        // Sent as words: true gives opt in, false gives opt out.
        LogEvent("IDFA.Choice", {{"Choice", isAllowed ? "opt in" : "opt out"}});
    }
    static void MemoryPressure(float megabytes);
    static void UserUpdate(float bootSeconds);
    static void SetAppOpen();
    static void DestroyDataFile();
    struct FTUE {
        static void Upgrade(CarUpgradeType type, int32_t level);  // garage_analytics.h
        static void Launch() { LogEvent("Ftue.1.launch"); }
        // All steps share one event name and are told apart by Story and Step. CompleteStep uses
        // the same two keys, so a start can be matched with its end if both get the same texts.
        static void StartStep(const std::string& story, const std::string& step) {
            LogEvent("Ftue.startStep", {{"Story", story}, {"Step", step}});
        }
        static void CompleteStep(const std::string& story, const std::string& step) {
            LogEvent("Ftue.completeStep", {{"Story", story}, {"Step", step}});
        }
    };
    struct FuelOut {
        static void Error(int fuel, int cost);
        static void Empty() { LogEvent("FuelOut.Empty"); }
    };
    static void TiltControlsToggle(bool isOn) {
        // On and off are two events without a payload, so each can be counted by name alone.
        LogEvent(isOn ? "Options.TiltControls.On" : "Options.TiltControls.Off");
    }
};

}  // namespace torvex::game

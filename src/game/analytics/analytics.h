// Tells how the game is played. Each event has a name and a few texts; nothing in them says who the player is.
#pragma once

#include "core/registry.h"
#include "core/signal.h"

namespace torvex::game {

class Analytics {
public:
    using Payload = std::map<std::string, std::string>;

    static void LogEvent(const std::string& name, const Payload& payload = {});
    static inline Signal<const std::string&, const Payload&> Logged;  // for whoever sends them on

    struct Race;  // race_analytics.h
    struct Error {
        static void RaceLoad(const std::string& message) {
            LogEvent("Error.RaceLoad", {{"Message", message}});
        }
    };
    // What the changes of money that follow are booked on.
    struct CurrencyContext {
        NESTED_ENUM(Source, int32_t, None, Campaign)
        NESTED_ENUM(Category, int32_t, None, CampaignRaceReward)
        Source source;
        Category category;
        std::string name, id;
    };
    static void SetCurrencyContext(CurrencyContext context) { Currency = std::move(context); }
    static inline CurrencyContext Currency{};

    struct SocketRequest {
        static void InProgress(const Payload& payload) { LogEvent("SocketRequest.InProgress", payload); }
        static void Failed(const Payload& payload) { LogEvent("SocketRequest.Fail", payload); }
    };

    struct NetworkRequest {
        static void InProgress(const Payload& payload) { LogEvent("NetworkRequest.InProgress", payload); }
        static void Failed(const Payload& payload) { LogEvent("NetworkRequest.Fail", payload); }
    };
    struct ForceUpdate {
        static void TryLogPopup() { LogEvent("ForceUpdatePopUp"); }
        static void TryLogCachedPopupEvent();  // of the run that ended in the store
    };
    struct Flow {
        static void FirstBoot() { LogEvent("Flow.FirstBoot"); }
        static void AgeGateComplete(const std::string& age) {
            LogEvent("Flow.AgeGateComplete", {{"Age", age}});
        }
    };
    struct GDPR {
        static void PopUp(bool decisionMade, int count, const std::string& source, bool previousDecision);
    };
    struct Ads {
        static void AdWatched(const std::string& reward, const std::string& amount,
                              const std::string& placement) {
            LogEvent("Ad.Watched",
                     {{"Reward", reward}, {"AdRewardAmount", amount}, {"AdPlacement", placement}});
        }
        static void TargetedAdsAccepted(const std::string& time) {
            LogEvent("Ad.AcceptedTargetedAds", {{"AcceptedDateTime", time}});
        }
        static void TargetedAdsDeclined(const std::string& time) {
            LogEvent("Ad.DeclinedTargetedAds", {{"DeclinedDateTime", time}});
        }
    };
    struct DatabaseAsset {
        static void SetTriggerLocation(
            const std::string& location);  // what made the game ask for newer tables
        static inline std::string TriggerLocation;
        static inline std::string AssetType = "CarDatabase";  // the table that is being downloaded
        static void DownloadStarted() { LogEvent("DatabaseAsset.DownloadStarted"); }
        static void DownloadCompleted(float, float) { LogEvent("DatabaseAsset.DownloadCompleted"); }
        static void DownloadFailed(float, float, const std::string&) {
            LogEvent("DatabaseAsset.DownloadFailed");
        }
        static void SaveCompleted() { LogEvent("DatabaseAsset.SaveCompleted"); }
        static void SaveFailed(const std::string&) { LogEvent("DatabaseAsset.SaveFailed"); }
        static void ContentVersionUpdated() { LogEvent("ContentVersion.Updated"); }
    };
    struct Boot {
        static inline bool PerformedUpdate = false;  // newer tables were downloaded in this run
    };
    static void TermsOfServiceAccepted(const std::string& time) {
        LogEvent("TermsOfServiceAccepted", {{"TermsOfServiceAcceptanceDateTime", time}});
    }
    static void AllowAppTracking(bool isAllowed) {
        LogEvent("IDFA.Choice", {{"Choice", isAllowed ? "opt in" : "opt out"}});
    }
    static void MemoryPressure(float megabytes);
    static void UserUpdate(float bootSeconds);
    static void SetAppOpen();
    static void DestroyDataFile();
    struct FTUE {
        static void Launch() { LogEvent("Ftue.1.launch"); }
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
        LogEvent(isOn ? "Options.TiltControls.On" : "Options.TiltControls.Off");
    }
};

}  // namespace torvex::game

// What has happened elsewhere waits here until the player is back in the hub, and is then shown one by one.
#pragma once

#include <deque>

#include "engine/uikit/screens/names.h"

namespace torvex::game {

class PendingPopups {
public:
    // clang-format off
    NESTED_ENUM(Entry, int32_t,
        BossMessage, LevelUpRewards, GoToLevelUpCarDelivery, DailyReward, DailyRewardItem, GoToDailyRewardCarDelivery,
        FreeFuel, RateTheApp, GoToUpgrades, FusionComplete, GoToFusionCompleteCarDelivery, StarterOffer, StarterLockbox,
        TierOffer, LevelUpOffer, AllowNotifications, FacebookPopup, EndOfCampaignPopup, OutOfFuelPopup, OffRoadHelpPopup,
        ItalyHelpPopup, TracksAndLapsHelpPopup, RevealOffer, GoldOfferPopup, ClubSeasonResultsPopup, HalfFuelPopup,
        TorvexPassLevelUpPopup, TorvexPassProPassUnlockedPopup, TorvexPassProPassPopup, IAPValidatedDeferredPopup,
        DailyPopup, RestoredCopy)
    // clang-format on
    static constexpr int kPendingUpgradeCounterPopupDisplayCount = 2;
    static constexpr const char* kShowNotificationsDialogueKey = "ShowNotificationsDialogue";

    const std::deque<Entry>& Entries() const { return m_entries; }
    void Clear() { m_entries.clear(); }

    void BuildPendingPopups();  // appends what is due; several steps end the search
    // False when nothing was left to show. A delivery stays at the head.
    bool ShowNextPopup();
    void AddDailyReward(const Value& claim);  // [prizes, refunds]

private:
    void Add(Entry entry) { m_entries.push_back(entry); }
    bool AddLast(Entry entry);  // these give true when nothing may follow
    bool AddLastOnce(Entry entry, const char* prefsKey);
    bool AddProgress();
    bool AddIntroductions();
    bool AddOneOffs();
    bool AddPassPrizes();
    void AddReminders();

    std::deque<Entry> m_entries;
};

}  // namespace torvex::game

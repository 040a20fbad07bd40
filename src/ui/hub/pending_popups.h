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

    // An entry that can't be shown isn't queued, and so uses up nothing.
    using CanShow = std::function<bool(const Value& popupOrScreen)>;
    explicit PendingPopups(CanShow canShow) : m_canShow(std::move(canShow)) {}

    const std::deque<Entry>& Entries() const { return m_entries; }
    void Clear() { m_entries.clear(); }

    void BuildPendingPopups();  // appends what is due; several steps end the search
    // False when nothing was left to show. A delivery stays at the head.
    bool ShowNextPopup();
    void AddDailyReward(const Value& claim);  // [prizes, refunds]

private:
    bool Add(Entry entry);
    bool AddOnce(Entry entry, const char* prefsKey);
    bool AddProgress();  // these three give true when nothing may follow
    bool AddIntroductions();
    bool AddOneOffs();
    bool AddPassPrizes();
    void AddReminders();

    CanShow m_canShow;
    std::deque<Entry> m_entries;
};

}  // namespace torvex::game

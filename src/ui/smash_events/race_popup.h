// The entry of a smash event: the best score, the crates that it has won, and the next run, free or for money.
#pragma once

#include "game/popups/race_entry_data.h"
#include "ui/kit/elements.h"
#include "ui/shop/store_purchase.h"

namespace torvex::game {

class RaceEventNameElement;
struct SmashEvent;
struct SmashEventPlayerData;

// One crate, and the points that win it.
class SmashEventRewardElement : public Component {
    REGISTERED(SmashEventRewardElement)
public:
    void Refresh(int32_t points, bool isCompleted);

private:
    static constexpr const char *kGoldSmallCrateName = "small_crate_gold",
                                *kSilverSmallCrateName = "small_crate_silver",
                                *kBronzeSmallCrateName = "small_crate_bronze";

    LootType m_lootType = LootType::Gold;
    Ref<Graphic> m_defaultBackground, m_claimedBackground;
    std::vector<Ref<Graphic>> m_filledStars;
    Ref<Label> m_points;
    Ref<Image> m_lootCrateImage;
    Colour m_lootCrateDefaultColor, m_lootCrateClaimedColor;
    Ref<Node> m_claimedLabel;
};

class SmashEventRacePopup : public IAPPopupBase<LiveEventRacePopupData> {
    REGISTERED(SmashEventRacePopup)
public:
    static constexpr const char* kSmashEventFTUESeenKey = "SmashEventFTUESeen";

    void RefreshContent(const Value& payload) override;
    void OnOverlaysRefreshed() override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;

    // ---- presses
    void OnFreeRaceClicked();
    void OnIAPRaceClicked();
    void OnHelpClicked();
    void OnOpenLootCrateInfo(int32_t lootCrateIndex);

private:
    Shared<SmashEvent> Event() const;                 // none when nobody knows it
    Shared<SmashEventPlayerData> PlayerData() const;  // none before the first run
    const Shared<RaceEventPayload>& Race() const { return m_popupData->m_raceEventPayload; }

    void Setup();
    void SetupTitle();
    void SetupPoints();
    void SetupBasePrize();
    void SetupButtons();
    Routine UpdateEventTimer();

    void UpdateStoreItems(bool isStoreAvailable) override;
    void OnIAPPurchaseComplete(const std::string&) override {}
    void OnIAPValidated(const Value& payload);
    void OnSelectedCarChanged(const Value& payload);
    void OnEventEnded(const Value& payload);
    void OnSyncedEvents();
    void ShowEventEnded() const;
    void StartRace();

    Ref<Image> m_backgroundImage;
    std::string m_backgroundImageName = "V3_MapPopUp_Backing_Smash";
    Ref<Graphic> m_titleBG, m_raceIconBorder;
    Ref<Label> m_titleLabel;
    Ref<Image> m_raceIconImage;
    std::vector<Ref<Graphic>> m_bottomPanelGradientArray;  // in the tier's colour
    Ref<RaceEventNameElement> m_raceNameElement;
    Ref<Label> m_eventTimerText;

    Ref<Label> m_bestScoreValue;
    Ref<ProgressBar> m_boltBar;
    std::vector<float> m_boltBarBorders;  // where the crates' marks are on the bar, 0 to 1
    Ref<SmashEventRewardElement> m_bronzeBoxReward, m_silverBoxReward, m_goldBoxReward;
    Ref<Node> m_basePrizeRewardPanel;
    Ref<Image> m_basePrizeRewardIcon;
    Ref<Label> m_basePrizeRewardAmount;
    Ref<Node> m_firstRunInfoParent;
    Ref<Node> m_highBoxesHitParent;  // the most valuable things that were found
    Ref<Label> m_highBoxesHitText, m_highBoxesHitDescriptionText;

    Ref<Control> m_freeRaceButton, m_IAPRaceButton;
    Ref<Node> m_freeRaceUnlockedLayout, m_freeRaceLockedLayout;  // locked once all crates are won
    Ref<Label> m_freeRaceLabel, m_IAPRaceCostText;

    bool m_eventEnded = false;
    RoutineHandle m_timerRoutine;
};

}  // namespace torvex::game

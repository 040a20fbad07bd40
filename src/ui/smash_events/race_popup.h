// The entry of a smash event: the best score, the crates that it has won, and the next run, free or for money.
#pragma once

#include "game/entry/race_entry_data.h"
#include "ui/shop/store_purchase.h"

namespace torvex::game {

class EventSmashPanel;
class RaceEventNameElement;
struct SmashEvent;
struct SmashEventPlayerData;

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

private:
    Shared<SmashEvent> Event() const;                 // none when nobody knows it
    Shared<SmashEventPlayerData> PlayerData() const;  // none before the first run
    const Shared<RaceEventPayload>& Race() const { return m_popupData->m_raceEventPayload; }

    void Setup();
    void SetupTitle();
    void SetupBasePrize();
    void SetupFinds();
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

    Ref<EventSmashPanel> m_smashPanel;
    Ref<Node> m_basePrizeRewardPanel;
    Ref<Image> m_basePrizeRewardIcon;
    Ref<Label> m_basePrizeRewardAmount;
    Ref<Node> m_highBoxesHitParent;  // the most valuable things that were found
    Ref<Label> m_highBoxesHitText, m_highBoxesHitDescriptionText;

    bool m_eventEnded = false;
    RoutineHandle m_timerRoutine;
};

}  // namespace torvex::game

// The panels of the wide popup in which the player browses: a class's tiers, or the rounds of its boss ladder. All of
// the popup shows the race that he has settled on, and its button starts that one.
#pragma once

#include "game/data/races/car_ladder.h"
#include "game/entry/class_tiers.h"
#include "game/entry/race_prizes.h"
#include "ui/entry/race_panels.h"

namespace torvex::game {

class CarLadderEventScrollRect;
class EntryCriteriaElement;
class LadderStateItemBar;
class RewardItem;
class TierEventScrollRect;

class RacePopupBrowsingPanel : public RacePopupBasePanel {
    REGISTERED(RacePopupBrowsingPanel)
public:
    void OnRaceClicked() override;

protected:
    struct Choice {
        Payload race;
        bool isCompleted = false, isLocked = false;
        RacePrizeList prizes{};
        Shared<CarData> requiredCar{};  // to offer who has none that fits; else one of the class and tier
    };
    void Show(Choice choice);
    const Choice& Shown() const { return m_choice; }
    void ShowBoss();  // who waits at the end; hidden for ladders

    bool ShowsCriteria() const override { return true; }
    void SetupRaceDifficulty(const RaceEventPayload& payload) override;
    void SetupRaceButton(const RaceEventPayload& payload) override;
    void SetupRacePrizes(const RaceEventPayload& payload) override;

    Ref<Label> m_tierText, m_raceText;
    Ref<LadderStateItemBar> m_carLadderItemBar;

private:
    Ref<EntryCriteriaElement> m_entryCriteriaElement;
    Ref<Label> m_roundCompletedSidePanelText;
    Ref<Node> m_minPPContainer;
    Ref<Label> m_minPPText;
    Ref<Node> m_bossImageContainer;
    Ref<Image> m_bossPanelImage;

    Choice m_choice;
};

// The ladder of a class other than the road, tier by tier.
class RacePopupLadderPanel : public RacePopupBrowsingPanel {
    REGISTERED(RacePopupLadderPanel)
public:
    void RefreshData(int selectedTierIndex);

protected:
    void Subscribe() override;
    void SetupContent() override;
    virtual void ShowTexts(const RaceEventPayload& race, const ClassTier& tier);

private:
    Ref<TierEventScrollRect> m_eventScrollRect;
    List<ClassTier> m_availableTiers;
    int m_selectedTierIndex = 0;
};

// Its bosses. Each tier opens the next.
class RacePopupWideBossPanel : public RacePopupLadderPanel {
    REGISTERED(RacePopupWideBossPanel)
protected:
    void ShowTexts(const RaceEventPayload& race, const ClassTier& tier) override;

private:
    Ref<RewardItem> m_lastBossPrize;
};

// Its boss ladder: a few races against each opponent car, and a prize at the very end.
class RacePopupCarLadderPanel : public RacePopupBrowsingPanel {
    REGISTERED(RacePopupCarLadderPanel)
public:
    void RefreshData(const Shared<CarLadderRound>& round);  // nothing changes without one

protected:
    void Subscribe() override;
    void SetupContent() override;

private:
    void ShowGrandPrize();

    Ref<CarLadderEventScrollRect> m_eventScrollRect;
    Ref<CarSelectElement> m_grandPrize;
    Ref<Node> m_completeTheLookContainer;  // in Italy, in place of a car
    Ref<Image> m_completeTheLookImage;
    std::string m_completeTheLookImagePath = "Pip_City_S_Custom_Thumb";
    List<Shared<CarLadderRound>> m_carLadderRoundArray;
};

}  // namespace torvex::game

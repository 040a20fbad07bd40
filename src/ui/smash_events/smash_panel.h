// How far the player has come in a smash event: the best score on its bar, the crates, and what the next run costs. The
// event's popup and the event hub show it.
#pragma once

#include "game/data/events/smash_event.h"
#include "ui/kit/elements.h"

namespace torvex {
class Control;
}

namespace torvex::game {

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

class EventSmashPanel : public Component {
    REGISTERED(EventSmashPanel)
public:
    // There is no entry before the first run.
    void Refresh(const Shared<SmashEvent>& event, const Shared<SmashEventPlayerData>& entry);
    void RefreshIAPCost(bool isStoreAvailable, const Shared<SmashEvent>& event);
    void OnOpenLootCrateInfo(int32_t lootCrateIndex);

private:
    void ShowScore(const Shared<SmashEventPlayerData>& entry);
    void ShowRaceButtons(const Shared<SmashEventPlayerData>& entry);

    Ref<Label> m_bestScoreValue;
    Ref<ProgressBar> m_boltBar;
    std::vector<float> m_boltBarBorders;  // where the crates' marks are on the bar, 0 to 1
    Ref<SmashEventRewardElement> m_bronzeBoxReward, m_silverBoxReward, m_goldBoxReward;
    Ref<Control> m_freeRaceButton, m_IAPRaceButton;
    Ref<Node> m_freeRaceUnlockedLayout, m_freeRaceLockedLayout;  // locked once all crates are won
    Ref<Label> m_freeRaceLabel, m_IAPRaceCostText;
    Ref<Node> m_firstRunInfoParent;
    Shared<SmashEvent> m_smashEvent;
};

}  // namespace torvex::game

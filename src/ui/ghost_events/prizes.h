// What the places of a ghost event win, one band of trophies at a time.
#pragma once

#include "engine/uikit/widgets/vantor_button.h"
#include "game/data/events/pvg_event.h"
#include "ui/ghost_events/people.h"

namespace torvex::game {

class RewardItem;

class PvGEventPrizeItem : public Component {
    REGISTERED(PvGEventPrizeItem)
public:
    void RefreshData(const Shared<RewardItemData>& reward, int rewardTierIndex);

private:
    Ref<RewardItem> m_rewardItem;
    Ref<Graphic> m_bottomBorder;  // in the colour of its places
};

// The places from one to another, and what they win.
class PvGEventPrizesTierContainer : public Component {
    REGISTERED(PvGEventPrizesTierContainer)
public:
    struct Places {
        int first = 1, last = 1;
        bool isLimitless = false;  // and all behind
    };
    void RefreshData(const Shared<LiveEventRewardTier>& tier, const Places& places, bool isPlayerTrophyGroup,
                     int playerPosition, int rewardTierIndex);
    void UpdatePlayerPosition(int playerPosition);

private:
    Ref<Label> m_positionText;
    Ref<Graphic> m_backgroundImage;
    Ref<Image> m_positionImage;
    std::vector<Asset<Sprite>> m_positionSprites;  // of the first rows; the others show none
    Ref<PvGEventPrizeItem> m_carRewardItem;
    Ref<Node> m_rewardItemArrayContainer, m_profileImage;  // the latter marks the player's row
    std::vector<Ref<PvGEventPrizeItem>> m_rewardItemArray;
    Places m_places;
    bool m_isPlayerTrophyGroup = false;
};

class PvGEventPrizesContainer : public Component {
    REGISTERED(PvGEventPrizesContainer)
public:
    using Tiers = std::vector<Shared<LiveEventRewardTier>>;
    // A tier without a number of people takes all places that are left. Without a bucket size they never end.
    void Init(const Tiers& trophyGroupRewardArray, bool isPlayerTrophyGroup, int playerPosition,
              int bucketSize = -1);
    void UpdatePlayerPosition(int playerPosition);

    struct RewardTierCollection {
        Shared<LiveEventRewardTier> TrophyGroupReward;
        int StartingTierPosition;
    };
    static std::vector<RewardTierCollection> AssignRewardTierToArray(const Tiers& tiers, int bucketSize);

private:
    Ref<Node> m_contentContainer;
};

class PvGEventPrizes : public Component {
    REGISTERED(PvGEventPrizes)
public:
    void RefreshContent(const Shared<PvGEvent>& pvgEvent, const Shared<PvGEventPlayerData>& eventPlayerData);
    void UpdatePlayerPosition(int playerPosition);
    void OnPreviousTierPressed();
    void OnNextTierPressed();

private:
    void UpdateUI();
    int GroupCount() const;

    Ref<PvGEventPrizesContainer> m_prizesContainer;
    Ref<VantorButton> m_previousTierButton, m_nextTierButton;
    Ref<Label> m_panelTitle;
    Ref<Node> m_yourTierObject;
    Ref<Image> m_trophyIconImage;
    Ref<Image> m_backgroundImage;
    std::string m_backgroundImagePath;  // the event's tier ends the picture's name
    int m_activeTrophyBand = 0;
    Shared<PvGEvent> m_pvgEvent;
    Shared<PvGEventPlayerData> m_eventPlayerData;
};

}  // namespace torvex::game

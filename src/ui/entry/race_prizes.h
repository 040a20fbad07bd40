// What a race pays: as a strip of cards in its popup, and as a row of texts on its sign.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "engine/uikit/lists/scroll_rect.h"
#include "game/entry/race_prizes.h"

namespace torvex::game {

class RewardItem;

// One prize of one race.
class RaceEventPrizeElement : public Component {
    REGISTERED(RaceEventPrizeElement)
public:
    // The cash range chooses the size of the heap in the picture.
    void Refresh(const RaceEventPrizeData& race, ShowBonusOption option, bool hideReward,
                 std::pair<int32_t, int32_t> cashRange);

private:
    Ref<Node> m_background, m_selectedBackground, m_claimedPanelRoot;
    Ref<RewardItem> m_rewardItem;
};

class RaceEventPrizesScrollRect : public VantorScrollRect {
    REGISTERED(RaceEventPrizesScrollRect)
public:
    void Init(RacePrizeList prizes);
    const RacePrizeList& Prizes() const { return m_raceEventPrizes; }

protected:
    void OnItemInstantiated(const Ref<VantorScrollerItem>& item) override;

private:
    float m_prizeSnapPadding = -0.4f;  // entries
    RacePrizeList m_raceEventPrizes;
};

class RaceEventPrizesScrollItem : public VantorScrollerItem {
    REGISTERED(RaceEventPrizesScrollItem)
public:
    void Init(const Ref<RaceEventPrizesScrollRect>& list) { m_list = list; }

protected:
    void OnIndexChanged(int index) override;

private:
    Ref<Label> m_raceTitleLabel, m_raceNumberLabel;
    Ref<RaceEventPrizeElement> m_raceEventPrizeElement;
    Ref<RaceEventPrizesScrollRect> m_list;
};

// As many as it has slots for, the best first: a tier, a car, gold, cash.
class RaceEventPrizesElement : public Component {
    REGISTERED(RaceEventPrizesElement)
public:
    struct Prize {
        REGISTERED_VALUE(Prize)
        Ref<Node> m_root;
        Ref<Label> m_label;
        Ref<Image> m_labelIcon, m_thumbnail;
    };

    void Refresh(const Shared<RaceEventData>& race);  // empty for none

private:
    std::vector<Prize> m_prizes;
};

}  // namespace torvex::game

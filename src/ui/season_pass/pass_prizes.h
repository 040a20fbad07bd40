// The season's prizes that wait to be claimed, as a row of cards, and what was received of them.
#pragma once

#include "engine/uikit/lists/scroll_rect.h"
#include "ui/season_pass/pass_elements.h"

namespace torvex::game {

class PassPrizes {
public:
    // The popup of what is to be claimed next. False when nothing waits, or something else is open.
    static bool OpenNextPopup();
    static std::vector<PassPrize> CardsOf(const std::vector<int32_t>& prizeIndexes);

    // ---- for a popup that claims: what it received shows once it has closed
    void Receive(const Value& payload);  // of ClaimPrizesReceived
    void Show();

private:
    std::function<void()> m_show;
};

// Cards in a row.
class PassPrizeScrollRect : public VantorScrollRect {
    REGISTERED(PassPrizeScrollRect)
public:
    void Init(std::vector<PassPrize> prizes);
    const std::vector<PassPrize>& Prizes() const { return m_prizes; }

private:
    std::vector<PassPrize> m_prizes;
};

class PassPrizeScrollItem : public VantorScrollerItem {
    REGISTERED(PassPrizeScrollItem)
protected:
    void OnIndexChanged(int index) override;

private:
    Ref<TorvexPassRewardElement> m_rewardElement;
};

}  // namespace torvex::game

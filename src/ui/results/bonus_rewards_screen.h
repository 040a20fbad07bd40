// A backdrop for the prizes of a race. It reveals them, then goes on as the results would have.
#pragma once

#include "game/popups/rewards_popup_data.h"
#include "ui/results/result_screen_base.h"

namespace torvex::game {

struct BonusRewardsScreenData : Record {
    REGISTERED(BonusRewardsScreenData)
public:
    Shared<RewardsPopupData> m_prizes;
    Shared<RaceEventPayload> m_nextRaceEventPayload;  // none to leave
};

class BonusRewardsScreen : public ResultScreenBase {
    REGISTERED(BonusRewardsScreen)
public:
    using Data = BonusRewardsScreenData;

    void RefreshContent(const Value& payload) override;
    void OnHasTransitionedIn() override;

protected:
    void OnRaceRefused() override { Quit(); }  // there is nothing else to press here

private:
    void GoOn();

    Shared<Data> m_data;
};

}  // namespace torvex::game

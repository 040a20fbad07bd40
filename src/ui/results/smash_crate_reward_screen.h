// The crates that a smash race has won are opened here. Then it leads back to where the race was chosen.
#pragma once

#include "game/data/wire/forward.h"
#include "ui/results/result_screen_base.h"

namespace torvex::game {

class RewardsPanel;

struct SmashCrateRewardScreenData : Record {
    REGISTERED(SmashCrateRewardScreenData)
public:
    std::vector<Guid> m_lootCrateIds;  // the last and best one is shown; all prizes come out of it
    List<Shared<RewardItemData>> m_rewards;
    Shared<Refunds> m_refunds;  // may be none
};

class SmashCrateRewardScreen : public ResultScreenBase {
    REGISTERED(SmashCrateRewardScreen)
public:
    using Data = SmashCrateRewardScreenData;

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;

private:
    void ShowRefundsOrQuit();
    void Leave();

    Ref<RewardsPanel> m_rewardsPanel;
    Ref<Image> m_crateImage, m_openCrateImage;
    Shared<Data> m_data;
};

}  // namespace torvex::game

// What follows every race: place and time at once, the reward as soon as the backend has answered.
#pragma once

#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/widgets/vantor_text.h"
#include "game/data/wire/prizes.h"
#include "ui/results/results_position.h"

namespace torvex::game {

class FrameColour;

// What one skill brought.
class RaceResultsPointsElement : public Component {
    REGISTERED(RaceResultsPointsElement)
public:
    void RefreshData(const std::string& category, const std::string& performance, int total);

private:
    Ref<Label> m_pointsCategory, m_pointsPerformance, m_pointsTotal;
};

class ResultScreen : public VantorScreenBase {
    REGISTERED(ResultScreen)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;

    void ToNextStep();  // pressed

private:
    void SetPositions();
    void SetTorvexPoints();
    void OnOpponentFinishedRace();
    void OnReceivedRewardsBreakdown(const Value& payload);
    void SetRewards(const Shared<RaceEventRewardBreakdown>& breakdown);

    Ref<Label> m_objectiveStatus, m_objectiveName, m_position, m_time;
    Ref<RaceResultsPositionElement> m_firstPosition, m_secondPosition;  // the player, and whom he had to beat
    Ref<FrameColour> m_frameColour;
    Colour m_raceResultsWinColor = Colour::kWhite, m_raceResultsLoseColor = Colour::kWhite;
    Ref<Node> m_waiting;  // shown until the answer is there

    std::vector<Ref<RaceResultsPointsElement>> m_torvexPointsElementArray;
    Ref<Label> m_totalPoints;
    Ref<Node> m_rewards;  // takes a tile for each kind of reward
};

}  // namespace torvex::game

// What follows every race: place and time at once, the rewards as soon as the backend's response is there, and then
// the way into the next race or out to the hub.
#pragma once

#include "game/popups/rewards_popup_data.h"
#include "ui/race/pvg_retry_buttons.h"
#include "ui/results/result_rows.h"
#include "ui/results/result_screen_base.h"
#include "ui/results/results_position.h"

namespace torvex {
class SpinnerElement;
}

namespace torvex::game {

class ClubIconElement;
class Amount;
class FrameColour;
class InternetElement;
class NumberTicker;
class RaceEventNameElement;
class RewardItem;

class ResultScreen : public ResultScreenBase {
    REGISTERED(ResultScreen)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;

    // ---- presses
    void ToNextStep();
    void SkipAnim();  // all numbers stand at once
    void OnRaceAgain();

private:
    void SetRaceInfo();
    void SetPositions();
    void SetTorvexPoints();
    void SetSmashResults();
    void OnOpponentFinishedRace();
    void ShowWaiting(bool isWaiting);  // for the backend's response
    Routine StopWaiting();
    void LeaveTimeForShots();  // of the player at the finish, then of a boss
    float SecondsUntilInSight() const;

    // ---- the backend's response (result_rewards.cpp)
    void OnReceivedRewardsBreakdown(const Value& payload);
    void SetRewards(const Shared<RaceEventRewardBreakdown>& breakdown);
    void RecordProgress() const;
    void OnReceivedRacePrizes(const Value& payload);
    static void OnReceivedLevelUpPrizes(const Value& payload);
    void OpenBonusRewards(const Shared<RaceEventPayload>& nextRace);

    // ---- once more (result_race_again.cpp)
    Routine SetupRaceAgain();
    void ShowRematchButtons();  // after a loss to a ghost
    void ShowRaceAgainButton(const Shared<RaceEventPayload>& finished);
    bool IsRaceAgainOffered(const RaceEventPayload& race) const;
    void SetupNextRacePanel(const Shared<RaceEventPayload>& race);
    void RetryRace();
    void OnRaceStarted(const Value& payload);

    Ref<Label> m_objectiveStatus, m_objectiveName, m_position, m_time;
    Ref<Image> m_raceTierImage;
    Ref<Label> m_raceTypeLabel;
    Ref<RaceEventNameElement> m_raceNameElement;
    Ref<RaceResultsPositionElement> m_firstPosition,
        m_secondPosition;  // the player, and who had to be beaten
    Ref<FrameColour> m_frameColour;
    Colour m_raceResultsWinColor = Colour::kWhite, m_raceResultsLoseColor = Colour::kWhite;
    Ref<Node> m_waiting;  // until the response is there
    Ref<SpinnerElement> m_spinnerElement;
    Ref<InternetElement> m_internetElement;
    Ref<RaceResultsSmash> m_smashResults;
    Ref<Node> m_smashIcon;  // in place of the position
    std::vector<Ref<RaceResultsPointsElement>> m_torvexPointsElementArray;
    Ref<NumberTicker> m_totalPoints;
    Ref<Node> m_skills;       // the cards of all skills
    Ref<Amount> m_skillCash;  // what they add to the prize
    std::vector<Ref<RewardItem>> m_raceRewardRowArray;
    Ref<Node> m_noSeasonActiveCard;  // in place of club points, between two seasons
    Ref<ClubIconElement> m_clubBadge;
    Ref<RaceResultsLevelBar> m_levelBar;
    Ref<Node> m_continueButton;
    Ref<Node> m_raceAgainButtons;  // in its place: one to race, and a small one to leave
    Ref<Label> m_raceAgainButtonLabel, m_raceAgainButtonFuelCostLabel, m_raceAgainButtonTicketCostLabel,
        m_ladderProgressLabel;
    Ref<Node> m_raceAgainButtonFuelCost, m_raceAgainButtonTicketCost;  // hidden when it costs none
    Ref<PvGRetryButtons> m_pvgRetryButtons;
    Ref<Node> m_nextRacePanel;
    Ref<Image> m_difficultyImage;
    Ref<RaceEventNameElement> m_nextRaceNameElement;

    bool m_raceWon = false;
    double m_inSightTime = 0;   // real time at which the page comes in, and the numbers begin to count
    double m_reportedTime = 0;  // game time by which the result has been sent; leaving sooner would lose it
    int32_t m_bonusClubPoints = 0;     // of the breakdown, which the event pays as a prize
    Shared<RewardsPopupData> m_bonus;  // none when the race paid nothing beyond its rows
    std::vector<Guid> m_bonusLootCrateIds;
};

}  // namespace torvex::game

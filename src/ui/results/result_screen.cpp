#include "ui/results/result_screen.h"

#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/navigation.h"
#include "game/cars/car_controller.h"
#include "game/race/race_controller.h"
#include "ui/kit/elements.h"
#include "ui/kit/frame.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/race/hud.h"

namespace torvex::game {

DESCRIBE(RaceResultsPointsElement, Component) {
    FIELDS(m_pointsCategory, m_pointsPerformance, m_pointsTotal);
}
DESCRIBE(ResultScreen, VantorScreenBase) {
    FIELDS(m_objectiveStatus, m_objectiveName, m_firstPosition, m_secondPosition, m_position, m_time,
           m_frameColour, m_raceResultsWinColor, m_raceResultsLoseColor, m_waiting,
           m_torvexPointsElementArray, m_totalPoints, m_rewards);
    OPERATIONS(ToNextStep);
}

void ResultScreen::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    SubscribeTo(GameEventCode::RaceEnd_ReceivedRewardsBreakdown, &ResultScreen::OnReceivedRewardsBreakdown);
    SubscribeTo(GameEventCode::Opponent_FinishedRace, [this] { OnOpponentFinishedRace(); });
}

void ResultScreen::OnHasTransitionedIn() {
    VantorScreenBase::OnHasTransitionedIn();
    if (RaceController::Exists()) RaceController::Get()->OnTorvexPointsResults();
}

void ResultScreen::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    SetRewards(nullptr);
    SetActive(m_waiting, true);
    const Ref<RaceController> race = RaceController::Get();
    if (!race) return;

    SetText(m_objectiveStatus, Localise(race->RaceWon ? LocalisationKeys::RACERESULTS_OBJECTIVESTATUS_COMPLETE
                                                      : LocalisationKeys::RACERESULTS_OBJECTIVESTATUS_FAIL));
    SetText(m_position, std::to_string(race->RacePlayerFinishPosition));
    std::string time;
    SetText(m_time, HUD::BuildDurationString(time, Duration::FromSeconds(race->RaceDuration)));
    if (m_frameColour)
        m_frameColour->SetColour(race->RaceWon ? m_raceResultsWinColor : m_raceResultsLoseColor);
    SetPositions();
    SetTorvexPoints();
}

namespace {

// Whom the player had to beat, or how far he came.
std::string DescribeGoal(const RaceController& race, const std::string& rival) {
    using Type = RaceEventWinConditionType;
    const Shared<RaceEventWinCondition> goal = race.RaceWinCondition();
    switch (goal ? goal->Type : Type::Position) {
        case Type::Position:
            return rival.empty() ? "" : LocaliseFormat(LocalisationKeys::RACE_OBJECTIVE_BEAT, rival);
        case Type::DriftingDistance:
            return LocaliseFormat(LocalisationKeys::RACERESULTS_OBJECTIVE_DRIFTING,
                                  Format("{0:N0}", race.DriftingDistance));
        case Type::DraftingDistance:
            return LocaliseFormat(LocalisationKeys::RACERESULTS_OBJECTIVE_DRAFTING,
                                  Format("{0:N0}", race.DraftingDistance));
        case Type::AirTime:
            return LocaliseFormat(LocalisationKeys::RACERESULTS_OBJECTIVE_AIRTIME,
                                  Format("{0:F1}", race.AirTime));
        case Type::SmashPoints: return Localise(LocalisationKeys::RACERESULTS_OBJECTIVE_SMASH_POINTS);
    }
    return "";
}

}  // namespace

// The better one stands above.
void ResultScreen::SetPositions() {
    const RaceController& race = *RaceController::Get();
    const int player = race.RacePlayerFinishPosition, rival = race.RaceRivalFinishPosition;
    const bool hasRival = race.RivalAICar && rival != -1, isAhead = !hasRival || player < rival;
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    const std::string name = payload ? payload->GetOpponentName() : HUD::GetOpponentName(race.RaceEvent);
    SetText(m_objectiveName, DescribeGoal(race, hasRival ? name : ""));
    const Ref<RaceResultsPositionElement>&mine = isAhead ? m_firstPosition : m_secondPosition,
          &other = isAhead ? m_secondPosition : m_firstPosition;
    SetActive(other, hasRival);
    if (!mine || !race.PlayerCar) return;
    mine->RefreshPlayerData(race.PlayerCar->CarData, player, race.RaceDuration);
    if (!other || !hasRival) return;
    const auto* record = race.GetCarFinishingRecord(race.RivalAICar);
    const bool hasTime = record && record->Time > 0;
    other->RefreshOpponentData(race.RivalAICar->CarData, rival, name,
                               hasTime ? std::optional(record->Time) : std::nullopt);
    if (hasTime) mine->RefreshPlayerDeltaTime(race.RaceDuration, record->Time);
}

// Against one other there is nobody to overtake or to follow.
void ResultScreen::SetTorvexPoints() {
    struct Skill {
        LocalisationKeys title;
        std::string performance;
        int points;
    };
    const RaceController& race = *RaceController::Get();
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    const bool isDuel = payload && RaceEventTypeExtensions::IsSingleOpponentRace(payload->RaceEventType());
    std::vector<Skill> skills;
    if (!isDuel)
        skills.push_back({LocalisationKeys::RACERESULTS_RACEPOINTS_OVERTAKES,
                          Format("x{0}", race.OvertakesTracked), race.OvertakingPoints});
    skills.push_back({LocalisationKeys::RACERESULTS_RACEPOINTS_DRIFTING,
                      Format("{0:N0}m", race.DriftingDistance), race.DriftingPoints});
    if (!isDuel)
        skills.push_back({LocalisationKeys::RACERESULTS_RACEPOINTS_DRAFTING,
                          Format("{0:N0}m", race.DraftingDistance), race.DraftingPoints});
    skills.push_back({LocalisationKeys::RACERESULTS_RACEPOINTS_AIRTIME, Format("{0:F}s", race.AirTime),
                      race.AirTimePoints});

    FillRows(m_torvexPointsElementArray, skills, [](RaceResultsPointsElement& row, const Skill& skill) {
        row.RefreshData(Localise(skill.title), skill.performance, skill.points);
    });
    SetText(m_totalPoints, FormatAmount(std::max(race.TotalTorvexPoints, 0)));
}

void RaceResultsPointsElement::RefreshData(const std::string& category, const std::string& performance,
                                           int total) {
    SetText(m_pointsCategory, category);
    SetText(m_pointsPerformance, performance);
    SetText(m_pointsTotal, FormatAmount(total));
}

// He was still on the road when the results came up.
void ResultScreen::OnOpponentFinishedRace() {
    const Ref<RaceController>& race = RaceController::Get();
    if (!race || !race->RivalAICar || race->RaceRivalFinishPosition <= race->RacePlayerFinishPosition) return;
    const auto* record = race->GetCarFinishingRecord(race->RivalAICar);
    if (!record || !m_firstPosition || !m_secondPosition) return;
    m_firstPosition->RefreshPlayerDeltaTime(race->RaceDuration, record->Time);
    m_secondPosition->ReceiveDelayedOpponentFinishingRecord(record->Time);
}

void ResultScreen::OnReceivedRewardsBreakdown(const Value& payload) {
    SetRewards(payload.If<Shared<RaceEventRewardBreakdown>>().value_or(nullptr));
    SetActive(m_waiting, false);
    if (RaceController::Exists()) RaceController::Get()->OnRewardsResults();
}

void ResultScreen::SetRewards(const Shared<RaceEventRewardBreakdown>& breakdown) {
    struct Reward {
        Currency::Type currency;  // none for experience
        int amount;
    };
    std::vector<Reward> rewards;
    if (breakdown)
        rewards = {{Currency::Type::Cash, breakdown->cash + breakdown->cashForPoints},
                   {Currency::Type::Gold, breakdown->gold},
                   {Currency::Type::None, breakdown->xp + breakdown->xpForPoints}};
    std::erase_if(rewards, [](const Reward& reward) { return reward.amount == 0; });

    FillRows<RewardTile>(m_rewards, "RewardTile", rewards, [](RewardTile& tile, const Reward& reward) {
        if (reward.currency == Currency::Type::None) return tile.ShowExperience(reward.amount);
        tile.Show(reward.currency, reward.amount);
    });
}

void ResultScreen::ToNextStep() {
    if (const Ref<RaceController> race = RaceController::Get()) race->PerformRaceExitSceneChange();
}

namespace {

void WinSampleRace() {
    RaceController& race = *RaceController::Get();
    race.RaceWon = true;
    race.RacePlayerFinishPosition = 1;
    race.RaceRivalFinishPosition = 2;
    race.RaceDuration = 161.906f;
    race.OvertakesTracked = 7;
    race.OvertakingPoints = 700;
    race.DriftingDistance = 412;
    race.DriftingPoints = 1'240;
    race.TotalTorvexPoints = race.OvertakingPoints + race.DriftingPoints;
    Navigation::GoToScreen(ScreenNames::ResultScreen);
}

void PaySampleRewards() {
    const auto paid = Make<RaceEventRewardBreakdown>();
    paid->cash = 18'500;
    paid->gold = 5;
    paid->xp = 240;
    EventRouter::Route(GameEventCode::RaceEnd_ReceivedRewardsBreakdown, paid);
}

const ScreenSample kResultSample({.name = ScreenNames::ResultScreen,
                                  .stage = ScreenSample::Stage::Race,
                                  .open = WinSampleRace,
                                  .then = PaySampleRewards});

}  // namespace

}  // namespace torvex::game

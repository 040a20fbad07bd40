/*
 * Presents a finished race in two steps. RefreshContent writes the outcome, place and time from
 * the race controller at once, with the reward rows hidden and the waiting mark on. The rewards
 * event then brings the amounts and takes the mark off. SetRewards serves both steps, with null
 * standing for no rewards yet, and ToNextStep leaves the way out of the race to the controller.
 */
#include "ui/race/result_screen.h"

#include "engine/uikit/localisation/texts.h"
#include "game/race/race_controller.h"
#include "ui/race/hud.h"
#include "ui/widgets.h"

namespace torvex::game {

DESCRIBE(RaceResultsRewardRow, Component) { FIELDS(m_rewardIcon, m_background, m_rewardValue); }
DESCRIBE(ResultScreen, VantorScreenBase) {
    FIELDS(m_objectiveStatus, m_position, m_time, m_raceResultsPanelImages, m_raceResultsWinColor,
           m_raceResultsLoseColor, m_waiting, m_raceRewardRowArray);
    OPERATIONS(ToNextStep);
}

void ResultScreen::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    SubscribeTo(GameEventCode::RaceEnd_ReceivedRewardsBreakdown, &ResultScreen::OnReceivedRewardsBreakdown);
}

void ResultScreen::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    // Done before the check for a race, so that a screen used again doesn't keep the amounts of
    // the last result even when there is no controller.
    SetRewards(nullptr);
    SetActive(m_waiting, true);
    const Ref<RaceController> race = RaceController::Get();
    if (!race) return;

    SetText(m_objectiveStatus, Localise(race->RaceWon ? LocalisationKeys::RACERESULTS_OBJECTIVESTATUS_COMPLETE
                                                      : LocalisationKeys::RACERESULTS_OBJECTIVESTATUS_FAIL));
    SetText(m_position, std::to_string(race->RacePlayerFinishPosition));
    std::string time;
    SetText(m_time, HUD::BuildDurationString(time, Duration::FromSeconds(race->RaceDuration)));
    for (const Ref<Graphic>& panel : m_raceResultsPanelImages)
        if (panel) panel->SetTint(race->RaceWon ? m_raceResultsWinColor : m_raceResultsLoseColor);
}

void ResultScreen::OnReceivedRewardsBreakdown(const Value& payload) {
    // A payload of another type counts as null: the waiting ends all the same, with no rows shown.
    SetRewards(payload.If<Shared<RaceEventRewardBreakdown>>().value_or(nullptr));
    SetActive(m_waiting, false);
}

void ResultScreen::SetRewards(const Shared<RaceEventRewardBreakdown>& breakdown) {
    struct Reward {
        const char *picture, *background;
        int amount;
    };
    std::vector<Reward> rewards;
    if (breakdown)
        rewards = {{"cash_4", "reward_background_cash", breakdown->cash + breakdown->cashForPoints},
                   {"gold_4", "reward_background_gold", breakdown->gold},
                   {"reward_xp", "reward_background_tier_d", breakdown->xp + breakdown->xpForPoints}};
    // Empty amounts go before the rows are filled, so the others move up. With cash 300, gold 0
    // and XP 50 the first two rows show cash and XP, and a third is hidden. Rewards beyond the
    // number of rows are not shown.
    std::erase_if(rewards, [](const Reward& reward) { return reward.amount == 0; });

    for (size_t i = 0; i < m_raceRewardRowArray.size(); ++i) {
        const Ref<RaceResultsRewardRow>& row = m_raceRewardRowArray[i];
        SetActive(row, i < rewards.size());
        if (row && i < rewards.size())
            row->Refresh(rewards[i].picture, rewards[i].background, rewards[i].amount);
    }
}

void RaceResultsRewardRow::Refresh(const std::string& picture, const std::string& background, int amount) {
    if (m_rewardIcon) m_rewardIcon->SetSprite(picture);
    if (m_background) m_background->SetSprite(background);
    SetText(m_rewardValue, Format("{0:#,##0}", amount));
}

void ResultScreen::ToNextStep() {
    if (const Ref<RaceController> race = RaceController::Get()) race->PerformRaceExitSceneChange();
}

}  // namespace torvex::game

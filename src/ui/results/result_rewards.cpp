// What the results do with the backend's response. It comes as three events, the breakdown first.
#include "game/base/game.h"
#include "game/base/level_up_rewards.h"
#include "game/clubs/club_manager.h"
#include "game/clubs/club_season.h"
#include "game/data/wire/prizes.h"
#include "game/entry/race_facts.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/end_race_content.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/race/race_controller.h"
#include "ui/clubs/badge.h"
#include "ui/kit/elements.h"
#include "ui/kit/widgets.h"
#include "ui/results/bonus_rewards_screen.h"
#include "ui/results/result_screen.h"
#include "ui/results/smash_crate_reward_screen.h"
#include "ui/rewards/reward_item.h"

namespace torvex::game {
namespace {

// The reward of the live race that has just ended, as the event names it.
Shared<RaceEventReward> EventRewardOf(const RaceEventPayload& race) {
    const Shared<EventBase> event = LiveRaceOf(race).event;
    // By now the milestone manager has moved on, so it is asked for the previous reward.
    if (const auto milestones = event.As<MilestoneEvent>())
        return Game::MilestoneEventManager()->GetPreviousRaceEventReward(milestones);
    const auto ladder = event.As<LadderEvent>();
    const auto climber = Game::PVELadderManager()->PlayerDataForEvent(ladder);
    if (!ladder || !climber) return nullptr;
    const auto rewards = Game::PVELadderManager()->RaceEventRewardsForLadderEvent(ladder);
    // This must run while the climber still stands on the rung just raced. A negative rung becomes
    // a huge number in the cast and fails the check below, which gives no reward.
    const auto rung = static_cast<size_t>(climber->rung);
    return rung < rewards.size() ? rewards[rung] : nullptr;
}

// Counts only after a win, and only if the first additional reward is club points; later entries
// in the array are not looked at.
int32_t GetBonusClubPoints() {
    const Shared<RaceEventPayload>& race = RaceController::RaceEventPayload();
    const bool isWon = RaceController::Exists() && RaceController::Get()->RaceWon;
    const Shared<RaceEventReward> reward = race && isWon ? EventRewardOf(*race) : nullptr;
    if (!reward || reward->m_additionalRewardArray.empty()) return 0;
    const auto& bonus = reward->m_additionalRewardArray.front();
    return bonus.m_additionalRewardType == RewardType::ClubPoints ? bonus.m_additionalRewardAmount : 0;
}

}  // namespace

void ResultScreen::OnReceivedRewardsBreakdown(const Value& payload) {
    const auto breakdown = payload.If<Shared<RaceEventRewardBreakdown>>().value_or(nullptr);
    m_reportedTime = 0;
    // Has to come before SetRewards, which subtracts these points, and before SetupRaceAgain,
    // which lets a frame pass in which a ladder moves on to its next rung.
    m_bonusClubPoints = GetBonusClubPoints();
    ShowWaiting(false);
    SetRewards(breakdown);
    PlaySound(SoundClipNames::RaceResultsPanelSwoosh);
    RecordProgress();
    Start(SetupRaceAgain());
    if (const Ref<RaceController> race = RaceController::Get()) {
        race->BroadcastRaceEndAnalytics(breakdown);
        race->OnRewardsResults();
    }
}

// Without a breakdown the rows are filled from an empty list, and the level bar and the card about
// the season are hidden.
void ResultScreen::SetRewards(const Shared<RaceEventRewardBreakdown>& breakdown) {
    std::vector<Shared<RewardItemData>> rewards;
    // An amount of 0 gets no row unless it is always shown. That is so for XP, and for club points
    // while the player is in a club and a season is on.
    const auto add = [&](RewardType type, int32_t amount, bool isAlwaysShown = false) {
        if (amount != 0 || isAlwaysShown) rewards.push_back(Make<RewardItemData>(type, amount));
    };
    const auto& clubs = *Game::ClubManager();
    const bool isSeasonOn = clubs.SeasonLeaderboard()->SeasonInProgress();
    // The bonus points are left for the prizes, so they don't appear twice: 120 with a bonus of 50
    // shows 70 here. The result is held at 0 if the bonus is the larger.
    const int32_t clubPoints = breakdown ? std::max(breakdown->clubPoints - m_bonusClubPoints, 0) : 0;
    if (breakdown) {
        add(RewardType::Cash, breakdown->AllCash());
        SetActive(m_skillCash, breakdown->cashForPoints > 0);
        if (m_skillCash) m_skillCash->Show(Currency::Type::Cash, breakdown->cashForPoints);
        add(RewardType::Gold, breakdown->gold);
        add(RewardType::XP, breakdown->AllXp(), true);
        add(RewardType::ClubPoints, clubPoints, clubs.IsUserInClub() && isSeasonOn);
    }
    FillRows(m_raceRewardRowArray, rewards, [this](RewardItem& card, const auto& reward) {
        card.RefreshData(reward);
        // The count waits until the rows can be seen, as the level bar does below.
        card.CountUp(SecondsUntilInSight());
    });
    // Tells a club member why there is no row for club points. If there are points even without a
    // season, the row is there and the card stays away.
    SetActive(m_noSeasonActiveCard, breakdown && clubs.IsUserInClub() && !isSeasonOn && clubPoints == 0);
    if (m_clubBadge && clubs.UserClub()) m_clubBadge->RefreshData(clubs.UserClub()->Club);
    SetActive(m_levelBar, breakdown != nullptr);
    if (m_levelBar && breakdown)
        m_levelBar->Refresh(breakdown->AllXp(), breakdown->levels, SecondsUntilInSight());
}

// For the hub and the tutorial, which speak of it later.
void ResultScreen::RecordProgress() const {
    const Shared<RaceEventPayload>& race = RaceController::RaceEventPayload();
    // None also stands for a missing race or event, so the boss branch below can read both without
    // a check.
    const RaceEventType kind = race && race->RaceEvent() ? race->RaceEventType() : RaceEventType::None;
    if (kind == RaceEventType::Boss || kind == RaceEventType::BossLadder)
        Game::Get()->SetPendingBossRaceResult(
            race->CarClass(), kind == RaceEventType::Boss ? race->Tier() : 0, race->RaceEvent()->BossIndex,
            m_raceWon, race->IsAttemptingSuperBoostBossRace(), kind);

    // Counted only while Road tier 2 is locked, and only if the selected car can be upgraded.
    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    if (car && !Game::UserTierManager()->IsUserTierUnlocked(CarClass::Road, 2) &&
        UserCarManager::CanUpgradeUserCar(car))
        Game::Get()->IncrementPendingUpgradeCounter();
}

void ResultScreen::OnReceivedRacePrizes(const Value& payload) {
    const auto won = FromPayload<RacePrizes>(payload, "ResultScreen");
    // A list that is missing ends it here, but an empty one goes on, since bonus club points,
    // refunds or crates may still be there.
    if (!won || !won->prizes.Exists()) return;

    // Brings back the points that SetRewards held back, now as part of the first prize: 10 there
    // and a bonus of 50 make 60. It has to happen before the prizes are turned into items below.
    // When cash was paid for club points, they are not added.
    if (m_bonusClubPoints > 0 && won->cashForClubPoints == 0) {
        // An empty list gets one prize, so that there is a first one to add to.
        if (won->prizes.IsEmpty()) won->prizes.Add(Make<Prizes>());
        won->prizes[0]->clubPoints += m_bonusClubPoints;
    }
    const auto bonus = Make<RewardsPopupData>();
    bonus->m_refunds = won->refunds;
    bonus->CashForClubPoints = won->cashForClubPoints;
    bonus->m_rewards = RewardItemData::GetRewardsDataList(won->prizes, bonus->m_refunds);
    const bool isSmash = RaceController::Exists() && RaceController::Get()->IsSmashRace();
    bonus->m_rewardsTitleKey =
        isSmash ? LocalisationKeys::SMASH_RACERESULTS_REWARDS : LocalisationKeys::RACERESULTS_BONUS_REWARDS;
    Game::Get()->AddPendingCarsFromRewards(PendingCarsToReveal::PrizeCars, bonus->m_rewards);
    // m_bonus stays unset when there is nothing to show, and OnRaceStarted takes that as the sign
    // to go straight to the next race.
    if (!bonus->m_rewards.IsEmpty() || HasRefunds(bonus->m_refunds) || bonus->CashForClubPoints != 0)
        m_bonus = bonus;
    m_bonusLootCrateIds.assign(won->lootCrateIds.begin(), won->lootCrateIds.end());
}

void ResultScreen::OnReceivedLevelUpPrizes(const Value& payload) {
    // These go into a queue of their own and not into m_bonus.
    if (const auto won = FromPayload<RaceLevelUpPrizes>(payload, "ResultScreen"))
        QueueLevelUpRewards(won->prizes, won->refunds);
}

// m_bonus must be set by then, because the branch for crates reads it without a check.
void ResultScreen::OpenBonusRewards(const Shared<RaceEventPayload>& nextRace) {
    m_keepPlayingWinLossStingOnClose = true;
    // Crates count only while the controller still exists and the race was a smash race. Otherwise
    // the prizes go to the usual bonus screen, the one of the two that is given nextRace.
    if (!m_bonusLootCrateIds.empty() && RaceController::Exists() && RaceController::Get()->IsSmashRace()) {
        const auto crates = Make<SmashCrateRewardScreenData>();
        crates->m_lootCrateIds = m_bonusLootCrateIds;
        crates->m_rewards = m_bonus->m_rewards;
        crates->m_refunds = m_bonus->m_refunds;
        return Navigation::GoToScreen(ScreenNames::SmashCrateRewardScreen, crates);
    }
    const auto data = Make<BonusRewardsScreenData>();
    data->m_prizes = m_bonus;
    data->m_nextRaceEventPayload = nextRace;
    Navigation::GoToScreen(ScreenNames::BonusRewardsScreen, data);
}

}  // namespace torvex::game

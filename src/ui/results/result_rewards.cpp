// What the results do with the backend's response. It comes as three events, the breakdown first.
#include "game/clubs/club_manager.h"
#include "game/main/ftue_manager.h"
#include "game/main/game.h"
#include "game/player/user_car_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/race/race_controller.h"
#include "ui/kit/widgets.h"
#include "ui/results/bonus_rewards_screen.h"
#include "ui/results/result_screen.h"
#include "ui/results/smash_crate_reward_screen.h"
#include "ui/rewards/reward_item.h"

namespace torvex::game {
namespace {

// An item of another kind counts as absent.
template <class T>
T ItemOf(const Value& payload, int index) {
    const auto items = payload.If<List<Value>>();
    return items && index < items->Count() ? (*items)[index].If<T>().value_or(T()) : T();
}

}  // namespace

void ResultScreen::OnReceivedRewardsBreakdown(const Value& payload) {
    const auto breakdown = payload.If<Shared<RaceEventRewardBreakdown>>().value_or(nullptr);
    m_reportedTime = 0;
    ShowWaiting(false);
    SetRewards(breakdown);
    RecordProgress();
    Start(SetupRaceAgain());
    if (const Ref<RaceController> race = RaceController::Get()) {
        race->BroadcastRaceEndAnalytics(breakdown);
        race->OnRewardsResults();
    }
}

void ResultScreen::SetRewards(const Shared<RaceEventRewardBreakdown>& breakdown) {
    std::vector<Shared<RewardItemData>> rewards;
    const auto add = [&](RewardType type, int32_t amount) {
        const bool isAlwaysShown =
            type == RewardType::XP || (type == RewardType::ClubPoints && Game::ClubManager()->IsUserInClub());
        if (amount != 0 || isAlwaysShown) rewards.push_back(Make<RewardItemData>(type, amount));
    };
    if (breakdown) {
        add(RewardType::Cash, breakdown->cash + breakdown->cashForPoints);
        add(RewardType::Gold, breakdown->gold);
        add(RewardType::XP, breakdown->xp + breakdown->xpForPoints);
        add(RewardType::ClubPoints, breakdown->clubPoints);
    }
    FillRows(m_raceRewardRowArray, rewards,
             [](RewardItem& card, const auto& reward) { card.RefreshData(reward); });
    SetActive(m_levelBar, breakdown != nullptr);
    if (m_levelBar && breakdown)
        m_levelBar->Refresh(breakdown->xp + breakdown->xpForPoints, breakdown->levels);
}

// For the hub and the tutorial, which speak of it later.
void ResultScreen::RecordProgress() const {
    const Shared<RaceEventPayload>& race = RaceController::RaceEventPayload();
    const RaceEventType kind = race && race->RaceEvent() ? race->RaceEventType() : RaceEventType::None;
    if (kind == RaceEventType::Boss || kind == RaceEventType::BossLadder)
        Game::Get()->SetPendingBossRaceResult(
            race->CarClass(), kind == RaceEventType::Boss ? race->Tier() : 0, race->RaceEvent()->BossIndex,
            m_raceWon, race->IsAttemptingSuperBoostBossRace(), kind);

    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    if (car && !Game::UserTierManager()->IsUserTierUnlocked(CarClass::Road, 2) &&
        UserCarManager::CanUpgradeUserCar(car))
        Game::Get()->IncrementPendingUpgradeCounter();

    FTUEManager& tutorial = *Game::FTUEManager();
    if (m_raceWon &&
        tutorial.IsCurrentlyInFTUEStep(FTUEStory::TracksAndLaps, FTUEStep::TracksAndLapsIntroduction))
        tutorial.CompleteFTUEStep(FTUEStory::TracksAndLaps, FTUEStep::TracksAndLapsIntroduction, nullptr,
                                  true);
}

void ResultScreen::OnReceivedRacePrizes(const Value& payload) {
    const auto prizes = ItemOf<List<Shared<Prizes>>>(payload, 0);
    if (!prizes.Exists()) return;

    const auto bonus = Make<RewardsPopupData>();
    bonus->m_refunds = ItemOf<Shared<Refunds>>(payload, 1);
    bonus->CashForClubPoints = ItemOf<int32_t>(payload, 3);
    bonus->m_rewards = RewardItemData::GetRewardsDataList(prizes, bonus->m_refunds);
    const bool isSmash = RaceController::Exists() && RaceController::Get()->IsSmashRace();
    bonus->m_rewardsTitleKey =
        isSmash ? LocalisationKeys::SMASH_RACERESULTS_REWARDS : LocalisationKeys::RACERESULTS_BONUS_REWARDS;
    Game::Get()->AddPendingCarsFromRewards(PendingCarsToReveal::PrizeCars, bonus->m_rewards);
    if (!bonus->m_rewards.IsEmpty() || HasRefunds(bonus->m_refunds) || bonus->CashForClubPoints != 0)
        m_bonus = bonus;
    const auto crates = ItemOf<List<Guid>>(payload, 2);
    m_bonusLootCrateIds.assign(crates.begin(), crates.end());
}

// The player may race on without passing the hub, so the rewards of earlier levels stay.
void ResultScreen::OnReceivedLevelUpPrizes(const Value& payload) {
    const auto prizes = ItemOf<Shared<Prizes>>(payload, 0);
    if (!prizes) return;
    const auto refunds = ItemOf<Shared<Refunds>>(payload, 1);
    RewardItemData::Items rewards = RewardItemData::GetRewardsDataList(prizes, refunds);
    Game::Get()->AddPendingCarsFromRewards(PendingCarsToReveal::LevelUpCars, rewards);
    for (const auto& earlier : Game::Get()->PendingLevelUpRewards()) rewards.Add(earlier);
    Game::Get()->SetPendingLevelUpRewards(rewards, refunds);
}

void ResultScreen::OpenBonusRewards(const Shared<RaceEventPayload>& nextRace) {
    m_keepPlayingWinLossStingOnClose = true;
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

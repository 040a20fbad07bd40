/*
 * Books a finished race in a fixed order: the result, the plain reward, then prizes and a crate
 * for a win, and levels last. The breakdown in the returned RacePay is corrected on the way, so
 * that it shows what the player really got. Refunds of the plain reward and of level-ups gather in
 * pay.refunds, those of the win's prizes become cash in the breakdown.
 */
#include "backend/race_pay.h"

#include "backend/player_club.h"
#include "backend/rules/races.h"
#include "game/data/wire/prizes.h"

namespace torvex::backend {

using namespace game;

static void StoreResult(Call& call, const RaceResult& result, const FinishedRace& race) {
    call.store.Do(
        "INSERT INTO result (player, kind, race, car, time, seconds, position, won) VALUES (?, ?, ?, ?, ?, "
        "?, ?, ?)",
        call.player.id, static_cast<int>(race.kind), race.id, race.userCarId, call.Now().Ticks(),
        static_cast<double>(result.finishTime), result.position, race.isWon ? 1 : 0);
}

RacePay PayRace(Call& call, const RaceEventReward& reward, const RaceResult& result, const FinishedRace& race,
                Shared<Refunds> refunds) {
    StoreResult(call, result, race);
    RacePay pay;
    pay.refunds = std::move(refunds);
    pay.rewardsBreakdown = RewardOf(reward, result, race.isWon);
    Drawn earned;
    earned.amounts = {{RewardType::Gold, pay.rewardsBreakdown->gold},
                      {RewardType::Cash, pay.rewardsBreakdown->AllCash()},
                      {RewardType::XP, pay.rewardsBreakdown->AllXp()}};
    call.GiveDrawn(earned, CarReceivedSource::EndRace, "race", pay.refunds);

    const auto car = call.Item<UserCar>(race.userCarId);
    // A multiplier below 1 counts as 1, and so does a race without a car of his own. With 10
    // points and a multiplier of 1.25, 12.5 is rounded to 13.
    const float worth = car ? std::max(CarModel(car->carId)->ClubPointsMultiplier, 1.0f) : 1;
    const auto clubPoints = static_cast<float>(pay.rewardsBreakdown->clubPoints) * worth;
    pay.rewardsBreakdown->clubPoints = EarnClubPoints(call, ToInt32(std::round(clubPoints)));

    // A win brings prizes too, and sometimes a crate, which is opened at once.
    Drawn drawn;
    Shared<LootCrateData> crate;
    if (race.isWon) {
        for (const auto& item : reward.m_additionalRewardArray) drawn.Add(item);
        if (const auto& bonus = reward.m_bonusRewards) {
            // Both draws take from one Random in turn, so swapping them would change what he wins.
            Random dice = call.Random("race");
            drawn.Add(DrawResources(*bonus, dice));
            crate = DrawCrate(*bonus, dice);
        }
    }
    Shared<Refunds> withoutRoom;
    pay.prizes = call.GiveDrawn(drawn, CarReceivedSource::EndRace, "race", withoutRoom);
    // Moves the points rather than copying them: 13 from the race and 5 from prizes show as 18,
    // and the prizes then list 0.
    pay.rewardsBreakdown->clubPoints += std::exchange(pay.prizes->clubPoints, 0);
    if (crate) pay.crate = call.OpenCrate(crate->m_ID, withoutRoom);
    // It counts as the race's pay: with full stocks, a message after each race would have to be tapped away.
    if (withoutRoom)
        for (const auto& [resource, cash] : withoutRoom->userResources) pay.rewardsBreakdown->cash += cash;

    // Comes last so that the XP given above counts towards the levels.
    std::tie(pay.levelUpPrizes, pay.rewardsBreakdown->levels) = call.GiveLevels(pay.refunds);
    pay.clubPointsSubbedOut = call.cashForClubPoints;
    return pay;
}

}  // namespace torvex::backend

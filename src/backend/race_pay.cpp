#include "backend/race_pay.h"

#include "backend/player_club.h"
#include "backend/rules/races.h"

namespace torvex::backend {

using namespace game;

RacePay PayRace(Call& call, const RaceEventReward& reward, const RaceResult& result, bool isWon,
                const Guid& userCarId) {
    RacePay pay;
    pay.breakdown = RewardOf(reward, result, isWon);
    Drawn earned;
    earned.amounts = {{RewardType::Gold, pay.breakdown->gold},
                      {RewardType::Cash, pay.breakdown->cash + pay.breakdown->cashForPoints},
                      {RewardType::XP, pay.breakdown->xp + pay.breakdown->xpForPoints}};
    call.GiveDrawn(earned, CarReceivedSource::EndRace, "race", pay.refunds);

    const auto car = call.Item<UserCar>(userCarId);
    const float worth = car ? std::max(CarModel(car->carId)->ClubPointsMultiplier, 1.0f) : 1;
    const auto clubPoints = static_cast<float>(pay.breakdown->clubPoints) * worth;
    pay.breakdown->clubPoints = EarnClubPoints(call, ToInt32(std::round(clubPoints)));

    // A win brings prizes too, and sometimes a crate, which is opened at once.
    Drawn drawn;
    Shared<LootCrateData> crate;
    if (isWon) {
        for (const auto& item : reward.m_additionalRewardArray) drawn.Add(item);
        if (const auto& bonus = reward.m_bonusRewards) {
            Random dice = call.Random("race");
            drawn.Add(DrawResources(*bonus, dice));
            crate = DrawCrate(*bonus, dice);
        }
    }
    pay.prizes = call.GiveDrawn(drawn, CarReceivedSource::EndRace, "race", pay.refunds);
    pay.breakdown->clubPoints += std::exchange(pay.prizes->clubPoints, 0);
    if (crate) pay.crate = call.OpenCrate(crate->m_ID, pay.refunds);

    const int64_t levelBefore = call.player.level;
    pay.levelUpPrizes = call.GiveLevels(pay.refunds);
    pay.clubPointsSubbedOut = call.cashForClubPoints;
    pay.breakdown->levels = static_cast<int32_t>(call.player.level - levelBefore);
    return pay;
}

}  // namespace torvex::backend

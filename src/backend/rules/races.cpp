/*
 * Finds races, tiers and rewards in the content tables, judges a result against its win condition,
 * and works out pay and level-ups. A race row leads by its id to the reward, which RewardOf turns
 * into a breakdown with the verdict of IsWon; RaiseLevel then spends experience on levels. Nothing
 * here keeps state, so the caller has to store what comes back.
 */
#include "backend/rules/races.h"

#include "game/data/races/race_database.h"
#include "game/data/wire/prizes.h"

namespace torvex::backend {

DESCRIBE_VALUE(RaceRow) {
    KEYS("raceeventid", id, "raceeventtype", type, "raceeventname", name, "raceeventwinconditiontype",
         winCondition, "raceeventwinconditionparam", winParameter, "fuelcost", fuelCost, "timeperiodmaxraces",
         maxRaces, "timeperiodinmins", periodMinutes, "isbosssuperboost", isSuperBoost, "tierid", tierId,
         "opponentgridslots", gridSlots);
}
DESCRIBE_VALUE(TierRow) { KEYS("tierid", id, "carclass", carClass, "tier", tier); }

// Walks the sheet from the top, so the first of two rows with the same id counts. The pointer
// leads to the tables' own row, not to a copy, and is null for an unknown id.
const RaceRow* FindRace(const Tables& tables, const Guid& id) {
    for (const RaceRow& race : tables.Rows<RaceRow>("TierImport"))
        if (race.id == id) return &race;
    return nullptr;
}

const TierRow* FindTier(const Tables& tables, const Guid& id) {
    for (const TierRow& tier : tables.Rows<TierRow>("Tiers"))
        if (tier.id == id) return &tier;
    return nullptr;
}

int32_t FirstRoadTier(const Tables& tables) {
    const int64_t tier = tables.Number("NewPlayer", "roadTier", 1);
    const int32_t tiers = game::TierDatabase::InClassTierCount(game::CarClass::Road);
    // Compared while still 64 bits wide, so a huge number in the sheet is refused instead of being
    // cut down to a tier that exists.
    if (tier > tiers)
        throw ContentError(
            Format("NewPlayer, roadTier: the road has {0} tiers, and no tier {1}", tiers, tier));
    return static_cast<int32_t>(tier);
}

Shared<game::RaceEventReward> FindReward(const RaceRow& race) {
    const auto event = game::RaceEventsDatabase::GetRaceEventByGUID(race.id);
    // Two steps: the id finds the event, and the event names its reward. A miss in either gives
    // null and ends in the same error, so callers never get null.
    const auto reward = event ? game::RaceEventsDatabase::GetRewardByGUID(event->RewardID) : nullptr;
    if (!reward) throw ContentError("the built tables have no reward for " + race.name);
    return reward;
}

// The game tells metres and seconds of skills where a race asks for them. Smash runs have their own stages.
bool IsWon(game::RaceEventWinConditionType condition, int32_t wanted, const game::RaceResult& result) {
    using enum game::RaceEventWinConditionType;
    // A skill that the result doesn't mention counts as 0.
    const auto reaches = [&](const std::optional<float>& amount) {
        return amount.value_or(0) >= static_cast<float>(wanted);
    };
    switch (condition) {
        case Position:
            // Places count from 1. With a rival the wanted place plays no part: fifth wins against
            // a rival who came sixth, while third loses to one who came second, even if 3 was
            // wanted.
            return result.position > 0 && (result.rivalPosition < 1 ? result.position <= wanted
                                                                    : result.position < result.rivalPosition);
        case DriftingDistance: return reaches(result.driftDistance);
        case DraftingDistance: return reaches(result.draftDistance);
        case AirTime: return reaches(result.airtimeSeconds);
        case SmashPoints: return false;
    }
    return false;
}

Shared<game::RaceEventRewardBreakdown> RewardOf(const game::RaceEventReward& reward,
                                                const game::RaceResult& result, bool isWon) {
    // One limit holds for the sum of all four skills, not for each. Overtakes worth 15 and
    // drifting worth 20 make 35, which a limit of 25 cuts to 25.
    const auto points = [&](float overtakes, float drifting, float drafting, float airTime, int32_t most) {
        const float worth = overtakes * static_cast<float>(result.overtakePoints) +
                            drifting * static_cast<float>(result.driftPoints) +
                            drafting * static_cast<float>(result.draftPoints) +
                            airTime * static_cast<float>(result.airTimePoints);
        return std::min(ToInt32(worth), most);
    };
    const auto breakdown = Make<game::RaceEventRewardBreakdown>();
    breakdown->gold = isWon ? reward.m_goldForWin : reward.m_goldForFail;
    breakdown->cash = isWon ? reward.m_cashForWin : reward.m_cashForFail;
    breakdown->xp = isWon ? reward.m_xpForWin : reward.m_xpForFail;
    breakdown->clubPoints = isWon ? reward.m_clubPointsForWin : reward.m_clubPointsForFail;
    if (isWon) {
        breakdown->goldForWin = reward.m_goldForWin;
        breakdown->cashForWin = reward.m_cashForWin;
        breakdown->xpForWin = reward.m_xpForWin;
    }
    // Points pay whether or not the race was won; only the fixed amounts above depend on it.
    breakdown->cashForPoints = points(reward.m_overtakesPointsCashValue, reward.m_driftingPointsCashValue,
                                      reward.m_draftingPointsCashValue, reward.m_airTimePointsCashValue,
                                      reward.m_maxPointsCashReward);
    breakdown->xpForPoints =
        points(reward.m_overtakesPointsXPValue, reward.m_driftingPointsXPValue,
               reward.m_draftingPointsXPValue, reward.m_airTimePointsXPValue, reward.m_maxPointsXPReward);
    return breakdown;
}

// Here xp is what has been gathered since the last level, not a lifetime total. With 250 xp at
// level 3, and steps of 100 and 120, the player ends at level 5 with 30 left and two entries in
// the list.
std::vector<Shared<game::LevelData>> RaiseLevel(int64_t& level, int64_t& xp) {
    using game::Levelling;
    std::vector<Shared<game::LevelData>> reached;
    while (level < Levelling::GetMaxLevel()) {
        const int32_t needed = Levelling::GetXPToNextLevel(static_cast<int32_t>(level));
        // Without the first check, a step that costs nothing would be climbed for free.
        if (needed <= 0 || xp < needed) break;
        xp -= needed;
        reached.push_back(Levelling::GetLevelData(static_cast<int32_t>(++level)));
    }
    return reached;
}

}  // namespace torvex::backend

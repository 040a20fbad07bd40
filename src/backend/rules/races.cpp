#include "backend/rules/races.h"

namespace torvex::backend {

DESCRIBE_VALUE(RaceRow) {
    KEYS("raceeventid", id, "raceeventtype", type, "raceeventname", name, "raceeventreward", reward,
         "raceeventwinconditiontype", winCondition, "raceeventwinconditionparam", winParameter, "fuelcost",
         fuelCost, "timeperiodmaxraces", maxRaces, "timeperiodinmins", periodMinutes, "tierid", tierId,
         "opponentgridslots", gridSlots);
}
DESCRIBE_VALUE(TierRow) { KEYS("tierid", id, "carclass", carClass, "tier", tier); }
DESCRIBE_VALUE(RewardRow) {
    KEYS("name", name, "goldwincondition", goldForWin, "cashwincondition", cashForWin, "xpwincondition",
         xpForWin, "clubpointswincondition", clubPointsForWin, "goldfailcondition", goldForFail,
         "cashfailcondition", cashForFail, "xpfailcondition", xpForFail, "clubpointsfailcondition",
         clubPointsForFail, "carclass", unlockCarClass, "tierwincondition", unlockTier);
    KEYS("overtakespointscashvalue", overtakesCash, "overtakespointsxpvalue", overtakesXp,
         "driftingpointscashvalue", driftingCash, "driftingpointsxpvalue", driftingXp,
         "draftingpointscashvalue", draftingCash, "draftingpointsxpvalue", draftingXp,
         "airtimepointscashvalue", airTimeCash, "airtimepointsxpvalue", airTimeXp, "maxpointscashreward",
         maxPointsCash, "maxpointsxpreward", maxPointsXp);
}
DESCRIBE_VALUE(LevelRow) {
    KEYS("level", level, "xp", xp, "cash", cash, "gold", gold, "customisationcredits", customisationCredits,
         "bronzekeys", bronzeKeys, "silverkeys", silverKeys, "goldkeys", goldKeys, "resourcekeys",
         resourceKeys, "fusionkeys", fusionKeys);
}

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

const RewardRow& FindReward(const Tables& tables, const std::string& name) {
    for (const RewardRow& reward : tables.Rows<RewardRow>("RaceEventsRewardsImport"))
        if (reward.name == name) return reward;
    throw ContentError("no race reward is called " + name);
}

bool IsWon(const RaceRow& race, const RaceResult& result) {
    // The other conditions are won by points, which the game reports in the units of the condition.
    if (race.winCondition == "Position")
        return result.position >= 1 &&
               (result.rivalPosition < 1 ? result.position <= static_cast<int32_t>(race.winParameter)
                                         : result.position < result.rivalPosition);
    if (race.winCondition == "AirTime") return result.airTimePoints > 0 && result.position >= 1;
    if (race.winCondition == "DriftingDistance") return result.driftPoints > 0 && result.position >= 1;
    if (race.winCondition == "DraftingDistance") return result.draftPoints > 0 && result.position >= 1;
    return false;
}

Shared<game::RaceEventRewardBreakdown> RewardOf(const RewardRow& reward, const RaceResult& result,
                                                bool isWon) {
    const auto points = [&](float overtakes, float drifting, float drafting, float airTime, int32_t most) {
        const float worth = overtakes * static_cast<float>(result.overtakePoints) +
                            drifting * static_cast<float>(result.driftPoints) +
                            drafting * static_cast<float>(result.draftPoints) +
                            airTime * static_cast<float>(result.airTimePoints);
        return std::min(ToInt32(worth), most);
    };
    const auto breakdown = Make<game::RaceEventRewardBreakdown>();
    breakdown->gold = isWon ? reward.goldForWin : reward.goldForFail;
    breakdown->cash = isWon ? reward.cashForWin : reward.cashForFail;
    breakdown->xp = isWon ? reward.xpForWin : reward.xpForFail;
    breakdown->clubPoints = isWon ? reward.clubPointsForWin : reward.clubPointsForFail;
    if (isWon) {
        breakdown->goldForWin = reward.goldForWin;
        breakdown->cashForWin = reward.cashForWin;
        breakdown->xpForWin = reward.xpForWin;
    }
    breakdown->cashForPoints = points(reward.overtakesCash, reward.driftingCash, reward.draftingCash,
                                      reward.airTimeCash, reward.maxPointsCash);
    breakdown->xpForPoints = points(reward.overtakesXp, reward.driftingXp, reward.draftingXp,
                                    reward.airTimeXp, reward.maxPointsXp);
    return breakdown;
}

std::vector<const LevelRow*> RaiseLevel(const std::vector<LevelRow>& levels, int64_t& level, int64_t& xp) {
    std::vector<const LevelRow*> reached;
    for (const LevelRow& row : levels) {
        if (row.level != level) continue;  // the sheet is in the order of the levels
        if (row.xp <= 0 || xp < row.xp || &row == &levels.back()) break;
        xp -= row.xp;
        ++level;
        reached.push_back(&row + 1);
    }
    return reached;
}

}  // namespace torvex::backend

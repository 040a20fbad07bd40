// Rewards often arrive on one screen and are shown on another. Until then they wait here, across scenes.
#pragma once

#include <deque>

#include "game/data/races/race_event_type.h"
#include "game/data/wire/forward.h"

namespace torvex::game {

struct RewardItemData;

// The values from 0 to 3 are indices into m_pendingCars. A further kind needs a longer array there
// and a new upper bound in HasQueue.
ENUM(PendingCarsToReveal, int32_t, None = -1, PrizeCars, LevelUpCars, DailyRewardCars, FusionCompleteCars)

class PendingReveals {
public:
    using Cars = std::deque<Guid>;  // owned cars, the oldest first
    using Rewards = List<Shared<RewardItemData>>;

    // ---- cars
    void AddPendingCarsFromRewards(PendingCarsToReveal kind, const Rewards& rewards);
    // Duplicates are kept: an id added twice is dequeued twice. A kind without a queue is ignored.
    void AddPendingCar(PendingCarsToReveal kind, const Guid& userCarId);
    bool HasPendingCarToReveal(PendingCarsToReveal kind) const;
    // Removes the car it returns, so a caller that only wants to look asks HasPendingCarToReveal
    // or reads the queue.
    Guid DequeuePendingCar(PendingCarsToReveal kind);  // the empty id when there is none
    // These four indices repeat the order of the enum by hand and must change with it.
    const Cars& PendingPrizeCars() const { return m_pendingCars[0]; }
    const Cars& PendingLevelUpCars() const { return m_pendingCars[1]; }
    const Cars& PendingDailyRewardCars() const { return m_pendingCars[2]; }
    const Cars& PendingFusionCompleteCars() const { return m_pendingCars[3]; }

    // ---- a new level and the daily gift
    void SetPendingLevelUpRewards(Rewards rewards, Shared<Refunds> refunds) {
        // Replaces what was waiting; two levels gained before the reveal are not merged here.
        m_levelUp = {rewards, refunds};
    }
    void ClearPendingLevelUpRewards() { m_levelUp = {}; }
    // A reference to the stored list, not a snapshot: after a clear or a new set it shows the new
    // content.
    const Rewards& PendingLevelUpRewards() const { return m_levelUp.rewards; }
    const Shared<Refunds>& PendingLevelUpRefunds() const { return m_levelUp.refunds; }
    void SetPendingDailyRewardRewards(Rewards rewards, Shared<Refunds> refunds) {
        m_dailyReward = {rewards, refunds};
    }
    void ClearPendingDailyRewardRewards() { m_dailyReward = {}; }
    const Rewards& PendingDailyRewardRewards() const { return m_dailyReward.rewards; }
    const Shared<Refunds>& PendingDailyRewardRefunds() const { return m_dailyReward.refunds; }

    // ---- a race against a boss; tier and index are -1 without one
    void SetPendingBossRaceResult(CarClass carClass, int tier, int index, bool isWon, bool isSuperBoostRace,
                                  RaceEventType type) {
        // Filled by position, so the order must match the fields of BossResult. The two flags are
        // both bool, and the compiler wouldn't notice if they were swapped.
        m_boss = {carClass, tier, index, isWon, isSuperBoostRace, type};
    }
    // Tier and index go back to -1, not to 0, which could be taken for a real tier or index.
    void ClearPendingBossRaceResult() { m_boss = {}; }
    CarClass PendingBossCarClass() const { return m_boss.carClass; }
    int PendingBossTier() const { return m_boss.tier; }
    int PendingBossIndex() const { return m_boss.index; }
    bool PendingBossWonRace() const { return m_boss.isWon; }
    bool PendingBossSuperBoostRace() const { return m_boss.isSuperBoostRace; }
    RaceEventType PendingBossRaceEventType() const { return m_boss.type; }

    // ---- upgrades that have finished
    void IncrementPendingUpgradeCounter() { ++m_pendingUpgradeCounter; }
    void ClearPendingUpgradeCounter() { m_pendingUpgradeCounter = 0; }
    int PendingUpgradeCounter() const { return m_pendingUpgradeCounter; }

    // Assigns a freshly made object, so a field added later is reset too, provided that it has an
    // initial value.
    void ClearAllPending() { *this = {}; }

private:
    struct Gift {
        Rewards rewards;
        Shared<Refunds> refunds;
    };
    struct BossResult {
        CarClass carClass = CarClass::None;
        int tier = -1, index = -1;
        bool isWon = false, isSuperBoostRace = false;
        RaceEventType type = RaceEventType::None;
    };

    // Its length must cover the last kind that HasQueue accepts: FusionCompleteCars is 3, hence
    // four queues.
    std::array<Cars, 4> m_pendingCars;  // by PendingCarsToReveal
    Gift m_levelUp, m_dailyReward;
    BossResult m_boss;
    // Only a count: which upgrades have finished isn't recorded here.
    int m_pendingUpgradeCounter = 0;
};

}  // namespace torvex::game

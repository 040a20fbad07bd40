// How much experience each level takes and what it gives; and what it costs to skip a wait.
#pragma once

#include "game/data/enums.h"

namespace torvex::game {

struct LevelData : Record {
    REGISTERED(LevelData)
public:
    struct ResourceReward {
        REGISTERED_VALUE(ResourceReward)
        Guid m_id;
        int32_t m_amount = 0;
    };
    struct FusionCreditsReward {
        REGISTERED_VALUE(FusionCreditsReward)
        Manufacturer m_manufacturer = Manufacturer::None;
        int32_t m_amount = 0;
    };

    int32_t m_level = 0;
    int32_t m_XP = 0;  // to pass it; the player's experience counts within his level
    int32_t m_cash = 0, m_gold = 0, m_customisationCredits = 0;
    int32_t m_goldKeys = 0, m_silverKeys = 0, m_bronzeKeys = 0, m_resourceKeys = 0, m_fusionKeys = 0;
    std::vector<FusionCreditsReward> m_fusionCredits;
    Guid m_lootCrateId;
    std::vector<Guid> m_cars, m_augments;
    std::vector<ResourceReward> m_resources;
};

struct LevellingAsset : Record {
    REGISTERED(LevellingAsset)
public:
    List<Shared<LevelData>> LevelsData = List<Shared<LevelData>>::New();
};

// A level outside the table takes the nearest row; an empty table has none.
struct Levelling {
    static int32_t GetXPToNextLevel(int32_t level);
    static float GetProgress(int32_t level, float xp);  // of the way to the next level; 1 at the last one
    static int32_t GetMaxLevel();
    static Shared<LevelData> GetLevelData(int32_t level);
    static void Forget();
};

// ---------------------------------------------------------------- skipping

struct CostToSkipData {
    REGISTERED_VALUE(CostToSkipData)
    int32_t secondstoskip = 0;  // the longest wait at this price
    float costpersecond = 0;    // gold
};

struct CostToSkipDatabase : Record {
    REGISTERED(CostToSkipDatabase)
public:
    std::vector<CostToSkipData> SkipCostArray;  // the shortest wait first

    // The bracket of a wait, and its price, at least 1; none while the table is empty.
    std::optional<size_t> TryGetCurrentSkipGoldIndex(float secondsLeft) const;
    std::optional<int32_t> TryGetCurrentSkipGoldCost(float secondsLeft) const;

    static const Shared<CostToSkipDatabase>& Get();
    static void Forget();
};

// Keeps the price of one countdown. Its bracket only steps down, so that the price never jumps up.
class CostToSkipGenerator {
public:
    explicit CostToSkipGenerator(
        float secondsLeft);  // by the game's table and the real clock; lies with the game
    // now: seconds of a clock that runs on while the game stands still.
    CostToSkipGenerator(Shared<CostToSkipDatabase> table, float secondsLeft, std::function<double()> now)
        : m_table(std::move(table)), m_now(std::move(now)) {
        Reset(secondsLeft);
    }
    void Reset(float secondsLeft);
    bool IsValid() const { return m_isValid; }
    int32_t GetNextCost(float secondsLeft);
    int32_t GetNextCost();  // 0 while it isn't valid

private:
    Shared<CostToSkipDatabase> m_table;
    std::function<double()> m_now;
    double m_startTime = 0;
    float m_timeLeft = 0;
    size_t m_costToSkipIndex = 0;
    bool m_isValid = false;
};

}  // namespace torvex::game

// The bosses: who holds a tier or a class's ladder, and what they say.
#pragma once

#include "game/data/enums.h"

namespace torvex::game {

struct BossData : Record {
    REGISTERED(BossData)
public:
    Guid ID;
    std::string FullName, ShortName;
    std::string ShortNameDe;             // empty when it is the same in German
    std::string FlavourQuote;            // key of a text, as are all quotes
    std::string PanelName, ProfileName;  // pictures
    // Before a race, after one that the boss won, after one that he lost: in a plain race, and in a super-boost race.
    std::vector<std::string> RaceQuotes, WonRaceQuotes, LostRaceQuotes;
};

struct BossTierData : Record {
    REGISTERED(BossTierData)
public:
    game::CarClass CarClass = game::CarClass::None;
    int32_t Tier = 0;  // 0 for the ladder of the class
    List<Shared<BossData>> Bosses = List<Shared<BossData>>::New();
};

struct BossDatabaseAsset : Record {
    REGISTERED(BossDatabaseAsset)
public:
    static constexpr const char* ResourceName = "BossDatabase";
    List<Shared<BossTierData>> BossDataPerTier = List<Shared<BossTierData>>::New();
};

class BossDatabase {
public:
    NESTED_ENUM(BossQuoteType, int32_t, None, RaceStart, RaceWon, RaceLost, SuperboostRaceStart,
                SuperboostRaceWon, SuperboostRaceLost)

    static const List<Shared<BossTierData>>& All();
    // Bosses count from 1. For a missing one it logs an error and gives the first of the table, so that a screen
    // always has somebody to show.
    static Shared<BossData> Get(CarClass carClass, int32_t tier, int32_t boss);
    static Shared<BossData> GetBossLadder(CarClass carClass, int32_t boss) { return Get(carClass, 0, boss); }
    static Shared<BossData> GetByGUID(const Guid& id);
    // The key of a line; empty when the boss has no such line.
    static std::string GetQuote(const BossData& boss, BossQuoteType type);

    static void Forget();  // the next look-up loads them again
};

}  // namespace torvex::game

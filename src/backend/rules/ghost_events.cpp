// Ghost events: their race, and the prizes of the places in each trophy band.
#include "backend/rules/event_rows.h"

namespace torvex::backend {
namespace {

using namespace game;

struct PvGRow : EventRow, RaceColumns, RewardColumns {
    // The prize columns come in through RewardColumns, so an event row carries its own reward
    // besides the banded prizes of PvGPrizes.
    REGISTERED_VALUE(PvGRow)
    int32_t bucketSize = 0, goldRetry = 0;
    int32_t highestBand = 0;  // of PvGTrophyBands; a higher one gets no more here
};
DESCRIBE_VALUE(PvGRow) {
    EVENT_KEYS;
    RACE_KEYS;
    REWARD_KEYS;
    MEMBER_KEYS(bucketSize, goldRetry, highestBand);
}

struct PvGPrizeRow : RewardColumns {
    REGISTERED_VALUE(PvGPrizeRow)
    int32_t band = 0, firstplace = 0, numPeopleInTier = 0;  // 0 people: all the places left
};
DESCRIBE_VALUE(PvGPrizeRow) {
    REWARD_KEYS;
    MEMBER_KEYS(band, firstplace, numPeopleInTier);
}

struct BandRow {
    REGISTERED_VALUE(BandRow)
    int32_t requiredTrophies = 0;
};
DESCRIBE_VALUE(BandRow) { MEMBER_KEYS(requiredTrophies); }

// One group for each trophy band, with its places in order.
List<Shared<PvGEventRewardTrophyGroup>> TrophyGroups(const Tables& tables, int32_t highestBand) {
    const auto groups = List<Shared<PvGEventRewardTrophyGroup>>::New();
    for (const BandRow& band : tables.Rows<BandRow>("PvGTrophyBands")) {
        // Each band ends one below the start of the next, so starts of 0 and 500 give 0 to 499 and
        // 500 upwards. This needs the sheet's rows in ascending order of trophies.
        if (!groups.IsEmpty()) groups.Last()->maxTrophies = band.requiredTrophies - 1;
        groups.Add(Make<PvGEventRewardTrophyGroup>());
        groups.Last()->minTrophies = band.requiredTrophies;
        // Stays for the last band only, since the next row overwrites it.
        groups.Last()->maxTrophies = std::numeric_limits<int32_t>::max();
        groups.Last()->tiers = List<Shared<LiveEventRewardTier>>::New();
    }
    // Serves to find a tier again: rows with the same band and firstplace are several rewards of
    // one tier. The order of the tiers in a group is that of the rows, not of this map.
    std::map<std::pair<int32_t, int32_t>, Shared<LiveEventRewardTier>> tiers;
    for (const PvGPrizeRow& row : tables.Rows<PvGPrizeRow>("PvGPrizes")) {
        // A reference into the map, so that the assignment below also stores the new tier for
        // later rows.
        Shared<LiveEventRewardTier>& tier = tiers[{row.band, row.firstplace}];
        if (!tier) {
            tier = Make<LiveEventRewardTier>();
            tier->numPeopleInTier = row.numPeopleInTier;
            tier->rewards = List<Shared<LiveEventRaceReward>>::New();
            if (row.numPeopleInTier > 0)
                groups[row.band - 1]->tiers.Add(tier);
            else
                groups[row.band - 1]->defaultTier = tier;
        }
        tier->rewards.Add(WithReward(row));
    }
    // Bands count from 1, so highestBand as an index is the first band above it. With highestBand
    // 3 and five bands, indices 3 and 4 get the prizes of index 2 in place of their own. It must
    // be at least 1.
    for (int32_t band = highestBand; band < groups.Count(); ++band) {
        groups[band]->tiers = groups[highestBand - 1]->tiers;
        groups[band]->defaultTier = groups[highestBand - 1]->defaultTier;
    }
    return groups;
}

}  // namespace

List<Shared<PvGEvent>> RunningPvGEvents(const Tables& tables, DateTime now, Runs runs) {
    const auto add = [&](PvGEvent& event, const PvGRow& row, const EventWindow&) {
        event.bucketSize = row.bucketSize;
        event.goldRetry = row.goldRetry;
        event.challenge = RaceOf<PvGChallenge>(row);
        event.challenge->name = row.name;
        event.challenge->winConditionRequirement = 1;
        // Takes the rule the event already has, so the event's common fields must be filled before
        // this runs.
        event.challenge->entryCriteria = event.entryCriteria;
        event.reward = WithReward(row);
        event.reward->raceEventRewardId = row.raceEventRewardId;
        event.rewardTrophyGroups = TrophyGroups(tables, row.highestBand);
    };
    return RunningEvents<PvGEvent, PvGRow>(tables, LiveEventType::PvG, "PvGEvents", now, runs, add);
}

Shared<PvGConfig> PvGConfigOf(const Tables& tables) {
    const auto config = Make<PvGConfig>();
    tables.FillFromValues("PvGConfig", *config);
    // Same sheet and row order as in TrophyGroups, so the first band here is band 1 of the prizes.
    config->bands = List<Shared<PvGTrophyBand>>::New();
    for (const BandRow& row : tables.Rows<BandRow>("PvGTrophyBands")) {
        config->bands.Add(Make<PvGTrophyBand>());
        config->bands.Last()->requiredTrophies = row.requiredTrophies;
    }
    return config;
}

}  // namespace torvex::backend

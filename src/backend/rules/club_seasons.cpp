/*
 * Works out club seasons from the tables and a given time, and keeps no state of its own. The time
 * leads to a season number, the number to its dates, and the dates to the record that players see,
 * with state, name and prizes. PrizesOfPlace then reads the prizes back out of such a record.
 * Seasons begin a week apart, counted from the first, so moving that date in the tables moves them
 * all.
 */
#include "backend/rules/club_seasons.h"

#include "backend/rules/schedule.h"
#include "core/time_text.h"
#include "game/data/events/live_event_util.h"

namespace torvex::backend {

using namespace game;

namespace {

// One reward of a tier. Rows with the same firstplace belong together, and the first of them sets
// the tier's size.
struct PrizeRow {
    REGISTERED_VALUE(PrizeRow)
    int32_t firstplace = 0, numPeopleInTier = 0;  // 0: all the places left
};
struct NameRow {
    REGISTERED_VALUE(NameRow)
    std::string en;
};

DateTime FirstSeason(const Tables& tables) { return tables.Date("Clubs", "firstSeason"); }

constexpr int64_t kWeek = 7 * SingleDay.Ticks();

Shared<ClubSeasonRewardGroup> PrizeGroup(const Tables& tables) {
    constexpr const char* kSheet = "ClubSeasonPrizes";
    const auto group = Make<ClubSeasonRewardGroup>();
    group->tiers = List<Shared<LiveEventRewardTier>>::New();
    const std::vector<PrizeRow>& rows = tables.Rows<PrizeRow>(kSheet);
    Shared<LiveEventRewardTier> tier;
    for (size_t i = 0; i < rows.size(); ++i) {
        // A tier begins where firstplace differs from the row before, so its rows must be
        // neighbours. The values 1, 1, 2 give two tiers, the first with two rewards.
        if (i == 0 || rows[i].firstplace != rows[i - 1].firstplace) {
            tier = Make<LiveEventRewardTier>();
            tier->numPeopleInTier = rows[i].numPeopleInTier;
            tier->rewards = List<Shared<LiveEventRaceReward>>::New();
            // A tier without a size stands outside the list, as the one for all places that the
            // others don't cover.
            if (tier->numPeopleInTier > 0)
                group->tiers.Add(tier);
            else
                group->defaultTier = tier;
        }
        const auto reward = Make<LiveEventRaceReward>();
        tables.FillFromRow(kSheet, i, *reward);
        tier->rewards.Add(reward);
    }
    return group;
}

}  // namespace

DESCRIBE_VALUE(PrizeRow) { MEMBER_KEYS(firstplace, numPeopleInTier); }
DESCRIBE_VALUE(NameRow) { MEMBER_KEYS(en); }

// The table value is in seconds. With 86400, who joined less than a day before the end, or exactly
// a day before it, is too late.
bool IsInTimeForPrize(const Tables& tables, const ClubSeasonDates& season, DateTime joined) {
    const auto lastHours = static_cast<double>(tables.Number("Clubs", "seasonEndKickPreventionSeconds"));
    return joined < season.end.AddSeconds(-lastHours);
}

Shared<ClubsConfigObject> ClubsConfigOf(const Tables& tables) {
    const auto config = Make<ClubsConfigObject>();
    tables.FillFromValues("Clubs", *config);
    return config;
}

ClubSeasonDates ClubSeasonNumbered(const Tables& tables, int32_t number) {
    ClubSeasonDates dates;
    dates.number = number;
    // Season 1 starts on the first date itself, season 3 two weeks later.
    dates.start = FirstSeason(tables) + Duration((number - 1) * kWeek);
    // The season's length and the pause come from the tables: 144 hours and 60 minutes mean an end
    // after six days and prizes an hour later.
    dates.end = dates.start.AddSeconds(static_cast<double>(tables.Number("Clubs", "seasonHours")) * 3600);
    dates.awarded = dates.end.AddSeconds(static_cast<double>(tables.Number("Clubs", "awardingMinutes")) * 60);
    dates.id = IdOf("club season", dates.start);
    return dates;
}

// Stays with a finished season until the next one starts, so its prizes can be worked out and
// claimed meanwhile.
ClubSeasonDates LatestClubSeason(const Tables& tables, DateTime now) {
    const int64_t since = (now - FirstSeason(tables)).Ticks();
    // Division cuts towards zero, so times before the first season need rounding down by hand. Ten
    // days after it gives 1 and thus season 2; one tick before it gives -1 and thus season 0.
    const int64_t weeks = since >= 0 ? since / kWeek : -((kWeek - 1 - since) / kWeek);
    return ClubSeasonNumbered(tables, static_cast<int32_t>(weeks) + 1);
}

Shared<ClubSeason> ClubSeasonRecord(const Tables& tables, const ClubSeasonDates& dates, DateTime now) {
    const std::vector<NameRow>& names = tables.Rows<NameRow>("ClubSeasonNames");
    const auto season = Make<ClubSeason>();
    season->id = dates.id;
    // The names repeat: with 10 of them, season 11 has the first again. The unsigned cast keeps
    // the index valid for season 0 and below. The sheet needs at least one row.
    season->name = names[static_cast<uint32_t>(dates.number - 1) % names.size()].en;
    season->description = "";
    season->startDate = dates.start;
    season->endDate = dates.end;
    season->eventType = LiveEventType::ClubSeason;
    season->seasonNumber = dates.number;
    // Each limit belongs to the later state: at the very moment of the end the season is Awarding
    // already.
    season->state = now < dates.end       ? ClubSeasonState::Running
                    : now < dates.awarded ? ClubSeasonState::Awarding
                                          : ClubSeasonState::Awarded;
    // One group for all clubs; PrizesOfPlace relies on it being there and takes the first.
    season->rewardTrophyGroups = {PrizeGroup(tables)};
    return season;
}

List<Shared<LiveEventRaceReward>> PrizesOfPlace(const ClubSeason& season, int32_t place) {
    const ClubSeasonRewardGroup& group = *season.rewardTrophyGroups.First();
    const int32_t tier = LiveEventUtil::RewardTierIndex(group.tiers, place);
    // A place outside the sized tiers falls to the default tier, which is missing if the sheet has
    // no row for it.
    const Shared<LiveEventRewardTier> prize =
        tier >= 0 && tier < group.tiers.Count() ? group.tiers[tier] : group.defaultTier;
    return prize ? prize->rewards : List<Shared<LiveEventRaceReward>>::New();  // not every place wins
}

}  // namespace torvex::backend

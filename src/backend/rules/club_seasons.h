// Club seasons: a week of points for clubs, then a pause in which the prizes are worked out. They follow from the date
// alone.
#pragma once

#include "backend/tables.h"
#include "game/data/wire/clubs.h"

namespace torvex::backend {

Shared<game::ClubsConfigObject> ClubsConfigOf(const Tables& tables);

struct ClubSeasonDates {
    int32_t number = 0;
    Guid id;
    DateTime start, end;
    DateTime awarded;  // from here on the prizes can be claimed

    bool IsRunning(DateTime now) const { return start <= now && now < end; }
    bool IsAwarding(DateTime now) const { return end <= now && now < awarded; }
};

ClubSeasonDates ClubSeasonNumbered(const Tables& tables, int32_t number);
ClubSeasonDates LatestClubSeason(const Tables& tables, DateTime now);  // the last one that has begun

// For who joined so late, as long as nobody can be removed either, the season brings no prize.
bool IsInTimeForPrize(const Tables& tables, const ClubSeasonDates& season, DateTime joined);

Shared<game::ClubSeason> ClubSeasonRecord(const Tables& tables, const ClubSeasonDates& dates, DateTime now);
// Of a club on that place, from 1.
List<Shared<game::LiveEventRaceReward>> PrizesOfPlace(const game::ClubSeason& season, int32_t place);

}  // namespace torvex::backend

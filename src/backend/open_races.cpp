/*
 * Keeps the races under way in the race table, one row for a player and kind. OpenRaceOfKind gives
 * out a random token with the row; SetOwnCar and FinishRace both need that row, in this order,
 * since FinishRace deletes it. The start is kept twice, by the clock and by the machine's uptime,
 * so that FinishRace can judge whether a result fits the time that has passed.
 */
#include "backend/open_races.h"

#include "backend/ghost_standings.h"
#include "backend/season.h"
#include "core/log.h"
#include "game/data/race_seal.h"
#include "game/data/wire/user_car.h"

namespace torvex::backend {
namespace {

double Uptime() {
    timespec time{};
    // CLOCK_BOOTTIME goes on while the machine sleeps and doesn't follow changes of the clock.
    clock_gettime(CLOCK_BOOTTIME, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

}  // namespace

double StoredRace::SecondsSinceStart(DateTime now) const {
    const double counted = Uptime() - uptime;
    // A negative count means that the machine was restarted since. Otherwise the longer time
    // holds: when the clock is set back an hour during a race of 90 s, it says -3510 and the
    // uptime 90, so 90 is returned.
    return counted < 0 ? std::numeric_limits<double>::max()
                       : std::max((now - started).TotalSeconds(), counted);
}

void GiveUpRaces(Call& call) {
    GiveUpGhostRace(call);
    for (const RaceKind kind : {RaceKind::Plain, RaceKind::Ladder, RaceKind::Milestone, RaceKind::Smash})
        CloseRaceOfKind(call, kind);
}

Guid OpenRaceOfKind(Call& call, RaceKind kind, const Record& race) {
    const Guid token = Guid::Random();
    // A smash run may be bought in the middle of another race.
    if (kind < RaceKind::Smash) GiveUpRaces(call);
    CloseRaceOfKind(call, kind);
    call.store.Do("INSERT INTO race (token, player, kind, started, data, uptime) VALUES (?, ?, ?, ?, ?, ?)",
                  token, call.player.id, static_cast<int>(kind), call.Now().Ticks(), ToJson(race), Uptime());
    return token;
}

void CloseRaceOfKind(Call& call, RaceKind kind) {
    call.store.Do("DELETE FROM race WHERE player = ? AND kind = ?", call.player.id, static_cast<int>(kind));
}

void RequireAtHand(const Call& call, const game::UserCar& car) {
    call.Require(!car.isWaitingForFusionTimer(call.Now()), "This car is being fused");
}

std::optional<StoredRace> TryFindRaceOfKind(Call& call, RaceKind kind) {
    StoredRace race;
    call.store.One(
        "SELECT token, started, data, uptime FROM race WHERE player = ? AND kind = ?",
        [&](const Row& row) {
            race = {Guid::Parse(row.Text(0)).value_or(Guid()), DateTime(row.Number(1), DateTime::Kind::Utc),
                    row.Text(2), row.Real(3)};
        },
        call.player.id, static_cast<int>(kind));
    // Without a row the token keeps its default, which isn't valid; a stored token that can't be
    // parsed counts as no race too.
    return race.token.IsValid() ? std::optional(race) : std::nullopt;
}

StoredRace FindRaceOfKind(Call& call, RaceKind kind) {
    const std::optional<StoredRace> race = TryFindRaceOfKind(call, kind);
    if (!race) RefuseRaceThatIsOver();
    return *race;
}

void RefuseRaceThatIsOver() { Refuse(409, "This race is over"); }

void SetOwnCar(Call& call, RaceKind kind, const Guid& userCarId, const game::RaceResult& result,
               RaceLimits& limits) {
    const auto car = call.Item<game::UserCar>(userCarId);
    call.Require(car != nullptr, "This car isn't yours");
    // Counts back from now by the finish time, but not to before the race was opened. Opened at
    // 12:00:00 and ended at 12:05:00, a time of 90 s gives 12:03:30, and one of 600 s gives
    // 12:00:00.
    const DateTime setOff =
        std::max(FindRaceOfKind(call, kind).started, call.Now().AddSeconds(-result.finishTime));
    limits.SetCar(*CarModel(car->carId), *car, setOff);
}

void FinishRace(Call& call, RaceKind kind, const game::RaceResult& result, const RaceLimits& limits) {
    const StoredRace race = FindRaceOfKind(call, kind);
    if (race.token != result.raceToken) RefuseRaceThatIsOver();
    const Keys& keys = call.GetKeys();
    const auto seal = game::SealRaceEnd(call.body.values, race.token.ToString(), keys.seal, keys.vector);
    call.Require(seal && result.raceEndId == seal, "The result was changed on its way");

    // The place of this line matters: a wrong seal above leaves the race open, while an impossible
    // result below has used up its token. race is a copy, so its start is still known after the
    // row is gone.
    CloseRaceOfKind(call, kind);
    if (const auto why = WhyImpossible(result, limits, race.SecondsSinceStart(call.Now()))) {
        LogWarning("an impossible race of player " + call.player.id.ToString() + ": " + why->detail);
        call.RefuseAndKeep(409, why->message);
    }
    ReportRace(call, result);
}

}  // namespace torvex::backend

/*
 * Keeps the race counts of a tier by kind. CountersOf turns a kind into pointers to the members
 * that hold its wins, attempts and dates, and the getters and writers reach those members through
 * it, so a new counted kind needs its members, their keys and an entry there. Kinds without an
 * entry read as 0 and no date, and writing to them changes nothing. Double payouts differ:
 * CountAttempt puts their attempts in a list, oldest first, and getTimeUntilNextAvailableRace
 * works out from it how long the next race must wait.
 */
#include "game/data/wire/user_tier.h"

#include "core/log.h"
#include "game/data/races/race_event_type.h"

namespace torvex::game {
namespace {

// The counters of one kind of race.
struct Counters {
    int32_t UserTier::*won;
    int32_t UserTier::*attempted;
    std::optional<DateTime> UserTier::*lastWon;
    std::optional<DateTime> UserTier::*lastAttempt;  // none for double payouts, which keep a list
};

// The entries are static, so the pointer stays good after the return, and they name members rather
// than one object, so all tiers share them. Callers must check for null.
const Counters* CountersOf(RaceEventType kind) {
    using T = UserTier;
    static const Counters boss{&T::bossRacesWon, &T::bossRacesAttempted, &T::bossRaceLastWon,
                               &T::bossRaceLastAttempt};
    static const Counters ladder{&T::ladderRacesWon, &T::ladderRacesAttempted, &T::ladderRaceLastWon,
                                 &T::ladderRaceLastAttempt};
    static const Counters easyMoney{&T::easyMoneyRacesWon, &T::easyMoneyRacesAttempted,
                                    &T::easyMoneyRaceLastWon, &T::easyMoneyRaceLastAttempt};
    static const Counters daily{&T::dailyRacesWon, &T::dailyRacesAttempted, &T::dailyRaceLastWon,
                                &T::dailyRaceLastAttempt};
    // The null here is what sends attempts to the list: readers and writers test lastAttempt
    // before they use it. Another kind with a null here would end up in the double payouts' list.
    static const Counters doublePayout{&T::doublePayoutRacesWon, &T::doublePayoutRacesAttempted,
                                       &T::doublePayoutRaceLastWon, nullptr};
    static const Counters bossLadder{&T::bossLadderRacesWon, &T::bossLadderRacesAttempted,
                                     &T::bossLadderRaceLastWon, &T::bossLadderRaceLastAttempt};
    static const Counters dailyClass{&T::dailyClassRacesWon, &T::dailyClassRacesAttempted,
                                     &T::dailyClassRaceLastWon, &T::dailyClassRaceLastAttempt};
    switch (kind) {
        case RaceEventType::Boss: return &boss;
        case RaceEventType::Ladder: return &ladder;
        case RaceEventType::EasyMoney: return &easyMoney;
        case RaceEventType::Daily: return &daily;
        case RaceEventType::DoublePayout: return &doublePayout;
        case RaceEventType::BossLadder: return &bossLadder;
        case RaceEventType::DailyClass: return &dailyClass;
        default: break;
    }
    // The tutorial and live events have no counters by design and pass quietly; another kind that
    // gets here is logged, and the caller still gets null.
    if (kind != RaceEventType::FTUE && !RaceEventTypeExtensions::IsLiveEvent(kind))
        LogError("Unknown race event type: " + NameOf(kind));
    return nullptr;
}

template <class Count>
int32_t SumOfAllKinds(Count count) {
    // None is left out so that it never reaches the default branch of CountersOf. Other kinds
    // without counters simply add 0.
    int32_t sum = 0;
    for (const RaceEventType kind : RaceEventUtils::kRaceEventTypes())
        if (kind != RaceEventType::None) sum += count(kind);
    return sum;
}

}  // namespace

DESCRIBE(UserTier, Record) {
    KEYS("carClass", carClass, "tierIndex", tierIndex, "bossRacesWon", bossRacesWon, "bossRacesAttempted",
         bossRacesAttempted, "bossRaceLastWon", bossRaceLastWon, "bossRaceLastAttempt", bossRaceLastAttempt,
         "bossLadderRacesWon", bossLadderRacesWon, "bossLadderRacesAttempted", bossLadderRacesAttempted,
         "bossLadderRaceLastWon", bossLadderRaceLastWon, "bossLadderRaceLastAttempt",
         bossLadderRaceLastAttempt);
    KEYS("ladderRacesWon", ladderRacesWon, "ladderRacesAttempted", ladderRacesAttempted, "ladderRaceLastWon",
         ladderRaceLastWon, "ladderRaceLastAttempt", ladderRaceLastAttempt, "easyMoneyRacesWon",
         easyMoneyRacesWon, "easyMoneyRacesAttempted", easyMoneyRacesAttempted, "easyMoneyRaceLastWon",
         easyMoneyRaceLastWon, "easyMoneyRaceLastAttempt", easyMoneyRaceLastAttempt);
    KEYS("dailyRacesWon", dailyRacesWon, "dailyRacesAttempted", dailyRacesAttempted, "dailyRaceLastWon",
         dailyRaceLastWon, "dailyRaceLastAttempt", dailyRaceLastAttempt, "dailyClassRacesWon",
         dailyClassRacesWon, "dailyClassRacesAttempted", dailyClassRacesAttempted, "dailyClassRaceLastWon",
         dailyClassRaceLastWon, "dailyClassRaceLastAttempt", dailyClassRaceLastAttempt);
    KEYS("doublePayoutRacesWon", doublePayoutRacesWon, "doublePayoutRacesAttempted",
         doublePayoutRacesAttempted, "doublePayoutRaceLastWon", doublePayoutRaceLastWon,
         "doublePayoutRaceLastAttempts", doublePayoutRaceLastAttempts, "attemptedSuperBoostBossEvent",
         attemptedSuperBoostBossEvent, "wonSuperBoostBossEvent", wonSuperBoostBossEvent,
         "purchasedSuperBoost", purchasedSuperBoost);
}

int32_t UserTier::getNumRacesWon(RaceEventType kind) const {
    const Counters* counters = CountersOf(kind);
    // The arrow binds tighter than the member pointer operator, so this reads counters->won first
    // and then applies it to this tier.
    return counters ? this->*counters->won : 0;
}

int32_t UserTier::getNumRacesAttempted(RaceEventType kind) const {
    const Counters* counters = CountersOf(kind);
    return counters ? this->*counters->attempted : 0;
}

std::optional<DateTime> UserTier::getLastRaceWonDateTime(RaceEventType kind) const {
    const Counters* counters = CountersOf(kind);
    return counters ? this->*counters->lastWon : std::nullopt;
}

std::optional<DateTime> UserTier::getLastRaceAttemptDateTime(RaceEventType kind) const {
    const Counters* counters = CountersOf(kind);
    if (!counters) return std::nullopt;
    if (counters->lastAttempt) return this->*counters->lastAttempt;
    // New attempts are added at the end, so the last entry is the latest one.
    return doublePayoutRaceLastAttempts.IsEmpty() ? std::nullopt
                                                  : std::optional(doublePayoutRaceLastAttempts.Last());
}

void UserTier::getAllRaceValues(RaceEventType kind, int32_t& racesWon, int32_t& racesAttempted,
                                std::optional<DateTime>& raceLastWon,
                                std::optional<DateTime>& raceLastAttempt) const {
    if (kind == RaceEventType::Smash || kind == RaceEventType::Milestone)
        LogError("Unknown race event type: " + NameOf(kind));
    // FTUE has no counters and isn't logged, so the four getters below overwrite the caller's
    // variables with 0, 0 and no dates instead of leaving old values in them.
    if (!CountersOf(kind)) kind = RaceEventType::FTUE;  // nothing to tell, and one complaint is enough
    racesWon = getNumRacesWon(kind);
    racesAttempted = getNumRacesAttempted(kind);
    raceLastWon = getLastRaceWonDateTime(kind);
    raceLastAttempt = getLastRaceAttemptDateTime(kind);
}

int32_t UserTier::getTotalNumRacesWon() const {
    return SumOfAllKinds([this](RaceEventType kind) { return getNumRacesWon(kind); });
}
int32_t UserTier::getTotalNumRacesAttempted() const {
    return SumOfAllKinds([this](RaceEventType kind) { return getNumRacesAttempted(kind); });
}

Duration UserTier::getTimeUntilNextAvailableRace(RaceEventType kind, DateTime now, int32_t maxRaces,
                                                 int32_t interval) const {
    // The factor 60.0 makes this a floating-point product, so a long interval can't overflow
    // int32_t.
    const Duration period = Duration::FromSeconds(interval * 60.0);
    std::optional<DateTime> since;  // the attempt whose period must end first
    // The daily kinds allow one race per period and ignore maxRaces. A kind that enters neither
    // branch leaves since empty and never waits.
    if (kind == RaceEventType::Daily || kind == RaceEventType::DailyClass) {
        since = getLastRaceAttemptDateTime(kind);
    } else if (kind == RaceEventType::DoublePayout && maxRaces >= 1 &&
               doublePayoutRaceLastAttempts.Count() >= maxRaces) {
        // The race that is maxRaces back from the end decides. With maxRaces 3 and five attempts
        // this is index 2, the third latest: once its period is over, fewer than three attempts
        // still count. The test for maxRaces of at least 1 keeps the index inside the list, as 0
        // would give Count() itself.
        since = doublePayoutRaceLastAttempts[doublePayoutRaceLastAttempts.Count() - maxRaces];
    }
    // The wait ends exactly when the period does. With an interval of 30 and an attempt at 12:00,
    // 12:10 gives 20 minutes and 12:30 gives none.
    if (!since || *since + period <= now) return {};
    return *since + period - now;
}

void UserTier::CountAttempt(RaceEventType kind, DateTime now, int32_t maxRaces) {
    const Counters* counters = CountersOf(kind);
    if (!counters) return;
    // The parentheses are needed, because ++ would otherwise apply to this and not to the counter.
    ++(this->*counters->attempted);
    if (counters->lastAttempt) {
        this->*counters->lastAttempt = now;
        return;
    }
    // The list may not have been made yet, so it is created before the first Add.
    if (!doublePayoutRaceLastAttempts.Exists()) doublePayoutRaceLastAttempts = List<DateTime>::New();
    doublePayoutRaceLastAttempts.Add(now);
    // Only the latest maxRaces attempts matter for the wait, so older ones go: with maxRaces 2, a
    // third attempt pushes out the first. At least one stays even if maxRaces is 0 or less, so
    // that the date of the last attempt can still be told.
    while (doublePayoutRaceLastAttempts.Count() > std::max(maxRaces, 1))
        doublePayoutRaceLastAttempts.RemoveAt(0);
}

// Leaves the attempts alone, so the race must also be counted with CountAttempt.
void UserTier::CountWin(RaceEventType kind, DateTime now) {
    const Counters* counters = CountersOf(kind);
    if (!counters) return;
    ++(this->*counters->won);
    this->*counters->lastWon = now;
}

// Replaces both counts rather than adding to them, and leaves the dates as they are.
bool UserTier::SetCounters(RaceEventType kind, int32_t racesWon, int32_t racesAttempted) {
    const Counters* counters = CountersOf(kind);
    if (!counters) return false;
    this->*counters->won = racesWon;
    this->*counters->attempted = racesAttempted;
    return true;
}

bool UserTier::SetDates(RaceEventType kind, std::optional<DateTime> lastWon,
                        std::optional<DateTime> lastAttempt) {
    const Counters* counters = CountersOf(kind);
    if (!counters) return false;
    if (lastWon) this->*counters->lastWon = lastWon;
    if (lastAttempt && counters->lastAttempt) this->*counters->lastAttempt = lastAttempt;
    // One date replaces the whole list, so the earlier attempts are forgotten. With maxRaces 2 the
    // next race is then free at once, since only one attempt is known.
    if (lastAttempt && !counters->lastAttempt) doublePayoutRaceLastAttempts = {*lastAttempt};
    return true;
}

}  // namespace torvex::game

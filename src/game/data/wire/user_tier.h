// The player's progress in one tier of a car class: races won and tried, kind by kind. Member names are the keys.
#pragma once

#include "game/data/enums.h"

namespace torvex::game {

struct UserTier : Record {
    REGISTERED(UserTier)
public:
    CarClass carClass = CarClass::Road;
    int32_t tierIndex = 0;  // from 1

    int32_t bossRacesWon = 0, bossRacesAttempted = 0;
    std::optional<DateTime> bossRaceLastWon, bossRaceLastAttempt;
    int32_t bossLadderRacesWon = 0, bossLadderRacesAttempted = 0;
    std::optional<DateTime> bossLadderRaceLastWon, bossLadderRaceLastAttempt;
    int32_t ladderRacesWon = 0, ladderRacesAttempted = 0;
    std::optional<DateTime> ladderRaceLastWon, ladderRaceLastAttempt;
    int32_t easyMoneyRacesWon = 0, easyMoneyRacesAttempted = 0;
    std::optional<DateTime> easyMoneyRaceLastWon, easyMoneyRaceLastAttempt;
    int32_t dailyRacesWon = 0, dailyRacesAttempted = 0;
    std::optional<DateTime> dailyRaceLastWon, dailyRaceLastAttempt;
    int32_t dailyClassRacesWon = 0, dailyClassRacesAttempted = 0;
    std::optional<DateTime> dailyClassRaceLastWon, dailyClassRaceLastAttempt;
    int32_t doublePayoutRacesWon = 0, doublePayoutRacesAttempted = 0;
    std::optional<DateTime> doublePayoutRaceLastWon;
    List<DateTime> doublePayoutRaceLastAttempts;  // the oldest first

    bool attemptedSuperBoostBossEvent = false, wonSuperBoostBossEvent = false, purchasedSuperBoost = false;

    // Kinds without counters here (the tutorial, live events) give 0 and no time.
    int32_t getNumRacesWon(RaceEventType kind) const;
    int32_t getNumRacesAttempted(RaceEventType kind) const;
    std::optional<DateTime> getLastRaceWonDateTime(RaceEventType kind) const;
    std::optional<DateTime> getLastRaceAttemptDateTime(RaceEventType kind) const;
    void getAllRaceValues(RaceEventType kind, int32_t& racesWon, int32_t& racesAttempted,
                          std::optional<DateTime>& raceLastWon,
                          std::optional<DateTime>& raceLastAttempt) const;
    int32_t getTotalNumRacesWon() const;
    int32_t getTotalNumRacesAttempted() const;
    // How long the race must wait; interval in minutes. Double payouts allow maxRaces in each interval.
    Duration getTimeUntilNextAvailableRace(RaceEventType kind, DateTime now, int32_t maxRaces,
                                           int32_t interval) const;

    // The backend's side of it.
    void CountAttempt(RaceEventType kind, DateTime now, int32_t maxRaces);
    void CountWin(RaceEventType kind, DateTime now);
    // False for a kind that isn't counted. A missing date stays as it is.
    bool SetCounters(RaceEventType kind, int32_t racesWon, int32_t racesAttempted);
    bool SetDates(RaceEventType kind, std::optional<DateTime> lastWon, std::optional<DateTime> lastAttempt);
};

}  // namespace torvex::game

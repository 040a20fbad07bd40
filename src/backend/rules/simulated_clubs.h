// Clubs and club members who don't exist. Who they are and when they race follow from a few dice and the time.
#pragma once

#include <set>

#include "backend/tables.h"
#include "game/data/wire/clubs.h"

namespace torvex::backend {

// Races at the same hours on many days, and scores for the club then.
struct SimulatedMember {
    Guid id;
    std::string name, socialId;
    DateTime joined;
    int32_t trophies = 0;

    bool IsRacing(DateTime now) const;
    int64_t PointsBetween(DateTime from, DateTime to) const;  // only grows with the time

private:
    friend SimulatedMember SimulateMember(const Guid& id, DateTime joined, float zeal,
                                          std::set<std::string>& takenNames);
    bool RacesOn(int64_t day) const;
    Duration RacedOn(int64_t day, DateTime from, DateTime to) const;

    uint64_t m_seed = 0;
    float m_share = 0;                     // of the days
    int64_t m_firstTick = 0, m_ticks = 0;  // of a day
    float m_pointsPerHour = 0;
};
SimulatedMember SimulateMember(const Guid& id, DateTime joined, float zeal,
                               std::set<std::string>& takenNames);

struct SimulatedClub {
    Shared<game::TXClub> club;
    std::vector<SimulatedMember> members;  // longest-serving first
};
std::vector<SimulatedClub> SimulateClubs(const Tables& tables);

// Who joins a club that a player has founded, in its first days.
std::vector<SimulatedMember> NewcomersTo(const Guid& club, DateTime founded, int32_t most);

}  // namespace torvex::backend

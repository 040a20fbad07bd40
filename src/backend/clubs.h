// All clubs as they stand at a moment: founded by players or simulated, and with members of both kinds. The database has
// what players did; everything else is worked out.
#pragma once

#include <set>

#include "backend/player.h"
#include "backend/rules/club_seasons.h"
#include "backend/rules/simulated_clubs.h"

namespace torvex::backend {

struct ClubMemberNow {
    Guid id;
    std::string name, socialId;
    DateTime joined;
    int32_t trophies = 0;
    int64_t points = 0;                          // of this season, for this club
    bool isSimulated = false, isRacing = false;  // only simulated ones are seen racing
};

struct ClubNow {
    int32_t season = 0;                  // whose points these are
    bool isSimulated = false;            // no player has founded it
    Shared<game::TXClub> club;           // with owner, number of members and the season's points
    std::vector<ClubMemberNow> members;  // longest-serving first
    std::vector<std::pair<Guid, int64_t>> formerPoints;  // stay with the club when their driver leaves

    const ClubMemberNow* Find(const Guid& player) const;
};

// The standings of a season.
struct ClubBoard {
    struct Entry {
        Shared<game::TXClub> club;  // the season's points are its score
        int32_t trophies = 0;       // a member's, on average
    };
    std::vector<Entry> clubs;  // best first

    int32_t PlaceOf(const Guid& club) const;  // from 1; 0 when it isn't there
    void Sort();
};

// How a club came out of a season that is over.
struct ClubResult : Record {
    REGISTERED(ClubResult)
public:
    int32_t place = 0;  // from 1
    int64_t points = 0;
    std::vector<int64_t> scores;  // its drivers'
};

// What is stored of a club that a player has founded.
struct FoundedClub : Record {
    REGISTERED(FoundedClub)
public:
    Shared<game::TXClub> club;
    DateTime since;
    std::optional<DateTime> closed;  // since when no stranger finds his way into it; who was there stays
    List<Guid> removed;              // simulated members who were sent away
};

class Clubs {
public:
    Clubs(Store& store, const Tables& tables);

    std::optional<ClubNow> Find(const Guid& club, DateTime now) const;
    Guid ClubOf(const Guid& player) const;  // none for a player without a club
    // As others see it beside the name of a driver, who may be a simulated rival. None for many, and for hidden clubs.
    Shared<game::TXClub> ClubBeside(const Guid& driver) const;
    // Its points are at most ten seconds old. A season that is over keeps its final ones.
    const ClubBoard& BoardOf(const ClubSeasonDates& season, DateTime now);
    // Stays as it is, whoever comes or goes later. Of a club that the tables have lost, only its players' points count.
    ClubResult ResultOf(const Guid& club, const ClubSeasonDates& season, DateTime now);
    void ForgetBoards() { m_boards.clear(); }
    int32_t MostMembers() const;

    // ---- changes, which the caller has checked
    void Found(const Shared<game::TXClub>& club, DateTime now);  // its owner joins it
    void Edit(const Shared<game::TXClub>& club, DateTime now);   // as it is to be from now on
    void Join(const Guid& player, const Guid& club, DateTime now);
    // The points stay, but they bring the player no prize unless he comes back in time. The longest-serving player
    // inherits the club, and a club without anybody ends.
    void Leave(const Guid& player, DateTime now);
    void RemoveSimulated(const ClubNow& from, const Guid& member, DateTime now);
    void AddPoints(const Guid& player, const Guid& club, int64_t points, DateTime now,
                   const std::string& device = "");
    // After the clock was ahead: what the player joined or founded then counts from now on.
    void CorrectTimes(const Guid& player, DateTime now);
    // Founded ones whose record can't be read. They count as gone until they are taken from a copy.
    std::vector<Guid> Unreadable() const;
    bool Restore(const Guid& club, Store& copy);  // false when it can't be read there either
    // The device on which the player has earned his latest points.
    std::string LastEarnerOf(const Guid& player) const;

    // Those that something has happened to since the last call.
    std::vector<Guid> TakeChanged() { return std::exchange(m_changed, {}); }

private:
    Shared<FoundedClub> Load(const Guid& club) const;
    void Save(const FoundedClub& founded);
    std::vector<SimulatedMember> NewcomersOf(const FoundedClub& founded, int32_t players, DateTime now) const;
    // Of founded clubs. Who is in one now says nothing about then, so this comes before each change of its members.
    void KeepResults(const Guid& club, DateTime now);
    ClubResult WorkOutResult(const Guid& club, const ClubSeasonDates& season, DateTime now);
    void Change(const Guid& club);
    void BringUpToDate(ClubBoard& board, DateTime now);
    ClubBoard WorkOutBoard(const ClubSeasonDates& season, DateTime now) const;

    Store& m_store;
    const Tables& m_tables;
    std::vector<SimulatedClub> m_simulated;
    std::unordered_map<Guid, const SimulatedClub*> m_simulatedById;
    mutable std::unordered_map<Guid, std::vector<SimulatedMember>> m_newcomers;  // to founded clubs
    std::map<int32_t, std::pair<DateTime, ClubBoard>> m_boards;  // by season, with the time of their making
    std::vector<Guid> m_changed;
    std::unordered_map<Guid, std::string> m_lastEarners;  // by player
    std::set<Guid> m_outdated;                            // on the board of the latest season
};

}  // namespace torvex::backend

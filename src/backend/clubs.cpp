/*
 * Builds the state of clubs by merging stored rows (founded clubs, memberships, scores) with
 * simulated clubs and members worked out in memory. Find gives one club in full, BoardOf a
 * season's standings from a short-lived cache, and ResultOf a season's outcome, stored once it is
 * worked out. Edit, Join, Leave and RemoveSimulated call KeepResults before they write, because
 * past members can't be recovered from the present ones. Changes then mark the club, so that the
 * latest board works it out anew and TakeChanged reports it.
 */
#include "backend/clubs.h"

#include "backend/rules/simulated_players.h"
#include "core/json.h"
#include "core/log.h"

namespace torvex::backend {

using namespace game;

// WorkOutBoard reads 'points' out of the stored JSON with SQL, so this key and that query must
// change together.
DESCRIBE(ClubResult, Record) { MEMBER_KEYS(place, points, scores); }
DESCRIBE(FoundedClub, Record) { MEMBER_KEYS(club, since, closed, removed); }

namespace {

// None when a byte of it is wrong. One in a key only hides what stands behind it.
Shared<FoundedClub> ReadClub(const Row& idAndData) {
    const auto founded = TryParseJson<FoundedClub>(idAndData.Text(1));
    // The id inside the record must match the row's key, so an intact record under a wrong key
    // counts as unreadable too.
    return founded && founded->club && founded->club->clubId == idAndData.Id(0) ? founded : nullptr;
}

// While this is false, a club has a closing time, after which NewcomersOf lets nobody in.
bool TakesStrangers(const TXClub& club) { return !club.hidden && club.joinType == ClubJoinType::Open; }

}  // namespace

// The pointer leads into members and is good only until that vector changes.
const ClubMemberNow* ClubNow::Find(const Guid& player) const {
    const auto found = std::ranges::find(members, player, &ClubMemberNow::id);
    return found == members.end() ? nullptr : &*found;
}

// The place is the index plus one, so it holds only after Sort. Clubs with equal points get
// different places.
int32_t ClubBoard::PlaceOf(const Guid& club) const {
    const auto found = std::ranges::find(clubs, club, [](const Entry& entry) { return entry.club->clubId; });
    return found == clubs.end() ? 0 : static_cast<int32_t>(found - clubs.begin()) + 1;
}

void ClubBoard::Sort() {
    // Negated points put the highest first: 500 and 300 compare as -500 and -300. The id settles
    // ties, so equal clubs don't swap places between two boards.
    std::ranges::sort(clubs, {}, [](const Entry& entry) {
        return std::pair(-entry.club->clubPointsTotal, entry.club->clubId);
    });
}

namespace {

// Without them players still have each other.
std::vector<SimulatedClub> TrySimulateClubs(const Tables& tables) {
    try {
        return SimulateClubs(tables);
    } catch (const Error& error) {
        LogError(std::string("there are no simulated clubs: ") + error.what());
        return {};
    }
}

}  // namespace

Clubs::Clubs(Store& store, const Tables& tables)
    : m_store(store), m_tables(tables), m_simulated(TrySimulateClubs(tables)) {
    // These pointers lead into m_simulated, which must therefore not grow or be reordered
    // afterwards.
    for (const SimulatedClub& simulated : m_simulated) m_simulatedById[simulated.club->clubId] = &simulated;
}

int32_t Clubs::MostMembers() const {
    return static_cast<int32_t>(m_tables.Number("Clubs", "maxClubMembers"));
}

// ---------------------------------------------------------------- founded clubs

Shared<FoundedClub> Clubs::Load(const Guid& club) const {
    // Stays null both without a row and with an unreadable one, so callers treat the two alike.
    Shared<FoundedClub> founded;
    m_store.One(
        "SELECT id, data FROM club WHERE id = ?", [&](const Row& row) { founded = ReadClub(row); }, club);
    return founded;
}

std::vector<Guid> Clubs::Unreadable() const {
    std::vector<Guid> clubs;
    m_store.Each("SELECT id, data FROM club /* full scan */", [&](const Row& row) {
        if (!ReadClub(row)) clubs.push_back(row.Id(0));
    });
    return clubs;
}

bool Clubs::Restore(const Guid& club, Store& copy) {
    // A temporary Clubs over the copy lends its Load, with the same check of the record. Nothing
    // is written here unless that succeeds.
    const Shared<FoundedClub> founded = Clubs(copy, m_tables).Load(club);
    if (founded) Save(*founded);
    return founded != nullptr;
}

void Clubs::Save(const FoundedClub& founded) {
    m_store.Do("INSERT INTO club (id, data) VALUES (?, ?) ON CONFLICT DO UPDATE SET data = excluded.data",
               founded.club->clubId, ToJson(founded));
    Change(founded.club->clubId);
}

// Those who have come so far, while players leave them room.
std::vector<SimulatedMember> Clubs::NewcomersOf(const FoundedClub& founded, int32_t players,
                                                DateTime now) const {
    // The whole list is worked out once per club and kept, later joiners included; the loop below
    // picks those present at a given moment. It depends on the founding time, so CorrectTimes has
    // to drop it when that moves.
    std::vector<SimulatedMember>& all = m_newcomers[founded.club->clubId];
    if (all.empty())
        all = NewcomersTo(founded.club->clubId, founded.since,
                          static_cast<int32_t>(m_tables.Number("Clubs", "newcomers")));
    // A club closed on day 3 and looked at on day 9 has only the newcomers who joined by day 3.
    const DateTime last = founded.closed ? std::min(*founded.closed, now) : now;
    std::vector<SimulatedMember> here;
    // Players take their places first. If the limit were 20, with 18 players in the club, only the
    // first two eligible newcomers would be taken, and another player joining would push out the
    // second.
    for (const SimulatedMember& member : all)
        if (member.joined <= last && !founded.removed.Contains(member.id) &&
            players + std::ssize(here) < MostMembers())
            here.push_back(member);
    return here;
}

// ---------------------------------------------------------------- as it stands

std::optional<ClubNow> Clubs::Find(const Guid& id, DateTime now) const {
    ClubNow found;
    m_store.Each(
        "SELECT player, joined FROM member WHERE club = ? ORDER BY joined, player",
        [&](const Row& row) {
            found.members.push_back(
                {.id = row.Id(0), .joined = DateTime(row.Number(1), DateTime::Kind::Utc)});
        },
        id);
    // A member whose player can't be loaded stays in the list, with an empty name and no trophies.
    for (ClubMemberNow& member : found.members)
        if (const auto player = Player::Load(m_store, member.id)) {
            member.name = player->Name();
            member.socialId = player->SocialId(m_store);
            member.trophies = static_cast<int32_t>(player->trophies);
        }

    std::vector<SimulatedMember> simulated;
    if (const auto known = m_simulatedById.find(id); known != m_simulatedById.end()) {
        // Cloned because the totals are written into it below; otherwise they would end up in the
        // shared m_simulated. A founded club is freshly parsed and needs no copy.
        found.club = known->second->club.Clone();
        found.isSimulated = true;
        simulated = known->second->members;
    } else if (const Shared<FoundedClub> founded = Load(id)) {
        found.club = founded->club;
        // Must run before simulated members are appended, as the size has to count players only.
        simulated = NewcomersOf(*founded, static_cast<int32_t>(found.members.size()), now);
    } else {
        return std::nullopt;
    }

    const ClubSeasonDates season = LatestClubSeason(m_tables, now);
    found.season = season.number;
    // Points count from the later of joining and season start to the earlier of now and season
    // end. In a season from 100 to 200, one who joined at 120 has those of 120 to 150 at time 150,
    // and those of 120 to 200 at time 230.
    for (const SimulatedMember& member : simulated)
        found.members.push_back(
            {member.id, member.name, member.socialId, member.joined, member.trophies,
             member.PointsBetween(std::max(member.joined, season.start), std::min(now, season.end)), true,
             member.IsRacing(now)});
    // Being stable, it keeps players ahead of simulated members who joined at the same moment.
    std::ranges::stable_sort(found.members, {}, &ClubMemberNow::joined);

    std::map<Guid, int64_t> scores;
    m_store.Each(
        "SELECT player, points FROM score WHERE season = ? AND club = ?",
        [&](const Row& row) { scores[row.Id(0)] = row.Number(1); }, season.number, id);
    // extract takes each present member's score out of the map, so what remains belongs to those
    // who have left. With scores A 50 and B 30 and only A still a member, B's 30 become former
    // points and the total below is still 80.
    for (ClubMemberNow& member : found.members)
        if (const auto score = scores.extract(member.id)) member.points = score.mapped();
    found.formerPoints.assign(scores.begin(), scores.end());

    found.club->numMembers = static_cast<int32_t>(found.members.size());
    found.club->clubPointsTotal = 0;
    for (const ClubMemberNow& member : found.members) found.club->clubPointsTotal += member.points;
    for (const auto& [player, points] : found.formerPoints) found.club->clubPointsTotal += points;
    return found;
}

Guid Clubs::ClubOf(const Guid& player) const {
    Guid club;
    m_store.One(
        "SELECT club FROM member WHERE player = ?", [&](const Row& row) { club = row.Id(0); }, player);
    // A membership row can outlast its club, so the id counts only if the club is simulated or can
    // be loaded.
    return m_simulatedById.contains(club) || (club.IsValid() && Load(club)) ? club : Guid();
}

// Rivals are more than the clubs' members. Half of them wear the badge of a simulated club all the same.
Shared<TXClub> Clubs::ClubBeside(const Guid& driver) const {
    Shared<TXClub> club;
    if (const Guid id = ClubOf(driver); id.IsValid()) {
        const auto known = m_simulatedById.find(id);
        // Load gives a club here, since ClubOf returns the id of a founded club only after loading
        // it.
        club = known != m_simulatedById.end() ? known->second->club : Load(id)->club;
    } else if (!m_simulated.empty() && !Player::Load(m_store, driver)) {
        // The dice depend on the driver's id, so that a rival wears the same badge wherever he is
        // shown. Real players without a club never get here.
        torvex::Random dice = DiceOf(driver);
        if (dice.Chance(0.5f))
            club = m_simulated[static_cast<size_t>(dice.Index(static_cast<int>(m_simulated.size())))].club;
    }
    return club && club->hidden ? nullptr : club;
}

// ---------------------------------------------------------------- all of them

const ClubBoard& Clubs::BoardOf(const ClubSeasonDates& season, DateTime now) {
    constexpr Duration kMostAge(10 * Duration::kTicksPerSecond);
    const auto known = m_boards.find(season.number);
    const bool isLatest = LatestClubSeason(m_tables, now).number == season.number;
    // A cached board is refused if it is ten seconds old, if the clock has gone back behind it, or
    // if it was made before a season end that has since passed. With an end at 100, a board of 98
    // is no good at 103, since it lacks the last two seconds.
    if (known != m_boards.end() && known->second.first <= now && now - known->second.first < kMostAge &&
        (now < season.end || known->second.first >= season.end)) {
        if (isLatest) BringUpToDate(known->second.second, now);
        return known->second.second;
    }
    // The board made below reads every club afresh, which settles all the marks.
    if (isLatest) m_outdated.clear();
    constexpr size_t kKeptSeasons = 3;
    // This ends references returned earlier, so a caller must not hold one across another call.
    if (m_boards.size() > kKeptSeasons) m_boards.clear();
    return (m_boards[season.number] = {now, WorkOutBoard(season, std::min(now, season.end))}).second;
}

// A stored row wins; one that can't be parsed is worked out again and replaced. Whether the season
// is over isn't checked here, so the caller must know it: a result stored too early would stay.
ClubResult Clubs::ResultOf(const Guid& club, const ClubSeasonDates& season, DateTime now) {
    Shared<ClubResult> kept;
    m_store.One(
        "SELECT data FROM clubResult WHERE season = ? AND club = ?",
        [&](const Row& row) { kept = TryParseJson<ClubResult>(row.Text(0)); }, season.number, club);
    if (kept) return *kept;
    const ClubResult result = WorkOutResult(club, season, now);
    m_store.Do("INSERT OR REPLACE INTO clubResult (season, club, data) VALUES (?, ?, ?)", season.number, club,
               ToJson(result));
    return result;
}

void Clubs::KeepResults(const Guid& club, DateTime now) {
    if (m_simulatedById.contains(club)) return;
    std::vector<ClubSeasonDates> seasons;
    // The seasons are collected first, and ResultOf, which reads and writes the same store, runs
    // only after this query is done.
    m_store.Each(
        "SELECT DISTINCT season FROM score WHERE club = ?",
        [&](const Row& row) {
            seasons.push_back(ClubSeasonNumbered(m_tables, static_cast<int32_t>(row.Number(0))));
        },
        club);
    for (const ClubSeasonDates& season : seasons)
        if (season.end <= now) ResultOf(club, season, now);
}

ClubResult Clubs::WorkOutResult(const Guid& club, const ClubSeasonDates& season, DateTime now) {
    const ClubBoard& board = BoardOf(season, now);
    ClubResult result;
    result.place = board.PlaceOf(club);
    // It may have ended since the board was made.
    if (const auto then = result.place > 0 ? Find(club, season.end) : std::nullopt) {
        // Points come from the board that gave the place, so the two agree.
        result.points = board.clubs[static_cast<size_t>(result.place) - 1].club->clubPointsTotal;
        for (const ClubMemberNow& member : then->members) result.scores.push_back(member.points);
        for (const auto& [player, points] : then->formerPoints) result.scores.push_back(points);
        return result;
    }
    // For a club that is off the board or gone, only the stored scores are left to add up.
    m_store.Each(
        "SELECT points FROM score WHERE season = ? AND club = ?",
        [&](const Row& row) { result.scores.push_back(row.Number(0)); }, season.number, club);
    for (const int64_t points : result.scores) result.points += points;
    // One more than the number of better clubs: with 300 points against 500, 300 and 200 the place
    // is 2. The club itself is skipped, as an older board may still list it.
    result.place = 1 + static_cast<int32_t>(std::ranges::count_if(board.clubs, [&](const auto& entry) {
                       return entry.club->clubId != club && entry.club->clubPointsTotal > result.points;
                   }));
    return result;
}

// Who has just founded a club, or joined one, must find it so.
void Clubs::BringUpToDate(ClubBoard& board, DateTime now) {
    if (m_outdated.empty()) return;
    // Marked clubs are taken off first and put back only if Find still knows them, so an ended
    // club disappears. Find gives points of the latest season, which is why only that board may
    // come here.
    std::erase_if(board.clubs, [&](const auto& entry) { return m_outdated.contains(entry.club->clubId); });
    for (const Guid& id : std::exchange(m_outdated, {}))
        if (const std::optional<ClubNow> club = Find(id, now)) {
            int64_t trophies = 0;
            for (const ClubMemberNow& member : club->members) trophies += member.trophies;
            // At least 1, so that an empty club doesn't divide by zero.
            const int64_t members = std::max<int64_t>(std::ssize(club->members), 1);
            board.clubs.push_back({club->club, static_cast<int32_t>(trophies / members)});
        }
    board.Sort();
}

ClubBoard Clubs::WorkOutBoard(const ClubSeasonDates& season, DateTime now) const {
    struct Players {
        int32_t count = 0;
        int64_t trophies = 0, points = 0;
    };
    std::unordered_map<Guid, Players> players;
    // Grouped queries gather the players' share of all clubs at once, instead of a Find for each.
    m_store.Each(
        "SELECT club, count(*), total(trophies) FROM member JOIN player ON player.id = member.player GROUP "
        "BY "
        "club /* full scan */",
        [&](const Row& row) {
            players[row.Id(0)] = {static_cast<int32_t>(row.Number(1)), row.Number(2)};
        });
    // Sums the scores of those who have left as well, as Find does with formerPoints.
    m_store.Each(
        "SELECT club, sum(points) FROM score WHERE season = ? GROUP BY club",
        [&](const Row& row) { players[row.Id(0)].points = row.Number(1); }, season.number);

    std::unordered_map<Guid, int64_t> kept;
    // json_valid keeps a damaged row from failing the whole query.
    m_store.Each(
        "SELECT club, data ->> 'points' FROM clubResult WHERE season = ? AND json_valid(data)",
        [&](const Row& row) { kept[row.Id(0)] = row.Number(1); }, season.number);

    ClubBoard board;
    const auto add = [&](const Shared<TXClub>& club, const std::vector<SimulatedMember>& simulated) {
        const Players& real = players[club->clubId];
        const int32_t members = real.count + static_cast<int32_t>(simulated.size());
        int64_t trophies = real.trophies;
        club->numMembers = members;
        club->clubPointsTotal = real.points;
        for (const SimulatedMember& member : simulated) {
            trophies += member.trophies;
            club->clubPointsTotal += member.PointsBetween(std::max(member.joined, season.start), now);
        }
        // A stored result overrides the sum, so later changes of members don't move a finished
        // season.
        if (const auto then = kept.find(club->clubId); then != kept.end())
            club->clubPointsTotal = then->second;
        board.clubs.push_back({club, static_cast<int32_t>(trophies / std::max(members, 1))});
    };
    for (const SimulatedClub& simulated : m_simulated) add(simulated.club.Clone(), simulated.members);
    m_store.Each("SELECT id, data FROM club /* full scan */", [&](const Row& row) {
        if (const Shared<FoundedClub> founded = ReadClub(row))
            add(founded->club, NewcomersOf(*founded, players[founded->club->clubId].count, now));
    });
    board.Sort();
    return board;
}

// ---------------------------------------------------------------- changes

void Clubs::Change(const Guid& club) {
    // Two separate marks: m_outdated is used up by the board, m_changed by TakeChanged, each at
    // its own time. m_changed may name a club twice.
    m_outdated.insert(club);
    m_changed.push_back(club);
}

void Clubs::Found(const Shared<TXClub>& club, DateTime now) {
    FoundedClub founded;
    founded.club = club;
    founded.since = now;
    // Closed from its first moment, the club gets no newcomers later on.
    if (!TakesStrangers(*club)) founded.closed = now;
    // Saved before Join, which loads the club to look at its owner.
    Save(founded);
    Join(club->ownerId, club->clubId, now);
}

void Clubs::Edit(const Shared<TXClub>& club, DateTime now) {
    KeepResults(club->clubId, now);
    const Shared<FoundedClub> founded = Load(club->clubId);
    // Opening drops the closing time, and newcomers whose time came meanwhile appear at once. A
    // club that stays closed keeps its first closing time: moving it from day 3 to day 5 would let
    // in those of the days between.
    if (TakesStrangers(*club))
        founded->closed.reset();
    else if (!founded->closed)
        founded->closed = now;
    founded->club = club;
    Save(*founded);
}

void Clubs::Join(const Guid& player, const Guid& club, DateTime now) {
    KeepResults(club, now);
    // He may still be in a club that the tables have lost.
    m_store.Do("INSERT OR REPLACE INTO member (player, club, joined) VALUES (?, ?, ?)", player, club,
               now.Ticks());
    // Gives back the prize that Leave took from the points he earned here earlier this season.
    if (const ClubSeasonDates season = LatestClubSeason(m_tables, now);
        IsInTimeForPrize(m_tables, season, now))
        m_store.Do("UPDATE score SET prize = 1 WHERE season = ? AND club = ? AND player = ? AND prize = 0",
                   season.number, club, player);
    // Simulated drivers keep a club only until a player comes.
    if (const Shared<FoundedClub> founded = Load(club);
        founded && !Player::Load(m_store, founded->club->ownerId)) {
        founded->club->ownerId = player;
        Save(*founded);
    }
    Change(club);
}

void Clubs::Leave(const Guid& player, DateTime now) {
    // Read before the DELETE, since ClubOf relies on the membership row.
    const Guid club = ClubOf(player);
    KeepResults(club, now);
    m_store.Do("DELETE FROM member WHERE player = ?", player);
    // Once the season is over, the share in its prize stays untouched.
    if (const ClubSeasonDates season = LatestClubSeason(m_tables, now); now < season.end)
        m_store.Do("UPDATE score SET prize = 0 WHERE season = ? AND club = ? AND player = ?", season.number,
                   club, player);
    Change(club);

    const Shared<FoundedClub> founded = Load(club);
    if (!founded || founded->club->ownerId != player) return;
    // Looked up after the DELETE, so the leaver can't become his own heir.
    const std::optional<ClubNow> left = Find(club, now);
    if (left->members.empty()) return m_store.Do("DELETE FROM club WHERE id = ?", club);
    // Members are sorted by joining time, so the first real player is the longest-serving. Without
    // one the first simulated member takes over until a player joins.
    const auto heir = std::ranges::find(left->members, false, &ClubMemberNow::isSimulated);
    founded->club->ownerId = heir == left->members.end() ? left->members.front().id : heir->id;
    Save(*founded);
}

void Clubs::RemoveSimulated(const ClubNow& from, const Guid& member, DateTime now) {
    KeepResults(from.club->clubId, now);
    // Once removed, the member is no longer simulated here and his points would vanish from the
    // total. The row freezes them, and Find then counts them as former points. He must be a member
    // in the given state.
    m_store.Do("INSERT INTO score (season, club, player, points, prize) VALUES (?, ?, ?, ?, 0)",
               LatestClubSeason(m_tables, now).number, from.club->clubId, member, from.Find(member)->points);
    const Shared<FoundedClub> founded = Load(from.club->clubId);
    if (!founded->removed.Exists()) founded->removed = List<Guid>::New();
    founded->removed.Add(member);
    Save(*founded);
}

// Who joined at the last moment helps his club, but has no share in its prize.
void Clubs::AddPoints(const Guid& player, const Guid& club, int64_t points, DateTime now,
                      const std::string& device) {
    const ClubSeasonDates season = LatestClubSeason(m_tables, now);
    DateTime joined;
    m_store.One(
        "SELECT joined FROM member WHERE player = ?",
        [&](const Row& row) { joined = DateTime(row.Number(0), DateTime::Kind::Utc); }, player);
    // Further points add up, 40 and 25 to 65, while prize keeps the value it has; only Join and
    // Leave change it later.
    m_store.Do(
        "INSERT INTO score (season, club, player, points, prize) VALUES (?, ?, ?, ?, ?) ON CONFLICT DO "
        "UPDATE SET points = points + excluded.points",
        season.number, club, player, points, IsInTimeForPrize(m_tables, season, joined) ? 1 : 0);
    // With a wrong clock this season may have been over once.
    m_store.Do("DELETE FROM clubResult WHERE season = ? AND club = ?", season.number, club);
    m_lastEarners[player] = device;
    // The board isn't marked, unlike in Change, so new points reach it when it is next rebuilt.
    m_changed.push_back(club);
}

void Clubs::CorrectTimes(const Guid& player, DateTime now) {
    // min only pulls back times that lie ahead of now; earlier ones stay.
    m_store.Do("UPDATE member SET joined = min(joined, ?) WHERE player = ?", now.Ticks(), player);
    const Shared<FoundedClub> founded = Load(ClubOf(player));
    if (!founded || founded->since <= now) return;
    founded->since = now;
    // The kept newcomers were worked out from the old founding time.
    m_newcomers.erase(founded->club->clubId);
    Save(*founded);
}

std::string Clubs::LastEarnerOf(const Guid& player) const {
    // Held in memory only, so it is empty until the player earns points in this run.
    const auto found = m_lastEarners.find(player);
    return found == m_lastEarners.end() ? "" : found->second;
}

}  // namespace torvex::backend

// Clubs on the backend: founding, joining and running one, its points, seasons and prizes, and what its socket says.
#include <numeric>
#include <set>

#include "backend/client.h"
#include "game/data/api/account.h"
#include "game/data/api/club_socket.h"
#include "game/data/api/clubs.h"
#include "game/data/api/races.h"
#include "game/data/api/seasons.h"
#include "game/data/api/sync.h"
#include "game/data/api/tutorial.h"
#include "game/data/race_seal.h"
#include "game/data/races/race_database.h"
#include "game/data/wire/prizes.h"
#include "game/data/wire/user_car.h"

namespace torvex::backend {
namespace {

using namespace game;

// Plays clubs through the backend's requests as the game would, with several named players sharing
// one client: whoever logged in last makes the next request. A typical test founds a club, shifts
// the clock to the moment of interest, logs in again and compares the server's answers with what
// was done before. Debug requests stand in for long racing by giving points and scores. The rules
// for simulated drivers, bad words and season dates are tested on the tables without a server,
// while the socket tests feed events to the pipeline and read the frames it sends. A benchmark at
// the end runs only on request.
constexpr const char* kGold = "hardCurrency1";

class BackendClubs : public testing::Test {
protected:
    // An hour into a season, so that no test meets its end by chance.
    void SetUp() override {
        const Tables tables(TORVEX_SOURCE "/content/tables");
        const DateTime now = Clock::UtcNow();
        const int32_t season = LatestClubSeason(tables, now).number;
        // With a next season that starts in 2 days, the shift is 172,800 + 3,600 = 176,400
        // seconds.
        client.Later((ClubSeasonNumbered(tables, season + 1).start - now).TotalSeconds() + 3600);
    }
    // A player of level 17, who may enter clubs, and whose requests are the next ones.
    Guid As(const std::string& name) {
        // The device's name decides the player, so the same name leads back to the same id, even
        // after the clock has moved.
        const Guid id = *Guid::Parse(client.LogIn("the device of a driver called " + name));
        // A known player only logs in again; the set-up below would otherwise take them out of the
        // club they have joined in the test.
        if (!m_players.insert(id).second) return id;
        client.Ask(Api::DebugMakeSamplePlayer, {"mid"});
        // The sample player may come with a club, while the tests count on a player who is free to
        // found or join one.
        if (Sync()->club) LeaveOwn();
        return id;
    }
    Shared<SyncResponse> Sync() { return client.Ask(Api::Sync); }
    void LeaveOwn() { client.Ask(Api::LeaveClub, {Sync()->club->clubId}); }

    static ClubDetails Details(const std::string& name = "Red Kites") {
        ClubDetails details;
        details.name = name;
        details.description = "Two lines,\nboth fine.";
        details.locale = "en";
        details.backgroundName = "Club_Icon_Background_01";
        details.iconName = "Club_Icon_Foreground_01";
        details.backgroundColor = details.iconColor = Make<ColorDto>(Colour{1, 0, 0, 1});
        return details;
    }
    Guid Found(const std::string& name = "Red Kites") {
        return client.Ask(Api::CreateClub, {kGold, Details(name)})->club->clubId;
    }
    // A join that isn't possible still answers with status 200 and tells why in its result, so Ask
    // is right for failures such as Full, too.
    ClubJoinResult Join(const Guid& club) { return client.Ask(Api::JoinClub, {club})->result; }

    // The next request is made as somebody else, or at another time.
    void GoTo(DateTime time, const std::string& player) {
        // The server's time is asked for while the old login still holds; the difference may be
        // negative. The login after the jump is needed even for the same player, since a token
        // doesn't last for days.
        client.Later(
            (time - DateTime::ParseIso(*client.Ask(Api::TimeSync)->serverTime).value()).TotalSeconds());
        As(player);
    }
    template <class Q, class T>
    void ExpectRefused(const char* reason, const Endpoint<Q, T>& endpoint,
                       const std::type_identity_t<Q>& request) {
        // The phrase matters as much as the status: three statuses count as a refusal, and only
        // the text shows that the request failed for the expected reason.
        const HttpReply reply = client.Send(endpoint, request);
        EXPECT_TRUE(reply.status == 409 || reply.status == 400 || reply.status == 404)
            << reply.status << reply.body;
        EXPECT_NE(reply.body.find(reason), std::string::npos) << reply.body;
    }

    Client client;

private:
    std::set<Guid> m_players;
};

// ---------------------------------------------------------------- founding and finding

TEST_F(BackendClubs, AClubCostsItsPriceAndBelongsToItsFounder) {
    // LogIn is used directly here, because As would raise the player to a level that may have
    // clubs.
    client.LogIn("a new player's device, too early for clubs");
    ExpectRefused("open at level 5", Api::CreateClub, {kGold, Details()});
    ExpectRefused("open at level 5", Api::JoinClub, {Guid::Random()});

    const Guid founder = As("Ada");
    const int32_t gold = Sync()->user->gold();
    ExpectRefused("costs gold", Api::CreateClub, {"hardCurrency2", Details()});
    struct Case {
        const char *name, *description, *badge;
    };
    constexpr const char* kBadge = "Club_Icon_Foreground_01";
    // Each case is meant to fail for one field. The name of 25 characters is too long already,
    // while the 22 of "Kestrel Secret Society" in the next test pass.
    for (const Case& c :
         {Case{" ", "", kBadge}, Case{"<size=900>Hi", "", kBadge}, Case{"Two\nlines", "", kBadge},
          Case{"A name that is far too long for any label there is", "", kBadge},
          Case{"\xff\xfe", "", kBadge}, Case{"Fine", "\x07", kBadge}, Case{"Fine", "", "../../etc/passwd"},
          Case{"Fine", "", "Club_Icon_Foreground_99"}, Case{"A name of 25 characters!!", "", kBadge},
          Case{"Fine", "", ""}}) {
        ClubDetails details = Details(c.name);
        details.description = c.description;
        details.iconName = c.badge;
        EXPECT_EQ(client.Send(Api::CreateClub, {kGold, details}).status, 400) << c.name;
    }
    ClubDetails rude = Details("Shit happens");
    // Bad words don't count as a malformed request: the status is 200, and the result names the
    // field.
    EXPECT_EQ(client.Ask(Api::CreateClub, {kGold, rude})->result, ClubCreationResult::ProfanityFailName);
    // The exchange moves the rude text into the description and puts a harmless name in its place,
    // so this time the description alone is at fault.
    rude.description = std::exchange(rude.name, "Kestrels");
    EXPECT_EQ(client.Ask(Api::CreateClub, {kGold, rude})->result, ClubCreationResult::ProfanityFailDesc);
    EXPECT_FALSE(Sync()->club);
    EXPECT_EQ(Sync()->user->gold(), gold);

    const auto created = client.Ask(Api::CreateClub, {kGold, Details("Kestrels")});
    EXPECT_EQ(created->result, ClubCreationResult::Success);
    EXPECT_EQ(created->club->ownerId, founder);
    const auto sync = Sync();
    EXPECT_EQ(sync->user->gold(), gold - sync->clubsConfig->clubCreationCost);
    EXPECT_EQ(std::pair(sync->club->name.value(), sync->club->numMembers),
              std::pair(std::string("Kestrels"), 1));
    EXPECT_EQ(sync->clubPlayerData->clubId, created->club->clubId);
    ExpectRefused("in a club already", Api::CreateClub, {kGold, Details()});

    // The value is changed by a difference: with 1,000 gold left the change is -976, which leaves
    // 24. Leaving the club comes before the next try, or that would be refused for the membership
    // and not for the gold.
    client.Ask(Api::DebugChangeValue, {kGold, -sync->user->gold() + 24});
    LeaveOwn();
    ExpectRefused("Not enough", Api::CreateClub, {kGold, Details()});
}

TEST_F(BackendClubs, SearchesFindWhatPlayersAskFor) {
    As("Ada");
    ClubDetails hidden = Details("Kestrel Secret Society");
    // A closed club stays out of the searches, yet its id still leads to it.
    hidden.joinType = ClubJoinType::Closed;
    const Guid secret = client.Ask(Api::CreateClub, {kGold, hidden})->club->clubId;
    As("Ben");
    const Guid open = Found("The Kestrels of Rye");

    const auto clause = [](const std::string& json) {
        return std::vector{ParseAnyJson(json).As<JsonObject>()};
    };
    // The two lists reach the server as they are: must holds conditions such as ranges, should
    // holds the texts looked for. The language is German here, whatever the player logged in with.
    const auto search = [&](std::vector<JsonObject> must, std::vector<JsonObject> should, int32_t from = 0) {
        const auto found =
            client.Ask(Api::SearchClubs, {"de", from, 25, std::move(must), std::move(should)})->clubs;
        return std::vector<Shared<TXClub>>(found.begin(), found.end());
    };
    const auto named = search({}, clause(R"({"match":{"name":{"query":"rye kestrels"}}})"));
    ASSERT_EQ(named.size(), 1u);
    EXPECT_EQ(named[0]->clubId, open);
    // The pattern fits the names of both clubs, so a single hit shows that the closed one was left
    // out.
    EXPECT_EQ(search({}, clause(R"({"wildcard":{"name":{"value":"kes*"}}})")).size(), 1u);
    EXPECT_EQ(search({}, clause(R"({"match":{"name":{"query":"nobodyhasthis"}}})")).size(), 0u);
    EXPECT_EQ(client.Ask(Api::SearchClubById, {secret})->club->clubId, secret) << "friends pass on its id";
    EXPECT_FALSE(client.Ask(Api::SearchClubById, {Guid::Random()})->club);

    // This bound comes as a string and the next ones as numbers; the server has to take both.
    const auto strong = search(clause(R"({"range":{"clubPointsTotal":{"gte":"100"}}})"), {});
    for (const auto& club : strong) EXPECT_GE(club->clubPointsTotal, 100);
    for (const auto& club : search(clause(R"({"range":{"numMembers":{"gt":9,"lte":12}}})"), {}))
        EXPECT_TRUE(club->numMembers > 9 && club->numMembers <= 12) << club->numMembers;

    // Pages follow each other, and clubs of the player's language come first.
    std::set<Guid> seen;
    // Four pages of 25 must give 100 different clubs; a club on two pages would fail the insert.
    // Full clubs, with 30 members, have no place in the list.
    for (int page = 0; page < 4; ++page)
        for (const auto& club : search({}, {}, page * 25)) {
            EXPECT_TRUE(seen.insert(club->clubId).second);
            EXPECT_EQ(club->locale, "de");
            EXPECT_LT(club->numMembers, 30);
        }
    EXPECT_EQ(seen.size(), 100u);

    // In turn: a field that can't be searched, an unknown comparison, an unknown kind of clause,
    // and a number where an object belongs.
    for (const char* odd :
         {R"({"match":{"password":{"query":"a"}}})", R"({"range":{"numMembers":{"near":3}}})",
          R"({"script":{"name":{"value":"a"}}})", R"({"match":7})"})
        EXPECT_EQ(client.Send(Api::SearchClubs, {"en", 0, 25, clause(odd), {}}).status, 400) << odd;
}

// ---------------------------------------------------------------- members

TEST_F(BackendClubs, MembersComeGoAndInherit) {
    As("Ada");
    // Declarators are evaluated from left to right: Ada founds hers, then the comma operator logs
    // Ben in before he founds the other.
    const Guid club = Found(), other = (As("Ben"), Found("Others"));
    EXPECT_EQ(Join(club), ClubJoinResult::AlreadyJoinedAnother);
    ExpectRefused("aren't in this club", Api::LeaveClub, {club});
    LeaveOwn();
    EXPECT_FALSE(Sync()->club);
    EXPECT_FALSE(client.Ask(Api::SearchClubById, {other})->club) << "nobody was left in it";
    EXPECT_EQ(Join(other), ClubJoinResult::Fail);

    EXPECT_EQ(Join(club), ClubJoinResult::Success);
    EXPECT_EQ(Join(club), ClubJoinResult::Success) << "the game may ask twice";
    const Guid ben = Sync()->user->vantorId;
    EXPECT_EQ(Sync()->club->numMembers, 2);
    ClubDetails details = Details("Ben's Kites");
    details.clubId = club;
    ExpectRefused("Only the club's owner", Api::UpdateClub, {details});

    As("Ada");
    details.hidden = details.nameAndDescLocked = true;  // not hers to decide
    const auto edited = client.Ask(Api::UpdateClub, {details})->club;
    EXPECT_EQ(std::tuple(*edited->name, edited->hidden, edited->nameAndDescLocked),
              std::tuple(std::string("Ben's Kites"), false, false));
    // Ben is the only member left, so the club must pass to him rather than vanish as the empty
    // one did above.
    LeaveOwn();
    EXPECT_EQ(client.Ask(Api::SearchClubById, {club})->club->ownerId, ben);

    // Players fill it up to its last place.
    for (int i = 0; i < 29; ++i) {
        // With Ben these 29 make 30. The clock isn't moved meanwhile, so simulated drivers get no
        // time to take up places.
        As("number " + std::to_string(i));
        EXPECT_EQ(Join(club), ClubJoinResult::Success);
    }
    As("Ada");
    EXPECT_EQ(Join(club), ClubJoinResult::Full);
    EXPECT_EQ(client.Ask(Api::SearchClubById, {club})->club->numMembers, 30);
}

TEST_F(BackendClubs, ALockedClubKeepsItsNameUntilItIsUnlocked) {
    // LogIn instead of As, which would make the player leave the club that comes with the sample.
    client.LogIn("a device in one of the game's own clubs");
    client.Ask(Api::DebugMakeSamplePlayer, {"mid"});
    ExpectRefused("Only a founded club", Api::DebugLockClub, {true});

    As("Ada");
    ClubDetails details = Details("Blue Kites");
    details.clubId = Found("Red Kites");
    details.description = "New words.";
    details.joinType = ClubJoinType::InviteOnly;
    // The same edit is sent twice. While locked, the name and description stay and the way to join
    // changes; once unlocked, the whole edit goes through.
    for (const bool isLocked : {true, false}) {
        EXPECT_EQ(client.Ask(Api::DebugLockClub, {isLocked})->club->nameAndDescLocked, isLocked);
        const auto edited = client.Ask(Api::UpdateClub, {details})->club;
        EXPECT_EQ(*edited->name, isLocked ? "Red Kites" : "Blue Kites");
        EXPECT_EQ(*edited->description == "New words.", !isLocked);
        EXPECT_EQ(edited->joinType, details.joinType) << "what the lock leaves open";
    }
}

TEST_F(BackendClubs, OnlyTheOwnerRemovesMembersAndNotAtASeasonsEnd) {
    As("Ada");
    const Guid club = Found(), ben = As("Ben");
    Join(club);
    ExpectRefused("Only the club's owner", Api::KickMember, {club, ben});
    ExpectRefused("no other ranks", Api::PromoteMember, {club, ben});
    const DateTime end = Sync()->clubSeason->endDate;

    // Four hours before the end and 60 seconds after it, removals are refused for different
    // reasons; an hour after the end the prizes are settled and removals work again.
    GoTo(end.AddSeconds(-4 * 3600), "Ada");
    ExpectRefused("shortly before", Api::KickMember, {club, ben});
    GoTo(end.AddSeconds(60), "Ada");
    EXPECT_EQ(Sync()->clubSeason->state, ClubSeasonState::Awarding);
    ExpectRefused("being worked out", Api::KickMember, {club, ben});
    ExpectRefused("being worked out", Api::LeaveClub, {club});

    GoTo(end.AddSeconds(3600), "Ada");
    EXPECT_EQ(Sync()->clubSeason->state, ClubSeasonState::Awarded);
    ExpectRefused("isn't in your club", Api::KickMember, {club, Guid::Random()});
    // Simulated drivers may have joined by now, so the number is read just before the removal
    // rather than assumed to be 2.
    const int32_t before = Sync()->club->numMembers;
    EXPECT_EQ(client.Ask(Api::KickMember, {club, ben})->club->numMembers, before - 1);
    As("Ben");
    EXPECT_FALSE(Sync()->club);
}

TEST_F(BackendClubs, AClubsReportsCountEveryPlayerOnce) {
    As("Ada");
    const Guid club = Found("Something Rude");
    for (int i = 1; i <= 3; ++i) {
        As("number " + std::to_string(i));
        const auto report = client.Ask(Api::ReportClub, {club, ClubReportType::Name});
        // The count runs over players: the third one gets 3 both times, since a second report by
        // the same player adds nothing.
        EXPECT_EQ(std::tuple(report->result, report->clubId, report->timesReported), std::tuple(0, club, i));
        EXPECT_EQ(client.Ask(Api::ReportClub, {club, ClubReportType::Name})->timesReported, i) << "once each";
    }
}

TEST_F(BackendClubs, SimulatedMembersCanBeRemoved) {
    As("Ada");
    const Guid club = Found();
    client.Later(6 * 3600);
    As("Ada");
    // The test works out the club's newcomers itself, which needs NewcomersTo to give the server
    // and the test the same ids for the same club. The first of them must have joined within the 6
    // hours.
    const Guid newcomer = NewcomersTo(club, DateTime(), 30).front().id;
    const int32_t before = Sync()->club->numMembers;
    EXPECT_EQ(client.Ask(Api::KickMember, {club, newcomer})->club->numMembers, before - 1);
    ExpectRefused("isn't in your club", Api::KickMember, {club, newcomer});
}

TEST_F(BackendClubs, MembersCanBeReported) {
    const Guid ada = As("Ada"), club = Found();
    As("Ben");
    ExpectRefused("isn't in your club", Api::ReportPlayer, {ada, PlayerReportType::Name});
    Join(club);
    for (const PlayerReportType reason : {PlayerReportType::Name, PlayerReportType::Avatar}) {
        const auto report = client.Ask(Api::ReportPlayer, {ada, reason});
        EXPECT_EQ(std::tuple(report->result, report->playerId, report->timesReported), std::tuple(0, ada, 1));
        EXPECT_EQ(report->playerReport->ReasonReported, reason);
    }
}

// ---------------------------------------------------------------- points and prizes

TEST_F(BackendClubs, RacesAndPrizesBringPointsToMembersAndCashToOthers) {
    As("Ada");
    const Guid race = RaceEventsDatabase::GetRaceEventByName("Road D Easy Money Easy 1")->ID;
    const Guid car = Sync()->userCars.Last()->userCarId;
    const auto win = [&] {
        EndRaceRequest result;
        result.raceEventId = race;
        result.raceToken = client.Ask(Api::DebugOpenRace, {race, car, {}})->raceToken;
        result.lapTimes = {result.finishTime = 60};
        result.position = 1;
        // The seal is made with the keys in the server's own folder and covers the encoded
        // request, so the other fields must be final before it is worked out.
        const Keys keys = Keys::Load(client.Folder());
        result.raceEndId = SealRaceEnd(EncodeRequest(Api::EndRace, &result).payload,
                                       result.raceToken.ToString(), keys.seal, keys.vector);
        client.Later(70);
        return client.Ask(Api::EndRace, result)->rewardsBreakdown->clubPoints;
    };
    const auto claimPass = [&] {
        const Guid pass = client.Ask(Api::GetSeasonPass)->battlePass->id;
        client.Ask(Api::DebugSetPassIsPro, {pass});
        client.Ask(Api::DebugAddPassPoints, {pass, 450});
        return client.Ask(Api::BattlePassClaimAllPrizes, {pass});
    };
    EXPECT_EQ(win(), 0) << "without a club";
    Found();
    const int32_t points = win();
    EXPECT_GE(points, 10);
    EXPECT_EQ(Sync()->clubPlayerData->clubPoints, points);
    EXPECT_EQ(Sync()->club->clubPointsTotal, points);
    const auto claim = claimPass();
    const int32_t prizes = claim->battlePassPrizes->clubPoints;
    EXPECT_GE(prizes, 150);
    EXPECT_EQ(claim->clubPointsSubbedOut, 0);
    EXPECT_EQ(claim->clubPlayerData->clubPoints, points + prizes);

    As("Ben");
    const auto paid = claimPass();
    // Without a club the prize points are replaced at ten to one: the 150 or more that Ada got
    // make at least 1,500 here.
    EXPECT_EQ(std::pair(paid->battlePassPrizes->clubPoints, paid->clubPointsSubbedOut),
              std::pair(0, 10 * prizes));
}

TEST_F(BackendClubs, ASeasonsPrizesAreClaimedOnceByThoseWhoStayed) {
    As("Ada");
    const Guid club = Found();
    const auto season = Sync()->clubSeason;
    // Enough to put the club first at the season's end, which the prizes below rely on.
    client.Ask(Api::DebugChangeClubPoints, {900'000});
    As("Ben");
    Join(club);
    const int32_t points = client.Ask(Api::DebugChangeClubPoints, {70})->clubPlayerData->clubPoints;
    As("Cleo");
    Join(club);
    client.Ask(Api::DebugChangeClubPoints, {50});
    LeaveOwn();
    EXPECT_TRUE(Sync()->clubSeasonRewards.IsEmpty());
    ExpectRefused("earned no prize", Api::ClaimClubSeasonRewards, {season->id});
    As("Ben");
    ExpectRefused("being worked out", Api::ClaimClubSeasonRewards, {season->id});

    GoTo(season->endDate.AddSeconds(9 * 86'400), "Cleo");  // in the next season
    EXPECT_TRUE(Sync()->clubSeasonRewards.IsEmpty()) << "she had left";
    As("Ben");
    const auto rewards = client.Ask(Api::SyncEvents)->clubSeasonRewards;
    ASSERT_EQ(rewards.Count(), 1);
    EXPECT_EQ(std::tuple(rewards[0]->eventId, rewards[0]->position), std::tuple(season->id, 0));
    // 900,000 + 70 + 50 = 900,120: Cleo's 50 count although she left. Simulated drivers may add to
    // it, so this is a lower bound.
    EXPECT_GE(rewards[0]->score, 900'120) << "points stay with the club";
    EXPECT_EQ(Sync()->clubPlayerData->clubPoints, 0) << "the next season begins from nothing";

    const int32_t gold = Sync()->user->gold();
    const auto claim = client.Ask(Api::ClaimClubSeasonRewards, {season->id});
    // The final place counts from 0, while the rank counts from 1; with 70 points against Ada's
    // 900,000 Ben can't be better than second.
    EXPECT_EQ(std::tuple(claim->finalPosition, claim->seasonNumber, claim->points, claim->alreadyClaimed),
              std::tuple(0, season->seasonNumber, points, false));
    EXPECT_GE(claim->rank, 2);
    EXPECT_EQ(claim->eventRewards->gold, 30);
    EXPECT_EQ(Sync()->user->gold() - gold, 30 + (claim->levelUpRewards ? claim->levelUpRewards->gold : 0));
    EXPECT_EQ(claim->contextLeaderboard->top[0]->clubId, club);
    EXPECT_TRUE(Sync()->clubSeasonRewards.IsEmpty());
    const auto again = client.Ask(Api::ClaimClubSeasonRewards, {season->id});
    EXPECT_TRUE(again->alreadyClaimed && !again->eventRewards);
}

TEST_F(BackendClubs, ASeasonThatIsOverStaysAsItWas) {
    As("Ada");
    const Guid club = Found();
    client.Ask(Api::DebugChangeClubPoints, {100});
    As("Ben");
    Join(club);
    client.Ask(Api::DebugChangeClubPoints, {100});
    const auto season = Sync()->clubSeason;
    GoTo(season->endDate.AddSeconds(60), "Ada");
    // Read after the season's end but before any removal, this is the score that both claims have
    // to repeat.
    const int64_t points = Sync()->club->clubPointsTotal;
    GoTo(season->endDate.AddSeconds(9 * 86'400), "Ada");
    int removed = 0;
    // Some of these drivers may not have joined, and a refusal for them is fine, so Send is used
    // here and one success is enough.
    for (const SimulatedMember& member : NewcomersTo(club, DateTime(), 30))
        removed += client.Send(Api::KickMember, {club, member.id}).status == 200;
    EXPECT_GT(removed, 0);
    for (const char* player : {"Ada", "Ben"}) {
        As(player);
        EXPECT_EQ(client.Ask(Api::ClaimClubSeasonRewards, {season->id})->finalScore, points) << player;
    }
}

TEST_F(BackendClubs, WhoJoinsAtTheLastMomentOrHardlyRacesHasNoShareInThePrize) {
    As("Ada");
    const Guid club = Found();
    const auto season = Sync()->clubSeason;
    client.Ask(Api::DebugChangeClubPoints, {900'000});
    // The moments run from early to late, so the clock doesn't turn back. Ben is the case that
    // counts: Dora joins as early but has only 20 points, and Cleo has as many points but joins 4
    // hours before the end.
    for (const auto& [name, hoursLeft, points] :
         {std::tuple("Ben", 6, 70), std::tuple("Dora", 6, 20), std::tuple("Cleo", 4, 70)}) {
        GoTo(season->endDate.AddSeconds(-3600.0 * hoursLeft), name);
        Join(club);
        // Sets a total rather than adding: with 0 points so far the change is 70, with 15 it would
        // be 55.
        client.Ask(Api::DebugChangeClubPoints, {points - Sync()->clubPlayerData->clubPoints});
    }
    for (const auto& [name, prizes] :
         {std::pair("Ada", 1), std::pair("Ben", 1), std::pair("Cleo", 0), std::pair("Dora", 0)}) {
        GoTo(season->endDate.AddSeconds(9 * 86'400), name);
        EXPECT_EQ(Sync()->clubSeasonRewards.Count(), prizes) << name;
    }
}

TEST_F(BackendClubs, APrizeOutlivesItsClub) {
    As("Ada");
    ClubDetails details = Details();
    // With strangers kept out, Ada stays the only member: the score is exactly hers, and the club
    // is gone once she leaves.
    details.joinType = ClubJoinType::Closed;
    client.Ask(Api::CreateClub, {kGold, details});
    const auto season = Sync()->clubSeason;
    client.Ask(Api::DebugChangeClubPoints, {900'000});
    GoTo(season->endDate.AddSeconds(9 * 86'400), "Ada");
    LeaveOwn();
    const auto rewards = Sync()->clubSeasonRewards;
    ASSERT_EQ(rewards.Count(), 1);
    EXPECT_EQ(std::pair(rewards[0]->position, rewards[0]->score), std::pair(0, int64_t{900'000}));
    const auto claim = client.Ask(Api::ClaimClubSeasonRewards, {season->id});
    EXPECT_EQ(std::tuple(claim->finalPosition, claim->rank, claim->eventRewards->gold),
              std::tuple(0, int64_t{1}, 30));
}

// Simulated drivers join a founded club in its first days.
TEST_F(BackendClubs, AFounderWhoComesBackOwnsTheClubAgain) {
    const Guid ada = As("Ada"), club = Found();
    client.Later(4 * 86'400);
    As("Ada");
    ASSERT_GT(Sync()->club->numMembers, 1);
    LeaveOwn();
    EXPECT_NE(client.Ask(Api::SearchClubById, {club})->club->ownerId, ada);
    // Joining brings the ownership back to the founder, though another member holds it by then.
    EXPECT_EQ(Join(club), ClubJoinResult::Success);
    EXPECT_EQ(Sync()->club->ownerId, ada);
}

TEST_F(BackendClubs, ClosedClubsTakeNoStrangers) {
    struct Case {
        const char* founder;
        ClubJoinType joinType;
        bool takesSome;
    };
    const Case cases[] = {{"Ada", ClubJoinType::Open, true},
                          {"Ben", ClubJoinType::Closed, false},
                          {"Cleo", ClubJoinType::InviteOnly, false}};
    for (const Case& c : cases) {
        As(c.founder);
        ClubDetails details = Details(std::string("Kites of ") + c.founder);
        details.joinType = c.joinType;
        client.Ask(Api::CreateClub, {kGold, details});
    }
    // The three clubs wait the same 4 days, which leaves the way to join as the cause of any
    // difference.
    client.Later(4 * 86'400);
    for (const Case& c : cases) {
        As(c.founder);
        EXPECT_EQ(Sync()->club->numMembers > 1, c.takesSome) << c.founder;
    }
}

TEST_F(BackendClubs, AClubThatHidesKeepsItsMembersAndPoints) {
    As("Ada");
    ClubDetails details = Details();
    details.clubId = Found();
    client.Later(2 * 86'400);
    As("Ada");
    const auto open = Sync()->club;
    // The open club must have gained drivers first; otherwise equal numbers below would prove
    // nothing.
    ASSERT_GT(open->numMembers, 1);
    details.joinType = ClubJoinType::Closed;
    client.Ask(Api::UpdateClub, {details});
    client.Later(2 * 86'400);
    As("Ada");
    const auto hidden = Sync()->club;
    EXPECT_EQ(hidden->numMembers, open->numMembers) << "no stranger finds it any more";
    EXPECT_GE(hidden->clubPointsTotal, open->clubPointsTotal);
}

TEST_F(BackendClubs, AClubThatWasFoundedWithAWrongClockPaysItsPrizes) {
    constexpr double kYear = 52 * 7 * 86'400;
    client.Later(kYear);
    As("Ada");
    Found();
    // The way back is as long as the way there, so the club now has a founding date about a year
    // ahead of the clock.
    client.Later(-kYear);
    As("Ada");
    const auto season = Sync()->clubSeason;
    client.Ask(Api::DebugChangeClubPoints, {900'000});
    client.Later(4 * 86'400);
    As("Ada");
    EXPECT_GT(Sync()->club->numMembers, 1) << "others come";
    GoTo(season->endDate.AddSeconds(9 * 86'400), "Ada");
    EXPECT_EQ(Sync()->clubSeasonRewards.Count(), 1);
}

TEST_F(BackendClubs, TheBoardRanksEveryClubOnceAndMovesOn) {
    As("Ada");
    const Guid club = Found();
    const auto season = Sync()->clubSeason;
    GoTo(season->startDate.AddSeconds(4 * 86'400), "Ada");
    const auto board = client.Ask(Api::GetClubLeaderboard, {season->id, club, 50});
    ASSERT_EQ(board->top.Count(), 50);
    ASSERT_FALSE(board->entries.IsEmpty());
    // The first 50 places come in top and a stretch around the club in entries. Starting beyond 50
    // means that the two don't overlap, so the loop can check them as a single list in which
    // scores don't rise.
    EXPECT_GT(board->firstEntryRank, 50);
    std::set<Guid> seen;
    int64_t last = std::numeric_limits<int64_t>::max();
    for (const auto& entries : {board->top, board->entries})
        for (const auto& entry : entries) {
            EXPECT_TRUE(seen.insert(entry->clubId).second);
            EXPECT_LE(entry->score, last);
            last = entry->score;
        }
    const int32_t rank = client.Ask(Api::GetClubRank, {season->id, club})->rank;
    // The first entry's rank turns a rank into an index: if that is 240, rank 245 is entries[5].
    EXPECT_EQ(board->entries[rank - board->firstEntryRank]->clubId, club);
    EXPECT_GT(Sync()->club->numMembers, 1) << "drivers have joined since";

    client.Ask(Api::DebugSetClubScore, {season->id, club, 800'000, season->endDate});
    const auto risen = client.Ask(Api::GetClubLeaderboard, {season->id, club, 50});
    EXPECT_EQ(std::pair(risen->top[0]->clubId, risen->top[0]->score), std::pair(club, int64_t{800'000}));
    // The club is in the top now, so the entries simply go on with place 51.
    EXPECT_EQ(risen->firstEntryRank, 51);
    ExpectRefused("season is over", Api::GetClubRank, {Guid::Random(), club});
}

TEST(BackendClubRules, SimulatedDriversOnlyGainAndOnlyWhileTheyRace) {
    const Tables tables(TORVEX_SOURCE "/content/tables");
    const std::vector<SimulatedClub> clubs = SimulateClubs(tables);
    ASSERT_EQ(clubs.size(), 300u);
    std::set<std::string> names;
    const DateTime start = ClubSeasonNumbered(tables, 5).start;
    int racing = 0, moments = 0;
    for (const SimulatedClub& club : clubs) {
        names.insert(*club.club->name);
        std::set<std::string> drivers;
        for (const SimulatedMember& member : club.members) EXPECT_TRUE(drivers.insert(member.name).second);
        // One driver per club is followed: 300 drivers at 7 * 144 = 1,008 moments each make
        // 302,400 looks.
        const SimulatedMember& member = club.members.front();
        int64_t before = 0;
        for (DateTime time = start; time < start.AddSeconds(7 * 86'400); time = time.AddSeconds(600)) {
            const int64_t points = member.PointsBetween(start, time);
            EXPECT_GE(points, before);
            // Looking at both ends and the middle of the 10 minutes can miss a drive of under 5
            // minutes, so up to 90 points are allowed though no race was seen.
            if (!member.IsRacing(time) && !member.IsRacing(time.AddSeconds(-600)) &&
                !member.IsRacing(time.AddSeconds(-300))) {
                EXPECT_LE(points - before, 90) << "a short drive between two looks";
            }
            racing += member.IsRacing(time);
            ++moments;
            before = points;
        }
    }
    EXPECT_EQ(names.size(), clubs.size());
    // Of 302,400 looks, more than 3,024 and fewer than 60,480 must find the driver racing, so the
    // drivers are neither idle nor at it day and night.
    EXPECT_GT(racing, moments / 100);
    EXPECT_LT(racing, moments / 5);
}

// Bad words are found across words, too, so those that often meet in harmless texts mustn't count.
TEST(BackendClubRules, OnlyBadWordsAreRefused) {
    Tables tables(TORVEX_SOURCE "/content/tables");
    tables.ReadWordLists();
    for (const char* fine :
         {"Let's hit the road!", "British and Italian cars", "For people who really race", "A bit chaotic",
          "Open Island Racers", "Scunthorpe Racers", "Traffic Kings", "Epic until midnight", "Donut Team",
          "Vapor Nights", "Blackjack Assassins", "Internazionale", "The Therapists", "Wir spornen uns an",
          "Epic unterwegs", "Den Pass holen wir"})
        EXPECT_FALSE(tables.HasBadWords(fine)) << fine;
    for (const char* bad : {"Shit happens", "f u c k", "A bit of a bitch", "Who's the whore?", "Fick dich"})
        EXPECT_TRUE(tables.HasBadWords(bad)) << bad;
}

TEST(BackendClubRules, SeasonsFollowEachOtherWithAPause) {
    const Tables tables(TORVEX_SOURCE "/content/tables");
    for (const int32_t number : {-3, 0, 1, 2, 40}) {
        const ClubSeasonDates season = ClubSeasonNumbered(tables, number),
                              next = ClubSeasonNumbered(tables, number + 1);
        EXPECT_LT(season.awarded, next.start);
        EXPECT_EQ(LatestClubSeason(tables, season.start).number, number);
        // The pause belongs to the season before it: up to the last moment before the next start,
        // the older number is still the latest.
        EXPECT_EQ(LatestClubSeason(tables, next.start - Duration(1)).number, number);
        EXPECT_NE(season.id, next.id);
    }
}

// ---------------------------------------------------------------- the socket

// Keeps what its game would get.
struct TestSocket : WebSocket {
    void Send(std::string frame) override { frames.push_back(ParseAnyJson(frame).As<JsonObject>()); }
    void Close(uint16_t code) override { closeCode = code; }

    std::vector<JsonObject> frames;
    // 0 stands for a socket that hasn't been closed; Close only notes the code, so a test can go
    // on using the socket.
    int closeCode = 0;
};

// Leaves out the network: a socket's life is told to the pipeline as events, each with the socket
// object, and what the server says lands in that object's frames. Opening, speaking, passing time
// and closing go through Happens, and tests read the outcome with Heard and then Last.
class BackendClubSocket : public BackendClubs {
protected:
    using Socket = std::shared_ptr<TestSocket>;

    // The token travels in the query rather than in a header, with the space after Bearer escaped
    // as %20.
    HttpRequest Handshake(const std::string& token) const {
        return {"GET", "club", "Authorization=Bearer%20" + token + "&Vantor-App-Version=1.0.00", {}, "", ""};
    }
    Socket Open() {
        const HttpRequest request = Handshake(client.token);
        // The same handshake is used twice: as a request, which must answer 101 Switching
        // Protocols, and then as the event that hands the socket over.
        EXPECT_EQ(client.Send(request).status, 101);
        const auto socket = std::make_shared<TestSocket>();
        Happens(socket, SocketEvent::Opened, request);
        return socket;
    }
    void Happens(const Socket& socket, SocketEvent event, HttpRequest request = {}) {
        client.Backend().Run({{std::move(request), nullptr, event, socket}});
    }
    void Say(const Socket& socket, const std::string& frame) {
        HttpRequest request;
        request.body = frame;
        Happens(socket, SocketEvent::Received, request);
    }
    void JoinChannels(const Socket& socket) {
        Say(socket,
            R"({"MessageId":0,"MessageType":10001,"Message":{"channelId":[10000,10001],"args":["",""]}})");
    }
    // The types of the frames since the last call; control frames name the one before.
    std::vector<int32_t> Heard(const Socket& socket) {
        std::vector<int32_t> types;
        // Taking the frames empties the list, so each call reports only what is new; ignoring the
        // result serves to skip old news.
        for (const JsonObject& frame : std::exchange(socket->frames, {})) {
            types.push_back(frame["MessageType"].As<int32_t>());
            m_last[types.back()] = frame["Message"].As<JsonObject>();
            const int32_t id = frame["MessageId"].As<int32_t>();
            // Ids count up from 1 on each socket without gaps. Control frames also name the
            // control frame before them, 0 at first: types 1000, 1003, 1007, 1005 with ids 1 to 4
            // name 0, nothing, 1 and 3.
            EXPECT_EQ(id, ++m_ids[socket.get()]);
            const bool isControl =
                types.back() == 1000 || types.back() == 1002 || types.back() == 1005 || types.back() == 1007;
            EXPECT_EQ(frame.Contains("LastControlMessageId"), isControl);
            if (isControl) {
                EXPECT_EQ(frame["LastControlMessageId"].As<int32_t>(),
                          std::exchange(m_controlIds[socket.get()], id));
            }
        }
        return types;
    }
    template <class T>
    Shared<T> Last(int32_t type) {
        return ParseJson<T>(ToJson(m_last[type]));
    }

private:
    // Shared by the sockets of a test, so Last has to follow the Heard of the socket in question
    // before another one overwrites the type.
    std::map<int32_t, JsonObject> m_last;
    // Keyed by address: a test must keep its sockets alive, as a new one at a reused address would
    // inherit the counts.
    std::map<const WebSocket*, int32_t> m_ids, m_controlIds;
};

using Types = std::vector<int32_t>;

TEST_F(BackendClubSocket, OnlyPlayersWithAGoodTokenGetOne) {
    As("Ada");
    EXPECT_EQ(client.Send(Handshake(client.token)).status, 101);
    EXPECT_EQ(client.Send(Handshake(client.token + "A")).status, 401);
    EXPECT_EQ(client.Send(Handshake("")).status, 401);
    client.Later(2 * 86'400);
    EXPECT_EQ(client.Send(Handshake(client.token)).status, 401);
}

TEST_F(BackendClubSocket, TellsWhoIsInNoClubAnyMore) {
    const Guid ada = As("Ada");
    // A player without a club gets no sync frame on opening but a single one that says they have
    // left.
    EXPECT_EQ(Heard(Open()), Types{1002});
    EXPECT_EQ(Last<MemberLeaveClubMessage>(1002)->vantorId, ada);
}

TEST_F(BackendClubSocket, TellsEveryMemberWhatHappens) {
    As("Ada");
    const Guid club = Found(), ada = Sync()->user->vantorId;
    const Socket first = Open();
    EXPECT_EQ(Heard(first), Types{1000});
    const auto sync = Last<TXClubSyncMessage>(1000);
    EXPECT_EQ(std::tuple(sync->club->clubId, sync->clubMembers.Count(), sync->clubMembers[0]->vantorId,
                         sync->clubMembers[0]->role, sync->memberStatus[0]->onlineState),
              std::tuple(club, 1, ada, 1, ClubMemberOnlineStateObject::Online));
    JoinChannels(first);
    EXPECT_EQ(Heard(first), Types{1003});
    EXPECT_EQ(Last<ChannelJoinedMessage>(1003)->channelId.Count(), 2);

    const Guid ben = As("Ben");
    Join(club);
    EXPECT_EQ(Heard(first), (Types{1007, 1005}));
    EXPECT_EQ(Last<MemberJoinMessage>(1007)->clubMember->vantorId, ben);
    const Socket second = Open();
    EXPECT_EQ(Heard(first), Types{1001}) << "Ben is online";
    client.Ask(Api::DebugChangeClubPoints, {40});
    EXPECT_EQ(Heard(first), Types{1006});
    const auto points = Last<ClubLeaderboardDeltasMessage>(1006);
    // Only the change is sent: one player with 40 points, marked as less than the full list.
    EXPECT_EQ(std::tuple(points->vantorIds[0], points->scores[0], points->isFullLeaderboard),
              std::tuple(ben, int64_t{40}, false));
    EXPECT_EQ(Heard(second), Types{1000}) << "who has joined no channel hears of no points";

    As("Ada");
    client.Ask(Api::KickMember, {club, ben});
    EXPECT_EQ(Heard(second), Types{1002});
    EXPECT_EQ(Last<MemberLeaveClubMessage>(1002)->vantorId, ben);
    // After a removal the whole list of points follows, and its sum is still 40 although Ben has
    // gone.
    EXPECT_EQ(Heard(first), (Types{1002, 1005, 1006}));
    const auto all = Last<ClubLeaderboardDeltasMessage>(1006);
    EXPECT_TRUE(all->isFullLeaderboard) << "his points are still the club's";
    EXPECT_EQ(std::accumulate(all->scores.begin(), all->scores.end(), int64_t{0}), 40);
    Happens(second, SocketEvent::Closed);
    EXPECT_EQ(Heard(first), Types{});
    As("Ben");
    Join(club);
    EXPECT_EQ(Heard(first), (Types{1007, 1005, 1006}));
    EXPECT_TRUE(Last<ClubLeaderboardDeltasMessage>(1006)->isFullLeaderboard) << "his points counted already";

    // Simulated drivers come, race and leave their cars by themselves.
    std::set<int32_t> heard;
    for (int hour = 0; hour < 80; ++hour) {
        client.Later(3600);
        // The server is told that time has passed by the Due event, which makes it look for what
        // has happened since.
        Happens(first, SocketEvent::Due);
        for (const int32_t type : Heard(first)) heard.insert(type);
    }
    // 80 hours from a start early in the season stay within it, so there is no new sync (1000);
    // nor does a simulated driver leave (1002).
    EXPECT_EQ(heard, (std::set{1001, 1005, 1006, 1007}));
    client.Later(7 * 86'400);
    Happens(first, SocketEvent::Due);
    EXPECT_EQ(Heard(first), Types{1000}) << "a new season starts from nothing";
}

// The device that earns points adds them itself.
TEST_F(BackendClubSocket, TellsOfNewNamesAndOfTheOtherDevicesPoints) {
    As("Ada");
    const Guid club = Found();
    const Socket adas = Open();
    JoinChannels(adas);
    const Guid ben = As("Ben");
    const std::string account =
        client
            .Ask("signin/token", R"({"socialType":"facebook","socialId":"ben","name":"Ben"})")["accessToken"]
            .As<std::string>();
    // The opening brace is missing because the same members end two different requests, linking
    // the account and logging in with it.
    const std::string link = R"("socialType":"facebook","socialAccessToken":")" + account + "\"}";
    client.Ask("api/game/associate", "{" + link);
    Join(club);
    const Socket first = Open();
    JoinChannels(first);
    client.LogIn("the second device of Ben");
    // The login with the account replaces the new device's own token, so from here on requests
    // come from Ben's player on his second device.
    client.token =
        client.Ask("api/game/login_v2", R"({"locale":"EN",)" + link)["accessToken"].As<std::string>();
    const Socket second = Open();
    JoinChannels(second);
    for (const Socket& socket : {adas, first, second}) Heard(socket);

    client.Ask(Api::DebugChangeClubPoints, {40});
    EXPECT_EQ(Heard(second), Types{});
    EXPECT_EQ(Heard(first), Types{1006});
    const auto points = Last<ClubLeaderboardDeltasMessage>(1006);
    EXPECT_EQ(std::pair(points->vantorIds[0], points->scores[0]), std::pair(ben, int64_t{40}));
    Heard(adas);

    client.Ask(Api::ToggleSocialName, {true});
    // The new name goes out with the next Due, as a 1007 for a member who is there already.
    Happens(adas, SocketEvent::Due);
    EXPECT_EQ(Heard(adas), Types{1007});
    const auto member = Last<MemberJoinMessage>(1007)->clubMember;
    EXPECT_EQ(member->vantorId, ben);
    EXPECT_NE(*member->displayName, "Ben");
    Happens(adas, SocketEvent::Due);
    EXPECT_EQ(Heard(adas), Types{});
}

TEST_F(BackendClubSocket, RepeatsAFrameAndHangsUpOnNonsense) {
    As("Ada");
    Found();
    const Socket socket = Open();
    Heard(socket);
    const auto replay = [&](int id) {
        Say(socket, R"({"MessageId":-1,"MessageType":10000,"Message":{"id":)" + std::to_string(id) + "}}");
    };
    replay(1);
    // Read without Heard, which expects a new id on each frame, while this one has been sent
    // before.
    ASSERT_EQ(socket->frames.size(), 1u);
    EXPECT_EQ(socket->frames[0]["MessageType"].As<int32_t>(), 1000);
    // No frame 77 has been sent, so it can't be repeated and the socket is closed.
    replay(77);
    EXPECT_EQ(socket->closeCode, 1011);

    for (const char* odd :
         {"", "[]", "7", "{}", R"({"MessageType":"10001"})", R"({"MessageType":10001})",
          R"({"MessageType":10001,"Message":{"channelId":{}}})", "\xff", "{\"MessageType\":10001"}) {
        socket->closeCode = 0;
        Say(socket, odd);
        // 1007 is the WebSocket close code for data that doesn't fit its type here, not the
        // message type with the same number.
        EXPECT_EQ(socket->closeCode, 1007) << odd;
    }
    socket->closeCode = 0;
    // An unknown channel, one named twice and missing args are tolerated.
    Say(socket, R"({"MessageId":0,"MessageType":10001,"Message":{"channelId":[5,10000,10000],"args":[]}})");
    EXPECT_EQ(socket->closeCode, 0);
    Happens(socket, SocketEvent::Closed);
    Happens(socket, SocketEvent::Closed);
    Happens(socket, SocketEvent::Due);
}

// ---------------------------------------------------------------- pace

TEST(BackendBenchmark, ManyClubsAndOpenSockets) {
    // Needs the variable TORVEX_BENCH, as its printed times are meant to be read; nothing here
    // fails for being slow.
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    struct CountingSocket : WebSocket {
        void Send(std::string) override { ++frames; }
        void Close(uint16_t) override {}
        int frames = 0;
    };
    constexpr int kClubs = 1000, kWithSockets = 100, kMembers = 30;
    Store store(":memory:");
    const Tables tables(TORVEX_SOURCE "/content/tables");
    Clubs clubs(store, tables);
    ClubSockets sockets(clubs, tables);
    const DateTime now = ClubSeasonNumbered(tables, 5).start.AddSeconds(6 * 86'400);
    std::vector<std::shared_ptr<CountingSocket>> open;
    std::vector<std::pair<Guid, Guid>> owners;  // with their clubs
    // One transaction covers 1,000 * 30 = 30,000 players; a commit for each would make the set-up
    // far longer.
    store.Begin();
    for (int i = 0; i < kClubs; ++i) {
        const auto club = Make<TXClub>();
        club->clubId = Guid::Random();
        for (int member = 0; member < kMembers; ++member) {
            const Player player{.id = Guid::Random(), .seed = "seed"};
            player.Insert(store);
            if (member == 0) {
                club->ownerId = player.id;
                clubs.Found(club, now);
                owners.emplace_back(player.id, club->clubId);
            } else {
                clubs.Join(player.id, club->clubId, now);
            }
            // Only members of the first 100 clubs are online, which makes 3,000 sockets; the other
            // clubs fill the standings.
            if (i >= kWithSockets) continue;
            open.push_back(std::make_shared<CountingSocket>());
            sockets.Open(open.back(), {player.id, "device"}, now);
            sockets.Receive(open.back(),
                            R"({"MessageType":10001,"Message":{"channelId":[10001],"args":[""]}})", now);
        }
    }
    store.Commit();
    const auto frames = [&] {
        int sum = 0;
        for (const auto& socket : open) sum += std::exchange(socket->frames, 0);
        return sum;
    };
    // Drops the frames of opening, or they would be counted as news.
    frames();
    const Stopwatch news;
    for (int i = 0; i < kWithSockets; ++i) {
        clubs.AddPoints(owners[static_cast<size_t>(i)].first, owners[static_cast<size_t>(i)].second, 10, now);
        sockets.Refresh(owners[static_cast<size_t>(i)].second, now);
    }
    const double seconds = news.Seconds();
    // 100 clubs with 30 listeners each make 3,000 frames, one per socket.
    EXPECT_EQ(frames(), kWithSockets * kMembers) << "the owner hears it too, as none of his games did it";
    std::printf("news for %d sockets of %d clubs: %5.1f ms   (aim: 100)\n", kWithSockets * kMembers,
                kWithSockets, seconds * 1e3);
    for (const bool isFirst : {true, false}) {
        const Stopwatch board;
        const DateTime later = isFirst ? now : now.AddSeconds(11);
        // The board holds the 1,000 clubs founded here and the 300 simulated ones.
        EXPECT_EQ(clubs.BoardOf(LatestClubSeason(tables, later), later).clubs.size(), size_t{kClubs + 300});
        std::printf("%s standings of %d clubs: %5.1f ms   (aim: 50)\n", isFirst ? "first" : "next",
                    kClubs + 300, board.Seconds() * 1e3);
    }
}

}  // namespace
}  // namespace torvex::backend

/*
 * Plays races against the backend through a test client and checks what is paid, stored, refused
 * and opened. Most tests take the same path: a start gives a race token, the client's clock is
 * moved on, and a sealed result is sent under that token. The clock has to move before the end is
 * sent, because a finish time longer than the time since the start is refused. Debug requests put
 * the player into a wanted state without driving there. The tests of RaceResults and RaceLimits
 * call the rules directly and need no client.
 */
#include <deque>
#include <set>

#include "backend/client.h"
#include "backend/rules/race_limits.h"
#include "backend/rules/races.h"
#include "caught_log.h"
#include "game/data/api/account.h"
#include "game/data/api/garage.h"
#include "game/data/api/inventory.h"
#include "game/data/api/races.h"
#include "game/data/api/sync.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/levels.h"
#include "game/data/looks/customisation_database.h"
#include "game/data/race_seal.h"
#include "game/data/races/race_database.h"
#include "game/data/wire/prizes.h"
#include "game/data/wire/sync_response.h"
#include "game/data/wire/user_car.h"

namespace torvex::backend {
namespace {

constexpr const char* kRace = "3f2ffaa6-aa0a-5a3d-8cd8-b7e2d9436596";     // the first easy-money race
constexpr const char* kStarter = "9f451b1f-d7c7-56ee-b1a7-7ba1fb92df9d";  // Halden Coupe
// Sent with a token that was given for kRace, to show that a token is good for its own race only.
constexpr const char* kOther = "faf98f09-444e-59fb-ad94-1a84264aada9";

// Each test gets its own fixture, with a player who is logged in and owns the starter car. The
// tests count on his first values: 3000 cash and 10 fuel.
class BackendRaces : public testing::Test {
protected:
    void SetUp() override {
        m_client.LogIn();
        // kStarter names the model. The answer's userCarId names this player's own copy of it, and
        // that is the id a race start takes.
        m_car = m_client
                    .Ask("api/game/ftue/claimstartercar",
                         std::string(R"({"carId":")") + kStarter + "\"}")["userCar"]
                    .As<JsonObject>()["userCarId"]
                    .As<std::string>();
    }
    // Spends fuel and returns the token that the end or a retry has to show. Tests that expect a
    // refusal call Send instead, which hands back the status.
    std::string Start(const std::string& race = kRace) {
        return m_client
            .Ask("api/game/startracev2",
                 R"({"raceEventId":")" + race + R"(","userCarId":")" + m_car + "\"}")["raceToken"]
            .As<std::string>();
    }
    // The end of a race as the game reports it, with its seal.
    std::string End(const std::string& token, float seconds, int position, const char* race = kRace,
                    int rivalPosition = -1) {
        return Sealed(Result(token, seconds, position, race, rivalPosition));
    }
    // Builds a result that passes the backend's checks if enough time has gone by: its single lap
    // is as long as the whole race, so the laps agree with the finish time. A rivalPosition of -1
    // means a race without a rival. Tests spoil single fields of it before they seal it.
    static game::EndRaceRequest Result(const std::string& token, float seconds, int position,
                                       const char* race = kRace, int rivalPosition = -1) {
        game::EndRaceRequest result;
        result.raceEventId = *Guid::Parse(race);
        result.raceToken = *Guid::Parse(token);
        result.finishTime = seconds;
        result.lapTimes = {seconds};
        result.position = position;
        result.rivalPosition = rivalPosition;
        result.overtakePoints = 400;
        return result;
    }
    // The seal is calculated from the encoded body and the race token, with the keys from the
    // client's folder, and is then put into the same body as raceEndId. Any change to the result
    // must come before this call, since a later one no longer fits the seal.
    std::string Sealed(const game::EndRaceRequest& result) {
        const JsonObject body = EncodeRequest(game::Api::EndRace, &result).payload;
        const Keys keys = Keys::Load(m_client.Folder());
        body.Set("raceEndId", *game::SealRaceEnd(body, result.raceToken.ToString(), keys.seal, keys.vector));
        return ToJson(Value(body));
    }
    // The player's progress in the road's first tier.
    void Win(game::RaceEventType kind, int32_t races) {
        m_client.Ask(game::Api::DebugSetTierCounters, {game::CarClass::Road, 1, kind, races, races});
    }
    void UpgradeFully() { m_client.Ask(game::Api::DebugUpgradeCarToMax, {*Guid::Parse(m_car)}); }
    // Fills the tank first, so that a refusal is never about fuel. The race is given by its name
    // in the tables, which must exist, as the lookup's result is used unchecked. A successful call
    // really starts the race and counts as an attempt.
    HttpReply TryStart(const char* race) {
        m_client.Ask(game::Api::DebugSetFuel, {10});
        return m_client.Send(game::Api::StartRace, {game::RaceEventsDatabase::GetRaceEventByName(race)->ID,
                                                    *Guid::Parse(m_car), std::nullopt});
    }
    // On the wire the cash is called hardCurrency2. Reading it through the time request changes
    // nothing in the player's races.
    int Cash() {
        return m_client.Ask("api/user/timesync", "")["user"].As<JsonObject>()["hardCurrency2"].As<int32_t>();
    }

    Client m_client;
    std::string m_car;
};

// Second place is enough to win this race. Its finish time of 50.5 s fits into the 60 s that have
// passed.
TEST_F(BackendRaces, AWonRacePaysAndIsStored) {
    const std::string token = Start();
    m_client.Later(60);
    const JsonObject answer = m_client.Ask("api/game/endracev2", End(token, 50.5f, 2));
    EXPECT_EQ(answer["userTier"].As<JsonObject>()["easyMoneyRacesWon"].As<int32_t>(), 1);
    const JsonObject reward = answer["rewardsBreakdown"].As<JsonObject>();
    // The 400 overtake points of Result bring the 10 on top of the 840, so the race pays 850.
    EXPECT_EQ(reward["cash"].As<int32_t>(), 840);
    EXPECT_EQ(reward["cashForPoints"].As<int32_t>(), 10);
    // A win sometimes brings a crate, and a crate sometimes cash.
    const auto end = ParseJson<game::EndRaceResponse>(ToJson(Value(answer)));
    // Without a crate that makes 3850. The crate's cash is paid at once and has to be added.
    EXPECT_EQ(Cash(), 3000 + 850 + (end->lootCratePrizes ? end->lootCratePrizes->prizes->cash : 0));

    // After the restart the answers can come only from what was stored.
    m_client.Restart();
    const JsonObject sync = m_client.Ask("api/game/sync", "");
    EXPECT_EQ(sync["userTiers"].As<List<Value>>()[0].As<JsonObject>()["easyMoneyRacesWon"].As<int32_t>(), 1);
    // A full tank holds 10 and the race cost 1. The minute that passed is too short to bring any
    // back.
    EXPECT_EQ(sync["fuel"].As<JsonObject>()["remaining"].As<int32_t>(), 9);
    EXPECT_EQ(sync["userCars"].As<List<Value>>().Count(),
              1 + (end->lootCratePrizes ? end->lootCratePrizes->prizes->userCars.Count() : 0));
}

// The bonus part is drawn by chance, so the race is repeated, and the test looks for at least one
// race that paid more than usual.
TEST_F(BackendRaces, PartsWithoutRoomArePaidWithTheRace) {
    using namespace game;
    const auto race = RaceEventsDatabase::GetRaceEventByName("Road D Easy Money Easy 1");
    // Fills the stock of each part that this race can give as a bonus, one request for each piece
    // up to maxamount. Whichever part is drawn then finds no room.
    for (const auto& part :
         RaceEventsDatabase::GetRewardByGUID(race->RewardID)->m_bonusRewards->m_possibleResources)
        for (int i = CarUpgradesDatabase::GetResource(part.m_id)->maxamount; i > 0; --i)
            m_client.Ask(Api::DebugAddResource, {part.m_id});

    int most = 0;
    for (int i = 0; i < 30; ++i) {
        m_client.Ask(Api::DebugSetFuel, {10});
        const int before = Cash();
        const std::string token = Start();
        m_client.Later(60);
        const auto end = ParseJson<EndRaceResponse>(
            ToJson(Value(m_client.Ask("api/game/endracev2", End(token, 50.5f, 2)))));
        // What a race's own part is worth is inside the race's pay. Separate refunds may come only
        // along with the prizes of a new level.
        EXPECT_FALSE(end->refunds && !end->levelUpPrizes);
        // Crates and levels bring cash of their own, which would make the balance rise by more
        // than the pay compared below.
        if (end->lootCratePrizes || end->levelUpPrizes) continue;
        const int pay = end->rewardsBreakdown->cash + end->rewardsBreakdown->cashForPoints;
        EXPECT_EQ(Cash() - before, pay);
        most = std::max(most, pay);
    }
    // The same result pays 840 + 10 = 850 when no part is turned into cash, so a higher sum proves
    // that one was.
    EXPECT_GT(most, 850);
}

// The off-road class has to come first in the loop: progress stays, and once the road's bosses are
// beaten the campaign is open for good.
TEST_F(BackendRaces, OnlyBossesOfTheRoadOpenTheLapsCampaign) {
    using namespace game;
    // With the tier itself unlocked, only the campaign's own condition can still bring the message
    // looked for below.
    m_client.Ask(Api::DebugUnlockTier, {CarClass::TracksAndLaps, 3});
    for (const CarClass carClass : {CarClass::OffRoad, CarClass::Road}) {
        m_client.Ask(Api::DebugUnlockTier, {carClass, 5});
        m_client.Ask(Api::DebugSetTierCounters, {carClass, 5, RaceEventType::Boss, 3, 3});
        // Only the message is checked, not the status, because the start may still fail for
        // another reason, such as a weak car. The message must be missing exactly when the road's
        // bosses are beaten.
        EXPECT_EQ(TryStart("Laps B Ladder 1").body.find("This campaign isn't open yet") == std::string::npos,
                  carClass == CarClass::Road);
    }
}

// They are raced in any order, unlike the road's.
TEST_F(BackendRaces, AWinThatOpensAClassOpensAllItsTiers) {
    constexpr const char* kLastBoss =
        "92137e9f-9f5a-55bf-bf6e-96063cd909f0";  // but one of the road's first tier
    // He asks for more than the first car can become.
    m_client.Ask(game::Api::DebugFuseCar, {*Guid::Parse(m_car)});
    // A car in fusion can't start, so the wait is skipped before the race.
    m_client.Ask(game::Api::DebugSkipFusionTime, {*Guid::Parse(m_car)});
    UpgradeFully();
    Win(game::RaceEventType::Boss, 5);
    const std::string token =
        m_client
            .Ask("api/game/startracev2", std::string(R"({"raceEventId":")") + kLastBoss +
                                             R"(","userCarId":")" + m_car + "\"}")["raceToken"]
            .As<std::string>();
    // Leaves room for the 300 s that the result claims.
    m_client.Later(400);
    const auto end = ParseJson<game::EndRaceResponse>(
        ToJson(Value(m_client.Ask("api/game/endracev2", End(token, 300, 1, kLastBoss)))));
    // Writing the tiers into one string checks their class, their order and their number at once.
    // Each entry ends in a space, the last one too.
    std::string opened;
    for (const auto& tier : end->unlockedTiers)
        opened += Format("{0}{1} ", NameOf(tier->carClass), tier->tierIndex);
    EXPECT_EQ(opened, "OffRoad1 OffRoad2 OffRoad3 OffRoad4 OffRoad5 ");
}

// This race has its own two marks in the player's tier, one for the attempt and one for the win,
// and leaves the count of bosses alone.
TEST_F(BackendRaces, TheRaceForABosssCarIsNoneOfTheTiersBosses) {
    constexpr const char* kChallenge = "5da77f42-9552-58cf-9355-119f64c28c41";  // of the road's first tier
    Win(game::RaceEventType::Boss, 7);
    const auto started = ParseJson<game::StartRaceResponse>(
        ToJson(Value(m_client.Ask("api/game/startracev2", std::string(R"({"raceEventId":")") + kChallenge +
                                                              R"(","userCarId":")" + m_car + "\"}"))));
    // The attempt is noted when the race starts, not when it ends, so giving up doesn't bring it
    // back.
    EXPECT_TRUE(started->userTier->attemptedSuperBoostBossEvent);
    m_client.Later(400);
    const auto end = ParseJson<game::EndRaceResponse>(ToJson(
        Value(m_client.Ask("api/game/endracev2", End(started->raceToken.ToString(), 300, 1, kChallenge)))));
    EXPECT_TRUE(end->userTier->wonSuperBoostBossEvent);
    // Had the win been counted among the bosses, this would be 8.
    EXPECT_EQ(end->userTier->bossRacesWon, 7);
}

// The same count of time on both sides: the player's record, which the game got with the answer, and the backend's word.
TEST_F(BackendRaces, ADailyRaceWaitsForItsNextTime) {
    const auto race = [](const char* name) { return game::RaceEventsDatabase::GetRaceEventByName(name); };
    const auto startBody = [&](const char* name) {
        return R"({"raceEventId":")" + race(name)->ID.ToString() + R"(","userCarId":")" + m_car + "\"}";
    };
    EXPECT_EQ(m_client.Send("api/game/startracev2", startBody("Road D Daily 1")).status, 409)
        << "no boss is beaten";
    // Exactly as many bosses as the race asks for, so this also checks that the limit itself is
    // enough.
    Win(game::RaceEventType::Boss, race("Road D Daily 1")->MinBossesBeaten);

    const HttpReply first = m_client.Send("api/game/startracev2", startBody("Road D Daily 1"));
    ASSERT_EQ(first.status, 200) << first.body;
    const auto answer = ParseJson<game::StartRaceResponse>(first.body);
    const auto attempt = answer->userTier->dailyRaceLastAttempt;
    ASSERT_TRUE(attempt);
    const int32_t minutes = race("Road D Daily 1")->TimePeriodInMins;
    // Asks the record from the first answer how long the wait is, the given number of seconds
    // after the attempt, with one race allowed in each period. This is how the game works it out
    // without asking the backend.
    const auto wait = [&](double later) {
        return answer->userTier->getTimeUntilNextAvailableRace(
            game::RaceEventType::Daily, *attempt + Duration::FromSeconds(later), 1, minutes);
    };
    EXPECT_EQ(wait(60).TotalSeconds(), minutes * 60 - 60);
    // Leaves about 500 s of the period, so the next start must still be refused.
    m_client.Later(minutes * 60 - 500);
    const auto serverTime = [&] {
        return DateTime::ParseIso(m_client.Ask("api/user/timesync", "")["serverTime"].As<std::string>())
            .value();
    };
    // The clock runs on while the request is handled. Reading it before and after gives two
    // moments between which the backend must have worked out its wait.
    const DateTime before = serverTime();
    const HttpReply second = m_client.Send("api/game/startracev2", startBody("Road D Daily 1"));
    const DateTime after = serverTime();
    ASSERT_EQ(second.status, 409);
    // "again in " is 9 characters long, so the number begins right behind it, and stoi stops at
    // the first character that isn't a digit.
    const int left = std::stoi(second.body.substr(second.body.find("again in ") + 9));
    // The message tells whole seconds, and the bounds let it round up but not down. If 499.3 s are
    // left, 500 is accepted and 499 is not. The hundredth allows for the precision of the times.
    EXPECT_LE(left, wait((before - *attempt).TotalSeconds()).TotalSeconds() + 1.01);
    EXPECT_GE(left, wait((after - *attempt).TotalSeconds()).TotalSeconds() - 0.01);
    EXPECT_EQ(wait(minutes * 60).TotalSeconds(), 0);
    // One second more than was left, which ends the wait.
    m_client.Later(501);
    EXPECT_EQ(m_client.Send("api/game/startracev2", startBody("Road D Daily 1")).status, 200);
}

// A retry replaces a race that is already counted. It costs fuel again, but it takes no further
// attempt from the period and doesn't make the wait begin anew.
TEST_F(BackendRaces, ARaceUnderWayStartsAgainWithoutWaiting) {
    struct Case {
        const char* race;
        game::RaceEventType kind;
        int perPeriod;
    };
    for (const Case& c : {Case{"Road D Daily 1", game::RaceEventType::Daily, 1},
                          Case{"Road D Double Easy 1", game::RaceEventType::DoublePayout, 3}}) {
        SCOPED_TRACE(c.race);
        const auto race = game::RaceEventsDatabase::GetRaceEventByName(c.race);
        const std::string id = race->ID.ToString();
        // The second argument is a piece of JSON, a quoted name with its value, which is set
        // behind the race's id.
        const auto ask = [&](const std::string& path, const std::string& with) {
            return m_client.Send(path, R"({"raceEventId":")" + id + "\"," + with + "}");
        };
        const auto start = [&] { return ask("api/game/startracev2", R"("userCarId":")" + m_car + "\""); };
        m_client.Later(3000);  // for fuel
        Win(game::RaceEventType::Boss, race->MinBossesBeaten);
        // Uses up all attempts but one, and the start below takes the last. With three in a period
        // the loop starts two, and with one it doesn't run at all.
        for (int i = 1; i < c.perPeriod; ++i) ASSERT_EQ(start().status, 200);
        const auto last = ParseJson<game::StartRaceResponse>(start().body);
        ASSERT_EQ(start().status, 409);

        const HttpReply reply =
            ask("api/game/retryrace", R"("raceToken":")" + last->raceToken.ToString() + "\"");
        ASSERT_EQ(reply.status, 200) << reply.body;
        const auto again = ParseJson<game::StartRaceResponse>(reply.body);
        EXPECT_NE(again->raceToken, last->raceToken);
        EXPECT_EQ(again->fuel->remaining, last->fuel->remaining - race->FuelCost);
        // Neither the count nor the time of the last attempt may move. Otherwise a retry would
        // cost the player a later race.
        EXPECT_EQ(again->userTier->getNumRacesAttempted(c.kind), c.perPeriod);
        EXPECT_EQ(again->userTier->getLastRaceAttemptDateTime(c.kind),
                  last->userTier->getLastRaceAttemptDateTime(c.kind));
        // The retry hasn't given an attempt back either.
        EXPECT_EQ(start().status, 409);
        m_client.Later(60);
        // Only the retry's token can end the race now, as the one before it was replaced.
        m_client.Ask("api/game/endracev2", End(again->raceToken.ToString(), 50, 1, id.c_str()));
    }
}

TEST_F(BackendRaces, ALevelGivesItsCarToo) {
    // Looks for the lowest level that gives a car. The assertion also moves the search on, and
    // ends the test if no level below the highest has one.
    int32_t level = 1;
    while (game::Levelling::GetLevelData(level)->m_cars.empty())
        ASSERT_LT(++level, game::Levelling::GetMaxLevel());
    Shared<game::EndRaceResponse> end;
    do {
        const std::string token = Start();
        // Long enough for the 50 s race and for one unit of fuel to come back. Each round costs
        // one, so the tank never runs dry, however many races the level takes.
        m_client.Later(301);
        end = ParseJson<game::EndRaceResponse>(m_client.Send("api/game/endracev2", End(token, 50, 1)).body);
    } while (end->user->level < level && end->rewardsBreakdown->xp > 0);

    const Shared<game::LevelData> promised = game::Levelling::GetLevelData(level);
    EXPECT_EQ(end->levelUpPrizes->cash, promised->m_cash);
    // Must stop the test if it fails, because the lines below read the first car.
    ASSERT_EQ(end->levelUpPrizes->userCars.Count(), 1);
    EXPECT_EQ(end->levelUpPrizes->userCars[0]->carId, promised->m_cars[0]);
    EXPECT_EQ(end->levelUpPrizes->userCars[0]->source, game::CarReceivedSource::LevelUp);
}

// The car carries ids of its looks, and the database turns them into entries.
TEST_F(BackendRaces, TheStarterCarWearsLooksOfTheTables) {
    const auto sync = ParseJson<game::SyncResponse>(m_client.Send("api/game/sync", "").body);
    game::UserCar& car = *sync->userCars[0];
    const auto& found = car.getCustomisations(*game::CarCustomisationDatabase::Load());
    EXPECT_FALSE(found.bodyPaints.empty());
    // An id that the tables don't know would be missing from the found entries and make their sum
    // smaller than the number of ids.
    EXPECT_EQ(found.bodyPaints.size() + found.decals.size() + found.tyres.size() + found.wheels.size() +
                  found.wheelColours.size() + found.caliperColours.size(),
              size_t(car.customisationsPaintBody.Count() + car.customisationsDecal.Count() +
                     car.customisationsTyre.Count() + car.customisationsWheel.Count() +
                     car.customisationsWheelColour.Count() + car.customisationsCaliperColour.Count()));
}

// With a rival in the race the place alone decides nothing. Second place wins elsewhere in these
// tests, but not behind a rival who came first.
TEST_F(BackendRaces, WhoBeatsTheRivalWins) {
    struct Case {
        int position, rivalPosition, wins;
    };
    // All three are raced by the same player, so wins is a running total: fifth before the rival
    // makes 1, second behind him leaves it at 1, first before him makes 2.
    for (const Case& c : {Case{5, 6, 1}, Case{2, 1, 1}, Case{1, 2, 2}}) {
        SCOPED_TRACE(c.position);
        const std::string token = Start();
        m_client.Later(60);
        const JsonObject answer =
            m_client.Ask("api/game/endracev2", End(token, 50, c.position, kRace, c.rivalPosition));
        EXPECT_EQ(answer["userTier"].As<JsonObject>()["easyMoneyRacesWon"].As<int32_t>(), c.wins);
    }
}

TEST_F(BackendRaces, AnAdvertPaysForARematchOfALostRace) {
    // Returns the reply as it is, since most of the calls below expect a refusal. The type can be
    // changed to try one that the backend doesn't know.
    const auto rematch = [&](const std::string& type = "rematch") {
        return m_client.Send("api/game/rewardedad", R"({"adType":")" + type + R"(","raceEventId":")" + kRace +
                                                        R"(","userCarId":")" + m_car + "\"}");
    };
    const auto finish = [&](const std::string& token, int position) {
        m_client.Later(60);
        m_client.Ask("api/game/endracev2", End(token, 50, position));
    };
    finish(Start(), 1);
    EXPECT_EQ(rematch().status, 409) << "it was won";
    finish(Start(), 8);
    // An unknown type is a bad request, unlike the refusals with 409, where the request is good
    // but the player's state isn't.
    EXPECT_EQ(rematch("jackpot").status, 400);

    const auto answer = ParseJson<game::RematchAdResponse>(rematch().body);
    ASSERT_TRUE(answer->raceToken.IsValid());
    // Two races have taken the tank from 10 to 8. The rematch is paid for by the advert and takes
    // nothing.
    EXPECT_EQ(answer->fuel->remaining, 8);
    EXPECT_EQ(answer->rewardedAd->playerdata->numAdsWatched, 1);
    // The rematch is lost too, so a further one could be refused only because of the cooldown.
    finish(answer->raceToken.ToString(), 8);
    EXPECT_EQ(rematch().status, 409) << "too soon after the last advert";
    m_client.Later(answer->rewardedAd->config->cooldown);
    EXPECT_EQ(rematch().status, 200);
}

TEST_F(BackendRaces, WhatCantHaveHappenedPaysNothingAndEndsTheRace) {
    using Result = game::EndRaceRequest;
    // The player is told only which part of the result is wrong, while the log holds the detail.
    // Both texts are checked, so that each case fails at the check it is meant for.
    struct Case {
        void (*change)(Result&);
        const char *message, *logged;
    };
    // Each change is made to a first place after 50 s, sent 301 s after the start. Some sums: 30 s
    // of drifting and 30 s of flying make 60 s, more than the race lasted. Fifty boosts of 0.1 s
    // are only 5 s, so it is their number that is refused. Where the finish time changes, the lap
    // is set with it, so that the two still agree.
    const Case cases[] = {
        {[](Result& r) { r.lapTimes = {r.finishTime = 500}; }, "The time doesn't", "but it began"},
        {[](Result& r) { r.lapTimes = {r.finishTime = 20}; }, "The time doesn't", "but the car needs"},
        {[](Result& r) { r.lapTimes = {500}; }, "The time doesn't", "laps of 500.0 s"},
        {[](Result& r) { r.lapTimes = {}; }, "The time doesn't", "0 laps instead of 1"},
        {[](Result& r) { r.position = 9; }, "The place doesn't", "places 9 and -1"},
        {[](Result& r) { r.position = 0; }, "The place doesn't", "places 0 and -1"},
        {[](Result& r) { r.rivalPosition = 1; }, "The place doesn't", "places 1 and 1"},
        {[](Result& r) { r.overtakePoints = 2'000'000'000; }, "The points don't", "overtake points"},
        {[](Result& r) { r.driftPoints = -1; }, "The points don't", "drift points"},
        {[](Result& r) { r.playerCarEngineUpgradePercent = 0.5f; }, "The upgrades don't", "Engine upgraded"},
        {[](Result& r) { r.driftDistance = 10'000; }, "The skills don't", "m of drifting"},
        {[](Result& r) { r.draftDistance = 1e30f; }, "The skills don't", "m of drafting"},
        {[](Result& r) { r.driftSeconds = r.airtimeSeconds = 30; }, "The skills don't",
         "drifting and flying"},
        {[](Result& r) { r.numberOfOvertakes = 500; }, "The skills don't", "overtakes"},
        {[](Result& r) { r.boostDuration = std::vector<float>(50, 0.1f); }, "The boosts don't", "50 boosts"},
        {[](Result& r) { r.boostDuration = {60}; }, "The boosts don't", "60.0 s of boost"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.logged);
        const CaughtLog log;
        const std::string token = Start();
        // The cases outnumber the units of a full tank, and this wait brings back the one that
        // each start takes.
        m_client.Later(301);
        // Within this test Result is the request's type, which hides the fixture's function of
        // that name, so the function needs its class in front.
        Result result = BackendRaces::Result(token, 50, 1);
        c.change(result);
        const HttpReply reply = m_client.Send("api/game/endracev2", Sealed(result));
        EXPECT_EQ(reply.status, 409);
        EXPECT_NE(reply.body.find(c.message), std::string::npos) << reply.body;
        // Printing all the caught lines as one string lets a single search go through them.
        EXPECT_NE(testing::PrintToString(CaughtLog::lines).find(c.logged), std::string::npos);
        // The same token with a faultless result: the impossible one has already used it up, so
        // nobody can correct his numbers until they pass.
        EXPECT_EQ(m_client.Send("api/game/endracev2", End(token, 50, 1)).status, 409)
            << "the token is closed";
    }
    const std::string token = Start();
    m_client.Later(60);
    EXPECT_EQ(m_client.Send("api/game/endracev2", End(token, 50, 1, kOther)).status, 409) << "another race";
    // None of the refused results has paid anything.
    EXPECT_EQ(Cash(), 3000);
}

// No time is moved on here. The request's header says 55 s after the start, which is enough for a
// race of 50 s if the backend believes it. Otherwise hardly any time has passed and the result is
// refused.
TEST_F(BackendRaces, TheClockFollowsASimulatedGameInDeveloperModeOnly) {
    for (const bool isDeveloper : {false, true}) {
        m_client.Restart(isDeveloper);
        HttpRequest end = m_client.MakeRequest("api/game/endracev2", End(Start(), 50, 1));
        // Read after the race has started, so that the 55 s added to it surely cover the race.
        const auto now = DateTime::ParseIso(*m_client.Ask(game::Api::TimeSync)->serverTime);
        end.headers["vantor-simulated-time"] = now->AddSeconds(55).ToIso();
        EXPECT_EQ(m_client.Send(end).status, isDeveloper ? 200 : 409);
    }
}

TEST_F(BackendRaces, OfADeletedPlayerOnlyTheMarkAndTheNoncesStay) {
    const std::string token = Start();
    m_client.Later(60);
    m_client.Ask("api/game/endracev2", End(token, 50, 1));
    // Leaves a race open, so that the deletion has an unfinished one to remove as well.
    Start();
    m_client.Ask("api/game/deleteuser", "{}");

    Store store(m_client.Folder() + "/torvex.db");
    std::deque<std::string> queries;  // the store knows a statement by its address
    // Builds one query for each table, which selects the table's own name as a constant. A table
    // with rows gives its name back, and an empty one gives nothing. This way new tables are
    // checked without being listed here.
    store.Each("SELECT name FROM sqlite_master WHERE type = 'table' /* full scan */", [&](const Row& table) {
        queries.push_back("SELECT '" + table.Text(0) + "' FROM " + table.Text(0) + " /* full scan */");
    });
    std::set<std::string> filled;
    for (const std::string& query : queries)
        store.One(query.c_str(), [&](const Row& row) { filled.insert(row.Text(0)); });
    // If a new table keeps anything of a deleted player, its name turns up here.
    EXPECT_EQ(filled, (std::set<std::string>{"answered", "player"}));
    // The player's row stays, but emptied. Adding the length of the seed to the balances checks
    // them all with one number.
    store.One("SELECT gold + cash + xp + length(seed) FROM player /* full scan */",
              [](const Row& row) { EXPECT_EQ(row.Number(0), 0); });
}

TEST_F(BackendRaces, AClockThatIsSetBackDuringTheRaceCostsNoWin) {
    const std::string token = Start();
    // By the clock the race now ends before it began. The uptime kept with the race is then
    // lowered by 60 s, as if the machine had run for a minute since the start, and the 50 s fit
    // into that.
    m_client.Later(-30);
    // The machine has counted the minute all the same.
    Store(m_client.Folder() + "/torvex.db").Do("UPDATE race SET uptime = uptime - 60");
    m_client.Ask("api/game/endracev2", End(token, 50, 1));
}

// The game drives it without asking. Who never claims his first car would have a race without fuel for ever.
TEST_F(BackendRaces, TheTutorialsRacePaysOnce) {
    // SetUp has claimed the starter car for the first player, so this needs another one who
    // hasn't.
    m_client.LogIn("a device of somebody who buys a car first");
    const auto car = m_client.Ask(game::Api::DebugBuyCar, {*Guid::Parse(kStarter)})->userCar;
    // Start and TryStart send m_car, which still names the first player's car.
    m_car = car->userCarId.ToString();
    const Guid race = game::RaceEventsDatabase::GetRaceEventByName("Road D Tutorial")->ID;
    const std::string token = Start(race.ToString());
    m_client.Later(60);
    m_client.Ask("api/game/endracev2", End(token, 50, 1, race.ToString().c_str()));
    // TryStart fills the tank, so it is the race already driven that stands in the way, not the
    // fuel.
    EXPECT_EQ(TryStart("Road D Tutorial").status, 409);
}

// A client that has been changed asks for any race.
TEST_F(BackendRaces, OnlyTheNextRacesOfTheMapOpen) {
    // Each entry is a real start, so their order counts, and a race named twice shows whether a
    // second attempt is allowed.
    const auto expect = [&](const char* step, std::vector<std::pair<const char*, bool>> races) {
        for (const auto& [race, isOpen] : races) {
            const HttpReply reply = TryStart(race);
            EXPECT_EQ(reply.status, isOpen ? 200 : 409) << step << ": " << race << " " << reply.body;
        }
    };
    using enum game::RaceEventType;
    // Of the bosses and the ladder only the next one is open, neither a later one nor one already
    // beaten.
    expect("a new player", {{"Road D Boss 1", true},
                            {"Road D Boss 2", false},
                            {"Road D Boss 7", false},
                            {"Road D Ladder 1", true},
                            {"Road D Ladder 2", false},
                            {"Default", false},
                            {"Road D Challenge", false},
                            {"Road D Super Boost", false},
                            {"Road D Easy Money Hard 1", false}});
    Win(Boss, 2);
    Win(Ladder, 1);
    expect("two bosses and a rung", {{"Road D Boss 2", false},
                                     {"Road D Boss 3", false},  // too weak
                                     {"Road D Ladder 1", false},
                                     {"Road D Ladder 2", true}});
    // The third boss was next in line all along, and only the car held him back.
    UpgradeFully();
    expect("with a strong car", {{"Road D Boss 3", true}, {"Road D Easy Money Hard 1", true}});
    // With five bosses beaten the challenge opens, but for a single attempt: the first start
    // succeeds and the second is refused.
    Win(Boss, 5);
    expect("all bosses", {{"Road D Boss 7", false},
                          {"Road D Super Boost", false},
                          {"Road D Challenge", true},
                          {"Road D Challenge", false}});
    // The super boost race may be started again and again until it is won. Between this call and
    // the next only the first flag changes, and that closes it.
    m_client.Ask(game::Api::DebugSetTierFlags, {game::CarClass::Road, 1, false, true, true});
    expect("with the super boost", {{"Road D Super Boost", true}, {"Road D Super Boost", true}});
    m_client.Ask(game::Api::DebugSetTierFlags, {game::CarClass::Road, 1, true, true, true});
    expect("after its win", {{"Road D Super Boost", false}});
}

TEST_F(BackendRaces, ACarThatIsBeingFusedStaysAtHome) {
    // Has to come before the fusion, because afterwards no race could be started and there would
    // be no token to retry.
    const std::string token = Start();
    m_client.Ask(game::Api::DebugFuseCar, {*Guid::Parse(m_car)});
    EXPECT_EQ(m_client.Send(game::Api::RetryRace, {*Guid::Parse(kRace), *Guid::Parse(token)}).status, 409);
    EXPECT_EQ(TryStart("Road D Easy Money Easy 1").status, 409);
    m_client.Ask(game::Api::DebugSkipFusionTime, {*Guid::Parse(m_car)});
    EXPECT_EQ(TryStart("Road D Easy Money Easy 1").status, 200);
}

// A race with a skill condition looks only at that skill, whatever the place. A race for places
// goes by the rival if there is one, and by the wanted place if not.
TEST(RaceResults, AreWonByPlaceOrBySkill) {
    using enum game::RaceEventWinConditionType;
    struct Case {
        const char* name;
        game::RaceEventWinConditionType condition;
        int32_t wanted, position, rival;
        float skill;  // metres or seconds; no other skill is told
        bool isWon;
    };
    // With a rival, fifth before sixth wins although first place was wanted, and second behind
    // first loses although third would do. A place of 0 means none and doesn't win, though it is
    // below 3. A skill wins at exactly the wanted amount: 500 m are enough and 499.9 m are not.
    const Case cases[] = {
        {"third of three", Position, 3, 3, 0, 0, true},
        {"fourth of three", Position, 3, 4, 0, 0, false},
        {"before the rival", Position, 1, 5, 6, 0, true},
        {"behind the rival", Position, 3, 2, 1, 0, false},
        {"no place at all", Position, 3, 0, 0, 0, false},
        {"just slid enough, as the last one", DriftingDistance, 500, 8, 1, 500, true},
        {"not quite, as the first one", DriftingDistance, 500, 1, 2, 499.9f, false},
        {"drafted enough", DraftingDistance, 100, 8, 1, 100, true},
        {"landed early", AirTime, 3, 1, 2, 2.9f, false},
        {"flew enough", AirTime, 3, 8, 1, 3, true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        game::RaceResult result;
        result.position = c.position;
        result.rivalPosition = c.rival;
        // Fills in only the skill that is asked for. The others keep their defaults and can't win
        // the race by mistake.
        if (c.condition == DriftingDistance) result.driftDistance = c.skill;
        if (c.condition == DraftingDistance) result.draftDistance = c.skill;
        if (c.condition == AirTime) result.airtimeSeconds = c.skill;
        EXPECT_EQ(IsWon(c.condition, c.wanted, result), c.isWon);
    }
}

// The car's level already includes the part on order, so until that part is ready the race has to
// be judged by the level below.
TEST(RaceLimits, APartThatIsStillBeingFittedDrivesNoRace) {
    const DateTime start = DateTime::ParseIso("2026-12-21T12:00:00Z").value();
    const Shared<game::CarData> model = game::CarDatabase::GetByModel("Corwin_Stormcrow_3_Star");
    // Gives the engine's percentage for a car at level 2 whose work ends the given number of
    // seconds after the start. No value means that nothing is being fitted.
    const auto percentAfter = [&](std::optional<double> secondsUntilDone) {
        game::UserCar car;
        car.upgradeEngineLevel = 2;
        if (secondsUntilDone) car.upgradeEngineCompletionTime = start.AddSeconds(*secondsUntilDone);
        RaceLimits limits(Tables("content/tables"), "Tier1_1_CliffBeach", 0, 5);
        limits.SetCar(*model, car, start);
        return limits.upgradePercent[static_cast<size_t>(game::CarUpgradeType::Engine)];
    };
    const auto upgrades = game::CarUpgradesDatabase::GetUpgradesData(model->Tier);
    EXPECT_EQ(percentAfter(std::nullopt), upgrades->GetUpgradePercent(2, model->Stars));
    // Work that ended a minute before the start counts as done, so level 2 holds. With 600 s still
    // to go, as below, it is level 1.
    EXPECT_EQ(percentAfter(-60), upgrades->GetUpgradePercent(2, model->Stars));
    EXPECT_EQ(percentAfter(600), upgrades->GetUpgradePercent(1, model->Stars));
}

// While he chooses his rival, or while the track loads.
TEST_F(BackendRaces, APartThatIsReadyBeforeThePlayerSetsOffIsRacedWith) {
    const Guid car = *Guid::Parse(m_car);
    UpgradeFully();
    m_client.Ask(game::Api::DebugFuseCar, {car});
    // The fusion has to be over before the car can race.
    m_client.Later(301);
    m_client.Ask(game::Api::DebugUpgradeCar, {car, game::CarUpgradeType::Engine});  // takes a minute
    constexpr float kOnTheRoad = 45;
    // The moment of setting off is the end less the time on the road. The first race ends 50 s
    // after the order, so he left at 5 s at the latest, before the engine was ready at 60 s. The
    // second starts at 50 s and ends at 110 s, so he may have left at 65 s, with the part fitted.
    // The clock runs on from one round to the next, so their order matters.
    for (const auto& [secondsUntilEnd, status] : {std::pair(50, 409), std::pair(60, 200)}) {
        const std::string token = Start();
        m_client.Later(secondsUntilEnd);
        game::EndRaceRequest result = Result(token, kOnTheRoad, 1);
        result.playerCarEngineUpgradePercent = 1;
        EXPECT_EQ(m_client.Send("api/game/endracev2", Sealed(result)).status, status) << secondsUntilEnd;
    }
}

TEST_F(BackendRaces, ATokenEndsOneRace) {
    const std::string token = Start();
    m_client.Later(60);
    std::string changed = End(token, 50, 3);
    // The piece that is replaced, quotes and colon included, is 12 characters long. The seal was
    // made for third place and doesn't fit first place.
    changed.replace(changed.find("\"position\":3"), 12, "\"position\":1");
    EXPECT_EQ(m_client.Send("api/game/endracev2", changed).status, 409);  // the seal is broken

    // A broken seal doesn't use up the token, so the same race can still be ended properly below.
    // The nonce marks a request that is sent again, as after a lost answer: it gets its 200 once
    // more but no second pay. Without that nonce it is a new request for a closed token.
    const Guid nonce = Guid::Random();
    const std::string end = End(token, 50, 1);
    EXPECT_EQ(m_client.Send("api/game/endracev2", end, nonce).status, 200);
    const int cash = Cash();
    EXPECT_EQ(m_client.Send("api/game/endracev2", end, nonce).status, 200);  // the same request again
    EXPECT_EQ(m_client.Send("api/game/endracev2", end).status, 409);
    EXPECT_EQ(Cash(), cash);
}

// Each retry hands out a new token in place of the old one, so only the newest of a chain can be
// used.
TEST_F(BackendRaces, ARetryCostsFuelAndEndsTheOldToken) {
    const auto body = [](const std::string& token) {
        return ToJson(Value(JsonObject{{"raceEventId", Value(kRace)}, {"raceToken", Value(token)}}));
    };
    const auto retry = [&](const std::string& token) {
        return ParseJson<game::StartRaceResponse>(
            ToJson(Value(m_client.Ask("api/game/retryrace", body(token)))));
    };
    const std::string first = Start();
    const auto second = retry(first);
    EXPECT_TRUE(second->userTier);
    EXPECT_EQ(m_client.Send("api/game/retryrace", body(first)).status, 409);
    const auto third = retry(second->raceToken.ToString());
    EXPECT_EQ(third->fuel->remaining, second->fuel->remaining - 1);

    // Another player logs in with the same client. The token is still open, but it belongs to the
    // first player.
    m_client.LogIn("fedcba9876543210fedcba9876543210");
    EXPECT_EQ(m_client.Send("api/game/retryrace", body(third->raceToken.ToString())).status, 409);
}

TEST_F(BackendRaces, FuelRunsOutAndComesBack) {
    // Ten starts empty the full tank, and none of these races has to be ended before the next
    // begins.
    for (int i = 0; i < 10; ++i) Start();
    const std::string start =
        std::string(R"({"raceEventId":")") + kRace + R"(","userCarId":")" + m_car + "\"}";
    EXPECT_NE(m_client.Send("api/game/startracev2", start).body.find("Not enough fuel"), std::string::npos);
    // Enough for one unit and no more: the first start after it succeeds and the second finds the
    // tank empty again.
    m_client.Later(301);
    EXPECT_EQ(m_client.Send("api/game/startracev2", start).status, 200);
    EXPECT_EQ(m_client.Send("api/game/startracev2", start).status, 409);
}

}  // namespace
}  // namespace torvex::backend

// What the backend says of the player: his profile, his cars and his progress.
#include "caught_log.h"
#include "core/json.h"
#include "game/data/api/ladders.h"
#include "game/data/wire/sync_response.h"
#include "game/data/wire/user_car.h"

namespace torvex::game {
namespace {

// A fixed moment in place of the real clock, so that the limits below can be tested to the second.
const DateTime kNoon = DateTime::ParseIso("2026-12-24T12:00:00Z").value();

TEST(WireRecords, KeysOfAllLevelsComeInAnyOrder) {
    // The keys of the base records and of the derived one are mixed on purpose: reading must not
    // depend on which level a field belongs to or on when its key comes.
    const auto answer = ParseJson<LiveLadderAdRematchResponse>(R"({
        "serverTime": "now", "ladderPlayerData": {"numTickets": 2, "rung": 3},
        "user": {"hardCurrency2": 70, "flags": 8, "hardCurrency1": 5, "socialName": "Ann", "level": 4},
        "currentContentVersion": {"carHash": null}, "fuel": {"remaining": 9}, "rewardedAd": {}})");
    const TorvexRacingUserAppProfile& user = *answer->user;
    // Cash is read from hardCurrency2 and gold from hardCurrency1. The fusion keys aren't in the
    // text and stay 0.
    EXPECT_EQ(std::tuple(user.cash(), user.gold(), user.fusionKeys(), user.level), std::tuple(70, 5, 0, 4));
    EXPECT_EQ(user.socialName, "Ann");
    EXPECT_TRUE(user.hasFlagSet(8));
    // 24 is 16 + 8 and just the 8 is set, so a flag of several bits needs all of them.
    EXPECT_FALSE(user.hasFlagSet(24));
    EXPECT_EQ(answer->serverTime, "now");
    // A null gives no value, while a key that is absent leaves the field at its default, here an
    // empty string. An empty object, as for the rewarded ad, still makes a record.
    EXPECT_EQ(answer->currentContentVersion->carHash, std::nullopt);
    EXPECT_EQ(answer->currentContentVersion->globalHash, "");
    EXPECT_TRUE(answer->rewardedAd);

    // The same fields must be filled when the answer is used through its base.
    ILadderStartRaceResponse& start = *answer;
    EXPECT_EQ(start.ladderPlayerData->rung, 3);
    EXPECT_EQ(start.fuel->remaining, 9);
}

TEST(WireRecords, AnUpgradeUnderWayDoesNotCountYet) {
    const auto car = ParseJson<UserCar>(R"({"upgradeEngineLevel": 5, "upgradeTyresLevel": 2,
                                            "upgradeEngineCompletionTime": "2026-12-24T12:00:00Z"})");
    // The engine says 5 but its upgrade is still running, so 4 counts. With the tyres' 2 that
    // makes a total of 6.
    EXPECT_EQ(car->getAllUpgradeLevels(), (std::array<uint8_t, 6>{0, 0, 4, 0, 0, 2}));
    EXPECT_EQ(car->getUpgradeTotal(), 6);

    // At the very second of completion the timer still runs; it takes a later moment to end it.
    car->checkCompletionTimes(kNoon);
    EXPECT_TRUE(car->anyUpgradeTimerActive());
    car->checkCompletionTimes(kNoon.AddSeconds(1));
    EXPECT_FALSE(car->anyUpgradeTimerActive());
    EXPECT_EQ(car->getUpgradeTypeData(CarUpgradeType::Engine).level(), 4)
        << "until the garage says otherwise";
}

TEST(WireRecords, OnlyAFusionMakesACarAnother) {
    const Guid first = Guid::Random(), fused = Guid::Random();
    UserCar car;
    // Before a fusion both ids are the same, and so are both results.
    car.userCarId = car.carId = first;
    EXPECT_EQ(std::pair(car.userCarGUID(), car.carGUID()), std::pair(first, first));
    car.userCarId = fused;
    car.setFusionResponse(fused, DateTime::ParseIso("9000"));
    // After it carGUID() tells the fused id, while userCarGUID() still tells the first one, which
    // is now left in carId alone.
    EXPECT_EQ(std::pair(car.userCarGUID(), car.carGUID()), std::pair(first, fused));
    EXPECT_TRUE(car.isWaitingForFusionTimer(kNoon));
    // Without a completion time there is nothing to wait for, and the text is empty rather than a
    // row of zeros.
    car.setFusionResponse(fused, std::nullopt);
    EXPECT_EQ(car.getFormattedTimeSpanToFusionCompletion(kNoon), "");
}

TEST(WireRecords, RacesWaitForTheirTime) {
    using enum RaceEventType;
    struct Case {
        const char* name;
        RaceEventType kind;
        int32_t maxRaces;
        std::vector<int> minutesAgo;
        double minutesLeft;  // of an hour
    };
    // For the daily kinds one attempt opens the wait: 10 minutes ago leaves 50, although 3 races
    // are allowed. For DoublePayout the attempt that counts is as far back as the limit: of 70,
    // 50, 20 and 5 minutes the third newest is 50, so 10 are left.
    const Case cases[] = {{"never tried", Daily, 1, {}, 0},
                          {"one attempt opens the wait", DailyClass, 3, {10}, 50},
                          {"over at the very limit", Daily, 1, {60}, 0},
                          {"the third newest counts", DoublePayout, 3, {70, 50, 20, 5}, 10},
                          {"one in the hour", DoublePayout, 3, {70, 65, 5}, 0},
                          {"fewer than allowed", DoublePayout, 3, {2, 1}, 0},
                          {"exactly an hour old", DoublePayout, 2, {60, 1}, 0},
                          {"no limit", DoublePayout, 0, {1}, 0},
                          {"bosses never wait", Boss, 1, {1}, 0}};
    for (const Case& c : cases) {
        UserTier tier;
        // The attempts are listed from the oldest to the newest and counted in that order, as they
        // would happen in play.
        for (const int ago : c.minutesAgo) tier.CountAttempt(c.kind, kNoon.AddSeconds(-60 * ago), 9);
        EXPECT_EQ(tier.getTimeUntilNextAvailableRace(c.kind, kNoon, c.maxRaces, 60).TotalSeconds(),
                  c.minutesLeft * 60)
            << c.name;
        // The total takes in all attempts, also those that are too old to make anyone wait.
        EXPECT_EQ(tier.getTotalNumRacesAttempted(), std::ssize(c.minutesAgo)) << c.name;
    }
}

TEST(WireRecords, AnUnknownKindOfRaceIsComplainedOfOnce) {
    using enum RaceEventType;
    // All five kinds give zeros, but just the first three are errors. PvG and FTUE are known and
    // merely have no values here.
    for (const auto& [kind, errors] :
         {std::pair{None, 1}, {Smash, 1}, {RaceEventType{99}, 1}, {PvG, 0}, {FTUE, 0}}) {
        const CaughtLog log;
        // Starting from 1 shows that the zeros are really written, even for a kind that is
        // unknown.
        int32_t won = 1, attempted = 1;
        std::optional<DateTime> lastWon, lastAttempt;
        UserTier().getAllRaceValues(kind, won, attempted, lastWon, lastAttempt);
        EXPECT_EQ(won + attempted, 0);
        EXPECT_EQ(CaughtLog::errors, errors) << NameOf(kind);
    }
}

}  // namespace
}  // namespace torvex::game

// Whole live events against the backend: entering, racing, and the prizes at the end.
#include "backend/client.h"
#include "backend/live_races.h"
#include "backend/recorded_drives.h"
#include "backend/rules/live_events.h"
#include "caught_log.h"
#include "game/data/api/account.h"
#include "game/data/api/ladders.h"
#include "game/data/api/live_events.h"
#include "game/data/api/milestones.h"
#include "game/data/api/pvg.h"
#include "game/data/api/races.h"
#include "game/data/api/smash.h"
#include "game/data/api/store.h"
#include "game/data/api/sync.h"
#include "game/data/api/tutorial.h"
#include "game/data/events/live_event_util.h"
#include "game/data/ghosts/ghost.h"
#include "game/data/race_seal.h"
#include "game/data/races/race_database.h"
#include "game/data/wire/prizes.h"
#include "game/data/wire/sync_response.h"
#include "game/data/wire/user_car.h"

namespace torvex::backend {
namespace {

using namespace game;

// The helpers follow the course of a race. Open finds an event, and a test registers and starts,
// which yields a race token. Fill lets the time pass and writes the result, End seals and sends
// it, and AskEnd also insists on success. m_car and m_paint belong to the player whom Begin made
// last, so they must match the one who is logged in.
class BackendLiveEvents : public testing::Test {
protected:
    void SetUp() override {
        // The clock is set before the login, so the session begins at the new time. Tests that
        // move it by days log in again afterwards.
        m_client.GoToTuesday();
        m_car = Begin("0123456789abcdef0123456789abcdef");
    }
    // A new player with a first car.
    Guid Begin(const std::string& device) {
        // Switches the client to this device's player. The caller has to store the returned car in
        // m_car itself, while m_paint is already replaced here.
        m_client.LogIn(device);
        const auto car =
            m_client.Ask(Api::ClaimFreeStarterCar, {CarDatabase::GetByModel("Halden_Coupe_1_Star")->Guid})
                ->userCar;
        m_paint = car->customisationsPaintBody[0];
        return car->userCarId;
    }
    // Links the player to an account; its token.
    std::string LinkAccount(const std::string& name = "Ann") {
        // Takes two steps: the sign-in turns the social id into an account token, and associate
        // then ties that account to the player who is logged in now.
        const std::string account =
            m_client
                .Ask("signin/token",
                     R"({"socialType":"facebook","socialId":"ann","name":")" + name + "\"}")["accessToken"]
                .As<std::string>();
        m_client.Ask("api/game/associate",
                     R"({"socialType":"facebook","socialAccessToken":")" + account + "\"}");
        return account;
    }
    Shared<SyncEventsResponse> Sync() { return m_client.Ask(Api::SyncEvents); }
    // A year of them would fill the save and slow each sync down.
    bool IsKept(const Guid& event) const {
        // Only the row's existence counts, so the reader does nothing. The query names no player,
        // which is why it needs the words that permit a full scan.
        return Store(m_client.Folder() + "/torvex.db")
            .One(
                "SELECT 1 FROM item WHERE kind = 'event' AND id = ? /* full scan */", [](const Row&) {},
                event);
    }
    // The one of the road's first tier that can still be entered.
    template <class Event>
    Shared<Event> Open(List<Shared<Event>> SyncEventsResponse::*list) {
        // The member pointer picks the list, so one function serves all kinds of events. The time
        // comes from the same sync and not from this machine, because the tests move the backend's
        // clock.
        const auto sync = Sync();
        const DateTime now = DateTime::ParseIso(*sync->serverTime).value();
        for (const Shared<Event>& event : (*sync).*list)
            if (event->carClass == CarClass::Road && event->tier == 1 &&
                now <= event->registrationEndDateTime)
                return event;
        ADD_FAILURE() << "no event is open";
        return nullptr;
    }
    template <class Result>
    void Fill(Result& result, const Guid& token, int32_t position) {
        // Moves the clock by 400 seconds, so a drive of 350 fits between start and finish. It must
        // therefore be called after the race has been started. The single lap equals the finish
        // time, and whoever changes one has to change the other.
        m_client.Later(400);
        result.raceToken = token;
        result.finishTime = 350;
        result.lapTimes = {350};
        result.position = position;
    }
    // Sent as the game does it: sealed, and with ghosts as a form.
    template <class Q, class T>
    HttpReply End(const Endpoint<Q, T>& endpoint, Q result) {
        // The seal is computed over the body as it is before the seal goes in, together with the
        // race token and the keys in the client's folder. Any change to the result must come
        // before this call. The result is a copy, so a test can send its own one again.
        const JsonObject body = EncodeRequest(endpoint, &result).payload;
        const Keys keys = Keys::Load(m_client.Folder());
        result.raceEndId = SealRaceEnd(body, result.raceToken.ToString(), keys.seal, keys.vector);
        return m_client.Send(endpoint, result);
    }
    template <class Q, class T>
    Shared<T> AskEnd(const Endpoint<Q, T>& endpoint, const Q& result) {
        const HttpReply reply = End(endpoint, result);
        // The reply's body is shown on a failure, since it says why the race was refused.
        EXPECT_EQ(reply.status, 200) << reply.body;
        return ParseRecord(endpoint.response, reply.body).template As<T>();
    }

    static EndSmashRaceRequest SmashRun(const SmashEvent& event, const Guid& token, int32_t points) {
        EndSmashRaceRequest run;
        run.eventId = event.id;
        run.raceToken = token;
        run.points = points;
        // Numbers 0 to 19 are the low boxes and 20 to 44 the high ones: 45 in all, with none in
        // both lists. Tests that spoil a run rely on this split.
        for (int32_t i = 0; i < 20; ++i) run.lowValueObjectsHit.push_back(i);
        for (int32_t i = 20; i < 45; ++i) run.highValueObjectsHit.push_back(i);
        return run;
    }

    // ---- a race against the ghost at that place of the offer
    PvGEndRaceRequest GhostRace(const PvGMatchmakeResponse& offer, const PvGEvent& event, int rival,
                                int32_t position) {
        PvGEndRaceRequest result;
        Fill(result, offer.raceToken, position);
        result.eventId = event.id;
        result.userCarId = m_car;
        result.bucketId = offer.pvgEventPlayerData->bucketId;
        result.opponentGhostId = offer.opponents[rival]->ghostId;
        // A win has to be faster than the recording, so the time becomes one second less, for
        // example 65 against 66. The inner assignment sets finishTime and the lap together. For
        // other places the 350 seconds from Fill remain.
        if (position == 1 && offer.opponents[rival]->finishTime > 0)
            result.lapTimes = {result.finishTime = offer.opponents[rival]->finishTime - 1};
        result.bodyPaintKey = m_paint;
        // An event without a scene or track of its own sends empty texts.
        result.scene = event.challenge->raceScene.value_or("");
        result.track = event.challenge->raceTrack.value_or("");
        return result;
    }

    // A whole race of that length, as the game records it.
    static std::string Recording(float seconds, const char* model = "Halden_Coupe_1_Star") {
        // Adds a sample every tenth of a second from 0 up to the length, so 66 seconds give about
        // 660 of them. With 0.001 seconds the one at 0 is alone, which makes a recording that
        // isn't whole.
        TransformSamples samples(3);
        for (float time = 0; time <= seconds; time += 0.1f) samples.AddSample(time, {}, 0);
        Ghost drive(Ghost::k_version, samples, {}, {}, 0, {seconds}, 1);
        drive.CarID = CarDatabase::GetByModel(model)->Guid;
        // Six upgrade levels, all zero, as on a car that hasn't been upgraded.
        drive.UpgradeLevels = std::vector<uint8_t>(6);
        drive.RaceDuration = seconds;
        return drive.SerialiseToBinary();
    }

    Client m_client;
    Guid m_car;
    std::string m_paint;
};

TEST_F(BackendLiveEvents, AGhostEventFromTheEntryToThePrizes) {
    const auto event = Open(&SyncEventsResponse::pvgEvents);
    // Nobody can look for rivals before registering.
    EXPECT_EQ(m_client.Send(Api::PvGMatchmake, {event->id, m_car, {}}).status, 409) << "not entered";
    const Guid bucket =
        m_client.Ask(Api::PvGRegister, {event->id, m_car, false})->pvgEventPlayerData->bucketId;
    EXPECT_EQ(m_client.Ask(Api::PvGRegister, {event->id, m_car, false})->pvgEventPlayerData->bucketId, bucket)
        << "entered once";

    const auto offer = m_client.Ask(Api::PvGMatchmake, {event->id, m_car, {}});
    ASSERT_EQ(offer->opponents.Count(), 3);
    // The ticket is spent when the rivals are offered, not when the race ends.
    EXPECT_EQ(offer->pvgEventPlayerData->numTickets, event->maxTickets - 1);
    // Index 2 is the third of the offered rivals. The trophies checked below must be the ones
    // promised for this rival and not for another.
    const PvGEndRaceRequest won = GhostRace(*offer, *event, 2, 1);
    const auto end = AskEnd(Api::PvGEndRace, won);
    EXPECT_EQ(end->pvgEventPlayerData->eventTrophies, offer->opponents[2]->playerTrophiesForWin);
    EXPECT_GT(end->rewardsBreakdown->cash, 0);
    EXPECT_EQ(end->leaderboard.Count(), event->bucketSize);
    // The player's own entry is left out, and insert tells whether a name was already there.
    std::set<std::string> rivals;
    for (const auto& entry : end->leaderboard)
        if (entry->vantorId != end->pvgEventPlayerData->vantorId)
            EXPECT_TRUE(rivals.insert(*entry->socialName).second) << *entry->socialName;
    // Positions count from 1 and the list from 0.
    EXPECT_EQ(end->leaderboard[end->pvgEventPlayerData->position - 1]->vantorId,
              end->pvgEventPlayerData->vantorId);
    EXPECT_EQ(end->raceHistory.First()->trophiesEarned, offer->opponents[2]->playerTrophiesForWin);
    EXPECT_EQ(End(Api::PvGEndRace, won).status, 409) << "a token ends one race";
    // Makes the last one on the board an entrant who has only lost: -4 trophies and no win. That
    // is a score, if a negative one, so the entry has to move ahead of those without any.
    Store(m_client.Folder() + "/torvex.db")
        .Do("INSERT INTO entrant (event, player, bucket, trophies, wins, losses) VALUES (?, ?, ?, -4, 0, 0)",
            event->id, end->leaderboard.Last()->vantorId, bucket);
    // The player takes the name that a rival on the board already has. The board must then give
    // that rival another one, so that the name is still there exactly once.
    const std::string name = *rivals.begin();
    LinkAccount(name);
    const auto board = m_client.Ask(Api::PvGLeaderboard, {event->id, bucket})->leaderboard;
    EXPECT_EQ(std::ranges::count(board, name, [](const auto& entry) { return *entry->socialName; }), 1);
    EXPECT_TRUE(std::ranges::is_partitioned(board, [](const auto& entry) { return entry->HasScore(); }))
        << "who has only been beaten stands before those without a score";

    // A lost one is taken back by a rematch.
    const auto second = m_client.Ask(Api::PvGMatchmake, {event->id, m_car, {}});
    const auto lost = AskEnd(Api::PvGEndRace, GhostRace(*second, *event, 0, 2))->pvgEventPlayerData;
    EXPECT_LT(lost->eventTrophies, end->pvgEventPlayerData->eventTrophies);
    // The rematch names the lost race by its token and its key in the history, both taken from the
    // answer that reported the loss.
    const auto rematch =
        m_client.Ask(Api::PvGRematchForAd, {event->id, lost->bucketId, second->opponents[0]->ghostId, m_car,
                                            lost->rematchToken, *lost->historyKey, false});
    EXPECT_EQ(rematch->pvgEventPlayerData->eventTrophies, end->pvgEventPlayerData->eventTrophies);
    // The game ended on the way: the next start reports it without a rival.
    const auto quit = m_client.Ask(Api::PvGQuitRace, {event->id, lost->bucketId, {}});
    EXPECT_FALSE(quit->pvgEventPlayerData->challengeInProgress);

    EXPECT_EQ(m_client.Send(Api::PvGClaimPrizes, {event->id, false}).status, 409) << "still running";
    // Five days later the event is over. The sync then has to announce the prizes before they can
    // be claimed.
    m_client.Later(5 * 86'400);
    m_client.LogIn();
    const auto after = Sync();
    ASSERT_EQ(after->pvgPlayerData.Count(), 1);
    EXPECT_TRUE(after->pvgPlayerData.First()->prizesReady);

    // Other events have raised him to the last band, whose prizes the game shows him.
    Store(m_client.Folder() + "/torvex.db").Do("UPDATE player SET trophies = 1000000 /* full scan */");
    const auto claim = m_client.Ask(Api::PvGClaimPrizes, {event->id, false});
    EXPECT_EQ(claim->finalScore, quit->pvgEventPlayerData->eventTrophies);
    const auto prizes =
        LiveEventUtil::RewardTier(event->rewardTrophyGroups.Last(), claim->finalPosition)->rewards;
    const auto cash =
        std::ranges::find(prizes, RewardType::Cash, [](const auto& one) { return one->rewardType; });
    EXPECT_EQ(claim->eventPrizes->cash, (*cash)->rewardAmount);
    EXPECT_EQ(m_client.Send(Api::PvGClaimPrizes, {event->id, false}).status, 409);
    // Tells whether a fresh sync still lists the event.
    const auto isOffered = [&] {
        const auto sync = Sync();
        return std::ranges::count(sync->pvgEvents, event->id, [](const auto& one) { return one->id; }) > 0;
    };
    EXPECT_FALSE(isOffered());

    // The clock ran ahead, and is set right.
    m_client.Later(-5 * 86'400);
    m_client.LogIn();
    EXPECT_FALSE(isOffered());
    EXPECT_NE(m_client.Send(Api::PvGRegister, {event->id, m_car, false}).status, 200);
    // With this item gone nothing says any more that he has claimed, so registering works again.
    // His place is kept apart from it, and he returns to the same bucket.
    Store(m_client.Folder() + "/torvex.db").Do("DELETE FROM item WHERE kind = 'ghost entry' /* full scan */");
    EXPECT_EQ(m_client.Ask(Api::PvGRegister, {event->id, m_car, false})->pvgEventPlayerData->bucketId, bucket)
        << "older versions forgot his entry, but not his place";
}

TEST_F(BackendLiveEvents, TheFinalBoardNamesNobodyTwice) {
    const auto event = Open(&SyncEventsResponse::pvgEvents);
    const Guid bucket =
        m_client.Ask(Api::PvGRegister, {event->id, m_car, false})->pvgEventPlayerData->bucketId;
    AskEnd(Api::PvGEndRace,
           GhostRace(*m_client.Ask(Api::PvGMatchmake, {event->id, m_car, {}}), *event, 0, 1));
    // Leaves one minute of the event. The span is reckoned from the server's time, so it fits
    // whatever the clock shows.
    m_client.Later((event->endDate - DateTime::ParseIso(*Sync()->serverTime).value()).TotalSeconds() - 60);
    m_client.LogIn();
    // He draws level with the fourth.
    const auto fourth = m_client.Ask(Api::PvGLeaderboard, {event->id, bucket})->leaderboard[3];
    const auto entry = Sync()->pvgPlayerData.First();
    // Sends the difference and not the wanted score. If the fourth has 40 and the player 12, the
    // call adds 28.
    m_client.Ask(Api::DebugPvGLeaderboardUpdate,
                 {event->id, bucket, static_cast<int32_t>(fourth->eventScore - entry->eventTrophies)});
    // One minute was left, so this is one minute past the end.
    m_client.Later(120);
    const auto claim = m_client.Ask(Api::PvGClaimPrizes, {event->id, false});
    // Level with the fourth, he can come out fourth or fifth, depending on who is put first.
    EXPECT_LE(claim->finalPosition, 5);
    // The claim shows the top of the board and the part around the player. The set spans both
    // lists, so somebody who stands in both of them fails the check.
    std::set<Guid> shown;
    for (const auto& entries : {claim->contextLeaderboard->top, claim->contextLeaderboard->playerZone})
        for (const auto& entry : entries) EXPECT_TRUE(shown.insert(entry->vantorId).second);
    EXPECT_TRUE(shown.contains(entry->vantorId));
}

TEST_F(BackendLiveEvents, OneThatWasEnteredWhileTheClockWasAheadWaitsForItsStart) {
    // Thirty days, so an event that was entered then lies wholly in the future once the clock is
    // back.
    constexpr double kMonth = 30 * 86'400;
    m_client.Later(kMonth);
    m_client.LogIn();
    const auto event = Open(&SyncEventsResponse::pvgEvents);
    m_client.Ask(Api::PvGRegister, {event->id, m_car, false});
    m_client.Later(-kMonth);
    m_client.LogIn();
    const auto sync = Sync();
    // The player's entry exists, but it must not bring an event into the list before its start.
    for (const auto& shown : sync->pvgEvents) EXPECT_NE(shown->id, event->id);
}

TEST_F(BackendLiveEvents, RemindOnlyWhoCanEnterThem) {
    for (int32_t bossesBeaten = 1; bossesBeaten <= 6; ++bossesBeaten) {
        SCOPED_TRACE(bossesBeaten);
        // Each call adds one beaten boss, which keeps the counter in step with the loop. Ladders
        // are due from the fourth, ghost events from the fifth and milestones from the sixth.
        // After five, the first two kinds remind and milestones still don't.
        m_client.Ask(Api::DebugSetTierCounters, {CarClass::Road, 1, RaceEventType::Boss, 1, 1});
        const auto sync = Sync();
        for (const auto& event : sync->ladderEvents)
            EXPECT_EQ(event->scheduleNotifications, bossesBeaten >= 4);
        for (const auto& event : sync->pvgEvents) EXPECT_EQ(event->scheduleNotifications, bossesBeaten >= 5);
        for (const auto& event : sync->milestoneEvents)
            EXPECT_EQ(event->scheduleNotifications, bossesBeaten >= 6);
    }
}

TEST_F(BackendLiveEvents, ASecondPlayerMeetsTheFirstOnesDrive) {
    const auto event = Open(&SyncEventsResponse::pvgEvents);
    const auto entry = m_client.Ask(Api::PvGRegister, {event->id, m_car, false})->pvgEventPlayerData;
    // Other players meet the drive of the result, in the looks of the car, and none that isn't whole or too fast to be true.
    struct Case {
        // The time that the result claims, the paint it is sent with, and the recording that goes
        // with it.
        float seconds;
        std::string paint, file;
    };
    PvGEndRaceRequest result;
    // The first drive is the one that others may meet. Then come a time of 30 seconds, a recording
    // that breaks off, one with another car, none at all, and a whole one of 200 seconds that must
    // not replace the faster 66.
    for (const Case& c :
         {Case{66, m_paint, Recording(66)}, Case{30, m_paint, Recording(30)},
          Case{60, m_paint, Recording(0.001f)}, Case{60, m_paint, Recording(60, "Mirasaki_Tombo_1_Star")},
          Case{60, m_paint, ""}, Case{200, m_paint, Recording(200)}}) {
        PvGEndRaceRequest race =
            GhostRace(*m_client.Ask(Api::PvGMatchmake, {event->id, m_car, {}}), *event, 0, 1);
        // Overwrites the time from GhostRace, since here the claimed time has to fit the recording
        // or deliberately miss it.
        race.lapTimes = {race.finishTime = c.seconds};
        race.bodyPaintKey = c.paint;
        race.file = c.file;
        AskEnd(Api::PvGEndRace, race);
        // The file is empty until the first round is over, so this keeps the first race and none
        // of the later ones.
        if (result.file.empty()) result = race;
    }
    LinkAccount();

    m_car = Begin("fedcba9876543210fedcba9876543210");
    // Both players share a bucket, which the check of the leaderboard further down builds on.
    EXPECT_EQ(m_client.Ask(Api::PvGRegister, {event->id, m_car, false})->pvgEventPlayerData->bucketId,
              entry->bucketId);
    const auto offer = m_client.Ask(Api::PvGMatchmake, {event->id, m_car, {}});
    const auto first =
        std::ranges::find(offer->opponents, entry->vantorId, [](const auto& one) { return one->vantorId; });
    ASSERT_NE(first, offer->opponents.end());
    EXPECT_EQ((*first)->carId, CarDatabase::GetByModel("Halden_Coupe_1_Star")->Guid);
    EXPECT_EQ((*first)->bodyPaintKey, m_paint);
    EXPECT_EQ((*first)->finishTime, 66);
    EXPECT_EQ((*first)->socialName, "Ann") << "the name of today, not of the race";
    EXPECT_EQ((*first)->socialId->size(), 64) << "not the id that signs her in";
    const std::string url = (*first)->ghostURL.value_or("");
    // The address begins with the backend's host, and Send takes the path alone, so the host is
    // cut off before the drive is fetched.
    ASSERT_TRUE(url.starts_with("http://backend/"));
    const HttpReply drive = m_client.Send(url.substr(std::string("http://backend/").size()), "");
    EXPECT_EQ(drive.contentType, "application/octet-stream");
    EXPECT_EQ(drive.body, result.file);
    // GhostRace wants the index within the offer, which isn't fixed, so it is worked out from the
    // position of the match.
    const auto place = static_cast<int>(first - offer->opponents.begin());
    AskEnd(Api::PvGEndRace, GhostRace(*offer, *event, place, 1));
    const auto stranger = m_client.Send(Api::PvGLeaderboard, {event->id, Guid::Random()});
    EXPECT_EQ(stranger.status, 409) << "another bucket";

    m_client.LogIn("0123456789abcdef0123456789abcdef");
    const auto races = m_client.Ask(Api::PvGRaceHistory, {event->id, entry->bucketId})->raceHistory;
    // Six races of her own and the one in which the second player met her ghost.
    ASSERT_EQ(races.Count(), 7);
    EXPECT_TRUE(races[0]->wasAway) << "somebody raced his ghost";
    // The newest race comes first. She was beaten in the one that was driven against her ghost,
    // and the next in the list is a race of her own.
    EXPECT_FALSE(races[0]->win || races[1]->wasAway);
}

TEST_F(BackendLiveEvents, ARivalWithDamagedRecordsHoldsNobodyUp) {
    const CaughtLog log;
    const auto event = Open(&SyncEventsResponse::pvgEvents);
    const Guid rival =
        m_client.Ask(Api::PvGRegister, {event->id, m_car, false})->pvgEventPlayerData->vantorId;
    PvGEndRaceRequest drive =
        GhostRace(*m_client.Ask(Api::PvGMatchmake, {event->id, m_car, {}}), *event, 0, 1);
    // Fits the result to the recording, so that the drive is accepted and the second player can be
    // offered it.
    drive.lapTimes = {drive.finishTime = 66};
    drive.file = Recording(66);
    AskEnd(Api::PvGEndRace, drive);

    m_car = Begin("fedcba9876543210fedcba9876543210");
    m_client.Ask(Api::PvGRegister, {event->id, m_car, false});
    const auto offer = m_client.Ask(Api::PvGMatchmake, {event->id, m_car, {}});
    const auto first =
        std::ranges::find(offer->opponents, rival, [](const auto& one) { return one->vantorId; });
    ASSERT_NE(first, offer->opponents.end());
    {
        // The damage comes after the offer, so the race against this rival is already under way.
        // The single '!' is no JSON, and it stands in the player, in all his items and in the
        // driver of his recording. The block closes the store before the backend goes on.
        Store store(m_client.Folder() + "/torvex.db");
        store.Do("UPDATE player SET data = '!' WHERE id = ?", rival);
        store.Do("UPDATE item SET data = '!' WHERE player = ?", rival);
        store.Do("UPDATE ghost SET driver = '!' WHERE player = ?", rival);
    }
    AskEnd(Api::PvGEndRace, GhostRace(*offer, *event, static_cast<int>(first - offer->opponents.begin()), 1));
    // Looking for rivals once more must also get past the damaged rows, not just the race that was
    // already open.
    m_client.Ask(Api::PvGMatchmake, {event->id, m_car, {}});
    EXPECT_EQ(CaughtLog::errors, 0);
}

TEST_F(BackendLiveEvents, RivalsChangeAndNobodyDrivesInAnotherPlayersName) {
    const auto event = Open(&SyncEventsResponse::pvgEvents);
    const auto first = m_client.Ask(Api::PvGRegister, {event->id, m_car, false})->pvgEventPlayerData;
    // This result carries no file. The first player therefore has a score in the bucket but no
    // drive that could be offered.
    AskEnd(Api::PvGEndRace,
           GhostRace(*m_client.Ask(Api::PvGMatchmake, {event->id, m_car, {}}), *event, 0, 1));
    m_car = Begin("fedcba9876543210fedcba9876543210");
    const auto own = m_client.Ask(Api::PvGRegister, {event->id, m_car, false})->pvgEventPlayerData;
    ASSERT_EQ(own->bucketId, first->bucketId);
    std::set<Guid> drives;
    // Each offer costs a ticket, so they are refilled every time. An offer has three rivals, and
    // more than three different drives after sixty offers mean that the choice changes.
    for (int i = 0; i < 60; ++i) {
        m_client.Ask(Api::DebugPvGRefillTickets, {event->id});
        const auto offer = m_client.Ask(Api::PvGMatchmake, {event->id, m_car, {}});
        for (const auto& rival : offer->opponents) {
            EXPECT_NE(rival->vantorId, first->vantorId) << "she has recorded nothing";
            drives.insert(rival->ghostId);
        }
    }
    EXPECT_GT(drives.size(), 3u);
}

TEST_F(BackendLiveEvents, ADriveFromAnotherBucketTakesNobodysPlace) {
    const auto event = Open(&SyncEventsResponse::pvgEvents);
    const Guid first =
        m_client.Ask(Api::PvGRegister, {event->id, m_car, false})->pvgEventPlayerData->vantorId;
    PvGEndRaceRequest race =
        GhostRace(*m_client.Ask(Api::PvGMatchmake, {event->id, m_car, {}}), *event, 0, 1);
    race.lapTimes = {race.finishTime = 66};
    race.file = Recording(66);
    AskEnd(Api::PvGEndRace, race);
    m_car = Begin("fedcba9876543210fedcba9876543210");
    m_client.Ask(Api::PvGRegister, {event->id, m_car, false});
    // Moves the first player to another bucket after the second has entered, with 7 trophies as a
    // mark to recognise.
    Store(m_client.Folder() + "/torvex.db")
        .Do("UPDATE entrant SET bucket = ?, trophies = 7 WHERE player = ?", Guid::Random(), first);

    const auto offer = m_client.Ask(Api::PvGMatchmake, {event->id, m_car, {}});
    EXPECT_EQ(std::ranges::count(offer->opponents, first, [](const auto& one) { return one->vantorId; }), 1);
    for (const auto& rival : offer->opponents) {
        const bool isFirst = rival->vantorId == first;
        // A rival from outside has no place on this board, which shows as a position below 1. The
        // others must have a real one.
        EXPECT_EQ(rival->position < 1, isFirst) << rival->position;
        if (isFirst) EXPECT_EQ(rival->trophies, 7);
    }
}

TEST_F(BackendLiveEvents, AnotherDeviceLeavesARunningGhostRaceAlone) {
    const auto event = Open(&SyncEventsResponse::pvgEvents);
    const std::string account = LinkAccount();
    const auto entry = m_client.Ask(Api::PvGRegister, {event->id, m_car, false})->pvgEventPlayerData;
    const auto offer = m_client.Ask(Api::PvGMatchmake, {event->id, m_car, {}});
    // Keeps the session of the first device, because the logins below replace the client's token.
    const std::string driving = m_client.token;

    m_client.LogIn("the second device of somebody");
    // Signs the second device in through the account, which makes it the same player with another
    // token.
    m_client.token = m_client
                         .Ask("api/game/login_v2", R"({"locale":"EN","socialType":"facebook",)"
                                                   R"("socialAccessToken":")" +
                                                       account + "\"}")["accessToken"]
                         .As<std::string>();
    // Giving up from the second device must not touch the race that the first one is driving.
    EXPECT_EQ(m_client.Send(Api::PvGQuitRace, {event->id, entry->bucketId, {}}).status, 409);

    // Back on the first device the race ends as usual, which shows that the refused request left
    // it open.
    m_client.token = driving;
    AskEnd(Api::PvGEndRace, GhostRace(*offer, *event, 0, 1));
}

TEST_F(BackendLiveEvents, GhostRacesCantBeWonWithoutDrivingThem) {
    const auto event = Open(&SyncEventsResponse::pvgEvents);
    m_client.Ask(Api::PvGRegister, {event->id, m_car, false});
    // Refills first, as each offer takes a ticket and this test asks for far more than an event
    // holds.
    const auto match = [&] {
        m_client.Ask(Api::DebugPvGRefillTickets, {event->id});
        return m_client.Ask(Api::PvGMatchmake, {event->id, m_car, {}});
    };
    // Who chooses anew has lost the race that he had.
    match();
    const auto offer = match();
    // The first offer was given up and counts as a loss, so the score is already below zero. It is
    // the mark for the next check.
    const int64_t before = offer->pvgEventPlayerData->eventTrophies;
    EXPECT_LT(before, 0);

    PvGEndRaceRequest slow = GhostRace(*offer, *event, 2, 1);
    // GhostRace has set a winning time. This makes it 5 seconds slower than the recording while
    // the position still says 1, and the time must decide.
    slow.lapTimes = {slow.finishTime = offer->opponents[2]->finishTime + 5};
    auto entry = AskEnd(Api::PvGEndRace, slow)->pvgEventPlayerData;
    EXPECT_LT(entry->eventTrophies, before) << "the recording was faster, whatever the place says";

    // At the floor a loss costs nothing, and its rematch gives nothing back.
    for (int i = 0; i < 12; ++i)
        entry = AskEnd(Api::PvGEndRace, GhostRace(*match(), *event, 0, 2))->pvgEventPlayerData;
    const auto last = match();
    entry = AskEnd(Api::PvGEndRace, GhostRace(*last, *event, 0, 2))->pvgEventPlayerData;
    // Giving back the usual number of trophies here would be a gain, since the loss at the floor
    // took none.
    const auto rematch =
        m_client.Ask(Api::PvGRematchForAd, {event->id, entry->bucketId, last->opponents[0]->ghostId, m_car,
                                            entry->rematchToken, *entry->historyKey, false});
    EXPECT_EQ(rematch->pvgEventPlayerData->eventTrophies, entry->eventTrophies);

    // Another one under way would vanish without a loss.
    const auto lost = match();
    entry = AskEnd(Api::PvGEndRace, GhostRace(*lost, *event, 0, 2))->pvgEventPlayerData;
    // Opens a new race while the rematch of the lost one is still on offer.
    match();
    // Sent with Send, because a refusal is expected. The message is checked as well, so that a
    // refusal for another reason doesn't pass.
    const HttpReply refused =
        m_client.Send(Api::PvGRematchForGold, {event->id, entry->bucketId, lost->opponents[0]->ghostId, m_car,
                                               entry->rematchToken, *entry->historyKey, false});
    EXPECT_NE(refused.body.find("This rematch is of another race"), std::string::npos) << refused.body;
}

TEST_F(BackendLiveEvents, AnAccountThatNeverRacesGetsAndTakesNothing) {
    const auto event = Open(&SyncEventsResponse::pvgEvents);
    // Begin runs before the request is sent, as part of its arguments, so each registration comes
    // from the account that was just made.
    for (int i = 0; i < 60; ++i)
        m_client.Ask(Api::PvGRegister,
                     {event->id, Begin(Format("an account without a driver, {0}", i)), false});
    m_car = Begin("a device of somebody who races");
    m_client.Ask(Api::PvGRegister, {event->id, m_car, false});
    const auto end = AskEnd(
        Api::PvGEndRace, GhostRace(*m_client.Ask(Api::PvGMatchmake, {event->id, m_car, {}}), *event, 0, 2));
    // He loses his only race and still stands within the size of the bucket. The sixty who
    // registered and never drove must not push him out of it.
    EXPECT_LE(end->pvgEventPlayerData->position, event->bucketSize);
    EXPECT_EQ(end->leaderboard.Count(), event->bucketSize);

    m_client.Later(5 * 86'400);
    // One of the accounts from the loop above. It registered without racing and finds no cash
    // among its prizes.
    m_client.LogIn("an account without a driver, 7");
    EXPECT_EQ(m_client.Ask(Api::PvGClaimPrizes, {event->id, false})->eventPrizes->cash, 0);
}

TEST_F(BackendLiveEvents, ALadderIsClimbedRungByRung) {
    const auto ladder = Open(&SyncEventsResponse::ladderEvents);
    m_client.Ask(Api::LadderRegister, {ladder->id, m_car, false});
    // The ladder as the last answer showed it, whether a race or the debug call moved it on.
    Shared<LadderEvent> now = ladder;
    for (int rung = 0; rung < ladder->totalRungs; ++rung) {
        SCOPED_TRACE(rung);
        m_client.Ask(Api::DebugLadderRefillTickets, {ladder->id});
        // The last rungs ask for a better car than a beginner has.
        const HttpReply start = m_client.Send(Api::LadderStartRace, {ladder->id, m_car});
        if (start.status != 200) {
            now = m_client.Ask(Api::DebugLadderIncreaseRung, {ladder->id})->ladderEvent;
            continue;
        }
        LadderEndRaceRequest result;
        Fill(result,
             ParseRecord(Api::LadderStartRace.response, start.body).As<LadderStartRaceResponse>()->raceToken,
             1);
        result.eventId = ladder->id;
        result.driftDistance = result.draftDistance = 1000.0f;
        const auto end = AskEnd(Api::LadderEndRace, result);
        // The rung counts those that are done: winning on rung 0 makes it 1.
        EXPECT_EQ(end->ladderPlayerData->rung, rung + 1);
        now = end->ladderEvent;
    }
    // With every rung climbed there is no current one.
    EXPECT_FALSE(now->currentRung);
    // The ladder stays stored until the player completes it. After that it is removed, no longer
    // listed and can't be entered again.
    EXPECT_TRUE(IsKept(ladder->id));
    EXPECT_EQ(m_client.Ask(Api::LadderComplete, {{ladder->id}})->events.Count(), 1);
    EXPECT_FALSE(IsKept(ladder->id));
    const auto last = Sync();
    for (const auto& still : last->ladderEvents) EXPECT_NE(still->id, ladder->id);
    EXPECT_EQ(m_client.Send(Api::LadderRegister, {ladder->id, m_car, false}).status, 409);
}

TEST_F(BackendLiveEvents, ALadderThatIsOverSellsNoTickets) {
    const auto ladder = Open(&SyncEventsResponse::ladderEvents);
    m_client.Ask(Api::LadderRegister, {ladder->id, m_car, false});
    const DateTime now = DateTime::ParseIso(*Sync()->serverTime).value();
    // One minute before the end, reckoned from the server's time.
    m_client.Later((ladder->endDate - now).TotalSeconds() - 60);
    m_client.LogIn();
    // Both rounds start a race while the ladder still runs. The second then moves the clock by 61
    // seconds, one past the end, so the end is the only thing that differs between the two
    // refills.
    for (const int status : {200, 409}) {
        m_client.Ask(Api::LadderStartRace, {ladder->id, m_car});
        if (status == 409) m_client.Later(61);
        EXPECT_EQ(m_client.Send(Api::LadderRefillTickets, {ladder->id}).status, status);
    }
}

TEST_F(BackendLiveEvents, AMilestonePaysEachStageThatIsDone) {
    const auto event = Open(&SyncEventsResponse::milestoneEvents);
    m_client.Ask(Api::MilestoneRegister, {event->id, m_car, false});
    Shared<MilestoneEventPlayerData> entry;
    for (int level = 0; level < 4; ++level) {
        const auto start = m_client.Ask(Api::MilestoneStartRace, {event->id, m_car, level, 0});
        // The rival of each level is fixed by the event and not chosen anew.
        EXPECT_EQ(start->opponent->ghostId, event->stages[0]->levels[level]->opponentGhost->ghostId);
        MilestoneEndRaceRequest result;
        Fill(result, start->raceToken, 1);
        result.eventId = event->id;
        result.userCarId = m_car;
        result.opponentGhostId = start->opponent->ghostId;
        if (level == 0) {
            AskEnd(Api::MilestoneEndRace, result);  // the recording was faster, whatever the place says
            // The slow attempt has used up its token, so the level needs a new start before the
            // race that counts.
            Fill(result, m_client.Ask(Api::MilestoneStartRace, {event->id, m_car, level, 0})->raceToken, 1);
        }
        // One second faster than the ghost, which is what makes the level count as done.
        result.lapTimes = {result.finishTime = start->opponent->finishTime - 1};
        entry = AskEnd(Api::MilestoneEndRace, result)->milestoneEventPlayerData;
    }
    // The four levels of stage 0 are done, so the entry stands at the beginning of stage 1.
    EXPECT_EQ(std::pair(entry->currentStage, entry->currentLevel), std::pair(1, 0));
    EXPECT_EQ(m_client.Send(Api::MilestoneClaimPrizes, {event->id, false}).status, 409);
    // Raises the level until the event reports itself finished, so the test needn't know how many
    // stages there are.
    while (
        !m_client.Ask(Api::DebugMilestoneIncreaseLevel, {event->id})->milestoneEventPlayerData->hasFinished) {
    }
    const auto claim = m_client.Ask(Api::MilestoneClaimPrizes, {event->id, false});
    // The claim pays all stages at once, so the gold of every stage is added up for the
    // comparison.
    int32_t gold = 0;
    for (const auto& stage : event->stages)
        for (const auto& reward : stage->rewards)
            if (reward->rewardType == RewardType::Gold) gold += reward->rewardAmount;
    EXPECT_EQ(claim->eventPrizes->gold, gold);
    EXPECT_FALSE(IsKept(event->id));
    EXPECT_EQ(m_client.Send(Api::MilestoneClaimPrizes, {event->id, false}).status, 409);
    const auto last = Sync();
    for (const auto& still : last->milestoneEvents) EXPECT_NE(still->id, event->id);
}

TEST_F(BackendLiveEvents, ASmashRunWinsEachCrateOnce) {
    const auto event = Open(&SyncEventsResponse::smashEvents);
    // The product's name carries the tier, so a purchase belongs to events of that tier.
    const StoreBuyRequest purchase{"0123456789abcdef0123456789abcdef",
                                   Format("torvex_racing_smash_event_tier_{0}", event->tier)};
    EXPECT_EQ(m_client.Send(Api::StoreBuy, purchase).status, 409) << "the first run is free";
    const std::string otherTier = Format("torvex_racing_smash_event_tier_{0}", event->tier + 1);
    EXPECT_EQ(m_client.Send(Api::StoreBuy, {purchase.deviceId, otherTier}).status, 409) << "none of it runs";
    // A start whose race never ends doesn't use up the free run, so buying is still refused and
    // another start is still allowed.
    m_client.Ask(Api::SmashStartRace, {event->id});  // never driven
    EXPECT_EQ(m_client.Send(Api::StoreBuy, purchase).status, 409) << "the first run is still free";
    Guid token = m_client.Ask(Api::SmashStartRace, {event->id})->raceToken;
    // Reads the token at the time of the call. Assigning a new one between two calls is enough to
    // drive the next run.
    const auto run = [&](int32_t points) {
        m_client.Later(60);
        return AskEnd(Api::SmashEndRace, SmashRun(*event, token, points));
    };
    // These points reach the first and the second mark, so two crates come at once.
    EXPECT_EQ(run(event->prizePoints[1])->lootCratePrizes.Count(), 2);
    EXPECT_EQ(m_client.Send(Api::SmashStartRace, {event->id}).status, 409) << "only the first run is free";
    const auto sold = ParseJson<StorePurchase>(m_client.Send(Api::StoreBuy, purchase).body);
    const auto credit = [&] {
        // Sends the same receipt each time, which makes a second call a repeat of the first.
        return m_client.Ask(Api::StoreCredit,
                            {sold->productId, sold->transactionId, sold->purchaseData, sold->signature});
    };
    token = credit()->raceToken.value();
    const auto end = run(event->prizePoints[2]);
    // The receipt has been used, so repeating it must not give another run. It shows the three
    // crates won since then instead of the state at the first credit.
    const auto repeated = credit();
    EXPECT_EQ(repeated->smashPlayerData->prizesWon.Count(), 3) << "a repeated answer has today's state";
    EXPECT_FALSE(repeated->raceToken || repeated->smashPlayerData->hasPaidRun) << "the run has been driven";
    EXPECT_EQ(m_client.Send(Api::StoreBuy, {purchase.deviceId, purchase.productId}).status, 409)
        << "all crates are won";
    // The run reaches the third mark, but the first two crates were won before, so just one is
    // new.
    EXPECT_EQ(end->lootCratePrizes.Count(), 1);
    EXPECT_EQ(end->smashPlayerData->prizesWon.Count(), 3);
    // Both runs hit the same twenty low boxes, and each is counted once. Otherwise this would be
    // 40.
    EXPECT_EQ(end->smashPlayerData->lowValueObjectsHit.Count(), 20);
}

TEST_F(BackendLiveEvents, ASmashRunHitsOnlyWhatStandsThere) {
    struct Case {
        const char* name;
        // How long the race is said to have lasted, and the one change that spoils an otherwise
        // proper run.
        double seconds;
        void (*change)(EndSmashRaceRequest& run);
    };
    const Case cases[] = {
        {"at once", 0, [](EndSmashRaceRequest&) {}},
        {"the same box again and again", 60,
         [](EndSmashRaceRequest& run) { run.highValueObjectsHit = std::vector<int32_t>(40, 7); }},
        {"one that is low and high", 60, [](EndSmashRaceRequest& run) { run.lowValueObjectsHit[0] = 20; }},
        {"boxes of another road", 60, [](EndSmashRaceRequest& run) { run.highValueObjectsHit[0] = 5000; }},
        {"more points than they give", 60, [](EndSmashRaceRequest& run) { run.points = 1000; }},
    };
    const auto event = Open(&SyncEventsResponse::smashEvents);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // Takes back the registration, so that each case has a free run to start.
        m_client.Ask(Api::DebugSmashUnregister, {event->id});
        EndSmashRaceRequest run =
            SmashRun(*event, m_client.Ask(Api::SmashStartRace, {event->id})->raceToken, 200);
        m_client.Later(c.seconds);
        c.change(run);
        EXPECT_EQ(End(Api::SmashEndRace, run).status, 409);
        // The spoiled result has used up the token. The same run without the change comes too
        // late.
        EXPECT_EQ(End(Api::SmashEndRace, SmashRun(*event, run.raceToken, 200)).status, 409) << "it is over";
    }
}

TEST_F(BackendLiveEvents, ABoughtSmashRunWaitsUntilItIsDriven) {
    const auto event = Open(&SyncEventsResponse::smashEvents);
    const StoreBuyRequest purchase{"0123456789abcdef0123456789abcdef",
                                   Format("torvex_racing_smash_event_tier_{0}", event->tier)};
    // A whole run from start to finish. The event is looked up in a new sync by its id, so this
    // also works for one that is over but still listed for this player.
    const auto drive = [&](const Guid& eventId, int32_t points) {
        const Guid token = m_client.Ask(Api::SmashStartRace, {eventId})->raceToken;
        m_client.Later(60);
        return AskEnd(Api::SmashEndRace, SmashRun(*WithId(Sync()->smashEvents, eventId), token, points));
    };
    // Uses up the free run without winning anything, since a run can't be bought before that.
    drive(event->id, 0);
    const auto sold = m_client.Ask(Api::StoreBuy, purchase);
    const StoreCreditRequest credit{sold->productId, sold->transactionId, sold->purchaseData,
                                    sold->signature};
    const Guid first = m_client.Ask(Api::StoreCredit, credit)->raceToken.value();
    m_client.Ask(Api::StoreConfirm, {purchase.deviceId, sold->transactionId});
    EXPECT_EQ(m_client.Send(Api::StoreBuy, purchase).status, 409) << "one waits already";

    // Opening another race ends the claim of the first token, but not the paid run itself.
    m_client.Ask(Api::DebugOpenRace,
                 {RaceEventsDatabase::GetRaceEventByName("Road D Boss 1")->ID, m_car, {}});
    m_client.Later(3 * 86'400);  // the event is over
    m_client.LogIn();
    EXPECT_EQ(End(Api::SmashEndRace, SmashRun(*event, first, 100)).status, 409) << "another race was begun";
    EXPECT_EQ(m_client.Send(Api::SmashComplete, {{event->id}}).status, 409) << "it goes on for this player";
    // True while a sync still shows an entry for the event with a paid run in hand.
    const auto waits = [&] {
        const auto entries = Sync()->smashPlayerData;
        return std::ranges::any_of(
            entries, [&](const auto& entry) { return entry->eventId == event->id && entry->hasPaidRun; });
    };
    EXPECT_TRUE(waits());

    const auto next = Open(&SyncEventsResponse::smashEvents);
    ASSERT_NE(next->id, event->id);
    // The old event and the new one are listed together, so they need different slots.
    EXPECT_NE(next->slotIndex, WithId(Sync()->smashEvents, event->id)->slotIndex) << "both can be reached";
    drive(next->id, 0);
    EXPECT_TRUE(waits()) << "another event's free run leaves it alone";
    // The paid run is driven with a new token, days after the event's end, and its points still
    // count.
    EXPECT_EQ(drive(event->id, 100)->smashPlayerData->highestPoints, 100);
    EXPECT_FALSE(waits());
    // With the run driven nothing holds the event any longer, so it can be completed and is
    // removed.
    EXPECT_EQ(m_client.Ask(Api::SmashComplete, {{event->id}})->events.Count(), 1);
    EXPECT_FALSE(IsKept(event->id));
}

TEST_F(BackendLiveEvents, OneRaceAtATime) {
    const auto event = Open(&SyncEventsResponse::milestoneEvents);
    m_client.Ask(Api::MilestoneRegister, {event->id, m_car, false});
    const auto start = m_client.Ask(Api::MilestoneStartRace, {event->id, m_car, 0, 0});
    const Guid race = RaceEventsDatabase::GetRaceEventByName("Road D Easy Money Easy 1")->ID;
    // Starting an ordinary race takes the place of the milestone race, whose token is worthless
    // from then on.
    m_client.Ask(Api::StartRace, {race, m_car, std::nullopt});
    MilestoneEndRaceRequest result;
    Fill(result, start->raceToken, 1);
    result.eventId = event->id;
    result.userCarId = m_car;
    result.opponentGhostId = start->opponent->ghostId;
    EXPECT_EQ(End(Api::MilestoneEndRace, result).status, 409);
}

TEST_F(BackendLiveEvents, ARaceThatBeganInTimeCounts) {
    const auto event = Open(&SyncEventsResponse::milestoneEvents);
    m_client.Ask(Api::MilestoneRegister, {event->id, m_car, false});
    const DateTime now = DateTime::ParseIso(*Sync()->serverTime).value();
    m_client.Later((event->endDate - now).TotalSeconds() - 60);
    m_client.LogIn();
    const auto start = m_client.Ask(Api::MilestoneStartRace, {event->id, m_car, 0, 0});
    MilestoneEndRaceRequest result;
    // Fill lets 400 seconds pass and the event had 60 left, so the result arrives 340 seconds
    // after the end. What counts is that the race began before it.
    Fill(result, start->raceToken, 1);
    result.eventId = event->id;
    result.userCarId = m_car;
    result.opponentGhostId = start->opponent->ghostId;
    result.lapTimes = {result.finishTime = start->opponent->finishTime - 1};
    EXPECT_EQ(AskEnd(Api::MilestoneEndRace, result)->milestoneEventPlayerData->currentLevel, 1);
    // The entry is at level 1, but a new race can't begin any more.
    EXPECT_EQ(m_client.Send(Api::MilestoneStartRace, {event->id, m_car, 1, 0}).status, 409);
}

// ---------------------------------------------------------------- other tries

class BackendEventRaces : public testing::Test {
protected:
    void SetUp() override {
        m_client.GoToTuesday();
        m_client.LogIn();
    }
    void Open(const char* type) {
        // Opens a race through a debug path, without an event to look for or a registration.
        const JsonObject opened = m_client.Ask(
            "debug/backend/eventrace", ToJson(Value(JsonObject{{"eventType", type}, {"userCarId", m_car}})));
        // Replaces the whole body, so nothing that a former race added, such as a bucketId, is
        // carried over.
        m_body = {{"eventId", opened["eventId"]},
                  {"raceToken", opened["raceToken"]},
                  {"userCarId", m_car},
                  {"opponentGhostId", opened["ghostId"]}};
    }
    // The status; an answer's token serves the next request.
    int Send(const std::string& path) {
        const HttpReply reply = m_client.Send("api/game/" + path, ToJson(Value(m_body)));
        // A refusal leaves the body and the last answer as they were, so the next request still
        // holds the token from before.
        if (reply.status != 200) return reply.status;
        m_answer = ParseAnyJson(reply.body).As<JsonObject>();
        if (m_answer.Contains("raceToken")) m_body.Set("raceToken", m_answer["raceToken"]);
        return 200;
    }

    Client m_client;
    const std::string m_car = Guid::Random().ToString();
    JsonObject m_body, m_answer;
};

TEST_F(BackendEventRaces, ATokenServesItsPlayerOnce) {
    for (const auto& [type, path] : {std::pair{"Ladder", "ladder/retryrace"},
                                     {"Milestone", "milestone/retryrace"},
                                     {"PvG", "pvg/retryrace"}}) {
        SCOPED_TRACE(type);
        // The loop ends as the second player, so each round begins by going back to the first.
        m_client.LogIn();
        Open(type);
        const Value first = m_body["raceToken"];
        EXPECT_EQ(Send(path), 200);
        const Value second = m_body["raceToken"];
        // The token of the first race was spent on the retry, which gave out a new one. Sending it
        // again must fail.
        m_body.Set("raceToken", first);
        EXPECT_EQ(Send(path), 409);
        m_client.LogIn("fedcba9876543210fedcba9876543210");
        Open(type);
        // This token is the first player's and hasn't been used. It is refused because somebody
        // else sends it, although he has a race of the same type open.
        m_body.Set("raceToken", second);
        EXPECT_EQ(Send(path), 409);
    }
}

TEST_F(BackendEventRaces, TicketsRunOutAndGrowAgain) {
    Open("Milestone");
    // Six retries use up all tickets, and the seventh finds none.
    for (int i = 0; i < 6; ++i) ASSERT_EQ(Send("milestone/retryrace"), 200);
    EXPECT_EQ(Send("milestone/retryrace"), 409);
    // This wait brings back exactly one ticket: the next retry succeeds and the one after it
    // doesn't.
    m_client.Later(1201);
    m_client.LogIn();
    EXPECT_EQ(Send("milestone/retryrace"), 200) << "a refusal leaves the race open";
    EXPECT_EQ(Send("milestone/retryrace"), 409);
}

TEST_F(BackendEventRaces, AnAdvertHasItsPause) {
    Open("PvG");
    EXPECT_EQ(Send("pvg/retryracerewardedad"), 200);
    EXPECT_EQ(Send("pvg/retryracerewardedad"), 409);
    const JsonObject state = m_client.Ask("api/game/sync", "");
    // The refused second advert isn't counted.
    EXPECT_EQ(state["rewardedAdPvGRematch"].As<JsonObject>()["numAdsWatched"].As<int32_t>(), 1);
    EXPECT_EQ(state["rewardedAdPvGRematchConfig"].As<JsonObject>()["cooldown"].As<int32_t>(), 600);
    // One second more than the pause of 600.
    m_client.Later(601);
    m_client.LogIn();
    EXPECT_EQ(Send("pvg/retryracerewardedad"), 200);
}

TEST_F(BackendEventRaces, GivingUpEndsTheRace) {
    Open("PvG");
    ASSERT_EQ(Send("pvg/retryrace"), 200);
    // With a wrong bucket the race isn't given up. The next request, with the right one from the
    // last answer, still finds it open.
    m_body.Set("bucketId", Guid::Random().ToString());
    EXPECT_EQ(Send("pvg/quitrace"), 409);
    m_body.Set("bucketId", m_answer["pvgEventPlayerData"].As<JsonObject>()["bucketId"]);
    EXPECT_EQ(Send("pvg/quitrace"), 200);
    // Once given up, the race can be neither quit again nor retried.
    EXPECT_EQ(Send("pvg/quitrace"), 409);
    EXPECT_EQ(Send("pvg/retryrace"), 409);
}

TEST(LiveEventTickets, KeepTheTimeThatIsLeftOver) {
    game::EventBase event;
    event.maxTickets = 5;
    // In milliseconds, so one ticket grows every 100 seconds.
    event.ticketRegenerationTime = 100'000;
    game::EventPlayerDataBase entry;
    const DateTime start = entry.lastTicketRefresh = DateTime::ParseIso("2026-12-21T12:00:00Z").value();
    const auto held = [&](double seconds) {
        return game::LiveEventUtil::NumTicketsForEvent(event, entry, start.AddSeconds(seconds));
    };
    // A time before the last refresh gives nothing and takes nothing away.
    EXPECT_EQ(held(-500), 0);
    // Ninety tickets' worth of time, held at the most that the event allows.
    EXPECT_EQ(held(9000), 5);
    // After 250 seconds there are two tickets. Asking for three fails and must leave the entry
    // unchanged, since the next line spends from the same two.
    EXPECT_FALSE(game::LiveEventUtil::SpendTickets(event, entry, 3, start.AddSeconds(250)));
    EXPECT_TRUE(game::LiveEventUtil::SpendTickets(event, entry, 1, start.AddSeconds(250)));
    // One ticket is left, and the 50 seconds beyond the second one still count. The next is due at
    // 300 and not at 350, so 299 still shows one.
    EXPECT_EQ(held(299), 1);
    EXPECT_EQ(held(300), 2);
    event.disableTicketRegen = true;
    // Without regrowth the stored ticket remains, however much time has passed.
    EXPECT_EQ(held(9000), 1);
}

}  // namespace
}  // namespace torvex::backend

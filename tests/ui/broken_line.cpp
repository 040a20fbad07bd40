// Each kind of request on a line that breaks: it is done once, the player has what it brought, and he gets on. The
// whole table takes "./test --career".
#include <set>
#include <span>

#include "full_disk.h"
#include "game/base/login_manager.h"
#include "game/data/api/clubs.h"
#include "game/data/api/garage.h"
#include "game/data/api/ladders.h"
#include "game/data/api/live_events.h"
#include "game/data/api/milestones.h"
#include "game/data/api/offers.h"
#include "game/data/api/pvg.h"
#include "game/data/api/races.h"
#include "game/data/api/seasons.h"
#include "game/data/api/smash.h"
#include "game/data/api/tutorial.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/races/race_database.h"
#include "game/live_events/race_messages.h"
#include "game/synced_player.h"
#include "ui/dialogs/request_overlay.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

// Stands between the game and its backend. A test prepares a request on a good line, calls Break
// with a fault and sends it; Reply then spoils the tries and notes what the backend has really
// done. TimesDone and the player's money tell whether anything was lost or done twice.
class BrokenLine : public SyncedPlayer {
protected:
    // The parameterised test casts the numbers 0 to 11 to these values. One more value needs a
    // wider range there.
    enum class Fault : uint8_t {
        None,
        NeverArrives,
        AnswerLost,
        CutAnswer,
        LateAnswer,    // after 20 s
        Busy,          // 503
        Gone,          // for 15 s
        DoneThenGone,  // the same, but the first try has arrived
        KilledBefore,  // the game, before its request has arrived
        KilledAfter,
        BackInSync,      // gone until the sync after the player's tap
        FullDiskAndGone  // the same, and nothing can be written when the request is made
    };
    // With these faults the line doesn't come back by itself. Each request is hung up on until the
    // sync that follows the player's tap.
    static bool IsTapped(Fault fault) {
        return fault == Fault::BackInSync || fault == Fault::FullDiskAndGone;
    }

    void SetUp() override {
        SyncedPlayer::SetUp();
        Await(Request(Api::DebugMakeSamplePlayer, {"early"}, kQuiet));
        // The sample player was made on the backend, so the game starts anew to load him.
        Restart();
    }
    // A tap on a message leads to the hub, which would join in when the next test's game starts.
    void TearDown() override { Lifecycle::DestroyChildren(Lifecycle::SceneRoot()); }

    // ---- the line

    void Break(Fault fault) {
        // Requests still on their way end first. Otherwise one of them could be taken for the
        // first try, and its path would be the one that is counted.
        Settle();
        m_fault = fault;
        m_tries = 0;
        m_done.clear();
    }
    // Decides in order: requests left out of the count, then faults that keep a request from
    // arriving, then the real backend, and last the faults that spoil its answer. What is hung up
    // on before the backend has not been done; what is spoilt after it has.
    backend::HttpReply Reply(const backend::HttpRequest& request) override {
        using enum Fault;
        if (request.path == Api::TriggerOffer.path)  // it comes whenever the game finds an offer
            return SyncedPlayer::Reply(request);
        // Answered before the count, so these tries don't appear in m_tries.
        if (request.path == m_failing) return {500, "{}"};
        const bool isFirst = m_tries++ == 0;
        if (isFirst) {
            // The first request after Break names the path under test. The 15 seconds run from
            // here and not from Break, however long the test took to send it.
            m_path = request.path;
            m_lineComesBack = Clock::RealTime() + 15;
        }
        // Gone holds back the first try as well. DoneThenGone lets it through to the backend and
        // holds back those that follow until the time is up.
        const bool isGone =
            (m_fault == Gone || (m_fault == DoneThenGone && !isFirst)) && Clock::RealTime() < m_lineComesBack;
        // The sync itself already gets through, so this must stand before the check that hangs up.
        if (IsTapped(m_fault) && request.path == Api::Sync.path) m_fault = None;
        if (isGone || IsTapped(m_fault) || (isFirst && (m_fault == NeverArrives || m_fault == KilledBefore)))
            return {kHangUp};
        if (isFirst && m_fault == Busy) return {503, "{}"};

        backend::HttpReply reply = SyncedPlayer::Reply(request);
        // Noted before the answer is spoilt below, since the work is done by then. A repeated try
        // with the same nonce adds nothing to the set; one with a new nonce does, and would show
        // as done twice.
        if (reply.status == 200) m_done.emplace(request.path, request.Header("vantor-nonce"));
        if (!isFirst) return reply;
        // The backend has done its part and only the game doesn't know. It has to ask again
        // without being served twice.
        if (m_fault == AnswerLost || m_fault == DoneThenGone || m_fault == KilledAfter)
            reply.status = kHangUp;
        if (m_fault == CutAnswer) reply.status = kCutShort;
        if (m_fault == LateAnswer) reply.delay = 20;
        return reply;
    }
    // The first request since then. The backend does one nonce once.
    int64_t TimesDone() const {
        // Counts the different nonces for the path: 0 means it was never done, 1 once, and 2 that
        // a retry passed for a new request.
        return std::ranges::count(m_done, m_path, &std::pair<std::string, std::string>::first);
    }
    static bool HasMessage() {
        return ScreenManager::Get()->IsOverlayOpen(OverlayNames::NetworkRequestOverlay);
    }
    // The overlay may be open before it says anything, so its text has to be active too.
    static bool HasReadableMessage() {
        const Ref<Node> text = ScreenManager::Get()->FindNode("NetworkRequestOverlay/Error/Reason");
        return HasMessage() && text && text->IsActive();
    }

    // He begins anew, on a line with that fault.
    void TapMessage(Fault fault) {
        ASSERT_TRUE(RunUntil(&HasReadableMessage));
        Run(0.5);  // no try is on its way
        // Set just before the tap, so that the new beginning meets this fault. With a tapped fault
        // the line stays dead until the sync; with None it works at once.
        m_fault = fault;
        ScreenManager::Get()->FindInChildren<RequestOverlay>()->OnTapToContinue();
        // The new sync is seen to be asked for before its success is looked at.
        ASSERT_TRUE(RunUntil(&Game::SyncRequested));
        ASSERT_TRUE(RunUntil(&Game::SyncSucceeded));
    }

    // ---- the requests

    // Prepares what it needs. The result sends it.
    using Sender = std::function<RequestHandle()>;

    // Runs frames until the answer is there and returns it, for steps that must have worked before
    // the test goes on. The type_identity keeps the body out of the deduction, so the endpoint
    // alone sets its type and a plain {5} will do.
    template <class Q, class T>
    Shared<T> Ask(const Endpoint<Q, T>& endpoint, const std::type_identity_t<Q>& body = {}) {
        const auto request = Request(endpoint, body, kQuiet);
        EXPECT_TRUE(RunUntil([&] { return request.HasSucceeded(); })) << endpoint.path;
        return request.await_resume();
    }
    template <class Q, class T>
    static Sender Send(const Endpoint<Q, T>& endpoint, const std::type_identity_t<Q>& body) {
        // The body is built now and copied, so whatever it needed is asked for on a good line. The
        // endpoint is held by reference and has to outlive the sender, as the constants in Api do.
        return [&endpoint, body] { return Request(endpoint, body); };
    }
    static Guid Car() { return Garage().SelectedUserCar()->userCarId; }

    // The end of a race, as the game reports it.
    template <class Q, class T>
    Sender SendEnd(const Endpoint<Q, T>& endpoint, const Guid& raceToken, Q result) {
        // Lets 400 seconds pass, so that a finish time of 350 fits into the time since the race
        // was opened.
        Later(400);
        result.raceToken = raceToken;
        // Only results derived from RaceResult have a time and a position; others go without.
        if constexpr (std::derived_from<Q, RaceResult>) {
            result.finishTime = 350;
            result.lapTimes = {350};
            result.position = 1;
        }
        // The hash is made from the encoded result and must come last. A field changed after it
        // would no longer match.
        RaceMessages::AddPayloadHash(result, EncodeRequest(endpoint, &result).payload);
        return [&endpoint, result] { return Request(endpoint, result, kQuiet); };
    }
    template <class Q, class T>
    Sender SendEventEnd(const Endpoint<Q, T>& endpoint, LiveEventType kind) {
        const auto opened = Ask(Api::DebugOpenEventRace, {kind, Car()});
        Q result;
        result.eventId = opened->eventId;
        // Results against a ghost also name the car, the ghost and a file of the drive.
        if constexpr (std::derived_from<Q, GhostRaceResult>) {
            result.userCarId = Car();
            result.opponentGhostId = opened->ghostId;
            result.file = "no drive";
        }
        const auto events = Ask(Api::SyncEvents);
        // The bucket isn't in the answer that opened the race. It is looked up in the player's own
        // entry for that event.
        if constexpr (std::same_as<Q, PvGEndRaceRequest>)
            for (const auto& entry : events->pvgPlayerData)
                if (entry->eventId == opened->eventId) result.bucketId = entry->bucketId;
        return SendEnd(endpoint, opened->raceToken, result);
    }
    template <class T>
    Sender WatchAd(const char* type, const Endpoint<AdRewardRequest, T>& endpoint) {
        // Adverts seen in other rows count towards a cap, so it is reset first.
        Ask(Api::DebugResetAdCapPeriod, {type});
        return Send(endpoint, {});
    }
    Guid Smash() {
        const auto events = Ask(Api::SyncEvents);
        for (const auto& event : events->smashEvents)
            if (event->startDate <= Game::ServerUtcDateTime()) return event->id;
        return {};
    }

    // The player has entered such an event and has all its tickets.
    template <class Q>
    Q EventStart(LiveEventType kind) {
        // Starting needs fuel, which other rows may have used up.
        Ask(Api::DebugSetFuel, {5});
        Q start;
        start.userCarId = Car();
        start.eventId = Ask(Api::DebugOpenEventRace, {kind, Car()})->eventId;
        return start;
    }
    void LeaveClub() {
        // The rows about clubs begin without one, whatever the row before has left.
        if (const auto club = Ask(Api::Sync)->club) Ask(Api::LeaveClub, {club->clubId});
    }
    static CreateClubRequest NewClub() {
        CreateClubRequest request{"hardCurrency1"};
        request.club.name = "Red Kites";
        request.club.locale = "en";
        request.club.backgroundName = TXClub::kDefaultBackground;
        request.club.iconName = TXClub::kDefaultClubIcon;
        request.club.backgroundColor = request.club.iconColor = Make<ColorDto>(Colour{1, 0, 0, 1});
        return request;
    }

    // One kind of request. It is prepared when its turn comes and not when the table is made,
    // because the rows before it change the player.
    struct Row {
        const char* name;
        bool isEarned;  // before it is sent
        std::function<Sender()> prepare;
    };
    std::vector<Row> Rows() {
        const Guid race = RaceEventsDatabase::GetRaceEventByName("Road D Easy Money Easy 1")->ID;
        // A short run takes the first two rows, so these are one request that was earned and one
        // that wasn't. The two behave differently after a kill or a tap; keep one of each in
        // front.
        return {
            {"the end of a race", true,
             [=, this] {
                 EndRaceRequest result;
                 result.raceEventId = race;
                 return SendEnd(Api::EndRace, Ask(Api::DebugOpenRace, {race, Car(), {}})->raceToken, result);
             }},
            {"a car", false,
             [] {
                 return Send(Api::BuyCar, {CarDatabase::Get(0)->Guid, "hardCurrency2"});
             }},
            {"an advert for gold", true, [this] { return WatchAd("gold", Api::GoldForAd); }},
            {"the end of a ladder race", true,
             [this] { return SendEventEnd(Api::LadderEndRace, LiveEventType::Ladder); }},
            {"the end of a ghost race", true,
             [this] { return SendEventEnd(Api::PvGEndRace, LiveEventType::PvG); }},
            {"the end of a milestone race", true,
             [this] { return SendEventEnd(Api::MilestoneEndRace, LiveEventType::Milestone); }},
            {"the end of a smash run", true,
             [this] {
                 EndSmashRaceRequest result;
                 result.eventId = Smash();
                 // The player may have entered this event in an earlier row. He is taken out so
                 // that the start is accepted.
                 Ask(Api::DebugSmashUnregister, {result.eventId});
                 return SendEnd(Api::SmashEndRace, Ask(Api::SmashStartRace, {result.eventId})->raceToken,
                                result);
             }},
            {"the start of a smash run", false,
             [this] {
                 const Guid event = Smash();
                 Ask(Api::DebugSmashUnregister, {event});
                 return Send(Api::SmashStartRace, {event});
             }},
            {"the start of a race", false,
             [=, this] {
                 Ask(Api::DebugSetFuel, {5});
                 return Send(Api::StartRace, {race, Car(), {}});
             }},
            {"an advert for cash", true, [this] { return WatchAd("cash", Api::CashForAd); }},
            {"an advert for fuel", true,
             [this] {
                 // A nearly empty tank, so that there is room for what the advert brings.
                 Ask(Api::DebugSetFuel, {1});
                 return WatchAd("fuel", Api::FuelForAd);
             }},
            {"a full tank", false,
             [this] {
                 Ask(Api::DebugSetFuel, {1});
                 return Send(Api::TopUpFuel, {});
             }},
            {"the daily gift", false,
             [this] {
                 Ask(Api::DebugUnlockDailyGift);
                 return Send(Api::ClaimDailyGift, {});
             }},
            {"an upgrade", false,
             [this] {
                 return Send(Api::UpgradeCar, {GiveCar("Halden_Coupe_1_Star"), CarUpgradeType::Engine});
             }},
            {"a car's sale", false, [this] { return Send(Api::SellCar, {GiveCar("Halden_Coupe_1_Star")}); }},
            {"a crate", false,
             [this] {
                 Ask(Api::DebugChangeValue, {"bronzeKeys", 10});
                 return Send(Api::BuyLootCrate,
                             {LootCratesDatabase::GetLootCrateByName("Bronze Crate")->m_ID, "keys"});
             }},
            {"another try", false,
             [=, this] {
                 // Another try needs the token of a race that is open.
                 const auto start = Ask(Api::DebugOpenRace, {race, Car(), {}});
                 return Send(Api::RetryRace, {race, start->raceToken});
             }},
            {"an entry in an event", false,
             [this] {
                 const Guid event = Ask(Api::DebugOpenEventRace, {LiveEventType::Ladder, Car()})->eventId;
                 // Opening the race has entered the player, so he is taken out again and the entry
                 // itself can be sent.
                 Ask(Api::DebugLadderUnregister, {event});
                 return Send(Api::LadderRegister, {event, Car()});
             }},
            {"the season pass's prizes", false,
             [this] {
                 const Guid pass = Ask(Api::GetSeasonPass)->battlePass->id;
                 Ask(Api::DebugAddPassPoints, {pass, 1000});
                 return Send(Api::BattlePassClaimAllPrizes, {pass});
             }},
            {"a lesson", false,
             [] {
                 return Send(Api::CompleteFTUEStep, {FTUEStory::Fuel, FTUEStep::FuelIntroduction});
             }},
            {"a fusion", false,
             [this] {
                 Ask(Api::DebugAdjustFusionCredits, {Manufacturer::Halden, 500});
                 // The car that is kept and the one that is used up are both new, so the player's
                 // own cars stay as they are.
                 const Guid car = GiveCar("Halden_Coupe_1_Star");
                 return Send(Api::FuseCar, {car, {GiveCar("Halden_Coupe_2_Star")}});
             }},
            {"a decal", false,
             [this] {
                 return Send(Api::BuyCustomisations,
                             {GiveCar("Halden_Coupe_1_Star"), {"Halden_Coupe_Decal_Stripe_Jet"}});
             }},
            {"the start of a ladder race", false,
             [this] {
                 return Send(Api::LadderStartRace, EventStart<EventCarRequest>(LiveEventType::Ladder));
             }},
            {"the start of a ghost race", false,
             [this] { return Send(Api::PvGMatchmake, EventStart<PvGMatchmakeRequest>(LiveEventType::PvG)); }},
            {"the start of a milestone race", false,
             [this] {
                 return Send(Api::MilestoneStartRace,
                             EventStart<MilestoneStartRaceRequest>(LiveEventType::Milestone));
             }},
            {"a ladder's tickets", false,
             [this] {
                 const auto start = EventStart<EventCarRequest>(LiveEventType::Ladder);
                 // Uses a ticket, so that there is something to refill. The ghost and milestone
                 // rows do the same.
                 Ask(Api::LadderStartRace, start);
                 return Send(Api::LadderRefillTickets, {start.eventId});
             }},
            {"a ghost event's tickets", false,
             [this] {
                 const auto start = EventStart<PvGMatchmakeRequest>(LiveEventType::PvG);
                 Ask(Api::PvGMatchmake, start);
                 return Send(Api::PvGRefillTickets, {start.eventId});
             }},
            {"a milestone event's tickets", false,
             [this] {
                 const auto start = EventStart<MilestoneStartRaceRequest>(LiveEventType::Milestone);
                 Ask(Api::MilestoneStartRace, start);
                 return Send(Api::MilestoneRefillTickets, {start.eventId});
             }},
            {"a new club", false,
             [this] {
                 LeaveClub();
                 return Send(Api::CreateClub, NewClub());
             }},
            {"a place in a club", false,
             [this] {
                 LeaveClub();
                 const auto clubs = Ask(Api::SearchClubs, {"en", 0, 1})->clubs;
                 return Send(Api::JoinClub, {clubs.First()->clubId});
             }},
            {"the way out of a club", false,
             [this] {
                 LeaveClub();
                 // He founds a club to have one to leave. Founding belongs to the preparation and
                 // leaving is what gets sent.
                 return Send(Api::LeaveClub, {Ask(Api::CreateClub, NewClub())->club->clubId});
             }},
            // These two need another week each time.
            {"an offer", false,
             [this] {
                 Later(7 * 86'400);
                 const auto ladder = Ask(Api::SyncEvents)->ladderEvents.First();
                 ClaimOfferRequest request{.offerId = *ladder->preEntryOfferId};
                 request.eventId = ladder->id;
                 request.eventType = LiveEventType::Ladder;
                 return Send(Api::ClaimOffer, request);
             }},
            {"a club's prizes", false,
             [this] {
                 LeaveClub();
                 Ask(Api::CreateClub, NewClub());
                 Ask(Api::DebugChangeClubPoints, {100});
                 const auto season = Ask(Api::Sync)->clubSeason;
                 // Goes to a day after the season's end. With three days left that is 259,200 +
                 // 86,400 = 345,600 seconds.
                 Later((season->endDate - Game::ServerUtcDateTime()).TotalSeconds() + 86'400);
                 return Send(Api::ClaimClubSeasonRewards, {season->id});
             }},
        };
    }

    Fault m_fault = Fault::None;
    int m_tries = 0;
    // The path of the first request since Break, and one that is answered with 500 until it is
    // cleared. Empty means that none fails.
    std::string m_path, m_failing;
    double m_lineComesBack = 0;                            // real time
    std::set<std::pair<std::string, std::string>> m_done;  // paths and nonces
};

class AnyBrokenLine : public BrokenLine, public testing::WithParamInterface<int> {};
// The upper end isn't included: 0 to 11, one for each fault.
INSTANTIATE_TEST_SUITE_P(Fault, AnyBrokenLine, testing::Range(0, 12));

// Sends each kind of request on a line with one fault and lets the game recover in the way that
// belongs to it: by retrying, by a restart or by the player's tap. Then it counts what the backend
// has done and compares the money shown with the money there.
TEST_P(AnyBrokenLine, TakesNothingAndGivesNothingTwice) {
    const auto fault = static_cast<Fault>(GetParam());
    const bool isLong = std::getenv("TORVEX_CAREER") != nullptr;
    if (fault == Fault::LateAnswer && !isLong) GTEST_SKIP();
    // Enough of everything, so that no purchase is refused for a reason other than the line.
    GiveMoney(10'000'000, 100'000);
    Ask(Api::DebugChangeValue, {"level", 10});
    const std::vector<Row> rows = Rows();
    for (const Row& row : std::span(rows).first(isLong ? rows.size() : 2)) {
        SCOPED_TRACE(row.name);
        // Comes before Break, so the requests of the preparation run on a good line and aren't
        // counted.
        const Sender send = row.prepare();
        Break(fault);
        // The full disk lasts exactly as long as the call that sends. When the lambda returns, the
        // disk can be written again, and the request has been made without it.
        const RequestHandle request = [&] {
            const auto disk = fault == Fault::FullDiskAndGone ? std::make_unique<FullDisk>() : nullptr;
            return send();
        }();
        ASSERT_TRUE(RunUntil([&] { return m_tries > 0; }));
        if (fault == Fault::KilledBefore || fault == Fault::KilledAfter) {
            Restart();
        } else if (IsTapped(fault)) {
            TapMessage(fault);
        } else {
            EXPECT_TRUE(RunUntil([&] { return !request.IsWaiting(); }));
            EXPECT_TRUE(request.HasSucceeded());
        }
        // What wasn't earned is dropped if the game ends or begins anew before the backend has had
        // it. A car bought under KilledBefore counts 0 and a race's end 1; under KilledAfter both
        // count 1, as the first try had arrived.
        const bool isForgotten = (fault == Fault::KilledBefore || IsTapped(fault)) && !row.isEarned;
        EXPECT_EQ(TimesDone(), isForgotten ? 0 : 1);

        // Read before the sync, which could put a wrong figure right and hide it.
        const std::pair shown(Cash(), Gold());
        const auto player = Ask(Api::Sync)->user;
        EXPECT_EQ(shown, std::pair(player->cash(), player->gold()));
        EXPECT_FALSE(HasMessage());
    }
}

// The player reads that there is no answer. When it comes after all, he is where he was.
TEST_F(BrokenLine, AMessageClosesWithTheAnswer) {
    Break(Fault::Gone);
    const RequestHandle purchase = Request(Api::BuyCar, {CarDatabase::Get(0)->Guid, "hardCurrency2"});
    ASSERT_TRUE(RunUntil(&HasReadableMessage));
    // The message doesn't end the request. It is still being tried behind it, and succeeds once
    // the 15 seconds are over.
    EXPECT_TRUE(purchase.IsWaiting());
    ASSERT_TRUE(RunUntil([&] { return !purchase.IsWaiting(); }));
    EXPECT_TRUE(purchase.HasSucceeded());
    Run(1);
    EXPECT_FALSE(HasMessage());
}

// Who taps the message away begins anew. What he has earned goes ahead, and nothing else is sent again.
TEST_F(BrokenLine, AfterATapOnlyWhatWasEarnedIsSentAgain) {
    for (const bool isEarned : {false, true}) {
        SCOPED_TRACE(isEarned);
        const Sender send = isEarned ? WatchAd("gold", Api::GoldForAd)
                                     : Send(Api::BuyCar, {CarDatabase::Get(0)->Guid, "hardCurrency2"});
        // Taken after the preparation, so that any difference comes from the request itself.
        const int32_t gold = Gold();
        Break(Fault::Gone);
        const RequestHandle request = send();
        TapMessage(Fault::None);
        // The old handle is given up even for what was earned. That is sent again apart from it,
        // so the count below is the thing to go by.
        EXPECT_FALSE(request.IsWaiting() || request.HasSucceeded());
        EXPECT_EQ(TimesDone(), isEarned);
        EXPECT_EQ(Gold() > gold, isEarned) << "the sync knows of it already";
    }
}

// Somebody signs in with another account.
TEST_F(BrokenLine, WhatOneHasEarnedIsNeverSentForAnother) {
    const Sender send = WatchAd("gold", Api::GoldForAd);
    Break(Fault::KilledBefore);
    send();
    ASSERT_TRUE(RunUntil([&] { return m_tries > 0; }));
    const std::string first = LoginManager::UserId();
    // Renames the four files that make up the device's identity and leaves the rest of the data
    // folder to whoever boots next. Moving them aside brings a new account, and moving them back
    // the first one.
    const auto swapDevice = [](const std::string& from, const std::string& to) {
        for (const std::string file : {"/machine.id", "/deviceid.dat", "/backend.dat", "/user.dat"})
            std::filesystem::rename(DataFolder() + file + from, DataFolder() + file + to);
    };
    // The game is ended before its files are moved, so that it doesn't write them again under the
    // old names.
    EndGame();
    swapDevice("", ".first");
    Boot();
    EXPECT_NE(LoginManager::UserId(), first);
    EXPECT_EQ(TimesDone(), 0);

    EndGame();
    // The rename replaces the files that the second account has made meanwhile.
    swapDevice(".first", "");
    Boot();
    EXPECT_EQ(LoginManager::UserId(), first);
    // The report has waited through the other account's start and is sent once its owner is back.
    EXPECT_EQ(TimesDone(), 1);
}

// It waits for the day on which the backend can take it.
TEST_F(BrokenLine, AReportThatAlwaysFailsHoldsUpNoStart) {
    const Sender send = WatchAd("gold", Api::GoldForAd);
    Break(Fault::KilledBefore);
    send();
    ASSERT_TRUE(RunUntil([&] { return m_tries > 0; }));
    // From here on the backend answers this path with 500, while the rest of the start works as
    // usual.
    m_failing = m_path;
    const double before = Clock::RealTime();
    Restart();
    // The start may try the report but not wait for it without end. The next one, with the path
    // working again, delivers it.
    EXPECT_LT(Clock::RealTime() - before, 60);
    m_failing.clear();
    Restart();
    EXPECT_EQ(TimesDone(), 1);
}

TEST_F(BrokenLine, ARefusedReportHoldsUpNoStart) {
    // A random token belongs to no race, so the backend refuses this for good, unlike the failure
    // above that passes.
    const Sender send = SendEnd(Api::EndRace, Guid::Random(), EndRaceRequest());
    Break(Fault::KilledBefore);
    send();
    ASSERT_TRUE(RunUntil([&] { return m_tries > 0; }));
    for (const bool isFirstStart : {true, false}) {
        // Paths hands over what was requested since the last call. This call drops the earlier
        // requests, so the check below sees those of one start.
        Paths();
        Restart();
        // The first start sends the report and is refused, which settles it. The second must not
        // send it again.
        EXPECT_EQ(Paths().find("api/game/endracev2") != std::string::npos, isFirstStart);
    }
}

}  // namespace
}  // namespace torvex::game

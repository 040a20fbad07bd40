// Which offers the player may see, how they come up, end and return, and what a claim brings.
#include "game/shop/offers_manager.h"

#include "caught_log.h"
#include "core/events/game_event_codes.h"
#include "core/files.h"
#include "engine/store/data_folder.h"
#include "game/data/api/offers.h"
#include "game/data/wire/prizes.h"
#include "game/player/ftue_manager.h"
#include "game/synced_player.h"

namespace torvex::game {
namespace {

using Type = OfferType;
constexpr const char* kTrigger = "api/user/triggeroffer";

// Each test builds its own offers, hands them to the manager through Receive, which uses the same
// events as the backend's answers, and then reads the manager's state or the events it sent. The
// offers are shared, not copied: a test may change one after Receive, and the next
// CheckForAvailableOffers sees the new values.
class Offers : public SyncedPlayer {
protected:
    // Without the backend's own offers.
    void SetUp() override {
        SyncedPlayer::SetUp();
        // Relied on for more than the file: the table of cases below calls it between cases to
        // drop the offers the manager still holds.
        Manager().DestroyDataFile();
    }
    static OffersManager& Manager() { return *Game::OffersManager(); }
    static DateTime Now() { return Game::ServerUtcDateTime(); }

    // The result passes the manager's checks as it stands: it began an hour ago, ends in a day,
    // allows one claim and holds one reward. A test then spoils or adds a single thing, so that a
    // different outcome can have only that cause.
    static Shared<Offer> MakeOffer(Type type = Type::SetDates, int32_t priority = 0) {
        const auto offer = Make<Offer>();
        offer->id = Guid::Random();
        offer->name = "Offer";
        offer->type = type;
        offer->priority = priority;
        offer->startDate = Now().AddSeconds(-3600);
        offer->expiryDate = Now().AddSeconds(86'400);
        // In minutes, and counted for a personal offer from the triggeredDate of its receipt, not
        // from startDate.
        offer->duration = 90;
        offer->maxClaims = 1;
        // Without this flag the reward in drops does not count and the offer holds nothing, which
        // keeps it from becoming available.
        offer->useOtherDrops = true;
        offer->drops = {Make<LiveEventReward>()};
        return offer;
    }
    // A receipt with no claims means that the offer has come up for this player but was not taken.
    // It carries the whole offer besides the id, so an answer made from it can describe an offer
    // the manager has never received.
    static Shared<OfferReceipt> Receipt(const Shared<Offer>& offer, int32_t claims = 0) {
        const auto receipt = Make<OfferReceipt>();
        receipt->offerId = offer->id;
        receipt->triggeredDate = Now();
        receipt->offer = offer;
        receipt->numTimesClaimed = claims;
        return receipt;
    }
    // Adds to what the manager knows: offers that are missing from a later list stay, so
    // Receive({}, receipts) changes the receipts alone. A record with a known id replaces the old
    // one.
    static void Receive(const OffersManager::Offers& offers,
                        const List<Shared<OfferReceipt>>& receipts = {}) {
        EventRouter::Route(GameEventCode::Network_ReceivedOffers, offers);
        // A caller who leaves out the receipts passes a list that may not exist, so a real, empty
        // one is routed in its place.
        EventRouter::Route(GameEventCode::Network_ReceivedOfferReceipts,
                           receipts.Exists() ? receipts : List<Shared<OfferReceipt>>::New());
        // The check does nothing useful while it is barred, as during a race, so the bar is lifted
        // first. Calling the check directly spares the tests a wait for the manager's own turn.
        Manager().SetCanCheckOfferAvailability(true);
        Manager().CheckForAvailableOffers();
    }
    static bool IsAvailable(const Shared<Offer>& offer) { return bool(Manager().FindAvailable(offer->id)); }
    std::string Answer(const Shared<OfferReceipt>& receipt) const {
        const auto response = Make<TriggerOfferResponse>();
        response->offerReceipt = receipt;
        return ToJson(*response);
    }
};

// Limits are inclusive on the side that is allowed: a player of level 10 meets a minimum of 10 but
// not one of 11, and 500 gold meets a minimum of 500 but exceeds a maximum of 499.
TEST_F(Offers, AreAvailableByTypeDatesReceiptAndConditions) {
    const Shared<TorvexRacingUserAppProfile>& player = Game::UserProfileManager()->UserProfile();
    player->level = 10;
    player->hardCurrency1 = 500;
    // Counts as tier 2 for minTriggerVIPTier, so a minimum of 2 is met and one of 3 is not.
    player->flags = static_cast<int32_t>(TorvexRacingUserAppProfileFlags::VIP2);
    // From here to the last login are 95 hours, or 3 days and 23 hours. The part of a day is
    // dropped, so a minimum of 3 days is met and one of 4 is not.
    player->previousLoginDate = "2026-03-01T12:00:00.000Z";
    player->lastLoginDate = "2026-03-05T11:00:00.000Z";  // three whole days

    // No receipt and a receipt with 0 claims are different cases. Without one, the trigger
    // conditions are tested; with one, they are passed over, as the offer has already come up. The
    // personal offers and lockboxes in the table have a receipt, because they need the backend's
    // consent before they are available.
    constexpr int kNone = -1;
    const struct {
        const char* name;
        Type type;
        int claims;  // kNone without a receipt
        // Runs when the case's turn comes, not when the table is built, so the Now() inside it is
        // that of the case.
        std::function<void(Offer&)> change;
        bool isAvailable;
    } cases[] = {
        {"runs", Type::SetDates, kNone, [](Offer&) {}, true},
        {"starts in a minute", Type::SetDates, kNone, [](Offer& o) { o.startDate = Now().AddSeconds(60); },
         false},
        {"has ended", Type::SetDates, 0, [](Offer& o) { o.expiryDate = Now(); }, false},
        {"was withdrawn", Type::SetDates, 0, [](Offer& o) { o.isKilled = true; }, false},
        {"all claims used", Type::SetDates, 1, [](Offer&) {}, false},
        {"one of three claims left", Type::SetDates, 2, [](Offer& o) { o.maxClaims = 3; }, true},
        {"no limit", Type::SetDates, 99, [](Offer& o) { o.maxClaims = 0; }, true},
        {"a personal one by its own time", Type::PersonalizedSetDates, 0,
         [](Offer& o) { o.expiryDate = Now().AddSeconds(-1); }, true},
        {"a personal one after its time", Type::PersonalizedSetDates, 0, [](Offer& o) { o.duration = 0; },
         false},
        {"a lockbox outlives its date", Type::Lockbox, 0, [](Offer& o) { o.expiryDate = Now(); }, true},
        {"a claimed lockbox", Type::Lockbox, 1, [](Offer&) {}, false},
        {"level reached", Type::SetDates, kNone, [](Offer& o) { o.minTriggerPlayerLevel = 10; }, true},
        {"level too low", Type::SetDates, kNone, [](Offer& o) { o.minTriggerPlayerLevel = 11; }, false},
        {"level too high", Type::SetDates, kNone, [](Offer& o) { o.maxTriggerPlayerLevel = 9; }, false},
        {"just enough gold", Type::SetDates, kNone, [](Offer& o) { o.minTriggerGold = 500; }, true},
        {"too much gold", Type::SetDates, kNone, [](Offer& o) { o.maxTriggerGold = 499; }, false},
        {"spender enough", Type::SetDates, kNone, [](Offer& o) { o.minTriggerVIPTier = 2; }, true},
        {"not spender enough", Type::SetDates, kNone, [](Offer& o) { o.minTriggerVIPTier = 3; }, false},
        {"away long enough", Type::SetDates, kNone, [](Offer& o) { o.minTriggerDaysLapsed = 3; }, true},
        {"not away long enough", Type::SetDates, kNone, [](Offer& o) { o.minTriggerDaysLapsed = 4; }, false},
        {"class and tier fit", Type::SetDates, kNone, [](Offer& o) { o.triggerClass = CarClass::Road; },
         true},
        {"tier too high", Type::SetDates, kNone,
         [](Offer& o) {
             o.triggerClass = CarClass::Road;
             // The case before has the same class and passes, so the minimum tier alone must be
             // what refuses this offer.
             o.minTriggerTier = 2;
         },
         false},
        {"class locked", Type::SetDates, kNone, [](Offer& o) { o.triggerClass = CarClass::Italy; }, false},
        {"a receipt outweighs conditions", Type::SetDates, 0, [](Offer& o) { o.minTriggerGold = 501; }, true},
        {"holds nothing", Type::SetDates, kNone, [](Offer& o) { o.useOtherDrops = false; }, false},
        {"names no crate", Type::SetDates, kNone, [](Offer& o) { o.lootCrateId = Guid::Random(); }, false},
        {"names no car", Type::SetDates, kNone, [](Offer& o) { o.carId = Guid::Random(); }, false},
        {"credits without an amount", Type::SetDates, kNone,
         [](Offer& o) { o.fusionCreditType = Manufacturer::Halden; }, false},
        {"not for the masses", Type::SetDates, kNone, [](Offer& o) { o.massOfferTrigger = true; }, false},
    };
    // Spans the whole loop, so the count at the end is that of all cases together.
    const CaughtLog log;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Manager().DestroyDataFile();  // with the offers of the cases before
        const Shared<Offer> offer = MakeOffer(c.type);
        // Has to come before Receive, which already runs the check.
        c.change(*offer);
        Receive({offer}, c.claims == kNone ? List<Shared<OfferReceipt>>::New()
                                           : List<Shared<OfferReceipt>>{Receipt(offer, c.claims)});
        EXPECT_EQ(IsAvailable(offer), c.isAvailable);
    }
    EXPECT_GT(log.errors, 0) << "the one that holds nothing";
}

// Both followers name the same predecessor, and how that one ended decides which of them comes up.
// While it still runs, neither does.
TEST_F(Offers, FollowEachOtherAfterAClaimOrAfterTheirEnd) {
    const Shared<Offer> first = MakeOffer(), claimed = MakeOffer(), expired = MakeOffer();
    claimed->chainPreviousOfferId = expired->chainPreviousOfferId = first->id;
    first->chainPurchasedNextOfferId = claimed->id;
    first->chainExpiredNextOfferId = expired->id;
    Receive({first, claimed, expired});
    EXPECT_TRUE(IsAvailable(first) && !IsAvailable(claimed) && !IsAvailable(expired));

    // Changes the very object the manager holds, so no new record has to be sent.
    first->expiryDate = Now();
    Manager().CheckForAvailableOffers();
    EXPECT_TRUE(!IsAvailable(first) && !IsAvailable(claimed) && IsAvailable(expired));

    // One claim of one allowed makes the first offer a purchased one. This outweighs its expiry
    // date, which is still past, so the follower for the expired case gives way to the other.
    Receive({}, {Receipt(first, 1)});
    EXPECT_TRUE(!IsAvailable(first) && IsAvailable(claimed) && !IsAvailable(expired));
}

TEST_F(Offers, ComeUpOnceEndAndReturnWithNewDates) {
    EventLog events("Offers_");
    const Shared<Offer> late = MakeOffer(Type::SetDates, 10), early = MakeOffer(Type::SetDates, 10),
                        best = MakeOffer(Type::SetDates, 50);
    // Two offers share priority 10, and the earlier start decides between them. With 50 for the
    // third the order is best, early, late, which differs from the order in which they are sent.
    early->startDate = late->startDate.AddSeconds(-60);
    Receive({late, early, best});
    EXPECT_EQ(events.Take(), "OfferTriggered OfferTriggered OfferTriggered");
    EXPECT_EQ(Manager().AvailableOffers().First(), best);
    EXPECT_EQ(Manager().OffersToReveal().All(), (std::vector{best, early, late}));

    // A newer record takes the place of the old one everywhere.
    const Shared<Offer> withdrawn = best.Clone();
    // Set on the copy, which has the same id as the original. Changing the original would prove
    // nothing, since the manager holds that object and would notice without replacing its record.
    withdrawn->isKilled = true;
    Receive({withdrawn});
    EXPECT_EQ(events.Take(), "OfferExpired");
    EXPECT_EQ(Manager().OffersToReveal().Count(), 2);

    // The end of an offer must wipe this mark. Otherwise the offer would be available again after
    // its return but would not be put among those to reveal.
    Manager().AddOfferShown(late->id);
    late->expiryDate = Now();
    Manager().CheckForAvailableOffers();
    EXPECT_FALSE(Manager().IsOfferShown(late->id));
    // An end that lies ahead again is enough to bring the offer back, with a second
    // OfferTriggered.
    late->expiryDate = Now().AddSeconds(60);
    Manager().CheckForAvailableOffers();
    EXPECT_EQ(events.Take(), "OfferExpired OfferTriggered");
    EXPECT_TRUE(Manager().OffersToReveal().Contains(late));
}

TEST_F(Offers, APersonalOneEndsNinetyMinutesAfterItCameUp) {
    EventLog events("Offers_");
    const Shared<Offer> offer = MakeOffer(Type::PersonalizedSetDates);
    // Must be in place before Receive, whose check sends the request at once. Until Settle has let
    // the answer in, the offer has no receipt and is not available.
    Script(kTrigger, 200, Answer(Receipt(offer)));
    Receive({offer});
    EXPECT_FALSE(IsAvailable(offer)) << "the backend must agree";
    Settle();
    EXPECT_EQ(events.Take(), "OfferTriggered");
    EXPECT_EQ(Manager().OffersToReveal().Count(), 1);

    Later(89 * 60);
    Manager().CheckForAvailableOffers();
    EXPECT_TRUE(IsAvailable(offer));
    // 89 minutes and this one make the 90 of the duration. The last moment itself counts as over,
    // just as a duration of 0 ends at once.
    Later(60);
    Manager().CheckForAvailableOffers();
    EXPECT_FALSE(IsAvailable(offer));
    EXPECT_EQ(events.Take(), "OfferExpired");
    EXPECT_TRUE(Manager().OffersToReveal().IsEmpty());
}

// A refusal leaves the offer open to another request at the next check. The third one makes the
// manager fetch the whole list again, as its own may be out of date.
TEST_F(Offers, ThatAreRefusedThreeTimesAreFetchedAnew) {
    const Shared<Offer> offer = MakeOffer(Type::Lockbox);
    // The frame gives the manager a chance to send the request and Settle lets it finish. Paths
    // hands out what was asked since its last call, so each round sees its own requests.
    const auto refreshes = [this] {
        App::RunFrame();
        Settle();
        return Paths().find("activeoffers") != std::string::npos;
    };
    const CaughtLog log;
    Script("api/user/activeoffers", 200);
    for (int failures = 1; failures <= 3; ++failures) {
        Script(kTrigger, 404);
        Receive({offer});
        Receive({offer});  // one request at a time
        Settle();
        // This also proves that the second Receive sent nothing: with two refusals a round, the
        // third would fall into round two and the list would be fetched too early.
        EXPECT_EQ(refreshes(), failures == 3) << failures;
    }
}

// An answer of success without a receipt is final, unlike a refusal with 404, which is tried
// again.
TEST_F(Offers, ThatGetNoReceiptAreNotAskedForAgain) {
    const Shared<Offer> offer = MakeOffer(Type::Lockbox);
    const CaughtLog log;
    Script(kTrigger, 200);
    Receive({offer});
    Settle();
    // Reading the paths also empties them, so the search after the second Receive cannot find this
    // first request.
    EXPECT_NE(Paths().find("triggeroffer"), std::string::npos);
    Receive({offer});
    Settle();
    EXPECT_EQ(Paths().find("triggeroffer"), std::string::npos);
}

TEST_F(Offers, StayAwayDuringARace) {
    // Opens the manager for checks, so that it is the start of the race that closes it again.
    Receive({});
    const Shared<Offer> offer = MakeOffer();
    EventRouter::Route(GameEventCode::Race_Started);
    // Routed by hand, because Receive would lift the very bar that is under test.
    EventRouter::Route(GameEventCode::Network_ReceivedOffers, OffersManager::Offers{offer});
    Manager().CheckForAvailableOffers();
    EXPECT_FALSE(IsAvailable(offer));

    Game::FTUEManager()->CompleteFTUEStep(FTUEStory::MainFTUE, FTUEStep::LadderIntroduction);
    Settle();
    EventRouter::Route(GameEventCode::Race_Quit);
    // After the race the offers may take about a second to come back. RunUntil would accept a
    // longer wait, so the time is compared separately, with 0.2 seconds to spare for the last
    // frames.
    const double end = Clock::RealTime() + 1;
    EXPECT_TRUE(RunUntil([&] { return IsAvailable(offer); }));
    EXPECT_LT(Clock::RealTime(), end + 0.2);
}

// ---------------------------------------------------------------- claims

TEST_F(Offers, TellOfAClaimWithItsRewards) {
    // Covers the 40 that the offer costs in gold.
    GiveMoney(0, 500);
    const Shared<Offer> offer = MakeOffer();
    offer->hardCurrency1Cost = 40;
    Receive({offer});
    // The answer brings money and a car. The claim lists the money first and the car last, and the
    // car must be in the garage by then.
    const auto response = Make<ClaimOfferResponse>();
    response->offerReceipt = Receipt(offer, 1);
    response->gainedPrizes = Make<Prizes>();
    response->gainedPrizes->cash = 700;
    response->userCar = MakeCar("Halden_Coupe_1_Star");
    Script("api/game/claimoffer", 200, ToJson(*response));

    // Begins after Receive, so the OfferTriggered from there is not in the log.
    EventLog events("Offers_");
    std::optional<OfferClaim> claim;
    const auto listening = EventRouter::Global().Subscribe(
        {[&](const Value& payload) { claim = FromPayload<OfferClaim>(payload, "test"); }},
        std::vector<EventCode>{GameEventCode::Offers_OfferClaimed});
    Manager().ClaimOffer(offer, Currency::Type::Gold, OffersManager::Location::Shop, nullptr, true);
    Settle();
    EXPECT_EQ(events.Take(), "OfferExpired OfferClaimed") << "the last claim";
    ASSERT_TRUE(claim);
    // Compares the objects themselves: listeners get the manager's own offer, not the one that was
    // read from the answer.
    EXPECT_EQ(claim->offer, offer);
    EXPECT_EQ(claim->rewards.First()->m_value0, 700);
    EXPECT_EQ(claim->rewards.Last()->m_id, response->userCar->userCarId);
    EXPECT_TRUE(Garage().GetUserCar(response->userCar->userCarId));

    const auto request =
        std::ranges::find_if(m_seen, [](const Seen& seen) { return seen.path.ends_with("claimoffer"); });
    // Gold is called hardCurrency1 on the wire. The claim was made with nullptr for the event, and
    // then the field is left out altogether instead of being sent empty.
    EXPECT_NE(request->body.find(R"("currencyType":"hardCurrency1")"), std::string::npos) << request->body;
    EXPECT_EQ(request->body.find("eventId"), std::string::npos);
}

// A purchase from the store brings the claims along in its validated answer, so no claim request
// is sent. Several claims in one answer are told as one event without an offer; a single claim
// names its offer.
TEST_F(Offers, ThatTheStoreSoldComeTogether) {
    const Shared<Offer> offers[] = {MakeOffer(), MakeOffer()};
    Receive({offers[0], offers[1]});
    // Goes through JSON text and back, so the manager gets plain parsed values and has to read the
    // claim out of them.
    const auto claimOf = [](const Shared<Offer>& offer) {
        const auto response = Make<ClaimOfferResponse>();
        response->offerReceipt = Receipt(offer, 1);
        response->gainedPrizes = Make<Prizes>();
        response->gainedPrizes->gold = 5;
        return ParseAnyJson(ToJson(*response));
    };
    std::vector<OfferClaim> claims;
    const auto listening = EventRouter::Global().Subscribe(
        {[&](const Value& payload) { claims.push_back(FromPayload<OfferClaim>(payload, "test").value()); }},
        std::vector<EventCode>{GameEventCode::Offers_OfferClaimed});
    const auto buy = [](const JsonObject& answer) {
        EventRouter::Route(GameEventCode::IAP_ValidationSucceeded,
                           List<Value>{std::string("product"), answer});
    };
    buy({{"claimOfferResponses", List<Value>{claimOf(offers[0]), claimOf(offers[1])}}});
    ASSERT_EQ(claims.size(), 1);
    EXPECT_FALSE(claims[0].offer);
    // 5 gold from each of the two offers stay two rewards and are not added up to one of 10.
    EXPECT_EQ(claims[0].rewards.Count(), 2);
    EXPECT_TRUE(Manager().IsOfferClaimed(offers[0]->id) && Manager().IsOfferClaimed(offers[1]->id));

    buy({{"claimOfferResponse", claimOf(offers[0])}});
    ASSERT_EQ(claims.size(), 2);
    EXPECT_EQ(claims[1].offer, offers[0]);
    // A purchase that carries no claim must not tell of one, so the count stays at 2.
    buy({{"userCars", Value()}});
    EXPECT_EQ(claims.size(), 2);

    // Never passed to Receive, so the manager can know it only from the receipt in the answer.
    // That is why the ids are compared below, and not the objects.
    const Shared<Offer> old = MakeOffer();
    buy({{"claimOfferResponse", claimOf(old)}});
    ASSERT_EQ(claims.size(), 3) << "paid for after the offer had left the shop";
    EXPECT_EQ(claims[2].offer->id, old->id);
}

// With no overall limit, the limit of 2 per event holds: one claim in the history leaves 1, and an
// event without history leaves 2. Once maxClaims is 3 it decides alone, and as there is no receipt
// all 3 are left, whatever was claimed in the event.
TEST_F(Offers, CountClaimsWithinEachEvent) {
    const Shared<Offer> offer = MakeOffer();
    offer->maxClaims = 0;
    offer->maxClaimsPerEvent = 2;
    const auto history = Make<EventLinkedOfferHistory>();
    history->eventId = Guid::Random();
    history->claimedOfferIds = {offer->id};
    EventRouter::Route(GameEventCode::Network_ReceivedEventLinkedOffer, history);
    EXPECT_EQ(Manager().GetOfferClaimsLeft(offer, history->eventId), 1);
    EXPECT_EQ(Manager().GetOfferClaimsLeft(offer, Guid::Random()), 2);
    offer->maxClaims = 3;
    EXPECT_EQ(Manager().GetOfferClaimsLeft(offer, history->eventId), 3);
}

// ---------------------------------------------------------------- from the backend

TEST_F(Offers, ThatWereShownDoNotComeUpAgainAfterARestart) {
    Game::FTUEManager()->CompleteFTUEStep(FTUEStory::MainFTUE, FTUEStep::LadderIntroduction);
    Settle();
    Await(Request(Api::DebugChangeValue, {"level", 2}, kQuiet));
    Restart();
    // Not valid until the lockbox is found, so it also serves as the sign to stop waiting.
    Guid gift;
    ASSERT_TRUE(RunUntil([&] {
        for (const Shared<Offer>& offer : Manager().OffersToReveal())
            if (offer->placementType == OfferPlacementType::StarterLockbox) gift = offer->id;
        return gift.IsValid();
    }));
    // Being available and being claimable are two things: the lockbox is shown at once but opens
    // only after a time, which the half hour at the end lets pass.
    EXPECT_FALSE(Manager().CanOfferBeClaimed(Manager().GetOffer(gift))) << "still locked";
    Manager().AddOfferShown(gift);

    // Nothing in memory carries over, so the mark set just before has to come back from the data
    // file. The offer itself must still be available and only stay out of those to reveal.
    Restart();
    EXPECT_TRUE(Manager().FindAvailable(gift));
    for (const Shared<Offer>& offer : Manager().OffersToReveal()) EXPECT_NE(offer->id, gift);
    Later(30 * 60);
    EXPECT_TRUE(Manager().CanOfferBeClaimed(Manager().GetOffer(gift)));
}

TEST(OffersSaveData, SurvivesWhateverIsInItsFile) {
    const std::string file = DataFolder() + "/shown.dat";
    OffersSaveData data;
    const Guid ids[] = {Guid::Random(), Guid::Random()};
    for (const Guid& id : ids) data.AddOfferShown(id);
    // Writes the two marks to the file, from which the damaged variants below are cut.
    data.CheckSavedData(file, nullptr);
    const std::string whole = *ReadFile(file);
    // All or nothing: a file that lacks its last character or its last line yields no marks at
    // all, not the ones that could still be read. The whole file yields 2.
    const std::vector<std::pair<std::string, size_t>> cases = {
        {whole, 2},  {whole.substr(0, whole.size() - 1), 0}, {whole.substr(0, whole.rfind('\n')), 0}, {"", 0},
        {"2\n0", 0}, {"{\"m_offersShown\":[]}", 0}};
    const CaughtLog log;
    for (const auto& [content, count] : cases) {
        ReplaceFile(file, content);
        EXPECT_EQ(OffersSaveData::LoadDataFile(file).OffersShown().size(), count) << content;
    }
    OffersSaveData::DestroyDataFile(file);
    // A file that does not exist counts as an empty one, as on the first start.
    EXPECT_TRUE(OffersSaveData::LoadDataFile(file).OffersShown().empty());
}

TEST_F(Offers, BenchmarkOfOneCheck) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    const auto offers = OffersManager::Offers::New();
    for (int i = 0; i < 500; ++i) {
        offers.Add(MakeOffer(static_cast<Type>(i % 3), i % 7));
        // Odd offers ask for level 99 and get no receipt, so their conditions have to be tested.
        // Even ones get a receipt below and skip them. With i % 3 and i % 7 both halves mix the
        // types and priorities that the sorting has to deal with.
        offers.Last()->minTriggerPlayerLevel = i % 2 ? 99 : 0;
        offers.Last()->triggerClass = CarClass::Road;
    }
    const auto receipts = List<Shared<OfferReceipt>>::New();
    for (int i = 0; i < 500; i += 2) receipts.Add(Receipt(offers[i]));
    Receive(offers, receipts);
    std::printf("One availability check of %d offers, %d available: %.3f ms (aim: 1)\n", offers.Count(),
                Manager().AvailableOffers().Count(),
                Measure([] { Manager().CheckForAvailableOffers(); }, 200));
}

}  // namespace
}  // namespace torvex::game

// Offers, events and the season pass as the backend publishes them, and the limits of a claim.
#include "game/data/api/offers.h"
#include "backend/client.h"
#include "backend/rules/offers.h"
#include "backend/rules/prizes.h"
#include "backend/rules/schedule.h"
#include "core/files.h"
#include "game/data/api/live_events.h"
#include "game/data/api/store.h"
#include "game/data/api/sync.h"
#include "game/data/wire/prizes.h"
#include "game/data/wire/user_car.h"

namespace torvex::backend {
namespace {

using namespace game;

// Gives each test a logged-in player on a Saturday noon, so that weekend offers are open and the
// week's end is a day and a half away. Tests reach offers by name through Id, set the player's
// level and money with Become, and jump ahead with Later.
class BackendOffers : public testing::Test {
protected:
    // Next Saturday at noon.
    void SetUp() override {
        const DateTime now = Clock::UtcNow();
        // The week's window ends at midnight before Monday, and five and a half days more lead to
        // Saturday noon. The login comes after the jump, so the player begins at that time.
        m_client.Later((RepeatingWindow(7, now).end - now).TotalSeconds() + 5.5 * 86'400);
        m_player = m_client.LogIn();
    }
    // Looks among the offers active now, so the same name can give another id in another week.
    // Tests that need the old offer must keep its id before they move the clock.
    Guid Id(const std::string& name) {
        const auto active = m_client.Ask(Api::ActiveOffers);
        for (const Shared<Offer>& offer : active->offers)
            if (offer->name == name) return offer->id;
        throw Error("no offer is called " + name);
    }
    // Gives an empty string for a claim that went through and the backend's message for a refused
    // one, so comparing with "" checks for success.
    std::string Claim(const Guid& offer) {
        const HttpReply reply = m_client.Send(Api::ClaimOffer, {.offerId = offer});
        return reply.status == 200 ? ""
                                   : ParseAnyJson(reply.body).As<JsonObject>()["message"].As<std::string>();
    }
    // Writes straight to the backend's database, past all rules of earning. It changes the player
    // in m_player, so a test that logs in another device must store the new id there first. Cash
    // is set to 20,000 each time.
    void Become(int level, int gold) {
        Store(m_client.Folder() + "/torvex.db")
            .Do("UPDATE player SET level = ?, gold = ?, cash = 20000 WHERE id = ?", level, gold, m_player);
    }
    // Logs in again after the jump, as the default device, so a test that had switched to another
    // device is back with its first player.
    void Later(double seconds) {
        m_client.Later(seconds);
        m_client.LogIn();
    }

    Client m_client;
    std::string m_player;
};

TEST_F(BackendOffers, AGiftOpensAfterItsWaitAndOnlyOnce) {
    Become(3, 0);
    const Guid gift = Id("A Present From the Pits");
    const auto triggered = m_client.Ask(Api::TriggerOffer, {gift})->offerReceipt->triggeredDate;
    Later(200);
    // Triggering again returns the first date and doesn't start the wait anew. The box is locked
    // after 200 seconds and open after 301, counted from the first trigger.
    EXPECT_EQ(m_client.Ask(Api::TriggerOffer, {gift})->offerReceipt->triggeredDate, triggered);
    EXPECT_EQ(Claim(gift), "This box is still locked");
    Later(101);
    const auto claim = m_client.Ask(Api::ClaimOffer, {.offerId = gift});
    // The player started with no gold, so all of it must come from this claim: the crate's share
    // and, if the claim raised the level, the share for that.
    EXPECT_EQ(claim->user->gold(),
              claim->lootCratePrizes->prizes->gold + (claim->levelUpPrizes ? claim->levelUpPrizes->gold : 0));
    EXPECT_EQ(Claim(gift), "You have claimed this offer already");

    const auto receipts = m_client.Ask(Api::Sync)->offerReceipts;
    // Two triggers, a refused claim and a good one leave a single receipt, since they all concern
    // the same offer.
    ASSERT_EQ(receipts.Count(), 1);
    EXPECT_EQ(std::pair(receipts[0]->numTimesClaimed, receipts[0]->offer->id), std::pair(1, gift));
}

TEST_F(BackendOffers, APersonalOfferRunsFromItsTrigger) {
    const Guid offer = Id("Swallowtail for 10,500, not 12,500");
    EXPECT_EQ(m_client.Send(Api::TriggerOffer, {offer}).status, 409) << "the level is too low";
    Become(5, 0);
    m_client.Ask(Api::TriggerOffer, {offer});
    // One second more than a day, and still Sunday, so it is the player's own time that has run
    // out and not the week.
    Later(86'401);
    EXPECT_EQ(Claim(offer), "This offer is over");

    m_player = m_client.LogIn("another device with a long id");
    Become(5, 0);
    // The same offer is open to another player, who claims it without triggering it first. The
    // price of 10,500 comes off the 20,000 that Become gave and leaves 9,500.
    const auto claim = m_client.Ask(Api::ClaimOffer, {.offerId = offer});
    EXPECT_EQ(claim->userCar->source, CarReceivedSource::Offer);
    EXPECT_EQ(claim->user->cash(), 20'000 - 10'500);
}

TEST_F(BackendOffers, TheWeeksBoxGivesWayToTheNextOne) {
    Become(16, 0);
    const Guid box = Id("The Night Safe");
    m_client.Ask(Api::TriggerOffer, {box});
    // Three days on from Saturday noon is Tuesday noon, in the next week. The box triggered last
    // week must not stand beside the new one, so the name is found once and with a new id.
    Later(3 * 86'400);
    const auto active = m_client.Ask(Api::ActiveOffers);
    EXPECT_EQ(std::ranges::count(active->offers, "The Night Safe",
                                 [](const Shared<Offer>& offer) { return offer->name; }),
              1);
    EXPECT_NE(Id("The Night Safe"), box);
}

TEST_F(BackendOffers, ChainsPricesLimitsAndWindowsHold) {
    const Guid keys = Id("Weekend Key Ring");
    // With 24 gold the key ring is just out of reach, and the refused claim doesn't count against
    // its limit.
    Become(14, 24);
    EXPECT_EQ(Claim(keys), "Not enough Gold");
    Become(14, 500);
    // The large box opens only once the small one is claimed, so the same claim is refused here
    // and goes through two lines on.
    EXPECT_EQ(Claim(Id("Large Toolbox")), "This offer isn't open to you");
    EXPECT_EQ(Claim(Id("Small Toolbox")), "");
    EXPECT_EQ(m_client.Ask(Api::ClaimOffer, {.offerId = Id("Large Toolbox")})->gainedPrizes->resourceKeys, 3);
    EXPECT_EQ(Claim(keys), "");
    // The old id stays closed in the new week, while Id finds the new week's toolbox, whose count
    // begins again. An id that never existed gets the same answer as one that is over.
    Later(3 * 86'400);
    EXPECT_EQ(Claim(keys), "This offer is over") << "though a claim was left";
    EXPECT_EQ(Claim(Id("Small Toolbox")), "") << "a new week";
    EXPECT_EQ(Claim(Guid::Random()), "This offer is over");
}

TEST_F(BackendOffers, AnotherOneFollowsWhatRanOutThanWhatWasClaimed) {
    const Guid first = Id("Ninety Minutes to Closing Time"), ranOut = Id("Swept Up After Closing Time"),
               claimed = Id("One for the Road Home");
    Become(20, 500);
    // Nothing but the trigger starts the ninety minutes. Until they are over, the offer for those
    // who let it run out stays shut.
    m_client.Ask(Api::TriggerOffer, {first});
    EXPECT_EQ(Claim(ranOut), "This offer isn't open to you");
    // Exactly ninety minutes, so the end itself no longer belongs to the first offer, and its
    // follower opens at that moment.
    Later(90 * 60);
    EXPECT_EQ(Claim(claimed), "This offer isn't open to you");
    EXPECT_EQ(Claim(ranOut), "");

    // A player without receipts takes the other way: claiming the first offer opens the follower
    // for buyers and keeps the other one shut.
    m_player = m_client.LogIn("another device with a long id");
    Become(20, 500);
    EXPECT_EQ(Claim(first), "");
    EXPECT_EQ(Claim(ranOut), "This offer isn't open to you");
    EXPECT_EQ(Claim(claimed), "");
}

TEST_F(BackendOffers, APromisedCarComesAfterSoManyCratesAtTheLatest) {
    const Guid car = *Guid::Parse("b148e635-7a3d-5e35-bbb3-d28775568463");  // Pavone Arcobaleno
    // At least one crate in five must hold the car, and the ten claims are spread over five weeks,
    // so the count has to carry over from one week's offer to the next.
    constexpr int kWeeks = 5, kClaimsAWeek = 2, kLength = 5;
    int sinceLast = 0, won = 0;
    for (int week = 0; week < kWeeks; ++week) {
        Become(22, 0);
        // Two claims a week are paid in keys, so the keys are filled up again before each pair.
        Store(m_client.Folder() + "/torvex.db")
            .Do("UPDATE player SET resourceKeys = 12 WHERE id = ?", m_player);
        const Guid offer = Id("The Arcobaleno Might Be in There");
        for (int claim = 0; claim < kClaimsAWeek; ++claim) {
            const auto response = m_client.Ask(Api::ClaimOffer, {.offerId = offer});
            const auto& cars = response->lootCratePrizes->prizes->userCars;
            const bool isThere =
                std::ranges::any_of(cars, [&](const auto& userCar) { return userCar->carId == car; });
            won += isThere;
            // Counts the crates since the last car. Four without it are allowed; a fifth would
            // bring this to 5 and fail.
            sinceLast = isThere ? 0 : sinceLast + 1;
            EXPECT_LT(sinceLast, kLength);
        }
        Later(7 * 86'400.0);
    }
    // Ten claims with a car in every five give at least two.
    EXPECT_GE(won, kWeeks * kClaimsAWeek / kLength);
}

TEST_F(BackendOffers, ClaimsWithinAnEventAreCountedByItself) {
    const auto ladders = m_client.Ask(Api::Sync)->ladderEvents;
    ASSERT_FALSE(ladders.IsEmpty());
    const Guid offer = *ladders[0]->postEntryOfferId;
    Become(20, 500);
    // An offer tied to an event can't be claimed by its id alone; the request has to name the
    // event as well.
    EXPECT_EQ(Claim(offer), "The event of this offer is over") << "no event is given";
    const ClaimOfferRequest request{
        .offerId = offer, .eventId = ladders[0]->id, .eventType = LiveEventType::Ladder};
    EXPECT_EQ(m_client.Send(Api::ClaimOffer, request).status, 409) << "not entered";
    // Opening a race enters the player in the event. From here on the offer for after entry is
    // open and the one for before entry is shut.
    ASSERT_EQ(m_client.Ask(Api::DebugOpenEventRace, {LiveEventType::Ladder, Guid::Random()})->eventId,
              ladders[0]->id);
    EXPECT_EQ(m_client
                  .Send(Api::ClaimOffer, {.offerId = *ladders[0]->preEntryOfferId,
                                          .eventId = ladders[0]->id,
                                          .eventType = LiveEventType::Ladder})
                  .status,
              409)
        << "for who hasn't";
    // The history lists the offer once for each claim, so its length goes from 1 to 2, and the
    // third claim meets the limit for one event.
    for (int claims = 1; claims <= 2; ++claims)
        EXPECT_EQ(m_client.Ask(Api::ClaimOffer, request)->eventLinkedOfferHistory->claimedOfferIds.Count(),
                  claims);
    EXPECT_EQ(m_client.Send(Api::ClaimOffer, request).status, 409);
    EXPECT_EQ(m_client.Ask(Api::Sync)->eventLinkedOfferHistory[0]->eventId, ladders[0]->id);
}

TEST_F(BackendOffers, TheStoreSellsAnOfferOnceAndGivesWhatWasPaidLate) {
    constexpr const char *kDevice = "0123456789abcdef0123456789abcdef",
                         *kProduct = "torvex_racing_offer_front_row";
    Become(8, 0);
    // What is sold for money can't be had through the ordinary claim, only with a receipt from the
    // store.
    EXPECT_EQ(Claim(Id("Front Row Package")), "This offer is sold in the store");
    const auto sold = ParseJson<StorePurchase>(
        m_client.Send(Api::StoreBuy, {.deviceId = kDevice, .productId = kProduct}).body);
    Later(3 * 86'400);  // the offer's week is over
    const StoreCreditRequest receipt{kProduct, sold->transactionId, sold->purchaseData, sold->signature};
    // The purchase was made while the offer ran, so it is honoured although a plain claim would
    // now be too late.
    const auto claim = m_client.Ask(Api::StoreCredit, receipt)->claimOfferResponse;
    EXPECT_EQ(claim->offerReceipt->numTimesClaimed, 1);
    EXPECT_TRUE(claim->userCar && claim->lootCratePrizes->prizes->gold >= 300);
    // The repeat is answered without an error, but holds no claim, so a game that sends its
    // receipt twice isn't paid twice.
    EXPECT_FALSE(m_client.Ask(Api::StoreCredit, receipt)->claimOfferResponse) << "a repeat gives nothing";
}

TEST_F(BackendOffers, AReceiptServesOnlyWhoBoughtIt) {
    constexpr const char *kDevice = "0123456789abcdef0123456789abcdef", *kProduct = "torvex_racing_gold_1";
    const auto sold = m_client.Ask(Api::StoreBuy, {.deviceId = kDevice, .productId = kProduct});
    const StoreCreditRequest receipt{kProduct, sold->transactionId, sold->purchaseData, sold->signature};
    m_client.LogIn("another device with a long id");
    // The refusal must not use up the receipt, because the buyer still redeems it below for 100
    // gold.
    EXPECT_EQ(m_client.Send(Api::StoreCredit, receipt).status, 409);
    m_client.LogIn(kDevice);
    const int32_t gold = m_client.Ask(Api::Sync)->user->gold();
    m_client.Ask(Api::StoreCredit, receipt);
    EXPECT_EQ(m_client.Ask(Api::Sync)->user->gold(), gold + 100);
}

// The dates follow from the sheets, and come back every year.
TEST_F(BackendOffers, SalePricesAreForTheSale) {
    // Measures the jump from the server's own time, as the clock runs on from row to row. The rows
    // are therefore in order of date.
    const auto goTo = [&](const char* date) {
        const DateTime now = DateTime::ParseIso(*m_client.Ask(Api::TimeSync)->serverTime).value();
        Later((DateTime::ParseIso(date).value() - now).TotalSeconds());
    };
    struct Case {
        const char *date, *product;
        bool isSold;
    };
    const Case cases[] = {
        {"2027-06-01T12:00:00Z", "torvex_racing_gold_1_offer", false},
        {"2027-06-01T12:00:00Z", "torvex_racing_car_tideway_sale", false},
        {"2027-11-25T12:00:00Z", "torvex_racing_gold_1_offer", true},
        {"2028-12-28T12:00:00Z", "torvex_racing_car_tideway_sale", true},
        {"2029-01-20T12:00:00Z", "torvex_racing_car_tideway_sale", false},
    };
    for (const Case& c : cases) {
        goTo(c.date);
        // Each row has a device to itself, so no earlier purchase stands in the way. The purchase
        // names the same device as the login.
        m_client.LogIn(Format("a new device for {0} {1}", c.date, c.product));
        const HttpReply reply = m_client.Send(
            Api::StoreBuy,
            {.deviceId = Format("a new device for {0} {1}", c.date, c.product), .productId = c.product});
        EXPECT_EQ(reply.status, c.isSold ? 200 : 409) << c.date << " " << c.product << " " << reply.body;
    }
}

TEST_F(BackendOffers, ACarOfTheShowroomIsAnOfferOnlyWhileItIsOnSale) {
    const Tables tables(TORVEX_SOURCE "/content/tables");
    // An empty string means that no such offer is published on that date, as on 12 December; two
    // weeks later it is there with its sale product.
    const auto productAt = [&](const char* date) -> std::string {
        for (const Shared<Offer>& offer : PublishedOffers(tables, *DateTime::ParseIso(date)))
            if (offer->name == "Tideway Weekend") return *offer->iap;
        return "";
    };
    EXPECT_EQ(productAt("2026-12-12T12:00:00Z"), "");
    EXPECT_EQ(productAt("2026-12-26T12:00:00Z"), "torvex_racing_car_tideway_sale");
}

// A copy of the sheets in which one offer was withdrawn.
TEST_F(BackendOffers, AWithdrawnOfferIsStillSentForAWeek) {
    const std::filesystem::path folder = m_client.Folder() + "/tables";
    std::filesystem::copy(TORVEX_SOURCE "/content/tables", folder);
    const std::string file = (folder / "Offers.csv").string();
    std::string sheet = *ReadFile(file);
    const std::string row =
        "Toolbox 1,Small Toolbox,All week; leads on to the large one,SetDates,Standard,50,1,8,160,";
    // Without a match, find gives npos, and adding the row's length would wrap around to a place
    // near the start of the sheet.
    ASSERT_NE(sheet.find(row), sheet.npos);
    // The text ends with a comma, so the date lands in the next, empty cell of that row.
    ReplaceFile(file, sheet.insert(sheet.find(row) + row.size(), "2026-03-04T12:00:00Z"));

    const Tables tables(folder.string());
    const auto find = [&](const char* date) {
        const auto offers = PublishedOffers(tables, *DateTime::ParseIso(date));
        const auto found =
            std::ranges::find(offers, "Small Toolbox", [](const auto& one) { return one->name; });
        // A withdrawn offer is sent with isKilled set before it vanishes. The change falls exactly
        // on noon, and seven days later to the second it is gone.
        return found == offers.end() ? "gone" : (*found)->isKilled ? "killed" : "on sale";
    };
    EXPECT_STREQ(find("2026-03-04T11:59:59Z"), "on sale");
    EXPECT_STREQ(find("2026-03-04T12:00:00Z"), "killed");
    EXPECT_STREQ(find("2026-03-11T12:00:00Z"), "gone");
}

// What would be left out or look wrong in the game.
TEST_F(BackendOffers, TheSheetsAreWhole) {
    const Tables tables(TORVEX_SOURCE "/content/tables");
    const auto& products = tables.Rows<StoreProductRow>("StoreProducts");
    std::set<OfferType> types;
    std::set<OfferPlacementType> placements;
    for (const Shared<Offer>& offer : PublishedOffers(tables, *DateTime::ParseIso("2026-03-07T12:00:00Z"))) {
        SCOPED_TRACE(*offer->name);
        types.insert(offer->type);
        placements.insert(offer->placementType);
        // An offer with neither limit set would have no number of claims to count against.
        EXPECT_TRUE(offer->maxClaims > 0 || offer->maxClaimsPerEvent > 0);
        // Only offers with set dates can do without a duration, since the others run from a
        // trigger.
        EXPECT_TRUE(offer->type == OfferType::SetDates || offer->duration > 0);
        EXPECT_EQ(offer->IsSetupCorrectlyToShowDropRates(), offer->showDropRates);
        EXPECT_TRUE(!offer->carId.IsValid() || CarDatabase::GetByGUID(offer->carId));
        EXPECT_TRUE(!offer->lootCrateId.IsValid() ||
                    LootCratesDatabase::GetLootCrateByGUID(offer->lootCrateId));
        // The product must be in the store's sheet exactly once: with none it couldn't be bought,
        // with two the price would be unclear.
        EXPECT_TRUE(offer->iap.value_or("").empty() ||
                    std::ranges::count(products, *offer->iap, &StoreProductRow::id) == 1);
        EXPECT_TRUE(offer->foregroundImage.Count() >= 1 && offer->foregroundImage.Count() <= 3);
        Drawn drawn;
        // Add throws on a drop that it can't draw, so each is tried here before a player's claim
        // meets it.
        for (const auto& drop : offer->drops) EXPECT_NO_THROW(drawn.Add(*drop));
        EXPECT_TRUE(offer->carId.IsValid() || offer->lootCrateId.IsValid() || offer->fusionCreditAmount > 0 ||
                    offer->useOtherDrops);
    }
    // The counts notice a type or placement that has vanished from the sheets, which the checks in
    // the loop can't see. Adding a new one means raising them.
    EXPECT_EQ(types.size(), 3);
    EXPECT_EQ(placements.size(), 9);
}

TEST_F(BackendOffers, EverySyncOfAWeekBringsAllKindsOfEventAndThePass) {
    // Fourteen steps of twelve hours cover a week, at noon and midnight in turn, so a gap between
    // two events of half a day or more shows up.
    for (int halfDays = 0; halfDays < 14; ++halfDays, Later(12 * 3600)) {
        SCOPED_TRACE(halfDays);
        const auto sync = m_client.Ask(Api::Sync);
        const DateTime now = *DateTime::ParseIso(*sync->serverTime);

        const PvGEvent& ghosts = *sync->pvgEvents[0];
        // Each band needs its group of rewards, just as each smash prize below needs its points.
        EXPECT_EQ(ghosts.rewardTrophyGroups.Count(), sync->pvgConfig->bands.Count());
        EXPECT_TRUE(ghosts.rewardTrophyGroups[0]->defaultTier && ghosts.reward->rewardAmount > 0);

        const SmashEvent& smash = *sync->smashEvents[0];
        EXPECT_EQ(smash.prizes.Count(), smash.prizePoints.Count());
        EXPECT_TRUE(CarDatabase::DoesGUIDExist(smash.carId) && smash.slotIndex == MapSlotIndex::Smash &&
                    smash.endDate > now);

        EXPECT_FALSE(sync->milestoneEvents.IsEmpty());
        for (const auto& event : sync->milestoneEvents)
            for (const auto& stage : event->stages) {
                EXPECT_FALSE(stage->rewards.IsEmpty());
                // Opponents must drive cars of the event's own tier.
                for (const auto& level : stage->levels)
                    EXPECT_EQ(CarDatabase::GetByGUID(level->opponentGhost->carId)->Tier, event->tier);
            }

        // The start belongs to the pass and the end doesn't, so passes can follow each other
        // without a gap or an overlap.
        EXPECT_TRUE(sync->battlePass->startDate <= now && now < sync->battlePass->endDate);
        EXPECT_EQ(std::pair(sync->battlePass->levels.Count(), sync->battlePass->numberOfDailyGoals),
                  std::pair(30, 3));
        for (const auto& offer : sync->offers)
            EXPECT_EQ(offer->IsSetupCorrectlyToShowDropRates(), offer->showDropRates);
    }
}

}  // namespace
}  // namespace torvex::backend

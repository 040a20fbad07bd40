// A new version of the game brings other tables, and nobody loses anything by it.
#include <fstream>

#include "backend/client.h"
#include "backend/rules/schedule.h"
#include "core/files.h"
#include "core/text.h"
#include "game/data/api/account.h"
#include "game/data/api/clubs.h"
#include "game/data/api/inventory.h"
#include "game/data/api/live_events.h"
#include "game/data/api/offers.h"
#include "game/data/api/pvg.h"
#include "game/data/api/seasons.h"
#include "game/data/api/store.h"
#include "game/data/api/sync.h"
#include "game/data/api/tutorial.h"
#include "game/data/wire/sync_response.h"
#include "game/data/wire/user_car.h"

namespace torvex::backend {
namespace {

using namespace game;

// The tests play a little, call Change, and look at what the player still has. Change restarts the
// backend on altered tables, while the client's folder, which holds the database, stays. What was
// earned, bought or entered before has to be carried across by the backend.
class ChangedTables : public testing::Test {
protected:
    void SetUp() override {
        m_ahead = client.GoToTuesday();
        client.LogIn();
        m_car = client.Ask(Api::ClaimFreeStarterCar, {CarDatabase::GetByModel("Halden_Coupe_1_Star")->Guid})
                    ->userCar->userCarId;
    }
    // Starts the backend with a copy of the tables in which each line of a sheet is what change makes of it.
    void Change(const std::string& sheet, const std::function<std::string(const std::string& line)>& change) {
        // The copy is made once and then kept, so a second Change reads the sheet as the first one
        // left it. A test that wants the old sheet back has to undo its change or copy the file
        // again.
        const std::filesystem::path content = std::filesystem::absolute(TORVEX_SOURCE "/content"),
                                    copy = client.Folder() + "/content";
        if (!std::filesystem::exists(copy)) {
            std::filesystem::create_directories(copy);
            std::filesystem::copy(content / "tables", copy / "tables",
                                  std::filesystem::copy_options::recursive);
            // These folders are only linked, so a write through the copy would land in the source
            // tree.
            for (const char* folder : {"data", "ghosts", "textures"})
                std::filesystem::create_directory_symlink(content / folder, copy / folder);
        }
        const std::string file = copy / "tables" / (sheet + ".csv");
        std::string changed;
        // A line that change turns into nothing is left out, which is how a test deletes a row. A
        // result with line breaks in it becomes several rows.
        for (const std::string& line : Split(*ReadFile(file), '\n'))
            if (const std::string made = change(line); !made.empty()) changed += made + "\n";
        ReplaceFile(file, changed);
        // Set before the restart, so that the backend starts on the copy. If it refuses a sheet,
        // the Error leaves Change and the altered file stays.
        client.tables = copy / "tables";
        client.Restart();
        client.Later(0);
        client.LogIn();
    }
    // Changes the first match only. A line without a match comes back as it was, so a text that is
    // no longer in the sheet changes nothing and raises no error here.
    static std::string Replaced(std::string line, const std::string& from, const std::string& to) {
        if (const size_t at = line.find(from); at != line.npos) line.replace(at, from.size(), to);
        return line;
    }
    Shared<SyncResponse> Sync() { return client.Ask(Api::Sync); }
    // Takes the first Road event of tier 1, or null if there is none. The tests use the result at
    // once, so they count on such an event on the Tuesday that SetUp goes to.
    Shared<PvGEvent> OpenGhostEvent() {
        const auto sync = Sync();
        for (const Shared<PvGEvent>& event : sync->pvgEvents)
            if (event->tier == 1 && event->carClass == CarClass::Road) return event;
        return nullptr;
    }

    Client client;
    Guid m_car;
    double m_ahead = 0;
};

// Takes two goals that the player already has out of the sheet. The counts must stay the same, so
// a lost goal may not leave a gap.
TEST_F(ChangedTables, ALostGoalMakesRoomForAnother) {
    const auto before = Sync()->battlePassPlayerData;
    // The comma after the index matters: goal 7 gives "7,Daily", which does not match a row that
    // begins with "70,Daily".
    const std::string daily = Format("{0},Daily", before->dailyGoalProgress[0]->goalIndex),
                      weekly = Format("{0},Weekly", before->weeklyGoalProgress[3]->goalIndex);
    Change("SeasonPassGoals", [&](const std::string& line) {
        return line.starts_with(daily) || line.starts_with(weekly) ? "" : line;
    });
    const auto after = Sync();
    EXPECT_EQ(after->battlePassPlayerData->dailyGoalProgress.Count(), before->dailyGoalProgress.Count());
    EXPECT_EQ(after->battlePass->weeklyGoals.Count(), before->weeklyGoalProgress.Count());
    client.Ask(Api::DebugChangeValue, {"hardCurrency2", 5000});
}

// Goal 100 is put at 10 while it asks for 60, then the sheet lowers that to 5. The progress has to
// be cut to 5, the goal be complete, and its 150 points arrive.
TEST_F(ChangedTables, AGoalThatAsksForLessIsCompleteForWhoHasDoneThat) {
    const Guid pass = client.Ask(Api::GetSeasonPass)->battlePass->id;
    client.Ask(Api::DebugSetPassGoalPoints, {pass, 100, 10, true});
    const int32_t points = Sync()->battlePassPlayerData->currentPoints;
    Change("SeasonPassGoals", [](const std::string& line) {
        return Replaced(line, "100,Weekly,1,Race,60", "100,Weekly,1,Race,5");
    });
    // Asks twice, because the award may happen only once: a second one would show points + 300.
    for (const char* moment : {"at the next start", "and once"}) {
        SCOPED_TRACE(moment);
        const auto progress = Sync()->battlePassPlayerData;
        EXPECT_EQ(progress->weeklyGoalProgress[0]->progression, 5);
        EXPECT_TRUE(progress->weeklyGoalProgress[0]->isComplete);
        EXPECT_EQ(progress->currentPoints, points + 150);
    }
}

TEST_F(ChangedTables, AGoalMayAskForFusionsAndCustomisations) {
    Change("SeasonPassGoals", [](const std::string& line) {
        const auto asksFor = [&](const char* was, const char* is) {
            return Replaced(line, std::string("Weekly,1,") + was + ",", std::string("Weekly,1,") + is + ",");
        };
        return line.starts_with("100,")   ? asksFor("Race", "FuseCar")
               : line.starts_with("101,") ? asksFor("WinRace", "CustomiseCar")
               : line.starts_with("102,") ? asksFor("Drift", "SpendOnCustomisations")
                                          : line;
    });
    // Another device means a new player, whose goals are dealt from the changed sheet. The player
    // from SetUp was there before it.
    client.LogIn("the device of a player with new goals");
    const auto giveCar = [&](const char* model) {
        return client.Ask(Api::DebugBuyCar, {CarDatabase::GetByModel(model)->Guid})->userCar->userCarId;
    };
    const Guid car = giveCar("Halden_Coupe_1_Star"), feeder = giveCar("Halden_Coupe_2_Star");
    giveCar("Mirasaki_Tombo_1_Star");
    client.Ask(Api::DebugAdjustFusionCredits, {Manufacturer::Halden, 500});
    client.Ask(Api::DebugChangeValue, {"hardCurrency2", 100'000});
    const int32_t cash = Sync()->user->cash();
    client.Ask(Api::BuyCustomisations, {car, {"Halden_Coupe_Decal_Stripe_Jet"}});
    // The price is measured, so the test holds whatever the decal costs. It is taken before the
    // fusion, so that no cash spent there is counted.
    const auto spent = static_cast<float>(cash - Sync()->user->cash());
    client.Ask(Api::FuseCar, {car, {feeder}});

    const auto goals = Sync()->battlePassPlayerData->weeklyGoalProgress;
    EXPECT_EQ(std::tuple(goals[0]->progression, goals[1]->progression, goals[2]->progression),
              std::tuple(1.0f, 1.0f, spent));
}

TEST_F(ChangedTables, ASeasonKeepsItsEndAndItsPrizes) {
    const auto before = client.Ask(Api::GetSeasonPass)->battlePass;
    client.Ask(Api::DebugSetPassIsPro, {before->id});
    client.Ask(Api::DebugAddPassPoints, {before->id, 1500});  // level 10
    // With the pro pass at level 10 this claims ten prizes in each of two rows. While there are 30
    // levels, they are numbered 0 to 9 and 30 to 39: the second row counts on from the number of
    // levels.
    client.Ask(Api::BattlePassClaimAllPrizes, {before->id});
    Change("SeasonPass",
           [](const std::string& line) { return Replaced(line, "lengthDays,28", "lengthDays,35"); });
    const auto after = client.Ask(Api::GetSeasonPass);
    EXPECT_EQ(after->battlePass->id, before->id);
    EXPECT_EQ(after->battlePass->endDate, before->endDate);
    EXPECT_TRUE(after->battlePassPlayerData->isPro);
    EXPECT_GE(after->battlePassPlayerData->currentPoints, 1500);

    // Row 30 stays and gets two copies behind it, 31 with 4650 points and 32 with 4800.
    Change("SeasonPassLevels", [](const std::string& line) {
        if (!line.starts_with("30,")) return line;
        return line + "\n" + Replaced(line, "30,4500", "31,4650") + "\n" +
               Replaced(line, "30,4500", "32,4800");
    });
    const auto longer = client.Ask(Api::GetSeasonPass);
    ASSERT_EQ(longer->battlePass->levels.Count(), 32);
    // The second row now starts at 32, so the prize that was 39 has become 41. All four were
    // claimed before, hence the refusal.
    EXPECT_EQ(client.Send(Api::BattlePassClaimPrizes, {before->id, {8, 9, 32 + 8, 32 + 9}}).status, 409);
    for (const int32_t claimed : {9, 32 + 9})
        EXPECT_TRUE(longer->battlePassPlayerData->prizeLevelsClaimed.Contains(claimed)) << claimed;
    // Unshifted, the old numbers 30 and 31, the first two of the second row, would pass for the
    // new levels of the first row. 42 is the eleventh of its row, which level 10 does not reach.
    for (const int32_t open : {30, 31, 32 + 10})
        EXPECT_FALSE(longer->battlePassPlayerData->prizeLevelsClaimed.Contains(open)) << open;
}

// The player triggers an offer at 40 gold, and then the sheet halves the price. He must still be
// shown 40 and charged 40.
TEST_F(ChangedTables, AnOfferThatHasComeUpShowsThePriceThatItCosts) {
    const auto find = [&] {
        const auto active = client.Ask(Api::ActiveOffers);
        // Asks the backend anew each time. The offer has to be in the list at each call, also once
        // it is killed.
        return *std::ranges::find(active->offers, "Ninety Minutes to Closing Time",
                                  [](const Shared<Offer>& offer) { return offer->name; });
    };
    client.Ask(Api::DebugChangeValue, {"level", 25});
    client.Ask(Api::DebugChangeValue, {"hardCurrency1", 100});
    const Guid id = find()->id;
    client.Ask(Api::TriggerOffer, {id});
    Change("Offers", [](const std::string& line) {
        return line.starts_with("Closing time,") ? Replaced(line, ",40,", ",20,") : line;
    });
    const int32_t gold = Sync()->user->gold(), price = find()->hardCurrency1Cost;
    client.Ask(Api::ClaimOffer, {.offerId = id});
    EXPECT_EQ(price, 40);
    EXPECT_EQ(Sync()->user->gold(), gold - price);

    // Writes the present server time into a cell of the Standard rows, after which the offer has
    // to be reported as killed.
    const std::string now = *Sync()->serverTime;
    Change("Offers", [&](const std::string& line) {
        return Replaced(line, "Standard,80,,,,,", "Standard,80,,,," + now + ",");
    });
    EXPECT_TRUE(find()->isKilled);
}

// Enters an event and uses a ticket, then moves, shortens and finally removes the event. The
// entry, its leaderboard and its prizes must stay within reach under the same id.
TEST_F(ChangedTables, AnEntryOutlivesAChangeOfItsEvent) {
    struct Case {
        const char *name, *sheet;
        std::function<std::string(const std::string&)> change;
    };
    // The order matters, as the sheets are not restored in between: the second case looks for the
    // "1,9,54" that the first one has written.
    const Case cases[] = {
        {"an hour later", "EventWeek",
         [](const std::string& line) {
             return Replaced(line, "PvG,Ghosts A,1,8,54", "PvG,Ghosts A,1,9,54");
         }},
        {"shorter", "EventWeek",
         [](const std::string& line) {
             return Replaced(line, "PvG,Ghosts A,1,9,54", "PvG,Ghosts A,1,9,40");
         }},
        {"gone from the week", "EventWeek",
         [](const std::string& line) { return line.starts_with("PvG,Ghosts A") ? "" : line; }},
        {"gone altogether", "PvGEvents",
         [](const std::string& line) { return line.starts_with("Ghosts A D") ? "" : line; }},
    };
    const auto event = OpenGhostEvent();
    client.Ask(Api::PvGRegister, {event->id, m_car, false});
    const auto offer = client.Ask(Api::PvGMatchmake, {event->id, m_car, {}});
    client.Ask(Api::PvGQuitRace, {event->id, offer->pvgEventPlayerData->bucketId, {}});
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Change(c.sheet, c.change);
        const auto sync = Sync();
        ASSERT_EQ(sync->pvgPlayerData.Count(), 1);
        // One ticket below the maximum shows that this is the old entry, with its race still
        // counted.
        EXPECT_EQ(sync->pvgPlayerData[0]->numTickets, event->maxTickets - 1);
        EXPECT_EQ(client.Send(Api::PvGLeaderboard, {event->id, offer->pvgEventPlayerData->bucketId}).status,
                  200);
    }
    // Five days in seconds, so that the event is over and its prizes can be claimed, although its
    // rows are gone.
    client.Later(5 * 86'400);
    client.LogIn();
    EXPECT_EQ(client.Send(Api::PvGClaimPrizes, {event->id, false}).status, 200);
}

// The ids of events once followed from the hour of their start.
TEST_F(ChangedTables, AnEntryUnderAFormerIdIsKept) {
    const auto event = OpenGhostEvent();
    client.Ask(Api::PvGRegister, {event->id, m_car, false});
    const auto offer = client.Ask(Api::PvGMatchmake, {event->id, m_car, {}});
    const Guid bucket = offer->pvgEventPlayerData->bucketId;
    client.Ask(Api::PvGQuitRace, {event->id, bucket, {}});
    const auto before = Sync()->pvgPlayerData;

    // Makes the former id from the event's name and start. The edits below put it in place of the
    // present one, with the backend stopped so that it cannot write in between.
    const Guid former = IdOf("Ghosts A D", event->startDate);
    client.Stop();
    {
        Store store(client.Folder() + "/torvex.db");
        // Has to come before the update, which goes through all items and would rename the stored
        // events as well.
        store.Do("DELETE FROM item WHERE kind = 'event' /* full scan */");
        // SQLite's replace finds the id inside longer keys and inside the stored data too, so no
        // item keeps the present id.
        store.Do("UPDATE item SET id = replace(id, ?1, ?2), data = replace(data, ?1, ?2) /* full scan */",
                 event->id, former);
        // Without a WHERE this changes all entrants, which fits because the test enters a single
        // event.
        store.Do("UPDATE entrant SET event = ? /* full scan */", former);
    }
    client.Restart();
    client.Later(0);
    const auto after = Sync()->pvgPlayerData;
    ASSERT_EQ(after.Count(), 1);
    // Compares each field that goes into the JSON, so the entry has to come back exactly as it was
    // before the edits.
    EXPECT_EQ(ToJson(*after[0]), ToJson(*before[0]));
    EXPECT_EQ(after[0]->numTickets, event->maxTickets - 1);
    EXPECT_EQ(client.Send(Api::PvGLeaderboard, {event->id, bucket}).status, 200);
    client.Later(5 * 86'400);
    client.LogIn();
    EXPECT_EQ(client.Send(Api::PvGClaimPrizes, {event->id, false}).status, 200);
}

TEST_F(ChangedTables, WhoseClubIsGoneIsFreeForAnother) {
    client.Ask(Api::DebugChangeValue, {"level", 5});
    const auto find = [&] { return client.Ask(Api::SearchClubs, {"en", 0, 20})->clubs; };
    Guid joined;
    // Tries the clubs in turn, since one may turn him down. Once joined is valid, the && stops
    // further requests, though the loop runs on.
    for (const auto& club : find())
        if (!joined.IsValid() && client.Ask(Api::JoinClub, {club->clubId})->result == ClubJoinResult::Success)
            joined = club->clubId;
    ASSERT_TRUE(joined.IsValid());
    const auto season = Sync()->clubSeason;
    client.Ask(Api::DebugChangeClubPoints, {70});
    // One of 300 simulated clubs is left, and the one he joined is expected to be among those that
    // go.
    Change("Clubs",
           [](const std::string& line) { return Replaced(line, "simulatedClubs,300", "simulatedClubs,1"); });
    const auto sync = Sync();
    EXPECT_FALSE(sync->club && sync->club->clubId == joined);
    EXPECT_EQ(client.Ask(Api::JoinClub, {find()[0]->clubId})->result, ClubJoinResult::Success);

    // Goes from the present server time to two days after the end of the season, when its rewards
    // can be claimed.
    client.Later((season->endDate - DateTime::ParseIso(*sync->serverTime).value()).TotalSeconds() +
                 2 * 86'400);
    client.LogIn();
    EXPECT_EQ(Sync()->clubSeasonRewards.Count(), 1) << "what he earned there still counts";
    EXPECT_FALSE(client.Ask(Api::ClaimClubSeasonRewards, {season->id})->alreadyClaimed);
}

// Two gaps one after the other: a prize sheet without rows for the lower places, then a game with
// no simulated clubs. The claim must go through, and the last Sync only has to be answered.
TEST_F(ChangedTables, NotEveryPlaceNeedsAPrizeNorTheGameSimulatedClubs) {
    client.Ask(Api::DebugChangeValue, {"level", 5});
    const auto clubs = client.Ask(Api::SearchClubs, {"en", 0, 20})->clubs;
    for (const auto& club : clubs)
        if (client.Ask(Api::JoinClub, {club->clubId})->result == ClubJoinResult::Success) break;
    client.Ask(Api::DebugChangeClubPoints, {70});
    Change("ClubSeasonPrizes", [](const std::string& line) {
        return line.starts_with("firstplace") || line.starts_with("1,") ? line : "";
    });
    const auto season = Sync()->clubSeason;
    client.Later((season->endDate - DateTime::ParseIso(*Sync()->serverTime).value()).TotalSeconds() +
                 2 * 86'400);
    client.LogIn();
    Sync();
    EXPECT_FALSE(client.Ask(Api::ClaimClubSeasonRewards, {season->id})->alreadyClaimed);

    Change("Clubs",
           [](const std::string& line) { return Replaced(line, "simulatedClubs,300", "simulatedClubs,0"); });
    Sync();
}

// Three adverts have been watched when the limit for cash falls from 4 to 2, and the one for fuel
// falls from 3 to 0. Neither a count above the limit nor a limit of 0 may lead to another offer.
TEST_F(ChangedTables, FewerAdvertsOrNoneAreNotOffered) {
    for (int i = 0; i < 3; ++i) client.Ask(Api::CashForAd);
    Change("RewardedAds", [](const std::string& line) {
        return Replaced(Replaced(line, "Cash,4,", "Cash,2,"), "Fuel,3,", "Fuel,0,");
    });
    const auto sync = Sync();
    const DateTime now = *DateTime::ParseIso(*sync->serverTime);
    // Filled from the answer, so that the game's own UntilNext does the reckoning. A wait above
    // zero means that there is nothing to watch now.
    RewardedAd cash, fuel;
    cash.config = sync->rewardedAdCashConfig;
    cash.playerdata = sync->rewardedAdCash;
    fuel.config = sync->rewardedAdFuelConfig;
    fuel.playerdata = sync->rewardedAdFuel;
    EXPECT_GT(cash.UntilNext(now), Duration());
    EXPECT_GT(fuel.UntilNext(now), Duration());
    EXPECT_EQ(client.Send(Api::FuelForAd).status, 409);
    // With a limit of 2 the ladder has to end after two amounts and hold no crate.
    const auto ladder = CashLadderOf(*cash.config, 1);
    EXPECT_EQ(ladder->rewardAmount.All(), (std::vector<int32_t>{600, 900}));
    EXPECT_FALSE(ladder->lootCrateId.IsValid());
}

TEST_F(ChangedTables, SettingsMeanTheSameToTheGame) {
    const DateTime now = *DateTime::ParseIso(*Sync()->serverTime);
    // The last setting becomes three rows: no rescheduling, and a sale that began an hour ago and
    // ends in an hour, so the gold offer bought below is open now.
    Change("LiveConfig", [&](const std::string& line) {
        return line.starts_with("ClubsEnabled,") ? "ClubsEnabled,TRUE,"
               : line.starts_with("TosDate,")    ? "TosDate,2026-05-01T00:00:00Z,"
               : line.starts_with("GoldSaleReschedulingEnabled,")
                   ? Format(
                         "GoldSaleReschedulingEnabled,FALSE,\nGoldOfferStartDate,{0},\nGoldOfferEndDate,{1},",
                         now.AddSeconds(-3600).ToIso(), now.AddSeconds(3600).ToIso())
                   : line;
    });
    Change("StoreProducts", [](const std::string& line) {
        return line.starts_with("torvex_racing_cash_1,") ? Replaced(line, ",1.99,", ",0,") : line;
    });
    const auto settings = Sync()->configVars;
    EXPECT_TRUE(settings->ClubsEnabledBool());
    EXPECT_EQ(settings->TosDate, "2026-05-01T00:00:00.000Z");

    const std::string device = "0123456789abcdef0123456789abcdef";
    EXPECT_EQ(client.Send(Api::StoreBuy, {device, "torvex_racing_gold_1_offer"}).status, 200);
    const auto products = client.Ask(Api::StoreProducts, {device, "US", "en"})->products;
    const auto listed = std::ranges::find(products, "torvex_racing_cash_1", &StoreListing::productId);
    // A price of 0 has to be listed as a price, and not cost the product its row.
    EXPECT_EQ(listed->formattedPrice, "$0.00");
    EXPECT_EQ(listed->price, 0);
}

// In a debug build a wrong cell stops the start with an Error that names the place. In a released
// game the start goes on without what the cell spoils. Both halves share one ruined database,
// which has to be restored from its copy.
TEST_F(ChangedTables, AWrongCellStopsADeveloperAtTheStartAndNoPlayer) {
    struct Case {
        const char *sheet, *was, *is, *fault;
    };
    // They cover cells that cannot be read, numbers out of range, unknown names and a renamed
    // column. In the second one the empty cell is a fault only because a rung of that ladder asks
    // for stars.
    const Case cases[] = {
        {"LadderEvents", ",Tier B car,", ",Tier Q car,", "LadderEvents, row 6, entrycriteria: "},
        {"LadderEvents", ",Tier D car,", ",,", "LadderEvents, Harbour Steps: rung 10 asks for stars"},
        {"LadderRungs", ",Cash,,1450,", ",Cash,,much,", "LadderRungs, row 2, rewardAmount: "},
        {"LadderRungs", "Ladder A D,5,", "Ladder A D,55,", "LadderRungs, row 6, rung: "},
        {"EventWeek", "Ladder Italy", "Ladder Spain", "EventWeek, row 9, events: "},
        {"EventSpecials", ",Tiers D to C,", ",Tiers D to Q,", "EventSpecials, row 4, entrycriteria: "},
        {"CarDates", "a3e84c37", "a3e84c38", "CarDates, row 2, carId: "},
        {"LiveConfig", "ClubsEnabled", "ClubEnabled", "LiveConfig, row 5, key: "},
        {"Offers", ",fusionKeyCost,", ",fusionKeysCost,", "Offers has no column fusionKeyCost"},
        {"StoreProducts", "Cash,12000", "Cake,12000", "StoreProducts, row 2, item: "},
        {"StoreProducts", ",1.99,", ",cheap,", "StoreProducts, row 2, price: "},
        {"StoreProducts", "Cash,12000", "Cash,", "StoreProducts, row 2, quantity: "},
        {"StoreProducts", "car_quill,", "car_quil,", "StoreProducts, row 45, id: "},
        {"ResourceShop", "1,1,Cash,300,5,4", "1,1,Cash,300,5,0", "ResourceShop, row 2, hours: "},
        {"ResourceShop", "1,1,Cash,300,5,4", "1,9,Cash,300,5,4", "ResourceShop, row 2, grade: "},
        {"Fuel", "fuelRegenTime,300000", "fuelRegenTime,0", "Fuel, fuelRegenTime: "},
        {"SeasonPass", "lengthDays,28", "lengthDays,0", "SeasonPass, lengthDays: "},
        {"NewPlayer", "gold,30", "gold,many", "NewPlayer, gold: "},
        {"NewPlayer", "roadTier,1", "roadTier,9", "NewPlayer, roadTier: "},
    };
    ASSERT_TRUE(client.Backend().CopyDatabase());
    client.Stop();
    // Ruined only after a copy was made. The refused starts below must leave that copy usable,
    // which restoredFrom shows at the end.
    ReplaceFile(client.Folder() + "/torvex.db", "no database");
    const auto change = [&](const char* sheet, const char* from, const char* to) {
        Change(sheet, [&](const std::string& line) { return Replaced(line, from, to); });
    };
    for (const Case& c : cases) {
        std::string fault = "none";
        try {
            change(c.sheet, c.was, c.is);
        } catch (const Error& error) {
            fault = error.what();
        }
        EXPECT_EQ(fault.substr(0, std::strlen(c.fault)), c.fault);
        // Puts the sheet back, or this fault would also stop the next case.
        std::filesystem::copy_file(std::string(TORVEX_SOURCE "/content/tables/") + c.sheet + ".csv",
                                   client.tables + "/" + c.sheet + ".csv",
                                   std::filesystem::copy_options::overwrite_existing);
    }
    // From here on a wrong cell must not throw. The flag is shared by the whole program, so it has
    // to be set back for the tests that follow.
    Debug::isDebugBuild = false;  // as in a released game
    change("LadderEvents", "", "");
    const int32_t ladders = Sync()->ladderEvents.Count();
    change("LadderEvents", ",Tier D car,", ",Tier Q car,");
    change("CarDates", "T08:00:00Z", "in the morning");
    change("CarDates", ",28,21,", ",four weeks,21,");
    change("Offers", "Standard", "Standart");
    change("StoreProducts", "car_quill,", "car_quil,");
    change("OfferDrops", ",Cash,", ",Cish,");
    change("LiveConfig", "ShopDailyRewardPriority,101", "ShopDailyRewardPriority,high");
    // Taken before the extra comma below, which costs all offers, so the last checks see what
    // single wrong cells do.
    const auto sync = Sync();
    const auto products =
        client.Ask(Api::StoreProducts, {"0123456789abcdef0123456789abcdef", "US", "en"})->products;
    change("Offers", "Welcome gift,", "Welcome gift,,");
    EXPECT_TRUE(Sync()->offers.IsEmpty()) << "a comma too many costs all of them, and nothing else";
    Debug::isDebugBuild = true;
    EXPECT_FALSE(products.empty());
    EXPECT_LT(sync->ladderEvents.Count(), ladders) << "only those with the wrong cell are missing";
    EXPECT_GT(sync->ladderEvents.Count(), 0);
    EXPECT_FALSE(sync->offers.IsEmpty());
    EXPECT_FALSE(sync->carLiveData->onSaleDates.IsEmpty());
    EXPECT_TRUE(sync->restoredFrom) << "also after starts that were refused";
}

// Above all nobody who has collected an event's prizes: his entry is looked up in the calendar.
TEST_F(ChangedTables, ABrokenSheetOfTheWeekLocksNobodyOut) {
    const auto event = OpenGhostEvent();
    client.Ask(Api::PvGRegister, {event->id, m_car, false});
    const auto offer = client.Ask(Api::PvGMatchmake, {event->id, m_car, {}});
    client.Ask(Api::PvGQuitRace, {event->id, offer->pvgEventPlayerData->bucketId, {}});
    client.Later(5 * 86'400);
    client.LogIn();
    client.Ask(Api::PvGClaimPrizes, {event->id, false});

    struct Case {
        const char *sheet, *was, *is;
    };
    // No sheet is put back, so the damage adds up: in the last case five sheets are broken at
    // once.
    const Case cases[] = {
        {"LiveEventTexts", ",", ",,"},  // first, while there are events
        {"OfferTexts", ",", ",,"},
        {"EventWeek", "PvG,Ghosts A,1,8,54", "PvG,Ghosts A,1,8,8h"},
        {"EventWeek", "Ladder A", "Ladder A,"},
        {"PvGEvents", "Ghosts A D", "Ghosts A D,"},
        {"CarDates", ",28,21,", ",28,21,,"},
    };
    Debug::isDebugBuild = false;  // as in a released game
    for (const Case& c : cases) {
        // The header passes unchanged, so the columns are still found and the fault lies in the
        // rows.
        bool isHeader = true;
        Change(c.sheet, [&](const std::string& line) {
            return std::exchange(isHeader, false) ? line : Replaced(line, c.was, c.is);
        });
        client.token = client.Ask("api/game/login_v2", R"({"locale":"DE"})")["accessToken"].As<std::string>();
        EXPECT_EQ(client.Send(Api::Sync).status, 200) << c.sheet;
    }
    Debug::isDebugBuild = true;
}

// A receipt that arrives while the offers cannot be read must get a 500, not a refusal. The same
// receipt is then presented again once the sheet is whole, and has to bring the offer.
TEST_F(ChangedTables, APaidOfferWaitsForItsSheet) {
    constexpr const char *kDevice = "0123456789abcdef0123456789abcdef",
                         *kProduct = "torvex_racing_offer_front_row";
    client.Ask(Api::DebugChangeValue, {"level", 8});
    const auto sold = client.Ask(Api::StoreBuy, {.deviceId = kDevice, .productId = kProduct});
    const StoreCreditRequest receipt{kProduct, sold->transactionId, sold->purchaseData, sold->signature};
    const auto change = [&](const char* from, const char* to) {
        Change("Offers", [&](const std::string& line) { return Replaced(line, from, to); });
    };
    Debug::isDebugBuild = false;  // as in a released game
    change("Welcome gift,", "Welcome gift,,");
    const int status = client.Send(Api::StoreCredit, receipt).status;
    change("Welcome gift,,", "Welcome gift,");
    Debug::isDebugBuild = true;
    EXPECT_EQ(status, 500) << "a refusal would give the money back";
    EXPECT_TRUE(client.Ask(Api::StoreCredit, receipt)->claimOfferResponse);
}

// Unlike the offer above, this product has lost its quantity in a sheet that can otherwise be
// read. The answer is a final refusal, 409 and not 500.
TEST_F(ChangedTables, APaidPackThatHasBecomeEmptyIsRefused) {
    constexpr const char *kDevice = "0123456789abcdef0123456789abcdef", *kProduct = "torvex_racing_cash_1";
    const auto sold = client.Ask(Api::StoreBuy, {.deviceId = kDevice, .productId = kProduct});
    const StoreCreditRequest receipt{kProduct, sold->transactionId, sold->purchaseData, sold->signature};
    Debug::isDebugBuild = false;  // as in a released game
    Change("StoreProducts", [](const std::string& line) { return Replaced(line, "Cash,12000", "Cash,"); });
    Debug::isDebugBuild = true;
    EXPECT_EQ(client.Send(Api::StoreCredit, receipt).status, 409) << "so the store gives the money back";
}

// A first tier of 9 must stop the registration and leave no player behind in it. Once the sheet is
// right, the same device has to begin in tier 1.
TEST_F(ChangedTables, NobodyBeginsInATierThatDoesNotExist) {
    constexpr const char* kDevice = "the device of a new player";
    const auto change = [&](const char* from, const char* to) {
        Change("NewPlayer", [&](const std::string& line) { return Replaced(line, from, to); });
    };
    Debug::isDebugBuild = false;  // as in a released game
    change("roadTier,1", "roadTier,9");
    // The token of SetUp's player has to go, as this is a new device. The first request brings a
    // registration token, with which the second one registers.
    client.token.clear();
    client.token = client
                       .Ask("reg/factory", R"({"appId":"a","appVersion":"1.0.00","deviceId":")" +
                                               std::string(kDevice) + "\"}")["registrationToken"]
                       .As<std::string>();
    const int status = client.Send("api/game/register", R"({"locale":"EN"})").status;
    change("roadTier,9", "roadTier,1");
    Debug::isDebugBuild = true;
    EXPECT_EQ(status, 500);
    client.LogIn(kDevice);
    EXPECT_EQ(Sync()->userTiers[0]->tierIndex, 1);
}

}  // namespace
}  // namespace torvex::backend

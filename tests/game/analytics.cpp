// What the game reports of a player who has booted, and what it keeps of that on the device.
#include "core/files.h"
#include "core/list.h"
#include "core/text.h"
#include "game/analytics/analytics_save_data.h"
#include "game/analytics/payload_blocks.h"
#include "game/base/race_analytics.h"
#include "game/data/wire/prizes.h"
#include "game/race/race_controller.h"
#include "game/synced_player.h"
#include "recorded_analytics.h"

namespace torvex::game {
namespace {

// Calls the reporting functions of Analytics and compares the events and payloads that reach the
// recorded providers. The recorder goes on collecting across a restart, so a test clears it before
// the step it is about or counts on the earlier events. What has to outlive the process, the save
// file with its counters by day and the note of a race in progress, is checked by Restart(). Races
// use static state, the payload in RaceController and the pending events in Analytics::Race, so
// StartRace sets up a race before its end is reported.
constexpr double kDay = 86'400;
const Guid kNoCrate = Guid::Parse("11111111-2222-3333-4444-555555555555").value();

class Reports : public SyncedPlayer {
protected:
    // The payload is static and would otherwise still be set when the next test begins.
    ~Reports() override { RaceController::SetRaceEventPayload(nullptr); }

    static AnalyticsSaveData& Saved() { return *Analytics::AnalyticsSaveData; }
    static std::string SavePath() { return DataFolder() + Analytics::SaveDataFilePath; }
    // The race is the same for each kind; the kind only picks the setup, and with it the names of
    // the events. Recording is cleared before the setup, so a test sees this race alone.
    void StartRace(RaceEventType kind) {
        const auto race = RaceEventPayload::ForRace("Road D Easy Money Easy 1");
        RaceController::SetRaceEventPayload(race);
        m_analytics.Clear();
        AnalyticsRaceEvent::GetAnalyticsForRaceType(kind).RaceAnalyticsSetup(race);
        Analytics::Race::RaceStart();
        App::RunFrame();  // preferences are written at its end
    }
    std::string Names() const { return Join(m_analytics.Names(), " "); }

    // Already listens while the fixture boots: EachBootSendsTheUserPropertiesOnce reads the calls
    // of that boot without doing anything first.
    RecordedAnalytics m_analytics;
};

TEST_F(Reports, EachBootSendsTheUserPropertiesOnce) {
    for (const char* provider : {"Amplitude", "Firebase"}) {
        auto updates = m_analytics.Calls(provider);
        // Keeps only updates that carry a UserId, since other properties may be set in calls of
        // their own.
        std::erase_if(updates, [](const auto& call) {
            return call.call != "SetUserProperties" || !call.payload.Find("UserId");
        });
        ASSERT_EQ(updates.size(), 1u) << provider;
        EXPECT_EQ(updates[0].Text("DaysSinceInstall"), "0");
        // Only Amplitude is told the boot time. One side has to be a std::string, as two char
        // pointers would compare addresses.
        EXPECT_EQ(updates[0].payload.Find("BootTime") != nullptr, provider == std::string("Amplitude"));
    }
}

TEST_F(Reports, NothingIsSentWithoutALogin) {
    // The fixture has already booted with a login, so that game is ended and its events are
    // dropped first.
    EndGame();
    m_analytics.Clear();
    Game::StartBoot(BootModeType::NoServerLogin);
    ASSERT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
    Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::Car,
                                  Analytics::CurrencyContextCategory::CarBuy);
    // Game code calls such functions without asking whether analytics exist, so they must do
    // nothing then.
    Analytics::FuelOut::Empty();
    EXPECT_FALSE(Analytics::Exists());
    EXPECT_TRUE(m_analytics.Calls().empty());
}

TEST_F(Reports, MoneyIsBookedOnTheContext) {
    const int cash = Cash();
    m_analytics.Clear();
    Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::Car,
                                  Analytics::CurrencyContextCategory::CarSell, "Coupe");
    GiveMoney(500, 0);
    EXPECT_EQ(Names(), "Currency.Received CurrencyGiven CurrencyBalance");
    const auto received = m_analytics.Last("Currency.Received");
    // The four texts are joined into one: 500, CarSell, Coupe, and None because the context names
    // no item id.
    EXPECT_EQ(received.Text("CurrencyAmount") + received.Text("Category") + received.Text("ItemName") +
                  received.Text("ItemID"),
              "500CarSellCoupeNone");
    EXPECT_EQ(m_analytics.Last("CurrencyBalance").Entries(), Format("Currency=Cash Balance={0}", cash + 500));

    m_analytics.Clear();
    // A negative amount is booked as spent, and the event names change with it.
    GiveMoney(-200, 0);
    EXPECT_EQ(Names(), "Currency.Spent CurrencySpent CurrencyBalance");
}

TEST_F(Reports, ARaceSendsWhatItGatheredBeforeItsEnd) {
    using Race = Analytics::Race;
    // Smash has no event for a collision with an opponent, so the one put in below must be left
    // out there.
    const std::pair<RaceEventType, const char*> kinds[] = {
        {RaceEventType::EasyMoney,
         "Race.Start Race.Boost Race.WallCollision Race.OppCollision Race.Midpoint Race.Complete"},
        {RaceEventType::Smash,
         "Smash.Race.Start Smash.Race.Boost Smash.Race.WallCollision Smash.Race.Midpoint "
         "Smash.Race.Complete"}};
    for (const auto& [kind, names] : kinds) {
        StartRace(kind);
        // Filled in another order than expected, midpoint first and boost last: the end of the
        // race decides the order in which they are sent.
        Race::PendingMidPointEvent = Race::MidPointEventData{};
        Race::PendingOpponentCollisionEvents.emplace_back();
        Race::PendingWallCollisionEvents.emplace_back();
        Race::PendingBoostEvent = Race::BoostEventData{};
        Race::RaceComplete({}, {}, {});
        EXPECT_EQ(Names(), names);
    }
    App::RunFrame();
    Restart();
    // The recorder was last cleared when the smash race started, so a second report after the
    // restart would make this 2.
    EXPECT_EQ(m_analytics.Count("Smash.Race.Complete"), 1) << "a finished race wasn't killed";
    ASSERT_EQ(Saved().RacesCompleted.size(), 1u);
    // Both races fell on one day and share one entry, which has survived the restart.
    EXPECT_EQ(Saved().RacesCompleted[0].Value, 2);
}

// One event of each group of builders, for a player who has just begun and owns one car.
TEST_F(Reports, PayloadsOfANewPlayer) {
    const Shared<CarData> car = CarDatabase::GetByModel("Halden_Coupe_1_Star");
    const std::string carId = car->Guid.ToString();
    const Shared<UserCar> owned = Garage().GetUserCar(GiveCar(car->ModelName));
    const std::string ownedId = owned->userCarId.ToString();
    const TorvexRacingUserAppProfile& profile = *analytics::Profile();
    // The block that many payloads share, though not in the same place. Money and keys are read
    // from the player, while the zeros and the full tank are what a new one has.
    const std::string balances = Format(
        "CurrentFuel=10 FuelMax=10 CashBalance={0} GoldBalance={1} BronzeKeysBalance={2} SilverKeysBalance=0 "
        "GoldKeysBalance=0 ResourceKeysBalance=0 FusionKeysBalance=0 CustomisationCreditsBalance={3} "
        "Trophies=0",
        Cash(), Gold(), profile.bronzeKeys, profile.customisationCredits);
    // Two prizes become Item1 and Item2 in the crate's payload: the cash with its amount, the car
    // with its tier letter D in place of one.
    const auto prizes = Make<Prizes>();
    prizes->cash = 250;
    prizes->userCars = {owned};

    struct Case {
        // Kept as a function so that each event is sent in the loop, after the recorder has been
        // cleared.
        std::function<void()> report;
        std::string name, entries;
    };
    const Case cases[] = {
        {[&] { Analytics::Car::Sold(owned, car); }, "Car.Sold",
         balances +
             " CarSlot1=Halden_Coupe_1_Star CarSlot2=None CarSlot3=None CarSlot4=None CarSlot5=None "
             "UserCarID=" +
             ownedId + " CarID=" + carId +
             " Model=Halden_Coupe_1_Star CarClass=Road Manufacturer=Halden Tier=D Stars=1 "
             "Upgrades=1,1,1,1,1,1"},
        {[&] {
             Analytics::CrateOpened(kNoCrate, "Box", prizes, nullptr, Analytics::CrateOpenedSource::Shop,
                                    {{"PrizeBand", "Gold"}});
         },
         "CrateOpened",
         "CrateID=" + kNoCrate.ToString() + " CrateName=Box CrateTier=None Source=Shop PrizeBand=Gold " +
             balances + " Item1ID=None Item1Type=Cash Item1Name=Cash Item1Amount=250 Item2ID=" + carId +
             " Item2Type=Car Item2Name=Halden_Coupe_1_Star Item2Amount=D"},
        {[&] { Analytics::FuelOut::Error(2, 3); }, "FuelOut.Error", balances + " Fuel=2 Cost=3"},
        {[&] { Analytics::Ads::AdWatched("Fuel", "1", "Fuel"); }, "Ad.Watched",
         balances + " Reward=Fuel AdRewardAmount=1 AdPlacement=Fuel CurrentTier=1"},
        {[&] { Analytics::Flow::AgeGateComplete("Adult"); }, "Flow.AgeGateComplete", "Age=Adult " + balances},
        {[&] { Analytics::FTUE::Upgrade(CarUpgradeType::Engine, 2); }, "Ftue.5.upgrade",
         "Model=Halden_Coupe_1_Star Manufacturer=Halden UpgradeType=Engine UpgradeLevel=2"},
        {[&] {
             Analytics::UI::ScreenOpen("Shop", {{"Tab", "Cars"}});
         },
         "Shop.Open", "Tab=Cars"},
    };
    for (const Case& c : cases) {
        m_analytics.Clear();
        c.report();
        EXPECT_EQ(m_analytics.Last(c.name).Entries(), c.entries) << c.name;
    }
}

TEST_F(Reports, ARaceThatWasKilledIsReportedByTheNextStartOnly) {
    StartRace(RaceEventType::EasyMoney);
    // Restarts in the middle of the race, so nothing has reported its end yet.
    Restart();
    EXPECT_EQ(m_analytics.Last("Race.Complete").Text("Completed"), "Killed");
    Restart();
    // Still 1 after another start: the note of the race is used up by the first report.
    EXPECT_EQ(m_analytics.Count("Race.Complete"), 1);

    // Text that breaks off in the middle, as the note of a killed race. It can't be reported, and
    // it has to be removed or each start would meet it again.
    VantorPlayerPrefs::SetString(Analytics::Race::CrashPayloadKey, "{\"Comp");
    App::RunFrame();
    Restart();
    EXPECT_EQ(m_analytics.Count("Race.Complete"), 1);
    EXPECT_FALSE(VantorPlayerPrefs::HasKey(Analytics::Race::CrashPayloadKey));
}

TEST_F(Reports, WindowsOfDaysCountTodayAndTheDaysBefore) {
    Saved().AddRaceCompleted();
    struct Case {
        int daysLater, inWeek, inMonth;
    };
    // The days add up to 6, 7, 29 and 30. A window of 7 days holds today and the six before, so
    // the race counts on day 6 and no longer on day 7; the 30 days end in the same way between 29
    // and 30.
    for (const Case& one : {Case{6, 1, 1}, {1, 0, 1}, {22, 0, 1}, {1, 0, 0}}) {
        Later(one.daysLater * kDay);
        EXPECT_EQ(Saved().RacesCompletedPastDays(7), one.inWeek);
        EXPECT_EQ(Saved().RacesCompletedPastDays(30), one.inMonth);
    }
    Restart();
    // Loading drops entries older than the longest window, while the lifetime count stays.
    EXPECT_TRUE(Saved().RacesCompleted.empty());
    EXPECT_EQ(Saved().RacesCompletedLifetime, 1);
}

TEST_F(Reports, ADamagedSaveFileIsPutAsideAndImpossibleDatesAreDropped) {
    // The 31st of February. The year lies far ahead, so the entry can't be dropped for its age,
    // only for its date.
    Saved().SpendFloat.push_back({31, 2, 2999, 5});
    Saved().AddSpend("4.99");
    Restart();
    EXPECT_EQ(Saved().SpendFloat.size(), 1u);

    ReplaceFile(SavePath(), "damaged");
    Restart();
    // Counting begins again, and this start is the first session.
    EXPECT_EQ(Saved().SessionsLifetime, 1);
    // Looks for the old content under whatever name it was put aside. Folders are ruled out before
    // reading.
    const auto isKept = [](const auto& file) {
        return file.is_regular_file() && ReadFile(file.path()) == "damaged";
    };
    EXPECT_EQ(std::ranges::count_if(std::filesystem::directory_iterator(DataFolder()), isKept), 1);

    // A price that is no number leaves Spender at 1 but enters no amount.
    Saved().AddSpend("free");
    EXPECT_EQ(Saved().Spender, 1);
    EXPECT_TRUE(Saved().SpendFloat.empty());
}

TEST_F(Reports, Benchmark) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    constexpr size_t kSamples = 2000;
    Analytics::Race::Result result;
    result.raceTimes.assign(kSamples, 12.3f);
    result.raceSpeeds.assign(kSamples, 87.6f);
    result.raceXCoords.assign(kSamples, -1234);
    result.raceZCoords.assign(kSamples, 567);
    StartRace(RaceEventType::EasyMoney);
    std::printf("Race.Complete with %zu speed samples: %.3f ms\n", kSamples,
                Measure([&] { Analytics::Race::RaceComplete(result, {}); }));

    // A year of play: entries of the last 30 days, and all that the player ever saw.
    for (int i = 0; i < 30; ++i) Saved().SpendFloat.push_back({1 + i % 28, 1, 2026, 4.99f});
    // Copies the same 30 entries into two more lists.
    Saved().Sessions = Saved().RacesCompleted = Saved().SpendFloat;
    // Adds 400 entries to each of five lists, 2000 in all, since these lists grow with all that
    // was shown.
    for (int i = 0; i < 400; ++i) {
        Saved().OfferViews.push_back({Guid::Random(), 3});
        for (auto* shown : {&Saved().PvELaddersShown, &Saved().PvGEventsShown, &Saved().SmashEventsShown,
                            &Saved().MilestoneEventsShown})
            shown->push_back({1, 1, 2026, 1, Guid::Random()});
    }
    std::printf("One write of the save file after a year of play: %.2f ms\n",
                Measure([] { Saved().Save(); }));
}

TEST_F(Reports, TheBootTimeIsSentOnceWithoutThePopups) {
    // Two popups add up to 1.5 + 2.25 = 3.75 seconds, so the time must be summed and not
    // overwritten.
    for (const double seconds : {1.5, 2.25}) {
        Analytics::Boot::OpenedPopupDuringBoot();
        Run(seconds);
        Analytics::Boot::ClosedPopupDuringBoot();
    }
    for (int i = 0; i < 2; ++i)
        Analytics::Boot::BootTime(Analytics::Boot::FirstInteractionLocation::HomeScreen);
    // The second call must send nothing, though it comes from the same place as the first.
    EXPECT_EQ(m_analytics.Count("BootTime"), 1);
    EXPECT_NEAR(std::stod(m_analytics.Last("BootTime").Text("TimeSpentInPopups")), 3.75, 0.1);
}

}  // namespace
}  // namespace torvex::game

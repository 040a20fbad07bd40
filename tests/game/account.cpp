// The profile, the list of cars, tiers and fuel.
#include <cstdio>

#include "allocations.h"
#include "core/enum_utils.h"
#include "core/events/game_event_codes.h"
#include "core/files.h"
#include "developer_page.h"
#include "game/data/races/race_database.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/live_events/smash_event_manager.h"
#include "game/player/currency_animation_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/synced_player.h"

namespace torvex::game {
namespace {

// Feeds the managers of a signed-in player with server data and checks what they store, announce
// and let the map show. A test either routes a Network_Received event with an object built by
// hand, or has a manager send a request and calls Settle() before it reads the outcome. Tiers,
// tutorial steps and live events together decide the state of a map node, and the fixture has a
// helper for each. Live events and the player's entries stay the very objects that were routed, so
// a test can move a date on its own pointer afterwards. Restart() shows what the device has kept.
constexpr const char* kCoupe = "Halden_Coupe_1_Star";
using Event = GameEventCode;
using Kind = RaceEventType;
using State = RaceEventState;

// gtest builds a new Account for each test, so the event pointers at its end are null until that
// test calls StartLiveEvents().
class Account : public SyncedPlayer {
protected:
    // TierDatabase is reached through static functions and so isn't tied to one fixture;
    // forgetting it here keeps one test's data out of the next. This runs before the destructor of
    // SyncedPlayer.
    ~Account() override { TierDatabase::Forget(); }

    static UserProfileManager& Profile() { return *Game::UserProfileManager(); }
    static UserTierManager& Tiers() { return *Game::UserTierManager(); }
    static FuelManager& Tank() { return *Game::FuelManager(); }

    // One number fills several counters: attempts go to the easy money and the ladder races,
    // bossWins to the boss races both won and attempted. Tier(CarClass::Road, 1, 2, 7) therefore
    // stands for 2 + 2 + 7 = 11 attempts and 7 wins.
    static Shared<UserTier> Tier(CarClass carClass, int32_t number, int32_t attempts = 0,
                                 int32_t bossWins = 0) {
        const auto tier = Make<UserTier>();
        tier->carClass = carClass;
        tier->tierIndex = number;
        tier->easyMoneyRacesAttempted = tier->ladderRacesAttempted = attempts;
        tier->bossRacesWon = tier->bossRacesAttempted = bossWins;
        return tier;
    }
    // Sends the complete set, so a tier missing from the list is gone afterwards. EventStates
    // needs that: a case with one tier follows one with two and expects the second to be no longer
    // held.
    static void Hold(const List<Shared<UserTier>>& tiers) {
        EventRouter::Route(Event::Network_ReceivedUserTiers, tiers);
    }
    static void CompleteTutorialUpTo(FTUEStep step) {
        const auto progress = Make<FTUEProgress>();
        progress->ftueStory = FTUEStory::MainFTUE;
        progress->lastStepStarted = progress->lastStepComplete = step;
        // A clone is received, so the object given to UpdateFTUEProgress next is not the one the
        // manager got here.
        Game::FTUEManager()->ReceiveFTUEProgress({progress.Clone()});
        Game::FTUEManager()->UpdateFTUEProgress(progress);  // races that were driven have completed more
    }

    // One that is running in the first road tier, as its manager would put it on the map.
    template <class T>
    static Shared<T> StartLiveEvent(Kind type, Event received) {
        const auto event = Make<T>();
        event->id = Guid::Random();
        event->tier = 1;
        // StateOf asks about this same slot, so the event and the question meet.
        event->slotIndex = SlotOf(type);
        event->focusOnMap = true;
        // Counted from the server's clock. The event began 100 seconds ago and ends, together with
        // its registration, 9900 seconds from now.
        event->startDate = Game::ServerUtcDateTime().AddSeconds(-100);
        event->endDate = event->registrationEndDateTime = event->startDate.AddSeconds(10000);
        // The manager keeps this object and not a copy: LiveEventsByDateLevelAndEntry moves its
        // dates later without routing it again and expects another state.
        EventRouter::Route(received, List<Shared<T>>{event});
        return event;
    }
    // The milestone event is received like the others but not remembered, as no test here changes
    // it later.
    void StartLiveEvents() {
        m_pvg = StartLiveEvent<PvGEvent>(Kind::PvG, Event::Network_ReceivedPVGEvents);
        m_ladder = StartLiveEvent<LadderEvent>(Kind::LiveLadder, Event::Network_ReceivedPVELadders);
        m_smash = StartLiveEvent<SmashEvent>(Kind::Smash, Event::Network_ReceivedSmashEvents);
        StartLiveEvent<MilestoneEvent>(Kind::Milestone, Event::Network_ReceivedMilestoneEvents);
    }
    // Takes the first slot of the type, so the type must have at least one.
    static MapSlotIndex SlotOf(Kind type) { return RaceEventTypeExtensions::GetMapSlotIndices(type).front(); }
    static State StateOf(Kind type, CarClass carClass = CarClass::Road, int32_t tier = 1) {
        return UserTierManager::GetEventState(carClass, tier, type, SlotOf(type), {});
    }

    // Held as EventBase so that events of three types fit into one vector; As<LadderEvent>() leads
    // back to the fields of a ladder.
    Shared<EventBase> m_pvg, m_ladder, m_smash;
};

// ---------------------------------------------------------------- the profile

TEST_F(Account, ChangesOfTheProfileAreAnnouncedInOrder) {
    EXPECT_EQ(Cash(), 3000);
    EXPECT_FALSE(Profile().LevelHasIncreased());
    EventLog events;
    // An equal profile in a new object announces nothing, so it is the values that are compared
    // and not the objects.
    EventRouter::Route(Event::Network_ReceivedUserProfile, Profile().UserProfile().Clone());
    EXPECT_EQ(events.Take(), "");

    // Works on a clone, because a change to the manager's own profile would leave no difference to
    // find when it is received.
    const auto richer = Profile().UserProfile().Clone();
    // Six values move by one, and one of them falls, so a loss has to be announced like a gain.
    // Trophies change first here but are announced last: the order comes from the manager.
    ++richer->trophies, ++richer->level, ++richer->xp, ++richer->goldKeys, --richer->hardCurrency1,
        ++richer->hardCurrency2;
    // The handler runs while the event is being announced and must already see 3001, so the new
    // profile has to be in place before the first announcement.
    const auto seesNewProfile =
        EventRouter::Global().Subscribe([] { EXPECT_EQ(Cash(), 3001); }, {Event::UserProfile_CashChanged});
    EventRouter::Route(Event::Network_ReceivedUserProfile, richer);
    EXPECT_EQ(events.Take(),
              "CashChanged GoldChanged GoldKeysChanged XPChanged LevelChanged TrophiesChanged");
    EXPECT_TRUE(Profile().LevelHasIncreased());

    // A number instead of a profile must be logged once and leave the last good profile standing.
    EventRouter::Route(Event::Network_ReceivedUserProfile, 17);
    EXPECT_EQ(LinesWith("expected to receive a TorvexRacingUserAppProfile."), 1);
    EXPECT_EQ(Profile().UserProfile(), richer);
}

TEST_F(Account, ASyncReportsNoLevelUp) {
    // The level goes from 1 to 1 + 2 = 3 by way of the server, which is why Settle() has to come
    // before the check.
    Profile().DebugNetworkChangeValue("level", 2);
    Settle();
    EXPECT_TRUE(Profile().LevelHasIncreased());
    Game::RetrySync();
    Settle();
    // After the sync the previous level equals the current one, 3, so there is no rise left to
    // celebrate.
    EXPECT_EQ(Profile().PreviousLevel(), 3);
}

TEST_F(Account, APrizeAddsFusionCreditsAndStaysAsItIs) {
    const auto prize = Make<ManufacturerFusionCredits>();
    prize->manufacturerId = Manufacturer::Halden;
    prize->amount = 20;
    // The same object three times gives 3 * 20 = 60. A manager that stored the first prize itself
    // and added to it would change the prize too and go 20, 40, 80.
    for (int i = 0; i < 3; ++i)
        EventRouter::Route(Event::Network_ReceivedManufacturerFusionCreditPrize, prize);
    EXPECT_EQ(Profile().GetFusionCreditsForManufacturer(Manufacturer::Halden), 60);
    // This event carries the new total and not a gain, so 60 becomes 20. It also shows that the
    // prize still holds its 20.
    EventRouter::Route(Event::Network_ReceivedManufacturerFusionCredit, prize);
    EXPECT_EQ(Profile().GetFusionCreditsForManufacturer(Manufacturer::Halden), 20);
}

TEST_F(Account, TheSocialNameIsHiddenAndShown) {
    // The call only toggles, so the first round hides the name and the second shows it again;
    // swapping the two values would break the test.
    for (const bool isHidden : {true, false}) {
        Profile().ToggleSocialName();
        Settle();
        EXPECT_TRUE(Profile().ReceivedNetworkResponse());
        EXPECT_EQ(Profile().HasFlag(TorvexRacingUserAppProfileFlags::HideSocialName), isHidden);
    }
}

TEST_F(Account, CashFromTheDeveloperPageCountsUpToTheExactNumber) {
    {
        // The braces close the page before the answer to the button is awaited.
        const OpenDeveloperPage page("Profile");
        OpenDeveloperPage::Press("+1000");
    }
    Settle();
    CurrencyAnimationManager& counts = *Game::CurrencyAnimationManager();
    // Each call of Cash() moves the count one step on, so the loop ends once the target has been
    // shown.
    std::vector<int32_t> shown;
    while (counts.CanUpdateCash()) shown.push_back(counts.Cash());
    // Stops the test if nothing was counted, since front() and back() need a filled vector.
    ASSERT_GT(shown.size(), 10u);
    EXPECT_EQ(shown.front(), 3050);
    EXPECT_EQ(shown.back(), 4000);
    // Together with the exact last value this shows that the count never overshoots 4000 and comes
    // back.
    EXPECT_TRUE(std::ranges::is_sorted(shown));

    CurrencyAnimationManager::Counter gold{2, 10000, true};
    // Counting from 10000 down to 0, a frame of 1/60 second moves 10000 / 60 = 166.67, cut to 166
    // whole gold.
    EXPECT_EQ(gold.Step(0, 1.0f / 60), 10000 - 166);
}

// ---------------------------------------------------------------- the list of cars

TEST_F(Account, TheSelectionFollowsItsCar) {
    // Index 7 lies beyond a list of three cars, so the selection has to fall back to the last of
    // them.
    VantorPlayerPrefs::SetInt("SelectedUserCarIndex", 7);
    const UserCarManager::Cars cars{MakeCar(kCoupe, 5), MakeCar(kCoupe, 1), MakeCar("", 3)};
    // Remembered before the list is received, because the manager puts it in order: the car made
    // with 5 stands first here and last afterwards.
    const Shared<UserCar> last = cars[0];
    Receive(cars);
    // The second time the manager already holds this very list. As it empties its old list when a
    // new one comes, it must notice that both are the same or it would lose all cars.
    Receive(cars);
    EXPECT_EQ(Garage().SelectedUserCar(), last);
    EXPECT_EQ(Garage().GetNumberCarsInTier(CarClass::Road, 1), 2) << "the unknown one stays, and is skipped";

    const Shared<UserCar> prize = MakeCar(kCoupe, 3);
    EventRouter::Route(Event::Network_ReceivedUserCar, prize);
    // The prize, made with 3, is sorted in at index 2, before the car made with 5. That one moves
    // from 2 to 3, and the stored index has to move with it or the selection would jump to the
    // prize.
    EXPECT_EQ(Garage().GetHeroCarIndex(prize->userCarId), 2);
    EXPECT_EQ(Garage().SelectedUserCar(), last);
    EXPECT_EQ(VantorPlayerPrefs::GetInt("SelectedUserCarIndex"), 3);
    // The new car isn't selected at once; its id is only noted for later.
    EXPECT_EQ(VantorPlayerPrefs::GetString("PendingChangSelectedCar"), prize->userCarId.ToString());

    // Four cars have the indices 0 to 3, so 4 is ignored. So is the clone in the next call: it has
    // the id of a car in the list but isn't that object.
    Garage().SetSelectedUserCar(4);
    Garage().SetSelectedUserCar(prize.Clone());
    EXPECT_EQ(Garage().SelectedUserCar(), last);

    Receive(UserCarManager::Cars::New());
    EXPECT_TRUE(cars.IsEmpty()) << "the old list is emptied";
    // The default of -1 tells a stored 0 from a key that is missing.
    EXPECT_EQ(VantorPlayerPrefs::GetInt("SelectedUserCarIndex", -1), 0);
}

TEST_F(Account, TheSelectedCarSurvivesARestart) {
    GiveCar(kCoupe);
    const Guid second = GiveCar(kCoupe);
    Garage().SetSelectedUserCar(Garage().GetUserCar(second));
    App::RunFrame();  // preferences are written at its end
    Restart();
    // The ids are compared, since the cars are new objects after a restart.
    EXPECT_EQ(Garage().SelectedUserCar()->userCarId, second);
    // A missing file reads as empty text here, so the check fails instead of the test crashing.
    EXPECT_NE(ReadFile(DataFolder() + "/user.dat").value_or("").find("SelectedUserCarIndex"),
              std::string::npos);
}

// ---------------------------------------------------------------- fuel

TEST(Fuel, PipsComeBackOverTime) {
    struct Case {
        const char* name;
        int remaining, secondsAgo;
        int expected, left;  // pips, and seconds already counted towards the next
    };
    // One pip takes 302 seconds. 700 seconds hold two of them, 604, which lifts 3 to 5 and leaves
    // 96. 10000 seconds would give 33 pips, but a tank of 10 takes only one more, and at the brim
    // no time is carried over.
    const Case cases[] = {
        {"one second short", 3, 301, 3, 301},
        {"the rest carries over", 3, 700, 5, 96},
        {"never above the tank", 9, 10000, 10, 0},
        {"a timer in the future gains nothing", 3, -500, 3, -500},
    };
    // A fixed time and an interval passed in make the sums independent of the clock and of a
    // running game.
    const DateTime now = DateTime::FromUnixSeconds(1e9);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Fuel fuel;
        fuel.remaining = c.remaining;
        fuel.max = 10;
        // A negative secondsAgo puts the timer into the future.
        fuel.timer = now.AddSeconds(-c.secondsAgo);
        FuelManager::CalculateFuelGain(fuel, now, 302);
        EXPECT_EQ(fuel.remaining, c.expected);
        // A timer that isn't set counts as 0 seconds, so a full tank may either clear its timer or
        // set it to now.
        EXPECT_EQ((now - fuel.timer.value_or(now)).TotalSeconds(), c.left);
    }
}

TEST_F(Account, ToppingUpCostsGoldAndRearmsTheHalfFuelPopup) {
    // The interval that the table of PipsComeBackOverTime reckons with.
    EXPECT_EQ(Tank().FuelRegenTime(), 302);
    Tank().DebugNetworkSetFuel(5);
    Settle();
    EXPECT_TRUE(Tank().CanShowHalfFuelPopup());
    Tank().SetCanShowHalfFuelPopup(false);

    // Both attempts raise the same counter, so 1 at the end also proves that the failed one never
    // called back.
    int successes = 0;
    // Takes the gold from 30 to 9, while filling the tank costs 10.
    GiveMoney(0, -21);
    Tank().TopUpFuel([&] { ++successes; });
    Settle();
    EXPECT_EQ(Tank().FuelRemaining(), 5) << "one gold short";
    EXPECT_EQ(Gold(), 9);

    GiveMoney(0, 1);
    Tank().TopUpFuel([&] { ++successes; });
    Settle();
    EXPECT_EQ(successes, 1);
    EXPECT_EQ(Tank().FuelRemaining(), 10);
    EXPECT_EQ(Gold(), 0);

    Tank().DebugNetworkPermanentUpgrade();
    Settle();
    EXPECT_TRUE(FuelManager::IsUpgraded());
    Tank().DebugNetworkSetFuel(6);
    Settle();
    // 6 is half of the upgraded tank of 12, but more than half of the old 10. The popup was
    // switched off above and nothing here switches it on by hand, so it has been rearmed on the
    // way.
    EXPECT_TRUE(Tank().CanShowHalfFuelPopup()) << "6 of 12";
}

// ---------------------------------------------------------------- tiers

TEST_F(Account, OneTierAgainstAWholeSet) {
    EventLog events;
    // Tier 3 stands before tier 1 on purpose: a whole set is put in order when it arrives, so 3 is
    // the current tier all the same.
    Hold({Tier(CarClass::Road, 3, 1), Tier(CarClass::Road, 1, 2, 7)});
    EXPECT_EQ(events.Take(), "TiersChanged");
    EXPECT_EQ(Tiers().GetCurrentTierInCarClass(CarClass::Road), 3);
    // Tier 3 brings 1 + 1 attempts and tier 1 brings 2 + 2 + 7, which makes 13.
    EXPECT_EQ(Tiers().TotalNumRacesAttempted(), 13);
    // Tier 3 is already held, so it is replaced and not added: the wins become 7 + 1 = 8 and no
    // unlock is noted.
    EventRouter::Route(Event::Network_ReceivedUserTier, Tier(CarClass::Road, 3, 1, 1));
    EXPECT_EQ(events.Take(), "TierChanged");
    EXPECT_EQ(Tiers().TotalNumRacesWon(), 8);
    EXPECT_FALSE(VantorPlayerPrefs::HasKey("UnlockedNewTier"));

    // A single new tier goes to the end of the list without sorting, so the current tier drops
    // from 3 to 2. Road was held before, which is why no new car class is noted.
    EventRouter::Route(Event::Network_ReceivedUserTier, Tier(CarClass::Road, 2));
    EXPECT_EQ(Tiers().GetCurrentTierInCarClass(CarClass::Road), 2) << "the last of the list";
    EXPECT_FALSE(VantorPlayerPrefs::HasKey("UnlockedNewCarClass"));

    EventRouter::Route(Event::Network_ReceivedUnlockedUserTiers,
                       List{Tier(CarClass::OffRoad, 1), Tier(CarClass::Italy, 1)});
    // The first of the three comes from road tier 2 above, since Take() was last called before it.
    EXPECT_EQ(events.Take(), "TierAdded TierAdded TierAdded");
    EXPECT_TRUE(VantorPlayerPrefs::GetBool("UnlockedNewCarClass") &&
                VantorPlayerPrefs::GetBool("UnlockedNewTier"));
    // There is one place for the newest unlock, so the last tier of the list, Italy, overwrites
    // off-road.
    EXPECT_EQ(VantorPlayerPrefs::GetInt("UnlockedNewTierClass"), static_cast<int>(CarClass::Italy));
    EXPECT_EQ(VantorPlayerPrefs::GetInt("UnlockedNewTierIndex"), 1);
    EXPECT_TRUE(Tiers().GetCarClassCarLadderEvent(CarClass::OffRoad, Kind::BossLadder)->GetCurrentRound());
}

TEST_F(Account, CampaignsEndAndOpen) {
    const auto road = List<Shared<UserTier>>::New();
    for (int32_t tier = 1; tier <= 5; ++tier) road.Add(Tier(CarClass::Road, tier));
    // Read from the tier's data, so the test still holds when the number of bosses changes.
    const int32_t bosses = TierDatabase::Get(CarClass::Road, 5)->BossEvents.Count();
    for (const int32_t wins : {2, 3, bosses}) {
        // Changes the tier inside the list and sends the list again. Two wins open nothing, three
        // open the tracks and laps, and only the full number ends the campaign and offers the
        // super boost.
        road.Last()->bossRacesWon = wins;
        Hold(road);
        EXPECT_EQ(Tiers().IsTracksAndLapsCampaignUnlocked(), wins >= 3);
        EXPECT_EQ(Tiers().IsCampaignCompleted(), wins == bosses);
        EXPECT_EQ(Tiers().IsSuperBoostAvailableForTier(CarClass::Road, 5), wins == bosses);
    }
    EXPECT_NE(Tiers().GetSuperBoostProductIDForTier(CarClass::Road, 5), "");
    EXPECT_EQ(Tiers().GetSuperBoostProductIDForTier(CarClass::OffRoad, 1), "");
}

TEST_F(Account, TheLadderOpensAfterOneEasyMoneyRace) {
    EXPECT_EQ(StateOf(Kind::EasyMoney), State::Unlocked);
    EXPECT_EQ(StateOf(Kind::Ladder), State::Pin);
    // This overload answers Unlocked, given true, from the same counters that gave Pin one line
    // before.
    EXPECT_EQ(UserTierManager::GetEventState(CarClass::Road, 1, Kind::Ladder, true), State::Unlocked);
    EXPECT_TRUE(VantorPlayerPrefs::GetBool("UserTierIntroduced_Road_1_EasyMoney"));

    Tiers().DebugNetworkSetTierCounters(CarClass::Road, 1, Kind::EasyMoney, 0, 1, kQuiet);
    Settle();
    EXPECT_EQ(StateOf(Kind::Ladder), State::Unlocked);
    // Being open and being introduced are kept apart, and asking for the state above hasn't marked
    // the ladder as introduced.
    EXPECT_FALSE(UserTierManager::IsEventIntroduced(CarClass::Road, 1, Kind::Ladder))
        << "it gets its animation";
}

TEST_F(Account, EventStates) {
    struct Case {
        const char* name;
        List<Shared<UserTier>> tiers;
        Kind type;
        State expected;
        // Applies only where a row leaves the step out. A {} in the table is not this default but
        // the zero value of FTUEStep.
        FTUEStep tutorial = FTUEStep::FirstBossRaceAvailable;
        CarClass carClass = CarClass::Road;
        int32_t tier = 1;
    };
    const auto road = [](int32_t bossWins) { return List{Tier(CarClass::Road, 1, 1, bossWins)}; };
    // Tier 1 has a single boss win here, far below the thresholds, so whatever opens in it does so
    // because tier 2 is held.
    const List twoTiers{Tier(CarClass::Road, 1, 1, 1), Tier(CarClass::Road, 2, 1, 7)};
    // The live events come in pairs, one on each side of a threshold: 3 boss wins for smash, 4 for
    // the live ladder, 5 for ghosts and 6 for the milestone. The row for the boss lesson has 6
    // wins, so that only the tutorial can hold smash back.
    const Case cases[] = {
        {"no boss before the ladder lesson", road(0), Kind::Boss, State::Pin, FTUEStep::DailyReward},
        {"the boss after it", road(0), Kind::Boss, State::Unlocked, FTUEStep::LadderIntroduction},
        {"no live event before the boss lesson", road(6), Kind::Smash, State::Pin,
         FTUEStep::LadderIntroduction},
        {"smash at 2 wins", road(2), Kind::Smash, State::Pin},
        {"smash at 3", road(3), Kind::Smash, State::Unlocked},
        {"live ladder at 3", road(3), Kind::LiveLadder, State::Pin},
        {"live ladder at 4", road(4), Kind::LiveLadder, State::Unlocked},
        {"ghosts at 4", road(4), Kind::PvG, State::Pin},
        {"ghosts at 5", road(5), Kind::PvG, State::Unlocked},
        {"milestone at 5", road(5), Kind::Milestone, State::Pin},
        {"milestone at 6", road(6), Kind::Milestone, State::Unlocked},
        {"a second tier lifts the thresholds", twoTiers, Kind::Milestone, State::Unlocked},
        {"the daily race needs boss wins", road(0), Kind::Daily, State::Locked},
        {"and opens with them", road(7), Kind::Daily, State::Unlocked},
        {"it moves on to a higher tier", twoTiers, Kind::Daily, State::Hidden},
        {"a tier that isn't held", road(7), Kind::Boss, State::Pin, FTUEStep::FirstBossRaceAvailable,
         CarClass::Road, 2},
        {"off-road opens with its daily race",
         road(7),
         Kind::DailyClass,
         State::Unlocked,
         {},
         CarClass::OffRoad},
        {"not with its ladder", road(7), Kind::Ladder, State::Pin, {}, CarClass::OffRoad},
        {"laps while they are locked", road(7), Kind::Ladder, State::Pin, {}, CarClass::TracksAndLaps, 3},
        {"laps once a tier is held",
         {Tier(CarClass::TracksAndLaps, 3)},
         Kind::Ladder,
         State::Unlocked,
         {},
         CarClass::TracksAndLaps,
         3},
    };
    // All four live events run in road tier 1 before the first case, so wins and lessons alone
    // decide the rows about them.
    StartLiveEvents();
    for (const Case& c : cases) {
        // Tiers and tutorial are set anew for each row, as the manager still has those of the row
        // before.
        Hold(c.tiers);
        CompleteTutorialUpTo(c.tutorial);
        // Names are compared so that a failure prints a readable state.
        EXPECT_EQ(NameOf(StateOf(c.type, c.carClass, c.tier)), NameOf(c.expected)) << c.name;
    }
    // The last row left the tutorial at the zero step.
    CompleteTutorialUpTo(FTUEStep::FirstBossRaceAvailable);
    const auto italy = Tier(CarClass::Italy, 1);
    Game::LiveConfigVars()->ItalyLadderEnabled = "false";
    EXPECT_EQ(StateOf(Kind::Ladder, CarClass::Italy), State::Hidden);
    // The same tier object is sent twice. With no daily race attempted its boss is Pin, with one
    // it is Unlocked, though its easy money and ladder counters stay at 0.
    for (const int32_t races : {0, 1}) {
        italy->dailyClassRacesAttempted = races;
        Hold({Tier(CarClass::Road, 1, 1, 7), italy});
        EXPECT_EQ(NameOf(StateOf(Kind::Boss, CarClass::Italy)), races ? "Unlocked" : "Pin")
            << "the daily race opens the others then";
    }
}

TEST_F(Account, LiveEventsByDateLevelAndEntry) {
    StartLiveEvents();
    // Six boss wins meet the threshold of each live event, so from here on only dates, level and
    // entry matter.
    Hold({Tier(CarClass::Road, 1, 1, 6)});
    CompleteTutorialUpTo(FTUEStep::FirstBossRaceAvailable);
    const DateTime past = Game::ServerUtcDateTime().AddSeconds(-1);
    EXPECT_EQ(UserTierManager::GetFirstActiveGlobalEventTierAndCarClass(Kind::PvG, SlotOf(Kind::PvG))->tier,
              1);

    // The end of registration closes the ghost race but not smash; the events themselves still
    // run.
    m_pvg->registrationEndDateTime = m_smash->registrationEndDateTime = past;
    EXPECT_EQ(StateOf(Kind::PvG), State::Pin);
    EXPECT_FALSE(UserTierManager::GetFirstActiveGlobalEventTierAndCarClass(Kind::PvG, SlotOf(Kind::PvG)));
    EXPECT_EQ(StateOf(Kind::Smash), State::Unlocked) << "needs no registration";
    m_smash->endDate = past;
    EXPECT_EQ(StateOf(Kind::Smash), State::Locked);
    // The player is at level 1, so the ladder is now out of his reach.
    m_ladder->minPlayerLevel = 2;
    EXPECT_EQ(StateOf(Kind::LiveLadder), State::Pin);

    // Once he has entered, the required level no longer keeps him out.
    const auto entry = Make<LadderEventPlayerData>();
    entry->eventId = m_ladder->id;
    entry->endDateTime = m_ladder->endDate;
    EventRouter::Route(Event::Network_ReceivedPVELaddersPlayerData, List{entry});
    // A state is asked for once per node of a map, so the question must not allocate memory.
    // SlotOf is part of what is counted.
    const int before = Allocations();
    EXPECT_EQ(StateOf(Kind::LiveLadder), State::Unlocked);
    EXPECT_EQ(Allocations(), before);
    // The event itself still runs; the end date in the player's own entry decides for someone who
    // has entered.
    entry->endDateTime = past;
    EXPECT_EQ(StateOf(Kind::LiveLadder), State::Locked);
}

TEST_F(Account, EachLiveEventIsFocusedOnce) {
    StartLiveEvents();
    // Five wins open ghosts, live ladder and smash but not the milestone, which needs six.
    Hold({Tier(CarClass::Road, 1, 1, 5)});
    CompleteTutorialUpTo(FTUEStep::FirstBossRaceAvailable);
    std::vector<Shared<EventBase>> shown;
    // The choice is made by the refresh and only read by the getter, so the two belong together in
    // this order.
    const auto focused = [&] {
        Tiers().RefreshEventToFocus(shown);
        return Tiers().GetEventToFocus();
    };
    EXPECT_FALSE(focused()) << "no sign shows one";
    shown = {m_pvg, m_ladder, m_smash};
    EXPECT_EQ(focused(), m_pvg);
    UserTierManager::SetLastLiveEventFocused(CarClass::Road, 1, Kind::PvG, m_pvg->slotIndex, m_pvg->id);
    EXPECT_EQ(focused(), m_ladder);

    const auto entry = Make<LadderEventPlayerData>();
    entry->eventId = m_ladder->id;
    entry->endDateTime = m_ladder->endDate;
    EventRouter::Route(Event::Network_ReceivedPVELaddersPlayerData, List{entry});
    // Entering the ladder is enough to pass it over; it was never marked as focused.
    EXPECT_EQ(focused(), m_smash);
    // Registration now ended 100 seconds ago. Smash would still be Unlocked on the map, but it
    // isn't worth a focus any more.
    m_smash->registrationEndDateTime = m_smash->startDate;
    EXPECT_FALSE(focused()) << "the milestone isn't open yet";

    UserTierManager::ClearFocusedLiveEvents();
    // Forgetting the marks brings back the ghost race alone: the ladder is still entered and smash
    // still closed.
    EXPECT_EQ(focused(), m_pvg);
}

TEST_F(Account, DevelopersSeeAndEnterRunningEvents) {
    StartLiveEvents();
    m_smash->name = "Pie Panic";
    m_ladder->name = "Gravel Week";
    m_ladder.As<LadderEvent>()->totalRungs = 9;
    const auto entry = Make<LadderEventPlayerData>();
    entry->eventId = m_ladder->id;
    entry->endDateTime = m_ladder->endDate;
    // Rungs count from 0, so 3 is shown as "4/9".
    entry->rung = 3;
    EventRouter::Route(Event::Network_ReceivedPVELaddersPlayerData, List{entry});

    const OpenDeveloperPage page("Smash Events");
    OpenDeveloperPage::Press("Pie Panic:");
    EXPECT_TRUE(OpenDeveloperPage::Shows("Event not played yet."));
    OpenDeveloperPage::Press("Skip Purchase");
    // Gives the request a second to go out before the recorded paths are counted.
    Run(1);
    EXPECT_EQ(std::ranges::count(m_seen, "debug/api/game/smash/skippurchase", &Seen::path), 1);
    DeveloperPanel::Open("Ladder Events");
    App::RunFrame();
    App::RunFrame();
    OpenDeveloperPage::Press("Gravel Week:");
    EXPECT_TRUE(OpenDeveloperPage::Shows("Current rung 4/9"));

    // The slot is changed and the list routed again, so that the page lists the event under the
    // hub.
    m_pvg->slotIndex = MapSlotIndex::Hub;
    EventRouter::Route(Event::Network_ReceivedPVGEvents, List{m_pvg.As<PvGEvent>()});
    Hold({Tier(CarClass::Road, 1, 1, 5)});
    DeveloperPanel::Open("Tiers");
    App::RunFrame();
    App::RunFrame();
    const char* const event = "Road tier 1, map slot index Hub";
    // Each pair names a fold and a row inside it, and that row is the next fold, so the order
    // can't change. The four spaces belong to the label.
    for (const auto& [title, content] :
         {std::pair{"Road:", "T1:"}, {"T1:", "PvG"}, {"PvG", "    Hub"}, {"    Hub", event}})
        OpenDeveloperPage::Unfold(title, content);
    EXPECT_TRUE(OpenDeveloperPage::Shows(event));
    EXPECT_EQ(LinesWith("contains a TierEvents dictionary"), 0);
}

TEST_F(Account, TheHubFocusesAnEventOnceAlsoAfterARestart) {
    // Five boss wins, the threshold for ghosts, so only the entry criteria can hold the event
    // back.
    Hold({Tier(CarClass::Road, 1, 1, 5)});
    CompleteTutorialUpTo(FTUEStep::FirstBossRaceAvailable);
    const auto event = Make<PvGEvent>();
    event->id = Guid::Random();
    event->tier = 1;
    event->slotIndex = MapSlotIndex::Hub;
    event->focusOnMap = true;
    event->startDate = Game::ServerUtcDateTime().AddSeconds(-100);
    event->endDate = event->registrationEndDateTime = event->startDate.AddSeconds(10000);
    const auto condition = Make<LiveEventEntryCriteriaCondition>();
    condition->type = LiveEventEntryCriteriaType::CarFamily;
    condition->value = "Halden_Coupe";
    event->entryCriteria = Make<LiveEventEntryCriteria>();
    event->entryCriteria->conditions = {condition};
    const List<Shared<PvGEvent>> events{event};
    EventRouter::Route(Event::Network_ReceivedPVGEvents, events);
    const auto focused = [] {
        Game::LiveEventsManager()->RefreshHubEventToFocus();
        return Game::LiveEventsManager()->GetHubEventToFocus();
    };
    EXPECT_FALSE(focused()) << "he has no car";
    // A car of another family doesn't meet the condition on Halden_Coupe.
    Receive({MakeCar("Ridgeway_Packmule_1_Star")});
    EXPECT_FALSE(focused()) << "nor one that may enter";
    Receive({MakeCar(kCoupe)});
    EXPECT_EQ(focused(), event);
    Game::LiveEventsManager()->AddHubEventFocused(event->id);
    EXPECT_FALSE(focused());

    Restart();
    App::RunFrame();
    // Tiers, lessons, cars and events were only routed in by the test, so they have to be given
    // again. Whatever still holds the event back then must come from the device.
    Hold({Tier(CarClass::Road, 1, 1, 5)});
    CompleteTutorialUpTo(FTUEStep::FirstBossRaceAvailable);
    Receive({MakeCar(kCoupe)});
    EventRouter::Route(Event::Network_ReceivedPVGEvents, events);
    EXPECT_FALSE(focused());
    Game::LiveEventsManager()->AddHubEventFocused(Guid::Random());
    EXPECT_FALSE(focused()) << "an event that doesn't run is forgotten, and no other";
    Game::LiveEventsManager()->DestroyDataFile();
    // With the data file gone the event counts as new, which shows that nothing else was in its
    // way.
    EXPECT_EQ(focused(), event);
}

TEST_F(Account, EventsAreFetchedAnewFromTimeToTime) {
    // The next line sets the private interval to 100 seconds through the game's own reflection,
    // looked up by name and written as an int, so it depends on the field keeping both.
    LiveEventsManager& events = *Game::LiveEventsManager();
    *static_cast<int*>(events.GetType().FindField("m_eventsSyncTime")->In(&events)) = 100;
    const auto polls = [&](double seconds) {
        m_seen.clear();
        Run(seconds);
        return std::ranges::count(m_seen, "api/game/syncevents", &Seen::path);
    };
    // 90 seconds are too few. After 20 more the 100th has passed and one request has gone out.
    EXPECT_EQ(polls(90), 0);
    EXPECT_EQ(polls(20), 1);
    events.SyncWhenAllowed();
    // That request left at second 100 and the wait ends at 125, before the 30 seconds are over.
    // The next wait runs to 145 and takes in second 130.
    EXPECT_EQ(polls(15), 0) << "half a minute after the last one";
    EXPECT_EQ(polls(20), 1);
}

TEST_F(Account, TheTierPageUnlocksAllTiersUpToTheChosenOne) {
    const OpenDeveloperPage page("Tiers");
    OpenDeveloperPage::Unfold("Road:", "T4:");
    // The second text picks the tier whose button is meant.
    OpenDeveloperPage::Press("Unlock", "T4:");
    EXPECT_TRUE(RunUntil([] { return Tiers().CurrentCampaignTier() == 4; }));
    // Tier 1 must be active too, so the button hasn't just jumped to tier 4.
    EXPECT_EQ(Tiers().GetFirstActiveTier(CarClass::Road, Kind::EasyMoney, MapSlotIndex::None), 1);
    // Tier 5 isn't held, so the call is refused with a line in the log, and there is no answer to
    // wait for.
    Tiers().DebugNetworkSetTierCounters(CarClass::Road, 5, Kind::Boss, 1, 1, kQuiet);
    EXPECT_EQ(LinesWith("cannot debug set data for locked tier 5"), 1);
}

TEST_F(Account, SyncAndMapBenchmark) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    const UserCarManager::Cars cars = ManyCars(300);
    const auto tiers = List<Shared<UserTier>>::New();
    for (const Shared<TierData>& tier : TierDatabase::All())
        tiers.Add(Tier(tier->CarClass, tier->Tier, 1, 6));
    CompleteTutorialUpTo(FTUEStep::FirstBossRaceAvailable);
    // Each round receives a clone, because the manager empties the list it held before; with one
    // list for all rounds it would get the same one again.
    std::printf("take in a sync with 300 cars and all tiers %8.2f ms   (aim: under 5 ms)\n", Measure([&] {
                    Receive(cars.Clone());
                    Hold(tiers);
                    Tiers().UpdateEventsIntroduced();
                }));

    // Started only now, so the sync is measured without live events and the map with them.
    StartLiveEvents();
    std::printf("the states of all nodes of all maps %8.2f ms   (aim: under 1 ms)\n", Measure([] {
                    for (const Shared<TierData>& tier : TierDatabase::All())
                        for (const Kind type : RaceEventUtils::kRaceEventTypes())
                            for (const MapSlotIndex slot : RaceEventTypeExtensions::GetMapSlotIndices(type))
                                UserTierManager::GetEventState(tier->CarClass, tier->Tier, type, slot, {});
                }));
}

}  // namespace
}  // namespace torvex::game

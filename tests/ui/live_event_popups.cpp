// Live events by touch: entering them, buying tickets, and a race that costs one.
#include "backend/recorded_drives.h"
#include "core/events/game_event_codes.h"
#include "developer_page.h"
#include "engine/uikit/screens/navigation.h"
#include "engine/uikit/widgets/screen_image_loader.h"
#include "game/base/login_manager.h"
#include "game/cars/car_controller.h"
#include "game/data/api/sync.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/shortfall_data.h"
#include "platform/ads/house_adverts.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/cars/car_card.h"
#include "ui/ghost_events/leaderboard.h"
#include "ui/ghost_events/people.h"
#include "ui/ghost_events/prizes.h"
#include "ui/ghost_events/race_popup.h"
#include "ui/kit/palette.h"
#include "ui/live_events/event_samples.h"
#include "ui/live_events/event_top_bar.h"
#include "ui/map/race_event_element.h"
#include "ui/milestones/race_popup.h"
#include "ui/milestones/races_list.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

// Plays through live events by touch in a booted sample game: ladders, milestone events and ghost
// events. Each test starts on the world map, opens an event's popup on sample data, taps its way
// on by node paths and compares what the screens show with what the event managers hold. Answers
// come over frames, so a tap whose effect depends on one is followed by RunUntil() before the next
// step. The fixtures further down build on this one: one starts at the choice of a ghost rival,
// one lets syncs arrive in the middle of a request, and one plays whole events to their end.
class LiveEventPopups : public SampleGame {
protected:
    void SetUp() override {
        SampleGame::SetUp();
        Boot("mid");
        ASSERT_TRUE(Show("WorldMapScreen"));
        Run(1);
    }
    // The event that the popup shows.
    Shared<EventBase> ShowEvent(PopupNames popup, LiveEventType type, bool isEntered) {
        // The sample holds the event and the player's data together, and the popup gets the same
        // object that is read below. The check against the manager makes sure that the sample and
        // the manager agree on whether the player has entered.
        const Value data = SampleOfEvent(type, isEntered);
        Navigation::OpenPopup(popup, data);
        Run(1);
        const Shared<EventBase> event = data.As<Shared<LiveEventRacePopupData>>()->m_event;
        EXPECT_EQ(LiveEventsManager::GetEventManager(type)->IsRegisteredForEvent(event), isEntered);
        return event;
    }
    // Asks the manager for the event's entry criteria and lets their evaluation pick the car.
    // Without a car that meets them, the Race button leads to the choice of a car and not on to
    // the race.
    static void SelectCarFor(const Shared<EventBase>& event) {
        const Guid criteria = LiveEventsManager::GetEventManager(event)->PreEntryCriteriaIDForEvent(event);
        Game::UserCarManager()->SetSelectedUserCar(LiveEventUtil::EvaluateEntryCriteria(criteria, true).car);
    }
    // Enters an event with the best car for it, and goes on to the choice of a rival or to the race.
    Shared<EventBase> EnterAndRace(PopupNames popup, LiveEventType type) {
        const auto event = ShowEvent(popup, type, false);
        SelectCarFor(event);
        const std::string path = NameOf(popup);
        Tap(path + "/Enter");
        // The Race button appears only after the entry has been answered, so tapping it straight
        // after Enter would miss it.
        EXPECT_TRUE(RunUntil([&] { return IsShown(path + "/Buttons/Race"); }));
        Run(1);
        Tap(path + "/Buttons/Race");
        return event;
    }
    void WaitForRace() {
        // The controller exists before the race begins; a start time above 0 tells that it is
        // running.
        const auto isRacing = [] {
            return RaceController::Exists() && RaceController::Get()->RaceStartTime > 0;
        };
        ASSERT_TRUE(RunUntil(isRacing, 100'000));
        // Callers go on to read OpponentCars.front(), so there must be a rival.
        ASSERT_EQ(RaceController::Get()->OpponentCars.size(), 1u);
    }
    // Looks up the player's entry again at each call, so polling it sees what the manager holds at
    // that moment.
    static int Tickets(const Shared<EventBase>& event) {
        return LiveEventUtil::NumTicketsForEvent(
            event, LiveEventsManager::GetEventManager(event)->GetPlayerDataForEvent(event));
    }
    static int Gold() { return Game::UserProfileManager()->Balance(Currency::Type::Gold); }
};

TEST(EventCountdowns, RunToTheNextMomentThatMattersToThePlayer) {
    using enum LocalisationKeys;
    struct Case {
        const char* name;
        int hour;
        bool isRegistered;
        LocalisationKeys label;
        int hoursLeft;
    };
    // Entry is open from hour 10 to 20 and the event ends at 30. Who hasn't entered counts down to
    // the start (10 - 7 = 3) and then to the close of entry (20 - 10 = 10), which is 0 once
    // missed. Who has entered counts to the end: 30 - 21 = 9. At 31 the result is 0 and not -1.
    const Case cases[] = {
        {"before it can be entered", 7, false, STARTS_IN, 3},
        {"from its start", 10, false, ENDS_IN, 10},
        {"too late to enter", 21, false, ENDS_IN, 0},
        {"entered", 21, true, ENDS_IN, 9},
        {"over", 31, true, ENDS_IN, 0},
    };
    // Any base would do, because only differences between the moments are compared.
    const DateTime midnight{1'000'000};
    const auto at = [&](int hour) { return midnight.AddSeconds(hour * 3600); };
    EventBase event;
    event.registrationStartDateTime = at(10);
    event.registrationEndDateTime = at(20);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto [label, left] = EventCountdown::Of(event, c.isRegistered, at(30), at(c.hour));
        EXPECT_EQ(label, c.label);
        EXPECT_EQ(left.TotalSeconds(), c.hoursLeft * 3600);
    }
}

TEST_F(LiveEventPopups, EnteringTurnsTheButtonIntoARace) {
    const auto event = ShowEvent(PopupNames::MilestoneEventRacePopup, LiveEventType::Milestone, false);
    EXPECT_FALSE(IsShown("MilestoneEventRacePopup/Buttons/Race"));
    Tap("MilestoneEventRacePopup/Enter");
    ASSERT_TRUE(RunUntil([] { return IsShown("MilestoneEventRacePopup/Buttons/Race"); }));
    EXPECT_FALSE(IsShown("MilestoneEventRacePopup/Enter"));
    EXPECT_EQ(Tickets(event), event->maxTickets);
}

TEST_F(LiveEventPopups, ALadderIsRacedWithACarOfItsTier) {
    const auto event = ShowEvent(PopupNames::PvELadderRacePopup, LiveEventType::Ladder, true);
    // Selects each car of a wrong tier in turn, so the last of them stays selected. The Race
    // button must then open the choice of a car.
    for (const Shared<UserCar>& car : Game::UserCarManager()->UserCars())
        if (CarDatabase::GetByGUID(car->carId)->Tier != event->tier)
            Game::UserCarManager()->SetSelectedUserCar(car);
    Tap("PvELadderRacePopup/Buttons/Race");
    EXPECT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::CarSelectPopup));
}

TEST_F(LiveEventPopups, AFinishedLadderAsksForNoTicket) {
    const auto sample = SampleOfEvent(LiveEventType::Ladder, true).As<Shared<LiveEventRacePopupData>>();
    // A rung equal to the total means that every rung is behind the player. It is set before the
    // popup opens, so the first drawing already has to show Done in place of the ticket price.
    sample->m_playerData.As<LadderEventPlayerData>()->rung = sample->m_event.As<LadderEvent>()->totalRungs;
    Navigation::OpenPopup(PopupNames::PvELadderRacePopup, sample);
    Run(1);
    EXPECT_TRUE(IsShown("PvELadderRacePopup/Buttons/Race/Done"));
    EXPECT_FALSE(IsShown("PvELadderRacePopup/Buttons/Race/Ticket"));
}

TEST_F(LiveEventPopups, ThatTicketsDontComeBackIsSaidBeforeTheEntry) {
    const auto sample = SampleOfEvent(LiveEventType::Ladder, false).As<Shared<LiveEventRacePopupData>>();
    // Regeneration gives tickets by time and refill sells them for gold. With both off there is no
    // way to get another one, and the popup has to say so although the player hasn't entered yet.
    sample->m_event->disableTicketRegen = sample->m_event->disableTicketRefill = true;
    Navigation::OpenPopup(PopupNames::PvELadderRacePopup, sample);
    Run(1);
    EXPECT_EQ(TextAt("PvELadderRacePopup/NextTicket"), "No extra tickets");
}

TEST_F(LiveEventPopups, WhoHasNoTicketBuysSomeAndRaces) {
    const auto event = ShowEvent(PopupNames::PvELadderRacePopup, LiveEventType::Ladder, true);
    // The ladder on offer depends on the week, and one without refill never gets to the purchase
    // popup.
    if (event->disableTicketRefill) GTEST_SKIP() << "This week's ladder sells no tickets.";
    SelectCarFor(event);
    const auto entry = LiveEventsManager::GetEventManager(event)->GetPlayerDataForEvent(event);
    entry->numTickets = 0;
    // With an older time here, tickets could have grown back since then and the count would not be
    // 0. The regeneration clock starts now, so the Race button has to offer a purchase.
    entry->lastTicketRefresh = Game::ServerUtcDateTime();
    Tap("PvELadderRacePopup/Buttons/Race");
    ASSERT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::LiveEventPurchaseTicketsPopup));
    const int gold = Gold();
    Tap("LiveEventPurchaseTicketsPopup/Buy");
    Tap("ConfirmationPopup/Confirm");
    ASSERT_TRUE(RunUntil([&] { return Tickets(event) == event->maxTickets; }));
    // The refill has one price, whatever number of tickets it adds, and fills the entry up to the
    // event's maximum.
    EXPECT_EQ(Gold(), gold - event->ticketRefillGoldCost);
    Run(1);

    Tap("PvELadderRacePopup/Buttons/Race");
    ASSERT_TRUE(RunUntil([] { return RaceController::Exists(); }, 100'000));
    // The ticket is gone as soon as the race exists; its result isn't waited for.
    EXPECT_EQ(Tickets(event), event->maxTickets - 1);
}

TEST_F(LiveEventPopups, AreDressedUpAtHalloween) {
    const auto tintOf = [](const std::string& path) { return NodeAt(path)->Find<Graphic>()->Tint(); };
    const Colour purple = Palette::GetColour(Palette::Key::HalloweenBackground);
    // Otherwise the calendar would decide, and the test would give different results through the
    // year.
    Game::LiveConfigVars()->OverrideHalloweenAssetsStatusUsingDates = false;  // the switch alone counts
    for (const bool isHalloween : {false, true})
        for (const auto& [popup, type] : {std::pair(PopupNames::PvELadderRacePopup, LiveEventType::Ladder),
                                          {PopupNames::MilestoneEventRacePopup, LiveEventType::Milestone}}) {
            const std::string name = NameOf(popup);
            SCOPED_TRACE(name);
            Game::LiveConfigVars()->HalloweenAssetsEnabled = isHalloween;
            ShowEvent(popup, type, true);
            // Comparing two truth values checks both directions: the band is purple at Halloween
            // and must not be purple without it.
            EXPECT_EQ(tintOf(name + "/Band") == purple, isHalloween);
            EXPECT_EQ(IsShown(name + "/Pumpkin"), isHalloween);
            const std::string art = NodeAt(name + "/Art")->Find<ScreenImageLoader>()->ImageKey();
            EXPECT_EQ(art.find("HalloweenBacking") != art.npos, isHalloween) << art;
            // The popups are destroyed, so the next round builds them anew under its own setting
            // of the switch.
            EventRouter::Route(VantorUIEventCode::DestroyAllPopups);
            Run(0.5);
        }
    // The loop ended with the switch on, so this popup opens at Halloween too; its season sign
    // must then be visible.
    ShowEvent(PopupNames::PvGEventRacePopup, LiveEventType::PvG, false);
    EXPECT_TRUE(IsShown("PvGEventRacePopup/Countdown/Season"));
    Game::LiveConfigVars()->HalloweenAssetsEnabled = false;
}

TEST_F(LiveEventPopups, GhostEventsShowWhatThePlacesWin) {
    const auto event = ShowEvent(PopupNames::PvGEventRacePopup, LiveEventType::PvG, false);
    const std::string backing =
        NodeAt("PvGEventRacePopup/Prizes/Tier")->Find<ScreenImageLoader>()->ImageKey();
    EXPECT_TRUE(backing.ends_with("PvG_Prizes_Tier_" + TierDatabase::GetString(event->tier))) << backing;
    const auto rows = NodeAt("PvGEventRacePopup/Prizes")->FindAllInChildren<PvGEventPrizesTierContainer>();
    // More than three rows are needed, or no row without a medal would be checked.
    ASSERT_GT(rows.size(), 3u);
    for (size_t row = 0; row < rows.size(); ++row)  // medals for the first three
        EXPECT_EQ(rows[row]->GetNode()->FindNode("Places/Medal")->IsActive(), row < 3);
}

TEST_F(LiveEventPopups, GhostEventsMarkWhatThePlayersPlaceWins) {
    ShowEvent(PopupNames::PvGEventRacePopup, LiveEventType::PvG, false);
    Tap("PvGEventRacePopup/Enter");
    ASSERT_TRUE(RunUntil([] { return IsShown("PvGEventRacePopup/Tabs/PrizesTab"); }));
    Tap("PvGEventRacePopup/Tabs/PrizesTab");
    EXPECT_FALSE(IsShown("PvGEventRacePopup/Standings/Leaders"));
    // Counts the prize rows that are marked as the player's own. The right answer is one, for the
    // place he holds now.
    const auto countMarks = [] {
        int marks = 0;
        const Ref<Node> panel = NodeAt("PvGEventRacePopup/PrizesPanel");
        for (const auto& row : panel->FindAllInChildren<PvGEventPrizesTierContainer>())
            marks += row->GetNode()->FindNode("You")->IsActive();
        return marks;
    };
    // The mark depends on the player's place, which comes in later than the tab opens, hence the
    // wait.
    EXPECT_TRUE(RunUntil([&] { return countMarks() == 1; }));
    // Tells the game that events have been synced while the player reads this tab. The prizes must
    // stay on show with their single mark.
    EventRouter::Route(GameEventCode::LiveEvents_SyncedEvents);
    Run(0.5);
    EXPECT_EQ(countMarks(), 1) << "the tab stays, whatever comes in";
}

// Each test starts on PvGEventOpponentSelectScreen with an entry made and a challenge under way.
// The fixture needs the blocker to be gone as well as the choice to be there, since rivals can't
// be tapped before that.
class GhostRaces : public LiveEventPopups {
protected:
    // Enters an event, and goes on until three rivals stand there.
    void SetUp() override {
        LiveEventPopups::SetUp();
        m_event = EnterAndRace(PopupNames::PvGEventRacePopup, LiveEventType::PvG);
        ASSERT_TRUE(RunUntil([] {
            return IsShown("PvGEventOpponentSelectScreen/Choice") &&
                   !IsShown("PvGEventOpponentSelectScreen/Blocker");
        }));
    }
    // Asks the manager each time and keeps no pointer, so a loop that waits for a change still
    // looks at the current record if a sync has put another in its place.
    Shared<PvGEventPlayerData> Entry() const { return Game::PVGEventManager()->PlayerDataForEvent(m_event); }
    // The race against the one with that place in the choice.
    void Race(const std::string& rival) {
        Tap("PvGEventOpponentSelectScreen/Choice/" + rival);
        // The versus view comes up after the tap on a rival, and only its own Race button starts
        // the race.
        ASSERT_TRUE(RunUntil([] { return IsShown("PvGEventOpponentSelectScreen/Versus/Race"); }, 10'000));
        Run(1);
        Tap("PvGEventOpponentSelectScreen/Versus/Race");
        WaitForRace();
    }

    Shared<EventBase> m_event;
};

TEST_F(GhostRaces, ARecordedDriveIsRacedForTrophies) {
    EXPECT_TRUE(
        NodeAt("PvGEventOpponentSelectScreen/Behind/Three")->Find<ScreenImageLoader>()->IsImageLoaded());
    const int64_t trophies = Entry()->eventTrophies;
    Race("Third");
    const Ref<RaceController> race = RaceController::Get();
    EXPECT_TRUE(race->OpponentCars.front()->IsReplayingRealGhost);
    // Winning and losing both change the trophies, so the test doesn't depend on who is faster,
    // only on the result being counted.
    EXPECT_TRUE(RunUntil([&] { return Entry()->eventTrophies != trophies; }, 100'000));
    EXPECT_TRUE(race->PlayerCar->RecordedGhost()) << "others can race it now";
}

TEST_F(GhostRaces, BothCarsStandOnTheirTiersStripe) {
    Tap("PvGEventOpponentSelectScreen/Choice/First");
    for (const std::string side : {"Own", "Rival"}) {
        const Ref<Node> card = NodeAt("PvGEventOpponentSelectScreen/Versus/" + side + "/Car");
        // The tier is read from the car that this card shows, so the test holds whichever car and
        // rival were picked.
        const int32_t tier = card->Find<CarSelectElement>()->CarData()->Tier;
        EXPECT_EQ(ResolvePath(*card, "Stripe")->Find<Image>()->Tint(),
                  Palette::GetColour(Palette::TierToMainTierKey(tier)));
    }
}

TEST_F(GhostRaces, ARivalsCardShowsHisOwnPowerAndPlace) {
    const Ref<PvGEventOpponentElement> card = First<PvGEventOpponentElement>();
    const auto data = Make<PVGRaceOpponentData>();
    data->m_opponent = Make<PvGMatchmakeOpponent>();
    data->m_car = CarDatabase::GetAllByTier(1)[0];
    // The rival's power is set 1,234 above the car's basic value, so a card that showed the car's
    // number in place of his would fail.
    data->m_opponent->pp = static_cast<float>(data->m_car->BasePP + 1'234);
    data->m_opponent->position = 7;
    card->Refresh(data, 0, nullptr, true);
    const auto text = [&](const char* path) {
        return ResolvePath(*card->GetNode(), path)->Find<Label>()->GetText();
    };
    EXPECT_EQ(text("Car/PP"), FormatAmount(data->m_car->BasePP + 1'234));
    EXPECT_TRUE(text("Who/Place").ends_with(" 7"));
}

TEST_F(GhostRaces, ACardShowsOnlyDifficultiesThatTheGameKnows) {
    const Ref<PvGEventOpponentElement> card = First<PvGEventOpponentElement>();
    const auto data = Make<PVGRaceOpponentData>();
    data->m_opponent = Make<PvGMatchmakeOpponent>();
    for (const int32_t difficulty : {INT32_MIN, -1, 0, 2, 4, INT32_MAX}) {
        SCOPED_TRACE(difficulty);
        // The cast to the field's own type lets in numbers that have no meaning for the game, such
        // as -1 or the limits of 32 bits.
        data->m_opponent->difficulty = static_cast<decltype(data->m_opponent->difficulty)>(difficulty);
        card->Refresh(data, 0, nullptr, true);
        // Of the numbers tried, 0 and 2 are known. For the others the bars must be hidden and the
        // word left empty, rather than show something made up.
        const bool isKnown = difficulty == 0 || difficulty == 2;
        EXPECT_EQ(ResolvePath(*card->GetNode(), "Stakes/Bars")->IsActive(), isKnown);
        EXPECT_EQ(ResolvePath(*card->GetNode(), "Stakes/Word")->Find<Label>()->GetText().empty(), !isKnown);
    }
}

TEST_F(GhostRaces, ADriveThatIsntAsLongAsItsCardSaysIsLeftToAComputer) {
    const backend::RecordedDrives drives("content/ghosts");
    const backend::RecordedDrive* drive = drives.Nearest("Tier1_1_CliffBeach", 1, 0);
    ASSERT_TRUE(drive);
    // With an error of 0 the card gives the drive's true length and the recording is replayed.
    // With 20 s too much the two don't match, and a computer drives in its place.
    for (const float error : {0.0f, 20.0f}) {
        const auto rival = Make<PVGRaceOpponentData>();
        rival->m_opponent = Make<PvGMatchmakeOpponent>();
        rival->m_opponent->ghostURL = LoginManager::Host() + "ghosts/" + drive->id.ToString();
        rival->m_opponent->finishTime = drive->seconds + error;
        Game::PVGEventManager()->NetworkRaceStart(m_event.As<PvGEvent>(), rival);
        // The configuration is empty until the recording has been dealt with, so its presence is
        // the sign that the decision has been made.
        ASSERT_TRUE(RunUntil([&] { return rival->m_ghostConfig.has_value(); }));
        EXPECT_EQ(rival->m_ghostConfig->ReplayAsAI(), error > 0);
    }
}

TEST_F(GhostRaces, TheSameDriveIsMetAgainForGold) {
    Race("Third");
    // A retry is a new race with a token of its own. A token that differs from this one shows that
    // the retry has been granted.
    const Guid token = RaceController::RaceEventPayload()->NetworkRaceToken;
    Run(4);
    Tap("HUD/Pause");
    Tap("PauseRacePopup/RetryForGold");
    Tap("ConfirmationPopup/Confirm");
    ASSERT_TRUE(RunUntil([&] { return RaceController::RaceEventPayload()->NetworkRaceToken != token; }));
    // The old race still has a start time above 0, so WaitForRace() would return at once for the
    // wrong race. This waits until the old one is gone or a controller stands at 0.
    ASSERT_TRUE(RunUntil(
        [] { return !RaceController::Exists() || RaceController::Get()->RaceStartTime == 0; }, 10'000));
    WaitForRace();
    Run(1);
    const CarController& rival = *RaceController::Get()->OpponentCars.front();
    EXPECT_TRUE(rival.IsReplayingRealGhost);
    // One second after the new start both cars must still be close together. A ghost that went on
    // from where it was when the player paused would be farther ahead.
    EXPECT_LT(
        glm::distance(rival.GetNode()->Position(), RaceController::Get()->PlayerCar->GetNode()->Position()),
        20);
}

TEST_F(GhostRaces, AComputerDrivesWhenTheRecordingCantBeFetched) {
    const auto answer = Request(Api::DebugForceResponse, {"ghosts", 503, "off", 0}, kQuiet);
    // The forced answer must be in place before the race asks for its recording.
    ASSERT_TRUE(RunUntil([&] { return !answer.IsWaiting(); }));
    Race("Third");
    const CarController& rival = *RaceController::Get()->OpponentCars.front();
    EXPECT_TRUE(rival.IsReplayingFakeAIGhost);
    ASSERT_TRUE(RunUntil([&] { return rival.FinishTime > 0; }, 100'000));
    const float recorded =
        RaceController::RaceEventPayload()->PVGRaceOpponents.front()->m_opponent->finishTime;
    // The ratio may be off by 0.13 either way: for a recorded 20 s the computer has to finish
    // between 17.4 and 22.6 s.
    EXPECT_NEAR(rival.FinishTime / recorded, 1, 0.13) << "the person is a match for the player, and so is it";
}

// The game was closed on the way, so the next sync tells of a race that nobody drives.
TEST_F(GhostRaces, ALostRaceIsReportedAfterTheNextSync) {
    // The challenge is already open while the player is only choosing, before any race has been
    // started.
    EXPECT_TRUE(Entry()->challengeInProgress);
    EventRouter::Route(GameEventCode::Network_SyncSucceeded);
    EXPECT_TRUE(RunUntil([&] { return !Entry()->challengeInProgress; }));
    // A race that nobody finished counts as a defeat, and trophies in an event may go below zero.
    EXPECT_LT(Entry()->eventTrophies, 0);
}

TEST_F(GhostRaces, WhoTurnsAwayFromHisRivalsIsAskedOnce) {
    const auto isAsked = [] { return ScreenManager::Get()->IsPopupOpen(PopupNames::ConfirmationPopup); };
    PressBack();
    ASSERT_TRUE(isAsked());
    // Closing the question keeps the player at the choice, and a second step back has to ask
    // again. Only confirming leads to the map, where the top bar must be back.
    Tap("ConfirmationPopup/Close");
    EXPECT_TRUE(ScreenManager::Get()->IsCurrentScreen(ScreenNames::PvGEventOpponentSelectScreen));
    PressBack();
    Tap("ConfirmationPopup/Plate/Confirm");
    EXPECT_FALSE(isAsked());
    EXPECT_TRUE(ScreenManager::Get()->IsCurrentScreen(ScreenNames::WorldMapScreen));
    EXPECT_TRUE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::TopBar));
}

TEST_F(GhostRaces, ATicketThatGrowsBackDuringAnAdvertLeavesTheAdvertsOwn) {
    const int tickets = Tickets(m_event);
    // The entry into the race used a ticket, so there has to be room for the one from the advert.
    ASSERT_LT(tickets, m_event->maxTickets);
    // Without an advert, a ticket that grows back makes the purchase needless and the popup
    // closes. While an advert runs it has to stay, or its reward would have nowhere to go.
    for (const bool watchesAdvert : {false, true}) {
        SCOPED_TRACE(watchesAdvert);
        const auto entry = Entry();
        // This empties only the game's own record; the backend still has its earlier count. The
        // refresh time is set to now, so that no ticket grows back before the test gives one.
        entry->numTickets = 0;
        entry->lastTicketRefresh = Game::ServerUtcDateTime();
        const auto data = Make<LiveEventPurchaseTicketsPopupData>();
        data->m_event = m_event;
        data->m_playerData = entry;
        Navigation::OpenPopup(PopupNames::LiveEventPurchaseTicketsPopup, data);
        ASSERT_TRUE(RunUntil([] { return VantorAds::Get()->IsRewardedVideoAvailable(); }));
        Run(2);  // the button looks once a second
        if (watchesAdvert) Tap("LiveEventPurchaseTicketsPopup/Watch");
        entry->numTickets = 1;
        Run(9);
        EXPECT_EQ(ScreenManager::Get()->IsPopupOpen(PopupNames::LiveEventPurchaseTicketsPopup),
                  watchesAdvert);
    }
    ASSERT_TRUE(First<HouseAdvertView>());
    First<HouseAdvertView>()->OnClose();
    // The backend adds the advert's ticket to its own count, and that answer replaces the made-up
    // 0 and 1. If the player had 4 at the start, the game now shows 5 and not 2.
    EXPECT_TRUE(RunUntil([&] { return Tickets(m_event) == tickets + 1; })) << "as the backend counts them";
    Run(1);
    EXPECT_FALSE(ScreenManager::Get()->IsPopupOpen(PopupNames::LiveEventPurchaseTicketsPopup));
}

// Newer records come in while a race is asked for.
class MilestoneRaces : public LiveEventPopups {
protected:
    void AfterFrame() override {
        LiveEventPopups::AfterFrame();
        // Frames also run while there is no game or manager yet, so both are checked first. Then a
        // sync is announced in every frame that an answer is awaited, the worst moment for records
        // to be replaced.
        if (Game::Exists() && Game::MilestoneEventManager() &&
            Game::MilestoneEventManager()->WaitingForNetworkResponse())
            EventRouter::Route(GameEventCode::LiveEvents_SyncedEvents);
    }
};

TEST_F(MilestoneRaces, AMilestonesRivalDrivesHisRecording) {
    const auto event = EnterAndRace(PopupNames::MilestoneEventRacePopup, LiveEventType::Milestone);
    WaitForRace();
    EXPECT_TRUE(RaceController::RaceEventPayload()->NetworkRaceToken.IsValid());
    // A player who has just entered stands at the first race of the first stage, so that level's
    // ghost tells which car the rival must have.
    const auto& level = *event.As<MilestoneEvent>()->stages[0]->levels[0];
    const CarController& rival = *RaceController::Get()->OpponentCars.front();
    EXPECT_TRUE(rival.IsReplayingRealGhost);
    EXPECT_EQ(rival.CarData->Guid, level.opponentGhost->carId);
}

TEST_F(LiveEventPopups, ARivalsCardDoesntWaitForAPictureThatNeverComes) {
    const Value data = SampleOfEvent(LiveEventType::Milestone, true);
    const auto event = data.As<Shared<LiveEventRacePopupData>>()->m_event.As<MilestoneEvent>();
    // Every level gets the flag, so it doesn't matter which of them the popup shows.
    for (const Shared<MilestoneStage>& stage : event->stages)
        for (const Shared<MilestoneLevel>& level : stage->levels) level->opponentGhost->noDecal = true;
    SelectCarFor(event);
    Navigation::OpenPopup(PopupNames::MilestoneEventRacePopup, data);
    // A missing card counts as not waiting. So the spinner must first be seen turning, or the
    // check that it stops would pass before there was a card.
    const auto isWaiting = [] {
        const auto card = First<MilestoneEventOpponentElement>();
        return card && card->GetNode()->FindNode("Spinner/Arc")->Find<Image>()->IsEnabled();
    };
    EXPECT_TRUE(RunUntil(isWaiting)) << "for a picture of the car as he has dressed it";
    EXPECT_TRUE(RunUntil([&] { return !isWaiting(); })) << "without graphics there is none";
}

TEST_F(LiveEventPopups, AFailedLeaderboardIsntHiddenByTheOldOne) {
    const auto event = ShowEvent(PopupNames::PvGEventRacePopup, LiveEventType::PvG, false).As<PvGEvent>();
    Tap("PvGEventRacePopup/Enter");
    const auto list = NodeAt("PvGEventRacePopup/Standings/Leaders")->Find<FetchedListElement>();
    ASSERT_TRUE(RunUntil([&] { return list->CurrentState() == FetchedListElement::State::Received; }));
    // An empty Leaderboard stands for a request that failed. The list received before must not
    // stay on show as if it were current, and the button that leads to the player's own row is
    // disabled with it.
    EventRouter::Route(GameEventCode::PVG_ReceivedLeaderboard,
                       List<Value>{event, PVGEventManager::Leaderboard()});
    Run(0.1);
    EXPECT_EQ(list->CurrentState(), FetchedListElement::State::NotAvailable);
    EXPECT_FALSE(NodeAt("PvGEventRacePopup/Tabs/Me")->Find<VantorButton>()->IsInteractable());
}

TEST_F(LiveEventPopups, ARaceHistoryThatDidntComeIsntCalledEmpty) {
    const auto event = ShowEvent(PopupNames::PvGEventRacePopup, LiveEventType::PvG, false).As<PvGEvent>();
    Tap("PvGEventRacePopup/Enter");
    const Ref<Label> message = NodeAt("PvGEventRacePopup/Standings/Races/Error")->Find<Label>();
    // The tab with the races isn't open yet, so the message can't be visible; only its own active
    // flag tells that the history has come.
    ASSERT_TRUE(RunUntil([&] { return message->GetNode()->IsActiveSelf(); }));
    Tap("PvGEventRacePopup/Tabs/Races");
    EXPECT_EQ(message->GetText(), Localise(LocalisationKeys::PVG_RACE_HISTORY_EMPTY_MESSAGE));
    // The same message field serves two cases: a history that came and has no races, and one that
    // didn't come. A RaceHistory without content stands for the second and has to change the text.
    EventRouter::Route(GameEventCode::PVG_ReceivedRaceHistory,
                       List<Value>{event, PVGEventManager::RaceHistory()});
    EXPECT_EQ(message->GetText(), Localise(LocalisationKeys::PVG_LEADERBOARD_ERROR_MESSAGE));
}

TEST_F(LiveEventPopups, DevelopersSeeTheEndOfAMadeUpEvent) {
    const std::tuple<const char*, const char*, PopupNames> cases[] = {
        {"PvG Events", "Show Fake PvG End Popup", PopupNames::PvGEventCompletePopup},
        {"Milestone Events", "Show Fake Milestone Complete Popup - Event Agnostic",
         PopupNames::MilestoneEventCompletePopup},
    };
    for (const auto& [name, button, popup] : cases) {
        { OpenDeveloperPage(name).Press(button); }
        Run(1);
        EXPECT_TRUE(ScreenManager::Get()->IsPopupOpen(popup)) << name;
        Navigation::CloseAllPopups();
        Run(1);
    }
}

TEST_F(LiveEventPopups, LeaderboardBenchmark) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    constexpr int kRows = 1000, kFrames = 500;
    ShowEvent(PopupNames::PvGEventRacePopup, LiveEventType::PvG, false);
    Tap("PvGEventRacePopup/Enter");
    const Ref<PvGEventLeaderboardScrollRect> list =
        NodeAt("PvGEventRacePopup")->FindInChildren<PvGEventLeaderboardScrollRect>();
    const auto isFilled = [&] { return !list->Items().empty(); };
    // The real leaderboard has to be in first; coming later, it would replace the made-up entries
    // during the measurement.
    ASSERT_TRUE(RunUntil(isFilled));
    Run(1);
    const auto entries = List<Shared<PvGLeaderboardEntry>>::New();
    while (entries.Count() < kRows) entries.Add(Make<PvGLeaderboardEntry>());
    list->Init(entries, nullptr);
    // Returns the mean time of a frame in microseconds. Scrolling covers the list in 500 frames,
    // so with 1,000 entries each frame moves on by two rows.
    const auto frames = [&](bool scrolls) {
        const Stopwatch watch;
        for (int i = 0; i < kFrames; ++i) {
            if (scrolls) list->SnapNormalized(static_cast<float>(i) / kFrames);
            App::RunFrame();
        }
        return watch.Seconds() / kFrames * 1e6;
    };
    // The first pass isn't measured; it leaves the rows made and the caches filled. The time of a
    // still list is then taken off, and what remains is the cost of scrolling alone.
    frames(true);
    const double still = frames(false);
    std::printf("%-44s %8.2f us   (live rows: %zu)\n", "two rows further on a leaderboard of 1,000",
                frames(true) - still, list->Items().size());
}

TEST_F(LiveEventPopups, AMilestoneShowsItsBestRewardOrThoseThatFit) {
    struct Case {
        const char* name;
        RewardItemData::Items rewards;
        const char* shown;  // out of the row's places
    };
    const auto of = [](RewardType type, int32_t amount) { return Make<RewardItemData>(type, amount); };
    const Guid car = CarDatabase::GetByModel("Halden_Coupe_1_Star")->Guid;
    // The expected text lists the active places, each followed by a space. A car takes the row for
    // itself and sends the gold to More. Two amounts fit, but of three only the first is shown and
    // More stands for the rest.
    const Case cases[] = {
        {"a car stands alone",
         {Make<RewardItemData>(RewardType::Car, car), of(RewardType::Gold, 100)},
         "Car More "},
        {"two amounts", {of(RewardType::Gold, 100), of(RewardType::Cash, 500)}, "First Second "},
        {"three amounts",
         {of(RewardType::Gold, 100), of(RewardType::Cash, 500), of(RewardType::XP, 5)},
         "First More "},
    };
    const auto row =
        Instantiate("MilestoneRow")->FindInChildren<MilestoneEventMilestoneRowElement>(Inactive::Too);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        row->Refresh(0, nullptr, c.rewards);
        std::string shown;
        // Asks for each place's own active flag, because the row was made outside a screen and may
        // be inactive as a whole; for the same reason it was looked up with Inactive::Too.
        for (const Ref<Node>& place : row->FindNode("Prizes")->Children())
            if (place->IsActiveSelf()) shown += place->Name() + " ";
        EXPECT_EQ(shown, c.shown);
    }
}

TEST_F(LiveEventPopups, TheRewardsOfAMilestoneStandFourToARow) {
    const auto heightFor = [this](int rewards) {
        const auto items = RewardItemData::Items::New();
        for (int i = 0; i < rewards; ++i) items.Add(Make<RewardItemData>(RewardType::Gold, 10 + i));
        Navigation::OpenPopup(PopupNames::MilestoneEventRewardsInfoPopup,
                              Make<MilestoneEventRewardsInfoPopupData>(nullptr, 1, items));
        Run(1);
        const float height = NodeAt("MilestoneEventRewardsInfoPopup/Plate")->Find<Rectangle>()->Extent().y;
        Navigation::ClosePopup(PopupNames::MilestoneEventRewardsInfoPopup);
        Run(1);
        return height;
    };
    EXPECT_FLOAT_EQ(heightFor(3), 266) << "one row and 100";
    // Nine rewards at four to a row make three rows. The two further rows add 480 - 266 = 214, or
    // 107 each.
    EXPECT_FLOAT_EQ(heightFor(9), 480);
}

TEST_F(LiveEventPopups, BenchmarkOfTheWayThroughAMilestoneEvent) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    // Works on copies of the event and of its stage, since the sample's own objects would
    // otherwise be left with 400 races.
    const auto event = SampleOfEvent(LiveEventType::Milestone, true)
                           .As<Shared<LiveEventRacePopupData>>()
                           ->m_event.As<MilestoneEvent>()
                           .Clone();
    const Shared<MilestoneStage> stage = event->stages[0].Clone();
    const Shared<MilestoneLevel> level = stage->levels[0];
    // The lists are replaced and not added to, so the count is exactly 20 by 20 whatever the
    // sample held. All entries refer to the same level and the same stage.
    stage->levels = List<Shared<MilestoneLevel>>::New();
    for (int i = 0; i < 20; ++i) stage->levels.Add(level);
    event->stages = List<Shared<MilestoneStage>>::New();
    for (int i = 0; i < 20; ++i) event->stages.Add(stage);
    const Stopwatch watch;
    const size_t rows = MilestoneEventRacesScrollRect::RowsOf(*event).size();
    std::printf("  %zu rows of 20 stages with 20 races: %.3f ms\n", rows, watch.Seconds() * 1e3);
}

// The whole of an event; without TORVEX_CAREER its middle is skipped.
class WholeEvents : public LiveEventPopups {
protected:
    // Nobody else leaves the grid.
    void AfterFrame() override {
        LiveEventPopups::AfterFrame();
        if (!RaceController::Exists()) return;
        // A rival who starts racing is put back to the intro after each frame, so he can't reach
        // the finish and the player wins.
        for (const Ref<CarController>& car : RaceController::Get()->OpponentCars)
            if (car->RaceState == CarController::eRaceState::Racing)
                car->RaceState = CarController::eRaceState::Intro;
    }
    // Returns as soon as the player's car is racing. The finish is awaited by WinAll(), which
    // watches its count of races done.
    void WinNextRace(const std::string& popup) {
        Tap(popup + "/Buttons/Race");
        const auto isRacing = [] {
            const Ref<RaceController>& race = RaceController::Get();
            return race && race->PlayerCar && race->PlayerCar->RaceState == CarController::eRaceState::Racing;
        };
        ASSERT_TRUE(RunUntil(isRacing, 100'000));
    }
    void BackToTheMap() {
        ASSERT_TRUE(Show("WorldMapScreen"));
        Run(1);
    }
    // Wins the first race and the last one. Done counts the races that are behind the player.
    void WinAll(PopupNames popup, LiveEventType type, int total, const std::function<int()>& done) {
        const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(type);
        // The sample may be part of the way through the event, so the first race is the one after
        // this number and not always number 0.
        const int first = done();
        while (done() < total) {
            const int before = done();
            const Shared<EventBase> event = ShowEvent(popup, type, true);
            // With 10 races from 0, numbers 0 and 9 are driven and 1 to 8 are moved past by the
            // manager's debug step. Both ways go through the same checks below.
            if (!std::getenv("TORVEX_CAREER") && before > first && before < total - 1) {
                manager->DebugChangeProgress(event, true);
            } else {
                // A ticket is spent on each race, and a whole event can need more of them than the
                // player holds.
                manager->DebugRefillTickets(event);
                const auto race = RaceEventsDatabase::GetRaceEventByGUID(
                    manager->GetTierEventForEvent(event)->RaceEvents.First()->RaceEventGuid);
                // The car is chosen by the criteria of this race and not of the event, so the
                // choice is made anew for each one.
                Game::UserCarManager()->SetSelectedUserCar(
                    LiveEventUtil::EvaluateEntryCriteria(race->EntryCriteriaID).car);
                Run(1);
                WinNextRace(NameOf(popup));
            }
            // Must be an ASSERT: when a race isn't counted, the loop's condition would stay true
            // and the same race would be run again without end. The next line catches a race that
            // counts twice.
            ASSERT_TRUE(RunUntil([&] { return done() != before; }, 20'000)) << "after race " << before;
            EXPECT_EQ(done(), before + 1);
            // Steps made without driving leave the player on the map, so the way back is needed
            // only after a real race.
            if (RaceController::Exists()) BackToTheMap();
        }
    }
};

TEST_F(WholeEvents, ALadderLeavesTheMapAfterItsLastRung) {
    const auto ladder =
        ShowEvent(PopupNames::PvELadderRacePopup, LiveEventType::Ladder, true).As<LadderEvent>();
    const Ref<PVELadderManager> manager = Game::PVELadderManager();
    // The player's entry disappears when the ladder is finished. That counts as all rungs done, or
    // the loop in WinAll() would have nothing to read at the end.
    const auto rung = [&] {
        const auto entry = manager->PlayerDataForEvent(ladder);
        return entry ? entry->rung : ladder->totalRungs;
    };
    WinAll(PopupNames::PvELadderRacePopup, LiveEventType::Ladder, ladder->totalRungs, rung);
    manager->NetworkCompleteLadder(
        manager->PlayerDataForEvent(ladder));  // the map asks once its time is over
    EXPECT_TRUE(RunUntil([&] { return !manager->GetEvent(ladder->id); }));
}

TEST_F(WholeEvents, MilestonesPayAllTheirStagesAtTheEnd) {
    // Recordings can't be fetched from here on, so the races don't depend on them.
    const auto answer = Request(Api::DebugForceResponse, {"ghosts", 503, "off", 0}, kQuiet);
    ASSERT_TRUE(RunUntil([&] { return !answer.IsWaiting(); }));
    const auto event =
        ShowEvent(PopupNames::MilestoneEventRacePopup, LiveEventType::Milestone, true).As<MilestoneEvent>();
    const Ref<MilestoneEventManager> manager = Game::MilestoneEventManager();
    const int total = MilestoneEventManager::GetTotalNumberOfRaces(event), gold = Gold();
    // The current race number starts at 1, so 1 less is the number of races done: 0 while the
    // first is still ahead. A finished or missing entry counts as the total.
    const auto done = [&] {
        const auto entry = manager->GetPlayerDataForEvent(event).As<MilestoneEventPlayerData>();
        return !entry || entry->hasFinished ? total
                                            : MilestoneEventManager::GetCurrentRaceNumber(event, entry) - 1;
    };
    WinAll(PopupNames::MilestoneEventRacePopup, LiveEventType::Milestone, total, done);
    EXPECT_TRUE(RunUntil([&] { return !manager->GetEvent(event->id); })) << "claimed by itself";
    EXPECT_GT(Gold(), gold);
}

TEST_F(LiveEventPopups, TheSignsOfGhostEventsTellOfTheHappyHour) {
    // Collects the kinds of race whose signs on the map carry an active mark. As a set it ignores
    // how many signs of a kind there are, and signs without the mark's node are passed over.
    const auto marked = [] {
        std::set<RaceEventType> kinds;
        for (const auto& sign : ScreenManager::Get()->GetNode()->FindAllInChildren<MapRaceEventElement>())
            if (const Ref<Node> mark = ResolvePath(*sign->GetNode(), "HappyHour"); mark && mark->IsActive())
                kinds.insert(sign->RaceEventPayload()->RaceEventType());
        return kinds;
    };
    EXPECT_EQ(marked(), std::set<RaceEventType>());
    VantorPlayerPrefs::SetBool(PVGEventManager::kTestHappyHourUI, true);
    // Nothing is tapped or reopened after the switch, so the signs on the map have to notice it by
    // themselves while frames run.
    Run(1.5);
    EXPECT_EQ(marked(), std::set{RaceEventType::PvG});
}

}  // namespace
}  // namespace torvex::game

// From the map into a race, in the running game with its backend.
#include <cstdio>

#include "backend/rules/live_events.h"
#include "core/events/game_event_codes.h"
#include "engine/render/camera.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/pointer.h"
#include "engine/uikit/screens/screen_cameras.h"
#include "engine/uikit/widgets/screen_image_loader.h"
#include "game/campaign.h"
#include "game/clubs/club_manager.h"
#include "game/data/api/sync.h"
#include "game/entry/car_choice.h"
#include "game/entry/race_facts.h"
#include "game/entry/race_popups.h"
#include "game/garage/car_data_utils.h"
#include "game/hub/frontend.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/message_popup_data.h"
#include "platform/ads/house_adverts.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/store/local_store.h"
#include "ui/entry/race_panels.h"
#include "ui/hub/top_bar.h"
#include "ui/live_events/event_logo.h"
#include "ui/map/map_avatars.h"
#include "ui/map/world_map_screen.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

using Kind = RaceEventType;
using Element = WorldMapScreen::Element;

// Fixture that plays a sample player's way from the world map into a race. A test boots a player,
// enters the map, finds a sign by its place or its event, taps it through the camera's projection
// and reads popups, fuel and attempt counts. BootAs comes first, since the other helpers read the
// game it starts. The signs belong to an open map, so At, ElementOf and TapSign need Enter or
// another way there before them. Several helpers write straight into table rows and player data,
// which is why TearDown forgets the tables.
class OnTheMap : public SampleGame {
protected:
    void TearDown() override {
        // The flag is static and two tests leave it set, so without this line the next test would
        // see a map with everything unlocked.
        WorldMapScreen::ForceAllMapElementUnlocked = false;
        SampleGame::TearDown();
        // Tests change race rows in place, such as MinPP and FuelCost. The tables are dropped once
        // the game is down, so that those numbers do not reach the next test.
        RaceEventsDatabase::Forget();
        TierDatabase::Forget();
    }
    // He knows all his races and their help.
    void BootAs(const std::string& player) {
        Boot(player);
        Await(m_preview->Prepare({.name = PopupNames::MessagePopup}));
        Game::UserTierManager()->UpdateEventsIntroduced();
        Game::LiveEventsManager()->SyncWhenAllowed();  // or new ones would come in the middle
        RunUntil([] { return Game::LiveEventsManager()->ReceivedNetworkResponse(); });
        // Records the id of each running event under its class, tier, kind and slot, so that the
        // map has no new signs to raise at the first visit. This needs the events, hence the wait
        // for the response above. Tests that want an entrance take single marks back.
        for (const Kind kind : UserTierManager::kLiveEventRaceEventTypes)
            for (const auto& event : LiveEventsManager::GetEventManager(kind)->GetUnlockedActiveEvents(true))
                UserTierManager::SetLastLiveEventIntroduced(event->carClass, event->tier, kind,
                                                            event->slotIndex, event->id);
        // A set flag would send the camera on its flight to a new tier;
        // ANewTierIsFlownToAndItsSignsRiseOneByOneOnce sets it again for that purpose.
        VantorPlayerPrefs::SetBool(UserTierManager::kUnlockedNewTierKey, false);
        for (const Kind kind : RaceEventUtils::kRaceEventTypes())
            VantorPlayerPrefs::SetBool(ShowIntroductionKey(kind), false);
    }
    // Returns as soon as the screen counts as open, which is before signs have risen or the camera
    // has come to rest, so callers run on for as long as they need. The data goes to the screen
    // and can name a race to open. A failed assertion here leaves only this helper, not the test
    // that called it.
    void Enter(const Value& data = {}) {
        Frontend::GoToScreen(ScreenNames::WorldMapScreen, data);
        ASSERT_TRUE(RunUntil([] { return ScreenManager::Get()->IsScreenOpen(ScreenNames::WorldMapScreen); }));
    }
    // The empty screen and the second that follows let the map close, so that the next Enter is a
    // new visit with its own camera start and buttons.
    void Leave() {
        Navigation::GoToScreen(ScreenNames::EmptyScreen);
        Run(1);
    }
    // Asks for the instance at each call, so no test keeps one over a Leave. The map has to be
    // open, since the result is dereferenced unchecked.
    static WorldMapScreen& Map() {
        return *ScreenManager::Get()->GetScreenInstance(ScreenNames::WorldMapScreen).As<WorldMapScreen>();
    }
    // Goes by the locator, which is the fixed place on the map, and not by the race shown there.
    // The first match wins, and there has to be one, because the iterator is dereferenced without
    // a look at the end.
    static Element At(Kind kind, int32_t tier) {
        return *std::ranges::find_if(Map().RaceElements(), [=](const Element& element) {
            return element->RaceLocator()->m_raceEventType == kind && element->RaceLocator()->m_tier == tier;
        });
    }
    // The first that stands beside the player's town.
    static Element LiveLadder() {
        const auto& elements = Map().RaceElements();
        // Live ladders have places beside several towns, and an element without a sign shows
        // nothing at its own. Null means that none stands anywhere.
        const auto ladder = std::ranges::find_if(elements, [](const Element& element) {
            return element->RaceLocator()->m_raceEventType == Kind::LiveLadder && element->Sign();
        });
        return ladder == elements.end() ? nullptr : *ladder;
    }
    // Goes by the event that an element shows at this moment, so the answer can change with the
    // car or with new player data. Elements without a race are passed over, and the event has to
    // be on the map.
    static Element ElementOf(const Shared<EventBase>& event) {
        return *std::ranges::find_if(Map().RaceElements(), [&](const Element& element) {
            return element->Race() && LiveRaceOf(*element->Race()->RaceEventPayload()).event == event;
        });
    }
    // The result holds only for the camera's present place. Take it anew after time has run, as
    // the taps below do.
    static Vector2 PixelOf(const Element& element) {
        return Vector2(Camera::Main()->ToScreen(element->Position()));
    }
    // Only the element's own point counts. A sign whose point lies just beyond the edge is out of
    // sight, even if its picture still reaches in.
    static bool IsInSight(const Element& element) {
        return Box{Vector2(0), Display::Size()}.Holds(PixelOf(element));
    }
    // All that is drawn of it, in pixels.
    static Box BoxOf(const Ref<Node>& drawn) {
        const Ref<Canvas> canvas = drawn->FindInParents<Canvas>();
        // Read from the right: world corners go back into the canvas's own space first, and from
        // there to pixels. This way one function serves signs in the world and arrows on the
        // screen.
        const Matrix4 toPixels = *canvas->ToPixels() * glm::inverse(canvas->GetNode()->WorldMatrix());
        // Starts inside out, so that the first corner sets both ends. A node without images keeps
        // this box, and since its low end is above the high end of everything, Overlap reports
        // that it touches nothing.
        Box box{Vector2(1e9f), Vector2(-1e9f)};
        for (const Ref<Image>& image : drawn->FindAllInChildren<Image>())
            for (const Vector3& corner : image->Find<Rectangle>()->WorldCorners()) {
                const Vector2 pixel(toPixels * Vector4(corner, 1));
                box = {glm::min(box.low, pixel), glm::max(box.high, pixel)};
            }
        return box;
    }
    // Two boxes are apart as soon as one axis separates them. The comparison is strict, so boxes
    // that share an edge overlap: for 0 to 10 and 10 to 20, neither low end is greater than the
    // other's high end.
    static bool Overlap(const Box& a, const Box& b) {
        return !glm::any(glm::greaterThan(a.low, b.high)) && !glm::any(glm::greaterThan(b.low, a.high));
    }
    // Exchanges the model of the selected car in memory and tells nobody. With the map already
    // open, a test has to route UserCar_SelectedCarChanged itself before the signs follow.
    static void RaceInTier(int32_t tier) {
        Game::UserCarManager()->SelectedUserCar()->carId = CarDatabase::GetAllByTier(tier).First()->Guid;
    }
    static bool CanBeTapped(const Element& element) {
        // Climbs from each control that a pointer can reach to the sign that holds it. The check
        // for a sign comes first, because a control outside all signs finds no such parent, and
        // that would equal a missing sign.
        return element->Sign() && std::ranges::any_of(Pointers::Reachable(), [&](const auto& control) {
                   return control.first->template FindInParents<WorldMapTransitionableElement>() ==
                          element->Sign();
               });
    }
    void TapSign(Kind kind, int32_t tier) { TapSign(At(kind, tier)); }
    void TapSign(const Element& element) {
        // The script takes canvas units, not pixels: on a display twice as wide as the reference,
        // pixel 800 becomes 400. The 60 units on top move the finger from the element's point to
        // the head of its sign.
        const Vector2 head = PixelOf(element) * Canvas::kReference / Display::Size() + Vector2(0, 60);
        InputScript::Play(Format("- {{tap: [{0}, {1}]}}", head.x, head.y), "");
        Run(1);
    }
    // Enters the map itself and uses tier 3, the tier that Attempts and WithinReach look at too.
    // Changes to the race's row belong before this call, so that the popup is filled from them.
    void OpenPopupOf(Kind kind) {
        Enter();
        Run(1);
        TapSign(kind, 3);
        ASSERT_TRUE(IsOpen(PopupNames::RacePopup));
    }
    static bool IsOpen(PopupNames name) { return ScreenManager::Get()->IsPopupOpen(name); }
    static int32_t Fuel() { return Game::FuelManager()->FuelRemaining(); }
    static int32_t Attempts(Kind kind) {
        return Game::UserTierManager()->GetUserTier(CarClass::Road, 3)->getNumRacesAttempted(kind);
    }
    // Whatever the tables say of the sample player's car.
    static RaceEventData& WithinReach(Kind kind) {
        // This is the shared table row, not a copy, so the change lasts until TearDown and a
        // caller may go on editing it, as the boss test does with MinPP. A MinPP of 0 lets any
        // car's power suffice, and the override of 1 is what the popup calls Medium.
        RaceEventData& race = *NextRace(kind, 3)->RaceEvent();
        race.DifficultyOverride = 1;
        race.MinPP = 0;
        return race;
    }
};

// Goes the whole way once, from the garage's race button over the help and the race popup to the
// loaded track. Fuel and attempts are read before, so that the end can prove a single start.
TEST_F(OnTheMap, ATapLeadsThroughHelpAndPopupToTheTrack) {
    BootAs("mid");
    // BootAs stored false for this key, which counts as having seen the help. With the key gone,
    // the help comes up again for this one kind.
    VantorPlayerPrefs::DeleteKey(ShowIntroductionKey(Kind::Ladder));
    const RaceEventData& race = WithinReach(Kind::Ladder);
    const int32_t fuel = Fuel(), attempts = Attempts(Kind::Ladder);
    Tap("CarScreen/Race");
    ASSERT_TRUE(RunUntil([] { return ScreenManager::Get()->IsScreenOpen(ScreenNames::WorldMapScreen); }));
    Run(1.5);
    TapSign(Kind::Ladder, 3);
    // The first press comes right after the popup has opened and must leave it open, so that a
    // hasty second tap on the sign does not skip the help. Only the next press leads on to the
    // race popup.
    Tap("RaceEventInfoPopup/Continue");
    EXPECT_TRUE(IsOpen(PopupNames::RaceEventInfoPopup)) << "too early";
    Tap("RaceEventInfoPopup/Continue");
    Run(0.5);
    ASSERT_TRUE(IsOpen(PopupNames::RacePopup));
    EXPECT_EQ(TextAt("RacePopup/Title"), "Ladder");
    EXPECT_EQ(TextAt("RacePopup/Difficulty"), "Medium");
    EXPECT_EQ(TextAt("RacePopup/Race/Fuel"), std::to_string(race.FuelCost));

    Tap("RacePopup/Race");
    EventRouter::Route(GameUIEventCode::RaceStarted, NextRace(Kind::Ladder, 3));  // a second press
    // Loading a track takes far longer than opening a popup, hence the much larger limit.
    ASSERT_TRUE(RunUntil([] { return RaceController::Exists(); }, 100'000));
    EXPECT_EQ(Scenes::Current(), race.TrackSceneName());
    // The start was asked for twice, by the button and by the routed event. One fuel cost and one
    // attempt show that the second request was dropped.
    EXPECT_EQ(Fuel(), fuel - race.FuelCost);
    EXPECT_EQ(Attempts(Kind::Ladder), attempts + 1);
}

TEST_F(OnTheMap, DraggingTheMapByASignPressesNothing) {
    BootAs("mid");
    Enter();
    RunUntil([] { return !ScreenManager::Get()->IsScreenOpen(ScreenNames::SplashScreen); });
    Run(3);
    const Element sign = At(Kind::EasyMoney, 3);
    const Vector2 before = PixelOf(sign);
    const Vector2 head = before * Canvas::kReference / Display::Size() + Vector2(0, 60);
    // The finger goes down on the sign's head, moves 60 units to the right between 0.1 and 0.5
    // seconds at the same height, and lifts at 0.6. Press and release both belong to one gesture
    // that began on a sign, which is the case that could be mistaken for a tap.
    InputScript::Play(Format("- {{press: [{0}, {1}]}}\n"
                             "- {{at: 0.1, move: [{2}, {1}], in: 0.4}}\n"
                             "- {{at: 0.6, release: true}}",
                             head.x, head.y, head.x + 60),
                      "");
    Run(1.5);
    EXPECT_GT(glm::distance(PixelOf(sign), before), 20);
    EXPECT_FALSE(ScreenManager::Get()->IsAnyPopupOpen());
    // The same sign has to answer a real tap afterwards, so the drag may not leave it dead.
    // TapSign works out the pixel again, because the map has moved.
    TapSign(Kind::EasyMoney, 3);
    EXPECT_TRUE(ScreenManager::Get()->IsAnyPopupOpen());
}

TEST_F(OnTheMap, ALiveEventsSignArrivesAndThenMovesInItsOwnWay) {
    Boot("mid");
    ASSERT_TRUE(Show("WorldMapScreen"));
    const auto sign =
        Instantiate("MapLiveEventSign", NodeAt("WorldMapScreen"))->Find<WorldMapTransitionableElement>();
    sign->Hide();
    // Set while the sign is still hidden, so the entrance has to play and report its end although
    // an idle movement is already asked for.
    sign->Find<VantorAnimatedUI>()->SetFloat("AttractState", 1);
    bool hasArrived = false;
    sign->TransitionIn([&] { hasArrived = true; });
    EXPECT_TRUE(RunUntil([&] { return hasArrived; }, 300));

    const auto kinds = DescribeEnum(EventNodeAnimationType()).Members();
    // The state is a fraction of the way through the enum: with five members, the second is 0.25
    // and the last 1. The animator's state has to bear the member's name. Member 0 is left out,
    // since it would be the value 0.
    for (size_t i = 1; i < kinds.size(); ++i) {
        sign->Find<VantorAnimatedUI>()->SetFloat("AttractState", float(i) / float(kinds.size() - 1));
        Run(0.1);
        EXPECT_EQ(sign->Find<Animator>()->State(), kinds[i].first);
    }
}

TEST_F(OnTheMap, AWeakCarOrAnEmptyTankStartsNothing) {
    BootAs("mid");
    // Raised again after WithinReach has set it to 0, so that no car of the player's is strong
    // enough. The button then shows the power that is needed in place of the fuel, and the
    // difficulty disappears.
    WithinReach(Kind::Boss).MinPP = 4321;
    WithinReach(Kind::Ladder);
    OpenPopupOf(Kind::Boss);
    EXPECT_EQ(TextAt("RacePopup/Race/Power"), "4,321");
    EXPECT_FALSE(IsShown("RacePopup/Race/Fuel"));
    EXPECT_FALSE(IsShown("RacePopup/Difficulty"));
    // The log holds what has happened since it was last taken, and a race that begins would appear
    // in it as "start". Comparing the whole text therefore also proves that nothing started.
    EntryLog log;
    Tap("RacePopup/Race");
    EXPECT_EQ(log.Take(), "MessagePopup");

    // The close is asked for again at each check, because a popup that is still opening may
    // outlast the first request.
    EXPECT_TRUE(RunUntil([] {  // it may still be opening
        Navigation::CloseAllPopups();
        return !ScreenManager::Get()->IsAnyPopupOpen();
    }));
    Run(1);
    SetFuel(0);
    TapSign(Kind::Ladder, 3);
    Tap("RacePopup/Race");
    EXPECT_EQ(log.Take(), "RacePopup OutOfFuelPopup");
}

// The race popup's close arrives while the boss speaks, and so may anything else.
TEST_F(OnTheMap, ABossSpeaksFirstAndTheRaceStartsOnce) {
    BootAs("mid");
    WithinReach(Kind::Boss);
    const int32_t attempts = Attempts(Kind::Boss);
    OpenPopupOf(Kind::Boss);
    // Routes the closing message by hand, on top of what the real close does, to imitate a message
    // that comes twice or late.
    const auto closed = [](PopupNames name) {
        EventRouter::Route(VantorUIEventCode::PopupClosed, ScreenManager::Get()->GetPopupInstance(name));
    };
    Tap("RacePopup/Race");
    Run(1);
    ASSERT_TRUE(IsOpen(PopupNames::BossPopUp));
    // While the boss speaks nothing has been sent yet; the attempt counts only once his popup is
    // gone.
    EXPECT_EQ(Attempts(Kind::Boss), attempts);

    Navigation::ClosePopup(PopupNames::BossPopUp);
    // ClosePopup has just ended the speech, and this reports the same close once more. Exactly one
    // more attempt below shows that the second message starts no second race.
    closed(PopupNames::BossPopUp);
    Run(1);
    EXPECT_EQ(Attempts(Kind::Boss), attempts + 1);
}

// All bosses of the tier are beaten, and the one try at the last one's car without the boost is lost.
TEST_F(OnTheMap, TheLastBossWaitsWithHisCarForASuperBoost) {
    BootAs("mid");
    const Ref<UserTierManager> tiers = Game::UserTierManager();
    const auto progress = [&] { return tiers->GetUserTier(CarClass::Road, 3); };
    const int32_t bosses = TierDatabase::Get(CarClass::Road, 3)->BossEvents.Count();
    // The counter takes the wins to add, not the new total, so the difference is passed: with 6
    // bosses and 4 beaten, that is 2. The answer comes from the backend, hence the wait for the
    // new number before the next request.
    tiers->DebugNetworkSetTierCounters(CarClass::Road, 3, Kind::Boss, bosses - progress()->bossRacesWon, 0,
                                       false);
    ASSERT_TRUE(RunUntil([&] { return progress()->bossRacesWon == bosses; }));
    // Of these flags the second true argument marks the one try without the boost as used, which
    // the wait below confirms.
    tiers->DebugNetworkSetTierFlags(CarClass::Road, 3, false, true, false, false);
    ASSERT_TRUE(RunUntil([&] { return progress()->attemptedSuperBoostBossEvent; }));
    Run(1);

    Enter();
    Run(5);  // what his wins have opened rises first
    const Ref<Node>& sign = At(Kind::Boss, 3)->Sign()->GetNode();
    // All bosses are beaten, yet the sign is neither ticked nor veiled, since his car can still be
    // won. It shows the car as the prize instead.
    EXPECT_FALSE(ResolvePath(*sign, "Tick")->IsActive() || ResolvePath(*sign, "Veil")->IsActive());
    EXPECT_TRUE(ResolvePath(*sign, "Prize/Car")->IsActive());
    TapSign(Kind::Boss, 3);
    ASSERT_TRUE(IsOpen(PopupNames::SuperBoostRaceIAPPopup));
    Tap("SuperBoostRaceIAPPopup/Decline");
    EXPECT_FALSE(IsOpen(PopupNames::SuperBoostRaceIAPPopup));
    EXPECT_TRUE(ScreenManager::Get()->IsScreenOpen(ScreenNames::WorldMapScreen));

    TapSign(Kind::Boss, 3);
    Tap("SuperBoostRaceIAPPopup/Buy");
    // The store's sheet hangs under the persistent root and not among the popups, so IsOpen cannot
    // find it. It is looked up at each check because it appears only some time after the tap.
    const auto sheet = [] { return Lifecycle::PersistentRoot().FindInChildren<StoreSheet>(); };
    ASSERT_TRUE(RunUntil([&] { return static_cast<bool>(sheet()); }));
    sheet()->OnBuy();
    ASSERT_TRUE(RunUntil([] { return RaceController::Exists(); }, 100'000));
    // The purchase leads straight into the race, and the boost that was paid for has to be in the
    // payload, or he would race without it.
    EXPECT_TRUE(RaceController::RaceEventPayload()->PlayerSuperBoostModeActive);
}

TEST_F(OnTheMap, TheWayBackIsClosedWhileTheTutorialLeads) {
    BootAs("mid");
    EnterClass(CarClass::OffRoad, 1);
    using enum FTUEStep;
    struct Case {
        FTUEStory story;
        FTUEStep started, completed;
        bool hasBack, hasPass;
    };
    // A step leads while it has been started but not completed. The introduction off the road
    // closes both buttons, the ladder after it gives back only the way back, and once that same
    // step is completed both return. The main story closes both as well.
    const Case cases[] = {{FTUEStory::OffRoad, None, None, true, true},
                          {FTUEStory::OffRoad, OffRoadIntroduction, None, false, false},
                          {FTUEStory::OffRoad, OffRoadLadder1, OffRoadIntroduction, true, false},
                          {FTUEStory::OffRoad, OffRoadLadder1, OffRoadLadder1, true, true},
                          {FTUEStory::MainFTUE, FirstBossRaceAvailable, LadderIntroduction, false, false}};
    for (const Case& c : cases) {
        SCOPED_TRACE(Format("{0} {1}", NameOf(c.story), NameOf(c.started)));
        // Set before Enter, and the map is left after each case, so that every case is judged on a
        // fresh visit and not on buttons from the one before.
        SetTutorial(c.story, c.started, c.completed);
        Enter();
        EXPECT_EQ(IsShown("WorldMapScreen/Back"), c.hasBack);
        EXPECT_EQ(IsShown("WorldMapScreen/Pass"), c.hasPass);
        Leave();
    }
}

TEST_F(OnTheMap, TheTutorialsDialogueStartsNoOldRace) {
    BootAs("mid");
    // Leaves a race in the static payload, as an earlier visit would. The boss's popup closes here
    // too, just as it does before a boss race, and that close must not be taken as the signal to
    // start what lies there.
    RaceController::SetRaceEventPayload(NextRace(Kind::Ladder, 3));
    EnterClass(CarClass::OffRoad);
    SetTutorial(FTUEStory::OffRoad, FTUEStep::OffRoadIntroduction, FTUEStep::None);
    const int32_t attempts = Attempts(Kind::Ladder);
    Enter();
    // The map takes no touches from the beginning, before the dialogue is there, so that he cannot
    // tap a sign in between.
    EXPECT_FALSE(Map().IsRaycastTarget());
    ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::BossPopUp); }));
    Run(1);
    Tap("BossPopUp/Anywhere");
    Run(2);
    EXPECT_FALSE(IsOpen(PopupNames::BossPopUp)) << "once a visit";
    EXPECT_TRUE(Map().IsRaycastTarget());
    EXPECT_EQ(Attempts(Kind::Ladder), attempts);
}

TEST_F(OnTheMap, ARaceWithCriteriaSaysWhatTheyAre) {
    BootAs("early");
    // Opens the popup directly, without the map. The criteria have to be readable on it
    // beforehand, and again in the message that refuses the start.
    OpenRacePopup(NextRace(Kind::Ladder, 1), true);
    Run(1);
    EXPECT_EQ(TextAt("RacePopup/Description"), "Who may race: At least 6 upgrades");
    Tap("RacePopup/Race");
    EXPECT_TRUE(RunUntil([] { return IsShown("MessagePopup/Body"); }));
    EXPECT_TRUE(TextAt("MessagePopup/Body").ends_with("At least 6 upgrades"));
}

TEST_F(OnTheMap, ARefusedStartCostsNothing) {
    BootAs("mid");
    WithinReach(Kind::Ladder);
    OpenPopupOf(Kind::Ladder);
    const int32_t fuel = Fuel();
    // Set only now, when the popup is open, so that the request which fails is the one for the
    // start. Set earlier, it could hit something else.
    Game::m_debugFailNextNetworkRequest = true;
    Tap("RacePopup/Race");
    Run(3);
    EXPECT_TRUE(IsShown("NetworkRequestOverlay/Error"));
    EXPECT_TRUE(Map().IsOpen());
    // Fuel is charged with the backend's consent, so a refusal leaves the tank as it was and the
    // player on the map.
    EXPECT_EQ(Fuel(), fuel);
}

TEST_F(OnTheMap, AnotherDifficultyChangesPrizeFuelAndRace) {
    BootAs("mid");
    const Shared<RaceEventPayload> race = NextRace(Kind::EasyMoney, 3);
    const TierEvent& event = *race->TierEvent();
    // Medium gets a MinPP that any car reaches and Hard one of 9999, which keeps it locked. The
    // shared FuelCost of 4 gives the button a known number once Medium is chosen.
    for (const auto& [races, minPP] :
         {std::pair(event.RaceEventsMedium, 0), std::pair(event.RaceEventsHard, 9999)})
        for (const Shared<TierRaceEventData>& entry : races) {
            RaceEventData& data = *RaceEventsDatabase::GetRaceEventByGUID(entry->RaceEventGuid);
            data.MinPP = minPP;
            data.FuelCost = 4;
        }
    OpenPopupOf(Kind::EasyMoney);
    // Finds the first label in the list of prizes, goes up to its row and takes that row's last
    // label. It searches anew at each call, so a row that is rebuilt for another difficulty does
    // no harm.
    const auto prize = [] {
        return NodeAt("RacePopup/Prizes/Viewport")
            ->FindInChildren<Label>()
            ->GetNode()
            ->Parent()
            ->FindAllInChildren<Label>()
            .back()
            ->GetText();
    };
    Tap("RacePopup/EasyMoney/Easy");
    const std::string easyPrize = prize();
    Tap("RacePopup/EasyMoney/Hard");
    EXPECT_EQ(prize(), easyPrize) << "locked";
    Tap("RacePopup/EasyMoney/Medium");
    EXPECT_NE(prize(), easyPrize);
    EXPECT_EQ(TextAt("RacePopup/Race/Fuel"), "4");
    Tap("RacePopup/Race");
    // The index runs through the easy races first and then through the medium ones. With 10 easy
    // races, indices 10 to 19 divide to 1, which is Medium; an easy race would give 0.
    EXPECT_EQ(RaceController::RaceEventPayload()->RaceEventIndex / event.RaceEventsEasy.Count(), 1);
}

TEST_F(OnTheMap, ARaceOfAnotherTierAsksForACarAndThenOpens) {
    BootAs("mid");
    const Ref<UserCarManager> garage = Game::UserCarManager();
    Enter();
    Run(1);
    // First a car from the back of the garage, which the backend moves; then one that stands in the hub.
    for (const auto& [tier, isInHub] : {std::pair(1, false), std::pair(3, true)}) {
        const Shared<RaceEventPayload> race = NextRace(Kind::EasyMoney, tier);
        EventRouter::Route(GameUIEventCode::RaceSelected, race);
        Run(1);
        const auto cars = CarsOnOffer(CarSelectPopupData(race));
        // Takes a car that stands in the hub or one that does not, as the case demands, because
        // the two are made the selected car in different ways.
        const auto car = std::ranges::find_if(
            cars, [&](const auto& offered) { return garage->IsHeroCar(offered->userCarId) == isInHub; });
        ASSERT_NE(car, cars.end());
        // Confirm without a choice must leave the popup open. Only after CarSelected has named a
        // car does the same button select it and bring the race popup.
        Tap("CarSelectPopup/Confirm");
        EXPECT_TRUE(IsOpen(PopupNames::CarSelectPopup)) << "nothing is picked";
        EventRouter::Route(GameUIEventCode::CarSelected, *car);
        Tap("CarSelectPopup/Confirm");
        Run(1);
        EXPECT_EQ(garage->SelectedUserCar()->userCarId, (*car)->userCarId);
        EXPECT_EQ(garage->SelectedUserCarData()->Tier, tier);
        EXPECT_TRUE(IsOpen(PopupNames::RacePopup));
        // Closes the race popup, so that the second case starts from the bare map as the first
        // did.
        PressBack();
    }
}

TEST_F(OnTheMap, TheFirstLadderRaceIsPointedOutAndCanBeStarted) {
    BootAs("mid");
    WithinReach(Kind::Ladder);
    SetTutorial(FTUEStory::MainFTUE, FTUEStep::LadderIntroduction, FTUEStep::DailyReward);
    Enter();
    ASSERT_TRUE(RunUntil([] { return Map().IsRaycastTarget(); }));
    Run(1);
    TapSign(Kind::Ladder, 3);
    Run(2);
    EXPECT_TRUE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::FTUERacePopupOverlay));
    // While the lesson leads, the close button has no effect. The next tap on Race proves it, as
    // the popup is still there and the log shows no new opening.
    Tap("RacePopup/Close");
    EntryLog log;
    // An empty tank would trap a player whom the lesson allows nothing but this race. So the
    // lesson lets go of him while he cannot pay, and takes hold again once there is fuel.
    SetFuel(0);
    Tap("RacePopup/Race");
    EXPECT_EQ(log.Take(), "OutOfFuelPopup");
    EXPECT_FALSE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::FTUERacePopupOverlay));
    EXPECT_FALSE(IsLedBy(FTUEStep::LadderIntroduction)) << "he may go elsewhere until the tank fills";
    Navigation::ClosePopup(PopupNames::OutOfFuelPopup);
    Run(1);
    SetFuel(10);
    EXPECT_TRUE(IsLedBy(FTUEStep::LadderIntroduction)) << "it ends with the start, not with the touch";
    Tap("RacePopup/Race");
    EXPECT_EQ(log.Take(), "start");
    EXPECT_TRUE(RunUntil([] { return !IsLedBy(FTUEStep::LadderIntroduction); }));
}

TEST_F(OnTheMap, ANewTierIsFlownToAndItsSignsRiseOneByOneOnce) {
    BootAs("mid");
    const std::vector<Kind> kinds{Kind::EasyMoney, Kind::Ladder, Kind::Boss};
    // Undoes for three signs what BootAs has marked, so that they count as new and wait hidden for
    // the camera. Together with the flag below this is the state just after a tier has been won.
    for (const Kind kind : kinds) UserTierManager::SetEventIntroduced(CarClass::Road, 3, kind, false);
    VantorPlayerPrefs::SetBool(UserTierManager::kUnlockedNewTierKey, true);
    const auto risen = [&] {
        return std::ranges::count_if(kinds, [](Kind kind) { return !At(kind, 3)->Sign()->IsHidden(); });
    };
    Enter();
    Run(0.1);
    // The flight begins at the old tier, so right after entering, the boss of tier 2 has to be in
    // view.
    EXPECT_TRUE(IsInSight(At(Kind::Boss, 2)));
    for (int count = 1; count <= 3; ++count) {
        ASSERT_TRUE(RunUntil([&] { return risen() >= count; }));
        // Checked at the very moment the count is reached: if two rose together, it would already
        // be one too many. No touch is accepted until the last has risen.
        EXPECT_EQ(risen(), count);
        EXPECT_FALSE(Map().IsRaycastTarget());
    }
    Run(4);
    EXPECT_TRUE(Map().IsRaycastTarget());
    EXPECT_TRUE(IsInSight(At(Kind::Boss, 3)));
    // The camera's goal is not given anywhere here, so it is derived: the sign closest to the
    // middle of the display is the one where the flight ended.
    const Kind last = std::ranges::min(
        kinds, {}, [](Kind kind) { return glm::distance(PixelOf(At(kind, 3)), Display::Size() / 2.0f); });
    EXPECT_TRUE(IsInSight(At(last, 3)));
    EXPECT_FALSE(At(last, 3)->Race()->State().isLocked || At(last, 3)->Race()->State().IsHeldBack())
        << "it ends on one that can be raced";

    Leave();
    Enter();
    Run(0.1);
    // A tenth of a second is too short for any entrance, so the three must have been there from
    // the start. The first visit has marked them as introduced.
    EXPECT_EQ(risen(), 3);
    EXPECT_TRUE(Map().IsRaycastTarget());
    EXPECT_TRUE(IsInSight(At(Kind::Ladder, 3)));
}

TEST_F(OnTheMap, NewSignsWaitForTheRaceThatIsToBeOpened) {
    BootAs("mid");
    UserTierManager::SetEventIntroduced(CarClass::Road, 3, Kind::Boss, false);
    // The payload asks the map to open this race on arrival. The new boss sign then holds back,
    // since its entrance would play unseen behind the popup, and it rises only after the popup is
    // closed.
    Enter(Make<RaceEventOpenPayload>(CarClass::Road, 3, Kind::EasyMoney, MapSlotIndex::None, Guid()));
    Run(3);
    EXPECT_TRUE(IsOpen(PopupNames::RacePopup));
    EXPECT_FALSE(At(Kind::Boss, 3)->Sign());
    PressBack();
    Run(4);
    ASSERT_TRUE(At(Kind::Boss, 3)->Sign());
    EXPECT_FALSE(At(Kind::Boss, 3)->Sign()->IsHidden());
}

TEST_F(OnTheMap, ASignThatIsReplacedDuringItsEntranceHoldsNobodyUp) {
    BootAs("mid");
    UserTierManager::SetEventIntroduced(CarClass::Road, 3, Kind::Boss, false);
    Enter();
    // Waits for the moment when the sign is visible but its entrance still blocks the map, which
    // the next assertion confirms.
    ASSERT_TRUE(
        RunUntil([&] { return At(Kind::Boss, 3)->Sign() && !At(Kind::Boss, 3)->Sign()->IsHidden(); }));
    ASSERT_FALSE(Map().IsRaycastTarget());
    // The destroyed element can no longer report that its entrance has ended. The map has to open
    // for touches all the same, or the player would be stuck.
    At(Kind::Boss, 3)->Destroy();
    EXPECT_TRUE(RunUntil([&] { return Map().IsRaycastTarget(); }));
}

TEST_F(OnTheMap, ABossOffTheRoadStartsFromTheWidePopup) {
    BootAs("veteran");
    Enter();
    Run(1);
    const Shared<RaceEventPayload> race = NextRace(Kind::BossLadder, 3, CarClass::OffRoad);
    race->RaceEvent()->DifficultyOverride = 0;
    race->RaceEvent()->MinPP = 0;
    const int32_t attempts = ProgressOf(*race)->bossLadderRacesAttempted;
    EventRouter::Route(GameUIEventCode::RaceSelected, race);
    Run(1);
    // The selected car does not belong to this race, so the first press leads to the choice of a
    // car. The press after that choice is the one that brings the boss and then the start.
    Tap("WideRacePopup/Race");
    const auto cars = CarsOnOffer(CarSelectPopupData(race));
    const auto admits = RaceEventsDatabase::GetEntryCriteriaByGUID(race->RaceEvent()->EntryCriteriaID);
    // A car that the criteria turn away counts as 0, so the maximum is the strongest car that may
    // enter. A race without criteria admits all of them.
    const auto power = [&](const Shared<UserCar>& offered) {
        const bool isAdmitted =
            !admits || admits->Check(offered, *CarDatabase::GetByGUID(offered->carGUID()));
        return isAdmitted ? CarDataUtils::CalculatePP(offered) : 0;
    };
    const auto car = std::ranges::max_element(cars, {}, power);
    ASSERT_NE(car, cars.end());
    EventRouter::Route(GameUIEventCode::CarSelected, *car);
    Tap("CarSelectPopup/Confirm");
    Run(1);
    Tap("WideRacePopup/Race");
    Navigation::ClosePopup(PopupNames::BossPopUp);
    Run(1);
    EXPECT_EQ(ProgressOf(*race)->bossLadderRacesAttempted, attempts + 1);
}

TEST_F(OnTheMap, ACarForAClosedTierLeavesTheCameraWhereThePlayerCanRace) {
    BootAs("mid");
    const Ref<UserCarManager> garage = Game::UserCarManager();
    // The model is exchanged for one of tier 5, which the assertion below shows to be closed to
    // this player. Following the car, the camera would end where he can race nothing.
    garage->SelectedUserCar()->carId = CarDatabase::GetAllByTier(5).First()->Guid;
    ASSERT_FALSE(Game::UserTierManager()->IsUserTierUnlocked(CarClass::Road, 5));
    Enter();
    Run(0.1);
    EXPECT_TRUE(IsInSight(At(Kind::Ladder, 3)));
}

TEST_F(OnTheMap, AnArrowLeadsToAFarEvent) {
    BootAs("mid");
    const Shared<LadderEvent> event = StartLiveLadder(3);
    // Marks the new ladder as known, or the map would raise its sign and send the camera there,
    // and no arrow would be needed.
    UserTierManager::SetLastLiveEventIntroduced(CarClass::Road, 3, Kind::LiveLadder, event->slotIndex,
                                                event->id);
    Enter();
    Run(1);
    const Element ladder = LiveLadder();
    ASSERT_TRUE(ladder && ladder->NodeEdgeIndicator);
    const auto isArrowShown = [&] {
        return ladder->NodeEdgeIndicator->GetNode()->Find<CanvasGroup>()->Alpha() > 0;
    };
    EXPECT_FALSE(isArrowShown()) << "it stands beside the town";
    WorldMap::Get()->WorldMapCamera()->SetCameraPosition(At(Kind::EasyMoney, 1)->Position());
    Run(0.1);
    EXPECT_TRUE(isArrowShown());
    EXPECT_FALSE(IsInSight(ladder));
    EXPECT_GT(ladder->NodeEdgeIndicator->GetNode()->Position().x, 1000) << "on the right";
    // Now the camera stands 150 units past the ladder, so that the arrow has to point back from
    // the lower edge, where the banner lies.
    WorldMap::Get()->WorldMapCamera()->SetCameraPosition(ladder->Position() + kForward * 150.0f);
    Run(0.1);
    EXPECT_TRUE(isArrowShown());
    // The banner's height is brought to the display's scale by 720/640, that is 1.125: a banner of
    // 64 would take up 72 pixels. The arrow's lowest point has to stay above that.
    EXPECT_GT(BoxOf(ladder->NodeEdgeIndicator->GetNode()).low.y, HouseAdverts::kBannerSize.y * 720 / 640);
    ladder->NodeEdgeIndicator->GoToEvent();
    Run(2);
    EXPECT_TRUE(IsInSight(ladder));
    EXPECT_FALSE(isArrowShown());
    EXPECT_TRUE(Map().IsRaycastTarget());

    const auto sign = ladder->Sign();
    RaceInTier(5);
    // RaceInTier tells nobody, so the change is routed by hand. Tier 5 is closed to this player,
    // so the sign must be the very same object as before and still show tier 3.
    EventRouter::Route(GameEventCode::UserCar_SelectedCarChanged, Game::UserCarManager()->SelectedUserCar());
    Run(2);
    EXPECT_EQ(ladder->Sign(), sign) << "it follows the car, but not into a closed tier";
    EXPECT_EQ(ladder->Race()->RaceEventPayload()->Tier(), 3);
    RaceInTier(2);
    EventRouter::Route(GameEventCode::UserCar_SelectedCarChanged, Game::UserCarManager()->SelectedUserCar());
    EXPECT_FALSE(ladder->Sign());
    ASSERT_TRUE(LiveLadder()) << "beside the other town";
    // With a car of tier 2 the event moves to another element: the old one has lost its sign at
    // once, and the one now found belongs to the town of tier 2.
    EXPECT_EQ(LiveLadder()->RaceLocator()->m_townTier, 2);
}

TEST_F(OnTheMap, AnEventInSeveralTiersShowsTheOneThatThePlayerIsIn) {
    BootAs("mid");
    const auto events = Game::MilestoneEventManager()->GetUnlockedActiveEvents();
    const auto own = std::ranges::find(events, 3, &EventBase::tier);
    ASSERT_NE(own, events.end());
    // Looks for the same slot in tier 2. Both events claim one sign, so only one of the two can be
    // shown there.
    const auto other = std::ranges::find_if(
        events, [&](const auto& event) { return event->tier == 2 && event->slotIndex == (*own)->slotIndex; });
    ASSERT_NE(other, events.end());
    // An empty list clears what the player has entered. Without an entry the sign goes by the tier
    // he is in.
    EventRouter::Route(GameEventCode::Network_ReceivedMilestoneEventsPlayerData,
                       List<Shared<MilestoneEventPlayerData>>::New());
    Enter();
    Run(1);
    const Element sign = ElementOf(*own);
    const auto entry = Make<MilestoneEventPlayerData>();
    // He now takes part in the event of tier 2, and that outweighs his own tier: the same element
    // has to change over, without a new visit.
    entry->eventId = (*other)->id;
    EventRouter::Route(GameEventCode::Network_ReceivedMilestoneEventsPlayerData,
                       List<Shared<MilestoneEventPlayerData>>{entry});
    Run(2);
    EXPECT_EQ(sign->Race()->RaceEventPayload()->Tier(), 2);
}

// A focused event closes all other signs, so it has to be one that the player can tap.
TEST_F(OnTheMap, AnEventIsFocusedOnceAndOnlyWhereItsSignStands) {
    BootAs("mid");
    const Ref<PVELadderManager> ladders = Game::PVELadderManager();
    Shared<EventBase> shown;
    for (const Shared<EventBase>& ladder : ladders->GetUnlockedActiveEvents()) {
        // The focus goes to all ladders except those of tier 3, the tier whose ladders the signs
        // show. None of the focused ones has a sign here, so none of them may close the map.
        ladder->focusOnMap = ladder->tier != 3;
        if (ladder->tier == 3 && !ladders->IsRegisteredForEvent(ladder) &&
            ladder->slotIndex != MapSlotIndex::Hub)
            shown = ladder;
    }
    ASSERT_TRUE(shown);
    // Easy money stands for all the others: it is never the focused event, so its focus lock tells
    // whether one is in force.
    const auto areOthersClosed = [] { return At(Kind::EasyMoney, 3)->Race()->State().inFocusLock; };
    Enter();
    Run(3);
    EXPECT_FALSE(areOthersClosed()) << "the signs show the ladders of tier 3";
    EXPECT_TRUE(IsShown("WorldMapScreen/Back"));

    shown->focusOnMap = true;
    Run(4);
    EXPECT_TRUE(areOthersClosed());
    EXPECT_FALSE(IsShown("WorldMapScreen/Back"));
    EXPECT_FALSE(TopBar::AreButtonsEnabled());
    // Keeps the event's real place, because the next lines move it about only to ask the top bar.
    // It has to be put back before ElementOf and the tap.
    const auto [carClass, slot] = std::pair(shown->carClass, shown->slotIndex);
    shown->carClass = CarClass::Italy;
    EXPECT_TRUE(TopBar::AreButtonsEnabled()) << "it stands on the other map";
    // The class still says Italy, but a global slot stands on this map too, so the focus applies
    // again.
    shown->slotIndex = MapSlotIndex::LiveLadderGlobal1;
    EXPECT_FALSE(TopBar::AreButtonsEnabled()) << "a global one stands here";
    std::tie(shown->carClass, shown->slotIndex) = std::pair(carClass, slot);
    const Element sign = ElementOf(shown);
    ASSERT_TRUE(IsInSight(sign)) << "the camera goes there";
    TapSign(sign);
    ASSERT_TRUE(IsOpen(PopupNames::PvELadderRacePopup));
    PressBack();
    Run(2);
    // One look is enough: opening the event and going back ends the focus, although focusOnMap is
    // still set.
    EXPECT_FALSE(areOthersClosed());
    EXPECT_TRUE(IsShown("WorldMapScreen/Back"));
}

TEST_F(OnTheMap, EasyMoneyIsOfItsTownsTierAndInItalyOfTheCars) {
    BootAs("veteran");
    EnterClass(CarClass::Italy);
    const auto cars = CarDatabase::All();
    for (const ScreenNames map : {ScreenNames::WorldMapScreen, ScreenNames::ItalyMapScreen}) {
        const bool isItaly = map == ScreenNames::ItalyMapScreen;
        const auto small = std::ranges::find_if(cars, [&](const Shared<CarData>& car) {
            return car->Tier == 2 && car->ContainsCarClass(isItaly ? CarClass::Italy : CarClass::Road);
        });
        // A car of tier 2 that fits the map's class is selected each time. That makes the two
        // rules tell apart: the road map still shows one tier per town, 1 to 5, while Italy shows
        // only the car's 2.
        Game::UserCarManager()->SelectedUserCar()->carId = (*small)->Guid;
        Frontend::GoToScreen(map);
        ASSERT_TRUE(RunUntil([&] { return ScreenManager::Get()->IsScreenOpen(map); }));
        std::set<int32_t> tiers;
        for (const Element& sign :
             ScreenManager::Get()->GetScreenInstance(map).As<WorldMapScreen>()->RaceElements())
            if (sign->RaceLocator()->m_raceEventType == Kind::EasyMoney)
                tiers.insert(sign->Race()->RaceEventPayload()->Tier());
        EXPECT_EQ(tiers, isItaly ? std::set<int32_t>{2} : (std::set<int32_t>{1, 2, 3, 4, 5}));
    }
}

TEST_F(OnTheMap, TheTutorialLeadsByTheAirportToItalyAndTheWayBackIsFree) {
    BootAs("veteran");
    EnterClass(CarClass::Italy, 1);
    SetTutorial(FTUEStory::Italy, FTUEStep::ItalyLadder1, FTUEStep::ItalyIntroduction);
    Enter();
    // The loop names the destination of each flight: first from the road map to Italy, then back.
    // The lesson's overlay is expected only on the way there.
    for (const ScreenNames map : {ScreenNames::ItalyMapScreen, ScreenNames::WorldMapScreen}) {
        Run(6);
        First<AirportElement>()->OpenAirport();
        Run(2);
        EXPECT_EQ(ScreenManager::Get()->IsOverlayOpen(OverlayNames::FTUEAirportPopupOverlay),
                  map == ScreenNames::ItalyMapScreen);
        EXPECT_FALSE(IsShown("AirportPopup/Tickets - Item 0/Soon"));
        EXPECT_TRUE(IsShown("AirportPopup/Tickets - Item 1/Soon")) << "more to follow";
        Tap("AirportPopup/Tickets - Item 0/Ticket");
        EXPECT_TRUE(ScreenManager::Get()->IsScreenOpen(ScreenNames::AirportSplashScreen)) << "for 0.85 s";
        ASSERT_TRUE(RunUntil([=] { return ScreenManager::Get()->IsScreenOpen(map); }));
        Run(1);
        EXPECT_FALSE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::FTUEAirportPopupOverlay));
        // The splash screen comes between the maps, so the camera for the world has to be running
        // again afterwards, or the new map would stay dark.
        EXPECT_TRUE(ScreenCameras::Get()->WorldSpaceCamera()->IsEnabled());
        const Ref<RaceEventElement> sign = First<MapRaceEventElement>();
        ASSERT_TRUE(sign);
        // The first sign found has to belong to the map that was flown to, so no element of the
        // map left behind is still around.
        EXPECT_EQ(sign->RaceEventPayload()->CarClass() == CarClass::Italy,
                  map == ScreenNames::ItalyMapScreen);
    }
}

TEST_F(OnTheMap, ALessonThatCanGoOnAgainShowsWhereItLeads) {
    BootAs("mid");
    EnterClass(CarClass::Italy, 1);
    SetTutorial(FTUEStory::Italy, FTUEStep::ItalyLadder1, FTUEStep::ItalyIntroduction);
    // With no fuel the lesson cannot be followed, so it frees the map for the time being. Filling
    // the tank during the same visit closes it again and moves the camera to the airport, the
    // place the lesson wants.
    SetFuel(0);
    Enter();
    Run(3);
    EXPECT_TRUE(IsShown("WorldMapScreen/Back"));
    EXPECT_TRUE(At(Kind::EasyMoney, 3)->Race()->State().IsOpen());
    SetFuel(10);
    Run(4);
    EXPECT_FALSE(IsShown("WorldMapScreen/Back"));
    EXPECT_FALSE(At(Kind::EasyMoney, 3)->Race()->State().IsOpen());
    EXPECT_TRUE(IsInSight(Map().Airport()));
}

TEST_F(OnTheMap, WhoeverHasAnItalianCarOrIsLedThereBeginsAtTheAirport) {
    BootAs("veteran");
    EnterClass(CarClass::Italy, 1);
    const auto isItalian = [](const Shared<UserCar>& car) {
        const Shared<CarData> model = CarDatabase::GetByGUID(car->carId);
        // A car whose model is not in the database counts as not Italian.
        return model && model->ContainsCarClass(CarClass::Italy);
    };
    const auto& garage = Game::UserCarManager()->UserCars();
    const auto car = std::ranges::find_if(garage, isItalian);
    ASSERT_NE(car, garage.end());
    const Shared<UserCar> roadCar = Game::UserCarManager()->SelectedUserCar();
    const auto beginsAtAirport = [&] {
        Enter();
        // Looks after only 0.2 seconds, so that it catches where the visit begins and not where
        // the camera may go later. The airport's locator is projected like a sign's point.
        Run(0.2);
        const Vector3 airport = WorldMap::Get()->WorldMapLocators()->m_airportLocator->GetNode()->Position();
        const bool isInSight =
            Box{Vector2(0), Display::Size()}.Holds(Vector2(Camera::Main()->ToScreen(airport)));
        Leave();
        return isInSight;
    };
    Game::UserCarManager()->SetSelectedUserCar(*car);
    EXPECT_TRUE(beginsAtAirport());
    Game::UserCarManager()->SetSelectedUserCar(roadCar);
    EXPECT_FALSE(beginsAtAirport());
    SetTutorial(FTUEStory::Italy, FTUEStep::ItalyLadder1, FTUEStep::ItalyIntroduction);
    EXPECT_TRUE(beginsAtAirport()) << "all races here are closed to him";
}

TEST_F(OnTheMap, TheTutorialOpensAndClosesTheAirport) {
    BootAs("veteran");
    EnterClass(CarClass::Italy, 1);
    EnterClass(CarClass::OffRoad, 1);
    Enter();
    Run(1);
    const auto airport = First<AirportElement>();
    // Highlighted and open are separate: the airport shines while a flight is the next thing to
    // do, and stays open without shining once Italy is known. Off the road it is closed until that
    // lesson is over.
    const struct {
        const char* name;
        FTUEStory story;
        FTUEStep started, completed;
        bool isHighlighted, isOpen;
    } cases[] = {
        {"on the way to Italy", FTUEStory::Italy, FTUEStep::ItalyLadder1, FTUEStep::ItalyIntroduction, true,
         true},
        {"off the road", FTUEStory::OffRoad, FTUEStep::OffRoadLadder1, FTUEStep::OffRoadIntroduction, false,
         false},
        {"back from there", FTUEStory::OffRoad, FTUEStep::None, FTUEStep::OffRoadLadder1, true, true},
        {"once Italy is known", FTUEStory::Italy, FTUEStep::None, FTUEStep::ItalyLadder1, false, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        SetTutorial(c.story, c.started, c.completed);
        // The map stays open through all cases, so the airport is told by hand to read the
        // tutorial again.
        airport->Refresh();
        EXPECT_EQ(airport->IsHighlighted(), c.isHighlighted);
        EXPECT_EQ(ResolvePath(*airport->GetNode(), "Button")->Find<Control>()->IsInteractable(), c.isOpen);
        EXPECT_EQ(ResolvePath(*airport->GetNode(), "Veil")->IsActive(), !c.isOpen);
        // Called directly and not through the button, so a closed airport has to refuse by itself
        // and not rely on a control that cannot be pressed.
        airport->OpenAirport();
        Run(0.5);
        EXPECT_EQ(IsOpen(PopupNames::AirportPopup), c.isOpen);
        // Removes the popup and any overlay of the lesson, or the next case would find them still
        // open.
        EventRouter::Route(VantorUIEventCode::DestroyAllPopups);
        EventRouter::Route(VantorUIEventCode::DestroyAllOverlays);
    }
}

TEST_F(OnTheMap, ASignShowsTheStateOfItsRace) {
    BootAs("veteran");
    // Without this win the last boss of a tier may keep an unveiled sign even when beaten, as
    // TheLastBossWaitsWithHisCarForASuperBoost shows, and the case of the beaten boss would not
    // hold.
    Game::UserTierManager()->GetUserTier(CarClass::Road, 1)->wonSuperBoostBossEvent = true;
    const Ref<Node> parent = NodeAt("CarScreen") ? NodeAt("CarScreen") : ScreenManager::Get()->GetNode();
    const RaceState open, locked{.isLocked = true}, done{.isCompleted = true}, tutorial{true, true},
        focus{.inFocusLock = true};
    // Everything a player can tell a sign's state by, taken together, so that a single comparison
    // covers a case. The floats are compared exactly.
    struct Look {
        bool canBePressed, isVeiled;
        float symbol, disc;  // how much of them is left
        bool operator==(const Look&) const = default;
    };
    // The same state looks different by kind. A finished ladder on the road cannot be pressed, but
    // one off the road can. A locked live event is veiled at full strength, while the tutorial
    // fades its symbol to 0.5, against 0.7 for the others. The focus on another event takes away
    // the press without a veil.
    const struct {
        const char* name;
        Kind kind;
        CarClass carClass;
        RaceState state;
        Look look;
    } cases[] = {
        {"open", Kind::Ladder, CarClass::Road, open, {true, false, 1, 1}},
        {"locked", Kind::Ladder, CarClass::Road, locked, {true, true, 0.7f, 0.4f}},
        {"a finished ladder", Kind::Ladder, CarClass::Road, done, {false, true, 0.7f, 0.4f}},
        {"one off the road can be looked at",
         Kind::Ladder,
         CarClass::OffRoad,
         done,
         {true, true, 0.7f, 0.4f}},
        {"the tutorial wants another", Kind::EasyMoney, CarClass::Road, tutorial, {false, true, 0.7f, 0.4f}},
        {"the map shows another", Kind::EasyMoney, CarClass::Road, focus, {false, false, 1, 1}},
        {"a boss", Kind::Boss, CarClass::Road, open, {true, false, 1, 1}},
        {"a beaten boss", Kind::Boss, CarClass::Road, done, {false, true, 1, 1}},
        {"a live event", Kind::PvG, CarClass::Road, open, {true, false, 1, 1}},
        {"one that takes no entries", Kind::PvG, CarClass::Road, locked, {false, true, 1, 1}},
        {"one during the tutorial", Kind::PvG, CarClass::Road, tutorial, {false, true, 0.5f, 0.4f}},
        {"a finished live ladder", Kind::LiveLadder, CarClass::Road, done, {false, true, 0.5f, 0.4f}},
        {"finished milestones", Kind::Milestone, CarClass::Road, done, {false, true, 1, 1}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const Ref<Node> sign = Instantiate("MapRaceSign", parent);
        const auto element = sign->Find<MapRaceEventElement>();
        // Refresh gives the sign its race first; the state then set by hand replaces whatever that
        // race would have led to for this player.
        element->Refresh(
            Make<RaceEventPayload>(c.carClass, 1, c.kind, 0, RaceEventOpenContext::WorldMap, false));
        element->ShowState(c.state);
        const auto alpha = [&](const char* name) {
            return ResolvePath(*sign, name)->Find<Graphic>()->Tint().a;
        };
        const Look look{ResolvePath(*sign, "Button")->Find<Control>()->IsInteractable(),
                        ResolvePath(*sign, "Veil")->IsActive(), alpha("Disc/Symbol"), alpha("Disc")};
        EXPECT_EQ(look, c.look) << look.canBePressed << look.isVeiled << " " << look.symbol << " "
                                << look.disc;
        DestroyNow(sign);
    }
}

TEST_F(OnTheMap, AnEventOfTheHubIsOpenFromTheFirstLookAfterItsStart) {
    Boot("mid");
    const Ref<PVELadderManager> ladders = Game::PVELadderManager();
    // A clone with its own id, so that the ladder already known to the manager keeps its slot and
    // dates.
    const Shared<LadderEvent> ladder = ladders->GetUnlockedActiveEvents().front().As<LadderEvent>().Clone();
    ladder->id = Guid::Random();
    ladder->slotIndex = MapSlotIndex::Hub;
    ladder->startDate = ladder->registrationStartDateTime = Game::ServerUtcDateTime().AddSeconds(1);
    ladder->endDate = ladder->registrationEndDateTime = ladder->startDate.AddSeconds(3600);
    EventRouter::Route(GameEventCode::Network_ReceivedPVELadders, List<Shared<LadderEvent>>{ladder});
    // The ladder starts while the manager is switched off: it was to begin after 1 second and 2 go
    // by. Asking in between must give false and write no error to the log.
    ladders->SetEnabled(false);
    Run(2);
    const int errors = CaughtLog::errors;
    EXPECT_FALSE(ladders->AnyUnlockedActiveEvents());
    EXPECT_EQ(CaughtLog::errors, errors);
    ladders->SetEnabled(true);
    Run(1.1);
    EXPECT_TRUE(ladders->AnyUnlockedActiveEvents());
}

TEST_F(OnTheMap, AFinishedLadderIsClaimedOnceAndTheMapGoesOn) {
    BootAs("mid");
    const Ref<PVELadderManager> ladders = Game::PVELadderManager();
    const auto entered = [&] {
        return std::ranges::count_if(ladders->AllEvents(), [&](const Shared<EventBase>& event) {
            return ladders->IsRegisteredForEvent(event);
        });
    };
    ASSERT_EQ(entered(), 1);
    const auto event = *std::ranges::find_if(
        ladders->AllEvents(), [&](const auto& one) { return ladders->IsRegisteredForEvent(one); });
    // Measured to the end of the player's own run, which is kept in his data. The backend's clock
    // is then moved 60 seconds past it, so the ladder is over for the server as well as for the
    // game.
    const Duration left = ladders->PlayerDataForEvent(event)->endDateTime - Game::ServerUtcDateTime();
    const RequestHandle clock = Request(Api::DebugMoveClock, {left.TotalSeconds() + 60}, kQuiet);
    ASSERT_TRUE(RunUntil([&] { return !clock.IsWaiting(); }));
    // Counts each completion that is routed. The 3 seconds after the first one leave time for a
    // second claim, which would show here as 2.
    int claimed = 0;
    const auto subscription = EventRouter::Global().Subscribe<GameEventCode>(
        [&](const EventCode& code) { claimed += code == EventCode(GameEventCode::PVE_CompletedLadder); });
    Enter();
    ASSERT_TRUE(RunUntil([&] { return claimed > 0; }));
    Navigation::CloseAllPopups();
    Run(3);
    EXPECT_EQ(claimed, 1);
    EXPECT_EQ(entered(), 0);
    EXPECT_TRUE(RunUntil([] {  // by now another event is over, too, and shows its prizes
        Navigation::CloseAllPopups();
        return Map().IsRaycastTarget();
    }));
}

TEST_F(OnTheMap, ThePlayerNeverMeetsHimself) {
    BootAs("veteran");
    const Guid player = Game::UserProfileManager()->UserProfile()->vantorId;
    ASSERT_TRUE(Game::ClubManager()->UserClub());
    // Gives the player's own entry in the club a social id, so that its absence cannot be the
    // reason why he is missing among the avatars.
    for (const Shared<ClubMember>& member : Game::ClubManager()->UserClub()->ClubMembersList())
        if (member->vantorId == player) member->socialId = "me";
    Enter();
    const auto avatars = First<WorldMapSocialNodeCollection>();
    ASSERT_TRUE(RunUntil([&] { return !avatars->Nodes().empty(); }));
    for (const auto& node : avatars->Nodes()) EXPECT_NE(node->GetData().UserID, player);
}

TEST_F(OnTheMap, OthersDriveAlongTheRoadsAndSpeakWhenTapped) {
    BootAs("veteran");
    Enter();
    Run(0.1);
    const auto avatars = First<WorldMapSocialNodeCollection>();
    ASSERT_TRUE(avatars);
    ASSERT_TRUE(RunUntil([&] { return !avatars->Nodes().empty(); }));
    EXPECT_EQ(avatars->Nodes().size(), 3);
    const Ref<WorldMapSocialNode> first = avatars->Nodes()[0];
    const Vector3 before = first->GetNode()->Position();
    const auto words = [&] { return first->GetNode()->FindInChildren<Label>()->GetText(); };
    // The first tap makes the driver speak. A second one at once keeps the words, so that they can
    // be read, and only a second later does a tap bring new ones.
    first->OnPressSocialNode();
    const std::string said = words();
    EXPECT_FALSE(said.empty());
    first->OnPressSocialNode();
    EXPECT_EQ(words(), said) << "too soon";
    Run(1);
    EXPECT_NE(first->GetNode()->Position(), before);
    first->OnPressSocialNode();
    EXPECT_NE(words(), said);

    size_t most = 0;
    // At twenty times the speed, each Run of 3 seconds is a minute of the game, so the loop covers
    // ten minutes.
    Clock::SetScale(20);
    for (int minute = 0; minute < 10; ++minute) {
        Run(3);
        std::map<const SplinePath*, int> onRoad;
        // Counts the avatars by the road they drive on while going through them; the increment
        // comes before the comparison, so a fourth on one road fails.
        for (const auto& node : avatars->Nodes()) EXPECT_LE(++onRoad[&*node->GetData().RoamPath], 3);
        most = std::max(most, avatars->Nodes().size());
    }
    EXPECT_GT(most, 3);
    EXPECT_LE(most, 20);
    Clock::SetScale(1);
    Leave();
    const size_t left = avatars->Nodes().size();
    Run(1);
    // Nobody may be added or removed while the map is closed.
    EXPECT_EQ(avatars->Nodes().size(), left);
    Enter();
    // Avatars fade in and out. One that was caught halfway when the map closed has to reach full
    // strength after the return.
    EXPECT_TRUE(RunUntil([&] {
        return std::ranges::all_of(avatars->Nodes(), [](const Ref<WorldMapSocialNode>& node) {
            return node->Find<CanvasGroup>()->Alpha() == 1;
        });
    })) << "somebody stays faded";
}

struct EventText {
    REGISTERED_VALUE(EventText)
    std::string en, de;
};
DESCRIBE_VALUE(EventText) { MEMBER_KEYS(en, de); }

// Of all that stand on a place in the eight weeks after which the events repeat, the one with the longest name in any
// language. It takes entries for almost a day, which is a long text, too.
template <class Event>
List<Shared<Event>> WithLongestNames(const backend::Tables& tables,
                                     const std::function<List<Shared<Event>>(DateTime)>& runningAt) {
    const DateTime now = Game::ServerUtcDateTime();
    std::map<std::tuple<CarClass, int32_t, MapSlotIndex>, Shared<Event>> longest;
    for (int day = 0; day < 8 * 7; ++day)
        for (const Shared<Event>& event : runningAt(now.AddSeconds(day * 86'400.0))) {
            // The event carries its English name, which is the key to its row. The German text
            // takes its place only if it is longer, so each event ends up with the longer of the
            // two.
            for (const EventText& text : tables.Rows<EventText>("LiveEventTexts"))
                if (text.en == *event->name && text.de.size() > text.en.size()) event->name = text.de;
            // Class, tier and slot make up a place on the map, and a new place starts out as null,
            // which the first event fills. Later ones replace it only with a longer name, so one
            // event is left for each place.
            Shared<Event>& held = longest[{event->carClass, event->tier, event->slotIndex}];
            if (!held || event->name->size() > held->name->size()) held = event;
        }

    const auto events = List<Shared<Event>>::New();
    for (const auto& [place, event] : longest) {
        event->startDate = event->registrationStartDateTime = now.AddSeconds(-1);
        // With 86'399 seconds to go, the countdown reads 23 hours, 59 minutes and 59 seconds at
        // the start, one second short of a full day.
        event->endDate = event->registrationEndDateTime = now.AddSeconds(86'399);
        events.Add(event);
    }
    return events;
}

// Signs grow and shrink with the map, so the two ends of the zoom are the worst cases.
TEST_F(OnTheMap, NoTwoSignsOverlapWhateverRuns) {
    BootAs("veteran");
    // Reads the content tables directly, because the events of all eight weeks are wanted and the
    // running game knows only the present ones.
    const backend::Tables tables(TORVEX_SOURCE "/content/tables");
    const auto events = Make<SyncEventsResponse>();
    events->ladderEvents = WithLongestNames<LadderEvent>(tables, [&](DateTime time) {
        return backend::RunningLadders(tables, time, [](const Guid&) { return 0; });
    });
    events->pvgEvents = WithLongestNames<PvGEvent>(
        tables, [&](DateTime time) { return backend::RunningPvGEvents(tables, time); });
    events->milestoneEvents = WithLongestNames<MilestoneEvent>(
        tables, [&](DateTime time) { return backend::RunningMilestones(tables, time); });
    events->smashEvents = WithLongestNames<SmashEvent>(
        tables, [&](DateTime time) { return backend::RunningSmashEvents(tables, time); });
    EventRouter::Route(GameEventCode::LiveEvents_ReceivedEvents, events);
    Enter();
    Run(5);
    WorldMapScreen::ForceAllMapElementUnlocked = true;
    const Ref<Node> camera = WorldMap::Get()->WorldMapCamera()->GetNode();
    // Keeps the camera where the checks put it; otherwise its own movement would work against
    // SetPosition.
    WorldMap::Get()->WorldMapCamera()->StaticCamera = true;
    const auto checkFrom = [&](const Element& one, float distance) {
        // Steps back from the sign along the line of sight, so that it lies in the middle of the
        // view at the given distance, near or far.
        camera->SetPosition(one->Position() - camera->Forward() * distance);
        Run(0.1);
        for (const Element& other : Map().RaceElements()) {
            // Pairs more than 70 units apart are left out, which spares measuring every sign
            // against the whole map at each of the many stops.
            if (other == one || !other->Sign() || glm::distance(one->Position(), other->Position()) > 70)
                continue;
            EXPECT_FALSE(Overlap(BoxOf(one->Sign()->GetNode()), BoxOf(other->Sign()->GetNode())))
                << one->Locator->GetNode()->Name() << " and " << other->Locator->GetNode()->Name() << " from "
                << distance << " in " << Languages::Current();
        }
    };
    for (const char* language : {"EN", "DE"}) {
        Languages::SwitchTo(language);
        // The selected car decides which events the signs show, so all five tiers are gone
        // through. Places whose town tier is 0 are looked at only in the first round.
        for (int32_t tier = 1; tier <= 5; ++tier) {
            RaceInTier(tier);
            Map().UpdateWorldMapElementsState(false, true);
            for (const float distance : {60.0f, 150.0f})
                for (const Element& one : Map().RaceElements())
                    if (one->Sign() && (tier == 1 || one->RaceLocator()->m_townTier != 0))
                        checkFrom(one, distance);
        }
    }
}

// A sign can be tapped while the loading screen still fades.
TEST_F(OnTheMap, ItsAdvertWaitsForAPopupThatOpensFirst) {
    BootAs("mid");
    Enter();
    // Opened when the map has only just arrived, before its advert has had time to appear. The
    // advert has to wait for the close and then still come, not be lost.
    Navigation::OpenPopup(PopupNames::MessagePopup, Make<MessagePopupData>(LocalisationKeys::FUEL_FULL));
    const auto isAdvertShown = [] {
        const Ref<HouseAdvertView> advert = First<HouseAdvertView>();
        return advert && advert->GetNode()->IsActive();
    };
    Run(2);
    EXPECT_FALSE(isAdvertShown());
    Navigation::CloseAllPopups();
    Run(1);
    EXPECT_TRUE(isAdvertShown());
}

// All events are new at the first visit, and the camera ends at one of them.
TEST_F(OnTheMap, TheRacesThatLeadOnAreInSightInEachTier) {
    BootAs("veteran");
    for (int32_t tier = 1; tier <= 5; ++tier)
        for (const int32_t bossesBeaten : {0, 3, 6})
            for (const bool isFirstVisit : {true, false}) {
                SCOPED_TRACE(Format("tier {0}, {1} bosses, {2}", tier, bossesBeaten,
                                    isFirstVisit ? "first visit" : "later"));
                RaceInTier(tier);
                // Written straight into the player's data before the map is entered, so that the
                // visit begins with this boss.
                Game::UserTierManager()->GetUserTier(CarClass::Road, tier)->bossRacesWon = bossesBeaten;
                // Forgets which events have been in focus, so that they count as new. The later
                // visit needs no preparation, because it follows the first one for the same tier
                // and number of bosses.
                if (isFirstVisit) UserTierManager::ClearFocusedLiveEvents();
                Enter();
                ASSERT_TRUE(RunUntil([] { return Map().IsRaycastTarget(); }));
                Run(1);
                if (const Shared<EventBase> focused =
                        FocusedEventHere()) {  // the others open after a look at it
                    TapSign(ElementOf(focused));
                    PressBack();
                    Run(2);
                }
                const Element boss = At(Kind::Boss, tier);
                // One of the three is enough on a first visit, when the camera has gone to an
                // event. On later visits the boss himself has to be within reach of a tap.
                EXPECT_TRUE(std::ranges::any_of(
                    std::initializer_list<Element>{At(Kind::EasyMoney, tier), At(Kind::Ladder, tier), boss},
                    [](const Element& race) { return race->Race()->State().IsOpen() && CanBeTapped(race); }));
                if (!isFirstVisit) EXPECT_TRUE(CanBeTapped(boss));
                // Arrows to distant events lie over the map, and a visible one must not cover the
                // boss. Hidden ones, with an alpha of 0, do not matter.
                for (const Element& event : Map().RaceElements())
                    if (const auto& arrow = event->NodeEdgeIndicator;
                        arrow && arrow->Find<CanvasGroup>()->Alpha() > 0)
                        EXPECT_FALSE(Overlap(BoxOf(arrow->GetNode()), BoxOf(boss->Sign()->GetNode())))
                            << event->Locator->GetNode()->Name();
                Leave();
            }
}

TEST_F(OnTheMap, DevelopersSeeALogoWhereNoEventRuns) {
    BootAs("veteran");
    Enter();
    Run(1);
    WorldMapScreen::ForceAllMapElementUnlocked = true;
    Map().UpdateWorldMapElementsState(false, true);
    Run(0.5);
    int logos = 0;
    for (const Element& element : Map().RaceElements()) {
        const auto race = element->Race();
        // Leaves places that have a live event's kind but no event. They show up only because of
        // the flag above, and their logo has to fall back on a default picture.
        if (!race || !RaceEventTypeExtensions::IsLiveEvent(race->RaceEventPayload()->RaceEventType()) ||
            LiveRaceOf(*race->RaceEventPayload()).event)
            continue;
        const auto logo = race->FindInChildren<LiveEventLogoElement>();
        const std::string& boss = logo->GetNode()->FindNode("Boss")->Find<ScreenImageLoader>()->ImageKey();
        EXPECT_TRUE(boss.ends_with("BossTier1_01_Event")) << boss;
        ++logos;
    }
    // Guards the loop itself: if no place qualified, it would have checked nothing and passed.
    EXPECT_GT(logos, 0);
}

TEST(RacePopupArt, GoesByTierAndNightAndTakesTheNearest) {
    // Tiers beyond the pictures go to the nearest, so 0 takes 01 and 6 takes 05. The same night
    // scene gives a night picture for tier 1 but the plain 03 for tier 3.
    const std::tuple<int32_t, const char*, const char*> cases[] = {{1, "BeachTown_Night", "01_night"},
                                                                   {3, "BeachTown_Night", "03"},
                                                                   {0, "DesertTown", "01"},
                                                                   {6, "DesertTown", "05"}};
    for (const auto& [tier, scene, picture] : cases)
        EXPECT_EQ(RacePopupBackgroundImageNames::Of(CarClass::Road, tier, scene),
                  std::string("V2_MapPopUp_Backing_") + picture);
}

using WorldMapBenchmark = OnTheMap;

// Runs only if TORVEX_BENCH is set, as it measures and checks nothing. The time of 200 refreshes
// is divided into one: 0.05 seconds in all would print as 250 us.
TEST_F(WorldMapBenchmark, Refreshes) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    BootAs("veteran");
    StartLiveLadder(5);
    Enter();
    Run(5);
    for (const bool isLiveOnly : {false, true}) {
        const Stopwatch watch;
        for (int i = 0; i < 200; ++i) Map().UpdateWorldMapElementsState(isLiveOnly);
        std::printf("%-44s %8.2f us\n", isLiveOnly ? "the map's live signs" : "all signs of the map",
                    watch.Seconds() / 200 * 1e6);
    }
}

TEST_F(WorldMapBenchmark, Avatars) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    BootAs("veteran");
    Enter();
    Run(3);
    const auto avatars = First<WorldMapSocialNodeCollection>();
    // Measures with the avatars that happen to be there and then with 20. A spawn may be refused,
    // for instance when the roads are full, so the attempts end after 100 and the printed number
    // is the one actually reached.
    for (const size_t count : {avatars->Nodes().size(), size_t{20}}) {
        for (int i = 0; i < 100 && avatars->Nodes().size() < count; ++i) avatars->CheckForAvailableSpawn();
        const Stopwatch watch;
        // Runs whole frames, so the figure is the cost of the map with its avatars; the difference
        // between the two lines is what the added ones cost.
        for (int i = 0; i < 200; ++i) App::RunFrame();
        std::printf("%-44s %8.2f us\n", Format("the map with {0} avatars", avatars->Nodes().size()).c_str(),
                    watch.Seconds() / 200 * 1e6);
    }
}

}  // namespace
}  // namespace torvex::game

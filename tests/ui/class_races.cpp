// The wide popup, in which the player browses the races of a class beside the road.
#include "game/campaign.h"
#include "game/data/wire/economy.h"
#include "game/entry/race_popups.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/entry/ladder_wheels.h"
#include "ui/entry/race_event_list.h"
#include "ui/map/race_event_element.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

using Kind = RaceEventType;

class ClassRaces : public SampleGame {
protected:
    // The last test writes to the races in the tier data, so the databases are forgotten to keep
    // such edits from the next test. The base class goes first, while they are still there.
    void TearDown() override {
        SampleGame::TearDown();
        RaceEventsDatabase::Forget();
        TierDatabase::Forget();
    }
    static bool CanRace() { return NodeAt("WideRacePopup/Race")->Find<Control>()->IsInteractable(); }
};

TEST_F(ClassRaces, SettlingOnATierChangesTheWholePopupAndTheRaceThatStarts) {
    Boot("veteran");
    const Ref<UserCarManager> garage = Game::UserCarManager();
    // Only the hero car of the Road class gets another model. Its userCarId stays, so the garage
    // still counts it as the hero car while the popup finds a tier B car in it.
    for (const Shared<UserCar>& car : garage->UserCars())
        if (const auto model = CarDatabase::GetByGUID(car->carGUID());
            garage->IsHeroCar(car->userCarId) && model->CarClass == CarClass::Road)
            car->carId = CarDatabase::GetByModel("Kalder_Caribou_2_Star")->Guid;
    Show("WideRacePopup");
    EXPECT_EQ(TextAt("WideRacePopup/Ladder/Words/Tier"), "Tier B ladder") << "that of the selected car";
    EXPECT_EQ(TextAt("WideRacePopup/Ladder/Round"), "Race 4");
    EXPECT_TRUE(CanRace());
    EXPECT_TRUE(IsShown("WideRacePopup/Ladder/Criteria/First/Met"));
    const std::string track = TextAt("WideRacePopup/TrackName");

    // The event carries the tier's index: 0 brings up tier D and 4 tier S. Tier D's ladder is won,
    // so there is nothing to start, and the criteria and the difficulty have nothing to describe.
    EventRouter::Route(GameUIEventCode::TierEventSelected, 0);
    EXPECT_EQ(TextAt("WideRacePopup/Ladder/Words/Tier"), "Tier D ladder");
    EXPECT_FALSE(CanRace()) << "won";
    EXPECT_FALSE(IsShown("WideRacePopup/Ladder/Criteria"));
    EXPECT_FALSE(IsShown("WideRacePopup/Difficulty"));

    EventRouter::Route(GameUIEventCode::TierEventSelected, 4);
    EXPECT_EQ(TextAt("WideRacePopup/Ladder/Round"), "Race 1");
    EXPECT_NE(TextAt("WideRacePopup/TrackName"), track);
    EXPECT_TRUE(CanRace());
    // The log begins only now, so that it holds what the tap on Race leads to and nothing from
    // opening the popup. The selected car is of tier B, so a race of tier S asks for another car
    // instead of starting.
    EntryLog log;
    Tap("WideRacePopup/Race");
    EXPECT_EQ(log.Take(), "CarSelectPopup") << "for tier S";
}

TEST_F(ClassRaces, AListShowsEachRaceOfAnEventAndOpensOnTheNext) {
    Boot("mid");
    // Row is inactive because it is only the pattern for the items. The count of 0 is a
    // placeholder until Init takes the number of races from the payload's event.
    constexpr const char* kList = R"(
template: BareFrame
children:
  - template: List
    node: Races
    set: {Rectangle.inset: [0, 0, 0, 0]}
    components:
      - RaceEventScrollRect: {m_snapToNextRace: true, m_type: Vertical, m_snap: Top, m_components: {m_viewport: Viewport, m_content: Items}, m_itemTemplate: Row, m_numberOfItems: 0}
    children:
      - {node: Row, active: false, components: [{Rectangle: {anchor: fill-top, size: [0, 400]}}, RaceEventElement, {RaceEventScrollItem: {m_raceEventElement: Row}}]}
)";
    const Ref<Node> screen =
        Instantiate(*Template::FromYaml(ParseYaml(kList, "Test.yaml"), "Test.yaml", &LogContentError));
    const Ref<RaceEventScrollRect> list = screen->FindInChildren<RaceEventScrollRect>();
    const auto payload =
        Make<RaceEventPayload>(CarClass::Road, 1, Kind::Ladder, 300, RaceEventOpenContext::WorldMap, false);
    const int races = payload->TierEvent()->RaceEvents.Count();
    // Valid indexes run from 0 to races - 1, so this one is two past the last. With 10 races it
    // would be 11, and the list has to open on 9.
    payload->RaceEventIndex = races + 1;
    list->Init(payload);
    Run(0.2f);

    EXPECT_EQ(list->ItemCount(), races);
    bool showsLast = false;
    for (const Ref<VantorScrollerItem>& item : list->Items()) {
        // Items whose index names no race have nothing to compare, so they are passed over.
        if (item->Index() < 0 || item->Index() >= races) continue;
        const auto shown = item.As<RaceEventScrollItem>()->RaceEventElement()->RaceEventPayload();
        // Each row needs a payload of its own. If the rows shared the caller's, they would all
        // report the same index, and the check of the caller's payload below would fail too.
        EXPECT_EQ(shown->RaceEventIndex, item->Index());
        showsLast |= item->Index() == races - 1;
    }
    EXPECT_TRUE(showsLast) << "a race behind the last one opens on the last";
    EXPECT_EQ(payload->RaceEventIndex, races + 1) << "the caller's stays";
    // The screen was instantiated by hand rather than through Show, so the test removes it itself.
    DestroyNow(screen);
}

TEST_F(ClassRaces, ARoundOpensOnceTheOneBeforeIsWon) {
    Boot("veteran");
    Show("WideRacePopup.rounds");
    EXPECT_EQ(TextAt("WideRacePopup/Rounds/Words/Tier"), "Kalder Caribou");
    EXPECT_EQ(TextAt("WideRacePopup/Rounds/Round"), "Round 4, race 2");
    EXPECT_TRUE(CanRace());
    EXPECT_TRUE(IsShown("WideRacePopup/Rounds/Prize/Car"));
    EXPECT_FALSE(IsShown("WideRacePopup/Rounds/Prize/Look"));

    // The array counts from 0 and the texts from 1. Round 4, the current one, is therefore
    // rounds[3], and the loop picks its neighbours: rounds[2], which lies behind the player, and
    // rounds[4], which isn't open yet. Neither can be raced, though both can be looked at.
    const auto rounds =
        Game::UserTierManager()->GetCarClassCarLadderEvent(CarClass::OffRoad, Kind::BossLadder)->RoundArray();
    ASSERT_EQ(rounds.Count(), 6);
    for (const auto& [round, text] : {std::pair(2, "Round 3, race 2"), std::pair(4, "Round 5, race 1")}) {
        EventRouter::Route(GameUIEventCode::CarLadderRoundSelected, rounds[round]);
        EXPECT_EQ(TextAt("WideRacePopup/Rounds/Round"), text);
        EXPECT_FALSE(CanRace());
    }
    Show("WideRacePopup.italy");
    EXPECT_FALSE(IsShown("WideRacePopup/Rounds/Prize/Car"));
    EXPECT_TRUE(IsShown("WideRacePopup/Rounds/Prize/Look")) << "Italy restyles a car";
}

TEST_F(ClassRaces, ATapOnACardOfTheWheelChoosesIt) {
    Boot("veteran");
    Show("WideRacePopup.rounds");
    // The card is found by its index, because the test needs its node's name for the path to tap.
    // Index 4 is round 5. Unlike the test above, which routes the event itself, this one goes
    // through the touch, and the second that follows lets the wheel settle.
    const auto cards = NodeAt("WideRacePopup/Rounds")->FindAllInChildren<CarLadderEventScrollRectItem>();
    const auto next = std::ranges::find_if(cards, [](const auto& card) { return card->Index() == 4; });
    ASSERT_NE(next, cards.end());
    Tap("WideRacePopup/Rounds/" + (*next)->GetNode()->Name());
    Run(1);
    EXPECT_EQ(TextAt("WideRacePopup/Rounds/Round"), "Round 5, race 1");
}

// The wheel can be touched before the talk begins, and then the pointer's button is grey.
TEST_F(ClassRaces, WhoeverTurnsTheWheelBeforeTheLessonCanTurnItBack) {
    Boot("veteran");
    // With no boss won or tried, boss 0 is the next one and boss 1 is still closed, so CanRace
    // tells which of the two the wheel has chosen.
    for (const Shared<UserTier>& tier : Game::UserTierManager()->GetClassUserTiers(CarClass::TracksAndLaps))
        tier->bossRacesWon = tier->bossRacesAttempted = 0;
    SetTutorial(FTUEStory::TracksAndLaps, FTUEStep::TracksAndLapsIntroduction, FTUEStep::None);
    Show("WideRacePopup.laps");
    ASSERT_TRUE(RunUntil(
        [] { return ScreenManager::Get()->IsOverlayOpen(OverlayNames::FTUEDialogueTracksAndLapsOverlay); }));
    // The cards are searched anew at each call, as a turn of the wheel may change which card
    // carries which index. If no card has the index, nothing is tapped.
    const auto choose = [&](int boss) {
        for (const auto& card : NodeAt("WideRacePopup/Bosses/Wheel")->FindAllInChildren<VantorScrollerItem>())
            if (card->Index() == boss) return Tap("WideRacePopup/Bosses/" + card->GetNode()->Name());
    };
    EXPECT_TRUE(CanRace());
    Navigation::CloseOverlay(OverlayNames::FTUEDialogueTracksAndLapsOverlay);
    // The order matters. The first choice of boss 1 gets through and greys the button, and going
    // back to boss 0 makes it usable again. Only then does the pointer hold the wheel, so the last
    // choose(1) changes nothing and the button stays usable.
    choose(1);
    Run(2);
    EXPECT_FALSE(CanRace());
    choose(0);
    Run(1);
    EXPECT_TRUE(CanRace());
    choose(1);
    Run(1);
    EXPECT_TRUE(CanRace()) << "now the pointer blocks the wheel";
}

// From the tap on the map to the start.
TEST_F(ClassRaces, EveryKindOfRaceStartsWithACarThatFits) {
    Boot("veteran");
    const Ref<UserCarManager> garage = Game::UserCarManager();
    const UserTierManager& tiers = *Game::UserTierManager();
    // With the introductions switched off, opening a race leads straight to its popup.
    for (const Kind kind : RaceEventUtils::kRaceEventTypes())
        VantorPlayerPrefs::SetBool(ShowIntroductionKey(kind), false);
    // Without a minimum PP, the car found below needs to match only in class and tier. These edits
    // go into the shared tier data, which TearDown drops.
    for (const Shared<TierData>& tier : TierDatabase::All())
        for (const Kind kind :
             {Kind::Ladder, Kind::EasyMoney, Kind::DailyClass, Kind::Boss, Kind::BossLadder})
            if (const auto race =
                    MapRace(tier->CarClass, tier->Tier, kind, MapSlotIndex::None, {}, 0)->RaceEvent()) {
                race->MinPP = 0;
                race->DifficultyOverride = 0;
            }
    using enum CarClass;
    const std::pair<CarClass, std::vector<Kind>> classes[] = {
        {OffRoad, {Kind::DailyClass, Kind::Ladder, Kind::BossLadder}},
        {TracksAndLaps, {Kind::DailyClass, Kind::Ladder, Kind::Boss}},
        {Italy, {Kind::DailyClass, Kind::EasyMoney, Kind::Ladder, Kind::BossLadder}}};
    for (const auto& [carClass, kinds] : classes)
        for (const Kind kind : kinds) {
            SCOPED_TRACE(Format("{0} {1}", NameOf(carClass), NameOf(kind)));
            // A boss ladder sets the tier for each round, so there the current round decides, not
            // the first active tier.
            int32_t tier = tiers.GetFirstActiveTier(carClass, kind, MapSlotIndex::None);
            if (kind == Kind::BossLadder)
                tier = tiers.GetCarClassCarLadderEvent(carClass, kind)->GetCurrentRound()->Tier;
            // The first car of the right class and tier will do. Without one the test has to stop,
            // since the iterator is dereferenced right after the check.
            const auto car = std::ranges::find_if(garage->UserCars(), [&](const Shared<UserCar>& one) {
                const auto model = CarDatabase::GetByGUID(one->carGUID());
                return model && model->ContainsCarClass(carClass) && model->Tier == tier;
            });
            ASSERT_NE(car, garage->UserCars().end()) << tier;
            // The car must be selected before MapRace is called, because the race is built with
            // the PP of the selected car.
            garage->SetSelectedUserCar(*car);
            EXPECT_TRUE(OpenRacePopup(
                MapRace(carClass, tier, kind, MapSlotIndex::None, {}, garage->CalculateSelectedUserCarPP()),
                true));
            Run(1);
            EntryLog log;
            // Some kinds open the wide popup and others the plain one, and both have a Race
            // button. "start" in the log means that no car choice came between.
            Tap(ScreenManager::Get()->IsPopupOpen(PopupNames::WideRacePopup) ? "WideRacePopup/Race"
                                                                             : "RacePopup/Race");
            EXPECT_EQ(log.Take(), "start");
            // A popup left open would make IsPopupOpen answer for the previous kind in the next
            // turn of the loop.
            Navigation::CloseAllPopups();
            Run(0.5);
        }
}

}  // namespace
}  // namespace torvex::game

// The wide popup, in which the player browses the races of a class beside the road.
#include "game/campaign.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

using Kind = RaceEventType;

class ClassRaces : public SampleGame {
protected:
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
    for (const Shared<UserCar>& car : garage->UserCars())
        if (const auto model = CarDatabase::GetByGUID(car->carGUID());
            garage->IsHeroCar(car->userCarId) && model->CarClass == CarClass::Road)
            car->carId = CarDatabase::GetByModel("Kalder_Caribou_2_Star")->Guid;
    Show("WideRacePopup");
    EXPECT_EQ(TextAt("WideRacePopup/Ladder/Words/Tier"), "Tier B ladder") << "that of the selected car";
    EXPECT_EQ(TextAt("WideRacePopup/Ladder/Words/Round"), "Race 4");
    EXPECT_TRUE(CanRace());
    EXPECT_TRUE(IsShown("WideRacePopup/Ladder/Criteria/First/Met"));
    const std::string track = TextAt("WideRacePopup/TrackName");

    EventRouter::Route(GameUIEventCode::TierEventSelected, 0);
    EXPECT_EQ(TextAt("WideRacePopup/Ladder/Words/Tier"), "Tier D ladder");
    EXPECT_FALSE(CanRace()) << "won";
    EXPECT_FALSE(IsShown("WideRacePopup/Ladder/Criteria"));
    EXPECT_FALSE(IsShown("WideRacePopup/Difficulty"));

    EventRouter::Route(GameUIEventCode::TierEventSelected, 4);
    EXPECT_EQ(TextAt("WideRacePopup/Ladder/Words/Round"), "Race 1");
    EXPECT_NE(TextAt("WideRacePopup/TrackName"), track);
    EXPECT_TRUE(CanRace());
    EntryLog log;
    Tap("WideRacePopup/Race");
    EXPECT_EQ(log.Take(), "CarSelectPopup") << "for tier S";
}

TEST_F(ClassRaces, ARoundOpensOnceTheOneBeforeIsWon) {
    Boot("veteran");
    Show("WideRacePopup.rounds");
    EXPECT_EQ(TextAt("WideRacePopup/Rounds/Words/Tier"), "Kalder Caribou");
    EXPECT_EQ(TextAt("WideRacePopup/Rounds/Words/Round"), "Round 4, race 2");
    EXPECT_TRUE(CanRace());
    EXPECT_TRUE(IsShown("WideRacePopup/Rounds/Prize/Car"));
    EXPECT_FALSE(IsShown("WideRacePopup/Rounds/Prize/Look"));

    const auto rounds =
        Game::UserTierManager()->GetCarClassCarLadderEvent(CarClass::OffRoad, Kind::BossLadder)->RoundArray();
    ASSERT_EQ(rounds.Count(), 6);
    for (const auto& [round, text] : {std::pair(2, "Round 3, race 2"), std::pair(4, "Round 5, race 1")}) {
        EventRouter::Route(GameUIEventCode::CarLadderRoundSelected, rounds[round]);
        EXPECT_EQ(TextAt("WideRacePopup/Rounds/Words/Round"), text);
        EXPECT_FALSE(CanRace());
    }
    Show("WideRacePopup.italy");
    EXPECT_FALSE(IsShown("WideRacePopup/Rounds/Prize/Car"));
    EXPECT_TRUE(IsShown("WideRacePopup/Rounds/Prize/Look")) << "Italy restyles a car";
}

}  // namespace
}  // namespace torvex::game

// Races from the grid to the finish, as the game runs them; the backend has no part in it.
#include "engine/app/app.h"
#include "game/driving/driver.h"

namespace torvex::game {

// Nothing comes after it.
class LastRace : public RaceController {
    REGISTERED(LastRace)
public:
    void PerformRaceEndedSceneChange() override {}
};
DESCRIBE(LastRace, RaceController) {}

namespace {

class Races : public testing::Test {
protected:
    void TearDown() override {
        EndScene();
        RaceController::SetRaceEventPayload(nullptr);
    }
    // The order and times of the finish.
    static std::string Run(const std::string& name) {
        EndScene();
        RaceController::SetRaceEventPayload(RaceEventPayload::ForRace(name));
        const Ref<TrackData> track =
            InstantiateAs<TrackData>(RaceController::RaceEventPayload()->RaceEvent()->TrackPrefab);
        const Ref<LastRace> race = Node::Make("Race")->Add<LastRace>();
        race->SetTrack(*track);
        const auto isOver = [&] {
            return race->FinishingRecords.size() == static_cast<size_t>(race->RaceNumOpponents()) + 1;
        };
        for (int i = 0; i < 200 * kSecond / 2 && !isOver(); ++i) App::RunFrame();
        std::string text;
        for (const RaceController::FinishingRecord& record : race->FinishingRecords)
            text += Format("{0} {1:F4}\n", record.CarController->GetNode()->Name(), record.Time);
        return text;
    }
};

TEST_F(Races, EverybodyFinishesAndTheSameRaceEndsTheSame) {
    const std::string first = Run("Road D Easy Money Easy 1");
    EXPECT_EQ(std::count(first.begin(), first.end(), '\n'), 8) << first;
    EXPECT_EQ(Run("Road D Easy Money Easy 1"), first);
    EXPECT_NE(Run("Road D Easy Money Easy 2"), first);
}

}  // namespace
}  // namespace torvex::game

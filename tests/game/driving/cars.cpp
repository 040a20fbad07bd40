/*
 * Sets up races for the driving tests: NewRace empties the scene, lays a track and puts a
 * StagedRace on it, whose new event data holds the lap count. AddCar takes event, spline and
 * speed-limit setting from that race, so it needs NewRace first. StartRace reaches just the cars
 * that exist when it is called, and the time it notes is what RunRace measures from.
 */
#include "game/driving/cars.h"

#include "engine/object/lifecycle.h"

namespace torvex::game {
namespace {

// Any hull of the content.
std::string Hull() {
    for (const std::string& mesh : Resources::Names("meshes"))
        if (mesh.ends_with("_Hull")) return mesh;
    throw Error("the content has no car");
}

// A car of a class that is only driven, not seen.
Shared<CarResources> ResourcesOf(CarClass carClass) {
    // Kept across races, one entry per class. The reference points into the map, so filling it
    // below fills the cache; if Hull throws, the entry stays empty and the next call tries again.
    static std::map<CarClass, Shared<CarResources>> all;
    Shared<CarResources>& resources = all[carClass];
    if (resources) return resources;
    const std::string name = NameOf(carClass) + "Car";
    std::string text =
        "node: " + name + "\ntemplate: " + name + "\nset:\n  Hull/MeshCollider.m_mesh: " + Hull();
    // These lines begin with a line break and two spaces so that they nest under set. They put the
    // wheels 1.45 apart sideways and 2.25 lengthwise.
    if (carClass == CarClass::Italy)
        text +=
            "\n  Wheels/FrontLeft.position: [-0.725, 0, 1.15]\n  Wheels/FrontRight.position: [0.725, 0, 1.15]"
            "\n  Wheels/RearLeft.position: [-0.725, 0, -1.1]\n  Wheels/RearRight.position: [0.725, 0, -1.1]";
    resources = Make<CarResources>(name, "", ePlayerType::AI);
    resources->CarPrefab = Template::FromYaml(ParseYaml(text, name), name, LogContentError);
    return resources;
}

}  // namespace

DESCRIBE(StagedRace, RaceController) {}

void EndScene() {
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    Lifecycle::EndFrame();
}

static Ref<RaceController> RaceOn(const Ref<TrackData>& track, int laps) {
    const Ref<RaceController> race = Node::Make("Race")->Add<StagedRace>();
    race->SetTrack(*track);
    race->RaceEvent = Make<RaceEventData>();
    race->RaceEvent->LapCount = laps;
    return race;
}

Ref<RaceController> NewRace(const TestTrack& track, int laps) {
    // The clearing comes before Build, or the new track would be destroyed with the old scene.
    EndScene();
    return RaceOn(track.Build(), laps);
}

Ref<RaceController> NewRace(const std::string& layout, int laps) {
    EndScene();
    return RaceOn(InstantiateAs<TrackData>(layout), laps);
}

Ref<CarController> AddCar(const Shared<CarData>& car, float upgrades, const Pose& start,
                          CarController::ePlayerType playerType) {
    const RaceController& race = *RaceController::Get();
    CarController::Setup setup;
    setup.PlayerType = playerType;
    setup.CarData = car;
    setup.Upgrades = CarUpgrades::All(upgrades);
    setup.RaceEvent = race.RaceEvent;
    setup.Splines = {race.Spline};
    setup.Transform = {nullptr, start.position, start.rotation};
    setup.EnableCarSpecificSpeedLimit = race.ApplyCarSpecificSpeedLimit;
    return CarController::Create(setup, ResourcesOf(car->CarClass));
}

void StartRace() {
    for (const Ref<CarController>& car : All<CarController>()) car->RaceStarted();
    RaceController::Get()->RaceStartTime = Clock::Time();
}

}  // namespace torvex::game

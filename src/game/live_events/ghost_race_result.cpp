#include "game/live_events/ghost_race_result.h"

#include "game/cars/car_controller.h"
#include "game/customisation/car_customisations.h"
#include "game/player/user_car_manager.h"

namespace torvex::game {
namespace {

template <class T>
std::string KeyOf(const Shared<T>& record) {
    return record ? record->Key() : "";
}

void AddLook(const Shared<UserCar>& car, GhostRaceResult& result) {
    const Shared<CarCustomisation> look = Game::CarCustomisations().GetCustomisation(car);
    if (!look || !look->Records()) return;
    const CarCustomisationRecords& records = *look->Records();
    result.bodyPaintKey = KeyOf(records.m_body_paint);
    result.wheelColourKey = KeyOf(records.m_wheel_colour);
    result.caliperColourKey = KeyOf(records.m_caliper_colour);
    result.decalKey = KeyOf(records.m_decal);
    result.noDecal = records.m_no_decal;
}

// Empty when there is none, as after a reset on the way.
std::string RecordedDrive(const CarController& /*car*/) {
    // TODO(ghost recordings): give the ghost its metadata and write it with Ghost::SerialiseToBinary.
    return "";
}

}  // namespace

bool FillGhostRaceResult(const RaceController& race, const GhostOpponent& opponent, const Guid& ghostId,
                         const std::optional<std::string>& ghostUrl, GhostRaceResult& result) {
    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    if (!car || !race.PlayerCar) {
        Debug::LogError("The result of the race can't be reported: could not get selected user car");
        return false;
    }
    race.FillRaceResult(result);
    result.userCarId = car->userCarId;
    result.opponentGhostId = ghostId;
    AddLook(car, result);
    result.scene = race.RaceEvent->TrackScene;
    result.track = race.RaceEvent->TrackPrefab;
    result.failedToDownloadGhost =
        ghostUrl && !ghostUrl->empty() && opponent.m_ghostConfig && opponent.m_ghostConfig->ReplayAsAI();
    result.file = RecordedDrive(*race.PlayerCar);
    return true;
}

}  // namespace torvex::game

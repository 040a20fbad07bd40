/*
 * Builds the report of a race against a ghost in two steps. FillGhostRaceResult checks that the
 * cars are there and fills in the outcome, the look and the track. TakeRecordedDrive then writes
 * the owner's data into the recorded drive and returns its bytes. Both read the selected car anew,
 * so they describe the same one only if the selection hasn't changed in between.
 */
#include "game/live_events/ghost_race_result.h"

#include "game/base/login_manager.h"
#include "game/cars/car_controller.h"
#include "game/customisation/car_customisations.h"
#include "game/data/races/race_database.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/race_messages.h"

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

// Several races can share a track, so a drive is filed under the first one in the database with
// the same scene and prefab, whichever was driven. Without a match the ID is a default one.
Guid FirstRaceOn(const RaceEventData& track) {
    for (const Shared<RaceEventData>& race : RaceEventsDatabase::All())
        if (race->TrackSceneName() == track.TrackSceneName() && race->TrackPrefab == track.TrackPrefab)
            return race->ID;
    return {};
}

// The car has told how it drove.
void AddOwner(const CurrentRace& race, const Shared<UserCar>& car, const Guid& opponentGhostId,
              Ghost& drive) {
    const auto levels = car->getAllUpgradeLevels();
    drive.UpgradeLevels.assign(levels.begin(), levels.end());
    drive.NumAugments = static_cast<uint8_t>(race.PlayerCarAugments.size());
    drive.AugmentIds = race.PlayerCarAugments;
    drive.RaceEventID = FirstRaceOn(*race.RaceEvent);
    drive.VantorID = Guid::Parse(LoginManager::UserId()).value_or(Guid());
    drive.DataVersion =
        LoginManager::Exists() ? static_cast<uint8_t>(LoginManager::Get()->DataVersion()) : uint8_t{0};
    drive.OpponentGhostId = opponentGhostId;
}

}  // namespace

bool FillGhostRaceResult(const CurrentRace& race, const GhostOpponent& opponent, const Guid& ghostId,
                         const std::optional<std::string>& ghostUrl, GhostRaceResult& result) {
    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    // Checked before anything is written, so a false return leaves the result untouched.
    if (!car || !race.PlayerCar) {
        Debug::LogError("The result of the race can't be reported: could not get selected user car");
        return false;
    }
    RaceMessages::FillRaceResult(race, result);
    result.userCarId = car->userCarId;
    result.opponentGhostId = ghostId;
    AddLook(car, result);
    result.scene = race.RaceEvent->TrackScene;
    result.track = race.RaceEvent->TrackPrefab;
    // True only if there was an address to download from and the opponent still replays as AI. A
    // race that had no ghost to fetch isn't a failure.
    result.failedToDownloadGhost =
        ghostUrl && !ghostUrl->empty() && opponent.m_ghostConfig && opponent.m_ghostConfig->ReplayAsAI();
    return true;
}

std::string TakeRecordedDrive(const CurrentRace& race, const Guid& opponentGhostId) {
    race.PlayerCar->CreateGhost();
    const Shared<Ghost> drive = race.PlayerCar->RecordedGhost();
    const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar();
    if (!drive || !car) return "";
    // The owner's data goes into the recorded ghost itself, so this has to come before the
    // serialising.
    AddOwner(race, car, opponentGhostId, *drive);
    return drive->SerialiseToBinary();
}

}  // namespace torvex::game

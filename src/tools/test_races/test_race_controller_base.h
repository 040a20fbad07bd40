// What the races of developers have in common. None of them counts: no backend, no fuel, no analytics. Unless a derived
// class says otherwise, nobody is there to see it: no display, no sound, no countdown, a computer drives.
#pragma once

#include "game/cars/car_controller.h"
#include "game/cars/car_inputs_ai.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"

namespace torvex::game {

class TestRaceControllerBase : public RaceController {
    REGISTERED(TestRaceControllerBase)
public:
    // The races of the tables that are made for tests. They have no track of their own.
    static constexpr const char *kEmptyRaceName = "TestRaceEmpty",
                                *kOneVersusOneRaceName = "TestRaceOneVersusOne",
                                *kFullRaceName = "TestRaceFullRace";

    // Of races that nobody drives. Each start sets it, as the way to a scene leads back to real time.
    static inline float UnattendedTimeScale = 1;

    template <SplashScreenData::SceneToSwitchTo scene>
    static void LeaveTo() {
        using enum SplashScreenData::RevealType;
        SplashScreenData::Show(
            Make<SplashScreenData>(FadeIn, SplashScreenData::RevealImageType::NightTime, scene));
    }

    void CreateSFX() override {}
    int GetRaceCountdownTime() const override { return 0; }
    bool IsRaceRestarting() const override { return false; }
    bool HUDAlwaysOff() const override { return true; }
    void RaceStarted() override;
    void OnFixedUpdate() override;

protected:
    // A headless run goes as fast as the machine can, so it needs no longer frames. Its figures are always the same.
    static void SpeedUp();
    // At each fixed step from the start to the finish: frames are long at a high time scale.
    virtual void Measure() {}
    // Seconds since the start at which a car first reached 60 and 100 mph; 0 while it hasn't.
    void NoteAcceleration(const CarController& car, float& toSixty, float& toHundred) const;

    // Changed, where the race needs it, only in a copy.
    void SetupTestRace(const Shared<RaceEventData>& race);
    // A car on the main course, 5 m along it, as it left the factory and driven by a computer.
    CarController::Setup SetupOfCar(const Shared<CarData>& car, int lod) const;
    CarInputsAI::Setup SetupOfDriver(const Ref<CarController>& playerCar) const;
    // Who drives a car: the drive that it replays, or else that computer driver.
    static void AddDriver(const Ref<CarController>& car, const CarInputsAI::Setup& driver);
    bool HasHitWall(const Ref<CarController>& car, float kiloNewtons) const;  // the player's car, and hard

private:
    bool m_hasMeasured = false;  // in this race
};

}  // namespace torvex::game

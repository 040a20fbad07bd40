// A developer's race: alone or against others, a ghost or a full field, with any car and any upgrades. It keeps the
// player car's speed and place every 10 metres and writes them into a file.
#pragma once

#include "tools/test_races/test_race_controller_base.h"
#include "tools/test_races/test_race_payload.h"

namespace torvex::game {

class TestRaceController : public TestRaceControllerBase {
    REGISTERED(TestRaceController)
public:
    static constexpr float kTestRaceSpeedCurveInterval = 10;  // metres between two samples

    // The test to run next; it takes the place of any other race that waits, and they take its.
    static const Shared<game::TestRacePayload>& TestRacePayload() { return g_payload; }
    static void SetTestRacePayload(const Shared<game::TestRacePayload>& payload);

    // Puts the chosen opponents into a race; no list changes nothing.
    void SetupTestRaceOpponents(RaceEventData& race,
                                const List<Shared<game::TestRacePayload::OpponentData>>& opponents);
    // As the track has them, as far as the car's stars allow.
    CarDebugUpgradeLevels CreateDebugDefaultCarUpgradeLevels(const Shared<CarData>& car) const;

    bool PlayerSuperBoostModeActive() const override;
    bool IsAttemptingSuperBoostBossRace() const override;
    void SetupRaceEvent() override;
    void GatherCarData() override;
    void CreateSFX() override { RaceController::CreateSFX(); }
    void CreateCars(int playerLod, int rivalLod, int opponentLod) override;
    int GetRaceCountdownTime() const override;
    bool IsRaceRestarting() const override;
    bool HUDAlwaysOff() const override;
    void PerformRaceEndedSceneChange() override;
    void PerformRaceExitSceneChange() override { Leave(); }
    static void Leave();  // to the tools, or to the menus that it came from
    void RaceStarted() override;
    void RaceTick(float raceTime, float distance) override;
    void Measure() override;
    void RaceFinished(int playerPosition, int rivalPosition, float totalDistance) override;

private:
    CarUpgrades ChooseUpgrades() const;
    void GatherOneOpponent();
    void CreatePlayer(int lod);
    void CreateOneOpponent(int lod);
    void CreateGhostOpponent(int lod);
    void TakeSample(float raceTime);
    std::string SpeedLog() const;

    // Looks that have no name of their own; none where the name tells all.
    Shared<game::CarVariant> m_playerLook;
    std::vector<Shared<game::CarVariant>> m_opponentLooks;  // by place in the race event's lists

    // One sample each: seconds, mph, and metres in the world.
    std::vector<float> TestRaceSpeedCurveTimes, TestRaceSpeedCurveSpeeds, TestRaceSpeedCurveXPositions,
        TestRaceSpeedCurveZPositions;
    float TestRaceCurrentInterval = 0;  // metres since the last sample

    static inline Shared<game::TestRacePayload> g_payload;
};

}  // namespace torvex::game

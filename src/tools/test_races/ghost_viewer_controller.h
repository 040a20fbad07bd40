// Shows one recorded drive on its track, with nobody else on the road.
#pragma once

#include "tools/test_races/test_race_controller_base.h"

namespace torvex::game {

struct GhostViewerPayload : Record {
    REGISTERED(GhostViewerPayload)
public:
    Shared<game::Ghost> Ghost;
    Shared<game::CarData> CarData;       // that drove it
    std::string TrackName, TrackPrefab;  // the scene, and the layout in it
};

class GhostViewerController : public TestRaceControllerBase {
    REGISTERED(GhostViewerController)
public:
    static constexpr float kExitDelay = 1.5f;  // seconds after the finish

    static const Shared<game::GhostViewerPayload>& GhostViewerPayload() { return g_payload; }
    static void SetGhostViewerPayload(const Shared<game::GhostViewerPayload>& payload);

    void SetupRaceEvent() override;
    void GatherCarData() override;
    void CreateCars(int playerLod, int rivalLod, int opponentLod) override;
    void PerformRaceEndedSceneChange() override { Start("End race", DelayedPerformRaceExitSceneChange()); }
    void PerformRaceExitSceneChange() override;

private:
    Routine DelayedPerformRaceExitSceneChange();

    static inline Shared<game::GhostViewerPayload> g_payload;
};

}  // namespace torvex::game

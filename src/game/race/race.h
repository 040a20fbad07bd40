// The root of every track scene: lays the track of the pending race and puts its controller on the same node.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class RaceController;
class TrackData;

class Race : public Component {
    REGISTERED(Race)
public:
    NESTED_ENUM(RaceType, int32_t, Game, StandAlone, TestRacePayload, RepeatedTestRacePayload,
                CarResolverTestRacePayload, GhostViewerPayload, PvGTestRacePayload)

    // A race of developers. The app hands them in; release builds have none.
    struct TestRace {
        RaceType type;
        std::optional<std::string> (*layout)();  // of the race that waits; none when none does
        Ref<RaceController> (*add)(Node& root);  // puts its controller on the scene's root
        void (*leave)();                         // to where it was asked for
    };
    static inline std::span<const TestRace> testRaces;

    // What a track scene runs next, and on which layout; StandAlone when nothing waits.
    static std::pair<RaceType, std::string> Pending();
    static bool IsNextSeasonal();  // only events and developers' races take the seasonal track

    void OnCreate() override;

private:
    Routine WaitForTrackPrefabToLoad(RaceType type, std::string name);
    static const TestRace* FindTestRace(RaceType type);  // none for races of the game
    void AddRaceControllerForType(RaceType type, const TrackData& track);
    void Fail(RaceType type, const std::string& what);
};

}  // namespace torvex::game

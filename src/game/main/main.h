// The root of the first scene: boots the game, then loads the hub or, for a new player, the tutorial race.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class RaceEventPayload;

class Main : public Component {
    REGISTERED(Main)
public:
    static Shared<RaceEventPayload> SetTutorialRaceEventPayload();             // makes it the pending race
    static std::string GetSceneName(const Shared<RaceEventPayload>& payload);  // empty without a race
    static std::string InitialiseTutorialRaceEventPayload() {
        return GetSceneName(SetTutorialRaceEventPayload());
    }

    void OnCreate() override;

private:
    Routine Initialise();
};

// The root of the empty scene between any two others. It frees what the last one used, then loads the scene that the
// splash screen names.
class SceneSwap : public Component {
    REGISTERED(SceneSwap)
public:
    void OnCreate() override { Start(Swap()); }

private:
    static Routine Swap();
};

}  // namespace torvex::game

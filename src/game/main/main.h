// The root of the first scene: boots the game and leads the player into his first race.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class Main : public Component {
    REGISTERED(Main)
public:
    static constexpr const char* kFirstRace = "Road D Easy Money Easy 1";

    void OnCreate() override { Start(Initialise()); }

    // Where the player chooses what comes next. As long as there is no hub, that is the next race.
    static void GoToHub();
    static std::string HubScene();

private:
    Routine Initialise();
    void ShowSplashScreen();
    Routine ClaimStarterCar();
    Routine StartRace();
    static std::string NextRace();
};

}  // namespace torvex::game

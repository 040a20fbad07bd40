// Stands in every track's scene. When a developer opens the scene on its own, it starts the game around it.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class Track : public Component {
    REGISTERED(Track)
public:
    bool IsInitialised() const { return m_initialised; }
    void OnCreate() override { Start(Initialise()); }

    static Routine BootGame();  // without a login; nothing happens when the game runs already

private:
    Routine Initialise();
    bool m_initialised = false;
};

}  // namespace torvex::game

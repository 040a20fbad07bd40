// A desk to listen at: the music, some sounds, and an engine whose revs follow a slider.
#pragma once

#include "game/audio/sfx.h"

namespace torvex::game {

class SoundCheck : public Component {
    REGISTERED(SoundCheck)
public:
    void OnStart() override;
    void OnUpdate() override;
    void OnDeveloperPage() override;
    void OnDestroy() override;

private:
    SFX::Engine m_engine = SFX::Engine::EightCylinder;
    float m_rpm = 1000, m_load = 1;
};

}  // namespace torvex::game

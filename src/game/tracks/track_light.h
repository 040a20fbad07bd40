// A layout that has a weather or an hour of its own. It stands among the day's or the night's furniture.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class TrackLight : public Component {
    REGISTERED(TrackLight)
public:
    const std::string& EnvironmentName() const { return m_environment; }
    void OnEnable() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    std::string m_environment;  // takes the place of the scene's
    std::string m_weather;      // a template that goes with the camera; may be empty
    Ref<Node> m_shown;
};

}  // namespace torvex::game

// The root of every track scene: lays the track of the pending race and puts its controller on the same node.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class RaceController;
class TrackData;

class Race : public Component {
    REGISTERED(Race)
public:
    void OnCreate() override;

private:
    Routine WaitForTrackPrefabToLoad(std::string name);
    void Fail(const std::string& what);
};

}  // namespace torvex::game

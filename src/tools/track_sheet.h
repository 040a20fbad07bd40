// Pictures for whoever makes content: tracks from above and from behind a car.
#pragma once

#include "core/spline.h"
#include "engine/engine.h"
#include "engine/render/camera.h"

namespace torvex::game {

// Draws a map of each track and what a driver sees along it into one picture, then ends the game. The
// middle view is of the moment that the layout is remembered for:
//     ./play --scene TrackSheet --sheet tracks.png [--only UTurn,Tier2] [--views 8] [--light BeachCoast_Night]
// In a light that ends with _Halloween they wear their dressing.
class TrackSheet : public Component {
    REGISTERED(TrackSheet)
public:
    void OnStart() override;

private:
    struct Place {
        std::string track, light;
    };
    Routine Draw(std::vector<Place> places, std::string file);
    void LookDown(const Spline& course);
    void Follow(const Spline& course, float distance);

    Ref<Camera> m_camera;
    Ref<Node> m_car;
};

}  // namespace torvex::game

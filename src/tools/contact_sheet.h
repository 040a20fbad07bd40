// Pictures for whoever makes content: all cars on one sheet.
#pragma once

#include "engine/engine.h"
#include "engine/render/camera.h"

namespace torvex::game {

// Draws cars beside each other into one picture, then ends the game:
//     ./play --scene CarSheet --sheet cars.png [--only Halden,Pip_City] [--look __Rival1] [--columns 4]
// Each car is seen from the front, or with --round also from the side and from the rear.
class CarSheet : public Component {
    REGISTERED(CarSheet)
public:
    void OnStart() override;

private:
    Routine Draw(std::vector<std::string> cars, std::string file);
    // Puts a car and its camera up; the tile is a part of the window.
    Ref<Node> Show(const std::string& car, int view, int tile, int columns);
};

}  // namespace torvex::game

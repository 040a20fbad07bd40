// Shows a place of the menus without any screen, with a car in it and its camera under the finger.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class CarController;
class WorldMapCamera;

class Showroom : public Component {
    REGISTERED(Showroom)
public:
    // "Hub", "ShopHub" or "WorldMapHub"; the model is one of the catalogue's. The car, where the place has one.
    Ref<CarController> Open(const std::string& place, const std::string& model);

    void OnStart() override;
    void OnDeveloperPage() override;

private:
    Routine OpenFromArguments();

    Ref<Node> m_place;
    Ref<WorldMapCamera> m_map;
};

}  // namespace torvex::game

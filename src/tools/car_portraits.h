// Places the capture's camera for every model, and takes the built-in panels and thumbnails with it.
#pragma once

#include "game/pictures/car_image_capture.h"

namespace torvex::game {

class CarPortraits : public Component {
    REGISTERED(CarPortraits)
public:
    void OnStart() override;

private:
    Routine TakeAll(std::string content);
};

}  // namespace torvex::game

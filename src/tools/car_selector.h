// The search for a car in a tool's long list. The tool's controls make room for it.
#pragma once

#include "engine/object/event_subscriber.h"
#include "game/data/cars/car_data.h"

namespace torvex::game {

class CarSelector : public EventSubscriber {
    REGISTERED(CarSelector)
public:
    // The function gets the place of each car that is picked until the developer closes the popup.
    void Open(const std::vector<Shared<CarData>>& cars, int chosen, std::function<void(int index)> choose);

protected:
    void Subscribe() override;

private:
    Ref<Node> m_uiContainer;  // the controls
};

}  // namespace torvex::game

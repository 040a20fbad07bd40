// A car's performance as bars, from the formulas that drive it in a race. The template is CarStatBars.
#pragma once

#include "engine/uikit/label.h"
#include "game/car_body/global_car_params.h"
#include "game/data/cars/car_data.h"
#include "game/data/wire/user_car.h"

namespace torvex::game {

// Up to four layers over one track. A catalogue car has only the current and the potential one.
class CarStatBarElement : public Component {
    REGISTERED(CarStatBarElement)
public:
    // With a part, it also previews that part's next level.
    void UpdateBars(const Shared<UserCar>& userCar, std::optional<CarUpgradeType> preview = {});
    void UpdateBars(const Shared<CarData>& car);
    void Clear();

private:
    struct Layers {
        float current = 0, withAugments = 0, upgraded = 0, potential = 0;
    };
    void Show(const Layers& layers);
    void UpdateBar(const Ref<Rectangle>& bar, float value) const;
    void ShowGain(const Ref<Label>& label, float gain) const;
    std::string FormatValue(float value) const;

    CarStatType m_stat = CarStatType::Torque;
    Ref<Rectangle> m_base_bar, m_augments_bar, m_upgrade_bar, m_potential_bar;
    Ref<Label> m_base_value_text, m_augments_value_text, m_upgrade_value_text;
};

class CarStatBarsElement : public Component {
    REGISTERED(CarStatBarsElement)
public:
    void UpdateBars(const Shared<UserCar>& userCar, std::optional<CarUpgradeType> preview = {});
    void UpdateBars(const Shared<CarData>& car);
    void Clear();

private:
    std::vector<Ref<CarStatBarElement>> m_bars;
};

}  // namespace torvex::game

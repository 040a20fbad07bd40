// Lets the numbers of the top bar count from an old value to a new one, fast at first and slower towards the end.
// A count moves only when it is read: read it once a frame, and only while its CanUpdate… is true.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class CurrencyAnimationManager : public EventSubscriber {
    REGISTERED(CurrencyAnimationManager)
public:
    struct Counter {
        float minimumStep = 1;
        int32_t shown = 0;
        bool isRunning = false;  // until the first step after the target was reached

        int32_t Step(int32_t target, float seconds);  // gives what to show
    };

    int32_t Cash();
    int32_t Gold();
    int32_t Fuel();
    int32_t GoldKeys();
    int32_t SilverKeys();
    int32_t BronzeKeys();

    bool CanUpdateCash() const { return m_cash.isRunning; }
    bool CanUpdateGold() const { return m_gold.isRunning; }
    bool CanUpdateFuel() const { return m_fuel.isRunning; }
    bool CanUpdateGoldKeys() const { return m_goldKeys.isRunning; }
    bool CanUpdateSilverKeys() const { return m_silverKeys.isRunning; }
    bool CanUpdateBronzeKeys() const { return m_bronzeKeys.isRunning; }

protected:
    void Subscribe() override;

private:
    static constexpr float k_cashMinimumTotalChangeSpeed = 50, k_goldMinimumTotalChangeSpeed = 2,
                           k_fuelMinimumTotalChangeSpeed = 1, k_keysMinimumTotalChangeSpeed = 1.2f;

    Counter m_cash{k_cashMinimumTotalChangeSpeed}, m_gold{k_goldMinimumTotalChangeSpeed},
        m_fuel{k_fuelMinimumTotalChangeSpeed}, m_goldKeys{k_keysMinimumTotalChangeSpeed},
        m_silverKeys{k_keysMinimumTotalChangeSpeed}, m_bronzeKeys{k_keysMinimumTotalChangeSpeed};
};

}  // namespace torvex::game

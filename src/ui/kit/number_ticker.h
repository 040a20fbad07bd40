// Counts the label beside it up to a number.
#pragma once

#include "engine/uikit/label.h"

namespace torvex::game {

// An animation moves m_value from 0 to 1; with a duration, the ticker does that itself.
class NumberTicker : public Component {
    REGISTERED(NumberTicker)
public:
    // ExpoEaseIn starts fast and ExpoEaseOut ends fast: the names say how the counting slows down.
    NESTED_ENUM(EasingType, int32_t, ExpoEaseIn, ExpoEaseOut, ExpoEaseInOut)

    // Begins after so many seconds, and its own delay.
    void RefreshData(int32_t number, int32_t minNumber = 0, float wait = 0);
    void SetFormat(std::string format) { m_format = std::move(format); }
    void Finish() { Show(m_value = 1); }
    int32_t ValueAt(float progress) const;

    void OnUpdate() override;

    float m_value = 0;
    bool m_slowDown = false;
    EasingType m_slowDownEasingType = EasingType::ExpoEaseOut;

private:
    void Show(float progress);

    float m_delay = 0, m_duration = 0;  // seconds of real time
    std::string m_format = "{0:#,##0}";
    int32_t m_number = 0, m_minNumber = 0;
    std::optional<float> m_elapsed;  // none once the number stands
};

}  // namespace torvex::game

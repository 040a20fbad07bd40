// The number in the label beside it doesn't jump: it moves to its new value, in game time.
#pragma once

#include "engine/uikit/screens/names.h"
#include "engine/uikit/widgets/vantor_text.h"

namespace torvex {

class AnimatedNumber : public Component {
    REGISTERED(AnimatedNumber)
public:
    // The first two show a place between start and end: an animation moves it, or it follows its target.
    NESTED_ENUM(Mode, uint8_t, Animated, LerpOverTime, ValueOverTime)
    NESTED_ENUM(Easing, uint8_t, Linear, EaseIn, EaseOut, EaseInOut, EaseInCubic, EaseOutCubic,
                EaseInOutCubic)

    void OnCreate() override;
    void OnLateUpdate() override;

    float CurrentValue() const { return m_currentValue; }
    void SetTargetValue(float value);          // for ValueOverTime
    void SetLerpTarget(float share);           // for LerpOverTime, from 0 to 1
    void SetStartEnd(float start, float end);  // shown at once

    Mode m_mode = Mode::Animated;
    bool m_instant = false;  // it lands on each target at once

private:
    float Ease() const;
    float GetLerpedValue();
    void PlayValueChangedSound() const;
    void UpdateText() const;

    float m_startValue = 0, m_endValue = 0;
    float m_lerp = 0;      // between the two
    float m_lerpTime = 1;  // seconds
    Easing m_easing = Easing::Linear;
    std::string m_format = "{0}";
    bool m_commaSeparatedFormat = false;
    SoundClipNamesClass m_soundWhenNumberChange = SoundClipNames::None;  // while m_lerp rises
    SoundClipNamesClass m_soundWhenReachTarget = SoundClipNames::None;

    Ref<VantorText> m_label;
    float m_currentValue = 0, m_targetValue = 0;
    float m_previousLerp = 0, m_lerpTarget = 0;
    double m_lerpStartTime = -std::numeric_limits<double>::infinity();
};

}  // namespace torvex

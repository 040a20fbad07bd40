// Numbers and bars that don't jump: they move to their new value, in game time. Each frame covers a share of the way
// that is left, so only start and end are the same at every frame rate.
#pragma once

#include "engine/uikit/screens/names.h"
#include "engine/uikit/widgets/vantor_text.h"

namespace torvex {

class Image;

// For the label beside it.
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
    float StartValue() const { return m_startValue; }
    float EndValue() const { return m_endValue; }
    void SetCurrentValue(float value) { m_currentValue = value; }  // where ValueOverTime goes on from
    float LerpValue() const { return m_lerp; }
    void SetLerpValue(float share) { m_lerp = share; }
    void UpdateText(std::string text) const { SetText(m_label, std::move(text)); }
    void ClearLabel() const { UpdateText(""); }

    Mode m_mode = Mode::Animated;
    bool m_instant = false;                                              // it lands on each target at once
    SoundClipNamesClass m_soundWhenNumberChange = SoundClipNames::None;  // while m_lerp rises
    SoundClipNamesClass m_soundWhenReachTarget = SoundClipNames::None;

private:
    float GetLerpedValue();
    void PlayValueChangedSound() const;
    void UpdateText() const;

    float m_startValue = 0, m_endValue = 0;
    float m_lerp = 0;      // between the two
    float m_lerpTime = 1;  // seconds
    Easing m_easing = Easing::Linear;
    std::string m_format = "{0}";
    bool m_commaSeparatedFormat = false;

    Ref<VantorText> m_label;
    float m_currentValue = 0, m_targetValue = 0;
    float m_previousLerp = 0, m_lerpTarget = 0;
    double m_lerpStartTime = -std::numeric_limits<double>::infinity();
};

// Fills an image between two marks of its scale, by a progress from 0 to 1.
class AnimatedFillBar : public Component {
    REGISTERED(AnimatedFillBar)
public:
    NESTED_ENUM(Mode, uint8_t, Animated,
                LerpOverTime)  // an animation moves the progress, or it follows its target

    float Progress() const { return m_progress; }
    float ProgressTarget() const { return m_progressTarget; }
    void SetProgressTarget(float progress);
    void SetColor(const Colour& colour);

    void OnLateUpdate() override;

    Mode m_mode = Mode::Animated;
    bool m_instant = false;

private:
    Ref<Image> m_fill;
    int m_min = 0;  // unused
    int m_max = 100;
    int m_startValue = 30, m_endValue = 100;
    AnimatedNumber::Easing m_easing = AnimatedNumber::Easing::Linear;
    float m_lerpTime = 1;  // seconds

    float m_progress = 0, m_progressTarget = 0;
    double m_lerpStartTime = -std::numeric_limits<double>::infinity();
};

}  // namespace torvex

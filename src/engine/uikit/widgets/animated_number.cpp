/*
 * Moves a number or a bar nearer to its target in each late update. Setting a target restarts the
 * clock; the update then eases from where the last frame ended, so the result of one frame is the
 * start of the next. The number rewrites its label when its value changes, while the bar sets its
 * image's fill each time it is shown.
 */
#include "engine/uikit/widgets/animated_number.h"

#include "core/easing.h"
#include "engine/uikit/image.h"
#include "engine/uikit/screens/screen_base.h"

namespace torvex {
namespace {

// The tolerance grows with the numbers: 1000000 and 1000001 are alike, but nothing except zero is
// like zero.
bool AreAlike(float a, float b) { return std::abs(a - b) <= 1e-6f * std::max(std::abs(a), std::abs(b)); }
bool IsWhole(float value) { return AreAlike(value, std::round(value)); }

// The share of what is left that this frame covers.
float EaseFraction(AnimatedNumber::Easing easing, double startTime, float duration) {
    using Curves = EasingFunctions;
    // Indexed by Easing, so the order must stay that of the enum.
    constexpr Animate::Function kCurves[] = {Curves::Linear,        Curves::EaseIn,      Curves::EaseOut,
                                             Curves::EaseInOut,     Curves::CubicEaseIn, Curves::CubicEaseOut,
                                             Curves::CubicEaseInOut};
    const double passed = Clock::Time() - startTime;
    // Also catches a duration of zero before the division, and the infinite time passed while no
    // target was ever set.
    if (passed >= duration) return 1;
    return Clamp01(kCurves[static_cast<size_t>(easing)](static_cast<float>(passed) / duration));
}

bool IsShown(const Ref<Graphic>& graphic) {
    const Ref<Canvas> canvas = graphic ? graphic->GetCanvas() : nullptr;
    return canvas && canvas->IsEnabled();
}

}  // namespace

DESCRIBE(AnimatedNumber, Component) {
    FIELDS(m_mode, m_startValue, m_endValue, m_lerp, m_lerpTime, m_easing, m_format, m_commaSeparatedFormat,
           m_soundWhenNumberChange, m_soundWhenReachTarget);
}

void AnimatedNumber::OnCreate() {
    m_label = Find<VantorText>();
    SetStartEnd(m_startValue, m_endValue);
}

void AnimatedNumber::SetTargetValue(float value) {
    m_targetValue = value;
    m_lerpStartTime = Clock::Time();
}

void AnimatedNumber::SetLerpTarget(float share) {
    m_lerpTarget = share;
    m_lerpStartTime = Clock::Time();
}

void AnimatedNumber::SetStartEnd(float start, float end) {
    m_startValue = start;
    m_endValue = end;
    m_currentValue = GetLerpedValue();
    UpdateText();
}

void AnimatedNumber::OnLateUpdate() {
    // A pause stops the easing, but Animated goes on, since an animation may still move m_lerp.
    // The clock also runs while the label is hidden, so a late return can land on the target at
    // once.
    if (!IsShown(m_label) || (Clock::Step() == 0 && !m_instant && m_mode != Mode::Animated)) return;
    const float value = GetLerpedValue();
    if (value == m_currentValue && !m_instant) return;
    m_currentValue = value;
    // The sound compares m_currentValue with the end, so that must be set before.
    if (std::exchange(m_previousLerp, m_lerp) < m_lerp) PlayValueChangedSound();
    UpdateText();
}

// Advances m_lerp in LerpOverTime, so an extra call moves it further. ValueOverTime from 0 to 100
// in one second, linear, with frames each quarter, shows 25, 62, 90 and 100: halves round to even.
float AnimatedNumber::GetLerpedValue() {
    const auto whole = [](float value) { return static_cast<float>(RoundToEven(value)); };
    const float share = m_instant ? 1 : EaseFraction(m_easing, m_lerpStartTime, m_lerpTime);
    if (m_mode == Mode::ValueOverTime) return whole(std::lerp(m_currentValue, m_targetValue, share));
    if (m_mode == Mode::LerpOverTime) m_lerp = std::lerp(m_lerp, m_lerpTarget, share);
    const float value = std::lerp(m_startValue, m_endValue, Clamp01(m_lerp));
    // Fractions show only if an end has one: 0 to 10 at 0.25 gives 2, not 2.5.
    return IsWhole(m_startValue) && IsWhole(m_endValue) ? whole(value) : value;
}

void AnimatedNumber::PlayValueChangedSound() const {
    const SoundClipNames last = m_soundWhenReachTarget.Value();
    const bool isLast = last != SoundClipNames::None && AreAlike(m_currentValue, m_endValue);
    PlaySound(isLast ? last : m_soundWhenNumberChange.Value());
}

void AnimatedNumber::UpdateText() const {
    SetText(m_label,
            Format(m_format, FormatNumber(m_commaSeparatedFormat ? "{0:#,##0}" : "{0}", m_currentValue)));
}

// ---------------------------------------------------------------- bars

DESCRIBE(AnimatedFillBar, Component) {
    FIELDS(m_mode, m_easing, m_fill, m_min, m_max, m_startValue, m_endValue, m_progress, m_lerpTime);
}

void AnimatedFillBar::SetProgressTarget(float progress) {
    m_progressTarget = progress;
    m_lerpStartTime = Clock::Time();
}

void AnimatedFillBar::SetColor(const Colour& colour) {
    if (m_fill) m_fill->SetTint(colour);
}

void AnimatedFillBar::OnLateUpdate() {
    if (!IsShown(m_fill)) return;
    if (m_mode == Mode::LerpOverTime && (m_instant || Clock::Step() > 0))
        m_progress = std::lerp(m_progress, m_progressTarget,
                               m_instant ? 1 : EaseFraction(m_easing, m_lerpStartTime, m_lerpTime));
    // With marks 30 and 100, a progress of 0.5 puts the mark at 65.
    const float mark =
        Lerp(static_cast<float>(m_startValue), static_cast<float>(m_endValue), Clamp01(m_progress));
    m_fill->SetFill(Fraction(mark, 0, static_cast<float>(m_max)));
}

}  // namespace torvex

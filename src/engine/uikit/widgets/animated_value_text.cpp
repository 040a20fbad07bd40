/*
 * Counts a whole number up to its target along a sine curve. Start and target differ only while a
 * count runs; arriving makes them equal, which stops the updates.
 */
#include "engine/uikit/widgets/animated_value_text.h"

#include "core/easing.h"

namespace torvex {

DESCRIBE(VantorAnimatedValueText, VantorText) { FIELDS(m_anim_time); }

void VantorAnimatedValueText::SetTarget(int start, int target) {
    // A running count keeps its start and its time; only the target changes.
    if (m_start_value == m_target_value) {
        m_start_value = start;
        m_current_anim_time = 0;
    }
    m_target_value = target;
    if (target == m_start_value) Show(target);
}

void VantorAnimatedValueText::ResetAnim() {
    m_current_anim_time = 0;
    m_start_value = m_target_value = 0;
    m_shownValue.reset();
}

void VantorAnimatedValueText::OnUpdate() {
    if (m_start_value == m_target_value) return;
    const float share =
        m_current_anim_time >= m_anim_time ? 1 : Ease(Easing::SineInOut, m_current_anim_time / m_anim_time);
    m_current_anim_time += Clock::Step();
    const double way = static_cast<double>(m_target_value) - m_start_value;
    // A fall jumps to the target at once. A rise is rounded down: 0 to 5 shows 2 at half share.
    const int value = way < 0 ? m_target_value : ToInt32(std::floor(m_start_value + share * way));
    Show(value);
    if (value == m_target_value) m_start_value = value;
}

void VantorAnimatedValueText::Show(int value) {
    if (std::exchange(m_shownValue, value) != value) SetText(FormatNumber(m_format, value));
}

}  // namespace torvex

/*
 * Turns a progress from 0 to 1 into a number between two bounds and writes it to the label.
 * RefreshData starts a count, and OnUpdate shows it until the progress reaches 1, when Show clears
 * m_elapsed and the updates stop.
 */
#include "ui/kit/number_ticker.h"

namespace torvex::game {

DESCRIBE(NumberTicker, Component) {
    FIELDS(m_value, m_slowDown, m_slowDownEasingType, m_delay, m_duration, m_format);
}

void NumberTicker::RefreshData(int32_t number, int32_t minNumber, float wait) {
    m_number = number;
    m_minNumber = minNumber;
    // The wait is a negative start: with a wait of 2 and a delay of 1, counting begins after 3
    // seconds.
    m_elapsed = -wait;
    Show(m_value = 0);
}

void NumberTicker::OnUpdate() {
    if (!m_elapsed) return;
    *m_elapsed += Clock::UnscaledStep();
    // The maximum keeps the progress at 0 while the quotient is still negative, and never lets it
    // run backwards.
    if (m_duration > 0) m_value = std::max(m_value, (*m_elapsed - m_delay) / m_duration);
    Show(m_value);
}

void NumberTicker::Show(float progress) {
    SetText(Find<Label>(), FormatNumber(m_format, ValueAt(progress)));
    if (progress >= 1) m_elapsed.reset();
}

int32_t NumberTicker::ValueAt(float progress) const {
    if (progress >= 1) return m_number;  // two of the curves end just below 1
    const auto easeIn = [](float t) { return std::exp2(10 * (t - 1)); };
    const auto easeOut = [](float t) { return 1 - std::exp2(-10 * t); };
    if (m_slowDown && m_slowDownEasingType == EasingType::ExpoEaseIn)
        progress = easeOut(progress);
    else if (m_slowDown && m_slowDownEasingType == EasingType::ExpoEaseOut)
        progress = easeIn(progress);
    else if (m_slowDown)
        progress = progress < 0.5f ? easeIn(2 * progress) / 2 : (1 + easeOut(2 * progress - 1)) / 2;
    return m_minNumber + static_cast<int32_t>(static_cast<double>(progress) * (m_number - m_minNumber));
}

}  // namespace torvex::game

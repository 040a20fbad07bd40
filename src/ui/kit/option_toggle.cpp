#include "ui/kit/option_toggle.h"

#include "game/cars/tilt_controls.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(OptionToggle, Component) {
    FIELDS(m_optionType, m_toggle);
    OPERATIONS(OnToggleChanged);
}
DESCRIBE(TiltSensitivitySlider, EventSubscriber) {
    FIELDS(m_slider, m_value);
    OPERATIONS(OnValueChanged);
}

void OptionToggle::Show(bool isOn) {
    if (m_toggle) m_toggle->SetOnQuietly(isOn);
}

void OptionToggle::OnToggleChanged(bool isOn) {
    EventRouter::Route(GameUIEventCode::Option_Toggled, List<Value>{m_optionType, isOn});
}

void TiltSensitivitySlider::Subscribe() {
    for (const GameEventCode code : {GameEventCode::TiltControls_On, GameEventCode::TiltControls_Off})
        SubscribeTo(code, [this] { RefreshData(); });
}

void TiltSensitivitySlider::RefreshData() {
    const int level = TiltControls::TurnSensitivity();
    SetText(m_value, std::to_string(level));
    if (!m_slider) return;
    m_slider->SetRange(1, TiltControls::kNumSensitivityLevels);
    m_slider->SetValueQuietly(static_cast<float>(level));
    m_slider->SetInteractable(TiltControls::TiltControlsEnabled);
}

void TiltSensitivitySlider::OnValueChanged(float value) {
    TiltControls::SetTurnSensitivity(ToInt32(RoundToEven(value)));
    RefreshData();
}

}  // namespace torvex::game

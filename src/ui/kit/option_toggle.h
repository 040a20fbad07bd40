// The controls of the player's options, wherever they stand.
#pragma once

#include "engine/object/event_subscriber.h"
#include "engine/uikit/control.h"
#include "engine/uikit/label.h"

namespace torvex::game {

ENUM(OptionType, int32_t, None = -1, SFX, Music, TiltControls, RearViewMirror, SwapNitrous, TargetedAds,
     ShowHud, ShowOpponentTag, ShowOpponentGhost, ShowRacingLine, ShowTorvexPoints, ShowSocialName)

// It tells of a change with Option_Toggled; the screen that it stands on acts on that.
class OptionToggle : public Component {
    REGISTERED(OptionToggle)
public:
    game::OptionType OptionType() const { return m_optionType; }
    bool ToggleIsOn() const { return m_toggle && m_toggle->IsOn(); }
    void Show(bool isOn);  // as the option stands; nobody is told

    void OnToggleChanged(bool isOn);

private:
    game::OptionType m_optionType = game::OptionType::None;
    Ref<Toggle> m_toggle;
};

class TiltSensitivitySlider : public EventSubscriber {
    REGISTERED(TiltSensitivitySlider)
public:
    void RefreshData();
    void OnValueChanged(float value);

protected:
    void Subscribe() override;

private:
    Ref<Slider> m_slider;
    Ref<Label> m_value;
};

}  // namespace torvex::game

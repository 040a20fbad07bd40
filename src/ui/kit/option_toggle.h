// The controls of the player's options, wherever they stand.
#pragma once

#include "engine/object/event_subscriber.h"
#include "engine/uikit/image.h"
#include "engine/uikit/widgets/toggles.h"
#include "engine/uikit/widgets/vantor_text.h"
#include "game/player/race_options.h"

namespace torvex::game {

// It tells of a change with Option_Toggled; the screen that it stands on acts on that.
class OptionToggle : public Component {
    REGISTERED(OptionToggle)
public:
    game::OptionType OptionType() const { return m_optionType; }
    bool ToggleIsOn() const;
    void SetToggleIsOn(bool isOn);  // a toggle tells only of a change, a switch always
    void Show(bool isOn);           // as the option stands; nobody is told

    void OnCreate() override { ShowLooks(ToggleIsOn()); }
    void OnToggleChanged(bool isOn);

private:
    void ShowLooks(bool isOn);

    game::OptionType m_optionType = game::OptionType::None;
    Ref<Toggle> m_toggle;  // one of these two
    Ref<ToggleSwitch> m_toggleSwitch;

    // What isn't set stays as the template has it.
    Ref<Image> m_icon;
    Asset<Sprite> m_iconOnSprite, m_iconOffSprite;
    Ref<VantorText> m_label;
    LocalisationKeysClass m_labelOnKey, m_labelOffKey;
    Colour m_labelOnColor = Colour::kClear, m_labelOffColor = Colour::kClear;
};

// A tab whose overlay is open while it is on.
class OverlayToggle : public Component {
    REGISTERED(OverlayToggle)
public:
    const Ref<VantorToggle>& Toggle() const { return m_toggle; }
    OverlayNames OverlayName() const { return m_overlayName.Value(); }

    void OnToggleChanged(bool isOn) { SetToggleState(isOn, true); }
    void SetToggleState(bool isOn, bool setOverlay);  // without the overlay it only changes its colours

private:
    Ref<VantorToggle> m_toggle;
    OverlayNamesClass m_overlayName;
    Ref<Graphic> m_toggleText, m_toggleIcon;
    Colour m_toggleTextOnColor, m_toggleTextOffColor;
};

// Opens a screen on one of its tabs, with something for that tab's overlay.
struct TabScreenData : Record {
    REGISTERED(TabScreenData)
public:
    explicit TabScreenData(OverlayNames overlay = OverlayNames::None, Value param = {})
        : m_overlayName(overlay), m_overlayParam(std::move(param)) {}
    // A screen may also be opened with only the name of the overlay. None when it names no tab.
    static Shared<TabScreenData> Of(const Value& screenPayload);

    OverlayNames m_overlayName;
    Value m_overlayParam;
};

// For a screen whose overlays have just been settled: opens one of its tabs, or the first one when no tab has that name.
void OpenFirstTab(const std::vector<Ref<OverlayToggle>>& tabs, OverlayNames wanted, const Value& data);

class TiltSensitivitySlider : public EventSubscriber {
    REGISTERED(TiltSensitivitySlider)
public:
    void OnStart() override { RefreshData(); }
    void RefreshData();
    void OnValueChanged(float value);

protected:
    void Subscribe() override;

private:
    Ref<Slider> m_slider;
    Ref<Label> m_value;
};

}  // namespace torvex::game

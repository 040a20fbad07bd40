// The controls of the player's options.
#include "engine/uikit/screen.h"
#include "engine/uikit/styles.h"
#include "game/cars/tilt_controls.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/kit/option_toggle.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

using OptionControls = UiTest;

TEST_F(OptionControls, ATapChangesIconAndLabelAndTellsOnce) {
    const Ref<OptionToggle> option = Show(R"(
  - template: OptionSwitch
    set:
      Icon.active: true
      OptionToggle: {m_optionType: Music, m_iconOnSprite: icon_music, m_iconOffSprite: icon_mute, m_labelOnKey: OPTIONS_MUSIC, m_labelOffKey: OPTIONS_SFX}
)")
                                         ->FindInChildren<OptionToggle>();
    std::vector<bool> told;
    // Subscribes before the state is set below, so a report caused by those calls would be
    // recorded as well. The payload is a list: the option's type, then its new state.
    const RouterSubscription subscription = EventRouter::Global().Subscribe(
        [&](const Value& payload) {
            EXPECT_EQ(payload.As<List<Value>>()[0].As<OptionType>(), OptionType::Music);
            told.push_back(payload.As<List<Value>>()[1].As<bool>());
        },
        std::vector<EventCode>{GameUIEventCode::Option_Toggled});
    option->Show(true);
    option->SetToggleIsOn(true);
    RunFor(0.3);
    Play("- {tap: /Screen/OptionSwitch}");
    // One entry in all: Show and SetToggleIsOn stay silent, and the tap from on to off reports
    // false once.
    EXPECT_EQ(told, std::vector{false});
    EXPECT_EQ(option->FindNode("Icon")->Find<Image>()->GetSprite()->Name(), "icon_mute");
    EXPECT_EQ(option->FindNode("Name")->Find<VantorText>()->LocalisationKey(), LocalisationKeys::OPTIONS_SFX);
}

TEST_F(OptionControls, ATabOpensItsOverlayOnlyWhenThatChangesSomething) {
    ScreenManager::Create();
    const Ref<OverlayToggle> tab = Show(R"(
  - node: Tab
    components: [{OverlayToggle: {m_toggle: Toggle, m_overlayName: NetworkRequestOverlay, m_toggleIcon: Icon, m_toggleTextOnColor: ink, m_toggleTextOffColor: bone}}]
    children: [{template: Tab, node: Toggle}, {node: Icon, components: [Image]}]
)")
                                       ->FindInChildren<OverlayToggle>();
    struct Case {
        const char* name;
        bool isOn, setsOverlay;
        const char* routed;
    };
    // The cases build on one another, since the tab remembers what its overlay was last told.
    // "only restyled" turns the tab off without touching the overlay, so the next case still has
    // to close it although the tab already looks off.
    const Case cases[] = {
        {"on", true, true, "OpenOverlay"},   {"on again", true, true, ""},
        {"only restyled", false, false, ""}, {"off", false, true, "CloseOverlay"},
        {"off again", false, true, ""},
    };
    std::string routed;
    const RouterSubscription hears = EventRouter::Global().Subscribe(
        EventHandler([&](const EventCode& code, const Value& payload) {
            // The name comes in one of two forms: alone as the payload, or first in a list.
            const auto name = payload.If<OverlayNames>();
            const auto list = payload.If<List<Value>>();
            EXPECT_EQ(name ? *name : (*list)[0].As<OverlayNames>(), OverlayNames::NetworkRequestOverlay);
            routed += NameOf(*code.If<VantorUIEventCode>());
        }),
        std::vector<EventCode>{VantorUIEventCode::OpenOverlay, VantorUIEventCode::CloseOverlay});
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        routed.clear();
        tab->SetToggleState(c.isOn, c.setsOverlay);
        RunFor(1);
        EXPECT_EQ(routed, c.routed);
        EXPECT_EQ(tab->FindNode("Icon")->Find<Image>()->Tint(), Styles::GetColour(c.isOn ? "ink" : "bone"));
    }
    // The test made the manager itself, so it removes it before the next test starts.
    DestroyNow(ScreenManager::Get()->GetNode());
}

TEST_F(OptionControls, TheTiltSliderHasFiveStoredStepsAndFollowsTheSwitch) {
    const Ref<VantorPlayerPrefs> preferences = VantorPlayerPrefs::Create();
    // Nine lies above the slider's top step. The slider shows 5 for it but doesn't write that
    // back, as the first pass of the loop finds 9 still in place.
    TiltControls::SetTurnSensitivity(9);
    const Ref<Slider> slider = Show(R"(
  - node: Tilt
    components: [{TiltSensitivitySlider: {m_slider: Slider}}]
    children: [{template: Slider, set: {Slider.m_onChanged: ../TiltSensitivitySlider.OnValueChanged}}]
)")
                                   ->FindInChildren<Slider>();
    App::RunFrame();
    EXPECT_EQ(slider->Value(), 5);
    // The tap lands in the middle of the slider. While tilt is off it changes nothing; once on,
    // the middle of the steps 1 to 5 gives 3.
    for (const auto& [isOn, level] : {std::pair{false, 9}, {true, 3}}) {
        TiltControls::SetTiltControlsEnabled(isOn);
        Play("- {tap: /Screen/Tilt/Slider}");
        EXPECT_EQ(TiltControls::TurnSensitivity(), level);
    }
    EXPECT_EQ(VantorPlayerPrefs::GetInt("TiltControlsTurnSensitivity"), 3);
    // Preferences can outlive the test, so the switch is turned off and the key removed while
    // their owner still exists.
    TiltControls::SetTiltControlsEnabled(false);
    VantorPlayerPrefs::DeleteKey("TiltControlsTurnSensitivity");
    DestroyNow(preferences->GetNode());
}

}  // namespace
}  // namespace torvex::game

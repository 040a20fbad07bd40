/*
 * Drives the developer's readouts of the player's car: speed, engine, throttle, wheels, automatic
 * braking and steering. One table ties each readout to its preference key and its node, and
 * hiding, starting and the page's buttons all walk through it. StartDebugDisplays restores what
 * the preferences hold, while a button press changes the preference and the node together.
 * UpdateDebugDisplays then refreshes only the readouts that are switched on.
 */
#include "ui/race/hud_debug.h"

#include "engine/devgui/gui.h"
#include "game/cars/car_audio.h"
#include "game/cars/car_controller.h"
#include "game/cars/car_inputs_local.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

constexpr const char* kDebugRPMFormatString = "{0} - {1:F0}RPM";
constexpr const char* kDebugWheelRPMFormatString = "{0:P} - {1:F0}RPM";
constexpr const char* kDebugSpeedFormatString = "{0:F0}MPH";
constexpr const char* kDebugAutoBrakingFormatString = "{0:F0}MPH >> {1:F0}MPH ({2:F0}MPH)";
constexpr Colour kRed{1, 0, 0, 1}, kFaint{1, 1, 1, 0.25f};
constexpr Colour kDefaultSteeringColor{17 / 255.0f, 38 / 255.0f, 43 / 255.0f, 1};

template <class T>
Ref<Node> NodeOf(const Ref<T>& widget) {
    // Widgets missing from the template give a null node, which IsShown counts as hidden.
    return widget ? widget->GetNode() : nullptr;
}
bool IsShown(const Ref<Node>& node) { return node && node->IsActiveSelf(); }

// A button that keeps its state in the preferences. True when it was pressed.
bool FlipsPreference(bool isOn, const std::string& text, const char* key) {
    if (!Gui::Button(text)) return false;
    // The value written is the opposite of what was shown. StartDebugDisplays reads 1 as on and
    // every other number as off.
    VantorPlayerPrefs::SetInt(key, isOn ? 0 : 1);
    return true;
}

}  // namespace

// Each has a key in the preferences, and a button on the page.
std::array<HUDDebug::DebugDisplay, 6> HUDDebug::DebugDisplays() const {
    // The table is built anew on each call, so it follows the widgets as they are set at that
    // moment. A new readout needs a row here and a line in UpdateDebugDisplays.
    return {{{"Speedometer", "HUD.SpeedometerEnabled", NodeOf(m_debugSpeed)},
             {"RPM Meter", "HUD.RPMMeterEnabled", NodeOf(m_debugRPM)},
             {"Throttle Meter", "HUD.ThrottleMeterEnabled", NodeOf(m_debugThrottle)},
             {"Wheel RPM Meter", "HUD.WheelRPMMeterEnabled", NodeOf(m_debugWheelRPM)},
             {"Auto Braking", "HUD.AutoBrakingEnabled", m_debugAutoBraking},
             {"Steering Display", "HUD.SteeringDisplayEnabled", m_debugSteering}}};
}

void HUDDebug::HideDebugDisplays() {
    for (const DebugDisplay& display : DebugDisplays()) SetActive(display.node, false);
    // The brake button is not in the table, so it has to be hidden by itself.
    SetActive(m_debugBrakeButton, false);
}

void HUDDebug::StartDebugDisplays() {
    for (const DebugDisplay& display : DebugDisplays())
        SetActive(display.node, VantorPlayerPrefs::GetInt(display.key) == 1);
}

void HUDDebug::UpdateDebugDisplays(const CarController& car) {
    if (IsShown(m_debugAutoBraking)) UpdateDebugAutoBraking(car);
    if (IsShown(m_debugSteering)) UpdateDebugSteering(car);
    if (IsShown(NodeOf(m_debugRPM))) UpdateDebugRPM(car);
    if (IsShown(NodeOf(m_debugWheelRPM))) UpdateDebugWheelRPM(car);
    if (IsShown(NodeOf(m_debugSpeed))) UpdateDebugSpeed(car);
    if (IsShown(NodeOf(m_debugThrottle))) UpdateDebugThrottle(car);
}

void HUDDebug::UpdateDebugRPM(const CarController& car) {
    if (car.Audio)
        SetText(m_debugRPM, Format(kDebugRPMFormatString, car.Audio->CurrentGear(), car.Audio->RPM()));
}

void HUDDebug::UpdateDebugWheelRPM(const CarController& car) {
    SetText(m_debugWheelRPM, Format(kDebugWheelRPMFormatString, car.GetWheelSlip(), car.GetWheelRPM()));
}

void HUDDebug::UpdateDebugSpeed(const CarController& car) {
    SetText(m_debugSpeed, Format(kDebugSpeedFormatString, car.SpeedMPH));
}

void HUDDebug::UpdateDebugThrottle(const CarController& car) {
    // A half rounds to the even neighbour: a throttle of 0.125 is 12.5 and shows "12%", while
    // 0.375 is 37.5 and shows "38%".
    SetText(m_debugThrottle, std::to_string(ToInt32(RoundToEven(car.Throttle * 100))) + "%");
}

void HUDDebug::UpdateDebugAutoBraking(const CarController& car) {
    const bool isInZone = car.BrakingZoneState == CarController::eBrakingState::Braking;
    if (m_debugAutoBrakingImage) {
        const bool isTooFast = isInZone && car.SpeedMPH > car.BrakingZoneTargetSpeedMPH;
        // Only the alpha changes, so the image keeps its colour from the template. In a zone with
        // a target of 60, a car at 72 makes it visible and one at exactly 60 does not.
        m_debugAutoBrakingImage->SetTint(m_debugAutoBrakingImage->Tint().WithAlpha(isTooFast ? 1.0f : 0.0f));
    }
    SetActive(m_debugAutoBrakingLabel, isInZone);
    SetActive(m_debugAutoBrakingLabelBG, isInZone);
    // Outside a zone the label keeps its old text, which goes unseen because it was hidden just
    // above.
    if (isInZone)
        SetText(m_debugAutoBrakingLabel, Format(kDebugAutoBrakingFormatString, car.BrakingZoneEntrySpeedMPH,
                                                car.BrakingZoneTargetSpeedMPH, car.SpeedMPH));
}

void HUDDebug::UpdateDebugSteering(const CarController& car) {
    // A car driven by another kind of input gives null here, and its steering then counts as 0.
    const Ref<CarInputsLocal> inputs = car.Inputs.As<CarInputsLocal>();
    const float steering = inputs && inputs->IsSteering() ? inputs->Steering() : 0;
    // The side is -1 for left and 1 for right. Steering of -0.4 times -1 is positive, so the left
    // indicator turns red and the right one stays faint; at 0 both are faint.
    const auto showSide = [&](float side, const Ref<Image>& indicator, const Ref<Image>& wheel) {
        if (indicator) indicator->SetTint(steering * side > 0 ? kRed : kFaint);
        if (!wheel) return;
        wheel->GetNode()->SetLocalRotation(FromEuler({0, 0, -car.SteerAngle}));
        // A wheel turns red only at full lock towards its own side: with a maximum of 30, the left
        // one at -30 and the right one at 30. The comparison is exact, so 29.9 keeps the default
        // colour.
        wheel->SetTint(car.SteerAngle == side * car.DefaultSteeringSettings.MaxSteerAngle
                           ? kRed
                           : kDefaultSteeringColor);
    };
    showSide(-1, m_debugSteeringLeftIndicator, m_debugSteeringLeftWheel);
    showSide(1, m_debugSteeringRightIndicator, m_debugSteeringRightWheel);
    const bool isLocal = car.PlayerType == CarController::ePlayerType::Local;
    // For a local car that does not track by drift zones the label is left as it stands. For a car
    // that is not local it is hidden.
    if (!isLocal || car.UseDriftZonesForTracking)
        SetActive(m_debugSteeringAutoCorrectingLabel, isLocal && car.DriftTriggeredZoneIndex >= 0);
}

void HUDDebug::RenderDebugButtons() {
    for (const DebugDisplay& display : DebugDisplays()) {
        // The state is read before the button is drawn, as it decides the caption, the value
        // stored and the node's new state alike.
        const bool isOn = IsShown(display.node);
        if (FlipsPreference(isOn, (isOn ? "Hide " : "Show ") + std::string(display.name), display.key))
            SetActive(display.node, !isOn);
    }
    const bool hasBrake = IsShown(m_debugBrakeButton);
    if (FlipsPreference(hasBrake, hasBrake ? "Deactivate Brake Button" : "Activate Brake Button",
                        "HUD.BrakeButtonEnabled"))
        SetActive(m_debugBrakeButton, !hasBrake);
}

}  // namespace torvex::game

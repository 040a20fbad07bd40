// Figures of the player's car over the race display. Each has a key in the preferences.
#include "engine/uikit/label.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/race/hud.h"
#include "ui/widgets.h"

namespace torvex::game {

void HUD::StartDebugDisplays() {
    const auto show = [](const Ref<Label>& label, const char* key) {
        SetActive(label, VantorPlayerPrefs::GetInt(key) == 1);
    };
    show(m_debugSpeed, "HUD.SpeedometerEnabled");
    show(m_debugThrottle, "HUD.ThrottleMeterEnabled");
    show(m_debugWheelRPM, "HUD.WheelRPMMeterEnabled");
    show(m_debugAutoBraking, "HUD.AutoBrakingEnabled");
}

void HUD::UpdateDebugDisplays(const CarController& car) {
    const auto isShown = [](const Ref<Label>& label) { return label && label->GetNode()->IsActiveSelf(); };
    if (isShown(m_debugAutoBraking)) {
        const bool isBraking = car.BrakingZoneState == CarController::eBrakingState::Braking;
        SetText(m_debugAutoBraking,
                isBraking ? Format("{0:F0}MPH >> {1:F0}MPH ({2:F0}MPH)", car.BrakingZoneEntrySpeedMPH,
                                   car.BrakingZoneTargetSpeedMPH, car.SpeedMPH)
                          : "");
    }
    if (isShown(m_debugWheelRPM))
        SetText(m_debugWheelRPM, Format("{0:P} - {1:F0}RPM", car.GetWheelSlip(), car.GetWheelRPM()));
    if (isShown(m_debugSpeed)) SetText(m_debugSpeed, Format("{0:F0}MPH", car.SpeedMPH));
    if (isShown(m_debugThrottle))
        SetText(m_debugThrottle, std::to_string(ToInt32(RoundToEven(car.Throttle * 100))) + "%");
}

}  // namespace torvex::game

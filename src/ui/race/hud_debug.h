// For developers: figures of the player's car over the race display.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"

namespace torvex::game {

// The methods take the car by reference only, so this declaration is enough and the header needn't
// include the car's own.
class CarController;

struct HUDDebug {
    void HideDebugDisplays();
    void StartDebugDisplays();  // those that were chosen
    void UpdateDebugDisplays(const CarController& car);
    void RenderDebugButtons();

    // ---- set in the template
    Ref<Label> m_debugSpeed, m_debugRPM, m_debugWheelRPM, m_debugThrottle;
    Ref<Node> m_debugAutoBraking, m_debugSteering, m_debugBrakeButton;
    Ref<Image> m_debugAutoBrakingImage, m_debugAutoBrakingLabelBG;
    Ref<Image> m_debugSteeringLeftIndicator, m_debugSteeringRightIndicator;
    Ref<Image> m_debugSteeringLeftWheel, m_debugSteeringRightWheel;
    Ref<Label> m_debugAutoBrakingLabel, m_debugSteeringAutoCorrectingLabel;

private:
    // The two pointers are borrowed and never freed here, so what they point to must outlive the
    // entry. String literals do.
    struct DebugDisplay {
        const char *name, *key;
        Ref<Node> node;
    };
    // Builds the table anew at each call and returns it by value. The six is part of the type: an
    // entry left out of the initialiser would still be there, with null pointers and an empty
    // node.
    std::array<DebugDisplay, 6> DebugDisplays() const;
    void UpdateDebugAutoBraking(const CarController& car);
    void UpdateDebugSteering(const CarController& car);
    void UpdateDebugRPM(const CarController& car);
    void UpdateDebugWheelRPM(const CarController& car);
    void UpdateDebugSpeed(const CarController& car);
    void UpdateDebugThrottle(const CarController& car);
};

}  // namespace torvex::game

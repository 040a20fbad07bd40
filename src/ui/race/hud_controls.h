// What the thumbs press in a race, and the mirror between them.
#pragma once

#include "game/cameras/rear_view_mirror_size.h"
#include "ui/race/driving_controls.h"

namespace torvex {
class Canvas;
class CanvasGroup;
}  // namespace torvex

namespace torvex::game {

class RaceController;

struct HUDControls {
    static int RearViewMirrorWidth() { return RearViewMirrorSize::Width; }
    static int RearViewMirrorHeight() { return RearViewMirrorSize::Height; }

    void SetupControls(bool canBoost);
    void StartControls();
    void ShowSteeringButtons();
    void HideSteeringButtons();         // the player steers by tilting
    void PlaceButtons(bool isSwapped);  // boost under the other thumb

    void UpdateBoost(const RaceController& race);
    // The space bar taps the button, where a finger could. It also boosts with the display switched off.
    void ReadBoostKey() const;

    void ShowRearViewMirror();  // when the player has chosen it
    void HideRearViewMirror();
    void MeasureRearViewMirror(const Ref<Canvas>& canvas) const;

    // ---- set in the template
    Ref<torvex::CanvasGroup> m_steer;
    Ref<Rectangle> m_middleLeftButtonLocation, m_middleRightButtonLocation;
    Ref<BoostButton> m_boostButton, m_superBoostButton;
    Ref<SteeringButton> m_leftSteeringButton;
    Ref<Node> m_lookBackButton, m_changeCameraButton, m_rearViewMirror;
    Ref<Rectangle> m_rearViewMirrorImage;

    bool m_updateBoost = false;  // a new player gets the button when it is explained
};

}  // namespace torvex::game

/*
 * Shows, places and hides the driving buttons and the rear-view mirror. SetupControls puts them
 * away before a race and StartControls brings back those that the player's options and finished
 * lessons allow. The boost buttons are left out of that: UpdateBoost reveals one when the car is
 * ready, and ReadBoostKey works only on a button that is already showing.
 */
#include "ui/race/hud_controls.h"

#include "engine/input/keys.h"
#include "engine/uikit/canvas.h"
#include "game/cars/car_controller.h"
#include "game/cars/tilt_controls.h"
#include "game/player/race_options.h"
#include "ui/kit/widgets.h"
#include "ui/race/lessons.h"

namespace torvex::game {
void HUDControls::SetupControls(bool canBoost) {
    m_updateBoost = canBoost;
    for (const Ref<Node>& part : {m_lookBackButton, m_changeCameraButton, m_rearViewMirror})
        SetActive(part, false);
    SetActive(m_boostButton, false);
    SetActive(m_superBoostButton, false);
    // Only the alpha is cleared here, so ShowSteeringButtons has to restore it as well as activate
    // the node.
    if (m_steer) m_steer->SetAlpha(0);
    PlaceButtons(RaceOptions::IsOn(OptionType::SwapNitrous));
}

void HUDControls::StartControls() {
    TiltControls::TiltControlsEnabled ? HideSteeringButtons() : ShowSteeringButtons();
    SetActive(m_lookBackButton, HasCompleted(FTUEStep::BoostTutorial));
    SetActive(m_changeCameraButton, HasCompleted(FTUEStep::BoostTutorial));
    ShowRearViewMirror();
}

void HUDControls::ShowSteeringButtons() {
    if (m_steer) m_steer->SetAlpha(1);
    SetActive(m_steer, true);
}

void HUDControls::HideSteeringButtons() { SetActive(m_steer, false); }

// ---------------------------------------------------------------- boost

// The button appears with the first full charge, from where the track invites to boost. A boss in super boost is met
// with a button of its own.
void HUDControls::UpdateBoost(const RaceController& race) {
    if (!m_updateBoost || !race.PlayerCar) return;
    const CarController& car = *race.PlayerCar;
    const bool isSuper = race.PlayerSuperBoostModeActive();
    // Without a super boost button in the template, the ordinary one stands in.
    const Ref<BoostButton>& button = isSuper && m_superBoostButton ? m_superBoostButton : m_boostButton;
    if (!button) return;
    // The charge is passed on even while the button is still hidden.
    button->UpdateBoost(car.Boost);
    // In super boost the number of boosts counts, not the charge: with 3 allowed, a car that has
    // completed 2 is ready and one that has completed 3 is not.
    const bool isReady =
        isSuper ? !car.Boosting && car.CompletedBoostCount < car.TotalBoostsAllowed() : car.CanBoost();
    // This method only ever reveals the button. Once active it stays so until SetupControls, which
    // also keeps the sound below from repeating each frame.
    if (button->GetNode()->IsActiveSelf() || !isReady || car.RaceState != CarController::eRaceState::Racing)
        return;
    // A track without boost volumes has no place to wait for, so there the button comes as soon as
    // the car is ready.
    const bool waitsForPlace =
        !race.TrackBoostVolumes.empty() && (race.IsTestRace || HasCompleted(FTUEStep::FixerIntroduction));
    if (waitsForPlace && !car.HasHitFirstBoostVolume) return;
    PlaySound(SoundClipNames::BoostReady);
    SetActive(button, true);
}

// Boost lies under one thumb, the look back under the other.
void HUDControls::PlaceButtons(bool isSwapped) {
    if (!m_middleLeftButtonLocation || !m_middleRightButtonLocation) return;
    const auto place = [](const Ref<Node>& button, const Ref<Rectangle>& location) {
        if (!button) return;
        button->SetParent(location->GetNode(), KeepTransform::Local);
        if (const Ref<Rectangle> rectangle = button->Find<Rectangle>()) rectangle->Stretch();
    };
    const Ref<Rectangle>&boost = isSwapped ? m_middleLeftButtonLocation : m_middleRightButtonLocation,
          &other = isSwapped ? m_middleRightButtonLocation : m_middleLeftButtonLocation;
    // Both boost buttons go to the same place, because UpdateBoost may show either of them.
    for (const Ref<BoostButton>& button : {m_boostButton, m_superBoostButton})
        if (button) place(button->GetNode(), boost);
    place(m_lookBackButton, other);
}

// With the display switched off, its input blocker covers the button.
void HUDControls::ReadBoostKey() const {
    if (!Keys::IsPressed("Space")) return;
    // While the game is paused the direct call is not used, so the key goes through a tap like a
    // finger's.
    const bool isBlocked = !RaceOptions::IsOn(OptionType::ShowHud) && !Game::IsGamePaused();
    for (const Ref<BoostButton>& button : {m_boostButton, m_superBoostButton}) {
        // A button that has not been revealed yet ignores the key, so the keyboard cannot boost
        // earlier than the thumb.
        if (!button || !button->GetNode()->IsActive()) continue;
        isBlocked ? button->OnBoostClicked() : Pointers::Tap(button->GetNode());
    }
}

// ---------------------------------------------------------------- the mirror

void HUDControls::ShowRearViewMirror() {
    SetActive(m_rearViewMirror, RaceOptions::IsOn(OptionType::RearViewMirror));
}

void HUDControls::HideRearViewMirror() { SetActive(m_rearViewMirror, false); }

// Before its first layout the frame may measure nothing.
void HUDControls::MeasureRearViewMirror(const Ref<Canvas>& canvas) const {
    if (!canvas || !m_rearViewMirrorImage || !m_rearViewMirrorImage->GetNode()->IsActive()) return;
    // Canvas units become whole pixels, rounded down: 200.5 by 80.2 units at 2 pixels per unit
    // give 401 by 160.
    const Vector2 pixels = glm::floor(m_rearViewMirrorImage->Extent() * canvas->PixelsPerUnit());
    // The last size measured stays in force, so a width or height of 0 is never stored.
    if (pixels.x < 1 || pixels.y < 1) return;
    RearViewMirrorSize::Width = ToInt32(pixels.x);
    RearViewMirrorSize::Height = ToInt32(pixels.y);
}

}  // namespace torvex::game

/*
 * Passes taps on to the player's car and the race cameras, and shows the state of boost and
 * steering. The boost ring is fed through UpdateBoost, and the charge it got last decides whether
 * a tap counts. Steering buttons ask the car's local inputs in each update instead of keeping
 * their own state. The left one also answers the drifting lesson, once until DisableInput makes it
 * ready again.
 */
#include "ui/race/driving_controls.h"

#include "engine/render/camera.h"
#include "game/cameras/race_cameras.h"
#include "game/cars/car_controller.h"
#include "game/cars/car_inputs_local.h"
#include "ui/kit/widgets.h"
#include "ui/race/lessons.h"

namespace torvex::game {

DESCRIBE(BoostButton, Component) {
    FIELDS(m_animator, m_boostFill1, m_boostFill2);
    OPERATIONS(OnBoostClicked);
}
DESCRIBE(BrakeButton, Component) { OPERATIONS(OnPointerDown, OnPointerUp); }
DESCRIBE(CameraLookBackButton, Component) {}
DESCRIBE(ChangeCameraButton, Component) { OPERATIONS(OnCameraChangeClicked); }
DESCRIBE(SteeringButton, Component) { FIELDS(m_isLeft, m_steerUp, m_steerDown); }

// ---------------------------------------------------------------- boost

void BoostButton::OnEnable() {
    // Starts as a ring that fills but never ran out, so a full charge right after this triggers
    // "full" without a second intro.
    m_fillAmount = 0;
    m_fillingUp = true;
    m_empty = false;
    PlayIntro();
}

void BoostButton::PlayIntro() {
    if (!m_animator || !GetNode()->IsActive()) return;
    // Triggers still waiting from earlier would cut into the intro.
    for (const char* trigger : {"full", "empty", "press"}) m_animator->ResetTrigger(trigger);
    m_animator->Play("FullIntro");
}

void BoostButton::Trigger(const char* name) {
    if (m_animator && GetNode()->IsActive()) m_animator->SetTrigger(name);
}

// A charge that comes back after it ran out is announced anew.
void BoostButton::UpdateBoost(float charge) {
    m_fillAmount = charge;
    // After running out, the first full charge plays the intro and only the next call triggers
    // "full", as m_fillingUp stays set in between. A charge that goes from 1 to 0.4 and back to 1
    // triggers nothing: just reaching 0 starts a new round.
    if (m_fillingUp && charge >= 1) {
        if (std::exchange(m_empty, false)) {
            PlayIntro();
        } else {
            m_fillingUp = false;
            Trigger("full");
        }
    } else if (!m_fillingUp && charge <= 0) {
        m_fillingUp = m_empty = true;
        Trigger("empty");
    }
    for (const Ref<Image>& fill : {m_boostFill1, m_boostFill2})
        if (fill) fill->SetFill(charge);
}

void BoostButton::OnBoostClicked() {
    const Ref<RaceController> race = RaceController::Get();
    if (m_fillAmount < 1 || !race || !race->PlayerCar) return;
    race->PlayerCar->OnBoostClick();
    Trigger("press");
}

// ---------------------------------------------------------------- steering

namespace {

// None while a computer drives for the player.
Ref<CarInputsLocal> PlayerInputs() {
    const Ref<RaceController>& race = RaceController::Get();
    return race && race->PlayerCar ? race->PlayerCar->Inputs.As<CarInputsLocal>() : nullptr;
}

}  // namespace

// While time stands still, the inputs keep what was steered before.
bool SteeringButton::IsSteered() const {
    if (Game::Exists() && Game::IsGamePaused()) return false;
    const Ref<CarInputsLocal> inputs = m_inputEnabled ? PlayerInputs() : nullptr;
    // Negative is left, positive right; at exactly 0 neither button lights up.
    return inputs && inputs->IsSteering() && (m_isLeft ? inputs->Steering() < 0 : inputs->Steering() > 0);
}

void SteeringButton::OnUpdate() {
    const bool isPressed = IsSteered();
    // The key is asked for on its own, because IsSteered is false while the game is paused.
    if (m_isLeft && (isPressed || (m_inputEnabled && CarInputsLocal::IsSteeringKeyPressed(true))))
        ConfirmLesson();
    ShowPressed(isPressed);
}

bool SteeringButton::ConfirmLesson() {
    if (m_broadcastFTUEEvent || !Game::Exists() ||
        !Game::FTUEManager()->IsCurrentlyInFTUEStep(FTUEStory::MainFTUE, FTUEStep::DriftingTutorial))
        return false;
    m_broadcastFTUEEvent = true;
    EventRouter::Route(GameUIEventCode::FTUE_SteeringButtonClicked);
    return true;
}

// The thumb that sends the lesson away goes on to steer.
void SteeringButton::OnPointerDown(const PointerEvent& event) {
    // ConfirmLesson has to stay last: it sends the event, so the other conditions must hold before
    // it is called.
    if (!m_isLeft || !m_inputEnabled || !RaceController::Exists() || !ConfirmLesson()) return;
    if (const Ref<CarInputsLocal> inputs = PlayerInputs())
        inputs->StoreDriftingTutorialConfirmationTouch(event.finger, event.position);
}

void SteeringButton::ShowPressed(bool isPressed) {
    SetActive(m_steerUp, !isPressed);
    SetActive(m_steerDown, isPressed);
}

void SteeringButton::DisableInput(float seconds) {
    ShowPressed(false);
    // Forgetting the earlier answer lets the lesson be confirmed again once input is back.
    m_inputEnabled = m_broadcastFTUEEvent = false;
    Start("EnableInput", EnableInputLater(seconds));
}

Routine SteeringButton::EnableInputLater(float seconds) {
    // Real time also passes while the game is paused, so a pause can't keep the button disabled.
    co_await RealSeconds(seconds);
    m_inputEnabled = true;
}

void BrakeButton::OnCreate() {
    // The first one stays; a later one removes its own node.
    if (g_instance)
        Destroy(GetNode());
    else
        g_instance = this;
}

// ---------------------------------------------------------------- cameras

void CameraLookBackButton::OnLookBackPressDown() {
    if (RaceController::Exists()) RaceController::Get()->OnCameraLookBackOn();
}
void CameraLookBackButton::OnLookBackPressUp() {
    if (RaceController::Exists()) RaceController::Get()->OnCameraLookBackOff();
}
void ChangeCameraButton::OnCameraChangeClicked() {
    const Ref<RaceController>& race = RaceController::Get();
    if (race && race->RaceCameras) race->RaceCameras->OnCameraChangeButton();
}

}  // namespace torvex::game

#include "ui/race/driving_controls.h"

#include "engine/render/camera.h"
#include "game/cameras/race_cameras.h"
#include "game/cars/car_controller.h"
#include "game/cars/car_inputs_local.h"
#include "game/race/race_controller.h"
#include "ui/widgets.h"

namespace torvex::game {

DESCRIBE(BoostButton, Component) {
    FIELDS(m_animator, m_boostFill1, m_boostFill2);
    OPERATIONS(OnBoostClicked);
}
DESCRIBE(CameraLookBackButton, Component) {}
DESCRIBE(ChangeCameraButton, Component) { OPERATIONS(OnCameraChangeClicked); }
DESCRIBE(SteeringButton, Component) { FIELDS(m_isLeft, m_steerUp, m_steerDown); }

// ---------------------------------------------------------------- boost

void BoostButton::OnEnable() {
    m_fillAmount = 0;
    m_fillingUp = true;
    m_empty = false;
    PlayIntro();
}

void BoostButton::PlayIntro() {
    if (!m_animator || !GetNode()->IsActive()) return;
    for (const char* trigger : {"full", "empty", "press"}) m_animator->ResetTrigger(trigger);
    m_animator->Play("FullIntro");
}

void BoostButton::Trigger(const char* name) {
    if (m_animator && GetNode()->IsActive()) m_animator->SetTrigger(name);
}

// A charge that comes back after it ran out is announced anew.
void BoostButton::UpdateBoost(float charge) {
    m_fillAmount = charge;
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

bool SteeringButton::IsSteered() const {
    const Ref<RaceController> race = RaceController::Get();
    if (!m_inputEnabled || !race || !race->PlayerCar) return false;
    const Ref<CarInputsLocal> inputs = race->PlayerCar->Inputs.As<CarInputsLocal>();
    return inputs && inputs->IsSteering() && (m_isLeft ? inputs->Steering() < 0 : inputs->Steering() > 0);
}

void SteeringButton::OnUpdate() { ShowPressed(IsSteered()); }

void SteeringButton::ShowPressed(bool isPressed) {
    SetActive(m_steerUp, !isPressed);
    SetActive(m_steerDown, isPressed);
}

void SteeringButton::DisableInput(float seconds) {
    ShowPressed(false);
    m_inputEnabled = false;
    Start("EnableInput", EnableInputLater(seconds));
}

Routine SteeringButton::EnableInputLater(float seconds) {
    co_await RealSeconds(seconds);
    m_inputEnabled = true;
}

// ---------------------------------------------------------------- cameras

namespace {

Ref<RaceCameras> FindRaceCameras() {
    return RaceController::Exists() ? RaceController::Get()->RaceCameras : nullptr;
}

}  // namespace

void CameraLookBackButton::OnLookBackPressDown() {
    if (const Ref<RaceCameras> cameras = FindRaceCameras()) cameras->OnCameraLookBackOn();
}
void CameraLookBackButton::OnLookBackPressUp() {
    if (const Ref<RaceCameras> cameras = FindRaceCameras()) cameras->OnCameraLookBackOff();
}
void ChangeCameraButton::OnCameraChangeClicked() {
    if (const Ref<RaceCameras> cameras = FindRaceCameras()) cameras->OnCameraChangeButton();
}

}  // namespace torvex::game

/*
 * Steers the car by the roll of the phone and keeps the player's choices about it. OnStart loads
 * the choices and switches the sensor on. UpdateSteering reads the attitude, corrects it by
 * CalibrationRotation once HasManuallyCalibrated is set, and turns the roll into a steering value
 * from -1 to 1. The sensitivity level sets how much roll means full steering, and also the drift
 * multiplier and the camera speed. The calibration runs as a routine over several frames.
 */
#include "game/cars/tilt_controls.h"

#include "core/events/game_event_codes.h"
#include "engine/devgui/pages.h"
#include "game/base/game.h"
#include "game/cars/current_race.h"
#include "game/player/ftue_manager.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

constexpr const char* kEnabledKey = "TiltControlsEnabled";
// The more sensitive the steering, the less roll it needs, so the angle for the least sensitivity
// is the greater one.
constexpr float kMinSensitivityMaxTurnAngle = 30, kMaxSensitivityMaxTurnAngle = 11;  // degrees
// A roll from 179.99 to 180 degrees, upside down, counts as neither left nor right.
constexpr float kMaxLeftTurnAngle = 179.99f, kMaxRightTurnAngle = 180;

struct TurnSensitivityParams {
    float driftZoneSteeringMultiplier, cameraLerpSpeed;
};
// The first row is level 1. Up to level 3 the drift multiplier rises; from there on the camera
// slows down instead.
constexpr TurnSensitivityParams kTurnSensitivityLevels[] = {
    {0.4f, 7}, {0.55f, 7}, {0.7f, 7}, {0.7f, 5}, {0.7f, 3}};

// From the sensor's axes to those of the game: held upright and level, the phone isn't turned at all.
Quaternion DeviceRotation() {
    // The first number is w, so kBehind is a half turn about z.
    constexpr Quaternion kBefore{0.5f, 0.5f, 0.5f, -0.5f}, kBehind{0, 0, 0, 1};
    return kBefore * Gyroscope::Attitude * kBehind;
}

// A rotation and its negative are the same; only like signs add up.
Quaternion GetAverageRotation(const std::vector<Quaternion>& samples) {
    Quaternion sum{0, 0, 0, 0};
    // Without the flip, a sample and its negative would cancel out, though both mean the same
    // pose.
    for (const Quaternion& sample : samples) sum += glm::dot(sample, samples.front()) < 0 ? -sample : sample;
    return glm::normalize(sum);  // none at all for a sum of zero
}

}  // namespace

DESCRIBE(TiltControls, Component) { DEVELOPER_PAGE("Tilt"); }

void TiltControls::OnStart() {
    // The choice may come from another device of the player, one that can tell its roll.
    if (Gyroscope::IsSupported) SetTiltControlsEnabled(VantorPlayerPrefs::GetInt(kEnabledKey) == 1);
    // The level set so far serves as the default when none was saved.
    SetTurnSensitivity(VantorPlayerPrefs::GetInt(kTurnSensitivityPrefKey, m_turnSensitivity));
    StartingOrientation = Gyroscope::Orientation;
    Debug::Log("Start Orientation Set to: {0}", NameOf(StartingOrientation));
    Gyroscope::IsEnabled = true;
}

// ---------------------------------------------------------------- the player's choices

bool TiltControls::IsAvailable() {
    // Without a working sensor nothing else counts. A test race needs no tutorial; otherwise the
    // drifting tutorial has to be done first.
    if (!DeviceHasWorkingGyro()) return false;
    if (CurrentRace::Exists() && CurrentRace::Get()->IsTestRace) return true;
    return Game::Exists() &&
           Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::DriftingTutorial);
}

bool TiltControls::DeviceHasWorkingGyro() {
    if (!Gyroscope::IsSupported) return false;
    Gyroscope::IsEnabled = true;
    // A real rotation has length 1, so four zeros mean that the sensor gave no reading. It has to
    // be switched on before it is asked.
    return Gyroscope::Attitude != Quaternion(0, 0, 0, 0);
}

// The flag and the saved choice are set before the event goes out, so a listener that reads them
// finds the new state. OnStart comes through here too, and so sends the event as well.
void TiltControls::SetTiltControlsEnabled(bool isOn) {
    TiltControlsEnabled = isOn;
    VantorPlayerPrefs::SetInt(kEnabledKey, isOn);
    EventRouter::Route(isOn ? GameEventCode::TiltControls_On : GameEventCode::TiltControls_Off);
}

void TiltControls::SetTurnSensitivity(int level) {
    m_turnSensitivity = level;
    // A level outside the table is kept, but the multiplier and the camera speed stay as they
    // were.
    if (level < 1 || level > static_cast<int>(std::size(kTurnSensitivityLevels))) return;
    const TurnSensitivityParams& params = kTurnSensitivityLevels[level - 1];
    DriftZoneSteeringMultiplier = params.driftZoneSteeringMultiplier;
    CameraLerpSpeed = params.cameraLerpSpeed;
}

// ---------------------------------------------------------------- steering

float TiltControls::MaxTurnAngle() {
    // The cast keeps the fraction: halfway up the levels, full steering needs 20.5 degrees.
    return Lerp(kMinSensitivityMaxTurnAngle, kMaxSensitivityMaxTurnAngle,
                static_cast<float>(m_turnSensitivity) / NumberOfSensitivtyLevels);
}

// A roll of 10 degrees turns the phone, and the car, to the left; 350 are 10 to the right.
float TiltControls::UpdateSteering(bool isDrifting) {
    Quaternion rotation = DeviceRotation();
    // In the pose of the calibration, the rotation times its inverse is no rotation, so the roll
    // there is 0.
    if (HasManuallyCalibrated) rotation = rotation * CalibrationRotation;
    const float z = ToEuler(rotation).z, roll = z < 0 ? z + 360 : z;
    ChangeInZRotation = roll;

    const float full = MaxTurnAngle();
    const bool isLeft = roll > 0 && roll<kMaxLeftTurnAngle, isRight = roll> kMaxRightTurnAngle && roll < 360;
    // TiltTurnAmount has the opposite sign to the result, with left positive. It knows no dead
    // zone and no limit: 45 degrees with a full angle of 30 give 1.5. At a roll of exactly 0 it
    // keeps its last value.
    if (isLeft) TiltTurnAmount = roll / full;
    if (isRight) TiltTurnAmount = -(360 - roll) / full;

    const float away = isLeft ? roll : isRight ? 360 - roll : 0;
    if (away <= SteeringDeadZone) return 0;
    // Taking the dead zone off both parts lets steering begin at 0 instead of with a jump. With a
    // dead zone of 2 and a full angle of 20, a roll of 11 gives 9 / 18 = 0.5, or 0.35 in a drift
    // with a multiplier of 0.7.
    const float amount = Clamp01((away - SteeringDeadZone) / (full - SteeringDeadZone)) *
                         (isDrifting ? DriftZoneSteeringMultiplier : 1);
    // Left is negative, unless IsReversed turns the sides round.
    return isLeft != IsReversed() ? -amount : amount;
}

// ---------------------------------------------------------------- calibration

void TiltControls::StartManualDeviceCalibration() {
    // The routine needs a component to run on, and the first one found will do. While a
    // calibration runs, another call does nothing.
    const std::vector<Ref<TiltControls>> controls = All<TiltControls>();
    if (!controls.empty() && !m_isCalibrating)
        controls.front()->Start(controls.front()->ManuallyCalibrateGyro());
}

Routine TiltControls::ManuallyCalibrateGyro() {
    constexpr double kCalibrationPeriod = 0.5;  // seconds
    constexpr int kNumberOfCalibrations = 6;
    struct Calibration {  // however it ends
        Calibration() { m_isCalibrating = true; }
        ~Calibration() { m_isCalibrating = false; }
    } calibration;
    Debug::Log("Start Coroutine - Manually Calibrate Gyro");
    Gyroscope::IsEnabled = true;
    std::vector<Quaternion> samples;
    // Six samples, each followed by half a second's wait, take about 3 seconds. The former
    // CalibrationRotation stays in force until the last line replaces it.
    for (int i = 0; i < kNumberOfCalibrations; ++i) {
        samples.push_back(DeviceRotation());
        co_await RealSeconds(kCalibrationPeriod);
    }
    CalibrationRotation = glm::inverse(GetAverageRotation(samples));
}

// ---------------------------------------------------------------- for developers

void TiltControls::OnDeveloperPage() {
    if (!DeviceHasWorkingGyro()) return Gui::Label("This device has no gyroscope.");
    if (m_isCalibrating) return Gui::Label("Device calibrating... do not close debug menu");

    const auto step = [](std::string_view label, float& value, float by, float low, float high) {
        GuiHorizontal row(GuiAlign::Left);
        const float before = value;
        if (Gui::Button("-", Width(50))) value -= by;
        Gui::Label(Format("{0}{1}", label, value), Width(300));
        if (Gui::Button("+", Width(50))) value += by;
        // Rounding to hundredths keeps errors from adding up over many clicks. A value that no
        // button touched is neither rounded nor clamped.
        if (value != before)
            value = std::clamp(static_cast<float>(RoundToEven(double{value} * 100) / 100), low, high);
    };
    constexpr float kAny = 1000;
    if (Gui::Button(TiltControlsEnabled ? "Turn Tilt Controls Off" : "Turn Tilt Controls On"))
        SetTiltControlsEnabled(!TiltControlsEnabled);
    if (Gui::Button("Calibrate Device")) {
        HasManuallyCalibrated = true;
        StartManualDeviceCalibration();
    }
    step("Dead Zone: ", SteeringDeadZone, 0.1f, -kAny, kAny);
    float level = static_cast<float>(m_turnSensitivity);
    step("Turn Sensitivity: ", level, 1, 1, NumberOfSensitivtyLevels);
    // Only for a real change, as SetTurnSensitivity would overwrite the drift multiplier and
    // camera speed that the rows below tune by hand.
    if (ToInt32(level) != m_turnSensitivity) SetTurnSensitivity(ToInt32(level));
    step("Drift Zone Multiplier: ", DriftZoneSteeringMultiplier, 0.05f, 0, 1);
    step("Max Camera Rotation: ", MaxCameraRotation, 1, -kAny, kAny);
    step("Camera Rot Multiplier: ", CameraRotationMultiplier, 0.05f, 0, 1);
    step("Camera Lerp Speed: ", CameraLerpSpeed, 0.5f, -kAny, kAny);
    if (Gui::Button(LerpToCameraRotation ? "Turn Camera Lerp Off" : "Turn Camera Lerp On"))
        LerpToCameraRotation = !LerpToCameraRotation;
}

}  // namespace torvex::game

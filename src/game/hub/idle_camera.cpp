/*
 * Plays a film of the selected car when the car screen has gone untouched for long enough.
 * OnUpdate counts the idle time, fades the cover away and runs random shots one after another,
 * each a pan along the dolly path or a zoom. A touch ends the film and returns to the car screen,
 * and so does the arrival of any screen but the empty one, though that leaves navigation alone.
 */
#include "game/hub/idle_camera.h"

#include "core/random.h"
#include "engine/input/global_touch_input.h"
#include "engine/uikit/group.h"
#include "engine/uikit/screens/navigation.h"
#include "engine/uikit/screens/screen_base.h"
#include "game/base/game.h"
#include "game/hub/hub.h"
#include "game/player/ftue_manager.h"
#include "platform/ads/vantor_ads.h"
#include "platform/store/iap_manager.h"

namespace torvex::game {
namespace {

constexpr float k_FOVMin = 5, k_FOVHeightMultiplier = 20, k_FOVMinMaxMultiplier = 2;
// A second: waypoints, degrees and alpha.
constexpr float k_panSpeed = 0.05f, k_zoomSpeed = 1.5f, k_fadeSpeed = 0.5f;

bool IsScreen(const Value& payload, ScreenNames name) {
    const auto screen = payload.If<Ref<VantorScreenBase>>().value_or(nullptr);
    return screen && screen->ScreenName() == name;
}

}  // namespace

DESCRIBE(IdleCamera, EventSubscriber) { FIELDS(m_idleVirtualCamera, m_dollyPath, m_cover); }

void IdleCamera::Subscribe() {
    using Event = VantorUIEventCode;
    SubscribeTo(Event::ScreenWillTransitionIn, [this](const Value& screen) {
        // Only ever sets the flag. Another screen coming in doesn't clear it; the car screen's own
        // way out does.
        m_carScreenOpen |= IsScreen(screen, ScreenNames::CarScreen);
        // "Back" led home, or the game starts anew: whoever opens a screen knows where the player goes.
        if (m_cameraIsOn && !IsScreen(screen, ScreenNames::EmptyScreen)) EndFilm();
    });
    SubscribeTo(Event::ScreenWillTransitionOut, [this](const Value& screen) {
        if (IsScreen(screen, ScreenNames::CarScreen)) m_carScreenOpen = false;
    });
}

void IdleCamera::OnUpdate() {
    if (m_cameraIsOn || m_carScreenOpen) CheckTouches();
    if (!m_cameraIsOn) return;

    // From 1 the cover takes two seconds to clear. Only SetUp raises it, so later shots follow one
    // another without a fade.
    m_cover->SetAlpha(std::max(m_cover->Alpha() - Clock::Step() * k_fadeSpeed, 0.0f));
    if (m_currentAnim == CameraAnimType::None)
        ResetCamera();
    else
        MoveCamera();
    m_shotTimeLeft -= Clock::Step();
    // The next update finds None and draws a new shot in ResetCamera.
    if (m_shotTimeLeft <= 0) m_currentAnim = CameraAnimType::None;
}

// The hub is torn down, by a screen change that no touch asked for.
void IdleCamera::OnDisable() { m_cameraIsOn = false; }

// ---------------------------------------------------------------- on and off

void IdleCamera::CheckTouches() {
    if (!GlobalTouchInput::LastTouches.empty()) {
        m_screenTouchTimer = 0;
        if (!m_cameraIsOn) return;
        // The film is off before the car screen is asked for, so the handler for incoming screens
        // won't end it a second time.
        EndFilm();
        Navigation::GoToScreen(ScreenNames::CarScreen);
    } else if (!m_cameraIsOn && m_screenTouchTimer >= k_timeUntilIdleScreen) {
        // Reset even if the film can't start, so the next attempt comes after another full wait
        // and not on the next frame.
        m_screenTouchTimer = 0;
        if (CanStartCamera()) SetUp();
    }
    m_screenTouchTimer += Clock::Step();
}

bool IdleCamera::CanStartCamera() const {
    return Hub::Get()->HasHeroCars() && !IsAnyPopupOpen() && !IAPManager::IsIAPPurchaseInProgress() &&
           !VantorAds::IsShowingAd() && !IsOverlayOpen(OverlayNames::FTUEDialogueTracksAndLapsOverlay) &&
           !IsOverlayOpen(OverlayNames::FTUECarScreenOverlay) &&  // it points at a button
           !IsOverlayOpen(OverlayNames::NetworkRequestOverlay) &&
           !IsOverlayOpen(OverlayNames::SocketRequestOverlay) && !Game::FTUEManager()->IsAnyFTUEStepStarted();
}

void IdleCamera::SetUp() {
    Hub& hub = *Hub::Get();
    m_dollyPath->GetNode()->SetPosition(hub.SelectedCarCentrePosition());
    // A car height of 0.5 gives a narrowest view of 0.5 * 20 + 5 = 15 degrees and a widest of 30,
    // so taller cars are filmed with wider views.
    m_FOVMin = hub.SelectedCarHeight() * k_FOVHeightMultiplier + k_FOVMin;
    m_FOVMax = m_FOVMin * k_FOVMinMaxMultiplier;
    hub.SetCurrentCamera(m_idleVirtualCamera);
    m_currentAnim = CameraAnimType::None;
    m_cover->SetAlpha(1);
    m_cameraIsOn = true;
    Navigation::GoToScreen(ScreenNames::EmptyScreen);
    Navigation::CloseOverlay(OverlayNames::TopBar);  // the home screen opens it again
}

void IdleCamera::EndFilm() {
    m_cameraIsOn = false;
    m_screenTouchTimer = 0;
    Hub::Get()->SetDefaultCamera();
    m_cover->SetAlpha(0);
}

// ---------------------------------------------------------------- shots

void IdleCamera::ResetCamera() {
    Random& dice = Random::Effects();
    m_currentAnim = dice.Chance(0.5f) ? CameraAnimType::Pan : CameraAnimType::Zoom;
    m_reverseDirection = dice.Chance(0.5f);
    m_shotTimeLeft = dice.Range(k_minTransitionTime, k_maxTransitionTime);
    m_idleVirtualCamera->m_pathPosition = m_prevPathPosition = DrawPathPosition();
    // A zoom out starts narrow because MoveCamera then widens the view. Zooms in and pans start at
    // the widest.
    const bool zoomsOut = m_currentAnim == CameraAnimType::Zoom && m_reverseDirection;
    m_idleVirtualCamera->m_fieldOfView = zoomsOut ? m_FOVMin : m_FOVMax;
}

// At least a waypoint away from the last shot, where the path is long enough for that.
float IdleCamera::DrawPathPosition() const {
    constexpr int kFewestWaypoints = 3;
    const int waypoints = m_dollyPath->WaypointCount();
    float position = 0;
    // Draws again until the gap is at least 1. With three waypoints and a last position of 1.5,
    // only draws up to 0.5 or from 2.5 pass. With fewer waypoints there might be no such place and
    // the loop could run on, so the first draw stands.
    do position = Random::Effects().Range(0, static_cast<float>(waypoints));
    while (waypoints >= kFewestWaypoints && std::abs(position - m_prevPathPosition) < 1);
    return position;
}

void IdleCamera::MoveCamera() {
    VirtualCamera& camera = *m_idleVirtualCamera;
    const float step = m_reverseDirection ? -Clock::Step() : Clock::Step();
    if (m_currentAnim == CameraAnimType::Pan)
        camera.m_pathPosition += step * k_panSpeed;  // the path is a loop
    else
        camera.m_fieldOfView = std::clamp(camera.m_fieldOfView - step * k_zoomSpeed, m_FOVMin, m_FOVMax);
}

}  // namespace torvex::game

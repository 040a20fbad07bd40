/*
 * Turns fingers and keys into one held press and reports it to the parent screen. Pointer
 * callbacks and UpdateInput lead to SetPressed, which starts or ends the action. A start either
 * navigates or asks the screen for leave, and once accepted, actions with a cooldown repeat from
 * OnUpdate while the press lasts. UpdateState then derives the visible state from the flags and
 * drives the animator.
 */
#include "engine/uikit/widgets/rapid_action_button.h"

#include "engine/input/keys.h"
#include "engine/uikit/image.h"
#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/widgets/control_feedback.h"
#include "engine/uikit/widgets/gesture_controller.h"
#include "engine/uikit/widgets/rectangle_helpers.h"

namespace torvex {
namespace {

constexpr float kSettleTime = 0.25f;  // seconds after being enabled, and after a press that navigates

// A finger that Touches doesn't know counts as lifted.
bool IsDown(int finger) {
    const Touch* touch = Touches::Find(finger);
    return touch && touch->phase != TouchPhase::Ended && touch->phase != TouchPhase::Cancelled;
}

}  // namespace

DESCRIBE(VantorRapidActionButton, VantorEventTrigger) {
    FIELDS(m_interactable, m_actionType, m_targetScreen, m_targetPopup, m_keyMappings, m_customActionString,
           m_parentScreen, m_cooldownTime, m_useCooldownState, m_useCooldownGauge, m_cooldownGauge);
    FIELDS(m_animationType, m_customController, m_buttonDownSound, m_buttonUpSound, m_triggerSound,
           m_disabledSound);
    FIELDS(m_isPressureSensitive, m_useBlendTree, m_minPressure, m_maxPressure, m_sampleTime);
    OPERATIONS(SetInteractable, PlaySoundByString);
}

void VantorRapidActionButton::OnCreate() {
    // A screen set in the template stays; a later change of parent looks for the nearest one
    // again.
    if (!m_parentScreen) OnParentChanged();
    m_animManager = SetUpAnimator(*this, m_animationType.Value(), m_customController);
    // Lets the sleep component switch this button on and off with its canvas.
    if (const Ref<UISleepMonoUpdate> sleep = Find<UISleepMonoUpdate>()) sleep->m_target = this;
}

void VantorRapidActionButton::OnParentChanged() {
    if (ActionRequiresParentScreen()) m_parentScreen = FindInParents<ScreenEventCollector>(Inactive::Too);
}

void VantorRapidActionButton::OnEnable() { m_enableTime = Clock::RealTime(); }

// No release will reach it any more.
void VantorRapidActionButton::OnDisable() {
    m_isKeyPressed = false;
    if (m_isPressed) SetPressed(false);
}

void VantorRapidActionButton::PlaySoundByString(const std::string& name) { PlaySoundNamed(name); }

// ---------------------------------------------------------------- fingers

void VantorRapidActionButton::OnPointerDown(const PointerEvent& event) {
    if (!m_interactable) {
        PlaySound(m_disabledSound.Value());
        if (m_animManager) m_animManager->SetTrigger(k_disabledClickTrigger);
    } else if (GestureController::CanPressButton(0, m_advanced.m_allowMultitouch)) {
        // OnUpdate watches this finger, to end the press if it lifts without a pointer up.
        m_finger = event.finger;
        SetPressed(true);
    }
    VantorEventTrigger::OnPointerDown(event);
}

void VantorRapidActionButton::OnPointerUp(const PointerEvent& event) {
    SetPressed(false);
    VantorEventTrigger::OnPointerUp(event);
}

// A finger that slides on to it presses it. One that comes down on it is a pointer down.
void VantorRapidActionButton::OnPointerEnter(const PointerEvent& event) {
    const bool hasSlidIn = IsDown(event.finger) && Touches::Find(event.finger)->phase != TouchPhase::Began;
    // A running UIDraggable drag closes CanDrag, so a finger that drags something across the
    // button doesn't press it. The press gate isn't asked here.
    if (hasSlidIn && m_interactable && GestureController::CanDrag()) {
        m_finger = event.finger;
        SetPressed(true);
    }
    VantorEventTrigger::OnPointerEnter(event);
}

// A finger that lifts also leaves; that is one release.
void VantorRapidActionButton::OnPointerExit(const PointerEvent& event) {
    // After OnPointerUp the flag is off and the finger is up, so the exit that follows doesn't end
    // the press again.
    if (m_isPressed || IsDown(event.finger)) SetPressed(false);
    VantorEventTrigger::OnPointerExit(event);
}

// ---------------------------------------------------------------- a press

void VantorRapidActionButton::SetPressed(bool isPressed) {
    m_isPressed = isPressed;
    // Cleared on both edges, so that UpdateCooldown repeats nothing until the screen accepts a new
    // press.
    m_isAccepted = false;
    if (isPressed) return StartAction();
    if (!m_interactable) return;
    PlaySound(m_buttonUpSound.Value());
    if (m_parentScreen) m_parentScreen->RapidActionEnd(ActionType(), CustomText(), GetNode());
}

void VantorRapidActionButton::StartAction() {
    PlaySound(m_buttonDownSound.Value());
    const auto navigate = [this](VantorUIEventCode code, auto target) {
        if (target == decltype(target)::None) return;
        // Holds back UpdateState for 0.25 seconds, so the button keeps its look while the
        // navigation begins.
        m_noStateChangeUntil = Clock::RealTime() + kSettleTime;
        EventRouter::Route(code, target);
    };
    if (ActionType() == RapidActionType::OpenPopup)
        return navigate(VantorUIEventCode::OpenPopup, m_targetPopup.Value());
    if (ActionType() == RapidActionType::GoToScreen)
        return navigate(VantorUIEventCode::GoToScreen, m_targetScreen.Value());

    // Navigation has returned above, so it never asks the screen. Without a parent screen no other
    // action is accepted.
    m_isAccepted = m_parentScreen && m_parentScreen->RapidActionStart(ActionType(), CustomText(), GetNode());
    // Even the first action of a press goes through the cooldown, so fast tapping can't beat it.
    // An action without a cooldown runs once per press.
    if (m_isAccepted) ActionHasCooldown() ? CheckNextTrigger() : Act();
}

bool VantorRapidActionButton::ActionHasCooldown() const {
    using enum RapidActionType;
    return ActionType() == Primary || ActionType() == Secondary || ActionType() == Jump ||
           ActionType() == Custom;
}

void VantorRapidActionButton::CheckNextTrigger() {
    // With a cooldown of 0.5, an action at 10.0 blocks up to and including 10.5. The initial -1
    // lets the first one through at time 0.
    if (Clock::Time() <= m_nextTrigger) return;
    m_nextTrigger = Clock::Time() + m_cooldownTime;
    PlaySound(m_triggerSound.Value());
    Act();
}

void VantorRapidActionButton::Act() {
    if (m_animManager) m_animManager->SetTrigger(k_clickTrigger);
    if (m_parentScreen) m_parentScreen->RapidAction(ActionType(), CustomText(), GetNode());
}

std::string VantorRapidActionButton::CustomText() const {
    return ActionType() == RapidActionType::Custom ? m_customActionString : "";
}

// ---------------------------------------------------------------- a frame

void VantorRapidActionButton::OnUpdate() {
    if (ActionHasCooldown()) UpdateCooldown();
    // Catches a finger that is gone without a release event. A press held by a key has no such
    // finger, so UpdateInput ends it instead.
    if (m_isPressed && !m_isKeyPressed && !IsDown(m_finger)) SetPressed(false);
    if (m_isPressed && m_isPressureSensitive) UpdatePressure();
    UpdateInput();
    // Comes last, to see the press and the cooldown as this frame has left them.
    UpdateState();
}

void VantorRapidActionButton::UpdateCooldown() {
    // With a cooldown of 0 there is no repeat; otherwise a held button would act in every frame.
    if (m_isAccepted && m_cooldownTime > 0) CheckNextTrigger();
    m_isCoolingDown = Clock::Time() <= m_nextTrigger;
    if (!m_cooldownGauge || !m_useCooldownGauge) return;
    m_cooldownGauge->SetEnabled(m_isCoolingDown);
    // The gauge runs from full to empty: with 0.3 of 0.5 seconds left it shows 0.6.
    m_cooldownGauge->SetFill(Fraction(static_cast<float>(m_nextTrigger - Clock::Time()), 0, m_cooldownTime));
}

void VantorRapidActionButton::UpdateInput() {
    // A button that isn't interactable counts its keys as released, which also ends a press that a
    // key holds.
    const bool isHeld = m_interactable && std::ranges::any_of(m_keyMappings, Keys::IsDown);
    const bool wasHeld = std::exchange(m_isKeyPressed, isHeld);
    // Tests the held key, not the moment it went down, so a press that was covered or refused by
    // the gate is tried again each frame.
    if (isHeld && !m_isPressed && IsUncovered()) OnPointerDown({.finger = -1});
    if (wasHeld && !isHeld && m_isPressed) OnPointerUp({.finger = -1});
}

// Whether a finger on its pivot or its centre would reach it.
bool VantorRapidActionButton::IsUncovered() const {
    const Ref<Rectangle> rectangle = Find<Rectangle>();
    if (!rectangle || !Pointers::IsEnabled()) return false;
    const auto reaches = [this](const Vector2& point) {
        const std::vector<Canvas::Hit> hits = Canvas::HitsAt(Vector2(GetNode()->ToWorld({point, 0})));
        // Only the front hit counts, as anything above the button would take the touch. Graphics
        // below this node in the tree count as the button's own.
        return !hits.empty() && hits.front().graphic->GetNode()->IsChildOf(*GetNode());
    };
    return reaches(Vector2(0)) || reaches(rectangle->Area().Centre());
}

void VantorRapidActionButton::UpdatePressure() {
    constexpr float kPressure = 1;  // of a screen that can't measure it; no supported one can
    if (Clock::RealTime() < m_nextPressureUpdate) return;
    m_nextPressureUpdate = Clock::RealTime() + m_sampleTime;
    // With the default limits of 0 and 2, a pressure of 1 gives the animator 0.5.
    if (m_useBlendTree && m_animManager)
        m_animManager->SetFloat("Pressure", Fraction(kPressure, m_minPressure, m_maxPressure));
    if (m_parentScreen)
        m_parentScreen->RapidActionPressure(ActionType(), kPressure, m_customActionString, GetNode());
}

void VantorRapidActionButton::UpdateState() {
    using enum RapidActionButtonState;
    if (Clock::RealTime() <= m_noStateChangeUntil) return;
    // The order is the priority: Disabled hides a cooldown, and a cooldown hides a press, but only
    // if m_useCooldownState is on. Otherwise a held button stays Pressed between its actions.
    const RapidActionButtonState state = !m_interactable                         ? Disabled
                                         : m_isCoolingDown && m_useCooldownState ? Cooldown
                                         : m_isPressed                           ? Pressed
                                                                                 : Normal;
    if (state != m_currentState) OnStateChange(state);
}

void VantorRapidActionButton::OnStateChange(RapidActionButtonState state) {
    using enum RapidActionButtonState;
    // Set before the animator check, so State() is right for buttons without one too.
    m_currentState = state;
    if (!m_animManager) return;
    // A Pressed trigger that still waits could otherwise play after the return to Normal.
    if (state == Normal) m_animManager->ResetTrigger(NameOf(Pressed));
    // A press within 0.25 seconds of being enabled is fast-forwarded to its state instead of
    // triggered.
    if (state == Pressed && Clock::RealTime() - m_enableTime < kSettleTime)
        m_animManager->FastForward(NameOf(state));
    else
        m_animManager->SetTrigger(NameOf(state));
}

}  // namespace torvex

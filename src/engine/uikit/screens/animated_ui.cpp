/*
 * Runs an animator just long enough for what was triggered, then switches it off. SetTrigger and
 * FastForward store a completion and wake the animator; OnUpdate watches the clip, puts the
 * animator to sleep once it has ended and runs the completion. While asleep, the component stays
 * enabled only if an endless clip has to resume when its canvas shows again.
 */
#include "engine/uikit/screens/animated_ui.h"

#include "engine/app/clock.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/widgets/rectangle_helpers.h"

namespace torvex {

DESCRIBE(VantorAnimatedUI, Component) {
    FIELDS(m_hasTVClips);
    OPERATIONS(ResetTrigger, FastForward, WakeAnimator, SleepAnimator);
}

// Runs once, from OnCreate or from the first call that needs the animator, whichever is earlier.
void VantorAnimatedUI::Setup() {
    if (std::exchange(m_isSetup, true)) return;
    m_graphic = FindInChildren<Graphic>(Inactive::Too);
    m_animator = Find<Animator>();
    m_rectDummies = GetNode()->FindAllInChildren<RectTransformDummy>();
    SetEnabled(CanvasEnabled());
}

bool VantorAnimatedUI::CanvasEnabled() const {
    const Ref<Canvas> canvas = m_graphic ? m_graphic->GetCanvas() : nullptr;
    return canvas && canvas->IsEnabled();
}

bool VantorAnimatedUI::CanAnimate() {
    Setup();
    return m_animator && m_animator->HasController();
}

// A new callback replaces one that is still waiting, which then doesn't run.
void VantorAnimatedUI::SetTrigger(const std::string& trigger, std::function<void()> callback) {
    if (!CanAnimate()) {
        if (callback) callback();
        return;
    }
    m_callback = std::move(callback);
    WakeAnimator();
    // FastForward may have left the speed at its maximum, if its own callback was replaced before
    // it ran.
    m_animator->SetSpeed(1);
    m_animator->SetTrigger(trigger);
}

void VantorAnimatedUI::ResetTrigger(const std::string& trigger) {
    if (CanAnimate()) m_animator->ResetTrigger(trigger);
}
void VantorAnimatedUI::SetInt(const std::string& name, int value) {
    if (CanAnimate()) m_animator->SetInt(name, value);
}
void VantorAnimatedUI::SetFloat(const std::string& name, float value) {
    if (CanAnimate()) m_animator->SetFloat(name, value);
}
void VantorAnimatedUI::SetBool(const std::string& name, bool value) {
    if (CanAnimate()) m_animator->SetBool(name, value);
}

void VantorAnimatedUI::FastForward(const std::string& trigger) {
    if (!CanAnimate()) return;
    m_callback = [this] { m_animator->SetSpeed(1); };
    WakeAnimator();
    m_animator->SetSpeed(std::numeric_limits<float>::max());
    m_animator->SetTrigger(trigger);
}

void VantorAnimatedUI::WakeAnimator() {
    Setup();
    // Has to follow Setup, which disables the component while the canvas is hidden.
    SetEnabled(true);
    SetAnimatorEnabled(true);
    if (m_animator && m_hasTVClips) m_animator->SetBool(k_tvBool, m_isTV);
    m_animatorSleepSoon = m_wakeOnCanvasEnable = false;
    m_animatorSleepAt = Clock::RealTime() + k_minAnimTime;
}

void VantorAnimatedUI::SleepAnimator() {
    m_animatorSleepAt = 0;
    SetAnimatorEnabled(false);
    // Without this component's updates nothing would notice that the canvas is back.
    SetEnabled(m_wakeOnCanvasEnable);
}

void VantorAnimatedUI::SetAnimatorEnabled(bool isEnabled) {
    if (m_animator) m_animator->SetEnabled(isEnabled);
    for (const Ref<RectTransformDummy>& dummy : m_rectDummies)
        if (dummy) dummy->SetSyncColor(isEnabled);
}

void VantorAnimatedUI::OnUpdate() {
    if (!m_animator || !m_animator->IsEnabled()) {
        if (m_wakeOnCanvasEnable && CanvasEnabled()) WakeAnimator();
        return;
    }
    if (!m_animator->HasController() || Clock::RealTime() <= m_animatorSleepAt) return;

    if (m_animator->IsLooping()) {
        if (CanvasEnabled()) {  // what was triggered has led on to a clip that never ends
            if (!m_animator->IsInTransition())
                if (const auto callback = std::exchange(m_callback, nullptr)) callback();
            return;
        }
        // Set before SleepAnimator, which reads it to decide whether updates go on.
        m_wakeOnCanvasEnable = true;
    } else if (m_animator->IsInTransition() || m_animator->Progress() < 1) {
        m_animatorSleepSoon = false;  // the clip that had ended may have led to another
        return;
    } else if (!m_animatorSleepSoon) {
        // An ended clip must still be at its end after another k_minAnimTime: seen ended at 2.0 s,
        // it is looked at again after 2.1 s, in case a transition starts meanwhile.
        m_animatorSleepSoon = true;
        m_animatorSleepAt = Clock::RealTime() + k_minAnimTime;
        return;
    }
    // Sleep comes before the callback: if that sets a new trigger, the animator it wakes must stay
    // awake.
    SleepAnimator();
    // Each trigger completes once, and its completion may set the next one.
    if (const auto callback = std::exchange(m_callback, nullptr)) callback();
}

}  // namespace torvex

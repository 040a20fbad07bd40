// Plays the animations of a screen or widget and keeps its animator asleep in between.
#pragma once

#include "engine/animation/animator.h"
#include "engine/uikit/graphic.h"

namespace torvex {

class RectTransformDummy;

class VantorAnimatedUI : public Component {
    REGISTERED(VantorAnimatedUI)
public:
    static constexpr float k_minAnimTime = 0.1f;  // seconds that an animator stays awake at least

    static constexpr const char* k_tvBool = "IsTV";
    static inline bool m_isTV = false;  // the game is shown on a television

    // The callback runs once, when the animation has ended and stands still, or at once when there is none.
    void SetTrigger(const std::string& trigger, std::function<void()> callback = nullptr);
    void ResetTrigger(const std::string& trigger);
    void SetInt(const std::string& name, int value);
    void SetFloat(const std::string& name, float value);
    void SetBool(const std::string& name, bool value);
    void FastForward(const std::string& trigger);  // plays to the end within a frame

    void WakeAnimator();
    void SleepAnimator();
    bool HasAnimator() const { return static_cast<bool>(m_animator); }

    bool IsAsleep() const { return !m_animator || !m_animator->IsEnabled(); }
    bool HasTVClips() const { return m_hasTVClips; }  // its controller has other clips for a television
    void SetHasTVClips(bool hasThem) { m_hasTVClips = hasThem; }

    void OnCreate() override { Setup(); }
    void OnUpdate() override;

private:
    void Setup();
    bool CanAnimate();
    void SetAnimatorEnabled(bool isEnabled);
    bool CanvasEnabled() const;

    Ref<Graphic> m_graphic;  // whose canvas tells whether anybody sees the animation
    Ref<Animator> m_animator;
    std::vector<Ref<RectTransformDummy>> m_rectDummies;  // pass their colours on while it is awake
    bool m_hasTVClips = false;
    bool m_isSetup = false;
    bool m_animatorSleepSoon = false;   // the animation has ended
    double m_animatorSleepAt = 0;       // real time; the animator isn't asked before
    bool m_wakeOnCanvasEnable = false;  // an endless animation sleeps while its canvas is hidden
    std::function<void()> m_callback;
};

}  // namespace torvex

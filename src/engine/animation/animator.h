// Plays the states of an AnimatorController on its node and those below.
//
// While it plays it writes every field that its clips know; a state that says nothing about one gives it the value
// that it had at first. An animator with nothing left to play sleeps: it writes nothing and costs nothing.
#pragma once

#include "engine/animation/clip.h"

namespace torvex {

class Animator : public Component {
    REGISTERED(Animator)
public:
    NESTED_ENUM(Time, uint8_t, Auto, Game, Real)  // Auto: below a canvas it goes on in a pause

    // An unknown name changes nothing.
    void SetTrigger(const std::string& name);  // counts once, for the first transition that takes it
    void ResetTrigger(const std::string& name);
    void SetBool(std::string_view name, bool value) { Set(name, value ? 1.0f : 0.0f); }
    void SetInt(std::string_view name, int value) { Set(name, static_cast<float>(value)); }
    void SetFloat(std::string_view name, float value) { Set(name, value); }
    float Get(std::string_view name) const;  // 0 for an unknown one

    void Play(const std::string& state);  // at once, from its start
    void SkipToEnd();                     // of its clip, without the events on the way
    void SetSpeed(float speed);

    bool HasController() const { return m_controller.Get() != nullptr; }
    void SetController(Asset<AnimatorController> controller);

    const std::string& State() const;  // empty without a controller
    float Progress() const;            // of its clip: 1 at the end; a loop counts on
    float Length() const;              // of its clip, in seconds
    bool IsLooping() const;
    bool IsInTransition() const { return m_blendLeft > 0; }

    void OnEnable() override;
    void OnDisable() override;
    ~Animator() override;

private:
    struct Property;
    void Set(std::string_view name, float value);
    void Wake();
    void Bind();
    void BindTrack(const Clip::Track& track, std::vector<size_t>& slots);
    void Restart();
    void Enter(int state, float blend);
    bool Holds(const AnimatorController::Transition& transition) const;
    void FollowTransitions();
    void Advance(float seconds);
    void FireEvents(float from, float to, bool withStart);
    void Write();
    void Update();
    static void UpdateAll();
    bool IsIdle() const;

    Asset<AnimatorController> m_controller;
    Time m_clock = Time::Auto;
    float m_speed = 1;

    Shared<AnimatorController> m_bound;  // that the following belongs to
    std::vector<float> m_parameters;
    std::vector<Property> m_properties;
    std::vector<std::vector<size_t>> m_slots;  // for each state, the property of each track
    int m_state = 0;
    float m_time = 0;  // within the state
    float m_blend = 0, m_blendLeft = 0;
    bool m_isAwake = false, m_isReal = false, m_isFresh = true;
};

}  // namespace torvex

/*
 * Runs the state machines of animators and writes the fields that their clips name. Bind turns a
 * controller into parameters, properties and slots that follow its indices. Update then restarts a
 * fresh animator, follows transitions, moves the time and writes, in that order. Events met on the
 * way are only queued in g_fired, and CallEvents invokes them once the animators have been
 * updated. An animator with nothing left to do leaves g_awake until Wake puts it back.
 */
#include "engine/animation/animator.h"

#include "core/log.h"
#include "engine/animation/property.h"
#include "engine/app/app.h"
#include "engine/app/clock.h"
#include "engine/app/display.h"
#include "engine/uikit/canvas.h"

namespace torvex {
namespace {

// Two states whose transitions both hold would send FollowTransitions back and forth without end;
// this bound stops it for the frame.
constexpr int kMostTransitionsInFrame = 8;
constexpr float kSlack = 1e-4f;  // seconds that steps of a frame may miss a moment by

// Goes together with m_isAwake: whoever adds or erases an entry sets the flag too, so that an
// animator is listed once.
std::vector<Ref<Animator>> g_awake;

// The event is a bare pointer into the controller's clip. The owner is held beside it because the
// animator may be bound to another controller before the event is called.
struct FiredEvent {
    Ref<Node> node;
    const Clip::Event* event;
    Shared<AnimatorController> owner;  // of the event
};
std::vector<FiredEvent> g_fired;

// After all animators have moved, so that an event finds everything in its new place.
void CallEvents() {
    // The list is taken away before the loop, since an operation may call Play, which queues
    // events of its own. Those wait for the next call instead of growing the vector that is being
    // walked.
    for (const FiredEvent& fired : std::exchange(g_fired, {})) {
        const Clip::Event& event = *fired.event;
        const Ref<Node> node = fired.node ? fired.node->FindNode(event.path) : nullptr;
        const Type* type = FindType(event.component);
        if (!node || !type) continue;
        // Only the first component of the wanted type gets the call, even if the node has several.
        for (const Ref<Component>& component : node->FindAll<Component>()) {
            if (!component || !component->GetType().Is(*type)) continue;
            Action{component, event.operation, event.argument}.Invoke();
            break;
        }
    }
}

}  // namespace

// The original is read once in Bind and is what a field falls back to. The value is the last
// result, with any blend already mixed in.
struct Animator::Property {
    AnimatedProperty field;
    AnimatedProperty::Value original, value, before;  // before: when the blend began
};

DESCRIBE(Animator, Component) {
    FIELDS(m_controller, m_clock, m_speed);
    OPERATIONS(SetTrigger, ResetTrigger, Play);
}

// Defined here because the header only declares Property, and destroying the vector needs the
// whole type.
Animator::~Animator() = default;

// ---------------------------------------------------------------- life

void Animator::OnEnable() {
    // The static makes the first enabled animator register both callbacks, once for all animators.
    [[maybe_unused]] static const bool isListening = [] {
        App::On(FrameStep::Animation, 10, UpdateAll);
        App::On(FrameStep::Animation, 20, CallEvents);
        return true;
    }();
    m_isReal = m_clock == Time::Real || (m_clock == Time::Auto && FindInParents<Canvas>(Inactive::Too));
    Bind();
    Wake();
}

// A node that was away begins anew; a component that was only switched off goes on where it was.
void Animator::OnDisable() {
    std::erase(g_awake, Ref(this));
    m_isAwake = false;
    // This only marks the animator. State and time stay readable until the next Update restarts
    // it, and parameters keep their values.
    if (!GetNode()->IsActive()) m_isFresh = true;
}

void Animator::Wake() {
    if (m_isAwake || !IsActiveAndEnabled() || !m_bound) return;
    m_isAwake = true;
    g_awake.push_back(this);
}

// On a disabled animator this only stores the asset; OnEnable binds it later.
void Animator::SetController(Asset<AnimatorController> controller) {
    m_controller = std::move(controller);
    if (IsActiveAndEnabled()) {
        Bind();
        Wake();
    }
}

void Animator::Bind() {
    // The same controller again changes nothing, so enabling anew keeps parameters, state and
    // time.
    if (m_bound == m_controller.Get()) return;
    // Originals go back before the properties are dropped. Otherwise BindTrack would read a
    // half-played value as the new original: a position of 100 that stands at 40 would be
    // remembered as 40.
    for (const Property& property : m_properties) property.field.Write(property.original);
    m_bound = m_controller.Get();
    m_properties.clear();
    m_slots.clear();
    m_parameters.clear();
    m_isFresh = true;
    if (!m_bound) return;
    for (const auto& parameter : m_bound->parameters) m_parameters.push_back(parameter.value);
    for (const auto& state : m_bound->states) {
        auto& slots = m_slots.emplace_back();
        for (const Clip::Track& track : state.clip.tracks) BindTrack(track, slots);
    }
}

void Animator::BindTrack(const Clip::Track& track, std::vector<size_t>& slots) {
    // A track without a field still takes a slot, to keep slots in step with the clip's tracks.
    // Write skips it, as no property has this index.
    constexpr size_t kMissing = std::numeric_limits<size_t>::max();
    const auto field = AnimatedProperty::Find(*GetNode(), track.target);
    if (!field) return slots.push_back(kMissing);
    const auto known = std::find_if(m_properties.begin(), m_properties.end(), [&](const Property& property) {
        return property.field.IsSameAs(*field);
    });
    // For a field not seen before, known is the end, so the index equals the present size, which
    // is just where the next line puts the new property. Tracks of several states on one field
    // share one property.
    slots.push_back(static_cast<size_t>(known - m_properties.begin()));
    if (known == m_properties.end()) m_properties.push_back({*field, field->Read(), {}, {}});
}

// ---------------------------------------------------------------- parameters

float Animator::Get(std::string_view name) const {
    const auto parameter = m_bound ? m_bound->FindParameter(name) : std::nullopt;
    return parameter ? m_parameters[*parameter] : 0;
}

void Animator::Set(std::string_view name, float value) {
    // Binding here lets a parameter be set before the first OnEnable. The Bind there then finds
    // the same controller and keeps the value.
    if (!m_bound) Bind();
    const auto parameter = m_bound ? m_bound->FindParameter(name) : std::nullopt;
    if (!parameter) return;
    m_parameters[*parameter] = value;
    Wake();
}
// A trigger is a number like the others: it stays 1 until a transition that tests it goes, or
// until it is reset.
void Animator::SetTrigger(const std::string& name) { Set(name, 1); }
void Animator::ResetTrigger(const std::string& name) { Set(name, 0); }

void Animator::SetSpeed(float speed) {
    m_speed = speed;
    Wake();
}

const std::string& Animator::State() const {
    static const std::string none;
    return m_bound ? m_bound->states[static_cast<size_t>(m_state)].name : none;
}
float Animator::Progress() const {
    const float length = Length();
    // A clip without length counts as played, so a transition with an after of up to 1 can leave
    // it at once. A loop of 2 seconds gives 2.5 after 5 seconds.
    return length > 0 ? m_time / length : 1;
}
float Animator::Length() const {
    return m_bound ? m_bound->states[static_cast<size_t>(m_state)].clip.length : 0;
}
bool Animator::IsLooping() const {
    return m_bound && m_bound->states[static_cast<size_t>(m_state)].clip.isLoop;
}

// ---------------------------------------------------------------- a frame

void Animator::Restart() {
    m_isFresh = false;
    m_blend = m_blendLeft = 0;
    Enter(m_bound->start, 0);
}

// Works without waiting for a frame: it binds if needed and writes the first values itself.
// Clearing m_isFresh keeps the next Update from going back to the start state.
void Animator::Play(const std::string& state) {
    Bind();
    const int found = m_bound ? m_bound->FindState(state) : -1;
    if (found < 0) return;
    m_isFresh = false;
    Enter(found, 0);
    Write();
    Wake();
}

void Animator::SkipToEnd() {
    if (!m_bound || m_isFresh) return;
    // The larger time is kept, so a loop that is past its first round does not lose the rounds it
    // counted.
    m_time = std::max(m_time, Length());
    Write();
}

void Animator::Enter(int state, float blend) {
    m_state = state;
    m_time = 0;
    m_blend = m_blendLeft = blend;
    // The last result becomes the start of the blend, even in the middle of another one, so the
    // new blend goes on from what is seen. FireEvents comes after m_state is set because it reads
    // the clip of that state.
    for (Property& property : m_properties) property.before = property.value;
    FireEvents(0, 0, true);
}

bool Animator::Holds(const AnimatorController::Transition& transition) const {
    using Test = AnimatorController::Condition::Test;
    if (transition.from >= 0 && transition.from != m_state) return false;
    if (transition.after && Progress() < *transition.after) return false;
    // Without this, a transition from any state on a bool would enter its own target again on
    // every pass while the bool is set.
    bool hasTrigger = false;
    for (const auto& condition : transition.conditions) {
        const float value = m_parameters[condition.parameter];
        const float wanted = condition.value;
        const bool holds = condition.test == Test::IsSet         ? value != 0
                           : condition.test == Test::IsNotSet    ? value == 0
                           : condition.test == Test::Equal       ? value == wanted
                           : condition.test == Test::NotEqual    ? value != wanted
                           : condition.test == Test::Less        ? value < wanted
                           : condition.test == Test::Greater     ? value > wanted
                           : condition.test == Test::LessOrEqual ? value <= wanted
                                                                 : value >= wanted;
        if (!holds) return false;
        hasTrigger |= m_bound->parameters[condition.parameter].kind == AnimatorController::Kind::Trigger;
    }
    // From any state into the one that plays already: only when told again.
    return transition.from >= 0 || transition.to != m_state || hasTrigger;
}

void Animator::FollowTransitions() {
    for (int i = 0; i < kMostTransitionsInFrame; ++i) {
        const auto next = std::find_if(m_bound->transitions.begin(), m_bound->transitions.end(),
                                       [this](const auto& transition) { return Holds(transition); });
        if (next == m_bound->transitions.end()) return;
        // Triggers are used up before the next pass. Left at 1, one from any state would restart
        // its target up to eight times in a frame.
        for (const auto& condition : next->conditions)
            if (m_bound->parameters[condition.parameter].kind == AnimatorController::Kind::Trigger)
                m_parameters[condition.parameter] = 0;
        Enter(next->to, next->blend);
    }
}

// The clip's events after one moment, up to another; with its start, from the first on.
void Animator::FireEvents(float from, float to, bool withStart) {
    // Both ends are shifted by the slack, so that steps that meet neither skip nor repeat an
    // event. For one at 0.5, a step ending at 0.49995 fires it, and the next step, starting there,
    // does not.
    for (const Clip::Event& event : m_bound->states[static_cast<size_t>(m_state)].clip.events)
        if ((withStart || event.at > from + kSlack) && event.at <= to + kSlack)
            g_fired.push_back({GetNode(), &event, m_bound});
}

void Animator::Advance(float seconds) {
    const AnimatorController::State& state = m_bound->states[static_cast<size_t>(m_state)];
    const float length = state.clip.length, step = seconds * state.speed;
    // The blend runs on the animator's time; the speed of the state affects only the clip.
    m_blendLeft = std::max(m_blendLeft - seconds, 0.0f);
    if (length <= 0 || !(step > 0)) return;
    if (!state.clip.isLoop) {
        // A step that ends within the slack of the end lands exactly on it, which IsIdle and an
        // after of 1 rely on.
        const float next = m_time + step + kSlack < length ? m_time + step : length;
        FireEvents(m_time, next, false);
        m_time = next;
        return;
    }
    // Progress counts the rounds. A step of several rounds plays the last one.
    const float rounds = std::floor(m_time / length), within = m_time - rounds * length;
    // With a length of 1, a time of 2.5 and a step of 0.7, this gives 1.2: events after 0.5 up to
    // 1 fire, then those from 0 to 0.2, and the time becomes 3.2.
    const float next = within + std::min(step, length);
    FireEvents(within, std::min(next, length), false);
    if (next >= length) FireEvents(0, next - length, true);
    m_time = rounds * length + next;
}

void Animator::Write() {
    for (Property& property : m_properties) property.value = property.original;
    const Clip& clip = m_bound->states[static_cast<size_t>(m_state)].clip;
    const bool isAtEnd = clip.isLoop || clip.length <= 0;
    // Only loops wrap. A clip that ends keeps its full time, since fmod at the very end would give
    // 0 and show the first key.
    const float time = isAtEnd && clip.length > 0 ? std::fmod(m_time, clip.length) : m_time;
    for (size_t i = 0; i < clip.tracks.size(); ++i) {
        const size_t slot = m_slots[static_cast<size_t>(m_state)][i];
        if (slot >= m_properties.size()) continue;
        AnimatedProperty::Value& value = m_properties[slot].value;
        const Clip::Track& track = clip.tracks[i];
        // Only tracks that move something stand still at the calm time; others, such as an alpha,
        // play on.
        const bool isCalm = clip.calm && track.isMovement && Display::ReducesMotion();
        value.text = track.At(isCalm ? *clip.calm : time, value.numbers).text;
    }
    // With a blend of 0.4 seconds and 0.1 left, the share of the new state is 0.75. Fields that
    // are not continuous take the new value at once.
    const float share = m_blend > 0 ? 1 - m_blendLeft / m_blend : 1;
    for (Property& property : m_properties) {
        if (share < 1 && property.field.IsContinuous())
            property.value.numbers = glm::mix(property.before.numbers, property.value.numbers, share);
        property.field.Write(property.value);
    }
}

bool Animator::IsIdle() const {
    const Clip& clip = m_bound->states[static_cast<size_t>(m_state)].clip;
    return !clip.isLoop && m_time >= clip.length && m_blendLeft == 0;
}

void Animator::Update() {
    if (m_isFresh) Restart();
    FollowTransitions();
    Advance((m_isReal ? Clock::UnscaledStep() : Clock::Step()) * m_speed);
    Write();
    // Asked again after the step, because the time may just have reached an after. If nothing
    // holds now, only a changed parameter could alter that, and Set wakes the animator.
    const bool hasNext = std::any_of(m_bound->transitions.begin(), m_bound->transitions.end(),
                                     [this](const auto& transition) { return Holds(transition); });
    if (!IsIdle() || hasNext) return;
    m_isAwake = false;
    std::erase(g_awake, Ref(this));
}

void Animator::UpdateAll() {
    // A copy, because updates erase from the list, and writing whether a node is active can enable
    // or disable other animators. The flag is checked again for those put to sleep meanwhile.
    for (const Ref<Animator>& animator : std::vector(g_awake))
        if (animator && animator->m_isAwake)
            Guard(animator.Get(), "an animation", [&] { animator->Update(); });
}

}  // namespace torvex

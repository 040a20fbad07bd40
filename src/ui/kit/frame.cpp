/*
 * Paints a frame from one subject colour and moves its node in when the screen opens. For the
 * motion, OnWillTransitionIn starts m_seconds at 0, OnLateUpdate advances it and passes it to
 * ShowAt, and OnHasTransitionedIn clears it and puts the node in its final place. ShowAt works out
 * the pose from the time alone, so it can jump straight to the end, as it does for reduced motion.
 * With m_seconds empty, OnLateUpdate turns to Attract, which nudges a Go node while nobody touches
 * the screen.
 */
#include "ui/kit/frame.h"

#include "core/easing.h"
#include "engine/app/display.h"
#include "engine/input/touches.h"
#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/styles.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

constexpr float kSettled = 1000;  // seconds; every motion is over by then

// Token("goIn", "delay") reads the style number "motion.goIn.delay".
float Token(const std::string& motion, const char* value) {
    return Styles::GetNumber("motion." + motion + "." + value);
}

// How much of a motion is still to go, from 1 to 0.
float Remaining(const std::string& motion, Easing curve, float seconds) {
    // The clamp holds the motion at its start while a delay makes the seconds negative, and at its
    // end once the time is up.
    return 1 - Ease(curve, Clamp01(seconds / Token(motion, "time")));
}

}  // namespace

DESCRIBE(FrameColour, Component) { FIELDS(m_colour, m_stripes, m_ground, m_pattern); }
DESCRIBE(Entrance, ScreenTransitionListener) { FIELDS(m_motion); }

// Bright colours take more ink, or bone text couldn't be read on their ground.
void FrameColour::SetColour(const Colour& colour) {
    constexpr float kPatternLift = 0.06f;
    m_colour = colour;
    // A weighted brightness: yellow (1, 1, 0) gives 0.89 and takes 0.8 ink, while red (1, 0, 0)
    // gives 0.3 and takes 0.6.
    const bool isBright = 0.3f * colour.r + 0.59f * colour.g + 0.11f * colour.b > 0.65f;
    const float inkShare = isBright ? 0.8f : 0.6f;
    const Colour ink = Styles::GetColour("ink");

    for (const Ref<Graphic>& stripe : m_stripes) SetTint(stripe, colour);
    if (m_ground) m_ground->SetTint(Lerp(colour, ink, inkShare).WithAlpha(m_ground->Tint().a));
    // With 0.06 less ink than the ground, the pattern stays a little nearer to the colour and
    // shows against it.
    if (m_pattern)
        m_pattern->SetTint(Lerp(colour, ink, inkShare - kPatternLift).WithAlpha(m_pattern->Tint().a));
}

// ---------------------------------------------------------------- motion

// A screen opens in the frame that makes it, before its listeners would start and register.
void Entrance::OnCreate() {
    m_rectangle = Find<Rectangle>();
    if (m_motion != Motion::None && m_rectangle) ScreenTransitionListener::OnParentChanged();
}

void Entrance::OnWillTransitionIn() {
    ScreenTransitionListener::OnWillTransitionIn();
    m_idleSeconds = 0;
    m_seconds = 0;
    // The first pose is set at once, so the node isn't seen in its final place before it starts to
    // move.
    ShowAt(Display::ReducesMotion() ? kSettled : 0);
}

void Entrance::OnHasTransitionedIn() {
    // The screen's transition may end before this motion does, so the node is put in place
    // whatever time has passed.
    m_seconds.reset();
    ShowAt(kSettled);
}

// A screen may stay transparent for a while, as the results do while the finish is filmed.
void Entrance::OnLateUpdate() {
    if (!m_parentScreen || !m_rectangle || Display::ReducesMotion()) return;
    if (!m_seconds) return Attract();
    const auto& group = m_parentScreen->CanvasGroup();
    // The time stands still while the group is fully transparent. Without a group it runs from the
    // start.
    if (!group || group->Alpha() > 0) *m_seconds += Clock::UnscaledStep();
    ShowAt(*m_seconds);
}

void Entrance::ShowAt(float seconds) {
    if (!m_rectangle) return;
    // A remaining share of 1 gives the token's scale and 0 gives full size.
    const auto scaleFrom = [&](const char* motion, float remaining) {
        GetNode()->SetLocalScale(Vector3(Lerp(1.0f, Token(motion, "scaleFrom"), remaining)));
    };
    switch (m_motion) {
        case Motion::None: return;
        case Motion::Stripe:
            m_rectangle->slide.x = -std::max(m_rectangle->Extent().x, Canvas::kReference.x / 2) *
                                   Remaining("stripeIn", Easing::ExpoOut, seconds);
            return;
        case Motion::Roundel:
            return scaleFrom("roundelIn",
                             Remaining("roundelIn", Easing::CubicOut, seconds - Token("roundelIn", "delay")));
        case Motion::Popup: return scaleFrom("popupIn", Remaining("popupIn", Easing::CubicOut, seconds));
        case Motion::Go:
            m_rectangle->slide.x = Canvas::kReference.x / 2 *
                                   Remaining("goIn", Easing::ExpoOut, seconds - Token("goIn", "delay"));
            return;
        case Motion::Plates: {
            constexpr int kMostSteps = 4;  // or a long list wouldn't be in place with the rest
            const std::vector<Ref<Node>> plates = GetNode()->Children();
            for (int i = 0; i < std::ssize(plates); ++i) {
                // Child 0 waits for the delay alone and child 3 for three staggers more. Child 4
                // and those after it start together.
                const float delay = Token("plateIn", "delay") +
                                    Token("plateIn", "stagger") * static_cast<float>(std::min(i, kMostSteps));
                if (const Ref<Rectangle> plate = plates[static_cast<size_t>(i)]->Find<Rectangle>())
                    plate->slide.y =
                        -Token("plateIn", "rise") * Remaining("plateIn", Easing::CubicOut, seconds - delay);
            }
        }
    }
}

void Entrance::Attract() {
    if (m_motion != Motion::Go) return;
    // Read once and kept, so a later change to these tokens has no effect here.
    static const float every = Token("attract", "every"), time = Token("attract", "time"),
                       distance = Token("attract", "move");
    // A touch starts the wait again. The remainder wraps after one wait and one nudge, so the
    // nudge repeats.
    m_idleSeconds =
        Touches::All().empty() ? std::fmod(m_idleSeconds + Clock::UnscaledStep(), every + time) : 0;
    const float share = std::max(m_idleSeconds - every, 0.0f) / time;
    // The share becomes a way out and back: 0.25 gives 0.5, 0.5 gives the full distance and 1
    // gives 0 again.
    m_rectangle->slide.x = distance * Ease(Easing::CubicInOut, 1 - std::abs(2 * share - 1));
}

}  // namespace torvex::game

// What the kit's frames do for every screen: paint it in the colour of its subject, and move it in.
#pragma once

#include "engine/uikit/graphic.h"
#include "engine/uikit/screens/screen_events.h"

namespace torvex::game {

// Whose stripe it is. The ground and its pattern are mixed from that one colour.
class FrameColour : public Component {
    REGISTERED(FrameColour)
public:
    void SetColour(const Colour& colour);

    void OnCreate() override { SetColour(m_colour); }

private:
    Colour m_colour = Colour::kWhite;
    std::vector<Ref<Graphic>> m_stripes;
    Ref<Graphic> m_ground, m_pattern;  // they keep their opacity
};

// Moves its node in when its screen opens. The times are the "motion" tokens.
class Entrance : public ScreenTransitionListener {
    REGISTERED(Entrance)
public:
    // Plates: the node's children rise, one after the other. Go also nudges a player who does nothing.
    NESTED_ENUM(Motion, uint8_t, None, Stripe, Roundel, Plates, Popup, Go)

    void OnCreate() override;
    void OnLateUpdate() override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;

private:
    void ShowAt(float seconds);
    void Attract();

    Motion m_motion = Motion::None;
    Ref<Rectangle> m_rectangle;
    std::optional<float> m_seconds;  // since the screen became visible; none once it is in place
    float m_idleSeconds = 0;
};

}  // namespace torvex::game

// The points of a smash race: their sum, the bar with its stars, and what each thing brought where it flew off.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/screens/animated_ui.h"
#include "engine/uikit/widgets/animated_number.h"

namespace torvex::game {

class RaceController;

struct HUDSmash {
    static constexpr int kSmashPropPointsPool = 5;
    static constexpr float kSmashPropPointsScreenMin = 0.25f, kSmashPropPointsScreenMax = 0.75f;

    void CreateSmashPropPoints();
    void StartSmashPoints(bool isSmashRace);
    void UpdateSmashPoints(const RaceController& race);  // does nothing in other races

    // ---- set in the template
    Ref<Node> m_smashPanel, m_smashPropPointsParent;
    Ref<Label> m_smashPoints;
    Ref<AnimatedNumber> m_smashPointsAnimatedNumber;
    Ref<Canvas> m_smashPointsCanvasScaler;  // what a thing has brought is placed within its reference
    Ref<VantorAnimatedUI> m_smashPanelAnimator, m_smashStarsAnimator;
    Ref<Image> m_smashPointsFillBar;
    std::vector<float> m_smashPointsBoltRatio{0.3f, 0.6f, 1};  // where the stars stand on the bar
    Asset<Template> m_smashPropPointsTemplate;

private:
    void ShowSmashPropPoints(const RaceController& race, int gained);

    struct SmashPropPoints {
        Ref<Rectangle> place;
        Ref<VantorAnimatedUI> animator;
        Ref<Label> text;
    };
    std::vector<SmashPropPoints> m_smashPropPointsInstances;
    size_t m_smashPropPointsCurrentID = 0;
    int m_lastSmashPoints = -1;  // as they are shown, also over a restart
};

}  // namespace torvex::game

// Who is to be beaten: announced before the start, then marked on the road.
#pragma once

#include "engine/uikit/screens/animated_ui.h"
#include "ui/race/car_marker.h"

namespace torvex::game {

class RaceController;

struct HUDRival {
    // The tag stands in the world, so it has its place beside the display's canvas and not in it.
    void CreateCarMarker(const Ref<Node>& parent, const Ref<Rectangle>& buttonsOnLeft,
                         const Ref<Rectangle>& buttonsOnRight);
    void DestroyCarMarker();
    void SetupRival(const RaceController& race, bool hasRival);
    void HideRival();
    void ShowCarMarker(bool isDisplayShown);

    // ---- before the start; seen while the rest of the display isn't
    void SkipIntro(RaceController& race);
    void EndIntro();
    bool IsIntroOver() const { return !m_introAnimator || m_introAnimator->IsAsleep(); }

    // ---- set in the template
    Asset<Template> m_carMarkerPrefab;
    Ref<OpponentBehindIndicator> m_opponentBehindIndicator;
    Ref<VantorAnimatedUI> m_introAnimator;
    Ref<Label> m_introObjective, m_introTopObjective, m_introCarName;  // the second one comes with the start
    std::vector<Ref<Node>> m_introObjectivePlates;                     // that the two stand on
    Ref<Node> m_carNamePanel;
    std::vector<Ref<Node>> m_introCarNameStars;

    bool m_showOpponentTag = true;  // as the player has chosen

private:
    void ShowIntro(const RaceController& race, const std::string& objective);

    Ref<HUDCarMarker> m_carMarker;
    bool m_carMarkerEnabled = false;  // there is a rival to mark
};

}  // namespace torvex::game

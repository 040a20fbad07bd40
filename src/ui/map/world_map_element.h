// One place on the world map: its marker, the sign that stands on it, and the arrow that points to it from afar.
#pragma once

#include "game/hub/world_map.h"
#include "game/player/user_tier_manager.h"
#include "ui/map/race_event_element.h"

namespace torvex::game {

class WorldMapElement;

// Stays on the display's border while its race is far from the middle. A tap on it flies there.
class WorldMapNodeEdgeIndicator : public Component {
    REGISTERED(WorldMapNodeEdgeIndicator)
public:
    static constexpr float k_nodeOffsetRatio = 0.55f;  // of its size: from its middle to the border

    struct Placement {
        Vector2 position{0};  // from the canvas's middle
        float angle = 0;      // degrees from upwards, anticlockwise
        float alpha = 0, scale = 1;
    };
    // The way leads from what the camera looks at to the race: metres to the right and ahead.
    Placement PlacementFor(const Vector2& way, const Vector2& canvasSize, const Vector2& ownSize) const;

    void Init(const Shared<WorldMapElement>& target);
    void Refresh(const Shared<RaceEventPayload>& payload);
    void GoToEvent();

    void OnLateUpdate() override;  // the map's camera has moved by then

private:
    Ref<Node> m_root, m_arrowTransform;
    Ref<Graphic> m_arrowImage;
    Ref<CanvasGroup> m_canvasGroup;
    Ref<RaceEventElement> m_raceEventElement;  // in small
    float m_scaleMinScaler = 0.65f, m_scaleMaxScaler = 4.25f;
    float m_scaleMinDistance = 5, m_scaleMaxDistance = 95;  // metres
    float m_alphaMinDistance = 0, m_alphaMaxDistance = 50;
    float m_topClampRatio = 0.7f, m_bottomClampRatio = 0.82f, m_sidesClampRatio = 0.9f;  // that it may use
    Vector2 m_lowerCorner{0};  // units that it leaves to what lies in the lower left and right corner
    float m_nodeOffset = 10;   // metres by which the sign's middle lies beyond its marker

    Shared<WorldMapElement> m_targetWorldMapElement;  // which destroys the arrow before it ends
};

class WorldMapElement : public Record {
    REGISTERED(WorldMapElement)
public:
    struct Visual {
        std::string sign;  // a template's name
        Ref<Node> parent;
        float rotationAroundX = 0;  // degrees
        bool isHidden = false;      // until its entrance
    };
    void Init(const Visual& visual, RaceEventState state);
    void Destroy();  // the sign and the arrow

    RaceEventState State() const { return m_state; }
    const Ref<WorldMapTransitionableElement>& Sign() const {
        return m_nodeElement;
    }  // none while it is Hidden
    Ref<RaceEventElement> Race() const { return m_nodeElement.As<RaceEventElement>(); }
    Ref<WorldMapRaceEventLocator> RaceLocator() const { return Locator.As<WorldMapRaceEventLocator>(); }
    Vector3 Position() const { return Locator->GetNode()->Position(); }

    Ref<WorldMapLocator> Locator;
    bool AddNodeEdgeIndicator = false;
    Ref<WorldMapNodeEdgeIndicator> NodeEdgeIndicator;

private:
    RaceEventState m_state = RaceEventState::Hidden;
    Ref<WorldMapTransitionableElement> m_nodeElement;  // on the sign's top node
};

}  // namespace torvex::game

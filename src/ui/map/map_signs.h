// The signs that stand on the world map, but for those of the races.
#pragma once

#include "engine/uikit/group.h"
#include "engine/uikit/label.h"
#include "engine/uikit/pointer.h"
#include "game/data/enums.h"
#include "game/data/events/live_event.h"

namespace torvex {
class Control;
class VantorAnimatedUI;
}  // namespace torvex

namespace torvex::game {

// Around all signs: whoever drags the map by one of them doesn't press it.
class WorldMapSignsGrip : public Component, public DragTarget {
    REGISTERED(WorldMapSignsGrip)
public:
    bool OnDragBegin(const PointerEvent&) override { return true; }
    void OnDrag(const PointerEvent&) override {}  // the camera follows the finger by itself
};

// A sign that can wait unseen until the camera comes by, and then make its entrance.
class WorldMapTransitionableElement : public Component {
    REGISTERED(WorldMapTransitionableElement)
public:
    void Hide() { SetAlpha(0); }
    void Show() { SetAlpha(1); }
    bool IsHidden() const { return m_canvasGroup && m_canvasGroup->Alpha() == 0; }
    // The callback always runs: at once when there is nothing to animate.
    void TransitionIn(std::function<void()> callback);
    bool IsHighlighted() const { return m_highlight && m_highlight->IsActive(); }

protected:
    void SetAttractState(EventNodeAnimationType type);  // how it draws the eye while it is shown

    Ref<Node> m_highlight;  // asks for a tap

private:
    void SetAlpha(float alpha);
    Routine ShowOnceAnimated();

    Ref<CanvasGroup> m_canvasGroup;
    Ref<VantorAnimatedUI> m_animator;
    EventNodeAnimationType m_attractState = EventNodeAnimationType::None;
};

// Lies over a region that is still closed, and says what opens it.
class LockedTierElement : public WorldMapTransitionableElement {
    REGISTERED(LockedTierElement)
public:
    void Refresh(CarClass carClass, int32_t tier);

private:
    Ref<Label> m_lockedTierText;
    Ref<Graphic> m_stripesImage, m_lockBackgroundImage;
};

class AirportElement : public WorldMapTransitionableElement {
    REGISTERED(AirportElement)
public:
    void Refresh();
    void OpenAirport();

private:
    static bool InFocusLock();

    Ref<Control> m_panelButton;
    Ref<Node> m_lockedRoot;
    Ref<Node> m_footerBox;  // tells of new races abroad
};

}  // namespace torvex::game

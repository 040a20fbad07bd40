// The picture of a live event: a plate in the event's colour, a pattern on it, and in front what it is about, such as
// the car to be won.
#pragma once

#include "engine/uikit/group.h"
#include "engine/uikit/image.h"
#include "game/data/events/live_event.h"

namespace torvex::game {

class LiveEventLogoElement : public Component {
    REGISTERED(LiveEventLogoElement)
public:
    // An event without a kind gets pictures for those that it lacks; they are written into its record.
    void Refresh(const Shared<EventBase>& event);
    void SetDefaultColor();
    void SetGreyScaleColor();  // for a locked one

private:
    void LoadBack(EventBase& event);
    void LoadMiddle(EventBase& event);
    void LoadFront(const EventBase& event);
    void LoadCar(const EventBase& event);
    void LoadManufacturer(const EventBase& event);
    void ShowTier(const EventBase& event);
    void TintPictures(const Colour& colour);
    Colour BackColour() const;

    Ref<CanvasGroup> m_canvasGroup;
    Ref<Image> m_rearLayer, m_midLayer;
    Ref<Image> m_frontLayerShieldBG;  // behind a maker's badge or a tier's letter
    Ref<Image> m_frontLayerCar, m_frontLayerBoss, m_frontLayerItem, m_frontLayerManufacturer,
        m_frontLayerTier;
    Ref<Image> m_backgroundStarburst;
    Shared<EventBase> m_eventBaseData;  // the one shown
};

}  // namespace torvex::game

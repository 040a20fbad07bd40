// What kind of live event it is, and for which cars: two small signs that lists and headings share.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/data/events/live_event.h"

namespace torvex::game {

class EventTypePanel : public Component {
    REGISTERED(EventTypePanel)
public:
    void Refresh(const Shared<EventBase>& event);

private:
    Ref<Label> m_eventTypeNameText;
    Ref<Image> m_eventTypeIconImage;
    bool m_useSmallMilestoneIcon = true;
};

// A tier's letter for road cars, the class's symbol for all others.
void ShowTierOrClass(const Ref<Image>& icon, const EventBase& event);

}  // namespace torvex::game

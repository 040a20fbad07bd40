/*
 * Chooses a name and an icon for a live event from its type, and for PvG also from its ticket
 * rules and length. The sign for its cars is chosen separately, by class and tier. Both take their
 * pictures from SpritesPalette and pass them to setters that skip absent widgets.
 */
#include "ui/live_events/event_kind.h"

#include "core/time_text.h"
#include "engine/uikit/localisation/texts.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(EventTypePanel, Component) {
    FIELDS(m_eventTypeNameText, m_eventTypeIconImage, m_useSmallMilestoneIcon);
}

void EventTypePanel::Refresh(const Shared<EventBase>& event) {
    // Without an event the panel keeps what it showed before.
    if (!event) return;
    using Key = LocalisationKeys;
    using Icon = SpritesPalette::Key;
    const auto show = [this](Key name, Icon icon) {
        SetText(m_eventTypeNameText, Localise(name));
        SetSprite(m_eventTypeIconImage, SpritesPalette::GetSprite(icon));
    };
    switch (event->eventType) {
        case LiveEventType::PvG:
            // Asked before the length, so a one-day event without ticket refills is a shootout and
            // not a cup.
            if (event->disableTicketRegen || event->disableTicketRefill)
                return show(Key::EVENT_HUB_TYPE_SHOOTOUT, Icon::HubEventTypeShootout);
            // A length of exactly SingleDay still counts as a cup; anything longer falls through
            // to H2H.
            if (event->endDate - event->startDate <= SingleDay)
                return show(Key::EVENT_HUB_TYPE_CUP, Icon::HubEventTypeCup);
            return show(Key::EVENT_HUB_TYPE_H2H, Icon::HubEventTypeH2H);
        case LiveEventType::Ladder: return show(Key::EVENT_HUB_TYPE_LADDER, Icon::HubEventTypeLadder);
        case LiveEventType::Smash: return show(Key::EVENT_HUB_TYPE_SMASH, Icon::HubEventTypeSmash);
        case LiveEventType::Milestone:
            return show(Key::EVENT_HUB_TYPE_MILESTONE, m_useSmallMilestoneIcon
                                                           ? Icon::HubEventTypeMilestone_SmallRightAligned
                                                           : Icon::HubEventTypeMilestone);
        default: return show(Key::None, Icon::HubEventTypeH2H);
    }
}

void ShowTierOrClass(const Ref<Image>& icon, const EventBase& event) {
    const bool isRoad = event.carClass == CarClass::Road;
    SetSprite(icon, isRoad ? SpritesPalette::GetTierLetterSprite(event.tier)
                           : SpritesPalette::GetCarClassIconSprite(event.carClass));
    // White is set for road cars too, or a widget used again would keep the class colour of the
    // event before.
    SetTint(icon, isRoad ? Colour::kWhite : Palette::CarClassIconColor(event.carClass, true));
}

}  // namespace torvex::game

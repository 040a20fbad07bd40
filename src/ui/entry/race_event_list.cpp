/*
 * Hands the payload of a tier event to the cards of a list, both those that exist and those
 * created later, and each card picks its race by its own index.
 */
#include "ui/entry/race_event_list.h"

#include "ui/map/race_event_element.h"

namespace torvex::game {

DESCRIBE(RaceEventScrollItem, VantorScrollerItem) { FIELDS(m_raceEventElement); }
DESCRIBE(RaceEventScrollRect, VantorScrollRect) { FIELDS(m_snapToNextRace); }

void RaceEventScrollItem::Init(const Shared<game::RaceEventPayload>& payload) {
    // OnIndexChanged writes RaceEventIndex, so with a shared payload each card would change the
    // race of the others and of the caller.
    m_raceEventPayload = payload ? game::RaceEventPayload::Copy(payload) : nullptr;
}

// A list of few races also hands out indices beyond its last one.
void RaceEventScrollItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    if (!m_raceEventPayload || !m_raceEventElement || index < 0 ||
        index >= m_raceEventPayload->TierEvent()->RaceEvents.Count())
        return;
    m_raceEventPayload->RaceEventIndex = index;
    m_raceEventElement->Refresh(m_raceEventPayload);
}

void RaceEventScrollRect::OnItemInstantiated(const Ref<VantorScrollerItem>& item) {
    if (const auto race = item.As<RaceEventScrollItem>()) race->Init(m_raceEventPayload);
}

void RaceEventScrollRect::Init(const Shared<game::RaceEventPayload>& payload) {
    const bool hasRaces = payload && payload->TierEvent();
    m_raceEventPayload = hasRaces ? payload : nullptr;
    // Before the refresh, so that existing cards already hold the new payload.
    for (const Ref<VantorScrollerItem>& item : Items()) OnItemInstantiated(item);
    const int races = hasRaces ? payload->TierEvent()->RaceEvents.Count() : 0;
    SetItemCount(races);
    RefreshContent();
    // An index past the end snaps to the last race: 7 among 5 races becomes 4.
    if (m_snapToNextRace && races > 0) Snap(static_cast<float>(std::min(payload->RaceEventIndex, races - 1)));
}

}  // namespace torvex::game

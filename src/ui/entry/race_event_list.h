// The races of one tier event, a card for each.
#pragma once

#include "engine/uikit/lists/scroll_rect.h"
#include "game/player/race_event_payload.h"

namespace torvex::game {

class RaceEventElement;

class RaceEventScrollItem : public VantorScrollerItem {
    REGISTERED(RaceEventScrollItem)
public:
    void Init(const Shared<game::RaceEventPayload>& payload);  // its own copy shows its own race
    const Ref<game::RaceEventElement>& RaceEventElement() const { return m_raceEventElement; }

protected:
    void OnIndexChanged(int index) override;

private:
    Ref<game::RaceEventElement> m_raceEventElement;
    Shared<game::RaceEventPayload> m_raceEventPayload;
};

class RaceEventScrollRect : public VantorScrollRect {
    REGISTERED(RaceEventScrollRect)
public:
    void Init(const Shared<game::RaceEventPayload>& payload);

protected:
    void OnItemInstantiated(const Ref<VantorScrollerItem>& item) override;

private:
    bool m_snapToNextRace = false;  // it opens on the payload's race
    Shared<game::RaceEventPayload> m_raceEventPayload;
};

}  // namespace torvex::game

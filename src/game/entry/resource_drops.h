// The races whose rewards may hold an upgrade resource.
#pragma once

#include "game/player/race_event_payload.h"

namespace torvex::game {

struct ResourceDrop {
    Shared<RaceEventPayload> race;
    // 0 to 1, of the next race: of the class's lowest tier where races change with it, and of this one. Zero when only a
    // later race may hold it.
    float firstChance = 0, chance = 0;

    bool IsUnlocked() const;
};

// Road races of every tier; those of other classes at the player's tier. Timed races only while they are open.
std::vector<ResourceDrop> GetEventsThatDropResource(const Guid& resourceId);

// The races of one road tier, or of another class.
struct ResourceDropGroup {
    CarClass carClass = CarClass::Road;
    int32_t tier = 1;
    std::vector<ResourceDrop> drops;
};
std::vector<ResourceDropGroup> GroupDrops(
    const std::vector<ResourceDrop>& drops);  // by class, highest tier first

}  // namespace torvex::game

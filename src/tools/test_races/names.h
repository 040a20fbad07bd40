// The names that the templates of the test-race screens use.
#pragma once

#include "core/events/event_codes.h"
#include "engine/uikit/screens/serializable_enum.h"

namespace torvex::game {

ENUM(TestRacePanelName, int32_t, CarUpgrades, CarCustomization, Opponent)

using TestRacePanelNameClass = SerializableEnum<TestRacePanelName>;
using TestRaceUIEventCodeClass = SerializableEnum<TestRaceUIEventCode>;

}  // namespace torvex::game

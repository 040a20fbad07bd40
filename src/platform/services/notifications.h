// The system's permission to show notifications. A desktop has none to give; tests set it.
#pragma once

#include "core/signal.h"

namespace torvex::game {

struct VantorNotifications {
    static inline bool IsDeviceNotificationsEnabled = true;
    static inline Signal<> AuthorizationRequested;  // for a system that asks the player
};

}  // namespace torvex::game

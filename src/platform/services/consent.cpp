#include "platform/services/consent.h"

namespace torvex::game {

DESCRIBE(ConsentManager, Component) {}
DESCRIBE(AppTrackingAuthorization, Component) {}

}  // namespace torvex::game

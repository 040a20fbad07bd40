#include "platform/services/consent.h"

#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

DESCRIBE(ConsentManager, Component) {}
DESCRIBE(AppTrackingAuthorization, Component) {}

bool ConsentManager::CanResurfaceCMP() const {
    return CanConsentToCmp && VantorPlayerPrefs::GetBool(kHasSeenCMPKey);
}

void ConsentManager::Reset() {
    AgeGroup = "None";
    VantorPlayerPrefs::DeleteKey(kHasSeenCMPKey);
}

}  // namespace torvex::game

#include "platform/services/consent.h"

#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

DESCRIBE(ConsentManager, Component) {}
DESCRIBE(AppTrackingAuthorization, Component) {}

bool ConsentManager::CanResurfaceCMP() const {
    return CanConsentToCmp && VantorPlayerPrefs::GetBool(kHasSeenCMPKey);
}

// The next start asks for the age again. The form comes back only when its choices are gone, too.
void ConsentManager::Reset() {
    AgeGroup = "None";
    VantorPlayerPrefs::SetInt("PlayerAgeGroup", -1, false);
    VantorPlayerPrefs::DeleteKey("ConsentChoices");
    VantorPlayerPrefs::DeleteKey(kHasSeenCMPKey);
}

}  // namespace torvex::game

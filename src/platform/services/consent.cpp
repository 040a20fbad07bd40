#include "platform/services/consent.h"

#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

DESCRIBE(ConsentManager, Component) {}
DESCRIBE(AppTrackingAuthorization, Component) {}

bool ConsentManager::HasSeenCMP() {
    const bool hasSeen = VantorPlayerPrefs::GetBool(kHasSeenCMPKey, false, false);
    Debug::Log("CMP Fetch Has Seen: {0}", hasSeen);
    return hasSeen;
}

void ConsentManager::SetHasSeenCMP(bool hasSeen) {
    Debug::Log("CMP Write Has Seen: {0}", hasSeen);
    VantorPlayerPrefs::SetBool(kHasSeenCMPKey, hasSeen, false);
}

bool ConsentManager::CanResurfaceCMP() const {
    return CanConsentToCmp && !CMPFailedToInitialise && HasSeenCMP();
}

// The next start asks for the age again. The form comes back only when its choices are gone, too.
void ConsentManager::Reset() {
    VantorPlayerPrefs::SetInt("PlayerAgeGroup", -1, false);
    VantorPlayerPrefs::DeleteKey("ConsentChoices");
    SetHasSeenCMP(false);
}

}  // namespace torvex::game

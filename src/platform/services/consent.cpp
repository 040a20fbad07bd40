#include "platform/services/consent.h"

#include "core/list.h"

namespace torvex::game {

DESCRIBE(ConsentManager, Component) { FIELDS(m_adNetworks); }
DESCRIBE(VantorAds, Component) {}
DESCRIBE(AppTrackingAuthorization, Component) {}

std::vector<DPSState> ConsentManager::GetConsentsForDps(const std::string& name) const {
    return Filter(m_states, [&](const DPSState& state) { return state.Name == name; });
}

void ConsentManager::SetConsent(const DPSState& state) {
    std::erase_if(m_states, [&](const DPSState& old) {
        return old.Name == state.Name && old.Consent == state.Consent;
    });
    m_states.push_back(state);
}

void ConsentManager::EnableLimitTracking(bool isEnabled) {
    for (const std::string& name : m_adNetworks) SetConsent({name, ConsentTypes::NoTracking, isEnabled});
}

}  // namespace torvex::game

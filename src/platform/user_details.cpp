/*
 * Keeps one player id for all components and signals it to the enabled ones.
 */
#include "platform/user_details.h"

namespace torvex::game {

DESCRIBE(UserDetails, Component) {}

void UserDetails::SetId(const std::string& userId) {
    m_userId = userId;
    // Loops over a copy, since handlers may enable or disable components.
    for (const Ref<UserDetails>& listener : std::vector(m_userDetailsListeners))
        if (listener) listener->OnUserIdUpdated(userId);
}

void UserDetails::OnEnable() { m_userDetailsListeners.push_back(this); }
void UserDetails::OnDisable() { std::erase(m_userDetailsListeners, Ref<UserDetails>(this)); }

}  // namespace torvex::game

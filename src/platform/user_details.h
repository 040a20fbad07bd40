// Spreads the player's id to the services that need it, without tying them to the backend. A service adds the
// component to its own node, and takes the id from it at once or when it comes.
#pragma once

#include "core/signal.h"
#include "engine/engine.h"

namespace torvex::game {

class UserDetails : public Component {
    REGISTERED(UserDetails)
public:
    static void SetId(const std::string& userId);
    bool HasUserId() const { return !m_userId.empty(); }
    const std::string& UserId() const { return m_userId; }
    Signal<const std::string&> OnUserIdUpdated;

    void OnEnable() override;
    void OnDisable() override;

private:
    static inline std::string m_userId;
    static inline std::vector<Ref<UserDetails>> m_userDetailsListeners;
};

}  // namespace torvex::game

// The player's money, keys and level, as the backend's last answer told.
#pragma once

#include "engine/engine.h"
#include "game/data/wire/profile.h"

namespace torvex::game {

class UserProfileManager : public EventSubscriber {
    REGISTERED(UserProfileManager)
public:
    const Shared<TorvexRacingUserAppProfile>& UserProfile() const {
        return m_userProfile;
    }  // none before the first
    bool HasFlag(TorvexRacingUserAppProfileFlags flag) const {
        return m_userProfile && m_userProfile->hasFlagSet(static_cast<int32_t>(flag));
    }

protected:
    void Subscribe() override;

private:
    Shared<TorvexRacingUserAppProfile> m_userProfile;
};

}  // namespace torvex::game

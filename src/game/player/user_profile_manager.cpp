#include "game/player/user_profile_manager.h"

namespace torvex::game {

DESCRIBE(UserProfileManager, EventSubscriber) {}

void UserProfileManager::Subscribe() {
    SubscribeTo(GameEventCode::Network_ReceivedUserProfile, [this](const Value& payload) {
        m_userProfile = payload.As<Shared<TorvexRacingUserAppProfile>>();
    });
}

}  // namespace torvex::game

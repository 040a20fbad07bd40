// How far the player has come in each tier that is open to him, as the backend last told.
#pragma once

#include "engine/engine.h"
#include "game/data/wire/user_tier.h"

namespace torvex::game {

class UserTierManager : public EventSubscriber {
    REGISTERED(UserTierManager)
public:
    List<Shared<UserTier>> GetClassUserTiers(CarClass carClass) const;  // none while the class is closed
    Shared<UserTier> GetUserTier(CarClass carClass, int32_t tier) const;
    Shared<UserTier> CurrentCampaignUserTier() const;  // the highest open one of the road
    int32_t GetCarClassBossesLadderDefeated(CarClass carClass) const;
    bool OwnsSuperBoostForTier(CarClass carClass, int32_t tier) const;
    // All bosses are beaten and one race in super boost is left. It can be tried once without owning the boost.
    bool IsSuperBoostAvailableForTier(CarClass carClass, int32_t tier) const;

protected:
    void Subscribe() override;

private:
    void OnReceivedUserTiers(const Value& payload);
    void ReceiveUserTier(const Shared<UserTier>& tier);

    std::map<CarClass, List<Shared<UserTier>>> m_userTiers;
};

}  // namespace torvex::game

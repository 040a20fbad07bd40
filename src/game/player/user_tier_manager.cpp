#include "game/player/user_tier_manager.h"

#include "core/sort.h"
#include "game/data/races/race_database.h"

namespace torvex::game {

DESCRIBE(UserTierManager, EventSubscriber) {}

void UserTierManager::Subscribe() {
    SubscribeTo(GameEventCode::Network_ReceivedUserTiers, &UserTierManager::OnReceivedUserTiers);
    SubscribeTo(GameEventCode::Network_ReceivedUserTier,
                [this](const Value& payload) { ReceiveUserTier(payload.As<Shared<UserTier>>()); });
    SubscribeTo(GameEventCode::Network_ReceivedUnlockedUserTiers, [this](const Value& payload) {
        for (const Shared<UserTier>& tier : payload.As<List<Shared<UserTier>>>()) ReceiveUserTier(tier);
    });
}

void UserTierManager::OnReceivedUserTiers(const Value& payload) {
    const auto tiers = payload.As<List<Shared<UserTier>>>();
    m_userTiers.clear();
    for (const Shared<UserTier>& tier : tiers) {
        auto& list = m_userTiers[tier->carClass];
        if (!list.Exists()) list = List<Shared<UserTier>>::New();
        list.Add(tier);
    }
    for (auto& [carClass, list] : m_userTiers)
        Sort(list, [](const auto& a, const auto& b) { return a->tierIndex - b->tierIndex; });
    EventRouter::Route(GameEventCode::UserTier_TiersChanged, tiers);
}

void UserTierManager::ReceiveUserTier(const Shared<UserTier>& tier) {
    auto& list = m_userTiers[tier->carClass];
    if (!list.Exists()) list = List<Shared<UserTier>>::New();
    for (Shared<UserTier>& known : list)
        if (known->tierIndex == tier->tierIndex) {
            known = tier;
            return EventRouter::Route(GameEventCode::UserTier_TierChanged, tier);
        }
    list.Add(tier);
    EventRouter::Route(GameEventCode::UserTier_TierAdded, tier);
}

List<Shared<UserTier>> UserTierManager::GetClassUserTiers(CarClass carClass) const {
    const auto found = m_userTiers.find(carClass);
    return found == m_userTiers.end() ? nullptr : found->second;
}

Shared<UserTier> UserTierManager::GetUserTier(CarClass carClass, int32_t wanted) const {
    for (const Shared<UserTier>& tier : GetClassUserTiers(carClass))
        if (tier->tierIndex == wanted) return tier;
    return nullptr;
}

Shared<UserTier> UserTierManager::CurrentCampaignUserTier() const {
    const auto tiers = GetClassUserTiers(CarClass::Road);
    return tiers.IsEmpty() ? nullptr : tiers.Last();
}

int32_t UserTierManager::GetCarClassBossesLadderDefeated(CarClass carClass) const {
    int32_t won = 0;
    for (const Shared<UserTier>& tier : GetClassUserTiers(carClass)) won += tier->bossLadderRacesWon;
    return won;
}

bool UserTierManager::OwnsSuperBoostForTier(CarClass carClass, int32_t wanted) const {
    const Shared<UserTier> tier = GetUserTier(carClass, wanted);
    return tier && tier->purchasedSuperBoost;
}

bool UserTierManager::IsSuperBoostAvailableForTier(CarClass carClass, int32_t wanted) const {
    const Shared<UserTier> tier = GetUserTier(carClass, wanted);
    const Shared<TierData> data = TierDatabase::Get(carClass, wanted);
    return tier && data && tier->bossRacesWon >= data->BossEvents.Count() && !tier->wonSuperBoostBossEvent &&
           (!tier->attemptedSuperBoostBossEvent || tier->purchasedSuperBoost);
}

}  // namespace torvex::game

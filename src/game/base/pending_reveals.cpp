#include "game/base/pending_reveals.h"

#include "game/base/game.h"
#include "game/data/reward_item_data.h"
#include "game/garage/user_car_manager.h"

namespace torvex::game {
namespace {

bool HasQueue(PendingCarsToReveal kind) {
    return kind >= PendingCarsToReveal::PrizeCars && kind <= PendingCarsToReveal::FusionCompleteCars;
}

}  // namespace

void PendingReveals::AddPendingCarsFromRewards(PendingCarsToReveal kind, const Rewards& rewards) {
    for (const Shared<RewardItemData>& reward : rewards) {
        if (reward->m_type != RewardType::Car) continue;
        if (Game::UserCarManager()->GetUserCar(reward->m_id))
            AddPendingCar(kind, reward->m_id);
        else
            Debug::LogError("Game:AddPendingCarsFromRewards - did not find the UserCar for {0}",
                            reward->m_id);
    }
}

void PendingReveals::AddPendingCar(PendingCarsToReveal kind, const Guid& userCarId) {
    if (HasQueue(kind)) m_pendingCars[static_cast<size_t>(kind)].push_back(userCarId);
}

bool PendingReveals::HasPendingCarToReveal(PendingCarsToReveal kind) const {
    return HasQueue(kind) && !m_pendingCars[static_cast<size_t>(kind)].empty();
}

Guid PendingReveals::DequeuePendingCar(PendingCarsToReveal kind) {
    if (!HasPendingCarToReveal(kind)) return {};
    Cars& cars = m_pendingCars[static_cast<size_t>(kind)];
    const Guid oldest = cars.front();
    cars.pop_front();
    return oldest;
}

}  // namespace torvex::game

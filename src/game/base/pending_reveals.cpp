/*
 * Keeps car ids in one first-in, first-out queue for each kind; a kind without a queue adds
 * nothing and yields the empty id.
 */
#include "game/base/pending_reveals.h"

namespace torvex::game {
namespace {

// None is -1; cast to size_t it would index far outside the array, so this check precedes each
// access.
bool HasQueue(PendingCarsToReveal kind) {
    return kind >= PendingCarsToReveal::PrizeCars && kind <= PendingCarsToReveal::FusionCompleteCars;
}

}  // namespace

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

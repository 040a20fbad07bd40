// What is reported about the player's cars, augments and gifts.
// TODO(analytics): build and send these events.
#pragma once

#include "game/analytics/analytics.h"
#include "game/data/cars/car_rules.h"
#include "game/data/wire/prizes.h"

namespace torvex::game {

struct Analytics::Car {
    static void Unlock(const Guid& /*userCarId*/, const CarData&, CarReceivedSource) {}
    static void Upgrade(const Guid& /*userCarId*/, const CarData&, CarUpgradeType, int32_t /*level*/,
                        int32_t /*cash*/) {}
    static void UpgradeSkip(const Guid& /*userCarId*/, const CarData&, CarUpgradeType, int32_t /*level*/,
                            int32_t /*gold*/) {}
    static void Sold(const Shared<UserCar>&, const CarData&) {}
    static void Customise(const Guid& /*userCarId*/, const CarData&, const std::string& /*key*/,
                          const std::string& /*kind*/, int32_t /*cash*/, int32_t /*gold*/,
                          int32_t /*credits*/) {}
};

inline void Analytics::FTUE::Upgrade(CarUpgradeType, int32_t /*level*/) {}
inline void Analytics::StartFusion(const Guid& /*userCarId*/, const CarData&,
                                   const List<Shared<UserCar>>& /*feeders*/) {}
inline void Analytics::SkipFusion(const Guid& /*userCarId*/, const CarData&,
                                  const std::string& /*timeLeft*/) {}
inline void Analytics::DailyReward(int32_t /*day*/, const Shared<Prizes>&, const Shared<Refunds>&) {}
inline void Analytics::AugmentUnlock(const UserAugment&, const UpgradeAugmentsData&) {}
inline void Analytics::AugmentSold(const UpgradeAugmentsData&, int32_t /*quantity*/) {}

}  // namespace torvex::game

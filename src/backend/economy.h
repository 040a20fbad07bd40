// What the handlers of the garage and the inventory share with each other, with the sync and with the tutorial.
#pragma once

#include "backend/call.h"
#include "game/data/wire/gifts.h"
#include "game/data/wire/user_car.h"

namespace torvex::backend {

// By its key in the profile, such as "hardCurrency1"; none for any other text.
std::optional<Currency> CurrencyOfKey(const std::string& key);

// Gold that ends a wait at once. The fallback counts while the table of skip costs is empty.
int32_t SkipPrice(Duration left, int32_t fallback);

// Adds to a resource, or takes from it; refuses to go below 0 or above its limit. Gives the new total.
Shared<game::UserResource> ChangeResource(Call& call, const Guid& resourceId, int64_t change);

List<Shared<game::UserAugment>> AugmentsOn(Call& call, const Guid& userCarId);
List<Shared<game::UserAugment>> UnequipAll(Call& call, const Guid& userCarId);

// At its price in the currency of that key.
Shared<game::UserCar> SellCarToPlayer(Call& call, const Guid& carId, const std::string& currencyKey);

// Responses about a car all bring it as "userCar".
template <class Response>
Shared<Response> SaveCar(Call& call, const Shared<game::UserCar>& car) {
    call.SaveItem(car->userCarId, *car);
    const auto response = Make<Response>();
    response->userCar = car;
    return response;
}

// The tutorial's gift: an item that this car could be given for cash.
Shared<game::UserCar> GiveFreeCustomisation(Call& call, const Guid& userCarId, const std::string& key);

// The tutorial's gift: one level, at once and for nothing. Refused the second time.
Shared<game::UserCar> GiveFreeUpgrade(Call& call, const Guid& userCarId);

List<Shared<game::FTUEProgress>> CompleteTutorial(Call& call);  // every story

Shared<game::DailyReward> DailyGiftOf(Call& call);
Shared<game::DailyRewardConfig> GiftCalendarOf(const Tables& tables, int32_t totalGiftsClaimed);
Shared<game::ResourceShopData> ResourceOfferOf(Call& call);
Shared<game::ResourceShopData> ScheduledResourceOffer(const Call& call, int32_t roadTier);

}  // namespace torvex::backend

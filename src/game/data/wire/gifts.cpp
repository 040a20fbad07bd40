#include "game/data/wire/gifts.h"

#include "core/debug.h"

namespace torvex::game {

DESCRIBE(DailyRewardPrize, Record) { KEYS("type", type, "id", id, "value", value, "isBigPrize", isBigPrize); }
DESCRIBE(DailyReward, Record) {
    KEYS("userId", userId, "dateNextGiftAvailable", dateNextGiftAvailable, "dateNextConsecutiveGiftAvailable",
         dateNextConsecutiveGiftAvailable, "totalGiftsClaimed", totalGiftsClaimed, "consecutiveGiftsClaimed",
         consecutiveGiftsClaimed, "maxConsecutiveGiftsClaimed", maxConsecutiveGiftsClaimed,
         "nextConsecutiveGift", nextConsecutiveGift, "nextGift", nextGift);
}
DESCRIBE(DailyRewardConfig, Record) {
    KEYS("waitTime", waitTime, "consecutiveDays", consecutiveDays, "maxConsecutiveDays", maxConsecutiveDays,
         "configStartDay", configStartDay);
}
DESCRIBE(ResourceShopData, Record) {
    KEYS("resourceId", resourceId, "currencyType", currencyType, "price", price, "amountPurchased",
         amountPurchased, "amountAvailable", amountAvailable, "dateNextAvailable", dateNextAvailable);
}

Guid DailyRewardPrize::prizeGUID() const {
    const bool isNamedOtherwise = type == RewardType::FusionCredits || type == RewardType::Customisation;
    return isNamedOtherwise || !id ? Guid() : Guid::Parse(*id).value_or(Guid());
}

Manufacturer DailyRewardPrize::prizeManufacturer() const {
    if (type != RewardType::FusionCredits) return Manufacturer::None;
    const auto maker = TryParse<Manufacturer>(id.value_or(""));
    if (!maker)
        Debug::LogError("Unable to parse daily reward prize id {0} to Manufactuer enum!", id.value_or(""));
    return maker.value_or(Manufacturer::None);
}

Shared<DailyRewardPrize> DailyRewardConfig::GetCurrentPrize(int32_t totalGiftsClaimed) const {
    const int32_t day = std::max(totalGiftsClaimed - configStartDay, 0);
    return day < consecutiveDays.Count() ? consecutiveDays[day] : nullptr;
}

}  // namespace torvex::game

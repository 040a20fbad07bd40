/*
 * Works out daily gifts: the number of gifts claimed, less configStartDay, is the index into
 * consecutiveDays, which yields the current prize or the one to feature. A prize's id is text
 * whose meaning depends on its type, so one method parses it as a GUID and another as a
 * manufacturer.
 */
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
    // These cases give an invalid Guid without a log entry; an error is logged just for text that
    // is there but fails to parse.
    if (isNamedOtherwise || !id || id->empty()) return {};

    const std::optional<Guid> guid = Guid::Parse(*id);
    if (!guid) Debug::LogError("The id of a daily {0} prize is \"{1}\", expected a GUID.", type, *id);
    return guid.value_or(Guid());
}

Manufacturer DailyRewardPrize::prizeManufacturer() const {
    if (type != RewardType::FusionCredits) return Manufacturer::None;
    if (m_manufacturer) return *m_manufacturer;

    const auto maker = TryParse<Manufacturer>(id.value_or(""));
    if (!maker)
        Debug::LogError("Unable to parse daily reward prize id {0} to Manufactuer enum!", id.value_or(""));
    // The fallback None is stored too, so a bad id is logged once for each prize object. A later
    // change of id goes unnoticed.
    return m_manufacturer.emplace(maker.value_or(Manufacturer::None));
}

Shared<DailyRewardPrize> DailyRewardConfig::GetCurrentPrize(int32_t totalGiftsClaimed) const {
    // With configStartDay 10, 12 claimed gifts give index 2, while 8 are clamped to index 0.
    const int32_t day = std::max(totalGiftsClaimed - configStartDay, 0);
    return day < consecutiveDays.Count() ? consecutiveDays[day] : nullptr;
}

DailyRewardConfig::PrizeFocus DailyRewardConfig::GetNextPrizeFocus(int32_t totalRewardsClaimed) const {
    constexpr int32_t kDaysPerWeek = 7;
    const int32_t today = std::max(totalRewardsClaimed - configStartDay, 0);
    if (today >= consecutiveDays.Count()) return {};

    // Weeks are blocks of seven from the calendar's start, not from today: for today 9 the end is
    // (9 / 7 + 1) * 7 = 14, so days 9 to 13 are searched, or fewer if the calendar ends sooner. A
    // big prize on day 13 is then 4 days away.
    const int32_t weekEnd = std::min((today / kDaysPerWeek + 1) * kDaysPerWeek, consecutiveDays.Count());
    for (int32_t day = today; day < weekEnd; ++day)
        if (consecutiveDays[day]->isBigPrize) return {consecutiveDays[day], day - today};
    return {consecutiveDays[today], 0};
}

}  // namespace torvex::game

/*
 * Buys loot crates and passes on what was in them. BuyLootCrate sends the request and hands a
 * successful answer to ReceiveLootCrate, which is static and also takes crates opened through an
 * advert. That method announces the prizes, then the crate, then reports to analytics.
 * PrepareReveal is a separate step for whoever shows the prizes. The key helpers compare the
 * balance in the user's profile with each crate's price. The only state that changes here is the
 * handle of the running purchase.
 */
#include "game/shop/loot_crates_manager.h"

#include "core/events/game_event_codes.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/data/api/inventory.h"
#include "game/data/wire/prizes.h"
#include "game/player/season_goals.h"
#include "game/player/user_profile_manager.h"

namespace torvex::game {
namespace {

// A type without a category is logged and reported as None; the purchase itself still goes ahead.
Analytics::CurrencyContextCategory CategoryOf(LootType type) {
    using enum Analytics::CurrencyContextCategory;
    switch (type) {
        case LootType::Gold: return CrateGold;
        case LootType::Silver: return CrateSilver;
        case LootType::Bronze: return CrateBronze;
        case LootType::Resource: return CrateResource;
        case LootType::Fusion: return CrateFusion;
        default:
            Debug::LogError("LootCratesManager:BuyLootCrate - unknown loot crate type {0}", type);
            return None;
    }
}

}  // namespace

DESCRIBE(LootCratesManager, Component) {
    FIELDS(m_bronzeCrateGUID, m_silverCrateGUID, m_goldCrateGUID, m_resourceCrateGUID, m_fusionCrateGUID,
           m_helpshiftLootArray);
}

Ref<game::LootCratesManager> GameManagers::LootCratesManager() {
    return Game::Get()->Find<game::LootCratesManager>();
}

Currency::Type LootCratesManager::KeyOf(LootType type) {
    using enum Currency::Type;
    switch (type) {
        case LootType::Gold: return GoldKey;
        case LootType::Silver: return SilverKey;
        case LootType::Bronze: return BronzeKey;
        case LootType::Resource: return ResourceKey;
        case LootType::Fusion: return FusionKey;
        default: return None;
    }
}

// A crate without a key type counts as zero keys owned, so the profile is not asked for the
// balance of None.
int32_t LootCratesManager::KeysOwned(LootType type) {
    return KeyOf(type) == Currency::Type::None ? 0 : Game::UserProfileManager()->Balance(KeyOf(type));
}

// The order is fixed, bronze to fusion, and an id that the database doesn't know leaves no gap in
// the result.
std::vector<Shared<LootCrateData>> LootCratesManager::ShopCrates() const {
    std::vector<Shared<LootCrateData>> crates;
    for (const Guid& id :
         {m_bronzeCrateGUID, m_silverCrateGUID, m_goldCrateGUID, m_resourceCrateGUID, m_fusionCrateGUID})
        if (const auto crate = LootCratesDatabase::GetLootCrateByGUID(id)) crates.push_back(crate);
    return crates;
}

// With 2 silver keys and a silver price of 3 that crate fails the test, but one affordable crate
// of another type is enough. An empty shop gives false.
bool LootCratesManager::CouldPurchaseVisibleLootCrate() const {
    return std::ranges::any_of(
        ShopCrates(), [](const auto& crate) { return crate->m_keyPrice <= KeysOwned(crate->m_type); });
}

std::string LootCratesManager::GetLootCrateHelpshiftQuestion(LootType type) const {
    const std::string* question = m_helpshiftLootArray.Find(type);
    return question ? *question : "";
}

void LootCratesManager::BuyLootCrate(const Guid& crateId, const std::string& currencyType) {
    using enum GoalTypeEnum;
    const Shared<LootCrateData> crate = LootCratesDatabase::GetLootCrateByGUID(crateId);
    // While one purchase waits for its answer, another call is dropped silently, so a double tap
    // can't buy twice.
    if (!crate || m_purchase.IsWaiting()) return;
    Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::Crate, CategoryOf(crate->m_type),
                                  crate->m_displayName, crateId.ToString());
    const BuyLootCrateRequest request{crateId, currencyType,
                                      IsGoalTypeActive({Earn, Hold, AttainCar, OpenCrates, Spend})};
    m_purchase = Request(Api::BuyLootCrate, request).OnSuccess(this, [](LootCrateResponse& response) {
        ReceiveLootCrate(response.lootCratePrizes, response.refunds, false);
    });
}

bool LootCratesManager::ReceiveLootCrate(const Shared<LootCratePrizes>& opened,
                                         const Shared<Refunds>& refunds, bool isFromAdvert) {
    using Source = Analytics::CrateOpenedSource;
    const auto crate = opened ? LootCratesDatabase::GetLootCrateByGUID(opened->crateGUID()) : nullptr;
    // Stops before the first event, so listeners can count on a known crate and on prizes that are
    // not null.
    if (!crate || !opened->prizes) return false;
    opened->prizes->BroadcastNetworkReceivedEvents();
    // Listeners read this list by position: prizes first, then refunds, which are not checked here
    // and may be null.
    EventRouter::Route(GameEventCode::LootCrates_ReceivedLootCratePrizes,
                       List<Value>{opened->prizes, refunds});
    Analytics::CrateOpened(crate->m_ID, crate->m_displayName, opened->prizes, refunds,
                           isFromAdvert ? Source::Ads : Source::Shop);
    return true;
}

RewardItemData::Items LootCratesManager::PrepareReveal(const Shared<Prizes>& prizes,
                                                       const Shared<Refunds>& refunds) {
    // The same list goes into the queue and back to the caller, so the cards and the pending cars
    // come from one conversion.
    const RewardItemData::Items rewards = RewardItemData::GetRewardsDataList(prizes, refunds);
    Game::Get()->AddPendingCarsFromRewards(PendingCarsToReveal::PrizeCars, rewards);
    return rewards;
}

}  // namespace torvex::game

/*
 * Holds one resource offer, replaces it when its time is up, and sells it. OnUpdate polls for a
 * due offer and starts the request; offers from that request and from the network event both pass
 * through ReceiveResourceShopItem, which sets the badge and tells listeners. A purchase or a reset
 * doesn't replace the offer but updates its price, currency and purchase count in place. The
 * current offer starts as an empty record and null is refused later, so the methods here read it
 * without a check.
 */
#include "game/shop/resource_shop_manager.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/screens/navigation.h"
#include "engine/uikit/screens/screen_base.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/base/login_manager.h"
#include "game/data/api/inventory.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/wire/economy.h"
#include "game/player/season_goals.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/rewards_popup_data.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

// The badge compares these texts, so the form must never change: "3/14/2026 5:00:00 PM".
std::string DateText(const ResourceShopData& offer) {
    return Format("{0:M/d/yyyy h:mm:ss tt}", offer.dateNextAvailable);
}

// Gives null when the payload holds something other than a screen, so callers must test the
// result.
Ref<VantorScreenBase> ScreenOf(const Value& payload) {
    return payload.If<Ref<VantorScreenBase>>().value_or(nullptr);
}

bool IsSplashScreen(const Value& payload) {
    return ScreenOf(payload) && ScreenOf(payload)->ScreenName() == ScreenNames::SplashScreen;
}

void ShowPurchaseFailed() {
    const auto data = Make<ConfirmationPopupData>(LocalisationKeys::SHOP_RESOURCE_BUY_RESOURCE,
                                                  LocalisationKeys::PURCHASE_FAILED);
    data->m_showCloseButton = true;
    Navigation::OpenPopup(PopupNames::ConfirmationPopup, data);
}

}  // namespace

DESCRIBE(ResourceShopManager, EventSubscriber) {}

Ref<ResourceShopManager> GameManagers::ResourceShopManager() {
    return Game::Get()->Find<game::ResourceShopManager>();
}

void ResourceShopManager::Subscribe() {
    // Syncing stops as soon as the splash screen begins to come in, and resumes only when it has
    // fully gone out.
    SubscribeTo(VantorUIEventCode::ScreenWillTransitionIn, [this](const Value& payload) {
        if (IsSplashScreen(payload)) m_canSyncResourceShopItem = false;
    });
    SubscribeTo(VantorUIEventCode::ScreenHasTransitionedOut, [this](const Value& payload) {
        if (IsSplashScreen(payload)) m_canSyncResourceShopItem = true;
    });
    SubscribeTo(VantorUIEventCode::OverlayOpened, [this](const Value& payload) {
        const Ref<VantorScreenBase> overlay = ScreenOf(payload);
        if (overlay && overlay->OverlayName() == OverlayNames::ShopResourcesOverlay) SetNewResourceSeen();
    });
    // A payload of another type becomes null here, which ReceiveResourceShopItem ignores.
    SubscribeTo(GameEventCode::Network_ReceivedResourceShopItem, [this](const Value& payload) {
        ReceiveResourceShopItem(payload.If<Shared<ResourceShopData>>().value_or(nullptr));
    });
}

// ---------------------------------------------------------------- the offer

void ResourceShopManager::OnUpdate() {
    // The waiting check keeps a second request from starting while one is open, since this runs on
    // each update.
    if (!m_canSyncResourceShopItem || m_fetch.IsWaiting() || !LoginManager::IsLoggedIn()) return;
    if (Clock::RealTime() - m_lastUpdateTime <= m_updateTimerFrequency) return;
    // At the exact end time the offer is due for replacement, and IsResourceShopItemAvailable
    // already says no, so the two never overlap.
    if (Game::ServerUtcDateTime() >= m_currentResourceShopData->dateNextAvailable)
        NetworkRequestResourceShopItem();
}

void ResourceShopManager::NetworkRequestResourceShopItem() {
    // Runs when a request has ended, so the pause counts from the answer and not from the
    // question. Repeated failures give 60, 120, 240, 480 and then 600 seconds, because 960 is cut
    // to the maximum.
    const auto pauseFor = [this](double seconds) {
        m_updateTimerFrequency = std::min(seconds, kMaxUpdateTimerFrequency);
        m_lastUpdateTime = Clock::RealTime();
    };
    m_fetch = Request(Api::GetResourceShop, kQuiet)
                  .OnSuccess(this,
                             [this, pauseFor](ResourceShopGetResponse& response) {
                                 ReceiveResourceShopItem(response.resourceShopData);
                                 // One success returns the pause to 30 seconds. It also spaces out
                                 // the requests when the backend answers with an offer that has
                                 // already ended.
                                 pauseFor(kMinUpdateTimerFrequency);
                             })
                  .OnFailure(this, [this, pauseFor](const RequestFailure&) {
                      pauseFor(2 * m_updateTimerFrequency);
                  });
}

void ResourceShopManager::ReceiveResourceShopItem(const Shared<ResourceShopData>& offer) {
    if (!offer) return;
    // The badge depends on the end date that SetNewResourceSeen stored, not on the resource. The
    // same resource offered again with another date therefore counts as new, while fetching the
    // same offer twice doesn't bring the badge back.
    m_showNewResourceNotification =
        offer->resourceId.IsValid() &&
        VantorPlayerPrefs::GetString(kPlayerPrefsLastResourceDate) != DateText(*offer);
    m_currentResourceShopData = offer;
    m_networkResourceItemReceived = true;
    // Goes out last, so that listeners who ask the manager find the new offer and badge state.
    EventRouter::Route(GameEventCode::ResourceShop_DataChanged);
}

bool ResourceShopManager::IsResourceShopItemAvailable() const {
    // Before the first offer arrives this is the empty record, whose resource id has to be invalid
    // for the answer to be no.
    const ResourceShopData& offer = *m_currentResourceShopData;
    return offer.resourceId.IsValid() && offer.amountAvailable > 0 &&
           Game::ServerUtcDateTime() < offer.dateNextAvailable;
}

void ResourceShopManager::SetNewResourceSeen() {
    m_showNewResourceNotification = false;
    // Storing the date keeps the badge off after a restart, until an offer with a different date
    // comes.
    VantorPlayerPrefs::SetString(kPlayerPrefsLastResourceDate, DateText(*m_currentResourceShopData));
}

// ---------------------------------------------------------------- buying

void ResourceShopManager::NetworkBuyResourceShopItem(const Guid& resourceId, int32_t price,
                                                     int32_t resourceIndex, int32_t amount) {
    // The analytics context is set before the request is sent. A resource that the database
    // doesn't know is still bought, just without a context.
    if (const auto resource = CarUpgradesDatabase::GetResource(resourceId))
        Analytics::SetCurrencyContext(
            Analytics::CurrencyContextSource::Shop, Analytics::CurrencyContextCategory::CarBuyResource,
            resource->displayname, resourceId.ToString(), std::to_string(resource->category));

    // The last value tells the backend whether a Spend or Hold goal is active for the player.
    const ResourceShopBuyRequest request{resourceId, price, resourceIndex, amount,
                                         IsGoalTypeActive({GoalTypeEnum::Spend, GoalTypeEnum::Hold})};
    Request(Api::BuyFromResourceShop, request)
        .OnSuccess(this, &ResourceShopManager::ResourceShopItemBought)
        .OnFailure([](const RequestFailure&) { ShowPurchaseFailed(); });
}

void ResourceShopManager::ResourceShopItemBought(ResourceShopBuyResponse& response) {
    if (!response.userResource)
        return Debug::LogError("ResourceShopManagerNetwork: ResourceShopItemBought - userResource is null!");
    // The purchase count is updated before the events go out, so a listener to
    // Network_ReceivedUserResource already reads the new amount.
    if (!TakePurchases(response.resourceShopData, "NetworkBuyResourceShopItem")) return;

    PlaySound(SoundClipNames::Purchase);
    EventRouter::Route(GameEventCode::Network_ReceivedUserResource, response.userResource);
    RewardsPopupData::Show({Make<RewardItemData>(RewardType::Resource, response.userResource->resourceId)});
}

// False when the response is about another offer than the current one.
bool ResourceShopManager::TakePurchases(const Shared<ResourceShopData>& offer, const char* operation) {
    if (!offer) return false;
    ResourceShopData& current = *m_currentResourceShopData;
    if (offer->resourceId != current.resourceId) {
        Debug::LogError("ResourceShopManagerNetwork: {0} - current resource item ID doesn't match ID bought!",
                        operation);
        return false;
    }
    // Only these three fields are copied; the resource, the amount available and the end date
    // stay. No event is sent from here, so the caller has to announce the change, as the reset
    // does.
    current.currencyType = offer->currencyType;
    current.price = offer->price;
    current.amountPurchased = offer->amountPurchased;
    return true;
}

void ResourceShopManager::NetworkResetResourceShopPurchases(int32_t resourceIndex) {
    Request(Api::DebugResetResourceShop, {resourceIndex}, kQuiet)
        .OnSuccess(this,
                   [this](ResourceShopResetPurchasesResponse& response) {
                       // Listeners are told only if the numbers were taken over; an answer without
                       // an offer, or about another one, changes nothing.
                       if (TakePurchases(response.resourceShopData, "NetworkResetResourceShopPurchases"))
                           EventRouter::Route(GameEventCode::ResourceShop_DataChanged);
                   })
        .OnFailure([](const RequestFailure& failure) {
            Debug::LogError("ResourceShopManagerNetwork: Failure response, status {0}: {1}", failure.status,
                            failure.message);
        });
}

}  // namespace torvex::game

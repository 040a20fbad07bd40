/*
 * Shows the one resource that the shop offers, with its price, stock and time left, and buys it
 * through a confirmation popup. RefreshShopResources drives the tab: it runs on opening, on two
 * events and about once a second, picks one of two panels and hands the offer to the tile. The
 * tile keeps that offer, and a press turns it into popup data. The popup works from this copy of
 * id, currency and price, checks the balance, and then either sends the purchase or leads to the
 * popup for a shortfall.
 */
#include "ui/shop/resource_tab.h"

#include "core/events/game_event_codes.h"
#include "core/time_text.h"
#include "game/base/game.h"
#include "game/data/cars/car_upgrades.h"
#include "game/garage/user_resources_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/shortfall_data.h"
#include "game/shop/resource_shop_manager.h"
#include "ui/kit/elements.h"
#include "ui/kit/frame.h"
#include "ui/kit/palette.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/item_icons.h"
#include "ui/upgrade/part_toggles.h"

namespace torvex::game {
namespace {

using Text = LocalisationKeys;

constexpr float k_resourceTypeImageAlpha = 0.15f;

// Sets three fields only. The amount and the resource number, which the popup later sends with the
// purchase, keep the defaults of the data type.
Shared<ResourceShopConfirmationPopupData> PurchaseOf(const ResourceShopData& offer) {
    const auto purchase = Make<ResourceShopConfirmationPopupData>();
    purchase->m_resourceID = offer.resourceId;
    purchase->m_currency = Currency::GetCurrencyType(offer.currencyType.value_or(""));
    purchase->m_price = offer.price;
    return purchase;
}

}  // namespace

DESCRIBE(ShopScreenResourceItem, Component) {
    FIELDS(m_resourceItem, m_resourceTypeImage, m_name, m_title, m_level, m_owned, m_stock, m_button, m_price,
           m_frameColour);
    OPERATIONS(OnResourceItemPressed);
}
DESCRIBE(ShopResourcesOverlay, VantorScreenBase) {
    FIELDS(m_resourceItem, m_resourcePanel, m_noResourcesPanel, m_newResourceTimeRemaining);
}
DESCRIBE(ResourceShopConfirmationPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_resourceItem, m_name, m_price);
    OPERATIONS(OnBuyButtonClicked);
}

void ShopResourcesOverlay::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    RefreshShopResources();
}

void ShopResourcesOverlay::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    // Both events run the full refresh, so the tile follows a new offer or a new owned amount
    // without waiting for the next tick of OnUpdate.
    for (const GameEventCode code :
         {GameEventCode::ResourceShop_DataChanged, GameEventCode::Network_ReceivedUserResource})
        SubscribeTo(code, [this] { RefreshShopResources(); });
}

void ShopResourcesOverlay::OnUpdate() {
    if (IsOpen() && Clock::RealTime() >= m_nextRefreshTime) RefreshShopResources();
}

void ShopResourcesOverlay::RefreshShopResources() {
    // Set before the early return below, so an empty shop is also polled once a second and not on
    // each frame. A refresh by an event moves the next one too: one at 10.4 puts it at 11.4.
    m_nextRefreshTime = Clock::RealTime() + 1;
    const ResourceShopManager& shop = *Game::ResourceShopManager();
    SetActive(m_resourcePanel, shop.IsResourceShopItemAvailable());
    SetActive(m_noResourcesPanel, !shop.IsResourceShopItemAvailable());
    if (!shop.IsResourceShopItemAvailable()) return;

    const Shared<ResourceShopData>& offer = shop.CurrentResourceShopItem();
    m_resourceItem->RefreshData(offer);
    // Measured against the server's time, so a wrong clock on the device does not shift the
    // countdown.
    SetText(m_newResourceTimeRemaining, ToLongString(offer->dateNextAvailable - Game::ServerUtcDateTime()));
}

void ShopScreenResourceItem::RefreshData(const Shared<ResourceShopData>& offer) {
    const Shared<UpgradeResourcesData> resource = CarUpgradesDatabase::GetResource(offer->resourceId);
    // An unknown resource leaves the tile as it was. m_offer is replaced only after this check, so
    // a press opens the offer that is on display.
    if (!resource) return;
    m_offer = offer;

    const int32_t owned = Game::UserResourcesManager()->GetResourceAmount(resource->id);
    const int32_t stock = offer->amountAvailable - offer->amountPurchased;
    // Both limits must leave room. With 48 owned of at most 50, and 3 bought of 5, the stock is 2
    // and the button works; with 50 owned it does not, whatever the stock.
    const bool canBuy = owned < resource->maxamount && stock > 0;
    m_resourceItem->RefreshData(resource);
    SetText(m_name, DisplayNameOf(*resource));
    SetText(m_title, LocaliseFormat(Text::SHOP_RESOURCE_TYPE, NameOfPart(resource->carupgradetype)));
    LoadPicture(m_resourceTypeImage, PictureOfPart(resource->carupgradetype), ScreenImageFlags::Upgrades,
                Colour::kWhite.WithAlpha(k_resourceTypeImageAlpha));
    SetText(m_level, LocaliseFormat(Text::SHOP_RESOURCE_LEVEL, resource->category));
    SetText(m_owned, LocaliseFormat(Text::CAR_UPGRADE_AUGMENTS_OWNED,
                                    FormatNumber("{0:#,##0}/{1:#,##0}", owned, resource->maxamount)));
    SetText(m_stock, LocaliseFormat(Text::SHOP_RESOURCE_STOCK_REMAINING, stock));
    // OnResourceItemPressed tests the stock again but not the owned maximum, which is kept here by
    // switching the button off.
    SetInteractable(m_button, canBuy);
    // Categories count from 1 and rely on the rarity keys following Common in order: category 1
    // gives Common itself, category 3 the second key after it.
    const auto rarity =
        static_cast<Palette::Key>(static_cast<int>(Palette::Key::Common) + resource->category - 1);
    m_frameColour->SetColour(Palette::GetColour(canBuy ? rarity : Palette::Key::LockedMapNode));
    SetActive(m_price, offer->price > 0);
    // The currency comes through PurchaseOf, so tile and popup read it from the offer in the same
    // way.
    m_price->Show(PurchaseOf(*offer)->m_currency, offer->price);
}

void ShopScreenResourceItem::OnResourceItemPressed() {
    if (m_offer && m_offer->amountPurchased < m_offer->amountAvailable)
        Navigation::OpenPopup(PopupNames::ResourceShopConfirmationPopup, PurchaseOf(*m_offer));
}

void ResourceShopConfirmationPopup::RefreshContent(const Value& payload) {
    // The base reads its data out of a list, so any other payload is dropped before it gets there.
    if (!payload.Is<List<Value>>()) return;
    BlurredPopupBase::RefreshContent(payload);
    const auto resource = m_popupData ? CarUpgradesDatabase::GetResource(m_popupData->m_resourceID) : nullptr;
    if (!resource) return;
    m_resourceItem->RefreshData(resource);
    SetText(m_name, WithCount(FormatAmount(m_popupData->m_amount), DisplayNameOf(*resource)));
    m_price->Show(m_popupData->m_currency, m_popupData->m_price);
}

void ResourceShopConfirmationPopup::OnBuyButtonClicked() {
    if (!m_popupData) return;
    const Data& purchase = *m_popupData;
    if (purchase.m_currency != Currency::Type::Cash && purchase.m_currency != Currency::Type::Gold) return;
    // With a price of 500 and a balance of 350, 150 are missing and the popup for a shortfall gets
    // that number. Close is not called on this path.
    const int32_t missing = purchase.m_price - Game::UserProfileManager()->Balance(purchase.m_currency);
    if (missing > 0) return MiniShopPopupData::Show(purchase.m_currency, missing);

    // Nothing waits for an answer here before the popup closes. The tab learns of the outcome
    // through the events that it subscribes to.
    Game::ResourceShopManager()->NetworkBuyResourceShopItem(purchase.m_resourceID, purchase.m_price,
                                                            purchase.m_resourceNumber, purchase.m_amount);
    Close();
}

namespace {

// Uses the same conversion as a press on the tile, so an offer must be current when this runs.
const ScreenSample kSample({.name = PopupNames::ResourceShopConfirmationPopup, .data = [] {
                                return PurchaseOf(*Game::ResourceShopManager()->CurrentResourceShopItem());
                            }});

}  // namespace

}  // namespace torvex::game

/*
 * Shows one offer in full and carries out its claim. RefreshContent sets up the tile for offers
 * paid in currency or free, while UpdateStoreItems does it for those with a store product. A tap
 * passes from OnClaimClick to ClaimOffer, which leads to a direct claim, a currency check with an
 * optional question, a store purchase or the car shop. The popup does not close itself after a
 * direct claim; the Offers_OfferClaimed event does that.
 */
#include "ui/offers/offer_popup.h"

#include "core/events/game_event_codes.h"
#include "game/base/game.h"
#include "game/data/cars/car_data.h"
#include "game/data/offer_rules.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/shortfall_data.h"
#include "game/popups/splash_screen_data.h"
#include "game/shop/offers_manager.h"
#include "platform/ads/vantor_ads.h"
#include "ui/offers/offer_item.h"
#include "ui/rewards/rewards_popups.h"

namespace torvex::game {

DESCRIBE(OfferPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_storeUnavailablePanel, m_offerItem);
    OPERATIONS(OnClaimClick);
}

void OfferPopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;
    IAPSeller::RefreshContent(payload);
    // Read from the payload on each refresh, which undoes the change that ClaimOfferWithCurrency
    // makes after a shortfall.
    m_requireSpendConfirmation = m_popupData && m_popupData->m_requireSpendConfirmation;
    if (!m_popupData || !m_popupData->m_offer) return;
    const Shared<Offer>& offer = m_popupData->m_offer;
    if (offer->iap.value_or("").empty())
        m_offerItem->Init(offer, m_popupData->m_offerLocation, m_popupData->m_linkedEvent);
    OffersManager& offers = *Game::OffersManager();
    // Reported before AddOfferShown, so the receipt passed on is the one from before this showing
    // was recorded.
    Analytics::Offer::Open(offer, offers.GetOfferReceipt(offer->id), m_popupData->m_offerLocation);
    offers.AddOfferShown(offer->id);
}

// The store may answer only after the popup has opened.
void OfferPopup::UpdateStoreItems(bool isStoreAvailable) {
    if (!m_popupData || !m_popupData->m_offer || m_popupData->m_offer->iap.value_or("").empty()) return;
    // Without the store m_IAP is cleared, and ClaimOffer then refuses to start a purchase.
    m_IAP = isStoreAvailable ? IAPManager::GetIAP(*m_popupData->m_offer->iap) : nullptr;
    m_offerItem->Init(m_popupData->m_offer, m_popupData->m_offerLocation, m_popupData->m_linkedEvent, m_IAP);
}

void OfferPopup::OnWillTransitionIn() {
    IAPSeller::OnWillTransitionIn();
    SubscribeTo(GameEventCode::Offers_OfferClaimed, [this] { Close(); });
    const auto onOtherPopup = [this](VantorUIEventCode code, bool plays) {
        SubscribeTo(code, [this, plays](const Value& payload) {
            // The popup's own transitions are ignored. A payload that holds no screen counts as
            // another popup.
            if (payload.If<Ref<VantorScreenBase>>().value_or(nullptr) != Ref<VantorScreenBase>(this))
                m_offerItem->EnableParticles(plays);
        });
    };
    onOtherPopup(VantorUIEventCode::PopupWillTransitionIn, false);
    onOtherPopup(VantorUIEventCode::PopupHasTransitionedOut, true);
    // Remembers whether a banner was showing, so that closing brings back only one that this popup
    // has hidden.
    m_hidesBanner = VantorAds::HasInitialized() && VantorAds::IsShowingAd();
    if (m_hidesBanner) VantorAds::Get()->HideBanner();
}

void OfferPopup::OnWillTransitionOut() {
    IAPSeller::OnWillTransitionOut();
    // The exchange clears the flag, so a second call does not show the banner again.
    if (std::exchange(m_hidesBanner, false)) VantorAds::Get()->ShowBanner();
}

void OfferPopup::OnHasTransitionedOut() {
    IAPSeller::OnHasTransitionedOut();
    // The countdown runs on during the closing transition and ends only once the popup is gone.
    m_offerItem->StopUpdating();
}

// ---------------------------------------------------------------- the claim

void OfferPopup::OnClaimClick() {
    // A tap is ignored when the rewards popup was open just before. Only a lockbox is checked for
    // being claimable here; other offers go straight on.
    if (!m_popupData || !m_popupData->m_offer || RewardsPopup::WasJustOpen()) return;
    const Shared<Offer>& offer = m_popupData->m_offer;
    if (offer->type != OfferType::Lockbox || Game::OffersManager()->CanOfferBeClaimed(offer)) ClaimOffer();
}

void OfferPopup::ClaimOffer() {
    const Offer& offer = *m_popupData->m_offer;
    const std::string productId = offer.iap.value_or("");
    // The product id decides before any price. Without one, an amount above 0 is paid in currency,
    // and anything else is claimed with Currency::Type::None.
    if (productId.empty()) {
        const OfferPrice price = PriceOf(offer);
        if (price.amount > 0) return ClaimOfferWithCurrency(price.currency, price.amount);
        return Claim(Currency::Type::None);
    }
    if (!m_IAP)
        return Debug::LogError(
            "OfferPopup.ClaimOffer being called before the IAP data has been received from the store!");
    // A product that belongs to a car starts no purchase here; the player is taken to that car in
    // the shop instead.
    if (const Shared<CarData> car = CarDatabase::GetByIAPId(productId)) return GoToCarShop(car);
    // Set before the purchase starts, as StartIAPPurchase is given only the product id. A direct
    // claim passes the location itself.
    Game::OffersManager()->SetLastIAPOfferLocation(m_popupData->m_offerLocation);
    StartIAPPurchase(productId);
}

// After the popup that sells the missing money, the next tap claims without a question.
void OfferPopup::ClaimOfferWithCurrency(Currency::Type currency, int32_t cost) {
    // A cost of 50 with a balance of 30 leaves 20 missing, and the shop popup is opened for those
    // 20. An exact balance gives 0 and goes on.
    const int32_t missing = cost - Game::UserProfileManager()->Balance(currency);
    if (missing > 0) {
        m_requireSpendConfirmation = false;
        return MiniShopPopupData::Show(currency, missing);
    }
    if (!m_requireSpendConfirmation) return Claim(currency);

    AskToConfirm(LocalisationKeys::CONFIRM_PURCHASE_TITLE, LocalisationKeys::CONFIRM_PURCHASE_MESSAGE,
                 [self = Ref(this), currency] {
                     // The answer comes later, so the popup and its data are checked again before
                     // the claim reads them.
                     if (self && self->m_popupData) self->Claim(currency);
                 });
}

void OfferPopup::Claim(Currency::Type currency) const {
    Game::OffersManager()->ClaimOffer(m_popupData->m_offer, currency, m_popupData->m_offerLocation,
                                      m_popupData->m_linkedEvent, false);
}

void OfferPopup::GoToCarShop(const Shared<CarData>& car) {
    using Splash = SplashScreenData;
    // The popup is closed before the splash screen leads to the shop, where the overlay is given
    // this one car.
    Close();
    const auto cars = Make<ShopCarsSelectData>(ShopCarsSelectData::Cars{car});
    Splash::Show(Make<Splash>(Splash::RevealType::FadeIn, Splash::RevealImageType::NightTime,
                              ScreenNames::ShopScreen,
                              Make<ShopScreenData>(OverlayNames::ShopCarsSelectOverlay, cars), true));
}

}  // namespace torvex::game

/*
 * Offers more fuel by advert, gold, store purchase or a free refill. FuelOffers holds the shared
 * tank display and the advert and gold offers; the popups that contain it call Refresh with their
 * content and hand it the advert events, and an event for a fuel advert closes the popup. A gold
 * refill passes a price check, a confirmation and the fuel manager before the popup closes. The
 * half-tank offer depends on a flag in the fuel manager, which is cleared just before that popup
 * opens.
 */
#include "ui/fuel/fuel_popups.h"

#include "core/events/game_event_codes.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/data/api/offers.h"
#include "game/player/ftue_manager.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/shop/rewarded_ads_manager.h"
#include "ui/kit/elements.h"

namespace torvex::game {
namespace {

using Text = LocalisationKeys;

constexpr auto kFuelAd = RewardedAdsManager::RewardType::Fuel;
constexpr const char* kPermanentFuelProductId = "torvex_racing_permanent_fuel";

// Negative when the tank holds more than its maximum, so callers compare with zero by order and
// not by equality.
int MissingFuel() { return Game::FuelManager()->MaxFuel() - Game::FuelManager()->FuelRemaining(); }

}  // namespace

DESCRIBE(FuelOffers, Component) {
    FIELDS(m_fuelCircle, m_fuelAmountLabel, m_nextFuelLabel, m_watchTitleLabel, m_watchAmountLabel,
           m_watchButton, m_fillAllButton, m_fillAllPrice);
    OPERATIONS(OnWatchToEarnButtonClicked, OnFillAllButtonClicked);
}
DESCRIBE(OutOfFuelPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_offers, m_permanentFuelOffer, m_permanentFuelButton, m_permanentFuelPriceLabel);
    OPERATIONS(OnPermanentFuelUpgradeClicked);
}
DESCRIBE(HalfFuelPopup, VantorScreenBase) { FIELDS(m_blurredImage, m_offers); }
DESCRIBE(FreeFuelPopup, VantorScreenBase) {
    FIELDS(m_blurredImage);
    OPERATIONS(ClaimFreeFuel);
}

// ---------------------------------------------------------------- an advert, or gold

void FuelOffers::Refresh(bool showFillAll) {
    // Whether adverts exist at all is settled here and decides visibility. Whether one can be
    // watched right now changes with time, so UpdateLabels decides that.
    const bool hasAdverts = Game::RewardedAdsManager()->HasAdvertsFor(kFuelAd);
    SetActive(m_watchTitleLabel, hasAdverts);
    SetActive(m_watchButton, hasAdverts);
    SetActive(m_fillAllButton, showFillAll);
    SetText(m_watchAmountLabel, LocaliseFormat(Text::BUTTON_REFILL_X_FUEL, kFuelPerAdvert));
    UpdateLabels();
}

void FuelOffers::OnUpdate() {
    if (m_popup && m_popup->IsOpen() && Clock::RealTime() >= m_nextUpdateTime) UpdateLabels();
}

void FuelOffers::UpdateLabels() {
    // Set here and not in OnUpdate, so a direct call from Refresh or FillAll also puts the next
    // timed update a full second away.
    m_nextUpdateTime = Clock::RealTime() + 1;
    const FuelManager& fuel = *Game::FuelManager();
    const int seconds = ToInt32(fuel.GetTimeUntilNextFuel().TotalSeconds());
    SetText(m_fuelAmountLabel, Format("{0}/{1}", fuel.FuelRemaining(), fuel.MaxFuel()));
    // The check on the maximum prevents a division by zero, and the casts prevent an integer
    // division: 3 of 12 fills 0.25 of the circle and not 0.
    if (m_fuelCircle && fuel.MaxFuel() > 0)
        m_fuelCircle->SetFill(static_cast<float>(fuel.FuelRemaining()) / static_cast<float>(fuel.MaxFuel()));
    SetText(m_nextFuelLabel, MissingFuel() <= 0
                                 ? Localise(Text::FUEL_FULL)
                                 : LocaliseFormat(Text::FUEL_POPUP_NEXT_FUEL_IN,
                                                  Format("{0:D2}:{1:D2}", seconds / 60 % 60, seconds % 60)));
    m_fillAllPrice->Show(Currency::Type::Gold, std::max(fuel.GetGoldCostToTopUpFuel(), 0));
    SetInteractable(m_fillAllButton, MissingFuel() > 0);

    const RewardedAdsManager& ads = *Game::RewardedAdsManager();
    // Rounding up keeps the countdown showing until the wait is really over: 0.4 seconds left
    // counts as 1, so the button isn't enabled early. A wait of 3,725 seconds shows as 01:02:05.
    const int wait =
        ToInt32(std::ceil(ads.CalculateTimeUntilNextAd(kFuelAd, Game::ServerUtcDateTime()).TotalSeconds()));
    SetText(m_watchTitleLabel, wait == 0 ? Localise(Text::FUEL_POPUP_WATCH_AD)
                                         : LocaliseFormat(Text::FUEL_POPUP_NEXT_AD_IN,
                                                          Format("{0:D2}:{1:D2}:{2:D2}", wait / 3600,
                                                                 wait / 60 % 60, wait % 60)));
    // The tank must have room for the whole reward, so a tank that lacks less than one advert's
    // worth keeps the button disabled even when an advert is ready.
    SetInteractable(m_watchButton,
                    wait == 0 && ads.IsRewardedAdReadyToPlay() && MissingFuel() >= kFuelPerAdvert);
}

void FuelOffers::OnWatchToEarnButtonClicked() { Game::RewardedAdsManager()->PlayAdIfOnline(kFuelAd); }

// The event covers rewarded adverts of other types too, so the type is compared before closing. A
// payload of the wrong kind is logged and otherwise ignored.
void FuelOffers::OnRewardedAdChanged(const Value& payload) {
    const auto ad = payload.If<Shared<TypedRewardedAd>>().value_or(nullptr);
    if (!ad)
        return Debug::LogError(
            "{0}:OnRewardedAdChanged expected to receive a RewardedAdsManager.TypedRewardedAd.",
            m_popup->PopupName());
    if (ad->type == kFuelAd) m_popup->Close();
}

// The tank may have filled since the labels were last written, so the need is checked again. With
// a cost of 50 and a balance of 30, the mini shop opens for the missing 20 and no confirmation is
// asked.
void FuelOffers::OnFillAllButtonClicked() {
    if (MissingFuel() <= 0) return;
    const int32_t missingGold = Game::FuelManager()->GetGoldCostToTopUpFuel() -
                                Game::UserProfileManager()->Balance(Currency::Type::Gold);
    if (missingGold > 0) return MiniShopPopupData::Show(Currency::Type::Gold, missingGold);

    // The answer comes later, when this component may be gone, so the callback holds a Ref and
    // tests it before use.
    AskToConfirm(Text::CONFIRM_PURCHASE_TITLE, Text::CONFIRM_PURCHASE_FUEL, [self = Ref(this)] {
        if (self) self->FillAll();
    });
}

void FuelOffers::FillAll() {
    Game::FuelManager()->TopUpFuel([self = Ref(this)] {
        if (!self) return;
        self->UpdateLabels();
        PlaySound(SoundClipNames::PurchaseFuel);
        self->m_popup->Close();
    });
}

// ---------------------------------------------------------------- an empty tank

void OutOfFuelPopup::RefreshContent(const Value& payload) {
    IAPSeller::RefreshContent(payload);
    // Without popup data the gold offer is shown; only data that says otherwise hides it.
    m_offers->Refresh(!m_popupData || m_popupData->ShowFillAllButton);
}

void OutOfFuelPopup::OnWillTransitionIn() {
    IAPSeller::OnWillTransitionIn();
    SubscribeTo(GameEventCode::RewardedAd_RewardedAdChanged,
                [this](const Value& payload) { m_offers->OnRewardedAdChanged(payload); });
}

void OutOfFuelPopup::UpdateStoreItems(bool isStoreAvailable) {
    // An empty price stands for both a closed store and a product without a price. Either way the
    // button is disabled and the label reads as unavailable.
    const auto price =
        isStoreAvailable ? IAPManager::GetIAPFormattedPrice(kPermanentFuelProductId) : std::nullopt;
    SetActive(m_permanentFuelOffer, !FuelManager::IsUpgraded());
    SetInteractable(m_permanentFuelButton, price.has_value());
    SetText(m_permanentFuelPriceLabel, price.value_or(Localise(Text::BUTTON_UNAVAILABLE)));
}

void OutOfFuelPopup::OnPermanentFuelUpgradeClicked() {
    if (!FuelManager::IsUpgraded()) StartIAPPurchase(kPermanentFuelProductId);
}

// The profile's flag comes a moment later.
void OutOfFuelPopup::OnIAPPurchaseComplete(const std::string& productId) {
    // Purchases of other products are ignored. A restored purchase is passed on to this method as
    // well, so it hides the offer and plays the sound in the same way.
    if (productId != kPermanentFuelProductId) return;
    SetActive(m_permanentFuelOffer, false);
    PlaySound(SoundClipNames::PurchaseFuel);
}

// ---------------------------------------------------------------- half a tank, and the free one

bool CanOfferFuelAtHalfTank() {
    const RewardedAdsManager& ads = *Game::RewardedAdsManager();
    // Equality with an empty Duration means that there must be no wait left for the next fuel
    // advert.
    return Game::FuelManager()->CanShowHalfFuelPopup() && ads.HasAdvertsFor(kFuelAd) &&
           ads.CalculateTimeUntilNextAd(kFuelAd, Game::ServerUtcDateTime()) == Duration();
}

bool OfferFuelAtHalfTank() {
    if (!CanOfferFuelAtHalfTank()) return false;
    // Clearing the flag before opening makes a repeated call return false until the flag is set
    // again.
    Game::FuelManager()->SetCanShowHalfFuelPopup(false);
    Navigation::OpenPopup(PopupNames::HalfFuelPopup);
    return true;
}

void HalfFuelPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    m_offers->Refresh(true);
}

void HalfFuelPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    SubscribeTo(GameEventCode::RewardedAd_RewardedAdChanged,
                [this](const Value& payload) { m_offers->OnRewardedAdChanged(payload); });
}

void FreeFuelPopup::ClaimFreeFuel() {
    Game::FTUEManager()->ClaimFreeFuel([self = Ref(this)] {
        // The refill is recorded even if the popup has gone by the time the claim completes; only
        // the closing needs the popup.
        Analytics::FuelOut::FreeRefill();
        if (self) self->Close();
    });
}

}  // namespace torvex::game

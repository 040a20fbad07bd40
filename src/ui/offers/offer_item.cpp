/*
 * Draws one offer as a tile and keeps its time bar current. Init stores the offer and its product,
 * then RefreshUI fetches the receipt and works through texts, background, price, button and bar. A
 * routine looks at the visible bars about once a second: each compares its new state with the
 * stored one, and a change redraws the whole tile, except expiry, which closes the offer's popup
 * instead. Price, button and bar all ask IsTriggered or IsLocked, so a change to either reaches
 * each of them.
 */
#include "ui/offers/offer_item.h"

#include "core/time_text.h"
#include "engine/render/particles.h"
#include "engine/uikit/control.h"
#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "game/data/offer_rules.h"
#include "game/shop/offers_manager.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"
#include "ui/offers/offer_layouts.h"
#include "ui/offers/offer_popup.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// A lockbox opens its duration after it came up for the player.
bool IsTriggered(const Offer& offer, const OfferReceipt* receipt) {
    // Other offers count as triggered from the start. A lockbox with no receipt, or with one that
    // lacks a triggeredDate, has not come up yet.
    return offer.type != OfferType::Lockbox || (receipt && receipt->triggeredDate);
}
bool IsLocked(const Offer& offer, const OfferReceipt* receipt) {
    // IsTriggered comes first, so EndOf is asked only about a lockbox that has its date. An
    // untriggered lockbox is therefore not locked either: whoever wants to know whether it is open
    // has to test both, as RefreshClaimButton does. When the end equals the server's time, it is
    // open.
    return offer.type == OfferType::Lockbox && IsTriggered(offer, receipt) &&
           EndOf(offer, receipt) > Game::ServerUtcDateTime();
}

// Which keys a price is in, as their icons are alike. Empty for money.
std::string KeyNameOf(const OfferPrice& price) {
    // Each row has the words for a single key and for any other number: 1 GoldKey takes
    // OFFER_KEY_GOLD, 3 take OFFER_KEYS_GOLD.
    const std::tuple<Currency::Type, Key, Key> names[] = {
        {Currency::Type::BronzeKey, Parse<Key>("OFFER_KEY_BRONZE"), Key::OFFER_KEYS_BRONZE},
        {Currency::Type::SilverKey, Parse<Key>("OFFER_KEY_SILVER"), Key::OFFER_KEYS_SILVER},
        {Currency::Type::GoldKey, Parse<Key>("OFFER_KEY_GOLD"), Key::OFFER_KEYS_GOLD},
        {Currency::Type::ResourceKey, Parse<Key>("OFFER_KEY_RESOURCE"), Key::OFFER_RESOURCE_KEYS},
        {Currency::Type::FusionKey, Parse<Key>("OFFER_KEY_FUSION"), Key::OFFER_FUSION_KEYS}};
    for (const auto& [currency, one, many] : names)
        if (currency == price.currency) return Localise(price.amount == 1 ? one : many);
    return "";
}

// Not another one, which the player may be reading.
void ClosePopupOf(const Offer& offer) {
    // An expired bar asks for this on every tick, so it has to do nothing when the popup is
    // absent, closed or on another offer.
    const auto popup = ScreenManager::Get()->GetPopupInstance(PopupNames::OfferPopup).As<OfferPopup>();
    if (popup && popup->IsOpen() && popup->Shows(offer.id)) popup->Close();
}

}  // namespace

DESCRIBE(OfferStateLayout, Component) {
    FIELDS(m_offerStateText, m_timerText, m_offerBarBackgroundImage, m_lockImage, m_timeImage, m_shortTimer);
}
DESCRIBE_VALUE(OfferItem::CombinedTypesArray) { FIELDS(CombinedTypes); }
DESCRIBE_VALUE(OfferItem::CombinedOfferState) { FIELDS(CombinedTypesArray, OfferStateLayout); }
DESCRIBE(OfferItem, Component) {
    FIELDS(m_titleText, m_tagText, m_remainingText, m_priceText, m_keysText, m_actionStateText,
           m_tagBackground, m_priceImage, m_backgroundImage, m_fittedBackgroundImage, m_backgroundType,
           m_priceAmountLayout, m_usePriceAsStateText);
    FIELDS(m_offerItemLayout, m_offerStateLayout, m_offerStateLayoutWithDropRates, m_combinedOfferStates,
           m_claimButton, m_particleSystems, m_deactivateParticlesIfFitted);
    OPERATIONS(OnOpenOfferInfoClicked);
}

// ---------------------------------------------------------------- how long

void OfferStateLayout::RefreshData(const Shared<Offer>& offer, const Shared<OfferReceipt>& receipt) {
    m_offerData = offer;
    m_offerReceipt = receipt;
    // RefreshUI reads m_offerData unchecked, so it must not run without an offer.
    if (offer) RefreshUI();
}

// RefreshTimer stores the new state and its answer is dropped here, so a state that this call has
// drawn is not reported as a change on the next tick.
void OfferStateLayout::RefreshUI() {
    const bool isLockbox = m_offerData->type == OfferType::Lockbox;
    SetTint(m_offerBarBackgroundImage, Palette::GetColour(isLockbox ? Palette::Key::OfferUnlockingColor
                                                                    : Palette::Key::OfferExpiringColor));
    const std::string state = StateText();
    SetText(m_offerStateText, state);
    SetVisible(m_offerStateText, !state.empty());
    SetActive(m_timeImage, !isLockbox);
    SetActive(m_lockImage, IsLocked(*m_offerData, m_offerReceipt.Get()));
    RefreshTimer();
}

std::string OfferStateLayout::StateText() const {
    const Offer& offer = *m_offerData;
    // Cost is tested first, so a free lockbox is called a gift whether it is locked or not.
    if (!offer.HasCost(true))
        return Localise(offer.IsMysteryGift() ? Key::OFFER_MYSTERY_GIFT : Key::OFFER_FREE_GIFT);
    if (offer.type != OfferType::Lockbox) return Localise(Key::OFFER_TIME_LIMITED);
    // The empty text makes RefreshUI hide the label.
    if (!IsTriggered(offer, m_offerReceipt.Get())) return "";
    return Localise(IsLocked(offer, m_offerReceipt.Get()) ? Key::COMING_SOON_TITLE : Key::OFFER_LOCKBOX);
}

// True tells UpdateTimers to redraw. A bar without a timer label stops here: it keeps no state,
// reports no change and closes no popup.
bool OfferStateLayout::RefreshTimer() {
    if (!m_offerData || !m_timerText) return false;
    const Offer& offer = *m_offerData;
    const Duration left = EndOf(offer, m_offerReceipt.Get()) - Game::ServerUtcDateTime();
    const auto countdown = [&](Key words) {
        return m_shortTimer ? ToLongString(left) : LocaliseFormat(words, ToLongString(left));
    };
    const eOfferState before = m_offerState;
    std::string text;
    if (offer.type != OfferType::Lockbox) {
        // Nothing left already counts as expired: with an end at 12:00:00 the offer is Unlocked at
        // 11:59:59 and Expired at 12:00:00.
        m_offerState = left > Duration() ? eOfferState::Unlocked : eOfferState::Expired;
        text = countdown(Key::OFFER_EXPIRES_IN);
    } else if (IsLocked(offer, m_offerReceipt.Get())) {
        m_offerState = eOfferState::Locked;
        text = countdown(Key::OFFER_UNLOCKS_IN);
    } else if (IsTriggered(offer, m_offerReceipt.Get())) {
        // An open lockbox with a price gets no text unless the timer is short, and its label is
        // then hidden. An untriggered one passes all the branches: its text is empty and
        // m_offerState stays as it was.
        m_offerState = eOfferState::Unlocked;
        if (m_shortTimer)
            text = Localise(Key::OFFER_UNLOCKED);
        else if (!offer.HasCost(true))
            text = Localise(Key::OFFER_UNLOCKED_OPEN_NOW);
    }
    SetText(m_timerText, text);
    SetActive(m_timerText, !text.empty());

    // Going from Locked to Unlocked gives true once, as the next call finds both values equal.
    if (m_offerState != eOfferState::Expired) return m_offerState != before;
    // Runs on each tick while an expired bar is visible, not just at the moment of expiry, so a
    // popup opened late is closed too.
    ClosePopupOf(offer);
    return false;
}

// ---------------------------------------------------------------- the tile

void OfferItem::Init(const Shared<Offer>& offer, Location location, const Shared<EventBase>& linkedEvent,
                     const Shared<IAP>& offerIAP) {
    m_offer = offer;
    m_offerIAP = offerIAP;
    m_linkedEvent = linkedEvent;
    m_offerLocation = location;
    // A caller with no product at hand has it looked up here. The result may still be none, and
    // the price then shows the waiting text.
    if (offer && !offerIAP && !offer->iap.value_or("").empty()) m_offerIAP = IAPManager::GetIAP(*offer->iap);
    RefreshUI();
    StartUpdating();
}

// The receipt is fetched anew on each refresh and before the other steps, which read
// m_offerReceipt for the claims left, the lock and the button. RefreshOfferState hands the same
// one to the bar.
void OfferItem::RefreshUI() {
    if (!m_offer) return;
    m_offerReceipt = Game::OffersManager()->GetOfferReceipt(m_offer->id);
    RefreshInfoLayout();
    RefreshBackgroundImage();
    RefreshPriceLayout();
    RefreshClaimButton();
    RefreshParticles();
    RefreshOfferState();
    if (m_offerItemLayout) m_offerItemLayout->LayoutOfferItem(m_offer);
}

// Without a colour the template's own stays.
void OfferItem::RefreshInfoLayout() {
    const auto tint = [](const auto& widget, const Shared<ColorDto>& colour) {
        if (colour) SetTint(widget, *colour);
    };
    // An offer without a name leaves the title as it stands, whereas a missing tag hides its
    // background and empties its label.
    if (!m_offer->name.value_or("").empty()) SetText(m_titleText, *m_offer->name);
    tint(m_titleText, m_offer->nameColor);
    const std::string tag = m_offer->optionalText.value_or("");
    SetActive(m_tagBackground, !tag.empty());
    tint(m_tagBackground, m_offer->optionalTextBackgroundColor);
    SetText(m_tagText, tag);
    tint(m_tagText, m_offer->optionalTextColor);
    RefreshRemaining();
    tint(m_remainingText, m_offer->nameColor);
}

void OfferItem::RefreshRemaining() {
    // No receipt means no claims so far: with maxClaims at 3 and two claims made, 1 is left and
    // the singular words are used. A linked event with a limit of its own replaces this number, so
    // the offer's total claims then play no part.
    int32_t left = m_offer->maxClaims - (m_offerReceipt ? m_offerReceipt->numTimesClaimed : 0);
    const bool countsByEvent = m_linkedEvent && m_offer->maxClaimsPerEvent > 0;
    if (countsByEvent)
        left = m_offer->maxClaimsPerEvent -
               Game::OffersManager()->GetEventLinkedOfferClaims(m_linkedEvent->id, m_offer->id);
    // Without a limit the label is hidden, so the zero or negative number that comes from a
    // maxClaims of 0 is not seen.
    SetActive(m_remainingText, countsByEvent || m_offer->maxClaims > 0);
    const bool isSingle = std::abs(left) == 1, isPriced = m_offer->HasCost(true);
    SetText(m_remainingText,
            LocaliseFormat(
                isPriced
                    ? (isSingle ? Key::OFFER_PURCHASE_REMAINING_SINGLE : Key::OFFER_PURCHASE_REMAINING_PLURAL)
                    : (isSingle ? Key::OFFER_CLAIMS_REMAINING_SINGLE : Key::OFFER_CLAIMS_REMAINING_PLURAL),
                left));
}

// Tiled ones are made for any size; the others exist in three.
std::string OfferItem::GetBackgroundImage() const {
    constexpr const char* kSuffixes[] = {"_panel", "_small", "_popup"};
    // The enum's value is the index, so kSuffixes has to keep the order of BackgroundType. Small
    // is 1, which gives V2_Offer_backing_default_small for an untiled offer that names no image.
    const std::string name = m_offer->backgroundImage.value_or("");
    return (name.empty() ? DEFAULT_OFFER_BACKGROUND : name) +
           (m_offer->isTiledBackground ? "" : kSuffixes[static_cast<int>(m_backgroundType)]);
}

void OfferItem::RefreshBackgroundImage() {
    // Just one of the two images is visible and gets the picture. A tiled picture goes to
    // m_backgroundImage even where a fitted one exists, and the type is set each time because Init
    // may give the tile another offer.
    const bool isPlain = !m_fittedBackgroundImage || m_offer->isTiledBackground;
    SetVisible(m_backgroundImage, isPlain);
    SetVisible(m_fittedBackgroundImage, !isPlain);
    if (m_backgroundImage)
        m_backgroundImage->SetType(m_offer->isTiledBackground ? Image::Type::Tiled : Image::Type::Plain);
    LoadPicture(isPlain ? m_backgroundImage : m_fittedBackgroundImage, GetBackgroundImage(),
                ScreenImageFlags::Shop);
}

void OfferItem::RefreshPriceLayout() {
    const bool isLocked = IsLocked(*m_offer, m_offerReceipt.Get()), isPriced = m_offer->HasCost(true);
    const OfferPrice price = PriceOf(*m_offer);
    // A store product wins over a currency price: its text comes from the store, and it has
    // neither an icon nor a key's name.
    const bool isSoldInStore = !m_offer->iap.value_or("").empty();
    std::string text;
    // The waiting text is used both when the product is unknown and when the store gives no
    // formatted price for it.
    if (isSoldInStore)
        text = (m_offerIAP ? IAPManager::GetIAPFormattedPrice(*m_offer->iap) : std::nullopt)
                   .value_or(Localise(Key::WAITING_FOR_PLAY_STORE));
    else if (isPriced)
        text = FormatAmount(price.amount);
    const bool hasIcon = !isSoldInStore && isPriced;
    SetActive(m_priceImage, hasIcon);
    if (hasIcon) SetSprite(m_priceImage, SpritesPalette::GetCurrencySprite(price.currency));
    SetText(m_keysText, hasIcon ? KeyNameOf(price) : "");
    // A free offer without m_usePriceAsStateText keeps the old text in the label, which is not
    // seen because the layout around it is switched off below.
    if (isPriced)
        SetText(m_priceText, text);
    else if (m_usePriceAsStateText)
        SetText(m_priceText, Localise(isLocked ? Key::LOCKED : Key::OFFER_OPEN_NOW));
    SetActive(m_priceAmountLayout, isPriced || m_usePriceAsStateText);
    SetText(m_actionStateText, Localise(isLocked   ? Key::LOCKED
                                        : isPriced ? Key::BUTTON_BUY
                                                   : Key::OFFER_CLAIM));
}

void OfferItem::RefreshClaimButton() {
    // A lockbox has to have come up and reached its time. Another offer is ready at once if it has
    // no iap, and otherwise only when its product is known.
    const bool isReady =
        m_offer->type == OfferType::Lockbox
            ? IsTriggered(*m_offer, m_offerReceipt.Get()) && !IsLocked(*m_offer, m_offerReceipt.Get())
            : m_offer->iap.value_or("").empty() || m_offerIAP;
    SetInteractable(m_claimButton, isReady);
}

void OfferItem::RefreshParticles() {
    // With the flag set, only tiles with a tiled background have particles.
    for (const Ref<ParticleSystem>& particles : m_particleSystems)
        SetActive(particles, !m_deactivateParticlesIfFitted || m_offer->isTiledBackground);
}

void OfferItem::EnableParticles(bool enableParticles) {
    for (const Ref<ParticleSystem>& particles : m_particleSystems) {
        // One that is already in the wanted state is left alone, so repeated calls do not disturb
        // it. Empty entries are skipped.
        if (!particles || particles->IsPlaying() == enableParticles) continue;
        if (enableParticles)
            particles->Play();
        else
            particles->Stop(ParticleSystem::StopBehaviour::StopEmittingAndClear);
    }
}

// ---------------------------------------------------------------- the countdown

Ref<OfferStateLayout> OfferItem::StateFor(const Offer& offer) const {
    // The order decides: the bar with drop rates wins over a combined one, and among those the
    // first match is taken. Types must agree in number and order, so a list of [A, B] fits an
    // offer with A then B, but not B then A.
    if (m_offerStateLayoutWithDropRates && offer.IsSetupCorrectlyToShowDropRates())
        return m_offerStateLayoutWithDropRates;
    if (offer.combinedImageLayout && !offer.foregroundImage.IsEmpty())
        for (const CombinedOfferState& state : m_combinedOfferStates)
            for (const auto& types : state.CombinedTypesArray)
                if (std::ranges::equal(types.CombinedTypes, offer.foregroundImage, {}, {},
                                       [](const auto& entry) { return entry->type; }))
                    return state.OfferStateLayout;
    return m_offerStateLayout;
}

std::vector<Ref<OfferStateLayout>> OfferItem::AllStates() const {
    std::vector<Ref<OfferStateLayout>> states = {m_offerStateLayout, m_offerStateLayoutWithDropRates};
    for (const CombinedOfferState& state : m_combinedOfferStates) states.push_back(state.OfferStateLayout);
    // UpdateTimers calls through each entry unchecked, so bars that are not set must be dropped.
    std::erase(states, nullptr);
    return states;
}

void OfferItem::RefreshOfferState() {
    const Ref<OfferStateLayout> shown = StateFor(*m_offer);
    // Switching the other bars off also takes them out of the countdown, as UpdateTimers passes
    // over inactive ones. If StateFor gives none, all are off.
    for (const Ref<OfferStateLayout>& state : AllStates()) SetActive(state, state == shown);
    if (shown) shown->RefreshData(m_offer, m_offerReceipt);
}

void OfferItem::StartUpdating() {
    // Stopping first keeps a second call from leaving two countdowns running. A hidden tile starts
    // none; OnEnable does so later if there is an offer.
    StopUpdating();
    if (GetNode()->IsActive()) m_updating = Start(UpdateTimers());
}

void OfferItem::StopUpdating() { Stop(m_updating); }

// It may have been hidden when something changed, so it looks at once.
Routine OfferItem::UpdateTimers() {
    for (;; co_await RealSeconds(1)) {
        bool hasChanged = false;
        for (const Ref<OfferStateLayout>& state : AllStates())
            if (state->GetNode()->IsActive() && state->RefreshTimer()) {
                // Calls RefreshTimer once more, which now finds the state unchanged, so this does
                // not repeat on the next tick.
                state->RefreshUI();
                hasChanged = true;
            }
        // Waits until the loop is done, as it may switch to another bar. It brings the rest of the
        // tile along: a lockbox whose time has come gets its claim button here.
        if (hasChanged) RefreshUI();
    }
}

// ---------------------------------------------------------------- the store and the tap

// Only a full refresh unlocks the button.
void OfferItem::OnStoreAvailable() {
    if (!m_offer || m_offer->iap.value_or("").empty()) return;
    // Kept for the next RefreshUI, which needs it for the price and the button. If the store gives
    // no price, the label is left as it is.
    if (!m_offerIAP) m_offerIAP = IAPManager::GetIAP(*m_offer->iap);
    const auto price = m_offerIAP ? IAPManager::GetIAPFormattedPrice(*m_offer->iap) : std::nullopt;
    if (price && !price->empty()) SetText(m_priceText, *price);
}

void OfferItem::OnOpenOfferInfoClicked() {
    // A lockbox that has not come up ignores the tap, while one still counting down opens its
    // popup.
    if (m_offer && IsTriggered(*m_offer, m_offerReceipt.Get()))
        Navigation::OpenPopup(PopupNames::OfferPopup,
                              Make<OfferPopupData>(m_offer, m_offerLocation, m_linkedEvent));
}

}  // namespace torvex::game

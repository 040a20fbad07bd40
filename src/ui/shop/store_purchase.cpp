/*
 * Carries a store purchase from the pressed tile to its outcome. A tile keeps a product ID and a
 * callback from Init and passes the ID on when pressed. The blocker popup subscribes to the
 * store's events before its transition, starts the purchase after it, and turns the outcome into a
 * message with a countdown, or closes at once. That order keeps an early outcome from being
 * missed. Another popup lists deferred purchases that have been validated.
 */
#include "ui/shop/store_purchase.h"

#include <sstream>

#include "core/events/game_event_codes.h"
#include "engine/uikit/control.h"
#include "game/base/game.h"
#include "game/base/game_live_config_manager.h"
#include "platform/device/vantor_core.h"
#include "platform/services/support.h"
#include "ui/kit/frame.h"
#include "ui/kit/palette.h"
#include "ui/kit/screen_sample.h"

namespace torvex::game {

using Text = LocalisationKeys;

namespace {

// As the store calls it; empty for what it doesn't know.
std::string NameOfProduct(const std::string& id) {
    const auto product = id.empty() ? nullptr : IAPManager::GetIAP(id);
    if (!product) return "";
    return product->m_sTitle.empty() ? product->m_sGameItem : product->m_sTitle;
}

}  // namespace

DESCRIBE(IAPBlockerPopup, VantorScreenBase) {
    FIELDS(m_panelText, m_spinner, m_supportButton, m_autoDismissWait);
    OPERATIONS(OnSupportPressed);
}
DESCRIBE(StoreItem, Component) {
    FIELDS(m_button, m_price, m_amount, m_regularAmount, m_markerLabel, m_saleMarkerLabel, m_icon,
           m_itemImage, m_regularAmountGroup, m_marker, m_saleMarker, m_christmasDecorations, m_frameColour);
    OPERATIONS(OnPurchaseButton);
}
DESCRIBE(IAPDeferredCompletedPopup, VantorScreenBase) { FIELDS(m_products); }

bool IsChristmas() {
    return Game::LiveConfigManager()->LiveConfigVars()->ChristmasHubEnabledBool(Game::ServerUtcDateTime());
}

// ---------------------------------------------------------------- the blocker

void IAPBlockerPopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;
    VantorPopupBase::RefreshContent(payload);
    SetText(m_panelText, Localise(Text::WAITING_FOR_PLAY_STORE));
    SetActive(m_spinner, true);
    SetActive(m_supportButton, false);
    // Clears a countdown left from an earlier showing, which would close the popup while it waits.
    m_dismissTimer.reset();
}

void IAPBlockerPopup::OnWillTransitionIn() {
    using enum GameEventCode;
    VantorPopupBase::OnWillTransitionIn();
    SubscribeTo(IAP_PurchaseComplete, [this](const Value& payload) {
        // A payload without a product ID, or with one that has no known name, gives the general
        // message.
        const std::string product = NameOfProduct(payload.If<std::string>().value_or(""));
        Dismiss(product.empty() ? Localise(Text::PURCHASE_COMPLETE)
                                : LocaliseFormat(Parse<Text>("PURCHASE_COMPLETE_PRODUCT"), product),
                m_autoDismissWait);
    });
    SubscribeTo(IAP_PurchaseRestored,
                [this] { Dismiss(Localise(Text::PURCHASE_RESTORED), m_autoDismissWait); });
    SubscribeTo(IAP_PurchaseFailed, [this] { DismissFailure(Text::PURCHASE_FAILED); });
    SubscribeTo(IAP_ValidationFailed, [this] { DismissFailure(Text::PURCHASE_FAILED_TO_VALIDATE); });
    SubscribeTo(IAP_PurchaseDeferred,
                [this] { Dismiss(Localise(Text::PURCHASE_DEFERRED), m_autoDismissWait); });
    for (const GameEventCode code : {IAP_PurchaseCancelled, IAP_RestoreFinished, IAP_RestoreFailed})
        SubscribeTo(code, [this] { Close(); });
}

void IAPBlockerPopup::OnHasTransitionedIn() {
    VantorPopupBase::OnHasTransitionedIn();
    // An outcome that came during the transition has already set the timer and stopped the
    // spinner, so it must not start again.
    if (m_spinner && !m_dismissTimer) m_spinner->StartSpinner();
    const std::string productId = m_popupData ? m_popupData->ProductID : "";
    // Without a connection the purchase isn't even started, and a start that fails is shown from
    // here. An empty product ID skips the start, and the popup just waits for events.
    if (!VantorCore::IsInternetAvailable() ||
        (!productId.empty() && !IAPManager::StartIAPPurchase(productId)))
        DismissFailure(Text::PURCHASE_FAILED);
}

void IAPBlockerPopup::Dismiss(const std::string& outcome, float seconds) {
    SetText(m_panelText, outcome);
    if (m_spinner) m_spinner->StopSpinner();
    SetActive(m_spinner, false);
    // The popup stays open until OnUpdate has counted this down. A later outcome replaces the text
    // and restarts the count.
    m_dismissTimer = seconds;
}

void IAPBlockerPopup::DismissFailure(Text outcome) {
    constexpr float kSecondsToPress = 8;
    const bool takesMail = VantorSupport::Exists() && VantorSupport::Get()->TakesMail();
    SetActive(m_supportButton, takesMail);
    // With the support button shown there are 8 seconds to press it. Otherwise the message stays
    // twice the usual wait, so 3 seconds would become 6.
    Dismiss(Localise(outcome), takesMail ? kSecondsToPress : 2 * m_autoDismissWait);
}

void IAPBlockerPopup::OnSupportPressed() {
    Analytics::UI::SocialOpen("Helpshift");
    // Support exists here because DismissFailure shows the button only when it does.
    VantorSupport::Get()->ShowConversation();
    Close();
}

void IAPBlockerPopup::OnUpdate() {
    // The step is taken off inside the condition: with 0.02 left, a step of 0.03 gives -0.01 and
    // the popup closes. The reset below keeps Close from being called again on the next frame.
    if (!m_dismissTimer || (*m_dismissTimer -= Clock::UnscaledStep()) > 0) return;
    m_dismissTimer.reset();
    if (IsOpen()) Close();
}

// ---------------------------------------------------------------- tiles

void StoreItem::Init(Purchase purchase, const IAPManager::IAP& pack, Marker marker, bool isStoreAvailable,
                     const Shared<IAPManager::IAP>& regularPack) {
    m_purchase = std::move(purchase);
    m_productId = pack.m_sProductIdentifier;
    SetInteractable(m_button, isStoreAvailable);
    const auto price = isStoreAvailable ? IAPManager::GetIAPFormattedPrice(m_productId) : std::nullopt;
    SetText(m_price, price.value_or(Localise(Text::BUTTON_UNAVAILABLE)));

    const Currency::Type currency = Currency::GetCurrencyType(pack.m_sGameItem);
    SetText(m_amount, FormatAmount(pack.m_nQuantity));
    SetActive(m_icon, currency != Currency::Type::None);
    SetSprite(m_icon, SpritesPalette::GetCurrencySprite(currency));
    if (m_frameColour) m_frameColour->SetColour(Palette::GetCurrencyColour(currency));
    // A sale pack without an image of its own uses the regular pack's product ID, so both show the
    // same picture.
    LoadPicture(m_itemImage,
                !pack.m_sStoreImageName.empty() ? pack.m_sStoreImageName
                : regularPack                   ? regularPack->m_sProductIdentifier
                                                : m_productId,
                ScreenImageFlags::Shop);

    ShowSale(pack, regularPack);
    SetActive(m_marker, !regularPack && marker != Marker::None);
    SetText(m_markerLabel,
            Localise(marker == Marker::MostPopular ? Text::PRODUCT_MOST_POPULAR : Text::PRODUCT_BEST_VALUE));
}

void StoreItem::ShowSale(const IAPManager::IAP& pack, const Shared<IAPManager::IAP>& regularPack) {
    const int32_t regular = regularPack ? regularPack->m_nQuantity : 0;
    // Zero stands for no regular pack, and testing for it also keeps the percentage below from
    // dividing by zero.
    const bool isSale = regular > 0 && regular != pack.m_nQuantity;
    SetActive(m_christmasDecorations, regularPack && IsChristmas());
    SetActive(m_regularAmountGroup, isSale);
    SetActive(m_saleMarker, isSale);
    if (!isSale) return;
    SetText(m_regularAmount, FormatAmount(regular));
    // 400 against a regular 300 is 40000 / 300 = 133, so 33%; the fraction is dropped. The 64-bit
    // product keeps quantities above 21,474,836 from overflowing.
    SetText(m_saleMarkerLabel, Format("{0}%", int64_t{pack.m_nQuantity} * 100 / regular - 100));
}

void StoreItem::OnPurchaseButton() {
    if (m_purchase && !m_productId.empty()) m_purchase(m_productId);
}

void IAPDeferredCompletedPopup::RefreshContent(const Value& payload) {
    VantorPopupBase::RefreshContent(payload);
    if (!IAPManager::HasValidatedDeferredProductIDs()) return;  // a second refresh keeps the list
    std::istringstream ids(IAPManager::GetValidatedDeferredProductIDs());
    // Cleared only after the stream has its copy of the IDs.
    IAPManager::ClearValidatedDeferredProductIDs();

    std::string lines;
    // Products without a name add no line: "a,b,c" with b unknown gives two lines and no gap.
    for (std::string id; std::getline(ids, id, ',');)
        if (const std::string name = NameOfProduct(id); !name.empty())
            lines += (lines.empty() ? "" : "\n") + name;
    SetText(m_products, lines);
}

namespace {

// No product ID is set here; with an empty one, OnHasTransitionedIn starts no purchase.
const ScreenSample kBlockerSample({.name = PopupNames::IAPBlockerPopup,
                                   .data = [] { return Make<IAPBlockerPopupData>(); }});

}  // namespace

}  // namespace torvex::game

/*
 * Sells the products of a table through the platform's store and tells the game how each purchase
 * goes. The catalogue is loaded and registered with the store; the store's signals then drive a
 * small state machine, and ChangeState turns most of its states into game events. Ids of purchases
 * that are not yet credited are kept in the player's preferences and move to a second list once
 * they are, so they outlast a restart. The static questions at the end may be asked without a
 * store and then answer no or nothing.
 */
#include "platform/store/iap_manager.h"

#include "core/csv.h"
#include "core/events/game_event_codes.h"
#include "core/files.h"
#include "core/list.h"
#include "core/text.h"
#include "platform/data/store_records.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

using IAP = IAPManager::IAP;

IAPManager::IAPs LoadCatalogue() {
    // A table that cannot be read counts as empty text. Fields that have no column, such as those
    // of an offer, keep their defaults.
    const std::string path = Resources::PathOf("tables", "StoreProducts");
    return Map(ReadCsv<StoreProductRow>(ReadFile(path).value_or(""), path), [](const StoreProductRow& row) {
        const auto product = Make<IAP>();
        product->m_sProductIdentifier = row.id;
        product->m_sGameItem = row.item;
        product->m_nQuantity = row.quantity;
        product->m_bIsConsumable = row.consumable;
        product->m_sReferencePrice = row.price;
        product->m_sStoreImageName = row.image;
        return product;
    });
}

Shared<VantorStore::Product> Registered(const std::string& productId) {
    // Needs only a store that exists, not one that is set up, so rewards and prices can be told
    // before the product list arrives.
    return VantorStore::Exists() ? VantorStore::Get()->GetProduct(productId) : nullptr;
}

std::vector<std::string> ReadIds(const char* key) {
    const std::string text = VantorPlayerPrefs::GetString(key);
    // Empty text has to mean no ids, not one empty id. As the comma parts them, an id must not
    // contain one.
    return text.empty() ? std::vector<std::string>() : Split(text, ',');
}

void WriteIds(const char* key, const std::vector<std::string>& ids) {
    // An empty list removes its key, so a key that exists stands for at least one id.
    ids.empty() ? VantorPlayerPrefs::DeleteKey(key) : VantorPlayerPrefs::SetString(key, Join(ids, ","));
}

void SavePendingDeferredProductID(const std::string& productId) {
    std::vector<std::string> pending = ReadIds(IAPManager::k_iapPendingDeferredKey);
    // An id waits only once: "a,b" stays "a,b" when "a" is deferred again.
    if (std::ranges::count(pending, productId) == 0) pending.push_back(productId);
    WriteIds(IAPManager::k_iapPendingDeferredKey, pending);
}

void SaveValidatedDeferredProductID(const std::string& productId) {
    std::vector<std::string> pending = ReadIds(IAPManager::k_iapPendingDeferredKey);
    // A purchase that never had to wait ends here, so the second list gets only late ones. With
    // "a,b" pending and "c" validated, crediting "a" leaves "b" and "c,a".
    if (std::erase(pending, productId) == 0) return;
    WriteIds(IAPManager::k_iapPendingDeferredKey, pending);

    std::vector<std::string> validated = ReadIds(IAPManager::k_iapValidatedDeferredKey);
    // No check for duplicates here, unlike in the pending list: the same product may be bought and
    // credited late more than once.
    validated.push_back(productId);
    WriteIds(IAPManager::k_iapValidatedDeferredKey, validated);
}

}  // namespace

DESCRIBE(IAPManager, Component) {}

void IAPManager::OnCreate() {
    SetInstance();
    // StartStore walks the catalogue, so it must be loaded first.
    m_IAPProducts = LoadCatalogue();
    StartStore();
}

void IAPManager::StartStore() {
    VantorStore& store = *VantorStore::Create();
    // All signals are connected before the ChangeState at the end asks for the product list, so no
    // answer can come too early.
    store.StoreSetup.Add(this, &IAPManager::OnStoreSetup);
    store.PurchaseStart.Add(this, &IAPManager::OnPurchaseStart);
    store.PurchaseComplete.Add(this, &IAPManager::OnPurchaseComplete);
    store.PurchaseHasFailed.Add(this, &IAPManager::OnPurchaseFailed);
    store.PurchaseIsCancelled.Add(this, &IAPManager::OnPurchaseCancelled);
    store.PurchaseNotYetCredited.Add(this, &IAPManager::OnPurchaseNotYetCredited);
    store.PurchaseCredited.Add(this, &IAPManager::OnPurchaseCredited);
    store.RestoreFailed.Add(this, &IAPManager::OnRestoreFailed);
    store.RestoreFinished.Add(this, &IAPManager::OnRestoreFinished);
    store.PurchaseDeferred.Add(this, &IAPManager::OnPurchaseDeferred);

    for (const Shared<IAP>& product : m_IAPProducts) {
        store.AddProduct(product);
        if (product->m_sGameItem == "Cash") m_cashIAPProducts.push_back(product);
        // Gold is split by its id: one that ends in "_offer" belongs to the sale packs, any other
        // to the usual ones.
        if (product->m_sGameItem == "Gold")
            (product->m_sProductIdentifier.ends_with("_offer") ? m_goldSaleIAPProducts : m_goldIAPProducts)
                .push_back(product);
    }
    // The smallest pack comes first; packs of equal quantity keep their order in the table.
    for (IAPs* packs : {&m_cashIAPProducts, &m_goldIAPProducts, &m_goldSaleIAPProducts})
        std::ranges::stable_sort(*packs, {}, [](const Shared<IAP>& pack) { return pack->m_nQuantity; });
    ChangeState(EState::k_eWaitForProductList);
}

void IAPManager::StopStore() { VantorStore::Destroy(); }

void IAPManager::OnUpdate() {
    // Runs on every update, but ChangeState ignores a state that is already set, so the list is
    // requested once and not each frame. After StopStore there is nothing to wait for.
    if (VantorStore::Exists() && !IsStoreAvailable()) ChangeState(EState::k_eWaitForProductList);
}

// Listeners still see the state before.
void IAPManager::ChangeState(EState newState, std::string productId) {
    using enum GameEventCode;
    if (newState == m_eCurrState) return;
    switch (newState) {
        case EState::k_eWaitForProductList:
            VantorStore::Get()->RequestProductList(false);
            EventRouter::Route(IAP_StoreUnavailable);
            break;
        case EState::k_eProductListReceived:
            // A purchase that was under way is forgotten once the list is there.
            m_sPurchaseProductID.clear();
            EventRouter::Route(IAP_StoreAvailable);
            break;
        case EState::k_ePurchaseStarted:
            // Set before the event, so that OnPurchaseComplete can tell this purchase from an
            // earlier one even if the answer comes at once.
            m_sPurchaseProductID = productId;
            EventRouter::Route(IAP_PurchaseStarted, productId);
            break;
        case EState::k_ePurchaseComplete: EventRouter::Route(IAP_PurchaseComplete, productId); break;
        case EState::k_ePurchaseRestored: EventRouter::Route(IAP_PurchaseRestored, productId); break;
        case EState::k_ePurchaseFailed: EventRouter::Route(IAP_PurchaseFailed, productId); break;
        case EState::k_ePurchaseCancelled: EventRouter::Route(IAP_PurchaseCancelled, productId); break;
        case EState::k_ePurchaseDeferred:
            // Saved before the event: the id must survive if the game ends before the approval.
            SavePendingDeferredProductID(productId);
            EventRouter::Route(IAP_PurchaseDeferred, productId);
            break;
        case EState::k_eValidationFailed:
            // A purchase that is not credited yet waits in the same list as a deferred one, and
            // OnPurchaseCredited takes both out.
            SavePendingDeferredProductID(productId);
            EventRouter::Route(IAP_ValidationFailed, productId);
            break;
        // No event from here; OnPurchaseCredited sends its own, with the backend's answer.
        case EState::k_ePurchaseCredited:
        case EState::k_eNone: break;
    }
    // Comes last, so a listener should not change the state itself: this line would put the outer
    // call's state over it.
    m_eCurrState = newState;
}

// ---------------------------------------------------------------- the store's events

// An earlier one may arrive while the next is under way.
void IAPManager::OnPurchaseComplete(const std::string& productId, bool isActualSale) {
    // If "b" is being bought and "a" completes, "a" must neither change the state nor clear the id
    // of "b".
    if (IsIAPPurchaseInProgress() && productId != m_sPurchaseProductID) return;
    // A restored product is taken in any state. A real sale counts only after a start, or after a
    // credit that came before its completion.
    if (!isActualSale)
        ChangeState(EState::k_ePurchaseRestored, productId);
    else if (m_eCurrState == EState::k_ePurchaseStarted || m_eCurrState == EState::k_ePurchaseCredited)
        ChangeState(EState::k_ePurchaseComplete, productId);
    m_sPurchaseProductID.clear();
}

void IAPManager::OnPurchaseFailed() {
    // A failure without a started purchase changes no state. The id is cleared only after the
    // listeners have had it.
    if (m_eCurrState == EState::k_ePurchaseStarted)
        ChangeState(EState::k_ePurchaseFailed, m_sPurchaseProductID);
    m_sPurchaseProductID.clear();
}

void IAPManager::OnPurchaseCancelled() {
    ChangeState(EState::k_ePurchaseCancelled, m_sPurchaseProductID);
    m_sPurchaseProductID.clear();
}

void IAPManager::OnPurchaseDeferred(const std::string& productId) {
    // The id comes from the store and not from m_sPurchaseProductID, as approval may concern a
    // product that is no longer the current one.
    ChangeState(EState::k_ePurchaseDeferred, productId);
    m_sPurchaseProductID.clear();
}

// The player is told when it arrives, as of one that somebody had to approve.
void IAPManager::OnPurchaseNotYetCredited(const std::string& productId) {
    // Only the purchase that the player is waiting for may end this way.
    if (m_eCurrState != EState::k_ePurchaseStarted || productId != m_sPurchaseProductID) return;
    ChangeState(EState::k_eValidationFailed, productId);
    m_sPurchaseProductID.clear();
}

void IAPManager::OnPurchaseCredited(const std::string& productId, bool, const JsonObject& answer) {
    // Moved before the event below, so its listeners already find the id among the validated ones.
    SaveValidatedDeferredProductID(productId);
    // A credit must not disturb a purchase under way: the state stays as it is, and
    // OnPurchaseComplete can still finish that one.
    if (!IsIAPPurchaseInProgress()) ChangeState(EState::k_ePurchaseCredited);
    // Listeners get a list of two: the product's id, then the answer.
    EventRouter::Route(GameEventCode::IAP_ValidationSucceeded, List<Value>{productId, answer});
}

void IAPManager::OnRestoreFailed() {
    using enum LocalisationKeys;
    // The event waits until the player has closed the dialog, whichever way he did.
    VantorCore::ShowSystemDialog(Localise(RESTORE_PURCHASES_TITLE),
                                 Localise(RESTORE_PURCHASES_FAILED_MESSAGE), Localise(BUTTON_OK), "",
                                 [](bool) { EventRouter::Route(GameEventCode::IAP_RestoreFailed); });
}

void IAPManager::OnRestoreFinished() { EventRouter::Route(GameEventCode::IAP_RestoreFinished); }

// ---------------------------------------------------------------- questions

bool IAPManager::IsStoreAvailable() { return VantorStore::Exists() && VantorStore::Get()->IsStoreSetup(); }

bool IAPManager::IsIAPAvailable(const std::string& productId) {
    return IsStoreAvailable() && VantorStore::Get()->IsProductAvailableInStore(productId);
}

Shared<IAP> IAPManager::GetIAP(const std::string& productId) {
    // Stricter than Registered: the store has to be set up, and the loop also passes over products
    // that are not to be shown.
    if (!Exists() || !IsStoreAvailable()) return nullptr;
    for (const Shared<IAP>& product : Get()->m_IAPProducts)
        if (product->m_bShowInStore && product->m_sProductIdentifier == productId) return product;
    return nullptr;
}

std::optional<IAPManager::Reward> IAPManager::GetIAPReward(const std::string& productId) {
    const auto product = Registered(productId);
    if (!product) return std::nullopt;
    return Reward{product->m_sGameItem, product->m_nQuantity};
}

std::optional<std::string> IAPManager::GetIAPFormattedPrice(const std::string& productId) {
    const auto product = Registered(productId);
    if (!product) return std::nullopt;
    // The store's own text wins. Until there is one, the table's price follows the currency code,
    // such as "USD" and "4.99" giving "USD4.99".
    if (!product->m_sFormattedPrice.empty()) return product->m_sFormattedPrice;
    return VantorStore::Get()->ReferenceCurrencyCode + product->m_sReferencePrice;
}

std::optional<std::string> IAPManager::GetIAPReferencePrice(const std::string& productId) {
    const auto product = Registered(productId);
    return product ? std::optional(product->m_sReferencePrice) : std::nullopt;
}

bool IAP::IsOfferActiveNow() const {
    const DateTime now = Clock::UtcNow();
    // Both ends are exclusive, and an offer without an end date runs on until its flag is taken
    // away.
    return m_bIsOfferActive && now > m_offerPeriodStartDate &&
           (!m_offerPeriodEndDate || now < *m_offerPeriodEndDate);
}

std::optional<IAPManager::ActiveOffer> IAPManager::GetIAPOfferIfActive(const std::string& productId) {
    const Shared<IAP> product = Registered(productId).As<IAP>();
    if (!product || !product->IsOfferActiveNow()) return std::nullopt;
    ActiveOffer offer{product->m_nQuantity, product->m_nOfferPercentage};
    if (product->m_offerPeriodEndDate) {
        const auto left =
            static_cast<int64_t>((*product->m_offerPeriodEndDate - Clock::UtcNow()).TotalSeconds());
        // Whole seconds, cut and not rounded: 93,784 left give 1 day, 26 % 24 = 2 hours, 1563 % 60
        // = 3 minutes and 4 seconds, so "01D 02:03:04". An offer without an end gets no expiry.
        offer.expiry = Format("{0:00}D {1:00}:{2:00}:{3:00}", left / 86'400, left / 3600 % 24, left / 60 % 60,
                              left % 60);
    }
    return offer;
}

bool IAPManager::StartIAPPurchase(const std::string& productId) {
    // False when the store is not set up or does not start it. How the purchase ends is told later
    // by the events.
    return IsStoreAvailable() && VantorStore::Get()->StartPurchaseStoreProduct(productId);
}

void IAPManager::RestorePurchases() {
    if (IsStoreAvailable()) VantorStore::Get()->RestorePurchases();
}

bool IAPManager::HasValidatedDeferredProductIDs() {
    // Enough as a test, because the key is written only with an id in it and is deleted when
    // cleared.
    return VantorPlayerPrefs::HasKey(k_iapValidatedDeferredKey);
}
std::string IAPManager::GetValidatedDeferredProductIDs() {
    // The ids in one text with commas between them, in the order of their credits; one may occur
    // twice.
    return VantorPlayerPrefs::GetString(k_iapValidatedDeferredKey);
}
void IAPManager::ClearValidatedDeferredProductIDs() {
    // To be called after the ids have been read, as they are kept nowhere else. Those still
    // pending stay.
    VantorPlayerPrefs::DeleteKey(k_iapValidatedDeferredKey);
}

}  // namespace torvex::game

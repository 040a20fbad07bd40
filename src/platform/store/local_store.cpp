/*
 * Talks HTTP with the backend's store and turns its answers into calls of one listener. Initialize
 * starts Connect, which lists the products and then hands over the open purchases;
 * InitiatePurchase runs Sell, from the sheet over the buy request to the hand-over. Both ways meet
 * in HandOver, which confirms a purchase at once only if the listener answers Complete; otherwise
 * ConfirmPurchase has to be called later. Initialize must come first, since it sets the listener,
 * and Connect fills the listings that Sell looks through.
 */
#include "platform/store/local_store.h"

#include "core/json.h"
#include "engine/input/keys.h"
#include "engine/net/http.h"
#include "engine/uikit/label.h"
#include "platform/backend/local_backend.h"
#include "platform/device/device.h"
#include "platform/device/vantor_core.h"
#include "platform/store/vantor_store.h"

namespace torvex::game {
namespace {

constexpr double kSecondsBetweenAttempts = 3, kTimeoutSeconds = 15;

Answer<HttpResponse> Post(const std::string& path, const Value& request) {
    const Answer<HttpResponse> response;
    // The callback holds a copy of the answer that shares its state with the returned one, so the
    // caller can wait for it after Post has ended.
    Http::Send({LocalBackend::Address() + path,
                ToJson(request),
                {{"Content-Type", "application/json"}},
                kTimeoutSeconds},
               [response](const HttpResponse& received) { response.Give(received); });
    return response;
}

// None for a failure, or for a body that can't be read.
template <class T>
Shared<T> RecordOf(const HttpResponse& response) {
    return response.IsGood() ? TryParseJson<T>(response.body) : nullptr;
}

// Of a response without its record. What was asked for may have been done.
bool MayPass(const HttpResponse& failure) { return failure.status < 400 || failure.status >= 500; }

// Asks again while the store can't be reached.
Routine Ask(std::string path, Value request, Answer<HttpResponse> answer) {
    HttpResponse response = co_await Post(path, request);
    // A 503 is asked again after 3 seconds, without a limit; a 404 ends the loop and goes to the
    // caller as it is.
    while (!response.IsGood() && MayPass(response)) {
        co_await RealSeconds(kSecondsBetweenAttempts);
        response = co_await Post(path, request);
    }
    answer.Give(response);
}

}  // namespace

DESCRIBE(LocalStore, Component) {}

// Keeps only the listener's address, so the listener must outlive the routines.
void LocalStore::Initialize(Listener& listener) {
    m_listener = &listener;
    Start("Connect", Connect());
}

Routine LocalStore::Connect() {
    const std::string device = VantorCore::DeviceIdentifier();
    const StoreProductsRequest request{device, Device::Facts().country,
                                       Languages::Current() == "DE" ? "de" : "en"};
    const Answer<HttpResponse> products;
    co_await Ask(StorePaths::kProducts, request, products);
    const auto listed = RecordOf<StoreProductsResponse>(products.Get());
    if (!listed) {
        m_listener->OnInitializeFailed("NoProductsAvailable");
        co_return;
    }
    m_listings = listed->products;
    m_listener->OnInitialized(m_listings);
    Start("Open purchases", HandOverOpenPurchases());
}

// After the sync, which opens purchases again when it takes the player back to a copy.
Routine LocalStore::HandOverOpenPurchases() {
    // An isReady that isn't set counts as ready here, while CreditWhenReady waits until it is set.
    co_await Until([] {
        const auto& isReady = VantorStore::Get()->Backend.isReady;
        return !isReady || isReady();
    });
    const Answer<HttpResponse> purchases;
    co_await Ask(StorePaths::kOpen, StoreOpenRequest{VantorCore::DeviceIdentifier()}, purchases);
    // A deferred purchase is passed over; a later call hands it over once its state has changed.
    if (const auto open = RecordOf<StoreOpenResponse>(purchases.Get()))
        for (const Shared<StorePurchase>& purchase : open->purchases)
            if (purchase->state != PurchaseState::Deferred) HandOver(*purchase);
}

Routine LocalStore::Sell(std::string productId) {
    // A refusal below must not arrive before DeviceIAPStrategy::StartPurchase has set
    // IsWaitingForPurchaseToComplete, or that flag would stay true.
    co_await NextFrame();
    const auto listing = std::ranges::find(m_listings, productId, &StoreListing::productId);
    // Before Initialize the listings are empty, so a purchase ends in this branch, the one place
    // where the listener may still be null.
    if (m_isSelling || listing == m_listings.end()) {
        if (m_listener)
            m_listener->OnPurchaseFailed(m_isSelling ? FailureReason::ExistingPurchasePending
                                                     : FailureReason::ProductUnavailable);
        co_return;
    }

    m_isSelling = true;
    // The iterator isn't used after this wait, as Connect may replace m_listings meanwhile.
    const StoreSheet::Choice choice = co_await StoreSheet::Ask(*listing);
    const StoreBuyRequest request{VantorCore::DeviceIdentifier(), productId,
                                  choice == StoreSheet::Choice::PayLater};
    HttpResponse response;
    if (choice != StoreSheet::Choice::Cancel) {
        response = co_await Post(StorePaths::kBuy, request);
        // If only the answer got lost, this gives the purchase that is paid, and sells nothing new.
        if (!RecordOf<StorePurchase>(response) && MayPass(response))
            response = co_await Post(StorePaths::kBuy, request);
    }
    m_isSelling = false;

    // Without a purchase, a 402 becomes PaymentDeclined; a 503, or a 200 whose body can't be read,
    // becomes PurchasingUnavailable.
    const auto purchase = RecordOf<StorePurchase>(response);
    if (choice == StoreSheet::Choice::Cancel)
        m_listener->OnPurchaseFailed(FailureReason::UserCancelled);
    else if (!purchase)
        m_listener->OnPurchaseFailed(MayPass(response) ? FailureReason::PurchasingUnavailable
                                                       : FailureReason::PaymentDeclined);
    else if (purchase->state == PurchaseState::Deferred)
        m_listener->OnPurchaseDeferred(productId);
    else
        HandOver(*purchase);
    // It may be paid all the same, and then arrives as soon as the line is back.
    if (!purchase && MayPass(response)) Start("Open purchases", HandOverOpenPurchases());
}

void LocalStore::HandOver(const StorePurchase& purchase) {
    const std::string payload =
        ToJson(JsonObject{{"json", purchase.purchaseData}, {"signature", purchase.signature}});
    const std::string receipt = ToJson(
        JsonObject{{"Store", "Local"}, {"TransactionID", purchase.transactionId}, {"Payload", payload}});
    if (m_listener->OnProcessPurchase({purchase.productId, purchase.transactionId, receipt}) ==
        Result::Complete)
        ConfirmPurchase(purchase.transactionId);
}

// If this gets lost, the purchase is handed over once more, and the backend repeats its answer.
void LocalStore::ConfirmPurchase(const std::string& transactionId) {
    Post(StorePaths::kConfirm, StoreConfirmRequest{VantorCore::DeviceIdentifier(), transactionId});
}

// ---------------------------------------------------------------- the sheet

DESCRIBE(StoreSheet, Component) {
    FIELDS(m_product, m_price, m_payLater);
    OPERATIONS(OnBuy, OnPayLater, OnCancel);
}

Answer<StoreSheet::Choice> StoreSheet::Ask(const StoreListing& listing) {
    const Ref<StoreSheet> sheet = InstantiateAs<StoreSheet>("StoreSheet");
    // If a scene change took the sheet away, no choice would be given, and Sell would wait on with
    // m_isSelling set.
    sheet->GetNode()->KeepAcrossScenes();
    SetText(sheet->m_product, listing.title);
    SetText(sheet->m_price, listing.formattedPrice);
    sheet->m_payLater->SetActive(Debug::isDebugBuild);
    return sheet->m_choice;
}

void StoreSheet::OnUpdate() {
    if (Keys::IsPressed("Escape")) OnCancel();
}

void StoreSheet::Close(Choice choice) {
    // The first choice counts. A second press, or Escape after a button, finds the answer given
    // and changes nothing.
    if (m_choice.IsReady()) return;
    m_choice.Give(choice);
    Destroy(GetNode());
}

}  // namespace torvex::game

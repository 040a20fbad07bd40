/*
 * Puts two stores behind one interface and reports what happens in them to the VantorStore that
 * owns the strategy. The device strategy listens to a LocalStore: listings fill in the products
 * already added, and a purchase with a receipt goes to the backend for crediting and is confirmed
 * to the store only after a final answer. The editor strategy plays the same steps with short
 * waits and reports success without a backend. Products have to be added before they are
 * requested, because a listing without a known product is dropped.
 */
#include "platform/store/store_strategies.h"

#include "core/text.h"
#include "platform/device/vantor_core.h"
#include "platform/store/local_store.h"

namespace torvex::game {
namespace {

using Product = VantorStore::Product;
using enum Product::Availability;

// The Listener base is private, so the store's callbacks can be reached only through the reference
// that RequestProducts hands to the LocalStore.
class DeviceIAPStrategy : public IStoreStrategy, LocalStore::Listener {
public:
    explicit DeviceIAPStrategy(VantorStore& parent)
        : IStoreStrategy(parent), m_controller(parent.GetNode()->Add<LocalStore>()) {}

    // The first product's currency stands for the whole catalogue.
    std::string CurrencyCode() const override {
        return m_storeProducts.IsEmpty() ? "" : m_storeProducts.begin()->second->m_sCurrencyCode;
    }
    void RequestProducts(bool force) override {
        // Only the flags depend on force; the request goes out either way.
        if (force) WaitingForProductList = HasProductList = false;
        m_controller->Initialize(*this);
    }
    void RemoveAllProducts() override {
        m_storeProducts.Clear();
        WaitingForProductList = HasProductList = false;
    }

    // True means only that the purchase was started. Its outcome arrives later through the
    // listener's methods, even when the LocalStore then refuses it as not listed.
    bool StartPurchase(const std::string& productId) override {
        IsRestoringPurchases = false;
        if (!m_storeProducts.Contains(productId)) {
            VantorCore::LogError("Product " + productId +
                                 " isn't available in the store. Call AddProduct to add it.");
            return false;
        }
        VantorCore::Log("VantorStore: Start purchase of product: " + productId);
        m_controller->InitiatePurchase(productId);
        IsWaitingForPurchaseToComplete = true;
        m_storeParent.PurchaseStart(productId);
        return true;
    }
    void FinalisePendingPurchase(const std::string&) override { IsWaitingForPurchaseToComplete = false; }

    // What is owned came with the product list. Whoever waits for this is let go.
    void RestorePurchases() override { m_storeParent.Start(FinishRestore()); }
    // A new set-up makes the store hand over what is still open.
    void FinishPendingTransactions() override {
        IsFinishingPendingTransactions = true;
        if (m_storeProducts.IsEmpty()) return;
        // Set by hand, because RequestProducts(true) would clear WaitingForProductList again.
        // OnInitialized turns both flags round.
        WaitingForProductList = true;
        HasProductList = false;
        RequestProducts(false);
    }

private:
    Routine FinishRestore() {
        co_await RealSeconds(1);
        m_storeParent.RestoreFinished();
    }

    void OnInitialized(const std::vector<StoreListing>& listings) override {
        for (const StoreListing& listing : listings)
            if (const Shared<Product> product = m_storeParent.GetProduct(listing.productId))
                TakeDetails(*product, listing);
        // The flags change before StoreSetup, so that whoever is called from there already sees
        // the list as received. The LocalStore hands over open purchases only after this method
        // returns, when the details are in place.
        WaitingForProductList = false;
        HasProductList = true;
        m_storeParent.StoreSetup();
    }

    void TakeDetails(Product& product, const StoreListing& listing) {
        product.m_available =
            listing.title.empty() || listing.formattedPrice.empty() ? k_eUnavailable : k_eAvailable;
        // An unavailable product keeps the texts and price it had, and no ProductSetup is reported
        // for it.
        if (product.m_available == k_eUnavailable) return;
        product.m_sTitle = product.m_sDescription = listing.title;
        product.m_sPrice = Format("{0}", listing.price);
        product.m_sCurrencyCode = listing.currencyCode;
        product.m_sFormattedPrice = listing.formattedPrice;
        product.m_sCurrencySymbol = CurrencySymbolOf(listing.formattedPrice, listing.currencyCode);
        product.m_bHasBeenPurchased = listing.isOwned;
        m_storeParent.ProductSetup(listing.productId);
    }

    void OnInitializeFailed(const std::string& reason) override {
        VantorCore::LogError("VantorStore[DeviceIAP]: Initialize Failed error = " + reason);
        VantorCore::Log("VantorStore: ProductListRequestFailed");
        m_storeParent.StoreSetupFailed();
        WaitingForProductList = false;
    }

    void OnPurchaseDeferred(const std::string& productId) override {
        // Nothing is credited yet. Once paid, the purchase comes in through OnProcessPurchase like
        // any other.
        IsWaitingForPurchaseToComplete = false;
        m_storeParent.PurchaseDeferred(productId);
    }

    // A purchase with a receipt stays open with the store until it is credited.
    LocalStore::Result OnProcessPurchase(const LocalStore::Purchase& purchase) override {
        VantorStore::Receipt receipt{
            .m_sProductID = purchase.productId,
            .m_sTransactionID = purchase.transactionId,
            .m_bSuccessful = true,
            .m_bActualPurchase = m_storeParent.IsPurchaseActualSale(purchase.productId)};
        if (purchase.receipt.empty()) {
            m_storeParent.TransactionComplete(receipt);
            m_storeParent.PurchaseComplete(purchase.productId, receipt.m_bActualPurchase);
            IsWaitingForPurchaseToComplete = false;
            return LocalStore::Result::Complete;
        }
        try {
            // The payload is a string holding JSON of its own, hence the second parse.
            const auto outer = ParseAnyJson(purchase.receipt).As<JsonObject>();
            const auto payload = ParseAnyJson(outer["Payload"].As<std::string>()).As<JsonObject>();
            receipt.m_sData = payload["json"].As<std::string>();
            receipt.m_sSignature = payload["signature"].As<std::string>();
            m_storeParent.Start(CreditWhenReady(receipt));
        } catch (const Error& error) {
            VantorCore::LogError(
                Format("VantorStore: the receipt of {0} can't be read ({1}); the purchase stays open.",
                       purchase.productId, error.what()));
            PurchaseFailed("UnreadableReceipt");
        }
        // Pending holds back the confirmation in HandOver. CreditWhenReady sends it later; after
        // an unreadable receipt nobody does, so the next set-up brings the purchase again.
        return LocalStore::Result::Pending;
    }

    // The money is paid, so this goes on until the backend has answered. The player need not wait for it. A purchase
    // that is handed over once more is left to its newest routine.
    Routine CreditWhenReady(VantorStore::Receipt receipt) {
        constexpr double kPatience = 15, kFirstPause = 5;  // seconds
        constexpr double kLongestPause = 60;               // the backend doesn't keep its answers for long
        const VantorStore::Creditor& backend = m_storeParent.Backend;
        // If a transaction comes at the start and again through FinishPendingTransactions, the
        // second routine gets turn 2. The first, with turn 1, then sees that it isn't the newest
        // and ends, so two loops don't go on asking for the same credit.
        const int32_t turn = ++m_creditTurns[receipt.m_sTransactionID];
        const auto isNewest = [&] { return m_creditTurns[receipt.m_sTransactionID] == turn; };
        bool isWaitedFor = true;
        // Tells the player at most once that the credit is still to come, however many attempts
        // follow.
        const auto letGo = [&] {
            if (std::exchange(isWaitedFor, false)) m_storeParent.PurchaseNotYetCredited(receipt.m_sProductID);
        };

        // The pauses grow from 5 seconds to 10, 20 and 40, and then stay at 60.
        for (double pause = kFirstPause; isNewest(); pause = std::min(2 * pause, kLongestPause)) {
            co_await Until([&backend] { return backend.isReady && backend.isReady(); });
            const Answer<VantorStore::CreditResult> answer;
            backend.credit(
                {receipt.m_sProductID, receipt.m_sTransactionID, receipt.m_sData, receipt.m_sSignature},
                [answer](const VantorStore::CreditResult& result) { answer.Give(result); });
            // The patience is counted anew from each request, not from the start of the purchase.
            const double patienceEnds = Clock::RealTime() + kPatience;
            co_await Until([&] { return answer.IsReady() || Clock::RealTime() >= patienceEnds; });
            if (!answer.IsReady()) letGo();

            // Running out of patience doesn't give up the request: the routine waits on for the
            // same answer instead of sending a second one beside it.
            const VantorStore::CreditResult result = co_await answer;
            // A newer routine may have started during the wait. It asks for itself, so this result
            // is dropped rather than credited twice.
            if (!isNewest()) co_return;
            // The credit comes before the confirmation. If the game stops between the two, the
            // purchase is still open and is handed over again, instead of being closed without its
            // goods.
            if (result.response.Exists()) {
                m_storeParent.CompleteCreditedPurchase(receipt.m_sProductID, receipt.m_bActualPurchase,
                                                       result.response);
                m_controller->ConfirmPurchase(receipt.m_sTransactionID);
                m_storeParent.TransactionComplete(receipt);
                co_return;
            }
            // A refusal is final, so it is confirmed too; otherwise the purchase would return at
            // each set-up. A player who was already let go isn't shown a failure.
            if (result.isRefused) {
                m_controller->ConfirmPurchase(receipt.m_sTransactionID);
                if (isWaitedFor) PurchaseFailed("Refused");
                co_return;
            }
            // Neither credited nor refused: the player is let go, and the next attempt follows
            // after the pause.
            letGo();
            co_await RealSeconds(pause);
        }
    }

    void OnPurchaseFailed(LocalStore::FailureReason reason) override {
        VantorCore::Log("VantorStore[DeviceIAP]: Purchase Failed error = " + NameOf(reason));
        // Cancelling isn't treated as a failure: it reaches the parent through
        // PurchaseIsCancelled, the other reasons through PurchaseHasFailed.
        if (reason != LocalStore::FailureReason::UserCancelled) return PurchaseFailed(NameOf(reason));
        VantorCore::Log("VantorStore: PurchaseCancelled: " + NameOf(reason));
        IsWaitingForPurchaseToComplete = false;
        m_storeParent.PurchaseIsCancelled();
    }

    void PurchaseFailed(const std::string& error) {
        VantorCore::Log("VantorStore: PurchaseFailed: " + error);
        IsWaitingForPurchaseToComplete = false;
        m_storeParent.PurchaseHasFailed();
    }

    const Ref<LocalStore> m_controller;
    // Entries are kept after crediting. If one were removed, counting would begin at 1 again, and
    // an old routine could take itself for the newest.
    TextMap<int32_t> m_creditTurns;  // how often each transaction was handed over
};

// Answers by itself after short waits. It makes no receipts, so nothing is credited.
class EditorStoreStrategy : public IStoreStrategy {
public:
    using IStoreStrategy::IStoreStrategy;

    bool AddProduct(const Shared<Product>& product) override {
        Log("Attempting to add product " + product->m_sProductIdentifier);
        if (!IStoreStrategy::AddProduct(product)) return false;
        // No listing will bring details here, so the product is reported as set up as soon as it
        // is added.
        m_storeParent.ProductSetup(product->m_sProductIdentifier);
        return true;
    }
    void RequestProducts(bool) override {
        Log("Requesting products");
        m_storeParent.Start(ListProducts());
    }
    // An unknown product isn't refused here; Purchase reports it as failed after its wait.
    bool StartPurchase(const std::string& productId) override {
        m_storeParent.Start(Purchase(productId));
        return true;
    }
    void RestorePurchases() override { m_storeParent.Start(Restore()); }
    // No purchase stays open in this store, so a call throws, and FinalisePendingPurchase ends in
    // the same error.
    void FinishPendingTransactions() override { throw Error("The editor store has no pending transactions"); }
    void FinalisePendingPurchase(const std::string&) override { FinishPendingTransactions(); }

private:
    Routine ListProducts() {
        WaitingForProductList = true;
        co_await Seconds(Random::Effects().Index(2) + 1);
        for (const auto& [id, product] : m_storeProducts) product->m_available = k_eAvailable;
        WaitingForProductList = false;
        HasProductList = true;
        m_storeParent.StoreSetup();
    }

    Routine Purchase(std::string productId) {
        Log("Starting purchase for product " + productId);
        m_storeParent.PurchaseStart(productId);
        co_await Seconds(Random::Effects().Index(2));
        // Looked up only after the wait, as the product may have been removed meanwhile.
        if (const Shared<Product> product = m_storeParent.GetProduct(productId)) {
            product->m_bHasBeenPurchased = true;
            m_storeParent.PurchaseComplete(productId, true);
        } else {
            Log("Purchase failed. Product " + productId + " doesn't exist.");
            m_storeParent.PurchaseHasFailed();
        }
    }

    Routine Restore() {
        m_storeParent.RestoreStarted();
        co_await Seconds(1);
        bool hasAny = false;
        // Goes through a copy, since PurchaseComplete runs code outside this class, and a change
        // to m_storeProducts would upset the loop.
        for (const auto& [id, product] : VantorStore::Products(m_storeProducts)) {
            if (product->m_bIsConsumable) continue;
            hasAny = true;
            Log("Restoring IAP " + id);
            // False marks this as no actual sale, unlike in Purchase. Whether the product was ever
            // bought isn't asked.
            m_storeParent.PurchaseComplete(id, false);
        }
        if (!hasAny) Log("There aren't any non-consumable IAPs to restore.");
    }

    void Log(const std::string& message) const {
        if (m_storeParent.VerboseLogging) Debug::Log("VantorStore[Editor] {0}", message);
    }
};

}  // namespace

std::unique_ptr<IStoreStrategy> MakeDeviceIAPStrategy(VantorStore& parent) {
    return std::make_unique<DeviceIAPStrategy>(parent);
}
std::unique_ptr<IStoreStrategy> MakeEditorStoreStrategy(VantorStore& parent) {
    return std::make_unique<EditorStoreStrategy>(parent);
}

// "USD4.99" gives "USD" and "4,99 €" gives " €", with its space. A text without digits, or with
// nothing around them, such as "5", gives the code.
std::string CurrencySymbolOf(const std::string& formattedPrice, const std::string& currencyCode) {
    std::optional<size_t> firstDigit;
    size_t afterLastDigit = 0;
    for (std::string_view rest = formattedPrice; !rest.empty();) {
        // Positions are in bytes, taken before TakeCharacter shortens the rest, so a symbol of
        // several bytes before the digits stays whole.
        const size_t at = formattedPrice.size() - rest.size();
        if (!CharExtentions::IsDigit(TakeCharacter(rest))) continue;
        if (!firstDigit) firstDigit = at;
        // Moves on with each digit, so separators inside the number don't end it: in "4,99 €" it
        // goes from 1 to 3 to 4.
        afterLastDigit = formattedPrice.size() - rest.size();
    }
    if (!firstDigit) return currencyCode;
    if (*firstDigit > 0) return formattedPrice.substr(0, *firstDigit);
    return afterLastDigit < formattedPrice.size() ? formattedPrice.substr(afterLastDigit) : currencyCode;
}

}  // namespace torvex::game

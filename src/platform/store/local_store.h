// Takes the place of a phone's purchase service: it asks the player on a sheet and talks to the store in the local
// backend. The listener is always called in a later frame.
#pragma once

#include "engine/engine.h"
#include "platform/data/store_records.h"

namespace torvex {
class Label;
}

namespace torvex::game {

class LocalStore : public Component {
    REGISTERED(LocalStore)
public:
    NESTED_ENUM(FailureReason, int32_t, UserCancelled, ProductUnavailable, PaymentDeclined,
                ExistingPurchasePending, PurchasingUnavailable)
    enum class Result : uint8_t {
        Complete,
        Pending
    };  // a pending purchase is handed over again at the next start

    struct Purchase {
        std::string productId, transactionId;
        std::string receipt;  // JSON whose "Payload" is JSON again, with "json" and "signature"
    };
    struct Listener {
        virtual void OnInitialized(const std::vector<StoreListing>& listings) = 0;
        virtual void OnInitializeFailed(const std::string& reason) = 0;
        virtual Result OnProcessPurchase(const Purchase& purchase) = 0;
        virtual void OnPurchaseDeferred(const std::string& productId) = 0;
        virtual void OnPurchaseFailed(FailureReason reason) = 0;

    protected:
        ~Listener() = default;
    };

    // Lists the products, then hands over what is still open. Waits while the store can't be reached.
    void Initialize(Listener& listener);
    void InitiatePurchase(const std::string& productId) { Start(Sell(productId)); }
    void ConfirmPurchase(const std::string& transactionId);

private:
    Routine Connect();
    Routine HandOverOpenPurchases();
    Routine Sell(std::string productId);
    void HandOver(const StorePurchase& purchase);

    Listener* m_listener = nullptr;
    std::vector<StoreListing> m_listings;
    bool m_isSelling = false;
};

// The store's question before a purchase, in front of everything.
class StoreSheet : public Component {
    REGISTERED(StoreSheet)
public:
    enum class Choice : uint8_t { Cancel, Buy, PayLater };
    static Answer<Choice> Ask(const StoreListing& listing);

    void OnUpdate() override;
    void OnBuy() { Close(Choice::Buy); }
    void OnPayLater() { Close(Choice::PayLater); }
    void OnCancel() { Close(Choice::Cancel); }

private:
    void Close(Choice choice);

    Ref<Label> m_product, m_price;
    Ref<Node> m_payLater;  // for developers only
    Answer<Choice> m_choice;
};

}  // namespace torvex::game

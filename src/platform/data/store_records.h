// What the game and the local store say to each other, and the catalogue that both read.
#pragma once

#include "core/registry.h"

namespace torvex::game {

// A row of StoreProducts.csv.
struct StoreProductRow {
    REGISTERED_VALUE(StoreProductRow)
    std::string id;
    std::string item;  // a currency, or "Car", "Fuel", "SuperBoost", "TorvexPass", "SmashEntry"
    int32_t quantity = 0, tier = 0;
    bool consumable = true;
    std::string price;  // in US dollars
    std::string image, en, de;
};

struct StorePaths {
    static constexpr const char *kProducts = "store/products", *kBuy = "store/buy", *kOpen = "store/open",
                                *kConfirm = "store/confirm";
};

struct StoreProductsRequest {
    REGISTERED_VALUE(StoreProductsRequest)
    std::string deviceId, country;
    std::optional<std::string> language;
};
struct StoreListing {
    REGISTERED_VALUE(StoreListing)
    std::string productId, title, formattedPrice, currencyCode;
    double price = 0;
    bool isOwned = false;
};
struct StoreProductsResponse : Record {
    REGISTERED(StoreProductsResponse)
public:
    std::vector<StoreListing> products;
};

ENUM(PurchaseState, int32_t, Deferred, Sold, Credited, Confirmed, Refunded)

struct StoreBuyRequest {
    REGISTERED_VALUE(StoreBuyRequest)
    std::string deviceId, productId;
    std::optional<bool> payLater;
};
struct StorePurchase : Record {
    REGISTERED(StorePurchase)
public:
    std::string productId, transactionId;
    std::string purchaseData, signature;  // empty until it is paid
    PurchaseState state = PurchaseState::Sold;
};

struct StoreOpenRequest {
    REGISTERED_VALUE(StoreOpenRequest)
    std::string deviceId;
};
struct StoreOpenResponse : Record {
    REGISTERED(StoreOpenResponse)
public:
    List<Shared<StorePurchase>> purchases;  // all that were not confirmed
};

// Closes a purchase. One that was not credited costs nothing.
struct StoreConfirmRequest {
    REGISTERED_VALUE(StoreConfirmRequest)
    std::string deviceId, transactionId;
};
struct StoreConfirmResponse : Record {
    REGISTERED(StoreConfirmResponse)
};

struct StoreCreditRequest {
    REGISTERED_VALUE(StoreCreditRequest)
    std::string productId, transactionId, purchaseData, signature;
};

}  // namespace torvex::game

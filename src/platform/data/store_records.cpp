/*
 * Ties keys to the members of the catalogue rows and of the store's requests and answers. The
 * transactionId of a StorePurchase comes back in the credit and confirm requests, which is how
 * they name the purchase they mean.
 */
#include "platform/data/store_records.h"

namespace torvex::game {

DESCRIBE_VALUE(StoreProductRow) {
    KEYS("id", id, "item", item, "quantity", quantity, "tier", tier, "consumable", consumable, "price", price,
         "image", image, "en", en, "de", de);
}
DESCRIBE_VALUE(StoreProductsRequest) { KEYS("deviceId", deviceId, "country", country, "language", language); }
DESCRIBE_VALUE(StoreListing) {
    KEYS("productId", productId, "title", title, "formattedPrice", formattedPrice, "currencyCode",
         currencyCode, "price", price, "isOwned", isOwned);
}
DESCRIBE(StoreProductsResponse, Record) { KEYS("products", products); }
DESCRIBE_VALUE(StoreBuyRequest) { KEYS("deviceId", deviceId, "productId", productId, "payLater", payLater); }
DESCRIBE(StorePurchase, Record) {
    KEYS("productId", productId, "transactionId", transactionId, "purchaseData", purchaseData, "signature",
         signature, "state", state);
}
DESCRIBE_VALUE(StoreOpenRequest) { KEYS("deviceId", deviceId); }
DESCRIBE(StoreOpenResponse, Record) { KEYS("purchases", purchases); }
DESCRIBE_VALUE(StoreConfirmRequest) { KEYS("deviceId", deviceId, "transactionId", transactionId); }
// Has no keys: the arrival of the answer is all it tells.
DESCRIBE(StoreConfirmResponse, Record) {}
// Repeats the fields of StorePurchase except its state, so the proof of payment travels with the
// ids.
DESCRIBE_VALUE(StoreCreditRequest) {
    KEYS("productId", productId, "transactionId", transactionId, "purchaseData", purchaseData, "signature",
         signature);
}

}  // namespace torvex::game

/*
 * Offers a list of test products for purchase and shows what has been bought. StoreTester creates
 * the store, hands it the products and then requests the product list; the dropdown and m_products
 * share one order, so the chosen index finds the product. PurchaseList lists earlier purchases
 * once the store is set up, and adds later ones as PurchaseComplete arrives. Its m_listed ids link
 * the two paths and keep a lasting product from being listed twice.
 */
#include "tools/platform/store_testers.h"

namespace torvex::game {

DESCRIBE_VALUE(StoreTester::TestProduct) {
    FIELDS(m_sProductIdentifier, m_sReferencePrice, m_sTitle, m_sPrice, m_sCurrencySymbol, m_bIsConsumable);
}
DESCRIBE(StoreTester, Component) {
    FIELDS(m_productDropdown, m_products);
    OPERATIONS(MakePurchase, RestorePurchases);
}

void StoreTester::OnStart() {
    // Has to come first: it creates the store that Get() relies on in the loop below.
    ListenToStore();
    std::vector<std::string> options;
    for (const TestProduct& listed : m_products) {
        const auto product = Make<VantorStore::Product>();
        product->m_sProductIdentifier = listed.m_sProductIdentifier;
        product->m_sReferencePrice = listed.m_sReferencePrice;
        product->m_sTitle = listed.m_sTitle;
        product->m_sPrice = listed.m_sPrice;
        product->m_sCurrencySymbol = listed.m_sCurrencySymbol;
        product->m_bIsConsumable = listed.m_bIsConsumable;
        VantorStore::Get()->AddProduct(product);
        options.push_back(listed.m_sProductIdentifier);
    }
    m_productDropdown->SetOptions(std::move(options));
    VantorStore::Get()->RequestProductList(false);
}

// The handlers capture nothing, so they don't depend on this component staying alive. Their tokens
// are dropped, so nothing here takes them off again.
void StoreTester::ListenToStore() {
    VantorStore& store = *VantorStore::Create();
    store.StoreSetup.Add([] { Debug::Log("Store ready"); });
    store.ProductSetup.Add([](const std::string& id) { Debug::Log("Product id {0} ready.", id); });
    store.PurchaseStart.Add([](const std::string& id) { Debug::Log("Purchase Start for product {0}", id); });
    store.PurchaseComplete.Add([](const std::string& id, bool isSale) {
        Debug::Log("Purchase Complete for product {0} is sale {1}", id, isSale);
    });
    store.PurchaseHasFailed.Add([] { Debug::Log("Purchase Failed"); });
    store.PurchaseIsCancelled.Add([] { Debug::Log("Purchased Cancelled"); });
    store.RestoreStarted.Add([] { Debug::Log("Restore started"); });
    store.RestoreFailed.Add([] { Debug::LogError("Restore failed"); });
}

void StoreTester::MakePurchase() {
    const auto index = static_cast<size_t>(m_productDropdown->Chosen());
    // The index holds because OnStart adds one option for each product, in the same order. With an
    // index outside the list, at() throws instead of buying something else.
    VantorStore::Get()->StartPurchaseStoreProduct(m_products.at(index).m_sProductIdentifier);
}

// ---------------------------------------------------------------- what was bought

DESCRIBE(PurchaseList, Component) { FIELDS(m_entryPrefab, m_contentObject); }

void PurchaseList::OnEnable() {
    VantorStore& store = *VantorStore::Get();
    m_purchaseComplete = store.PurchaseComplete.Add(this, &PurchaseList::OnPurchaseComplete);
    // If setup is already done, the list is filled at once instead of waiting for a signal that
    // may have passed.
    if (store.IsStoreSetup())
        CreatePreviousPurchaseList();
    else
        m_storeSetup = store.StoreSetup.Add(this, &PurchaseList::OnStoreSetup);
}

void PurchaseList::OnDisable() {
    // The store may be gone before this component is, and then there is nothing left to
    // unsubscribe from.
    if (!VantorStore::Exists()) return;
    VantorStore::Get()->PurchaseComplete.Remove(m_purchaseComplete);
    VantorStore::Get()->StoreSetup.Remove(m_storeSetup);
}

void PurchaseList::OnStoreSetup() {
    CreatePreviousPurchaseList();
    VantorStore::Get()->StoreSetup.Remove(m_storeSetup);
}

void PurchaseList::CreatePreviousPurchaseList() {
    Debug::Log("[PurchaseList] - Creating a list of previously purchased items");
    // Entries and m_listed outlive a disable, so enabling the screen again adds only the ids that
    // aren't there yet.
    for (const auto& [id, product] : VantorStore::Get()->GetProductList())
        if (product->m_bHasBeenPurchased && !m_listed.contains(id)) CreateEntry(*product);
}

void PurchaseList::OnPurchaseComplete(const std::string& id, bool /*isSale*/) {
    Debug::Log("[PurchaseList] - Purchase complete, Attempting to add to purchase list");
    const Shared<VantorStore::Product> product = VantorStore::Get()->GetProduct(id);
    if (!product) return Debug::Log("[PurchaseList] - Unable to find product id in cache");
    // A consumable bought twice gets two entries, though its id is in the set once. Any other
    // product gets a single entry.
    if (product->m_bIsConsumable || !m_listed.contains(id))
        CreateEntry(*product);  // restored ones come again
}

void PurchaseList::CreateEntry(const VantorStore::Product& product) {
    m_listed.insert(product.m_sProductIdentifier);
    const auto entry = InstantiateAs<PurchaseEntry>(m_entryPrefab, m_contentObject);
    entry->Name = product.m_sTitle;
    entry->Price = product.m_sPrice;
    entry->CurrencyType = product.m_sCurrencySymbol;
}

DESCRIBE(PurchaseEntry, Component) { FIELDS(m_nameText, m_priceText); }

// The labels are written just here, so CreateEntry has to fill the three strings before this runs.
void PurchaseEntry::OnStart() {
    SetText(m_nameText, Name);
    SetText(m_priceText, CurrencyType + Price);
}

}  // namespace torvex::game

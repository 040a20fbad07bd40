/*
 * Offers packs of currency in the shop's tab and in the popup for a missing amount, and announces
 * a sale of gold. PacksOf turns the store's products into offers; both sellers show these as
 * tiles, and a tap on one comes back to StartIAPPurchase, which sets the context for analytics
 * before the base class buys. Each seller keeps in m_showsSale whether it was last drawn for a
 * sale, and draws itself again when OnUpdate finds that this no longer holds. The popup also
 * counts down the missing amount by the packs bought, and closes once it is covered.
 */
#include "ui/shop/currency_packs.h"

#include "core/events/game_event_codes.h"
#include "core/time_text.h"
#include "engine/uikit/scroll_view.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/base/game_live_config_manager.h"
#include "game/data/races/race_database.h"
#include "game/entry/race_facts.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/frontend.h"
#include "game/player/user_tier_manager.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/kit/elements.h"
#include "ui/kit/frame.h"
#include "ui/kit/palette.h"
#include "ui/kit/screen_sample.h"
#include "ui/main/destinations.h"

namespace torvex::game {
namespace {

bool IsGoldOnSale() { return Game::LiveConfigManager()->IsGoldOnSale(); }
constexpr const char* kSaleEnding = "_offer";  // of a pack's cheaper twin
bool IsSalePack(const std::string& productId) { return productId.ends_with(kSaleEnding); }
bool IsKey(Currency::Type type) {
    // Rests on the order of the enumeration: whatever lies between GoldKey and FusionKey counts as
    // a key.
    return type >= Currency::Type::GoldKey && type <= Currency::Type::FusionKey;
}

// The change of the balance comes later, and is reported with this.
void SetPurchaseContext(const std::string& productId) {
    const auto reward = IAPManager::GetIAPReward(productId);
    // A product without a known reward leaves the context as it was.
    if (!reward) return;
    const Currency::Type currency = Currency::GetCurrencyType(reward->currency);
    const bool isSale = currency == Currency::Type::Gold && IsSalePack(productId);
    const IAPManager& store = *IAPManager::Get();
    // The category depends on the pack's place, so the search must use the list that the pack
    // belongs to. Currencies other than gold are looked for among the cash packs.
    const IAPManager::IAPs& packs = isSale                             ? store.GoldSaleIAPProducts()
                                    : currency == Currency::Type::Gold ? store.GoldIAPProducts()
                                                                       : store.CashIAPProducts();
    const auto pack =
        std::ranges::find(packs, productId, [](const auto& one) { return one->m_sProductIdentifier; });
    // The third pack of its list gives 2, and one that isn't in the list gives -1.
    const auto category = Analytics::CurrencyContextCategoryForCurrencyType(
        currency, pack == packs.end() ? -1 : static_cast<int>(pack - packs.begin()), isSale);
    if (category != Analytics::CurrencyContextCategory::None)
        Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::Shop, category, "", productId);
}

}  // namespace

DESCRIBE(ShopCurrencyContainer, InstanceContainerBase) { FIELDS(m_currency); }
DESCRIBE(ShopCurrencyOverlay, VantorScreenBase) {
    FIELDS(m_storeUnavailablePanel, m_currencyContainers, m_scrollView, m_goldSaleBannerContainer,
           m_goldSaleBannerText);
}
DESCRIBE(MiniShopPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_storeUnavailablePanel, m_title, m_icon, m_missing, m_howToWin, m_frameColour,
           m_shopButton, m_tiles, m_easyMoneyHint, m_easyMoney);
    OPERATIONS(OnShopClicked);
}
DESCRIBE(GoldSaleOfferPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_christmasDecorations);
    OPERATIONS(OnSeeOffersPressed);
}

std::vector<PackOffer> PacksOf(Currency::Type currency) {
    // Without a store manager there are no offers, and the callers then hide their rows or show no
    // tiles.
    if (!IAPManager::Exists()) return {};
    IAPManager::IAPs regular, sale;
    // Keeps the products that are meant for the store, hold a positive quantity and give this
    // currency, with the sale's twins put aside.
    for (const auto& product : IAPManager::Get()->m_IAPProducts)
        if (product->m_bShowInStore && product->m_nQuantity > 0 && product->m_sGameItem == NameOf(currency))
            (IsSalePack(product->m_sProductIdentifier) ? sale : regular).push_back(product);
    // Smallest first. MiniShopPopup relies on this order to find the pack that covers a gap and to
    // take the last one as the largest.
    std::ranges::stable_sort(regular, {}, [](const auto& pack) { return pack->m_nQuantity; });

    std::vector<PackOffer> offers;
    const bool isSale = currency == Currency::Type::Gold && IsGoldOnSale();
    for (const auto& pack : regular) {
        // The twin is found by its identifier: a pack "gold_1" would match "gold_1_offer".
        const auto cheaper = std::ranges::find(sale, pack->m_sProductIdentifier + kSaleEnding,
                                               [](const auto& one) { return one->m_sProductIdentifier; });
        // Outside a sale each regular pack stands alone. During one the twin is offered with its
        // regular pack beside it, and a pack without a twin is left out: of two packs with one
        // twin between them, a single offer remains. Only gold can be on sale.
        if (!isSale)
            offers.push_back({pack});
        else if (cheaper != sale.end())
            offers.push_back({*cheaper, pack});
    }
    return offers;
}

// ---------------------------------------------------------------- the tab

void ShopCurrencyContainer::RefreshData(StoreItem::Purchase purchase) {
    m_purchase = std::move(purchase);
    m_packs = PacksOf(m_currency);
    GetNode()->SetActive(HasPacks());
    // Must follow the change of m_packs, since OnItemInstantiated looks each tile's offer up there
    // by index.
    RefreshItems(m_packs);
}

void ShopCurrencyContainer::OnItemInstantiated(const Ref<StoreItem>& item, int index) {
    // Of several packs with the same largest quantity this finds the first. The test below
    // compares addresses, not quantities, so just one tile is marked, and the offer must be taken
    // by reference.
    const auto best =
        std::ranges::max_element(m_packs, {}, [](const PackOffer& one) { return one.pack->m_nQuantity; });
    const PackOffer& offer = m_packs[static_cast<size_t>(index)];
    item->Init(m_purchase, *offer.pack,
               &offer == &*best ? StoreItem::Marker::BestValue : StoreItem::Marker::None, true,
               offer.regularPack);
}

void ShopCurrencyOverlay::OnWillTransitionIn() {
    ShopIAPOverlay::OnWillTransitionIn();
    // The node may have been hidden by UpdateStoreItems when there were no tiles, so the search
    // has to include inactive ones.
    m_scrollView->FindInChildren<ScrollView>(Inactive::Too)->SetOffset(Vector2(0));
    SubscribeTo(GameEventCode::Shop_GoldOfferDatesChanged,
                [this] { UpdateStoreItems(IAPManager::IsStoreAvailable()); });
}

void ShopCurrencyOverlay::UpdateStoreItems(bool isStoreAvailable) {
    // Remembers what the tab is being drawn for; OnUpdate compares the sale's current state with
    // it.
    m_showsSale = IsGoldOnSale();
    bool hasTiles = false;
    // Without the store the rows aren't touched, as hasTiles stays false and the whole list is
    // hidden.
    if (isStoreAvailable)
        for (const Ref<ShopCurrencyContainer>& row : m_currencyContainers) {
            row->RefreshData([this](const std::string& productId) { StartIAPPurchase(productId); });
            hasTiles |= row->HasPacks();
        }
    SetActive(m_scrollView, hasTiles);
    SetActive(m_goldSaleBannerContainer, m_showsSale);
    // Fills the banner at once instead of leaving an old text for up to a second.
    UpdateSaleCountdown();
}

void ShopCurrencyOverlay::OnUpdate() {
    if (!IsOpen()) return;
    // Catches a sale that starts or ends by the clock, with no event. It runs before the
    // countdown, so m_showsSale is up to date when the sale's period is read.
    if (m_showsSale != IsGoldOnSale()) UpdateStoreItems(IAPManager::IsStoreAvailable());
    if (Clock::RealTime() >= m_nextCountdownTime) UpdateSaleCountdown();
}

void ShopCurrencyOverlay::UpdateSaleCountdown() {
    // Moved on even without a sale, so that the work is done about once a second and not in each
    // frame.
    m_nextCountdownTime = Clock::RealTime() + 1;
    if (m_showsSale)
        SetText(m_goldSaleBannerText,
                ToLongString(Game::LiveConfigManager()->GoldSalePeriod()->End - Game::ServerUtcDateTime()));
}

void ShopCurrencyOverlay::StartIAPPurchase(const std::string& productId) {
    // Has to come before the purchase, because the context must be in place when the balance
    // changes.
    SetPurchaseContext(productId);
    ShopIAPOverlay::StartIAPPurchase(productId);
}

void ShopCurrencyOverlay::OnIAPPurchaseComplete(const std::string& productId) {
    if (const auto reward = IAPManager::GetIAPReward(productId))
        Currency::PlayCurrencySound(Currency::GetCurrencyType(reward->currency));
}

// ---------------------------------------------------------------- the shortfall

Currency::Type MiniShopPopup::WantedCurrency() const {
    return m_popupData ? Currency::GetCurrencyType(m_popupData->m_currency) : Currency::Type::None;
}

void MiniShopPopup::RefreshContent(const Value& payload) {
    // Any other payload leaves the popup as it is.
    if (!payload.Is<List<Value>>()) return;
    IAPSeller::RefreshContent(payload);
    SetActive(m_shopButton, Frontend::Exists());  // there is no shop on a track
    // Everything below needs to know the currency and the amount.
    if (!m_popupData) return;

    const Currency::Type currency = WantedCurrency();
    // An unsupported currency is logged and leaves the title alone, but the rest of the popup is
    // still filled.
    if (currency == Currency::Type::Cash || currency == Currency::Type::Gold || IsKey(currency))
        SetText(m_title,
                Localise(IsKey(currency)                    ? LocalisationKeys::MINI_SHOP_KEYS_TITLE
                         : currency == Currency::Type::Gold ? LocalisationKeys::MINI_SHOP_GOLD_TITLE
                                                            : LocalisationKeys::MINI_SHOP_CASH_TITLE));
    else
        Debug::LogError("MiniShopPopup:RefreshContent - cannot buy currency " + NameOf(currency));
    SetSprite(m_icon, SpritesPalette::GetCurrencySprite(currency));
    // Only keys have a hint on how to win them; for the others the text is cleared, as the popup
    // may have shown keys before.
    SetText(m_howToWin, IsKey(currency) ? Localise(Data::HowToWin(currency)) : "");
    ShowShortfall();
    ShowEasyMoney();
}

// Racing closes most gaps, too.
void MiniShopPopup::ShowEasyMoney() {
    // A tier of 0 or less means no race to look up, so there is no reward and the hint is hidden.
    const int32_t tier = Game::UserTierManager()->CurrentCampaignTier();
    const auto race = tier > 0 ? MapRace(CarClass::Road, tier, RaceEventType::EasyMoney, MapSlotIndex::None,
                                         {}, Game::UserCarManager()->CalculateSelectedUserCarPP())
                                     ->RaceEvent()
                               : nullptr;
    const auto reward = race ? RaceEventsDatabase::GetRewardByGUID(race->RewardID) : nullptr;
    // The race pays cash, so it is suggested only to a player who lacks cash, and only when its
    // reward is known.
    const bool isShown = WantedCurrency() == Currency::Type::Cash && reward;
    SetActive(m_easyMoneyHint, isShown);
    if (isShown && m_easyMoney) m_easyMoney->Show(Currency::Type::Cash, reward->m_cashForWin);
}

void MiniShopPopup::ShowShortfall() {
    // Reads m_popupData without a test, so callers must have made sure that there is one.
    SetActive(m_missing, m_popupData->m_missingAmount > 0);
    if (m_missing) m_missing->Show(WantedCurrency(), m_popupData->m_missingAmount);
}

void MiniShopPopup::OnWillTransitionIn() {
    IAPSeller::OnWillTransitionIn();
    SubscribeTo(GameEventCode::Shop_GoldOfferDatesChanged,
                [this] { UpdateStoreItems(IAPManager::IsStoreAvailable()); });
}

void MiniShopPopup::OnUpdate() {
    if (IsOpen() && m_showsSale != IsGoldOnSale()) UpdateStoreItems(IAPManager::IsStoreAvailable());
}

int MiniShopPopup::GetFirstIndex(const std::vector<int32_t>& quantities, int32_t target, int slots) {
    // Finds the first pack that covers the target, then moves back if too few follow to fill the
    // slots. With 100, 250, 600, 1300 and 3000 in 3 slots, a target of 200 starts at index 1 and
    // one of 3000 at index 2, not 4. With fewer packs than slots the difference is negative and
    // the result is 0. The quantities must be in ascending order.
    const auto covering = std::ranges::lower_bound(quantities, target) - quantities.begin();
    return static_cast<int>(std::max<ptrdiff_t>(std::min(covering, std::ssize(quantities) - slots), 0));
}

void MiniShopPopup::UpdateStoreItems(bool isStoreAvailable) {
    m_showsSale = IsGoldOnSale();
    const Currency::Type currency = WantedCurrency();
    if (m_frameColour)
        m_frameColour->SetColour(m_showsSale && currency == Currency::Type::Gold
                                     ? Palette::GetColour(Palette::Key::ShopHighlight)
                                     : Palette::GetCurrencyColour(currency));

    std::vector<PackOffer> packs = isStoreAvailable ? PacksOf(currency) : std::vector<PackOffer>();
    std::vector<int32_t> quantities;
    for (const PackOffer& offer : packs) quantities.push_back(offer.pack->m_nQuantity);
    // Taken before the list is cut, so that the mark goes to the largest pack of all and not
    // merely the largest shown. If that one is cut off, no tile is marked.
    const auto largest = packs.empty() ? nullptr : packs.back().pack;
    const int first = GetFirstIndex(quantities, m_popupData ? m_popupData->m_missingAmount : 0,
                                    static_cast<int>(m_tiles.size()));
    // GetFirstIndex never returns more than the number of packs, so this stays in range for an
    // empty list too.
    packs.erase(packs.begin(), packs.begin() + first);
    // Drops what is left beyond the last tile.
    packs.resize(std::min(packs.size(), m_tiles.size()));

    FillRows(m_tiles, packs, [&](StoreItem& tile, const PackOffer& offer) {
        tile.Init([this](const std::string& productId) { StartIAPPurchase(productId); }, *offer.pack,
                  offer.pack == largest ? StoreItem::Marker::BestValue : StoreItem::Marker::None, true,
                  offer.regularPack);
    });
}

void MiniShopPopup::StartIAPPurchase(const std::string& productId) {
    SetPurchaseContext(productId);
    IAPSeller::StartIAPPurchase(productId);
}

// The balance hasn't changed yet, so it counts by the pack.
void MiniShopPopup::OnIAPPurchaseComplete(const std::string& productId) {
    const auto reward = IAPManager::GetIAPReward(productId);
    // A pack of another currency doesn't close the gap, so it changes nothing here.
    if (!reward || !m_popupData || reward->currency != m_popupData->m_currency) return;

    Currency::PlayCurrencySound(WantedCurrency());
    // With 24,000 missing, a pack of 10,000 leaves 14,000 and the popup stays open; a further pack
    // of 15,000 covers that and closes it.
    if (reward->quantity >= m_popupData->m_missingAmount) return Close();
    m_popupData->m_missingAmount -= reward->quantity;
    ShowShortfall();
}

void MiniShopPopup::OnShopClicked() {
    // Taken before the popups are closed, because it is read from this popup's own data and still
    // needed afterwards.
    const Currency::Type currency = WantedCurrency();
    if (currency != Currency::Type::Cash && currency != Currency::Type::Gold && !IsKey(currency)) return;
    Navigation::CloseAllPopups();  // also the one that wanted the money
    // Keys are sold under another tab than cash and gold.
    GoToShop(IsKey(currency) ? OverlayNames::ShopLootOverlay : OverlayNames::ShopCurrencyOverlay);
}

// ---------------------------------------------------------------- the announcement of a sale

bool GoldSaleOfferPopup::SeenGoldSalePopup(const std::string& periodStart) {
    // Compares the start of the sale rather than a plain flag, so a later sale with another start
    // counts as unseen.
    return VantorPlayerPrefs::HasKey(kGoldSaleSeenPlayerPrefkey) &&
           VantorPlayerPrefs::GetString(kGoldSaleSeenPlayerPrefkey) == periodStart;
}

void GoldSaleOfferPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    SetActive(m_christmasDecorations, IsChristmas());
}

void GoldSaleOfferPopup::OnHasTransitionedIn() {
    BlurredPopupBase::OnHasTransitionedIn();
    // Written only once the popup has fully come in, and replaces the start of the sale before.
    // SeenGoldSalePopup compares text, so its caller must pass the start in this same format.
    VantorPlayerPrefs::SetString(kGoldSaleSeenPlayerPrefkey,
                                 ToIso8601(Game::LiveConfigManager()->GoldSalePeriod()->Start));
}

void GoldSaleOfferPopup::OnSeeOffersPressed() {
    Close();
    GoToShop(OverlayNames::ShopCurrencyOverlay);
}

namespace {

// The three take different ways through RefreshContent: each has its own title, only cash can
// bring the hint of a race, and only keys fill the text on how to win them.
const ScreenSample kSamples[] = {
    ScreenSample({.name = PopupNames::MiniShopPopup,
                  .open = [] { MiniShopPopupData::Show(Currency::Type::Cash, 24'000); }}),
    ScreenSample({.name = PopupNames::MiniShopPopup,
                  .variant = "gold",
                  .open = [] { MiniShopPopupData::Show(Currency::Type::Gold, 450); }}),
    ScreenSample({.name = PopupNames::MiniShopPopup,
                  .variant = "keys",
                  .open = [] { MiniShopPopupData::Show(Currency::Type::SilverKey, 3); }}),
};

}  // namespace

}  // namespace torvex::game

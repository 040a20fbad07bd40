/*
 * Shows what the player owns and needs of upgrade resources, and sells what is lacking for gold.
 * NeedOf reads the owned amount at the moment of the call, so the cells and popups ask it again
 * instead of trusting older figures. GetResourcesPopup holds the layout and purchase for a single
 * resource; ResourceInfoPopup builds on it with its own amount and a list of events. Every
 * purchase first passes HasEnoughOrOfferMore. If that returns false the popup stays open,
 * otherwise it buys and closes.
 */
#include "ui/upgrade/resource_popups.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "game/garage/part_upgrade.h"
#include "game/popups/splash_screen_data.h"
#include "ui/kit/elements.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/rewards/item_icons.h"
#include "ui/upgrade/augment_list.h"
#include "ui/upgrade/purchases.h"
#include "ui/upgrade/resource_race_list.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;
using Availability = UnpurchasableShopItemAvailability;

// A null resource counts as none owned. The result is a snapshot and goes stale with the next
// purchase.
ResourceNeed NeedOf(const Shared<UpgradeResourcesData>& resource, int32_t needed) {
    return {resource, needed, resource ? Game::UserResourcesManager()->GetResourceAmount(resource->id) : 0};
}

Key SourceLabel(Availability source) {
    // Events have a label of their own, LootCrates and Both share the one for crates, and whatever
    // is left is labelled as coming from races.
    if (source == Availability::Events) return Key::RESOURCE_AVAILABILITY_LABEL_EVENT;
    return source == Availability::LootCrates || source == Availability::Both
               ? Key::RESOURCE_AVAILABILITY_LABEL_CRATES
               : Key::RESOURCE_AVAILABILITY_LABEL_RACE;
}

Key WhereToFind(const UpgradeResourcesData& resource) {
    constexpr int32_t kMasterCategory = 5;
    // The maker is tested first, so its resources get this message whatever their availability
    // says. The key is parsed from text at run time, so the compiler will not notice a
    // misspelling.
    if (resource.manufacturer != Manufacturer::None) return Parse<Key>("RESOURCE_AVAILABILITY_GOLD_MESSAGE");
    switch (resource.unpurchasableshopitemavailability) {
        case Availability::LootCrates: return Key::RESOURCE_AVAILABILITY_CRATES_MESSAGE;
        case Availability::Events: return Key::RESOURCE_AVAILABILITY_EVENTS_MESSAGE;
        // Both lands here too, not with the crates. Among these, category 5 has a message of its
        // own.
        default:
            return resource.category == kMasterCategory ? Key::RESOURCES_STAGE_6_MESSAGE
                                                        : Key::RESOURCE_DROP_INFORMATION;
    }
}

}  // namespace

DESCRIBE(ResourcePopupData, VantorPopupData) {}
DESCRIBE(RequiredResourcesPopupData, VantorPopupData) {}
DESCRIBE(UpgradeScreenResourceItem, Component) {
    FIELDS(m_resourceItem, m_resourceButton, m_nameLabel, m_amountsLabel, m_resourcesNeededLabelColor,
           m_enoughResourcesLabelColor, m_addResourcePanel, m_price, m_unpurchasableLabel);
    OPERATIONS(OnAddResource);
}
DESCRIBE(GetAllRequiredResourcesPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_resourceItems, m_buyButton, m_messageText, m_buyPrice, m_closeButtonText);
    OPERATIONS(OnBuyButtonClicked);
}
DESCRIBE(GetResourcesPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_text, m_resourceItem, m_buyButton, m_goToButton, m_buyPrice, m_goToButtonText,
           m_closeButtonText);
    OPERATIONS(OnBuyButtonClicked, OnGoToButtonClicked);
}
DESCRIBE(ResourceInfoPopup, GetResourcesPopup) { FIELDS(m_resourceName, m_eventScrollRect); }
DESCRIBE(InventoryAddResourcesPopup, VantorScreenBase) {
    FIELDS(m_resource, m_itemManufacturerText, m_price);
    OPERATIONS(OnAddResource);
}

// ---------------------------------------------------------------- a cell

void UpgradeScreenResourceItem::RefreshData(const Guid& resourceId, int32_t amountNeeded) {
    // An id that is not in the catalogue leaves the resource null, and the cell is then shown
    // blank.
    m_need = NeedOf(CarUpgradesDatabase::GetResource(resourceId), amountNeeded);
    const Shared<UpgradeResourcesData>& resource = m_need.resource;
    const bool isShort = resource && m_need.Missing() > 0;
    m_resourceItem->RefreshData(resource);
    SetVisible(m_resourceButton, isShort);
    SetText(m_nameLabel, resource ? DisplayNameOf(*resource) : "");
    // Owned against needed, or against the maximum if nothing is asked for: 12 owned reads "12/30"
    // with 30 needed, and "12/500" with 0 needed and a maximum of 500.
    SetText(m_amountsLabel, resource ? FormatNumber("{0:#,##0}/{1:#,##0}", m_need.owned,
                                                    amountNeeded > 0 ? amountNeeded : resource->maxamount)
                                     : "");
    SetTint(m_amountsLabel, isShort ? m_resourcesNeededLabelColor : m_enoughResourcesLabelColor);
    SetActive(m_addResourcePanel, isShort);
    // isShort is true only with a resource, so it also guards the access behind it.
    SetActive(m_price, isShort && resource->purchasable);
    SetActive(m_unpurchasableLabel, resource && !resource->purchasable);
    // By now the texts are cleared and the panels switched off, so a reused cell keeps nothing of
    // its former resource.
    if (!resource) return;
    // The price is optional in a cell, and Show is called straight on it.
    if (m_price) m_price->Show(Currency::Type::Gold, m_need.GoldForMissing());
    SetText(m_unpurchasableLabel, Localise(SourceLabel(resource->unpurchasableshopitemavailability)));
}

void UpgradeScreenResourceItem::OnAddResource() {
    // A cell that asks for no amount passes false at the end, which opens the popup for
    // information, without a buy button.
    if (m_need.resource)
        Navigation::OpenPopup(PopupNames::ResourceInfoPopup,
                              Make<ResourcePopupData>(m_need.resource, m_need.needed, m_need.needed > 0));
}

// ---------------------------------------------------------------- all that a stage lacks

void GetAllRequiredResourcesPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    RefreshData();
}

// One of them may be bought on its own meanwhile.
void GetAllRequiredResourcesPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    // Runs on any change of resources: what has been covered meanwhile drops out of the list, and
    // the popup closes once nothing is left.
    SubscribeTo(GameEventCode::UserResource_ResourceChanged,
                [this] { Missing().empty() ? Close() : RefreshData(); });
}

// The payload keeps the needs as they were first asked for, and each call compares them with what
// is owned now. Without a payload the result is empty.
std::vector<ResourceNeed> GetAllRequiredResourcesPopup::Missing() const {
    std::vector<ResourceNeed> missing;
    for (const ResourceNeed& asked : m_popupData ? m_popupData->m_needs : std::vector<ResourceNeed>())
        if (const ResourceNeed now = NeedOf(asked.resource, asked.needed); now.Missing() > 0)
            missing.push_back(now);
    return missing;
}

void GetAllRequiredResourcesPopup::RefreshData() {
    if (!m_popupData) return;
    const std::vector<ResourceNeed> missing = Missing();
    // Buying is all or nothing: a single resource that is not for sale removes the buy button for
    // the lot and shows the message in its place.
    const bool canBuy =
        std::ranges::all_of(missing, [](const ResourceNeed& need) { return need.resource->purchasable; });
    FillRows(m_resourceItems, missing, [](UpgradeScreenResourceItem& view, const ResourceNeed& need) {
        view.RefreshData(need.resource->id, need.needed);
    });
    SetActive(m_buyButton, canBuy);
    m_buyPrice->Show(Currency::Type::Gold, GoldForMissing(missing));
    SetActive(m_messageText, !canBuy);
    SetText(m_closeButtonText, Localise(canBuy ? Key::BUTTON_CANCEL : Key::BUTTON_OK));
}

void GetAllRequiredResourcesPopup::OnBuyButtonClicked() {
    const std::vector<ResourceNeed> missing = Missing();
    // Empty covers both a popup without a payload and needs that were met before the click.
    if (missing.empty() || !HasEnoughOrOfferMore(Currency::Type::Gold, GoldForMissing(missing))) return;
    std::vector<Guid> ids;
    std::vector<int32_t> amounts;
    for (const ResourceNeed& need : missing) {
        // The two lists run in parallel: the amount at an index belongs to the id at the same
        // index.
        ids.push_back(need.resource->id);
        amounts.push_back(need.Missing());
    }
    Game::UserResourcesManager()->BuyResources(ids, amounts);
    Close();
}

// ---------------------------------------------------------------- one resource

void GetResourcesPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    if (!HasResource()) return;
    const UpgradeResourcesData& resource = *m_popupData->m_resource;
    const Availability source = resource.unpurchasableshopitemavailability;
    // Buying needs a resource that is for sale and going needs one that is not, so the two buttons
    // never show together. With neither, for example when it is for sale but nothing is lacking,
    // the close button reads OK instead of Cancel.
    const bool canBuy = m_popupData->m_includeBuyButton && resource.purchasable && AmountToBuy() > 0;
    const bool canGo =
        !resource.purchasable && (source == Availability::Events || source == Availability::LootCrates);

    m_resourceItem->RefreshData(resource.id, m_popupData->m_amountNeeded);
    const bool isElsewhere = resource.manufacturer == Manufacturer::None;
    // A resource of no maker that can be bought gets two messages, where it drops and that it is
    // for sale. In every other case WhereToFind picks a single one.
    SetText(m_text, canBuy && isElsewhere ? Localise(Key::RESOURCE_DROP_INFORMATION) + "\n\n" +
                                                Localise(Key::RESOURCE_AVAILABILITY_PURCHASABLE_MESSAGE)
                                          : Localise(WhereToFind(resource)));
    SetActive(m_buyButton, canBuy);
    // Widened before the multiplication, so the total shown does not overflow 32 bits.
    m_buyPrice->Show(Currency::Type::Gold, int64_t{AmountToBuy()} * resource.goldprice);
    SetActive(m_goToButton, canGo);
    SetText(m_goToButtonText,
            Localise(source == Availability::Events ? Key::RESOURCE_AVAILABILITY_EVENTS_BUTTON_MESSAGE
                                                    : Key::RESOURCE_AVAILABILITY_CRATES_BUTTON_MESSAGE));
    SetText(m_closeButtonText, Localise(canBuy || canGo ? Key::BUTTON_CANCEL : Key::BUTTON_OK));
}

void GetResourcesPopup::OnBuyButtonClicked() {
    // Worked out again at the click, since the amount may have changed since the popup was filled.
    // Below 1 there is nothing to buy.
    const int32_t amount = HasResource() ? AmountToBuy() : 0;
    if (amount < 1 ||
        !HasEnoughOrOfferMore(Currency::Type::Gold, amount * m_popupData->m_resource->goldprice))
        return;
    Game::UserResourcesManager()->BuyResource(m_popupData->m_resource->id, amount);
    Close();
}

// The popup below, if there is one, belongs to the screen that is left.
void GetResourcesPopup::OnGoToButtonClicked() {
    if (!HasResource()) return;
    // Read before the popups are closed, this one among them, so nothing after that depends on the
    // payload.
    const bool isInCrates =
        m_popupData->m_resource->unpurchasableshopitemavailability == Availability::LootCrates;
    Navigation::CloseAllPopups();
    // Crates lead to the shop. Other sources lead to the world map, unless AskToSkipFusion returns
    // true; then the player stays where they are, with the popups already closed.
    if (isInCrates)
        GoToShop(OverlayNames::ShopLootOverlay);
    else if (!AskToSkipFusion())
        SplashScreenData::GoToScreen(ScreenNames::WorldMapScreen, SplashScreenData::RevealImageType::Daytime);
}

// What is lacking right now. The base popup uses it for the buy button, the price and the
// purchase, so these three agree. It needs a payload; callers check HasResource first.
int32_t ResourceInfoPopup::AmountToBuy() const {
    return NeedOf(m_popupData->m_resource, m_popupData->m_amountNeeded).Missing();
}

void ResourceInfoPopup::RefreshContent(const Value& payload) {
    GetResourcesPopup::RefreshContent(payload);
    if (!HasResource()) return;
    const std::vector<ResourceDrop> drops = GetEventsThatDropResource(m_popupData->m_resource->id);
    SetText(m_resourceName, DisplayNameOf(*m_popupData->m_resource));
    // Replaces the text that the base call has just set, which may be the pair of messages about
    // buying. It shows only when no event drops the resource, as the list of events answers the
    // question otherwise.
    SetText(m_text, Localise(WhereToFind(*m_popupData->m_resource)));
    SetActive(m_text, drops.empty());
    m_eventScrollRect->Init(drops);
}

void ResourceInfoPopup::OnHasTransitionedOut() {
    GetResourcesPopup::OnHasTransitionedOut();
    // Emptied once the popup is out of sight, so the events of this resource are not held until
    // the next opening.
    m_eventScrollRect->Init({});
}

void InventoryAddResourcesPopup::RefreshContent(const Value& payload) {
    VantorPopupBase::RefreshContent(payload);
    if (!m_popupData || !m_popupData->m_resource) return;
    const UpgradeResourcesData& resource = *m_popupData->m_resource;
    m_resource->RefreshData(resource.id, 0);
    SetText(m_itemManufacturerText, MakerHeading(resource.manufacturer));
    // The price of one piece, which is just what OnAddResource checks and buys.
    m_price->Show(Currency::Type::Gold, resource.goldprice);
}

void InventoryAddResourcesPopup::OnAddResource() {
    if (!m_popupData || !m_popupData->m_resource ||
        !HasEnoughOrOfferMore(Currency::Type::Gold, m_popupData->m_resource->goldprice))
        return;
    Game::UserResourcesManager()->BuyResource(m_popupData->m_resource->id, 1);
    Close();
}

namespace {

// The first Engine resource of the category that belongs to no maker.
Shared<UpgradeResourcesData> SampleResource(int32_t category) {
    return CarUpgradesDatabase::GetResources(CarUpgradeType::Engine, category, CarClass::None,
                                             Manufacturer::None)[Manufacturer::None]
        .First();
}

// Asks for 30 of each category from 2 up: a highest category of 4 gives three needs, 5 gives four.
// The owned amount is left out, because the popup reads it anew.
Value SampleNeeds(int32_t highestCategory) {
    std::vector<ResourceNeed> needs;
    for (int32_t category = 2; category <= highestCategory; ++category)
        needs.push_back({SampleResource(category), 30});
    return Make<RequiredResourcesPopupData>(needs);
}

const ScreenSample kAll({.name = PopupNames::GetAllRequiredResourcesPopup,
                         .data = [] { return SampleNeeds(4); }});
// The same popup in its other state, with a need of category 5 added to those of kAll.
const ScreenSample kNotForSale({.name = PopupNames::GetAllRequiredResourcesPopup,
                                .variant = "notForSale",
                                .data = [] { return SampleNeeds(5); }});
const ScreenSample kOne({.name = PopupNames::GetResourcesPopup,
                         .data = [] { return Make<ResourcePopupData>(SampleResource(5), 2, true); }});
const ScreenSample kInfo({.name = PopupNames::ResourceInfoPopup,
                          .data = [] { return Make<ResourcePopupData>(SampleResource(2), 30, true); }});
const ScreenSample kAdd({.name = PopupNames::InventoryAddResourcesPopup,
                         .data = [] { return Make<ResourcePopupData>(SampleResource(3)); }});

}  // namespace

}  // namespace torvex::game

// The developer page about offers: what the backend sent of each, and the player's receipt for it.
#include "game/base/game.h"
#include "game/data/cars/car_data.h"
#include "game/data/crates/loot_crate.h"
#include "game/shop/offers_manager.h"
#include "tools/player_pages/foldout.h"

namespace torvex::game {
namespace {

// Lists the offers held by the offers manager and prints, for each one unfolded, its terms, its
// trigger conditions and the player's receipt. RenderDebugPanel walks the offers and passes each
// open one to DrawOffer, which calls DrawConditions midway, then to DrawReceipt if a receipt
// exists. Apart from the refresh button the page only reads, and it keeps no state of its own. Ids
// that point into the car and crate databases are looked up, so that a broken reference shows on
// the page.
void DrawConditions(const Offer& offer) {
    // Label and value pairs keep the output in one loop; a further whole-number condition needs
    // only another row here. The trigger class is not a number and is printed separately.
    const std::pair<const char*, int32_t> lines[] = {{"MinTriggerTier: ", offer.minTriggerTier},
                                                     {"MaxTriggerTier: ", offer.maxTriggerTier},
                                                     {"MinTriggerPlayerLevel ", offer.minTriggerPlayerLevel},
                                                     {"MaxTriggerPlayerLevel ", offer.maxTriggerPlayerLevel},
                                                     {"MinTriggerGold: ", offer.minTriggerGold},
                                                     {"MaxTriggerGold: ", offer.maxTriggerGold},
                                                     {"MinTriggerVIPTier: ", offer.minTriggerVIPTier},
                                                     {"MaxTriggerVIPTier: ", offer.maxTriggerVIPTier},
                                                     {"MinTriggerDaysElapsed: ", offer.minTriggerDaysLapsed},
                                                     {"MaxTriggerDaysElapsed: ", offer.maxTriggerDaysLapsed}};
    Gui::Label(Format("CarClassTrigger: {0}", offer.triggerClass));
    for (const auto& [label, value] : lines) Gui::Label(label + std::to_string(value));
}

void DrawOffer(const Offer& offer) {
    // Mind the numbering of the currencies: cash is hardCurrency2Cost and gold is
    // hardCurrency1Cost.
    const std::pair<const char*, int32_t> lines[] = {{"Version: ", offer.version},
                                                     {"Priority: ", offer.priority},
                                                     {"CashCost: ", offer.hardCurrency2Cost},
                                                     {"GoldCost: ", offer.hardCurrency1Cost},
                                                     {"BronzeKeyCost: ", offer.bronzeKeyCost},
                                                     {"SilverKeyCost: ", offer.silverKeyCost},
                                                     {"GoldKeyCost: ", offer.goldKeyCost},
                                                     {"ResourceKeyCost: ", offer.resourceKeyCost},
                                                     {"FusionKeyCost: ", offer.fusionKeyCost},
                                                     {"Duration: ", offer.duration},
                                                     {"MaxClaims: ", offer.maxClaims}};
    Gui::Label("Guid: " + offer.id.ToString());
    Gui::Label(Format("Type: {0}", offer.type));
    Gui::Label(Format("Placement type: {0}", offer.placementType));
    for (const auto& [label, value] : lines) Gui::Label(label + std::to_string(value));
    DrawConditions(offer);

    // A missing product id and an empty one are treated alike. Past this test the optional surely
    // holds a value, so it can be dereferenced.
    if (!offer.iap.value_or("").empty()) Gui::Label("IAP: " + *offer.iap);
    // An offer without a car has an invalid id and prints nothing. A valid id that the database
    // does not know is still printed, with an indented warning beneath it.
    if (offer.carId.IsValid()) {
        Gui::Label("CarGuid: " + offer.carId.ToString());
        if (!CarDatabase::GetByGUID(offer.carId)) Gui::Label("\tCar does not exist in the CarDatabase!");
    }
    // Crates follow the same rule as cars: no line without a valid id, and a warning when the
    // lookup finds nothing.
    if (offer.lootCrateId.IsValid()) {
        Gui::Label("LootCrateGuid: " + offer.lootCrateId.ToString());
        if (!LootCratesDatabase::GetLootCrateByGUID(offer.lootCrateId))
            Gui::Label("\tLootCrate does not exist in the LootCratesDatabase!");
    }
    Gui::Label("Description: " + offer.description.value_or(""));
    Gui::Label(Format("StartDateTime: {0}", offer.startDate));
    Gui::Label(Format("ExpiryDateTime: {0}", offer.expiryDate));
    Gui::Label(Format("IsKilled: {0}", offer.isKilled));
}

void DrawReceipt(const Offer& offer, const OfferReceipt& receipt) {
    Gui::Space(10);
    // Offers of type SetDates are not started by a trigger, so their receipt is shown without
    // asking for a trigger date.
    const bool hasDates = offer.type == OfferType::SetDates;
    // For the other types a missing trigger date and one still in the future both mean not
    // triggered, and the claims are left out. The date is tested for presence before it is
    // compared.
    if (!hasDates && (!receipt.triggeredDate || *receipt.triggeredDate > Game::ServerUtcDateTime()))
        return Gui::Label(
            "Recipt received, but offer not triggered yet?"
            "?!!");
    Gui::Label(Format("NumTimesClaimed: {0}", receipt.numTimesClaimed));
    // The early return above guarantees that the date is present for these types.
    if (!hasDates) Gui::Label(Format("TriggeredDateTime: {0}", *receipt.triggeredDate));
}

void RenderDebugPanel() {
    // The manager is tested as well as the game, since it is dereferenced on the next line.
    if (!Game::Exists() || !Game::OffersManager()) return;
    OffersManager& offers = *Game::OffersManager();
    // Handled before the list is read, so the loop walks whatever the manager holds after the
    // call.
    if (Gui::Button("Refresh offers and receipts")) offers.RefreshOffersAndReceipts();
    for (const auto& [id, offer] : offers.AllOffers()) {
        // Keyed by id, because an offer's name may be missing or shared with another. A folded
        // offer is skipped before its receipt is looked up.
        if (!Foldout(offer->name.value_or(""), "offer " + id.ToString())) continue;
        DrawOffer(*offer);
        if (const auto receipt = offers.GetOfferReceipt(id)) DrawReceipt(*offer, *receipt);
    }
}

// Adding the page is a side effect of initialising this constant, whose value nobody reads.
[[maybe_unused]] const bool kHasPage = DeveloperPanel::AddPage("Offers", RenderDebugPanel);

}  // namespace
}  // namespace torvex::game

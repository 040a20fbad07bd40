/*
 * Holds the table of things to be had besides racing, and turns a step of the career into the
 * controls that lead to it. A way is one pattern for the whole walk, with an alternative for each
 * screen from the hub to the last button, so it needs no memory of how far the player has come. In
 * the table the patterns end with a control's path; those of WayTo go on with a space and the
 * control's text, where names and prices tell one button from another. Only the swap of two cars
 * depends on what is open at the moment.
 */
#include "tools/errands.h"

#include "core/events/game_event_codes.h"
#include "core/list.h"
#include "engine/object/node_path.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/user_car_manager.h"
#include "game/player/ftue_manager.h"
#include "game/shop/loot_crates_manager.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

// The entries are filled in by position, in the order of Errand's fields, so a new field in the
// middle would shift the flags. The table is built once, and conditions that change during play
// are therefore functions, to be asked anew. An entry without a way can't be sought out.
const Errand kErrands[] = {
    {"a crate", "GameEventCode.LootCrates_ReceivedLootCratePrizes",
     std::regex("^CarScreen/Tiles/Shop$|^ShopScreen.*/Crates$|"
                "^ShopLootOverlay.*/(Bronze|Silver|Gold|Resource|Fusion)$|^LootCrateInfoPopup.*/Open$"),
     RaceEventType::None, false, [] { return Game::LootCratesManager()->CouldPurchaseVisibleLootCrate(); },
     true, true},
    {"a daily gift", "GameEventCode.DailyReward_DailyRewardClaimed",
     std::regex("^CarScreen/Daily$|^Daily.*/(Gift|Claim)$"), RaceEventType::None, false, nullptr, false,
     true},
    {kAugment, "GameEventCode.UserAugment_AugmentEquipped",
     std::regex("^CarScreen/Tiles/Upgrades$|^UpgradeScreen.*/(Slot[123]/"
                "Empty|Intake|Exhaust|Engine|Boost|Gearbox|Tyres)$|"
                "^InstallAugmentPopup.*/Cell[123]/Plate$"),
     RaceEventType::None, false, [] { return CareerPlan::FindPartForAugment().has_value(); }, true},
    {"new paint", "GameEventCode.UserCar_CarCustomisationsChanged",
     std::regex("^CarScreen/Tiles/Paint$|^CustomisationScreen/Content/(Buy$|PaintPanel/Options)|"
                "^ConfirmationPopup.*/Confirm$")},
    {"a flight to Italy", "ItalyMapScreen", std::regex("^CarScreen/Italy$|^AirportPopup.*/Ticket$")},
    {kSale, "GameEventCode.UserCar_CarSold",
     std::regex("^(CarScreen/Tiles|CarDeliveryScreen)/Garage$|^InventoryHomeScreen.*/Cars$|"
                "^InventoryCarsScreen.*/(Cell[123]|Sell)$|"
                "^(InventoryCarReorderOverlay|ConfirmationPopup).*/Confirm$"),
     RaceEventType::None, false, [] { return CareerPlan::HasSpareCar(); }},
    {kFusion, "GameEventCode.UserCar_CarFused",
     std::regex(
         "^CarScreen/Tiles/Garage$|^InventoryHomeScreen.*/Cars$|^InventoryCarsScreen.*/(Cell[123]|Fuse)$|"
         "^FusionScreen.*(/Fodder - Item "
         "[0-9]+|/Fuse)$|^(InventoryCarReorderOverlay|ConfirmCarFusionPopup).*/Confirm$"),
     RaceEventType::None, false, [] { return CareerPlan::FindCarToFuse() != nullptr; }},
    {"another car", "GameEventCode.UserCar_SelectedCarChanged",
     std::regex("^CarScreen/(NextCar|PreviousCar)$"), RaceEventType::None, false,
     [] { return Game::UserCarManager()->NumHeroCars() > 1; }},
    {"the season pass", "TorvexPassScreen", std::regex("^CarScreen/Pass$"), RaceEventType::None, false,
     [] {
         // Possible until this step of the tutorial is completed, which also ends the repetition.
         return !Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::TorvexPass, FTUEStep::TorvexPassProPass);
     },
     true},
    // These come by the way, or are played on the map.
    {"an offer", "GameEventCode.Offers_OfferClaimed", std::nullopt},
    {"a prize of the season pass", "TXBattlePassEventCode.ClaimPrizesReceived", std::nullopt},
    {"a smash event", "SmashCrateRewardScreen", std::regex("^CarScreen/Race$|^SmashEvent.*/(Free|Start)$"),
     RaceEventType::Smash},
    {"a ladder event", "GameEventCode.PVE_CompletedLadder",
     std::regex("^CarScreen/Race$|^PvELadderRacePopup.*/(Enter|Race)$"), RaceEventType::LiveLadder},
    {"a milestone event", "GameEventCode.Milestone_Completed",
     std::regex("^CarScreen/Race$|^MilestoneEventRacePopup.*/(Enter|Race)$"), RaceEventType::Milestone},
    {"a ghost event", "GameEventCode.PVG_ClaimedPrizes",
     std::regex(
         "^CarScreen/Race$|^PvGEventRacePopup.*/(Enter|Race)$|^PvGEventOpponentSelectScreen.*/(First|Race)$"),
     RaceEventType::PvG},
    {"gold from the store", "GameEventCode.IAP_PurchaseComplete",
     std::regex(
         "^CarScreen/Tiles/Shop$|^ShopScreen.*/Money$|^ShopCurrencyOverlay/.*/Gold/|^Map/Sheet/.*/Buy$"),
     RaceEventType::None, true},
    {"an advert", "GameEventCode.RewardedAd_RewardedAdFinished",
     std::regex(
         "^CarScreen/Offers/Adverts/WatchAd$|^RewardedAdsPopup.*/(Watch|WatchAd)$|^Map/HouseAdvert/Collect$"),
     RaceEventType::None, true},
};
// A car from the back of the garage has to change places with one in the hub. He may have another of the same name.
std::regex WayToSwap(const std::string& name, const std::string& pp) {
    // Looks at the last stage first: the overlay, then the garage with the right car chosen, then
    // the way to that car. The answer holds for the present stage only and has to be asked for
    // again when the screens change.
    const ScreenManager& screens = *ScreenManager::Get();
    // This has to come before the look at the chosen car, which may still have the focus under the
    // overlay and would lead to Swap again.
    if (screens.IsOverlayOpen(OverlayNames::InventoryCarReorderOverlay))
        return std::regex(
            "^InventoryCarsScreen.*/Cell[123] (\\S+ )*[1-5] [A-Z]|^InventoryCarReorderOverlay.*/Confirm ");
    const Ref<VantorScreenBase> garage = screens.GetScreenInstance(ScreenNames::InventoryCarsScreen);
    const Ref<Node> chosen =
        garage && garage->IsOpen() ? ResolvePath(*garage->GetNode(), "Focused") : nullptr;
    // Labels may group their digits, so "1,234" and "1.234" are both compared as "1234". The
    // chosen node must not be null here.
    const auto shows = [&](const std::string& text) {
        return std::ranges::any_of(chosen->FindAllInChildren<Label>(), [&](const Ref<Label>& label) {
            return Replace(label->GetText(), {",", "."}, "").find(text) != std::string::npos;
        });
    };
    // The name alone could belong to a second car of the same model, so the PP has to be there
    // too.
    const bool isChosen = chosen && shows(name) && shows(pp);
    // The word boundary keeps a car with 512 PP from being taken for one with 5120.
    return std::regex(isChosen ? "^InventoryCarsScreen.*/Swap "
                               : Format("^CarScreen/Tiles/Garage |^InventoryHomeScreen.*/Cars |"
                                        "^InventoryCarsScreen.*/Cell.*{0} {1}\\b",
                                        name, pp));
}

}  // namespace

std::span<const Errand> AllErrands() { return kErrands; }

std::regex WayTo(const CareerStep& step) {
    using Kind = CareerStep::Kind;
    const UserCarManager& garage = *Game::UserCarManager();
    const std::string name = step.model ? step.model->ShortName() : "";
    switch (step.kind) {
        case Kind::Upgrade: {
            // Only the part with the cheapest upgrade is on the way, and only the Start button
            // whose text ends with its price. The boundary before the price keeps 500 from
            // matching 1500.
            const auto next = UserCarManager::GetUserCarCheapestUpgrade(step.car);
            return std::regex(Format("^CarScreen/Tiles/Upgrades |^UpgradeScreen.*/({0} |Start .*\\b{1}$)",
                                     next.type ? torvex::NameOf(*next.type) : "-", next.cash));
        }
        case Kind::ChangeCar:
            // A car in the hub is reached one place at a time: from place 1 to place 3 the answer
            // is NextCar twice. A negative place means that the car isn't in the hub and has to be
            // swapped in.
            if (const int place = garage.GetHeroCarIndex(step.car->userCarId); place >= 0)
                return std::regex(place > garage.SelectedUserCarIndex() ? "^CarScreen/NextCar "
                                                                        : "^CarScreen/PreviousCar ");
            return WayToSwap(name, std::to_string(CarDataUtils::CalculatePP(step.car)));
        case Kind::BuyCar: {
            const CarData& car = *step.model;
            // The shop's filter has a tile for each tier of road cars, such as "Tier3", and one
            // for each other class. A car without a price in credits is sought by its price in
            // gold.
            const std::string tile = car.CarClass == CarClass::Road
                                         ? Format("Tier{0}", car.Tier)
                                         : std::string(torvex::NameOf(car.CarClass));
            return std::regex(
                Format("^CarScreen/Tiles/Shop |^ShopScreen.*/Cars |^ShopCarsFilterOverlay.*/{0} |"
                       "^ShopCarsSelectOverlay.*(/Items/.*{1}|/Buy .*\\b{2}$)|"
                       "^ConfirmationPopup.*/Confirm ",
                       tile, name, car.Cost > 0 ? car.Cost : car.GoldCost));
        }
        case Kind::Race:
            // A race that lends its car has none in the step, so the PP is worked out only if
            // there is one. The name and PP pick out the car in the popup.
            return std::regex(Format("^CarScreen/Race |^CarSelectPopup.*(/Confirm |/Items/.*{0} {1}\\b)",
                                     name, step.car ? CarDataUtils::CalculatePP(step.car) : 0));
        // None and Save have nothing to press, and this matches only an empty text.
        default: return std::regex("^$");
    }
}

}  // namespace torvex::game

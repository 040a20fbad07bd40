// Developer pages for the player's cars, augments and resources.
#include "core/time_text.h"
#include "engine/uikit/screens/navigation.h"
#include "game/base/game.h"
#include "game/customisation/car_customisations.h"
#include "game/data/cars/car_rules.h"
#include "game/data/races/race_database.h"
#include "game/garage/user_augments_manager.h"
#include "game/garage/user_car_manager.h"
#include "game/garage/user_resources_manager.h"
#include "game/popups/rewards_popup_data.h"
#include "game/popups/splash_screen_data.h"
#include "tools/player_pages/foldout.h"

namespace torvex::game {
namespace {

using DebugRequest = UserCarManager::DebugRequest;

// Draws four pages: owned cars with the catalogue, the dates of purchases and sales, augments, and
// resources. The cars page opens each car into upgrades, fusion and customisations, which send
// their requests through UserCarManager and show a waiting text in place of the buttons concerned.
// Augments and resources share DrawItemTable and pass it their own table, reward type and row
// function. HasGarage draws its message itself when the cars are not there, so a page that gets
// false only has to return.
bool HasGarage() {
    if (Game::Exists() && Game::UserCarManager()->UserCars().Exists()) return true;
    Gui::Label("No server response received yet...");
    return false;
}

std::string NameWithStars(const CarData& car) {
    // The mark depends on the model name but is added to the display name, so a street car of 3
    // stars ends in "(Street) 3*".
    const bool isStreet = car.ModelName.find("Street") != std::string::npos;
    return Format("{0} {1}*", car.DisplayName + (isStreet ? " (Street)" : ""), car.Stars);
}

// ---------------------------------------------------------------- an owned car

void DrawUpgrades(UserCarManager& garage, UserCar& car, const CarData& data) {
    // Upgrade data is looked up by tier. Without it there is no highest level to compare with, so
    // nothing more can be drawn.
    const Shared<TierUpgradesData> tier = CarUpgradesDatabase::GetUpgradesData(data.Tier);
    if (!tier) return Gui::Label("No upgrade data available for this car in the spreadsheet.");
    // The wait is tracked by the owned car's id, so two cars of the same model wait separately.
    if (garage.IsWaitingFor(DebugRequest::UpgradeCar, car.userCarId.ToString()))
        return Gui::Label("Requested debug network upgrade car...");

    // Levels count from 0: a car whose stars give it 6 levels ends at level 5.
    const int32_t highest = tier->NumLevels(data.Stars) - 1;
    for (const CarUpgradeType type : CarRules::kCarUpgradeTypes) {
        const UserCar::UpgradeTypeData part = car.getUpgradeTypeData(type);
        const GuiHorizontal row(GuiAlign::Left);
        Gui::Label(Format("        {0}:", type), Width(180));
        Gui::Label(part.level() == highest ? "MAX" : Format("{0}/{1}", part.level(), highest), Width(60));
        // A completion time means that this part is still being upgraded. Only skipping is offered
        // then, while the other parts keep their own buttons.
        if (part.completionTime) {
            if (Gui::Button("Skip", Width(90))) garage.DebugNetworkSkipUpgradeTime(car.userCarId, type);
            Gui::Label("Ready in: " + Format(*part.completionTime - Game::ServerUtcDateTime()));
            continue;
        }
        // The conditions on the two buttons keep requests from leading below 0 or above the
        // highest level.
        if (part.level() < highest && Gui::Button("Upgrade", Width(90)))
            garage.DebugNetworkUpgradeCar(car.userCarId, type);
        if (part.level() > 0 && Gui::Button("Degrade", Width(90)))
            garage.DebugNetworkDegradeCar(car.userCarId, type);
    }
    const GuiHorizontal row(GuiAlign::Left);
    Gui::Label("        Upgrade to max:", Width(180));
    // The lowest part decides: with a highest level of 5, levels of 5, 5 and 4 still enable the
    // button, and it is disabled once all parts are at 5.
    if (EnabledButton("Upgrade to max", std::ranges::min(car.getAllUpgradeLevels()) < highest, 150))
        garage.DebugNetworkUpgradeCarToMax(car.userCarId);
}

void DrawFusion(UserCarManager& garage, const UserCar& car, const CarData& data) {
    Gui::Label("        Sell (fusion points)");
    const GuiHorizontal row(GuiAlign::Left);
    Gui::Label("        Fuse:", Width(180));

    const std::string id = car.userCarId.ToString();
    // Three kinds of request are tracked for the car, each with its own text, and any of them
    // hides the buttons below. The early returns still close the row, because its guard ends with
    // the scope.
    if (garage.IsWaitingFor(DebugRequest::FuseCar, id))
        return Gui::Label("Requested debug network fuse car...");
    if (garage.IsWaitingFor(DebugRequest::SkipFuseCar, id))
        return Gui::Label("Requested debug network skip fuse car...");
    if (garage.IsWaitingFor(DebugRequest::ReduceFusionTime, id))
        return Gui::Label("Requested debug network reduce fusion time...");

    const DateTime now = Game::ServerUtcDateTime();
    if (car.isWaitingForFusionTimer(now)) {
        if (Gui::Button("Skip Fusion", Width(120))) garage.DebugNetworkSkipFuseCar(car.userCarId);
        // Offered while at least a minute is left; at 59 seconds only the skip remains.
        if (car.fusionCompletionTime >= now.AddSeconds(60) && Gui::Button("Reduce Fusion Time", Width(180)))
            garage.DebugNetworkReduceFusionTime(car.userCarId);
        Gui::Label("Time remaining " + car.getFormattedTimeSpanToFusionCompletion(now));
    } else if (!data.FuseNextCarId.IsValid()) {
        // A fusion leads to the car that FuseNextCarId names, so a car without a valid one cannot
        // be fused further.
        Gui::Label("Car at max star rating");
    } else if (Gui::Button(Format("Fuse {0}*", data.Stars + 1), Width(120))) {
        // The button names the result, one star more than now: a car of 3 stars offers "Fuse 4*".
        garage.DebugNetworkFuseCar(car.userCarId);
    }
}

// Shows a single card in the popup for crates. No request is sent here, so it serves only to look
// at the card.
void ShowCustomisationCardInCrate(const Shared<RewardItemData>& card) {
    const auto data = Make<LootCrateRewardPopupData>();
    data->m_rewards = {card};
    Navigation::OpenPopup(PopupNames::LootCrateRewardPopup, data);
}

// The slot is where a look holds such an item; none for tyres and wheels.
template <class Item>
void DrawItems(UserCarManager& garage, const Shared<UserCar>& car, const SheetTable<Item>& table,
               const std::string& set, Shared<Item> CarCustomisationRecords::*slot = nullptr) {
    for (const Shared<Item>& item : table.SelectByCustomisationSet(set)) {
        const std::string& key = item->Key();
        // Copies are counted by key over all unequipped ones of the garage, not just for this car.
        const auto copies = std::ranges::count_if(garage.UnequippedCustomisations(), [&](const auto& copy) {
            return copy->customisationId == key;
        });
        const GuiHorizontal row(GuiAlign::Left);
        Gui::Label(key + Format(" ({0} unequipped)", copies), Width(420));
        if (garage.IsWaitingFor(DebugRequest::AddUnequippedCustomisation, key)) {
            Gui::Label("Requested add unequipped customisation...");
            continue;
        }
        if (Gui::Button("Add", Width(60))) garage.DebugAddUnequippedCustomisation(key);
        const Shared<CarCustomisation> worn = Game::CarCustomisations().GetCustomisation(car);
        // The button is drawn before worn is tested, so the controls do not depend on it; without
        // a current look a press has no effect.
        if (copies > 0 && Gui::Button("Equip", Width(70)) && worn) {
            // Starts from a copy of the worn records, so the items in the other slots are sent
            // along as they are and the worn records keep their own slots.
            CarCustomisationRecords look = *worn->Records();
            if (slot) look.*slot = item;
            garage.BuyCustomisations(car->userCarId, look);
        }
        const auto card = Make<RewardItemData>(RewardType::Customisation, key, 1);
        if (Gui::Button("Show Card", Width(110))) RewardsPopupData::Show({card});
        if (Gui::Button("Show Card in Crate", Width(170))) ShowCustomisationCardInCrate(card);
    }
}

void DrawCustomisations(UserCarManager& garage, const Shared<UserCar>& car) {
    // The prefix keeps this foldout apart from the car's own, whose key is the bare id. With equal
    // keys the two would open and close together.
    if (!Foldout("Unequipped customisations", "items " + car->userCarId.ToString())) return;
    const Shared<CarCustomisationOptions> options = Game::CarCustomisations().GetAvailableOptions(car);
    if (!options || !options->m_customisation_set) return;

    using Look = CarCustomisationRecords;
    const CarCustomisationDatabase& items = *Game::CarCustomisationDatabase();
    // Limits each table below to the items of this car's set. The member pointers passed with them
    // name the slot that DrawItems fills when an item is equipped.
    const std::string& set = options->m_customisation_set->CustomisationSet();
    DrawItems(garage, car, items.CarCaliperColoursTable(), set, &Look::m_caliper_colour);
    DrawItems(garage, car, items.CarDecalsTable(), set, &Look::m_decal);
    DrawItems(garage, car, items.CarPaintsTable(), set, &Look::m_body_paint);
    DrawItems(garage, car, items.CarTyresTable(), set);
    DrawItems(garage, car, items.CarWheelColoursTable(), set, &Look::m_wheel_colour);
    DrawItems(garage, car, items.CarWheelsTable(), set);
}

// ---------------------------------------------------------------- the cars page

void ShowFakeCarDelivery(const CarData& car) {
    // The car is made pending before the screen opens, because the screen is told to reveal the
    // PrizeCars group and the car has to be in it by then. No purchase is requested.
    Game::Get()->AddPendingCar(PendingCarsToReveal::PrizeCars, car.Guid);
    SplashScreenData::GoToScreen(ScreenNames::CarDeliveryScreen, SplashScreenData::RevealImageType::NightTime,
                                 PendingCarsToReveal::PrizeCars);
}

void DrawCatalogue(UserCarManager& garage, int32_t tier) {
    if (!Foldout(Format("T{0}:", tier), Format("catalogue {0}", tier))) return;
    // One scroll position for each tier, kept between draws. The map makes an entry when a tier is
    // first opened, and adding others does not move it.
    static std::map<int32_t, GuiScroll> scrolls;
    const auto list = scrolls[tier].Container(Height(400));
    for (const Shared<CarData>& car : CarDatabase::GetAllByTier(tier)) {
        // Models whose name ends in "AI" are left out, so they cannot be added from here.
        if (car->ModelName.ends_with("AI")) continue;
        const GuiHorizontal row(GuiAlign::Left);
        Gui::Label(NameWithStars(*car), Width(300));
        // Tracked by the model's Guid, since before the purchase there is no owned car's id to go
        // by.
        if (garage.IsWaitingForDebugNetworkBuyCarRequest(car->Guid)) {
            Gui::Label("Requested debug network buy car...");
            continue;
        }
        if (Gui::Button("Add", Width(60))) garage.DebugNetworkBuyCar(car->Guid);
        if (Gui::Button("Show Fake Car Delivery", Width(220))) ShowFakeCarDelivery(*car);
    }
}

void RenderCarsDebugPanel() {
    if (!HasGarage()) return;
    UserCarManager& garage = *Game::UserCarManager();
    Gui::Label(Format(garage.NumUserCars() == 1 ? "1 Car" : "{0} Cars", garage.NumUserCars()));
    Gui::Label(Format("{0}/{1} Hero Cars", garage.NumHeroCars(), UserCarManager::kMaxHeroCars));

    for (const Shared<UserCar>& car : garage.UserCars()) {
        const Shared<CarData> data = CarDatabase::GetByGUID(car->carId);
        // A car whose data cannot be found is skipped, because the title and the sections below
        // all need it.
        if (!data) continue;
        const std::string title = Format("{0} - {1} {2} (T{3})", car->garageSlot, car->userCarId,
                                         NameWithStars(*data), data->Tier) +
                                  (garage.IsHeroCar(car->userCarId) ? " HERO" : "") +
                                  (car == garage.SelectedUserCar() ? " SELECTED" : "");
        // The title changes with the slot, the hero state and the selection, so the foldout goes
        // by the car's id and stays open when they change.
        if (!Foldout(title, car->userCarId.ToString())) continue;
        DrawUpgrades(garage, *car, *data);
        DrawFusion(garage, *car, *data);
        DrawCustomisations(garage, car);
    }
    // Tiers start at 1 and include the highest one.
    for (int32_t tier = 1; tier <= TierDatabase::HighestInClassTierCount(); ++tier)
        DrawCatalogue(garage, tier);

    if (!Foldout("Profile unequipped customisations", "loose copies")) return;
    OrderedMap<std::string, int> copies;
    // Counts copies by id, so three of one item become one row with 3. Unlike the lists within a
    // car, this is not limited to one customisation set.
    for (const auto& copy : garage.UnequippedCustomisations()) ++copies[OrEmpty(copy->customisationId)];
    for (const auto& [key, count] : copies) Gui::Label(key + Format(" ({0} unequipped)", count));
}

// The caller owns the scroll, because its position must last from one draw to the next. An empty
// list draws nothing, not even its caption.
void DrawDates(const char* caption, GuiScroll& scroll, const std::vector<std::string>& lines) {
    if (lines.empty()) return;
    Gui::Label(caption);
    const auto list = scroll.Container(Height(300));
    for (const std::string& line : lines) Gui::Label(line);
}

void RenderCarLiveDataDebugPanel() {
    if (!HasGarage()) return;
    const DateTime now = Game::ServerUtcDateTime();
    std::vector<std::string> purchases, sales;
    for (const Shared<CarData>& car : CarDatabase::All()) {
        // Passes all three values to each text. For a past date the span is negative, but the
        // texts chosen for that case leave out {2}, so it is not shown.
        const auto line = [&](const char* text, DateTime date) {
            return Format(text, car->ModelName, car->Tier, ToLongString(date - now));
        };
        // A date that cannot be parsed gives no line, and one equal to now already counts as
        // reached.
        if (const auto date = TryParseIso8601(car->PurchasableDate))
            purchases.push_back(line(
                *date > now ? "{0} (T{1}): Purchasable in {2}." : "{0} (T{1}): Now purchasable.", *date));

        // A sale needs both ends. The purchase line is stored before this point, so a car without
        // a sale keeps it.
        const auto start = TryParseIso8601(car->SaleStartDate), end = TryParseIso8601(car->SaleEndDate);
        if (!start || !end) continue;
        // The time shown runs to the start before the sale and to the end during it. For a sale
        // from one day ahead to three days ahead, the text gives one day until it is on sale; two
        // days later it gives one day until it ends. At the end itself the sale counts as over.
        sales.push_back(
            now < *start
                ? line("{0} (T{1}): On sale in {2}", *start)
                : line(now < *end ? "{0} (T{1}): Sale ends in {2}" : "{0} (T{1}): Sale ended.", *end));
    }
    // Separate and static, so the two lists scroll independently and keep their places.
    static GuiScroll purchaseScroll, saleScroll;
    DrawDates("Purchase dates:", purchaseScroll, purchases);
    DrawDates("Sale dates:", saleScroll, sales);
}

// ---------------------------------------------------------------- augments and resources

// One foldout for each part. drawRow gives false while the row has no room for buttons.
template <class Table, class DrawRow>
void DrawItemTable(const Table& table, RewardType rewardType, DrawRow drawRow) {
    const auto drawShowAll = [](const std::string& button, const List<Shared<RewardItemData>>& cards) {
        const GuiHorizontal row(GuiAlign::Left);
        Gui::Label("Show as reward cards:");
        if (Gui::Button(button, Width(180))) RewardsPopupData::Show(cards);
    };
    const auto allCards = List<Shared<RewardItemData>>::New();
    for (const auto& [type, makers] : table) {
        // The reward type in the key keeps an augment's foldout apart from a resource's when both
        // have the same part name.
        const bool isOpen = Foldout(Format("{0}:", type), Format("{0} {1}", rewardType, type));
        const auto cards = List<Shared<RewardItemData>>::New();
        for (const auto& [maker, items] : makers)
            for (const auto& item : items) {
                // Cards are made for closed foldouts too, because "Show All" at the end needs
                // every item of the table; only the drawing of the row is skipped.
                cards.Add(Make<RewardItemData>(rewardType, item->id));
                allCards.Add(cards.Last());
                if (!isOpen) continue;
                const GuiHorizontal row(GuiAlign::Left);
                Gui::Label(item->displayname, Width(300));
                // drawRow has to come first: it draws the row's own controls, and when it gives
                // false the card button is not drawn at all.
                if (drawRow(*item) && Gui::Button("Show Card", Width(110)))
                    RewardsPopupData::Show({cards.Last()});
            }
        if (isOpen) drawShowAll("Show all " + NameOf(type), cards);
    }
    // Drawn whichever foldouts are open, with the cards of all parts together.
    drawShowAll("Show All", allCards);
}

bool DrawAugment(const UpgradeAugmentsData& kind) {
    UserAugmentsManager& augments = *Game::UserAugmentsManager();
    const auto owned = augments.GetInventoryAugment(kind.id);
    // Without an inventory record the row reads 0/0.
    Gui::Label(Format("Using    {0}/{1}", owned ? owned->equipped : 0, owned ? owned->total : 0), Width(120));
    if (augments.IsWaitingForDebugAdd(kind.id)) {
        Gui::Label("Requested debug network add augment...");
        return false;
    }
    if (Gui::Button("Add", Width(60))) augments.DebugNetworkAddAugment(kind.id);
    return true;
}

bool DrawResource(const UpgradeResourcesData& resource) {
    UserResourcesManager& resources = *Game::UserResourcesManager();
    Gui::Label(Format("{0}/{1}", resources.GetResourceAmount(resource.id), resource.maxamount), Width(120));
    if (resources.IsWaitingForDebugAdd(resource.id)) {
        Gui::Label("Requested debug network add resource...");
        // The waiting text has taken the place of the buttons, and false makes DrawItemTable leave
        // out "Show Card" as well.
        return false;
    }
    if (Gui::Button("Add", Width(60))) resources.DebugNetworkAddResource(resource.id, 1);
    if (Gui::Button("Max", Width(60))) resources.DebugNetworkAddResource(resource.id, resource.maxamount);
    return true;
}

void RenderAugmentsDebugPanel() {
    // Draws nothing until the inventory is there, without a message of its own.
    if (Game::Exists() && Game::UserAugmentsManager()->HasInventory())
        DrawItemTable(CarUpgradesDatabase::Augments(), RewardType::Augment, DrawAugment);
}

void RenderResourcesDebugPanel() {
    if (Game::Exists() && Game::UserResourcesManager()->HasInventory())
        DrawItemTable(CarUpgradesDatabase::Resources(), RewardType::Resource, DrawResource);
}

// Adds the four pages at program start, in this order. The array exists only so that its
// initialisers run.
[[maybe_unused]] const bool kHasPages[] = {
    DeveloperPanel::AddPage("Cars", RenderCarsDebugPanel),
    DeveloperPanel::AddPage("Car Live Data", RenderCarLiveDataDebugPanel),
    DeveloperPanel::AddPage("Augments", RenderAugmentsDebugPanel),
    DeveloperPanel::AddPage("Resources", RenderResourcesDebugPanel)};

}  // namespace
}  // namespace torvex::game

/*
 * Fills the garage's entry screen and the fusion credits screen, and holds the behaviour and
 * helpers that garage screens share. GarageScreen turns the hub's controls off as it comes in and
 * on again as it goes out. The entry screen sets the start mark of the image cache before it loads
 * its pictures, and GarageScreen sets the finish mark on the way out. The tutorial helpers build a
 * list with a single step, which goes out with the overlay in the live lesson and also feeds the
 * two samples at the end.
 */
#include "ui/garage/inventory_home.h"

#include "game/base/game.h"
#include "game/data/cars/car_rules.h"
#include "game/data/wire/economy.h"
#include "game/garage/user_augments_manager.h"
#include "game/garage/user_car_manager.h"
#include "game/garage/user_resources_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/ftue_step_data.h"
#include "ui/cars/car_card.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/main/screen_manager.h"
#include "ui/rewards/item_icons.h"

namespace torvex::game {
namespace {

// Each maker with at least one approved car starts at 0, so that it gets a tile even without
// credits. A maker that has credits but no approved car is still added by the second loop.
std::vector<std::pair<Manufacturer, int32_t>> BuildManufacturerFusionCreditsList() {
    std::map<Manufacturer, int32_t> amounts;
    for (const Shared<CarData>& car : CarDatabase::All())
        if (car->ApprovedForGame) amounts[car->Manufacturer] = 0;
    // This assigns and does not add, and it must follow the loop above, which would otherwise set
    // the amounts back to 0.
    for (const auto& credits : Game::UserProfileManager()->ManufacturerFusionCredits())
        amounts[credits->manufacturerId] = credits->amount;

    std::vector<std::pair<Manufacturer, int32_t>> list(amounts.begin(), amounts.end());
    // The negated amount puts large amounts first, and the name settles ties. With A at 50, B at 0
    // and C at 50 the keys are (-50, A), (0, B) and (-50, C), which gives A, C, B.
    std::ranges::sort(list, {},
                      [](const auto& entry) { return std::pair(-entry.second, NameOf(entry.first)); });
    return list;
}

}  // namespace

DESCRIBE(GarageScreen, BlurredScreenBase) {}
DESCRIBE(InventoryHomeScreen, GarageScreen) {
    FIELDS(m_carsButtonLabel, m_augmentsButtonLabel, m_resourcesButtonLabel, m_fusionCreditsButtonLabel);
    FIELDS(m_carsButtonImage, m_augmentsButtonImage, m_resourcesButtonImage, m_fusionCreditsButtonImage,
           m_augmentsButtonImageName, m_resourcesButtonImageName, m_fusionCreditsButtonImageName);
}
DESCRIBE(InventoryFusionCreditsScreen, GarageScreen) { FIELDS(m_tiles); }

void GarageScreen::OnWillTransitionIn() {
    BlurredScreenBase::OnWillTransitionIn();
    SetHubControlsEnabled(false);
}

void GarageScreen::OnWillTransitionOut() {
    BlurredScreenBase::OnWillTransitionOut();
    ScreenImages::Get()->SetCachedEntriesMarkerFinishDateTime();
    SetHubControlsEnabled(true);
}

Shared<UserCar> CarOfPayload(const Value& payload) {
    // A payload that holds no car ends as null here, so callers must check the result before they
    // use it.
    return Navigation::DataOf(payload).If<Shared<UserCar>>().value_or(nullptr);
}

bool IsInCarInventoryTutorial() {
    return Game::FTUEManager()->IsFTUEStepStarted(FTUEStory::CarInventory,
                                                  FTUEStep::CarInventoryIntroduction);
}

List<Shared<FTUEStepData>> CarInventoryLesson(int32_t place, LocalisationKeys message) {
    const auto step = Make<FTUEStepData>(place, 0.5f);
    step->m_story = FTUEStory::CarInventory;
    // With None the list stays as the step was made, so no entry for an empty key is added.
    if (message != LocalisationKeys::None) step->m_messages.emplace_back(message);
    return {step};
}

void ShowCarInventoryTutorial(OverlayNames overlay, int32_t place, LocalisationKeys message) {
    // The comparison is strict: with exactly kMaxHeroCars cars nothing opens, and one more car is
    // enough.
    if (IsInCarInventoryTutorial() && Game::UserCarManager()->NumUserCars() > UserCarManager::kMaxHeroCars)
        Navigation::OpenOverlay(overlay, CarInventoryLesson(place, message));
}

// ---------------------------------------------------------------- home

void InventoryHomeScreen::RefreshContent(const Value& payload) {
    GarageScreen::RefreshContent(payload);
    // The mark is set before the pictures are requested further down, so that their loading comes
    // after it.
    ScreenImages::Get()->SetCachedEntriesMarkerStartDateTime();

    int augments = 0, resources = 0;
    // The managers count by upgrade type, so both totals are summed over the same list of types.
    for (const CarUpgradeType part : CarRules::kCarUpgradeTypes) {
        augments += Game::UserAugmentsManager()->GetOwnedAugments(part);
        resources += Game::UserResourcesManager()->GetOwnedResources(part);
    }
    SetText(m_carsButtonLabel, FormatAmount(Game::UserCarManager()->NumUserCars()));
    SetText(m_augmentsButtonLabel, FormatAmount(augments));
    SetText(m_resourcesButtonLabel, FormatAmount(resources));
    // This counts the entries, not the credits in them: two makers with 300 and 200 show as 2.
    SetText(m_fusionCreditsButtonLabel,
            FormatAmount(Game::UserProfileManager()->ManufacturerFusionCredits().Count()));

    // Without a selected car the picture is left as it is.
    if (const Shared<UserCar> car = Game::UserCarManager()->SelectedUserCar())
        CarImageLoader::Of(m_carsButtonImage).LoadCarPanel(car->userCarId, car->carId);
    LoadPicture(m_augmentsButtonImage, m_augmentsButtonImageName, ScreenImageFlags::Inventory);
    LoadPicture(m_resourcesButtonImage, m_resourcesButtonImageName, ScreenImageFlags::Inventory);
    LoadPicture(m_fusionCreditsButtonImage, m_fusionCreditsButtonImageName, ScreenImageFlags::Inventory);
}

void InventoryHomeScreen::OnOverlaysRefreshed() {
    ShowCarInventoryTutorial(OverlayNames::FTUEInventoryHomeScreenOverlay, 0);
}

// ---------------------------------------------------------------- fusion credits

void InventoryFusionCreditsScreen::RefreshContent(const Value& payload) {
    GarageScreen::RefreshContent(payload);
    FillRows<FusionCreditsElement>(
        m_tiles, "FusionCreditsTile", BuildManufacturerFusionCreditsList(),
        [](FusionCreditsElement& tile, const auto& entry) { tile.RefreshData(entry.first, entry.second); });
}

namespace {

const ScreenSample kHomeLesson({.name = OverlayNames::FTUEInventoryHomeScreenOverlay,
                                .over = ScreenNames::InventoryHomeScreen,
                                .data = [] { return CarInventoryLesson(0, LocalisationKeys::None); }});
// The sample calls CarInventoryLesson directly, so it depends neither on the tutorial's progress
// nor on the number of cars.
const ScreenSample kCarsLesson({.name = OverlayNames::FTUEInventoryCarsScreenOverlay,
                                .over = ScreenNames::InventoryCarsScreen,
                                .data = [] {
                                    return CarInventoryLesson(
                                        0, LocalisationKeys::FTUE_CAR_INVENTORY_DIALOGUE_2);
                                }});

}  // namespace

}  // namespace torvex::game

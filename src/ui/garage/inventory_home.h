// The way into the four inventories, and the smallest of them: fusion credits.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/data/wire/user_car.h"
#include "game/popups/ftue_step_data.h"

namespace torvex::game {

// Covers the hub, whose camera therefore rests while it is open.
class GarageScreen : public BlurredScreenBase {
    REGISTERED(GarageScreen)
public:
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;
};

// The car that a screen was opened with, alone or behind the screen's name; none for anything else.
Shared<UserCar> CarOfPayload(const Value& payload);

// The lesson that swaps a sixth car into a hero slot.
bool IsInCarInventoryTutorial();
List<Shared<FTUEStepData>> CarInventoryLesson(int32_t place, LocalisationKeys message);
// Does nothing outside the lesson, or while all cars are hero cars.
void ShowCarInventoryTutorial(OverlayNames overlay, int32_t place,
                              LocalisationKeys message = LocalisationKeys::None);

// On the way back to the hub it releases the images that the whole visit has loaded.
class InventoryHomeScreen : public GarageScreen {
    REGISTERED(InventoryHomeScreen)
public:
    void RefreshContent(const Value& payload) override;

protected:
    void OnOverlaysRefreshed() override;

private:
    Ref<Label> m_carsButtonLabel, m_augmentsButtonLabel, m_resourcesButtonLabel, m_fusionCreditsButtonLabel;
    Ref<Image> m_carsButtonImage, m_augmentsButtonImage, m_resourcesButtonImage, m_fusionCreditsButtonImage;
    std::string m_augmentsButtonImageName, m_resourcesButtonImageName, m_fusionCreditsButtonImageName;
};

// A tile for each maker, the richest first.
class InventoryFusionCreditsScreen : public GarageScreen {
    REGISTERED(InventoryFusionCreditsScreen)
public:
    void RefreshContent(const Value& payload) override;

private:
    Ref<Node> m_tiles;
};

}  // namespace torvex::game

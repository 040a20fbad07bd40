// Ways to the shop and the map that many screens offer. The loading screen covers the change of place.
#pragma once

#include "engine/uikit/screens/names.h"
#include "game/base/pending_reveals.h"

namespace torvex::game {

class RaceEventPayload;

bool HasAvailableOffers();

void GoToCheapestUpgrade();  // of the selected car
void GoToCarDelivery(PendingCarsToReveal cars);

void ReturnToEvent(const RaceEventPayload& race);  // from the race, to where its event opens

// In the shop, only its tab changes.
void GoToShop(OverlayNames tab);

// True when the car is still being fused; the player is then asked whether to finish that now.
bool AskToSkipFusion(const Shared<UserCar>& car);
bool AskToSkipFusion();  // the selected car's

// In the browser. An address without a scheme, such as "pages/terms", is the backend's; an empty one opens nothing.
void OpenWebPage(const std::string& address);

void SetHubControlsEnabled(bool isEnabled);  // whether a finger turns the hub's camera

}  // namespace torvex::game

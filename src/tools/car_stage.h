// What the tools share that photograph cars: which ones, and how a car stands for its picture.
#pragma once

#include "core/png.h"
#include "game/cars/car_controller.h"

namespace torvex {
class Camera;
class Label;
}  // namespace torvex

namespace torvex::game {

// Before the scene's other components look at the device.
void UseBestQuality();

// Without the later ones of a fusion chain, which look like the first.
std::vector<Shared<CarData>> CarsToPhotograph();

// Without a variant, as it leaves the factory. Its lamps are off, and no part is left out for being small or far.
// None when it can't be built.
Ref<CarController> PutOnStage(const Shared<CarData>& car, const Shared<CarVariant>& variant,
                              const Ref<Node>& stage);

// Asks for a window of that size while it has another: what the developer sees is then what the picture shows.
void ShowWindowSizeError(const Ref<Label>& label, int width, int height);

// What a camera sees. As it counts as the main one meanwhile, a polished floor mirrors the cars for it, too.
Answer<std::optional<Pixels>> Photograph(const Ref<Camera>& camera, int width, int height);
// As much of the wanted size as the device can draw, in the same proportions.
std::pair<int, int> SizeToDraw(int width, int height);

// Lays a canvas over all that the camera's captures show. The window never shows it while the camera is off.
void CoverCapturesOf(const Ref<Camera>& camera, const Ref<Node>& canvas);

// By its model, "Halden_Coupe_2_Star", or the plain one without its stars. Throws Error, with a name that is like it.
Shared<CarData> FindCarCalled(const std::string& name);

}  // namespace torvex::game

// What a car lets see and hear.
#pragma once

#include "game/cars/car_setup.h"

namespace torvex {
class Collider;
struct Contact;
}  // namespace torvex

namespace torvex::game {

class CarController;
class CarResources;
class SplineLightingNode;

struct CarLooks {
    std::vector<Ref<SplineLightingNode>> LightingNodes;  // of which the nearest lights it
    bool m_carHeadlightsOnInRace = false;
    float MarkerOpacity = 0;         // of the sign over a rival
    bool GrillCameraActive = false;  // the player looks out of his own grill
    Shared<Template> SkidmarkRendererPrefab;
    Ref<Collider> LastTradingPaintCollisionObject;  // what it scrapes along
};

// ---- car_looks.cpp
void InitVisuals(CarController& car, const CarSetup& setup, const Shared<CarResources>& resources);
void InitLights(CarController& car);
void UpdateVisuals(CarController& car, bool isFlashing);
void UpdateBrakeLights(CarController& car, bool isBraking);
void UpdateBodyRoll(CarController& car);

// ---- dust, sparks and marks (car_effects.cpp)
void CreateEffects(CarController& car);
void UpdateWheelParticles(CarController& car);
void StartTradingPaint(CarController& car, const Contact& contact);
// Roads and verges of earth or sand. They hold like others and share their layers: only their names tell them apart.
bool IsDirt(const Collider& ground);

void UpdateAudio(CarController& car);  // car_sound.cpp

}  // namespace torvex::game

/*
 * Spreads the making of a car over several frames: first its resources are loaded, then the car is
 * created from them a frame later. LoadCar runs both stages and keeps the results in the loader,
 * whose flags tell how far it is. StopLoadingAndDestroy can break in at any wait, so the routines
 * look at the shared members again after each one.
 */
#include "game/cars/car_controller_async_loader.h"

#include "game/car_body/car_visuals.h"
#include "game/tracks/collision_layers.h"

namespace torvex::game {
namespace {

// Takes its arguments by value, because it goes on running after the caller's references may be
// gone.
Routine CreateInNextFrame(Answer<Ref<CarController>> result, CarController::Setup setup,
                          Shared<CarResources> resources) {
    co_await NextFrame();
    const Ref<CarController> car = CarController::Create(setup, resources);
    if (car && car->Visuals && setup.PlayerType == CarController::ePlayerType::Frontend) {
        constexpr int kLayer = CollisionLayers::kFrontendCar;
        car->Visuals->SetLayer(kLayer, kLayer, kLayer, kLayer, kLayer, kLayer);
    }
    result.Give(car);
}

}  // namespace

AsyncLoader<Ref<CarController>> CarController::CreateAsync(Component& owner, const Setup& setup,
                                                           const Shared<CarResources>& resources) {
    return {owner,
            [&](Answer<Ref<CarController>> result) { return CreateInNextFrame(result, setup, resources); }};
}

CarControllerAsyncLoader::CarControllerAsyncLoader(Ref<Component> owner, CarController::Setup setup)
    : m_owner(std::move(owner)), m_setup(std::move(setup)) {
    // Settled once here. LoadResources needs the variant for its decal and loads nothing without
    // one.
    m_setup.Variant = CarController::VariantOf(m_setup);
}

// The shared pointer to itself keeps the loader alive while the routine waits.
Routine CarControllerAsyncLoader::LoadCar(Shared<CarControllerAsyncLoader> self) {
    if (self->m_car_controller) co_return;
    self->m_is_loading = true;
    self->m_is_loaded = false;
    co_await self->LoadCarResources(self->m_setup.Lod);
    // The owner may have gone during the wait. Without owner or resources both flags end up false.
    if (self->m_car_resources && self->m_owner) {
        if (!self->m_car_controller_loader)
            self->m_car_controller_loader =
                CarController::CreateAsync(*self->m_owner, self->m_setup, self->m_car_resources);
        co_await self->m_car_controller_loader->Coroutine();
        if (!self->m_is_loading) co_return;  // it was stopped
        self->m_car_controller = self->m_car_controller_loader->Result();
        self->m_car_controller_loader.reset();
        self->m_is_loaded = true;
    }
    self->m_is_loading = false;
}

Routine CarControllerAsyncLoader::LoadResources(Shared<CarControllerAsyncLoader> self, int lod) {
    if (self->m_car_resources || !self->m_owner || !self->m_setup.Variant) co_return;
    if (!self->m_car_resources_loader)
        self->m_car_resources_loader =
            CarResources::LoadAsync(*self->m_owner, self->PrefabName(), self->m_setup.Variant->DecalAlbedo,
                                    self->m_setup.PlayerType, lod);
    co_await self->m_car_resources_loader->Coroutine();
    // Stopping resets this loader during the wait, so it is tested again before its result is
    // taken.
    if (self->m_car_resources_loader) self->m_car_resources = self->m_car_resources_loader->Result();
    self->m_car_resources_loader.reset();
}

void CarControllerAsyncLoader::StopLoadingAndDestroy() {
    if (m_car_controller_loader) {
        // The car may be finished but not yet collected by LoadCar; it is fetched here so that it
        // gets destroyed too.
        if (!m_car_controller) m_car_controller = m_car_controller_loader->Result();
        Component::Stop(m_car_controller_loader->Coroutine());
    }
    if (m_car_controller) Destroy(std::exchange(m_car_controller, nullptr)->GetNode());
    if (m_car_resources_loader) Component::Stop(m_car_resources_loader->Coroutine());
    m_car_resources_loader.reset();
    // The resources go after the car that was made from them.
    if (m_car_resources) std::exchange(m_car_resources, nullptr)->StopLoadingAndDestroyResources();
    m_is_loading = m_is_loaded = false;
}

}  // namespace torvex::game

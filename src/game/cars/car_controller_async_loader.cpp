#include "game/cars/car_controller_async_loader.h"

#include "game/cars/car_visuals.h"
#include "game/physics/collision_layers.h"

namespace torvex::game {
namespace {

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
    m_setup.Variant = CarController::VariantOf(m_setup);
}

Routine CarControllerAsyncLoader::LoadCarController() {
    if (m_car_controller) co_return;
    m_is_loading = true;
    m_is_loaded = false;
    co_await LoadCarResources(m_setup.Lod);
    if (m_car_resources && m_owner) {
        if (!m_car_controller_loader)
            m_car_controller_loader = CarController::CreateAsync(*m_owner, m_setup, m_car_resources);
        co_await m_car_controller_loader->Handle();
        if (!m_is_loading) co_return;  // it was stopped
        m_car_controller = m_car_controller_loader->Result();
        m_car_controller_loader.reset();
        m_is_loaded = true;
    }
    m_is_loading = false;
}

Routine CarControllerAsyncLoader::LoadCarResources(int lod) {
    if (m_car_resources || !m_owner || !m_setup.Variant) co_return;
    if (!m_car_resources_loader)
        m_car_resources_loader =
            CarResources::LoadAsync(*m_owner, PrefabName(), m_setup.Variant->DecalAlbedo, lod);
    co_await m_car_resources_loader->Handle();
    if (m_car_resources_loader) m_car_resources = m_car_resources_loader->Result();
    m_car_resources_loader.reset();
}

void CarControllerAsyncLoader::StopLoadingAndDestroy() {
    if (m_car_controller_loader) {
        if (!m_car_controller) m_car_controller = m_car_controller_loader->Result();
        Component::Stop(m_car_controller_loader->Handle());
    }
    if (m_car_controller) Destroy(std::exchange(m_car_controller, nullptr)->GetNode());
    if (m_car_resources_loader) Component::Stop(m_car_resources_loader->Handle());
    m_car_resources_loader.reset();
    m_car_resources = nullptr;
    m_is_loading = m_is_loaded = false;
}

}  // namespace torvex::game

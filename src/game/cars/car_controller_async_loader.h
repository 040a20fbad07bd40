// Builds a car for the menus without holding up a frame for its files.
//
//     co_await loader->LoadCarController();
//     if (loader->IsLoaded()) Show(loader->GetCarController());
#pragma once

#include "game/cars/car_controller.h"

namespace torvex::game {

// Its routines keep it alive. One that was stopped is finished with.
class CarControllerAsyncLoader : public Record {
public:
    CarControllerAsyncLoader(Ref<Component> owner, CarController::Setup setup);

    Routine LoadCarController() { return LoadCar(Shared<CarControllerAsyncLoader>(this)); }
    Routine LoadCarResources(int lod) { return LoadResources(Shared<CarControllerAsyncLoader>(this), lod); }
    void StopLoadingAndDestroy();  // the car too, if there is one by now

    const Ref<CarController>& GetCarController() const {
        return m_car_controller;
    }  // none when it can't be built
    const Shared<CarResources>& GetCarResources() const { return m_car_resources; }
    std::string PrefabName() const { return m_setup.Variant ? m_setup.Variant->PrefabName : ""; }
    const Shared<game::CarData>& CarData() const { return m_setup.CarData; }
    bool IsLoading() const { return m_is_loading; }
    bool IsLoaded() const { return m_is_loaded; }

private:
    static Routine LoadCar(Shared<CarControllerAsyncLoader> self);
    static Routine LoadResources(Shared<CarControllerAsyncLoader> self, int lod);

    Ref<Component> m_owner;
    CarController::Setup m_setup;
    Ref<CarController> m_car_controller;
    Shared<CarResources> m_car_resources;
    std::optional<AsyncLoader<Ref<CarController>>> m_car_controller_loader;
    std::optional<AsyncLoader<Shared<CarResources>>> m_car_resources_loader;
    bool m_is_loading = false, m_is_loaded = false;
};

}  // namespace torvex::game

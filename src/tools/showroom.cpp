/*
 * Puts one place of the menus into the scene, and a car into it if the place takes one. At the
 * start the arguments choose both, unless a caller has already used Open. Open tells the places
 * apart by the component it finds in them: a map camera, a hub or a shop, in that order. It keeps
 * the place and the map camera, and the developer page builds its buttons from these.
 */
#include "tools/showroom.h"

#include "engine/app/arguments.h"
#include "engine/devgui/gui.h"
#include "engine/object/scene.h"
#include "engine/render/quality.h"
#include "game/base/database_asset_manager.h"
#include "game/cars/car_controller.h"
#include "game/hub/hub.h"
#include "game/hub/hub_camera.h"
#include "game/hub/shop_camera.h"
#include "game/hub/shop_hub.h"
#include "game/hub/world_map.h"
#include "game/hub/world_map_camera.h"
#include "game/scenery/device_quality.h"
#include "tools/car_stage.h"
#include "tools/quit_on_error.h"

namespace torvex::game {

DESCRIBE(Showroom, Component) { DEVELOPER_PAGE("Showroom"); }

void Showroom::OnStart() {
    // A tool may call Open before this runs, and its choice stands.
    if (m_place) return;
    DeviceQuality::SetQuality(static_cast<DeviceQuality::Quality>(Quality::Level()));
    Start(QuitOnError(OpenFromArguments()));
}

Routine Showroom::OpenFromArguments() {
    // The catalogue must be there before the car is looked up by name, which happens before Open
    // gets to its own call.
    DatabaseAssetManager::Initialise();
    Open(Arguments::Text("place", "Hub"), FindCarCalled(Arguments::Text("car", "Halden_Coupe"))->PrefabName);
    co_return;
}

Ref<CarController> Showroom::Open(const std::string& place, const std::string& model) {
    m_place = Instantiate(place, GetNode());
    if (!m_place) return nullptr;
    // The assignment also clears the camera of an earlier map. A map takes no car, so null comes
    // back although the place is open; callers can't take null for a failure.
    if ((m_map = m_place->FindInChildren<WorldMapCamera>())) {
        if (const Ref<SceneLighting> lighting = First<SceneLighting>()) lighting->environment = "WorldMap";
        m_place->Find<WorldMap>()->Setup(true);
        m_map->SetCameraPosition(
            m_place->FindNode("Markers/" + Arguments::Text("marker", "Airport"))->Position());
        return nullptr;
    }

    // Needed here too, since callers may come straight to Open.
    DatabaseAssetManager::Initialise();
    const Shared<CarData> data = CarDatabase::GetByPrefabName(model);
    if (!data) return nullptr;
    if (const Ref<Hub> hub = m_place->Find<Hub>()) {
        // The hub shows cars that a player owns, so one is made up with a random id. It is the
        // only one passed, hence the first hero car below.
        const auto owned = Make<UserCar>();
        owned->userCarId = Guid::Random();
        owned->carId = data->Guid;
        hub->SetupWithCars({owned});
        return hub->HeroCars().at(0).m_carController;
    }

    const Ref<ShopHub> shop = m_place->Find<ShopHub>();
    if (!shop) return nullptr;
    shop->Setup(true);
    CarController::Setup setup;
    setup.PlayerType = CarController::ePlayerType::Frontend;
    setup.CarData = data;
    setup.CarVariant = data->BaseVariantName;
    setup.Transform = {shop->ShopCarNode()};
    const Ref<CarController> car = CarController::Create(setup);
    // The camera takes its height from the top of the body's collider, so the car has to exist
    // first.
    if (car) shop->ShopCamera()->SetVehicleHeight(car->Physics->BodyCollider->Mesh()->data.Bounds().second.y);
    return car;
}

void Showroom::OnDeveloperPage() {
    if (m_map)
        for (const Ref<Node>& pin : m_place->FindNode("Pins")->Children())
            if (Gui::Button("Fly to " + pin->Name())) m_map->MoveTo(pin->Position());
    // Inactive cameras are listed as well, so that one switched off can still be chosen.
    if (Hub::Exists())
        for (const Ref<VirtualCamera>& camera : m_place->FindAllInChildren<VirtualCamera>(Inactive::Too))
            if (Gui::Button(camera->GetNode()->Name())) Hub::Get()->SetCurrentCamera(camera);
}

}  // namespace torvex::game

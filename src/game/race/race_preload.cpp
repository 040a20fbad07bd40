#include "game/race/race_preload.h"

#include "core/files.h"
#include "engine/render/gpu.h"
#include "engine/render/renderer.h"
#include "engine/resource/preload.h"
#include "game/base/game.h"
#include "game/car_body/car_resources.h"
#include "game/garage/user_car_manager.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race.h"
#include "game/race/race_controller.h"
#include "game/scenery/device_quality.h"

namespace torvex::game {
namespace {

using CarLoader = AsyncLoader<Shared<CarResources>>;

HeldResources g_lastTextures;  // the next track shares most of them

std::vector<CarLoader> LoadCars(Component& host, const RaceEventData& race) {
    std::vector<CarLoader> cars;
    const auto load = [&](const Shared<CarVariant>& variant, ePlayerType driver, int lod) {
        if (variant)
            cars.push_back(
                CarResources::LoadAsync(host, variant->PrefabName, variant->DecalAlbedo, driver, lod));
    };
    const Shared<CarData> own =
        race.PlayerCarVariant.empty() ? Game::UserCarManager()->SelectedUserCarData() : nullptr;
    load(CarVariant::Load(own ? own->BaseVariantName : race.PlayerCarVariant), ePlayerType::Local,
         DeviceQuality::PlayerCarInRaceLod());
    for (const std::string& variant : race.OpponentCarVariants)
        if (!variant.empty())
            load(CarVariant::Load(variant), ePlayerType::AI, DeviceQuality::OpponentCarInRaceLod());
    return cars;
}

// None when the scene doesn't name one.
Shared<Environment> SkyOf(const std::string& scene) {
    const std::string path = Resources::PathOf("scenes", scene);
    const Yaml file = ParseYaml(ReadFile(path).value_or(""), path);
    const Yaml* const lighting = file.Find("lighting");
    const Yaml* const name = lighting ? lighting->Find("environment") : nullptr;
    return name ? Resources::Load<Environment>(name->text) : nullptr;
}

}  // namespace

Routine PreloadRace(Ref<Component> host, std::string scene) {
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    const Shared<RaceEventData> race = payload ? payload->RaceEvent() : nullptr;
    if (!Renderer::IsRunning() || !race || race->TrackSceneName() != scene) co_return;

    const HeldResources held = std::make_shared<HeldResources::element_type>();
    const std::vector<CarLoader> cars = LoadCars(*host, *race);
    const RoutineHandle track = host->Start(Preload(race->TrackPrefab, held));
    const Shared<Environment> sky = SkyOf(scene);
    while (!gpu::IsFrameDue() || gpu::PrepareSky(sky))
        co_await NextFrame();  // the loading screen fades in meanwhile
    co_await Until([] { return !SplashScreenData::Current(); });
    std::erase_if(*held, [](const Shared<Resource>& resource) { return !resource.As<Texture>(); });
    g_lastTextures = held;
}

}  // namespace torvex::game

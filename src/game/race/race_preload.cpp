/*
 * Loads the cars, the track and the sky of a race before its scene opens. PreloadRace starts the
 * loaders on the host, waits for the track's layout, looks up the sky that fits it and has that
 * prepared over several frames. The routine's locals hold the results until the splash screen has
 * gone; after that the textures alone are kept.
 */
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
#include "game/tracks/track_data.h"
#include "game/tracks/track_light.h"
#include "game/tracks/track_scene_names.h"

namespace torvex::game {
namespace {

using CarLoader = AsyncLoader<Shared<CarResources>>;

// Stays filled between races, until the next preload puts its own set here.
HeldResources g_lastTextures;  // the next track shares most of them

std::vector<CarLoader> LoadCars(Component& host, const RaceEventData& race) {
    std::vector<CarLoader> cars;
    const auto load = [&](const Shared<CarVariant>& variant, ePlayerType driver, int lod) {
        if (variant)
            cars.push_back(
                CarResources::LoadAsync(host, variant->PrefabName, variant->DecalAlbedo, driver, lod));
    };
    // A race that lends a car names its variant; otherwise the player's selected car is loaded, by
    // its base variant.
    const Shared<CarData> own =
        race.PlayerCarVariant.empty() ? Game::UserCarManager()->SelectedUserCarData() : nullptr;
    load(CarVariant::Load(own ? own->BaseVariantName : race.PlayerCarVariant), ePlayerType::Local,
         DeviceQuality::PlayerCarInRaceLod());
    for (const std::string& variant : race.OpponentCarVariants)
        if (!variant.empty())
            load(CarVariant::Load(variant), ePlayerType::AI, DeviceQuality::OpponentCarInRaceLod());
    return cars;
}

// Reads the name straight from the scene's YAML, without building the scene. An unreadable file is
// parsed as empty text, and a missing entry gives an empty name.
std::string SkyOfScene(const std::string& scene) {
    const std::string path = Resources::PathOf("scenes", scene);
    const Yaml file = ParseYaml(ReadFile(path).value_or(""), path);
    const Yaml* const lighting = file.Find("lighting");
    const Yaml* const name = lighting ? lighting->Find("environment") : nullptr;
    return name ? name->text : "";
}

// A layout may have an hour of its own. None when nobody names a sky.
Shared<Environment> SkyOf(const std::string& scene, const Template& layout) {
    // The scene's sky comes first, and a light in the furniture for the scene's hour replaces it.
    // If several pieces have a light, the last one decides.
    std::string name = SkyOfScene(scene);
    // Built just to search its nodes for lights, and destroyed again below. The name is a copy by
    // then and outlives the tree.
    const Ref<Node> trial = layout.Build();
    if (const Ref<TrackData> track = trial->Find<TrackData>())
        for (const Ref<Node>& furniture :
             scene.ends_with(TrackSceneNames::kDaySceneSuffix)     ? track->DayFurnitureArray()
             : scene.ends_with(TrackSceneNames::kNightSceneSuffix) ? track->NightFurnitureArray()
                                                                   : track->RaceFurnitureArray())
            if (const Ref<TrackLight> light = furniture ? furniture->Find<TrackLight>() : nullptr)
                name = light->EnvironmentName();
    DestroyNow(trial);
    return name.empty() ? nullptr : Resources::Load<Environment>(name);
}

}  // namespace

Routine PreloadRace(Ref<Component> host, std::string scene) {
    // payload is a reference and is read before the first wait only; race is a shared pointer that
    // keeps the event alive through the waits.
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    const Shared<RaceEventData> race = payload ? payload->RaceEvent() : nullptr;
    if (!Renderer::IsRunning() || !race || race->TrackSceneName() != scene) co_return;

    const HeldResources held = std::make_shared<HeldResources::element_type>();
    // Not read again, but the list must live as long as the routine: it holds the car loaders
    // until the splash screen has gone.
    const std::vector<CarLoader> cars = LoadCars(*host, *race);
    host->Start(Preload(race->TrackPrefab, held));
    const Shared<Template> layout = co_await LoadTemplate(race->TrackPrefab);
    const Shared<Environment> sky = layout ? SkyOf(scene, *layout) : nullptr;
    // PrepareSky runs only when a frame is due, as || skips it otherwise, and is called again
    // until it returns false.
    while (!gpu::IsFrameDue() || gpu::PrepareSky(sky))
        co_await NextFrame();  // the loading screen fades in meanwhile
    co_await Until([] { return !SplashScreenData::Current(); });
    // Drops whatever isn't a texture from the track's resources, so that meshes and the like
    // aren't held here after the race.
    std::erase_if(*held, [](const Shared<Resource>& resource) { return !resource.As<Texture>(); });
    // The former set is let go only now, so textures that both tracks use stay loaded throughout.
    g_lastTextures = held;
}

}  // namespace torvex::game

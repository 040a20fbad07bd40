/*
 * Brings up the 3D place that belongs to a screen and then has the screen opened over it.
 * GoToScreen routes an event that SetupScreen receives; this ends the change under way, hides the
 * other places and starts SetUpPlace, which sets the sky, awaits the routine for the place and
 * routes the screen onwards. The shop, the map and the delivery are instantiated when first needed
 * and kept in members for the next visit. Initialise prepares audio and customisations before it
 * asks for the first screen.
 */
#include "game/hub/frontend.h"

#include "engine/object/scene.h"
#include "engine/render/gpu.h"
#include "engine/resource/preload.h"
#include "game/audio/audio_manager.h"
#include "game/base/game.h"
#include "game/base/request.h"
#include "game/cars/current_race.h"
#include "game/hub/car_delivery.h"
#include "game/hub/hub.h"
#include "game/hub/shop_hub.h"
#include "game/hub/world_map.h"
#include "game/player/ftue_manager.h"
#include "game/popups/splash_screen_data.h"
#include "game/scenery/shader_consts.h"

namespace torvex::game {
namespace {

// A screen's name, alone or with its data behind it.
Value PartOf(const Value& parameter, int index) {
    // A bare value becomes a list of one, so index 0 finds the screen in either form. For a lone
    // CarDeliveryScreen index 1 gives an empty Value; for a list of the screen and a kind it gives
    // the kind.
    const List<Value> parts = parameter.If<List<Value>>().value_or(List<Value>{parameter});
    return index < parts.Count() ? parts[index] : Value();
}

template <class T>
bool IsShown(const Ref<T>& place) {
    return place && place->GetNode()->IsActiveSelf();
}

}  // namespace

DESCRIBE(Frontend, EventSubscriber) {
    FIELDS(m_hub, m_shopHubResource, m_worldMapResource, m_italyMapResource, m_carDeliveryResource,
           m_roomEnvironment, m_mapEnvironment);
}

Frontend::Place Frontend::PlaceOf(ScreenNames screen) {
    using enum ScreenNames;
    switch (screen) {
        case CarScreen:
        case UpgradeScreen:
        case CustomisationScreen:
        case InventoryCarsScreen:
        case ClubScreen:
        case HubPhotoScreen:
        case TorvexPassScreen:
        case EventHubScreenNew: return Place::Hub;
        case ShopScreen: return Place::Shop;
        case WorldMapScreen: return Place::WorldMap;
        case ItalyMapScreen: return Place::ItalyMap;
        case CarDeliveryScreen: return Place::CarDelivery;
        default: return Place::None;
    }
}

// ---------------------------------------------------------------- start

void Frontend::OnCreate() {
    EventSubscriber::OnCreate();
    s_instance = this;
    Game::hub = this;
    LogProgress("Frontend - OnCreate.");
}

void Frontend::Subscribe() { SubscribeTo(GameUIEventCode::Frontend_GoToScreen, &Frontend::SetupScreen); }

Routine Frontend::Initialise() {
    // The steps below use Game, so when none exists yet it is booted and logged in first.
    if (!Game::Exists()) co_await BootByItself();

    LogProgress("Frontend - Audio.");
    if (!AudioManager::MusicStarted) AudioManager::StartMusic();
    constexpr const char* kSounds = "SFXFrontendUI";
    if (!Instantiate(kSounds, GetNode()))
        Debug::LogError("Unable to load the frontend SFX UI resource: {0}", kSounds);

    LogProgress("Frontend - Customisations.");
    Game::SetupCustomisationsData();

    LogProgress("Frontend - Setup Screen.");
    const Shared<SplashScreenData> splash = SplashScreenData::Current();
    if (splash && splash->m_screenToFollow != ScreenNames::None)
        GoToScreen(splash->m_screenToFollow, splash->m_screenToFollowParameter);
    else
        GoToScreen(ScreenNames::CarScreen);

    LogProgress("Frontend - Initialise finished.");
    // Set once the first screen has been asked for. Its place may still be loading then, as
    // SetUpPlace runs in a routine of its own that isn't awaited here.
    m_isInitialised = true;
}

// A developer has opened this scene, so the tutorial race is left out.
Routine Frontend::BootByItself() {
    co_await Game::BootWithLogin();
    Game::FTUEManager()->CompleteFTUEStep(FTUEStory::MainFTUE, FTUEStep::SteeringTutorial, nullptr, kQuiet);
}

// ---------------------------------------------------------------- changing places

void Frontend::GoToScreen(ScreenNames screen, const Value& data) {
    EventRouter::Route(GameUIEventCode::Frontend_GoToScreen,
                       data.IsNothing() ? Value(screen) : Value(List<Value>{screen, data}));
}

void Frontend::SetupScreen(const Value& parameter) {
    // A parameter without a screen's name returns before anything is stopped or hidden, so a
    // change under way goes on.
    const std::optional<ScreenNames> screen = PartOf(parameter, 0).If<ScreenNames>();
    if (!screen) return Debug::LogError("Frontend:SetupScreen expected to receive a screen's name.");

    // Stopped before the places are hidden, or the older routine could go on to show its place
    // again and open its screen over the new one.
    Stop(m_placeChange);
    const Place place = PlaceOf(*screen);
    TearDownAllBut(place);
    if (place != Place::None) m_placeChange = Start(SetUpPlace(place, parameter));
}

void Frontend::TearDownAllBut(Place place) {
    if (place != Place::Hub && IsShown(m_hub)) m_hub->Setup(false);
    if (place != Place::Shop && IsShown(m_shopHub)) m_shopHub->Setup(false);
    // m_worldMap holds whichever map is loaded. Going to the Italy map hides it too, and SetUpMap
    // shows it again if it is already the right one.
    if (place != Place::WorldMap && IsShown(m_worldMap)) m_worldMap->Setup(false);
    if (place != Place::CarDelivery && IsShown(m_carDelivery)) m_carDelivery->Setup({}, false);
}

// The screen opens even when its place can't be loaded.
Routine Frontend::SetUpPlace(Place place, Value parameter) {
    const bool isMap = place == Place::WorldMap || place == Place::ItalyMap;
    const std::string& sky = isMap ? m_mapEnvironment : m_roomEnvironment;
    // Painted in one go it would hold up a frame. The room's is painted behind the loading screen.
    while (isMap && !sky.empty() && gpu::PrepareSky(Resources::Load<Environment>(sky))) co_await NextFrame();
    if (const Ref<SceneLighting> lighting = First<SceneLighting>()) lighting->environment = sky;

    if (place == Place::Hub) co_await SetUpHub();
    if (place == Place::Shop) co_await SetUpShop();
    if (isMap) co_await SetUpMap(place == Place::WorldMap ? m_worldMapResource : m_italyMapResource);
    if (place == Place::CarDelivery) co_await SetUpDelivery(parameter);
    // Comes last, so that the screen finds its place set up. A change that was stopped on the way
    // doesn't get here, and its screen stays closed.
    EventRouter::Route(VantorUIEventCode::GoToScreen, parameter);
}

Routine Frontend::SetUpHub() {
    // Asked before Setup, which populates the slots and so would hide that this is the first
    // visit.
    const bool isFirstTime = !m_hub->HasHeroCars();
    if (isFirstTime) LogProgress("Frontend - hub.");
    m_hub->Setup(true);
    if (isFirstTime) co_await Start(ShaderWarmup::Warmup());  // on its own, so that it is never cut short
    if (CurrentRace::showBootPopups) co_await CurrentRace::showBootPopups(Scenes::Current());
}

Routine Frontend::SetUpShop() {
    // A failed load leaves m_shopHub empty, so the next visit to the shop tries again.
    if (!m_shopHub) {
        co_await Preload(m_shopHubResource);
        m_shopHub = LoadPlace<ShopHub>(m_shopHubResource, "shop hub");
    }
    if (m_shopHub) m_shopHub->Setup(true);
}

// Only one map is in memory at a time.
Routine Frontend::SetUpMap(std::string resource) {
    if (!m_worldMap || m_currentWorldMapResource != resource) {
        // The member is emptied before the waits below. If this change is stopped during one of
        // them, the next finds no map and loads its own.
        if (m_worldMap) Destroy(std::exchange(m_worldMap, nullptr)->GetNode());
        co_await NextFrame();
        Resources::UnloadUnused();
        // Preloading waits until the old map is destroyed and its resources are unloaded; done
        // earlier, it would hold the resources of both.
        co_await Preload(resource);
        m_worldMap = LoadPlace<WorldMap>(resource, "world map");
        // Noted even when the load has failed. The empty m_worldMap still forces another try next
        // time.
        m_currentWorldMapResource = resource;
    }
    if (m_worldMap) m_worldMap->Setup(true);
}

Routine Frontend::SetUpDelivery(Value parameter) {
    if (!m_carDelivery) {
        co_await Preload(m_carDeliveryResource);
        m_carDelivery = LoadPlace<CarDelivery>(m_carDeliveryResource, "car delivery");
    }
    // Leaves before DequeuePendingCar, so that no car is taken off the queue without a place to
    // show it in.
    if (!m_carDelivery) co_return;
    const auto kind = PartOf(parameter, 1).If<PendingCarsToReveal>().value_or(PendingCarsToReveal::None);
    m_carDelivery->Setup(Game::Get()->DequeuePendingCar(kind), true);
    // Holds back SetUpPlace, and with it the opening of the screen, until the delivery reports
    // that it is ready.
    co_await Until([this] { return m_carDelivery->IsSetup(); });
}

template <class T>
Ref<T> Frontend::LoadPlace(const std::string& resource, const char* what) const {
    LogProgress(Format("Frontend - Loading the {0}: {1}", what, resource));
    const Ref<T> place = InstantiateAs<T>(resource, GetNode());
    if (!place) Debug::LogError("Unable to load the {0} resource: {1}", what, resource);
    return place;
}

}  // namespace torvex::game

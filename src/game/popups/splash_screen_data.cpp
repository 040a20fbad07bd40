/*
 * Builds the data that tells the splash screen how to appear and which scene and screen come after
 * it, then shows it. The constructors delegate to one another and differ in how they find the
 * scene and screen. The GoTo functions make such data and pass it to Show, which opens the splash
 * screen or refreshes the one already open. The current data is shared through g_current.
 */
#include "game/data/wire/live_config.h"
#include "game/popups/splash_screen_data.h"
#include "engine/object/scene.h"
#include "engine/uikit/screens/screen_manager.h"
#include "game/base/game.h"
#include "game/tracks/track_scene_names.h"

namespace torvex::game {

namespace {

// Stays set after the splash screen has closed, which is why Current asks for an open one before
// returning it.
Shared<SplashScreenData> g_current;

// Null unless there is a screen manager whose current screen is open and is the splash screen.
Ref<VantorScreenBase> OpenSplashScreen() {
    const Ref<VantorScreenManager> screens = First<VantorScreenManager>();
    const Ref<VantorScreenBase> current = screens ? screens->CurrentScreen() : nullptr;
    return current && current->IsOpen() && current->ScreenName() == ScreenNames::SplashScreen ? current
                                                                                              : nullptr;
}

}  // namespace

DESCRIBE(SplashScreenData, Record) { FIELDS(m_reveal, m_revealImage, m_sceneToFollow, m_screenToFollow); }

// Christmas comes before Halloween when both are on. Without a live config the Christmas test is
// skipped and Halloween alone decides.
std::string SplashScreenData::FrontendSceneName() {
    const Shared<LiveConfigVars> config = Game::LiveConfigVars();
    if (config && config->ChristmasHubEnabledBool(Game::ServerUtcDateTime()))
        return kFrontendChristmasSceneName;
    return Game::HalloweenAssetsEnabled() ? kFrontendHalloweenSceneName : kFrontendSceneName;
}

SplashScreenData::SplashScreenData(RevealType reveal, RevealImageType image, bool triggerSync,
                                   bool triggerDataUpdate, bool showDataUpdatePopup, bool accountDeleted)
    : m_accountDeleted(accountDeleted),
      m_reveal(reveal),
      m_revealImage(image),
      m_triggerSync(triggerSync),
      m_triggerDataUpdate(triggerDataUpdate),
      m_showDataUpdatePopup(showDataUpdatePopup) {
    // Without a sync, the scene and screen to follow keep their defaults.
    if (!triggerSync) return;
    m_sceneToFollow = FrontendSceneName();
    m_screenToFollow = ScreenNames::CarScreen;
}

SplashScreenData::SplashScreenData(RevealType reveal, RevealImageType image, const std::string& trackScene)
    : SplashScreenData(reveal, image) {
    // The dressed scene replaces only the off-road one, and all conditions must hold. The callback
    // is tested before it is called, and a scene that doesn't exist falls back to the plain track.
    const bool isDressed = trackScene == kOffRoadSceneName && isNextRaceSeasonal && isNextRaceSeasonal() &&
                           Game::HalloweenAssetsEnabled() && Scenes::Exists(kOffRoadHalloweenSceneName);
    m_sceneToFollow =
        TrackSceneNames::CheckForLegacySceneName(isDressed ? kOffRoadHalloweenSceneName : trackScene);
}

// Looks for a screen named after the scene: "Frontend" gives "FrontendScreen". If ScreenNames has
// no such name, CarScreen is used.
SplashScreenData::SplashScreenData(RevealType reveal, RevealImageType image, SceneToSwitchTo scene)
    : SplashScreenData(reveal, image, scene,
                       TryParse<ScreenNames>(NameOf(scene) + "Screen").value_or(ScreenNames::CarScreen), {}) {
    // Prize cars waiting to be revealed replace the screen chosen above, but only on the way to
    // the frontend. Exists is asked before Get.
    if (scene != SceneToSwitchTo::Frontend || !Game::Exists() ||
        !Game::Get()->HasPendingCarToReveal(PendingCarsToReveal::PrizeCars))
        return;
    m_screenToFollow = ScreenNames::CarDeliveryScreen;
    m_screenToFollowParameter = PendingCarsToReveal::PrizeCars;
}

// Frontend stands for whichever seasonal hub applies now; for another value its own name is the
// scene's name.
SplashScreenData::SplashScreenData(RevealType reveal, RevealImageType image, SceneToSwitchTo scene,
                                   ScreenNames screen, Value parameter)
    : SplashScreenData(reveal, image, screen, std::move(parameter), false) {
    m_sceneToFollow = scene == SceneToSwitchTo::Frontend ? FrontendSceneName() : NameOf(scene);
}

// Sets no scene, so only the screen changes unless a delegating constructor adds one.
SplashScreenData::SplashScreenData(RevealType reveal, RevealImageType image, ScreenNames screen,
                                   Value parameter, bool closePopups)
    : m_reveal(reveal),
      m_revealImage(image),
      m_closePopups(closePopups),
      m_screenToFollow(screen),
      m_screenToFollowParameter(std::move(parameter)) {}

void SplashScreenData::GoToScreen(ScreenNames screen, RevealImageType image, const Value& parameter) {
    Show(Make<SplashScreenData>(RevealType::FadeIn, image, screen, parameter, false));
}

void SplashScreenData::GoToScene(const std::string& scene, RevealImageType image) {
    Show(Make<SplashScreenData>(RevealType::FadeIn, image, scene));
}

void SplashScreenData::GoToHub() {
    Show(Make<SplashScreenData>(RevealType::FadeIn, RevealImageType::NightTime, SceneToSwitchTo::Frontend));
}

Shared<SplashScreenData> SplashScreenData::Current() { return OpenSplashScreen() ? g_current : nullptr; }
void SplashScreenData::SetCurrent(const Shared<SplashScreenData>& data) { g_current = data; }

// The data must not be null when a splash screen is open, since it is written to here. An open one
// isn't opened again: the caller's reveal, such as FadeIn, is overwritten with ShowNow and the
// screen gets the new content.
void SplashScreenData::Show(const Shared<SplashScreenData>& data) {
    const List<Value> content{ScreenNames::SplashScreen, data};
    const Ref<VantorScreenBase> splash = OpenSplashScreen();
    if (!splash) return EventRouter::Route(VantorUIEventCode::GoToScreen, content);
    data->m_reveal = RevealType::ShowNow;
    splash->RefreshContent(content);
}

}  // namespace torvex::game

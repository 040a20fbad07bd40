// What the loading screen is asked to do: how to appear, what to fetch, and where to go behind it.
//
//     SplashScreenData::GoToScene(track, RevealImageType::Daytime);
//     SplashScreenData::GoToScreen(ScreenNames::ShopScreen, RevealImageType::NightTime, OverlayNames::ShopLootOverlay);
//     SplashScreenData::Show(Make<SplashScreenData>(…));
#pragma once

#include "engine/uikit/screens/names.h"

namespace torvex::game {

struct SplashScreenData : Record {
    REGISTERED(SplashScreenData)
public:
    NESTED_ENUM(RevealType, int32_t, FadeIn, ShowNow)
    NESTED_ENUM(RevealImageType, int32_t, Daytime,
                NightTime)  // day on the way to a track, night on the way home
    NESTED_ENUM(SceneToSwitchTo, int32_t, Frontend, TestRace, RepeatedTestRace, GhostViewer, PvGTestRace)

    static constexpr const char *kFrontendSceneName = "Frontend",
                                *kFrontendChristmasSceneName = "Frontend_Christmas",
                                *kFrontendHalloweenSceneName = "Frontend_Halloween",
                                *kFTUERaceSceneName = "BeachCoast_Day", *kOffRoadSceneName = "OffRoad",
                                *kOffRoadHalloweenSceneName = "OffRoad_Halloween";
    static std::string FrontendSceneName();  // the hub, as the season dresses it

    SplashScreenData() = default;
    // Stays up until another screen opens.
    SplashScreenData(RevealType reveal, RevealImageType image) : m_reveal(reveal), m_revealImage(image) {}
    // After a sync it goes on to the hub.
    SplashScreenData(RevealType reveal, RevealImageType image, bool triggerSync, bool triggerDataUpdate,
                     bool showDataUpdatePopup, bool accountDeleted);
    SplashScreenData(RevealType reveal, RevealImageType image, const std::string& trackScene);
    SplashScreenData(RevealType reveal, RevealImageType image, SceneToSwitchTo scene);  // to its first screen
    SplashScreenData(RevealType reveal, RevealImageType image, SceneToSwitchTo scene, ScreenNames screen,
                     Value parameter);
    // Stays in this scene.
    SplashScreenData(RevealType reveal, RevealImageType image, ScreenNames screen, Value parameter,
                     bool closePopups);

    // A loading screen that is up already stays, and does what it is now asked at once.
    static void Show(const Shared<SplashScreenData>& data);
    // These fade in.
    static void GoToScene(const std::string& scene, RevealImageType image);
    static void GoToScreen(ScreenNames screen, RevealImageType image, const Value& parameter = {});
    static void GoToHub();  // by way of the delivery when a car was won

    static Shared<SplashScreenData>
    Current();  // of the open loading screen; none while that isn't the current one
    static void SetCurrent(const Shared<SplashScreenData>& data);

    // Makes the tutorial race the pending one and gives its scene.
    static inline std::string (*prepareTutorialRace)() = nullptr;
    // Whether the race that comes next is dressed for the season.
    static inline bool (*isNextRaceSeasonal)() = nullptr;
    static inline bool skipsBootPopups = false;  // in a run where nobody could answer them

    bool m_accountDeleted = false;  // just now: it says so and reboots
    RevealType m_reveal = RevealType::FadeIn;
    RevealImageType m_revealImage = RevealImageType::Daytime;
    bool m_triggerSync = false;
    bool m_triggerDataUpdate = false, m_showDataUpdatePopup = false;  // before the sync
    bool m_closePopups = false;
    std::string m_sceneToFollow;  // empty to stay in this scene
    ScreenNames m_screenToFollow = ScreenNames::None;
    Value m_screenToFollowParameter;
};

}  // namespace torvex::game

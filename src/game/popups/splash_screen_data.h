// What the loading screen is asked to do: to show itself, and where to go behind it.
//
//     EventRouter::Route(VantorUIEventCode::GoToScreen,
//                        List<Value>{ScreenNames::SplashScreen, Make<SplashScreenData>(…)});
#pragma once

#include "engine/uikit/screens/names.h"

namespace torvex::game {

struct SplashScreenData : Record {
    REGISTERED(SplashScreenData)
public:
    NESTED_ENUM(RevealType, int32_t, FadeIn, ShowNow)
    NESTED_ENUM(RevealImageType, int32_t, Daytime, NightTime)
    NESTED_ENUM(SceneToSwitchTo, int32_t, Frontend, TestRace, RepeatedTestRace, GhostViewer, PvGTestRace)

    // Stays up until another screen opens.
    SplashScreenData(RevealType reveal, RevealImageType image) : m_reveal(reveal), m_revealImage(image) {}
    SplashScreenData(RevealType reveal, RevealImageType image, std::string scene)
        : m_reveal(reveal), m_revealImage(image), m_sceneToFollow(std::move(scene)) {}
    SplashScreenData(RevealType reveal, RevealImageType image, SceneToSwitchTo scene)
        : m_reveal(reveal), m_revealImage(image), m_sceneToFollow(NameOf(scene)) {}
    SplashScreenData() = default;

    // Fades in and changes the scene. A loading screen that is up already stays, and changes it at once.
    static void GoToScene(const std::string& scene, RevealImageType image);
    static void Show(const Shared<SplashScreenData>& data);  // likewise, whatever it asks for

    RevealType m_reveal = RevealType::FadeIn;
    RevealImageType m_revealImage = RevealImageType::Daytime;
    std::string m_sceneToFollow;       // empty to stay in this scene
    bool m_requestSync = false;        // first asks the backend for the player's state
    bool m_requestDataUpdate = false;  // and before that for newer tables
};

}  // namespace torvex::game

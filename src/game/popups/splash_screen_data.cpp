#include "game/popups/splash_screen_data.h"
#include "engine/object/scene.h"
#include "engine/uikit/screens/screen_manager.h"

namespace torvex::game {

DESCRIBE(SplashScreenData, Record) { FIELDS(m_reveal, m_revealImage, m_sceneToFollow, m_requestSync); }

void SplashScreenData::GoToScene(const std::string& scene, RevealImageType image) {
    const Ref<VantorScreenManager> screens = First<VantorScreenManager>();
    const Ref<VantorScreenBase> current = screens ? screens->CurrentScreen() : nullptr;
    const bool isUp = current && current->ScreenName() == ScreenNames::SplashScreen;
    const auto data = Make<SplashScreenData>(isUp ? RevealType::ShowNow : RevealType::FadeIn, image, scene);
    const List<Value> content{ScreenNames::SplashScreen, data};
    if (isUp)
        current->RefreshContent(content);
    else
        EventRouter::Route(VantorUIEventCode::GoToScreen, content);
}

}  // namespace torvex::game

#include "game/popups/splash_screen_data.h"
#include "engine/object/scene.h"
#include "engine/uikit/screens/screen_manager.h"

namespace torvex::game {

DESCRIBE(SplashScreenData, Record) { FIELDS(m_reveal, m_revealImage, m_sceneToFollow, m_requestSync); }

void SplashScreenData::GoToScene(const std::string& scene, RevealImageType image) {
    Show(Make<SplashScreenData>(RevealType::FadeIn, image, scene));
}

void SplashScreenData::Show(const Shared<SplashScreenData>& data) {
    const Ref<VantorScreenManager> screens = First<VantorScreenManager>();
    const Ref<VantorScreenBase> current = screens ? screens->CurrentScreen() : nullptr;
    const bool isUp = current && current->ScreenName() == ScreenNames::SplashScreen;
    if (isUp) data->m_reveal = RevealType::ShowNow;
    const List<Value> content{ScreenNames::SplashScreen, data};
    if (isUp)
        current->RefreshContent(content);
    else
        EventRouter::Route(VantorUIEventCode::GoToScreen, content);
}

}  // namespace torvex::game

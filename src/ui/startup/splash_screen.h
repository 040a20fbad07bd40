// The loading screen: it covers every change of scene.
#pragma once

#include "engine/uikit/screens/screen_base.h"
#include "game/popups/splash_screen_data.h"

namespace torvex::game {

class SplashScreen : public VantorScreenBase {
    REGISTERED(SplashScreen)
public:
    using Data = SplashScreenData;
    static constexpr float kFadeGroupFadeInTime = 0.45f;  // seconds

    void RefreshContent(const Value& payload) override;
    void OnUpdate() override;

private:
    Routine Reveal();

    Ref<torvex::CanvasGroup> m_fadeGroup;
    Shared<Data> m_data;
};

}  // namespace torvex::game

// The loading screen. It covers the boot and every change of scene, and tells the player when the backend fails.
#pragma once

#include "engine/uikit/screens/popup_base.h"
#include "game/popups/splash_screen_data.h"
#include "ui/dialogs/request_overlay.h"

namespace torvex::game {

struct SplashScreenSetup {
    REGISTERED_VALUE(SplashScreenSetup)
    std::string SplashScreenImageName;
    Ref<Node> Logo;  // may be none
    Colour Ground = Colour::kWhite;
};

struct DayNightSplashScreenSetup {
    REGISTERED_VALUE(DayNightSplashScreenSetup)
    SplashScreenSetup DaySplashScreen, NightSplashScreen;
    int32_t MinCampaignBosses = 0,
            MaxCampaignBosses = 0;  // beaten, both inclusive; unused in the default setup
};

class SplashScreen : public VantorScreenBase {
    REGISTERED(SplashScreen)
public:
    using Data = SplashScreenData;
    static constexpr float kFadeGroupFadeInTime = 0.45f, kMinSplashScreenDisplayTime = 0.85f;  // seconds
    static constexpr double kRegionWillSunsetWarningPeriodInDays = 14;

    struct BootPopup {
        PopupNames PopupName;
        Shared<VantorPopupData> PopupData;
    };

    const Shared<Data>& PayloadData() const { return m_data; }
    bool IsVisible() const { return m_isVisible; }  // it has faded in
    bool IsGameBooting() const { return m_isGameBooting; }
    bool IsGameRebooting() const { return m_isGameRebooting; }
    bool IsShowingBootPopup() const { return m_isShowingBootPopup; }
    Shared<Sprite> GetCurrentSplashImage() const {
        return m_splashImage ? m_splashImage->GetSprite() : nullptr;
    }

    // What must be answered before the first screen of the hub or of the tutorial race.
    std::vector<BootPopup> GatherBootPopups(const std::string& bootSceneName);
    void ShowBootPopup(const BootPopup& popup);

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;
    void OnHasTransitionedOut() override;
    void OnUpdate() override;

private:
    void CheckPostBootDataIntegrity();
    void SetSplashImages();
    void UpdateSplashLabel();
    Routine Reveal(Shared<Data> data);
    Routine FadeIn();
    static void SwapScene();

    // ---- failures (splash_errors.cpp)
    enum class LoginErrorDialogOKAction : uint8_t { RetryLoginOrSync, RetryDataUpdate, QuitGame };
    void CheckLoginAndSyncState();
    void ShowLoginErrorDialog(LocalisationKeys title, const std::string& message,
                              LoginErrorDialogOKAction action);
    void ShowAccountDeletedDialog(bool shouldReboot);
    void ShowUpgradeRequiredDialog();
    void ShowDataUpdatePopup(std::function<void()> then);
    Routine DelayedLoadTutorialScene();
    bool IsHubClosedToRegion() const;

    Ref<torvex::CanvasGroup> m_fadeGroup;
    Ref<Label> m_splashLabel;
    Ref<Image> m_splashImage, m_ground;
    Ref<InternetElement> m_internetElement;
    Ref<Node> m_spinnerElement;
    DayNightSplashScreenSetup m_defaultSplashScreenSetup;
    std::vector<DayNightSplashScreenSetup> m_additionalSplashScreenSetup;  // the first that fits wins
    std::string m_helpshiftSupportLink, m_helpshiftRegionUnsupportedLink, m_storePage;

    Shared<Data> m_data;  // none after a wrong payload
    bool m_isVisible = false, m_isGameBooting = false, m_isGameRebooting = false;
    bool m_isShowingBootPopup = false, m_isShowingDataUpdatePopup = false;
    bool m_isShowingErrorPopup = false;  // no further dialog opens
};

}  // namespace torvex::game

/*
 * Covers the game while something loads, then hands over to the next scene or screen.
 * RefreshContent() takes the payload, resets the flags, picks the picture and starts two routines
 * side by side: Reveal(), which does the waiting, and the preload of the race. Once Reveal() has
 * set m_isVisible, OnUpdate() keeps the label current and looks for failures, whose dialogs start
 * the retries that Reveal() waits for. The payload in m_data is shared with the empty scene
 * between two scenes, so it must be made current before SwapScene() runs.
 */
#include "ui/startup/splash_screen.h"

#include "core/easing.h"
#include "engine/camera/camera_blender.h"
#include "engine/object/scene.h"
#include "engine/render/renderer.h"
#include "engine/uikit/screens/screen_cameras.h"
#include "engine/uikit/widgets/screen_images.h"
#include "game/base/analytics.h"
#include "game/base/database_asset_manager.h"
#include "game/base/game.h"
#include "game/hub/frontend.h"
#include "game/player/ftue_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/race/race_preload.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {

DESCRIBE_VALUE(SplashScreenSetup) { FIELDS(SplashScreenImageName, Logo, Ground); }
DESCRIBE_VALUE(DayNightSplashScreenSetup) {
    FIELDS(DaySplashScreen, NightSplashScreen, MinCampaignBosses, MaxCampaignBosses);
}
DESCRIBE(SplashScreen, VantorScreenBase) {
    FIELDS(m_fadeGroup, m_splashLabel, m_splashImage, m_ground, m_internetElement, m_spinnerElement,
           m_defaultSplashScreenSetup, m_additionalSplashScreenSetup, m_helpshiftSupportLink,
           m_helpshiftRegionUnsupportedLink, m_storePage);
}

void SplashScreen::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    m_isVisible = m_isGameRebooting = m_isShowingBootPopup = m_isShowingDataUpdatePopup =
        m_isShowingErrorPopup = false;
    // Taken once, as the screen opens; it stays true here even when the boot finishes under this
    // screen.
    m_isGameBooting = Game::BootStage() != BootStageType::Done;
    // A payload of another type leaves m_data empty. Then no routine starts, and OnUpdate()
    // returns at once.
    m_data = Navigation::DataOf(payload).If<Shared<Data>>().value_or(nullptr);
    if (!m_data)
        return Debug::LogError("SplashScreen:RefreshContent expected to receive a SplashScreen:Data object.");

    // This may put another payload into m_data, so it must come before the lines below, which
    // publish it, draw from it and hand it to the routines.
    CheckPostBootDataIntegrity();
    Data::SetCurrent(m_data);
    SetSplashImages();
    UpdateSplashLabel();
    if (m_internetElement && (m_isGameBooting || m_data->m_triggerSync || m_data->m_triggerDataUpdate))
        m_internetElement->StartDetecting();
    SetActive(m_spinnerElement, true);
    Start("Reveal", Reveal(m_data));
    Start("Preload", PreloadRace(this, m_data->m_sceneToFollow));
}

// The hub must not open on tables that the backend has replaced.
void SplashScreen::CheckPostBootDataIntegrity() {
    // A replacement is needed only when the boot is over, the hub comes next, its tables are out
    // of date and the payload doesn't fetch new ones anyway.
    if (m_isGameBooting || m_data->m_triggerDataUpdate ||
        m_data->m_sceneToFollow != Data::FrontendSceneName() || !DatabaseAssetManager::DataUpdateRequired())
        return;
    m_data = Make<Data>(Data::RevealType::FadeIn, Data::RevealImageType::NightTime, true, true, true, false);
    Game::ResetGame();
}

void SplashScreen::SetSplashImages() {
    // Before there is a Game the count is 0, which picks the setup for a new player.
    const int bosses =
        Game::Exists() ? Game::UserTierManager()->GetCarClassBossesDefeated(CarClass::Road) : 0;
    // Both limits are inclusive and the first match wins: with ranges 0 to 2 and 2 to 5, two
    // beaten bosses give the first setup. When none fits, the default is used without a look at
    // its limits.
    const auto fitting = std::ranges::find_if(m_additionalSplashScreenSetup, [bosses](const auto& setup) {
        return setup.MinCampaignBosses <= bosses && bosses <= setup.MaxCampaignBosses;
    });
    const auto& pair = fitting != m_additionalSplashScreenSetup.end() ? *fitting : m_defaultSplashScreenSetup;
    const SplashScreenSetup& chosen = m_data->m_revealImage == Data::RevealImageType::Daytime
                                          ? pair.DaySplashScreen
                                          : pair.NightSplashScreen;
    // A setup without a picture changes nothing: the logos, the tint and the picture stay as they
    // are.
    if (chosen.SplashScreenImageName.empty()) return;

    const auto hideLogos = [](const DayNightSplashScreenSetup& setup) {
        SetActive(setup.DaySplashScreen.Logo, false);
        SetActive(setup.NightSplashScreen.Logo, false);
    };
    // All logos are hidden before the chosen one is shown, so a logo that several setups share
    // still ends up visible.
    hideLogos(m_defaultSplashScreenSetup);
    std::ranges::for_each(m_additionalSplashScreenSetup, hideLogos);
    SetActive(chosen.Logo, true);
    SetTint(m_ground, chosen.Ground);
    if (const Shared<Sprite> picture = Resources::Load<Sprite>(chosen.SplashScreenImageName))
        SetSprite(m_splashImage, picture);
    else
        Debug::LogError("Error while loading splash image");
}

void SplashScreen::UpdateSplashLabel() {
    if (!m_splashLabel) return;
    using Key = LocalisationKeys;
    // The order of the branches decides which text wins when several requests run at once. Until
    // the screen is visible the text is empty, which also wipes what the last use left in the
    // label.
    std::string text;
    if (!m_isVisible) {
    } else if (Game::LoginRequested()) {
        text = Localise(Key::BOOT_SPLASH_WAITING_TO_LOGIN);
    } else if (DatabaseAssetManager::DataDownloadInProgress()) {
        // Rounded up after clamping, so a started download doesn't read 0: 0.004 gives 1, 0.421
        // gives 43, and anything above 1 gives 100.
        const float percent = std::ceil(Clamp01(DatabaseAssetManager::DataDownloadProgress()) * 100);
        text = LocaliseFormat(Key::APP_ASSET_UPDATE_DOWNLOADING_SPLASH_SCREEN, ToInt32(percent));
    } else if (Game::SyncRequested()) {
        text = Localise(Key::BOOT_SPLASH_NETWORK_SYNC);
    } else if (Game::SyncSucceeded() && !m_splashLabel->GetText().empty()) {
        // This text only follows another one. RefreshContent() has emptied the label, so a change
        // of scene that had nothing to wait for stays without a text.
        const bool hasGarage =
            Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::FixerIntroduction);
        text =
            Localise(hasGarage ? Key::BOOT_SPLASH_PREPARING_GARAGE : Key::BOOT_SPLASH_PREPARING_FIRST_RACE);
    }
    m_splashLabel->SetText(text);
}

void SplashScreen::OnUpdate() {
    // Waiting for m_isVisible keeps error dialogs from opening over a half faded screen. The label
    // and the checks also need a Game.
    if (!m_data || !m_isVisible || !IsOpen() || !Game::Exists()) return;
    UpdateSplashLabel();
    CheckLoginAndSyncState();
}

// It only waits; OnUpdate offers another try of whatever fails. All times are real, since the game may be paused.
Routine SplashScreen::Reveal(Shared<Data> data) {
    // Taken before the fade, which therefore counts towards the minimum display time: of 0.85 s, a
    // fade of 0.45 s leaves about 0.4 s.
    const double start = Clock::RealTime();
    if (m_fadeGroup && data->m_reveal == Data::RevealType::FadeIn) co_await FadeIn();
    if (m_fadeGroup) m_fadeGroup->SetAlpha(1);
    // Must be set before the waits below. They end only on success, and OnUpdate() offers no retry
    // while this is false.
    m_isVisible = true;
    // Comes before the data update popup is opened, which would otherwise be closed along with the
    // rest.
    if (data->m_closePopups) Navigation::CloseAllPopups();

    if (data->m_triggerDataUpdate) {
        if (data->m_showDataUpdatePopup) ShowDataUpdatePopup(nullptr);
        while (m_isShowingDataUpdatePopup) co_await NextFrame();
        // The end of the request doesn't mean success, so the loop after it goes on until a later
        // try has succeeded. The sync starts only after that.
        co_await Game::StartDelegateCoroutine(DatabaseAssetManager::RequestUpdatedData());
        while (!DatabaseAssetManager::DataUpdateSucceeded()) co_await NextFrame();
    }
    if (data->m_triggerSync) {
        Game::RetrySync();
        while (!Game::SyncSucceeded()) co_await NextFrame();
    }
    if (!data->m_sceneToFollow.empty()) {
        co_await Renderer::FrameShown();  // while the next scene's shaders are compiled it stands still
        // With the hub closed the cover stays, and CheckLoginAndSyncState() shows the dialog that
        // quits the game. A following scene takes precedence over a following screen and skips the
        // minimum display time.
        if (!IsHubClosedToRegion()) SwapScene();
        co_return;
    }

    while (CameraBlender::IsBlending() || Clock::RealTime() < start + kMinSplashScreenDisplayTime)
        co_await NextFrame();
    if (data->m_screenToFollow == ScreenNames::None) co_return;
    const Value& parameter = data->m_screenToFollowParameter;
    // The event takes the bare screen name, or a list of the name and its parameter when there is
    // one.
    const Value target = parameter.IsNothing() ? Value(data->m_screenToFollow)
                                               : Value(List<Value>{data->m_screenToFollow, parameter});
    if (Frontend::Exists())
        EventRouter::Route(GameUIEventCode::Frontend_GoToScreen, target);
    else
        EventRouter::Route(VantorUIEventCode::GoToScreen, target);
}

// Needs m_fadeGroup, which the caller checks. The loop ends before full alpha: with steps of 0.1 s
// the last value set is for 0.4 of 0.45 s, so Reveal() sets 1 afterwards.
Routine SplashScreen::FadeIn() {
    m_fadeGroup->SetAlpha(0);
    co_await NextFrame();
    for (float elapsed = 0; elapsed < kFadeGroupFadeInTime; elapsed += Clock::UnscaledStep()) {
        m_fadeGroup->SetAlpha(Ease(Easing::SineIn, elapsed / kFadeGroupFadeInTime));
        co_await NextFrame();
    }
}

// The empty scene in between frees the old one, and reads its target from SplashScreenData::Current().
void SplashScreen::SwapScene() {
    if (ScreenCameras::Exists()) ScreenCameras::Get()->SetMainCamera(nullptr);
    Scenes::LoadInBackground("SceneSwap");
}

void SplashScreen::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    Analytics::LastSplashScreenShowTime = static_cast<float>(Clock::RealTime());
}

void SplashScreen::OnWillTransitionOut() {
    VantorScreenBase::OnWillTransitionOut();
    // Also called when RefreshContent() had no reason to start the detection.
    if (m_internetElement) m_internetElement->StopDetecting();
    SetActive(m_spinnerElement, false);
}

void SplashScreen::OnHasTransitionedOut() {
    VantorScreenBase::OnHasTransitionedOut();
    // Cleared only now, so IsVisible() stays true while the screen is still moving out.
    m_isVisible = false;
    Analytics::LastSplashScreenHideTime = static_cast<float>(Clock::RealTime());
}

namespace {

// The image is a template argument, so that each instance is a plain function without parameters,
// as the samples below need for their open field.
template <SplashScreenData::RevealImageType image>
void ShowCover() {
    SplashScreenData::Show(Make<SplashScreenData>(SplashScreenData::RevealType::ShowNow, image));
}

const ScreenSample kDaySample({.name = ScreenNames::SplashScreen,
                               .open = ShowCover<SplashScreenData::RevealImageType::Daytime>});
const ScreenSample kNightSample({.name = ScreenNames::SplashScreen,
                                 .variant = "night",
                                 .open = ShowCover<SplashScreenData::RevealImageType::NightTime>});

}  // namespace

}  // namespace torvex::game

// The loading screen: its timing, its dialogs, and the popups after a boot.
#include "game/data/api/sync.h"
#include "game/main/request.h"
#include "platform/backend/vantor_backend.h"
#include "platform/device/device.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/consent.h"
#include "ui/sample_game.h"
#include "ui/startup/splash_screen.h"

namespace torvex::game {
namespace {

using Data = SplashScreenData;
using Key = LocalisationKeys;

class Splash : public SampleGame {
protected:
    static Ref<SplashScreen> Screen() {
        return ScreenManager::Get()->GetScreenInstance(ScreenNames::SplashScreen).As<SplashScreen>();
    }
    static std::vector<PopupNames> Due(const std::string& scene) {
        std::vector<PopupNames> names;
        for (const SplashScreen::BootPopup& popup : Screen()->GatherBootPopups(scene))
            names.push_back(popup.PopupName);
        return names;
    }
    bool AwaitDialog() {
        return RunUntil([] { return VantorCore::OpenDialog() != nullptr; }, 5000);
    }
};

TEST_F(Splash, CoversAChangeOfScreenForItsLeastTimeEvenWhilePaused) {
    Boot("mid");
    Await(m_preview->Prepare({.name = PopupNames::MessagePopup}));
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());  // the hub opens only the screens of its places
    Game::PauseGame(true);
    const double start = Clock::RealTime();
    Data::GoToScreen(ScreenNames::OptionsScreen, Data::RevealImageType::NightTime);
    ASSERT_TRUE(RunUntil([] { return Screen()->IsVisible(); }));
    EXPECT_NEAR(Clock::RealTime() - start, 0.5, 0.12);
    ASSERT_TRUE(RunUntil([] { return ScreenManager::Get()->IsCurrentScreen(ScreenNames::OptionsScreen); }));
    EXPECT_NEAR(Clock::RealTime() - start, 1, 0.15);
}

TEST_F(Splash, AWrongPayloadLeavesItInert) {
    Boot("mid");
    const int errors = CaughtLog::errors;
    Screen()->RefreshContent(List<Value>{ScreenNames::SplashScreen, 7});
    Run(1);
    EXPECT_EQ(CaughtLog::errors, errors + 1);
    EXPECT_FALSE(Screen()->IsVisible());
}

TEST_F(Splash, AFailedSyncIsOfferedAgainAlsoAfterALookAtTheSupport) {
    Boot("mid");
    const auto force = [&](int status) {
        const RequestHandle request =
            Request(Api::DebugForceResponse, {"api/game/sync", status, "No", 0}, kQuiet);
        RunUntil([&] { return !request.IsWaiting(); });
    };
    force(409);
    const auto data = Make<Data>(Data::RevealType::ShowNow, Data::RevealImageType::NightTime,
                                 ScreenNames::OptionsScreen, Value(), false);
    data->m_triggerSync = true;
    Data::Show(data);
    ASSERT_TRUE(AwaitDialog());
    EXPECT_EQ(VantorCore::OpenDialog()->message, Localise(Key::SYSTEM_INTERNET_UNAVAILABLE_PROFILE_MESSAGE) +
                                                     "\n\n" + VantorBackend::Get()->UserId() + " (U)");
    VantorCore::AlertButtonClicked(Localise(Key::BUTTON_SUPPORT));
    ASSERT_TRUE(AwaitDialog());
    force(200);
    VantorCore::AlertButtonClicked(Localise(Key::BUTTON_TRY_AGAIN));
    EXPECT_TRUE(RunUntil([] { return ScreenManager::Get()->IsCurrentScreen(ScreenNames::OptionsScreen); }));
}

TEST_F(Splash, ABootWithoutAConnectionGoesOnAfterAnotherTry) {
    Device::SetNetworkReachable(false);
    Game::StartBoot(BootModeType::DoServerLogin);
    ASSERT_TRUE(AwaitDialog());
    EXPECT_TRUE(VantorCore::OpenDialog()->message.starts_with(
        Localise(Key::SYSTEM_INTERNET_UNAVAILABLE_LOGIN_MESSAGE)));
    EXPECT_TRUE(VantorCore::OpenDialog()->message.ends_with(" (D)"));
    Device::SetNetworkReachable(std::nullopt);
    VantorCore::AlertButtonClicked(Localise(Key::BUTTON_TRY_AGAIN));
    EXPECT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }, 5000));
}

TEST_F(Splash, TheHubStaysClosedOnceTheRegionsEndHasPassed) {
    Boot("mid");
    VantorBackend::Get()->Client().RegionWillSunsetAt = Game::ServerUtcDateTime().AddSeconds(-1);
    const std::string scene = Scenes::Current();
    Data::GoToScene(Data::FrontendSceneName(), Data::RevealImageType::NightTime);
    ASSERT_TRUE(AwaitDialog());
    Run(1);
    EXPECT_EQ(VantorCore::OpenDialog()->trueLabel, Localise(Key::BUTTON_QUIT));
    EXPECT_EQ(Scenes::Current(), scene);
    VantorCore::AlertCancelled();
}

TEST_F(Splash, BootPopupsFollowFromRegionTermsAndAge) {
    Boot("mid");
    using enum PopupNames;
    struct Case {
        double sunsetDays;
        const char* ageGroup;
        bool needsCcpa;
        std::vector<PopupNames> expected;
    };
    const Case cases[] = {
        {10, "AgeGroup2", false, {RegionWillSunsetAtPopup, TermsOfServicePopup, TargetedAdsPopup}},
        {14.01, "None", true, {TermsOfServicePopup, TargetedAdsPopupCCPA}},
        {-1, "AgeGroup1", false, {TermsOfServicePopup}}};
    VantorPlayerPrefs::DeleteKey(Game::kTermsOfServiceAcceptanceDateTimePrefsKey);
    for (const Case& one : cases) {
        VantorPlayerPrefs::DeleteKey("HasSeenTargetedAdsPopup");
        VantorBackend::Get()->Client().RegionWillSunsetAt =
            Game::ServerUtcDateTime().AddSeconds(one.sunsetDays * 86'400);
        ConsentManager::Get()->AgeGroup = one.ageGroup;
        ConsentManager::Get()->MustHaveCcpa = one.needsCcpa;
        EXPECT_TRUE(Due("OffRoad").empty());
        EXPECT_EQ(Due(Data::kFTUERaceSceneName), one.expected) << one.ageGroup;
    }
}

TEST_F(Splash, TheTermsAreAskedUntilAcceptedAndTheBackKeyIsNoAnswer) {
    Boot("mid");
    VantorPlayerPrefs::DeleteKey(Game::kTermsOfServiceAcceptanceDateTimePrefsKey);
    VantorPlayerPrefs::DeleteKey("HasSeenTargetedAdsPopup");
    const RoutineHandle asking = m_preview->Start(RaceController::showBootPopups(Data::FrontendSceneName()));
    Run(1);
    PressBack();
    EXPECT_FALSE(Game::TermsOfServiceAccepted());
    Tap("TermsOfServicePopup/Confirm");
    Run(0.5);
    Tap("TargetedAdsPopup/Cancel");
    EXPECT_FALSE(asking.IsRunning());
    EXPECT_TRUE(Game::TargetedAdsDeclined());
    EXPECT_TRUE(Due(Data::FrontendSceneName()).empty());
}

}  // namespace
}  // namespace torvex::game

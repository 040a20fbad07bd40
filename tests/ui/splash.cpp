// The loading screen: its timing, its dialogs, and the popups after a boot.
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include "game/base/request.h"
#include "game/data/api/sync.h"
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

// The tests bring about a state of backend, device or preferences, let the splash run, and then
// read the native dialog, the current screen or the popups that are due. A forced answer or a
// network setting has to be in place before the step that starts the request.
class Splash : public SampleGame {
protected:
    static Ref<SplashScreen> Screen() {
        return ScreenManager::Get()->GetScreenInstance(ScreenNames::SplashScreen).As<SplashScreen>();
    }
    // Keeps the names in the order in which they were gathered, so a comparison also checks the
    // order. Gathering doesn't use a popup up: a test below asks here first and then gathers the
    // same popup again to show it.
    static std::vector<PopupNames> Due(const std::string& scene) {
        std::vector<PopupNames> names;
        for (const SplashScreen::BootPopup& popup : Screen()->GatherBootPopups(scene))
            names.push_back(popup.PopupName);
        return names;
    }
    // 200 gives the path back to the backend.
    void Force(const char* path, int status) {
        // The wait matters: the next request must not leave before the backend has taken in the
        // forced status.
        const RequestHandle request = Request(Api::DebugForceResponse, {path, status, "No", 0}, kQuiet);
        RunUntil([&] { return !request.IsWaiting(); });
    }
    bool AwaitDialog() {
        // False if the time runs out without a dialog. Callers assert on it first, because they
        // dereference OpenDialog() right after.
        return RunUntil([] { return VantorCore::OpenDialog() != nullptr; }, 5000);
    }
};

TEST_F(Splash, CoversAChangeOfScreenForItsLeastTimeEvenWhilePaused) {
    Boot("mid");
    Await(m_preview->Prepare({.name = PopupNames::MessagePopup}));
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());  // the hub opens only the screens of its places
    // The whole change of screen runs under the pause, so the cover has to keep real time, which
    // is also the clock measured here.
    Game::PauseGame(true);
    const double start = Clock::RealTime();
    Data::GoToScreen(ScreenNames::OptionsScreen, Data::RevealImageType::NightTime);
    ASSERT_TRUE(RunUntil([] { return Screen()->IsVisible(); }));
    // The cover may take from 0.38 to 0.62 seconds to be visible.
    EXPECT_NEAR(Clock::RealTime() - start, 0.5, 0.12);
    ASSERT_TRUE(RunUntil([] { return ScreenManager::Get()->IsCurrentScreen(ScreenNames::OptionsScreen); }));
    // Measured from the same start, not from the moment the cover was visible. The next screen is
    // due after 0.85 to 1.15 seconds, which leaves the cover about half a second on show.
    EXPECT_NEAR(Clock::RealTime() - start, 1, 0.15);
}

TEST_F(Splash, AWrongPayloadLeavesItInert) {
    Boot("mid");
    // The counter runs on over the whole process, so the test compares with its value before the
    // call.
    const int errors = CaughtLog::errors;
    // The second entry is a bare number where the splash expects its data. That has to cost one
    // logged error and show nothing, even a second later.
    Screen()->RefreshContent(List<Value>{ScreenNames::SplashScreen, 7});
    Run(1);
    EXPECT_EQ(CaughtLog::errors, errors + 1);
    EXPECT_FALSE(Screen()->IsVisible());
}

TEST_F(Splash, AFailedSyncIsOfferedAgainAlsoAfterALookAtTheSupport) {
    Boot("mid");
    Force("api/game/sync", 409);
    const auto data = Make<Data>(Data::RevealType::ShowNow, Data::RevealImageType::NightTime,
                                 ScreenNames::OptionsScreen, Value(), false);
    // Set before Show, because the sync that fails here is the one the splash starts by itself.
    // The next test leaves this out and calls RetrySync instead.
    data->m_triggerSync = true;
    Data::Show(data);
    ASSERT_TRUE(AwaitDialog());
    // Behind the text come a blank line, the user's id and the mark (U). A boot without a network
    // ends in (D) instead, as tested further down.
    EXPECT_EQ(VantorCore::OpenDialog()->message, Localise(Key::SYSTEM_INTERNET_UNAVAILABLE_PROFILE_MESSAGE) +
                                                     "\n\n" + VantorBackend::Get()->UserId() + " (U)");
    VantorCore::AlertButtonClicked(Localise(Key::BUTTON_SUPPORT));
    // Support is a detour and no answer: the player must find the dialog again afterwards, or he
    // would be stuck on the splash.
    ASSERT_TRUE(AwaitDialog());
    // The forced failure is lifted while the second dialog is open, so the next try gets a real
    // answer. The splash then goes on to the screen it was given at the start.
    Force("api/game/sync", 200);
    VantorCore::AlertButtonClicked(Localise(Key::BUTTON_TRY_AGAIN));
    EXPECT_TRUE(RunUntil([] { return ScreenManager::Get()->IsCurrentScreen(ScreenNames::OptionsScreen); }));
}

// Such as a save that only a newer version can read.
TEST_F(Splash, ASyncThatNeedsANewerGameSaysSo) {
    Boot("mid");
    Force("api/game/sync", 426);
    Data::Show(Make<Data>(Data::RevealType::ShowNow, Data::RevealImageType::NightTime));
    // The splash above is just the cover here; this call makes the request that meets the 426.
    Game::RetrySync();
    ASSERT_TRUE(AwaitDialog());
    EXPECT_EQ(VantorCore::OpenDialog()->title, Localise(Key::SYSTEM_APP_UPGRADE_REQUIRED_TITLE));
}

TEST_F(Splash, ABootWithoutAConnectionGoesOnAfterAnotherTry) {
    // Has to come before the boot, whose login is the first to need the network.
    Device::SetNetworkReachable(false);
    Game::StartBoot(BootModeType::DoServerLogin);
    ASSERT_TRUE(AwaitDialog());
    // Checks the two ends of the message and leaves open what stands between them.
    EXPECT_TRUE(VantorCore::OpenDialog()->message.starts_with(
        Localise(Key::SYSTEM_INTERNET_UNAVAILABLE_LOGIN_MESSAGE)));
    EXPECT_TRUE(VantorCore::OpenDialog()->message.ends_with(" (D)"));
    // Takes the forced state away before the button is pressed, or the new try would fail in the
    // same way.
    Device::SetNetworkReachable(std::nullopt);
    VantorCore::AlertButtonClicked(Localise(Key::BUTTON_TRY_AGAIN));
    EXPECT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }, 5000));
}

TEST_F(Splash, ASecondGameSaysThatOneIsOpenAndGoesOnOnceItIsLeft) {
    const std::string folder = DataFolder() + "/backend";
    // O_CREAT makes the file but not its folder, and no backend has run yet that could have made
    // it.
    std::filesystem::create_directories(folder);
    // The test plays the first game by holding the lock itself. A flock belongs to the open file,
    // so another open of the same path can't take it. O_CLOEXEC keeps a program started by the
    // boot from inheriting the descriptor, which would hold the lock even after the close below.
    const int lock = open((folder + "/lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    // LOCK_NB makes this fail at once, where a plain flock would hang if the lock were taken.
    ASSERT_EQ(flock(lock, LOCK_EX | LOCK_NB), 0);
    const Stopwatch watch;
    Game::StartBoot(BootModeType::DoServerLogin);
    ASSERT_TRUE(AwaitDialog());
    EXPECT_LT(watch.Seconds(), 20) << "five seconds, on a machine that does nothing else";
    EXPECT_EQ(VantorCore::OpenDialog()->message, Localise(*TryParse<Key>("SYSTEM_SAVE_CLOSED_IN_USE")));
    EXPECT_EQ(VantorCore::OpenDialog()->falseLabel, "")
        << "the backend, which doesn't run, has the help pages";
    // Written while the lock is still held, as the first game would do it. The second game must
    // read the preferences after it gets its turn, or the 1 would be missing at the end.
    Prefs("user", true).SetInt("ChosenInTheFirst", 1);
    // Closing the descriptor frees the lock, so it has to happen before the new try.
    close(lock);
    VantorCore::AlertButtonClicked(Localise(Key::BUTTON_TRY_AGAIN));
    EXPECT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }, 5000));
    EXPECT_EQ(VantorPlayerPrefs::GetInt("ChosenInTheFirst"), 1);
}

// One refused login and the dialog it must lead to. The status decides: 409 and 403 share message
// and buttons, and the code behind the message tells them apart.
struct Refusal {
    const char* name;
    int status;  // of the login
    Key message;
    const char* code;  // behind the message
    Key yes, no;       // None: there is one button
};

class RefusedLogin : public Splash, public testing::WithParamInterface<Refusal> {};
// The empty first argument leaves out the prefix of the suite. The last argument names each case
// after its row, so names must be unique and made of letters, digits or underscores.
INSTANTIATE_TEST_SUITE_P(
    , RefusedLogin,
    testing::Values(Refusal{"Failed", 409, Key::SYSTEM_INTERNET_UNAVAILABLE_LOGIN_MESSAGE, "",
                            Key::BUTTON_TRY_AGAIN, Key::BUTTON_SUPPORT},
                    Refusal{"Banned", 403, Key::SYSTEM_INTERNET_UNAVAILABLE_LOGIN_MESSAGE, " (4248)",
                            Key::BUTTON_TRY_AGAIN, Key::BUTTON_SUPPORT},
                    Refusal{"Outdated", 426, Key::SYSTEM_APP_UPGRADE_REQUIRED_MESSAGE, "",
                            Key::BUTTON_GO_TO_PLAY_STORE, Key::None},
                    Refusal{"Region", 451, Key::SYSTEM_REGION_UNSUPPORTED_MESSAGE, "", Key::BUTTON_QUIT,
                            Key::BUTTON_FIND_OUT_MORE}),
    [](const auto& refusal) { return refusal.param.name; });

TEST_P(RefusedLogin, SaysWhyAndComesBackAfterALookAtTheSupport) {
    Boot("mid");
    // Taken while the boot's login still holds, to compare with the id in the dialogs after the
    // refused one.
    const std::string id = VantorBackend::Get()->UserId();
    Force("api/game/login_v2", GetParam().status);
    Data::Show(Make<Data>(Data::RevealType::ShowNow, Data::RevealImageType::NightTime));
    Game::RetryLogin();
    // The forced status stays, so cancelling the first dialog has to bring up an equal one. The
    // second round proves it.
    for (int look = 0; look < 2; ++look) {
        ASSERT_TRUE(AwaitDialog());
        const auto& dialog = *VantorCore::OpenDialog();
        // For "Banned" this is the login message, then " (4248)", a blank line, the id and " (U)".
        EXPECT_EQ(dialog.message, Localise(GetParam().message) + GetParam().code + "\n\n" + id + " (U)");
        EXPECT_EQ(dialog.trueLabel, Localise(GetParam().yes));
        // An empty label stands for a missing second button, as in "Outdated".
        EXPECT_EQ(dialog.falseLabel, GetParam().no == Key::None ? "" : Localise(GetParam().no));
        VantorCore::AlertCancelled();
    }
}

TEST_F(Splash, ADeletedPlayerIsToldSoAndBeginsAnew) {
    Boot("mid");
    const std::string id = VantorBackend::Get()->UserId();
    Force("api/game/login_v2", 410);
    Data::Show(Make<Data>(Data::RevealType::ShowNow, Data::RevealImageType::NightTime));
    Game::RetryLogin();
    ASSERT_TRUE(AwaitDialog());
    EXPECT_EQ(VantorCore::OpenDialog()->message,
              LocaliseFormat(Key::ACCOUNT_DELETION_CONFIRMATION_MESSAGE, id + " (U)"));
    // The id is still stored while the dialog is open; it goes with the player's OK.
    EXPECT_EQ(VantorPlayerPrefs::GetString(Game::kLastLoginUserIdPrefsKey), id) << "nothing is wiped unasked";
    VantorCore::AlertButtonClicked(Localise(Key::BUTTON_OK));
    // No frame runs between the press and this check, so the press itself has to delete the key.
    EXPECT_FALSE(VantorPlayerPrefs::HasKey(Game::kLastLoginUserIdPrefsKey));
}

TEST_F(Splash, TheHubStaysClosedOnceTheRegionsEndHasPassed) {
    Boot("mid");
    // One second in the past by the server's clock, so the end has already passed when the change
    // of scene is asked for.
    VantorBackend::Get()->Client().RegionWillSunsetAt = Game::ServerUtcDateTime().AddSeconds(-1);
    const std::string scene = Scenes::Current();
    Data::GoToScene(Data::FrontendSceneName(), Data::RevealImageType::NightTime);
    ASSERT_TRUE(AwaitDialog());
    // Gives a scene change that was wrongly started time to show itself before the scene is
    // compared.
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
        bool isOldEnough, needsCcpa;
        std::vector<PopupNames> expected;
    };
    // The region's notice is due 10 days ahead, but neither at 14.01 days nor once the end has
    // passed. Age decides whether the ads popup comes at all, and the CCPA flag picks which of the
    // two. The terms are in each row because their acceptance is deleted below.
    const Case cases[] = {{10, true, false, {RegionWillSunsetAtPopup, TermsOfServicePopup, TargetedAdsPopup}},
                          {14.01, true, true, {TermsOfServicePopup, TargetedAdsPopupCCPA}},
                          {-1, false, false, {TermsOfServicePopup}}};
    // Once is enough: gathering the popups doesn't accept the terms.
    VantorPlayerPrefs::DeleteKey(Game::kTermsOfServiceAcceptanceDateTimePrefsKey);
    for (const Case& one : cases) {
        VantorPlayerPrefs::DeleteKey("HasSeenTargetedAdsPopup");
        // Days become seconds here: 14.01 days are 1,210,464 seconds, 864 more than fourteen full
        // days.
        VantorBackend::Get()->Client().RegionWillSunsetAt =
            Game::ServerUtcDateTime().AddSeconds(one.sunsetDays * 86'400);
        ConsentManager::Get()->CanConsentToCmp = one.isOldEnough;
        ConsentManager::Get()->MustHaveCcpa = one.needsCcpa;
        // The terms are due by now, yet this scene gets no popups: the scene is asked about first.
        EXPECT_TRUE(Due("OffRoad").empty());
        EXPECT_EQ(Due(Data::kFTUERaceSceneName), one.expected) << one.sunsetDays;
    }
    ConsentManager::Get()->Reset();  // the child has deleted his account
    // The last row's date still stands, so the list must be that of a player who is too young.
    EXPECT_EQ(Due(Data::kFTUERaceSceneName), cases[2].expected);
}

TEST_F(Splash, WhoseSaveIsLostIsToldOnceBeforeHeBeginsAnew) {
    Boot("mid");
    const std::string first = Data::kFTUERaceSceneName;
    // The first pass signs in after a login on another server, the second with no server on
    // record. The check at the top of the second pass judges the first login, and those after the
    // loop judge the second.
    for (const char* formerServer : {"https://race.example/", ""}) {
        EXPECT_TRUE(Due(first).empty()) << "another server has another player";
        VantorPlayerPrefs::SetString(Game::kLastLoginUserIdPrefsKey, "a player whom the backend has lost");
        VantorPlayerPrefs::SetString(Game::kLastLoginServerPrefsKey, formerServer);
        Game::RetryLogin();
        ASSERT_TRUE(RunUntil(&Game::LoginSucceeded));
    }
    EXPECT_TRUE(Due(Data::FrontendSceneName()).empty()) << "he has signed in to another account";
    ASSERT_EQ(Due(first), std::vector{PopupNames::MessagePopup});
    // Opens the gathered popup directly, without the routine that a boot runs.
    Screen()->ShowBootPopup(Screen()->GatherBootPopups(first)[0]);
    Run(1);
    Tap("MessagePopup/Confirm");
    EXPECT_FALSE(Screen()->IsShowingBootPopup());
    // Confirming uses the message up, so he isn't told again.
    EXPECT_TRUE(Due(first).empty());
}

TEST_F(Splash, TheTermsAreAskedUntilAcceptedAndTheBackKeyIsNoAnswer) {
    Boot("mid");
    VantorPlayerPrefs::DeleteKey(Game::kTermsOfServiceAcceptanceDateTimePrefsKey);
    VantorPlayerPrefs::DeleteKey("HasSeenTargetedAdsPopup");
    // Runs as a routine beside the test: it opens one popup, waits for the answer and goes on to
    // the next while the test runs frames and taps.
    const RoutineHandle asking = m_preview->Start(RaceController::showBootPopups(Data::FrontendSceneName()));
    Run(1);
    // Back must neither accept the terms nor take the popup away, since the next tap needs it.
    PressBack();
    EXPECT_FALSE(Game::TermsOfServiceAccepted());
    Tap("TermsOfServicePopup/Confirm");
    // Time for the terms to go and the ads popup to take their place.
    Run(0.5);
    Tap("TargetedAdsPopup/Cancel");
    EXPECT_FALSE(asking.IsRunning());
    // Declining counts as an answer too, so nothing is due afterwards.
    EXPECT_TRUE(Game::TargetedAdsDeclined());
    EXPECT_TRUE(Due(Data::FrontendSceneName()).empty());
}

}  // namespace
}  // namespace torvex::game

// Options, notifications, linking and deleting the account.
#include "core/enum_utils.h"
#include "developer_page.h"
#include "engine/uikit/input_field.h"
#include "game/audio/audio_manager.h"
#include "game/base/login_manager.h"
#include "game/base/request.h"
#include "game/data/api/sync.h"
#include "game/garage/user_car_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/synced_player.h"
#include "platform/device/notification_center.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/social.h"
#include "platform/store/iap_manager.h"
#include "ui/sample_game.h"
#include "ui/settings/account_link.h"
#include "ui/settings/options.h"
#include "ui/settings/options_screen.h"

namespace torvex::game {
namespace {

// Each test starts on the options screen of a freshly booted sample game. Some settings outlive a
// test, as the one about the restart shows, so tests that change them put them back at their end.
class Settings : public SampleGame {
protected:
    void SetUp() override {
        SampleGame::SetUp();
        Boot("mid");
        // If the screen doesn't open, this failure in SetUp keeps the test's body from running at
        // all.
        ASSERT_TRUE(Show("OptionsScreen"));
    }
    // Goes all the way to the confirm button of the deletion but doesn't press it, so the callers
    // can decide what the backend will answer.
    void TypeTheCode() {
        // Drags the list to bring the delete button within reach. The finger arrives after 0.3
        // seconds and rests until 0.5 before it lifts.
        InputScript::Play(
            "- {press: [860, 150]}\n- {at: 0.1, move: [860, 500], in: 0.2}\n- {at: 0.5, release: true}", "");
        Run(1.5);
        Tap("OptionsScreen/Delete");
        Tap("AccountDeletionPopup/Confirm");
        const Ref<InputField> field = NodeAt("AccountDeletionCodeEntryPopup/Input")->Find<InputField>();
        const Ref<Control> button = NodeAt("AccountDeletionCodeEntryPopup/Confirm")->Find<Control>();
        const std::string code = TextAt("AccountDeletionCodeEntryPopup/Code");
        // The code without its first digit must not unlock the button. Only the complete one does.
        field->SetText(code.substr(1));
        EXPECT_FALSE(button->IsInteractable());
        field->SetText(code);
        EXPECT_TRUE(button->IsInteractable());
    }
};

TEST_F(Settings, SwitchesAreStoredAndShownAgain) {
    Tap("OptionsScreen/Music/Switch");
    EXPECT_FALSE(AudioManager::IsMusicEnabled());
    Tap("OptionsScreen/Advanced");
    Tap("AdvancedOptionsPopup/ShowRacingLine/Switch");
    Tap("AdvancedOptionsPopup/SwapNitrous/Switch");
    // The second argument is what comes back if nothing is stored. It is true here, so a false can
    // only come from the switch.
    EXPECT_FALSE(VantorPlayerPrefs::GetBool("HUD.ShowRacingLine", true));
    EXPECT_EQ(VantorPlayerPrefs::GetInt("HUD.SwapNitrous"), 1);
    // Only switches that were touched may write. A popup that stored its defaults on opening would
    // leave this key behind.
    EXPECT_FALSE(VantorPlayerPrefs::HasKey("HUD.ShowHud")) << "opening writes nothing";
    Tap("AdvancedOptionsPopup/Close");
    // The same option has a switch on the screen beneath, which must follow the change that was
    // made in the popup.
    EXPECT_TRUE(NodeAt("OptionsScreen/SwapNitrous/Switch")->Find<Toggle>()->IsOn());
    Tap("OptionsScreen/Music/Switch");
}

TEST_F(Settings, EverySwitchShowsHowItsOptionStands) {
    // The options are set to a known state first, so a switch that simply starts in its off
    // position is found out.
    for (const OptionType option : EnumUtils::GetValues<OptionType>()) Options::Set(option, true);
    for (const char* screen : {"OptionsScreen", "AdvancedOptionsPopup", "PauseRacePopup"}) {
        ASSERT_TRUE(Show(screen));
        const auto toggles = NodeAt(screen)->FindAllInChildren<OptionToggle>();
        // Without this a screen that has lost its switches would pass, as the loop below would
        // have nothing to check.
        EXPECT_FALSE(toggles.empty());
        for (const Ref<OptionToggle>& toggle : toggles)
            EXPECT_EQ(toggle->ToggleIsOn(), Options::IsOn(toggle->OptionType()))
                << screen << " " << NameOf(toggle->OptionType());
    }
}

TEST_F(Settings, MusicStaysOffAfterARestart) {
    Tap("OptionsScreen/Music/Switch");
    Run(0.1);
    // Scene, game and boot follow in this order to imitate a restart: what was held in memory
    // goes, and the setting has to come back from storage.
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    EndGame();
    Boot("mid");
    EXPECT_FALSE(AudioManager::IsMusicEnabled());
    // The setting survives a boot, so it would silence the tests that follow.
    AudioManager::EnableMusic(true);
}

TEST_F(Settings, FetchingPurchasesCoversTheScreenUntilTheStoreIsThrough) {
    EXPECT_FALSE(IsShown("OptionsScreen/Restore"));
    ASSERT_TRUE(RunUntil([] { return IAPManager::IsStoreAvailable(); }));
    // The button is not shown here, as checked above, so its handler is called directly.
    ScreenManager::Get()->CurrentScreen().As<OptionsScreen>()->OnRestorePurchasesClicked();
    const auto isWaiting = [] { return ScreenManager::Get()->IsPopupOpen(PopupNames::IAPBlockerPopup); };
    // The blocker has to be seen open before its end is awaited. Otherwise the second wait would
    // succeed before the fetching had begun.
    ASSERT_TRUE(RunUntil(isWaiting));
    EXPECT_TRUE(RunUntil([&] { return !isWaiting(); }));
}

TEST_F(Settings, NotificationsAskOnceAndFollowTheDevice) {
    // Counts lines in the log. The number from before is subtracted later, since earlier requests
    // may be in the log too.
    const auto requests = [] { return LinesWith("Has notifications permissions? True"); };
    const int before = requests();
    Tap("OptionsScreen/Notifications");
    Tap("NotificationSettingsPopup/Fuel/Switch");
    EXPECT_FALSE(VantorPlayerPrefs::HasKey("LocalFuelNotificationsEnabled"))
        << "locked before the first choice";
    // The first tap makes the choice and unlocks the rows, the second turns fuel off, and the last
    // two turn the whole off and on again. Fuel must keep its own off through that, while cars
    // stay on.
    for (const std::string row : {"All", "Fuel", "All", "All"})
        Tap("NotificationSettingsPopup/" + row + "/Switch");
    EXPECT_EQ(requests() - before, 1);
    // The default of -1 tells a stored 0 from a key that was never written.
    EXPECT_EQ(VantorPlayerPrefs::GetInt("LocalFuelNotificationsEnabled", -1), 0);
    EXPECT_EQ(VantorPlayerPrefs::GetInt("LocalCarNotificationsEnabled"), 1);

    // Now the device itself forbids notifications, and the switch for all of them has to end as
    // off.
    NotificationCenter::areEnabled = false;
    ASSERT_TRUE(Show("NotificationSettingsPopup"));
    Tap("NotificationSettingsPopup/All/Switch");
    EXPECT_EQ(VantorPlayerPrefs::GetInt("LocalNotificationsEnabled", -1), 0);
    // The flag is static and would reach into later tests.
    NotificationCenter::areEnabled = true;
}

TEST_F(Settings, ALinkThatIsSetUpTwiceAnswersOnceAndNotAfterItsEnd) {
    // Declared before the link, so it is destroyed after it and the callback never holds a counter
    // that is gone.
    int links = 0;
    AccountLink link;
    // The second setup has to replace the first. If it added another listener, one login would
    // count twice.
    for (int i = 0; i < 2; ++i) link.Setup("Test", [&] { ++links; });
    link.Start(ESocialProvider::k_eFacebook);
    VantorBackend::Get()->ServerLogInSuccess(false);
    EXPECT_EQ(links, 1);
    link.Start(ESocialProvider::k_eFacebook);
    // Finish must detach the link even though a start is still waiting, so the login that follows
    // changes nothing.
    link.Finish();
    VantorBackend::Get()->ServerLogInSuccess(false);
    EXPECT_EQ(links, 1);
}

TEST_F(Settings, APlayerWithAnAccountOnTheDeviceCanLinkIt) {
    constexpr ESocialProvider kFacebook = ESocialProvider::k_eFacebook;
    EXPECT_FALSE(NodeAt("OptionsScreen/Backup")->IsActive());
    {
        // The page lives only inside this block, so it is gone before the options are used again.
        const OpenDeveloperPage page("Social");
        page.Press("Add account");
        ASSERT_TRUE(RunUntil([] { return AccountLink::IsOffered(kFacebook); }));
    }
    // Shown anew, because the offer to back up depends on the account that has just been added.
    ASSERT_TRUE(Show("OptionsScreen"));
    Tap("OptionsScreen/Backup");
    Tap("FacebookPopup/Friends");
    ASSERT_TRUE(RunUntil([] { return LoginManager::IsAssociated(kFacebook); }));
    ASSERT_TRUE(RunUntil([] { return !ScreenManager::Get()->IsAnyPopupOpen(); }));
    EXPECT_TRUE(TextAt("OptionsScreen/Player/Id").ends_with("(FB: developer)"));
    // Once the account is linked there is nothing left to offer, so the button goes again.
    EXPECT_FALSE(NodeAt("OptionsScreen/Backup")->IsActive());
}

// A device that was never used, beside a player who has linked his account on another one.
class SecondDevice : public SyncedPlayer {
protected:
    // The token that the sign-in of this machine gives.
    std::string SignIn(const std::string& account) {
        std::string token;
        // The name is put into the JSON as it is, without escaping, so it must not contain quotes
        // or backslashes.
        const std::string body = R"({"socialType":"facebook","socialId":")" + account + "\"}";
        // The request goes straight into the backend's pipeline. The token is read right after
        // Run, so the reply must have come by then.
        m_pipeline->Run(
            {{{"POST", "signin/token", "", {}, body, "127.0.0.1"}, [&](const backend::HttpReply& reply) {
                  token = ParseAnyJson(reply.body).As<JsonObject>()["accessToken"].As<std::string>();
              }}});
        return token;
    }
    void UseAccount() {
        VantorSocial_New::Get()->SetDeviceAccount(ESocialProvider::k_eFacebook,
                                                  {"ann", SignIn("ann"), "Ann"});
    }
    void ForgetDevice() {
        // The game ends first, so it can't write its files again after they are deleted. The
        // backend's folder stays: the server still knows the player whom the device forgets.
        EndGame();
        for (const auto& entry : std::filesystem::directory_iterator(DataFolder()))
            if (entry.path().filename() != "backend") std::filesystem::remove_all(entry.path());
    }
};

TEST_F(SecondDevice, TakesOverTheProgressOfItsAccount) {
    constexpr ESocialProvider kFacebook = ESocialProvider::k_eFacebook;
    UseAccount();
    LoginManager::Get()->Associate(kFacebook);
    ASSERT_TRUE(RunUntil([] { return LoginManager::IsAssociated(kFacebook); }));
    // Gives the first player a balance by which he can be told from a new one.
    GiveMoney(0, 777);
    const std::string player = LoginManager::UserId();
    const int32_t gold = Gold();

    ForgetDevice();
    Boot();
    // Proves that the device really was forgotten. With the old player still there, the rest would
    // pass without a takeover.
    ASSERT_NE(LoginManager::UserId(), player);
    UseAccount();
    Shared<ConfirmationPopupData> question;
    // Listens for the question instead of tapping it. Popups travel as a list with the name first
    // and the data second, so a payload with one part or without a list is passed over.
    const auto hears = EventRouter::Global().Subscribe(
        [&](const EventCode&, const Value& payload) {
            const auto parts = payload.If<List<Value>>().value_or(nullptr);
            if (parts.Count() > 1) question = parts[1].If<Shared<ConfirmationPopupData>>().value_or(nullptr);
        },
        {VantorUIEventCode::OpenPopup});
    AccountLink link;
    link.Setup("Test", nullptr);
    link.Start(kFacebook);
    ASSERT_TRUE(RunUntil([&] { return question != nullptr; }));
    // The account belongs to another player than the one on the device, so nothing may change
    // before he agrees.
    EXPECT_NE(LoginManager::UserId(), player) << "not without a question";
    // Calls what the confirm button would call.
    question->m_confirmCallback();
    // The id alone is not enough: the gold shows that the progress has arrived as well.
    ASSERT_TRUE(RunUntil([&] { return LoginManager::UserId() == player && Gold() == gold; }));

    // The takeover must be stored on the device and not last only for this run.
    Restart();
    EXPECT_EQ(LoginManager::UserId(), player);
}

TEST_F(Settings, TheCodeForDeletingAnAccountIsAlwaysSixDigits) {
    const Ref<VantorScreenBase> popup = Show("AccountDeletionCodeEntryPopup");
    ASSERT_TRUE(popup);
    // A code such as 004217 must keep its zeros, and one draw would seldom show that. Each refresh
    // makes a new code, and a hundred give short numbers a chance to turn up.
    for (int i = 0; i < 100; ++i) {
        popup->RefreshContent({});
        const std::string code = TextAt("AccountDeletionCodeEntryPopup/Code");
        EXPECT_TRUE(code.size() == 6 &&
                    std::ranges::all_of(code, [](char c) { return c >= '0' && c <= '9'; }))
            << code;
    }
}

TEST_F(Settings, ADeletedAccountGivesWayToANewPlayer) {
    const std::string before = LoginManager::UserId();
    TypeTheCode();
    Tap("AccountDeletionCodeEntryPopup/Confirm");
    Run(1);
    Tap("AccountDeletionConfirmedPopup/Confirm");
    // This is a dialog of the device, not a popup of the game, so it is found and answered through
    // VantorCore.
    ASSERT_TRUE(RunUntil([] { return VantorCore::OpenDialog() != nullptr; }));
    // The message has to name the player who was deleted, not the new one.
    EXPECT_NE(VantorCore::OpenDialog()->message.find(before), std::string::npos);
    // The dialog's button is identified by its text, which therefore must be in the current
    // language.
    VantorCore::AlertButtonClicked(Localise(LocalisationKeys::BUTTON_OK));
    // A new player begins in a race, so its controller is the sign that the fresh start is
    // through.
    ASSERT_TRUE(RunUntil([] { return RaceController::Exists(); }, 5000));
    EXPECT_NE(LoginManager::UserId(), before);
    EXPECT_LE(Game::UserCarManager()->NumUserCars(), 1);
    EXPECT_FALSE(Game::TermsOfServiceAccepted());
}

// The backend's answer was lost, or an operator has deleted the player.
TEST_F(Settings, WhoseAccountIsGoneHearsItAtTheNextSync) {
    const std::string before = LoginManager::UserId();
    bool isDeleted = false;
    // Deletes the player on the backend without the popups, so the game still believes in him
    // until the sync.
    VantorBackend::Get()->DeleteAccount([&](const std::string&) { isDeleted = true; }, nullptr);
    ASSERT_TRUE(RunUntil([&] { return isDeleted; }));
    Game::ResetAndSync();
    ASSERT_TRUE(RunUntil([] { return VantorCore::OpenDialog() != nullptr; }, 100'000));
    EXPECT_NE(VantorCore::OpenDialog()->message.find(before), std::string::npos);
    VantorCore::AlertButtonClicked(Localise(LocalisationKeys::BUTTON_OK));
    ASSERT_TRUE(RunUntil([] { return RaceController::Exists(); }, 5000));
    EXPECT_NE(LoginManager::UserId(), before);
}

TEST_F(Settings, BackDoesntInterruptASignIn) {
    {
        const OpenDeveloperPage page("Social");
        page.Press("Add account");
        ASSERT_TRUE(RunUntil([] { return AccountLink::IsOffered(ESocialProvider::k_eFacebook); }));
    }
    ASSERT_TRUE(Show("OptionsScreen"));
    Tap("OptionsScreen/Backup");
    // One script holds both actions, so that the key falls 0.3 seconds after the tap, while the
    // sign-in is still under way.
    InputScript::Play("- {tap: /Game/ScreenManager/FacebookPopup/Friends}\n- {at: 0.3, key: Escape}", "");
    ASSERT_TRUE(RunUntil([] { return LoginManager::IsAssociated(ESocialProvider::k_eFacebook); }));
    Run(2);
    // The cover over the screen must not stay behind once the sign-in is through.
    EXPECT_FALSE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::NetworkRequestOverlay));
}

TEST_F(Settings, ARefusedDeletionIsShownAndTheAccountStays) {
    // Orders the refusal in advance: status 409 with its message for the path of the deletion. It
    // has to be in place before the code is confirmed.
    const RequestHandle request =
        Request(Api::DebugForceResponse, {"api/game/deleteuser", 409, "Not now", 0}, kQuiet);
    RunUntil([&] { return !request.IsWaiting(); });
    TypeTheCode();
    Tap("AccountDeletionCodeEntryPopup/Confirm");
    Run(1);
    // The player sees the backend's own status and message, and the popup that confirms a deletion
    // must stay away.
    EXPECT_EQ(TextAt("NetworkRequestOverlay/Reason"), "Status: 409, Message: Not now");
    EXPECT_FALSE(ScreenManager::Get()->IsPopupOpen(PopupNames::AccountDeletionConfirmedPopup));
}

}  // namespace
}  // namespace torvex::game

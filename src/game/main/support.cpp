// What the log, the help desk and developers learn about the running game.
#include <cstdlib>

#include "engine/app/arguments.h"
#include "engine/app/window.h"
#include "engine/devgui/gui.h"
#include "engine/uikit/label.h"
#include "game/base/game.h"
#include "game/base/login_manager.h"
#include "game/player/user_profile_manager.h"
#include "platform/device/vantor_core.h"
#include "platform/log/remote_log.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

// A variable that is set but empty wins over the fallback, since only a null from getenv selects
// it.
std::string Setting(const char* name, const std::string& otherwise = "") {
    const char* value = std::getenv(name);
    return value ? value : otherwise;
}

// Shows how many frames the last half second had.
class VantorFPSCounter : public Component {
    REGISTERED(VantorFPSCounter)
public:
    // The display is a node of its own, so OnDestroy has to remove it along with the component.
    void OnCreate() override { m_shown = Instantiate("VantorFPSCounter", GetNode()); }
    void OnDestroy() override { Destroy(m_shown); }
    void OnUpdate() override {
        ++m_frames;
        m_seconds += Clock::UnscaledStep();
        if (m_seconds < 0.5f) return;
        // Divides by the time really gathered, not by 0.5, because the last frame overshoots: 31
        // frames in 0.52 seconds show as 60 FPS.
        m_shown->FindInChildren<Label>()->SetText(Format("{0:F0} FPS", m_frames / m_seconds));
        m_frames = m_seconds = 0;
    }

private:
    Ref<Node> m_shown;
    float m_frames = 0, m_seconds = 0;
};
DESCRIBE(VantorFPSCounter, Component) {}

}  // namespace

void Game::AddLoggingProviders() {
    AddRemoteLogProvider();
    AddConsoleProvider();
}

void Game::AddRemoteLogProvider() {
    // With no key from either source the provider isn't enabled at all. The host comes from the
    // environment alone, while the key can fall back to the member.
    if (const std::string key = Setting("TORVEX_LOG_KEY", m_remoteLogApiKey); !key.empty())
        VantorLog::Get()->EnableProvider(std::make_shared<RemoteLogStrategy>(Setting("TORVEX_LOG_HOST")),
                                         LoggingThreshold::ErrorException, key);
}

void Game::AddConsoleProvider() {
    VantorLog::Get()->EnableProvider(std::make_shared<ConsoleLogStrategy>(), LoggingThreshold::Recommended);
}

// Needs a LoginManager to be there already: its data version and host type are read without asking
// Exists first, as RenderDebugPanel does.
void Game::SetOptionalLoggingParameters() {
    const Ref<VantorLog> log = VantorLog::Get();
    log->SetUserId(LoginManager::GetUserIdString());
    log->SetAppVersion(VantorCore::GetBundleVersion());
    log->SetDataVersion(std::to_string(LoginManager::Get()->DataVersion()));
    log->SetServerEnvironment(NameOf(LoginManager::Get()->HostType()));
    log->SetPlatform("Android");
    log->SetAdditionalData();
}

// Adds to what the caller passes in. A second call with the same containers repeats the tags, but
// overwrites the metadata under the same keys.
void Game::UpdateSupportMetadata(std::map<std::string, std::string>& metadata,
                                 std::vector<std::string>& tags) {
    using enum TorvexRacingUserAppProfileFlags;
    // Flags are tested one by one, so a player with VIP2 and Spender gets both "vip2" and
    // "spender". Only the first pair names its type; the others take theirs from it.
    for (const auto& [flag, tag] :
         {std::pair{VIP1, "vip1"}, {VIP2, "vip2"}, {VIP3, "vip3"}, {VIP4, "vip4"}, {Spender, "spender"}})
        if (UserProfileManager() && UserProfileManager()->HasFlag(flag)) tags.push_back(tag);

    // The login is checked first because the result of PlayerUser is dereferenced at once.
    if (const VantorSocial_New& social = *VantorSocial_New::Get();
        social.IsLoggedIn(ESocialProvider::k_eFacebook)) {
        tags.push_back("facebook");
        metadata["facebookId"] = social.PlayerUser(ESocialProvider::k_eFacebook)->SocialID;
    }
    // Read from the preferences and not from LoginManager, so it doesn't depend on a login in this
    // run.
    if (const std::string id = VantorPlayerPrefs::GetString(kLastLoginUserIdPrefsKey); !id.empty())
        metadata["VantorID"] = id;
}

// So that testers can quote it. On a player's clipboard lies work of his own.
void Game::LogUserIdAndSetClipboard() {
    const std::string text = LoginManager::GetUserIdString();
    Debug::Log("{0:F3}: Game - UserId - {1}", Clock::RealTime(), text);
    if (Arguments::Has("developer")) Window::SetClipboard(text);
}

// Each button is drawn and answered by the same call, so the panel works only while this is called
// again and again.
void Game::RenderDebugPanel() {
    GuiVertical column;
    Gui::Label("App version: " + VantorCore::GetBundleVersion());
    if (LoginManager::Exists()) Gui::Label(Format("Data version: {0}", LoginManager::Get()->DataVersion()));
    Gui::Label(Format("ServerUtcDateTime: {0:u}", ServerUtcDateTime()));
    Gui::Label(TargetedAdsAccepted()   ? "User has accepted targeted ads."
               : TargetedAdsDeclined() ? "User has declined targeted ads."
                                       : "User is yet to make a decision on targeted ads.");
    if (LDU()) Gui::Label("User has requested CCPA Limited Data Usage (LDU)");
    if (TermsOfServiceAccepted())
        Gui::Label("User accepted the ToS and Privacy Policy on: " +
                   VantorPlayerPrefs::GetString(kTermsOfServiceAcceptanceDateTimePrefsKey));

    // Once the flag is set, the label takes the button's place, and the button returns when the
    // flag is false again. Assigning the button's result can't clear a pending request, as this
    // branch runs only while the flag is false.
    if (m_debugFailNextNetworkRequest)
        Gui::Label("Next network request will fail.");
    else
        m_debugFailNextNetworkRequest = Gui::Button("Fail Next Network Request");

    // The component itself is the switch's state: if one is found the counter is on, so no
    // separate flag can disagree with it.
    if (const Ref<VantorFPSCounter> counter = Find<VantorFPSCounter>()) {
        if (Gui::Button("Turn OFF FPS Counter")) torvex::Destroy(counter);
    } else if (Gui::Button("Turn ON FPS Counter")) {
        GetNode()->Add<VantorFPSCounter>();
    }
}

}  // namespace torvex::game

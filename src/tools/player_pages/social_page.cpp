// Developer page: accounts of social networks on this device. The backend of this machine vouches for them, so the
// player can link them as with the real services.
#include "platform/backend/vantor_backend.h"
#include "platform/services/social.h"
#include "tools/player_pages/foldout.h"

namespace torvex::game {
namespace {

void AddAccount(ESocialProvider provider, const std::string& socialType) {
    const std::string socialId = "developer", name = "Developer";
    VantorBackend::Get()->Execute<RefreshResponse>(
        "signin/token", JsonObject{{"socialType", socialType}, {"socialId", socialId}, {"name", name}},
        [=](const Shared<RefreshResponse>& response) {
            VantorSocial_New::Get()->SetDeviceAccount(provider, {socialId, response->GetToken(), name});
        },
        nullptr);
}

void DrawNetwork(ESocialProvider provider, const std::string& socialType) {
    VantorSocial_New& social = *VantorSocial_New::Get();
    const Shared<VantorSocial_New::User> user = social.PlayerUser(provider);
    const bool isLoggedIn = social.IsLoggedIn(provider);
    const GuiHorizontal row(GuiAlign::Left);
    Gui::Label(Format("{0}: {1}", provider, isLoggedIn && user ? user->Name : "not signed in"), Width(420));
    if (EnabledButton("Add account", !social.HasDeviceAccount(provider), 160))
        AddAccount(provider, socialType);
    if (EnabledButton("Sign in", !isLoggedIn)) social.LogIn(provider);
    if (EnabledButton("Sign out", isLoggedIn)) social.LogOut(provider);
}

void RenderSocialDebugPanel() {
    if (!VantorSocial_New::Exists() || !VantorBackend::Exists() || !VantorBackend::Get()->HasClient())
        return Gui::Label("The game hasn't started yet...");
    DrawNetwork(ESocialProvider::k_eFacebook, "facebook");
    DrawNetwork(ESocialProvider::k_eGooglePlayGameServices, "googleplay");
}

[[maybe_unused]] const bool kHasPage = DeveloperPanel::AddPage("Social", RenderSocialDebugPanel);

}  // namespace
}  // namespace torvex::game

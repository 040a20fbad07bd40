#include "platform/services/social.h"

namespace torvex::game {

DESCRIBE(VantorSocial_New, Component) {}

Routine VantorSocial_New::AnswerLogIn(ESocialProvider provider) {
    co_await NextFrame();
    if (m_accounts.contains(provider)) m_signedIn.insert(provider);
    (IsLoggedIn(provider) ? NetworkLogInSuccess : NetworkLogInFail)(provider);
}

void VantorSocial_New::LogOut(ESocialProvider provider) {
    if (m_signedIn.erase(provider)) NetworkLogOut(provider);
}

std::optional<SocialUser> VantorSocial_New::PlayerUser(ESocialProvider provider) const {
    return IsLoggedIn(provider) ? std::optional(m_accounts.at(provider)) : std::nullopt;
}

Routine VantorSocial_New::DownloadProfilePicture(std::string socialId, PictureCallback done) {
    co_await NextFrame();
    const auto known =
        std::ranges::find(m_accounts, socialId, [](const auto& entry) { return entry.second.SocialID; });
    done(known == m_accounts.end() ? nullptr : known->second.Picture);
}

}  // namespace torvex::game

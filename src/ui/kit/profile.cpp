/*
 * Fills a profile picture with a fetched or already known photo, cut to a circle, and finds the
 * player's own name. Both ways of showing a photo end in ShowPhoto, which swaps image and
 * placeholder. The id that Show stores decides whether a photo arriving later is still wanted.
 */
#include "ui/kit/profile.h"

#include "game/base/game.h"
#include "game/base/login_manager.h"
#include "game/player/user_profile_manager.h"
#include "platform/services/social.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(ProfilePicture, Component) { FIELDS(m_image, m_placeholder); }

// By the time that a photo comes, the widget may show somebody else.
void ProfilePicture::Show(const std::string& socialId) {
    // Stored before the fetch, as the answer compares against it. After Show for A and then B, a
    // late photo of A no longer matches and is dropped.
    m_waitingForProfileWithSocialID = socialId;
    ShowPhoto(nullptr);
    if (socialId.empty() || !LoginManager::Exists()) return;
    LoginManager::Get()->FetchFacebookProfilePicture(
        socialId, [picture = Ref(this), socialId](const Shared<Texture>& photo) {
            if (picture && picture->m_waitingForProfileWithSocialID == socialId) picture->ShowPhoto(photo);
        });
}

void ProfilePicture::ShowOwn() {
    // No fetch is made for an empty id, so a photo still on its way from an earlier Show can't
    // replace the player's own.
    m_waitingForProfileWithSocialID.clear();
    constexpr auto kNetwork = ESocialProvider::k_eFacebook;
    const bool isKnown = VantorSocial_New::Exists() && VantorSocial_New::Get()->IsLoggedIn(kNetwork);
    ShowPhoto(isKnown ? VantorSocial_New::Get()->PlayerUser(kNetwork)->ProfilePicture : nullptr);
}

void ProfilePicture::ShowPhoto(const Shared<Texture>& photo) {
    // Without a photo the old sprite stays in the image, which is why the image is hidden below.
    if (m_image && photo) m_image->SetSprite(CutRound(photo));
    SetActive(m_image, photo != nullptr);
    SetActive(m_placeholder, !photo);
}

Shared<Sprite> CutRound(const Shared<Texture>& photo) {
    if (!photo) return nullptr;
    Pixels pixels = photo->GetPixels();
    const Vector2 middle = Vector2(pixels.width, pixels.height) / 2.0f;
    // Half the shorter side: a photo of 200 by 100 gets a radius of 50, and its left and right
    // ends turn transparent.
    const float radius = std::min(middle.x, middle.y);
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x) {
            // Measured from the pixel's centre, hence the half. Clamped to 0 to 1, it softens the
            // rim over one pixel: at 100 by 100, pixel (0, 50) is about 49.5 from the middle, so
            // it keeps about half its alpha.
            const float inside = radius - glm::distance(Vector2(x, y) + 0.5f, middle);
            uint8_t& alpha = pixels.At(x, y)[3];
            alpha = static_cast<uint8_t>(static_cast<float>(alpha) * Clamp01(inside));
        }
    return Sprite::Of(Make<Texture>(std::move(pixels)));
}

std::string PlayerSocialName() {
    const UserProfileManager& manager = *Game::UserProfileManager();
    const auto user = VantorSocial_New::Exists() ? VantorSocial_New::Get()->SignedInUser() : nullptr;
    // A player who hides the social name, or isn't signed in, gets the name stored in the profile
    // instead.
    if (user && !manager.HasFlag(TorvexRacingUserAppProfileFlags::HideSocialName))
        return NameOrUnknown(user->Name);
    const auto& profile = manager.UserProfile();
    return NameOrUnknown(profile ? profile->socialName.value_or("") : "");
}

}  // namespace torvex::game

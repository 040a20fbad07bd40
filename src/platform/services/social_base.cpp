/*
 * Supplies what the networks share: a provider finds its SocialApp through its owner, holds one
 * user record for the player, and refuses the optional calls by throwing. AddPlaceholderUser has
 * to run before UsePicture, which writes into the record that it made.
 */
#include "platform/services/social_base.h"

#include "platform/backend/vantor_backend.h"
#include "platform/services/social.h"

namespace torvex::game {

// AppOf gets the parameter and not m_type, because m_type is declared last and has no value yet
// while m_app is being set.
BaseSocialProvider::BaseSocialProvider(VantorSocial_New& social, ESocialProvider type)
    : m_social(social), m_app(social.AppOf(type)), m_type(type) {}

const SocialConfig& BaseSocialProvider::Config() const { return m_social.SocialConfig(); }

void BaseSocialProvider::AddPlaceholderUser(const std::string& name) {
    // A second call changes nothing, not even the name, so those who already share the record keep
    // the same one.
    if (m_user) return;
    m_user = Make<User>();
    m_user->Name = name;
    m_user->Provider = m_type;
    // Name and provider are filled in first, so the list never receives a half-made user.
    m_social.AddUser(m_user);
}

void BaseSocialProvider::UsePicture(const Shared<Texture>& picture) {
    // A null picture removes the old one, but the signal stays silent then; listeners hear only of
    // a picture that is there.
    m_user->ProfilePicture = picture;
    if (picture) ProfilePictureLoaded(m_user);
}

// ---------------------------------------------------------------- what not every network offers

void BaseSocialProvider::Awake_Leaderboards() { throw NotImplementedError("Awake_Leaderboards"); }
void BaseSocialProvider::ShowNativeLeaderboardUI(const std::string&) {
    throw NotImplementedError("ShowNativeLeaderboardUI");
}
void BaseSocialProvider::AddLeaderboard(const std::string&, const LeaderboardSettings&) {
    throw NotImplementedError("AddLeaderboard");
}
const BaseSocialProvider::Leaderboard* BaseSocialProvider::GetLeaderboard(const std::string&) const {
    throw NotImplementedError("GetLeaderboard");
}
void BaseSocialProvider::ReportScore(const std::string&, int64_t) {
    throw NotImplementedError("ReportScore");
}
void BaseSocialProvider::RequestScores(const std::string&) { throw NotImplementedError("RequestScores"); }
void BaseSocialProvider::SyncScore(const std::string&) { throw NotImplementedError("SyncScore"); }
void BaseSocialProvider::Awake_Achievements() { throw NotImplementedError("Awake_Achievements"); }
void BaseSocialProvider::ShowNativeAchievementsUI() { throw NotImplementedError("ShowNativeAchievementsUI"); }
void BaseSocialProvider::ReportAchievement(const std::string&, float) {
    throw NotImplementedError("ReportAchievement");
}
void BaseSocialProvider::ResetAllAchievements() { throw NotImplementedError("ResetAllAchievements"); }
void BaseSocialProvider::SyncAchievement(const std::string&) { throw NotImplementedError("SyncAchievement"); }

}  // namespace torvex::game

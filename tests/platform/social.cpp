#include "platform/services/social.h"

#include "platform/backend/vantor_backend.h"
#include "platform/fresh_device.h"

namespace torvex::game {
namespace {

using enum ESocialProvider;

class SocialNetworks : public FreshDevice {
protected:
    // What the game hears: "in k_eFacebook", "no k_eFacebook", "out k_eFacebook".
    VantorSocial_New& Open() {
        VantorSocial_New& social = *VantorSocial_New::Create();
        const auto note = [this](const char* what) {
            return [this, what](ESocialProvider provider) { m_heard.push_back(what + NameOf(provider)); };
        };
        social.NetworkLogInSuccess.Add(note("in "));
        social.NetworkLogInFail.Add(note("no "));
        social.NetworkLogOut.Add(note("out "));
        social.PostSuccess.Add(note("shared "));
        return social;
    }
    std::string Next() {
        m_heard.clear();
        EXPECT_TRUE(RunUntil([this] { return !m_heard.empty(); }));
        return m_heard.empty() ? "" : m_heard.front();
    }

    std::vector<std::string> m_heard;
};

TEST_F(SocialNetworks, TheFirstOneAnswersForAll) {
    VantorSocial_New& social = Open();
    EXPECT_EQ(social.PlayerUser(k_eAll)->Name + " " + social.PlayerUser(k_eFacebook)->Name,
              "GPGSPlayer FacebookPlayer");
    EXPECT_EQ(social.PlayerUser(k_eFacebook)->m_nVantorUserID, 2);

    social.SetDeviceAccount(k_eFacebook, {"ann", "token", "Ann"});
    social.LogIn(k_eFacebook);
    EXPECT_EQ(Next(), "in k_eFacebook");
    EXPECT_EQ(social.PlayerUser(k_eFacebook)->Name + social.AccessToken(k_eFacebook), "Anntoken");
    EXPECT_FALSE(social.IsLoggedIn(k_eAll));

    social.SetDeviceAccount(k_eGooglePlayGameServices, {"ben", "code"});
    social.LogIn(k_eGooglePlayGameServices);
    EXPECT_EQ(Next(), "in k_eGooglePlayGameServices");
    EXPECT_TRUE(social.IsLoggedIn(k_eAll));
}

TEST_F(SocialNetworks, AnAccountThatIsMissingOrUnknownLogsNobodyIn) {
    VantorSocial_New& social = Open();
    social.LogIn(k_eFacebook);
    EXPECT_EQ(Next(), "no k_eFacebook");
    EXPECT_EQ(social.AccessToken(k_eFacebook), "");

    social.LogIn(k_eTwitter);
    EXPECT_FALSE(social.IsLoggedIn(k_eTwitter));
    EXPECT_FALSE(social.PlayerUser(k_eTwitter));
    EXPECT_EQ(social.GetLeaderboard(k_eTwitter, "x"), nullptr);
    EXPECT_THROW(social.ResetAllAchievements(k_eFacebook), NotImplementedError);
}

TEST_F(SocialNetworks, AProfileTellsWhoThePlayerAndHisFriendsAre) {
    VantorSocial_New& social = Open();
    const auto record = [](const char* text) { return ParseAnyJson(text).As<JsonObject>(); };
    DeviceAccount account{"7", "token", "Ann"};
    account.Profile = record(R"({"gender": "female", "age_range": {"min": 21}, "friends": {"data": [
        {"name": "Ben", "installed": true}, {"name": "Cy"}, {"name": "Di", "installed": "TRUE"}, 3]}})");
    social.SetDeviceAccount(k_eFacebook, account);
    social.LogIn(k_eFacebook);
    EXPECT_EQ(Next(), "in k_eFacebook");
    FacebookProvider& facebook = social.Facebook();
    EXPECT_EQ(facebook.GetUser()->Gender, ESocialUserGender::k_eFemale);
    EXPECT_EQ(facebook.GetUser()->AgeRangeMin, 21);
    EXPECT_EQ(facebook.Friends(), (std::vector<std::string>{"Ben", "Di"}));

    social.LogOut(k_eFacebook);
    CCPAConsent::LimitDataUse();
    social.LogIn(k_eFacebook);
    EXPECT_EQ(Next(), "in k_eFacebook");
    EXPECT_EQ(facebook.GetUser()->Gender, ESocialUserGender::k_eUnknown);
    EXPECT_TRUE(facebook.Friends().empty());
    CCPAConsent::DontLimitDataUse();
}

}  // namespace
}  // namespace torvex::game

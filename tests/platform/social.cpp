/*
 * Checks the social service from sign-in to posts, scores and leaderboards. The fixture creates
 * the service, writes settings into it by reflection and listens to five of its events, each of
 * which adds a line to m_heard. A typical test stores a device account for a provider, calls LogIn
 * and waits in Next() for the outcome before it reads users, tokens or reports. Ending the game
 * and opening the service again stands for a later run, which has to find what the earlier one
 * stored.
 */
#include "platform/services/social.h"

#include <filesystem>

#include "backend/rules/simulated_players.h"
#include "engine/render/quality.h"
#include "engine/store/data_folder.h"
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
        // Done before the listeners are added, so whatever the setup raises stays out of m_heard.
        Configure(social, SocialConfig());
        const auto note = [this](const char* what) {
            // The handler keeps a pointer to the fixture and one to a string literal, so the
            // fixture has to live as long as the service can raise events.
            return [this, what](ESocialProvider provider) { m_heard.push_back(what + NameOf(provider)); };
        };
        social.NetworkLogInSuccess.Add(note("in "));
        social.NetworkLogInFail.Add(note("no "));
        social.NetworkLogOut.Add(note("out "));
        social.PostSuccess.Add(note("shared "));
        social.PostFail.Add(note("not shared "));
        return social;
    }
    // As if the service's template held these settings.
    static void Configure(VantorSocial_New& social, const SocialConfig& config) {
        void* owner = &social;
        // FindField gets the address of owner and can move it to the part of the object that holds
        // the field. That is why In() takes owner afterwards and not &social.
        const Field* field = VantorSocial_New::StaticType().FindField("m_socialConfig", &owner);
        *static_cast<SocialConfig*>(field->In(owner)) = config;
        // Runs after the write, so that the leaderboards are set up with the new
        // m_GPGLeaderboardIds in place. A test that calls Configure again comes through here
        // again.
        social.Awake_Leaderboards(k_eGooglePlayGameServices);
    }
    std::string Next() {
        // Forgets earlier events first, so an answer that came during LogIn itself would be lost
        // and the wait would fail. Where that can happen, look at m_heard before calling this.
        // Only the first new event is returned; later ones stay in m_heard until the next
        // clearing.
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

    // The values are the social id, the access token and the name to show.
    social.SetDeviceAccount(k_eFacebook, {"ann", "token", "Ann"});
    social.LogIn(k_eFacebook);
    EXPECT_EQ(Next(), "in k_eFacebook");
    EXPECT_EQ(social.PlayerUser(k_eFacebook)->Name + social.AccessToken(k_eFacebook), "Anntoken");
    // Facebook is signed in, yet k_eAll stays false, because it follows Google Play alone. It
    // turns true below once that provider is in.
    EXPECT_FALSE(social.IsLoggedIn(k_eAll));

    social.SetDeviceAccount(k_eGooglePlayGameServices, {"ben", "code"});
    social.LogIn(k_eGooglePlayGameServices);
    EXPECT_EQ(Next(), "in k_eGooglePlayGameServices");
    EXPECT_TRUE(social.IsLoggedIn(k_eAll));
}

TEST_F(SocialNetworks, AnAccountOutlastsTheRunInAFileOfItsOwner) {
    Open().SetDeviceAccount(k_eFacebook, {"ann", "token", "Ann"});
    // The mask drops the set-id and sticky bits, which leaves the plain rights. Expected is 0600:
    // the owner reads and writes, nobody else does either.
    const auto rights = std::filesystem::status(DataFolder() + "/account-k_eFacebook").permissions() &
                        std::filesystem::perms::all;
    EXPECT_EQ(rights, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
    EndGame();

    // No account is set in this second run, so the token checked at the end can only come from the
    // file.
    VantorSocial_New& social = Open();
    for (int i = 0; i < 2; ++i) {  // who is signed in already gets an answer too
        social.LogIn(k_eFacebook);
        // The answer may already be there when LogIn returns. Next() would then clear it and wait
        // for another that does not come.
        if (m_heard.empty()) Next();
        // Comparing the whole list also shows that each LogIn brings exactly one event.
        EXPECT_EQ(m_heard, std::vector<std::string>{"in k_eFacebook"});
        m_heard.clear();
    }
    EXPECT_EQ(social.AccessToken(k_eFacebook), "token");
}

TEST_F(SocialNetworks, EverySimulatedPlayerHasAPortrait) {
    VantorSocial_New& social = Open();
    std::set<std::string> people;
    // A fixed seed draws the same people each time, and the set folds repeated draws into one.
    Random dice(7);
    for (int i = 0; i < 1000; ++i) people.insert(backend::SimulatePerson(dice).socialId);
    EXPECT_GE(people.size(), 40);
    // The level is shared by the whole program, so it is kept here and put back at the end.
    const int level = Quality::Level();
    for (const auto& [quality, pixels] : {std::pair(1, 64), {2, 128}}) {
        Quality::SetLevel(quality);
        for (const std::string& person : people) {
            // The callback holds a copy, and copies share one result; otherwise IsReady() below
            // would never turn true.
            Answer<Shared<Texture>> answer;
            social.Start(social.Facebook().FetchFBProfilePicCoroutine(
                person, [answer](const Shared<Texture>& picture) { answer.Give(picture); }));
            ASSERT_TRUE(RunUntil([&] { return answer.IsReady(); }));
            // Being ready only means that an answer came. It may still be null, and then the
            // message names the person without a portrait.
            ASSERT_TRUE(answer.Get()) << person;
            EXPECT_EQ(answer.Get()->Width(), pixels);
        }
    }
    Quality::SetLevel(level);
}

TEST_F(SocialNetworks, AnAccountThatIsMissingOrUnknownLogsNobodyIn) {
    VantorSocial_New& social = Open();
    social.LogIn(k_eFacebook);
    EXPECT_EQ(Next(), "no k_eFacebook");
    EXPECT_EQ(social.AccessToken(k_eFacebook), "");

    // Twitter has no user and no leaderboards here, and asking for them gives null instead of an
    // exception.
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
    // Four kinds of friend: installed as a boolean, without the key, installed as the text "TRUE",
    // and an entry that is no object. Ben and Di count, Cy and the 3 are passed over.
    account.Profile = record(R"({"gender": "female", "age_range": {"min": 21}, "friends": {"data": [
        {"name": "Ben", "installed": true}, {"name": "Cy"}, {"name": "Di", "installed": "TRUE"}, 3]}})");
    social.SetDeviceAccount(k_eFacebook, account);
    social.LogIn(k_eFacebook);
    EXPECT_EQ(Next(), "in k_eFacebook");
    FacebookProvider& facebook = social.Facebook();
    EXPECT_EQ(facebook.GetUser()->Gender, ESocialUserGender::k_eFemale);
    EXPECT_EQ(facebook.GetUser()->AgeRangeMin, 21);
    EXPECT_EQ(facebook.Friends(), (std::vector<std::string>{"Ben", "Di"}));

    // The profile is read at sign-in, so it takes a new one for the limit on data use to empty
    // gender and friends.
    social.LogOut(k_eFacebook);
    CCPAConsent::LimitDataUse();
    social.LogIn(k_eFacebook);
    EXPECT_EQ(Next(), "in k_eFacebook");
    EXPECT_EQ(facebook.GetUser()->Gender, ESocialUserGender::k_eUnknown);
    EXPECT_TRUE(facebook.Friends().empty());
    // The limit is set by a static call and not on this service, so it is lifted again for the
    // tests that follow.
    CCPAConsent::DontLimitDataUse();
}

TEST_F(SocialNetworks, APostNeedsASignInAndItsPermissions) {
    VantorSocial_New& social = Open();
    SocialConfig config;
    config.m_sFacebookBasicPermissions = {"email"};
    config.m_sPostAppURL = "https://torvex.example/game";
    Configure(social, config);
    social.SetDeviceAccount(k_eFacebook, {"ann", "token", "Ann"});
    social.Post("Won!", "", k_eFacebook);
    // A refused post is answered within the call, so m_heard is read without running the game. The
    // sign-out is told before the failure.
    EXPECT_EQ(m_heard, (std::vector<std::string>{"out k_eFacebook", "not shared k_eFacebook"}));

    social.LogIn(k_eFacebook);
    EXPECT_EQ(Next(), "in k_eFacebook");
    social.Post("Won!", "", k_eFacebook);
    EXPECT_EQ(Next(), "shared k_eFacebook");
    const auto& feed = social.AppOf(k_eFacebook)->Feed;
    ASSERT_EQ(feed.size(), 1u);
    EXPECT_EQ(feed[0].Link + " " + feed[0].Caption, "https://torvex.example/game Won!");
}

TEST_F(SocialNetworks, ScoresAreReportedInTheServicesUnits) {
    struct Case {
        EScoreFormatType format;
        int64_t score, reported;
    };
    // Fixed point loses its decimals towards zero: 12399 with two becomes 123, and -15 with one
    // becomes -1, where rounding down would give -2. Times become milliseconds: 4567 hundredths
    // are 45670 and 2 minutes are 120000. Money goes out unchanged.
    const Case cases[] = {{EScoreFormatType::k_eFixedPoint2DP, 12399, 123},
                          {EScoreFormatType::k_eFixedPoint1DP, -15, -1},
                          {EScoreFormatType::k_eElapsedTimeHun, 4567, 45670},
                          {EScoreFormatType::k_eElapsedTimeMin, 2, 120000},
                          {EScoreFormatType::k_eMoney2DP, 999, 999}};
    VantorSocial_New& social = Open();
    SocialConfig config;
    config.m_GPGLeaderboardIds = {{"Broken", ""}};
    // The boards differ by name but share the service id "id", so each report overwrites the one
    // before it and can be read from the same place.
    for (const Case& c : cases) config.m_GPGLeaderboardIds.push_back({NameOf(c.format), "id", c.format});
    Configure(social, config);

    social.SetDeviceAccount(k_eGooglePlayGameServices, {"ben", "code"});
    // A reference, so reports made later show through it.
    const auto& reported = social.AppOf(k_eGooglePlayGameServices)->Scores;
    social.ReportScore(k_eGooglePlayGameServices, NameOf(cases[0].format), 1);
    EXPECT_TRUE(reported.empty()) << "nobody is signed in";
    social.LogIn(k_eGooglePlayGameServices);
    Next();
    for (const Case& c : cases) {
        social.ReportScore(k_eGooglePlayGameServices, NameOf(c.format), c.score);
        EXPECT_EQ(reported.at("id"), c.reported) << NameOf(c.format);
    }
}

TEST_F(SocialNetworks, ALeaderboardKeepsTheBestScoreOfEachUser) {
    VantorSocial_New& social = Open();
    // AddLeaderboard takes the player's earlier best from the preferences, stored as text under
    // the board's name, so these come first. 500 becomes an entry, -1 means no score and adds
    // none.
    VantorPlayerPrefs::SetString("Wins", "500");
    VantorPlayerPrefs::SetString("Losses", "-1");
    for (const char* name : {"Wins", "Losses"}) social.AddLeaderboard(k_eGooglePlayGameServices, name, {});
    EXPECT_TRUE(social.GetLeaderboard(k_eGooglePlayGameServices, "Losses")->m_scores.empty());

    auto& play = static_cast<GPGSProvider&>(*social.GetProvider(k_eGooglePlayGameServices));
    const auto scores = [&] {
        std::string text;
        for (const auto& score : play.GetLeaderboard("Wins")->m_scores)
            text += Format("{0}:{1} ", score.m_nVantorUserID, score.m_nValue);
        return text;
    };
    // User 1 starts with 500. A lower 400 changes nothing, an equal 500 goes behind the older one,
    // 550 goes to the front, and 600 moves user 1 up without leaving a second entry.
    const std::pair<std::pair<int32_t, int64_t>, const char*> steps[] = {{{1, 400}, "1:500 "},
                                                                         {{2, 500}, "1:500 2:500 "},
                                                                         {{3, 550}, "3:550 1:500 2:500 "},
                                                                         {{1, 600}, "1:600 3:550 2:500 "}};
    for (const auto& [score, expected] : steps) {
        // InsertScore takes the value before the user, the reverse of the pairs above.
        play.InsertScore("Wins", score.second, score.first);
        EXPECT_EQ(scores(), expected);
    }
}

TEST_F(SocialNetworks, AnAppleSignInLastsUntilItIsRevoked) {
    struct Run {
        const char* name;
        DeviceAccount account;
        const char* token;  // after the login; a new one tells of a new sign-in
    };
    // The second run offers a new token for the same id, but the stored sign-in still holds, so
    // "one" is kept. With the third account it no longer does, and a new sign-in brings "three".
    const Run runs[] = {{"the first sign-in", {"eve", "one"}, "one"},
                        {"a later run", {"eve", "two"}, "one"},
                        {"revoked", {"eva", "three"}, "three"}};
    for (const Run& run : runs) {
        SCOPED_TRACE(run.name);
        VantorSocial_New& social = Open();
        social.SetDeviceAccount(k_eApple, run.account);
        AppleSignInProvider apple(social);
        apple.Initialise();
        apple.LogIn();
        EXPECT_EQ(Next(), "in k_eApple");
        EXPECT_TRUE(apple.IsLoggedIn());
        EXPECT_EQ(apple.AccessToken(), run.token);
        EXPECT_EQ(apple.GetUser()->SocialID, run.account.SocialID);
        if (run.account.SocialID == "eva") {
            apple.Logout();
            EXPECT_FALSE(apple.IsLoggedIn());
        }
        // Ends the run inside the loop, so that the next Open() starts from what this one stored.
        EndGame();
    }
}

}  // namespace
}  // namespace torvex::game

#include "platform/services/campaigns.h"

#include "core/files.h"
#include "engine/uikit/localisation/texts.h"
#include "platform/analytics/services.h"
#include "platform/scripted_server.h"

namespace torvex::game {
namespace {

class CampaignNews : public ScriptedServer {
protected:
    using Intent = Campaign::IntentType;

    CampaignNews() {
        AnalyticsServices services = AnalyticsServices::Local("");
        const std::string path = DataFolder() + "/remote-values.json";
        EXPECT_TRUE(
            ReplaceFile(path, R"({"VPCampaignA": "welcome", "VPCampaignB": "None", "Other": "ladders"})"));
        services.remoteValues = std::make_shared<RemoteValuesFile>(path);
        AnalyticsServices::Install(services);
    }
    ~CampaignNews() override { AnalyticsServices::Install(AnalyticsServices::Local("")); }

    VantorCampaigns& Fetch() {
        VantorCampaigns& campaigns = *VantorCampaigns::Create();
        campaigns.SetServer(Address());
        bool hasAnswer = false;
        const auto token = campaigns.CampaignsUpdated.Add([&](const auto&) { hasAnswer = true; });
        campaigns.StartGettingCampaigns();
        EXPECT_TRUE(RunUntil([&] { return hasAnswer; }));
        campaigns.CampaignsUpdated.Remove(token);
        return campaigns;
    }
};

TEST_F(CampaignNews, ARemoteValueNamesThemAndTheServerTellsThem) {
    const VantorCampaigns& campaigns = Fetch();
    ASSERT_EQ(campaigns.CampaignCount(Intent::InboxMessage), 1);
    const Campaign& news = *campaigns.AllCampaigns().front();
    EXPECT_EQ(news.id, "welcome");
    EXPECT_FALSE(news.GetTitle().empty());
    EXPECT_FALSE(news.GetMessage().empty());
    EXPECT_EQ(news.GetButtonText(), "");
}

TEST_F(CampaignNews, TextsComeInThePlayersLanguageOrInEnglish) {
    Script(VantorCampaigns::k_getCampaignsEndpoint, 200,
           R"([{"id": "", "intent": "InboxMessage"},
               {"id": "a", "intent": "Interstitial", "ctaType": "External", "externalUrl": "https://torvex.example",
                "messageLocales": {"titleen": "Hello", "titlede": "Hallo", "en": "Sale", "buttonen": "Look"}},
               {"id": "b", "intent": "Billboard", "ctaType": "Fax"}])");
    const VantorCampaigns& campaigns = Fetch();
    ASSERT_EQ(campaigns.AllCampaigns().size(), 2u) << "one without an id can't be marked as seen";
    const Campaign& sale = *campaigns.AllCampaigns()[0];
    const std::string before = Languages::Current();
    Languages::SwitchTo("DE");
    EXPECT_EQ(sale.GetTitle() + " " + sale.GetMessage(), "Hallo Sale");
    Languages::SwitchTo(before);
    EXPECT_EQ(sale.GetButtonText() + " " + sale.GetCtaTarget(), "Look https://torvex.example");
    EXPECT_EQ(campaigns.AllCampaigns()[1]->Intent(), Intent::Unknown);
}

TEST_F(CampaignNews, APictureIsFetchedOnceForAllWhoAsk) {
    VantorCampaigns& campaigns = Fetch();
    const std::string address = campaigns.AllCampaigns().front()->assetUrl;
    std::vector<Shared<Texture>> answers;
    const auto ask = [&](const std::string& picture) {
        campaigns.GetPicture(picture, [&](const Shared<Texture>& texture) { answers.push_back(texture); });
    };
    ask(address);
    ask(address);
    EXPECT_TRUE(RunUntil([&] { return answers.size() == 2; }));
    ask(address);
    ASSERT_EQ(answers.size(), 3u) << "at once";
    EXPECT_TRUE(answers[0] && answers[0] == answers[1] && answers[0] == answers[2]);

    ask("");
    EXPECT_FALSE(answers.at(3));
    ask("campaigns/v1/pictures/..");
    EXPECT_TRUE(RunUntil([&] { return answers.size() == 5; }));
    EXPECT_FALSE(answers.back());

    campaigns.UnloadImages();
    ask(address);
    campaigns.UnloadImages();
    Run(0.5);
    EXPECT_EQ(answers.size(), 5u) << "a cancelled one isn't answered";
}

TEST_F(CampaignNews, ThumbnailsOfTheLatestAreLoadedAhead) {
    Script(VantorCampaigns::k_getCampaignsEndpoint, 200,
           R"([{"id": "a", "intent": "InboxMessage", "timeActivated": 2, "thumbnailUrl": "second"},
               {"id": "b", "intent": "Interstitial", "timeActivated": 4, "thumbnailUrl": "advert"},
               {"id": "c", "intent": "InboxMessage", "timeActivated": 1, "thumbnailUrl": "third"},
               {"id": "d", "intent": "InboxMessage", "timeActivated": 3, "thumbnailUrl": "first"}])");
    VantorCampaigns& campaigns = Fetch();
    std::string paths;
    campaigns.PreloadThumbnails(2);
    EXPECT_TRUE(RunUntil([&] { return (paths += Paths() + " ").find("second") != paths.npos; }));
    Run(0.3);
    paths += Paths();
    EXPECT_NE(paths.find("first"), paths.npos);
    EXPECT_EQ(paths.find("third"), paths.npos);
    EXPECT_EQ(paths.find("advert"), paths.npos);
}

TEST_F(CampaignNews, WhatWasSeenStaysSeenUntilItsNextVersion) {
    const auto answer = [](int version) {
        return R"([{"id": "a", "intent": "InboxMessage", "campaignVersion": )" + std::to_string(version) +
               "}]";
    };
    const auto isNew = [&] { return Fetch().HasUnseenCampaigns(Intent::InboxMessage); };
    Script(VantorCampaigns::k_getCampaignsEndpoint, 200, answer(1));
    EXPECT_TRUE(isNew());
    VantorCampaigns::Get()->AddSeenCampaign("a", 1);
    EXPECT_FALSE(VantorCampaigns::Get()->HasUnseenCampaigns(Intent::InboxMessage));

    for (const auto& [status, body, expected] :
         {std::tuple{500, std::string(), false}, {200, answer(1), false}, {200, answer(2), true}}) {
        EndGame();
        Script(VantorCampaigns::k_getCampaignsEndpoint, status, body);
        EXPECT_EQ(isNew(), expected) << status << body;
    }
}

}  // namespace
}  // namespace torvex::game

/*
 * Follows campaigns from the remote value that names them to the texts and pictures shown to the
 * player, against a scripted server. The fixture installs remote values from a file, and Fetch
 * starts the campaigns and runs the game until the first list is announced. Script sets what the
 * server answers at an address, so an answer for the list has to be scripted before Fetch.
 */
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
        // Just the first of these names a campaign: None stands for no campaign, and the last key
        // isn't one of the campaigns' keys.
        EXPECT_TRUE(
            ReplaceFile(path, R"({"VPCampaignA": "welcome", "VPCampaignB": "None", "Other": "ladders"})"));
        services.remoteValues = std::make_shared<RemoteValuesFile>(path);
        AnalyticsServices::Install(services);
    }
    // The services outlast the fixture, so the file's values must not stay for the next test.
    ~CampaignNews() override { AnalyticsServices::Install(AnalyticsServices::Local("")); }

    VantorCampaigns& Fetch() {
        VantorCampaigns& campaigns = *VantorCampaigns::Create();
        campaigns.SetServer(Address());
        bool hasAnswer = false;
        // Listens before the start, so that no answer is missed, and is removed again because it
        // refers to a local variable.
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
    EXPECT_EQ(news.Id(), "welcome");
    EXPECT_FALSE(news.GetTitle().empty());
    EXPECT_FALSE(news.GetMessage().empty());
    EXPECT_EQ(news.GetButtonText(), "");
}

TEST_F(CampaignNews, ComeSoonAfterALostAnswer) {
    // Fetch still returns, as a lost answer is announced too, with an empty list. The next try
    // falls within the Run below.
    Script(VantorCampaigns::k_getCampaignsEndpoint, kHangUp);
    const VantorCampaigns& campaigns = Fetch();
    EXPECT_TRUE(campaigns.AllCampaigns().empty());
    Run(40);
    EXPECT_EQ(campaigns.AllCampaigns().size(), 1u);
}

// A few bytes can unpack to any size.
TEST_F(CampaignNews, HugePicturesAreLeftOut) {
    // The two sides of the limit: a width of 2048 still passes, one more doesn't.
    for (const int width : {2048, 2049}) {
        Script("news.png", 200, ToPng(Pixels(width, 1)), "image/png");
        // Empty until the answer comes, which tells waiting from an answer without a picture.
        std::optional<bool> isShown;
        DownloadPicture(Address() + "news.png",
                        [&](const Shared<Texture>& picture, const std::string&) { isShown = bool(picture); });
        ASSERT_TRUE(RunUntil([&] { return isShown.has_value(); }));
        EXPECT_EQ(isShown, width == 2048);
    }
}

TEST_F(CampaignNews, TextsComeInThePlayersLanguageOrInEnglish) {
    // The second entry has a German title but no German message, so under DE the title is Hallo
    // and the message falls back to Sale. The third has an intent and a button type that aren't
    // known; it stays in the list, with the intent Unknown.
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
    // The language is shared, so it has to be put back for the other tests.
    Languages::SwitchTo(before);
    EXPECT_EQ(sale.GetButtonText() + " " + sale.GetCtaTarget(), "Look https://torvex.example");
    EXPECT_EQ(campaigns.AllCampaigns()[1]->Intent(), Intent::Unknown);
}

TEST_F(CampaignNews, APictureIsFetchedOnceForAllWhoAsk) {
    Campaign& news = *Fetch().AllCampaigns().front();
    std::vector<Shared<Texture>> answers;
    const auto listen = [&](const Shared<Texture>& texture) { answers.push_back(texture); };
    news.GetCreativeTexture(listen);
    news.GetCreativeTexture(listen);
    // Takes its request back at once, so of four requests three are answered.
    news.RemoveCreativeTextureCallback(news.GetCreativeTexture(listen));
    EXPECT_TRUE(RunUntil([&] { return news.IsCreativeTextureLoaded(); }));
    news.GetCreativeTexture(listen);
    ASSERT_EQ(answers.size(), 3u) << "the last one at once";
    EXPECT_TRUE(answers[0] && answers[0] == answers[1] && answers[0] == answers[2]);
    EXPECT_EQ(answers[0]->Name(), "CampaignImage_welcome");

    news.UnloadCreativeTexture();
    news.GetCreativeTexture(listen);
    // Unloading during the load keeps the answer back but not the request: the listener goes on
    // waiting. The next request then answers both, which makes five of three.
    news.UnloadCreativeTexture();
    Run(0.5);
    EXPECT_EQ(answers.size(), 3u);
    news.GetCreativeTexture(listen);
    EXPECT_TRUE(RunUntil([&] { return answers.size() == 5; })) << "who waited is answered too";
}

TEST_F(CampaignNews, APictureThatCantBeShownAnswersWithNone) {
    // There is no address for a thumbnail, so that answer comes within the call. The picture has
    // one that leads nowhere, so its answer comes after the game has run on.
    Script(VantorCampaigns::k_getCampaignsEndpoint, 200,
           R"([{"id": "a", "assetUrl": ")" + Address() + R"(nowhere"}])");
    Campaign& news = *Fetch().AllCampaigns().front();
    std::vector<Shared<Texture>> answers;
    const auto listen = [&](const Shared<Texture>& texture) { answers.push_back(texture); };
    news.GetCreativeTextureThumbnail(listen);
    EXPECT_EQ(answers.size(), 1u) << "it has no address";
    news.GetCreativeTexture(listen);
    EXPECT_TRUE(RunUntil([&] { return answers.size() == 2; }));
    EXPECT_FALSE(answers[0] || answers[1]);
}

TEST_F(CampaignNews, EndsForThisRunWhenItIsDestroyed) {
    VantorCampaigns& campaigns = Fetch();
    EXPECT_TRUE(campaigns.GetCoroutineStatus());
    campaigns.StopGettingCampaigns();
    EXPECT_FALSE(campaigns.GetCoroutineStatus());
    // Goes further than stopping: the list is gone, and a later start has no effect.
    campaigns.DestroyCampaigns();
    EXPECT_FALSE(campaigns.HasCampaignList());
    campaigns.StartGettingCampaigns();
    EXPECT_FALSE(campaigns.GetCoroutineStatus());
    EXPECT_EQ(campaigns.CampaignCount(Intent::InboxMessage), 0);
}

TEST_F(CampaignNews, WhatWasSeenStaysSeenUntilItsNextVersion) {
    const auto answer = [](int version) {
        return R"([{"id": "a", "intent": "InboxMessage", "campaignVersion": )" + std::to_string(version) +
               "}]";
    };
    // Each call fetches the list anew.
    const auto isNew = [&] { return Fetch().HasUnseenCampaigns(Intent::InboxMessage); };
    Script(VantorCampaigns::k_getCampaignsEndpoint, 200, answer(1));
    EXPECT_TRUE(isNew());
    VantorCampaigns::Get()->AddSeenCampaign("a", 1);
    EXPECT_FALSE(VantorCampaigns::Get()->HasUnseenCampaigns(Intent::InboxMessage));

    // Each round is a new run of the game, so the mark must have been saved. The failed answer
    // comes first: that version 1 is still seen after it shows that a run without a list doesn't
    // wipe the mark. Version 2 counts as new.
    for (const auto& [status, body, expected] :
         {std::tuple{500, std::string(), false}, {200, answer(1), false}, {200, answer(2), true}}) {
        EndGame();
        Script(VantorCampaigns::k_getCampaignsEndpoint, status, body);
        EXPECT_EQ(isNew(), expected) << status << body;
    }
}

}  // namespace
}  // namespace torvex::game

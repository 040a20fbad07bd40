// The page that tries the client of the in-game news.
#include "tools/campaigns_test.h"

#include "core/files.h"
#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "platform/analytics/services.h"
#include "platform/scripted_server.h"

namespace torvex::game {
namespace {

class CampaignsTool : public ScriptedServer {
protected:
    // The file of remote values has to exist before it is installed, and both come before the page
    // is made, so that the page finds the "ladders" campaign. The frame at the end lets the page
    // start.
    CampaignsTool() {
        const std::string path = DataFolder() + "/remote-values.json";
        EXPECT_TRUE(ReplaceFile(path, R"({"VPCampaignA": "ladders"})"));
        AnalyticsServices services = AnalyticsServices::Local("");
        services.remoteValues = std::make_shared<RemoteValuesFile>(path);
        AnalyticsServices::Install(services);
        m_tool = Instantiate("CampaignsTest")->Find<CampaignsTest>();
        App::RunFrame();
    }
    ~CampaignsTool() override {
        // The page goes first, while the services it was made with are still installed.
        DestroyNow(m_tool->GetNode());
        AnalyticsServices::Install(AnalyticsServices::Local(""));
    }
    std::string TextOf(const std::string& path) const {
        return m_tool->FindNode("Content/View/" + path)->Find<Label>()->GetText();
    }
    bool HasPicture() const {
        return m_tool->FindNode("Content/View/Image/Picture")->Find<RawImage>()->GetTexture() != nullptr;
    }

    Ref<CampaignsTest> m_tool;
};

TEST_F(CampaignsTool, ShowsAllAboutTheChosenCampaign) {
    m_tool->OnStartButtonPressed();
    ASSERT_TRUE(RunUntil([] { return VantorCampaigns::Get()->HasAnyCampaigns(); }));
    const Ref<CampaignListEntry> row = m_tool->FindInChildren<CampaignListEntry>();
    ASSERT_TRUE(row);
    // Switched off before the row is clicked, or the click would already fetch the picture.
    m_tool->OnUnloadImagesButtonPressed();
    row->OnClicked();
    EXPECT_EQ(TextOf("Title") + ", " + TextOf("Facts/Target/Value") + ", " + TextOf("ReadMore/Face/Label"),
              "Ladders go up, Helpshift, Disabled");
    // That something does not appear can only be seen by waiting, so a picture gets half a second
    // to turn up.
    Run(0.5);
    EXPECT_FALSE(HasPicture()) << "pictures are unloaded";

    m_tool->OnLoadImagesButtonPressed();
    row->OnClicked();
    EXPECT_TRUE(RunUntil([&] { return HasPicture(); }));
    EXPECT_EQ(TextOf("Facts/IsSeen/Value"), "True") << "since the first press";

    m_tool->OnDestroyButtonPressed();
    // The page logs this itself, and it has to do so exactly once.
    EXPECT_EQ(LinesWith("Destroy - Campaigns null: True"), 1);
    EXPECT_EQ(m_log.errors, 0);
}

TEST(CampaignsUserProperties, AreCutToWhatTheServiceTakes) {
    using Page = CampaignsUserProperties;
    // Spaces, colon, hyphen and comma are dropped while digits and the underscore stay. The rest
    // is cut to 24 characters, which loses "more".
    EXPECT_EQ(Page::CampaignsFirebaseFormatUserProp("Total runs: 7_of-them, and many more"),
              "Totalruns7_ofthemandmany");
    // Values keep their spaces and hyphens and are only cut, from 40 characters to 36 below.
    EXPECT_EQ(Page::CampaignsFirebaseFormatUserValue("a user-id"), "a user-id");
    EXPECT_EQ(Page::CampaignsFirebaseFormatUserValue(std::string(40, '7')).size(), 36u);
}

}  // namespace
}  // namespace torvex::game

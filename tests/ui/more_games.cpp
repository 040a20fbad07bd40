// The daily popup's page about the publisher's other games.
#include "ui/daily/more_games.h"

#include "developer_page.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

// Boots the game to the car screen, clears the popups and goes through the daily popup to the
// cross-promo overlay, where the tests swipe pictures, tap buttons and follow the update dot and a
// reward. A fixture test calls OpenPage before anything else, because the carousel and buttons are
// looked up by paths under that overlay. They share the GameCrossPromoManager singleton, which one
// test destroys and recreates to imitate another run. The carousel without pictures is tested on
// its own node, with no boot.
class MoreGames : public SampleGame {
protected:
    void SetUp() override {
        SampleGame::SetUp();
        Boot("mid");
        ASSERT_TRUE(Show("CarScreen"));
        EventRouter::Route(VantorUIEventCode::DestroyAllPopups);
        Run(0.5);
    }
    void OpenPage() {
        Tap("CarScreen/Daily");
        ASSERT_TRUE(RunUntil([] { return IsShown("DailyPopup/Games"); }));
        Run(1);
        EventRouter::Route(GameUIEventCode::DailyPopup_EnableToggles, true);
        Tap("DailyPopup/Games");
        ASSERT_TRUE(RunUntil([] { return IsShown("CrossPromoOverlay/Games/Carousel"); }));
        Run(1);
    }
    static Ref<PromoCarousel> Carousel() {
        return NodeAt("CrossPromoOverlay/Carousel")->Find<PromoCarousel>();
    }
    // The offset is horizontal, from a press at x 400: -250 drags left to 150 and 250 drags right
    // to 650. The doubled braces are Format escapes for literal ones. The page is read only after
    // the extra run, which gives the carousel time to settle.
    int PageAfterSwipe(int way) {
        InputScript::Play(
            Format("- {{press: [400, 300]}}\n- {{move: [{0}, 300], in: 0.2}}\n- {{at: 0.3, release: true}}",
                   400 + way),
            "");
        Run(0.6);
        return Carousel()->CurrentPage();
    }
};

TEST_F(MoreGames, WaitUntilThePlayerHasLooked) {
    OpenPage();
    EXPECT_FALSE(IsShown("DailyPopup/Games/Dot"));
    EXPECT_FALSE(GameCrossPromoManager::Get()->HasUpdate());
    EXPECT_EQ(GameCrossPromoManager::Get()->RecommendedGames().size(), 5u);
    EXPECT_TRUE(GameCrossPromoManager::Get()->RecommendedGames()[0].IsPromoted())
        << "the network's, not the built-in ones";

    // What was seen has to outlive the manager, so a new instance with the same games must report
    // no update.
    GameCrossPromoManager::Destroy();
    Lifecycle::EndFrame();
    GameCrossPromoManager& later = *GameCrossPromoManager::Create();
    EXPECT_TRUE(RunUntil([&] { return later.IsInitialized(); }));
    EXPECT_FALSE(later.HasUpdate()) << "in another run, with the same games";
    // This history names a single game, so the recommended list counts as new once another manager
    // is created.
    VantorPlayerPrefs::SetString(GameCrossPromoManager::k_historyPrefsKey,
                                 R"({"m_dataList":[{"m_gameName":"A"}]})");
    GameCrossPromoManager::Destroy();
    Lifecycle::EndFrame();
    EXPECT_TRUE(GameCrossPromoManager::Create()->HasUpdate());
}

TEST_F(MoreGames, EachPictureLeadsToItsGame) {
    OpenPage();
    const struct {
        const char *picture, *page;
    } cases[] = {{"Pages/Gullwick Tugs", "pages/gullwick"},
                 {"List/Viewport/Items/List - Item 0", "pages/"},
                 {"Game2", "pages/orla"}};
    std::string pages;
    const auto listener = VantorCore::LogEvent.Add([&](const std::string& line, bool) { pages += line; });
    for (const auto& c : cases) {
        // Lines from the previous case must go, or the bare "pages/" of the list item would match
        // them at once.
        pages.clear();
        const std::string button = std::string("CrossPromoOverlay/") + c.picture;
        const auto opensPage = [&] {  // its picture may still be on the way
            if (IsShown(button)) Tap(button);
            return pages.find(c.page) != pages.npos;
        };
        EXPECT_TRUE(RunUntil(opensPage)) << c.picture;
    }
    // The listener holds a reference to the local string, so it must not outlive this test.
    VantorCore::LogEvent.Remove(listener);

    NodeAt("CrossPromoOverlay/Game3")->Find<PromoIconButton>()->Hide();
    EXPECT_FALSE(IsShown("CrossPromoOverlay/Game3")) << "no picture, no button";
}

TEST_F(MoreGames, TheLargePicturesFollowASwipe) {
    OpenPage();
    // A known start makes the expected pages exact: 0 to 1, back to 0, then round to 2.
    Carousel()->SetSnapTarget(0);
    EXPECT_EQ(PageAfterSwipe(-250), 1);
    EXPECT_EQ(PageAfterSwipe(250), 0);
    EXPECT_EQ(PageAfterSwipe(250), 2) << "the last one comes before the first";
}

TEST(PromoPictures, WithoutAnyThereIsNothingToTurn) {
    const Ref<PromoCarousel> carousel = Node::Make("Carousel")->Add<PromoCarousel>();
    // With zero pages, neither move may wrap or step below 0.
    carousel->RefreshContent({});
    carousel->MoveToNextPage();
    carousel->MoveToPreviousPage();
    EXPECT_EQ(std::pair(carousel->CurrentPage(), carousel->TotalPages()), std::pair(0, 0));
    Destroy(carousel->GetNode());
}

TEST_F(MoreGames, ARewardIsClaimedOnceTheOtherGameWasPlayed) {
    OpenPage();
    const auto network = GameCrossPromoManager::Get()->PromoManager();
    const int32_t game = network->GetCrossPromoInfo("more").at(0).gameIdentifier;
    network->AcknowledgeCrossPromoComplete(game, "more");
    network->OnCrossPromoClick(game, "more");
    Run(0.1);
    const OpenDeveloperPage page("More games");
    // The button label includes the state, so each press also relies on the previous step having
    // taken effect.
    OpenDeveloperPage::Press("Complete", "14 Pebblehop Post, started");
    OpenDeveloperPage::Press("Claim", "14 Pebblehop Post, completed");
    Run(0.1);
    EXPECT_TRUE(OpenDeveloperPage::Shows("14 Pebblehop Post, claimed"));
    OpenDeveloperPage::Press("Forget what was seen");
    EXPECT_TRUE(HasNewGames());
}

}  // namespace
}  // namespace torvex::game

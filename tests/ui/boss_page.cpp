/*
 * Opens a boss's popup from the developer page and taps through it, checking that three different
 * lines come before it closes.
 */
#include "developer_page.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

using BossPage = SampleGame;

TEST_F(BossPage, ShowsABossesThreeLinesInTurn) {
    Boot("mid");
    Await(m_preview->Prepare({.name = PopupNames::BossPopUp}));
    {
        const OpenDeveloperPage page("Bosses");
        page.Unfold("Road T1:", "Show All");
        page.Press("Show All");
    }
    std::set<std::string> lines;
    // The limit of four ends the loop if the popup stays open.
    for (Run(1); ScreenManager::Get()->IsPopupOpen(PopupNames::BossPopUp) && lines.size() < 4; Run(1.5)) {
        ASSERT_TRUE(lines.insert(TextAt("BossPopUp/Body")).second) << "the same line again";
        Tap("BossPopUp/Anywhere");
    }
    EXPECT_EQ(lines.size(), 3u);
}

}  // namespace
}  // namespace torvex::game

// When the game asks for a rating in the store.
#include "engine/resource/string_list_asset.h"
#include "game/main/rate_the_app.h"
#include "game/player/user_tier_manager.h"
#include "platform/device/vantor_core.h"
#include "synced_player.h"

namespace torvex::game {
namespace {

using Rating = SyncedPlayer;

TEST_F(Rating, IsAskedForOnceAfterTheThirdBoss) {
    const Shared<UserTier> tier = Game::UserTierManager()->GetUserTier(CarClass::Road, 1);
    ASSERT_TRUE(tier);
    // The order matters, because asking leaves a trace: the second check at 3 wins already answers
    // no, and more wins do not bring the question back.
    const std::pair<int, bool> answers[] = {{2, false}, {3, true}, {3, false}, {9, false}};
    for (const auto& [wins, isAsked] : answers) {
        tier->bossRacesWon = wins;
        EXPECT_EQ(RateTheApp::ShouldAskForAppRating(), isAsked) << wins;
    }
}

TEST_F(Rating, OpensThePageInTheStoreOrThanksThePlayer) {
    std::string page;
    // Keeps what follows the last slash of the logged address, so that each call can be told by
    // one word. The listener writes to a local variable and has to be removed before that goes out
    // of scope.
    const auto listener = VantorCore::LogEvent.Add([&](const std::string& line, bool) {
        if (line.find("a web page was asked for") != line.npos) page = line.substr(line.rfind('/') + 1);
    });
    const Shared<StringListAsset> pages = Resources::Load<StringListAsset>("AppStore");
    // The loaded list is shared, so its strings are put back at the end.
    const auto before = std::exchange(pages->Strings, {"https://store.example/torvex"});
    RateTheApp::DoAskForAppRating();
    EXPECT_EQ(page, "torvex");
    // With no store page listed, the call falls back to the page named "rate".
    pages->Strings.clear();
    RateTheApp::DoAskForAppRating();
    EXPECT_EQ(page, "rate");
    pages->Strings = before;
    VantorCore::LogEvent.Remove(listener);
}

}  // namespace
}  // namespace torvex::game

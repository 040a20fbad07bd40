// When the game asks for a rating in the store.
#include "engine/resource/string_list_asset.h"
#include "game/main/rate_the_app.h"
#include "game/player/user_tier_manager.h"
#include "synced_player.h"

namespace torvex::game {
namespace {

using Rating = SyncedPlayer;

TEST_F(Rating, IsAskedForOnceAfterTheThirdBoss) {
    const Shared<UserTier> tier = Game::UserTierManager()->GetUserTier(CarClass::Road, 1);
    ASSERT_TRUE(tier);
    const std::pair<int, bool> answers[] = {{2, false}, {3, true}, {3, false}, {9, false}};
    for (const auto& [wins, isAsked] : answers) {
        tier->bossRacesWon = wins;
        EXPECT_EQ(RateTheApp::ShouldAskForAppRating(), isAsked) << wins;
    }
}

TEST_F(Rating, OpensThePageInTheStoreOrThanksThePlayer) {
    CaughtLog::lines.clear();
    const Shared<StringListAsset> pages = Resources::Load<StringListAsset>("AppStore");
    const auto before = std::exchange(pages->Strings, {"https://store.example/torvex"});
    RateTheApp::DoAskForAppRating();
    EXPECT_EQ(LinesWith("store.example/torvex"), 1);
    pages->Strings.clear();
    RateTheApp::DoAskForAppRating();
    pages->Strings = before;
    EXPECT_EQ(LinesWith("pages/rate"), 1);
}

}  // namespace
}  // namespace torvex::game

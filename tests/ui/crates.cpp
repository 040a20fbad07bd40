/*
 * Plays through loot crates, their keys and the adverts that lead to them, and checks the lists of
 * chances behind the popups. Tests of the screens boot the game, tap nodes by path and read the
 * texts shown, with Reveal taking them through the reward cards. Tests of the chances pass a
 * crate, from the database or made up, to ListOdds and ListContents and work on the rows returned.
 * Those lists also hold entries without a prize, so code that walks them must check RewardItemData
 * before using it.
 */
#include "backend/pages.h"
#include "core/files.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/data/looks/customisation_database.h"
#include "game/data/wire/rewarded_ads.h"
#include "game/player/user_profile_manager.h"
#include "game/shop/loot_crates_manager.h"
#include "game/shop/rewarded_ads_manager.h"
#include "platform/device/vantor_core.h"
#include "platform/services/support.h"
#include "ui/advert_game.h"
#include "ui/crates/crate_lists.h"
#include "ui/crates/crate_widgets.h"
#include "ui/crates/key_chips.h"
#include "ui/crates/tier_filter.h"
#include "ui/rewards/reward_item.h"

namespace torvex::game {
namespace {

class LootCrates : public AdvertGame {
protected:
    static int Cash() { return Game::UserProfileManager()->Balance(Currency::Type::Cash); }
    // Taps through the cards, and through the refunds behind them.
    void Reveal(PopupNames popup) {
        // The popup stays open beneath RefundedResourcesPopup, so the loop watches that one popup
        // and closes refunds with Back, cards with a tap. After twelve turns it gives up, and a
        // popup that won't close fails the last check instead of looping for ever.
        ASSERT_TRUE(RunUntil([&] { return IsOpen(popup); }));
        Run(1);
        for (int taps = 0; taps < 12 && IsOpen(popup); ++taps)
            IsOpen(PopupNames::RefundedResourcesPopup) ? PressBack() : Tap(NameOf(popup) + "/Tap");
        Run(1);
        EXPECT_FALSE(IsOpen(popup));
    }
};

TEST_F(LootCrates, AKeyOpensOneAndBothPopupsClose) {
    Boot("mid");
    Show("ShopScreen.crates");
    // Keys owned, then the price of one crate: opening it turns 60 into 59 while the 1 stays.
    EXPECT_EQ(TextAt("ShopLootOverlay/Silver/Price"), "60 / 1");
    EXPECT_TRUE(IsShown("ShopLootOverlay/Silver/Ready"));
    Tap("ShopLootOverlay/Silver");
    Tap("LootCrateInfoPopup/Open");
    Reveal(PopupNames::LootCrateRewardPopup);
    EXPECT_FALSE(IsOpen(PopupNames::LootCrateInfoPopup));
    EXPECT_EQ(TextAt("ShopLootOverlay/Silver/Price"), "59 / 1");
}

TEST_F(LootCrates, WithoutKeysThePlayerLearnsWhereToGetThem) {
    Boot("mid");
    Show("ShopScreen.crates");
    ASSERT_EQ(LootCratesManager::KeysOwned(LootType::Fusion), 0);
    EXPECT_FALSE(IsShown("ShopLootOverlay/Fusion/Ready"));
    Tap("ShopLootOverlay/Gold/MoreKeys");
    EXPECT_TRUE(IsOpen(PopupNames::MiniShopPopup));
    PressBack();
    Tap("ShopLootOverlay/Fusion");
    Tap("LootCrateInfoPopup/Contents");
    EXPECT_TRUE(IsOpen(PopupNames::LootCrateContentsPopup));
    PressBack();
    Tap("LootCrateInfoPopup/Open");
    EXPECT_TRUE(IsOpen(PopupNames::MessagePopup));
}

TEST_F(LootCrates, CashAdvertsClimbToACrateAndThenTheButtonWaits) {
    Boot("mid");
    Show("CarScreen");
    ASSERT_TRUE(RunUntil([] { return IsShown("CarScreen/WatchAd"); }));
    const int cash = Cash();
    EXPECT_EQ(TextAt("CarScreen/WatchAd/Kind"), "4 ads");
    WatchAdvert("CarScreen/WatchAd");
    // Four adverts in all, one from the car screen and three from the popup. The first three pay
    // cash, 10,350 together, and bring the counter to 3/4; the fourth gives the crate, so its
    // reveal comes after the loop.
    for (int step = 0; step < 3; ++step) {
        Reveal(PopupNames::RewardsPopup);
        EXPECT_EQ(TextAt("CarScreen/WatchAd/Kind"), Format("{0}/4 ads", step + 1));
        WatchAdvert("RewardedAdsPopup/Watch");
    }
    Reveal(PopupNames::LootCrateRewardPopup);
    EXPECT_EQ(Cash(), cash + 2300 + 3450 + 4600);
    EXPECT_FALSE(IsOpen(PopupNames::RewardedAdsPopup));
    EXPECT_FALSE(NodeAt("CarScreen/WatchAd")->Find<Control>()->IsInteractable());
}

TEST_F(LootCrates, NoCashAdvertIsOfferedBeforeItsTime) {
    Boot("mid");
    Show("CarScreen");
    ASSERT_TRUE(RunUntil([] { return IsShown("CarScreen/WatchAd"); }));
    WatchAdvert("CarScreen/WatchAd");
    const Shared<RewardedAd> ad =
        Game::RewardedAdsManager()->GetRewaredAdForType(RewardedAdsManager::RewardType::Cash);
    // The change reaches the manager because ad is shared with it. With a cap of 1 the advert just
    // watched was the last, so no popup offers another.
    ad->config->cap = 1;
    Reveal(PopupNames::RewardsPopup);
    EXPECT_FALSE(IsOpen(PopupNames::RewardedAdsPopup));

    ad->config->cap = 4;
    // The cap now leaves three more adverts, so it is the cooldown of an hour that keeps the
    // button locked.
    ad->config->cooldown = 3600;
    for (const char* day : {"today", "after midnight"}) {
        SCOPED_TRACE(day);
        Run(1.1);
        EXPECT_TRUE(IsShown("CarScreen/WatchAd"));
        EXPECT_FALSE(NodeAt("CarScreen/WatchAd")->Find<Control>()->IsInteractable());
        // Puts the first advert a day before the last one, so the second round runs in a new
        // period. The hour since the last advert still isn't over, and the button must stay
        // locked.
        ad->playerdata->firstAdWatchedInPeriod = ad->playerdata->lastAdWatched->AddSeconds(-86'400);
    }
}

TEST_F(LootCrates, SayHowOftenThePlayerDraws) {
    Boot("mid");
    ASSERT_TRUE(Show("SmashCrateInfoPopup"));
    EXPECT_EQ(TextAt("SmashCrateInfoPopup/Rolls"), "1 draw");
    ASSERT_TRUE(Show("LootCrateInfoPopup"));
    EXPECT_EQ(TextAt("LootCrateInfoPopup/Rolls"), "4 draws");
}

TEST_F(LootCrates, TheChancesOfEveryRollAddUp) {
    for (const Shared<LootCrateData>& crate : LootCratesDatabase::Asset()->Data) {
        SCOPED_TRACE(crate->m_displayName);
        // One sum for each roll. Roll counts from 1, hence the index Roll - 1, and the tolerance
        // of 0.1 leaves room for rounding.
        std::vector<float> summed(crate->m_rolls.size()), listed = summed;
        for (const LootCrateInfoData& row : ListOdds(crate, Guid()))
            summed[row.Roll - 1] += row.RewardItemDropChance;
        for (const LootCrateInfoDataGroup& group : ListContents(crate, Guid(), true, true))
            for (const auto& cell : group)
                if (cell) listed[cell->Roll - 1] += cell->RewardItemDropChance;
        for (const float sum : summed) EXPECT_NEAR(sum, 100, 0.1);
        for (const float sum : listed) EXPECT_NEAR(sum, 100, 0.1);
    }
}

TEST_F(LootCrates, SevenPrizesAreOneRangeInTheOddsAndTwoRowsInTheContents) {
    const auto crate = Make<LootCrateData>();
    crate->m_rolls.resize(2);  // the first gives nothing
    crate->m_rolls[1].cash = 50;
    // Nine amounts but eight weights. Cash has 50% of this roll, so a weight of 25 gives 12.5%, 5
    // gives 2.5%, 10 gives 5% and 20 gives 10%. The contents leave out the amount 0, and 8, which
    // has no weight; seven prizes remain. The odds merge them into one range that still reaches
    // from 0 to 8.
    crate->m_cashRolls = {{2, {1, 2, 3, 0, 4, 5, 6, 7, 8}, {25, 5, 10, 10, 10, 10, 10, 20}}};

    const auto odds = ListOdds(crate, Guid());
    ASSERT_EQ(odds.size(), 2u);
    EXPECT_EQ(odds[0].Roll, 2);
    EXPECT_EQ(odds[1].RewardItemData->ValueString(), "0-8");
    std::string grid;
    for (const LootCrateInfoDataGroup& group : ListContents(crate, Guid(), true, false)) {
        for (const auto& cell : group)
            grid += !cell                  ? "- "
                    : cell->RewardItemData ? FormatChance(cell->RewardItemDropChance) + " "
                                           : "roll ";
        grid += "| ";
    }
    // Rows have five cells. The heading takes the first, four prizes follow, and the other three
    // open the second row with two empty cells behind them.
    EXPECT_EQ(grid, "roll 12.5% 2.5% 5% 5% | 5% 5% 10% - - | ");
}

TEST_F(LootCrates, SayHowManyPartsAndCreditsTheyGive) {
    std::string list;
    for (const LootCrateInfoData& row :
         ListOdds(LootCratesDatabase::GetLootCrateByName("Bronze Crate"), Guid()))
        if (const Shared<RewardItemData>& prize = row.RewardItemData;
            prize && (prize->m_type == RewardType::Resource || prize->m_manufacturer == Manufacturer::Halden))
            list += prize->ValueString() + " " + DisplayNameOf(*prize) + "; ";
    EXPECT_EQ(list, "2 Grade 2 Part; 3 Grade 1 Part; 20 Halden fusion credits; ");
}

TEST_F(LootCrates, ATrackedCarLeadsAndIsListedOnce) {
    const auto crate = LootCratesDatabase::GetLootCrateByName("Gold Crate");
    // odds[0] opens the roll, so odds[1] is the first prize. The equal sizes show that tracking
    // moves the car up and adds no second row for it.
    const Guid car = crate->m_carRareData.back().carid;
    const auto odds = ListOdds(crate, car);
    EXPECT_TRUE(odds[1].IsPityCar);
    EXPECT_EQ(odds[1].RewardItemData->m_id, car);
    EXPECT_EQ(odds.size(), ListOdds(crate, Guid()).size());
}

TEST_F(LootCrates, AGoldCrateMayHoldTheWeaveOfEveryCar) {
    Boot("mid");
    const auto crate = LootCratesDatabase::GetLootCrateByName("Gold Crate");
    // A set counts a look once even if several rows list it, so its size can be compared with the
    // number of customisation sets.
    std::set<std::string> looks;
    for (const LootCrateInfoData& row : ListOdds(crate, Guid()))
        if (row.RewardItemData && row.RewardItemData->m_type == RewardType::Customisation)
            looks.insert(row.RewardItemData->m_stringId);
    const auto& sets = Game::CarCustomisationDatabase()->CustomisationSetsTable().Records();
    EXPECT_EQ(looks.size(), sets.size());
    EXPECT_TRUE(looks.contains("Halden_Coupe_Paint_Crimson_Weave"));
}

TEST_F(LootCrates, WithoutACrateTheInfoButtonOpensTheHelpDesksArticle) {
    Boot("mid");
    Analytics::FuelOut::FreeRefill();  // something for the report
    std::string page;
    const auto listener = VantorCore::LogEvent.Add([&](const std::string& line, bool) {
        // Takes the page's name from the log, the part behind the last slash. page keeps its value
        // until the next request, so it names the page opened last.
        if (line.find("a web page was asked for") != line.npos) page = line.substr(line.rfind('/') + 1);
    });
    const backend::Tables tables(TORVEX_SOURCE "/content/tables");
    const Ref<LootBoxInfoButtonElement> button = Node::Make("Info")->Add<LootBoxInfoButtonElement>();
    for (const LootType type : {LootType::Bronze, LootType::Silver, LootType::Gold, LootType::Resource,
                                LootType::Fusion, LootType::Cash}) {
        button->RefreshElement(type);
        button->OnLootBoxInfoClicked();
        // Cash is the one type here that ends at the general support page; the others must lead
        // elsewhere. The backend has to serve each page with status 200, so no button leads to a
        // missing article.
        EXPECT_EQ(page == "support", type == LootType::Cash) << page;
        EXPECT_EQ(backend::ServePage(tables, page).status, 200);
    }
    VantorCore::LogEvent.Remove(listener);
    // A missing report reads as empty text and fails both checks. The refill logged at the start
    // has to appear in it.
    const std::string report = ReadFile(DataFolder() + "/" + VantorSupport::kReportFile).value_or("");
    EXPECT_NE(report.find("VantorID: "), report.npos) << report;
    EXPECT_NE(report.find("FuelOut.FreeRefill"), report.npos) << report;
}

TEST_F(LootCrates, AKeyChipCountsAndLeadsToMoreKeys) {
    Boot("mid");
    Show("ShopScreen.crates");
    Tap("ShopLootOverlay/Gold");
    EXPECT_EQ(TextAt("LootCrateInfoPopup/Keys/Number"), "25");
    Tap("LootCrateInfoPopup/Keys");
    EXPECT_TRUE(IsOpen(PopupNames::MiniShopPopup));

    // A panel made by hand can be given any number, here one large enough to need the separator
    // for thousands.
    const Ref<ShopLootKeysPanel> panel =
        Node::Make("Chips", NodeAt("LootCrateInfoPopup"))->Add<ShopLootKeysPanel>();
    panel->RefreshData(LootType::Gold, 12'345);
    const auto chips = panel->GetNode()->FindAllInChildren<ShopLootKeyItem>();
    EXPECT_EQ(chips.back()->GetNode()->FindInChildren<Label>()->GetText(), "12,345");
}

TEST_F(LootCrates, BenchmarkOfFiveHundredPrizes) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    // A clone, since the next lines cut the crate down to one roll and fill it with 500 copies of
    // one car.
    const auto crate = LootCratesDatabase::GetLootCrateByName("Gold Crate").Clone();
    crate->m_rolls.resize(1);
    crate->m_carRolls[0].tiers = {100};
    crate->m_carCommonData.resize(500, crate->m_carCommonData[0]);
    Boot("mid");
    const auto list = Show("LootCrateContentsPopup")->FindInChildren<LootCrateContentsScrollRect>();
    const auto milliseconds = [](const auto& work) {
        constexpr int kRounds = 20;
        double least = 1e9;  // other programs disturb the rest
        for (int i = 0; i < kRounds; ++i) {
            const Stopwatch watch;
            work();
            least = std::min(least, watch.Seconds() * 1000);
        }
        return least;
    };
    // Init makes the list as well, so the cost of showing it is roughly the difference between the
    // two figures.
    const double listing = milliseconds([&] { ListContents(crate, Guid(), true, true); }),
                 showing = milliseconds([&] { list->Init(crate, Guid()); });
    std::printf("500 prizes: listed in %.2f ms, listed and shown in %.2f ms, %zu live rows of %d\n", listing,
                showing, list->Items().size(), list->ItemCount());
}

}  // namespace
}  // namespace torvex::game

/*
 * Plays the popups that refill a tank as a player would, and compares fuel, gold and open popups
 * before and after. The fixture boots a sample account, sets the fuel through a debug call and
 * waits until the manager reports that number, so the taps start from a known tank. Results arrive
 * while the game runs on, so most checks come after Run or RunUntil. One test leaves the popups
 * out: it routes advert records made by hand to the ads manager and asks for the wait at a fixed
 * time.
 */
#include "core/events/game_event_codes.h"
#include "developer_page.h"
#include "game/base/game.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/shop/rewarded_ads_manager.h"
#include "platform/device/device.h"
#include "ui/advert_game.h"

namespace torvex::game {
namespace {

class FuelPopups : public AdvertGame {
protected:
    // The popup opens after the fuel has changed, so that it meets the new number from the start.
    // ASSERT_TRUE returns from the function it stands in, so this one has to return void.
    void ShowWithFuel(const std::string& popup, int pips) {
        Boot("mid");
        Game::FuelManager()->DebugNetworkSetFuel(pips);
        ASSERT_TRUE(RunUntil([&] { return Pips() == pips; }));
        Show(popup);
    }
    static int Pips() { return Game::FuelManager()->FuelRemaining(); }
    static int Gold() { return Game::UserProfileManager()->Balance(Currency::Type::Gold); }
};

TEST_F(FuelPopups, FillingUpTakesThePriceThatIsShown) {
    ShowWithFuel("OutOfFuelPopup", 3);
    const int gold = Gold();
    EXPECT_EQ(TextAt("OutOfFuelPopup/Tank/Fuel"), "3/10");
    EXPECT_FLOAT_EQ(NodeAt("OutOfFuelPopup/Tank/Can/Ring")->Find<Image>()->Fill(), 0.3f);
    EXPECT_EQ(TextAt("OutOfFuelPopup/FillUp/Price"), "14");
    Tap("OutOfFuelPopup/FillUp");
    Tap("ConfirmationPopup/Confirm");
    Run(1);
    EXPECT_EQ(Pips(), 10);
    EXPECT_EQ(Gold(), gold - 14);
    EXPECT_FALSE(IsOpen(PopupNames::OutOfFuelPopup));
}

TEST_F(FuelPopups, AnAdvertBringsItsPipsAndStartsTheCooldown) {
    ShowWithFuel("HalfFuelPopup", 5);
    WatchAdvert("HalfFuelPopup/Watch", 2);
    EXPECT_EQ(Pips(), 5) << "left early";
    WatchAdvert("HalfFuelPopup/Watch");
    Run(1);
    // A whole advert brings three pips, so 5 become 8.
    EXPECT_EQ(Pips(), 8);
    EXPECT_FALSE(IsOpen(PopupNames::HalfFuelPopup));
    EXPECT_GT(Game::RewardedAdsManager()->CalculateTimeUntilNextAd(RewardedAdsManager::RewardType::Fuel,
                                                                   Game::ServerUtcDateTime()),
              Duration());

    // From 8 pips another three would make 11, but the tank ends at its 10. The cooldown goes
    // first, so that it can't hold up the claim.
    Game::RewardedAdsManager()->DebugNetworkRemoveCooldown(RewardedAdsManager::RewardType::Fuel);
    Run(1);
    Game::RewardedAdsManager()->NetworkClaimReward(RewardedAdsManager::RewardType::Fuel);
    EXPECT_TRUE(RunUntil([] { return Pips() == 10; }));
}

TEST_F(FuelPopups, TheBackKeyEndsTheAdvertAndNothingElse) {
    ShowWithFuel("HalfFuelPopup", 5);
    ASSERT_TRUE(RunUntil([] { return VantorAds::Get()->IsRewardedVideoAvailable(); }));
    Run(1.1);
    Tap("HalfFuelPopup/Watch");
    Run(2);
    // Without an advert on the screen the first Back would go to the popup itself, and the checks
    // below would prove nothing.
    ASSERT_TRUE(First<HouseAdvertView>());
    PressBack();
    Run(1);
    EXPECT_FALSE(First<HouseAdvertView>());
    EXPECT_TRUE(IsOpen(PopupNames::HalfFuelPopup));
    PressBack();
    EXPECT_FALSE(IsOpen(PopupNames::HalfFuelPopup));
}

TEST_F(FuelPopups, OfflineThePlayerReadsAMessageAndGoesOn) {
    ShowWithFuel("OutOfFuelPopup", 3);
    Run(2);
    // The connection is gone for the tap alone, as an advert has to play further down.
    Device::SetNetworkReachable(false);
    Tap("OutOfFuelPopup/Watch");
    Device::SetNetworkReachable(std::nullopt);
    EXPECT_TRUE(IsOpen(PopupNames::MessagePopup));
    Tap("MessagePopup/Confirm");
    WatchAdvert("OutOfFuelPopup/Watch");
    EXPECT_EQ(Pips(), 6);
}

TEST_F(FuelPopups, AFailedAdvertIsExplained) {
    ShowWithFuel("OutOfFuelPopup", 3);
    // The error is reported directly, with no advert asked for, and its code has to end the
    // message.
    VantorAds::ErrorOccured(VantorAds::ShowAdResult::NoCachedAd, {.ErrorCode = 10002});
    Run(1);
    ASSERT_TRUE(IsOpen(PopupNames::MessagePopup));
    EXPECT_TRUE(TextAt("MessagePopup/Body").ends_with("\n\n (10002)")) << TextAt("MessagePopup/Body");
    Tap("MessagePopup/Confirm");
    WatchAdvert("OutOfFuelPopup/Watch");
    EXPECT_EQ(Pips(), 6);
}

TEST_F(FuelPopups, TheNextAdvertWaitsForItsCooldownOrTheNewPeriod) {
    Boot("mid");
    constexpr int kHour = 3600;
    // With a cap of 5, a period of 24 hours and a cooldown of 300 s, two adverts and 180 s leave
    // 300 - 180 = 120 s. At the cap the period counts: 24 - 2 = 22 hours, or 12 from noon to
    // midnight. A first advert 13 hours before noon was at 23:00 the day before, so midnight has
    // already ended that period.
    const struct {
        const char* name;
        int watched;
        bool midnightReset;
        int hoursSinceFirst, secondsSinceLast, expected;
    } cases[] = {
        {"below the cap", 2, false, 2, 180, 120},
        {"after the cooldown", 2, false, 2, 300, 0},
        {"at the cap", 5, false, 2, 180, 22 * kHour},
        {"at the cap, until midnight", 5, true, 2, 180, 12 * kHour},
        {"at the cap, on the next day", 5, true, 13, 180, 0},
        {"above the cap", 6, false, 2, 180, 120},
    };
    const DateTime noon = *DateTime::ParseIso("2024-05-06T12:00:00Z");
    for (const auto& c : cases) {
        const auto ad = Make<RewardedAd>();
        ad->config = Make<AdConfig>();
        ad->config->cap = 5;
        ad->config->capPeriod = 24 * kHour;
        ad->config->cooldown = 300;
        ad->config->midnightReset = c.midnightReset;
        ad->playerdata = Make<AdProgress>();
        ad->playerdata->numAdsWatched = c.watched;
        ad->playerdata->firstAdWatchedInPeriod = noon.AddSeconds(-c.hoursSinceFirst * kHour);
        ad->playerdata->lastAdWatched = noon.AddSeconds(-c.secondsSinceLast);
        EventRouter::Route(GameEventCode::Network_ReceivedRewardedAd,
                           Make<TypedRewardedAd>(TypedRewardedAd::RewardType::Gold, ad));
        EXPECT_EQ(Game::RewardedAdsManager()
                      ->CalculateTimeUntilNextAd(TypedRewardedAd::RewardType::Gold, noon)
                      .TotalSeconds(),
                  c.expected)
            << c.name;
    }
}

TEST_F(FuelPopups, TheFreeTankIsClaimed) {
    Boot("new");
    Game::FuelManager()->DebugNetworkSetFuel(0);
    ASSERT_TRUE(RunUntil([] { return Pips() == 0; }));
    Show("FreeFuelPopup");
    Tap("FreeFuelPopup/Claim");
    Run(1);
    EXPECT_EQ(Pips(), 10);
    EXPECT_FALSE(IsOpen(PopupNames::FreeFuelPopup));
}

TEST_F(FuelPopups, TheLargerTankLeadsToTheStore) {
    ShowWithFuel("OutOfFuelPopup", 3);
    Tap("OutOfFuelPopup/Buy");
    EXPECT_TRUE(IsOpen(PopupNames::IAPBlockerPopup));
}

TEST_F(FuelPopups, DevelopersClaimRewardsWithoutAnAdvert) {
    Boot("mid");
    const int before = Gold();
    const OpenDeveloperPage page("Rewarded Ads");
    page.Press("Gold");
    page.Press("Claim Reward");
    Run(2);
    EXPECT_EQ(Gold(), before + 3);
    // The count has to include the reward just claimed.
    EXPECT_TRUE(page.Shows("Watched 1/2 ads in this period."));
    EXPECT_FALSE(page.Shows("Claim Reward")) << "it has to cool down";
    page.Press("Remove Cooldown");
    Run(2);
    EXPECT_TRUE(page.Shows("Claim Reward"));
}

}  // namespace
}  // namespace torvex::game

// The reward card, the car card, and the popups that hand rewards over.
#include "engine/uikit/screens/navigation.h"
#include "game/base/game.h"
#include "game/garage/user_car_manager.h"
#include "ui/cars/car_card.h"
#include "ui/kit/number_ticker.h"
#include "ui/kit/palette.h"
#include "ui/rewards/crate_particles.h"
#include "ui/rewards/reward_item.h"
#include "ui/rewards/rewards_popups.h"
#include "ui/rewards/sample_rewards.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

// Checks what reward cards, car cards and reward popups put on screen, in a game booted for the
// sample player "mid". Cards are placed under a new RewardSheet and judged through Looks, which
// turns the visible graphics into text that tests compare or search. Popups are opened through
// Navigation, then tapped and read by node path while game time runs. SetUp has to boot first,
// because that creates the m_preview with which it prepares the popup.
class RewardScreens : public SampleGame {
protected:
    void SetUp() override {
        Boot("mid");
        Await(m_preview->Prepare({.name = PopupNames::RewardsPopup}));
    }
    template <class T>
    Ref<T> Add(const std::string& name) {
        return Instantiate(name, Instantiate("RewardSheet"))->Find<T>();
    }
    // Every text and image that is in sight.
    std::string Looks(const Component& card) {
        // Game time moves on by 0.3 at each call, so two calls in a row see different moments.
        Run(0.3);
        std::string looks;
        for (const Ref<Graphic>& graphic : card.GetNode()->FindAllInChildren<Graphic>()) {
            if (!graphic->IsActiveAndEnabled()) continue;
            const Ref<ScreenImageLoader> loader = graphic->Find<ScreenImageLoader>();
            const Colour tint = graphic->Tint();
            looks +=
                Format("{0} {1} {2} {3:F2} {4:F2} {5:F2}\n", graphic->GetNode()->Name(),
                       loader ? loader->ImageKey() : "",
                       graphic.As<Label>() ? graphic.As<Label>()->GetText() : "", tint.r, tint.g, tint.b);
        }
        return looks;
    }
    // The search covers node names and image keys as well as texts, so "Star1" or "_Panel" may
    // match any of the three.
    bool Shows(const Component& card, const std::string& text) {
        return Looks(card).find(text) != std::string::npos;
    }
    static bool IsOpen(PopupNames name) { return ScreenManager::Get()->IsPopupOpen(name); }
};

TEST_F(RewardScreens, NoKindOfRewardLeavesAnythingOnTheCard) {
    // The loop casts 0 up to CustomisationCredits, so a kind numbered above it would not be
    // covered.
    constexpr int kKinds = static_cast<int>(RewardType::CustomisationCredits) + 1;
    std::vector<Shared<RewardItemData>> rewards{Make<RewardItemData>(RewardType::Augment, Guid::Random())};
    for (int type = 0; type < kKinds; ++type) rewards.push_back(SampleReward(static_cast<RewardType>(type)));

    std::set<std::string> different;
    // One card is reused for every ordered pair of rewards, while a fresh card gives the look that
    // each must end with. Anything left over from the earlier reward makes the two differ.
    const Ref<RewardItem> used = Add<RewardItem>("RewardItemLarge");
    for (const auto& reward : rewards) {
        const Ref<RewardItem> fresh = Add<RewardItem>("RewardItemLarge");
        fresh->RefreshData(reward);
        const std::string expected = Looks(*fresh);
        different.insert(expected);
        for (const auto& before : rewards) {
            used->RefreshData(before);
            used->RefreshData(reward);
            EXPECT_EQ(Looks(*used), expected)
                << NameOf(reward->m_type) << " after " << NameOf(before->m_type);
        }
    }
    // Without this, a card that looked the same for two kinds, or showed nothing at all, would
    // still pass the comparison of pairs.
    EXPECT_EQ(different.size(), rewards.size());
}

TEST_F(RewardScreens, ACardNamesAmountsAndOwnedCars) {
    const Ref<RewardItem> card = Add<RewardItem>("RewardItemLarge");
    card->RefreshData(Make<RewardItemData>(RewardType::GoldKeys, 12'345));
    // The spaces around the amount are the separators that Looks writes, so a longer number such
    // as x12,3456 would not match.
    EXPECT_TRUE(Shows(*card, " x12,345 "));

    const Shared<UserCar> owned = Game::UserCarManager()->SelectedUserCar();
    const auto car = Make<RewardItemData>(RewardType::Car, owned->userCarId);
    card->RefreshData(car);
    EXPECT_EQ(card->FindInChildren<CarSelectElement>()->UserCar(), owned);
    // The same car is shown again, now hidden: graphics of the car card may still exist, but none
    // with "_Panel" may be in sight.
    card->RefreshData(car, {.hideReward = true});
    EXPECT_TRUE(Shows(*card, "Secret"));
    EXPECT_FALSE(Shows(*card, "_Panel"));
}

TEST_F(RewardScreens, ACarCardCountsAnUpgradeDownAndForgetsItsLooks) {
    const Ref<CarSelectElement> card = Add<CarSelectElement>("CarCard");
    card->RefreshData(Game::UserCarManager()->SelectedUserCar());
    const std::string before = Looks(*card);
    EXPECT_TRUE(Shows(*card, "Upgrading"));
    // Longer than a minute, so a running countdown has to read differently even if it shows whole
    // minutes only.
    Run(61);
    EXPECT_NE(Looks(*card), before);

    card->SelectLock(true);
    EXPECT_TRUE(Shows(*card, "Selection"));
    EXPECT_FALSE(card->IsSelected());
    // Refreshing with no car has to clear the lock's Selection too, not just what came from the
    // previous car.
    card->RefreshData(Shared<CarData>());
    for (const char* gone : {"Selection", "Upgrading", "Star1"}) EXPECT_FALSE(Shows(*card, gone)) << gone;
}

TEST_F(RewardScreens, ThePopupRunsThroughAllItCarriesAndThenItsCloseAction) {
    // The bits of mix choose the contents: 1 for rewards, 2 for refunds, 4 for club points. A mix
    // of 5 brings three rewards and 500 for club points but no refunds; a mix of 0 must close by
    // itself without a tap.
    for (int mix = 0; mix < 8; ++mix) {
        SCOPED_TRACE(mix);
        int closings = 0;
        const auto data = Make<RewardsPopupData>();
        if (mix & 1)
            data->m_rewards = {SampleReward(RewardType::Cash), SampleReward(RewardType::Car),
                               SampleReward(RewardType::Gold)};
        if (mix & 2) data->m_refunds = SampleRefunds();
        if (mix & 4) data->CashForClubPoints = 500;
        // The callback refers to this round's counter, so the popup must be finished before the
        // round ends.
        data->m_closeCallback = [&] { ++closings; };
        Navigation::OpenPopup(PopupNames::RewardsPopup, data);
        Run(1.5);

        for (const auto& reward : data->m_rewards) {
            EXPECT_EQ(NodeAt("RewardsPopup/Card")->Find<RewardItem>()->RewardData(), reward);
            EXPECT_EQ(closings, 0);
            Tap("RewardsPopup/Tap");
        }
        // Refunds come before club points, and each popup opens only if the data carries something
        // for it.
        EXPECT_EQ(IsOpen(PopupNames::RefundedResourcesPopup), (mix & 2) != 0);
        if (mix & 2) Tap("RefundedResourcesPopup/Confirm");
        EXPECT_EQ(IsOpen(PopupNames::ConvertedClubPointsPopup), (mix & 4) != 0);
        if (mix & 4) {
            EXPECT_EQ(TextAt("ConvertedClubPointsPopup/Number"), "500");
            EXPECT_TRUE(TextAt("ConvertedClubPointsPopup/Body").starts_with("No season is running"))
                << "the player is in a club";
            EXPECT_EQ(closings, 0);
            Tap("ConvertedClubPointsPopup/Confirm");
        }
        EXPECT_FALSE(ScreenManager::Get()->IsAnyPopupOpen());
        EXPECT_EQ(closings, 1);
    }
}

TEST_F(RewardScreens, ARewardsParticlesHaveItsColourAndRareOnesAreMore) {
    using Key = Palette::Key;
    using enum CrateAnimParticles::Size;
    struct Case {
        RewardType type;
        int32_t tier;
        std::optional<Key> colour;  // none for the blue of what is unknown
        CrateAnimParticles::Size size;
    };
    // Cars, augments and resources take colour and size from their tier: 1 is Small, 3 and 4 are
    // Medium, 5 is Large. Gold keys keep their own colour and stay Small even at tier 5.
    const Case cases[] = {
        {RewardType::Cash, -1, Key::Cash, Small},         {RewardType::Car, 1, Key::Tier1Main, Small},
        {RewardType::Augment, 3, Key::Tier3Main, Medium}, {RewardType::Resource, 4, Key::Tier4Main, Medium},
        {RewardType::Car, 5, Key::Tier5Main, Large},      {RewardType::Car, -1, {}, Small},
        {RewardType::GoldKeys, 5, Key::GoldKey, Small},   {RewardType::ClubPoints, -1, {}, Small},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(NameOf(c.type) + std::to_string(c.tier));
        const auto look = CrateAnimParticles::LookOf(c.type, c.tier);
        EXPECT_EQ(look.colour, c.colour ? Palette::GetColour(*c.colour) : Colour(0, 0, 1, 1));
        EXPECT_EQ(look.size, c.size);
    }

    const auto data = Make<RewardsPopupData>();
    data->m_rewards = {SampleReward(RewardType::Gold), SampleReward(RewardType::XP)};
    Navigation::OpenPopup(PopupNames::RewardsPopup, data);
    const auto flying = [] {
        const Ref<Node> burst = NodeAt("RewardsPopup/SmallBurst");
        return burst && !burst->Find<ParticleSystem>()->Particles().empty();
    };
    // The burst must first be seen flying; otherwise the wait for its end would succeed at once,
    // before it had begun.
    EXPECT_TRUE(RunUntil(flying));
    EXPECT_TRUE(RunUntil([&] { return !flying(); }));
}

TEST_F(RewardScreens, ALevelCountsUpAndItsRefundsFollow) {
    const auto data = Make<LevelUpRewardPopupData>();
    data->m_previousLevel = 15;
    data->m_refunds = SampleRefunds();
    Navigation::OpenPopup(PopupNames::LevelUpRewardPopup, data);
    // Stops as soon as the popup is open, because a fixed wait could miss the starting level
    // before the count moves on.
    RunUntil([] { return IsOpen(PopupNames::LevelUpRewardPopup); });
    EXPECT_EQ(TextAt("LevelUpRewardPopup/Level"), "15");
    Run(1);
    EXPECT_EQ(TextAt("LevelUpRewardPopup/Level"), "17");
    EXPECT_FALSE(IsShown("LevelUpRewardPopup/Rewards"));
    Tap("LevelUpRewardPopup/Collect");
    // The level popup stays open beneath the refunds, and confirming those closes both.
    EXPECT_TRUE(IsOpen(PopupNames::LevelUpRewardPopup));
    Tap("RefundedResourcesPopup/Confirm");
    EXPECT_FALSE(ScreenManager::Get()->IsAnyPopupOpen());
}

TEST_F(RewardScreens, ARowOfALevelShowsItsPictureOrTheTextAlone) {
    const auto row = Add<LevelUpRewardItem>("LevelUpRewardItem");
    row->Init("icon_fuel", "A bigger tank");
    EXPECT_TRUE(Shows(*row, "Picture icon_fuel"));
    // The row is reused, so the picture from the first Init has to disappear.
    row->Init("", "More fuel");
    const std::string looks = Looks(*row);
    EXPECT_TRUE(looks.find("More fuel") != std::string::npos && looks.find("Picture") == std::string::npos);
}

TEST(RewardCard, ThePileOfCashFollowsTheRange) {
    // In the range 100 to 1100, 600 lies half way and gives pile 3, while 1000 lies at 0.9 and
    // gives 6. Values outside are held to piles 1 and 6, and a range without width gives the
    // middle pile 3.
    const std::tuple<int, int, int, char> cases[] = {
        {150, 100, 1100, '1'},  {600, 100, 1100, '3'}, {950, 100, 1100, '5'}, {1000, 100, 1100, '6'},
        {5000, 100, 1100, '6'}, {50, 100, 1100, '1'},  {900, -1, -1, '3'},    {900, 500, 500, '3'}};
    for (const auto& [value, lowest, highest, pile] : cases)
        EXPECT_EQ(std::string(RewardItem::CashImageName(value, lowest, highest)).back(), pile) << value;
}

TEST_F(RewardScreens, ATickerEndsOnItsNumberWithEveryCurve) {
    using enum NumberTicker::EasingType;
    const Ref<NumberTicker> ticker = Node::Make("Ticker")->Add<NumberTicker>();
    ticker->RefreshData(999);
    // Half of 999 is 499.5, and the fraction is cut off.
    EXPECT_EQ(ticker->ValueAt(0.5f), 499);
    ticker->m_slowDown = true;
    // ExpoEaseIn is the fast starter here: 999 × (1 − 2^-5) is 967.8, cut to 967. ExpoEaseOut
    // starts slowly: 999 × 2^-5 is 31.2, cut to 31.
    for (const auto& [curve, halfWay] :
         {std::pair(ExpoEaseIn, 967), {ExpoEaseOut, 31}, {ExpoEaseInOut, 499}}) {
        ticker->m_slowDownEasingType = curve;
        EXPECT_EQ(ticker->ValueAt(0.5f), halfWay);
        // The end must be exact: a bare 1 − 2^-10 would leave 998.
        EXPECT_EQ(ticker->ValueAt(1), 999);
    }
}

}  // namespace
}  // namespace torvex::game

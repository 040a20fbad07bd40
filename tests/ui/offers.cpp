// Offers as the player meets them: tiles and their countdowns, the popup that claims, and what follows a claim.
#include "ui/offers/offer_popup.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/control.h"
#include "engine/uikit/pointer.h"
#include "game/base/game.h"
#include "game/base/request.h"
#include "game/data/api/account.h"
#include "game/data/api/sync.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/wire/prizes.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/frontend.h"
#include "game/player/daily_reward_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/rewards_popup_data.h"
#include "game/shop/offers_manager.h"
#include "platform/store/local_store.h"
#include "ui/daily/daily_rewards.h"
#include "ui/offers/offer_item.h"
#include "ui/offers/offer_layouts.h"
#include "ui/offers/offer_slots.h"
#include "ui/offers/offers_tab.h"
#include "ui/rewards/sample_rewards.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

using ItemType = OffersScrollerItem::ItemType;
using Images = OfferForegroundImageType;

Shared<OfferImageMetadata> Thing(Images type, const std::string& value = "", bool isPrimary = false) {
    const auto thing = Make<OfferImageMetadata>();
    thing->type = type;
    thing->value = value;
    thing->isPrimary = isPrimary;
    return thing;
}

// A primary item trades places with the first item that is not primary; the rest are not shifted
// along. In the first case p and a change places, so a, b, p turns into p, b, a and not into p, a,
// b. With two primary items the exchanges follow one another: a, p, q becomes p, a, q and then p,
// q, a.
TEST(OfferSlots, PrimaryThingsComeFirstByFixedExchanges) {
    const auto a = Thing(Images::Gold), b = Thing(Images::Cash), p = Thing(Images::Keys, "gold", true),
               q = Thing(Images::LootCrate, "", true);
    const std::pair<OfferImages, OfferImages> cases[] = {{{a, b, p}, {p, b, a}},
                                                         {{a, p, b}, {p, a, b}},
                                                         {{a, p, q}, {p, q, a}},
                                                         {{a, p}, {p, a}},
                                                         {{p, a}, {p, a}}};
    for (const auto& [given, expected] : cases)
        EXPECT_EQ(OfferItemLayoutShop::SortPrimaryItems(given).All(), expected.All());
}

class OfferScreens : public SampleGame {
protected:
    // On a Saturday at noon all weekly offers run.
    void Open(const std::string& player, const std::string& sample) {
        Boot(player);
        ASSERT_TRUE(RunUntil(IAPManager::IsStoreAvailable));
        // A week has 14 half days, and 11 of them are 5.5 days. Counted from a Monday at midnight,
        // where tick zero lies, that is Saturday noon.
        constexpr int64_t kWeek = 7 * 86'400 * Duration::kTicksPerSecond;
        const int64_t intoWeek = Game::ServerUtcDateTime().Ticks() % kWeek, saturday = kWeek / 14 * 11;
        // Adding a week before the remainder keeps the step from going negative. From Sunday noon,
        // 6.5 days in, it is 5.5 - 6.5 + 7 = 6 days; at Saturday noon itself it is 0. The last
        // division turns ticks into seconds.
        Later(static_cast<double>((saturday - intoWeek + kWeek) % kWeek) / Duration::kTicksPerSecond);
        Offers().RefreshOffersAndReceipts();
        Run(2);
        ASSERT_TRUE(Show(sample));
        Run(1);
    }
    // The step is relative, in seconds. The time sync is sent after it and is what the helper
    // waits for, so that the game has the new time before a test reads ServerUtcDateTime again.
    void Later(double seconds) {
        Request(Api::DebugMoveClock, {seconds}, kQuiet);
        const RequestHandle request = Request(Api::TimeSync, kQuiet);
        RunUntil([&] { return !request.IsWaiting(); });
    }
    static OffersManager& Offers() { return *Game::OffersManager(); }
    static bool IsOpen(PopupNames name) { return ScreenManager::Get()->IsPopupOpen(name); }
    // Looks through the offers available at this moment, so the clock has to be right first. A
    // missing name fails the test without ending it, and the caller gets null.
    static Shared<Offer> Find(const std::string& name) {
        for (const Shared<Offer>& offer : Offers().AvailableOffers())
            if (offer->name == name) return offer;
        ADD_FAILURE() << name << " isn't available";
        return nullptr;
    }
    void OpenOffer(const Shared<Offer>& offer, bool asksFirst = false) {
        Navigation::OpenPopup(
            PopupNames::OfferPopup,
            Make<OfferPopupData>(offer, Analytics::Offer::Location::Shop, nullptr, asksFirst));
        ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::OfferPopup); }));
        Run(1);
    }
    // stat and currency must stand for the same balance: the change is sent under the first and
    // awaited under the second. The target is worked out before the request, since the balance may
    // move once it is sent.
    void ChangeBalance(const std::string& stat, int32_t change, Currency::Type currency) {
        const int32_t expected = Game::UserProfileManager()->Balance(currency) + change;
        Game::UserProfileManager()->DebugNetworkChangeValue(stat, change);
        ASSERT_TRUE(RunUntil([&] { return Game::UserProfileManager()->Balance(currency) == expected; }));
    }
    // Rewards may need several presses, so back is pressed once a second until the popup has gone.
    // The cap of twelve ends the loop if it stays open; nothing is asserted then, and the caller's
    // checks have to notice. The last second is for whatever opens next.
    void SeeRewards() {
        ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::RewardsPopup); }));
        for (int tap = 0; tap < 12 && IsOpen(PopupNames::RewardsPopup); ++tap) {
            Run(1);
            PressBack();
        }
        Run(1);
    }
};

TEST_F(OfferScreens, ALockboxOpensWithinASecondOfItsTimeAndGivesItsCrate) {
    Boot("mid");
    ASSERT_TRUE(Show("ShopScreen.offers"));
    const Shared<Offer> gift = Find("A Present From the Pits");
    OpenOffer(gift);
    EXPECT_EQ(TextAt("OfferPopup/Claim/Label"), "Locked");
    Tap("OfferPopup/Claim");
    EXPECT_FALSE(Offers().IsOfferClaimed(gift->id));

    // For a lockbox the expiry date is the moment at which it opens. The popup stays open
    // meanwhile and must change by itself, within the 1.1 seconds that follow.
    Later((Offers().GetOfferExpiryDateTime(gift) - Game::ServerUtcDateTime()).TotalSeconds());
    Run(1.1);
    EXPECT_EQ(TextAt("OfferPopup/Claim/Label"), "Collect");
    EXPECT_FALSE(IsShown("OfferPopup/Lasts/Lock"));
    Tap("OfferPopup/Claim");
    SeeRewards();
    EXPECT_TRUE(Offers().IsOfferClaimed(gift->id));
    EXPECT_FALSE(ScreenManager::Get()->IsAnyPopupOpen()) << "it was the last claim";
}

TEST_F(OfferScreens, WhatAClaimRefundsIsShownAfterItsRewards) {
    Open("mid", "ShopScreen.offers");
    EventRouter::Route(
        GameEventCode::Offers_OfferClaimed,
        ToPayload(OfferClaim{.rewards = {SampleReward(RewardType::Gold)}, .refunds = SampleRefunds()}));
    ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::RewardsPopup); }));
    Run(1.5);
    Tap("RewardsPopup/Tap");
    EXPECT_TRUE(IsOpen(PopupNames::RefundedResourcesPopup));
}

TEST_F(OfferScreens, AShortfallIsNamedAndThenNothingIsAsked) {
    Open("mid", "ShopScreen.offers");
    const Shared<Offer> keys = Find("Weekend Key Ring");
    const int32_t price = keys->hardCurrency1Cost,
                  gold = Game::UserProfileManager()->Balance(Currency::Type::Gold);
    // Leaves the player exactly 7 short, whatever the price and the balance are. With a price of
    // 40 and 100 gold the change is 40 - 7 - 100 = -67, which leaves 33.
    ChangeBalance("hardCurrency1", price - 7 - gold, Currency::Type::Gold);
    OpenOffer(keys, true);
    Tap("OfferPopup/Claim");
    ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::MiniShopPopup); }));
    Run(1);
    EXPECT_EQ(TextAt("MiniShopPopup/Missing/Number"), "7");
    PressBack();
    ChangeBalance("hardCurrency1", 7, Currency::Type::Gold);
    // The shortfall has already interrupted this purchase, so the second tap must claim without a
    // confirmation in spite of asksFirst. If a question came up, SeeRewards would wait for the
    // rewards in vain.
    Tap("OfferPopup/Claim");
    SeeRewards();
    EXPECT_EQ(Offers().GetOfferReceipt(keys->id)->numTimesClaimed, 1);
}

TEST_F(OfferScreens, AnOfferWithThreeClaimsComesBackTwice) {
    Open("mid", "ShopScreen.offers");
    ChangeBalance("softCurrency1", 6, Currency::Type::FusionKey);
    const Shared<Offer> badges = Find("Halden Badge Day");
    OpenOffer(badges);
    for (int claims = 1; claims <= 3; ++claims) {
        SCOPED_TRACE(claims);
        Tap("OfferPopup/Claim");
        SeeRewards();
        EXPECT_EQ(IsOpen(PopupNames::OfferPopup), claims < 3);
        if (claims < 3) EXPECT_EQ(TextAt("OfferPopup/Remaining"), std::to_string(3 - claims) + " left");
    }
    EXPECT_FALSE(Offers().FindAvailable(badges->id));
}

TEST_F(OfferScreens, AnOfferThatFollowsRewardsAtOnceShowsItself) {
    Open("mid", "ShopScreen.offers");
    OpenOffer(Find("Halden Badge Day"));
    PressBack();
    RewardsPopupData::Show({Make<RewardItemData>(RewardType::Gold, 5)});
    ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::RewardsPopup); }));
    // Unlike SeeRewards, this adds no second between the presses or after the last one, so the
    // next offer is asked for as soon as the rewards close.
    for (int tap = 0; tap < 12 && IsOpen(PopupNames::RewardsPopup); ++tap) PressBack();

    const Shared<Offer> keys = Find("Weekend Key Ring");
    OpenOffer(keys);
    EXPECT_EQ(TextAt("OfferPopup/Title"), "Weekend Key Ring");
    EXPECT_TRUE(Offers().IsOfferShown(keys->id));
}

TEST_F(OfferScreens, ATapTooManyOnTheLastCardBuysNothing) {
    Open("mid", "ShopScreen.offers");
    // The same keys carry all three claims in the test of the three claims, so a second claim here
    // would not fail for want of them.
    ChangeBalance("softCurrency1", 6, Currency::Type::FusionKey);
    const Shared<Offer> badges = Find("Halden Badge Day");
    OpenOffer(badges);
    Tap("OfferPopup/Claim");
    ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::RewardsPopup); }));
    for (int tap = 0; tap < 30 && IsOpen(PopupNames::RewardsPopup); ++tap) PressBack();
    ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::OfferPopup); }));
    // The taps fall within about 0.6 seconds of the popup's return, where a player still tapping
    // through the cards would hit the claim button.
    for (int tap = 0; tap < 4; ++tap) {
        InputScript::Play("- {tap: /Game/ScreenManager/OfferPopup/Claim}", "");
        Run(0.15);
    }
    Run(3);
    EXPECT_EQ(Offers().GetOfferReceipt(badges->id)->numTimesClaimed, 1);
}

TEST_F(OfferScreens, AStoreOfferShowsItsContentsAndIsCountedOnce) {
    Open("mid", "ShopScreen.offers");
    const Shared<Offer> package = Find("Front Row Package");
    OpenOffer(package);
    Tap("OfferPopup/Claim");
    // Looked up afresh on each call, since the sheet doesn't exist until the claim has reached the
    // store.
    const auto sheet = [] { return Lifecycle::PersistentRoot().FindInChildren<StoreSheet>(); };
    ASSERT_TRUE(RunUntil([&] { return static_cast<bool>(sheet()); }));
    Run(0.5);
    sheet()->OnBuy();
    SeeRewards();
    EXPECT_EQ(Offers().GetOfferReceipt(package->id)->numTimesClaimed, 1);
    EXPECT_FALSE(Offers().FindAvailable(package->id));
}

TEST_F(OfferScreens, TheHubShowsANewOfferOnce) {
    Boot("mid");
    const Shared<Offer> level = Find("Ten Levels, One Parcel");
    // An empty screen comes first, so that the offer is in the list before the hub's screen opens
    // and looks there.
    ASSERT_TRUE(Show("EmptyScreen"));
    Offers().OffersToReveal().Add(level);
    Frontend::GoToScreen(ScreenNames::CarScreen);
    ASSERT_TRUE(RunUntil([] { return IsOpen(PopupNames::OfferPopup); }));
    EXPECT_TRUE(Offers().IsOfferShown(level->id));
    EXPECT_TRUE(Offers().OffersToReveal().IsEmpty());
    PressBack();
    EXPECT_EQ(NodeAt("CarScreen/FirstOffer")->IsActive(), true);
}

TEST_F(OfferScreens, TheHubAdvertisesNoCarThatThePlayerHas) {
    Boot("mid");
    const Shared<Offer> offer = Offers().AvailableOffers().First();
    // The order matters: the second pass edits the offer, and the edit stays. In the first pass
    // the tile must lead to this offer. In the second its picture is the player's selected car, so
    // the popup must still open, but without this offer.
    for (const bool isOwned : {false, true}) {
        if (isOwned)
            offer->foregroundImage = {
                Thing(Images::Car, Game::UserCarManager()->SelectedUserCar()->carId.ToString())};
        ASSERT_TRUE(Show("CarScreen"));
        Tap("CarScreen/FirstOffer");
        const auto popup = ScreenManager::Get()->GetPopupInstance(PopupNames::OfferPopup).As<OfferPopup>();
        ASSERT_TRUE(popup);
        EXPECT_NE(popup->Shows(offer->id), isOwned);
    }
    EXPECT_TRUE(Offers().FindAvailable(offer->id)) << "the shop still sells it";
}

TEST_F(OfferScreens, CountsAndNamesAgreeInBothLanguages) {
    Boot("mid");
    ASSERT_TRUE(Show("EmptyScreen"));
    const std::string plug = CarUpgradesDatabase::GetResource("Spark Plug")->id.ToString();
    // An amount of 1 or none drops the number and leaves the bare name. The amount is a text, so
    // none is an empty string and not 0.
    const struct {
        Images type;
        std::string value, amount, english, german;
    } cases[] = {
        {Images::Resource, plug, "6", "6 × Spark Plug", "6 × Zündkerze"},
        {Images::Resource, plug, "1", "Spark Plug", "Zündkerze"},
        {Images::Resource, plug, "", "Spark Plug", "Zündkerze"},
        {Images::Keys, "silver", "2", "2 Silver keys", "2 Silberschlüssel"},
        {Images::FusionCredits, "Halden", "10", "10 Halden fusion credits", "10 Fusionsmarken von Halden"}};
    const auto slot = Instantiate("OfferSlot", NodeAt("EmptyScreen"))->Find<OfferSlotLayout>();
    for (const auto& c : cases)
        for (const auto& [language, expected] : {std::pair("EN", c.english), std::pair("DE", c.german)}) {
            // The switch comes before the refresh, so that the text is built in the new language.
            // One slot serves throughout, so a new text must replace the old.
            Languages::SwitchTo(language);
            const auto thing = Thing(c.type, c.value);
            thing->text = c.amount;
            slot->RefreshData(Make<Offer>(), thing);
            EXPECT_EQ(slot->GetNode()->FindNode("Amount/Number")->Find<Label>()->GetText(), expected);
        }
}

TEST_F(OfferScreens, TheTabListsByPriorityWithTheGiftAtItsThreshold) {
    Boot("early");
    const auto make = [](int32_t priority, OfferPlacementType placement = OfferPlacementType::Standard) {
        const auto offer = Make<Offer>();
        offer->priority = priority;
        offer->placementType = placement;
        return offer;
    };
    const List<Shared<Offer>> offers = {make(50), make(30), make(25, OfferPlacementType::EventUpsell),
                                        make(10)};
    const auto list = [&](const List<Shared<Offer>>& shown, int32_t threshold) {
        std::string text;
        for (const auto& entry :
             ShopOffersOverlay::CreateScrollerData(ShopOffersOverlay::FilterValidOffers(shown), threshold))
            if (entry.ItemType == ItemType::Offer)
                text += std::to_string(entry.Offer->priority) + " ";
            else if (entry.ItemType == ItemType::DailyReward)
                text += "gift ";
        return text;
    };
    // The gift goes before the first offer whose priority is below the threshold. With 20 it
    // follows 50 and 30; with 5 no offer is below, so it ends the list. The offer of 25 is dropped
    // for its placement.
    EXPECT_EQ(list(offers, 20), "50 30 gift 10 ");
    EXPECT_EQ(list(offers, 5), "50 30 10 gift ");
    EXPECT_EQ(list(nullptr, 20), "gift ");
}

// The shop's button says "Free" because of it.
TEST_F(OfferScreens, TheTabOpensAtTheGiftWhileItWaits) {
    Boot("mid");
    // The waiting pass comes first because it unlocks the reward that the second pass claims.
    for (const bool isWaiting : {true, false}) {
        SCOPED_TRACE(isWaiting);
        if (isWaiting)
            Game::DailyRewardManager()->DebugUnlockNextDailyReward();
        else
            Game::DailyRewardManager()->ClaimDailyReward();
        ASSERT_TRUE(
            RunUntil([=] { return Game::DailyRewardManager()->IsRewardAvailable() == isWaiting; }, 1000));
        ASSERT_TRUE(Show({.name = ScreenNames::ShopScreen,
                          .data = [] { return Value(OverlayNames::ShopOffersOverlay); }}));
        Run(1);
        bool isInReach = false;
        // The gift is in reach if a pointer can hit a control that belongs to its button. While it
        // waits, the tab must have brought it into view; once it is claimed it must lie outside,
        // which shows that the position does depend on it.
        for (const auto& [control, middle] : Pointers::Reachable())
            isInReach |= control->FindInParents<OfferDailyRewardButton>() != nullptr;
        EXPECT_EQ(isInReach, isWaiting);
    }
}

// Each kind of countdown, and the change at the second at which it happens.
TEST_F(OfferScreens, TilesTellHowLongAnOfferLasts) {
    ASSERT_NO_FATAL_FAILURE(Boot("mid"));
    ASSERT_TRUE(Show("EmptyScreen"));
    const DateTime now = Game::ServerUtcDateTime();
    const struct {
        const char* name;
        OfferType type;
        std::optional<double> triggered;  // seconds ago; none without a receipt
        int32_t price;
        const char *state, *timer, *action;
    } cases[] = {
        {"fixed dates", OfferType::SetDates, {}, 5, "For a short time", "01h ", "Buy"},
        {"a free one", OfferType::SetDates, {}, 0, "Free gift", "01h ", "Collect"},
        {"personal, not yet seen", OfferType::PersonalizedSetDates, {}, 5, "For a short time", "01h ", "Buy"},
        {"personal", OfferType::PersonalizedSetDates, 0, 5, "For a short time", "30m ", "Buy"},
        {"locked", OfferType::Lockbox, 0, 5, "Coming soon", "30m ", "Locked"},
        {"unlocked", OfferType::Lockbox, 1800, 5, "Strongbox", "Open", "Buy"},
        {"not yet seen", OfferType::Lockbox, {}, 5, "", "", "Buy"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const auto offer = Make<Offer>();
        // A new id keeps the receipts routed for earlier cases from matching this offer.
        offer->id = Guid::Random();
        offer->type = c.type;
        offer->expiryDate = now.AddSeconds(3605);
        offer->duration = 30;
        offer->hardCurrency1Cost = c.price;
        if (c.triggered) {
            const auto receipt = Make<OfferReceipt>();
            receipt->offerId = offer->id;
            // The spare seconds keep the outcome clear of the exact change. Triggered 0 seconds
            // ago gives now + 5, so the 30 minutes end in 1805 seconds and read "30m ". Triggered
            // 1800 ago gives now - 1805, so a lockbox has been open for 5 seconds.
            receipt->triggeredDate = now.AddSeconds(5 - *c.triggered - (*c.triggered > 0 ? 10 : 0));
            receipt->offer = offer;
            EventRouter::Route(GameEventCode::Network_ReceivedOfferReceipts,
                               List<Shared<OfferReceipt>>{receipt});
        }
        const Ref<Node> tile = Instantiate("OfferTile", NodeAt("EmptyScreen"));
        tile->Find<OfferItem>()->Init(offer, Analytics::Offer::Location::Shop);
        // A hidden node or a disabled label reads as empty text, so an empty state means that none
        // is shown.
        const auto text = [&](const char* path) {
            const Ref<Node> node = ResolvePath(*tile, path);
            const auto label = node->Find<Label>();
            return node->IsActive() && label->IsEnabled() ? label->GetText() : "";
        };
        EXPECT_EQ(text("Lasts/Words/State"), c.state);
        // Just the leading part is compared, because the rest of the countdown runs on during the
        // test.
        EXPECT_EQ(text("Lasts/Words/Timer").substr(0, std::strlen(c.timer)), c.timer);
        EXPECT_EQ(text("Action"), c.action);
        Destroy(tile);
    }
}

}  // namespace
}  // namespace torvex::game

// From the backend's prizes to announcements and to the rewards that screens show.
#include "caught_log.h"
#include "core/events/game_event_codes.h"
#include "core/list.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/events/live_event.h"
#include "game/data/reward_item_data.h"
#include "game/data/wire/offers.h"
#include "game/data/wire/prizes.h"
#include "game/data/wire/user_car.h"

namespace torvex::game {
namespace {

// Puts an item into one short text, so that whole lists can be compared at once. A refund follows
// the value after a minus, as in "Resource 3-1", and a maker after a space. The string id is added
// without a space, so the cases below bring their own.
std::string Describe(const Shared<RewardItemData>& item) {
    if (!item) return "none";
    return NameOf(item->m_type) + " " + item->ValueString() +
           (item->m_refund ? Format("-{0}", item->m_refund) : "") +
           (item->m_manufacturer != Manufacturer::None ? " " + NameOf(item->m_manufacturer) : "") +
           item->m_stringId;
}

// Takes the first resource of the category that the design data offers, so the tests do not depend
// on fixed ids. An unknown category gives an empty id.
Guid ResourceOf(int32_t category) {
    for (const auto& [part, byMaker] : CarUpgradesDatabase::Resources())
        for (const auto& [maker, rows] : byMaker)
            for (const auto& row : rows)
                if (row->category == category) return row->id;
    return {};
}

// One prize of nearly every kind, mixed with entries that carry nothing: a zero, a negative count,
// a null and a resource without an id. The cars stand with tier 4 before tier 2, so that sorting
// has to swap them. Doubled braces are how the format text writes single ones.
Shared<Prizes> Mixed() {
    return ParseJson<Prizes>(Format(
        R"({{"gold":10,"cash":12500,"xp":0,"silverKeys":2,"clubPoints":5,"bronzeKeys":-1,
            "fusionCredits":[{{"manufacturerId":"Pip","amount":1}}],
            "manufacturerFusionCredits":[{{"manufacturerId":"Tarn","amount":30}}],
            "unequippedCustomisations":[{{}},{{}}],"userAugments":[{{}}],
            "userResources":[{{"resourceId":"{0}","addedAmount":3}},null,{{"resourceId":"{1}","addedAmount":0}},
                             {{"resourceId":"{1}","addedAmount":2}},{{"addedAmount":1}}],
            "userCars":[{{"userCarId":"{0}","carId":"{2}"}},{{"userCarId":"{1}","carId":"{3}"}}]}})",
        ResourceOf(3), ResourceOf(1), CarDatabase::GetAllByTier(4)[0]->Guid,
        CarDatabase::GetAllByTier(2)[0]->Guid));
}

TEST(Rewards, AreAnnouncedInTheirOrder) {
    std::string told;
    const EventHandler note([&](const EventCode& code, const Value&) {
        // Keeps only what follows "Received", a word of 8 letters, in each code's name.
        told += code.ToString().substr(code.ToString().find("Received") + 8) + " ";
    });
    // Both families of codes go to the same handler, so the text shows their order across the two.
    const auto game = EventRouter::Global().Subscribe<GameEventCode>(note);
    const auto clubs = EventRouter::Global().Subscribe<ClubEventCode>(note);
    Mixed()->BroadcastNetworkReceivedEvents();
    // Cars and resources are announced one by one and customisations once for both. Gold, cash and
    // keys do not appear among these codes.
    EXPECT_EQ(told,
              "UserClubPointsPrize UserCar UserCar UserAugment UserResource UserResource UserResource "
              "UnequippedCustomisations ManufacturerFusionCreditPrize ");
}

TEST(Rewards, AreListedByKindAndThenByWorth) {
    const CaughtLog log;
    // The refund names the resource of which Mixed gives 3, so that item carries a refund of 1 and
    // no item is added for it.
    const auto refunds = Make<Refunds>();
    refunds->userResources = {{ResourceOf(3), 1}};
    const List<Shared<Prizes>> prizes{
        Mixed(), nullptr,
        ParseJson<Prizes>(R"({"xp":7,"fusionCredits":[{"manufacturerId":"Pip","amount":1}]})")};
    const auto items = RewardItemData::GetRewardsDataList(prizes, refunds);
    // Sorting stays within each prize, so the XP of the third comes after the cars of the first,
    // and the null between them is skipped. Zero, negative and null entries are dropped, while the
    // resource without an id stays as "Resource 1". The credits of Pip in the first prize give way
    // to its maker credits; the third has only the former, so there they are listed.
    EXPECT_EQ(
        Join(Map(items, Describe), "|"),
        "Cash 12,500|Gold 10|SilverKeys 2|ClubPoints 5|FusionCredits 30 Tarn|Customisation 1|Customisation 1|"
        "Resource 1|Resource 2|Resource 3-1|Augment 1|Car 1|Car 1|XP 7|FusionCredits 1 Pip");
    EXPECT_EQ(items[11]->m_id, prizes[0]->userCars[1]->userCarId)
        << "the lower tier first, by the owned car's id";
    // Two different amounts are shown as a range.
    EXPECT_EQ(RewardItemData(RewardType::Cash, 1000, 2000).ValueString(), "1,000-2,000");
}

TEST(Rewards, OfLiveEventsNeedAnIdThatFitsTheirKind) {
    using enum RewardType;
    struct Case {
        RewardType type;
        std::string id;
        const char *plain, *detailed;
        bool isLogged;
    };
    // The plain form does not look a resource up, so it accepts an empty or unknown id; the
    // detailed form needs one from the database. Maker names must match in case, so "pip" gives
    // nothing. An error is logged for a car id that is no guid and for an unknown resource, but
    // not for an empty resource id.
    const Case cases[] = {
        {Gold, "", "Gold 4", "Gold 4", false},
        {None, "", "none", "none", false},
        {static_cast<RewardType>(99), "", "none", "none", false},
        {FusionCredits, "Pip", "FusionCredits 4 Pip", "FusionCredits 4 Pip", false},
        {FusionCredits, "pip", "none", "none", false},
        {Customisation, " key", "Customisation 4 key", "Customisation 4 key", false},
        {Car, "no guid", "none", "none", true},
        {Resource, "", "Resource 4", "none", false},
        {Resource, Guid::Random().ToString(), "Resource 4", "none", true},
        {Resource, ResourceOf(2).ToString(), "Resource 4", "Resource 4", false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(NameOf(c.type) + " " + c.id);
        // A new log for each case keeps the errors of one from counting for the next.
        const CaughtLog log;
        LiveEventReward reward;
        reward.rewardType = c.type;
        reward.rewardId = c.id;
        reward.rewardAmount = 4;
        EXPECT_EQ(Describe(RewardItemData::GetDataFromLiveReward(reward)), c.plain);
        const auto detailed = RewardItemData::GetDetailedDataFromLiveReward(reward, true);
        EXPECT_EQ(Describe(detailed), c.detailed);
        EXPECT_EQ(CaughtLog::errors > 0, c.isLogged);
        // The category is not part of the reward, so it can only come from the resource that was
        // looked up.
        if (detailed && c.type == Resource) EXPECT_EQ(detailed->m_category, 2);
    }
}

TEST(Rewards, OnlyACertainCrateGuaranteesAResource) {
    const auto crate = Make<LootCrateData>();
    crate->m_ID = Guid::Random();
    crate->m_rolls.resize(2);
    crate->m_rolls[0].roll = 1;
    crate->m_rolls[0].resource = 50;
    crate->m_rolls[1].roll = 2;
    crate->m_rolls[1].resource = 100;
    // The percentages stand in order of category, so roll 2 gives category 2 for certain. Roll 1
    // would give category 1, but holds a resource only half of the time and so guarantees nothing.
    crate->m_resourceRolls = {{1, {100}}, {2, {0, 100}}};
    const auto asset = Make<LootCratesDatabaseAsset>();
    asset->Data.Add(crate);
    // Replaces the whole crate database, so it has to be forgotten at the end, or later tests
    // would find only this crate.
    LootCratesDatabase::SetDatabaseAsset(asset);

    LiveEventRaceReward reward;
    reward.lootCrateId = crate->m_ID;
    // At 99 percent the crate may stay away, and so nothing is promised, although its second roll
    // is certain.
    for (const auto& [chance, category] : {std::pair{99, 0}, {100, 2}}) {
        reward.lootCrateWinProbability = chance;
        const auto item = RewardItemData::GetGuaranteedResourceFromLiveEventRaceRewardLootCrate(reward, true);
        EXPECT_EQ(item ? item->m_category : 0, category);
    }
    LootCratesDatabase::Forget();
}

TEST(Rewards, DropRatesNeedACrateAndFittingImages) {
    // No image key at all is fine, but a list that is given must hold a fitting image: a gift box
    // passes, cash does not. Two images need the combined layout and may not both be cars. The
    // last row repeats the crate's key after the valid one, and the later value counts.
    const std::pair<const char*, bool> cases[] = {
        {R"("name":"a")", true},
        {R"("foregroundImage":[])", false},
        {R"("foregroundImage":[null])", false},
        {R"("foregroundImage":[{"type":"GiftBox"}])", true},
        {R"("foregroundImage":[{"type":"Cash"}])", false},
        {R"("foregroundImage":[{"type":"LootCrate"},{"type":"Car"}])", false},
        {R"("foregroundImage":[{"type":"LootCrate"},{"type":"Car"}],"combinedImageLayout":true)", true},
        {R"("foregroundImage":[{"type":"Car"},{"type":"Car"}],"combinedImageLayout":true)", false},
        {R"("lootCrateId":"00000000000000000000000000000000")", false},
    };
    for (const auto& [keys, expected] : cases) {
        const CaughtLog log;
        const auto offer = ParseJson<Offer>(
            Format(R"({{"showDropRates":true,"lootCrateId":"{0}",{1}}})", Guid::Random(), keys));
        EXPECT_EQ(offer->IsSetupCorrectlyToShowDropRates(), expected) << keys;
        // A refusal logs exactly one error, and a correct offer logs none.
        EXPECT_EQ(CaughtLog::errors, expected ? 0 : 1) << keys;
    }
}

}  // namespace
}  // namespace torvex::game

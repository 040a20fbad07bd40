/*
 * Builds one reward of a requested type, and a list of refunds, out of entries in the game's own
 * databases. The sheet sample registered at the end calls SampleReward for a run of types and
 * fills a row of cards with the results, over the empty screen. Entries are picked by fixed
 * position, so the tables must hold that many before any of this runs.
 */
#include "ui/rewards/sample_rewards.h"

#include "game/base/game.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/looks/customisation_database.h"
#include "game/data/wire/prizes.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"
#include "ui/rewards/reward_item.h"

namespace torvex::game {
namespace {

ResourcesList EngineResources() {
    return CarUpgradesDatabase::GetResources(CarUpgradeType::Engine, 0, CarClass::None,
                                             Manufacturer::None)[Manufacturer::None];
}

}  // namespace

Shared<RewardItemData> SampleReward(RewardType type) {
    switch (type) {
        case RewardType::Cash: return Make<RewardItemData>(type, 18'500);
        case RewardType::XP:
        case RewardType::ClubPoints: return Make<RewardItemData>(type, 240);
        case RewardType::Resource: return Make<RewardItemData>(type, EngineResources()[2]->id, 4);
        case RewardType::Car: return Make<RewardItemData>(type, CarDatabase::GetAllByTier(5)[0]->Guid);
        case RewardType::Augment:
            return Make<RewardItemData>(
                type, CarUpgradesDatabase::GetAugments(CarUpgradeType::Boost, Manufacturer::None)[3]->id);
        case RewardType::FusionCredits: return Make<RewardItemData>(type, Manufacturer::Halden, 30);
        case RewardType::Customisation:
            return Make<RewardItemData>(
                type, Game::CarCustomisationDatabase()->CarPaintsTable().Records()[3]->Key(), 1);
        // Types without a case of their own end up here with a plain amount, which lets
        // ShowEveryKind call this for every number in its loop.
        default: return Make<RewardItemData>(type, 25);
    }
}

Shared<Refunds> SampleRefunds() {
    const auto refunds = Make<Refunds>();
    refunds->userResources = Dictionary<Guid, int32_t>::New();
    // Each engine resource is entered under its id, and the number beside it is its cash value,
    // not a count of pieces.
    for (const auto& resource : EngineResources()) refunds->userResources[resource->id] = resource->cashvalue;
    return refunds;
}

namespace {

Routine DestroyWithScreen(Ref<Node> sheet) {
    // The sheet is created on its own and not handed to the screen, so this routine waits for the
    // screen to go and then destroys it.
    co_await Until([] { return !ScreenManager::Get()->IsScreenOpen(ScreenNames::EmptyScreen); });
    Destroy(sheet);
}

void ShowEveryKind() {
    const Ref<Node> sheet = Instantiate("RewardSheet");
    ScreenManager::Get()->Start(DestroyWithScreen(sheet));
    std::vector<Shared<RewardItemData>> rewards;
    // Counts through the numeric values from 0 up to and including CustomisationCredits. A type
    // numbered above that gets no card.
    for (int type = 0; type <= static_cast<int>(RewardType::CustomisationCredits); ++type)
        rewards.push_back(SampleReward(static_cast<RewardType>(type)));
    // Two resource cards that the loop doesn't give: one made from a category instead of an id,
    // and one with a default Guid.
    rewards.push_back(RewardItemData::OfCategory(RewardType::Resource, true, 4, 2));
    rewards.push_back(Make<RewardItemData>(RewardType::Resource, Guid()));
    FillRows<RewardItem>(sheet->FindNode("Cards"), "RewardItem", rewards,
                         [](RewardItem& card, const auto& reward) { card.RefreshData(reward); });
}

const ScreenSample kSheet({.name = ScreenNames::EmptyScreen, .variant = "rewards", .then = ShowEveryKind});

}  // namespace

}  // namespace torvex::game

#include "game/analytics/live_event_analytics.h"

#include "game/analytics/payload_blocks.h"
#include "game/data/cars/car_data.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/events/smash_event.h"
#include "game/events/smash_event_manager.h"

namespace torvex::game {

using namespace analytics;

namespace {

Guid IdIn(const std::optional<std::string>& text) { return Guid::Parse(OrEmpty(text)).value_or(Guid()); }

std::string ConditionValue(const LiveEventEntryCriteriaCondition& condition) {
    using Type = LiveEventEntryCriteriaType;
    switch (condition.type) {
        case Type::Manufacturer: {
            const int maker = condition.valueAsInt().value_or(0);
            return maker == 0 ? Analytics::Zero : NameOf(static_cast<Manufacturer>(maker));
        }
        case Type::CarModel:
        case Type::CarPrefab: {
            const Guid id = IdIn(condition.value);
            const CarModel car = id.IsValid() ? CarDatabase::GetByGUID(id) : nullptr;
            if (!car) return Analytics::Zero;
            return condition.type == Type::CarModel ? car->ModelName : car->PrefabName;
        }
        case Type::CarFamily: return OrEmpty(condition.value);
        case Type::Customisation:
        case Type::Tag:
        case Type::CarClass: return Analytics::Zero;
        default: return Text(condition.valueAsInt().value_or(0));
    }
}

struct PrizeTexts {
    std::string id = Analytics::None, name = Analytics::None, amount = Analytics::One, tier = Analytics::None;
};

PrizeTexts DescribePrize(const LiveEventReward& prize) {
    const std::string& idText = OrEmpty(prize.rewardId);
    const Guid id = IdIn(prize.rewardId);
    const auto item = [&](const Shared<UpgradeItemData>& row) {
        return row ? PrizeTexts{idText, row->displayname, Analytics::One, Text(row->category)} : PrizeTexts{};
    };
    switch (prize.rewardType) {
        case RewardType::Resource: return item(CarUpgradesDatabase::GetResource(id));
        case RewardType::Augment: return item(CarUpgradesDatabase::GetAugment(id));
        case RewardType::Car: {
            const CarModel car = id.IsValid() ? CarDatabase::GetByGUID(id) : nullptr;
            return car ? PrizeTexts{idText, car->ModelName, CarDataTier(car), CarDataTier(car)}
                       : PrizeTexts{};
        }
        case RewardType::FusionCredits: return {.name = OrNone(idText), .amount = Text(prize.rewardAmount)};
        case RewardType::Customisation: return {.id = OrNone(idText)};
        case RewardType::Cash:
        case RewardType::Gold:
        case RewardType::XP:
        case RewardType::GoldKeys:
        case RewardType::SilverKeys:
        case RewardType::BronzeKeys:
        case RewardType::ClubPoints:
        case RewardType::ResourceKeys:
        case RewardType::FusionKeys:
        case RewardType::CustomisationCredits: return {.amount = Text(prize.rewardAmount)};
        default: return {};
    }
}

}  // namespace

void Analytics::LiveEvent::AddEventEntryCriteriaPayload(Payload& payload,
                                                        const Shared<LiveEventEntryCriteria>& entryCriteria,
                                                        const std::string& eventTag) {
    if (!entryCriteria) return;
    char letter = 'A';
    for (const auto& condition : entryCriteria->conditions) {
        if (!condition || condition->type == LiveEventEntryCriteriaType::None) continue;
        payload[eventTag + "CriteriaType" + letter] = NameOf(condition->type);
        payload[eventTag + "CriteriaValue" + letter] = ConditionValue(*condition);
        if (letter == 'C') return;
        payload[eventTag + "CriteriaOp" + letter++] = NameOf(condition->op);
    }
}

void Analytics::LiveEvent::AddPrizePayload(Payload& payload, const Shared<LiveEventReward>& prize,
                                           const std::string& prefix, bool addTier) {
    if (!prize) return;
    const PrizeTexts texts = DescribePrize(*prize);
    payload[prefix + "ID"] = texts.id;
    payload[prefix + "Type"] = NameOf(prize->rewardType);
    payload[prefix + "Name"] = texts.name;
    payload[prefix + "Amount"] = texts.amount;
    if (addTier) payload[prefix + "Tier"] = texts.tier;
}

void Analytics::SmashEvents::AddSmashRaceMidpointPayload(Payload& payload,
                                                         const Shared<SmashEvent>& smashEvent,
                                                         int smashPoints,
                                                         const SmashedByValue& smashedObstaclesByValue) {
    std::string breakdown;
    for (const auto& [value, count] : smashedObstaclesByValue) breakdown += Format("{0}x{1};", count, value);
    payload["Smash.Score"] = Text(smashPoints);
    payload["Smash.Score.Stars"] =
        smashEvent ? Text(SmashEventManager::GetNumStarsForSmashEvent(smashEvent, smashPoints)) : Zero;
    payload["Smash.Score.Breakdown"] = breakdown;
}

}  // namespace torvex::game

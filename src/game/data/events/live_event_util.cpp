/*
 * Works out what follows from live events and the player's entries in them, and converts what the
 * backend sends into the forms that the races use. Tickets aren't counted up by a timer: the
 * number held is derived from the stored count, the time of the last refresh and the time passed
 * in, and only SpendTickets writes these back. Entry criteria are converted condition by condition
 * and then tidied, while race rewards start as a clone of one in the race tables and take their
 * changes from the event. The callers supply the current time, so the ticket methods need the same
 * clock that set lastTicketRefresh.
 */
#include "game/data/events/live_event_util.h"

#include "core/random.h"
#include "game/data/races/race_database.h"

namespace torvex::game {
namespace {

// That a ticket takes to grow; 0 for never.
int64_t TicksPerTicket(const EventBase& event) {
    // A negative regeneration time counts as 0, so callers need to test only for 0 before they
    // divide.
    return std::max(event.ticketRegenerationTime, 0) * (Duration::kTicksPerSecond / 1000);
}

}  // namespace

// ---------------------------------------------------------------- tickets

int32_t LiveEventUtil::NumTicketsForEvent(const EventBase& event, const EventPlayerDataBase& entry,
                                          DateTime now) {
    const int64_t period = event.disableTicketRegen ? 0 : TicksPerTicket(event);
    // Without regeneration the stored count is returned as it is, not limited to maxTickets. The
    // return also keeps the division below from dividing by zero.
    if (period == 0) return entry.numTickets;
    // Only whole periods count, and a refresh time in the future adds nothing instead of taking
    // tickets away.
    const int64_t grown = std::max<int64_t>((now - entry.lastTicketRefresh).Ticks() / period, 0);
    // With 2 tickets stored, a maximum of 5, a period of 10 minutes and 25 minutes gone, 2 have
    // grown and 4 are held. The sum is limited in 64 bits before it is narrowed, so a long absence
    // can't overflow it. A stored count above the maximum is cut down to it.
    return static_cast<int32_t>(
        std::max<int64_t>(std::min<int64_t>(entry.numTickets + grown, event.maxTickets), 0));
}

Duration LiveEventUtil::TimeUntilNextTicketRegeneration(const Shared<EventBase>& event,
                                                        const Shared<EventPlayerDataBase>& entry,
                                                        DateTime now) {
    if (!event || !entry) {
        Debug::Log(
            "LiveEventUtil.TimeUntilNextTicketRegeneration: Either event_base or event_player_data is null. "
            "Returning TimeSpan.Zero");
        return {};
    }
    const int64_t period = event->disableTicketRegen ? 0 : TicksPerTicket(*event);
    // With a refresh time in the future the remainder below would be negative and the wait longer
    // than a period, so that case gives zero, as do full tickets and no regeneration.
    if (period == 0 || entry->lastTicketRefresh > now ||
        NumTicketsForEvent(*event, *entry, now) >= event->maxTickets)
        return {};
    // With a period of 10 minutes and 25 minutes gone, 5 minutes of the next ticket have passed
    // and 5 remain. Exactly on a boundary a whole period remains.
    return Duration(period - (now - entry->lastTicketRefresh).Ticks() % period);
}

bool LiveEventUtil::SpendTickets(const EventBase& event, EventPlayerDataBase& entry, int32_t cost,
                                 DateTime now) {
    const int32_t held = NumTicketsForEvent(event, entry, now);
    // A refusal leaves the entry untouched.
    if (held < cost) return false;
    // From a full stock growth starts now, since time spent at the maximum earns nothing.
    // Otherwise the refresh time moves on by the periods already turned into tickets: with 2
    // stored and 4 held after 25 minutes at 10 each, it moves 20 minutes and the 5 begun minutes
    // are kept. This has to come before numTickets is overwritten, because it needs the old count.
    entry.lastTicketRefresh =
        held >= event.maxTickets
            ? now
            : entry.lastTicketRefresh + Duration((held - entry.numTickets) * TicksPerTicket(event));
    entry.numTickets = held - cost;
    return true;
}

// ---------------------------------------------------------------- ghost events

int32_t LiveEventUtil::TrophyBandIndex(const Shared<PvGConfig>& config, int32_t trophies) {
    // Stays 0 without a config, without bands, and for a player below the first band.
    int32_t reached = 0;
    for (int32_t index = 0; const auto band = config ? config->GetTrophyBand(index) : nullptr; ++index) {
        // The search stops at the first band out of reach, so bands have to be in ascending order
        // of requiredTrophies. With bands at 0, 100 and 300, 150 trophies give index 1.
        if (band->requiredTrophies > trophies) break;
        reached = index;
    }
    return reached;
}

int32_t LiveEventUtil::RewardTierIndex(const List<Shared<LiveEventRewardTier>>& tiers, int32_t position) {
    if (tiers.IsEmpty()) return -1;
    int32_t places = 0;
    for (int32_t i = 0; i < tiers.Count(); ++i) {
        // Adds up the places covered so far; an empty entry covers none. With tiers of 1, 2 and 7
        // people, position 3 is reached at index 1 and position 10 at index 2.
        places += tiers[i] ? tiers[i]->numPeopleInTier : 0;
        if (places >= position) return i;
    }
    // A position behind all tiers gives the index after the last one, which is distinct from the
    // -1 for an empty list.
    return tiers.Count();
}

Shared<LiveEventRewardTier> LiveEventUtil::RewardTier(const Shared<PvGEventRewardTrophyGroup>& group,
                                                      int32_t position) {
    if (!group) return nullptr;
    const int32_t index = RewardTierIndex(group, position);
    // An index outside the list on either side means that no tier covers the position, and the
    // group's default applies.
    return index >= 0 && index < group->tiers.Count() ? group->tiers[index] : group->defaultTier;
}

// ---------------------------------------------------------------- criteria

namespace {

using Wire = LiveEventEntryCriteriaType;
using Kind = EntryCriteriaConditionType;

// The two enumerations are matched name by name because their numbers differ. What isn't listed
// becomes Tag, so a new type needs a line here; None is turned away by the caller before this.
Kind KindOf(Wire type) {
    switch (type) {
        case Wire::Manufacturer: return Kind::Manufacturer;
        case Wire::MinTier: return Kind::MinTier;
        case Wire::MaxTier: return Kind::MaxTier;
        case Wire::CarModel: return Kind::CarModel;
        case Wire::MinStars: return Kind::MinStarRating;
        case Wire::MaxStars: return Kind::MaxStarRating;
        case Wire::TyresUpgradeLevel: return Kind::UpgradeStageTyres;
        case Wire::EngineUpgradeLevel: return Kind::UpgradeStageEngine;
        case Wire::ExhaustUpgradeLevel: return Kind::UpgradeStageExhaust;
        case Wire::BoostUpgradeLevel: return Kind::UpgradeStageBoost;
        case Wire::GearboxUpgradeLevel: return Kind::UpgradeStageGearbox;
        case Wire::IntakeUpgradeLevel: return Kind::UpgradeStageIntake;
        case Wire::GlobalUpgradeLevel: return Kind::UpgradeStageGlobal;
        case Wire::Customisation: return Kind::Customisation;
        case Wire::Tier: return Kind::Tier;
        case Wire::CarPrefab: return Kind::CarPrefab;
        case Wire::CarClass: return Kind::CarClass;
        case Wire::CarFamily: return Kind::CarFamily;
        default: return Kind::Tag;
    }
}

// Needs m_type to be set already, as it decides which name is filled in. An id that is valid but
// unknown to the car tables is still kept, without a name.
void SetCar(EntryCriteriaCondition& condition, const std::string& text) {
    condition.m_carDataId = Guid::Parse(text).value_or(Guid());
    const auto car =
        condition.m_carDataId.IsValid() ? CarDatabase::GetByGUID(condition.m_carDataId) : nullptr;
    if (!car) return;
    if (condition.m_type == Kind::CarModel)
        condition.m_carDataModelName = car->ModelName;
    else
        condition.m_carDataPrefabName = car->PrefabName;
}

}  // namespace

Shared<EntryCriteriaCondition> LiveEventUtil::CreateEntryCriteriaCondition(
    const Shared<LiveEventEntryCriteriaCondition>& wire, const std::string& namePrefix) {
    if (!wire || wire->type == Wire::None) return nullptr;
    const auto condition = Make<EntryCriteriaCondition>();
    condition->m_type = KindOf(wire->type);
    condition->m_name = namePrefix + "EntryCriteriaCondition";

    // At most one of the two is filled, by the type. A number that is missing or can't be read
    // turns into 0 or None below, and a missing text into an empty one.
    const std::optional<int32_t> number = wire->valueAsInt();
    const std::string text = wire->valueAsString().value_or("");
    // The levels of the six parts share one array, indexed by the value of CarUpgradeType.
    const auto setPart = [&](CarUpgradeType part) {
        condition->m_upgradeStageComponent[static_cast<size_t>(part)] = number.value_or(0);
    };
    switch (condition->m_type) {
        case Kind::Manufacturer:
            condition->m_manufacturer = number ? static_cast<Manufacturer>(*number) : Manufacturer::None;
            break;
        case Kind::MinTier: condition->m_minTier = number.value_or(0); break;
        case Kind::MaxTier: condition->m_maxTier = number.value_or(0); break;
        case Kind::Tier: condition->m_tier = number.value_or(0); break;
        case Kind::MinStarRating: condition->m_minStarRating = number.value_or(0); break;
        case Kind::MaxStarRating: condition->m_maxStarRating = number.value_or(0); break;
        case Kind::CarClass:
            condition->m_carClass = number ? static_cast<CarClass>(*number) : CarClass::None;
            break;
        case Kind::CarModel:
        case Kind::CarPrefab: SetCar(*condition, text); break;
        case Kind::CarFamily: condition->m_carDataFamilyName = text; break;
        case Kind::UpgradeStageGlobal: condition->m_upgradeStageGlobal = number.value_or(0); break;
        case Kind::UpgradeStageIntake: setPart(CarUpgradeType::Intake); break;
        case Kind::UpgradeStageExhaust: setPart(CarUpgradeType::Exhaust); break;
        case Kind::UpgradeStageEngine: setPart(CarUpgradeType::Engine); break;
        case Kind::UpgradeStageBoost: setPart(CarUpgradeType::Boost); break;
        case Kind::UpgradeStageGearbox: setPart(CarUpgradeType::Gearbox); break;
        case Kind::UpgradeStageTyres: setPart(CarUpgradeType::Tyres); break;
        default: break;
    }
    return condition;
}

// The two enumerations number these differently.
RaceEventEntryCriteria::EntryCriteriaOperator
LiveEventUtil::EntryCriteriaOperatorForLiveEntryCriteriaOperator(LiveEventEntryCriteriaOperator op) {
    using Operator = RaceEventEntryCriteria::EntryCriteriaOperator;
    switch (op) {
        case LiveEventEntryCriteriaOperator::And: return Operator::And;
        case LiveEventEntryCriteriaOperator::Or: return Operator::Or;
        default: return Operator::None;
    }
}

Shared<RaceEventEntryCriteria> LiveEventUtil::GenerateRaceEventEntryCriteria(
    const Shared<LiveEventEntryCriteria>& wire, const std::string& namePrefix) {
    using Operator = RaceEventEntryCriteria::EntryCriteriaOperator;
    if (!wire) return nullptr;
    const auto criteria = Make<RaceEventEntryCriteria>();
    Shared<EntryCriteriaCondition>* const places[] = {&criteria->m_conditionA, &criteria->m_conditionB,
                                                      &criteria->m_conditionC};
    // Each condition's operator joins it with the next one. The third has no next, so its operator
    // is written here and dropped, which spares the loop a special case.
    Operator unused{};
    Operator* const operators[] = {&criteria->m_operatorAB, &criteria->m_operatorBC, &unused};
    size_t count = 0;
    for (const auto& condition : wire->conditions) {
        // The race's form has room for three conditions; further ones are ignored.
        if (count == std::size(places)) break;
        const auto converted = CreateEntryCriteriaCondition(condition, namePrefix);
        // count doesn't move for a skipped condition, so the next usable one takes the place and
        // no gap arises. The operator of the skipped one is dropped with it.
        if (!converted) continue;
        *places[count] = converted;
        *operators[count++] = EntryCriteriaOperatorForLiveEntryCriteriaOperator(condition->op);
    }
    // Criteria without a single usable condition count as no criteria at all.
    if (count == 0) return nullptr;
    // A fresh id each time: converting the same criteria twice gives two that differ in it.
    criteria->m_id = Guid::Random();
    criteria->m_name = namePrefix + "EntryCriteria";

    // B is dereferenced even when only one condition was converted, so new criteria must come with
    // a condition in each place; IsValid then tells the filled ones.
    EntryCriteriaCondition &a = *criteria->m_conditionA, &b = *criteria->m_conditionB;
    // The last condition may carry an operator although nothing follows it. With two conditions
    // the one after B is cleared, with a single one that after A.
    if (!criteria->m_conditionC->IsValid() && b.IsValid()) criteria->m_operatorBC = Operator::None;
    if (!b.IsValid() && a.IsValid()) criteria->m_operatorAB = Operator::None;

    // From a tier to the same one is just that tier.
    if (criteria->m_operatorAB == Operator::And && criteria->m_operatorBC == Operator::None &&
        a.m_type == Kind::MinTier && b.m_type == Kind::MaxTier && a.m_minTier == b.m_maxTier) {
        // MinTier 3 and MaxTier 3 joined by And become Tier 3. The exchange moves the number over
        // and leaves m_minTier at 0.
        a.m_type = Kind::Tier;
        a.m_tier = std::exchange(a.m_minTier, 0);
        // The reference b belongs to the condition replaced here and mustn't be used after this
        // line.
        criteria->m_conditionB = Make<EntryCriteriaCondition>();
        criteria->m_operatorAB = Operator::None;
    }
    return criteria;
}

// ---------------------------------------------------------------- rewards

namespace {

using Item = RaceEventReward::AdditionalRewardItem;

void LogReward(const std::string& what, const std::string& name) {
    Debug::LogError("LiveEventUtil:CreateRaceEventReward - {0} for {1}", what, name);
}

// What it wins beside money; none, with an error, when its id is wrong.
std::optional<Item> AdditionalItem(const LiveEventRaceReward& reward, const std::string& name) {
    using enum RewardType;
    const std::string id = reward.rewardId.value_or(""), type = NameOf(reward.rewardType);
    Item item{.m_additionalRewardType = reward.rewardType, .m_additionalRewardAmount = reward.rewardAmount};
    switch (reward.rewardType) {
        case XP:
        case GoldKeys:
        case SilverKeys:
        case BronzeKeys:
        case ClubPoints:
        case ResourceKeys:
        case FusionKeys:
        case CustomisationCredits: return item;
        case Resource:
        case Car:
        case Augment:
            // Text that is missing or malformed becomes an invalid Guid, so one check covers both;
            // the message then tells them apart.
            item.m_additionalRewardId = Guid::Parse(id).value_or(Guid());
            if (item.m_additionalRewardId.IsValid()) return item;
            LogReward("additional " + type + " reward GUID " +
                          (id.empty() ? "string is null or empty" : "is invalid"),
                      name);
            return std::nullopt;
        case FusionCredits:
            // The id is a maker's name here, not a Guid.
            if (const auto maker = TryParse<Manufacturer>(id)) {
                item.m_additionalRewardManufacturer = *maker;
                return item;
            }
            LogReward(id.empty() ? "additional fusion credits Manufacturer string is null or empty"
                                 : "additional fusion credits Manufacturer " + id + " cannot be parsed",
                      name);
            return std::nullopt;
        case Customisation:
            item.m_additionalRewardStringId = id;
            if (!id.empty()) return item;
            LogReward("additional customisation reward id string is null or empty", name);
            return std::nullopt;
        // None is a legitimate choice of nothing, so unlike the other refusals it isn't logged.
        case None: return std::nullopt;
        default: LogReward("unsupported additional reward type: " + type, name); return std::nullopt;
    }
}

}  // namespace

Shared<RaceEventReward> LiveEventUtil::CreateRaceEventReward(const Shared<LiveEventRaceReward>& wire,
                                                             const std::string& name) {
    const auto model =
        wire ? RaceEventsDatabase::GetRewardByGUID(wire->raceEventRewardId.value_or(Guid())) : nullptr;
    // Each reward needs a model in the race tables; with a missing or unknown id there is nothing
    // to build from.
    if (!model) return nullptr;
    // Works on a clone, since the model belongs to the table and other races may use it. The clone
    // gets an id and a name of its own.
    const Shared<RaceEventReward> reward = model->Clone();
    reward->m_id = Guid::Random();
    reward->m_name = name;
    // The model's additional items are dropped, but its money stays unless the event names another
    // amount. If the event gives 500 Cash, m_cashForWin becomes 500 and m_goldForWin remains the
    // model's.
    reward->m_additionalRewardArray.clear();

    if (wire->rewardType == RewardType::Cash)
        reward->m_cashForWin = wire->rewardAmount;
    else if (wire->rewardType == RewardType::Gold)
        reward->m_goldForWin = wire->rewardAmount;
    else if (const auto item = AdditionalItem(*wire, name))
        reward->ReplaceRewardItem(*item);

    // Without a valid crate the model's bonus rewards stay as they are. With one, a missing
    // probability counts as 0 and the event's crate replaces the whole list of possible ones.
    if (wire->HasLootCrate()) {
        if (!reward->m_bonusRewards) reward->m_bonusRewards = Make<RaceEventReward::BonusRewards>();
        reward->m_bonusRewards->m_lootCrateChance =
            static_cast<float>(wire->lootCrateWinProbability.value_or(0));
        reward->m_bonusRewards->m_possibleLootCrates = {{100, *wire->lootCrateId, 1}};
    }
    return reward;
}

// A generator of its own: the game's goes on as if nothing had been drawn.
Guid LiveEventUtil::CreateRaceEventGUID(const Guid& eventId, int32_t uniqueValue) {
    // The cast by way of uint32_t keeps a negative value from filling the upper half of the seed:
    // -1 becomes 4294967295.
    uint64_t seed = static_cast<uint32_t>(uniqueValue);
    // Every byte of the event's id changes the seed, and unsigned overflow simply wraps. The same
    // event and value therefore give the same Guid each time, and any change to this mixing or to
    // the drawing below gives all races other ids.
    for (const uint8_t byte : eventId.ToByteArray()) seed = (seed ^ byte) * 0x100000001B3;
    Random random(seed);
    Guid::Bytes bytes{};
    for (uint8_t& byte : bytes) byte = static_cast<uint8_t>(random.Next() >> 24);
    return Guid(bytes);
}

// ---------------------------------------------------------------- milestones

Shared<MilestoneLevel> LiveEventUtil::CurrentLevel(const MilestoneEvent& event,
                                                   const MilestoneEventPlayerData& entry) {
    // Stages and levels count from 0. In an event with 3 stages a currentStage of 3 lies past the
    // last one and gives null, so callers have to expect that.
    if (entry.currentStage < 0 || entry.currentStage >= event.stages.Count()) return nullptr;
    const Shared<MilestoneStage>& stage = event.stages[entry.currentStage];
    // The stage is tested before its levels are counted, because the list may hold empty entries.
    if (!stage || entry.currentLevel < 0 || entry.currentLevel >= stage->levels.Count()) return nullptr;
    return stage->levels[entry.currentLevel];
}

}  // namespace torvex::game

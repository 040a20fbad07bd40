/*
 * Turns the design's entry rules into the conditions of live events, and narrows such rules
 * further. CriteriaNamed looks up a rule's id by its name, gets the rule from RaceEventsDatabase
 * and converts it condition by condition. The result is built anew for each call, so callers may
 * change it, which the AdmitOnly functions do in place. In a live rule the operator between two
 * conditions stands on the earlier one, and whoever adds a condition has to set it there.
 */
#include "backend/rules/live_criteria.h"

#include "game/data/races/race_database.h"

namespace torvex::backend {
namespace {

using namespace game;
using LiveType = LiveEventEntryCriteriaType;
using LiveOperator = LiveEventEntryCriteriaOperator;

// Only ties a name to an id; the conditions themselves come from the database.
struct RuleRow {
    REGISTERED_VALUE(RuleRow)
    Guid id;
    std::string name;
};
DESCRIBE_VALUE(RuleRow) { MEMBER_KEYS(id, name); }

Shared<LiveEventEntryCriteriaCondition> Condition(LiveType type, const std::string& value) {
    const auto condition = Make<LiveEventEntryCriteriaCondition>();
    condition->type = type;
    condition->value = value;
    return condition;
}
// Live conditions hold their value as text, so a tier of 3 becomes "3". Enum values go through
// here as their numbers.
Shared<LiveEventEntryCriteriaCondition> Condition(LiveType type, int32_t value) {
    return Condition(type, std::to_string(value));
}

// Each type of condition reads a different member of own, so the case has to pick the member that
// belongs to the type.
Shared<LiveEventEntryCriteriaCondition> ToLive(const EntryCriteriaCondition& own) {
    using Type = EntryCriteriaConditionType;
    // The stages of the parts lie in one container, indexed by the number of the part's enum
    // value.
    const auto upgrade = [&](LiveType type, CarUpgradeType part) {
        return Condition(type, own.m_upgradeStageComponent.at(static_cast<size_t>(part)));
    };
    switch (own.m_type) {
        case Type::Manufacturer:
            return Condition(LiveType::Manufacturer, static_cast<int32_t>(own.m_manufacturer));
        case Type::CarClass: return Condition(LiveType::CarClass, static_cast<int32_t>(own.m_carClass));
        case Type::MinTier: return Condition(LiveType::MinTier, own.m_minTier);
        case Type::MaxTier: return Condition(LiveType::MaxTier, own.m_maxTier);
        case Type::Tier: return Condition(LiveType::Tier, own.m_tier);
        case Type::MinStarRating: return Condition(LiveType::MinStars, own.m_minStarRating);
        case Type::MaxStarRating: return Condition(LiveType::MaxStars, own.m_maxStarRating);
        case Type::CarModel: return Condition(LiveType::CarModel, own.m_carDataId.ToString());
        case Type::CarPrefab: return Condition(LiveType::CarPrefab, own.m_carDataId.ToString());
        case Type::CarFamily: return Condition(LiveType::CarFamily, own.m_carDataFamilyName);
        case Type::UpgradeStageGlobal:
            return Condition(LiveType::GlobalUpgradeLevel, own.m_upgradeStageGlobal);
        case Type::UpgradeStageIntake: return upgrade(LiveType::IntakeUpgradeLevel, CarUpgradeType::Intake);
        case Type::UpgradeStageExhaust:
            return upgrade(LiveType::ExhaustUpgradeLevel, CarUpgradeType::Exhaust);
        case Type::UpgradeStageEngine: return upgrade(LiveType::EngineUpgradeLevel, CarUpgradeType::Engine);
        case Type::UpgradeStageBoost: return upgrade(LiveType::BoostUpgradeLevel, CarUpgradeType::Boost);
        case Type::UpgradeStageGearbox:
            return upgrade(LiveType::GearboxUpgradeLevel, CarUpgradeType::Gearbox);
        case Type::UpgradeStageTyres: return upgrade(LiveType::TyresUpgradeLevel, CarUpgradeType::Tyres);
        // Leaving the condition out instead would change which cars get in without anyone
        // noticing.
        default: throw ContentError("no live event can ask for " + NameOf(own.m_type));
    }
}

LiveOperator ToLive(RaceEventEntryCriteria::EntryCriteriaOperator own) {
    switch (own) {
        case RaceEventEntryCriteria::EntryCriteriaOperator::And: return LiveOperator::And;
        case RaceEventEntryCriteria::EntryCriteriaOperator::Or: return LiveOperator::Or;
        // ToLiveCriteria takes None as the end of the rule.
        default: return LiveOperator::None;
    }
}

// The first condition must be there; the second and third count only if an operator leads to them.
Shared<LiveEventEntryCriteria> ToLiveCriteria(const RaceEventEntryCriteria& rule) {
    const auto criteria = Make<LiveEventEntryCriteria>();
    criteria->conditions = {ToLive(*rule.m_conditionA)};
    // Pairs each operator with the condition after it. For A And B with no second operator, the
    // result is A, carrying And, then B.
    for (const auto& [join, next] :
         {std::pair{rule.m_operatorAB, rule.m_conditionB}, {rule.m_operatorBC, rule.m_conditionC}}) {
        // Has to come before next is dereferenced, since a condition behind no operator need not
        // exist. It also ends the rule: without a B, C is not looked at.
        if (ToLive(join) == LiveOperator::None) break;
        // Last() is still the earlier condition here, so this must precede Add.
        criteria->conditions.Last()->op = ToLive(join);
        criteria->conditions.Add(ToLive(*next));
    }
    return criteria;
}

}  // namespace

Shared<LiveEventEntryCriteria> CriteriaNamed(const Tables& tables, const std::string& name) {
    if (name.empty()) return nullptr;
    for (const RuleRow& row : tables.Rows<RuleRow>("RaceEventsEntryCriteriaImport"))
        if (const auto rule = row.name == name ? RaceEventsDatabase::GetEntryCriteriaByGUID(row.id) : nullptr)
            return ToLiveCriteria(*rule);
    throw ContentError("no entry rule is called " + name);
}

void AdmitOnlyTierAndClass(LiveEventEntryCriteria& rule, int32_t tier, CarClass carClass) {
    constexpr size_t kMostConditions = 3;
    auto& conditions = rule.conditions.All();
    // True if at least one condition is of one of the given types.
    const auto isAbout = [&](auto... types) {
        return std::ranges::any_of(conditions,
                                   [=](const auto& one) { return ((one->type == types) || ...); });
    };
    const auto require = [&](LiveType type, int32_t value) {
        // Put in front, the new condition carries the And that joins it to the former first one,
        // and the operators behind it stay as they are. A rule of MaxStars alone becomes CarClass
        // And Tier And MaxStars.
        conditions.insert(conditions.begin(), Condition(type, value));
        conditions.front()->op = LiveOperator::And;
    };
    if (!isAbout(LiveType::Tier, LiveType::MinTier, LiveType::MaxTier)) require(LiveType::Tier, tier);
    // The size is read after the tier may have gone in: two conditions that name neither tier nor
    // class become three with the tier, and the class is left out.
    if (!isAbout(LiveType::CarClass) && conditions.size() < kMostConditions)
        require(LiveType::CarClass, static_cast<int32_t>(carClass));
}

// The condition that was last gets the And before the new one follows it, so the rule must hold at
// least one.
void AdmitOnlyStars(LiveEventEntryCriteria& rule, int32_t minStars) {
    rule.conditions.Last()->op = LiveOperator::And;
    rule.conditions.Add(Condition(LiveType::MinStars, minStars));
}

}  // namespace torvex::backend

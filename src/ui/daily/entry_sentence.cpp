// The sentence that tells which cars a live event admits.
#include "engine/uikit/localisation/texts.h"
#include "game/data/cars/car_data.h"
#include "game/data/races/race_database.h"
#include "ui/daily/event_requirements.h"

namespace torvex::game {
namespace {

using Type = LiveEventEntryCriteriaType;
using Condition = LiveEventEntryCriteriaCondition;
using Key = LocalisationKeys;

// Sizes a pattern's arrays as well as the arguments. Build unpacks exactly three names from the
// result, so another number here needs changes there too.
constexpr int kMostConditions = 3;

// A set of types.
template <class... T>
constexpr uint32_t Any(T... types) {
    // Gives each type the bit of its own number, so types 2 and 5 together make 0b100100. This
    // works only while the enum's numbers stay between 0 and 31.
    return ((1u << static_cast<int>(types)) | ...);
}

// One shape that a list of conditions can have, and the text that tells it. Places that a shorter
// pattern leaves out are zero and are never compared, because Matches stops at numConditions.
struct Pattern {
    int numConditions;
    uint32_t types[kMostConditions];  // allowed at each position
    // Entry i joins conditions i and i + 1. A pattern of one condition has nothing to join, so its
    // operator isn't looked at.
    LiveEventEntryCriteriaOperator operators[kMostConditions - 1];
    Key text;
    // What the text's places take: the next condition of that type. None: the conditions as they come.
    Type arguments[kMostConditions] = {};
};

constexpr auto kNone = LiveEventEntryCriteriaOperator::None;
constexpr auto kAnd = LiveEventEntryCriteriaOperator::And;
constexpr auto kOr = LiveEventEntryCriteriaOperator::Or;
constexpr uint32_t kCars = Any(Type::Manufacturer, Type::CarFamily, Type::CarModel, Type::CarPrefab);

// Both positions admit either type, so the event may name them in any order, while the text still
// gets a first and b second. Manufacturer before Tier fills the tier's place first all the same.
constexpr Pattern OfTwo(Type a, Type b, Key text) {
    return {2, {Any(a, b), Any(a, b)}, {kAnd}, text, {a, b}};
}

// What special weeks ask for, of a class's cars.
constexpr Pattern OfClass(Type a, Type b, Key text) {
    // Here the order of the conditions is fixed, class first, but the text takes the class last:
    // CarClass, Tier, MinStars become tier, stars, class.
    return {3, {Any(Type::CarClass), Any(a), Any(b)}, {kAnd, kAnd}, text, {a, b, Type::CarClass}};
}

// Build takes the first pattern that matches, so a new one that overlaps another must stand on the
// right side of it. Some match a condition that their sentence leaves out: a tier with two car
// families names only the families. The array is static because the span points into it.
std::span<const Pattern> Patterns() {
    static const Pattern patterns[] = {
        {1, {kCars}, {kNone}, Key::DAILY_EVENT_INFO_ONE_ARG},
        {1, {Any(Type::CarClass)}, {kNone}, Key::DAILY_EVENT_INFO_ONE_ARG_CAR},
        {1, {Any(Type::Tier)}, {kNone}, Key::DAILY_EVENT_INFO_ONE_ARG_TIER_CAR},
        {1, {Any(Type::MinTier)}, {kNone}, Key::ENTRY_CRITERIA_MIN_TIER},
        {1, {Any(Type::MaxTier)}, {kNone}, Key::ENTRY_CRITERIA_MAX_TIER},
        {1, {Any(Type::MinStars)}, {kNone}, Key::ENTRY_CRITERIA_MIN_STARS},
        {1, {Any(Type::MaxStars)}, {kNone}, Key::ENTRY_CRITERIA_MAX_STARS},
        OfTwo(Type::Tier, Type::Manufacturer, Key::DAILY_EVENT_INFO_TWO_ARGS_TIER),
        OfTwo(Type::Tier, Type::CarClass, Key::DAILY_EVENT_INFO_TWO_ARGS_TIER_CAR),
        OfTwo(Type::MinTier, Type::CarClass, Key::DAILY_EVENT_INFO_TWO_ARGS_MIN_TIER_CAR),
        OfTwo(Type::MaxTier, Type::CarClass, Key::DAILY_EVENT_INFO_TWO_ARGS_MAX_TIER_CAR),
        {2, {kCars, kCars}, {kOr}, Key::DAILY_EVENT_INFO_TWO_ARGS_OR},
        OfTwo(Type::MinTier, Type::MaxTier, Key::DAILY_EVENT_INFO_MIN_MAX_TIER),
        OfTwo(Type::MinStars, Type::MaxStars, Key::DAILY_EVENT_INFO_MIN_MAX_STARS),
        {3, {kCars, kCars, kCars}, {kOr, kOr}, Key::DAILY_EVENT_INFO_THREE_ARGS_OR_OR},
        {3,
         {Any(Type::Tier), Any(Type::CarFamily), Any(Type::CarFamily)},
         {kAnd, kOr},
         Key::DAILY_EVENT_INFO_TWO_ARGS_OR,
         {Type::CarFamily, Type::CarFamily}},
        {3,
         {Any(Type::Tier), Any(Type::Manufacturer), Any(Type::Manufacturer)},
         {kAnd, kOr},
         Parse<Key>("DAILY_EVENT_INFO_TIER_MAKERS")},
        OfClass(Type::Tier, Type::MinStars, Parse<Key>("DAILY_EVENT_INFO_TIER_STARS")),
        OfClass(Type::Tier, Type::GlobalUpgradeLevel, Parse<Key>("DAILY_EVENT_INFO_TIER_UPGRADES")),
        OfClass(Type::Tier, Type::EngineUpgradeLevel, Parse<Key>("DAILY_EVENT_INFO_TIER_ENGINE")),
        OfClass(Type::MinTier, Type::MaxTier, Parse<Key>("DAILY_EVENT_INFO_TIERS_CAR")),
        {3,
         {Any(Type::CarClass), Any(Type::Tier), Any(Type::CarPrefab)},
         {kAnd, kAnd},
         Key::DAILY_EVENT_INFO_ONE_ARG,
         {Type::CarPrefab}},
        // A class of one maker's cars goes without his name.
        {3,
         {Any(Type::CarClass), Any(Type::Manufacturer), Any(Type::Tier)},
         {kAnd, kAnd},
         Key::DAILY_EVENT_INFO_TWO_ARGS_TIER_CAR,
         {Type::Tier, Type::CarClass}},
    };
    return patterns;
}

// Null when the value isn't a GUID, so callers test the result before they use it.
Shared<CarData> CarWithId(const Condition& condition) {
    const auto id = Guid::Parse(condition.valueAsString().value_or(""));
    return id ? CarDatabase::GetByGUID(*id) : nullptr;
}

// Empty for a value that names nothing.
std::string GetValueForType(const Condition& condition) {
    const std::optional<int32_t> number = condition.valueAsInt();
    // The argument serves only to pick the enum; its value is ignored. A missing number, or one
    // that the enum doesn't list, gives an empty name.
    const auto nameAs = [&](auto kind) -> std::string {
        const std::string* const name = number ? DescribeEnum(kind).NameOf(*number) : nullptr;
        return name ? *name : "";
    };
    switch (condition.type) {
        case Type::Manufacturer: return nameAs(Manufacturer());
        case Type::CarClass:
            // An absent number has an empty name, so this test also guards the dereference behind
            // it.
            return nameAs(CarClass()).empty() ? "" : CarClassName(static_cast<CarClass>(*number));
        case Type::MinTier:
        case Type::MaxTier:
        case Type::Tier: return number ? TierDatabase::GetString(*number) : "";
        case Type::MinStars:
        case Type::MaxStars:
        case Type::EngineUpgradeLevel:
        case Type::GlobalUpgradeLevel: return number ? std::to_string(*number) : "";
        case Type::CarModel: {
            const Shared<CarData> car = CarWithId(condition);
            if (!car) return "";
            std::string text = car->DisplayName + " ";
            // One star sign for each star: a car with three gets "★★★" behind its name. A
            // CarPrefab is shown without them.
            for (int i = 0; i < car->Stars; ++i) text += "★";
            return text;
        }
        case Type::CarPrefab: {
            const Shared<CarData> car = CarWithId(condition);
            return car ? car->DisplayName : "";
        }
        case Type::CarFamily: {
            const auto cars = CarDatabase::GetByFamilyName(condition.valueAsString().value_or(""));
            // The first car lends its name to the whole family.
            return cars.IsEmpty() ? "" : cars.First()->DisplayName;
        }
        // Each type that a pattern admits has a case above, so only a new pattern with another
        // type leads here.
        default:
            Debug::LogError(
                "CriteriaLabelBuilder:GetValueForType - unsupported LiveEventEntryCriteriaType {0}",
                NameOf(condition.type));
            return "";
    }
}

using Conditions = List<Shared<Condition>>;

// Conditions behind one without a type don't count.
int CountValid(const Conditions& conditions) {
    // A null entry ends the list as well: Tier, None, CarClass counts as 1. An empty list gives 0,
    // which no pattern has.
    const auto end = std::find_if(conditions.begin(), conditions.end(),
                                  [](const auto& one) { return !one || one->type == Type::None; });
    return static_cast<int>(end - conditions.begin());
}

bool Matches(const Pattern& pattern, const Conditions& conditions, int count) {
    // Must come first, as it keeps the index below within the pattern's arrays and the valid
    // conditions.
    if (count != pattern.numConditions) return false;
    for (int i = 0; i < count; ++i) {
        if (!(pattern.types[i] & Any(conditions[i]->type))) return false;
        // The operator between two conditions is read from the left one; whatever the last
        // condition carries is ignored.
        if (i + 1 < count && conditions[i]->op != pattern.operators[i]) return false;
    }
    return true;
}

// Call it only with a pattern that has matched, since it indexes the conditions without checking
// their number. Places that nothing fills stay empty strings.
std::array<std::string, kMostConditions> ArgumentsOf(const Pattern& pattern, const Conditions& conditions) {
    std::array<std::string, kMostConditions> arguments;
    if (pattern.arguments[0] == Type::None) {
        for (int i = 0; i < pattern.numConditions; ++i)
            arguments[static_cast<size_t>(i)] = GetValueForType(*conditions[i]);
        return arguments;
    }
    // Two places can ask for the same type, and without these marks both would get the first
    // condition. For Tier, CarFamily, CarFamily the first place takes condition 1, the second
    // skips it and takes condition 2, and the third asks for None and stays empty.
    std::array<bool, kMostConditions> isUsed{};
    for (size_t place = 0; place < std::size(pattern.arguments); ++place)
        for (int i = 0; i < pattern.numConditions; ++i) {
            bool& used = isUsed[static_cast<size_t>(i)];
            if (used || conditions[i]->type != pattern.arguments[place]) continue;
            used = true;
            arguments[place] = GetValueForType(*conditions[i]);
            break;
        }
    return arguments;
}

}  // namespace

std::string DailyEventInfoEntryRequirementsGroup::CriteriaLabelBuilder::Build(
    const LiveEventEntryCriteria& criteria) {
    const int count = CountValid(criteria.conditions);
    for (const Pattern& pattern : Patterns()) {
        if (!Matches(pattern, criteria.conditions, count)) continue;
        const auto [first, second, third] = ArgumentsOf(pattern, criteria.conditions);
        return LocaliseFormat(pattern.text, first, second, third);
    }
    // No sentence for a combination that the table doesn't have, such as four conditions.
    return "";
}

}  // namespace torvex::game

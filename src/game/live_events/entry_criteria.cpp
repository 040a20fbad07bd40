// The criteria of races and events, and the cars that the player owns.
#include "game/base/game.h"
#include "game/data/events/live_event_util.h"
#include "game/data/races/race_database.h"
#include "game/garage/user_car_manager.h"

namespace torvex::game {
namespace {

// Owned cars that the catalogue knows, each with its entry there. Ends when the visitor says so.
void ForEachCar(const std::function<bool(const Shared<UserCar>&, const CarData&)>& isLast) {
    // Null cars are passed over before the lookup, so the visitor can use both arguments without a
    // check.
    for (const Shared<UserCar>& car : Game::UserCarManager()->UserCars()) {
        const Shared<CarData> model = car ? CarDatabase::GetByGUID(car->carGUID()) : nullptr;
        if (model && isLast(car, *model)) return;
    }
}

template <size_t N>
using Marks = std::array<bool, N>;

// Each condition is dereferenced, so callers must have ruled out null ones first.
template <size_t N>
Marks<N> MarksOf(const std::array<Shared<EntryCriteriaCondition>, N>& conditions, const Shared<UserCar>& car,
                 const CarData& model) {
    Marks<N> marks{};
    for (size_t i = 0; i < N; ++i) marks[i] = conditions[i]->Check(car, model);
    return marks;
}

// None, with an error, when something is missing.
std::optional<std::array<Shared<EntryCriteriaCondition>, 3>> AllThree(
    const Shared<RaceEventEntryCriteria>& criteria, const char* asker) {
    if (criteria && criteria->m_conditionA && criteria->m_conditionB && criteria->m_conditionC)
        return std::array{criteria->m_conditionA, criteria->m_conditionB, criteria->m_conditionC};
    Debug::LogError("LiveEventUtil:{0} - {1} was null", asker,
                    criteria ? "condition a, b, or c" : "entryCriteria");
    return std::nullopt;
}

// Of the car that fulfils them, or else of the first that comes closest. What different cars have doesn't add up: the
// player races with one.
template <size_t N, class IsFulfilled>
Marks<N> ClosestMarks(const std::array<Shared<EntryCriteriaCondition>, N>& conditions,
                      const IsFulfilled& isFulfilled) {
    // All false at the start, so a garage that is empty or whose cars meet nothing gives all
    // false. The comparison below is strict: among equal counts the earlier car stays.
    Marks<N> closest{};
    ForEachCar([&](const Shared<UserCar>& car, const CarData& model) {
        const Marks<N> own = MarksOf(conditions, car, model);
        // Counting alone isn't enough for A and (B or C). A car with B and C has two marks yet
        // fails; a later one with A and B also has two, and must still replace it because it
        // fulfils them.
        if (isFulfilled(own) || std::ranges::count(own, true) > std::ranges::count(closest, true))
            closest = own;
        return isFulfilled(own);
    });
    return closest;
}

}  // namespace

int32_t LiveEventUtil::NumTicketsForEvent(const Shared<EventBase>& event,
                                          const Shared<EventPlayerDataBase>& entry) {
    return event && entry ? NumTicketsForEvent(*event, *entry, Game::ServerUtcDateTime()) : 0;
}

EntryCriteriaResult LiveEventUtil::EvaluateEntryCriteria(const Guid& criteriaId, bool isEventEntryCriteria) {
    const Ref<UserCarManager> garage = Game::UserCarManager();
    const Shared<UserCar> selected = garage->SelectedUserCar();
    const Shared<CarData> selectedModel = selected ? garage->SelectedUserCarData() : nullptr;
    const Shared<RaceEventEntryCriteria> criteria = RaceEventsDatabase::GetEntryCriteriaByGUID(criteriaId);
    // Unknown criteria count as met, and the selected car may then be null. If the selected car
    // fulfils the criteria, no other is looked at.
    if (!criteria || (selectedModel && criteria->Check(selected, *selectedModel)))
        return {true, selected, criteria};

    EntryCriteriaResult result{false, selectedModel ? selected : nullptr, criteria};
    // Without a usable selected car the score starts at -1, so that even a car that meets 0
    // criteria becomes the closest. Otherwise the selected car keeps its place unless another
    // meets strictly more.
    int32_t mostMet = selectedModel ? criteria->NumCriteriaMet(selected, *selectedModel) : -1;
    ForEachCar([&](const Shared<UserCar>& car, const CarData& model) {
        if (car == selected) return false;
        if (criteria->Check(car, model)) {
            result.isMet = true;
            result.car = car;
            // The highest possible score keeps a later partial match from replacing this car. The
            // search goes on only while the car waits for its fusion timer: another fulfilling car
            // takes over, and if none is ready the last fulfilling one remains.
            mostMet = std::numeric_limits<int32_t>::max();
            return !car->isWaitingForFusionTimer(Game::ServerUtcDateTime());
        }
        if (const int32_t met = criteria->NumCriteriaMet(car, model); met > mostMet) {
            mostMet = met;
            result.car = car;
        }
        return false;
    });
    // No single car was enough. Some criteria can be met by the garage as a whole, so for an
    // event's entry the closest car is checked again together with all owned cars. Without any car
    // the answer stays false.
    if (!result.isMet && isEventEntryCriteria && criteria->CanBeFulfilledByGarage() && result.car)
        if (const auto model = CarDatabase::GetByGUID(result.car->carGUID()))
            result.isMet = criteria->Check(result.car, *model, garage->UserCars());
    return result;
}

std::array<bool, 2> LiveEventUtil::EvaluateEntryCriteriaWithAnd(
    const Shared<RaceEventEntryCriteria>& criteria) {
    if (!criteria || !criteria->m_conditionA || !criteria->m_conditionB) {
        Debug::LogError("LiveEventUtil:EvaluateEntryCriteriaWithAnd - {0} was null",
                        criteria ? "condition a or b" : "entryCriteria");
        return {};
    }
    return ClosestMarks(std::array{criteria->m_conditionA, criteria->m_conditionB},
                        [](const Marks<2>& met) { return met[0] && met[1]; });
}

std::array<bool, 3> LiveEventUtil::EvaluateEntryCriteriaWithAndOr(
    const Shared<RaceEventEntryCriteria>& criteria) {
    const auto conditions = AllThree(criteria, "EvaluateEntryCriteriaWithAndOr");
    if (!conditions) return {};
    return ClosestMarks(*conditions, [](const Marks<3>& met) { return met[0] && (met[1] || met[2]); });
}

std::array<bool, 3> LiveEventUtil::EvaluateEntryCriteriaWithAndAnd(
    const Shared<RaceEventEntryCriteria>& criteria) {
    const auto conditions = AllThree(criteria, "EvaluateEntryCriteriaWithAndAnd");
    if (!conditions) return {};
    return ClosestMarks(*conditions, [](const Marks<3>& met) { return met[0] && met[1] && met[2]; });
}

bool LiveEventUtil::EvaluateEntryCriteriaConditions(const List<Shared<EntryCriteriaCondition>>& conditions) {
    // An empty list is met even without a car, whereas any other list needs at least one owned
    // car.
    if (conditions.IsEmpty()) return true;
    bool isMet = false;
    ForEachCar([&](const Shared<UserCar>& car, const CarData& model) {
        // One car has to meet the whole list; null entries don't count against it. The value is
        // overwritten for each car and the walk ends at the first true, so the last value is the
        // answer.
        isMet = std::ranges::all_of(conditions, [&](const Shared<EntryCriteriaCondition>& condition) {
            return !condition || condition->Check(car, model);
        });
        return isMet;
    });
    return isMet;
}

}  // namespace torvex::game

// The criteria of races and events, and the cars that the player owns.
#include "game/data/events/live_event_util.h"
#include "game/data/races/race_database.h"
#include "game/main/game.h"
#include "game/player/user_car_manager.h"

namespace torvex::game {
namespace {

// Owned cars that the catalogue knows, each with its entry there. Ends when the visitor says so.
void ForEachCar(const std::function<bool(const Shared<UserCar>&, const CarData&)>& isLast) {
    for (const Shared<UserCar>& car : Game::UserCarManager()->UserCars()) {
        const Shared<CarData> model = car ? CarDatabase::GetByGUID(car->carGUID()) : nullptr;
        if (model && isLast(car, *model)) return;
    }
}

template <size_t N>
using Marks = std::array<bool, N>;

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

// The marks add up over the cars. When no car settles it, those just after the best single car count.
Marks<3> AccumulatedMarks(const std::array<Shared<EntryCriteriaCondition>, 3>& conditions,
                          const std::function<bool(const Marks<3>& own, const Marks<3>& all)>& isSettled) {
    Marks<3> all{}, best{};
    std::ptrdiff_t mostMet = 0;
    ForEachCar([&](const Shared<UserCar>& car, const CarData& model) {
        const Marks<3> own = MarksOf(conditions, car, model);
        for (size_t i = 0; i < own.size(); ++i) all[i] = all[i] || own[i];
        const std::ptrdiff_t met = std::ranges::count(own, true);
        const bool settled = isSettled(own, all);
        if (met > mostMet || settled) {
            mostMet = met;
            best = all;
        }
        return settled;
    });
    return best;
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
    if (!criteria || (selectedModel && criteria->Check(selected, *selectedModel)))
        return {true, selected, criteria};

    EntryCriteriaResult result{false, selectedModel ? selected : nullptr, criteria};
    int32_t mostMet = selectedModel ? criteria->NumCriteriaMet(selected, *selectedModel) : -1;
    ForEachCar([&](const Shared<UserCar>& car, const CarData& model) {
        if (car == selected) return false;
        if (criteria->Check(car, model)) {
            result.isMet = true;
            result.car = car;
            mostMet = std::numeric_limits<int32_t>::max();
            return !car->isWaitingForFusionTimer(Game::ServerUtcDateTime());
        }
        if (const int32_t met = criteria->NumCriteriaMet(car, model); met > mostMet) {
            mostMet = met;
            result.car = car;
        }
        return false;
    });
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
    const std::array conditions{criteria->m_conditionA, criteria->m_conditionB};
    Marks<2> first{};
    ForEachCar([&](const Shared<UserCar>& car, const CarData& model) {
        const Marks<2> own = MarksOf(conditions, car, model);
        const bool meetsBoth = own[0] && own[1];
        if (meetsBoth || first == Marks<2>{}) first = own;
        return meetsBoth;
    });
    return first;
}

std::array<bool, 3> LiveEventUtil::EvaluateEntryCriteriaWithAndOr(
    const Shared<RaceEventEntryCriteria>& criteria) {
    const auto conditions = AllThree(criteria, "EvaluateEntryCriteriaWithAndOr");
    if (!conditions) return {};
    return AccumulatedMarks(
        *conditions, [](const Marks<3>&, const Marks<3>& all) { return all[0] && (all[1] || all[2]); });
}

std::array<bool, 3> LiveEventUtil::EvaluateEntryCriteriaWithAndAnd(
    const Shared<RaceEventEntryCriteria>& criteria) {
    const auto conditions = AllThree(criteria, "EvaluateEntryCriteriaWithAndAnd");
    if (!conditions) return {};
    return AccumulatedMarks(*conditions,
                            [](const Marks<3>& own, const Marks<3>&) { return own[0] && own[1] && own[2]; });
}

bool LiveEventUtil::EvaluateEntryCriteriaConditions(const List<Shared<EntryCriteriaCondition>>& conditions) {
    if (conditions.IsEmpty()) return true;
    bool isMet = false;
    ForEachCar([&](const Shared<UserCar>& car, const CarData& model) {
        isMet = std::ranges::all_of(conditions, [&](const Shared<EntryCriteriaCondition>& condition) {
            return !condition || condition->Check(car, model);
        });
        return isMet;
    });
    return isMet;
}

}  // namespace torvex::game

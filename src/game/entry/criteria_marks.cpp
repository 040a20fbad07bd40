#include "game/entry/criteria_marks.h"

#include "game/player/user_car_manager.h"

namespace torvex::game {
namespace {

using Marks = std::array<bool, 3>;
using Operator = RaceEventEntryCriteria::EntryCriteriaOperator;

Marks MetBy(const RaceEventEntryCriteria& criteria, const Shared<UserCar>& car) {
    const Shared<CarData> model = car ? CarDatabase::GetByGUID(car->carGUID()) : nullptr;
    const auto meets = [&](const Shared<EntryCriteriaCondition>& condition, bool isAsked) {
        return model && isAsked && condition && condition->Check(car, *model);
    };
    const bool hasB = criteria.m_operatorAB != Operator::None;
    return {meets(criteria.m_conditionA, true), meets(criteria.m_conditionB, hasB),
            meets(criteria.m_conditionC, hasB && criteria.m_operatorBC != Operator::None)};
}

}  // namespace

std::array<bool, 3> CriteriaMet(const RaceEventEntryCriteria& criteria, const Shared<UserCar>& car) {
    const bool isOneCar = criteria.m_operatorAB == Operator::And;
    Marks marks = MetBy(criteria, car);
    for (const Shared<UserCar>& other : Game::UserCarManager()->UserCars()) {
        const Marks met = MetBy(criteria, other);
        if (!isOneCar)
            for (size_t i = 0; i < marks.size(); ++i) marks[i] |= met[i];
        else if (std::ranges::count(met, true) > std::ranges::count(marks, true))
            marks = met;
    }
    return marks;
}

}  // namespace torvex::game

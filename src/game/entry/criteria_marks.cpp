/*
 * Judges up to three entry conditions and returns one mark for each, in the order A, B, C. The
 * joint between A and B picks the way: with "and" the marks come from the garage as a whole or
 * from LiveEventUtil's combined evaluation, otherwise each condition is judged alone. The criteria
 * must not be null.
 */
#include "game/entry/criteria_marks.h"

#include "game/base/game.h"
#include "game/data/events/live_event_util.h"
#include "game/garage/user_car_manager.h"

namespace torvex::game {

std::array<bool, 3> CriteriaMet(const Shared<RaceEventEntryCriteria>& criteria, const Shared<UserCar>& car) {
    using Operator = RaceEventEntryCriteria::EntryCriteriaOperator;
    if (criteria->m_operatorAB == Operator::And) {
        // Cars to own: each counts, and no single car has to be all of them.
        const bool isWhole = criteria->m_conditionA && criteria->m_conditionB &&
                             (criteria->m_operatorBC == Operator::None || criteria->m_conditionC);
        if (isWhole && criteria->CanBeFulfilledByGarage()) {
            const auto isOwned = [&](const Shared<EntryCriteriaCondition>& condition) {
                return condition && condition->CheckGarageMeetsCondition(Game::UserCarManager()->UserCars());
            };
            return {isOwned(criteria->m_conditionA), isOwned(criteria->m_conditionB),
                    criteria->m_operatorBC != Operator::None && isOwned(criteria->m_conditionC)};
        }
        if (criteria->m_operatorBC == Operator::Or)
            return LiveEventUtil::EvaluateEntryCriteriaWithAndOr(criteria);
        if (criteria->m_operatorBC == Operator::And)
            return LiveEventUtil::EvaluateEntryCriteriaWithAndAnd(criteria);
        // This evaluation covers two conditions; C's mark stays false because nothing joins it.
        const auto [a, b] = LiveEventUtil::EvaluateEntryCriteriaWithAnd(criteria);
        return {a, b, false};
    }

    const Shared<CarData> model = car ? CarDatabase::GetByGUID(car->carGUID()) : nullptr;
    const auto isMet = [&](const Shared<EntryCriteriaCondition>& condition) {
        // The given car is tried first. Without a car or a known model only LiveEventUtil's answer
        // for this single condition counts.
        return condition && ((model && condition->Check(car, *model)) ||
                             LiveEventUtil::EvaluateEntryCriteriaConditions({condition}));
    };
    // A joint of None ends the chain, so C is ignored too when nothing joins B.
    const bool hasB = criteria->m_operatorAB != Operator::None;
    return {isMet(criteria->m_conditionA), hasB && isMet(criteria->m_conditionB),
            hasB && criteria->m_operatorBC != Operator::None && isMet(criteria->m_conditionC)};
}

}  // namespace torvex::game

// Which cars a race or an event admits: one row for each condition, marked as met or not.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/data/races/entry_criteria.h"

namespace torvex::game {

// What a condition is about: a tier's letter, a part, a maker, a car.
class EntryCriteriaConditionImage : public Component {
    REGISTERED(EntryCriteriaConditionImage)
public:
    void Refresh(const EntryCriteriaCondition& condition);

private:
    Ref<Image> m_conditionImage;
    Ref<Image> m_conditionCarImage;  // in its place, for a certain car
    Colour m_symbolColour = Colour::kWhite;
};

class EntryCriteriaConditionItem : public Component {
    REGISTERED(EntryCriteriaConditionItem)
public:
    // The joint stands before it: "and", "or"; empty for the first.
    void Refresh(bool metCondition, const Shared<EntryCriteriaCondition>& condition,
                 const std::string& joint = "");
    bool MetCondition() const { return m_metCondition; }

private:
    Ref<Label> m_joint, m_label;
    Ref<EntryCriteriaConditionImage> m_image;
    Ref<Node> m_incomplete, m_complete;
    Colour m_incompleteColour = Colour::kWhite, m_completeColour = Colour::kWhite;  // of the label
    bool m_hideLabelOnCarCriteria = false;  // the car's picture says it already
    bool m_metCondition = false;
};

class EntryCriteriaElement : public Component {
    REGISTERED(EntryCriteriaElement)
public:
    // It hides without criteria. The car is the one that the player would take.
    void Refresh(const Shared<RaceEventEntryCriteria>& entryCriteria, const Shared<UserCar>& userCar);

private:
    std::vector<Ref<EntryCriteriaConditionItem>> m_conditions;
};

}  // namespace torvex::game

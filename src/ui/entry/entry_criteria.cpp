/*
 * Shows a race's entry conditions as a list of up to three items, each marked as met or not by the
 * given car. The element takes the results from CriteriaMet and hands each item its condition, its
 * result and the word that joins it to the one before. An item without a condition hides itself;
 * otherwise it passes the condition on to its image, which chooses a picture or a symbol by the
 * condition's type.
 */
#include "ui/entry/entry_criteria.h"

#include "engine/uikit/localisation/texts.h"
#include "game/entry/criteria_marks.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Type = EntryCriteriaConditionType;
using Operator = RaceEventEntryCriteria::EntryCriteriaOperator;

// Decides both which image is used and whether a label may be hidden. A type added here also needs
// a picture from CarPictureOf.
bool IsAboutOneCar(Type type) {
    return type == Type::CarModel || type == Type::CarPrefab || type == Type::CarFamily;
}

std::string CarPictureOf(const EntryCriteriaCondition& condition) {
    // A model or prefab condition names its car by id; a family has only a name and needs the
    // search below.
    if (condition.m_type != Type::CarFamily) {
        const Shared<CarData> car = CarDatabase::GetByGUID(condition.m_carDataId);
        return car ? car->ImageName + "_Thumb" : "";
    }
    // The first car found stands for the whole family: if the database lists two of its cars, the
    // earlier one gives the picture. An unknown family gives an empty name.
    for (const Shared<CarData>& car : CarDatabase::All())
        if (car->FamilyName == condition.m_carDataFamilyName) return car->ImageName + "_Thumb";
    return "";
}

// None for a kind that has no symbol.
Shared<Sprite> SymbolOf(const EntryCriteriaCondition& condition) {
    using Key = SpritesPalette::Key;
    const auto part = [](CarUpgradeType type) { return SpritesPalette::GetUpgradeTypeSprite(type); };
    switch (condition.m_type) {
        case Type::MinTier: return SpritesPalette::GetTierLetterSprite(condition.m_minTier);
        case Type::MaxTier: return SpritesPalette::GetTierLetterSprite(condition.m_maxTier);
        case Type::Tier: return SpritesPalette::GetTierLetterSprite(condition.m_tier);
        case Type::MinStarRating:
        case Type::MaxStarRating:
        case Type::StarRating: return SpritesPalette::GetSprite(Key::StarRating);
        case Type::UpgradeStageGlobal: return SpritesPalette::GetSprite(Key::UpgradeTypeGeneric);
        case Type::UpgradeStageIntake: return part(CarUpgradeType::Intake);
        case Type::UpgradeStageExhaust: return part(CarUpgradeType::Exhaust);
        case Type::UpgradeStageEngine: return part(CarUpgradeType::Engine);
        case Type::UpgradeStageBoost: return part(CarUpgradeType::Boost);
        case Type::UpgradeStageGearbox: return part(CarUpgradeType::Gearbox);
        case Type::UpgradeStageTyres: return part(CarUpgradeType::Tyres);
        case Type::CarClass: return SpritesPalette::GetCarClassIconSprite(condition.m_carClass);
        // Conditions about one car or a manufacturer never get here, as the image's Refresh deals
        // with them first.
        default: return nullptr;
    }
}

}  // namespace

DESCRIBE(EntryCriteriaConditionImage, Component) {
    FIELDS(m_conditionImage, m_conditionCarImage, m_symbolColour);
}
DESCRIBE(EntryCriteriaConditionItem, Component) {
    FIELDS(m_joint, m_label, m_image, m_incomplete, m_complete, m_incompleteColour, m_completeColour,
           m_hideLabelOnCarCriteria);
}
DESCRIBE(EntryCriteriaElement, Component) { FIELDS(m_conditions); }

void EntryCriteriaConditionImage::Refresh(const EntryCriteriaCondition& condition) {
    const bool isAboutOneCar = IsAboutOneCar(condition.m_type);
    // Exactly one of the two images is on, so an item that changes from a car to a tier doesn't
    // keep the car's picture.
    SetActive(m_conditionCarImage, isAboutOneCar);
    SetActive(m_conditionImage, !isAboutOneCar);
    if (isAboutOneCar)
        return LoadPicture(m_conditionCarImage, CarPictureOf(condition), ScreenImageFlags::Event);
    if (condition.m_type == Type::Manufacturer)
        return LoadPicture(m_conditionImage, std::string(NameOf(condition.m_manufacturer)) + "_Thumb",
                           ScreenImageFlags::Event);
    if (const Shared<Sprite> symbol = SymbolOf(condition))
        ReplacePicture(m_conditionImage, symbol, m_symbolColour);
    else
        Debug::LogError("Unable to find sprite for entry criteria condition: {0}", NameOf(condition.m_type));
}

void EntryCriteriaConditionItem::Refresh(bool metCondition, const Shared<EntryCriteriaCondition>& condition,
                                         const std::string& joint) {
    m_metCondition = metCondition;
    // A null condition is the way to hide an item; its other parts then keep their old contents
    // unseen.
    GetNode()->SetActive(condition != nullptr);
    if (!condition) return;
    SetActive(m_joint, !joint.empty());
    SetText(m_joint, joint);
    // The label goes only if the item is set to hide it and the picture already shows a car. A
    // tier or class keeps its label in either case.
    SetActive(m_label, !m_hideLabelOnCarCriteria || !IsAboutOneCar(condition->m_type));
    SetText(m_label, condition->GetName());
    SetTint(m_label, metCondition ? m_completeColour : m_incompleteColour);
    SetActive(m_complete, metCondition);
    SetActive(m_incomplete, !metCondition);
    if (m_image) m_image->Refresh(*condition);
}

void EntryCriteriaElement::Refresh(const Shared<RaceEventEntryCriteria>& entryCriteria,
                                   const Shared<UserCar>& userCar) {
    // "A or B and C" can be read as "(A or B) and C" or as "A or (B and C)", and a plain list
    // can't tell them apart, so the element is hidden. "A and B or C" is let through.
    const bool isUnclear = entryCriteria && entryCriteria->m_operatorAB == Operator::Or &&
                           entryCriteria->m_operatorBC == Operator::And;
    if (isUnclear) Debug::LogError("A or B and C is currently not supported.");
    GetNode()->SetActive(entryCriteria && !isUnclear);
    if (!entryCriteria || isUnclear) return;

    struct Row {
        // The operator in front of the condition, which is why the first row has none.
        Operator joint;
        Shared<EntryCriteriaCondition> condition;
    };
    const Row rows[] = {{Operator::None, entryCriteria->m_conditionA},
                        {entryCriteria->m_operatorAB, entryCriteria->m_conditionB},
                        {entryCriteria->m_operatorBC, entryCriteria->m_conditionC}};
    // In the order of the rows, A, B, C, since one index serves both.
    const std::array<bool, 3> met = CriteriaMet(entryCriteria, userCar);
    bool isJoined = true;  // a missing joint ends the list
    // Bounded by both sizes: with two items, condition C isn't shown, and items beyond the third
    // aren't touched.
    for (size_t i = 0; i < std::min(m_conditions.size(), std::size(rows)); ++i) {
        const auto& [joint, condition] = rows[i];
        // Once false it stays false: with no operator between A and B, C is hidden too, even if an
        // "or" stands before it.
        isJoined = isJoined && (i == 0 || joint != Operator::None);
        // A list needs no "and".
        const std::string word = joint == Operator::Or ? Localise(LocalisationKeys::ENTRY_CRITERIA_OR) : "";
        // An invalid condition hides only its own item and, unlike a missing joint, doesn't end
        // the list.
        const bool isShown = isJoined && condition && condition->IsValid();
        // Hidden rows are refreshed as well, so that nothing stays from criteria shown earlier.
        m_conditions[i]->Refresh(met[i], isShown ? condition : nullptr, word);
    }
}

}  // namespace torvex::game

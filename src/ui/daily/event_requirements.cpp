/*
 * Fills the panels that tell what a live event asks of its player: price and entry criteria, fuel,
 * and the stars a ladder's cars need. Each RefreshData() reads the event it is given and keeps
 * nothing of it, so it has to be called again when the event changes. For ladders,
 * RequirementsOf() first reduces the car requirements to the rungs where the stars rise, and each
 * entry left becomes a row.
 */
#include "ui/daily/event_requirements.h"

#include "engine/uikit/localisation/texts.h"
#include "game/data/cars/car_data.h"
#include "game/data/levels.h"
#include "game/live_events/live_events_manager.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

constexpr const char* kStarRowTemplate = "DailyEventStars";

}  // namespace

DESCRIBE(DailyEventInfoEntryRequirementsGroup, Component) {
    FIELDS(m_entryCostGroup, m_entryCostIcon, m_entryCostLabel, m_freeEntryGroup, m_criteriaLabel,
           m_levelLabel);
}
DESCRIBE(DailyEventInfoFuelRequirementsGroup, Component) {
    FIELDS(m_fuelCostGroup, m_fuelCostLabel, m_noFuelRequiredGroup);
}
DESCRIBE(DailyEventInfoFusionRequirementElement, Component) { FIELDS(m_rungLabel, m_rungStars); }
DESCRIBE(DailyEventInfoFusionRequirementsGroup, Component) { FIELDS(m_fusionRequirements); }

void DailyEventInfoEntryRequirementsGroup::RefreshData(const EventBase& event) {
    // Cash wins when both prices are set: cashCost 500 with goldCost 20 shows 500 in cash, while
    // cashCost 0 with goldCost 20 shows 20 in gold. With neither, the cost is below 1 and the free
    // entry group shows.
    const Currency::Type currency = event.cashCost >= 1 ? Currency::Type::Cash : Currency::Type::Gold;
    const int32_t cost = event.cashCost >= 1 ? event.cashCost : event.goldCost;
    SetActive(m_entryCostGroup, cost >= 1);
    SetActive(m_freeEntryGroup, cost < 1);
    SetSprite(m_entryCostIcon, SpritesPalette::GetCurrencySprite(currency));
    SetText(m_entryCostLabel, FormatAmount(cost));

    // The first condition alone decides whether there are criteria. No criteria, an empty list, a
    // null first entry or the type None hides the label without an error.
    const bool hasCriteria =
        event.entryCriteria && !event.entryCriteria->conditions.IsEmpty() &&
        event.entryCriteria->conditions.First() &&
        event.entryCriteria->conditions.First()->type != LiveEventEntryCriteriaType::None;
    const std::string sentence = hasCriteria ? CriteriaLabelBuilder::Build(*event.entryCriteria) : "";
    if (hasCriteria && sentence.empty())
        Debug::LogError("DailyEventInfoEntryRequirementsGroup:RefreshData - no criteria label built for {0}",
                        event.name.value_or(""));
    SetActive(m_criteriaLabel, !sentence.empty());
    SetText(m_criteriaLabel, sentence);

    // A range from 1 to the highest level shuts nobody out, so it stays hidden.
    SetActive(m_levelLabel, event.minPlayerLevel > 1 || event.maxPlayerLevel < Levelling::GetMaxLevel());
    SetText(m_levelLabel,
            LocaliseFormat(Key::DAILY_EVENT_INFO_LEVEL_LABEL, event.minPlayerLevel, event.maxPlayerLevel));
}

void DailyEventInfoFuelRequirementsGroup::RefreshData(const Shared<EventBase>& event) {
    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(event);
    const int32_t cost = manager ? manager->GetFuelCost(event) : 0;
    SetActive(m_fuelCostGroup, cost > 0);
    SetActive(m_noFuelRequiredGroup, cost <= 0);
    SetText(m_fuelCostLabel, LocaliseFormat(Key::DAILY_EVENT_INFO_FUEL_REQUIREMENTS_SOME, cost));
}

// ---------------------------------------------------------------- a ladder's stars

void DailyEventInfoFusionRequirementElement::RefreshData(int rung, int stars) {
    const bool isNeeded = rung != 0 && stars >= 1;
    SetText(m_rungLabel, isNeeded ? LocaliseFormat(Key::DAILY_EVENT_INFO_FUSION_RUNG, rung)
                                  : Localise(Key::DAILY_EVENT_INFO_FUSION_NONE));
    for (size_t i = 0; i < m_rungStars.size(); ++i)
        SetVisible(m_rungStars[i], isNeeded && static_cast<int>(i) < stars);
}

std::vector<DailyEventInfoFusionRequirementsGroup::FusionRequirementData>
DailyEventInfoFusionRequirementsGroup::RequirementsOf(const LadderEvent& ladder) {
    using Type = LiveEventEntryCriteriaType;
    // A minimum gives its number, or 0 if the text can't be parsed; a car model gives the stars of
    // the car with that GUID. An empty value, an unknown car or another type gives nothing, and
    // the requirement is skipped.
    const auto starsOf = [](const CarRequirement& requirement) -> std::optional<int> {
        const std::string value = requirement.restrictionValue.value_or("");
        if (value.empty()) return std::nullopt;
        if (requirement.restrictionType == Type::MinStars) return ParseWholeNumber(value).value_or(0);
        const auto id = requirement.restrictionType == Type::CarModel ? Guid::Parse(value) : std::nullopt;
        const Shared<CarData> car = id ? CarDatabase::GetByGUID(*id) : nullptr;
        return car ? std::optional(car->Stars) : std::nullopt;
    };
    std::vector<FusionRequirementData> requirements;
    int level = 0;
    for (const Shared<CarRequirement>& requirement : ladder.carRequirements) {
        const std::optional<int> stars = requirement ? starsOf(*requirement) : std::nullopt;
        // Index 0 sets the starting level without a row of its own; later entries count only if
        // they top the level so far. Stars 2, 2 and 4 at indices 0, 1 and 2 leave one row, rung 3
        // with 4 stars, as rungs are shown counting from 1. This relies on the list being in rung
        // order.
        if (!stars || (requirement->rungIndex != 0 && *stars <= level)) continue;
        level = *stars;
        if (requirement->rungIndex != 0) requirements.push_back({requirement->rungIndex + 1, level});
    }
    // The default entry has rung 0 and 0 stars, which the row shows as its text for none.
    if (requirements.empty()) requirements.emplace_back();
    return requirements;
}

void DailyEventInfoFusionRequirementsGroup::RefreshData(const LadderEvent& ladder) {
    FillRows<DailyEventInfoFusionRequirementElement>(
        m_fusionRequirements, kStarRowTemplate, RequirementsOf(ladder),
        [](DailyEventInfoFusionRequirementElement& row, const FusionRequirementData& requirement) {
            row.RefreshData(requirement.Rung, requirement.Stars);
        });
}

}  // namespace torvex::game

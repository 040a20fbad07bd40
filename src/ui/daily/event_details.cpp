#include "ui/daily/event_details.h"

#include "core/letter_case.h"
#include "core/time_text.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/widgets/screen_image_loader.h"
#include "game/data/cars/car_data.h"
#include "game/data/levels.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/item_icons.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

constexpr const char* kStarRowTemplate = "DailyEventStars";
constexpr const char* kPrizeRowTemplate = "DailyEventPrize";

void ShowMoment(const Ref<Label>& label, Key text, DateTime moment) {
    const DateTime local = ToLocalTime(moment);
    const std::string culture = Game::DefaultSystemCulture();
    SetText(label,
            LocaliseFormat(text, ToCultureLongString(local, culture), ToCultureTimeString(local, culture)));
}

}  // namespace

DESCRIBE(DailyEventInfoDateAndTimeGroup, Component) {
    FIELDS(m_eventAppearsLabel, m_eventBeginsLabel, m_finalRegistrationLabel, m_eventEndsLabel);
}
DESCRIBE(DailyEventInfoTicketsGroup, Component) {
    FIELDS(m_maxTicketsLabel, m_refillCostGroup, m_refillCostLabel, m_noRefillGroup, m_regenTimeGroup,
           m_regenTimeLabel, m_noRegenGroup);
}
DESCRIBE(DailyEventInfoEntryRequirementsGroup, Component) {
    FIELDS(m_entryCostGroup, m_entryCostIcon, m_entryCostLabel, m_freeEntryGroup, m_criteriaLabel,
           m_levelLabel);
}
DESCRIBE(DailyEventInfoFuelRequirementsGroup, Component) {
    FIELDS(m_fuelCostGroup, m_fuelCostLabel, m_noFuelRequiredGroup);
}
DESCRIBE(DailyEventInfoFusionRequirementElement, Component) { FIELDS(m_rungLabel, m_rungStars); }
DESCRIBE(DailyEventInfoFusionRequirementsGroup, Component) { FIELDS(m_fusionRequirements); }
DESCRIBE(DailyEventInfoPossiblePrizeElement, Component) {
    FIELDS(m_icon, m_label, m_customisationIcon, m_customisationLabel);
}
DESCRIBE(DailyEventInfoPossiblePrizesGroup, Component) { FIELDS(m_possiblePrizes); }
DESCRIBE(DailyEventInfoElement, Component) {
    FIELDS(m_banner, m_eventTypePanel, m_name, m_description, m_tierClassIcon, m_dateAndTimeGroup,
           m_ticketsGroup, m_entryRequirementsGroup, m_entryFuelRequirementsGroup, m_fusionRequirementsGroup,
           m_possiblePrizesGroup, m_scrollRect);
}

// ---------------------------------------------------------------- the page

void DailyEventInfoElement::RefreshData(const Shared<EventBase>& event) {
    m_liveEvent = event;
    if (!event)
        return Debug::LogError("DailyEventInfoElement:RefreshData - expected to receive a valid EventBase.");

    LoadPicture(m_banner, BannerOf(*event), ScreenImageFlags::Event);
    if (m_eventTypePanel) m_eventTypePanel->Refresh(event);
    SetText(m_name, ToUpper(event->name.value_or("")));
    SetText(m_description, event->description.value_or(""));
    ShowTierOrClass(m_tierClassIcon, *event);

    if (m_dateAndTimeGroup) m_dateAndTimeGroup->RefreshData(event);
    if (m_ticketsGroup) m_ticketsGroup->RefreshData(*event);
    if (m_entryRequirementsGroup) m_entryRequirementsGroup->RefreshData(*event);
    if (m_entryFuelRequirementsGroup) m_entryFuelRequirementsGroup->RefreshData(event);
    const auto ladder = event.As<LadderEvent>();
    SetActive(m_fusionRequirementsGroup, ladder != nullptr);
    if (m_fusionRequirementsGroup && ladder) m_fusionRequirementsGroup->RefreshData(*ladder);
    if (m_possiblePrizesGroup) m_possiblePrizesGroup->RefreshData(event);
    if (m_scrollRect) m_scrollRect->ScrollTo(0);
}

std::string DailyEventInfoElement::BannerOf(const EventBase& event) {
    const char* kind = event.eventType == LiveEventType::PvG         ? "PvG"
                       : event.eventType == LiveEventType::Milestone ? "Milestone"
                                                                     : "PvE";
    if (event.carClass == CarClass::Road)
        return Format("Event_Info_Banner_Road_Tier_0{0}_{1}", event.tier, kind);
    return Format("Event_Info_Banner_Class_{0}_{1}", NameOf(event.carClass), kind);
}

// ---------------------------------------------------------------- when, and how often

void DailyEventInfoDateAndTimeGroup::RefreshData(const Shared<EventBase>& event) {
    ShowMoment(m_eventAppearsLabel, Key::DAILY_EVENT_INFO_EVENT_APPEARS_ON, event->startDate);
    ShowMoment(m_eventBeginsLabel, Key::DAILY_EVENT_INFO_EVENT_BEGINS_ON, event->registrationStartDateTime);
    ShowMoment(m_finalRegistrationLabel, Key::DAILY_EVENT_INFO_FINAL_REGISTRATION_ON,
               event->registrationEndDateTime);
    ShowMoment(m_eventEndsLabel, Key::DAILY_EVENT_INFO_EVENT_ENDS_ON, event->endDate);
    SetActive(m_eventEndsLabel,
              event.As<PvGEvent>() || event.As<MilestoneEvent>());  // a ladder's depends on the entry
}

void DailyEventInfoTicketsGroup::RefreshData(const EventBase& event) {
    SetText(m_maxTicketsLabel, Format("x{0}", event.maxTickets));
    SetActive(m_refillCostGroup, !event.disableTicketRefill);
    SetActive(m_noRefillGroup, event.disableTicketRefill);
    SetText(m_refillCostLabel, std::to_string(event.ticketRefillGoldCost));
    SetActive(m_regenTimeGroup, !event.disableTicketRegen);
    SetActive(m_noRegenGroup, event.disableTicketRegen);
    SetText(m_regenTimeLabel, Format("{0} {1}{2}", Localise(Key::LIVE_EVENT_PLUS_ONE_TICKET_TITLE),
                                     event.ticketRegenerationTime / 60'000, Localise(Key::TIME_MINUTE)));
}

// ---------------------------------------------------------------- who may race, and for what

void DailyEventInfoEntryRequirementsGroup::RefreshData(const EventBase& event) {
    const Currency::Type currency = event.cashCost >= 1 ? Currency::Type::Cash : Currency::Type::Gold;
    const int32_t cost = event.cashCost >= 1 ? event.cashCost : event.goldCost;
    SetActive(m_entryCostGroup, cost >= 1);
    SetActive(m_freeEntryGroup, cost < 1);
    SetSprite(m_entryCostIcon, SpritesPalette::GetCurrencySprite(currency));
    SetText(m_entryCostLabel, std::to_string(cost));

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
        if (!stars || (requirement->rungIndex != 0 && *stars <= level)) continue;
        level = *stars;
        if (requirement->rungIndex != 0) requirements.push_back({requirement->rungIndex + 1, level});
    }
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

// ---------------------------------------------------------------- the prizes

namespace {

// Whatever differs only in what the page doesn't show is one prize.
const RewardAggregatorSettings& PrizeSettings() {
    static const RewardAggregatorSettings settings = [] {
        using enum RewardType;
        const auto category = std::make_shared<RewardItemDataCategoryEquality>();
        const auto maker = std::make_shared<RewardItemDataManufacturerEquality>();
        RewardAggregatorSettings made(true);
        made.RegisterEqualityComparator(Augment, std::make_shared<RewardItemDataEqualityComparators>(
                                                     std::vector<RewardComparator>{category, maker}));
        made.RegisterEqualityComparator(Resource, category);
        made.RegisterEqualityComparator(FusionCredits, maker);
        return made.RegisterEqualityComparator(std::make_shared<RewardItemDataIdEquality>(),
                                               {Car, Customisation});
    }();
    return settings;
}

std::string AugmentLabel(const RewardItemData& reward) {
    static constexpr Key kRarities[] = {Key::AUGMENT_COMMON, Key::AUGMENT_UNCOMMON, Key::AUGMENT_RARE,
                                        Key::AUGMENT_EPIC, Key::AUGMENT_LEGENDARY};
    if (reward.m_category < 1 || reward.m_category > std::ssize(kRarities)) {
        Debug::LogError(
            "DailyEventInfoPossiblePrizeElement:RefreshIconLabel - unsupported augment reward category: {0}",
            reward.m_category);
        return "";
    }
    const std::string& rarity = Localise(kRarities[reward.m_category - 1]);
    return reward.m_manufacturer == Manufacturer::None
               ? rarity
               : Format("{0} {1}", NameOf(reward.m_manufacturer), rarity);
}

std::string LabelOf(const RewardItemData& reward) {
    switch (reward.m_type) {
        case RewardType::Cash: return Localise(Key::OFFER_CASH);
        case RewardType::Gold: return Localise(Key::OFFER_GOLD);
        case RewardType::XP: return "XP";
        case RewardType::Resource: return LocaliseFormat(Key::RESOURCE_NAME_GENERIC, reward.m_category + 1);
        case RewardType::Car:
            if (const Shared<CarData> car = CarDatabase::GetByGUID(reward.m_id))
                return car->DisplayNameWithStars();
            Debug::LogError("DailyEventInfoPossiblePrizeElement:RefreshIconLabel - unknown car for GUID {0}",
                            reward.m_id);
            return "";
        case RewardType::Augment: return AugmentLabel(reward);
        case RewardType::FusionCredits:
            if (reward.m_manufacturer != Manufacturer::None)
                return LocaliseFormat(Key::OFFER_FUSION_CREDIT, NameOf(reward.m_manufacturer));
            Debug::LogError(
                "DailyEventInfoPossiblePrizeElement:RefreshIconLabel - unknown Manufacturer for fusion "
                "credits label.");
            return "";
        case RewardType::GoldKeys: return Localise(Key::OFFER_KEYS_GOLD);
        case RewardType::SilverKeys: return Localise(Key::OFFER_KEYS_SILVER);
        case RewardType::BronzeKeys: return Localise(Key::OFFER_KEYS_BRONZE);
        case RewardType::ClubPoints: return Localise(Key::CLUB_POINTS_LABEL);
        case RewardType::ResourceKeys: return Localise(Key::OFFER_RESOURCE_KEYS);
        case RewardType::FusionKeys: return Localise(Key::OFFER_FUSION_KEYS);
        case RewardType::CustomisationCredits:
            return Localise(Key::DAILY_EVENT_INFO_CUSTOMISATION_CREDIT_PRIZE);
        default:
            Debug::LogError(
                "DailyEventInfoPossiblePrizeElement:RefreshIconLabel - unsupported reward type: {0}",
                NameOf(reward.m_type));
            return "";
    }
}

std::string IconOf(const RewardItemData& reward) {
    if (reward.m_type == RewardType::FusionCredits)
        return reward.m_manufacturer == Manufacturer::None
                   ? ""
                   : Format("FusionCredit_{0}", NameOf(reward.m_manufacturer));
    if (reward.m_type != RewardType::Car) return Format("DailyEventInfo_{0}", NameOf(reward.m_type));
    const Shared<CarData> car = CarDatabase::GetByGUID(reward.m_id);
    return car ? car->ImageName + "_Thumb" : "";
}

std::string LabelOf(const CustomisationItemInfo& item) {
    static constexpr Key kFinishes[] = {
        Key::DAILY_EVENT_INFO_PRIZE_COLOUR_SOLID,   Key::DAILY_EVENT_INFO_PRIZE_COLOUR_PEARLESCENT,
        Key::DAILY_EVENT_INFO_PRIZE_COLOUR_MATT,    Key::DAILY_EVENT_INFO_PRIZE_COLOUR_METALLIC,
        Key::DAILY_EVENT_INFO_PRIZE_COLOUR_SPECIAL, Key::DAILY_EVENT_INFO_PRIZE_COLOUR_FOIL,
        Key::DAILY_EVENT_INFO_PRIZE_COLOUR_CARBON};
    const std::string car = item.CarData ? item.CarData->DisplayName : "",
                      kind = Localise(item.OfferCustomizationTypeKey);
    if (item.CustomizationType == CustomisationItemInfo::CustomisationType::Decal)
        return Format("{0} {1}", car, kind);
    const auto finish = static_cast<int>(item.PreviewColorCategory);
    return finish < 0 || finish >= std::ssize(kFinishes) ? "" : LocaliseFormat(kFinishes[finish], car, kind);
}

}  // namespace

void DailyEventInfoPossiblePrizeElement::RefreshData(const RewardItemData& reward, bool showAmount) {
    const bool isCustomisation = reward.m_type == RewardType::Customisation;
    SetActive(m_icon, !isCustomisation);
    SetActive(m_label, !isCustomisation);
    SetActive(m_customisationIcon, isCustomisation);
    SetActive(m_customisationLabel, isCustomisation);
    if (isCustomisation) return RefreshCustomisation(reward);

    RefreshIcon(reward);
    std::string label = LabelOf(reward);
    if (label.empty()) label = "UNKNOWN";
    if (showAmount && reward.m_value0 > 0) label += Format(" (x{0})", reward.ValueString());
    SetText(m_label, label);
}

void DailyEventInfoPossiblePrizeElement::RefreshCustomisation(const RewardItemData& reward) {
    const CustomisationItemInfo item(reward.m_stringId);
    if (m_customisationIcon) m_customisationIcon->RefreshData(&item);
    SetText(m_customisationLabel, LabelOf(item));
}

void DailyEventInfoPossiblePrizeElement::RefreshIcon(const RewardItemData& reward) {
    if (reward.m_type == RewardType::Augment) {
        if (const auto loader = m_icon ? m_icon->Find<ScreenImageLoader>() : nullptr)
            loader->DeregisterAndClear();
        SetTint(m_icon, Colour::kWhite);
        return SetSprite(m_icon, SpritesPalette::GetAugmentSprite(std::clamp(reward.m_category, 1, 5)));
    }
    if (const std::string name = IconOf(reward); !name.empty())
        return LoadPicture(m_icon, name, ScreenImageFlags::Event);
    Debug::LogError(
        "DailyEventInfoPossiblePrizeElement:RefreshIcon - unable to determine icon for reward type {0}",
        NameOf(reward.m_type));
}

// Amounts always come in this order, whatever an event names first.
void DailyEventInfoPossiblePrizesGroup::ResetPrizes() {
    RewardItemData::Items& prizes = m_possiblePrizeRewardItems;
    if (!prizes.Exists()) {
        prizes = RewardItemData::Items::New();
        using enum RewardType;
        for (const RewardType type : {Cash, Gold, BronzeKeys, SilverKeys, GoldKeys, ClubPoints, XP,
                                      FusionKeys, ResourceKeys, CustomisationCredits})
            prizes.Add(Make<RewardItemData>(type, 0));
        for (const auto& [name, number] : DescribeEnum(Manufacturer()).Members())
            if (const auto maker = static_cast<Manufacturer>(number); maker != Manufacturer::None)
                prizes.Add(Make<RewardItemData>(FusionCredits, maker, 0));
        m_numPredefinedPossiblePrizeRewardItems = prizes.Count();
    }
    while (prizes.Count() > m_numPredefinedPossiblePrizeRewardItems) prizes.RemoveAt(prizes.Count() - 1);
    for (const Shared<RewardItemData>& prize : prizes) prize->ResetValue();
}

void DailyEventInfoPossiblePrizesGroup::RefreshData(const Shared<EventBase>& event) {
    ResetPrizes();
    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(event);
    if (const auto ghosts = event.As<PvGEvent>())
        Game::PVGEventManager()->AggregateAllRewardBands(ghosts, m_possiblePrizeRewardItems, PrizeSettings());
    else if (manager && manager->RewardAggregator())
        manager->RewardAggregator()->Aggregate(event, m_possiblePrizeRewardItems, PrizeSettings());

    std::vector<Shared<RewardItemData>> prizes;
    std::ranges::copy_if(m_possiblePrizeRewardItems, std::back_inserter(prizes),
                         [](const auto& prize) { return prize->m_value0 > 0; });
    const bool showAmounts =
        event->eventType == LiveEventType::Ladder || event->eventType == LiveEventType::Milestone;
    FillRows<DailyEventInfoPossiblePrizeElement>(
        m_possiblePrizes, kPrizeRowTemplate, prizes,
        [=](DailyEventInfoPossiblePrizeElement& row, const Shared<RewardItemData>& prize) {
            row.RefreshData(*prize, showAmounts);
        });
}

}  // namespace torvex::game

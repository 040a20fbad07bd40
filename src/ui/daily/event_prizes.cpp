/*
 * Works out what a live event can give and shows it as rows. The group keeps one list between
 * events: it clears the amounts, lets the event's aggregator add its rewards, and makes a row of
 * each prize whose amount is above zero. The comparators decide which rewards fall together into
 * one entry, and the list's order is the order of the rows. Each row then chooses its label and
 * icon by the reward's type, with a separate pair of widgets for customisations.
 */
#include "ui/daily/event_prizes.h"

#include "engine/uikit/localisation/texts.h"
#include "game/data/cars/car_data.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/opponent_names.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/item_icons.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

constexpr const char* kPrizeRowTemplate = "DailyEventPrize";

// Whatever differs only in what the page doesn't show is one prize.
const RewardAggregatorSettings& PrizeSettings() {
    // Built on the first call and shared by all events after that.
    static const RewardAggregatorSettings settings = [] {
        using enum RewardType;
        const auto category = std::make_shared<RewardItemDataCategoryEquality>();
        const auto maker = std::make_shared<RewardItemDataManufacturerEquality>();
        RewardAggregatorSettings made(true);
        // An augment's label depends on both its category and its maker, so both take part in the
        // comparison. Anything a label starts to show should be compared here too, or different
        // prizes would share one row.
        made.RegisterEqualityComparator(Augment, std::make_shared<RewardItemDataEqualityComparators>(
                                                     std::vector<RewardComparator>{category, maker}));
        made.RegisterEqualityComparator(Resource, category);
        // Compared by maker, credits can fall together with the entry that ResetPrizes makes for
        // each manufacturer.
        made.RegisterEqualityComparator(FusionCredits, maker);
        return made.RegisterEqualityComparator(std::make_shared<RewardItemDataIdEquality>(),
                                               {Car, Customisation});
    }();
    return settings;
}

// Empty when there is no name to give, which is logged here. RefreshData passes the result through
// NameOrUnknown before it shows it.
std::string LabelOf(const RewardItemData& reward) {
    switch (reward.m_type) {
        case RewardType::Cash: return Localise(Key::OFFER_CASH);
        case RewardType::Gold: return Localise(Key::OFFER_GOLD);
        case RewardType::XP: return "XP";
        case RewardType::Resource: return LocaliseFormat(Key::RESOURCE_NAME_GENERIC, reward.m_category);
        case RewardType::Car:
            // An unknown car falls through to the log below instead of being dereferenced.
            if (const Shared<CarData> car = CarDatabase::GetByGUID(reward.m_id))
                return car->DisplayNameWithStars();
            Debug::LogError("DailyEventInfoPossiblePrizeElement:RefreshIconLabel - unknown car for GUID {0}",
                            reward.m_id);
            return "";
        case RewardType::Augment:
            if (const std::string name = RarityNameOf(reward.m_category, reward.m_manufacturer);
                !name.empty())
                return name;
            Debug::LogError(
                "DailyEventInfoPossiblePrizeElement:RefreshIconLabel - unsupported augment reward category: "
                "{0}",
                reward.m_category);
            return "";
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
        // Customisations have no case here because RefreshData sends them to RefreshCustomisation
        // first.
        default:
            Debug::LogError(
                "DailyEventInfoPossiblePrizeElement:RefreshIconLabel - unsupported reward type: {0}",
                NameOf(reward.m_type));
            return "";
    }
}

// The names are built from enum names, so Gold becomes "DailyEventInfo_Gold", and renaming a value
// changes the picture asked for. An empty result, for an unknown car or credits without a maker,
// tells RefreshIcon that there is none.
std::string IconOf(const RewardItemData& reward) {
    if (reward.m_type == RewardType::FusionCredits)
        return reward.m_manufacturer == Manufacturer::None
                   ? ""
                   : Format("FusionCredit_{0}", NameOf(reward.m_manufacturer));
    if (reward.m_type != RewardType::Car) return Format("DailyEventInfo_{0}", NameOf(reward.m_type));
    const Shared<CarData> car = CarDatabase::GetByGUID(reward.m_id);
    return car ? car->ImageName + "_Thumb" : "";
}

}  // namespace

DESCRIBE(DailyEventInfoPossiblePrizeElement, Component) {
    FIELDS(m_icon, m_label, m_customisationIcon, m_customisationLabel);
}
DESCRIBE(DailyEventInfoPossiblePrizesGroup, Component) { FIELDS(m_possiblePrizes); }

void DailyEventInfoPossiblePrizeElement::RefreshData(const RewardItemData& reward, bool showAmount) {
    const bool isCustomisation = reward.m_type == RewardType::Customisation;
    // All four are set each time, so a row that showed the other sort of prize before turns over
    // completely.
    SetActive(m_icon, !isCustomisation);
    SetActive(m_label, !isCustomisation);
    SetActive(m_customisationIcon, isCustomisation);
    SetActive(m_customisationLabel, isCustomisation);
    if (isCustomisation) return RefreshCustomisation(reward);

    RefreshIcon(reward);
    std::string label = NameOrUnknown(LabelOf(reward));
    // An amount of 500 adds " (x500)" to the name. Zero adds nothing, even where amounts are
    // shown.
    if (showAmount && reward.m_value0 > 0) label += Format(" (x{0})", LocaliseNumber(reward.ValueString()));
    SetText(m_label, label);
}

void DailyEventInfoPossiblePrizeElement::RefreshCustomisation(const RewardItemData& reward) {
    const CustomisationItemInfo item(reward.m_stringId);
    // The item lives only until this function returns, so the widget must not keep the pointer.
    if (m_customisationIcon) m_customisationIcon->RefreshData(&item);
    SetText(m_customisationLabel, DisplayNameOf(item));
}

void DailyEventInfoPossiblePrizeElement::RefreshIcon(const RewardItemData& reward) {
    // Augment pictures come from the palette and not by name. The category is forced into 1 to 5,
    // so 0 takes the first sprite and 7 the fifth.
    if (reward.m_type == RewardType::Augment)
        return ReplacePicture(m_icon, SpritesPalette::GetAugmentSprite(std::clamp(reward.m_category, 1, 5)));
    // Without a name the icon isn't touched, and only the log tells of it.
    if (const std::string name = IconOf(reward); !name.empty())
        return LoadPicture(m_icon, name, ScreenImageFlags::Event);
    Debug::LogError(
        "DailyEventInfoPossiblePrizeElement:RefreshIcon - unable to determine icon for reward type {0}",
        NameOf(reward.m_type));
}

// Amounts always come in this order, whatever an event names first.
void DailyEventInfoPossiblePrizesGroup::ResetPrizes() {
    // Leaves the list with just its fixed entries, all without an amount. It has to run before the
    // rewards are added, or the last event's prizes would count towards this one.
    RewardItemData::Items& prizes = m_possiblePrizeRewardItems;
    if (!prizes.Exists()) {
        prizes = RewardItemData::Items::New();
        using enum RewardType;
        // These start at 0 and hold their places: if an event names gold before cash, cash still
        // comes first. A kind that isn't won stays at 0 and gets no row.
        for (const RewardType type : {Cash, Gold, BronzeKeys, SilverKeys, GoldKeys, ClubPoints, XP,
                                      FusionKeys, ResourceKeys, CustomisationCredits})
            prizes.Add(Make<RewardItemData>(type, 0));
        for (const auto& [name, number] : DescribeEnum(Manufacturer()).Members())
            if (const auto maker = static_cast<Manufacturer>(number); maker != Manufacturer::None)
                prizes.Add(Make<RewardItemData>(FusionCredits, maker, 0));
        // Marks where the fixed entries end. What lies behind was added for an earlier event, such
        // as its cars, and the loop below takes it off from the back.
        m_numPredefinedPossiblePrizeRewardItems = prizes.Count();
    }
    while (prizes.Count() > m_numPredefinedPossiblePrizeRewardItems) prizes.RemoveAt(prizes.Count() - 1);
    // The fixed entries are kept as objects and lose only their amounts.
    for (const Shared<RewardItemData>& prize : prizes) prize->ResetValue();
}

void DailyEventInfoPossiblePrizesGroup::RefreshData(const Shared<EventBase>& event) {
    ResetPrizes();
    // May be null, and may have no aggregator; the list then stays at zero and no rows are made.
    // PvG events don't depend on it, as their own manager adds up the reward bands.
    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(event);
    if (const auto ghosts = event.As<PvGEvent>())
        Game::PVGEventManager()->AggregateAllRewardBands(ghosts, m_possiblePrizeRewardItems, PrizeSettings());
    else if (manager && manager->RewardAggregator())
        manager->RewardAggregator()->Aggregate(event, m_possiblePrizeRewardItems, PrizeSettings());

    std::vector<Shared<RewardItemData>> prizes;
    // Drops the fixed entries that this event left at zero and keeps the order of the rest. If
    // only gold was raised, one row remains of the whole fixed list.
    std::ranges::copy_if(m_possiblePrizeRewardItems, std::back_inserter(prizes),
                         [](const auto& prize) { return prize->m_value0 > 0; });
    // Other events show which kinds of prize there are, but not how much.
    const bool showAmounts =
        event->eventType == LiveEventType::Ladder || event->eventType == LiveEventType::Milestone;
    FillRows<DailyEventInfoPossiblePrizeElement>(
        m_possiblePrizes, kPrizeRowTemplate, prizes,
        [=](DailyEventInfoPossiblePrizeElement& row, const Shared<RewardItemData>& prize) {
            row.RefreshData(*prize, showAmounts);
        });
}

}  // namespace torvex::game

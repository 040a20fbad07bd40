// When the week's events run, how they look, and what is special about them in some weeks.
#include "backend/rules/event_rows.h"
#include "backend/rules/live_criteria.h"
#include "core/time_text.h"

namespace torvex::backend {
namespace {

using namespace game;

// ---------------------------------------------------------------- looks

// What its logo is made of: a plate in the colour of its kind, and a symbol on it.
void Dress(EventBase& event) {
    struct Look {
        LiveEventType type;
        const char* symbol;
        Colour colour;
    };
    // A kind that isn't listed here keeps the images it has.
    static const Look kLooks[] = {{LiveEventType::Ladder, "Event_middle_01", {1, 0.353f, 0.212f}},
                                  {LiveEventType::PvG, "Event_middle_03", {0.2f, 0.647f, 1}},
                                  {LiveEventType::Milestone, "Event_middle_04", {0.094f, 0.78f, 0.6f}},
                                  {LiveEventType::Smash, "Event_middle_05", {0.76f, 0.29f, 1}}};
    for (const Look& look : kLooks) {
        if (look.type != event.eventType) continue;
        event.backImage = "Event_backing_01";
        event.middleImage = look.symbol;
        event.backImageColour = Make<ColorDto>(look.colour);
    }
}

// In the event hub it has a view of where it takes place, and its tier: several of one class have the same name. Smash
// events bring their view, since they are held everywhere.
void DressForHub(EventBase& event) {
    // Only Road has a view for each tier: tier 3 gives "EventHub_Road_Tier_03". The 0 is fixed
    // text, so the number fits tiers of one digit.
    if (!event.eventHubBackImage)
        event.eventHubBackImage = event.carClass == CarClass::Road
                                      ? Format("EventHub_Road_Tier_0{0}", event.tier)
                                      : Format("EventHub_Class_{0}", NameOf(event.carClass));
    event.eventHubFrontImageType = EventForegroundImageType::Tier;
    event.eventHubFrontImageValue = std::to_string(event.tier);
}

// ---------------------------------------------------------------- special weeks

// What is special about an event in one week of every eight. Empty cells leave it as it is.
struct SpecialRow {
    // A member left at its default counts as an empty cell, which is how AddSpecials tells what to
    // take over.
    REGISTERED_VALUE(SpecialRow)
    int32_t week = 0;   // from 1
    std::string event;  // the beginning of its name
    std::string name, description, entrycriteria;
    int32_t maxTickets = 0, cashCost = 0, minPlayerLevel = 0, maxPlayerLevel = 0;
    EventNodeAnimationType animationType = EventNodeAnimationType::None;
    bool focusOnMap = false, disableTicketRegen = false, disableTicketRefill = false;
};
DESCRIBE_VALUE(SpecialRow) {
    MEMBER_KEYS(week, event, name, description, entrycriteria, maxTickets, cashCost, minPlayerLevel,
                maxPlayerLevel, animationType);
    MEMBER_KEYS(focusOnMap, disableTicketRegen, disableTicketRefill);
}

// The first row that fits the week and the event's name wins; null means an ordinary week. The
// pointer leads into the rows of tables and is good only as long as they are.
const SpecialRow* SpecialOf(const Tables& tables, const std::string& event, const Window& window) {
    constexpr int kWeeks = 8;
    // Goes by the week in which the run starts, not by the present time, so an event that lasts
    // into the next week stays as it began.
    const int64_t days = RepeatingWindow(7, window.start).start.Ticks() / SingleDay.Ticks();
    // Whole weeks, counted round from 1 to 8: 70 days are 10 weeks, 10 % 8 is 2, so it is week 3.
    const int64_t week = days / 7 % kWeeks + 1;
    for (const SpecialRow& row : tables.Rows<SpecialRow>("EventSpecials"))
        if (row.week == week && event.starts_with(row.event)) return &row;
    return nullptr;
}

void AddSpecials(const SpecialRow& special, EventBase& event) {
    // Takes a value only if it differs from the default of its type. A special can therefore lower
    // a cost to 1 but not to 0.
    const auto take = [](auto& value, const auto& given) {
        if (given != std::decay_t<decltype(given)>()) value = given;
    };
    take(event.name, special.name);
    take(event.description, special.description);
    take(event.maxTickets, special.maxTickets);
    take(event.cashCost, special.cashCost);
    take(event.minPlayerLevel, special.minPlayerLevel);
    take(event.maxPlayerLevel, special.maxPlayerLevel);
    take(event.animationType, special.animationType);
    // Can only switch this on, while the two flags below are overwritten even by false.
    event.focusOnMap |= special.focusOnMap;
    event.disableTicketRegen = special.disableTicketRegen;
    event.disableTicketRefill = special.disableTicketRefill;
}

// ---------------------------------------------------------------- ids

// The same when its hours change.
Guid IdOfRun(const std::string& name, const Window& window) {
    // Two runs of the same name that start in the same seven days would get the same id, so the
    // calendar may hold only one.
    return IdOf(name, RepeatingWindow(7, window.start).start);
}

// Reads just the one column that the sheets of all kinds of events have in common.
struct EventNameRow {
    REGISTERED_VALUE(EventNameRow)
    static constexpr bool kMayBeEmpty = true;
    std::string event;
};
DESCRIBE_VALUE(EventNameRow) { MEMBER_KEYS(event); }

}  // namespace

// An id can't be turned back into a name, so this works out the former id of each event in the
// calendar for the time of the entry and compares. A match gives the id by the week's start.
Guid PresentIdOf(const Tables& tables, const Guid& formerId, DateTime entered) {
    for (const char* sheet : {"LadderEvents", "PvGEvents", "MilestoneEvents", "SmashEvents"})
        for (const EventNameRow& row : tables.Rows<EventNameRow>(sheet))
            for (const WeekRow& week : tables.Rows<WeekRow>("EventWeek")) {
                if (!week.Names(row.event)) continue;
                // Latest, so that an entry time after the end of a run still leads to that run.
                const auto window = week.WindowOf(entered, Runs::Latest);
                if (window && IdOf(row.event, window->start) == formerId) return IdOfRun(row.event, *window);
            }
    return {};
}

// ---------------------------------------------------------------- the week

DESCRIBE_VALUE(WeekRow) {
    MEMBER_KEYS(eventType, events, startDay, startHour, lengthHours, registrationClosesHoursBeforeEnd);
}

// Gives the latest run of this calendar row as of now, or nothing if runs doesn't want it. A run
// is over at the very moment of its end, and one that began exactly at runs.after is not new.
// ComingEvents relies on the latter to avoid listing a run twice, as each of its steps begins
// where the last one ended.
std::optional<EventWindow> WeekRow::WindowOf(DateTime now, const Runs& runs) const {
    const Window window = LatestWeeklyRun(startDay, startHour, lengthHours, now);
    if ((runs.kind == Runs::Now && now >= window.end) || window.start <= runs.after) return std::nullopt;
    // With a length of 48 hours and 2 hours before the end, registration closes 46 hours after the
    // start.
    return EventWindow{window, window.end.AddSeconds(registrationClosesHoursBeforeEnd * -3600.0)};
}

// events is a list of name beginnings with '|' between them. "Smash|Ladder_Road" is cut into
// characters 0 to 4 and 6 to 16, and one fit is enough. An empty piece fits every name, so an
// empty cell names all events.
bool WeekRow::Names(const std::string& event) const {
    for (size_t from = 0; from <= events.size();) {
        // find gives npos for the last piece, which min turns into the end of the text; from then
        // passes the size and ends the loop.
        const size_t to = std::min(events.find('|', from), events.size());
        if (event.starts_with(events.substr(from, to - from))) return true;
        from = to + 1;
    }
    return false;
}

// The order matters: first the row's values, then what is special this week, which replaces them,
// and last Schedule, whose images depend on the tier and class set here.
void FillEvent(EventBase& event, const Tables& tables, LiveEventType type, const EventRow& row,
               const EventWindow& window) {
    event.name = row.name;
    event.description = row.description;
    event.carClass = row.carClass;
    event.tier = row.tier;
    event.slotIndex = Parse<MapSlotIndex>(row.slotIndex);
    event.animationType = EventNodeAnimationType::AnimatedBackground;
    // EntryRuleOf looks at the special week itself, which is why AddSpecials doesn't touch the
    // rule.
    event.entryCriteria = EntryRuleOf(tables, row, window);
    event.maxTickets = row.maxTickets;
    event.ticketRegenerationTime = row.ticketRegenerationTime;
    event.ticketRefillGoldCost = row.ticketRefillGoldCost;
    event.cashCost = row.cashCost;
    event.goldCost = row.goldCost;
    event.minPlayerLevel = row.minPlayerLevel;
    event.maxPlayerLevel = row.maxPlayerLevel;
    event.scheduleNotifications = true;
    // Specials and the id go by row.event, not by the name shown, so a special name doesn't change
    // the id.
    if (const SpecialRow* special = SpecialOf(tables, row.event, window)) AddSpecials(*special, event);
    Schedule(event, type, row.event, window);
}

// A special week's rule replaces the row's own and is then narrowed to the row's tier and class;
// the row's own rule is used as it stands. The result is null if neither names a rule. Each call
// builds a new rule, which AddRungs needs for its rung.
Shared<LiveEventEntryCriteria> EntryRuleOf(const Tables& tables, const EventRow& row, const Window& window) {
    const SpecialRow* special = SpecialOf(tables, row.event, window);
    if (!special || special->entrycriteria.empty()) return CriteriaNamed(tables, row.entrycriteria);
    const auto rule = CriteriaNamed(tables, special->entrycriteria);
    // The name isn't empty here, so CriteriaNamed has either returned a rule or thrown.
    AdmitOnlyTierAndClass(*rule, row.tier, row.carClass);
    return rule;
}

// Needs the event's tier and class to be set, since DressForHub reads them.
void Schedule(EventBase& event, LiveEventType type, const std::string& name, const EventWindow& window) {
    event.id = IdOfRun(name, window);
    event.eventType = type;
    event.startDate = event.registrationStartDateTime = window.start;
    event.endDate = window.end;
    event.registrationEndDateTime = window.registrationEnd;
    // Picks the symbol by eventType, so it must follow the assignment above.
    Dress(event);
    DressForHub(event);
}

}  // namespace torvex::backend

/*
 * Ties the members of live events, their rewards and ladders to the keys they are sent under, and
 * holds the few rules that these records work out themselves. The value of an entry condition
 * arrives as text and is turned into a number or kept as text, by the condition's type, when it is
 * first asked for. An event without a highest level of its own takes it from the table of levels,
 * so that table is consulted whenever an event is constructed.
 */
#include "game/data/events/live_event.h"

#include <charconv>

#include "game/data/levels.h"

namespace torvex::game {

// ---------------------------------------------------------------- who may enter

DESCRIBE(LiveEventEntryCriteriaCondition, Record) { KEYS("type", type, "value", value, "op", op); }
DESCRIBE(LiveEventEntryCriteria, Record) { KEYS("conditions", conditions); }

namespace {

using Type = LiveEventEntryCriteriaType;

// Decides which of the two parsed members a condition fills. A type that isn't listed here has its
// value read as a whole number, so a new type with a textual value has to be added.
bool IsText(Type type) {
    return type == Type::CarModel || type == Type::Customisation || type == Type::Tag ||
           type == Type::CarPrefab || type == Type::CarFamily;
}

}  // namespace

std::optional<int32_t> ParseWholeNumber(const std::string& text) {
    const char* const blanks = " \t\r\n\v\f";
    const size_t first = text.find_first_not_of(blanks);
    // Empty text and text of blanks alone end here; the arithmetic below needs a real first
    // position.
    if (first == text.npos) return std::nullopt;
    std::string_view digits(text.data() + first, text.find_last_not_of(blanks) + 1 - first);
    // from_chars takes a minus but no plus, so a leading plus is dropped. In "+-5" it stays, which
    // makes the parse fail instead of giving -5.
    if (digits.starts_with('+') && !digits.starts_with("+-")) digits.remove_prefix(1);
    int32_t number = 0;
    const auto [end, fault] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    // Both checks are needed: "12a" parses as 12 but stops before the end, and 2147483648 is all
    // digits but doesn't fit.
    return fault == std::errc() && end == digits.data() + digits.size() ? std::optional(number)
                                                                        : std::nullopt;
}

std::optional<int32_t> LiveEventEntryCriteriaCondition::valueAsInt() const {
    // Once either member is filled, later changes to type or value have no effect on the answer. A
    // value that gave nothing, such as "abc" for MinTier, leaves both empty and is parsed again at
    // each call.
    if (!parsedAsInt && !parsedAsString) ParseValue();
    return parsedAsInt;
}
std::optional<std::string> LiveEventEntryCriteriaCondition::valueAsString() const {
    if (!parsedAsInt && !parsedAsString) ParseValue();
    return parsedAsString;
}

void LiveEventEntryCriteriaCondition::ParseValue() const {
    // The range check keeps out None and numbers that the enumeration doesn't have. It relies on
    // CarFamily being the last type, so one added after it would stay unread until this line is
    // changed.
    if (!value || type <= Type::None || type > Type::CarFamily) return;
    if (IsText(type))
        parsedAsString = value;
    else
        parsedAsInt = ParseWholeNumber(*value);
}

// ---------------------------------------------------------------- rewards

DESCRIBE(LiveEventReward, Record) {
    KEYS("rewardType", rewardType, "rewardId", rewardId, "rewardAmount", rewardAmount);
}
DESCRIBE(LiveEventRaceReward, LiveEventReward) {
    KEYS("lootCrateId", lootCrateId, "lootCrateWinProbability", lootCrateWinProbability, "raceEventRewardId",
         raceEventRewardId);
}
DESCRIBE(LiveEventRewardTier, Record) { KEYS("rewards", rewards, "numPeopleInTier", numPeopleInTier); }

// ---------------------------------------------------------------- events

DESCRIBE(OnlineEventBase, Record) {
    KEYS("id", id, "version", version, "startDate", startDate, "endDate", endDate, "name", name,
         "description", description, "eventType", eventType);
}
DESCRIBE(EventBase, OnlineEventBase) {
    KEYS("maxTickets", maxTickets, "ticketRegenerationTime", ticketRegenerationTime, "ticketRefillGoldCost",
         ticketRefillGoldCost, "slotIndex", slotIndex, "entryCriteria", entryCriteria, "carClass", carClass,
         "tier", tier, "registrationStartDateTime", registrationStartDateTime, "registrationEndDateTime",
         registrationEndDateTime, "cashCost", cashCost, "goldCost", goldCost, "preEntryOfferId",
         preEntryOfferId, "postEntryOfferId", postEntryOfferId, "backImageColour", backImageColour);
    KEYS("minPlayerLevel", minPlayerLevel, "maxPlayerLevel", maxPlayerLevel, "focusOnMap", focusOnMap,
         "animationType", animationType, "showOnMapEdge", showOnMapEdge, "frontImageType", frontImageType,
         "frontImageValue", frontImageValue, "backImage", backImage, "middleImage", middleImage,
         "disableTicketRegen", disableTicketRegen, "disableTicketRefill", disableTicketRefill);
    KEYS("scheduleNotifications", scheduleNotifications, "isSpecialEvent", isSpecialEvent,
         "eventHubBackImage", eventHubBackImage, "eventHubFrontImageValue", eventHubFrontImageValue,
         "eventHubFrontImageType", eventHubFrontImageType);
}
// Without a table of levels there is no highest one.
EventBase::EventBase()
    : maxPlayerLevel(Levelling::GetMaxLevel() > 0 ? Levelling::GetMaxLevel()
                                                  : std::numeric_limits<int32_t>::max()) {}

DESCRIBE(EventPlayerDataBase, Record) {
    // numTickets and lastTicketRefresh form a pair: the count was right at that time, and what has
    // grown since is added from there. Changing one without the other shifts the player's tickets.
    KEYS("vantorId", vantorId, "eventId", eventId, "eventVersion", eventVersion, "entryDateTime",
         entryDateTime, "region", region, "numTickets", numTickets, "lastTicketRefresh", lastTicketRefresh);
}
DESCRIBE(LiveEventRace, Record) {
    KEYS("entryCriteria", entryCriteria, "winConditionType", winConditionType, "winConditionRequirement",
         winConditionRequirement, "ticketCost", ticketCost, "fuelCost", fuelCost, "raceScene", raceScene,
         "raceTrack", raceTrack, "lapCount", lapCount);
}

// ---------------------------------------------------------------- ladders

DESCRIBE(LadderOpponent, Record) { KEYS("carId", carId, "pp", pp, "variant", variant, "position", position); }
DESCRIBE(LadderRung, LiveEventRace) {
    KEYS("opponents", opponents, "opponentsMinUpgradeProgression", opponentsMinUpgradeProgression,
         "opponentsMaxUpgradeProgression", opponentsMaxUpgradeProgression, "opponentsStartIndex",
         opponentsStartIndex, "seed", seed, "difficultyOverride", difficultyOverride);
}
float LadderRung::OpponentPP() const {
    const bool isForPosition = winConditionType == RaceEventWinConditionType::Position;
    // The requirement is a place counted from 1, so 3 means the opponent at index 2. The range is
    // checked before the list is indexed; a requirement left at its default of 0 gives 0.
    if (!isForPosition || winConditionRequirement < 1 || winConditionRequirement > opponents.Count())
        return 0;
    const Shared<LadderOpponent>& rival = opponents[winConditionRequirement - 1];
    // An empty entry in the list counts as nobody to beat.
    return rival ? rival->pp : 0;
}

DESCRIBE(CarRequirement, Record) {
    KEYS("rungIndex", rungIndex, "restrictionType", restrictionType, "restrictionValue", restrictionValue);
}
DESCRIBE(LadderEvent, EventBase) {
    KEYS("totalRungs", totalRungs, "currentRung", currentRung, "rewards", rewards, "carRequirements",
         carRequirements);
}
DESCRIBE(LadderEventPlayerData, EventPlayerDataBase) { KEYS("rung", rung, "endDateTime", endDateTime); }

}  // namespace torvex::game

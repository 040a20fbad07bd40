// Live events as the backend sends them: what every kind has, and ladders. Member names are the keys.
#pragma once

#include "game/data/races/race_event_data.h"
#include "game/data/wire/values.h"

namespace torvex::game {

// clang-format off
ENUM(EventNodeAnimationType, int32_t, None, AnimatedBackground, SparklesBackground, TextAppearLetterByLetter,
     GlintAroundShieldEdges)
ENUM(EventForegroundImageType, int32_t, Null, Car, Boss, Cash, Gold, BronzeKeys, SilverKeys, GoldKeys, XP, Manufacturer,
     Tier, Augments, ResourceKeys, FusionKeys, EventBackground, EventMiddleground, OfferBackground, OfferForeground,
     Resources, LootCrate, CarClass, CustomisationCredits, Challenge)
// Numbered unlike the types and operators of the races' own rules: convert by name.
ENUM(LiveEventEntryCriteriaType, int32_t, None, Manufacturer, MinTier, MaxTier, CarModel, MinStars, MaxStars,
     TyresUpgradeLevel, EngineUpgradeLevel, ExhaustUpgradeLevel, BoostUpgradeLevel, GearboxUpgradeLevel,
     IntakeUpgradeLevel, GlobalUpgradeLevel, Customisation, Tag, Tier, CarPrefab, CarClass, CarFamily)
ENUM(LiveEventEntryCriteriaOperator, int32_t, None, Or, And)
// clang-format on

// A number that the backend sends as text. Blanks around it and a sign are fine, anything else isn't.
std::optional<int32_t> ParseWholeNumber(const std::string& text);

// ---------------------------------------------------------------- who may enter

struct LiveEventEntryCriteriaCondition : Record {
    REGISTERED(LiveEventEntryCriteriaCondition)
public:
    LiveEventEntryCriteriaType type = LiveEventEntryCriteriaType::None;
    std::optional<std::string> value;
    LiveEventEntryCriteriaOperator op = LiveEventEntryCriteriaOperator::None;  // joins it with the next one

    // The value as its type has it; none for types that have it otherwise, and for what is no number. What was
    // read once is kept.
    std::optional<int32_t> valueAsInt() const;
    std::optional<std::string> valueAsString() const;

private:
    void ParseValue() const;

    mutable std::optional<int32_t> parsedAsInt;
    mutable std::optional<std::string> parsedAsString;
};

struct LiveEventEntryCriteria : Record {
    REGISTERED(LiveEventEntryCriteria)
public:
    List<Shared<LiveEventEntryCriteriaCondition>> conditions;
};

// ---------------------------------------------------------------- rewards

struct LiveEventReward : Record {
    REGISTERED(LiveEventReward)
public:
    RewardType rewardType = RewardType::Cash;
    std::optional<std::string> rewardId;  // an id, a maker's name or a customisation's key, by the type
    int32_t rewardAmount = 0;
};

struct LiveEventRaceReward : LiveEventReward {
    REGISTERED(LiveEventRaceReward)
public:
    // None but for races: there are thousands of others in a sync.
    std::optional<Guid> lootCrateId;
    std::optional<int32_t> lootCrateWinProbability;  // percent
    std::optional<Guid> raceEventRewardId;           // the reward of a race that this one is made from

    bool HasLootCrate() const { return lootCrateId && lootCrateId->IsValid(); }
};

// A band of a leaderboard: so many places, one after the other, get the same.
struct LiveEventRewardTier : Record {
    REGISTERED(LiveEventRewardTier)
public:
    List<Shared<LiveEventRaceReward>> rewards;
    int32_t numPeopleInTier = 0;
};

// ---------------------------------------------------------------- events

struct OnlineEventBase : Record {
    REGISTERED(OnlineEventBase)
public:
    Guid id;
    int32_t version = 0;
    DateTime startDate, endDate;
    std::optional<std::string> name, description;
    LiveEventType eventType = LiveEventType::None;
};

struct EventBase : OnlineEventBase {
    REGISTERED(EventBase)
public:
    EventBase();

    // ---- tickets
    int32_t maxTickets = 0;
    int32_t ticketRegenerationTime = 0;  // milliseconds for one; 0 for never
    int32_t ticketRefillGoldCost = 0;
    bool disableTicketRegen = false, disableTicketRefill = false;

    // ---- for whom, where and at what price
    MapSlotIndex slotIndex{};  // 0 is no place
    Shared<LiveEventEntryCriteria> entryCriteria;
    game::CarClass carClass = game::CarClass::Road;
    int32_t tier = 0;
    int32_t minPlayerLevel = 1, maxPlayerLevel;  // both included; the highest level there is unless told
    DateTime registrationStartDateTime, registrationEndDateTime;
    int32_t cashCost = 0, goldCost = 0;
    std::optional<Guid> preEntryOfferId, postEntryOfferId;

    // ---- how it looks
    std::optional<std::string> backImage, middleImage, frontImageValue;
    EventForegroundImageType frontImageType = EventForegroundImageType::Null;
    Shared<ColorDto> backImageColour;
    std::optional<std::string> eventHubBackImage, eventHubFrontImageValue;
    EventForegroundImageType eventHubFrontImageType = EventForegroundImageType::Null;
    EventNodeAnimationType animationType = EventNodeAnimationType::None;
    bool focusOnMap = false, showOnMapEdge = true;
    bool scheduleNotifications = false, isSpecialEvent = false;
};

// The player's state in an event.
struct EventPlayerDataBase : Record {
    REGISTERED(EventPlayerDataBase)
public:
    Guid vantorId, eventId;
    int32_t eventVersion = 0;
    DateTime entryDateTime;
    std::optional<std::string> region;
    int32_t numTickets = 0;  // held at the time below; more have grown since
    DateTime lastTicketRefresh;
};

struct LiveEventRace : Record {
    REGISTERED(LiveEventRace)
public:
    Shared<LiveEventEntryCriteria> entryCriteria;
    RaceEventWinConditionType winConditionType = RaceEventWinConditionType::Position;
    int32_t winConditionRequirement = 0;
    int32_t ticketCost = 0, fuelCost = 0;
    std::optional<std::string> raceScene, raceTrack;
    int32_t lapCount = 0;
};

// ---------------------------------------------------------------- ladders

struct LadderOpponent : Record {
    REGISTERED(LadderOpponent)
public:
    Guid carId;
    float pp = 0;
    std::optional<std::string> variant;  // "Halden_Coupe/Default", or a look's name with / for __
    int32_t position = 0;                // places behind the first opponent's

    Guid carGUID() const { return Kept(m_carGUID, carId); }

private:
    mutable std::optional<Guid> m_carGUID;
};

struct LadderRung : LiveEventRace {
    REGISTERED(LadderRung)
public:
    List<Shared<LadderOpponent>> opponents;
    float opponentsMinUpgradeProgression = 0, opponentsMaxUpgradeProgression = 0;
    int32_t opponentsStartIndex = 0;  // place on the grid of the first; below 1 counts as 1
    int32_t seed = 0;
    Shared<DifficultyThresholdOverride> difficultyOverride;  // none: as the tier says

    float OpponentPP() const;  // of whom the player has to beat; 0 when that is nobody
};

// Which cars a ladder asks for from a rung on.
struct CarRequirement : Record {
    REGISTERED(CarRequirement)
public:
    int32_t rungIndex = 0;
    LiveEventEntryCriteriaType restrictionType = LiveEventEntryCriteriaType::None;
    std::optional<std::string> restrictionValue;
};

struct LadderEvent : EventBase {
    REGISTERED(LadderEvent)
public:
    int32_t totalRungs = 0;
    Shared<LadderRung> currentRung;  // the one to race next
    List<Shared<LiveEventRaceReward>> rewards;
    List<Shared<CarRequirement>> carRequirements;
};

struct LadderEventPlayerData : EventPlayerDataBase {
    REGISTERED(LadderEventPlayerData)
public:
    int32_t rung = 0;      // as many are done
    DateTime endDateTime;  // for this player
};

}  // namespace torvex::game

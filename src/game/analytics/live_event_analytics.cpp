/*
 * Builds and reports the analytics of ladders and smash runs, along with the payload blocks that
 * live events share. A report hands a fill function to Report or ReportShown; the fill writes the
 * default balances first, then the event's own block, then extras such as entry cost and top
 * prize. Player progress, tickets and time left are read from the managers and the server clock
 * while the payload is filled. Missing data leads either to placeholder texts or to absent keys,
 * depending on the block. Ladder reports other than Shown go through ReportLadder, whose null test
 * lets their fills dereference the event freely.
 */
#include "game/base/live_event_analytics.h"

#include <numeric>

#include "game/analytics/payload_blocks.h"
#include "game/data/cars/car_rules.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/events/live_event_util.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/smash_event_manager.h"

namespace torvex::game {

using namespace analytics;

namespace {

// Missing or unparsable text both end as a default Guid, so callers get an id without handling an
// optional. The car lookups test IsValid() on it before they ask the database.
Guid IdIn(const std::optional<std::string>& text) { return Guid::Parse(OrEmpty(text)).value_or(Guid()); }

// Turns a condition into one readable text, chosen by its type: a maker's name, a car's model or
// prefab name, the raw family text, or a number. A condition that can't be resolved gives Zero, so
// the caller can write the value key without a test of its own.
std::string ConditionValue(const LiveEventEntryCriteriaCondition& condition) {
    using Type = LiveEventEntryCriteriaType;
    switch (condition.type) {
        case Type::Manufacturer: {
            // A value that is missing or not a number becomes 0, which is reported as Zero and not
            // as the name of an enumerator.
            const int maker = condition.valueAsInt().value_or(0);
            return maker == 0 ? Analytics::Zero : NameOf(static_cast<Manufacturer>(maker));
        }
        case Type::CarModel:
        case Type::CarPrefab: {
            const Guid id = IdIn(condition.value);
            const CarModel car = id.IsValid() ? CarDatabase::GetByGUID(id) : nullptr;
            if (!car) return Analytics::Zero;
            return condition.type == Type::CarModel ? car->ModelName : car->PrefabName;
        }
        case Type::CarFamily: return OrEmpty(condition.value);
        // These types report Zero whatever the condition holds; the type key beside it still tells
        // which criterion it was.
        case Type::Customisation:
        case Type::Tag:
        case Type::CarClass: return Analytics::Zero;
        default: return Text(condition.valueAsInt().value_or(0));
    }
}

// The defaults are placeholders, so DescribePrize need only name the fields that a reward type
// fills. Cash of 500, for example, sets amount to "500" and leaves id, name and tier at None.
struct PrizeTexts {
    std::string id = Analytics::None, name = Analytics::None, amount = Analytics::One, tier = Analytics::None;
};

// Maps a reward to its four texts. The meaning of rewardId depends on the type: a key into the
// upgrade or car tables, a plain name, or an id that is passed on as text.
PrizeTexts DescribePrize(const LiveEventReward& prize) {
    const std::string& idText = OrEmpty(prize.rewardId);
    const Guid id = IdIn(prize.rewardId);
    // Shared by resources and augments, where the tier text is the row's category. Without a row
    // the result is all placeholders, so an id that isn't in the tables isn't reported either.
    const auto item = [&](const Shared<UpgradeItemData>& row) {
        return row ? PrizeTexts{idText, row->displayname, Analytics::One, Text(row->category)} : PrizeTexts{};
    };
    switch (prize.rewardType) {
        case RewardType::Resource: return item(CarUpgradesDatabase::GetResource(id));
        case RewardType::Augment: return item(CarUpgradesDatabase::GetAugment(id));
        case RewardType::Car: {
            const CarModel car = id.IsValid() ? CarDatabase::GetByGUID(id) : nullptr;
            // A car has no quantity, so its tier stands in the amount as well as in the tier.
            return car ? PrizeTexts{idText, car->ModelName, CarDataTier(car), CarDataTier(car)}
                       : PrizeTexts{};
        }
        // Here rewardId is reported as the name, and the id stays None.
        case RewardType::FusionCredits: return {.name = OrNone(idText), .amount = Text(prize.rewardAmount)};
        // No table is asked: the id text goes out as it is, with the default amount of One.
        case RewardType::Customisation: return {.id = OrNone(idText)};
        case RewardType::Cash:
        case RewardType::Gold:
        case RewardType::XP:
        case RewardType::GoldKeys:
        case RewardType::SilverKeys:
        case RewardType::BronzeKeys:
        case RewardType::ClubPoints:
        case RewardType::ResourceKeys:
        case RewardType::FusionKeys:
        case RewardType::CustomisationCredits: return {.amount = Text(prize.rewardAmount)};
        default: return {};
    }
}

using LadderFill = std::function<void(Payload&)>;

// Common path of the ladder reports: default balances, car, ladder, then the caller's extras. As
// fill runs last, it can overwrite a key that the ladder block has set, which TicketPurchase uses
// for TimeRemaining. A null userCar only leaves out the car keys. The lambda captures by
// reference, so it has to run before this function returns.
void ReportLadder(const char* eventName, const Shared<LadderEvent>& event, const Shared<UserCar>& userCar,
                  const LadderFill& fill = {}) {
    // The callers' fills dereference the event without a test and rely on this return.
    if (!event) return;
    Analytics::Report(eventName, [&](Payload& payload) {
        AddDefaultPayload(payload);
        AddCarDataPayload(payload, userCar);
        Analytics::PvELadder::AddLadderEventPayload(payload, event);
        // Calling an empty std::function would throw, and fill is empty by default.
        if (fill) fill(payload);
    });
}

void AddSmashEntryCostPayload(Payload& payload, const Shared<SmashEvent>& event) {
    payload["SmashEntryIAPCost"] = IAPCost(Game::SmashEventManager()->IapIdForSmashEvent(event));
}

}  // namespace

// ---------------------------------------------------------------- what all kinds share

int32_t Analytics::LiveEvent::OpponentCar::TotalUpgradeLevels() const {
    // The start value 0 is an int, so the sum is built up as an int.
    return std::accumulate(upgradeLevels.begin(), upgradeLevels.end(), 0);
}

std::string Analytics::LiveEvent::OpponentCar::Upgrades() const {
    // std::apply spreads the levels into separate arguments, so their number must suit the
    // parameters of ComposeUpgradeString. A change on one side alone doesn't compile.
    return std::apply([](auto... levels) { return CarRules::ComposeUpgradeString(levels...); },
                      upgradeLevels);
}

// Gives the conditions the letters A to C in list order. Three conditions under the tag "PvE"
// yield PvECriteriaTypeA, ValueA and OpA, the same for B, and only type and value for C. Null
// criteria write no keys at all.
void Analytics::LiveEvent::AddEventEntryCriteriaPayload(Payload& payload,
                                                        const Shared<LiveEventEntryCriteria>& entryCriteria,
                                                        const std::string& eventTag) {
    if (!entryCriteria) return;
    char letter = 'A';
    for (const auto& condition : entryCriteria->conditions) {
        // Skipped conditions use up no letter: for None, CarModel, Tag the car model gets A and
        // the tag gets B.
        if (!condition || condition->type == LiveEventEntryCriteriaType::None) continue;
        payload[eventTag + "CriteriaType" + letter] = NameOf(condition->type);
        payload[eventTag + "CriteriaValue" + letter] = ConditionValue(*condition);
        // Leaves before the operator is written, so C has no op key and a fourth condition is not
        // looked at.
        if (letter == 'C') return;
        // The postfix step moves to the next letter only after this key is built, which keeps
        // type, value and op of one condition under one letter.
        payload[eventTag + "CriteriaOp" + letter++] = NameOf(condition->op);
    }
}

// Writes ID, Type, Name and Amount under the prefix, with placeholders where DescribePrize found
// nothing. A null prize leaves the payload as it was.
void Analytics::LiveEvent::AddPrizePayload(Payload& payload, const Shared<LiveEventReward>& prize,
                                           const std::string& prefix, bool addTier) {
    if (!prize) return;
    const PrizeTexts texts = DescribePrize(*prize);
    payload[prefix + "ID"] = texts.id;
    payload[prefix + "Type"] = NameOf(prize->rewardType);
    payload[prefix + "Name"] = texts.name;
    payload[prefix + "Amount"] = texts.amount;
    if (addTier) payload[prefix + "Tier"] = texts.tier;
}

void Analytics::LiveEvent::AddTopPrizeWithCratePayload(Payload& payload,
                                                       const Shared<LiveEventRaceReward>& topPrize,
                                                       const std::string& eventTag) {
    // May be called with a null prize, since AddPrizePayload tests for it; the test below protects
    // only the crate part.
    AddTopPrizePayload(payload, topPrize, eventTag, false);
    // lootCrateId is dereferenced below, so HasLootCrate() has to be asked first.
    if (!topPrize || !topPrize->HasLootCrate()) return;
    const Shared<LootCrateData> crate = LootCratesDatabase::GetLootCrateByGUID(*topPrize->lootCrateId);
    payload[eventTag + "TopPrizeCrateID"] = topPrize->lootCrateId->ToString();
    // An unknown crate still has its id reported, with None as the name.
    payload[eventTag + "TopPrizeCrateName"] = crate ? crate->m_displayName : None;
}

// Gold takes precedence when both costs are set: goldCost 5 with cashCost 1000 reports 5 and
// "Gold". A free event, with both at 0, reports 0 and "Cash".
void Analytics::LiveEvent::AddEntryCostPayload(Payload& payload, const EventBase& event,
                                               const std::string& eventTag) {
    const bool isForGold = event.goldCost >= 1;
    payload[eventTag + "EntryCost"] = Text(isForGold ? event.goldCost : event.cashCost);
    payload[eventTag + "EntryCostCurrency"] = isForGold ? "Gold" : "Cash";
}

// The event must not be null, as its refill cost is read directly. The player data is handed on as
// it is, and TicketPurchase may pass null.
void Analytics::LiveEvent::AddTicketPurchasePayload(Payload& payload, const Shared<EventBase>& event,
                                                    const Shared<EventPlayerDataBase>& playerData) {
    payload["TicketRegenTime"] =
        Minutes(LiveEventUtil::TimeUntilNextTicketRegeneration(event, playerData, Game::ServerUtcDateTime()));
    payload["CurrencyCost"] = Text(event->ticketRefillGoldCost);
    payload["CurrencyType"] = "Gold";
}

// Clamped at Zero once the end has passed, unlike a plain call of Minutes. Part minutes are
// dropped, so 150 seconds left gives "2".
std::string Analytics::LiveEvent::MinutesUntil(DateTime end) {
    const DateTime now = Game::ServerUtcDateTime();
    return now > end ? Zero : Minutes(end - now);
}

// ---------------------------------------------------------------- ladders

void Analytics::PvELadder::Shown(const Event& ladderEvent) {
    // Needed here because the id is read before ReportShown gets to run.
    if (!ladderEvent) return;
    // Sent once per ladder: ReportShown looks the id up in PvELaddersShown and enters it there
    // after sending.
    ReportShown(&game::AnalyticsSaveData::PvELaddersShown, ladderEvent->id, "PvE.Shown",
                [&](Payload& payload) {
                    AddDefaultPayload(payload);
                    AddLadderEventPayload(payload, ladderEvent);
                    LiveEvent::AddEntryCostPayload(payload, *ladderEvent, "PvE");
                });
}

void Analytics::PvELadder::Opened(const Event& ladderEvent, const Shared<UserCar>& userCar) {
    ReportLadder("PvE.Opened", ladderEvent, userCar,
                 [&](Payload& payload) { LiveEvent::AddEntryCostPayload(payload, *ladderEvent, "PvE"); });
}

void Analytics::PvELadder::Register(const Event& ladderEvent, const Shared<UserCar>& userCar) {
    ReportLadder("PvE.Register", ladderEvent, userCar, [&](Payload& payload) {
        LiveEvent::AddEntryCostPayload(payload, *ladderEvent, "PvE");
        // Last() needs at least one reward. The last entry is the one reported as the top prize.
        if (!ladderEvent->rewards.IsEmpty())
            LiveEvent::AddTopPrizeWithCratePayload(payload, ladderEvent->rewards.Last(), "PvE");
    });
}

void Analytics::PvELadder::UnableToRegister(const Event& ladderEvent, const Shared<UserCar>& userCar,
                                            UnableToRegisterType type) {
    ReportLadder("PvE.UnableToRegister", ladderEvent, userCar, [&](Payload& payload) {
        payload["PvEUnableToRegisterType"] = NameOf(type);
        LiveEvent::AddEntryCostPayload(payload, *ladderEvent, "PvE");
    });
}

void Analytics::PvELadder::TicketPurchase(const Event& ladderEvent) {
    // No car belongs to a ticket purchase, so the null car keeps the car keys out of the payload.
    ReportLadder("PvE.Ticket.Purchase", ladderEvent, nullptr, [&](Payload& payload) {
        const auto playerData = Game::PVELadderManager()->PlayerDataForEvent(ladderEvent);
        // The player's own end time takes precedence; the ladder's end date serves only until
        // player data exists.
        const DateTime end = playerData ? playerData->endDateTime : ladderEvent->endDate;
        LiveEvent::AddTicketPurchasePayload(payload, ladderEvent, playerData);
        // Replaces the clamped text or None that AddLadderEventPayload put under this key. As
        // Minutes rounds down, 90 seconds past the end gives "-2".
        payload["TimeRemaining"] = Minutes(end - Game::ServerUtcDateTime());  // negative after the end
    });
}

// Describes the ladder and how far the player has come. Before the player has data, the ladder's
// own criteria count; afterwards those of the current rung do. The event must not be null.
void Analytics::PvELadder::AddLadderEventPayload(Payload& payload, const Event& ladderEvent) {
    payload["PvEID"] = ladderEvent->id.ToString();
    payload["PvEName"] = ladderEvent->name;
    payload["PvETier"] = Text(ladderEvent->tier);
    payload["PvEStages"] = Text(ladderEvent->totalRungs);

    const auto playerData = Game::PVELadderManager()->PlayerDataForEvent(ladderEvent);
    if (!playerData) {
        // Stage Zero marks a ladder without player data, as a player with data at rung 0 reports
        // stage 1. PvETicketsRemaining is not written on this path.
        payload["PvEStage"] = Zero;
        LiveEvent::AddEventEntryCriteriaPayload(payload, ladderEvent->entryCriteria, "PvE");
        payload["TimeRemaining"] = None;
        return;
    }
    // rung counts from 0 and the stage from 1. The cap matters when the rungs are done: with 5
    // rungs, rung 5 would give 6 and is reported as 5.
    payload["PvEStage"] = Text(std::min(playerData->rung + 1, ladderEvent->totalRungs));
    // Without a current rung there are no criteria keys; the ladder's own criteria are not used in
    // their place.
    if (ladderEvent->currentRung)
        LiveEvent::AddEventEntryCriteriaPayload(payload, ladderEvent->currentRung->entryCriteria, "PvE");
    payload["PvETicketsRemaining"] =
        Text(LiveEventUtil::NumTicketsForEvent(*ladderEvent, *playerData, Game::ServerUtcDateTime()));
    payload["TimeRemaining"] = LiveEvent::MinutesUntil(playerData->endDateTime);
}

// ---------------------------------------------------------------- smash runs

void Analytics::SmashEvents::Shown(const Event& smashEvent) {
    // Guards the read of the id in the next statement, which comes before ReportShown runs.
    if (!smashEvent) return;
    ReportShown(&game::AnalyticsSaveData::SmashEventsShown, smashEvent->id, "Smash.Shown",
                [&](Payload& payload) {
                    AddDefaultPayload(payload);
                    AddSmashEventPayload(payload, smashEvent, false);
                    AddSmashEntryCostPayload(payload, smashEvent);
                });
}

// Sent on each call with an event, whereas Shown is remembered and sent once. It also tells
// whether the run was already completed.
void Analytics::SmashEvents::Opened(const Event& smashEvent) {
    if (!smashEvent) return;
    Report("Smash.Opened", [&](Payload& payload) {
        AddDefaultPayload(payload);
        AddSmashEventPayload(payload, smashEvent, false);
        AddSmashEntryCostPayload(payload, smashEvent);
        payload["SmashCompleted"] = YesNo(Game::SmashEventManager()->IsEventCompleted(smashEvent));
    });
}

// Writes nothing for a null event. Without player data the high score is Zero and the attempt
// counts as free, whatever currentlyInFreeRace says.
void Analytics::SmashEvents::AddSmashEventPayload(Payload& payload, const Event& smashEvent,
                                                  bool currentlyInFreeRace) {
    if (!smashEvent) return;
    const auto playerData = Game::SmashEventManager()->PlayerDataForEvent(smashEvent);
    payload["SmashID"] = smashEvent->id.ToString();
    payload["SmashName"] = smashEvent->name;
    payload["SmashTier"] = Text(smashEvent->tier);
    payload["SmashHighestScore"] = playerData ? Text(playerData->highestPoints) : Zero;
    payload["SmashIsFreeAttempt"] = YesNo(!playerData || currentlyInFreeRace);
    LiveEvent::AddEventEntryCriteriaPayload(payload, smashEvent->entryCriteria, "Smash");
    // Taken from the event's end date, where a ladder uses the end in the player's data.
    payload["TimeRemaining"] = LiveEvent::MinutesUntil(smashEvent->endDate);
}

// Writes the score, its stars and a breakdown by obstacle value. Three obstacles worth 10 and one
// worth 50 give "3x10;1x50;", in ascending order of value because the map is sorted. With nothing
// smashed the breakdown is empty.
void Analytics::SmashEvents::AddSmashRaceMidpointPayload(Payload& payload, const Event& smashEvent,
                                                         int smashPoints,
                                                         const SmashedByValue& smashedObstaclesByValue) {
    std::string breakdown;
    for (const auto& [value, count] : smashedObstaclesByValue) breakdown += Format("{0}x{1};", count, value);
    payload["Smash.Score"] = Text(smashPoints);
    // A null event has no thresholds to compare with, so the stars are Zero, while score and
    // breakdown are still written.
    payload["Smash.Score.Stars"] =
        smashEvent ? Text(SmashEventManager::GetNumStarsForSmashEvent(smashEvent, smashPoints)) : Zero;
    payload["Smash.Score.Breakdown"] = breakdown;
}

// Extends the half-way block by the entry cost, so a change to the midpoint keys changes the
// finish payload too.
void Analytics::SmashEvents::AddSmashRaceCompletePayload(Payload& payload, const Event& smashEvent,
                                                         int smashPoints,
                                                         const SmashedByValue& smashedObstaclesByValue) {
    AddSmashRaceMidpointPayload(payload, smashEvent, smashPoints, smashedObstaclesByValue);
    AddSmashEntryCostPayload(payload, smashEvent);
}

}  // namespace torvex::game

// Events of races against recorded drives: those for trophies, and milestones.
#include "core/list.h"
#include "core/math.h"
#include "game/analytics/payload_blocks.h"
#include "game/base/live_event_analytics.h"
#include "game/data/events/live_event_util.h"
#include "game/data/races/event_difficulties.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pvg_event_manager.h"

namespace torvex::game {

using namespace analytics;

namespace {

using Fill = std::function<void(Payload&)>;
// Lets the free functions below, which are not members of Analytics, use the same placeholder as
// the members do.
constexpr const char* None = Analytics::None;

// An id that is not valid gives null without a lookup. Callers either test the result or hand it
// untested to the CarData helpers, so those have to accept null.
CarModel ModelOf(const Guid& carId) { return carId.IsValid() ? CarDatabase::GetByGUID(carId) : nullptr; }
std::string F2(float value) { return FormatFloat(2, value); }
// The ghost's address decides the type: a missing or empty one means the opponent is reported as
// "AI".
const char* OpponentType(const std::optional<std::string>& ghostURL) {
    return OrEmpty(ghostURL).empty() ? "AI" : "Human";
}

// The common path of the PvG events that carry the player's car. The null check stands before the
// report is built, which is what lets the callers' fills dereference the event without a check of
// their own.
void ReportPvG(const char* eventName, const Shared<PvGEvent>& event, const Shared<UserCar>& userCar,
               const Fill& fill) {
    if (!event) return;
    Analytics::Report(eventName, [&](Payload& payload) {
        AddDefaultPayload(payload);
        AddCarDataPayload(payload, userCar);
        Analytics::PvGEvents::AddPvGEventPayload(payload, event);
        // Runs last so that an event can replace values of the shared blocks, which ClaimPrize
        // relies on. It is called without a test, so unlike in ReportMilestone it must not be
        // empty.
        fill(payload);
    });
}

// What the first place gets, in the player's own band.
Shared<LiveEventRaceReward> TopPrizeOf(const Shared<PvGEvent>& event) {
    // Without a profile the player counts as having 0 trophies, which selects the group for that
    // number.
    const int32_t trophies = Profile() ? Profile()->trophies : 0;
    const auto group = Game::PVGEventManager()->RewardTrophyGroupForTrophies(event, trophies);
    // The event's own reward is the fallback throughout: here when no group matches, and below
    // when the tier is null or has no rewards.
    if (!group) return event->reward;
    // The first tier is taken as the one for first place; the default tier stands in when the
    // group lists no tiers.
    const Shared<LiveEventRewardTier>& tier =
        group->tiers.IsEmpty() ? group->defaultTier : group->tiers.First();
    return tier && !tier->rewards.IsEmpty() ? tier->rewards.First() : event->reward;
}

// Finds the band the player was placed in, not the one he belongs to now. The final score is taken
// off his present trophies first: 1200 trophies with a score of 150 looks up the group for 1050.
// The max keeps the result from going below 0 when the score is larger than the total.
std::string PrizeBand(const Shared<PvGEvent>& event, int finalScore, int finalPosition) {
    const int32_t trophies = Profile() ? Profile()->trophies : 0;
    const auto group = Game::PVGEventManager()->RewardTrophyGroupForTrophies(
        event, std::max(trophies - finalScore, 0));  // as he entered the event
    const int32_t tier = PVGEventManager::PvGEventRewardTierIndexForPosition(group, finalPosition);
    // The tier index counts from 0 and -1 means that the position earned no tier. Index 0 becomes
    // "Tier1" and index 2 becomes "Tier3".
    return tier == -1 ? None : Format("Tier{0}", tier + 1);
}

// The milestone counterpart of ReportPvG, with the same null check protecting the fills. It looks
// up the player's data itself, so the rung, stage and tickets reported are those the manager holds
// at the time of the call.
void ReportMilestone(const char* eventName, const Shared<MilestoneEvent>& event,
                     const Shared<UserCar>& userCar, const Fill& fill = {}) {
    if (!event) return;
    Analytics::Report(eventName, [&](Payload& payload) {
        AddDefaultPayload(payload);
        Analytics::MilestoneEvents::AddEventPayload(payload, event,
                                                    Game::MilestoneEventManager()->GetPlayerData(event));
        AddCarDataPayload(payload, userCar);
        // Opened passes no fill, and calling an empty std::function would throw.
        if (fill) fill(payload);
    });
}

// The tiers that the event asks for, also by naming cars.
std::string TierListOf(const MilestoneEvent& event) {
    using Type = LiveEventEntryCriteriaType;
    // An event without entry criteria reports the placeholder, as it names no tiers.
    if (!event.entryCriteria) return None;
    std::vector<int32_t> tiers;
    for (const auto& condition : event.entryCriteria->conditions) {
        // Null conditions are skipped here, before the type is read.
        if (!condition) continue;
        if (condition->type == Type::MinTier || condition->type == Type::Tier) {
            // A tier value that is not a number is left out of the list rather than reported as 0.
            if (const auto tier = condition->valueAsInt()) tiers.push_back(*tier);
        } else if (condition->type == Type::CarModel || condition->type == Type::CarPrefab) {
            // A condition that names a car counts as that car's tier. Text that does not parse as
            // an id becomes a default Guid, and when ModelOf finds no car nothing is added.
            const CarModel car = ModelOf(Guid::Parse(OrEmpty(condition->value)).value_or(Guid()));
            if (car) tiers.push_back(car->Tier);
        }
    }
    // Tiers keep the order of the conditions and repeats are not removed: a condition for tier 3
    // and one for a tier 3 car give "3,3".
    return OrNone(Join(tiers, ","));
}

// Rung and stage are counted from 1; 0 before the player has entered.
void AddMilestonePayload(Payload& payload, const MilestoneEvent& event, int32_t rung, int32_t stage,
                         int32_t tickets) {
    // Adds up the levels of the whole event. With stages of 5 levels, null and 7 levels, PvMRungs
    // is 12, while PvMStages is 3 because it counts the null entry too.
    int32_t levels = 0;
    for (int32_t i = 0; i < event.stages.Count(); ++i) {
        const Shared<MilestoneStage>& each = event.stages[i];
        if (!each) continue;
        levels += each->levels.Count();
        // The prefix uses the stage's place in the list, so a null stage leaves a gap and does not
        // renumber the others: PvMStage1 is then followed by PvMStage3.
        Analytics::LiveEvent::AddEventEntryCriteriaPayload(payload, each->entryCriteria,
                                                           Format("PvMStage{0}", i + 1));
    }
    // Null both when there are no stages and when the first entry is null; PvMStageRungs is then
    // 0.
    const Shared<MilestoneStage> first = event.stages.IsEmpty() ? nullptr : event.stages.First();
    Analytics::LiveEvent::AddEntryCostPayload(payload, event, "PvM");
    payload["PvMID"] = event.id.ToString();
    payload["PvMName"] = event.name;
    payload["PvMRung"] = Text(rung);
    payload["PvMRungs"] = Text(levels);
    payload["PvMStage"] = Text(stage);
    payload["PvMStages"] = Text(event.stages.Count());
    payload["PvMStageRungs"] = Text(first ? first->levels.Count() : 0);
    payload["PvMTicketsRemaining"] = Text(tickets);
    payload["PvMTier"] = Text(event.tier);
    payload["PvMTierList"] = TierListOf(event);
    payload["TimeRemaining"] = Analytics::LiveEvent::MinutesUntil(event.endDate);
}

// Adds the car's club multiplier to the common club block. With no car, or one missing from the
// database, the key is left out instead of being sent with a neutral value; ClaimPrize passes null
// and so goes without it.
void AddMilestoneClubPayload(Payload& payload, const Shared<UserCar>& userCar) {
    AddClubPayload(payload);
    if (const CarModel car = userCar ? ModelOf(userCar->carId) : nullptr)
        payload["Club.Passive.Bonus.Multiplier"] = F2(car->ClubPointsMultiplier);
}

void AddTopMilestonePrizePayload(Payload& payload, const MilestoneEvent& event) {
    // Leaves the payload as it was and logs the error. The event being built still goes out, just
    // without a top prize.
    if (event.stages.IsEmpty())
        return Debug::LogError(
            "Analytics.MilestoneEvents:AddPrizeToPayload - MilestoneEvent (with id: {0}) has no prizes",
            event.id);
    // The top prize is the first reward of the last stage, as the end of the event is the furthest
    // a player can get. A null last stage or one without rewards adds nothing and logs nothing.
    const Shared<MilestoneStage>& last = event.stages.Last();
    if (last && !last->rewards.IsEmpty())
        Analytics::LiveEvent::AddTopPrizePayload(payload, last->rewards.First(), "PvM", false);
}

// Takes a stage index counted from 0. Each early return below leaves the prizes out but lets
// StageComplete go on to fill and send the rest of its event.
void AddStagePrizesPayload(Payload& payload, const MilestoneEvent& event, int stageIndex) {
    const std::string prefix = Format(
        "Analytics.MilestoneEvents:AddStagePrizesToPayload - MilestoneEvent (with id: {0}) ", event.id);
    // Must come before the list is indexed, since the index arrives from the caller unchecked.
    if (stageIndex < 0 || stageIndex >= event.stages.Count())
        return Debug::LogError(prefix + Format("does not have stage index {0}", stageIndex));
    const Shared<MilestoneStage>& stage = event.stages[stageIndex];
    if (!stage) return Debug::LogError(prefix + Format("has null stage for index {0}", stageIndex));
    // A stage without rewards is logged as a plain message, not as an error like the two cases
    // above: it is a permitted setup.
    if (stage->rewards.IsEmpty())
        return Debug::Log(prefix + Format("does not have rewards for stage with index {0}", stageIndex));

    // Prize names count from 1, so the reward at index 0 is written under "Prize1".
    for (int i = 0; i < stage->rewards.Count(); ++i)
        Analytics::LiveEvent::AddPrizePayload(payload, stage->rewards[i], Format("Prize{0}", i + 1), false);
}

}  // namespace

// ---------------------------------------------------------------- ghost events

void Analytics::PvGEvents::Shown(const Event& pvgEvent) {
    // ReportShown takes the event's id as an argument, so the null check has to come before the
    // call and not inside the fill.
    if (!pvgEvent) return;
    // The member pointer says which record in the save data belongs to PvG events, and the id is
    // the entry in it. Milestone events go through the same function with a record of their own,
    // so the two kinds do not mix.
    ReportShown(&game::AnalyticsSaveData::PvGEventsShown, pvgEvent->id, "PvG.Shown", [&](Payload& payload) {
        AddDefaultPayload(payload);
        AddPvGEventPayload(payload, pvgEvent);
        LiveEvent::AddEntryCostPayload(payload, *pvgEvent, "PvG");
    });
}

void Analytics::PvGEvents::Opened(const Event& pvgEvent, const Shared<UserCar>& userCar) {
    ReportPvG("PvG.Opened", pvgEvent, userCar,
              [&](Payload& payload) { LiveEvent::AddEntryCostPayload(payload, *pvgEvent, "PvG"); });
}

void Analytics::PvGEvents::Register(const Event& pvgEvent, const Shared<UserCar>& userCar) {
    ReportPvG("PvG.Register", pvgEvent, userCar, [&](Payload& payload) {
        LiveEvent::AddEntryCostPayload(payload, *pvgEvent, "PvG");
        // The prize depends on the player's trophies at this moment, so it is the top prize of the
        // band he registers in.
        LiveEvent::AddTopPrizeWithCratePayload(payload, TopPrizeOf(pvgEvent), "PvG");
    });
}

void Analytics::PvGEvents::UnableToRegister(const Event& pvgEvent, const Shared<UserCar>& userCar,
                                            UnableToRegisterType type) {
    ReportPvG("PvG.UnableToRegister", pvgEvent, userCar, [&](Payload& payload) {
        payload["PvGUnableToRegisterType"] = NameOf(type);
        LiveEvent::AddEntryCostPayload(payload, *pvgEvent, "PvG");
    });
}

void Analytics::PvGEvents::MatchmakingOpponent(const Event& pvgEvent, const Shared<UserCar>& userCar,
                                               const Opponent& opponent, const OpponentCar& opponentCar,
                                               const List<Opponent>& matchmakingOpponentList) {
    // Counts the race before ReportPvG checks the event, so the count rises even when the event is
    // null and nothing is reported. The save data itself may be absent, hence the test.
    if (AnalyticsSaveData) AnalyticsSaveData->AddPvGEventRaceStarted();
    ReportPvG("PvG.MatchmakingOpponent", pvgEvent, userCar, [&](Payload& payload) {
        // The score is left out, not sent as 0, when the player has no data for this event.
        if (const auto playerData = Game::PVGEventManager()->PlayerDataForEvent(pvgEvent))
            payload["EventScore"] = Text(playerData->eventTrophies);
        // Lists the difficulties offered, in list order and without null candidates, for example
        // "A/B/C". The block below adds the difficulty of the opponent met, so the choice can be
        // set against what was on offer.
        if (matchmakingOpponentList.Exists()) {
            std::vector<std::string> difficulties;
            for (const Opponent& candidate : matchmakingOpponentList)
                if (candidate) difficulties.push_back(NameOf(candidate->difficulty));
            payload["OpponentDifficultyChoices"] = Join(difficulties, "/");
        }
        AddPvGOpponentPayload(payload, opponent, opponentCar);
    });
}

void Analytics::PvGEvents::GhostDownloadFailed(const Event& pvgEvent, const Opponent& opponent,
                                               const std::vector<int>& statusCodes,
                                               const std::vector<std::string>& errorMessages) {
    // These two ghost events call Report directly, without the default and car blocks, so they
    // need their own null check: AddPvGEventPayload dereferences the event at once.
    if (!pvgEvent) return;
    Report("PvG.GhostDownloadFailed", [&](Payload& payload) {
        AddPvGEventPayload(payload, pvgEvent);
        // No car details are passed to this event, so the opponent's augments and upgrades are
        // those of a default OpponentCar. The remaining opponent fields are still real.
        AddPvGOpponentPayload(payload, opponent, {});
        // With no status codes the key is absent, which differs from a key with empty text. The
        // error messages below follow the same rule.
        if (!statusCodes.empty()) payload["StatusCodes"] = Join(statusCodes, ", ");
        if (!errorMessages.empty()) payload["ErrorMessages"] = Join(errorMessages, ", ");
    });
}

void Analytics::PvGEvents::GhostUploadSkipped(const Event& pvgEvent, const Opponent& opponent,
                                              const OpponentCar& opponentCar, float finishTime,
                                              GhostUploadSkippedReason reason) {
    if (!pvgEvent) return;
    Report("PvG.GhostUploadSkipped", [&](Payload& payload) {
        AddPvGEventPayload(payload, pvgEvent);
        AddPvGOpponentPayload(payload, opponent, opponentCar);
        // The finish time passed in for this race. The opponent block has already written its own
        // under OpponentFinishTime, so the two can be compared.
        payload["FinishTime"] = F2(finishTime);
        payload["SkipReason"] = NameOf(reason);
    });
}

void Analytics::PvGEvents::TicketPurchase(const Event& pvgEvent) {
    // No car belongs to a ticket purchase, so the shared car block is given null. ClaimPrize does
    // the same.
    ReportPvG("PvG.Ticket.Purchase", pvgEvent, nullptr, [&](Payload& payload) {
        // The player's data is looked up and handed on untested, so it may be null for a player
        // who has not entered.
        LiveEvent::AddTicketPurchasePayload(payload, pvgEvent,
                                            Game::PVGEventManager()->PlayerDataForEvent(pvgEvent));
    });
}

void Analytics::PvGEvents::ClaimPrize(const Event& pvgEvent, const Guid& bucketId, int finalScore,
                                      int finalPosition, int numEntrants, const Shared<Prizes>& eventPrizes,
                                      const Shared<Refunds>& eventRefunds) {
    ReportPvG("PvG.ClaimPrize", pvgEvent, nullptr, [&](Payload& payload) {
        AddPrizeItemsPayload(payload, eventPrizes, eventRefunds, "Prize");
        AddClubPayload(payload);
        // Worked out from the trophies in the profile, so the profile must already include the
        // event's score; otherwise the subtraction in PrizeBand would take it off twice.
        payload["PrizeBand"] = PrizeBand(pvgEvent, finalScore, finalPosition);
        payload["EventScore"] = Text(finalScore);
        // Replaces the LeaderboardPosition that the shared event block took from the live player
        // data, as BucketID does below. The values passed with the claim win because the fill runs
        // last.
        payload["LeaderboardPosition"] = Text(finalPosition);
        payload["LeaderboardSize"] = Text(numEntrants);
        payload["BucketID"] = bucketId.ToString();
    });
}

// Adds what identifies the event and where the player stands in it. It does not test the event, so
// callers must do that first.
void Analytics::PvGEvents::AddPvGEventPayload(Payload& payload, const Event& pvgEvent) {
    payload["PvGID"] = pvgEvent->id.ToString();
    payload["PvGName"] = pvgEvent->name;
    payload["PvGTier"] = Text(pvgEvent->tier);
    // Player data marks the line between having entered and not. Once it exists, the standing,
    // tickets and remaining time are real; without it they are placeholders, and
    // PvGTicketsRemaining is not written.
    if (const auto playerData = Game::PVGEventManager()->PlayerDataForEvent(pvgEvent)) {
        payload["BucketID"] = GUIDToString(playerData->bucketId);
        payload["LeaderboardPosition"] = Text(playerData->position);
        // After entry the criteria come from the event's challenge, if it has one; before entry
        // they come from the event itself. Both use the prefix "PvG", so the keys do not show
        // which source was used.
        if (pvgEvent->challenge)
            LiveEvent::AddEventEntryCriteriaPayload(payload, pvgEvent->challenge->entryCriteria, "PvG");
        // Depends on the time as well as on the stored data, so the server's time is passed in and
        // not the device's.
        payload["PvGTicketsRemaining"] =
            Text(LiveEventUtil::NumTicketsForEvent(*pvgEvent, *playerData, Game::ServerUtcDateTime()));
        payload["TimeRemaining"] = LiveEvent::MinutesUntil(pvgEvent->endDate);
    } else {
        payload["BucketID"] = None;  // one after the other: a new entry moves the others
        payload["LeaderboardPosition"] = None;
        LiveEvent::AddEventEntryCriteriaPayload(payload, pvgEvent->entryCriteria, "PvG");
        payload["TimeRemaining"] = None;
    }
    // Without a profile the number falls back to zero but the rank to the placeholder, as a rank
    // for 0 trophies would look like a real one.
    payload["Trophies"] = Profile() ? Text(Profile()->trophies) : Zero;
    payload["TrophiesRank"] = Profile() ? TrophiesRank(Profile()->trophies) : None;
}

// A missing opponent leaves the Opponent keys out altogether, unlike the milestone version, which
// writes defaults. The opponent gives the identity and scores, while opponentCar gives the
// augments and upgrades.
void Analytics::PvGEvents::AddPvGOpponentPayload(Payload& payload, const Opponent& opponent,
                                                 const OpponentCar& opponentCar) {
    if (!opponent) return;
    // May be null when the car is not in the database; the CarData helpers below receive it
    // unchecked.
    const CarModel car = ModelOf(opponent->carId);
    payload["OpponentCarID"] = CarDataID(car);
    payload["OpponentModel"] = CarDataModel(car);
    payload["OpponentManufacturer"] = CarDataManufacturer(car);
    payload["OpponentCarTier"] = CarDataTier(car);
    payload["OpponentCarClass"] = CarDataClass(car);
    payload["OpponentCarStars"] = CarDataStars(car);
    payload["OpponentCarPP"] = Text(ToInt32(opponent->pp));
    payload["OpponentAugments"] = Text(opponentCar.augmentsEquipped);
    payload["OpponentUpgrades"] = opponentCar.Upgrades();
    payload["OpponentTotalUpgrades"] = Text(opponentCar.TotalUpgradeLevels());
    // The trophies the opponent started with, which also give his rank. OpponentEventScore below
    // reads a different field, so the two must not be swapped.
    payload["OpponentTrophiesAtStart"] = Text(opponent->trophiesAtStart);
    payload["OpponentTrophiesAtStartRank"] = TrophiesRank(opponent->trophiesAtStart);
    payload["OpponentDifficulty"] = NameOf(opponent->difficulty);
    payload["OpponentEventScore"] = Text(opponent->trophies);
    payload["OpponentType"] = OpponentType(opponent->ghostURL);
    // OrEmpty turns a missing address into empty text and OrNone turns empty text into the
    // placeholder, so both cases look the same in the event.
    payload["OpponentGhostURL"] = OrNone(OrEmpty(opponent->ghostURL));
    payload["OpponentID"] = GUIDToString(opponent->vantorId);
    payload["OpponentGhostID"] = GUIDToString(opponent->ghostId);
    payload["OpponentFinishTime"] = F2(opponent->finishTime);
}

void Analytics::PvGEvents::AddPvGRaceCompletePayload(Payload& payload, bool raceWon,
                                                     const Opponent& opponent) {
    if (!opponent) return;
    // The score comes from the opponent, who carries the player's stake for either result: with 30
    // for a win and -10 for a loss, a lost race reports -10.
    payload["TrophiesRaceScore"] =
        Text(raceWon ? opponent->playerTrophiesForWin : opponent->playerTrophiesForLose);
}

// ---------------------------------------------------------------- milestones

void Analytics::MilestoneEvents::Shown(const Event& milestoneEvent) {
    // Needed before the call because the id is read as an argument. No car is known when an event
    // is shown, so this does not go through ReportMilestone.
    if (!milestoneEvent) return;
    ReportShown(&game::AnalyticsSaveData::MilestoneEventsShown, milestoneEvent->id, "PvM.Shown",
                [&](Payload& payload) {
                    AddDefaultPayload(payload);
                    AddEventPayload(payload, milestoneEvent,
                                    Game::MilestoneEventManager()->GetPlayerData(milestoneEvent));
                });
}

void Analytics::MilestoneEvents::Opened(const Event& milestoneEvent, const Shared<UserCar>& userCar) {
    // Passes no fill: the shared blocks already hold what this event reports.
    ReportMilestone("PvM.Opened", milestoneEvent, userCar);
}

void Analytics::MilestoneEvents::Register(const Event& milestoneEvent, const Shared<UserCar>& userCar) {
    ReportMilestone("PvM.Register", milestoneEvent, userCar,
                    [&](Payload& payload) { AddTopMilestonePrizePayload(payload, *milestoneEvent); });
}

void Analytics::MilestoneEvents::UnableToRegister(const Event& milestoneEvent, const Shared<UserCar>& userCar,
                                                  UnableToRegisterType type) {
    ReportMilestone("PvM.UnableToRegister", milestoneEvent, userCar,
                    [&](Payload& payload) { payload["PvMUnableToRegisterType"] = NameOf(type); });
}

void Analytics::MilestoneEvents::StageComplete(const Event& milestoneEvent, int stageIndex,
                                               const Shared<UserCar>& userCar) {
    ReportMilestone("PvM.Stage.Complete", milestoneEvent, userCar, [&](Payload& payload) {
        AddMilestoneClubPayload(payload, userCar);
        // Lists the rewards of the stage just finished, while the last call adds the top prize of
        // the whole event. A bad stage index costs the event these prizes and nothing else.
        AddStagePrizesPayload(payload, *milestoneEvent, stageIndex);
        // The index counts from 0 and the report from 1, so index 0 is sent as 1. PvMStage in the
        // shared block comes from the player's current data instead and need not match this.
        payload["PvMStageComplete"] = Text(stageIndex + 1);
        AddTopMilestonePrizePayload(payload, *milestoneEvent);
    });
}

void Analytics::MilestoneEvents::ClaimPrize(const Event& milestoneEvent, const PlayerData& playerData,
                                            const CompletedPlayerData& completed,
                                            const Shared<Prizes>& prizes, const Shared<Refunds>& refunds) {
    if (!milestoneEvent) return;
    // Does not use ReportMilestone, because that would report the player's live position. A claim
    // reports how far the finished run got, which is in the completed data.
    Report("PvM.ClaimPrize", [&](Payload& payload) {
        AddDefaultPayload(payload);
        // The highest level and stage count from 0 and are moved up by one: level index 6 is rung
        // 7. Without completed data both are 0, the same as for a player who has not entered, and
        // without player data the tickets are 0.
        AddMilestonePayload(payload, *milestoneEvent, completed ? completed->highestLevelIndex + 1 : 0,
                            completed ? completed->highestStageIndex + 1 : 0,
                            playerData ? playerData->numTickets : 0);
        AddMilestoneClubPayload(payload, nullptr);
        AddPrizeItemsPayload(payload, prizes, refunds, "Prize");
        payload["PvMStagesComplete"] = Text(completed ? completed->highestStageIndex : 0);
    });
}

// The ticket block uses the player data passed in, while the shared block asks the manager for its
// own. Whoever calls this should pass data that agrees with the manager's, or the event mixes two
// states.
void Analytics::MilestoneEvents::TicketPurchase(const Event& milestoneEvent, const PlayerData& playerData) {
    ReportMilestone("PvM.Ticket.Purchase", milestoneEvent, nullptr, [&](Payload& payload) {
        LiveEvent::AddTicketPurchasePayload(payload, milestoneEvent, playerData);
    });
}

// Chooses the numbers for AddMilestonePayload. Current level 4 in stage 1, counted from 0, become
// rung 5 and stage 2. Without player data the rung and stage are 0 and the tickets are the event's
// maximum, since none have been used.
void Analytics::MilestoneEvents::AddEventPayload(Payload& payload, const Event& milestoneEvent,
                                                 const PlayerData& playerData) {
    if (!milestoneEvent) return;
    if (playerData)
        AddMilestonePayload(payload, *milestoneEvent, playerData->currentLevel + 1,
                            playerData->currentStage + 1, playerData->numTickets);
    else
        AddMilestonePayload(payload, *milestoneEvent, 0, 0, milestoneEvent->maxTickets);
}

void Analytics::MilestoneEvents::AddOpponentPayload(Payload& payload,
                                                    const Shared<MilestoneEventGhostInfo>& opponent,
                                                    const LiveEvent::OpponentCar& opponentCar,
                                                    const Shared<RaceEventData>& raceEventData) {
    // A missing opponent is reported as an AI one with zeros and placeholders, so the event keeps
    // these keys. The keys that describe the car itself, such as its id, model and class, are not
    // written in this case.
    if (!opponent)
        return SetAll(payload, {{"OpponentAugments", Zero},
                                {"OpponentCarPP", Zero},
                                {"OpponentUpgrades", None},
                                {"OpponentTotalUpgrades", Zero},
                                {"OpponentDifficulty", None},
                                {"OpponentEventScore", Zero},
                                {"OpponentType", "AI"},
                                {"OpponentGhostURL", None},
                                {"OpponentID", None},
                                {"OpponentGhostID", None},
                                {"OpponentFinishTime", Zero}});

    const CarModel car = ModelOf(opponent->carId);
    payload["OpponentAugments"] = Text(opponentCar.augmentsEquipped);
    payload["OpponentCarClass"] = CarDataClass(car);
    payload["OpponentCarID"] = CarDataID(car);
    payload["OpponentCarPP"] = Text(ToInt32(opponent->pp));
    payload["OpponentCarStars"] = CarDataStars(car);
    payload["OpponentCarTier"] = CarDataTier(car);
    // The difficulty is relative to the player, so it needs the car he has selected now; it should
    // be read before the selection changes.
    const Shared<UserCar> playerCar = Game::UserCarManager()->SelectedUserCar();
    // Without race data or a selected car the difficulty key is left out. The value is a
    // calculated index sent as a number, whereas the PvG block sends the name of a difficulty that
    // the opponent already carries.
    if (raceEventData && playerCar)
        payload["OpponentDifficulty"] = Text(EventDifficultiesAsset::Get()->CalculateRaceEventDifficultyIndex(
            *raceEventData, playerCar, opponent->pp, nullptr));
    payload["OpponentFinishTime"] = F2(opponent->finishTime);
    payload["OpponentGhostID"] = GUIDToString(opponent->ghostId);
    payload["OpponentGhostURL"] = OrNone(OrEmpty(opponent->ghostURL));
    // Uses the same rule as the PvG block, so an opponent without a ghost address is reported as
    // "AI" here as well, even though he has an id and a car.
    payload["OpponentType"] = OpponentType(opponent->ghostURL);
    payload["OpponentID"] = GUIDToString(opponent->vantorId);
    payload["OpponentManufacturer"] = CarDataManufacturer(car);
    payload["OpponentModel"] = CarDataModel(car);
    payload["OpponentTotalUpgrades"] = Text(opponentCar.TotalUpgradeLevels());
    payload["OpponentUpgrades"] = opponentCar.Upgrades();
}

}  // namespace torvex::game

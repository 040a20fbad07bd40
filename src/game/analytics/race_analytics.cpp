/*
 * Turns the course of a race into analytics events that share one set of default entries. Setup
 * stores the event names and these defaults, then saves a completion event marked as killed in the
 * player preferences. RaceStart empties the pending moments; the boost, collisions and midpoint go
 * out together when the race is restarted, quit or completed. Quitting and completing delete the
 * saved event, so one still found later belongs to a race that reached neither, and
 * ResendCrashPayload sends it. That has to happen before the next Setup, which overwrites the same
 * key.
 */
#include "game/base/race_analytics.h"

#include "core/json.h"
#include "game/analytics/analytics_save_data.h"
#include "game/analytics/payload_blocks.h"
#include "game/base/live_event_analytics.h"
#include "game/cars/car_skill_action_tracking.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/live_events/smash_event_manager.h"
#include "game/race/race_controller.h"
#include "game/race/race_difficulty.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

using namespace analytics;
using Telemetry = Analytics::Race;

namespace {

// Of the race that was set up last.
AnalyticsRaceEvent g_names;
// Filled by Setup and copied into each event, so fuel, balances and car are those at setup, unless
// an event writes the key again.
Payload g_defaultPayload;

// The list is positional and has to follow the field order of AnalyticsRaceEvent; a swapped pair
// would compile and send events under each other's names. With "PvE." the first one becomes
// "PvE.Race.Start".
AnalyticsRaceEvent NamesWith(const std::string& prefix) {
    const auto name = [&](const char* event) { return prefix + "Race." + event; };
    return {name("Start"), name("Quit"),     name("Complete"), name("WallCollision"), name("OppCollision"),
            name("Boost"), name("Midpoint"), name("Bonus"),    name("Restart"),       name("Pause")};
}

std::string F2(float value) { return FormatFloat(2, value); }

// The assignment drops whatever the payload held, so it has to come before fill. Keys that fill
// writes then win over the defaults of the same name.
void ReportRace(const std::string& eventName, const std::function<void(Payload&)>& fill) {
    Analytics::Report(eventName, [&](Payload& payload) {
        payload = g_defaultPayload;
        fill(payload);
    });
}

// Describes the race that RaceController holds as pending at this moment, so that one must be in
// place before Setup. Without a pending payload, or with one that has no race, the three keys
// taken from it say "None"; the car, tier and control entries are written either way.
Payload MakeDefaultPayload() {
    const Shared<RaceEventPayload>& pending = RaceController::RaceEventPayload();
    const Shared<RaceEventData> race = pending ? pending->RaceEvent() : nullptr;
    Payload payload;
    AddDefaultPayload(payload);
    AddCarDataPayload(payload);
    payload["AttemptedRaceDifficulty"] = race ? Text(GetRaceEventDifficultyIndex(*pending)) : Analytics::None;
    payload["Challenge"] = race ? pending->TierEvent()->DisplayName : Analytics::None;
    payload["ChallengeName"] = race ? race->Name : Analytics::None;
    payload["CurrentMaxTier"] = CurrentMaxTier();
    AddRaceIdentityPayload(payload);
    payload["ControlType"] = ControlType();
    payload["RaceCameraView"] = RaceCameraView();
    payload["ControlSensitivity"] = ControlSensitivity();
    return payload;
}

// Serves both the real finish and the event saved in advance by SaveCrashPayload, which passes an
// empty result and empty rewards. It therefore has to cope with a missing skill tracker and a
// missing race.
void AddCompletePayload(Payload& payload, Telemetry::CompletionState state, const Telemetry::Result& result,
                        const Telemetry::Rewards& rewards) {
    using Action = CarSkillActionTracking::TrackedAction;
    const Shared<RaceEventPayload>& pending = RaceController::RaceEventPayload();
    const Shared<RaceEventData> race = pending ? pending->RaceEvent() : nullptr;
    const CarSkillActionTracking* skill = result.carSkillActionTracking;
    payload["CashEarned"] = Text(rewards.cashReward);
    payload["GoldEarned"] = Text(rewards.goldReward);
    payload["Club.Points.Earned"] = Text(rewards.clubPointsReward);
    payload["Club.Passive.Bonus.Multiplier"] = F2(rewards.passiveClubBonus);
    payload["Won"] = Text(result.won);
    payload["FinishPosition"] = Text(result.finishPosition);
    // The opponents plus the player: three variants give 4, and no race gives 0.
    payload["TotalVehicles"] = Text(race ? race->OpponentCarVariants.Count() + 1 : 0);
    payload["FinishTime"] = F2(result.finishTime);
    payload["Completed"] = NameOf(state);
    // Read anew under its own key, next to the fuel entries that date from setup.
    payload["FuelLeft"] = CurrentFuel();
    payload["Restarts"] = Text(result.restarts);
    payload["Drifting"] = Text(skill ? skill->TrackerTotalActionDistance(Action::Drifting) : 0);
    payload["Drafting"] = Text(skill ? skill->TrackerTotalActionDistance(Action::Drafting) : 0);
    payload["AirTime"] = Text(skill ? skill->TrackerTotalActionTime(Action::Jumping) : 0);
}

// Writes the samples as comma-separated text. "Coords" holds all x values, a semicolon, then all z
// values: the points (1, 5) and (2, 6) become "1,2;5,6".
void AddSpeedCurve(Payload& payload, const Telemetry::Result& result) {
    // The four lists are read with one index, so the shortest sets the count. With 10 times but 9
    // speeds, the tenth sample is dropped everywhere; if one list is empty, none of the three keys
    // is written.
    const size_t count = std::min({result.raceTimes.size(), result.raceSpeeds.size(),
                                   result.raceXCoords.size(), result.raceZCoords.size()});
    if (count == 0) return;
    const auto joined = [count](const auto& samples, const char* format) {
        std::string text;
        for (size_t i = 0; i < count; ++i) text += (i == 0 ? "" : ",") + Format(format, samples[i]);
        return text;
    };
    payload["PosTime"] = joined(result.raceTimes, "{0:F1}");
    payload["Speeds"] = joined(result.raceSpeeds, "{0:F1}");
    payload["Coords"] = joined(result.raceXCoords, "{0}") + ";" + joined(result.raceZCoords, "{0}");
}

void AddCollisionCounts(Payload& payload, int walls, int opponents) {
    payload["WallCollisions"] = Text(walls);
    payload["OpponentCollisions"] = Text(opponents);
}

void AddStanding(Payload& payload, const Telemetry::Standing& standing) {
    payload["RacePosition"] = Text(standing.currentPosition);
    payload["PosTime"] = F2(standing.time);
    AddCollisionCounts(payload, standing.numWallCollisions, standing.numOpponentCollisions);
}

void AddFrameRates(Payload& payload) {
    // The lowest rate starts at a marker value, which must not reach the event as if it had been
    // measured; 0 is sent in its place.
    payload["MinFPS"] = F2(Telemetry::MinFrameRate == Telemetry::kNoFrameRate ? 0 : Telemetry::MinFrameRate);
    payload["MaxFPS"] = F2(Telemetry::MaxFrameRate);
    payload["MeanFPS"] = F2(Telemetry::MeanFrameRate);
}

// Sends one event for the whole list, with the index in the key: the second collision is found
// under "1_PosTime", "1_XPosCoords" and "1_ZPosCoords". An empty list is still reported, with
// nothing but the defaults.
void ReportCollisions(const std::string& eventName,
                      const std::vector<Telemetry::CollisionEventData>& collisions) {
    ReportRace(eventName, [&](Payload& payload) {
        for (size_t i = 0; i < collisions.size(); ++i) {
            payload[Format("{0}_PosTime", i)] = F2(collisions[i].Time);
            payload[Format("{0}_XPosCoords", i)] = F2(collisions[i].Position.x);
            payload[Format("{0}_ZPosCoords", i)] = F2(collisions[i].Position.z);
        }
    });
}

// Sends the kept moments before the event that ends the run. It leaves them in place; only
// RaceStart empties them, so a second call without a start in between would send the same moments
// again.
void SendPendingEvents() {
    if (const auto& boost = Telemetry::PendingBoostEvent)
        ReportRace(g_names.RaceBoostEventName, [&](Payload& payload) {
            payload["PosTime"] = F2(boost->Time);
            payload["Speed"] = F2(boost->Speed);
            payload["Distance"] = F2(boost->Distance);
            payload["ZPosCoords"] = F2(boost->Position.z);
        });
    ReportCollisions(g_names.RaceWallCollisionEventName, Telemetry::PendingWallCollisionEvents);
    ReportCollisions(g_names.RaceOppCollisionEventName, Telemetry::PendingOpponentCollisionEvents);
    if (const auto& middle = Telemetry::PendingMidPointEvent)
        ReportRace(g_names.RaceMidPointEventName, [&](Payload& payload) {
            payload["Time"] = F2(middle->Time);
            AddCollisionCounts(payload, middle->NumWallCollisions, middle->NumOpponentCollisions);
            // Comes last, so these entries replace defaults and counts of the same name.
            SetAll(payload, middle->SupplementalDefaultPayload);
        });
}

// The event name is given by the caller and not taken from g_names, but the defaults are still
// those of the race that was set up last.
void ReportAnotherTry(const char* eventName, const char* key, const std::string& value,
                      const Payload& supplemental) {
    ReportRace(eventName, [&](Payload& payload) {
        payload[key] = value;
        SetAll(payload, supplemental);
    });
}

// Prepares, while the game is still running, the event to be sent should it die during the race.
// The result is all defaults, and "FuelLeft" is the fuel at setup.
void SaveCrashPayload() {
    Debug::Log("Saving race crash payload for {0}", g_names.RaceCompleteEventName);
    Payload payload = g_defaultPayload;
    AddCompletePayload(payload, Telemetry::CompletionState::Killed, {}, {});
    // The name travels inside the payload, since g_names will not have survived when it is read
    // back. ProcessCrashPayload takes it out again.
    payload[Telemetry::EventNameKey] = g_names.RaceCompleteEventName;
    VantorPlayerPrefs::SetString(Telemetry::CrashPayloadKey, ToJson(JsonObject(ToObjectPayload(payload))));
}

void ProcessCrashPayload() {
    const std::string saved = VantorPlayerPrefs::GetString(Telemetry::CrashPayloadKey);
    if (saved.empty()) return;
    Payload payload;
    for (const auto& [key, value] : ParseAnyJson(saved).As<JsonObject>())
        payload.Set(key, value.If<std::string>());
    const std::string eventName = payload[Telemetry::EventNameKey].value();
    payload.Remove(Telemetry::EventNameKey);
    Debug::Log("Sending saved race crash payload for {0}", eventName);
    // Sent directly and not through ReportRace: the saved entries already include the defaults of
    // their own race, and g_defaultPayload may be unfilled or describe another one.
    Analytics::Send(eventName, payload);
}

// Without analytics the saved event is kept, so that a later run can still send it.
void ClearCrashPayload() {
    if (Analytics::Exists()) VantorPlayerPrefs::DeleteKey(Telemetry::CrashPayloadKey);
}

}  // namespace

// ---------------------------------------------------------------- kinds of race

AnalyticsRaceEvent AnalyticsRaceEvent::GetAnalyticsForRaceType(RaceEventType type) {
    // Each kind starts from the common set under its own prefix, and then changes the names that
    // differ. Types without a case share the default set.
    AnalyticsRaceEvent names;
    switch (type) {
        case RaceEventType::LiveLadder: return NamesWith("PvE.");
        case RaceEventType::PvG:
            names = NamesWith("PvG.");
            names.RaceRestartEventName = "";
            return names;
        case RaceEventType::Smash:
            names = NamesWith("Smash.");
            names.RaceOppCollisionEventName = names.RaceRestartEventName = "";
            return names;
        case RaceEventType::Milestone:
            names = NamesWith("PvM.");
            names.RaceRestartEventName = "PvM.Race.Retry";
            return names;
        default: return NamesWith("");
    }
}

// The restart and bonus names are not listed and keep their default values.
AnalyticsRaceEvent AnalyticsRaceEvent::AnalyticsFTUEEvent() {
    return {.RaceStartEventName = "Ftue.2.racestart",
            .RaceQuitEventName = "Ftue.4B.firstracequit",
            .RaceCompleteEventName = "Ftue.4A.firstracecomplete",
            .RaceWallCollisionEventName = "Ftue.3A.racewallcollision",
            .RaceOppCollisionEventName = "Ftue.3B.raceoppcollision",
            .RaceBoostEventName = "Ftue.3C.raceboost",
            .RaceMidPointEventName = "Ftue.3.racemidpoint",
            .RacePauseEventName = "Ftue.firstracepause"};
}

namespace {

Analytics::LiveEvent::OpponentCar OpponentCarOf(const GhostOpponent& opponent) {
    return {opponent.m_carLevels, opponent.m_carAugmentsEquipped};
}

}  // namespace

// Adds what only this kind of live event has; other kinds yield an empty payload. For ladder, PvG
// and milestone races, nothing is added when the manager finds no event for the tier event.
Payload AnalyticsRaceEvent::GetSupplementalDefaultPayload(const RaceEventPayload& race) {
    Payload payload;
    const Shared<TierEvent>& tierEvent = race.TierEvent();
    switch (race.RaceEventType()) {
        case RaceEventType::LiveLadder:
            if (const auto event = Game::PVELadderManager()->LadderEventForTierEvent(tierEvent))
                Analytics::PvELadder::AddLadderEventPayload(payload, event);
            break;
        case RaceEventType::PvG:
            if (const auto event = Game::PVGEventManager()->PVGEventForTierEvent(tierEvent)) {
                Analytics::PvGEvents::AddPvGEventPayload(payload, event);
                // Leaves the switch, not just the condition: the event's entries stay, and front()
                // is not called on an empty list.
                if (race.PVGRaceOpponents.empty()) break;
                const PVGRaceOpponentData& opponent = *race.PVGRaceOpponents.front();
                Analytics::PvGEvents::AddPvGOpponentPayload(payload, opponent.m_opponent,
                                                            OpponentCarOf(opponent));
            }
            break;
        case RaceEventType::Smash:
            Analytics::SmashEvents::AddSmashEventPayload(
                payload, Game::SmashEventManager()->SmashEventForTierEvent(tierEvent), race.IsFreeRace);
            break;
        case RaceEventType::Milestone:
            if (const auto event = Game::MilestoneEventManager()->GetMilestoneEvent(tierEvent)) {
                Analytics::MilestoneEvents::AddEventPayload(
                    payload, event, Game::MilestoneEventManager()->GetPlayerData(event));
                // The opponent block is added even without an opponent, then from a null ghost and
                // a default car.
                const auto& opponent = race.MilestoneEventRaceOpponentData;
                Analytics::MilestoneEvents::AddOpponentPayload(
                    payload, opponent ? opponent->m_ghostInfo : nullptr,
                    opponent ? OpponentCarOf(*opponent) : Analytics::LiveEvent::OpponentCar(),
                    race.RaceEvent());
            }
            break;
        default: break;
    }
    return payload;
}

// The argument only supplies the entries special to the kind of race; the general ones come from
// the race pending in RaceController. A null payload just means no special entries.
void AnalyticsRaceEvent::RaceAnalyticsSetup(const Shared<RaceEventPayload>& payload) const {
    if (!Analytics::Exists()) return;
    Telemetry::Setup(*this, payload ? GetSupplementalDefaultPayload(*payload) : Payload());
}

// ---------------------------------------------------------------- a race

void Telemetry::Setup(const AnalyticsRaceEvent& names, const Payload& supplemental) {
    if (!Exists()) return;
    // Names and defaults have to be complete before the crash payload is saved, as
    // SaveCrashPayload reads both. The supplemental entries go in after the general ones and win
    // over them.
    g_names = names;
    g_defaultPayload = MakeDefaultPayload();
    SetAll(g_defaultPayload, supplemental);
    // A kind of race without a completion event has no name to send a crash under, so nothing is
    // saved for it.
    if (!names.RaceCompleteEventName.empty())
        Guard(nullptr, "saving the race's crash payload", &SaveCrashPayload);
}

void Telemetry::RaceStart() {
    constexpr size_t kUsualCollisions = 64;  // they are recorded within a fixed step, which allocates nothing
    PendingBoostEvent.reset();
    PendingMidPointEvent.reset();
    for (auto* collisions : {&PendingWallCollisionEvents, &PendingOpponentCollisionEvents}) {
        collisions->clear();
        collisions->reserve(kUsualCollisions);
    }
    RaceReset();
    ReportRace(g_names.RaceStartEventName, [](Payload& payload) {
        // Seconds from the last splash screen to this call: shown at 100 and started at 105.5
        // gives 5.5.
        payload["LoadTime"] = Text(static_cast<float>(Clock::RealTime()) - LastSplashScreenShowTime);
    });
}

// The minimum starts at the marker that AddFrameRates recognises, since a start at 0 would look
// like a measured rate.
void Telemetry::RaceReset() {
    MinFrameRate = kNoFrameRate;
    MaxFrameRate = MeanFrameRate = 0;
}

// Sent at once, without the pending moments, because the race goes on and they are still being
// collected.
void Telemetry::RacePause(const Standing& standing) {
    ReportRace(g_names.RacePauseEventName, [&](Payload& payload) { AddStanding(payload, standing); });
}

// The crash payload stays saved, since the run that follows can still be cut short.
void Telemetry::RaceRestart(const Standing& standing) {
    SendPendingEvents();
    ReportRace(g_names.RaceRestartEventName, [&](Payload& payload) { AddStanding(payload, standing); });
}

void Telemetry::RaceQuit(const Standing& standing) {
    SendPendingEvents();
    ReportRace(g_names.RaceQuitEventName, [&](Payload& payload) {
        AddStanding(payload, standing);
        AddFrameRates(payload);
    });
    // From here on the race has its own ending; a payload left behind would report it a second
    // time, as killed.
    ClearCrashPayload();
}

void Telemetry::RaceComplete(const Result& result, const Rewards& rewards, const Payload& supplemental) {
    SendPendingEvents();
    if (AnalyticsSaveData) AnalyticsSaveData->AddRaceCompleted();
    ReportRace(g_names.RaceCompleteEventName, [&](Payload& payload) {
        AddCompletePayload(payload, CompletionState::Finished, result, rewards);
        AddSpeedCurve(payload, result);
        payload["LapCount"] = Text(result.lapCount);
        payload["BoostLength"] = F2(result.boostLength);
        payload["BoostActivatedAmount"] = Text(result.boostActivatedAmount);
        payload["SuperBoost"] = YesNo(result.superBoostUsed);
        AddCollisionCounts(payload, result.numWallCollisions, result.numOpponentCollisions);
        payload["OpponentFinishTime"] = F2(result.opponentFinishTime);
        payload["OpponentFinishPosition"] = Text(result.opponentFinishPosition);
        payload["OpponentPercentCompletion"] = F2(result.opponentPercentCompletion);
        payload["OpponentEstimatedFinishTime"] = F2(result.opponentEstimatedFinishTime);
        AddFrameRates(payload);
        // Read again, replacing the values from setup, so that the event tells the controls and
        // camera in use at the finish.
        payload["ControlType"] = ControlType();
        payload["RaceCameraView"] = RaceCameraView();
        // The order decides who wins: the caller's entries replace those above, and the install
        // and login entries replace the caller's.
        SetAll(payload, supplemental);
        AddInstallAndLoginPayload(payload);
    });
    ClearCrashPayload();
}

// Builds on the defaults too, so it has to be called before the next race is set up.
void Telemetry::RaceBonus(const Shared<Prizes>& prizes, const Shared<Refunds>& refunds) {
    ReportRace(g_names.RaceBonusEventName,
               [&](Payload& payload) { AddPrizeItemsPayload(payload, prizes, refunds, "Item"); });
}

// The key tells how the new try was paid for: the gold variants carry the amount, and the ad
// variants use a key of their own under the same event name.
void Telemetry::RaceRematchGold(int rematchForGoldAmount, const Payload& supplemental) {
    ReportAnotherTry("PvG.Race.Rematch", "RematchForGold", Text(rematchForGoldAmount), supplemental);
}
void Telemetry::RaceRematchAd(const Payload& supplemental) {
    ReportAnotherTry("PvG.Race.Rematch", "RematchForAd", "", supplemental);
}
void Telemetry::RaceRetryGold(int retryForGoldAmount, const Payload& supplemental) {
    ReportAnotherTry("PvG.Race.Retry", "RetryForGold", Text(retryForGoldAmount), supplemental);
}
void Telemetry::RaceRetryAd(const Payload& supplemental) {
    ReportAnotherTry("PvG.Race.Retry", "RetryForAd", "", supplemental);
}

// Deletes the payload after the attempt, so that the next launch does not send it again.
void Telemetry::ResendCrashPayload() {
    if (!VantorPlayerPrefs::HasKey(CrashPayloadKey)) return;
    Guard(nullptr, "sending the last race's crash payload", &ProcessCrashPayload);
    ClearCrashPayload();
}

}  // namespace torvex::game

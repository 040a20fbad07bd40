/*
 * Puts together the texts on a race's sign from the payload, the state and, for live events, the
 * event and the player's entry in it, which may be null. The race's kind picks the wording; the
 * live helpers then go by the type of event or entry. Nothing is kept between calls: countdowns
 * are measured against the server's clock, so they move when the caller asks again. LiveInfo gives
 * the time and EventDescription the words beside it, so their conditions have to be changed
 * together.
 */
#include "ui/map/race_texts.h"

#include "engine/uikit/localisation/texts.h"
#include "game/data/events/milestone_event.h"
#include "game/data/events/pvg_event.h"
#include "game/entry/race_facts.h"
#include "game/live_events/smash_event_manager.h"
#include "game/player/opponent_names.h"
#include "game/player/user_tier_manager.h"
#include "ui/entry/race_looks.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;
using Kind = RaceEventType;
using Kinds = RaceEventTypeExtensions;

std::string Share(int64_t part, int64_t whole) { return Format("{0}/{1}", part, whole); }

// Counts levels across stages and shows the one being played. With stages of 3, 4 and 5 levels, a
// player at currentStage 1 and currentLevel 2 has done 3 + 2, which reads "6/12"; without an entry
// it is "1/12".
std::string MilestoneRound(const MilestoneEvent& event, const Shared<MilestoneEventPlayerData>& entry) {
    if (entry && entry->hasFinished) return "";
    int32_t done = entry ? entry->currentLevel : 0, all = 0;
    for (int stage = 0; stage < event.stages.Count(); ++stage) {
        all += event.stages[stage]->levels.Count();
        if (entry && stage < entry->currentStage) done += event.stages[stage]->levels.Count();
    }
    return Share(done + 1, all);
}

std::string LiveRound(const LiveRace& live) {
    if (const auto ladder = live.event.As<LadderEvent>()) {
        // The rung counts from zero. Of 10 rungs, rung 9 reads "10/10", and rung 10 means that the
        // ladder is climbed and leaves the text empty.
        const int32_t rung = live.entry ? live.entry.As<LadderEventPlayerData>()->rung : 0;
        return rung < ladder->totalRungs ? Share(rung + 1, ladder->totalRungs) : "";
    }
    if (const auto milestones = live.event.As<MilestoneEvent>())
        return MilestoneRound(*milestones, live.entry.As<MilestoneEventPlayerData>());
    // Points, not a position, so nothing is added. The last point step is the goal; the list must
    // hold at least one.
    if (const auto smash = live.event.As<SmashEvent>())
        return Share(live.entry ? live.entry.As<SmashEventPlayerData>()->highestPoints : 0,
                     SmashEventManager::GetPointStepsForSmashEvent(smash).back());
    return "";
}

std::string BossLadderRound(CarClass carClass) {
    const auto ladder = Game::UserTierManager()->GetCarClassCarLadderEvent(carClass, Kind::BossLadder);
    const Shared<CarLadderRound> round = ladder ? ladder->GetCurrentRound() : nullptr;
    if (!round) return "";
    const int races = round->TierRaceEventDataList.Count();
    // The index may stand past the last race: with 5 races, index 2 reads "3/5" and index 5 is
    // held at "5/5".
    return Share(std::min(round->CurrentCarLadderIndex + 1, races), races);
}

std::string LiveInfo(const RaceEventPayload& payload, const RaceState& state) {
    const auto [event, entry] = LiveRaceOf(payload);
    if (!event) return "";
    const DateTime now = Game::ServerUtcDateTime();
    const auto until = [&](DateTime end) { return FormatCountdown(end - now); };

    if (const auto smash = event.As<SmashEvent>()) {
        const bool hasAllPrizes =
            entry && entry.As<SmashEventPlayerData>()->prizesWon.Count() >= smash->prizes.Count();
        return hasAllPrizes ? Localise(Key::RACE_COMPLETED) : until(event->endDate);
    }
    // A ladder's entry has an end of its own, which counts here instead of the event's. Hence this
    // comes before the general case for entries.
    if (const auto climber = entry.As<LadderEventPlayerData>())
        return now < climber->endDateTime ? until(climber->endDateTime) : "";
    if (entry && now < event->endDate && !state.isCompleted) return until(event->endDate);
    // Reached when the event is over or the player has completed it. A completed entry already has
    // its description, so this stays empty; an event that ran out uncompleted gets the title for
    // prizes.
    if (entry)  // the description may say it already
        return EventDescription(payload, state).empty() ? Localise(Key::PRIZES_TITLE) : "";

    // From here on the player has no entry, so the registration's dates matter, not the event's
    // end.
    if (event->startDate <= now && now < event->registrationStartDateTime)
        return until(event->registrationStartDateTime);
    if (event->registrationStartDateTime <= now && now <= event->registrationEndDateTime)
        return until(event->registrationEndDateTime);
    return state.isLocked ? Localise(Key::REGISTRATION_CLOSED) : "";
}

}  // namespace

std::string RaceName(const RaceEventPayload& payload) {
    if (const Shared<BossData> boss = BossOf(payload)) return BossName(*boss);
    // An event without a name gives an empty text; it doesn't fall back to the tier's name.
    if (const Shared<EventBase> event = LiveRaceOf(payload).event) return event->name.value_or("");
    if (!payload.TierEvent()) return "";
    const std::string& name = payload.TierEvent()->DisplayName;
    // RaceEventIndex counts from zero, so the first rung gets a 1 after the ladder's name.
    return payload.RaceEventType() == Kind::Ladder ? Format("{0} {1}", name, payload.RaceEventIndex + 1)
                                                   : name;
}

std::string RaceKindTitle(const RaceEventPayload& payload) {
    switch (payload.RaceEventType()) {
        case Kind::Ladder: return Localise(Key::LADDER);
        case Kind::EasyMoney: return Localise(Key::EASY);
        case Kind::Daily: return Localise(Key::DAILY);
        case Kind::DoublePayout: return Localise(Key::DOUBLE);
        case Kind::Smash: return Localise(Key::SMASH);
        case Kind::DailyClass:
            return Localise(KeyByClass(payload.CarClass(), Key::DAILY_OFFROAD, Key::DAILY_TRACKS_AND_LAPS,
                                       Key::DAILY_ITALY));
        default: return "";
    }
}

std::string RoundText(const RaceEventPayload& payload) {
    const Shared<RaceEventData> race = payload.RaceEvent();
    switch (payload.RaceEventType()) {
        case Kind::Ladder:
            return race ? Share(payload.RaceEventIndex + 1, payload.TierEvent()->RaceEvents.Count()) : "";
        case Kind::Boss:
            if (!race || payload.IsAttemptingSuperBoostBossRace()) return "";
            // BossIndex goes in as it is, whereas the ladder's index above needs one added.
            return Share(race->BossIndex,
                         TierDatabase::Get(payload.CarClass(), payload.Tier())->BossEvents.Count());
        case Kind::BossLadder: return BossLadderRound(payload.CarClass());
        // Kinds without a case of their own end here, and get a round if their event is a ladder,
        // milestone or smash event.
        default: return LiveRound(LiveRaceOf(payload));
    }
}

RaceInfo InfoOf(const RaceEventPayload& payload, const RaceState& state) {
    const Kind kind = payload.RaceEventType();
    // The order decides: the tutorial's lock hides even a live event's countdown, and live events
    // have texts of their own for being completed or locked. Past the next three checks, the race
    // is an ordinary one that is locked.
    if (state.inFTUELock) return {Localise(Key::RACE_LOCKED)};
    if (Kinds::IsLiveEvent(kind)) return {LiveInfo(payload, state)};
    if (state.isCompleted) return {Localise(Key::RACE_COMPLETED)};
    if (!state.isLocked) return {};

    const Shared<RaceEventData> race = payload.RaceEvent();
    const Shared<UserTier> progress = ProgressOf(payload);
    if (IsLapsCampaignClosed(payload.CarClass())) return {Localise(Key::RACE_FINISH_TIER_S)};
    // A car with 300 PP before a boss who asks for 350 gives "350" and the power icon. With enough
    // PP, the race is locked for another reason and falls through to the general text.
    if (race && IsBossRace(kind) && payload.CurrentCarPP() < race->MinPP)
        return {FormatAmount(race->MinPP), true};
    // The countdown appears once enough bosses are beaten; before that, waiting alone wouldn't
    // open the race.
    if (race && progress && IsTimedRace(kind) && progress->bossRacesWon >= race->MinBossesBeaten) {
        const auto seconds = static_cast<int64_t>(TimeUntilAvailable(payload).TotalSeconds());
        // 3725 seconds read "01:02:05". Hours aren't wrapped into days: 90000 seconds read
        // "25:00:00".
        return {Format("{0:D2}:{1:D2}:{2:D2}", seconds / 3600, seconds / 60 % 60, seconds % 60)};
    }
    return {Localise(Key::RACE_LOCKED)};
}

std::string EventDescription(const RaceEventPayload& payload, const RaceState& state) {
    const auto [event, entry] = LiveRaceOf(payload);
    // A smash event gets no description, as LiveInfo shows its time or its completion without one.
    if (!event || state.inFTUELock || payload.RaceEventType() == Kind::Smash) return "";
    const DateTime now = Game::ServerUtcDateTime();
    // In a ghost event the entry stays of interest after the end: first while results are worked
    // out, then when prizes are ready. With a text in each case, LiveInfo adds no title for
    // prizes.
    if (const auto duellist = entry.As<PvGEventPlayerData>())
        return Localise(now <= event->endDate   ? Key::ENDS_IN
                        : duellist->prizesReady ? Key::PVG_MAP_NODE_PRIZES_READY
                                                : Key::PVG_MAP_NODE_CALCULATING);
    if (entry) return state.isCompleted ? Localise(Key::RACE_COMPLETED) : "";
    if (now > event->registrationEndDateTime) return "";
    // Matches LiveInfo's countdowns: to the start of registration before it opens, then to its
    // end.
    return Localise(now < event->registrationStartDateTime ? Key::STARTS_IN : Key::REGISTRATION_ENTRY_ENDS);
}

}  // namespace torvex::game

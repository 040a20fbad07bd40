/*
 * Works as a small state machine that takes one race from a list and starts it. OnCreate fills the
 * list or leaves that to GlobalSetup, an update then takes the first race, Prepare boots the game,
 * and IterationRun checks the race and goes to it. The rest of the list lives in the local
 * settings, which carry it from one start of the program to the next.
 */
#include "tools/test_races/car_resolver_local_opponents_runner.h"

#include "engine/app/app.h"
#include "game/base/database_asset_manager.h"
#include "game/data/races/race_database.h"

namespace torvex::game {

DESCRIBE(CarResolverLocalOpponentsRunner, Component) {
    FIELDS(m_tier, m_carClass, m_raceEventId, m_time_scale);
}

void CarResolverLocalOpponentsRunner::OnCreate() {
    // Without this the node, and its state with it, would go when another scene replaces its own.
    GetNode()->KeepAcrossScenes();
    DatabaseAssetManager::Initialise();  // the list is made before the game boots
    if (!m_raceEventId.empty())
        m_toProcess = {m_raceEventId};
    else if (!m_settings.GetString(kInputKey).empty())
        m_toProcess = m_settings.GetStringList(kInputKey);
    SetState(m_toProcess.empty() ? State::GlobalSetup : State::FindingIteration);
}

void CarResolverLocalOpponentsRunner::SetState(State state) {
    // Written before the work is done, because a case may call SetState again and the inner state
    // has to be the one that stays.
    m_state = state;
    switch (state) {
        case State::GlobalSetup:
            m_toProcess = GetEventsForTier(m_carClass, m_tier);
            return SetState(State::FindingIteration);
        case State::IterationSetup: Start(Prepare()); return;
        case State::IterationRun: return Validate() ? Setup() : SetState(State::Done);
        case State::Done: m_toProcess.clear(); return;
        case State::Initial:
        case State::FindingIteration: return;
    }
}

void CarResolverLocalOpponentsRunner::OnUpdate() {
    if (m_state == State::FindingIteration) return TakeNextRace();
    if (m_state != State::Done) return;
    // Leaving Done makes sure that the end is handled once and not on every update.
    SetState(State::Initial);
    if (Clock::IsHeadless()) App::Quit(1);  // no race was driven, and nobody waits
}

std::vector<std::string> CarResolverLocalOpponentsRunner::GetEventsForTier(CarClass carClass, int32_t tier) {
    const Shared<TierData> data = TierDatabase::Get(carClass, tier);
    // An empty list isn't an error here: the next update finds nothing to take and goes to Done.
    if (!data) return {};
    std::vector<Shared<TierEvent>> events(data->BossEvents.begin(), data->BossEvents.end());
    events.insert(events.end(), data->BossLadderEvents.begin(), data->BossLadderEvents.end());
    for (const auto& event : {data->DoublePayoutEvent, data->EasyMoneyEvent, data->LadderEvent})
        events.push_back(event);
    std::vector<std::string> ids;
    for (const Shared<TierEvent>& event : events)
        for (const auto& race : event->RaceEvents) ids.push_back(race->RaceEventGuid.ToString());
    return ids;
}

// What is left is kept, so that the next start goes on with it.
void CarResolverLocalOpponentsRunner::TakeNextRace() {
    if (m_toProcess.empty()) return SetState(State::Done);
    m_race_event_guid = Guid::Parse(TakeFirst(m_toProcess)).value_or(Guid());
    // With races A, B and C, this start drives A and stores B and C, and the next one takes B.
    // After the last race the key is deleted, so a later start no longer finds a list to go on
    // with.
    if (m_toProcess.empty())
        m_settings.Delete(kInputKey);
    else
        m_settings.SetStringList(kInputKey, m_toProcess);
    m_toProcess.clear();
    SetState(State::IterationSetup);
}

Routine CarResolverLocalOpponentsRunner::Prepare() {
    co_await CarResolverRun::Boot();
    SetState(State::IterationRun);
}

bool CarResolverLocalOpponentsRunner::Validate() {
    // Both checks run before either result is looked at, so a bad race doesn't hide a bad track.
    const bool isRace = m_run.TakeRaceEvent(m_race_event_guid), hasTrack = m_run.CheckTrack();
    if (isRace && hasTrack) return true;
    Finish();
    return false;
}

// The rest of the list is dropped, too.
void CarResolverLocalOpponentsRunner::Finish() {
    m_settings.Delete(kInputKey);
    m_toProcess.clear();
    m_race_event_guid = {};
}

void CarResolverLocalOpponentsRunner::Setup() {
    m_run.TimeScale = m_time_scale;
    // CarResolver builds the same name for the same race event.
    m_run.GoToRace(Make<TestRacePayload>(), Format("CARRESOLVER_{0}.csv", m_race_event_guid));
}

}  // namespace torvex::game

/*
 * Settles events that are over: it asks the managers to pay out prizes, opens the popup for the
 * result and sends the player to the delivery of won cars. ClaimNext is meant to be called again
 * and again, as it keeps the manager with the open request in m_asked and moves on only after the
 * answer. The request and the popup are separate steps: ShowFinishedEvent works from the game
 * event and its payload alone.
 */
#include "ui/live_events/finished_events.h"

#include "core/events/game_event_codes.h"
#include "game/entry/race_facts.h"
#include "game/entry/race_state.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/live_events/smash_event_manager.h"
#include "game/popups/splash_screen_data.h"
#include "ui/results/event_popups.h"
#include "ui/results/ghost_event_complete.h"
#include "ui/results/milestones_complete.h"

namespace torvex::game {
namespace {

// Claims the prizes of the first event that is over, and gives the manager that was asked.
Ref<IRaceEventManager> CompleteFinishedEvent() {
    const DateTime now = Game::ServerUtcDateTime();
    const auto find = [](const auto& manager, const auto& isFinished) -> Shared<EventBase> {
        // A manager that is still busy is passed over for this call, and the search goes on with
        // the next kind of event.
        if (manager->WaitingForNetworkResponse()) return nullptr;
        const auto& events = manager->AllEvents();
        const auto found = std::ranges::find_if(events, [&](const Shared<EventBase>& event) {
            // Events the player never entered have no data and can't be finished for them.
            const auto entry = manager->PlayerDataForEvent(event);
            return entry && isFinished(*event, *entry);
        });
        return found == events.end() ? nullptr : *found;
    };
    const Ref<PVELadderManager> ladders = Game::PVELadderManager();
    // Goes by the climber's own end, so a ladder can be completed while the event itself still
    // runs for others.
    if (const auto event =
            find(ladders, [=](const EventBase&, const auto& climber) { return climber.endDateTime < now; })) {
        ladders->NetworkCompleteLadder(ladders->PlayerDataForEvent(event));
        return ladders;
    }
    const Ref<PVGEventManager> duels = Game::PVGEventManager();
    // Goes by prizesReady and not by the clock: an event past its end is left alone until its
    // prizes are there.
    if (const auto event =
            find(duels, [](const EventBase&, const auto& duellist) { return duellist.prizesReady; })) {
        duels->NetworkCompleteEvent(event.As<PvGEvent>());
        return duels;
    }
    const Ref<MilestoneEventManager> milestones = Game::MilestoneEventManager();
    // This manager finds the event itself, so the check for an open request that "find" makes has
    // to be repeated here.
    const auto claimable =
        milestones->WaitingForNetworkResponse() ? nullptr : milestones->CanClaimMilestoneEventPrize();
    if (claimable) {
        milestones->NetworkClaimPrize(claimable);
        return milestones;
    }
    const Ref<SmashEventManager> smashes = Game::SmashEventManager();
    // An entry with hasPaidRun set is left out, even after the end date.
    if (const auto event = find(smashes, [=](const EventBase& smash, const SmashEventPlayerData& entry) {
            return smash.endDate < now && !entry.hasPaidRun;
        })) {
        smashes->NetworkCompleteEvent(event.As<SmashEvent>());
        return smashes;
    }
    return nullptr;
}

}  // namespace

// True means that a request is under way, so call again later. The first call asks a manager, the
// following ones return true until it has answered, and the call that sees the answer asks for the
// next event at once.
bool FinishedEvents::ClaimNext() {
    if (m_asked) {
        if (m_asked->WaitingForNetworkResponse()) return true;
        // Without a proper response this turns false, and the calls after it find nothing until
        // BeginVisit resets the object.
        m_mayGoOn = m_asked->ReceivedNetworkResponse();
        m_asked = nullptr;
    }
    if (m_mayGoOn) m_asked = CompleteFinishedEvent();
    return m_asked != nullptr;
}

bool CanStillBeOpened(const RaceEventPayload& race) {
    const RaceState state = DetermineState(race);
    if (state.isLocked) return false;
    const RaceEventType kind = race.RaceEventType();
    // Ordinary races and ladders pass without a look at the event's end or at isCompleted. The
    // checks below are for the other live events.
    if (!RaceEventTypeExtensions::IsLiveEvent(kind) || RaceEventTypeExtensions::IsLiveLadderEvent(kind))
        return true;
    const Shared<EventBase> event = LiveRaceOf(race).event;
    return event && Game::ServerUtcDateTime() < event->endDate && !state.isCompleted;
}

void RevealPendingPrizeCars() {
    if (!Game::Get()->HasPendingCarToReveal(PendingCarsToReveal::PrizeCars)) return;
    // Open popups go first, so that none is left over the delivery screen.
    Navigation::CloseAllPopups();
    SplashScreenData::GoToScreen(ScreenNames::CarDeliveryScreen, SplashScreenData::RevealImageType::NightTime,
                                 PendingCarsToReveal::PrizeCars);
}

void ShowFinishedEvent(GameEventCode code, const Value& payload) {
    if (code == GameEventCode::PVG_ClaimedPrizes) {
        if (const auto data = PvGEventCompletePopup::CreatePopupDataFromEvent(payload))
            Navigation::OpenPopup(PopupNames::PvGEventCompletePopup, data);
    } else if (code == GameEventCode::Milestone_Completed) {
        if (const auto data = MilestoneEventCompletePopup::CreatePopupDataFromEvent(payload))
            Navigation::OpenPopup(PopupNames::MilestoneEventCompletePopup, data);
    } else if (const auto items = payload.If<List<Value>>(); items && items->Count() >= 2) {
        // The order in the list matters: the ladder comes first, the player's entry second. Any
        // code not handled above ends up here, so the payload's shape alone decides.
        const auto ladder = (*items)[0].If<Shared<LadderEvent>>().value_or(nullptr);
        const auto entry = (*items)[1].If<Shared<LadderEventPlayerData>>().value_or(nullptr);
        if (ladder && entry)
            Navigation::OpenPopup(PopupNames::PvELadderEventEndedPopup,
                                  Make<PvELadderEventEndedPopupData>(ladder, entry));
    }
}

}  // namespace torvex::game

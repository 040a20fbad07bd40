// A developer page for each kind of live event. The tiers' page shows the same of the event that stands in a place.
#include "tools/player_pages/live_event_pages.h"

#include "core/random.h"
#include "engine/uikit/screens/navigation.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/live_events/smash_event_manager.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "tools/player_pages/foldout.h"
#include "ui/kit/screen_sample.h"
#include "ui/results/milestones_complete.h"

namespace torvex::game {
namespace {

// Draws developer pages where live events can be inspected and the player's state in them changed
// by button. Each page hands its manager to DrawEvents, which gives every event a foldout filled
// by DrawLiveEvent. There the server time picks the phase: before the start it stops at a
// countdown, during the event DrawRunning adds the tools for its kind, and after the end a PvG
// event can offer its prizes. The interface is immediate: a button call both draws and answers, so
// the order of calls is the layout, and each draw reads the managers afresh. The managers come
// from Game, hence the pages ask Game::Exists first.
bool ButtonBehind(const std::string& label, std::string_view text, bool isEnabled = true) {
    const GuiHorizontal row(GuiAlign::Left);
    Gui::Label(label, Width(480));
    return EnabledButton(text, isEnabled, 150);
}

// ---------------------------------------------------------------- what all kinds have

void DrawRegistration(IRaceEventManager& manager, const Shared<EventBase>& event) {
    // One reading of the server clock serves the whole function, so the countdown, the open test
    // and the time since closing agree with each other.
    const DateTime now = Game::ServerUtcDateTime();
    Gui::Label(Format("Registrations between {0} and {1}", event->registrationStartDateTime.ToIso(),
                      event->registrationEndDateTime.ToIso()));
    if (now < event->registrationStartDateTime)
        return Gui::Label(Format("Registration starts in {0}", event->registrationStartDateTime - now));

    // The end moment itself still counts as open. Once registration has closed, the function goes
    // on to show whether the player is in, but the buttons below are drawn disabled.
    const bool isRegistered = manager.IsRegisteredForEvent(event),
               isOpen = now <= event->registrationEndDateTime;
    if (!isOpen) Gui::Label(Format("Registration ended {0} ago", now - event->registrationEndDateTime));
    if (isRegistered) {
        const std::string label =
            "You are registered for this event (end date is " + manager.GetEventEndDate(event).ToIso() + ")";
        if (event.As<PvGEvent>()) return Gui::Label(label);  // nobody leaves one of these
        if (ButtonBehind(label, "Unregister", isOpen)) manager.DebugUnregister(event);
    } else if (ButtonBehind("You are not registered for this event", "Register", isOpen)) {
        // Registering needs a car; with none selected the press does nothing.
        if (const auto car = Game::UserCarManager()->SelectedUserCar()) manager.NetworkRegister(event, car);
    }
}

void DrawTickets(IRaceEventManager& manager, const Shared<EventBase>& event) {
    // The count is worked out from the event and the player's data for it. Refill is enabled only
    // below the maximum, so 3/5 can be refilled and 5/5 cannot.
    const int32_t tickets = LiveEventUtil::NumTicketsForEvent(event, manager.GetPlayerDataForEvent(event));
    if (ButtonBehind(Format("Tickets {0}/{1}", tickets, event->maxTickets), "Refill",
                     tickets < event->maxTickets))
        manager.DebugRefillTickets(event);
}

// ---------------------------------------------------------------- progress by kind

void DrawStep(IRaceEventManager& manager, const Shared<EventBase>& event, const std::string& label,
              bool hasBefore, bool hasNext) {
    // Both directions go through DebugChangeProgress, where false means one step back and true one
    // step forward. The caller decides at which ends of the range a button is disabled.
    const GuiHorizontal row(GuiAlign::Left);
    Gui::Label(label, Width(480));
    if (EnabledButton("-1", hasBefore, 150)) manager.DebugChangeProgress(event, false);
    if (EnabledButton("+1", hasNext, 150)) manager.DebugChangeProgress(event, true);
}

void DrawLadder(const Shared<LadderEvent>& ladder) {
    PVELadderManager& manager = *Game::PVELadderManager();
    // The player's entry is dereferenced without a test, so the ladder must be one the player has
    // data for. DrawRunning gets here only after its registration check.
    const int32_t rung = manager.PlayerDataForEvent(ladder)->rung, total = ladder->totalRungs;
    // The rung counts from 0 and is shown from 1. With 10 rungs, rung 0 reads "1/10" and cannot go
    // down, rung 9 reads "10/10" and can still go up, and rung 10 means completed, which leaves
    // only the step back.
    DrawStep(manager, ladder,
             rung < total ? Format("Current rung {0}/{1}", rung + 1, total) : "Ladder completed", rung > 0,
             rung < total);
}

void DrawMilestone(const Shared<MilestoneEvent>& event) {
    MilestoneEventManager& manager = *Game::MilestoneEventManager();
    const MilestoneEventPlayerData& entry = *manager.GetPlayerData(event);
    // This stands before the finished check so that the popup can be tried on a completed event
    // too.
    if (Gui::Button("Show Fake Milestone Complete Popup - with Player Progress", Width(640)))
        MilestoneEventCompletePopup::DebugShowFakePopup(event, true);
    if (entry.hasFinished) return Gui::Label("Milestone Event Completed");
    // The stage index is checked against the list before it is used. Outside the range the level
    // count falls back to 0, and the page still draws.
    const bool hasStage = entry.currentStage >= 0 && entry.currentStage < event->stages.Count();
    const int32_t levels = hasStage ? event->stages[entry.currentStage]->levels.Count() : 0;
    // Stage and level count from 0 in the data, so currentStage 1 of 3 stages reads "2/3".
    Gui::Label(Format("Stage: {0}/{1}", entry.currentStage + 1, event->stages.Count()));
    Gui::Label(Format("Level: {0}/{1}", entry.currentLevel + 1, levels));
    // Both ends are worked out before any button is handled, so the captions and enabled states of
    // one draw describe the same position even when a press changes it.
    const bool isFirst = entry.currentStage <= 0 && entry.currentLevel <= 0,
               isLast = MilestoneEventManager::IsOnFinalLevel(*event, entry);
    const GuiHorizontal row(GuiAlign::Left);
    if (EnabledButton(isFirst ? "Cannot Decrease Level" : "Decrease Level", !isFirst, 350))
        manager.DebugChangeProgress(event, false);
    // Unlike the step down, this button stays enabled at its end of the range: on the final level
    // the same step forward completes the event, and only the caption changes.
    if (Gui::Button(isLast ? "Complete Final Race" : "Increase Level", Width(350)))
        manager.DebugChangeProgress(event, true);
    // The skip is a routine that the manager has to run, so it is passed to Start; calling
    // DebugSkipToFinalLevel alone would not be enough.
    if (!isLast && Gui::Button("Skip to final Race", Width(300)))
        manager.Start("DebugSkipToFinalLevel", manager.DebugSkipToFinalLevel(event));
}

void DrawLeaderboard(PVGEventManager& manager, const Shared<PvGEvent>& event) {
    const PVGEventManager::Leaderboard entries = manager.LeaderboardForEvent(event);
    // Until a leaderboard has been loaded there is nothing to change or list, so fetching is the
    // only choice offered.
    if (!entries.Exists()) {
        if (Gui::Button("Fetch Leaderboard", Width(350))) manager.NetworkRefreshLeaderboard(event);
        return;
    }
    // Each size gets a row of its own, since the row object ends its line when the loop body ends.
    // The minus button sends the negated step, for example -100.
    for (const int32_t step : {10, 100, 1000, 10000}) {
        const GuiHorizontal row(GuiAlign::Left);
        Gui::Label(Format("Change by {0}", step), Width(480));
        if (EnabledButton("-", true, 150)) manager.DebugLeaderboardUpdate(event, -step);
        if (EnabledButton("+", true, 150)) manager.DebugLeaderboardUpdate(event, step);
    }
    if (Gui::Button("Refresh Leaderboard", Width(350))) manager.NetworkRefreshLeaderboard(event);
    for (int32_t i = 0; i < entries.Count(); ++i) {
        const std::string& name = OrEmpty(entries[i]->socialName);
        // Places count from 1 and are padded to three digits, so the first entry starts with
        // "001.". Entries without a social name are listed as UNKNOWN.
        Gui::Label(
            Format("{0:D3}. {1}  {2}", i + 1, name.empty() ? "UNKNOWN" : name, entries[i]->eventScore));
    }
}

void DrawGhostEvent(const Shared<PvGEvent>& event) {
    PVGEventManager& manager = *Game::PVGEventManager();
    // As with the ladder, the entry is used untested and relies on the registration check in
    // DrawRunning.
    const auto entry = manager.PlayerDataForEvent(event);
    Gui::Label(Format("Leaderboard position: {0}", entry->position));
    Gui::Label(Format("Event trophies: {0}", entry->eventTrophies));
    DrawLeaderboard(manager, event);
}

void DrawSmashEvent(const Shared<SmashEvent>& event) {
    SmashEventManager& manager = *Game::SmashEventManager();
    // Offered before the entry is looked up, because a player who has not played yet has no entry
    // and the function would return first. The request takes the tier event, not the event itself.
    if (Gui::Button("Skip Purchase", Width(350)))  // gives a paid run
        manager.NetworkDebugSkipPurchase(manager.GetTierEventForEvent(event));
    const auto entry = manager.PlayerDataForEvent(event);
    if (!entry) return Gui::Label("Event not played yet.");
    const std::string points = Format("Points: {0}", entry->highestPoints);
    // While the manager waits for an answer, a text takes the place of the button, so the request
    // cannot be sent a second time.
    if (manager.WaitingForNetworkResponse())
        Gui::Label("Unregistering...");
    else if (ButtonBehind(points, "Unregister from event"))
        manager.DebugUnregister(event);
}

void DrawRunning(IRaceEventManager& manager, const Shared<EventBase>& event) {
    // Smash events leave here and skip the registration and ticket tools; DrawSmashEvent has its
    // own way to unregister.
    if (const auto smash = event.As<SmashEvent>()) return DrawSmashEvent(smash);
    DrawRegistration(manager, event);
    // Asked after DrawRegistration, not before it, so that a change made by its buttons counts as
    // soon as the manager reports it. The progress functions below depend on this check for their
    // player data.
    if (!manager.IsRegisteredForEvent(event)) return;
    if (const auto ladder = event.As<LadderEvent>()) DrawLadder(ladder);
    if (const auto ghosts = event.As<PvGEvent>()) DrawGhostEvent(ghosts);
    if (const auto milestone = event.As<MilestoneEvent>()) DrawMilestone(milestone);
    DrawTickets(manager, event);
}

void DrawPrizes(const Shared<PvGEvent>& event) {
    PVGEventManager& manager = *Game::PVGEventManager();
    // A player with no entry took no part and sees nothing more. With an entry, claiming waits
    // until prizesReady is set, and a text fills the gap until then.
    const auto entry = manager.PlayerDataForEvent(event);
    if (!entry) return;
    if (!entry->prizesReady) return Gui::Label("Calculating prizes");
    if (Gui::Button("Complete Event & Claim Prizes", Width(480))) manager.NetworkCompleteEvent(event);
}

// ---------------------------------------------------------------- the pages

void DrawEvents(const Ref<IRaceEventManager>& manager, const std::string& noEvents) {
    if (manager->AllEvents().empty()) return Gui::Label(noEvents);
    const IRaceEventManager::Events events = manager->AllEvents();  // a press may replace them
    for (const Shared<EventBase>& event : events) {
        // Only milestone events carry the mark in their title, so a registered one can be spotted
        // while folded.
        const bool isMarked = event.As<MilestoneEvent>() && manager->IsRegisteredForEvent(event);
        const std::string title = OrEmpty(event->name) + (isMarked ? " (Registered):" : ":");
        // The foldout is keyed by the event's id and not by its title: names can be missing or
        // shared, and the title changes when the player registers.
        if (Foldout(title, "live event " + event->id.ToString())) DrawLiveEvent(event);
    }
}

void DrawLadders() {
    if (Game::Exists()) DrawEvents(Game::PVELadderManager(), "No PvE ladders running at the moment.");
}

// With the made-up event of its screen sample.
void ShowFakeEndPopup() {
    // Opens the popup with the data of the first sample that names it, then stops looking. Without
    // such a sample nothing opens.
    for (const ScreenSample::Setup& sample : ScreenSample::All())
        if (sample.name.If<PopupNames>() == PopupNames::PvGEventCompletePopup)
            return Navigation::OpenPopup(PopupNames::PvGEventCompletePopup, sample.data());
}

void DrawGhostEvents() {
    if (!Game::Exists()) return;
    DrawEvents(Game::PVGEventManager(), "No PvG events running at the moment.");
    if (Gui::Button("Show Fake PvG End Popup", Width(480))) ShowFakeEndPopup();
    const GuiHorizontal row(GuiAlign::Left);
    // The state is read from IsHappyHourActive while the buttons write a preference. Exactly one
    // of On and Off is enabled in a draw.
    const bool isShown = PVGEventManager::IsHappyHourActive();
    Gui::Label("  Show Happy Hour UI:", Width(480));
    if (EnabledButton("On", !isShown)) VantorPlayerPrefs::SetBool(PVGEventManager::kTestHappyHourUI, true);
    if (EnabledButton("Off", isShown)) VantorPlayerPrefs::SetBool(PVGEventManager::kTestHappyHourUI, false);
}

void DrawMilestones() {
    if (!Game::Exists()) return;
    DrawEvents(Game::MilestoneEventManager(), "No Milestone Events running at the moment.");
    // Passing no event is what separates this popup from the ones offered inside an event, which
    // pass their own.
    if (Gui::Button("Show Fake Milestone Complete Popup - Event Agnostic", Width(640)))
        MilestoneEventCompletePopup::DebugShowFakePopup(nullptr, false);
}

// The layout of test runs, and what the device remembers of them.
void DrawSmashSeed() {
    using Runs = SmashEventManager;
    // A record counts only when both the seed and the obstacle key are there. The reset then
    // deletes the top score along with them.
    const bool hasRecord = VantorPlayerPrefs::HasKey(Runs::kTestSmashHitSeedRecordKey) &&
                           VantorPlayerPrefs::HasKey(Runs::kTestSmashHitObstacleRecordKey);
    if (EnabledButton("Reset Smash Hit Record", hasRecord, 800))
        for (const char* key : {Runs::kTestSmashHitSeedRecordKey, Runs::kTestSmashHitObstacleRecordKey,
                                Runs::kTestSmashHitTopScoreKey})
            VantorPlayerPrefs::DeleteKey(key);
    const char* const kSeed = Runs::kTestSmashHitSeedOverrideKey;
    // Read once before the buttons, so after a first reroll Remove Override becomes enabled on the
    // next draw.
    const bool isSet = VantorPlayerPrefs::HasKey(kSeed);
    const GuiHorizontal row;
    Gui::Label("Seed Override: " + (isSet ? std::to_string(VantorPlayerPrefs::GetInt(kSeed)) : "Not Set"),
               Width(400));
    // The added 1 shifts the drawn index, so an index of 0 is stored as seed 1.
    if (Gui::Button("Reroll Seed", Width(300)))
        VantorPlayerPrefs::SetInt(kSeed, 1 + Random::Effects().Index(99999));
    if (EnabledButton("Remove Override", isSet, 300)) VantorPlayerPrefs::DeleteKey(kSeed);
}

void DrawSmashEvents() {
    if (!Game::Exists()) return;
    DrawSmashSeed();
    DrawEvents(Game::SmashEventManager(), "No Smash events running at the moment.");
}

// The pages are added while static objects are initialised, and the constant exists only to make
// that happen. The && chain runs from left to right and adds a page only if the calls before it
// returned true.
[[maybe_unused]] const bool kHasPages = DeveloperPanel::AddPage("Ladder Events", DrawLadders) &&
                                        DeveloperPanel::AddPage("PvG Events", DrawGhostEvents) &&
                                        DeveloperPanel::AddPage("Milestone Events", DrawMilestones) &&
                                        DeveloperPanel::AddPage("Smash Events", DrawSmashEvents);

}  // namespace

void DrawLiveEvent(const Shared<EventBase>& event) {
    // The manager is chosen by the event and used at once, so the event must be of a kind that
    // LiveEventsManager has a manager for.
    IRaceEventManager& manager = *LiveEventsManager::GetEventManager(event);
    const DateTime now = Game::ServerUtcDateTime();
    Gui::Label(Format("{0} tier {1}, map slot index {2}", event->carClass, event->tier, event->slotIndex));
    Gui::Label(Format("Active between {0} and {1}", event->startDate.ToIso(), event->endDate.ToIso()));
    // Placed before the time checks, so the popup can be shown for a milestone event that is still
    // to come or already over.
    if (const auto milestone = event.As<MilestoneEvent>();
        milestone && Gui::Button("Show Fake Milestone Complete Popup - All Rewards", Width(640)))
        MilestoneEventCompletePopup::DebugShowFakePopup(milestone, false);
    if (now < event->startDate) return Gui::Label(Format("Starts in {0}", event->startDate - now));
    // The end moment belongs to the event: with an end at 12:00:00 the running tools still show at
    // that moment and give way to "Ended" just after it.
    if (now <= event->endDate) return DrawRunning(manager, event);
    Gui::Label(Format("Ended {0} ago", now - event->endDate));
    if (const auto ghosts = event.As<PvGEvent>()) DrawPrizes(ghosts);
}

}  // namespace torvex::game

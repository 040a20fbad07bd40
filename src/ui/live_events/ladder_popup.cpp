/*
 * Fills the popup of a ladder event from one number, the player's rung. UpdateUI redraws the
 * prizes, ticket, rung label and objective, and shows one of three states: not entered, racing or
 * completed. Before entry the prize list is locked for a moment and then slides by itself, which a
 * coroutine does, so each redraw and the closing of the popup have to stop it. Starting a race is
 * only announced here, and the other overrides supply the ladder's own dates and analytics to the
 * base popup.
 */
#include "ui/live_events/ladder_popup.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/localisation/texts.h"
#include "game/entry/race_gate.h"
#include "game/live_events/pve_ladder_manager.h"
#include "ui/entry/race_panels.h"
#include "ui/entry/race_prizes.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"
#include "ui/live_events/event_samples.h"

namespace torvex::game {

using Key = LocalisationKeys;

DESCRIBE(PvELadderRacePopup, LiveEventRacePopup) {
    FIELDS(m_rungLabel, m_race_objective_text, m_race_objectives_parent, m_race_event_prizes_scroll_rect,
           m_timeBeforeAutoScroll, m_completed_text_parent, m_eventNodeEdgeImage, m_eventNodeImage,
           m_eventNameText, m_eventTicketTintImage);
    OPERATIONS(OnHelpRewardsClicked);
}

void PvELadderRacePopup::OnWillTransitionIn() {
    LiveEventRacePopup::OnWillTransitionIn();
    FollowEvent(GameEventCode::PVE_RegisteredForLadder, GameEventCode::PVE_RefilledTicketsForLadder);
}

void PvELadderRacePopup::OnHasTransitionedOut() {
    LiveEventRacePopup::OnHasTransitionedOut();
    // The routine may still be in its wait and would start the slide on a closed popup. A slide
    // already under way is no longer tied to it and is stopped separately.
    Stop(m_movePrizesToBeginningRoutine);
    if (m_race_event_prizes_scroll_rect) m_race_event_prizes_scroll_rect->StopAutoScroll();
}

void PvELadderRacePopup::OnHelpRewardsClicked() {
    Navigation::OpenPopup(PopupNames::RaceRewardPopup, Make<RacePopupData>(Race()));
}

void PvELadderRacePopup::ReportOpened(const Shared<UserCar>& car) const {
    Analytics::PvELadder::Opened(Ladder(), car);
}
void PvELadderRacePopup::ReportUnableToRegister(const Shared<UserCar>& car, UnableToRegisterType type) const {
    Analytics::PvELadder::UnableToRegister(Ladder(), car, type);
}

// A ladder runs on each player's own clock.
bool PvELadderRacePopup::IsRunningForPlayer(const EventPlayerDataBase& playerData) const {
    const DateTime now = Game::ServerUtcDateTime();
    // Both ends are included. The cast isn't checked, so the caller must pass a ladder's player
    // data.
    return now >= Event()->startDate &&
           now <= static_cast<const LadderEventPlayerData&>(playerData).endDateTime;
}

int32_t PvELadderRacePopup::Rung() const {
    const auto climber = m_popupData->m_playerData.As<LadderEventPlayerData>();
    // A player who hasn't entered gets 0, the same as one on the first rung. Ask IsRegistered to
    // tell them apart.
    return climber ? climber->rung : 0;
}

// The screen below sends the request and loads the track.
void PvELadderRacePopup::StartRace() {
    // Set before the announcement, so that whatever reacts to it already finds the popup waiting.
    m_waitingForRaceToStart = true;
    AnnounceRaceStart(Race());
}

void PvELadderRacePopup::UpdateUI() {
    LiveEventRacePopup::UpdateUI();
    SetupPrizes();
    SetupTicket();
    // Shown from 1 and capped at the top: in a ladder of 10, rung 0 reads "1", rung 9 reads "10",
    // and so does rung 10, when all are beaten.
    SetText(m_rungLabel, std::to_string(std::min(Rung() + 1, Ladder()->totalRungs)));
    const bool isCompleted = IsRegistered() && Rung() == Ladder()->totalRungs;
    SetActive(m_race_objectives_parent, IsRegistered() && !isCompleted);
    SetActive(m_completed_text_parent, isCompleted);
    // Before entry the criteria show if there are some. Afterwards they stay during the climb and
    // give way to the completed text at the top.
    SetActive(m_entry_criteria_parent, IsRegistered() ? !isCompleted : HasEntryCriteria());
    if (!IsRegistered()) return UpdateEntryButton();

    EnableRaceButtons(isCompleted);
    SetText(m_race_objective_text, Race() ? WinConditionOf(*Race()) : "");
}

// Before the entry the list begins at the top prize, and slides down to the first race.
void PvELadderRacePopup::SetupPrizes() {
    const auto rewards = Game::PVELadderManager()->RaceEventRewardsForLadderEvent(Ladder());
    // With no rewards the list is left as it was.
    if (!m_race_event_prizes_scroll_rect || rewards.empty()) return;

    RacePrizeList list;
    list.showBonusRewards = ShowBonusOption::All;
    for (const Shared<RaceEventReward>& reward : rewards) {
        // Taken before the push, so it is this reward's place from 0. On rung 2 the rewards 0 and
        // 1 are completed, 2 is selected, and its RaceNumber is 3.
        const int32_t index = static_cast<int32_t>(list.prizes.size());
        list.prizes.push_back({.RaceEventReward = reward,
                               .RaceName = LocaliseFormat(Key::RACE_LADDER_PRIZE_TITLE, index + 1),
                               .RaceNumber = index + 1,
                               .RaceSelected = index == Rung(),
                               .RaceCompleted = index < Rung()});
    }
    list.snapTo = IsRegistered() ? Rung() + 1 : static_cast<int32_t>(rewards.size()) - 1;
    m_race_event_prizes_scroll_rect->Init(std::move(list));
    // Before entry the player can't scroll until MovePrizesToBeginning unlocks the list.
    m_race_event_prizes_scroll_rect->SetScrollable(IsRegistered());
    // Each redraw comes through here. A wait left from the last one would slide the new list too
    // early, or slide it after the player has entered.
    Stop(m_movePrizesToBeginningRoutine);
    if (!IsRegistered()) m_movePrizesToBeginningRoutine = Start(MovePrizesToBeginning());
}

Routine PvELadderRacePopup::MovePrizesToBeginning() {
    co_await RealSeconds(m_timeBeforeAutoScroll);
    m_race_event_prizes_scroll_rect->AutoScroll(0);
    // AutoScroll isn't awaited, so the list is unlocked as the slide begins, not when it is over.
    m_race_event_prizes_scroll_rect->SetScrollable(true);
}

void PvELadderRacePopup::SetupTicket() {
    if (!Race()) return;
    // Tiers below 1 take the colour of tier 1.
    const Colour colour = Palette::GetColour(Palette::TierToMainTierKey(std::max(Race()->Tier(), 1)));
    for (const Ref<Graphic>& graphic : {m_eventNodeEdgeImage, m_eventNodeImage, m_eventTicketTintImage})
        SetTint(graphic, colour);
    if (const Shared<TierEvent>& tierEvent = Race()->TierEvent())
        SetText(m_eventNameText, tierEvent->DisplayName);
}

namespace {

// Both samples open the same popup and differ in the flag given to SampleOfEvent. The variant name
// keeps them apart.
const ScreenSample kSamples[] = {
    ScreenSample({.name = PopupNames::PvELadderRacePopup,
                  .data = [] { return SampleOfEvent(LiveEventType::Ladder, true); }}),
    ScreenSample({.name = PopupNames::PvELadderRacePopup, .variant = "entry", .data = [] {
                      return SampleOfEvent(LiveEventType::Ladder, false);
                  }})};

}  // namespace

}  // namespace torvex::game

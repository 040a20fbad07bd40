// From the results straight into another race: the next one after a win, the same one after a loss.
#include "game/base/game.h"
#include "game/entry/race_facts.h"
#include "game/entry/race_gate.h"
#include "game/entry/race_state.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/race/race_controller.h"
#include "game/race/race_difficulty.h"
#include "game/shop/rewarded_ads_manager.h"
#include "ui/fuel/fuel_popups.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"
#include "ui/race/race_event_name_element.h"
#include "ui/results/result_screen.h"
#include "ui/results/retry_race_ad_popup.h"

namespace torvex::game {
namespace {

// Without a tier event, it is the next one of that kind.
Shared<RaceEventPayload> NextRaceAfter(const RaceEventPayload& race, const Shared<TierEvent>& tierEvent) {
    // The live event id is carried over, so the new payload still belongs to the same live event.
    return Make<RaceEventPayload>(race.CarClass(), race.Tier(), race.RaceEventType(), race.MapSlotIndex(),
                                  race.LiveEventId(), tierEvent, race.CurrentCarPP(), race.OpenContext,
                                  false);
}

// Without a tier for the user, no race counts as won.
int32_t RacesWon(const RaceEventPayload& race) {
    const Shared<UserTier> tier = Game::UserTierManager()->GetUserTier(race.CarClass(), race.Tier());
    return tier ? tier->getNumRacesWon(race.RaceEventType()) : 0;
}

}  // namespace

// Started once the breakdown of the rewards is in. PvG races are sorted out first, since they get
// their own buttons; a race of a kind that can't be raced again gets none.
Routine ResultScreen::SetupRaceAgain() {
    co_await NextFrame();  // by then a ladder has its next rung
    const Shared<RaceEventPayload>& finished = RaceController::RaceEventPayload();
    if (!finished) co_return;
    if (RaceEventTypeExtensions::IsPvGEvent(finished->RaceEventType()))
        ShowRematchButtons();
    else if (CanBeRacedAgain(finished->RaceEventType()))
        ShowRaceAgainButton(finished);
}

void ResultScreen::ShowRematchButtons() {
    // A rematch is offered only after a loss.
    if (m_raceWon || !m_pvgRetryButtons) return;
    // The payload is looked up when the button is used, not when it is shown.
    m_pvgRetryButtons->Show(
        PvGRetryButtons::Way::Rematch, [this] { return IsLeaving(); },
        [this] { StartRace(RaceController::RaceEventPayload()); });
}

void ResultScreen::ShowRaceAgainButton(const Shared<RaceEventPayload>& finished) {
    const Shared<RaceEventPayload> race = m_raceWon ? NextRaceAfter(*finished, nullptr) : finished;
    // Nothing has been touched before this point, so a race that isn't offered leaves the continue
    // button as it was. It also rules out a null RaceEvent, which is read below without a check.
    if (!IsRaceAgainOffered(*race)) return;

    SetActive(m_continueButton, false);
    SetActive(m_raceAgainButtons, true);
    SetText(m_raceAgainButtonLabel, Localise(m_raceWon ? LocalisationKeys::PVG_NEXT_RACE_TITLE
                                                       : LocalisationKeys::RACERESULTS_RETRY));
    SetText(m_raceAgainButtonFuelCostLabel, std::to_string(race->RaceEvent()->FuelCost));
    SetActive(m_raceAgainButtonFuelCost, race->RaceEvent()->FuelCost > 0);
    const int32_t tickets = TicketCostOf(*race);
    SetActive(m_raceAgainButtonTicketCost, tickets > 0);
    SetText(m_raceAgainButtonTicketCostLabel, std::to_string(tickets));
    if (m_raceWon) SetupNextRacePanel(race);
}

// In the first tier the hub has too much to tell between two races.
bool ResultScreen::IsRaceAgainOffered(const RaceEventPayload& race) const {
    if (!race.RaceEvent()) return false;
    // After a win in a milestone event there is no such button. After a loss there is one only
    // while the event still runs.
    if (RaceEventTypeExtensions::IsMilestoneEvent(race.RaceEventType()) &&
        (m_raceWon || !MilestoneEventManager::IsEventRunning(LiveRaceOf(race).event.As<MilestoneEvent>())))
        return false;
    // One of three is enough: Road tier 2 is unlocked, the race is in another class, or it sits in
    // a global slot. The drifting tutorial must be done in any case.
    const bool isPastFirstTier = Game::UserTierManager()->IsUserTierUnlocked(CarClass::Road, 2) ||
                                 race.CarClass() != CarClass::Road ||
                                 RaceEventTypeExtensions::IsGlobalSlotIndex(race.MapSlotIndex());
    if (!isPastFirstTier ||
        !Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::DriftingTutorial))
        return false;

    // A copy, so the change to isCompleted below counts for this decision only.
    RaceState state = DetermineState(race);
    if (m_raceWon && race.RaceEventType() == RaceEventType::Ladder) {
        // With 5 of 5 races won there is no next one. With 3 won and a RaceEventIndex of 2, 3 == 2
        // + 1 holds, so the race counts as the one just won, and its completion is not held
        // against the next.
        if (RacesWon(race) >= race.TierEvent()->RaceEvents.Count()) return false;
        if (RacesWon(race) == race.RaceEventIndex + 1) state.isCompleted = false;
    }
    // Both have to agree: the state must be open, and the tier manager must have the event as
    // unlocked.
    return state.IsOpen() && UserTierManager::GetEventState(race.CarClass(), race.Tier(),
                                                            race.RaceEventType(), race.MapSlotIndex(),
                                                            race.LiveEventId()) == RaceEventState::Unlocked;
}

void ResultScreen::SetupNextRacePanel(const Shared<RaceEventPayload>& race) {
    SetActive(m_nextRacePanel, true);
    if (m_nextRaceNameElement) m_nextRaceNameElement->Refresh(race);
    // Null for anything but a live ladder. A live ladder shows its progress instead of a
    // difficulty, while a ladder of the tier shows both.
    const auto ladder = LiveRaceOf(*race).event.As<LadderEvent>();
    SetActive(m_difficultyImage, !ladder);
    if (!ladder)
        SetSprite(m_difficultyImage,
                  SpritesPalette::GetMapNodeDifficultySprite(GetRaceEventDifficultyIndex(*race)));
    SetActive(m_ladderProgressLabel, ladder || race->RaceEventType() == RaceEventType::Ladder);
    const auto climber = Game::PVELadderManager()->PlayerDataForEvent(ladder);
    // The rung counts from 0, as its use as an index in EventRewardOf shows, so a climber at rung
    // 4 of 10 reads as 5 of 10. A ladder of the tier uses the number of races won in the same way.
    SetText(m_ladderProgressLabel,
            LocaliseFormat(LocalisationKeys::RACERESULTS_LADDER_PROGRESS,
                           (climber ? climber->rung : RacesWon(*race)) + 1,
                           ladder ? ladder->totalRungs : race->TierEvent()->RaceEvents.Count()));
}

void ResultScreen::OnRaceAgain() {
    const Shared<RaceEventPayload> finished = RaceController::RaceEventPayload();
    // Asked at the press and not only when the button was shown, because the event may have ended
    // while the results were open.
    if (!finished || IsLeaving() || IsEventOver(finished)) return;
    // True means that the fuel offer has taken over, so the race must not start as well.
    if (m_raceWon && OfferFuelAtHalfTank()) return;
    if (m_raceWon) {
        // Passes on the tier event of the finished race, whereas the race on the button was made
        // without one.
        const auto next = NextRaceAfter(*finished, finished->TierEvent());
        if (HasEnoughTickets(*next)) TryRaceStart(next);
        return;
    }
    // After a loss an available ad comes first. Only without one is fuel offered, and the race is
    // retried if that offer isn't made either.
    if (!RetryRaceAdPopup::HasAdRetryAvailable(finished)) {
        if (!OfferFuelAtHalfTank()) RetryRace();
        return;
    }

    const auto offer = Make<RetryRaceAdPopupData>();
    offer->RaceEventPayload = finished;
    // The popup may answer after this screen has gone, so both callbacks hold a Ref and test it.
    offer->OnRaceRetry = [self = Ref(this)] {
        if (self) self->RetryRace();
    };
    // Goes straight to StartRace with the race the offer was made for; the other callback goes
    // through the checks of RetryRace.
    offer->OnRaceStart = [self = Ref(this), finished] {
        if (self) self->StartRace(finished);
    };
    Navigation::OpenPopup(PopupNames::RetryRaceAdPopup, offer);
}

void ResultScreen::RetryRace() {
    const Shared<RaceEventPayload> race = RaceController::RaceEventPayload();
    // The checks stand here because the ad popup can call this much later. They stop at the first
    // that fails, so tickets are not asked about when fuel is short.
    if (race && !IsEventOver(race) && HasEnoughFuel(race->RaceEvent()->FuelCost) && HasEnoughTickets(*race))
        DoNextRace(race);
}

void ResultScreen::OnRaceStarted(const Value& payload) {
    const auto race = payload.If<Shared<RaceEventPayload>>();
    if (!race) return;
    // Prizes still waiting are shown first, and the bonus screen is handed the race to go on with.
    if (m_bonus)
        OpenBonusRewards(*race);
    else
        DoNextRace(*race);
}

}  // namespace torvex::game

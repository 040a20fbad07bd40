/*
 * Runs the popup from which a player enters a milestone event and races its ghost, and the smaller
 * popup that lists what a milestone pays. UpdateUI rebuilds the race popup from the event and the
 * player's entry, and ShowOpponentOrCriteria then picks between the opponent's card and the entry
 * criteria. The picture of the opponent's car arrives later through a callback, so m_openings
 * counts the closings and tells a late picture from a current one. Starting a race sends a network
 * request first, and a coroutine launches the race once the manager stops waiting for the reply.
 */
#include "ui/milestones/race_popup.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/widgets/spinner_element.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/car_image_capture_load_queue.h"
#include "game/hub/hub.h"
#include "game/live_events/milestone_event_manager.h"
#include "ui/cars/car_card.h"
#include "ui/clubs/club_mark.h"
#include "ui/fuel/fuel_popups.h"
#include "ui/ghost_events/people.h"
#include "ui/kit/widgets.h"
#include "ui/live_events/event_logo.h"
#include "ui/live_events/event_samples.h"
#include "ui/milestones/races_list.h"
#include "ui/milestones/rewards_list.h"
#include "ui/rewards/reward_item.h"

namespace torvex::game {

using Key = LocalisationKeys;

DESCRIBE(MilestoneEventOpponentElement, Component) {
    FIELDS(m_name, m_opponentRaceTime, m_opponentPpText, m_spinnerElement, m_profilePicture, m_clubMark,
           m_car);
}
// m_opponentSprite and m_openings are left out of the list because they are state that the popup
// makes while it runs.
DESCRIBE(MilestoneEventRacePopup, LiveEventRacePopup) {
    FIELDS(m_scrollRect, m_opponentElement, m_raceNumberLabel);
}
DESCRIBE(MilestoneEventRewardsInfoPopupData, VantorPopupData) {}
DESCRIBE(MilestoneEventRewardsInfoPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_titleText, m_bodyText, m_baseHeight, m_maxHeight, m_mainPanelTransform,
           m_liveEventLogoElement, m_rewardsScrollRect);
}

// ---------------------------------------------------------------- the ghost

void MilestoneEventOpponentElement::Refresh(const Shared<RaceEventPayload>& payload,
                                            const Shared<Sprite>& opponentCarImage) {
    // Without a payload, opponent or ghost, the element returns early and keeps whatever it showed
    // before.
    const auto opponent = payload ? payload->MilestoneEventRaceOpponentData : nullptr;
    if (!opponent || !opponent->m_ghostInfo) return;
    const MilestoneEventGhostInfo& ghost = *opponent->m_ghostInfo;
    if (m_profilePicture) m_profilePicture->Show(ghost.socialId.value_or(""));
    if (m_clubMark) m_clubMark->Show({}, ghost.clubBadge);  // it has no club's id
    SetText(m_name, NameOrUnknown(ghost.socialName.value_or("")));
    // A ghost with no recording URL counts as computer-driven only in the TracksAndLaps class; its
    // finishTime is then ignored and 0 goes to RaceTimeText. In any other class the same ghost
    // still shows its finishTime.
    const bool isDrivenByComputer =
        ghost.ghostURL.value_or("").empty() && payload->CarClass() == CarClass::TracksAndLaps;
    SetText(m_opponentRaceTime, RaceTimeText(isDrivenByComputer ? 0 : ghost.finishTime));
    // Rounds down, so a ghost with 512.9 shows 512.
    SetText(m_opponentPpText, FormatAmount(ToInt32(std::floor(ghost.pp))));
    if (m_car) m_car->RefreshData(opponent->m_car, opponentCarImage);
}

void MilestoneEventOpponentElement::UseCarImage(const Shared<Sprite>& carImage) {
    if (m_car) m_car->UseCarImage(carImage);
}
void MilestoneEventOpponentElement::StartSpinner() {
    if (m_spinnerElement) m_spinnerElement->StartSpinner();
}
void MilestoneEventOpponentElement::StopSpinner() {
    if (m_spinnerElement) m_spinnerElement->StopSpinner();
}

// ---------------------------------------------------------------- the popup

void MilestoneEventRacePopup::OnWillTransitionIn() {
    LiveEventRacePopup::OnWillTransitionIn();
    FollowEvent(GameEventCode::Milestone_RegisteredForEvent, GameEventCode::Milestone_RefilledTickets,
                GameEventCode::Milestone_EventEnded);
}

void MilestoneEventRacePopup::OnHasTransitionedIn() {
    LiveEventRacePopup::OnHasTransitionedIn();
    // Both steps below need the event, so a popup opened without data stops here.
    if (!m_popupData || !Event()) return;
    OfferFuelAtHalfTank();
    CaptureOpponentImage();
}

void MilestoneEventRacePopup::OnHasTransitionedOut() {
    LiveEventRacePopup::OnHasTransitionedOut();
    if (m_scrollRect) m_scrollRect->StopUpdating();
    if (m_opponentElement) m_opponentElement->StopSpinner();
    // Dropped on closing so that the next opening doesn't show the previous opponent's car while
    // its own picture is being made.
    m_opponentSprite = nullptr;
    // Makes pictures that are still queued stale. One asked for while the count was 3 finds 4 on
    // arrival and is refused, even if the popup is open again by then.
    ++m_openings;
}

void MilestoneEventRacePopup::ReportOpened(const Shared<UserCar>& car) const {
    Analytics::MilestoneEvents::Opened(Milestones(), car);
}
void MilestoneEventRacePopup::ReportUnableToRegister(const Shared<UserCar>& car,
                                                     UnableToRegisterType type) const {
    Analytics::MilestoneEvents::UnableToRegister(Milestones(), car, type);
}

void MilestoneEventRacePopup::UpdateUI() {
    LiveEventRacePopup::UpdateUI();
    const Shared<MilestoneEvent> event = Milestones();
    if (!event)
        return Debug::LogError(
            "MilestoneEventRacePopup:UpdateUI - `m_popupData.Event` is not of type MilestoneEvent");
    if (m_scrollRect) m_scrollRect->Init(event, Entry());
    // The race number is raised to at least 1, so a current race of 0 out of 12 reads "1/12".
    SetText(m_raceNumberLabel,
            Format("{0}/{1}", std::max(MilestoneEventManager::GetCurrentRaceNumber(event, Entry()), 1),
                   MilestoneEventManager::GetTotalNumberOfRaces(event)));

    // A player who isn't registered sees the criteria and no opponent. This branch returns before
    // any opponent data is created.
    if (!IsRegistered()) {
        UpdateEntryButton();
        SetActive(m_entry_criteria_parent, true);
        SetActive(m_opponentElement, false);
        if (!m_scrollRect || m_scrollRect->IsShort()) return;
        // Jumps to the top first, so that the scroll to the bottom runs the whole length of the
        // list wherever it stood before.
        m_scrollRect->SnapToTop();
        return m_scrollRect->ScrollToBottom();
    }
    const Ref<MilestoneEventManager> manager = Game::MilestoneEventManager();
    if (const Shared<MilestoneLevel> level = manager->GetPlayerLevelOrFirstLevel(event)) {
        EnableRaceButtons(static_cast<bool>(manager->HasEventEndedOrCompleted(event)));
        // Fills in the opponent from the player's level only when the race has none, so data that
        // is already there isn't overwritten on a later UpdateUI. This must come before
        // ShowOpponentOrCriteria, which reads it.
        if (Race() && !Race()->MilestoneEventRaceOpponentData)
            Race()->MilestoneEventRaceOpponentData =
                MilestoneEventRaceOpponentData::Create(level->opponentGhost, {});
    }
    ShowOpponentOrCriteria();
    if (!m_scrollRect || m_scrollRect->IsShort()) return;
    const auto entry = Entry();
    // Without an entry, both stage and level are passed as -1.
    m_scrollRect->SnapToLevel(entry ? entry->currentStage : -1, entry ? entry->currentLevel : -1);
    m_scrollRect->SetScrollable(true);
}

// The opponent stands where the criteria were, once the player has a car for the race.
void MilestoneEventRacePopup::ShowOpponentOrCriteria() {
    const bool isOver = static_cast<bool>(Game::MilestoneEventManager()->HasEventEndedOrCompleted(Event()));
    // There are three outcomes. Registered, running and criteria met shows the opponent; running
    // but with either of the other two missing shows the criteria; an event that is over shows
    // neither.
    const bool showsOpponent = IsRegistered() && !isOver && m_entryCriteria.isMet;
    SetActive(m_opponentElement, showsOpponent);
    SetActive(m_entry_criteria_parent, !showsOpponent && !isOver);
    // Passes the stored sprite again, because a refresh would otherwise lose a picture that has
    // already arrived. It is null until then.
    if (m_opponentElement && showsOpponent) m_opponentElement->Refresh(Race(), m_opponentSprite);
}

// The base class goes first, so that m_entryCriteria is read as that call leaves it.
void MilestoneEventRacePopup::OnSelectedCarChanged() {
    LiveEventRacePopup::OnSelectedCarChanged();
    if (m_popupData && Event()) ShowOpponentOrCriteria();
}

void MilestoneEventRacePopup::OnRegistered(const Value& payload) {
    // Read before the base class handles the event, which may change it. Only a change from
    // unregistered to registered asks for a picture, so a repeated event doesn't queue a second
    // one.
    const bool wasRegistered = IsRegistered();
    LiveEventRacePopup::OnRegistered(payload);
    if (!wasRegistered && IsRegistered()) CaptureOpponentImage();
}

// Token and ghost of a race that is being started arrive in the payload it was started with.
Shared<RaceEventPayload> MilestoneEventRacePopup::RaceAfterSync() {
    // While the start coroutine runs, the existing payload is refreshed and returned instead of
    // being replaced, since DelayedStartRace hands that same object to the manager.
    if (!m_raceStart.IsRunning()) return LiveEventRacePopup::RaceAfterSync();
    Race()->Refresh();
    return Race();
}

// ---------------------------------------------------------------- the opponent's own car

void MilestoneEventRacePopup::CaptureOpponentImage() {
    // A picture is made only inside the hub and for a ghost whose car has its own look. Otherwise
    // no spinner starts and the card is left with a null sprite.
    const auto opponent = Race() ? Race()->MilestoneEventRaceOpponentData : nullptr;
    if (!Hub::Exists() || !m_opponentElement || !opponent || !opponent->m_carVariant ||
        !GhostOpponent::HasOwnLook(*opponent->m_ghostInfo))
        return;
    m_opponentElement->StartSpinner();
    // The callback may run much later, so it carries its own copy of the opening number and of the
    // car's name, and tests the popup before using it.
    Game::CarImageCaptureLoadQueue()->Queue(
        opponent->m_car, opponent->m_carVariant, ImageSize::Panel,
        [popup = Ref(this), opening = m_openings,
         car = opponent->m_car ? opponent->m_car->DisplayName : ""](const Shared<Texture>& picture) {
            if (popup) popup->LoadOpponentCarCallback(opening, car, picture);
        });
}

void MilestoneEventRacePopup::LoadOpponentCarCallback(int opening, const std::string& car,
                                                      const Shared<Texture>& picture) {
    // Returns before StopSpinner on purpose: closing has already stopped the old spinner, and one
    // that turns now belongs to a newer opening.
    if (!IsOpen() || opening != m_openings)
        return Debug::LogWarning(
            "MilestoneEventRacePopup:LoadOpponentCarCallback - Tried to set opponent texture when popup is "
            "not open");
    m_opponentElement->StopSpinner();
    if (!picture) return Debug::LogWarning("Failed to capture Milestone Event opponent car - {0}", car);
    // Kept in the member as well as shown, so that later calls of ShowOpponentOrCriteria can pass
    // it on.
    m_opponentSprite = Sprite::Of(picture);
    m_opponentElement->UseCarImage(m_opponentSprite);
}

// ---------------------------------------------------------------- racing

void MilestoneEventRacePopup::StartRace() {
    PlaySound(SoundClipNames::StartRace);
    Game::MilestoneEventManager()->NetworkStartRace(Milestones(), Game::UserCarManager()->SelectedUserCar(),
                                                    Race(), false);
    // The stored handle is what RaceAfterSync checks to see that a start is under way.
    m_raceStart = Start("DelayedStartRace", DelayedStartRace());
}

Routine MilestoneEventRacePopup::DelayedStartRace() {
    const Ref<MilestoneEventManager> manager = Game::MilestoneEventManager();
    co_await Until([manager] { return !manager->WaitingForNetworkResponse(); });
    // The popup's data is checked again here because it may have gone while the coroutine was
    // suspended. Without a reply, or without data, the race isn't launched and only an error is
    // logged.
    if (!manager->ReceivedNetworkResponse())
        Debug::LogError(
            "MilestoneEventRacePopup:StartRace - did not receive network message from MilestoneEventManager");
    else if (!m_popupData || !Milestones() || !Race())
        Debug::LogError(
            "MilestoneEventRacePopup:StartRace - members `m_milestoneEvent` or "
            "`m_popupData?.RaceEventPayload` are "
            "null");
    else
        manager->StartRace(Event()->id, Race());
}

// ---------------------------------------------------------------- what a milestone pays

MilestoneEventRewardsInfoPopupData::MilestoneEventRewardsInfoPopupData(
    const Shared<game::MilestoneEvent>& event, int stageNumber, RewardItemData::Items rewards)
    : VantorPopupData(event ? event->name.value_or("") : "",
                      LocaliseFormat(Key::MILESTONE_REWARDS_WITH_NUMBER, stageNumber)),
      MilestoneEvent(event),
      Rewards(std::move(rewards)) {}

void MilestoneEventRewardsInfoPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    if (!m_popupData) return;
    if (m_liveEventLogoElement) m_liveEventLogoElement->Refresh(m_popupData->MilestoneEvent);
    if (!m_rewardsScrollRect) return;
    const Ref<VantorScrollerItem>& row = m_rewardsScrollRect->ItemTemplate();
    // No rewards at all also counts as one row. With a row 200 high and a base height of 300, the
    // panel becomes 500; more rewards, or a list without a row template, give m_maxHeight.
    const bool isOneRow = m_popupData->Rewards.Count() <= MilestoneEventRewardsScrollRect::kRewardsPerRow;
    if (m_mainPanelTransform)
        m_mainPanelTransform->size.y =
            isOneRow && row ? row->RectTransform().size.y + m_baseHeight : m_maxHeight;
    m_rewardsScrollRect->Init(m_popupData->Rewards);
}

namespace {

const ScreenSample kSamples[] = {
    ScreenSample({.name = PopupNames::MilestoneEventRacePopup,
                  .data = [] { return SampleOfEvent(LiveEventType::Milestone, true); },
                  .then =
                      [] {
                          if (const auto popup = First<MilestoneEventRacePopup>()) popup->OnEnterClicked();
                      }}),
    ScreenSample(
        {.name = PopupNames::MilestoneEventRewardsInfoPopup, .data = [] {
             // A sample of another payload type becomes null here, and the popup then gets an
             // empty Value.
             const auto race = SampleOfEvent(LiveEventType::Milestone, true)
                                   .If<Shared<LiveEventRacePopupData>>()
                                   .value_or(nullptr);
             const auto event = race ? race->m_event.As<MilestoneEvent>() : nullptr;
             // Guards stages[0] below. The 1 passed with it is that stage's number as the title
             // shows it, counted from one.
             if (!event || !event->HasStages()) return Value();
             return Value(Make<MilestoneEventRewardsInfoPopupData>(
                 event, 1,
                 Game::MilestoneEventManager()->GetMilestoneStageRewards(
                     event->stages[0], MilestoneEventRewardAggregator::DefaultAggregatorSettings())));
         }})};

}  // namespace

}  // namespace torvex::game

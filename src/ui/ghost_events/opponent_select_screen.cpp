/*
 * Runs the choice of a rival for a ghost race, from the matched opponents to the loading of the
 * track. RefreshContent takes in the data record and resets the state; after the transition,
 * Reveal holds back input while pictures of customised cars are captured. A tap on an opponent
 * sends the race request, and OnVSAnimationFinished brings up the race button once the answer is
 * in. The steps share one data record, which OnSyncedEvents updates in place, while the end of the
 * event is only flagged and acted on at the next tap. The sample at the end enters an event and
 * finds opponents before it opens the screen.
 */
#include "ui/ghost_events/opponent_select_screen.h"

#include "core/easing.h"
#include "core/events/game_event_codes.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/widgets/spinner_element.h"
#include "game/base/live_event_analytics.h"
#include "game/entry/race_facts.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/car_image_capture_load_queue.h"
#include "game/hub/hub.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/message_popup_data.h"
#include "game/popups/splash_screen_data.h"
#include "ui/dialogs/request_overlay.h"
#include "ui/ghost_events/people.h"
#include "ui/kit/widgets.h"
#include "ui/live_events/event_samples.h"
#include "ui/race/race_event_name_element.h"

namespace torvex::game {

DESCRIBE(PvGEventOpponentSelectScreenData, Record) {}
DESCRIBE(PvGEventOpponentSelectScreen, VantorScreenBase) {
    FIELDS(m_blurredImage, m_inputBlocker, m_topBarRaceName, m_topBarPlayerElement, m_opponentElements,
           m_versusOpponentElement, m_versusPlayerElement, m_choiceRoot, m_versusRoot, m_tintedSashes,
           m_opponentCarSilhouetteImages, m_raceButtonRoot, m_raceButtonCanvasGroup, m_waitingPanelRoot,
           m_waitingPanelSpinnerElement, m_waitingPanelInternetElement, m_versusTime);
    OPERATIONS(OnFirstOpponentClicked, OnSecondOpponentClicked, OnThirdOpponentClicked, OnRaceButtonClicked);
}

// Slots count from 0. A slot beyond the list, or a missing list, gives null, so callers test the
// result instead of the count. m_data must be set before this is called.
Shared<PVGRaceOpponentData> PvGEventOpponentSelectScreen::OpponentAt(int slot) const {
    const auto& opponents = m_data->MatchmakeSucessData->m_race_opponents;
    return opponents.Exists() && slot < opponents.Count() ? opponents[slot] : nullptr;
}

// ---------------------------------------------------------------- opening

void PvGEventOpponentSelectScreen::RefreshContent(const Value& payload) {
    BlurredScreenBase::RefreshContent(payload);
    m_eventEnded = false;
    m_selectedOpponent = nullptr;
    // Captures asked for by an earlier opening carry the old number, so their pictures are dropped
    // when they arrive. This has to happen even when the payload is nothing, hence before the
    // return below.
    ++m_openings;
    if (payload.IsNothing()) return;  // it is only being made
    m_data = Navigation::DataOf(payload).If<Shared<PvGEventOpponentSelectScreenData>>().value_or(nullptr);
    if (!m_data)
        return Debug::LogError(
            "PvGEventOpponentSelectScreen:RefreshContent expected to receive a "
            "PvGEventOpponentSelectScreen:Data "
            "object.");

    const float challengeTime = m_data->EventPlayerData->challengeTime;
    // When this is false, the elements still show the time of an opponent with a recorded ghost;
    // only the others lose theirs.
    m_showAIOpponentTimes = m_data->Event->carClass != CarClass::TracksAndLaps;
    if (m_topBarRaceName) m_topBarRaceName->Refresh(m_data->RaceEventPayload);
    if (m_topBarPlayerElement)
        m_topBarPlayerElement->Refresh(Game::UserCarManager()->SelectedUserCar(), challengeTime);
    for (int slot = 0; slot < std::ssize(m_opponentElements); ++slot) {
        // No car picture is passed yet, as captures start only after the transition.
        // FinishOpponentImageCapture puts them in later.
        if (const auto opponent = OpponentAt(slot))
            m_opponentElements[static_cast<size_t>(slot)]->Refresh(opponent, challengeTime, nullptr,
                                                                   m_showAIOpponentTimes);
        else
            Debug::LogError(
                "PvGEventOpponentSelectScreen:RefreshContent did not receive an opponent for slot {0}",
                slot + 1);
    }
    // Only the hue comes from the event; each sash keeps the alpha it already has.
    if (const auto& colour = m_data->Event->backImageColour)
        for (const Ref<Graphic>& sash : m_tintedSashes)
            if (sash) sash->SetTint(colour->ToColor().WithAlpha(sash->Tint().a));
    // Picture names count from 01 while the list counts from 0, so the first image loads
    // PvG_OpponentCarSilhouette01.
    for (size_t i = 0; i < m_opponentCarSilhouetteImages.size(); ++i)
        LoadPicture(m_opponentCarSilhouetteImages[i], Format("PvG_OpponentCarSilhouette{0:D2}", i + 1),
                    ScreenImageFlags::PvG);
    ShowVersus(false);
    SetActive(m_raceButtonRoot, false);
    SetActive(m_waitingPanelRoot, false);
    // Stays up through the transition until Reveal takes it away, so nobody can choose before the
    // pictures are settled.
    SetActive(m_inputBlocker, true);
}

void PvGEventOpponentSelectScreen::OnWillTransitionIn() {
    BlurredScreenBase::OnWillTransitionIn();
    SubscribeTo(GameEventCode::LiveEvents_SyncedEvents, [this](const Value&) { OnSyncedEvents(); });
    SubscribeTo(GameEventCode::PVG_EventEnded, [this](const Value& payload) {
        const auto event = payload.As<Shared<EventBase>>();
        // Compared by id, not by pointer, because a sync replaces the event object. The flag alone
        // is set here; OnBackButton, OnOpponentClicked and OnRaceButtonClicked look at it when
        // they are used.
        if (m_data && event && event->id == m_data->Event->id) m_eventEnded = true;
    });
}

void PvGEventOpponentSelectScreen::OnHasTransitionedIn() {
    BlurredScreenBase::OnHasTransitionedIn();
    if (m_data) Start(Reveal());
}

void PvGEventOpponentSelectScreen::OnHasTransitionedOut() {
    BlurredScreenBase::OnHasTransitionedOut();
    m_opponentSprites = {};
    // Counting up here as well keeps a picture that arrives after closing from filling the sprites
    // that were just cleared.
    ++m_openings;
}

// The backend has opened the race, so whoever leaves has lost it.
void PvGEventOpponentSelectScreen::OnBackButton() {
    // No question is asked when there is nothing left to lose: the screen isn't open, it has no
    // data, or the event is over.
    if (!IsOpen() || !m_data || m_eventEnded) return BlurredScreenBase::OnBackButton();
    AskToConfirm(
        LocalisationKeys::BUTTON_QUIT, Parse<LocalisationKeys>("PVG_LEAVE_OPPONENTS_MESSAGE"),
        [self = Ref(this)] {
            // The screen may have gone or closed while the question was up, so both are tested
            // again. The base method is named outright, since a plain call would land in this
            // override and ask once more.
            if (self && self->IsOpen()) self->BlurredScreenBase::OnBackButton();
        },
        LocalisationKeys::BUTTON_QUIT);
}

// ---------------------------------------------------------------- pictures of the opponents' own cars

Routine PvGEventOpponentSelectScreen::Reveal() {
    StartOpponentImageCapture();
    const double end = Clock::RealTime() + 2;  // whoever isn't painted by then shows the model's picture
    // With no customised cars the target is 0 and the wait is over at once. With two, it ends when
    // both sprites are there or when the two seconds have passed, whichever comes first.
    co_await Until([this, end] {
        return Clock::RealTime() > end || std::ranges::count_if(m_opponentSprites, [](const auto& sprite) {
                                              return sprite != nullptr;
                                          }) >= m_numOpponentsWithCustomisation;
    });
    FinishOpponentImageCapture();
    SetActive(m_inputBlocker, false);
}

// Queues a capture for each opponent whose car has a look of its own, and counts them as the
// target for Reveal. The count is reset before the hub is tested, so without a hub Reveal has
// nothing to wait for.
void PvGEventOpponentSelectScreen::StartOpponentImageCapture() {
    m_numOpponentsWithCustomisation = 0;
    if (!Hub::Exists()) return;
    for (int slot = 0; slot < kSlots; ++slot) {
        const Shared<PVGRaceOpponentData> opponent = OpponentAt(slot);
        if (!opponent || !opponent->m_carVariant || !GhostOpponent::HasOwnLook(*opponent->m_opponent))
            continue;
        ++m_numOpponentsWithCustomisation;
        const std::string car = opponent->m_car ? opponent->m_car->DisplayName : "";
        // The callback takes slot, opening and car name by value, because it may run long after
        // this loop. The opening number is the one at the time of asking, to be held against the
        // current one on arrival.
        Game::CarImageCaptureLoadQueue()->Queue(
            opponent->m_car, opponent->m_carVariant, ImageSize::Panel,
            [screen = Ref(this), slot, opening = m_openings, car](const Shared<Texture>& picture) {
                if (screen) screen->OnOpponentImageCaptured(slot, opening, car, picture);
            });
    }
}

// A failed capture leaves its slot empty, so Reveal then runs to its time limit. A picture that
// comes after Reveal but within the same opening is still kept: the choice element no longer gets
// it, but OnOpponentClicked hands it to the versus element.
void PvGEventOpponentSelectScreen::OnOpponentImageCaptured(int slot, int opening, const std::string& car,
                                                           const Shared<Texture>& picture) {
    if (!picture) return Debug::LogWarning("Failed to capture PvG opponent car {0} - {1}", slot, car);
    if (opening == m_openings) m_opponentSprites[static_cast<size_t>(slot)] = Sprite::Of(picture);
}

// Sprites and elements share the slot index. Slots without a sprite keep the picture they got from
// Refresh, and a shortfall, such as one picture out of two, is only logged.
void PvGEventOpponentSelectScreen::FinishOpponentImageCapture() {
    int count = 0;
    for (size_t slot = 0; slot < m_opponentElements.size(); ++slot) {
        if (!m_opponentSprites[slot]) continue;
        m_opponentElements[slot]->UseCarImage(m_opponentSprites[slot]);
        ++count;
    }
    if (count != m_numOpponentsWithCustomisation)
        Debug::LogWarning(
            "PvGEventOpponentSelectScreen:FinishOpponentImageCapture - failed to capture all opponent images "
            "in "
            "time!");
}

// ---------------------------------------------------------------- the choice

void PvGEventOpponentSelectScreen::OnOpponentClicked(int index) {
    if (!m_data || !OpponentAt(index)) return;
    if (m_eventEnded) return OnRaceButtonClicked();  // which says so
    const float challengeTime = m_data->EventPlayerData->challengeTime;
    // Kept as the same shared object that goes into the race request, since OnVSAnimationFinished
    // watches its m_ghostConfig to learn that the ghost has arrived.
    m_selectedOpponent = OpponentAt(index);
    if (m_versusPlayerElement)
        m_versusPlayerElement->Refresh(Game::UserCarManager()->SelectedUserCar(), challengeTime);
    if (m_versusOpponentElement)
        m_versusOpponentElement->Refresh(m_selectedOpponent, challengeTime,
                                         m_opponentSprites[static_cast<size_t>(index)],
                                         m_showAIOpponentTimes);
    // Sent before the versus view appears, so the wait for the backend and the face-to-face time
    // overlap instead of adding up.
    Game::PVGEventManager()->NetworkRaceStart(m_data->Event, m_selectedOpponent);

    ShowVersus(true);
    PlaySound(SoundClipNames::PvGStartSequence);
    SetActive(m_waitingPanelRoot, true);
    if (m_waitingPanelSpinnerElement) m_waitingPanelSpinnerElement->StartSpinner();
    if (m_waitingPanelInternetElement) m_waitingPanelInternetElement->StartDetecting();
    // Blocks a second choice while the request is running; OnVSAnimationFinished lifts it.
    SetActive(m_inputBlocker, true);
    Start("OnVSAnimationFinished", OnVSAnimationFinished());
}

void PvGEventOpponentSelectScreen::ShowVersus(bool isShown) {
    SetActive(m_choiceRoot, !isShown);
    SetActive(m_versusRoot, isShown);
}

// The race can start once the ghost is there, or somebody in its place.
Routine PvGEventOpponentSelectScreen::OnVSAnimationFinished() {
    // This is a minimum, not an addition. With 1.2 seconds set, an answer after 0.5 brings the
    // button at 1.2, and an answer after 3 brings it at about 3.
    co_await RealSeconds(m_versusTime);
    // The end of the request isn't enough by itself: without a ghost configuration there is
    // nothing to race against, so the waiting panel stays and the button remains hidden.
    co_await Until([this] {
        return !Game::PVGEventManager()->WaitingForNetworkResponse() && m_selectedOpponent &&
               m_selectedOpponent->m_ghostConfig;
    });
    SetActive(m_inputBlocker, false);
    SetActive(m_raceButtonRoot, true);
    if (m_waitingPanelSpinnerElement) m_waitingPanelSpinnerElement->StopSpinner();
    if (m_waitingPanelInternetElement) m_waitingPanelInternetElement->StopDetecting();
    SetActive(m_waitingPanelRoot, false);
    if (!m_raceButtonCanvasGroup) co_return;

    // The input blocker is already gone, so the group itself must let taps pass by until the
    // button is fully visible.
    m_raceButtonCanvasGroup->m_blocksRaycasts = false;
    for (float elapsed = 0; elapsed < kRaceButtonFadeInTime; elapsed += Clock::UnscaledStep()) {
        m_raceButtonCanvasGroup->SetAlpha(EasingFunctions::SineEaseIn(elapsed / kRaceButtonFadeInTime));
        co_await NextFrame();
    }
    // The loop stops once the elapsed time reaches the fade time, so its last step may fall short
    // of full alpha. This sets the exact end value.
    m_raceButtonCanvasGroup->SetAlpha(1);
    m_raceButtonCanvasGroup->m_blocksRaycasts = true;
}

// Starts the race, or tells the player that the event is over. OnOpponentClicked also comes here
// for that message, which is why the ended event is tested before the selected opponent.
void PvGEventOpponentSelectScreen::OnRaceButtonClicked() {
    if (!m_data) return;
    const Shared<RaceEventPayload>& race = m_data->RaceEventPayload;
    if (m_eventEnded)
        return Navigation::OpenPopup(
            PopupNames::MessagePopup,
            Make<MessagePopupData>(
                LocaliseFormat(LocalisationKeys::PVG_RACE_UNAVAILABLE_AFTER_EVENT_END_POPUP_MESSAGE,
                               m_data->Event->name.value_or("")),
                LocalisationKeys::BUTTON_OK,
                [source = race->GetSourceScreen()] { Navigation::GoToScreen(source); }));
    if (!m_selectedOpponent) return;

    // The token from matchmaking must be in the payload before the payload is handed to the
    // manager and the track is loaded.
    race->NetworkRaceToken = m_data->MatchmakeSucessData->m_race_token;
    Game::PVGEventManager()->SetRaceStartData(m_data->Event, m_selectedOpponent, race);
    // Analytics gets the whole field of matched opponents, the chosen one included, as bare
    // matchmaking records.
    List<Shared<PvGMatchmakeOpponent>> matched = List<Shared<PvGMatchmakeOpponent>>::New();
    for (const auto& opponent : m_data->MatchmakeSucessData->m_race_opponents)
        matched.Add(opponent->m_opponent);
    const auto levels = m_selectedOpponent->m_carLevels;
    Analytics::PvGEvents::MatchmakingOpponent(m_data->Event, Game::UserCarManager()->SelectedUserCar(),
                                              m_selectedOpponent->m_opponent,
                                              {levels, m_selectedOpponent->m_carAugmentsEquipped}, matched);
    SplashScreenData::GoToScene(race->RaceEvent()->TrackSceneName(),
                                SplashScreenData::RevealImageType::Daytime);
}

// Its records are new after each sync; the opponents stay.
void PvGEventOpponentSelectScreen::OnSyncedEvents() {
    // Once the event has ended, the old records stay, as the message in OnRaceButtonClicked still
    // needs the name and the source screen.
    if (!m_data || m_eventEnded) return;
    // Looks up the race, the event and the player's entry first and assigns them together at the
    // end. If one is missing, the method returns with the old set whole, never a mix of old and
    // new.
    const auto race = Renewed(*m_data->RaceEventPayload, m_data->RaceEventPayload->CurrentCarPP());
    const Ref<PVGEventManager> manager = Game::PVGEventManager();
    const std::string name = m_data->Event->name.value_or("");
    if (!race->RaceEvent() || !race->TierEvent())
        return Debug::LogError("PvGEventOpponentSelectScreen:OnSyncedEvents - no TierEvent found for {0}",
                               name);
    const auto event = manager->PVGEventForTierEvent(race->TierEvent());
    // The tier may now lead to a different event; its records must not be joined to opponents
    // matched for this one.
    if (!event || event->id != m_data->Event->id)
        return Debug::LogError("PvGEventOpponentSelectScreen:OnSyncedEvents - no PvGEvent found for {0}",
                               name);
    const auto entry = manager->PlayerDataForEvent(event);
    if (!entry)
        return Debug::LogError(
            "PvGEventOpponentSelectScreen:OnSyncedEvents - no PvGEventPlayerData found for {0}", name);
    m_data->Event = event;
    m_data->EventPlayerData = entry;
    m_data->RaceEventPayload = race;
}

namespace {

// The way that leads here: enter the event, then ask the backend for opponents.
Routine AskForOpponents() {
    const auto entry =
        SampleOfEvent(LiveEventType::PvG, true).If<Shared<LiveEventRacePopupData>>().value_or(nullptr);
    if (!entry) co_return;
    const auto event = entry->m_event.As<PvGEvent>();
    const Ref<PVGEventManager> manager = Game::PVGEventManager();
    const Shared<UserCar> car =
        LiveEventUtil::EvaluateEntryCriteria(manager->PreEntryCriteriaIDForEvent(event), true).car;
    co_await EnterSampleEvent(event);

    const auto choice = Make<PvGEventOpponentSelectScreenData>();
    // Subscribed before the request goes out, so the answer can't come before somebody listens.
    // The handler shares the record that is later passed to the screen.
    const RouterSubscription answer = EventRouter::Global().Subscribe(
        [choice](const EventCode&, const Value& matches) {
            choice->MatchmakeSucessData = matches.As<Shared<PVGMatchmakeSucessData>>();
        },
        {GameEventCode::PVG_MatchmakeSuccess});
    manager->NetworkMatchmake(event, car);
    co_await Until([manager] { return !manager->WaitingForNetworkResponse(); });
    // The wait also ends when the request fails. Then no match data was stored and the screen
    // isn't opened.
    if (!choice->MatchmakeSucessData) co_return;
    choice->Event = event;
    // Read after entering and matchmaking, so that it reflects the entry just made.
    choice->EventPlayerData = manager->PlayerDataForEvent(event);
    choice->RaceEventPayload = entry->m_raceEventPayload;
    Navigation::GoToScreen(ScreenNames::PvGEventOpponentSelectScreen, choice);
}

const ScreenSample kSample({.name = ScreenNames::PvGEventOpponentSelectScreen,
                            .open = [] { Game::Get()->Start(AskForOpponents()); }});

}  // namespace

}  // namespace torvex::game

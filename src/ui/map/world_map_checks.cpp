// What the world map does by itself once it is idle, and after a popup has closed over it.
#include "core/letter_case.h"
#include "game/entry/race_facts.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/live_events/smash_event_manager.h"
#include "game/main/ftue_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/ftue_step_data.h"
#include "game/popups/splash_screen_data.h"
#include "ui/main/screen_manager.h"
#include "ui/map/world_map_screen.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

constexpr const char* kFixerPicture = "Fixer_01_Panel";

bool IsIn(FTUEStory story, FTUEStep step) { return Game::FTUEManager()->IsCurrentlyInFTUEStep(story, step); }

bool IsFirstBossDue() {
    const FTUEManager& tutorial = *Game::FTUEManager();
    return tutorial.IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::LadderIntroduction) &&
           !tutorial.IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::FirstBossRaceAvailable);
}

void Say(std::string title, std::string body, const char* picture) {
    const auto data = Make<ConfirmationPopupData>(std::move(title), std::move(body));
    data->m_confirmButtonLabel = Key::TAP_TO_CONTINUE;
    data->m_cancelButtonLabel = Key::None;
    data->m_characterImagePath = picture;
    data->m_showCloseButton = true;
    Navigation::OpenPopup(PopupNames::BossPopUp, data);
}

// Of the kinds that may have ended while the player raced.
bool IsStillOn(const RaceEventPayload& race, const RaceState& state) {
    const RaceEventType kind = race.RaceEventType();
    if (!RaceEventTypeExtensions::IsLiveEvent(kind) || RaceEventTypeExtensions::IsLiveLadderEvent(kind))
        return true;
    const Shared<EventBase> event = LiveRaceOf(race).event;
    return event && Game::ServerUtcDateTime() < event->endDate && !state.isCompleted;
}

// Claims the prizes of the first event that is over, and gives the manager that was asked.
Ref<IRaceEventManager> CompleteFinishedEvent() {
    const DateTime now = Game::ServerUtcDateTime();
    const auto find = [](const auto& manager, const auto& isFinished) -> Shared<EventBase> {
        if (manager->WaitingForNetworkResponse()) return nullptr;
        const auto& events = manager->AllEvents();
        const auto found = std::ranges::find_if(events, [&](const Shared<EventBase>& event) {
            const auto entry = manager->PlayerDataForEvent(event);
            return entry && isFinished(*event, *entry);
        });
        return found == events.end() ? nullptr : *found;
    };
    const Ref<PVELadderManager> ladders = Game::PVELadderManager();
    if (const auto event =
            find(ladders, [=](const EventBase&, const auto& climber) { return climber.endDateTime < now; })) {
        ladders->NetworkCompleteLadder(ladders->PlayerDataForEvent(event));
        return ladders;
    }
    const Ref<PVGEventManager> duels = Game::PVGEventManager();
    if (const auto event =
            find(duels, [](const EventBase&, const auto& duellist) { return duellist.prizesReady; })) {
        duels->NetworkCompleteEvent(event.As<PvGEvent>());
        return duels;
    }
    const Ref<MilestoneEventManager> milestones = Game::MilestoneEventManager();
    const auto claimable =
        milestones->WaitingForNetworkResponse() ? nullptr : milestones->CanClaimMilestoneEventPrize();
    if (claimable) {
        milestones->NetworkClaimPrize(claimable);
        return milestones;
    }
    const Ref<SmashEventManager> smashes = Game::SmashEventManager();
    if (const auto event =
            find(smashes, [=](const EventBase& smash, const auto&) { return smash.endDate < now; })) {
        smashes->NetworkCompleteEvent(event.As<SmashEvent>());
        return smashes;
    }
    return nullptr;
}

void RevealPendingPrizeCars() {
    if (!Game::Get()->HasPendingCarToReveal(PendingCarsToReveal::PrizeCars)) return;
    Navigation::CloseAllPopups();
    SplashScreenData::GoToScreen(ScreenNames::CarDeliveryScreen, SplashScreenData::RevealImageType::NightTime,
                                 PendingCarsToReveal::PrizeCars);
}

}  // namespace

bool WorldMapScreen::TutorialSpeaksFirst() {
    return IsFirstBossDue() || IsIn(FTUEStory::OffRoad, FTUEStep::OffRoadIntroduction) ||
           IsIn(FTUEStory::Italy, FTUEStep::ItalyIntroduction) ||
           IsIn(FTUEStory::TracksAndLaps, FTUEStep::TracksAndLapsIntroduction);
}

bool WorldMapScreen::RunChecks() {
    return CheckForFirstBossFTUE() || CheckForFinishedEvents() || CheckForOffRoadFTUE() ||
           CheckForItalyFTUE() || CheckForTracksAndLapsFTUE() || CheckRaceEventFocusPayload();
}

bool WorldMapScreen::CheckForFirstBossFTUE() {
    if (!m_showFTUEBossPopup || !IsFirstBossDue()) return false;
    const Shared<UserTier> tier = Game::UserTierManager()->CurrentCampaignUserTier();
    if (!tier || tier->tierIndex != 1 || tier->bossRacesWon > 0) return false;
    const Shared<RaceEventData> race =
        MapRace(tier->carClass, 1, RaceEventType::Boss, MapSlotIndex::None, {}, m_currentCarPP)->RaceEvent();
    if (!race || m_currentCarPP < race->MinPP) return false;

    m_showFTUEBossPopup = false;
    Game::FTUEManager()->StartFTUEStep(FTUEStory::MainFTUE, FTUEStep::FirstBossRaceAvailable, true);
    Say(Localise(Key::FTUE_FIRST_BOSS_AVAILABLE_TITLE), Localise(Key::FTUE_FIRST_BOSS_AVAILABLE),
        kFixerPicture);
    return true;
}

// One at a time: the popup with its prizes has closed before the next one's turn. After a failure, none is tried again
// during this visit.
bool WorldMapScreen::CheckForFinishedEvents() {
    if (m_completingLiveEvent) {
        if (m_completingLiveEvent->WaitingForNetworkResponse()) return true;
        m_mayCompleteLiveEvents = m_completingLiveEvent->ReceivedNetworkResponse();
        m_completingLiveEvent = nullptr;
    }
    if (m_mayCompleteLiveEvents) m_completingLiveEvent = CompleteFinishedEvent();
    return m_completingLiveEvent != nullptr;
}

// On the way to a class's first ladder race nobody else speaks either.
bool WorldMapScreen::TakeTurnToIntroduce(FTUEStory story, FTUEStep introduction, FTUEStep firstLadderRace) {
    const bool isDue = m_showFTUEBossPopup && IsIn(story, introduction);
    if (isDue || IsIn(story, firstLadderRace)) m_showFTUEBossPopup = false;
    return isDue;
}

bool WorldMapScreen::CheckForOffRoadFTUE() {
    if (!TakeTurnToIntroduce(FTUEStory::OffRoad, FTUEStep::OffRoadIntroduction, FTUEStep::OffRoadLadder1))
        return false;
    Say(ToUpper(Localise(Key::OFFROAD_BOSS_NAME)),
        Localise(Key::FTUE_OFFROAD_INTRO_DIALOGUE_1) + "\n\n" + Localise(Key::FTUE_OFFROAD_INTRO_DIALOGUE_2),
        "BossTier_OR_Panel");
    return true;
}

bool WorldMapScreen::CheckForItalyFTUE() {
    if (!TakeTurnToIntroduce(FTUEStory::Italy, FTUEStep::ItalyIntroduction, FTUEStep::ItalyLadder1))
        return false;
    if (WorldMap::Get()->WorldLocation() == WorldLocation::Italy)
        Say(ToUpper(Localise(Key::ITALY_BOSS_NAME)), Localise(Key::FTUE_ITALY_INTRO_DIALOGUE_3),
            "BossTier_IT_Panel");
    else
        Say(ToUpper(Localise(Key::FIXER_CHARACTER_NAME)), Localise(Key::FTUE_ITALY_INTRO_DIALOGUE_1),
            kFixerPicture);
    return true;
}

bool WorldMapScreen::CheckForTracksAndLapsFTUE() {
    if (!m_showFTUEBossPopup || LapsIntroduction() != LapsIntroductionStage::BeforeFirstRace) return false;
    m_showFTUEBossPopup = false;
    Navigation::OpenOverlay(OverlayNames::FTUEDialogueTracksAndLapsOverlay, ConversationPartType::Part1);
    return true;
}

bool WorldMapScreen::CheckRaceEventFocusPayload() {
    const Shared<RaceEventOpenPayload> wanted = std::exchange(m_raceEventOpenPayload, nullptr);
    if (!wanted) return false;
    const Shared<RaceEventPayload> race = MapRace(wanted->CarClass, wanted->Tier, wanted->RaceEventType,
                                                  wanted->MapSlotIndex, wanted->LiveEventID, m_currentCarPP);
    if (const RaceState state = DetermineState(*race); !state.isLocked && IsStillOn(*race, state))
        OnRaceSelected(race);
    m_hasHeldBackSigns = true;
    return true;
}

// TODO(offers): an offer that can be claimed again comes back after its rewards.
void WorldMapScreen::OnPopupClosed(const Value& payload) {
    switch (payload.As<Ref<VantorScreenBase>>()->PopupName()) {
        case PopupNames::BossPopUp: StartWaitingRace(); break;
        case PopupNames::RacePopup: m_showFTUEBossPopup = true; break;
        case PopupNames::OfferPopup:
            if (ScreenManager::Get()->IsPopupOpen(PopupNames::RewardsPopup)) break;
            [[fallthrough]];
        case PopupNames::RewardsPopup:
        case PopupNames::LootCrateRewardPopup:
        case PopupNames::MilestoneEventCompletePopup:
        case PopupNames::PvGEventCompletePopup: RevealPendingPrizeCars(); break;
        default: break;
    }
    if (!std::exchange(m_delayLiveEventNodeUnlock, false)) return;
    UpdateWorldMapElementsState(false);
    CheckForMissingNodeMove();
}

void WorldMapScreen::OnOverlayClosed(const Value& payload) {
    if (payload.As<Ref<VantorScreenBase>>()->OverlayName() == OverlayNames::FTUEDialogueTracksAndLapsOverlay)
        StartWaitingRace();
}

}  // namespace torvex::game

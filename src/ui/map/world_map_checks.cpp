// What the world map does by itself once it is idle, and after a popup has closed over it.
#include "game/entry/race_facts.h"
#include "game/player/ftue_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/ftue_step_data.h"
#include "ui/main/screen_manager.h"
#include "ui/map/world_map_screen.h"
#include "ui/offers/offer_claims.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

constexpr const char* kFixerPicture = "Fixer_01_Panel";

// The tutorial speaks through BossPopUp, the same popup as the quote before a boss race.
// OnPopupClosed starts a race on its closing in the BossSpeaks stage alone, so these messages
// start none.
void Say(std::string title, std::string body, const char* picture) {
    const auto data = Make<ConfirmationPopupData>(std::move(title), std::move(body));
    data->m_confirmButtonLabel = Key::TAP_TO_CONTINUE;
    data->m_cancelButtonLabel = Key::None;
    data->m_characterImagePath = picture;
    data->m_showCloseButton = true;
    Navigation::OpenPopup(PopupNames::BossPopUp, data);
}

}  // namespace

bool WorldMapScreen::MayLeave() {
    const RaceLesson* lesson = LeadingLesson();
    return !(lesson && lesson->closesWayBack) && !FocusedEventHere();
}

// The first check that acts returns true and stops the chain, so at most one of them opens
// something per call, and OnUpdate skips its idle work for that frame. The order is a ranking: the
// first boss goes before finished events, a requested race comes last.
bool WorldMapScreen::RunChecks() {
    return CheckForFirstBossFTUE() || m_visit.finishedEvents.ClaimNext() || CheckForOffRoadFTUE() ||
           CheckForItalyFTUE() || CheckForTracksAndLapsFTUE() || CheckRaceEventFocusPayload();
}

bool WorldMapScreen::CheckForFirstBossFTUE() {
    if (!m_visit.m_showFTUEBossPopup || !IsLedBy(FTUEStep::FirstBossRaceAvailable)) return false;
    // Cleared before anything is shown, so the message comes once; closing the RacePopup sets the
    // flag again.
    m_visit.m_showFTUEBossPopup = false;
    Game::FTUEManager()->StartFTUEStep(FTUEStory::MainFTUE, FTUEStep::FirstBossRaceAvailable, true);
    Say(Localise(Key::FTUE_FIRST_BOSS_AVAILABLE_TITLE), Localise(Key::FTUE_FIRST_BOSS_AVAILABLE),
        kFixerPicture);
    return true;
}

// On the way to a class's first ladder race nobody else speaks either.
bool WorldMapScreen::TakeTurnToIntroduce(FTUEStep introduction, FTUEStep firstLadderRace) {
    if (!m_visit.m_showFTUEBossPopup) return false;
    const bool isDue = IsLedBy(introduction);
    // The flag is spent in both cases, but only an introduction that is due returns true. With
    // OffRoadLadder1 leading, the off-road check returns false, and the Italy and laps checks
    // after it find the flag cleared.
    if (isDue || IsLedBy(firstLadderRace)) m_visit.m_showFTUEBossPopup = false;
    return isDue;
}

bool WorldMapScreen::CheckForOffRoadFTUE() {
    if (!TakeTurnToIntroduce(FTUEStep::OffRoadIntroduction, FTUEStep::OffRoadLadder1)) return false;
    Say(Localise(Key::OFFROAD_BOSS_NAME),
        Localise(Key::FTUE_OFFROAD_INTRO_DIALOGUE_1) + "\n\n" + Localise(Key::FTUE_OFFROAD_INTRO_DIALOGUE_2),
        "BossTier_OR_Panel");
    return true;
}

bool WorldMapScreen::CheckForItalyFTUE() {
    if (!TakeTurnToIntroduce(FTUEStep::ItalyIntroduction, FTUEStep::ItalyLadder1)) return false;
    if (WorldMap::Get()->WorldLocation() == WorldLocation::Italy)
        Say(Localise(Key::ITALY_BOSS_NAME), Localise(Key::FTUE_ITALY_INTRO_DIALOGUE_3), "BossTier_IT_Panel");
    else
        Say(Localise(Key::FIXER_CHARACTER_NAME), Localise(Key::FTUE_ITALY_INTRO_DIALOGUE_1), kFixerPicture);
    return true;
}

bool WorldMapScreen::CheckForTracksAndLapsFTUE() {
    if (!m_visit.m_showFTUEBossPopup || LapsIntroduction() != LapsIntroductionStage::BeforeFirstRace)
        return false;
    m_visit.m_showFTUEBossPopup = false;
    Navigation::OpenOverlay(OverlayNames::FTUEDialogueTracksAndLapsOverlay, ConversationPartType::Part1);
    return true;
}

bool WorldMapScreen::CheckRaceEventFocusPayload() {
    // Taken out at once, so a request is served a single time and ReplaceRaceSign stops holding
    // back new signs for it.
    const Shared<RaceEventOpenPayload> wanted = std::exchange(m_visit.m_raceEventOpenPayload, nullptr);
    if (!wanted) return false;
    const Shared<RaceEventPayload> race = MapRace(wanted->CarClass, wanted->Tier, wanted->RaceEventType,
                                                  wanted->MapSlotIndex, wanted->LiveEventID, m_currentCarPP);
    // If the race opens, m_delayLiveEventNodeUnlock stays set until a popup closes. Without a race
    // to open, no such closing may come, so the delay ends here.
    if (CanStillBeOpened(*race))
        OnRaceSelected(race);
    else
        m_visit.m_delayLiveEventNodeUnlock = false;
    // Makes the next timed refresh in OnUpdate a full one, which builds all signs that waited, not
    // just those of live events.
    m_visit.hasHeldBackSigns = true;
    return true;
}

void WorldMapScreen::OnPopupClosed(const Value& payload) {
    const auto closed = payload.As<Ref<VantorScreenBase>>();
    switch (closed->PopupName()) {
        case PopupNames::BossPopUp: StartWaitingRace(); break;
        case PopupNames::RacePopup: m_visit.m_showFTUEBossPopup = true; break;
        case PopupNames::OfferPopup:
            // An offer can lie over the rewards; the cars then wait until the RewardsPopup closes
            // too.
            if (!ScreenManager::Get()->IsPopupOpen(PopupNames::RewardsPopup)) RevealPendingPrizeCars();
            break;
        case PopupNames::RewardsPopup:
            // If the offer comes back, the cars wait; otherwise this goes on to reveal them.
            if (ReopenOffer(closed)) break;
            [[fallthrough]];
        case PopupNames::LootCrateRewardPopup:
        case PopupNames::MilestoneEventCompletePopup:
        case PopupNames::PvGEventCompletePopup: RevealPendingPrizeCars(); break;
        default: break;
    }
    // Whichever popup closes first ends the delay. One full refresh brings the live events that
    // were held back, and the exchange keeps later closings from repeating it.
    if (!std::exchange(m_visit.m_delayLiveEventNodeUnlock, false)) return;
    UpdateWorldMapElementsState(false);
    CheckForMissingNodeMove();
}

void WorldMapScreen::OnOverlayClosed(const Value& payload) {
    const auto closed = payload.If<Ref<VantorScreenBase>>().value_or(nullptr);  // none once it is destroyed
    if (closed && closed->OverlayName() == OverlayNames::FTUEDialogueTracksAndLapsOverlay) StartWaitingRace();
}

}  // namespace torvex::game

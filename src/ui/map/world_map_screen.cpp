/*
 * Runs a visit to the world map from its first refresh to the start of a race. RefreshContent
 * begins the visit in m_visit and ties the map's markers to elements; the transition in subscribes
 * to events and refreshes the signs; then OnUpdate works through camera visits, entrances and
 * checks, and refreshes live events by time. Taps arrive as events with a race payload and lead to
 * popups. Starting a race moves the visit's stage on, with a quote from the boss in between where
 * there is one.
 */
#include "ui/map/world_map_screen.h"

#include "core/events/game_event_codes.h"
#include "engine/devgui/gui.h"
#include "engine/uikit/screens/screen_cameras.h"
#include "game/base/analytics.h"
#include "game/entry/race_entry_data.h"
#include "game/entry/race_facts.h"
#include "game/entry/race_gate.h"
#include "game/entry/race_popups.h"
#include "game/entry/race_start.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/race_event_manager.h"
#include "game/player/ftue_manager.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"
#include "platform/ads/vantor_ads.h"
#include "platform/analytics/vantor_analytics.h"
#include "ui/entry/sample_races.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"
#include "ui/map/map_avatars.h"
#include "ui/results/super_boost.h"
#include "ui/season_pass/pass_elements.h"

namespace torvex::game {
namespace {

using Payload = Shared<RaceEventPayload>;
using VisitStage = MapVisit::Stage;

constexpr double kLiveRefreshSeconds = 1;

// The signs' canvases use the camera for world space, so switching it off hides them all at one
// stroke.
void ShowSigns(bool areShown) {
    if (ScreenCameras::Exists()) ScreenCameras::Get()->WorldSpaceCamera()->SetEnabled(areShown);
}

void EditByStep(const char* name, float& value, double step) {
    Gui::Label(Format("{0}: {1}", name, value));
    const GuiHorizontal row;
    // A step of 0.1 gives buttons for -1, -0.1, 0.1 and 1.
    for (const double change : {-10 * step, -step, step, 10 * step})
        if (Gui::Button(Format("{0}", change))) value += static_cast<float>(change);
}

}  // namespace

DESCRIBE(WorldMapScreen, VantorScreenBase) {
    FIELDS(m_visualRotationAroundX, m_heightCameraCompensation, m_lockedVisualPrefab, m_raceVisualPrefab,
           m_namedRaceVisualPrefab, m_liveEventVisualPrefab, m_unlockedAirportVisualPrefab,
           m_tierLockedVisualPrefab, m_nodeEventEdgePrefab, m_nodeEventEdgeCanvasGroup,
           m_nodeEventEdgeFadeInSpeed, m_bannerAd, m_torvexPassButton, m_backButton);
    DEVELOPER_PAGE("World Map");
}
DESCRIBE(ItalyMapScreen, WorldMapScreen) {}

Ref<WorldMapCamera> WorldMapScreen::MapCamera() {
    return WorldMap::Exists() ? WorldMap::Get()->WorldMapCamera() : nullptr;
}

// ---------------------------------------------------------------- stages

void WorldMapScreen::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    // During an open visit such news refreshes the signs and leaves m_visit alone. A payload that
    // is a list goes on to begin a new visit, even with the map open.
    if (IsOpen() && MayUpdate() && !payload.Is<List<Value>>())  // news for all screens
        return UpdateWorldMapElementsState(false);

    m_visit = {};
    m_visit.m_raceEventOpenPayload =
        Navigation::DataOf(payload).If<Shared<RaceEventOpenPayload>>().value_or(nullptr);
    const auto comesFromHub = [](const Ref<VantorScreenBase>& screen) {
        return screen && screen->ScreenName() == ScreenNames::EventHubScreenNew;
    };
    // Holds back new live events only for a race that was asked for on the event hub. The closing
    // of a popup ends this, and so does a race that can't be opened any more.
    m_visit.m_delayLiveEventNodeUnlock =
        m_visit.m_raceEventOpenPayload && comesFromHub(ScreenManager::Get()->PreviousScreen());

    m_worldMapMoveToQueue.clear();
    m_returnsFromVisits = false;
    m_currentMapElementTransitioning = nullptr;
    // Comes before the transition in, whose refresh goes through these elements.
    AssociateWorldMapLocators();
}

void WorldMapScreen::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    SubscribeToEvents();
    SetActive(m_signs, true);
    SetActive(m_nodeEventEdgeCanvasGroup, true);
    ShowSigns(true);
    // Taps are off from the start if a race is about to open by itself or a lesson leads him, so
    // he can't open something else first.
    ToggleRaycastTarget(!m_visit.m_raceEventOpenPayload && !LeadingLesson());

    UpdateTorvexPassButton();
    RefreshForSelectedCar();
    CheckForMissingNodeMove();
    SetupWorldMapCamera();
    // Asked after the refresh above, which may queue visits. With a visit pending the arrows start
    // invisible; FadeInEdgeIcons gets its turn in OnUpdate when the map is idle.
    if (m_nodeEventEdgeCanvasGroup && !m_worldMapMoveToQueue.empty()) m_nodeEventEdgeCanvasGroup->SetAlpha(0);
    if (const auto avatars = Avatars()) avatars->SetVisualRotationAroundX(m_visualRotationAroundX);
    OpenBanner();
}

void WorldMapScreen::UpdateTorvexPassButton() {
    if (m_torvexPassButton) m_torvexPassButton->Setup();
    // Follows Setup, so that the button is hidden during a class's lesson whatever Setup did.
    if (IsClassLessonRunning()) SetActive(m_torvexPassButton, false);
}

// Never during the tutorial, nor over a popup.
void WorldMapScreen::OpenBanner() {
    // Decided once per visit. The later calls on m_bannerAd here all depend on this flag, which
    // also covers a screen without a banner and keeps the calls for opening and closing paired
    // even if the tutorial starts meanwhile.
    m_visit.m_allowBanners = m_bannerAd && VantorAds::HasInitialized() &&
                             !Game::FTUEManager()->IsAnyFTUEStepStarted() &&
                             VantorAnalytics::GetABTestAttributeBool("BannerEnabled", true);
    if (!m_visit.m_allowBanners) return;
    m_bannerAd->OnScreenOpened();
    m_bannerAd->CreateBannerFixedPositions(false);
    SubscribeTo(VantorUIEventCode::PopupOpened, [this] { m_bannerAd->HideForPopup(); });
    SubscribeTo(VantorUIEventCode::PopupClosed, [this] {
        // One popup may close while another stays open; the banner then remains hidden.
        if (MayUpdate() && !ScreenManager::Get()->IsAnyPopupOpen()) m_bannerAd->ShowForPopup();
    });
}

void WorldMapScreen::SubscribeToEvents() {
    const auto onRace = [this](GameUIEventCode code, void (WorldMapScreen::*handler)(const Payload&)) {
        // The handler and the code are copied, as the subscription outlives this call. A payload
        // that is no race, or an empty one, is logged and goes no further.
        SubscribeTo(code, [=, this](const Value& payload) {
            if (const Payload race = payload.If<Payload>().value_or(nullptr)) return (this->*handler)(race);
            Debug::LogError("WorldMapScreen:On{0} expected to receive a RaceEventPayload.", NameOf(code));
        });
    };
    onRace(GameUIEventCode::RaceSelected, &WorldMapScreen::OnRaceSelected);
    onRace(GameUIEventCode::RaceUnavailable, &WorldMapScreen::OnRaceUnavailable);
    onRace(GameUIEventCode::RaceStarted, &WorldMapScreen::OnRaceStarted);
    for (const GameEventCode code : {GameEventCode::PVE_CompletedLadder, GameEventCode::PVG_ClaimedPrizes,
                                     GameEventCode::Milestone_Completed})
        SubscribeTo(code, [code](const Value& payload) { ShowFinishedEvent(code, payload); });
    SubscribeTo(GameUIEventCode::RaceUpgradeRequested, &WorldMapScreen::OnRaceUpgradeRequested);
    SubscribeTo(GameEventCode::UserCar_CarUpgradeFinished, &WorldMapScreen::OnCarUpgradeFinished);
    SubscribeTo(GameEventCode::UserCar_SelectedCarChanged, &WorldMapScreen::OnSelectedCarChanged);
    SubscribeTo(VantorUIEventCode::PopupClosed, &WorldMapScreen::OnPopupClosed);
    SubscribeTo(VantorUIEventCode::OverlayClosed, &WorldMapScreen::OnOverlayClosed);
    SubscribeTo(GameUIEventCode::WorldMap_GoToEvent, [this](const Value& payload) {
        if (const auto element = payload.If<Element>()) QueueVisit(*element);
    });
    // With the focus gone the other signs may open again, so all races are refreshed before the
    // map looks for signs to move to.
    SubscribeTo(GameUIEventCode::LiveEvent_FocusFinished, [this] {
        m_returnsFromVisits = true;
        UpdateWorldMapElementsState(false);
        CheckForMissingNodeMove();
    });

    for (const BattlePassEventCode code :
         {BattlePassEventCode::BattlePassChanged, BattlePassEventCode::PlayerDataChanged})
        SubscribeTo(code, &WorldMapScreen::UpdateTorvexPassButton);

    using enum GameEventCode;
    // These concern live events alone, so the other races are left out of the refresh unless the
    // lesson has changed as well.
    for (const GameEventCode code :
         {LiveEvents_SyncedEvents, PVE_RegisteredForLadder, PVG_RegisteredForEvent,
          Milestone_RegisteredForEvent, PVE_EventRemoved, PVG_EventRemoved, Milestone_EventRemoved})
        SubscribeTo(code, [this] { UpdateWorldMapElementsState(true); });
}

void WorldMapScreen::OnHasTransitionedIn() {
    VantorScreenBase::OnHasTransitionedIn();
    m_visit.stage = VisitStage::Open;
    if (!m_visit.m_allowBanners) return;
    m_bannerAd->ShowBanner();
    // A sign can be tapped while the loading screen still fades.
    if (ScreenManager::Get()->IsAnyPopupOpen()) m_bannerAd->HideForPopup();
}

void WorldMapScreen::OnWillTransitionOut() {
    VantorScreenBase::OnWillTransitionOut();
    m_visit.stage = VisitStage::Leaving;
    if (m_visit.m_allowBanners) m_bannerAd->HideBanner();
}

// What hasn't made its entrance counts as introduced all the same, so it mustn't stay hidden.
void WorldMapScreen::OnHasTransitionedOut() {
    VantorScreenBase::OnHasTransitionedOut();
    if (m_signs)
        for (const auto& sign : m_signs->GetNode()->FindAllInChildren<WorldMapTransitionableElement>())
            sign->Show();
    m_currentMapElementTransitioning = nullptr;
    SetActive(m_signs, false);
    SetActive(m_nodeEventEdgeCanvasGroup, false);
    ShowSigns(false);
    SetSocialNodesActive(false);
    if (m_visit.m_allowBanners) m_bannerAd->OnScreenClosed();
}

void WorldMapScreen::OnDestroy() {
    // They hang beside the screen's node, so they wouldn't go with it.
    if (m_signs) Destroy(m_signs->GetNode());
    VantorScreenBase::OnDestroy();
}

void WorldMapScreen::OnBackButton() {
    SplashScreenData::GoToScreen(ScreenNames::CarScreen, SplashScreenData::RevealImageType::NightTime);
}

void WorldMapScreen::OnUpdate() {
    // An open popup stops everything here, the timed refresh too. Events that the screen
    // subscribes to can still refresh the signs meanwhile.
    if (!MayUpdate() || !MapCamera() || ScreenManager::Get()->IsAnyPopupOpen()) return;
    // Visit, entrance, checks: the first that has something to do ends the chain for this frame.
    // Interaction locks, arrows and avatars get their turn only when all three have nothing left,
    // so no check opens a popup during a camera visit.
    if (!IsVisiting() && !CheckForNodeElementTransition() && !RunChecks()) {
        CheckInteractionLocks();
        FadeInEdgeIcons();
        SetSocialNodesActive(true);
    }
    // Once a second, also during visits. The exchange is reached only when the time is up, so the
    // wish for a full refresh isn't lost in the frames before.
    if (Clock::RealTime() >= m_lastMapElementsUpdateTime + kLiveRefreshSeconds)
        UpdateWorldMapElementsState(!std::exchange(m_visit.hasHeldBackSigns, false));
}

Ref<WorldMapSocialNodeCollection> WorldMapScreen::Avatars() {
    return WorldMap::Exists() ? WorldMap::Get()->FindInChildren<WorldMapSocialNodeCollection>() : nullptr;
}

// The first boss is to be met before the others.
void WorldMapScreen::SetSocialNodesActive(bool isActive) {
    const Ref<WorldMapSocialNodeCollection> avatars = Avatars();
    if (avatars && Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::BossIntroduction))
        avatars->SetState(isActive);
}

void WorldMapScreen::ToggleRaycastTarget(bool isRaycastTarget) {
    for (const Ref<torvex::CanvasGroup>& group : {CanvasGroup(), m_nodeEventEdgeCanvasGroup, m_signs})
        if (group) group->m_blocksRaycasts = isRaycastTarget;
    if (m_signs) m_signs->m_isInteractable = isRaycastTarget;
}

// ---------------------------------------------------------------- the selected car

void WorldMapScreen::OnSelectedCarChanged(const Value& payload) {
    if (!payload.Is<Shared<UserCar>>())
        return Debug::LogError(
            "WorldMapScreen.OnSelectedCarChanged expected to receive a UserCar parameter!");
    RefreshForSelectedCar();
}

void WorldMapScreen::OnCarUpgradeFinished(const Value& payload) {
    const auto list = payload.If<List<Value>>();
    // The first entry is the car. Another count of entries, or a first entry of another type, is
    // logged as an error and changes nothing.
    const auto car = list && list->Count() == 2 ? (*list)[0].If<Shared<UserCar>>() : std::nullopt;
    if (!car)
        return Debug::LogError(
            "WorldMapScreen:OnCarUpgradeFinished expected to receive a two object array containing a UserCar "
            "and "
            "an CarUpgradeType.");
    // Another car's upgrade doesn't change the rating that the map's races are given.
    if (*car == Game::UserCarManager()->SelectedUserCar()) RefreshForSelectedCar();
}

void WorldMapScreen::RefreshForSelectedCar() {
    // Comes first, because the refresh hands this rating to MapRace for each sign.
    m_currentCarPP = Game::UserCarManager()->CalculateSelectedUserCarPP();
    UpdateWorldMapElementsState(false);
}

// ---------------------------------------------------------------- races

void WorldMapScreen::OnRaceSelected(const Payload& payload) {
    const bool isLive = RaceEventTypeExtensions::IsLiveEvent(payload->RaceEventType());
    const Shared<RaceEventData> race = payload->RaceEvent();
    // A race that isn't live needs its data; a live one may come without. Where no popup opens, no
    // opening is reported.
    if ((!race && !isLive) || !OpenRacePopup(payload, true)) return;
    const Shared<EventBase> event = LiveRaceOf(*payload).event;
    // The race can be null here for a live one only, and then the middle case answers before its
    // ID is read.
    const std::string id = event ? event->id.ToString() : isLive ? "None" : race->ID.ToString();
    Analytics::UI::ScreenOpen(
        "MapPanel", {{"EventType", std::string(NameOf(payload->RaceEventType()))}, {"EventID", id}});
}

void WorldMapScreen::OnRaceUnavailable(const Payload& payload) {
    const Shared<RaceEventData> race = payload->RaceEvent();
    if (!race || !IsBossRace(payload->RaceEventType())) return;
    // Four cases: both true offers the boost; one alone opens the car selection, whose last
    // argument is true when the car fits but no boost is for sale; neither leads to the message,
    // and just if the car's rating is below the race's minimum.
    const bool isForSale = IsSuperBoostForSale(*payload), carFits = SelectedCarFits(*payload);
    if (isForSale && carFits)
        OfferSuperBoost(*payload);
    else if (isForSale || carFits)
        Navigation::OpenPopup(PopupNames::CarSelectPopup, Make<CarSelectPopupData>(payload, !isForSale));
    else if (m_currentCarPP < race->MinPP)
        OpenCarTooWeakMessage(*payload);
}

void WorldMapScreen::OnRaceUpgradeRequested() {
    using enum PopupNames;
    // The request doesn't say which popup it came from, so each one that can show a race is
    // closed.
    for (const PopupNames popup :
         {RacePopup, WideRacePopup, PvGEventRacePopup, PvELadderRacePopup, MilestoneEventRacePopup})
        Navigation::ClosePopup(popup);
    SplashScreenData::GoToScreen(ScreenNames::UpgradeScreen, SplashScreenData::RevealImageType::NightTime,
                                 CarUpgradeType::Intake);
}

void WorldMapScreen::OnRaceStarted(const Payload& payload) {
    if (!payload->RaceEvent() || !MayUpdate()) return;  // a second press pays nothing
    m_visit.stage = VisitStage::Leaving;
    ToggleRaycastTarget(false);
    Navigation::ClosePopup(PopupNames::RacePopup);
    Navigation::ClosePopup(PopupNames::PvELadderRacePopup);
    RaceController::SetRaceEventPayload(payload);
    // With a quote the race waits: when its BossPopUp closes, OnPopupClosed calls
    // StartWaitingRace, and that starts it. Without one it starts at once. The payload has been
    // handed to RaceController before either way.
    if (OpenBossQuote(*payload))
        m_visit.stage = VisitStage::BossSpeaks;
    else
        Start(DelayedRaceStart());
}

void WorldMapScreen::StartWaitingRace() {
    // Messages of the tutorial come through here too when they close; they find another stage and
    // start nothing. Going on to Leaving keeps a second closing from starting the race twice.
    if (m_visit.stage != VisitStage::BossSpeaks) return;
    m_visit.stage = VisitStage::Leaving;
    Start(DelayedRaceStart());
}

// ---------------------------------------------------------------- for developers

void WorldMapScreen::OnDeveloperPage() {
    const Ref<WorldMapCamera> camera = MapCamera();
    if (!camera || !IsOpen()) return Gui::Label("The map isn't shown.");
    Gui::Label("Move Camera to Tier");
    for (const Shared<TierData>& tier : TierDatabase::All()) {
        if (!Gui::Button(Format("{0} - Tier {1}", NameOf(tier->CarClass), tier->Tier))) continue;
        if (const std::optional<Vector3> centre = TryGetTierCenter(tier->CarClass, tier->Tier, true))
            camera->MoveTo(*centre);
        else
            Debug::LogWarning("Tier center not found!");
    }
    Gui::Label("Force Nodes");
    for (const bool isForced : {true, false}) {
        if (!Gui::Button(isForced ? "Force show nodes" : "Hide forced nodes")) continue;
        ForceAllMapElementUnlocked = isForced;
        // Both buttons need forceUpdate: without it races of closed tiers would be skipped, and
        // their forced signs would stay after the forcing ends.
        UpdateWorldMapElementsState(false, true);
    }
    Gui::Label("Camera Variables");
    EditByStep("Panning Force", camera->DragPanningForce, 0.1);
    EditByStep("Panning Damping", camera->DragPanningDamping, 0.01);
    EditByStep("Zoom Force", camera->ZoomForce, 0.001);
}

namespace {

void HearAnAvatar() {
    const auto avatars = First<WorldMapSocialNodeCollection>();
    // The first avatar is read below, so the collection is switched on and asked to spawn before
    // that.
    avatars->SetState(true);
    avatars->CheckForAvailableSpawn();
    const Ref<WorldMapSocialNode>& node = avatars->Nodes().at(0);
    WorldMap::Get()->WorldMapCamera()->SetCameraPosition(node->GetNode()->Position());
    node->OnPressSocialNode();
}

void LookAtLockedRegion() {
    const WorldMap& map = *WorldMap::Get();
    // Needs a node of this name among the map's locators.
    map.WorldMapCamera()->SetCameraPosition(map.WorldMapLocators()->FindNode("Road5Locked")->Position());
}

// Before it makes its entrance.
void LookAtLiveEvent() {
    // Stays at the origin if no live event has a sign. With several, the last one gives the place;
    // each is shown, since a new one starts out hidden.
    Vector3 place(0);
    for (const auto& element : First<WorldMapScreen>()->RaceElements()) {
        if (!element->Race() || !LiveRaceOf(*element->Race()->RaceEventPayload()).event) continue;
        element->Race()->Show();
        place = element->Locator->GetNode()->Position();
    }
    WorldMap::Get()->WorldMapCamera()->SetCameraPosition(place);
}

const ScreenSample kEventSample({.name = ScreenNames::WorldMapScreen,
                                 .variant = "event",
                                 .then = LookAtLiveEvent});
const ScreenSample kQuoteSample({.name = PopupNames::BossPopUp,
                                 .open = [] { OpenBossQuote(*SampleRace(RaceEventType::Boss)); }});
const ScreenSample kAvatarSample({.name = ScreenNames::WorldMapScreen,
                                  .variant = "avatar",
                                  .then = HearAnAvatar});
const ScreenSample kLockedSample({.name = ScreenNames::WorldMapScreen,
                                  .variant = "locked",
                                  .then = LookAtLockedRegion});

}  // namespace

}  // namespace torvex::game

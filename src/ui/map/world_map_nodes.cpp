// Which sign stands on which marker of the world map, and which of them are new to the player.
#include "game/base/live_event_analytics.h"
#include "game/data/events/milestone_event.h"
#include "game/data/events/pvg_event.h"
#include "game/data/events/smash_event.h"
#include "game/entry/race_facts.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/live_events_manager.h"
#include "game/player/ftue_manager.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/map/world_map_screen.h"

namespace torvex::game {
namespace {

using Kinds = RaceEventTypeExtensions;
using Element = WorldMapScreen::Element;

// The elements stay; they only get the markers of the map that is shown now.
void Associate(std::vector<Element>& elements, const std::vector<Ref<WorldMapLocator>>& locators) {
    // The resize below drops the surplus elements but doesn't take their nodes away, so each is
    // destroyed first. With 12 elements and 9 markers, those from index 9 on go. When the list
    // grows, the new places start empty and are filled in the loop.
    for (size_t i = locators.size(); i < elements.size(); ++i) elements[i]->Destroy();
    elements.resize(locators.size());
    for (size_t i = 0; i < locators.size(); ++i) {
        if (!elements[i]) elements[i] = Make<WorldMapElement>();
        elements[i]->Locator = locators[i];
    }
}

// Of two that are as near, the first.
int32_t NearestTier(const WorldMapRaceEventLocator& marker, int32_t wanted) {
    const std::vector<int32_t> tiers =
        TierDatabase::GetAvailableTiersForEventType(marker.m_carClass, marker.m_raceEventType);
    // Of the tiers 1, 3 and 5, a wanted 4 gives 3: both 3 and 5 are one away and min keeps the
    // first. An empty list leaves the wanted tier as it is.
    return tiers.empty() ? wanted
                         : std::ranges::min(tiers, {}, [=](int32_t tier) { return std::abs(tier - wanted); });
}

// The event of a place that the player has entered; none when he is in none of them.
Shared<EventBase> EnteredEventAt(const WorldMapRaceEventLocator& marker) {
    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(marker.m_raceEventType);
    for (const Shared<EventBase>& event : manager->GetUnlockedActiveEvents())
        if (event->slotIndex == marker.m_mapSlotIndex && manager->IsRegisteredForEvent(event)) return event;
    return nullptr;
}

// Picks the class and tier whose race a marker shows, by the first rule that fits. A global slot
// index excludes the rules below it, so if none of its three answers applies, the marker's own
// tier counts. The car rules need a selected car; without one, the flags for the first active or
// the highest tier are still tried.
UserTierManager::TierInClass TierOf(const WorldMapRaceEventLocator& marker) {
    const UserTierManager& tiers = *Game::UserTierManager();
    const CarClass carClass = marker.m_carClass;
    const Shared<CarData> car = Game::UserCarManager()->SelectedUserCarData();
    int32_t tier = marker.m_tier;
    if (Kinds::IsGlobalSlotIndex(marker.m_mapSlotIndex)) {
        // Such an event runs in several tiers at once. He goes on where he is; else his own tier is worth most to him.
        if (const Shared<EventBase> entered = EnteredEventAt(marker))
            return {entered->carClass, entered->tier};
        const UserTierManager::TierInClass own{carClass, tiers.GetCurrentTierInCarClass(carClass)};
        if (UserTierManager::GetEventState(own.carClass, own.tier, marker.m_raceEventType,
                                           marker.m_mapSlotIndex, {}) == RaceEventState::Unlocked)
            return own;
        if (const auto active = UserTierManager::GetFirstActiveGlobalEventTierAndCarClass(
                marker.m_raceEventType, marker.m_mapSlotIndex))
            return *active;
    } else if (car && marker.m_useSelectedCarTier) {
        // A town's tier goes before the car's: in a town of tier 3, a car of tier 5 gives the
        // available tier nearest to 3.
        tier = NearestTier(marker, marker.m_townTier > 0 ? marker.m_townTier : car->Tier);
    } else if (car && marker.m_raceEventType == RaceEventType::EasyMoney && carClass != CarClass::Road &&
               car->ContainsCarClass(carClass)) {
        tier = car->Tier;  // as when he opens it; each town of the road has its own
    } else if (marker.m_firstActiveTier) {
        tier = tiers.GetFirstActiveTier(carClass, marker.m_raceEventType, marker.m_mapSlotIndex);
    } else if (marker.m_alwaysHighestTier) {
        tier = tiers.GetCurrentTierInCarClass(carClass);
    }
    // The lowest tier is 1; a marker or a lookup that gives 0 ends up there.
    return {carClass, std::max(tier, 1)};
}

// Until then its races appear without an entrance: the tutorial presents them.
bool IsClassIntroduced(CarClass carClass) {
    const FTUEManager& tutorial = *Game::FTUEManager();
    switch (carClass) {
        case CarClass::Italy:
            return tutorial.IsFTUEStepCompleted(FTUEStory::Italy, FTUEStep::ItalyIntroduction);
        case CarClass::OffRoad:
            return tutorial.IsFTUEStepCompleted(FTUEStory::OffRoad, FTUEStep::OffRoadIntroduction);
        case CarClass::TracksAndLaps:
            return tutorial.IsFTUEStepCompleted(FTUEStory::TracksAndLaps,
                                                FTUEStep::TracksAndLapsIntroduction);
        default: return true;
    }
}

// A live event is new by its id, so another event in the same slot is new again; other races are
// new once per class, tier and kind. A live race without an event isn't new. MarkIntroduced has to
// write exactly what is asked here, or the same race would make its entrance again.
bool IsNew(const RaceEventPayload& race, const Shared<EventBase>& event) {
    const RaceEventType kind = race.RaceEventType();
    if (!Kinds::IsLiveEvent(kind))
        return IsClassIntroduced(race.CarClass()) &&
               !UserTierManager::IsEventIntroduced(race.CarClass(), race.Tier(), kind);
    return event && !UserTierManager::IsLiveEventIntroduced(race.CarClass(), race.Tier(), kind,
                                                            race.MapSlotIndex(), event->id);
}

void ReportShown(const Shared<EventBase>& event) {
    if (const auto ladder = event.As<LadderEvent>()) Analytics::PvELadder::Shown(ladder);
    if (const auto duels = event.As<PvGEvent>()) Analytics::PvGEvents::Shown(duels);
    if (const auto smash = event.As<SmashEvent>()) Analytics::SmashEvents::Shown(smash);
    if (const auto milestones = event.As<MilestoneEvent>()) Analytics::MilestoneEvents::Shown(milestones);
}

void MarkIntroduced(const RaceEventPayload& race, const Shared<EventBase>& event) {
    if (event)
        UserTierManager::SetLastLiveEventIntroduced(race.CarClass(), race.Tier(), race.RaceEventType(),
                                                    race.MapSlotIndex(), event->id);
    else
        UserTierManager::SetEventIntroduced(race.CarClass(), race.Tier(), race.RaceEventType(), true);
}

}  // namespace

void WorldMapScreen::AssociateWorldMapLocators() {
    const Ref<WorldMapLocators> markers = WorldMap::Exists() ? WorldMap::Get()->WorldMapLocators() : nullptr;
    if (!markers) return;
    if (!m_signs) {
        const Ref<Node> parent = Node::Make(NameText() + "Signs");
        // The signs get a node beside the screen's, not below it, so the screen has to show, hide
        // and destroy them itself.
        parent->SetParent(GetNode()->Parent());
        m_signs = parent->Add<torvex::CanvasGroup>();
        parent->Add<WorldMapSignsGrip>();
    }

    std::vector<Ref<WorldMapLocator>> races, lockedTiers;
    for (const WorldMapLocators::LocatorsPerTierData& tier : markers->m_locatorsPerTier) {
        races.insert(races.end(), tier.m_locators.begin(), tier.m_locators.end());
        if (tier.m_tierLockedLocator) lockedTiers.push_back(tier.m_tierLockedLocator);
    }
    Associate(m_worldMapElements, races);
    Associate(m_lockedTierWorldMapElements, lockedTiers);
    if (!m_airportMapElement) m_airportMapElement = Make<WorldMapElement>();
    m_airportMapElement->Locator = markers->m_airportLocator;
}

// Brings signs, focus, airport, closed tiers and the back button in line with the player's state.
// The order matters: the focus is chosen among signs that have just been refreshed, and the back
// button comes after it because MayLeave asks for the focused event.
void WorldMapScreen::UpdateWorldMapElementsState(bool refreshLiveEventsOnly, bool forceUpdate) {
    // A lesson may go on while he is here: his tank fills, or he takes another car.
    const RaceLesson* lesson = LeadingLesson();
    // Stores the present lesson and compares it with the last one. If a lesson has begun, changed
    // or ended, all races are refreshed even when only the live ones were asked for.
    const bool isNews = std::exchange(m_visit.lesson, lesson) != lesson;
    RefreshRaceElements(refreshLiveEventsOnly && !isNews, forceUpdate);
    FocusOnEvent();
    CheckAirportState();
    if (isNews) CheckForMissingNodeMove();
    if (!refreshLiveEventsOnly) CheckLockedTiersState();
    SetActive(m_backButton, MayLeave());
    // Each refresh through here, whatever caused it, restarts the wait for the timed one in
    // OnUpdate.
    m_lastMapElementsUpdateTime = Clock::RealTime();
}

void WorldMapScreen::RefreshRaceElements(bool refreshLiveEventsOnly, bool forceUpdate) {
    for (const Element& element : m_worldMapElements)
        if (const auto marker = element->RaceLocator();
            marker && (!refreshLiveEventsOnly || Kinds::IsLiveEvent(marker->m_raceEventType)))
            RefreshRaceElement(element, forceUpdate);
}

// A focused event closes all other signs until the player has tapped its own, so the camera goes there.
void WorldMapScreen::FocusOnEvent() {
    const Shared<EventBase> before = FocusedEventHere();
    // While he is led to a race, no event is offered as a new focus: the list that is passed is
    // empty.
    const bool isLedToRace = m_visit.m_raceEventOpenPayload || m_visit.m_delayLiveEventNodeUnlock;
    Game::UserTierManager()->RefreshEventToFocus(isLedToRace ? std::vector<Shared<EventBase>>()
                                                             : OpenEvents());
    if (FocusedEventHere() == before) return;
    // Calls the narrower refresh, since UpdateWorldMapElementsState calls this method and would
    // start it again.
    RefreshRaceElements(false, false);
    CheckForMissingNodeMove();
}

std::vector<Shared<EventBase>> WorldMapScreen::OpenEvents() const {
    std::vector<Shared<EventBase>> events;
    // Candidates are unlocked races whose sign is open and which have a live event, in the order
    // of the markers. A first sign that is still held back isn't among them.
    for (const Element& element : m_worldMapElements)
        if (const auto sign = element->Race();
            sign && element->State() == RaceEventState::Unlocked && sign->State().IsOpen())
            if (const Shared<EventBase> event = LiveRaceOf(*sign->RaceEventPayload()).event)
                events.push_back(event);
    return events;
}

// With a car of a tier that is still closed, or of another class, the player's last tier counts.
bool WorldMapScreen::StandsInPlayersTown(const WorldMapRaceEventLocator& marker) {
    if (marker.m_townTier == 0) return true;
    const UserTierManager& tiers = *Game::UserTierManager();
    const Shared<CarData> car = Game::UserCarManager()->SelectedUserCarData();
    const bool racesThere =
        car && car->CarClass == CarClass::Road && tiers.IsUserTierUnlocked(CarClass::Road, car->Tier);
    // A player without a road tier yet is given town 1. With a road car of an unlocked tier 4 he
    // sees the races of town 4, whatever his highest tier.
    return marker.m_townTier ==
           (racesThere ? car->Tier : std::max(tiers.GetCurrentTierInCarClass(CarClass::Road), 1));
}

// Settles one marker: no sign if its race belongs to another town or is hidden, else the sign for
// its state, refreshed in place as long as that state is the same. forceUpdate lets races of
// closed tiers through, so that the developer page can show them and, once the forcing ends, have
// them turn to Hidden and be removed.
void WorldMapScreen::RefreshRaceElement(const Element& element, bool forceUpdate) {
    const WorldMapRaceEventLocator& marker = *element->RaceLocator();
    if (!StandsInPlayersTown(marker)) return element->Destroy();
    const auto [carClass, tier] = TierOf(marker);
    const bool isUnlocked = Game::UserTierManager()->IsUserTierUnlocked(carClass, tier);
    // It may follow a car into a tier that is still closed. Then it stays as it was.
    if (!isUnlocked && !forceUpdate) return;
    const RaceEventState state =
        isUnlocked || ForceAllMapElementUnlocked
            ? UserTierManager::GetEventState(carClass, tier, marker.m_raceEventType, marker.m_mapSlotIndex,
                                             {}, ForceAllMapElementUnlocked)
            : RaceEventState::Hidden;
    if (state == RaceEventState::Hidden) return element->Destroy();

    const auto race =
        MapRace(carClass, tier, marker.m_raceEventType, marker.m_mapSlotIndex, {}, m_currentCarPP);
    if (state != element->State()) ReplaceRaceSign(element, state, *race);
    if (!element->Race()) return;
    element->Race()->Refresh(race);
    RefreshNodeEdgeIndicator(element);
}

// What is new waits while the player is being led to another race.
void WorldMapScreen::ReplaceRaceSign(const Element& element, RaceEventState state,
                                     const RaceEventPayload& race) {
    const bool isUnlocked = state == RaceEventState::Unlocked;
    const Shared<EventBase> event = isUnlocked ? LiveRaceOf(race).event : nullptr;
    const bool isNew = isUnlocked && !ForceAllMapElementUnlocked && IsNew(race, event);
    if (isNew) {
        // Leaves before the race is marked as introduced and without changing the state, so a
        // later refresh comes here again. Live events also wait for m_delayLiveEventNodeUnlock,
        // which the closing of a popup ends; other races wait just for the requested one.
        if (m_visit.m_raceEventOpenPayload || (event && m_visit.m_delayLiveEventNodeUnlock)) return;
        // The element is queued before Init gives it a sign. This works because the queue is given
        // the element, not the sign.
        QueueVisit(element);
        m_returnsFromVisits = true;
        // Written at once rather than after the entrance; if he leaves before it,
        // OnHasTransitionedOut shows the sign anyway.
        MarkIntroduced(race, event);
        PlaySound(SoundClipNames::WorldMapContentUnlock);
    }
    if (event) ReportShown(event);
    // Init destroys the former sign with its arrow. A new one starts hidden and waits for its
    // entrance.
    element->Init({GetWorldMapElementVisualPrefab(race.RaceEventType(), state), m_signs->GetNode(),
                   m_visualRotationAroundX, isNew},
                  state);
    element->AddNodeEdgeIndicator = event && event->showOnMapEdge;
}

const std::string& WorldMapScreen::GetWorldMapElementVisualPrefab(RaceEventType kind,
                                                                  RaceEventState state) const {
    // The state goes first, so a locked boss race or live event gets the common locked sign.
    if (state != RaceEventState::Unlocked) return m_lockedVisualPrefab;
    if (Kinds::IsLiveEvent(kind)) return m_liveEventVisualPrefab;
    return IsBossRace(kind) ? m_namedRaceVisualPrefab : m_raceVisualPrefab;
}

// Keeps an arrow just for an open event that asks for one and isn't held back. Needs a race sign,
// which RefreshRaceElement has checked. When a condition ends, the arrow goes and the element's
// handle is emptied with it, so that a later refresh can make another.
void WorldMapScreen::RefreshNodeEdgeIndicator(const Element& element) {
    const RaceState& state = element->Race()->State();
    Ref<WorldMapNodeEdgeIndicator>& arrow = element->NodeEdgeIndicator;
    if (!element->AddNodeEdgeIndicator || !m_nodeEventEdgeCanvasGroup || !state.IsOpen() ||
        state.IsHeldBack()) {
        if (arrow) Destroy(std::exchange(arrow, nullptr)->GetNode());
        return;
    }
    if (!arrow)
        arrow = InstantiateAs<WorldMapNodeEdgeIndicator>(m_nodeEventEdgePrefab,
                                                         m_nodeEventEdgeCanvasGroup->GetNode());
    if (!arrow) return;
    arrow->Init(element);
    arrow->Refresh(element->Race()->RaceEventPayload());
}

void WorldMapScreen::CheckAirportState() {
    const Element& airport = m_airportMapElement;
    if (!airport || !airport->Locator) return;
    if (!Game::UserTierManager()->IsAirportUnlocked()) return airport->Destroy();

    // The sign is built once and from then on just refreshed. Until it is built, each refresh
    // comes back here, which is how a new airport that waited for a requested race gets its turn
    // later.
    if (!airport->Sign()) {
        // It makes an entrance only while the tutorial leads to Italy; otherwise it simply stands
        // there.
        const bool isNew = IsLedBy(FTUEStep::ItalyIntroduction) && !UserTierManager::IsAirportIntroduced() &&
                           !ForceAllMapElementUnlocked;
        if (isNew) {
            if (m_visit.m_raceEventOpenPayload) return;
            QueueVisit(airport);
            UserTierManager::SetAirportIntroduced(true);
        }
        airport->Init({m_unlockedAirportVisualPrefab, m_signs->GetNode(), m_visualRotationAroundX, isNew},
                      RaceEventState::Unlocked);
    }
    if (const auto sign = airport->Sign().As<AirportElement>()) sign->Refresh();
}

void WorldMapScreen::CheckLockedTiersState() {
    const UserTierManager& tiers = *Game::UserTierManager();
    for (const Element& element : m_lockedTierWorldMapElements) {
        const auto marker = element->Locator.As<WorldMapTierLockedLocator>();
        if (!marker) continue;
        const CarClass carClass = marker->m_carClass;
        // Road tiers open one by one, so each closed one keeps its own sign; another class opens
        // as a whole.
        if (carClass == CarClass::Road ? tiers.IsUserTierUnlocked(carClass, marker->m_tier)
                                       : tiers.IsCarClassUnlocked(carClass)) {
            element->Destroy();
            continue;
        }
        // Unlocked means just that a sign stands here; what the sign shows is a closed tier.
        if (!element->Sign())
            element->Init({m_tierLockedVisualPrefab, m_signs->GetNode(), m_visualRotationAroundX},
                          RaceEventState::Unlocked);
        if (const auto sign = element->Sign().As<LockedTierElement>())
            sign->Refresh(carClass, marker->m_tier);
    }
}

}  // namespace torvex::game

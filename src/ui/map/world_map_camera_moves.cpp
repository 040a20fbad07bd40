// Where the world map's camera begins, and its flights to what is new.
#include "game/garage/user_car_manager.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/map/world_map_screen.h"

namespace torvex::game {
namespace {

using Element = WorldMapScreen::Element;
using Tier = UserTierManager::TierInClass;

// The camera looks past the airport, as far as if it stood so many metres above the ground.
constexpr float kAirportRise = 43.018234f;

struct Flight {
    Tier from, to;
};

// To the tier that was unlocked since the last visit; it is told only once. A class with a story of its own is
// presented by that instead.
std::optional<Flight> TakeFlightToNewTier() {
    using Tiers = UserTierManager;
    if (!VantorPlayerPrefs::GetBool(Tiers::kUnlockedNewTierKey)) return std::nullopt;
    const int32_t campaignTier = Game::UserTierManager()->GetCurrentTierInCarClass(CarClass::Road);
    const bool isNewClass = VantorPlayerPrefs::HasKey(Tiers::kUnlockedNewTierClassKey) &&
                            VantorPlayerPrefs::GetBool(Tiers::kUnlockedNewCarClassKey);
    const Tier to{static_cast<CarClass>(VantorPlayerPrefs::GetInt(Tiers::kUnlockedNewTierClassKey,
                                                                  static_cast<int32_t>(CarClass::Road))),
                  VantorPlayerPrefs::GetInt(Tiers::kUnlockedNewTierIndexKey, campaignTier)};
    VantorPlayerPrefs::SetBool(Tiers::kUnlockedNewTierKey, false);
    VantorPlayerPrefs::SetBool(Tiers::kUnlockedNewCarClassKey, false);
    VantorPlayerPrefs::DeleteKey(Tiers::kUnlockedNewTierClassKey);
    VantorPlayerPrefs::DeleteKey(Tiers::kUnlockedNewTierIndexKey);

    if (to.carClass == CarClass::Road || !isNewClass)
        return Flight{{to.carClass, std::max(to.tier - 1, 1)}, to};
    const bool hasStory = to.carClass == CarClass::OffRoad || to.carClass == CarClass::TracksAndLaps ||
                          to.carClass == CarClass::Italy;
    return hasStory ? std::nullopt : std::optional(Flight{{CarClass::Road, campaignTier}, to});
}

// Where the selected car races. A car for a tier that is still closed leaves the player where he is.
Tier TierToBeginAt(const Shared<CarData>& car) {
    const UserTierManager& tiers = *Game::UserTierManager();
    if (car)
        for (const CarClass carClass : {car->CarClass, car->CarClassSecondary})
            if (tiers.IsUserTierUnlocked(carClass, car->Tier)) return {carClass, car->Tier};
    return {CarClass::Road, std::max(tiers.GetCurrentTierInCarClass(CarClass::Road), 1)};
}

}  // namespace

Element WorldMapScreen::FindRaceElement(CarClass carClass, int32_t tier, RaceEventType kind,
                                        MapSlotIndex slot, bool ignoreState) const {
    for (const Element& element : m_worldMapElements) {
        const Ref<WorldMapRaceEventLocator> marker = element->RaceLocator();
        if (!marker || marker->m_raceEventType != kind || !StandsInPlayersTown(*marker)) continue;
        const bool isOfTier = marker->m_tier == tier || marker->m_tier == 0 || marker->m_alwaysHighestTier;
        const bool isInSlot =
            marker->m_mapSlotIndex == slot &&
            (marker->m_carClass == carClass || RaceEventTypeExtensions::IsGlobalSlotIndex(slot));
        if (isOfTier && isInSlot && (ignoreState || (element->Race() && element->Race()->State().IsOpen())))
            return element;
    }
    return nullptr;
}

// The middle of the box around its signs; around all its markers while it is locked.
std::optional<Vector3> WorldMapScreen::TryGetTierCenter(CarClass carClass, int32_t tier,
                                                        bool includePins) const {
    const bool isUnlocked = Game::UserTierManager()->IsUserTierUnlocked(carClass, tier);
    std::optional<std::pair<Vector3, Vector3>> box;
    for (const Element& element : m_worldMapElements) {
        const Ref<WorldMapRaceEventLocator> marker = element->RaceLocator();
        if (!marker || marker->m_carClass != carClass ||
            RaceEventTypeExtensions::IsGlobalSlotIndex(marker->m_mapSlotIndex) ||
            !(marker->m_tier == tier || marker->m_alwaysHighestTier || marker->m_firstActiveTier))
            continue;
        const RaceEventState state = element->State();
        if (isUnlocked && (state == RaceEventState::Hidden || (state == RaceEventState::Pin && !includePins)))
            continue;
        const Vector3 at = element->Position();
        box = box ? std::pair(glm::min(box->first, at), glm::max(box->second, at)) : std::pair(at, at);
    }
    return box ? std::optional(Raised((box->first + box->second) / 2.0f)) : std::nullopt;
}

std::optional<Vector3> WorldMapScreen::LastRaceWasActiveLiveEvent() const {
    const auto kind = static_cast<RaceEventType>(VantorPlayerPrefs::GetInt("LastRaceEventType"));
    if (!RaceEventTypeExtensions::IsLiveEvent(kind)) return std::nullopt;
    const Element element =
        FindRaceElement(static_cast<CarClass>(VantorPlayerPrefs::GetInt("LastRaceCarClass")),
                        VantorPlayerPrefs::GetInt("LastRaceTier"), kind,
                        static_cast<MapSlotIndex>(VantorPlayerPrefs::GetInt("LastRaceMapSlotIndex")), false);
    return element ? std::optional(Raised(element->Position())) : std::nullopt;
}

Vector3 WorldMapScreen::StartPoint(CarClass carClass, int32_t tier) const {
    std::vector<Tier> candidates{{carClass, tier}, {CarClass::Road, 1}};
    if (const auto first = m_worldMapElements.empty() ? nullptr : m_worldMapElements.front()->RaceLocator())
        candidates.push_back({first->m_carClass, first->m_tier});
    for (const Tier& candidate : candidates)
        if (const std::optional<Vector3> centre = TryGetTierCenter(candidate.carClass, candidate.tier))
            return *centre;
    return Vector3(0);
}

void WorldMapScreen::SetupWorldMapCamera() {
    const Ref<WorldMapCamera> camera = MapCamera();
    if (!camera) return;
    const Shared<CarData> car = Game::UserCarManager()->SelectedUserCarData();
    const Tier ofCar = TierToBeginAt(car);

    if (const Shared<RaceEventOpenPayload>& race = m_visit.m_raceEventOpenPayload) {
        const Element element =
            FindRaceElement(race->CarClass, race->Tier, race->RaceEventType, race->MapSlotIndex, true);
        return camera->SetCameraPosition(element ? element->Position()
                                                 : StartPoint(ofCar.carClass, ofCar.tier));
    }
    if (const std::optional<Vector3> event = LastRaceWasActiveLiveEvent())
        return camera->SetCameraPosition(*event);

    const std::optional<Flight> flight = TakeFlightToNewTier();
    const Tier start = flight ? flight->from : ofCar;
    // An Italian car races abroad, and so does whoever is led there.
    const bool startsAtAirport = !flight &&
                                 ((car && car->ContainsCarClass(CarClass::Italy)) || IsOnTheWayToItaly()) &&
                                 WorldMap::Get()->WorldLocation() == WorldLocation::World &&
                                 m_airportMapElement && m_airportMapElement->Locator;
    camera->SetCameraPosition(startsAtAirport ? m_airportMapElement->Position() + kUp * kAirportRise
                                              : StartPoint(start.carClass, start.tier));
    if (!flight || !m_worldMapMoveToQueue.empty()) return;  // the visits lead there anyway
    for (const bool includePins : {false, true})
        if (const auto centre = TryGetTierCenter(flight->to.carClass, flight->to.tier, includePins))
            return camera->MoveTo(*centre);
}

// ---------------------------------------------------------------- visits

void WorldMapScreen::QueueVisit(const Element& element) {
    if (!element || std::ranges::count(m_worldMapMoveToQueue, element) > 0) return;
    m_worldMapMoveToQueue.push_back(element);
    if (MapCamera()) MapCamera()->LockCameraControls = true;
    ToggleRaycastTarget(false);
}

// The camera also goes to whatever asks for a tap.
void WorldMapScreen::CheckForMissingNodeMove() {
    if (m_visit.m_delayLiveEventNodeUnlock) return;
    const auto visitIfHighlighted = [this](const Element& element) {
        if (element && element->State() == RaceEventState::Unlocked && element->Sign()->IsHighlighted())
            QueueVisit(element);
    };
    std::ranges::for_each(m_worldMapElements, visitIfHighlighted);
    visitIfHighlighted(m_airportMapElement);
}

// What can't be tapped comes first, so that the camera ends on something that can. From new signs, and from an event
// that it was held at, it goes home, where the next boss is in sight, unless a sign asks for a tap.
bool WorldMapScreen::CheckForNodeElementTransition() {
    if (m_worldMapMoveToQueue.empty()) {
        if (!std::exchange(m_returnsFromVisits, false) || LeadingLesson() || FocusedEventHere()) return false;
        const Tier home = TierToBeginAt(Game::UserCarManager()->SelectedUserCarData());
        MapCamera()->MoveTo(StartPoint(home.carClass, home.tier));
        return true;
    }
    auto next = std::ranges::find_if(m_worldMapMoveToQueue, [](const Element& element) {
        return !element->Race() || element->Race()->State().isLocked || element->Race()->State().IsHeldBack();
    });
    if (next == m_worldMapMoveToQueue.end()) next = m_worldMapMoveToQueue.begin();
    const Element element = m_currentMapElementTransitioning = *next;
    m_worldMapMoveToQueue.erase(next);

    const auto finish = [self = Ref(this)] {
        if (!self) return;
        self->m_currentMapElementTransitioning = nullptr;
        self->m_signMakingEntrance = nullptr;
    };
    MapCamera()->MoveTo(Raised(element->Position()), [=, self = Ref(this)] {
        if (!self || !element->Sign()) return finish();
        self->m_signMakingEntrance = element->Sign();
        element->Sign()->TransitionIn(finish);
    });
    return true;
}

// A sign may be replaced before it has made its entrance, or the camera sent elsewhere. Nobody would wait for an end then.
bool WorldMapScreen::IsVisiting() {
    if (MapCamera()->IsMovingToNextPosition()) return true;
    if (!m_signMakingEntrance) m_currentMapElementTransitioning = nullptr;
    return m_currentMapElementTransitioning != nullptr;
}

void WorldMapScreen::CheckInteractionLocks() {
    ToggleRaycastTarget(true);
    MapCamera()->LockCameraControls = FocusedEventHere() != nullptr;
}

void WorldMapScreen::FadeInEdgeIcons() {
    if (const Ref<torvex::CanvasGroup>& arrows = m_nodeEventEdgeCanvasGroup)
        arrows->SetAlpha(Clamp01(arrows->Alpha() + m_nodeEventEdgeFadeInSpeed * Clock::Step()));
}

}  // namespace torvex::game

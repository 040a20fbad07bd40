/*
 * Shows or hides the map together with its camera, paints its borders and tells which events
 * belong to the land that is loaded. OnCreate publishes the instance and notes the camera's
 * height, which Setup hands back to the camera at each showing. Popups switch the camera's
 * controls off, and they return once none is open.
 */
#include "game/hub/world_map.h"

#include "engine/object/layers.h"
#include "engine/physics/physics.h"
#include "engine/uikit/screens/screen_manager.h"
#include "game/data/events/live_event.h"
#include "game/data/races/race_event_type.h"

namespace torvex::game {

DESCRIBE(WorldMapLocator, Component) {}
DESCRIBE_VALUE(MapTierBorder) { FIELDS(CarClass, Tier, BorderRenderer); }
DESCRIBE(WorldMapRaceEventLocator, WorldMapLocator) {
    FIELDS(m_carClass, m_tier, m_alwaysHighestTier, m_firstActiveTier, m_useSelectedCarTier, m_townTier,
           m_raceEventType, m_mapSlotIndex);
}
DESCRIBE(WorldMapTierLockedLocator, WorldMapLocator) { FIELDS(m_carClass, m_tier); }
DESCRIBE(WorldMapAirportLocator, WorldMapLocator) {}
DESCRIBE_VALUE(WorldMapLocators::LocatorsPerTierData) {
    FIELDS(m_carClass, m_tier, m_locators, m_tierLockedLocator);
}
DESCRIBE(WorldMapLocators, Component) { FIELDS(m_locatorsPerTier, m_airportLocator); }
DESCRIBE(WorldMap, EventSubscriber) {
    FIELDS(m_worldLocation, m_worldMapCamera, m_worldMapLocators, m_worldMapTierBorders, m_worldMapEventsBorder,
           m_worldMapTierBorderUnlockedColour);
}

void WorldMapLocator::SnapToCollider() {
    constexpr float kAbove = 1000, kReach = 10'000;
    const Vector3 at = GetNode()->Position();
    // The ray starts 1000 above the marker and is 10,000 long, so ground is found from there to
    // 9000 below it. On a miss the marker stays where it was.
    if (const RayHit ground = Physics::RayCast(at + kUp * kAbove, -kUp, kReach, Layers::Mask({"Default"})))
        GetNode()->SetPosition(ground.point);
    else
        Debug::LogError("Unable to determine a position on the world map for locator {0}", GetNode()->Name());
}

WorldLocation WorldMap::GetLocationForEvent(const EventBase& event) {
    // An Italian event in a global slot still belongs to the world map; both conditions must hold
    // for Italy.
    const bool isItalian =
        event.carClass == CarClass::Italy && !RaceEventTypeExtensions::IsGlobalSlotIndex(event.slotIndex);
    return isItalian ? game::WorldLocation::Italy : game::WorldLocation::World;
}

bool WorldMap::EventBelongsInCurrentLocation(const EventBase& event) {
    return g_instance && GetLocationForEvent(event) == g_instance->m_worldLocation;
}

void WorldMap::OnCreate() {
    EventSubscriber::OnCreate();
    g_instance = this;
    // Read before any pan or zoom moves the camera. Taken later, the height would depend on where
    // the player left it, and so would the zoom limits that Setup derives from it.
    if (m_worldMapCamera) m_desiredCameraY = m_worldMapCamera->GetNode()->LocalPosition().y;
}

void WorldMap::Subscribe() {
    SubscribeTo(VantorUIEventCode::PopupOpened, [this](const Value&) { EnableControls(false); });
    SubscribeTo(VantorUIEventCode::PopupClosed, &WorldMap::OnPopupClosed);
}

void WorldMap::Setup(bool isActive) {
    GetNode()->SetActive(isActive);
    // Set before the camera is looked at, so IsSetup is right for a map without one.
    m_isSetup = isActive;
    if (!m_worldMapCamera) return;
    m_worldMapCamera->GetNode()->SetActive(isActive);
    if (!isActive) return;
    m_worldMapCamera->Setup(m_desiredCameraY);
    for (const MapTierBorder& border : m_worldMapTierBorders) SetBorderColour(border.BorderRenderer);
    SetBorderColour(m_worldMapEventsBorder);
    EnableControls(true);
}

void WorldMap::SetBorderColour(const Ref<MeshRenderer>& border) const {
    if (border) border->OwnMaterial(0)->Set("_MainColor", m_worldMapTierBorderUnlockedColour);
}

void WorldMap::OnPopupClosed(const Value&) {
    // Popups can lie over each other, so closing one isn't enough. Without a screen manager none
    // counts as open.
    const Ref<VantorScreenManager> screens = First<VantorScreenManager>();
    if (!screens || !screens->IsAnyPopupOpen()) EnableControls(true);
}

void WorldMap::EnableControls(bool isEnabled) const {
    if (m_worldMapCamera) m_worldMapCamera->ControlsEnabled = isEnabled;
}

}  // namespace torvex::game

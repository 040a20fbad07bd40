// The land in which the player picks his races, and the markers on which the map's screen puts its signs.
#pragma once

#include "engine/object/event_subscriber.h"
#include "engine/render/mesh.h"
#include "game/data/enums.h"
#include "game/hub/world_map_camera.h"

namespace torvex::game {

struct EventBase;

ENUM(WorldLocation, int32_t, World, Italy)

class WorldMapLocator : public Component {
    REGISTERED(WorldMapLocator)
public:
    void SnapToCollider();  // for whoever lays out a map: down or up to the ground
};

struct MapTierBorder {
    REGISTERED_VALUE(MapTierBorder)
    game::CarClass CarClass = game::CarClass::Road;
    int32_t Tier = 0;
    Ref<MeshRenderer> BorderRenderer;
};

// Where one race stands. Its tier may follow the player: by the first of the three switches that is on.
class WorldMapRaceEventLocator : public WorldMapLocator {
    REGISTERED(WorldMapRaceEventLocator)
public:
    CarClass m_carClass = CarClass::Road;
    int32_t m_tier = 0;  // 0 stands for any
    bool m_useSelectedCarTier = false, m_firstActiveTier = false, m_alwaysHighestTier = false;
    // It stands beside the town of that road tier, and only while the player races there; 0: always.
    int32_t m_townTier = 0;
    RaceEventType m_raceEventType = RaceEventType::Ladder;
    MapSlotIndex m_mapSlotIndex = MapSlotIndex::None;
};

class WorldMapTierLockedLocator : public WorldMapLocator {
    REGISTERED(WorldMapTierLockedLocator)
public:
    CarClass m_carClass = CarClass::Road;
    int32_t m_tier = 0;
};

class WorldMapAirportLocator : public WorldMapLocator {
    REGISTERED(WorldMapAirportLocator)
};

class WorldMapLocators : public Component {
    REGISTERED(WorldMapLocators)
public:
    struct LocatorsPerTierData {
        REGISTERED_VALUE(LocatorsPerTierData)
        CarClass m_carClass = CarClass::Road;
        int32_t m_tier = 0;
        std::vector<Ref<WorldMapRaceEventLocator>> m_locators;
        Ref<WorldMapTierLockedLocator> m_tierLockedLocator;  // may be none
    };

    std::vector<LocatorsPerTierData> m_locatorsPerTier;
    Ref<WorldMapAirportLocator> m_airportLocator;  // may be none
};

class WorldMap : public EventSubscriber {
    REGISTERED(WorldMap)
public:
    static const Ref<WorldMap>& Get() { return g_instance; }  // none until a map has been loaded
    static bool Exists() { return static_cast<bool>(g_instance); }

    static game::WorldLocation GetLocationForEvent(const EventBase& event);
    static bool EventBelongsInCurrentLocation(const EventBase& event);  // false without a map

    void Setup(bool isActive);  // shows or hides it, with its camera
    bool IsSetup() const { return m_isSetup; }

    game::WorldLocation WorldLocation() const { return m_worldLocation; }
    const Ref<game::WorldMapCamera>& WorldMapCamera() const { return m_worldMapCamera; }
    const Ref<game::WorldMapLocators>& WorldMapLocators() const { return m_worldMapLocators; }

    void OnCreate() override;

protected:
    void Subscribe() override;

private:
    void OnPopupClosed(const Value& payload);
    void EnableControls(bool isEnabled) const;
    void SetBorderColour(const Ref<MeshRenderer>& border) const;

    static inline Ref<WorldMap> g_instance;

    game::WorldLocation m_worldLocation = game::WorldLocation::World;
    Ref<game::WorldMapCamera> m_worldMapCamera;
    Ref<game::WorldMapLocators> m_worldMapLocators;
    std::vector<MapTierBorder> m_worldMapTierBorders;
    Ref<MeshRenderer> m_worldMapEventsBorder;  // may be none
    Colour m_worldMapTierBorderUnlockedColour{1, 1, 1, 0.7f};
    float m_desiredCameraY = 0;  // the camera's height in the template
    bool m_isSetup = false;
};

}  // namespace torvex::game

// Where the player picks his races. It puts a sign on each marker of the 3D map, flies to those that are new, and
// takes a race that he starts to its track.
#pragma once

#include "engine/uikit/screens/screen_base.h"
#include "ui/map/map_visit.h"
#include "ui/map/world_map_element.h"

namespace torvex::game {

class BannerObject;
class TorvexPassButton;
class WorldMapSocialNodeCollection;

class WorldMapScreen : public VantorScreenBase {
    REGISTERED(WorldMapScreen)
public:
    using Element = Shared<WorldMapElement>;

    static inline bool ForceAllMapElementUnlocked = false;  // for developers; nothing is introduced then

    // With a RaceEventOpenPayload, it opens that race as soon as it is idle.
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnHasTransitionedOut() override;
    void OnBackButton() override;
    void OnUpdate() override;
    void OnDestroy() override;
    void OnDeveloperPage() override;

    // With force, also the races of tiers that are locked.
    void UpdateWorldMapElementsState(bool refreshLiveEventsOnly, bool forceUpdate = false);
    const std::vector<Element>& RaceElements() const { return m_worldMapElements; }
    const Element& Airport() const { return m_airportMapElement; }  // none on a map without one
    // False while it shows the player something.
    bool IsRaycastTarget() const { return !m_signs || m_signs->m_isInteractable; }

private:
    static Ref<WorldMapCamera> MapCamera();
    static Ref<WorldMapSocialNodeCollection> Avatars();  // other players on the roads; none without a map
    void SetSocialNodesActive(bool isActive);
    void SubscribeToEvents();
    void OpenBanner();
    void UpdateTorvexPassButton();
    void ToggleRaycastTarget(bool isRaycastTarget);
    bool MayUpdate() const { return m_visit.stage == MapVisit::Stage::Open; }
    void OnSelectedCarChanged(const Value& payload);
    void OnCarUpgradeFinished(const Value& payload);
    void RefreshForSelectedCar();

    // ---- races
    void OnRaceSelected(const Shared<RaceEventPayload>& payload);
    void OnRaceUnavailable(const Shared<RaceEventPayload>& payload);
    void OnRaceUpgradeRequested();
    void OnRaceStarted(const Shared<RaceEventPayload>& payload);
    void StartWaitingRace();

    // ---- signs (world_map_nodes.cpp)
    void AssociateWorldMapLocators();
    void RefreshRaceElements(bool refreshLiveEventsOnly, bool forceUpdate);
    static bool StandsInPlayersTown(const WorldMapRaceEventLocator& marker);  // else its sign is missing
    void RefreshRaceElement(const Element& element, bool forceUpdate);
    void ReplaceRaceSign(const Element& element, RaceEventState state, const RaceEventPayload& race);
    void RefreshNodeEdgeIndicator(const Element& element);
    void FocusOnEvent();
    std::vector<Shared<EventBase>> OpenEvents() const;  // that a sign shows
    void CheckAirportState();
    void CheckLockedTiersState();
    const std::string& GetWorldMapElementVisualPrefab(RaceEventType kind, RaceEventState state) const;

    // ---- the camera (world_map_camera_moves.cpp)
    void SetupWorldMapCamera();
    Element FindRaceElement(CarClass carClass, int32_t tier, RaceEventType kind, MapSlotIndex slot,
                            bool ignoreState) const;
    std::optional<Vector3> TryGetTierCenter(CarClass carClass, int32_t tier, bool includePins = false) const;
    std::optional<Vector3> LastRaceWasActiveLiveEvent() const;
    Vector3 StartPoint(CarClass carClass, int32_t tier) const;
    Vector3 Raised(const Vector3& point) const { return point + kForward * m_heightCameraCompensation; }
    void QueueVisit(const Element& element);
    bool IsVisiting();
    void CheckForMissingNodeMove();
    bool CheckForNodeElementTransition();
    void CheckInteractionLocks();
    void FadeInEdgeIcons();

    // ---- what it does when it is idle (world_map_checks.cpp); each is true when it has begun something
    bool RunChecks();
    bool CheckForFirstBossFTUE();
    bool CheckForOffRoadFTUE();
    bool CheckForItalyFTUE();
    bool CheckForTracksAndLapsFTUE();
    bool CheckRaceEventFocusPayload();
    bool TakeTurnToIntroduce(FTUEStep introduction, FTUEStep firstLadderRace);
    void OnPopupClosed(const Value& payload);
    void OnOverlayClosed(const Value& payload);
    static bool MayLeave();  // not while the tutorial or a live event asks for a tap

    // ---- set in the template
    float m_visualRotationAroundX = 55;    // degrees
    float m_heightCameraCompensation = 2;  // metres that the camera looks beyond a marker
    std::string m_lockedVisualPrefab = "MapLockedSign", m_raceVisualPrefab = "MapRaceSign",
                m_namedRaceVisualPrefab = "MapNamedRaceSign", m_liveEventVisualPrefab = "MapLiveEventSign",
                m_unlockedAirportVisualPrefab = "MapAirportSign",
                m_tierLockedVisualPrefab = "MapLockedTierSign", m_nodeEventEdgePrefab = "MapEdgeArrow";
    Ref<torvex::CanvasGroup> m_nodeEventEdgeCanvasGroup;  // on the arrows' parent
    Ref<BannerObject> m_bannerAd;
    Ref<TorvexPassButton> m_torvexPassButton;
    Ref<Node> m_backButton;
    float m_nodeEventEdgeFadeInSpeed = 2;  // alpha a second

    Ref<torvex::CanvasGroup> m_signs;  // on their parent, which stands in the world, outside this canvas
    std::vector<Element> m_worldMapElements, m_lockedTierWorldMapElements;  // in the order of the markers
    Element m_airportMapElement;
    std::vector<Element> m_worldMapMoveToQueue;
    bool m_returnsFromVisits = false;  // from new signs, and from an event that it was held at
    Element m_currentMapElementTransitioning;
    Ref<WorldMapTransitionableElement> m_signMakingEntrance;

    MapVisit m_visit;
    int32_t m_currentCarPP = 0;
    double m_lastMapElementsUpdateTime = 0;  // real time
};

class ItalyMapScreen : public WorldMapScreen {
    REGISTERED(ItalyMapScreen)
};

}  // namespace torvex::game

// The heat maps of the race telemetry: ./play --scene Heatmap. It opens one export at a time, shows it over its track,
// and takes pictures of it. Races of this machine are exported when it starts, if they were driven with --event-log.
#pragma once

#include "engine/uikit/control.h"
#include "engine/uikit/label.h"
#include "tools/heatmap/heatmap_camera.h"
#include "tools/heatmap/race_complete_view.h"
#include "tools/heatmap/wall_collisions_view.h"

namespace torvex::game {

class HeatmapTool : public Component {
    REGISTERED(HeatmapTool)
public:
    void OnCreate() override;
    void OnStart() override;

    // ---- buttons
    void LoadRaceCompleteCSVClicked();
    void LoadWallCollisionsCSVClicked();
    void ExportRaceCompleteCSVClicked();
    void SaveSceneImageClicked();

    // ---- toggles
    void ShowSceneClicked(bool isShown);
    void ShowRaceCompleteClicked(bool isShown) { m_raceCompleteView->ShowMeshes(isShown); }
    void ShowRaceCompleteClustersClicked(bool isShown) { m_raceCompleteView->ShowClusterMeshes(isShown); }
    void ShowWallCollisionsClicked(bool isShown) { m_wallCollisionsView->ShowMeshes(isShown); }

    void GenerateMeshesForCurrentCohort();
    void OpenRaceComplete(const std::string& path);
    void OpenWallCollisions(const std::string& path);
    // Half the height of a view with that shape in which all of the bounds is seen.
    static float OrthographicSize(const HeatmapView::Bounds& bounds, float aspect);

private:
    Routine OpenOwnRaces(std::string track);  // shows those on that track, if one is named
    void SetInitialUIState();
    void GenerateHeatmapKey();
    void Listen(HeatmapView& view);
    void ShowBlocker(bool isShown);
    void FrameBounds(const HeatmapView::Bounds& bounds);
    void UpdateUIState();
    Routine SavePicture(std::string path);

    Ref<Camera> m_mainCamera, m_captureCamera;  // the second one only takes pictures
    int m_captureCameraImageScale = 2;  // a picture's pixels for each of the window's, along each side
    Ref<HeatmapCamera> m_heatmapCamera;

    // Any of these may be missing.
    Ref<Graphic> m_screenBackground;  // hides the scene until a track is in sight
    Ref<Button> m_loadWallCollisionsCSVButton, m_loadRaceCompleteCSVButton, m_exportRaceCompleteCSVButton,
        m_saveSceneImageButton, m_generateMeshesButton;
    Ref<Toggle> m_showSceneToggle, m_showRaceCompleteToggle, m_showRaceCompleteClustersToggle,
        m_showWallCollisionsToggle;
    Ref<Label> m_sceneNameLabel, m_trackPrefabLabel, m_raceCompleteLabel, m_wallCollisionsLabel;
    Ref<Node> m_blocker;  // covers the screen while a view works
    Ref<Label> m_blockerLabel;
    Ref<Node> m_heatmapTimeSliceKeyLayout, m_heatmapTimeSliceKeyTemplate;

    float m_heatmapPointTimeSliceDuration = 10;  // seconds
    std::vector<Colour> m_heatmapPointTimeSliceColours;

    Ref<RaceCompleteView> m_raceCompleteView;
    Ref<WallCollisionsView> m_wallCollisionsView;
};

}  // namespace torvex::game

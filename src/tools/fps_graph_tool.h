// Shows how smoothly recorded races ran: ./play --scene FPSGraph. A folder of "*.fps" files is grouped by scene and
// track; of the chosen race it shows the frame rate over time, the cars, and when each of them boosted.
#pragma once

#include "core/events/event_router.h"
#include "engine/object/component.h"
#include "engine/uikit/element.h"

namespace torvex {
class Label;
class NormalisedLineRenderer;
class StringSelectScrollRect;
}  // namespace torvex

namespace torvex::game {

class FPSGraphTool : public Component {
    REGISTERED(FPSGraphTool)
public:
    // One recorded race.
    struct GraphFileData {
        struct GraphFrame {
            float Time = 0;  // seconds
            float FPS = 0;
        };

        // None when the file is missing or ends within its header.
        static std::optional<GraphFileData> LoadFromPath(const std::string& filePath);
        std::string Key() const { return SceneName + "_" + TrackName; }

        int Version = 0;  // of the format
        std::string BundleVersion, SceneName, TrackName, RaceEvent;
        float FinishTime = 0;  // seconds
        std::vector<std::string> CarNames;
        std::vector<float> CarBoostTimes;  // seconds
        std::vector<GraphFrame> GraphFrames;
    };

    static constexpr float kFullHeightFPS = 30;

    void OnStart() override;
    void OpenGraphFiles();  // asks for a folder
    void LoadFolder(const std::string& folder);

private:
    void SetInitialUIState();
    void OnStringSelectScrollItemSelected(const Value& payload);
    void UpdateSceneTrackScrollRect();
    void UpdateRaceEventScrollRect();
    void UpdateForGraphFileData();
    void UpdateInfoView(const GraphFileData* recording);
    void UpdateCarsView(const GraphFileData* recording);
    void UpdateGraphView(const GraphFileData* recording);
    void UpdateBoostLines(const GraphFileData* recording);
    const std::vector<GraphFileData>& RecordingsOfTrack() const;

    // Any of these may be missing.
    Ref<StringSelectScrollRect> m_sceneTrackScrollRect, m_raceEventScrollRect;
    Ref<Label> m_sceneNameLabel, m_bundleVersionLabel, m_trackNameLabel, m_raceEventLabel, m_finishTimeLabel;
    std::vector<Ref<Label>> m_carNameLabels;
    Ref<NormalisedLineRenderer> m_graphLine;
    Ref<Label> m_xAxisHalfRangeLabel, m_xAxisFullRangeLabel;
    std::vector<Ref<Rectangle>> m_boostLines;  // one for each car
    Ref<Rectangle> m_boostLineRect;            // they move across it
    Ref<Node> m_blocker;                       // covers the empty widgets until the tool has started

    std::map<std::string, std::vector<GraphFileData>> m_graphFilesPerSceneTrack;  // each sorted by race event
    List<std::string> m_sceneTrackNames, m_raceEventNames;
    int m_sceneTrackScrollRectIndex = 0, m_raceEventScrollRectIndex = 0;
    RouterSubscription m_subscription;
};

}  // namespace torvex::game

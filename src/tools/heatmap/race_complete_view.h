// Where players drove: each line of the export has the samples of one finished race. Spots that many races passed
// get a larger cube above the others.
#pragma once

#include "tools/heatmap/heatmap_view.h"

namespace torvex::game {

class RaceCompleteView : public HeatmapView {
    REGISTERED(RaceCompleteView)
public:
    // One race. The lists are equally long.
    struct RaceCompleteRecord {
        std::vector<int> XCoords, ZCoords;  // metres
        std::vector<float> Speeds, Times;   // miles an hour; seconds
    };
    struct ClusterRecord {
        int XCoord = 0, ZCoord = 0;
        int NumDriftZoneMarkupSamples = 0;  // that lie there
    };

    RaceCompleteView();
    void OnDestroy() override;
    void ResetView() override;
    void ExportCSV(const std::string& path) override { Start(DoExportCSV(path)); }  // a line for each sample
    int NumRecords() const override { return static_cast<int>(m_records.size()); }
    void ShowClusterMeshes(bool isShown);

    const std::vector<RaceCompleteRecord>& Records() const { return m_records; }

protected:
    void ReadRecord(const std::string& line) override;
    void PlaceRecord(int index) override;
    Routine DoGenerateMeshes() override;

private:
    Routine DoExportCSV(std::string path);
    static int64_t ClusterKey(int x, int z);

    Colour m_clusterColour;
    float m_clusterPointMinSize = 0.5f, m_clusterPointMaxSize = 4.5f;
    int m_clusterCountMinThreshold = 15,
        m_clusterCountMaxThreshold = 35;  // a cluster has more than the first

    std::vector<RaceCompleteRecord> m_records;
    OrderedMap<int64_t, ClusterRecord> m_clusterRecords;
    std::vector<Ref<Node>> m_clusterObjects;
    bool m_showClusterMeshes = true;
};

}  // namespace torvex::game

// Where players hit the walls: each line of the export is one collision.
#pragma once

#include "tools/heatmap/heatmap_view.h"

namespace torvex::game {

class WallCollisionsView : public HeatmapView {
    REGISTERED(WallCollisionsView)
public:
    struct WallCollisionRecord {
        int XCoord = 0, ZCoord = 0;  // metres
        float Time = 0;              // seconds
    };

    WallCollisionsView();
    void ResetView() override;
    int NumRecords() const override { return static_cast<int>(m_records.size()); }

    const std::vector<WallCollisionRecord>& Records() const { return m_records; }

protected:
    void ReadRecord(const std::string& line) override;
    void PlaceRecord(int index) override;
    Routine DoGenerateMeshes() override;

private:
    std::vector<WallCollisionRecord> m_records;
};

}  // namespace torvex::game

/*
 * Reads wall collisions from the lines of an export, keeps them as records and places them as
 * samples for the meshes. ReadRecord also reports the time of a record through IncludeTime, and
 * PlaceRecord later hands the stored values to PlaceSample by index. ResetView empties the records
 * along with the base's state.
 */
#include "tools/heatmap/wall_collisions_view.h"

#include "core/number_text.h"
#include "core/text.h"

namespace torvex::game {

DESCRIBE(WallCollisionsView, HeatmapView) {}

WallCollisionsView::WallCollisionsView() {
    m_recordKind = "wall collision";
    m_meshName = "WallCollisionMeshes";
}

void WallCollisionsView::ResetView() {
    HeatmapView::ResetView();
    m_records.clear();
}

// "x;z;time",…
void WallCollisionsView::ReadRecord(const std::string& line) {
    const size_t comma = line.find(',');
    if (comma == line.npos) return;
    const std::vector<std::string> sections = Split(CleanFileLine(line.substr(0, comma)), ';');
    if (sections.size() != 3)
        return Debug::LogError("Expected 3 data sections per user (X,Z,Time) but only received {0}.",
                               sections.size());

    // A section that is no number counts as 0; the record is still kept.
    const auto number = [&](size_t section) { return TryParseNumber<float>(sections[section]).value_or(0); };
    const auto coordinate = [&](size_t section) {
        constexpr float kFarthest = 1e6f;
        // The clamp comes first so that the result fits an int. Floor rounds down below zero too:
        // -0.5 becomes -1, not 0.
        return ToInt32(std::floor(std::clamp(number(section), -kFarthest, kFarthest)));
    };
    const WallCollisionRecord record{coordinate(0), coordinate(1), number(2)};
    IncludeTime(record.Time);
    m_records.push_back(record);
}

void WallCollisionsView::PlaceRecord(int index) {
    const WallCollisionRecord& record = m_records[static_cast<size_t>(index)];
    PlaceSample(record.XCoord, record.ZCoord, record.Time);
}

Routine WallCollisionsView::DoGenerateMeshes() {
    co_await GenerateTimeSlicedMeshes();
    size_t total = 0;
    for (const auto& samples : TimeSlicedSamples()) total += samples.size();
    Debug::Log("{0} meshes combined.", total);
    GenerateMeshesFinishedAction(*this);
}

}  // namespace torvex::game

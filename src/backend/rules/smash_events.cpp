// Smash events: runs through the boxes on a track.
#include <set>

#include "backend/rules/event_rows.h"
#include "game/data/api/smash.h"

namespace torvex::backend {
namespace {

using namespace game;

// Serves twice: to fill the events that are running, and to check the results of their runs.
struct SmashRow {
    REGISTERED_VALUE(SmashRow)
    std::string event, raceTrack;
    std::string ownScene;  // in place of the track's; most events have none
    int32_t boxes = 0;     // that stand on the track
    std::vector<int32_t> prizePoints;
    std::vector<Guid> prizes;
};
DESCRIBE_VALUE(SmashRow) { MEMBER_KEYS(event, raceTrack, ownScene, boxes, prizePoints, prizes); }

}  // namespace

List<Shared<SmashEvent>> RunningSmashEvents(const Tables& tables, DateTime now, Runs runs) {
    const auto add = [&](SmashEvent& event, const SmashRow& row, const EventWindow& window) {
        // The distance from the first row gives the row's number, so add must get a reference to a
        // row in the tables and never a copy.
        const SmashRow* first = tables.Rows<SmashRow>("SmashEvents").data();
        // Comes first, because the lines after it write over what the row has filled in.
        tables.FillFromRow("SmashEvents", static_cast<size_t>(&row - first), event);
        Schedule(event, LiveEventType::Smash, row.event, window);
        event.prizePoints = List<int32_t>(row.prizePoints);
        event.prizes = List<Guid>(row.prizes);
        if (!row.ownScene.empty()) event.raceScene = row.ownScene;
    };
    return RunningEvents<SmashEvent, SmashRow>(tables, LiveEventType::Smash, "SmashEvents", now, runs, add);
}

// Gives the first reason found, for which an empty text means that the run is possible.
std::string WhyImpossible(const Tables& tables, const EndSmashRaceRequest& result, const SmashEvent& event,
                          double secondsSinceStart) {
    constexpr int32_t kLowPoints = 4, kHighPoints = 10;  // at most, of one box
    constexpr int32_t kBoxesForOneOfHighValue = 4;
    constexpr double kMostBoxesPerSecond = 8;
    const auto& rows = tables.Rows<SmashRow>("SmashEvents");
    // Looked up by track, not by event. An unknown track has no boxes, so any hit on it is
    // refused.
    const auto row = std::ranges::find(rows, event.raceTrack.value_or(""), &SmashRow::raceTrack);
    const int32_t boxes = row == rows.end() ? 0 : row->boxes;

    // Shared by both lists: a box can't count once as low and once as high.
    std::set<int32_t> hit;
    for (const std::vector<int32_t>* list : {&result.lowValueObjectsHit, &result.highValueObjectsHit})
        for (const int32_t box : *list) {
            if (box < 0 || box >= boxes) return Format("there is no box {0}, only {1}", box, boxes);
            if (!hit.insert(box).second) return Format("box {0} was hit twice", box);
        }
    const auto high = static_cast<int32_t>(result.highValueObjectsHit.size());
    const auto low = static_cast<int32_t>(result.lowValueObjectsHit.size());
    // A duration below 1 stands for the usual one.
    const int32_t seconds = event.roundDuration < 1 ? SmashEvent::kUsualRoundDuration : event.roundDuration;
    // With 40 boxes, ten of high value pass and eleven don't.
    if (high > boxes / kBoxesForOneOfHighValue) return Format("{0} boxes of high value", high);
    // For 20 low and 5 high boxes, 80 + 50 = 130 points are the most.
    if (result.points < 0 || result.points > low * kLowPoints + high * kHighPoints)
        return Format("{0} points for {1} boxes", result.points, hit.size());
    // One second of grace on either limit. In a round of 60 seconds, 248 boxes are the most after
    // 30 seconds, and 488 however late the result comes in.
    if (low + high > kMostBoxesPerSecond * std::min<double>(secondsSinceStart + 1, seconds + 1))
        return Format("{0} boxes in {1:F0} s", hit.size(), secondsSinceStart);
    return "";
}

}  // namespace torvex::backend

/*
 * Reads finished races, counts how many samples share a spot, and adds larger cubes where that
 * count is high. The base view drives it: ReadRecord fills the records, PlaceRecord hands their
 * samples to the time slices and counts them by coordinates, and DoGenerateMeshes builds the
 * slices before the clusters. The export writes the same records out again, one row per sample.
 */
#include "tools/heatmap/race_complete_view.h"

#include "core/files.h"
#include "core/number_text.h"
#include "core/text.h"

namespace torvex::game {
namespace {

// What is no number counts as 0, so that the lists stay beside each other.
template <class Number>
std::vector<Number> ToArray(const std::string& section, const std::function<void(Number)>& onParsed = {}) {
    std::vector<Number> numbers;
    for (const std::string& text : Split(section, ',')) {
        const std::optional<Number> number = TryParseNumber<Number>(text);
        // "5,x,7" becomes 5, 0, 7. The callback below skips the x, so its 0 doesn't widen the
        // range of times.
        numbers.push_back(number.value_or(0));
        if (number && onParsed) onParsed(*number);
    }
    return numbers;
}

}  // namespace

DESCRIBE(RaceCompleteView, HeatmapView) {
    FIELDS(m_clusterColour, m_clusterPointMinSize, m_clusterPointMaxSize, m_clusterCountMinThreshold,
           m_clusterCountMaxThreshold);
}

RaceCompleteView::RaceCompleteView() {
    m_recordKind = "race complete";
    m_meshName = "RaceCompleteMeshes";
}

void RaceCompleteView::OnDestroy() {
    HeatmapView::OnDestroy();
    DestroyObjects(m_clusterObjects);
}

void RaceCompleteView::ResetView() {
    // The base goes first because it stops the routines, and an export or mesh routine may be
    // paused in the middle of the lists cleared here.
    HeatmapView::ResetView();
    m_records.clear();
    m_clusterRecords.Clear();
    DestroyObjects(m_clusterObjects);
    m_showClusterMeshes = true;
}

void RaceCompleteView::ShowClusterMeshes(bool isShown) {
    m_showClusterMeshes = isShown;
    for (const Ref<Node>& object : m_clusterObjects) object->SetActive(isShown);
}

// "x,x,x;z,z,z;time,time,time;speed,speed,speed",… with whatever stands between the quote and the first number.
void RaceCompleteView::ReadRecord(const std::string& line) {
    // Searched from the end, so whatever follows the last quote is ignored. A line without a quote
    // adds no record.
    const size_t quote = line.rfind('"');
    if (quote == line.npos) return;
    const std::string field = quote > 0 ? CleanFileLine(line.substr(1, quote - 1)) : "";
    const std::vector<std::string> sections = Split(field, ';');
    if (sections.size() != 4)
        return Debug::LogError("Expected 4 data sections per user (X,Z,Time,Speed) but only received {0}.",
                               sections.size());

    RaceCompleteRecord record;
    record.XCoords = ToArray<int>(sections[0]);
    record.ZCoords = ToArray<int>(sections[1]);
    record.Times = ToArray<float>(sections[2], [this](float time) { IncludeTime(time); });
    record.Speeds = ToArray<float>(sections[3]);
    // All lists are cut to the shortest, as later loops run over Times and use the same index in
    // the others. Three coordinates with two times leave two samples.
    const size_t count =
        std::min({record.XCoords.size(), record.ZCoords.size(), record.Times.size(), record.Speeds.size()});
    record.XCoords.resize(count);
    record.ZCoords.resize(count);
    record.Times.resize(count);
    record.Speeds.resize(count);
    m_records.push_back(std::move(record));
}

// Puts x into the upper half and z into the lower one. The unsigned cast matters for a negative z:
// x = 1, z = -1 gives 8589934591, whereas a sign-extended -1 would overwrite the upper half and
// make every x alike.
int64_t RaceCompleteView::ClusterKey(int x, int z) {
    return static_cast<int64_t>(x) << 32 | static_cast<uint32_t>(z);
}

void RaceCompleteView::PlaceRecord(int index) {
    const RaceCompleteRecord& record = m_records[static_cast<size_t>(index)];
    for (size_t i = 0; i < record.Times.size(); ++i) {
        const int x = record.XCoords[i], z = record.ZCoords[i];
        // Samples behind the last slice count for no cluster either, so both kinds of cubes cover
        // the same stretch of time.
        if (!PlaceSample(x, z, record.Times[i])) continue;
        const int64_t key = ClusterKey(x, z);
        if (!m_clusterRecords.Find(key)) m_clusterRecords.Set(key, {x, z});
        ++m_clusterRecords.Find(key)->NumDriftZoneMarkupSamples;
    }
}

Routine RaceCompleteView::DoGenerateMeshes() {
    DestroyObjects(m_clusterObjects);
    co_await GenerateTimeSlicedMeshes();

    ProgressMessageAction("Generating cluster meshes...");
    CubeGathering gathered;
    for (const auto& [key, cluster] : m_clusterRecords) {
        if (cluster.NumDriftZoneMarkupSamples <= m_clusterCountMinThreshold) continue;
        if (gathered.IsFull())
            GenerateCombinedMeshObject(gathered, "RaceCompleteClusterSplit", m_showClusterMeshes,
                                       m_clusterObjects);
        const float share = Fraction(static_cast<float>(cluster.NumDriftZoneMarkupSamples),
                                     static_cast<float>(m_clusterCountMinThreshold),
                                     static_cast<float>(m_clusterCountMaxThreshold));
        // With the default limits, 25 samples lie halfway between 15 and 35 and give a size of
        // 2.5. The cube's centre is then at height 5, clear of the sample cubes centred on the
        // ground.
        const float size = Lerp(m_clusterPointMinSize, m_clusterPointMaxSize, share);
        gathered.Add(Vector3(cluster.XCoord, 2 * size, cluster.ZCoord), size, m_clusterColour);
    }
    GenerateCombinedMeshObject(gathered, "RaceCompleteCluster", m_showClusterMeshes, m_clusterObjects);
    // The base routine signals only the start, so the end is told here, once the clusters exist
    // too.
    GenerateMeshesFinishedAction(*this);
}

Routine RaceCompleteView::DoExportCSV(std::string path) {
    ExportCSVStartedAction(*this);
    // Rows end with a comma, which leaves the Cohort column empty. They hold no quotes, so
    // ReadRecord wouldn't take them back in.
    std::string text = "User,XCoord,ZCoord,Time,Speed,Cohort\n";
    for (int i = 0; i < NumRecords(); ++i) {
        const RaceCompleteRecord& record = m_records[static_cast<size_t>(i)];
        for (size_t j = 0; j < record.Times.size(); ++j)  // the export tells no cohort
            text += Format("User {0},{1},{2},{3},{4},\n", i + 1, record.XCoords[j], record.ZCoords[j],
                           record.Times[j], record.Speeds[j]);
        ProgressMessageAction(Format("Exported {0} race complete records...", i + 1));
        if (i % m_numRecordsPerFrame == 0) co_await NextFrame();
    }
    // The text is complete before the file is touched. A failed write is shown first, and the end
    // is signalled in either case.
    if (!ReplaceFile(path, text)) co_await TellWhatIsMissing(Format("{0} can't be written", path));
    ExportCSVFinishedAction(*this);
}

}  // namespace torvex::game

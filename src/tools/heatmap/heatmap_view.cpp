/*
 * Turns one export into coloured cubes over its track, in a chain of routines that OpenCSV begins.
 * The records are gone through twice: first the derived view parses each line and widens the time
 * range, then, with that range known, it sorts its samples into slices of time. After that the
 * track is laid and every filled slice becomes one or more combined meshes. Progress and failures
 * go out as signals, and the long loops hand over to the next frame now and then. The steps share
 * the members that ResetView clears, so a reset comes before each opening.
 */
#include "tools/heatmap/heatmap_view.h"

#include <filesystem>

#include "core/files.h"
#include "core/text.h"
#include "engine/object/scene.h"
#include "engine/render/mesh_tools.h"
#include "game/cameras/race_cameras.h"
#include "game/race/race.h"
#include "game/tracks/track_data.h"

namespace torvex::game {

namespace fs = std::filesystem;

DESCRIBE(HeatmapView, Component) {
    FIELDS(m_maxTimeThreshold, m_numRecordsPerFrame, m_heatmapMaterial, m_heatmapPointSize);
}

// Grows the box on each axis by itself. A fresh box at zero that takes in (-30, 0, 50) reaches
// from (-30, 0, 0) to (0, 0, 50).
void HeatmapView::Bounds::Encapsulate(const Vector3& point) {
    low = glm::min(low, point);
    high = glm::max(high, point);
}

// Survives ResetView. New colours show with the next generated meshes, but samples already sorted
// stay in slices of the old duration until a file is opened again. The duration is a divisor and
// has to be above zero.
void HeatmapView::SetupTimeSlice(float duration, const std::vector<Colour>& colours) {
    m_heatmapTimeSliceDuration = duration;
    m_heatmapTimeSliceColours = colours;
}

void HeatmapView::ResetView() {
    // Routines stop first, because one that waits halfway through an opening would go on to fill
    // the lists cleared below.
    StopAllRoutines();
    m_hasData = false;
    m_fileName = m_fileFolder = m_sceneName = m_trackPrefab = "";
    m_fileOpenTime = {};
    if (m_track) Destroy(m_track);
    m_sceneBounds = {};
    // The range starts inside out, so the first time read becomes both of its ends. If it is still
    // inverted after reading, FormTimeSlices knows that there was no time at all.
    m_totalTimeMin = std::numeric_limits<float>::max();
    m_totalTimeMax = -m_totalTimeMin;
    m_timeSlicedCoordSampleBuckets.clear();
    DestroyObjects(m_timeSlicedObjects);
    m_showMeshes = true;
}

void HeatmapView::ShowMeshes(bool isShown) {
    m_showMeshes = isShown;
    for (const Ref<Node>& object : m_timeSlicedObjects) object->SetActive(isShown);
}

// ---------------------------------------------------------------- a file

void HeatmapView::OpenCSV(const std::string& path) {
    // This call is virtual and so clears the derived view's records too. It also stops all
    // routines and empties the names, so it has to come before everything below.
    ResetView();
    m_fileName = fs::path(path).stem().string();
    m_fileFolder = fs::path(path).parent_path().string();
    m_fileOpenTime = Clock::UtcNow();
    Start(DoOpenCSV(path));
}

Routine HeatmapView::DoOpenCSV(std::string path) {
    OpenCSVStartedAction(*this);
    co_await ReadRecords(path);
    // Without records HasData stays false, but the end is signalled all the same, so listeners can
    // rely on it. A scene that can't be loaded doesn't keep the meshes from being made.
    if (NumRecords() > 0) {
        if (!m_sceneName.empty()) co_await LoadTrackScene();
        co_await DoGenerateMeshes();
        m_hasData = true;
    }
    OpenCSVFinishedAction(*this);
}

// Five lines of header, then a line for each record.
Routine HeatmapView::ReadRecords(std::string path) {
    constexpr int kHeaderLines = 5;
    // A file that can't be read counts as an empty one and ends at the message for no records.
    const std::vector<std::string> lines = SplitLines(ReadFile(path).value_or(""));
    for (int i = 0; i < std::ssize(lines); ++i) {
        const std::string& line = lines[static_cast<size_t>(i)];
        if (i < kHeaderLines) {
            CheckForSceneNameAndTrackPrefab(line);
            continue;
        }
        ReadRecord(line);
        ProgressMessageAction(Format("Read {0} {1} records...", NumRecords(), m_recordKind));
        // At 250 per frame the routine pauses after the lines with index 5, 255, 505 and so on.
        // The first pause comes at once, which brings up the first progress message early.
        if ((i - kHeaderLines) % m_numRecordsPerFrame == 0) co_await NextFrame();
    }
    if (NumRecords() == 0) {
        co_await TellWhatIsMissing(Format("Unable to load {0} CSV from: {1}", m_recordKind, path));
        co_return;
    }

    // Needs the times of all records, which is why placing them is a second loop and not part of
    // reading.
    FormTimeSlices();
    if (m_timeSlicedCoordSampleBuckets.empty())
        co_await TellWhatIsMissing(
            Format("Nothing to show: the samples span less than {0} s", m_heatmapTimeSliceDuration));
    for (int i = 0; i < NumRecords(); ++i) {
        PlaceRecord(i);
        ProgressMessageAction(Format("Processed {0} {1} records...", i + 1, m_recordKind));
        if (i % m_numRecordsPerFrame == 0) co_await NextFrame();
    }
    BoundsCalculatedAction(m_sceneBounds);
}

// The header says which race it is about: RaceName is ""MountainDam-Tier3_2_DamToLand""
void HeatmapView::CheckForSceneNameAndTrackPrefab(const std::string& line) {
    constexpr std::string_view kMarker = "RaceName is \"\"";
    const size_t marker = line.find(kMarker);
    if (marker == line.npos) return;
    const size_t begin = marker + kMarker.size(), end = line.find('"', begin);
    if (end == line.npos) return;
    const std::vector<std::string> parts = Split(line.substr(begin, end - begin), '-');
    // The example above gives the scene "MountainDam" and the layout "Tier3_2_DamToLand". A name
    // without a dash, or with two, leaves both as they were, and with an empty scene name no track
    // is loaded.
    if (parts.size() != 2) return;
    m_sceneName = parts[0];
    m_trackPrefab = parts[1];
}

// From \"12,15;-3,4\" it keeps 12,15;-3,4. A text without digit or minus sign comes back
// unchanged, and one without a closing quote or backslash is kept to its end.
std::string HeatmapView::CleanFileLine(std::string text) {
    const size_t begin = text.find_first_of("-0123456789");
    if (begin == text.npos) return text;
    text.erase(0, begin);
    return text.substr(0, text.find_first_of("\\\""));
}

// ---------------------------------------------------------------- the track

Routine HeatmapView::LoadTrackScene() {
    if (Scenes::Current() != m_sceneName) {
        ProgressMessageAction(Format("Loading scene {0}...", m_sceneName));
        co_await RealSeconds(0.1);
        if (!co_await Scenes::LoadInBackground(m_sceneName)) {
            co_await TellWhatIsMissing(
                Format("There is no scene {0}. The samples are shown without their track.", m_sceneName));
            co_return;
        }
    }
    // Also needed when the scene was already open, since ResetView has destroyed the layout of the
    // previous file.
    OnSceneLoaded();
    if (!m_track)
        co_await TellWhatIsMissing(
            Format("{0} has no track {1}. The samples are shown without it.", m_sceneName, m_trackPrefab));
}

// Long enough to be read.
Routine HeatmapView::TellWhatIsMissing(std::string message) {
    Debug::LogError("{0}", message);
    ProgressMessageAction(message);
    // Callers await this, so their next progress message can't replace the text too soon.
    co_await RealSeconds(3);
}

// Without race and cameras the track stands still. The race would have laid it, so that happens here.
void HeatmapView::OnSceneLoaded() {
    if (const Ref<RaceCameras> cameras = First<RaceCameras>()) cameras->GetNode()->SetActive(false);
    if (const Ref<Race> race = First<Race>()) race->GetNode()->SetActive(false);

    if (const Ref<TrackData> track = InstantiateAs<TrackData>(m_trackPrefab)) {
        m_track = track->GetNode();
        // A scene called "MountainDam_Night" gets the night furniture, any name without that
        // ending the day furniture.
        const bool isNight = m_sceneName.ends_with("_Night");
        for (const Ref<Node>& set : isNight ? track->NightFurnitureArray() : track->DayFurnitureArray())
            set->SetActive(true);
    }
    SceneLoadedAction(m_sceneName);
}

// ---------------------------------------------------------------- slices of time

void HeatmapView::IncludeTime(float time) {
    m_totalTimeMin = std::min(m_totalTimeMin, time);
    m_totalTimeMax = std::max(m_totalTimeMax, time);
}

// Fixes the number of slices. Times from 0 to 240 s with a threshold of 100 and slices of 10 s are
// cut to 100 s and give 10 slices. Times from -20 to 30 s give the smaller of 5 and 3, so 3.
void HeatmapView::FormTimeSlices() {
    if (m_totalTimeMin > m_totalTimeMax) return;  // no time could be read
    const auto threshold = static_cast<float>(m_maxTimeThreshold);
    if (m_totalTimeMax > threshold) {
        Debug::Log("Time slice range is ({0}s -> {1}s, truncated from {2}s)", m_totalTimeMin,
                   m_maxTimeThreshold, m_totalTimeMax);
        m_totalTimeMax = threshold;
    } else {
        Debug::Log("Time slice range is ({0}s -> {1}s)", m_totalTimeMin, m_totalTimeMax);
    }
    // Slices count from the start of the race, so times before it need none of their own.
    const float slices = std::min((m_totalTimeMax - m_totalTimeMin) / m_heatmapTimeSliceDuration,
                                  std::ceil(m_totalTimeMax / m_heatmapTimeSliceDuration));
    // If even the earliest time lies behind the threshold, say 120 s against 100, the count is -2.
    // It is raised to 0 because a negative number can't become a size.
    m_timeSlicedCoordSampleBuckets.resize(static_cast<size_t>(ToInt32(std::max(slices, 0.0f))));
}

// A slice includes its upper end: with 10 s each, 10.0 goes into the first and 10.5 into the
// second, while times before the start also fall into the first. A sample behind the last slice
// leaves the bounds untouched.
bool HeatmapView::PlaceSample(int x, int z, float time) {
    for (size_t slice = 0; slice < m_timeSlicedCoordSampleBuckets.size(); ++slice) {
        if (time > static_cast<float>(slice + 1) * m_heatmapTimeSliceDuration) continue;
        m_timeSlicedCoordSampleBuckets[slice].push_back({x, z});
        m_sceneBounds.Encapsulate(Vector3(x, 0, z));
        return true;
    }
    return false;
}

// ---------------------------------------------------------------- meshes

Routine HeatmapView::GenerateTimeSlicedMeshes() {
    GenerateMeshesStartedAction(*this);
    DestroyObjects(m_timeSlicedObjects);
    for (size_t slice = 0; slice < m_timeSlicedCoordSampleBuckets.size(); ++slice) {
        const auto& samples = m_timeSlicedCoordSampleBuckets[slice];
        if (samples.empty()) continue;
        // With three colours, slice 7 takes the one at index 2. The test for an empty list comes
        // first, as size() - 1 would wrap around there.
        const Colour colour =
            m_heatmapTimeSliceColours.empty()
                ? Colour::kWhite
                : m_heatmapTimeSliceColours[std::min(slice, m_heatmapTimeSliceColours.size() - 1)];
        CubeGathering gathered;
        for (const CoordSample& sample : samples) {
            // Checked before adding, so a mesh doesn't outgrow its limit. The call leaves the
            // gathering empty and the same slice goes on in a new object.
            if (gathered.IsFull())
                GenerateCombinedMeshObject(gathered, m_meshName + "Split", m_showMeshes, m_timeSlicedObjects);
            gathered.Add(Vector3(sample.XCoord, 0, sample.ZCoord), m_heatmapPointSize, colour);
        }
        GenerateCombinedMeshObject(gathered, m_meshName, m_showMeshes, m_timeSlicedObjects);
        const auto start = static_cast<float>(slice) * m_heatmapTimeSliceDuration;
        ProgressMessageAction(
            Format("Generating meshes for {0}s to {1}s...", start, start + m_heatmapTimeSliceDuration));
        co_await NextFrame();
    }
}

void HeatmapView::CubeGathering::Add(const Vector3& centre, float size, const Colour& colour) {
    static const Shared<Mesh> cube = MeshUtils::GetCube(1, 1, 1);
    if (mesh.parts.empty()) mesh.parts.push_back({"marker", {}});
    // Taken before the new vertices are added, since the cube's own indices count from 0. With 16
    // vertices already there, its index 3 becomes 19.
    const auto first = static_cast<uint32_t>(mesh.vertices.size());
    for (MeshData::Vertex vertex : cube->Data().vertices) {
        vertex.position = centre + vertex.position * size;
        vertex.colour = {colour.r, colour.g, colour.b, colour.a};
        mesh.vertices.push_back(vertex);
    }
    for (const uint32_t index : cube->Data().parts[0].indices) mesh.parts[0].indices.push_back(first + index);
    ++cubes;
}

void HeatmapView::GenerateCombinedMeshObject(CubeGathering& gathered, const std::string& name, bool isShown,
                                             std::vector<Ref<Node>>& objects) {
    if (gathered.cubes == 0) return;
    const Ref<Node> object = Node::Make(name + std::to_string(objects.size()), GetNode());
    // Sample positions are world coordinates, so the pose of the parent node must not shift them.
    object->SetWorldPose({});
    object->SetLayer(kLayer);
    object->SetActive(isShown);
    Debug::Log("{0} meshes and {1} verts in {2}", gathered.cubes, gathered.mesh.vertices.size(),
               object->Name());
    const Ref<MeshRenderer> renderer = object->Add<MeshRenderer>();
    renderer->SetCastsShadows(false);
    // The exchange moves the mesh out and puts a fresh gathering in its place, with its count at
    // 0. The log line above has to read its numbers before that.
    renderer->SetMesh(Make<Mesh>(std::exchange(gathered, {}).mesh));
    if (m_heatmapMaterial) renderer->SetMaterial(0, m_heatmapMaterial.Get());
    objects.push_back(object);
}

void HeatmapView::DestroyObjects(std::vector<Ref<Node>>& objects) {
    for (const Ref<Node>& object : objects)
        if (object) Destroy(object);
    // The list must not keep destroyed nodes, because ShowMeshes uses its entries without a check.
    objects.clear();
}

}  // namespace torvex::game

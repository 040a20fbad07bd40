/*
 * Reads a folder of frame rate recordings and draws the chosen one. LoadFolder parses the files
 * into a map keyed by scene and track; its keys fill the first list, and the recordings under the
 * selected key fill the second. The two list indices together pick one recording, which
 * UpdateForGraphFileData hands to the car, info and graph views. A null recording puts those views
 * back to their empty state. Whatever changes the first list must rebuild the second before the
 * views are updated, because the second index counts within the selected key.
 */
#include "tools/fps_graph_tool.h"

#include <filesystem>
#include <locale>

#include "core/files.h"
#include "core/number_text.h"
#include "core/text.h"
#include "engine/engine.h"
#include "engine/uikit/effects/image_effects.h"
#include "engine/uikit/label.h"
#include "engine/uikit/lists/string_select.h"
#include "tools/file_dialog.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

namespace fs = std::filesystem;

// The locale with the empty name is the one set in the user's environment. Constructing it throws
// when that name is unknown to the C++ library, hence the fallback to a point.
char SystemDecimalPoint() {
    try {
        return std::use_facet<std::numpunct<char>>(std::locale("")).decimal_point();
    } catch (const std::runtime_error&) {
        return '.';  // the system names a region that isn't installed
    }
}

// Recordings are written with the decimal sign of the computer's region. A point is always understood.
std::optional<float> ReadDecimal(std::string text) {
    // Looked up once, at the first call, and kept for the rest of the run.
    static const char point = SystemDecimalPoint();
    // With a comma as the sign, "59,94" becomes "59.94", while "59.94" passes through unchanged.
    std::ranges::replace(text, point, '.');
    return TryParseNumber<float>(text);
}

// "01:23:500": minutes, seconds and milliseconds.
std::string FinishTimeText(float seconds) {
    // Written as a negation so that NaN gives an empty text too, as zero and negative times do.
    if (!(seconds > 0)) return "";
    // Rounded to whole milliseconds before it is split, so that a carry reaches the larger units:
    // 59.9996 seconds become 60000 ms and show as one minute, not as 59 seconds and 1000
    // milliseconds.
    const int64_t milliseconds = std::llround(static_cast<double>(seconds) * 1000);
    return Format("{0:D2}:{1:D2}:{2:D2}", milliseconds / 60'000 % 60, milliseconds / 1000 % 60,
                  milliseconds % 1000);
}

}  // namespace

DESCRIBE(FPSGraphTool, Component) {
    FIELDS(m_sceneTrackScrollRect, m_raceEventScrollRect, m_sceneNameLabel, m_bundleVersionLabel,
           m_trackNameLabel, m_raceEventLabel, m_finishTimeLabel, m_carNameLabels);
    FIELDS(m_graphLine, m_xAxisHalfRangeLabel, m_xAxisFullRangeLabel, m_boostLines, m_boostLineRect,
           m_blocker);
    OPERATIONS(OpenGraphFiles);
}

// ---------------------------------------------------------------- files

// Eight lines of header, then a line for each car and each frame: "name:boost time", "time:frames per second".
std::optional<FPSGraphTool::GraphFileData> FPSGraphTool::GraphFileData::LoadFromPath(
    const std::string& filePath) {
    constexpr size_t kHeaderLines = 8;
    const std::optional<std::string> text = ReadFile(filePath);
    if (!text) return std::nullopt;
    std::vector<std::string> lines = SplitLines(*text);
    if (lines.back().empty()) lines.pop_back();  // behind the last line's end
    if (lines.size() < kHeaderLines) return std::nullopt;

    GraphFileData data;
    // A header number that can't be parsed becomes 0; it doesn't reject the file.
    data.Version = TryParseNumber<int>(lines[0]).value_or(0);
    data.BundleVersion = lines[1];
    data.SceneName = lines[2];
    data.TrackName = lines[3];
    data.RaceEvent = lines[4];
    data.FinishTime = ReadDecimal(lines[5]).value_or(0);

    size_t next = kHeaderLines;
    const auto readPairs = [&](const std::string& countLine, const auto& add) {
        const int count = TryParseNumber<int>(countLine).value_or(0);
        if (std::ssize(lines) < static_cast<int>(next) + count)
            Debug::LogWarning("{0} ends too early; what it has is shown", filePath);
        // A line that doesn't split into exactly two parts is skipped but still uses up one of the
        // count, which keeps the next block in its place.
        for (int i = 0; i < count && next < lines.size(); ++i, ++next)
            if (const auto parts = Split(lines[next], ':'); parts.size() == 2) add(parts[0], parts[1]);
    };
    // Name and boost time are added together, so the same index means the same car in both
    // vectors.
    readPairs(lines[6], [&](const std::string& name, const std::string& boostTime) {
        data.CarNames.push_back(name);
        data.CarBoostTimes.push_back(ReadDecimal(boostTime).value_or(0));  // each marker is its own car's
    });
    readPairs(lines[7], [&](const std::string& time, const std::string& fps) {
        data.GraphFrames.push_back({ReadDecimal(time).value_or(0), ReadDecimal(fps).value_or(0)});
    });
    return data;
}

void FPSGraphTool::OpenGraphFiles() {
    // The answer comes through a callback, so it holds a Ref to the tool and tests it before use.
    // Without a chosen folder the present recordings stay.
    FileDialog::OpenFolder("Load FPS Graph files from folder...", "",
                           [tool = Ref(this)](const std::optional<std::string>& folder) {
                               if (tool && folder) tool->LoadFolder(*folder);
                           });
}

void FPSGraphTool::LoadFolder(const std::string& folder) {
    m_graphFilesPerSceneTrack.clear();
    std::error_code error;
    // The overloads with an error code keep an unreadable folder from throwing. What was read
    // before an error is still shown.
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        if (entry->path().extension() != ".fps") continue;
        if (auto recording = GraphFileData::LoadFromPath(entry->path().string()))
            m_graphFilesPerSceneTrack[recording->Key()].push_back(std::move(*recording));
    }
    if (error) LogError(Format("{0} can't be read: {1}", folder, error.message()));
    // Stable, so recordings of the same race event keep the order in which the folder listed them.
    for (auto& [key, recordings] : m_graphFilesPerSceneTrack)
        std::ranges::stable_sort(recordings, {}, &GraphFileData::RaceEvent);

    if (m_graphFilesPerSceneTrack.empty()) return SetInitialUIState();
    // The order matters: the event list is built from the selected scene and track, and the views
    // read both indices.
    UpdateSceneTrackScrollRect();
    UpdateRaceEventScrollRect();
    UpdateForGraphFileData();
}

// ---------------------------------------------------------------- lists

void FPSGraphTool::OnStart() {
    SetInitialUIState();
    // The event is global, so the handler also hears of selections in lists that aren't this
    // tool's and has to sort them out by their strings.
    m_subscription = EventRouter::Global().Subscribe(
        {this, [this](const Value& payload) { OnStringSelectScrollItemSelected(payload); }},
        std::vector<EventCode>{GameUIEventCode::StringSelectScrollItemSelected});
}

void FPSGraphTool::SetInitialUIState() {
    m_sceneTrackNames = List<std::string>::New();
    m_raceEventNames = List<std::string>::New();
    SetActive(m_sceneTrackScrollRect, false);
    SetActive(m_raceEventScrollRect, false);
    UpdateInfoView(nullptr);
    UpdateCarsView(nullptr);
    UpdateGraphView(nullptr);
    SetActive(m_blocker, false);
}

void FPSGraphTool::OnStringSelectScrollItemSelected(const Value& payload) {
    const auto item = payload.If<Ref<StringSelectScrollItem>>();
    if (!item || !*item) return;
    if ((*item)->Strings() == m_sceneTrackNames) {
        m_sceneTrackScrollRectIndex = (*item)->Index();
        // Another track has other recordings, so the event list is rebuilt and its index set back
        // to 0 before the views use it.
        UpdateRaceEventScrollRect();
        UpdateForGraphFileData();
    } else if ((*item)->Strings() == m_raceEventNames) {
        m_raceEventScrollRectIndex = (*item)->Index();
        UpdateForGraphFileData();
    }
}

void FPSGraphTool::UpdateSceneTrackScrollRect() {
    if (!m_sceneTrackScrollRect) return;
    m_sceneTrackNames = List<std::string>::New();
    // The map yields its keys sorted, and RecordingsOfTrack later finds the recordings by the same
    // text.
    for (const auto& [key, recordings] : m_graphFilesPerSceneTrack) m_sceneTrackNames.Add(key);
    m_sceneTrackScrollRectIndex = 0;
    SetActive(m_sceneTrackScrollRect, true);
    m_sceneTrackScrollRect->Init(m_sceneTrackNames, 0);
}

void FPSGraphTool::UpdateRaceEventScrollRect() {
    if (!m_raceEventScrollRect) return;
    m_raceEventNames = List<std::string>::New();
    // Names are added in the order of the recordings, so an index into the names is also an index
    // into the recordings. Two recordings of the same event give two entries.
    for (const GraphFileData& recording : RecordingsOfTrack()) m_raceEventNames.Add(recording.RaceEvent);
    m_raceEventScrollRectIndex = 0;
    SetActive(m_raceEventScrollRect, true);
    m_raceEventScrollRect->Init(m_raceEventNames, 0);
}

// Returns a reference into the map, which holds until LoadFolder clears it, or to a shared empty
// vector when nothing is selected.
const std::vector<FPSGraphTool::GraphFileData>& FPSGraphTool::RecordingsOfTrack() const {
    static const std::vector<GraphFileData> none;
    if (m_sceneTrackScrollRectIndex >= m_sceneTrackNames.Count()) return none;
    const auto found = m_graphFilesPerSceneTrack.find(m_sceneTrackNames[m_sceneTrackScrollRectIndex]);
    return found != m_graphFilesPerSceneTrack.end() ? found->second : none;
}

// ---------------------------------------------------------------- the chosen recording

void FPSGraphTool::UpdateForGraphFileData() {
    const std::vector<GraphFileData>& recordings = RecordingsOfTrack();
    const auto index = static_cast<size_t>(m_raceEventScrollRectIndex);
    const GraphFileData* recording =
        m_raceEventScrollRectIndex < m_raceEventNames.Count() ? &recordings.at(index) : nullptr;
    UpdateCarsView(recording);
    UpdateInfoView(recording);
    UpdateGraphView(recording);
}

void FPSGraphTool::UpdateInfoView(const GraphFileData* recording) {
    // A default recording has empty texts and a finish time of 0, which FinishTimeText turns into
    // an empty text, so the labels are cleared.
    static const GraphFileData none;
    const GraphFileData& shown = recording ? *recording : none;
    SetText(m_bundleVersionLabel, shown.BundleVersion);
    SetText(m_sceneNameLabel, shown.SceneName);
    SetText(m_trackNameLabel, shown.TrackName);
    SetText(m_raceEventLabel, shown.RaceEvent);
    SetText(m_finishTimeLabel, FinishTimeText(shown.FinishTime));
}

void FPSGraphTool::UpdateCarsView(const GraphFileData* recording) {
    // Runs over the labels, not the cars: spare labels are emptied, and cars beyond the last label
    // aren't shown.
    for (size_t i = 0; i < m_carNameLabels.size(); ++i)
        SetText(m_carNameLabels[i],
                recording && i < recording->CarNames.size() ? recording->CarNames[i] : "");
}

void FPSGraphTool::UpdateGraphView(const GraphFileData* recording) {
    SetText(m_xAxisHalfRangeLabel, recording ? FinishTimeText(recording->FinishTime / 2) : "X");
    SetText(m_xAxisFullRangeLabel, recording ? FinishTimeText(recording->FinishTime) : "Y");
    UpdateBoostLines(recording);

    std::vector<Vector2> points;
    if (recording)
        for (const auto& [time, fps] : recording->GraphFrames) {
            // The last frame's time is the full width, so frames have to be stored in order of
            // time. When it is 0, the points all go to the left edge. Upwards, 15 frames a second
            // lie at 0.5 and 60 at 2, as nothing is clamped here.
            const float end = recording->GraphFrames.back().Time;
            points.emplace_back(end > 0 ? time / end : 0, fps / kFullHeightFPS);
        }
    SetActive(m_graphLine, points.size() > 1);  // a single frame makes no line
    if (m_graphLine) m_graphLine->SetNormalisedPoints(std::move(points));
}

void FPSGraphTool::UpdateBoostLines(const GraphFileData* recording) {
    for (size_t i = 0; i < m_boostLines.size(); ++i) {
        const float boostTime =
            recording && i < recording->CarBoostTimes.size() ? recording->CarBoostTimes[i] : 0;
        // A time of 0 stands for no boost and also for no recording, so the first test keeps the
        // second from following a null pointer. Passing both means that the finish time is above
        // 0, which the division below needs.
        const bool isShown = boostTime > 0 && boostTime <= recording->FinishTime;
        SetActive(m_boostLines[i], isShown);
        // A boost at 30 of 120 seconds on a rectangle 400 wide puts the line at 100.
        if (isShown && m_boostLines[i] && m_boostLineRect)
            m_boostLines[i]->position.x = boostTime / recording->FinishTime * m_boostLineRect->Extent().x;
    }
}

}  // namespace torvex::game

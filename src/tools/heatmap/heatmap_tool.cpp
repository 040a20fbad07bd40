/*
 * Connects the buttons, labels and cameras of the heatmap scene with two views, one for completed
 * races and one for wall collisions. The views read the files and build the meshes; they report
 * back through actions, to which Listen ties the blocker, the background, the buttons and the
 * framing of the cameras. Opening one kind of file resets the other view first. When opening has
 * finished, UpdateUIState works out from both views what to show. At the start the tool also
 * exports this machine's own races and can open those of one track at once.
 */
#include "tools/heatmap/heatmap_tool.h"

#include <filesystem>

#include "core/files.h"
#include "engine/app/arguments.h"
#include "engine/app/display.h"
#include "engine/app/main_thread.h"
#include "engine/object/clone.h"
#include "engine/render/capture.h"
#include "engine/store/data_folder.h"
#include "tools/file_dialog.h"
#include "tools/heatmap/race_exports.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

// Dialogs start in the folder the view reports, or in that of the exported races while it reports
// none.
std::string FolderFor(const HeatmapView& view) {
    return view.FileFolder().empty() ? RaceExports::Folder() : view.FileFolder();
}

// Switched on before it is shown, so a toggle the user had turned off is on again after the next
// file. A hidden toggle keeps its state.
void ShowToggle(const Ref<Toggle>& toggle, bool isShown) {
    if (toggle && isShown) toggle->SetOn(true);
    SetActive(toggle, isShown);
}

// Hidden when there is nothing to tell.
void ShowFact(const Ref<Label>& label, const std::string& caption, const std::string& fact) {
    SetText(label, caption + fact);
    SetActive(label, !fact.empty());
}

}  // namespace

DESCRIBE(HeatmapTool, Component) {
    FIELDS(m_mainCamera, m_captureCamera, m_captureCameraImageScale, m_heatmapCamera, m_screenBackground,
           m_loadWallCollisionsCSVButton, m_loadRaceCompleteCSVButton, m_exportRaceCompleteCSVButton);
    FIELDS(m_saveSceneImageButton, m_generateMeshesButton, m_showSceneToggle, m_showRaceCompleteToggle,
           m_showRaceCompleteClustersToggle, m_showWallCollisionsToggle, m_sceneNameLabel, m_trackPrefabLabel,
           m_raceCompleteLabel);
    FIELDS(m_wallCollisionsLabel, m_blocker, m_blockerLabel, m_heatmapPointTimeSliceDuration,
           m_heatmapPointTimeSliceColours, m_heatmapTimeSliceKeyLayout, m_heatmapTimeSliceKeyTemplate);
    OPERATIONS(LoadRaceCompleteCSVClicked, LoadWallCollisionsCSVClicked, ExportRaceCompleteCSVClicked,
               SaveSceneImageClicked, ShowSceneClicked, ShowRaceCompleteClicked,
               ShowRaceCompleteClustersClicked, ShowWallCollisionsClicked);
    OPERATIONS(GenerateMeshesForCurrentCohort);
}

void HeatmapTool::OnCreate() {
    // Both views have to be found before Listen, which takes them by reference.
    m_raceCompleteView = Find<RaceCompleteView>();
    m_wallCollisionsView = Find<WallCollisionsView>();
    SetInitialUIState();
    GenerateHeatmapKey();
    Listen(*m_raceCompleteView);
    Listen(*m_wallCollisionsView);
    // A view can load a track's scene while the tool is in use, and the tool has to outlast that
    // change.
    GetNode()->KeepAcrossScenes();
}

void HeatmapTool::OnStart() { Start(OpenOwnRaces(Arguments::Text("track"))); }

// The log of many races takes a while to read, so another thread does it.
Routine HeatmapTool::OpenOwnRaces(std::string track) {
    ShowBlocker(true);
    SetText(m_blockerLabel, "Reading the races of this machine...");
    const Answer<bool> isRead;
    // The worker does nothing but the export. The answer is given through the main thread, because
    // the routine goes on to touch widgets once it has it.
    Workers::Run([isRead] {
        RaceExports::Write(DataFolder() + "/events.jsonl", RaceExports::Folder());
        MainThread::Post([isRead] { isRead.Give(true); });
    });
    co_await isRead;
    ShowBlocker(false);
    // Without a track the tool just waits for its buttons.
    if (track.empty()) co_return;

    std::error_code error;
    // The error code turns a missing folder into an empty loop. The hyphen makes the whole track
    // name count: "Beach" doesn't match a file that ends with "-CliffBeach Race.Complete.csv". The
    // first match is opened.
    for (const auto& file : std::filesystem::directory_iterator(RaceExports::Folder(), error))
        if (file.path().string().ends_with("-" + track + " Race.Complete.csv"))
            co_return OpenRaceComplete(file.path().string());
    const std::string message = Format("No race on {0} was driven here with --event-log", track);
    Debug::LogError("{0}", message);
    ShowBlocker(true);
    SetText(m_blockerLabel, message);
    co_await RealSeconds(3);
    ShowBlocker(false);
}

// Hides what makes sense only with data; UpdateUIState brings it back once a file has been opened.
void HeatmapTool::SetInitialUIState() {
    SetActive(m_exportRaceCompleteCSVButton, false);
    SetActive(m_saveSceneImageButton, false);
    SetActive(m_generateMeshesButton, false);
    for (const Ref<Toggle>& toggle : {m_showSceneToggle, m_showRaceCompleteToggle,
                                      m_showRaceCompleteClustersToggle, m_showWallCollisionsToggle})
        SetActive(toggle, false);
    for (const Ref<Label>& label :
         {m_sceneNameLabel, m_trackPrefabLabel, m_raceCompleteLabel, m_wallCollisionsLabel})
        SetActive(label, false);
    ShowBlocker(false);
}

// The colours with the times up to which they count.
void HeatmapTool::GenerateHeatmapKey() {
    if (!m_heatmapTimeSliceKeyLayout || !m_heatmapTimeSliceKeyTemplate) return;
    // Copies the template for each colour and labels the copy with (i + 1) times the duration of a
    // slice: at 2 seconds a slice, the second entry is marked with 4.
    for (size_t i = 0; i < m_heatmapPointTimeSliceColours.size(); ++i) {
        const bool isLast = i + 1 == m_heatmapPointTimeSliceColours.size();
        const std::string time = Format("{0}{1}s", isLast ? " > " : "",
                                        m_heatmapPointTimeSliceDuration * static_cast<float>(i + 1));
        const Ref<Node> entry = Clone(*m_heatmapTimeSliceKeyTemplate, m_heatmapTimeSliceKeyLayout);
        for (const Ref<Node>& child : entry->Children()) {
            SetTint(child->FindInChildren<Image>(), m_heatmapPointTimeSliceColours[i]);
            SetText(child->FindInChildren<Label>(), time);
        }
    }
    m_heatmapTimeSliceKeyTemplate->SetActive(false);
}

// ---------------------------------------------------------------- what the views tell

void HeatmapTool::Listen(HeatmapView& view) {
    const auto showBlocker = [this](HeatmapView&) { ShowBlocker(true); };
    const auto hideBlocker = [this](HeatmapView&) { ShowBlocker(false); };
    // Sets how far the background hides the scene. The actions below copy this lambda instead of
    // referring to it, since they run long after Listen has returned.
    const auto cover = [this](float alpha) {
        if (m_screenBackground) m_screenBackground->SetTint(m_screenBackground->Tint().WithAlpha(alpha));
    };
    // The background turns opaque while a file is being read, so a half-built view isn't seen.
    view.OpenCSVStartedAction.Add([this, cover](HeatmapView&) {
        cover(1);
        ShowBlocker(true);
    });
    view.OpenCSVFinishedAction.Add([this, cover](HeatmapView& opened) {
        // A file that gave no data leaves the background opaque.
        if (opened.HasData()) cover(0);  // also without a track
        UpdateUIState();
        ShowBlocker(false);
    });
    view.ExportCSVStartedAction.Add(showBlocker);
    view.ExportCSVFinishedAction.Add(hideBlocker);
    view.GenerateMeshesStartedAction.Add(showBlocker);
    view.GenerateMeshesFinishedAction.Add(hideBlocker);
    view.SceneLoadedAction.Add([cover](const std::string&) { cover(0); });
    view.ProgressMessageAction.Add([this](const std::string& message) { SetText(m_blockerLabel, message); });
    view.BoundsCalculatedAction.Add([this](const HeatmapView::Bounds& bounds) { FrameBounds(bounds); });
    // The same duration and colours that make up the key, so the points and the key agree.
    view.SetupTimeSlice(m_heatmapPointTimeSliceDuration, m_heatmapPointTimeSliceColours);
}

void HeatmapTool::ShowBlocker(bool isShown) { SetActive(m_blocker, isShown); }

void HeatmapTool::UpdateUIState() {
    const HeatmapView &races = *m_raceCompleteView, &collisions = *m_wallCollisionsView;
    SetActive(m_exportRaceCompleteCSVButton, races.HasData());
    SetActive(m_saveSceneImageButton, races.HasData() || collisions.HasData());
    SetActive(m_generateMeshesButton, races.HasData() || collisions.HasData());
    // Data can come without a scene name; then there is no scene to switch on or off.
    const auto hasScene = [](const HeatmapView& view) { return view.HasData() && !view.SceneName().empty(); };
    ShowToggle(m_showSceneToggle, hasScene(races) || hasScene(collisions));
    ShowToggle(m_showRaceCompleteToggle, races.HasData());
    ShowToggle(m_showRaceCompleteClustersToggle, races.HasData());
    ShowToggle(m_showWallCollisionsToggle, collisions.HasData());

    const HeatmapView& named = races.SceneName().empty() ? collisions : races;
    ShowFact(m_sceneNameLabel, "Scene: ", named.SceneName());
    ShowFact(m_trackPrefabLabel, "Track: ", named.TrackPrefab());
    // An empty text makes ShowFact hide the label, while a file that was read but has no records
    // still shows a 0.
    const auto count = [](const HeatmapView& view) {
        return view.HasData() ? std::to_string(view.NumRecords()) : "";
    };
    ShowFact(m_raceCompleteLabel, "Races: ", count(races));
    ShowFact(m_wallCollisionsLabel, "Collisions: ", count(collisions));
}

// ---------------------------------------------------------------- cameras

float HeatmapTool::OrthographicSize(const HeatmapView::Bounds& bounds, float aspect) {
    const Vector3 size = bounds.Size();
    return std::max(size.z, size.x / aspect) * 0.5f;
}

void HeatmapTool::FrameBounds(const HeatmapView::Bounds& bounds) {
    constexpr float kMargin = 1.05f;
    const float size = OrthographicSize(bounds, m_mainCamera->Aspect());
    if (size <= 0) return;  // no sample was placed
    // Both cameras get the same place and height, so a saved picture is framed like the view on
    // the screen. The pitch of 90 degrees makes them look straight down.
    for (const Ref<Camera>& camera : {m_mainCamera, m_captureCamera}) {
        camera->GetNode()->SetPosition(bounds.Centre() + kUp * size);
        camera->GetNode()->SetRotation(FromEuler({90, 0, 0}));
        // m_height is the full height, hence the doubling: a size of 100 becomes 210 with the
        // margin.
        camera->m_height = 2 * size * kMargin;
    }
    // Takes half the height, margin included, so zooming out ends exactly at the view framed here.
    m_heatmapCamera->Setup(bounds, size * kMargin);
}

void HeatmapTool::ShowSceneClicked(bool isShown) {
    // Static, so it keeps the mask from the first call, before the loop below changes it. Read
    // anew each time, it would be the reduced mask after hiding, and the scene could not be
    // brought back.
    static const uint32_t everything = m_mainCamera->Mask();
    for (const Ref<Camera>& camera : {m_mainCamera, m_captureCamera})
        camera->SetMask(isShown ? everything : 1u << HeatmapView::kLayer);
}

Routine HeatmapTool::SavePicture(std::string path) {
    constexpr float kLargestSide = 8192;
    Vector2 size = Display::Size() * static_cast<float>(m_captureCameraImageScale);
    // Both sides shrink by the same factor, which keeps the proportions: 1920 x 1080 at a scale of
    // 8 would be 15360 x 8640 and becomes 8192 x 4608.
    size *= std::min(1.0f, kLargestSide / size.x);
    const std::optional<Pixels> picture = co_await Capture(m_captureCamera, ToInt32(size.x), ToInt32(size.y));
    // Nothing is written when the capture yields no picture.
    if (picture) WritePng(path, *picture);
}

// ---------------------------------------------------------------- buttons

void HeatmapTool::OpenRaceComplete(const std::string& path) {
    // Reset before the new file is opened, because UpdateUIState looks at both views when opening
    // has finished.
    m_wallCollisionsView->ResetView();
    m_raceCompleteView->OpenCSV(path);
}

void HeatmapTool::OpenWallCollisions(const std::string& path) {
    m_raceCompleteView->ResetView();
    m_wallCollisionsView->OpenCSV(path);
}

void HeatmapTool::LoadRaceCompleteCSVClicked() {
    // The callback may come after the tool is gone, so it holds a Ref and tests it, as the other
    // dialogs here do. No path means that nothing is opened.
    FileDialog::OpenFile("Load Race.Complete CSV from...", FolderFor(*m_raceCompleteView), "csv",
                         [tool = Ref(this)](const std::optional<std::string>& path) {
                             if (tool && path) tool->OpenRaceComplete(*path);
                         });
}

void HeatmapTool::LoadWallCollisionsCSVClicked() {
    FileDialog::OpenFile("Load Wall.Collisions CSV from...", FolderFor(*m_wallCollisionsView), "csv",
                         [tool = Ref(this)](const std::optional<std::string>& path) {
                             if (tool && path) tool->OpenWallCollisions(*path);
                         });
}

void HeatmapTool::ExportRaceCompleteCSVClicked() {
    const RaceCompleteView& view = *m_raceCompleteView;
    // The local view serves only to fill in the dialog; the callback reaches the view through the
    // tool, as this reference ends with the method.
    FileDialog::SaveFile("Export converted Race.Complete CSV to...", FolderFor(view),
                         view.FileName() + "_Converted", "csv",
                         [tool = Ref(this)](const std::optional<std::string>& path) {
                             if (tool && path) tool->m_raceCompleteView->ExportCSV(*path);
                         });
}

void HeatmapTool::SaveSceneImageClicked() {
    const bool hasRaces = m_raceCompleteView->HasData(), hasCollisions = m_wallCollisionsView->HasData();
    // The casts give both branches the same base type, which the conditional operator needs to
    // yield a reference to either view. Races take precedence when both have data.
    const HeatmapView& view = hasRaces ? static_cast<const HeatmapView&>(*m_raceCompleteView)
                                       : static_cast<const HeatmapView&>(*m_wallCollisionsView);
    const std::string title = hasRaces        ? "Save Race.Complete screenshot to..."
                              : hasCollisions ? "Save Wall.Collisions screenshot to..."
                                              : "";
    FileDialog::SaveFile(title, FolderFor(view), view.FileName() + "_Screenshot", "png",
                         [tool = Ref(this)](const std::optional<std::string>& path) {
                             // Taking the picture spans several steps, so it is started as a
                             // routine of the tool.
                             if (tool && path) tool->Start(tool->SavePicture(*path));
                         });
}

void HeatmapTool::GenerateMeshesForCurrentCohort() {
    // Tested one by one, so a view without data isn't asked to build meshes.
    if (m_raceCompleteView->HasData()) m_raceCompleteView->GenerateMeshes();
    if (m_wallCollisionsView->HasData()) m_wallCollisionsView->GenerateMeshes();
}

}  // namespace torvex::game

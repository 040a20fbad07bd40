// Shows one kind of export of the race telemetry: every sample is a small cube over its track, in the colour of its
// time. A derived view reads the lines of its kind.
#pragma once

#include "core/signal.h"
#include "engine/engine.h"
#include "engine/render/mesh.h"

namespace torvex::game {

class HeatmapView : public Component {
    REGISTERED(HeatmapView)
public:
    static constexpr uint32_t kMaxCombinedMeshVerts = 65536;
    static constexpr int kLayer = 23;  // only this stays when the track is hidden

    struct CoordSample {
        int XCoord = 0, ZCoord = 0;  // metres
    };
    struct Bounds {
        Vector3 low{0}, high{0};

        void Encapsulate(const Vector3& point);
        Vector3 Centre() const { return (low + high) * 0.5f; }
        Vector3 Size() const { return high - low; }
    };

    // ---- how the work goes on
    Signal<HeatmapView&> OpenCSVStartedAction, OpenCSVFinishedAction;  // finished also without any data
    Signal<HeatmapView&> ExportCSVStartedAction, ExportCSVFinishedAction;
    Signal<HeatmapView&> GenerateMeshesStartedAction, GenerateMeshesFinishedAction;
    Signal<const std::string&> SceneLoadedAction;  // the file's track is in sight
    Signal<const std::string&> ProgressMessageAction;
    Signal<const Bounds&> BoundsCalculatedAction;

    void OnCreate() override { ResetView(); }
    void OnDestroy() override { DestroyObjects(m_timeSlicedObjects); }

    // Seconds, and a colour for each slice of time; the last one is for all later slices too.
    virtual void SetupTimeSlice(float duration, const std::vector<Colour>& colours);
    virtual void ResetView();
    virtual void OpenCSV(const std::string& path);
    virtual void ExportCSV(const std::string& /*path*/) {}
    virtual void ShowMeshes(bool isShown);
    virtual void GenerateMeshes() { Start("Meshes", DoGenerateMeshes()); }
    virtual int NumRecords() const { return 0; }

    bool HasData() const { return m_hasData; }
    const std::string& FileName() const { return m_fileName; }  // without its folder and ending
    const std::string& FileFolder() const { return m_fileFolder; }
    DateTime FileOpenTime() const { return m_fileOpenTime; }
    const std::string& SceneName() const { return m_sceneName; }      // empty when the file names none
    const std::string& TrackPrefab() const { return m_trackPrefab; }  // the layout in that scene
    const std::vector<std::vector<CoordSample>>& TimeSlicedSamples() const {
        return m_timeSlicedCoordSampleBuckets;
    }

    // From its first digit or minus sign up to a quote or backslash.
    static std::string CleanFileLine(std::string text);

protected:
    // ---- what a kind of export adds
    virtual void ReadRecord(const std::string& /*line*/) {}
    virtual void PlaceRecord(int /*index*/) {}
    virtual Routine DoGenerateMeshes() { return GenerateTimeSlicedMeshes(); }

    // False when the sample lies behind the last slice.
    bool PlaceSample(int x, int z, float time);
    void IncludeTime(float time);
    Routine GenerateTimeSlicedMeshes();
    Routine TellWhatIsMissing(std::string message);

    // Cubes that go into one mesh.
    struct CubeGathering {
        MeshData mesh;
        int cubes = 0;

        bool IsFull() const { return mesh.vertices.size() + 8 > kMaxCombinedMeshVerts; }
        void Add(const Vector3& centre, float size, const Colour& colour);
    };
    // Empties the gathering. Nothing for an empty one.
    void GenerateCombinedMeshObject(CubeGathering& gathered, const std::string& name, bool isShown,
                                    std::vector<Ref<Node>>& objects);
    static void DestroyObjects(std::vector<Ref<Node>>& objects);

    std::string m_recordKind;  // "race complete"
    std::string m_meshName;    // "RaceCompleteMeshes"
    int m_numRecordsPerFrame = 250;

private:
    Routine DoOpenCSV(std::string path);
    Routine ReadRecords(std::string path);
    Routine LoadTrackScene();
    void CheckForSceneNameAndTrackPrefab(const std::string& line);
    void FormTimeSlices();
    void OnSceneLoaded();

    int m_maxTimeThreshold = 100;  // seconds
    Asset<Material> m_heatmapMaterial;
    float m_heatmapPointSize = 1;

    bool m_hasData = false;
    std::string m_fileName, m_fileFolder, m_sceneName, m_trackPrefab;
    DateTime m_fileOpenTime;
    Ref<Node> m_track;
    Bounds m_sceneBounds;  // of all samples and the world's origin
    float m_totalTimeMin = 0, m_totalTimeMax = 0;
    std::vector<std::vector<CoordSample>> m_timeSlicedCoordSampleBuckets;
    std::vector<Ref<Node>> m_timeSlicedObjects;
    bool m_showMeshes = true;
    float m_heatmapTimeSliceDuration = 10;  // seconds
    std::vector<Colour> m_heatmapTimeSliceColours;
};

}  // namespace torvex::game

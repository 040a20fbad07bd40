// The heat maps: from what a race reports to cubes on the track.
#include <filesystem>

#include "caught_log.h"
#include "core/json.h"
#include "developer_page.h"
#include "engine/uikit/label.h"
#include "engine/uikit/screen.h"
#include "tools/file_dialog.h"
#include "tools/heatmap/heatmap_tool.h"
#include "tools/heatmap/race_exports.h"

namespace torvex::game {
namespace {

namespace fs = std::filesystem;

// Follows race data from reported events through CSV files to samples in slices of time, and on to
// meshes of cubes and the facts on the tool's screen. File writes data and MakeView builds a view
// whose slices are set up before OpenCSV, as the tests need. Views work over several frames, so
// the tests let time run before they look. Slices and Meshes turn a view's state into short texts
// to compare.
class Heatmap : public UiTest {
protected:
    void TearDown() override {
        fs::remove_all(m_folder);
        UiTest::TearDown();
    }
    // Data behind a header of five lines.
    std::string File(const std::string& data, const std::string& header = "\n\n\n\n\n") const {
        const std::string path = m_folder + "/export.csv";
        // The name is the same for each call, so a second file replaces the first.
        EXPECT_TRUE(ReplaceFile(path, header + data));
        return path;
    }
    template <class View>
    static Ref<View> MakeView() {
        const Ref<View> view = Node::Make("View")->Add<View>();
        // Slices of 10 s, for which there are two colours to go round.
        view->SetupTimeSlice(10, {Colour::kRed, Colour::kWhite});
        return view;
    }
    // How many samples are in each slice: "2 0 1".
    static std::string Slices(const HeatmapView& view) {
        std::string text;
        for (const auto& samples : view.TimeSlicedSamples())
            text += (text.empty() ? "" : " ") + std::to_string(samples.size());
        return text;
    }
    static std::string Meshes(const HeatmapView& view) {
        std::string names;
        // A cube has eight vertices, so the number behind the name counts cubes; a name with 52
        // means 52 samples drawn.
        for (const Ref<Node>& child : view.GetNode()->Children())
            names += Format("{0}:{1} ", child->Name(),
                            child->Find<MeshRenderer>()->GetMesh()->Data().vertices.size() / 8);
        return names;
    }

    const std::string m_folder = fs::temp_directory_path() / ("torvex-" + Guid::Random().ToString());
};

TEST_F(Heatmap, ReadsRacesAndSortsTheirSamplesByTime) {
    struct Case {
        const char *name, *data;
        int races;
        const char* slices;
    };
    // A race is four lists: x, z, time and speed. Only whole slices are made: times of 0, 10 and
    // 20.5 give two, the first with 0 and 10, the second empty, and 20.5 falls outside.
    const Case cases[] = {
        {"a time on the edge belongs to the slice before it", "\"1,2,3;4,5,6;0,10,20.5;9,9,9\",1", 1, "2 0"},
        {"the shortest list counts", "\"1,2,3;4,5,6;0,20;9,9,9,9\",1", 1, "1 1"},
        {"behind a label, up to a quote", "\"{\\\"-7;3;0;1\\\"}\",2\n\"1;1;30;1\"", 2, "1 0 1"},
        {"no number is 0 and moves no time", "\"x5,1;2,2;soon,30;1,1\"\n\"1;1;0;1\"", 2, "2 0 1"},
        {"another number of lists", "\"1;2;3\"\n1;2;3;4\n\"1;1;0;1\"", 1, ""},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const CaughtLog log;
        const Ref<RaceCompleteView> view = MakeView<RaceCompleteView>();
        view->OpenCSV(File(c.data));
        RunFor(4);  // without a slice it says so for a while
        EXPECT_EQ(view->NumRecords(), c.races);
        EXPECT_EQ(Slices(*view), c.slices);
        EXPECT_TRUE(view->HasData());
        // Each case makes a view of its own, which would otherwise stay until the test ends.
        DestroyNow(view->GetNode());
    }
}

TEST_F(Heatmap, MarksSpotsThatManyRacesPassed) {
    std::string data;
    // All 35 races pass (8, 8), but only the first 16 pass (5, -5) as well.
    for (int i = 0; i < 35; ++i) data += i < 16 ? "\"5,8;-5,8;1,2;60,60\"\n" : "\"8;8;2;60\"\n";
    // A sample at 40 s makes the race long enough for whole slices; those at 1 and 2 s alone would
    // give none. One race at (0, 0) is too few for a cluster.
    data += "\"0,0;0,0;0,40;60,60\"\n";
    const Ref<RaceCompleteView> view = MakeView<RaceCompleteView>();
    view->OpenCSV(File(data));
    RunFor(0.5);
    // The first slice holds 16 * 2 + 19 + 1 = 52 samples and the last one 1. The empty slices
    // between get no mesh, and the numbers in the names run on without them.
    EXPECT_EQ(Meshes(*view), "RaceCompleteMeshes0:52 RaceCompleteMeshes1:1 RaceCompleteCluster0:2 ");
    // The clusters come behind the two meshes of samples.
    const Mesh& clusters = *view->GetNode()->Child(2)->Find<MeshRenderer>()->GetMesh();
    // A cube's middle lies at twice its edge: 0.7 m puts it at 1.4, so the bottom is at 1.05. The
    // largest has an edge of 4.5 m, its middle at 9 and its top at 11.25.
    EXPECT_NEAR(clusters.Low().y, 1.4f - 0.35f, 1e-4f) << "16 races make a cube of 0.7 m";
    EXPECT_NEAR(clusters.High().y, 9 + 2.25f, 1e-4f) << "35 make the largest";

    view->ExportCSV(m_folder + "/converted.csv");
    RunFor(0.2);
    const std::string converted = ReadFile(m_folder + "/converted.csv").value_or("");
    EXPECT_TRUE(converted.starts_with("User,XCoord,ZCoord,Time,Speed,Cohort\nUser 1,5,-5,1,60,\n"));
    // One header, two rows for each of 16 races, one for each of 19, and two for the last: the
    // export has 54 lines, whatever slice a sample is in.
    EXPECT_EQ(std::ranges::count(converted, '\n'), 1 + 16 * 2 + 19 + 2);

    std::string lastMessage;
    view->ProgressMessageAction.Add([&](const std::string& message) { lastMessage = message; });
    const CaughtLog log;
    // The path is a folder, so it can't be opened as a file.
    view->ExportCSV(m_folder);
    RunFor(0.2);
    EXPECT_EQ(lastMessage, m_folder + " can't be written");
}

// Such coordinates of large tracks once shared a count.
TEST_F(Heatmap, CountsEachSpotForItself) {
    std::string data = "\"0;0;40;60\"\n";
    // Each of the two spots is passed ten times, too seldom for a cluster. Counted together they
    // would have 20, more than the 16 that made one above.
    for (int i = 0; i < 10; ++i) data += "\"-300,-299;-259,-287;1,2;60,60\"\n";
    const Ref<RaceCompleteView> view = MakeView<RaceCompleteView>();
    view->OpenCSV(File(data));
    RunFor(0.5);
    EXPECT_EQ(Meshes(*view).find("Cluster"), std::string::npos);
}

TEST_F(Heatmap, SplitsMeshesThatHaveTooManyVertices) {
    std::string data = "0;0;0,1\n1;1;20,1\n";
    // With the sample at 0 s the first slice has 8193 cubes. 8192 of them fill a mesh with 65536
    // vertices, as many as 16 bits can number, and the one left over gets a mesh of its own.
    for (int i = 0; i < 8192; ++i) data += "-0.5;3.9;1,1\n";
    const Ref<WallCollisionsView> view = MakeView<WallCollisionsView>();
    view->OpenCSV(File(data));
    RunFor(5);
    EXPECT_EQ(Meshes(*view), "WallCollisionMeshesSplit0:8192 WallCollisionMeshes1:1 WallCollisionMeshes2:1 ");
    // Coordinates are rounded down, not towards zero: -0.5 becomes -1 and 3.9 becomes 3.
    EXPECT_EQ(view->Records().back().XCoord, -1);
    EXPECT_EQ(view->Records().back().ZCoord, 3);
}

TEST_F(Heatmap, OpensWhatARaceReported) {
    const auto event = [](const char* service, const char* name, const JsonObject& payload) {
        return ToJson(JsonObject{{"provider", service}, {"name", name}, {"payload", payload}}) + "\n";
    };
    // The part before the dash names the scene and the rest the track, which is what the tool
    // shows.
    const std::string race = "Nowhere-Track_1";
    const JsonObject complete{{"RaceName", race},
                              {"Coords", "10,20,30;-5,0,5"},
                              {"PosTime", "0.0,5.0,11.0"},
                              {"Speeds", "0.0,60.5,90.0"}};
    const JsonObject walls{
        {"RaceName", race}, {"0_PosTime", "4.20"}, {"0_XPosCoords", "12.50"}, {"0_ZPosCoords", "-3.25"}};
    const std::string log = m_folder + "/events.jsonl";
    ASSERT_TRUE(ReplaceFile(log, event("Amplitude", "Race.Complete", complete) +
                                     event("Firebase", "Race.Complete", complete) +
                                     event("Amplitude", "Race.WallCollision", walls) +
                                     event("Amplitude", "Race.OppCollision", walls)));
    // Four events give two files: the same race from Firebase isn't taken a second time, and the
    // collision with an opponent gets none.
    EXPECT_EQ(RaceExports::Write(log, m_folder), 2);

    const CaughtLog caught;  // there is no such scene
    const Ref<HeatmapTool> tool = Instantiate("HeatmapTool")->Find<HeatmapTool>();
    const auto fact = [&](const char* name) {
        const Ref<Node> label = tool->GetNode()->FindNode(std::string("Screen/Facts/") + name);
        // A hidden label reads as empty, so joining two facts shows that just one of them is
        // visible.
        return label->IsActive() ? label->Find<Label>()->GetText() : "";
    };
    App::RunFrame();
    tool->OpenRaceComplete(m_folder + "/" + race + " Race.Complete.csv");
    RunFor(4);  // it says for a while that there is no such scene
    EXPECT_EQ(tool->GetNode()->FindNode("Background/Colour")->Find<Graphic>()->Tint().a, 0)
        << "the samples are seen all the same";
    EXPECT_EQ(fact("Track") + " " + fact("Races") + fact("Collisions"), "Track: Track_1 Races: 1");
    // Of the times 0, 5 and 11 s the first two lie in the only whole slice.
    EXPECT_EQ(Slices(*tool->Find<RaceCompleteView>()), "2") << "the last seconds are no whole slice";

    tool->OpenWallCollisions(m_folder + "/" + race + " Wall.Collisions.csv");
    // The one collision, at 4.2 s, ends before a slice of 10 s is full.
    RunFor(8);  // there is no slice either
    EXPECT_EQ(fact("Races") + fact("Collisions"), "Collisions: 1");
    // Opening one kind of file empties the view of the other.
    EXPECT_FALSE(tool->Find<RaceCompleteView>()->HasData());
    DestroyNow(tool->GetNode());
}

TEST_F(Heatmap, ShowsAllOfTheTrack) {
    // The size is half the height seen, in a view twice as wide as high. A track 100 wide needs
    // 100 / 2 / 2 = 25 and one 80 deep needs 40; the larger counts.
    const auto size = [](const Vector3& extent) { return HeatmapTool::OrthographicSize({{}, extent}, 2); };
    EXPECT_EQ(size({100, 0, 25}), 25) << "as wide as the view";
    EXPECT_EQ(size({100, 0, 80}), 40);
    EXPECT_EQ(size({20, 0, 80}), 40);
}

TEST_F(Heatmap, AsksForFilesOfAKind) {
    ASSERT_TRUE(ReplaceFile(m_folder + "/old.csv", "") && ReplaceFile(m_folder + "/notes.txt", ""));
    const OpenDeveloperPage page("Files");
    std::optional<std::string> chosen;
    const auto take = [&](const std::optional<std::string>& path) { chosen = path; };
    // The proposed name loses its path and gains the ending, so "../new" becomes new.csv in the
    // given folder.
    FileDialog::SaveFile("Where to?", m_folder, "../new", "csv", take);
    RunFor(0.2);
    // Files of another ending aren't offered, though this one lies in the same folder.
    EXPECT_FALSE(OpenDeveloperPage::Shows("notes.txt"));
    OpenDeveloperPage::Press("Save");
    EXPECT_EQ(chosen, m_folder + "/new.csv") << "a name leads to no other folder";

    FileDialog::OpenFile("Which one?", m_folder, "csv", take);
    RunFor(0.2);
    OpenDeveloperPage::Press("old.csv");
    EXPECT_EQ(chosen, m_folder + "/old.csv");
}

}  // namespace
}  // namespace torvex::game

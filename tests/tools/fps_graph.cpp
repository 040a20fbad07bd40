// The viewer of recorded frame rates.
#include "tools/fps_graph_tool.h"

#include <filesystem>

#include "developer_page.h"
#include "engine/uikit/effects/image_effects.h"
#include "engine/uikit/label.h"
#include "engine/uikit/lists/string_select.h"
#include "engine/uikit/screen.h"

namespace torvex::game {
namespace {

namespace fs = std::filesystem;

// Writes recordings into a temporary folder, lets the viewer load it and reads back lists, labels
// and graph. Recording composes the text of a file and Record saves it; Choose then clicks a row
// as a user would. A chosen track fills the list of races and a chosen race the details and the
// graph, so rows have to be chosen in that order.
class FPSGraph : public UiTest {
protected:
    void SetUp() override {
        UiTest::SetUp();
        m_tool = Instantiate("FPSGraph")->Find<FPSGraphTool>();
        App::RunFrame();
    }
    void TearDown() override {
        // A test that recorded nothing has no such folder, which remove_all doesn't mind.
        fs::remove_all(m_folder);
        UiTest::TearDown();
    }

    void Record(const std::string& name, const std::string& text) const {
        // A failed ASSERT leaves this helper but not the test that called it.
        ASSERT_TRUE(ReplaceFile(m_folder + "/" + name, text));
    }
    // Finishes after so many seconds. The frames lie 10 s apart.
    static std::string Recording(const std::string& scene, const std::string& race,
                                 const std::string& seconds, const std::vector<std::string>& cars,
                                 const std::vector<int>& fps) {
        // The numbers of cars and frames stand before both lists. A car is its name and the second
        // of its boost, a frame its second and its rate: {30, 60} becomes "0:30" and "10:60".
        std::string text = "1\n1.4.0\n" + scene + "\nLoop\n" + race + "\n" + seconds + "\n" +
                           std::to_string(cars.size()) + "\n" + std::to_string(fps.size()) + "\n";
        for (const std::string& car : cars) text += car + "\n";
        for (size_t i = 0; i < fps.size(); ++i) text += Format("{0}:{1}\n", 10 * i, fps[i]);
        return text;
    }
    Ref<Node> Find(const std::string& path) const { return m_tool->GetNode()->FindNode("Content/" + path); }
    std::string TextOf(const std::string& path) const { return Find(path)->Find<Label>()->GetText(); }
    std::string Rows(const std::string& list) const {
        std::string rows;
        // The list also holds rows that are switched off; these are left out here, but Choose
        // counts them.
        for (const auto& item : Find(list)->Find<StringSelectScrollRect>()->Items())
            if (item->GetNode()->IsActive()) rows += item.As<StringSelectScrollItem>()->Label() + " ";
        return rows;
    }
    void Choose(const std::string& list, size_t row) const {
        // at() throws for a row that doesn't exist instead of reading past the end.
        Find(list)->Find<StringSelectScrollRect>()->Items().at(row).As<StringSelectScrollItem>()->OnClicked();
    }
    bool IsEmpty() const {
        // An X in place of the time says that no race has been written into the graph.
        return !Find("Tracks")->IsActive() && !Find("Graph/Line")->IsActive() && TextOf("Graph/Half") == "X";
    }

    const std::string m_folder = fs::temp_directory_path() / ("torvex-" + Guid::Random().ToString());
    Ref<FPSGraphTool> m_tool;
};

TEST_F(FPSGraph, ShowsTheChosenRaceOfTheChosenTrack) {
    EXPECT_TRUE(IsEmpty());
    // The boosts are chosen around the finish at 83.5 s: 41.75 is exactly half of it, 0 means
    // none, and 84 comes too late.
    Record("a.fps", Recording("Track1Env", "Sprint", "83.5", {"Pip City:41.75", "Halden:0", "Crestline:84"},
                              {30, 60, 45, 58, 60, 31, 59, 60, 52}));
    Record("b.fps", Recording("Track1Env", "Duel", "65.007", {"Pip City:soon", "Halden:13", "a:b:c"}, {30}));
    Record("c.fps", Recording("Dunes", "Rally", "none", {}, {}));
    // This one breaks off after the number of cars, and the next is complete but has the wrong
    // ending. Both name City, so a City row would betray that either was read.
    Record("short.fps", "1\n1.4.0\nCity\nLoop\nDuel\n60\n0\n");
    Record("notes.txt", Recording("City", "Duel", "60", {}, {}));
    m_tool->LoadFolder(m_folder);
    RunFor(0.5);
    EXPECT_EQ(Rows("Tracks"), "Dunes_Loop Track1Env_Loop ");
    // The first track is open without a click. The joined text is "Rally" alone only if the
    // finish, which was "none", shows nothing.
    EXPECT_EQ(TextOf("Info/Race/Value") + TextOf("Info/Finish/Value"), "Rally");
    EXPECT_FALSE(Find("Graph/Line")->IsActive()) << "it has no frames";

    Choose("Tracks", 1);
    EXPECT_EQ(Rows("Races"), "Duel Sprint ");
    // 65.007 s are 1 minute, 5 seconds and 7 thousandths; the last part is filled up to two
    // digits, not three.
    EXPECT_EQ(TextOf("Info/Finish/Value"), "01:05:07");
    // The third entry, "a:b:c", has a colon too many and adds no name.
    EXPECT_EQ(TextOf("Cars/Car2") + TextOf("Cars/Car3"), "Halden");
    EXPECT_FALSE(Find("Graph/Boosts/Car1")->IsActive()) << "its boost time can't be read";
    EXPECT_TRUE(Find("Graph/Boosts/Car2")->IsActive());

    Choose("Races", 1);
    RunFor(0.1);
    EXPECT_EQ(TextOf("Info/Race/Value"), "Sprint");
    EXPECT_EQ(TextOf("Graph/Half") + " " + TextOf("Graph/Full"), "00:41:750 01:23:500");
    const auto& points = Find("Graph/Line")->Find<NormalisedLineRenderer>()->NormalisedPoints();
    // An ASSERT, since the next check would read past the end of a shorter list.
    ASSERT_EQ(points.size(), 9u);
    // The fifth of nine points lies at 4/8 of the width, by its number and not by its time of 40
    // s. Its 60 frames over 30 give the height 2.
    EXPECT_EQ(points[4], Vector2(0.5f, 2)) << "60 frames a second are twice the height";
    const float width = Find("Graph/Boosts")->Find<Rectangle>()->Extent().x;
    EXPECT_NEAR(Find("Graph/Boosts/Car1")->Find<Rectangle>()->position.x, width / 2, 0.01f);
    EXPECT_FALSE(Find("Graph/Boosts/Car2")->IsActive()) << "never boosted";
    EXPECT_FALSE(Find("Graph/Boosts/Car3")->IsActive()) << "after the finish";
    SavePicture("fps_graph");
}

TEST_F(FPSGraph, OpensItsSamples) {
    // The samples are read from the source tree, which must still lie where it was at the build.
    m_tool->LoadFolder(TORVEX_SOURCE "/src/tools/fps_samples");
    RunFor(0.5);
    EXPECT_EQ(Rows("Tracks"), "BeachCoast_Day_Tier1_1_CliffBeach ItalyTown_ItalyTown_8_3_LongDriveHome ");
    EXPECT_TRUE(Find("Graph/Line")->IsActive());
}

TEST_F(FPSGraph, AsksForTheFolder) {
    // Recorded before the change of directory, as this also makes the folder to change to.
    Record("races/a.fps", Recording("Track1Env", "Sprint", "83.5", {}, {30, 60}));
    // The working directory belongs to the whole process, so it is put back at the end; the folder
    // itself is deleted in TearDown.
    const std::string before = fs::current_path();
    fs::current_path(m_folder);
    const OpenDeveloperPage page("Files");
    m_tool->OpenGraphFiles();
    RunFor(0.5);
    OpenDeveloperPage::Press("Cancel");
    RunFor(0.5);
    EXPECT_TRUE(IsEmpty());

    m_tool->OpenGraphFiles();
    RunFor(0.5);
    OpenDeveloperPage::Press("races/");
    OpenDeveloperPage::Press("Open this folder");
    EXPECT_EQ(Rows("Tracks"), "Track1Env_Loop ");

    // Folders below aren't searched, and a load that finds nothing also clears the graph shown
    // before.
    m_tool->LoadFolder(m_folder);  // nothing lies in it directly
    EXPECT_TRUE(IsEmpty());
    fs::current_path(before);
}

}  // namespace
}  // namespace torvex::game

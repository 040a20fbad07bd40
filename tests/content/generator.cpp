/*
 * Checks the tools that make cars, tracks, decals, letters and sounds, mostly by building one
 * thing in memory and measuring it. A drawing is read into a Description, which goes on to a
 * builder such as Layout, Body or DecalSheet, and the result is held against known numbers. Faults
 * in a drawing arrive as ContentError, and FaultOf turns them into text that tables of cases can
 * compare. The comparison of silhouettes needs the content to have been built before. Tests that
 * write files do so below the temporary folder and clear up after themselves.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "core/error.h"
#include "core/files.h"
#include "core/guid.h"
#include "generator/cars/body.h"
#include "generator/cars/car_files.h"
#include "generator/cars/catalogue.h"
#include "generator/cars/inspection.h"
#include "generator/cars/silhouettes.h"
#include "generator/forms/glyph.h"
#include "generator/forms/grid.h"
#include "generator/forms/lettering.h"
#include "generator/pictures/picture.h"
#include "generator/sounds/effects.h"
#include "generator/sounds/engines.h"
#include "generator/tracks/track_files.h"

namespace torvex::generator {
namespace {

// Gives the message of a fault in the content, or an empty text if there was none. Any other
// exception passes through and fails the test, so a crash of another kind can't be taken for a
// proper message.
std::string FaultOf(const std::function<void()>& read) {
    try {
        read();
    } catch (const ContentError& error) {
        return error.what();
    }
    return "";
}

// An edge inside the sheet belongs to two triangles, or light would shine through.
TEST(ContentGenerator, ASheetHasFewTrianglesWhereItIsEvenAndNoGaps) {
    // An even sheet must come out at exactly 4 triangles. With bumps the number may vary between
    // two bounds, enough to form the bump but far fewer than the 1,024 of the full grid.
    struct Case {
        const char* name;
        std::vector<std::pair<int, int>> bumps;  // column and row
        size_t least, most;                      // triangles
    };
    for (const Case& c : {Case{"an even one", {}, 4, 4}, Case{"one bump", {{5, 3}}, 20, 80},
                          Case{"bumps on seam and rim", {{16, 7}, {32, 1}, {1, 16}}, 40, 240}}) {
        SCOPED_TRACE(c.name);
        // 33 by 17 points make 32 by 16 cells, which is two squares of 16. Two triangles for each
        // square give the 4 of the even case.
        Grid grid{33, 17, 16, {}, 0.01f, 0.01f};
        // The ground slopes by 0.5 per step in x, so even means lying in one plane and not being
        // level.
        for (int z = 0; z < grid.rows; ++z)
            for (int x = 0; x < grid.columns; ++x) grid.vertices.push_back({{x, 0.5f * float(x), z}, kUp});
        // Points lie row by row: the bump at column 5, row 3 is number 3 * 33 + 5 = 104.
        for (const auto& [x, z] : c.bumps) grid.vertices[size_t(z * grid.columns + x)].position.y += 1;
        Mesh mesh;
        AddGrid(mesh, "ground", grid);

        EXPECT_GE(mesh.Triangles(), c.least);
        EXPECT_LE(mesh.Triangles(), c.most);
        // Only the bumps stand above the slope. Counting them shows that none was thinned away,
        // and that none was stored twice where two squares meet.
        EXPECT_EQ(std::ranges::count_if(mesh.vertices,
                                        [](const Vertex& v) { return v.position.y > 0.5f * v.position.x; }),
                  c.bumps.size());
        // Counts how many triangles use each edge. This works only if neighbours share their
        // vertices, as two copies of a point would look like a gap.
        std::map<std::pair<uint32_t, uint32_t>, int> edges;
        const std::vector<uint32_t>& corners = mesh.slots["ground"];
        // The next corner of a triangle follows directly, except after the third, which goes back
        // two to the first. Sorting the pair makes an edge the same from both sides.
        for (size_t i = 0; i < corners.size(); ++i)
            ++edges[std::minmax({corners[i], corners[i % 3 == 2 ? i - 2 : i + 1]})];
        for (const auto& [edge, count] : edges) {
            const Vector3 middle =
                (mesh.vertices[edge.first].position + mesh.vertices[edge.second].position) * 0.5f;
            // The middle decides, not the ends: an edge that cuts across a corner has both ends on
            // the rim but lies inside. The seam at x = 16 counts as inside and needs two
            // triangles.
            const bool isOnRim = middle.x == 0 || middle.x == 32 || middle.z == 0 || middle.z == 16;
            EXPECT_EQ(count, isOnRim ? 1 : 2);
        }
    }
}

TEST(ContentGenerator, FaultsInADrawingNameFileAndLine) {
    const std::string road =
        "road: [[0, 0, 0], [0, 300, 0], [0, 900, 0]]\nland: [[0, beach, beach]]\nfinish: 800\n";
    // Four lines long. It turns by only 270 degrees, so the next straight leg crosses the first
    // one. Whether that is allowed depends on the height and the bridge that a case adds.
    const std::string loop =
        "length: 633\ncourse:\n  - {go: 300, land: [a, a], height: 0}\n  - {right: 270, radius: 60, height: "
        "12}\n";
    struct Case {
        const char* name;
        std::string text;
        const char* expected;
    };
    // The whole message is compared, line number included. An empty one stands for a drawing that
    // must be accepted.
    const Case cases[] = {
        {"a good one", road, ""},
        {"an unknown key", road + "jump: []\n", "X.yaml:4: nothing is called jump here; jumps?"},
        {"no number", road + "start: soon\n", "X.yaml:4: \"soon\" is no number"},
        {"a drift that ends first", road + "drifts:\n  - [200, 300]\n  - [500, 400]\n",
         "X.yaml:6: this drift ends before it starts"},
        {"a road of one lane", "road: [[0, 0, 0, 0, 3], [0, 1, 0], [0, 2, 0]]\nland: []\n",
         "X.yaml:1: a road is at least 6 m wide: two cars and a gap"},
        {"a finish at the start", road + "start: 790\n",
         "X.yaml:1: the finish lies at 800 m, expected at least 100 m after the start"},
        {"no room to stop", "road: [[0, 0, 0], [0, 300, 0], [0, 821, 0]]\nland: [[0, a, a]]\nfinish: 800\n",
         "X.yaml:1: the road ends at 818 m, expected 40 m after the finish"},
        {"a loop at one height", loop + "  - {go: 200}\n",
         "X.yaml:3: the road meets itself at 228 and 634 m, and no bridge leads over it"},
        {"a loop over a bridge", loop + "  - {go: 200, bridge: 10, height: 12}\n", ""},
        {"a leg that leads nowhere", loop + "  - {left: 40}\n",
         "X.yaml:5: a leg goes straight on, or left or right with a radius, for 4 m or more"},
        {"a circuit that ends askew", "closed: true\n" + loop,
         "X.yaml:4: this circuit turns by 270 degrees, expected 360, or 0 for an eight"},
        {"a race much longer than its legs", "length: 2000\ncourse:\n  - {go: 500, land: [a, a]}\n",
         "X.yaml:3: this straight would have to be 2149 m long"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(FaultOf([&] {
                      const Description drawing = Description::FromText(c.text, "tracks/X.yaml");
                      Layout::Read(drawing, "X");
                      // Must come after the layout has been read: only then is it known which keys
                      // nobody asked for. This is what finds "jump".
                      drawing.RefuseUnread();
                  }),
                  c.expected);
    }
}

TEST(ContentGenerator, ADrawingChangesTheOneThatItIsLike) {
    // The first drawing is the base; the second names it with "like" and says only what differs.
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "drawings";
    const std::string first = folder / "First.yaml", second = folder / "Second.yaml";
    ASSERT_TRUE(ReplaceFile(first, "size: 1\nwing: {span: 2, angle: 9}\nlamps: {left: {}, right: {}}\n"));
    ASSERT_TRUE(
        ReplaceFile(second, "like: First\nwing: {span: 3}\nlamps: {left: none, top: {}}\nrail: none\n"));
    const Description car = Description::FromFile(second);
    // Only the first drawing has a size, so it is taken over.
    EXPECT_EQ(car.Number("size", 0), 1);
    // Maps are merged key by key: the new span of 3 replaces 2, while the angle of 9 stays.
    EXPECT_EQ(car["wing"].Number("span", 0), 3);
    EXPECT_EQ(car["wing"].Number("angle", 0), 9);
    // "none" takes an entry away, so left is gone, right is inherited and top is new.
    EXPECT_EQ(car["lamps"].Names(), (std::vector<std::string>{"right", "top"}));
    EXPECT_FALSE(car["lamps"]["left"]);
    // Saying none to something that the base never had is allowed.
    EXPECT_FALSE(car["rail"]);
    // The drawing itself comes first, then the one that it builds on.
    EXPECT_EQ(Description::FilesOf(second), (std::vector{second, first}));

    // Now each is like the other. This has to end in a fault, as following the names would never
    // come to an end.
    ASSERT_TRUE(ReplaceFile(first, "like: Second\n"));
    EXPECT_NE(FaultOf([&] { Description::FilesOf(second); }), "") << "nothing is like itself";
    std::filesystem::remove_all(folder);
}

TEST(ContentGenerator, AWheelOutsideTheBodyStopsTheBuild) {
    const auto faultOf = [](const std::string& wheels) {
        return FaultOf(
            [&] { Body(Description::FromText("body: {nose: 2, tail: -2}\n" + wheels, "cars/X.yaml")); });
    };
    EXPECT_EQ(faultOf("wheelbase: 2.6\n"), "");
    EXPECT_EQ(faultOf("wheelbase: 3.6\nwheels:\n  front: {radius: 0.3}\n"),
              "X.yaml:4: the front wheels lie outside the body");
    EXPECT_EQ(faultOf("wheels:\n  rear: {track: 2.4}\n"), "X.yaml:3: the rear wheels lie outside the body");
    // The same track as just before, but with open wheels it is meant to stand out.
    EXPECT_EQ(faultOf("openWheels: true\nwheels:\n  rear: {track: 2.4}\n"), "");
}

// Bumpers, mirrors and handles stand where such a look from outside ends.
TEST(ContentGenerator, ALookAtABodyEndsOnItsSkin) {
    for (const char* car : {"Merrow_Tideway", "Pip_City_S", "Varga_Paprika"}) {
        const Body body(Description::FromFile(TORVEX_SOURCE "/content/cars/" + std::string(car) + ".yaml"));
        // The field is zero on the skin, so what it gives at the point found is how far the look
        // ended from it: 2 mm at most, at the front and at the rear.
        for (const bool isRear : {false, true})
            for (const Vector3& at : body.Around(isRear, 0.5f))
                EXPECT_NEAR(body.Field().At(at), 0, 0.002f) << car << " at z " << at.z;
    }
}

// However many of its vertices can't go at first.
TEST(ContentGenerator, AFlatSkinThinsOutAsFarAsAsked) {
    // A box 1.6 wide, 0.2 high and 3 long round the origin. As a field it is negative inside, zero
    // on the skin and positive outside.
    struct Slab : Field {
        // The side that the point is furthest beyond, or least far inside, decides. In the middle
        // that is max(-0.8, -0.1, -1.5) = -0.1.
        float At(const Vector3& p) const override {
            return std::max({std::fabs(p.x) - 0.8f, std::fabs(p.y) - 0.1f, std::fabs(p.z) - 1.5f});
        }
        // Gives the same value as At, with the direction in which it grows: along the axis that
        // decided, away from the middle. At (0, -0.1, 0) the axis is y, the value 0 and the slope
        // (0, -1, 0).
        Dual Slope(const Vector3& p) const override {
            const Vector3 out = glm::abs(p) - Vector3(0.8f, 0.1f, 1.5f);
            const int axis = out.x > std::max(out.y, out.z) ? 0 : out.y > out.z ? 1 : 2;
            Vector3 slope(0);
            slope[axis] = p[axis] < 0 ? -1.0f : 1.0f;
            return {out[axis], slope};
        }
    } slab;
    // Starts at x = 0, as only one half is meshed. On the other sides the range reaches 0.1 beyond
    // the slab, so that its skin lies wholly within.
    Skin skin = MeshHalf(slab, {0, -0.2f, -1.6f}, {0.9f, 0.2f, 1.6f}, 0.026f);
    // Makes sure that there is something to thin out: more than 24 of every 25 triangles have to
    // go.
    EXPECT_GT(skin.Triangles(), 10000u);
    ThinOut(skin, 400);
    EXPECT_LE(skin.Triangles(), 400u);
    // Thinning may drop points but not pull them off the faces, or the slab would lose its shape.
    for (const Vector3& p : skin.positions) EXPECT_NEAR(slab.At(p), 0, 1e-3f);
}

TEST(ContentGenerator, NoTwoCarsCanBeTakenForEachOther) {
    std::vector<std::string> cars;
    for (const CatalogueCar& car : ReadCatalogue(TORVEX_SOURCE "/content/tables")) cars.push_back(car.name);
    const std::vector<Likeness> pairs = CompareSilhouettes(TORVEX_BUILD "/content", cars);
    // Each pair comes once and no car is paired with itself: 4 cars would give 6 pairs.
    ASSERT_EQ(pairs.size(), cars.size() * (cars.size() - 1) / 2);
    constexpr float kAlike = 0.9f;
    // Too little overlap fails as well. Two cars always have a good part of their shape in common,
    // so less than a tenth means that the comparison itself went wrong.
    for (const auto& [one, other, overlap] : pairs)
        if (overlap >= kAlike || overlap < 0.1f) ADD_FAILURE() << one << " and " << other << ": " << overlap;

    // Tests the measure: a car laid over itself must cover it fully, otherwise low values above
    // would prove nothing.
    const auto same = CompareSilhouettes(TORVEX_BUILD "/content", {"Halden_Coupe", "Halden_Coupe"});
    EXPECT_FLOAT_EQ(same[0].overlap, 1);
}

TEST(ContentGenerator, AHeldLineKeepsTheValuesOfItsEnds) {
    const Line line({{0, 1, 0}, {1, 2, 0}});
    // Without Held the line runs on beyond its ends with the same slope: 1 + 3 = 4.
    EXPECT_NEAR(line(3), 4, 1e-4);
    // Held stops at the ends: before 0 it stays at 1, after 1 it stays at 2, and between them
    // nothing changes.
    EXPECT_NEAR(line.Held()(-0.8f), 1, 1e-4);
    EXPECT_NEAR(line.Held()(0.5f), 1.5, 1e-4);
    EXPECT_NEAR(line.Held()(1.8f), 2, 1e-4);
}

TEST(ContentGenerator, TheInspectionFindsWhatIsWrongWithACar) {
    // Built only once, as each case spoils a copy of its own.
    const CarSet sound = BuildCar(Description::FromFile(TORVEX_SOURCE "/content/cars/Pip_City.yaml"));
    // A plain function pointer is enough for spoil, as none of the lambdas captures anything. The
    // expected text is only the end of the message, so numbers that come before it may change with
    // the drawing.
    struct Case {
        const char* name;
        void (*spoil)(CarSet&);
        const char* expected;
    };
    // Each case spoils one thing in a car that is otherwise in order. In the last one, reversing
    // the corners turns every triangle round, so that its back faces outwards.
    const Case cases[] = {
        {"a fine body far away", [](CarSet& car) { car.levels[2] = car.levels[1]; }, "expected at most 3600"},
        {"a wheel without its brake", [](CarSet& car) { car.levels[2].rearCaliper = {}; },
         "level 2 has no brake calipers to paint"},
        {"a pipe in the air",
         [](CarSet& car) {
             car.places.push_back({"exhaust", {0, 0.3f, -3}});
         },
         "outside the car"},
        {"a door that has fallen off",
         [](CarSet& car) {
             // A door lies wholly on one side of the middle, so dropping its corners by x removes
             // whole triangles and leaves the rest of the list in step. Through the hole one then
             // sees the far side from within.
             Mesh& body = car.levels[0].body;
             std::erase_if(body.slots["paint/doors"],
                           [&](uint32_t i) { return body.vertices[i].position.x > 0; });
         },
         "side is the inside of the body"},
        {"a seat on the bonnet",
         [](CarSet& car) {
             // The front is at positive z, so the seat moves forwards out of the cabin.
             Mesh& body = car.levels[0].body;
             for (const uint32_t i : body.slots["seat"]) body.vertices[i].position.z += 1;
         },
         "come out of the body, seen from the side"},
        {"a plate behind the bumper",
         [](CarSet& car) {
             // Draws the plate towards the middle of the car, until the body covers it.
             Mesh& body = car.levels[0].body;
             for (const uint32_t i : body.slots["plate"]) body.vertices[i].position.z *= 0.8f;
         },
         "the number plate at the front is hidden"},
        {"mirrors between the doors",
         [](CarSet& car) {
             Mesh& body = car.levels[0].body;
             for (const uint32_t i : body.slots["mirror"]) body.vertices[i].position.x *= 0.5f;
         },
         "they are inside the doors' width"},
        {"a skin as coarse as from afar", [](CarSet& car) { car.levels[0].body = car.levels[2].body; },
         "the parts take too many"},
        {"a flank that swells", [](CarSet& car) { car.high.x += 0.8f; }, "m wide, expected at most 2.25"},
        {"the hull of a longer car", [](CarSet& car) { car.hull.front += 0.5f; }, "makes one that fits"},
        {"a skin inside out",
         [](CarSet& car) { std::ranges::reverse(car.levels[0].body.slots["paint/body"]); },
         "the inside of the body"},
    };
    // The car must be in order before it is spoilt, or a message below could come from the drawing
    // itself.
    EXPECT_EQ(Inspect(sound, false), "");
    for (const Case& c : cases) {
        CarSet car = sound;
        c.spoil(car);
        EXPECT_TRUE(Inspect(car, false).ends_with(c.expected)) << c.name << ": " << Inspect(car, false);
    }
}

TEST(ContentGenerator, AHeadlampGlowsAtTheNoseNotBelowTheLampsOnTheRoof) {
    const CarSet car = BuildCar(Description::FromFile(TORVEX_SOURCE "/content/cars/Prairie_Dustbowl.yaml"));
    // The first place of that name, looked up by the first half of each pair.
    const auto glow = std::ranges::find(car.places, "headlight", &std::pair<std::string, Vector3>::first);
    ASSERT_NE(glow, car.places.end());
    // Height and length are both checked: lamps on the roof would be too high, and a glow averaged
    // over all lamps would lie too far back.
    EXPECT_NEAR(glow->second.y, 0.98f, 0.05f);
    EXPECT_GT(glow->second.z, 2);
}

TEST(ContentGenerator, LoopsGoRoundWithoutAStepAndNothingClips) {
    const Engine engine{{1, 0.9f, 1, 0.9f}, 2.3f, 1, 0.5f, 0.1f, {}};
    // Two engines, one of them without any beats, and then each effect by its name, all held to
    // the same rules.
    std::map<std::string, Wave> waves{{"engine", RunEngine(engine, 2600, true)},
                                      {"motor", RunEngine({.beats = {}}, 3000, false)}};
    for (const Effect& effect : Effects()) waves[effect.name] = effect.make();
    for (const auto& [name, wave] : waves) {
        SCOPED_TRACE(name);
        const Samples& samples = wave.left;
        // Becomes the largest jump between two neighbouring samples.
        float step = 0;
        for (size_t i = 1; i < samples.size(); ++i) {
            // Checked before the comparison, as std::max would quietly pass over a value that is
            // not a number.
            ASSERT_TRUE(std::isfinite(samples[i]));
            step = std::max(step, std::fabs(samples[i] - samples[i - 1]));
        }
        // A loop goes from its last sample straight to its first. If that jump is no larger than
        // those within the sound, it can't be heard as a click.
        if (wave.isLoop) {
            EXPECT_LE(std::fabs(samples.front() - samples.back()), step);
        }
        // The samples follow the 44 bytes of the WAV header, two bytes each with the low one
        // first. The cast to int16_t brings back the sign: 0x18 and 0xFC make 0xFC18, which is
        // -1000. The limit of 31,000 leaves a margin below 32,767.
        const std::string bytes = wave.ToWav(0.3f);
        for (size_t i = 0; i < samples.size(); ++i)
            ASSERT_LT(std::abs(int16_t(uint8_t(bytes[44 + i * 2]) | uint8_t(bytes[45 + i * 2]) << 8)), 31001);
    }
}

// Looks at every file below a folder: its name and its bytes.
std::map<std::string, std::string> Files(const std::filesystem::path& folder) {
    // Paths are kept relative to the folder, so that two builds in different places can be equal.
    std::map<std::string, std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file())
            files[std::filesystem::relative(entry.path(), folder)] = ReadFile(entry.path()).value_or("");
    return files;
}

TEST(ContentGenerator, MakesOnlyWhatChangedAndTheSameBytesEachTime) {
    // A random name keeps runs at the same time, or the rest of a broken one, out of each other's
    // way.
    const std::filesystem::path folder =
        std::filesystem::path(testing::TempDir()) / ("generator-" + Guid::Random().ToString());
    const std::string pip = std::string(TORVEX_SOURCE) + "/content/cars/Pip_City.yaml",
                      note = folder / "note.txt";
    ASSERT_TRUE(ReplaceFile(note, "one"));
    // Counts how often the copy job really runs.
    int made = 0;
    // A job has a name, the files that it depends on and the work itself. When one of those files
    // changes, the job is done again.
    const Job car{"car", {pip}, [&](Output& output) {
                      WriteCar(output, {"pip", "Pip", "City", "1964", "Italy"}, Description::FromFile(pip));
                  }};
    const Job track{
        "track", {}, [](Output& output) {
            const std::string content = TORVEX_SOURCE "/content/";
            WriteTrack(
                output, ReadPlace(content + "places/DesertTown.yaml"),
                Layout::Read(Description::FromFile(content + "tracks/Tier2_5_SmallTown.yaml"), "Town"));
        }};
    // The name of what it writes comes from the text of the note. Changing the note therefore also
    // leaves an old file behind, which the build has to remove.
    const Job copy{"copy", {note}, [&](Output& output) {
                       ++made;
                       output.Write("copies/" + *ReadFile(note) + ".txt", "text");
                   }};
    // Keeps what the jobs print out of the test's own output.
    testing::internal::CaptureStdout();
    // Two builds into empty folders, so nothing can be reused and equal bytes mean that the work
    // itself gives the same each time.
    for (const char* build : {"/a", "/b"}) EXPECT_TRUE(DoJobs({car, track, copy}, folder.string() + build));
    EXPECT_EQ(Files(folder / "a"), Files(folder / "b"));

    // The two builds above ran the copy job as well, so the count starts again.
    made = 0;
    // Nothing has changed since, so the job must not run.
    EXPECT_TRUE(DoJobs({car, copy}, folder / "a"));
    EXPECT_EQ(made, 0);
    // The new text changes an input of the copy job, which must now run exactly once.
    ASSERT_TRUE(ReplaceFile(note, "two"));
    EXPECT_TRUE(DoJobs({car, copy}, folder / "a"));
    EXPECT_EQ(made, 1);
    EXPECT_FALSE(std::filesystem::exists(folder / "a/copies/one.txt")) << "what nobody writes any more goes";
    // The car is no longer among the jobs, so its files have to go as well.
    EXPECT_TRUE(DoJobs({copy}, folder / "a"));
    EXPECT_FALSE(std::filesystem::exists(folder / "a/templates/Pip_City.yaml"));
    testing::internal::GetCapturedStdout();
    std::filesystem::remove_all(folder);
    std::filesystem::remove_all(folder);
}

TEST(Lettering, FillsItsLettersAndLeavesTheirHoles) {
    const Mesh word = Lettering("O", 1, Vector3(1));
    float area = 0, inside = 0;
    const std::vector<uint32_t>& corners = word.slots.at("plain");
    for (size_t i = 0; i < corners.size(); i += 3) {
        const Vector3& a = word.vertices[corners[i]].position;
        // Half of the cross product is the area of a triangle. It is subtracted because the
        // corners run clockwise seen from the front, which makes z negative: (0, 0), (0, 1), (1,
        // 0) gives -1 and so adds 0.5. A triangle facing the wrong way would lower the sum.
        area -=
            Cross(word.vertices[corners[i + 1]].position - a, word.vertices[corners[i + 2]].position - a).z /
            2;
    }
    const Glyph glyph = Glyph::Of('O', 3);
    // Measures the same letter in a second way, from its distance field: each point of a grid with
    // steps of 0.01 that lies in the ink stands for 0.0001 of area.
    for (float x = 0; x < glyph.advance; x += 0.01f)
        for (float y = -0.1f; y < 1.1f; y += 0.01f) inside += glyph.Distance({x, y}) < 0 ? 1e-4f : 0;
    // The middle of the O must be well outside the ink.
    EXPECT_GT(glyph.Distance({glyph.advance / 2, 0.5f}), 0.1f);
    // A letter wider than 1 is expected to be narrowed to 1: an advance of 1.25 would leave 0.8 of
    // the sampled area.
    EXPECT_NEAR(area, inside / std::max(glyph.advance, 1.0f), 0.01f);
    // Two empty results would agree as well, so there has to be some ink.
    EXPECT_GT(area, 0.3f);
}

TEST(DecalSheets, AShapeLeavesNoLineRoundItsBox) {
    // The right corner moves by 2 and 4 mm from one shape to the next, so that the edge of the box
    // falls on different parts of a pixel.
    for (const char* shape : {"[[0, 0.3], [1, 0.3], [0, 1]]", "[[0, 0.3], [1.002, 0.3], [0, 1]]",
                              "[[0, 0.3], [1.004, 0.3], [0, 1]]"}) {
        const Picture sheet = DecalSheet(
            Description::FromText(std::string("- {area: right, shape: ") + shape + "}", "a decal"), 1024);
        constexpr size_t kRow = 270;  // at a height of 0.9 m, where the shape is a hand wide
        // At this height the triangle is 0.1 / 0.7, or about 0.14 m, wide, and the pixels tested
        // lie beside it. The first of a pixel's four bytes is enough to show a stray line.
        for (size_t x = 560; x < 720; ++x) ASSERT_EQ(sheet.rgba[(kRow * 1024 + x) * 4], 0) << shape;
    }
}

TEST(DecalSheets, ALiftedShapeStaysInItsPart) {
    // The last argument lifts the shape by 0.3, which must not carry ink into the neighbouring
    // part of the sheet.
    const Picture sheet = DecalSheet(
        Description::FromText("- {area: left, shape: [[-1, 0], [1, 0], [1, 0.9], [-1, 0.9]]}", "a decal"),
        1024, 0.3f);
    // Looks at column 512, the middle of the sheet, and counts only full ink.
    const auto isInked = [&](size_t row) { return sheet.rgba[(row * 1024 + 512) * 4] == 255; };
    // Rows 115 and 205 lie just within the shape, 105 and 211 just beyond its two edges. Row 240
    // is further out and must be blank too.
    for (const auto& [row, expected] :
         {std::pair(105, false), {115, true}, {205, true}, {211, false}, {240, false}})
        EXPECT_EQ(isInked(row), expected) << row;
}

}  // namespace
}  // namespace torvex::generator

// Cars as they are drawn. The pictures lie in build/pictures afterwards.
#include <malloc.h>

#include "core/files.h"
#include "engine/object/scene.h"
#include "engine/pictures.h"
#include "game/car_body/car_visuals.h"
#include "game/customisation/car_customisation.h"
#include "game/scenery/shader_consts.h"
#include "game/scenery/shader_lods.h"

namespace torvex::game {
namespace {

using namespace pictures;

// In how many pixels two pictures clearly differ, as a share of all.
float Difference(const Pixels& a, const Pixels& b) {
    // The comparison binds looser than the sums, so each pixel adds 0 or 1. Red, green and blue
    // that are each off by 12 make 36 and do not count; one step more does. Alpha is left out.
    int count = 0;
    // Both pictures must have the same size, because b is read at the indices of a.
    for (size_t i = 0; i < a.rgba.size(); i += 4)
        count += std::abs(a.rgba[i] - b.rgba[i]) + std::abs(a.rgba[i + 1] - b.rgba[i + 1]) +
                     std::abs(a.rgba[i + 2] - b.rgba[i + 2]) >
                 36;
    return static_cast<float>(count) / static_cast<float>(a.width * a.height);
}

// A sphere of radius 3 from 25 rows and 25 columns of vertices, 7.5 degrees apart from pole to
// pole and 15 degrees around. The last column lies on the first, which closes the seam. The
// direction outwards also serves as the normal.
MeshData Ball() {
    constexpr uint32_t kSteps = 24;
    MeshData ball;
    ball.parts.push_back({"ball", {}});
    for (uint32_t row = 0; row <= kSteps; ++row)
        for (uint32_t column = 0; column <= kSteps; ++column) {
            const Vector3 out =
                FromEuler({180.0f * float(row) / kSteps - 90, 360.0f * float(column) / kSteps, 0}) * kForward;
            ball.vertices.push_back({out * 3.0f, out});
            // Here a is this vertex and b the one in the next row. Row 1, column 2 gives 27 and
            // 52, so its two triangles are 27, 52, 53 and 27, 53, 28. The last row and column
            // start no triangles, as they have no neighbour beyond them.
            const uint32_t a = row * (kSteps + 1) + column, b = a + kSteps + 1;
            if (row < kSteps && column < kSteps)
                ball.parts[0].indices.insert(ball.parts[0].indices.end(), {a, b, b + 1, a, b + 1, a + 1});
        }
    return ball;
}

// Draws real frames and judges them by colours at chosen points or by the share of pixels that
// changed. Wearing makes a variant from the customisation tables, and SetLevel picks the quality
// to draw it at. Quality level, shader detail and clock scale are global, so what a test changes
// has to be put back.
class CarsInPictures : public Pictures {
protected:
    void TearDown() override {
        Pictures::TearDown();
        SetLevel(1);
    }
    // Quality 0 uses LowLod itself; each level above takes one off, but never below 0. Both
    // settings have to move together.
    static void SetLevel(int quality) {
        Quality::SetLevel(quality);
        ShaderLods::SetLod(std::max(ShaderLods::LowLod - quality, 0));
    }
    // Goes from names to records to a variant, with keys such as Halden_Coupe_Paint_Claret. An
    // empty name gives a key that ends after the kind, which is how the tests ask for a car
    // without a decal.
    static Shared<CarVariant> Wearing(const char* paint, const char* decal = "", const char* wheels = "",
                                      const char* calipers = "") {
        // Loaded once for all tests, and fixed up only the first time.
        static const auto tables = CarCustomisationDatabase::Load();
        if (!tables->TablesFixedUp()) tables->FixupTables();
        const auto key = [](const char* kind, const char* name) {
            return Format("Halden_Coupe_{0}_{1}", kind, name);
        };
        // The records take caliper, decal, paint and wheel, which is not the order of this
        // function's parameters. All are strings, so a swap would compile.
        const auto records =
            Make<CarCustomisationRecords>(*tables, key("Caliper", calipers), key("Decal", decal),
                                          key("Paint", paint), key("Wheel", wheels), true);
        return CarCustomisation::Create(Guid(), CarDatabase::GetByModel("Halden_Coupe_1_Star"), records)
            ->Variant();
    }
    static void ShowShowcase() {
        Scenes::Load("TestShowcase");
        App::RunFrame();
    }
    // Bytes that the program holds after each of the last three of that many scenes. They go up and down with what the
    // drawing threads happen to hold at that moment.
    static std::array<double, 3> MemoryAfter(int scenes) {
        // Used as a ring: after six scenes it holds the figures of the last three. With fewer than
        // three scenes a zero would remain and win when the smallest is taken.
        std::array<double, 3> bytes{};
        for (int i = 0; i < scenes; ++i) {
            ShowShowcase();
            TakePicture();
            // The sum of bytes in use on the heap and bytes in separately mapped blocks, where
            // large allocations go.
            bytes[static_cast<size_t>(i) % bytes.size()] =
                static_cast<double>(mallinfo2().uordblks + mallinfo2().hblkhd);
        }
        return bytes;
    }
};

// A ball, so that the numbers hold whatever becomes of the cars' bodies.
TEST_F(CarsInPictures, EachFinishLooksAsItShould) {
    // Expected red, green and blue, from 0 to 255, at three heights of the ball.
    struct Case {
        const char* paint;
        int quality;
        Vector3 top, middle, bottom;
    };
    const Case cases[] = {{"Claret", 2, {114, 8, 39}, {204, 39, 59}, {57, 0, 8}},
                          {"Poppy", 2, {206, 36, 31}, {200, 51, 35}, {129, 3, 5}},
                          {"Crimson_Weave", 2, {85, 20, 38}, {152, 56, 57}, {41, 4, 7}},
                          {"Claret", 0, {119, 12, 35}, {174, 29, 44}, {63, 4, 8}},
                          {"Poppy", 0, {198, 29, 23}, {193, 42, 26}, {140, 11, 3}},
                          {"Crimson_Weave", 0, {88, 17, 33}, {132, 41, 44}, {43, 6, 7}}};
    Node::Make("Consts")->Add<ShaderConsts>();
    // The car is here for its paint material. The ball wears that same material, so each variant
    // applied to the car shows on the ball.
    const Ref<CarVisuals> car = InstantiateAs<CarVisuals>("Halden_Coupe_LOD0");
    car->GetNode()->SetPosition({0, 0, -100});
    const Ref<MeshRenderer> ball = Node::Make("Ball")->Add<MeshRenderer>();
    ball->SetMesh(Make<Mesh>(Ball()));
    ball->SetMaterial(0, car->GetPaintMaterial());
    m_eye->GetNode()->SetWorldPose({{0, 0, 10}, LookRotation(-kForward)});  // on the side of the sun
    for (const Case& c : cases) {
        SCOPED_TRACE(Format("{0} at quality {1}", c.paint, c.quality));
        SetLevel(c.quality);
        car->ApplyVariant(Wearing(c.paint));
        const Pixels picture = TakePicture();
        // These points lie inside the ball, so each is seen as the spot on its surface in front of
        // it.
        for (const auto& [height, expected] :
             {std::pair(2.4f, c.top), std::pair(0.6f, c.middle), std::pair(-2.0f, c.bottom)}) {
            const Vector3 seen = ColourAt(picture, {0.8f, height, 0});
            // The distance is taken over all three channels: being off by 6 in each gives about
            // 10.4 and passes, 7 in each gives about 12.1 and fails.
            EXPECT_LT(glm::distance(seen, expected), 12)
                << Format("{0:F0}, {1:F0}, {2:F0}", seen.x, seen.y, seen.z);
        }
    }
}

TEST_F(CarsInPictures, EveryChoiceOfThePlayerShows) {
    constexpr int kTileWidth = 480, kTileHeight = 270, kColumns = 3;
    Node::Make("Lighting")->Add<SceneLighting>()->environment = "BeachCoast_Day";
    PlaceBox({0, -0.5f, 0}, {60, 1, 60}, {0.35f, 0.35f, 0.36f});
    Instantiate("RoomLighting");
    const Ref<CarVisuals> car = InstantiateAs<CarVisuals>("Halden_Coupe_LOD0");
    const Vector3 eye(-5, 1.6f, 3.4f);
    m_eye->GetNode()->SetWorldPose({eye, LookRotation(Vector3(0, 0.55f, 0.3f) - eye)});
    m_eye->m_fieldOfView = 25;

    // Starts as the tinted decal and has only the tint switched off. The windows are then changed
    // on a clone, or this look would get them too.
    const auto untinted = Wearing("Chalk", "Chequers_Jet");
    untinted->DecalQuadTint = false;
    const auto dark = untinted.Clone();
    dark->EnableWindowColors = true;
    dark->WindowColors1 = {"Blue", {0.05f, 0.15f, 0.5f, 0.9f}};
    // Each differs from the one before it in what its name says.
    const std::pair<const char*, Shared<CarVariant>> looks[] = {
        {"metallic", Wearing("Claret")},
        {"gloss", Wearing("Poppy")},
        {"carbon", Wearing("Crimson_Weave")},
        {"a tinted decal", Wearing("Chalk", "Chequers_Jet")},
        {"no decal", Wearing("Chalk")},
        {"a decal as it is", untinted},
        {"tinted windows", dark},
        {"wheels", Wearing("Chalk", "", "Poppy")},
        {"calipers", Wearing("Chalk", "", "Poppy", "Lime")}};
    for (const int quality : {0, 2}) {
        SetLevel(quality);
        // Three rows of three tiles hold exactly the nine looks; a tenth would be copied past the
        // end of the sheet. The first look is compared with a blank picture.
        Pixels sheet(kTileWidth * kColumns, kTileHeight * 3), before(kTileWidth, kTileHeight);
        int tile = 0;
        for (const auto& [name, variant] : looks) {
            car->ApplyVariant(variant);
            App::RunFrame();
            const Pixels picture = Capture(m_eye, kTileWidth, kTileHeight).Get().value();
            // Of 129600 pixels at least 39 must differ, which is low enough for parts as small as
            // the calipers.
            EXPECT_GT(Difference(picture, before), 0.0003f) << name << " at quality " << quality;
            // Copies row by row, four bytes to a pixel. Tile 4 lands in the middle, from x 480 and
            // y 270.
            for (int y = 0; y < kTileHeight; ++y)
                std::copy_n(picture.At(0, y), kTileWidth * 4,
                            sheet.At(tile % kColumns * kTileWidth, tile / kColumns * kTileHeight + y));
            before = picture;
            ++tile;
        }
        EXPECT_TRUE(WritePng(Format(TORVEX_BUILD "/pictures/car_looks_{0}.png", quality), sheet));
    }
}

// Walls of six colours round a mirroring ball.
TEST_F(CarsInPictures, PaintMirrorsEachSideOfItsRoom) {
    const Colour red{1, 0, 0}, green{0, 1, 0}, blue{0, 0, 1};
    const std::pair<Vector3, Colour> walls[] = {
        {kRight, red}, {-kRight, green}, {kUp, blue}, {-kUp, red}, {-kForward, green}};
    // For the right side the box measures 1 by 58 by 58 and stands 30 away. It is black, so its
    // colour comes from the glow alone.
    for (const auto& [side, colour] : walls)
        PlaceBox(side * 30.0f, Vector3(58) - glm::abs(side) * 57.0f, Colour::kBlack)
            ->SharedMaterial(0)
            ->Set("glow", colour);
    Instantiate("RoomLighting");
    const Ref<CarVisuals> car = InstantiateAs<CarVisuals>("Halden_Coupe_LOD0");
    car->ApplyVariant(Wearing("Tinfoil"));
    const Ref<MeshRenderer> ball = Node::Make("Ball")->Add<MeshRenderer>();
    ball->GetNode()->SetLayer(car->GetNode()->Layer());
    ball->SetMesh(Make<Mesh>(Ball()));
    ball->SetMaterial(0, car->GetPaintMaterial());
    for (const int quality : {2, 0}) {
        SetLevel(quality);
        // Otherwise lighting cached at the level before could be seen at this one.
        car->ClearCachedLightingData();
        const Pixels picture = TakePicture();
        for (const auto& [side, colour] : walls) {
            // Leaning the normal back towards the eye by 1.3 sends the view to the wanted wall: a
            // ray along kForward leaves with about 0.97 of side and 0.26 backwards. For the wall
            // behind the eye it comes straight back.
            const Vector3 spot = Normalised(side - kForward * 1.3f) * 3.0f;
            // The number is the channel that must prevail: red 0, green 1, blue 2.
            EXPECT_TRUE(IsMostly(ColourAt(picture, spot), colour == red     ? 0
                                                          : colour == green ? 1
                                                                            : 2))
                << quality << ": " << side.x << side.y << side.z;
        }
    }
}

TEST_F(CarsInPictures, ASceneSetsItsBakedLightAndTheLeastThatPaintMirrors) {
    Instantiate("Hub");
    InstantiateAs<CarVisuals>("Halden_Coupe_LOD0")->ApplyVariant(Wearing("Tinfoil"));
    m_eye->GetNode()->SetWorldPose({{0, 1, -6}});
    for (const int quality : {0, 2}) {
        SetLevel(quality);
        // Every call adds a further ShaderConsts, changes it and only then runs a frame, so the
        // picture shows the newest one.
        const auto seenWith = [&](const std::function<void(ShaderConsts&)>& change) {
            change(*Node::Make("Consts")->Add<ShaderConsts>());
            App::RunFrame();
            return Capture(m_eye, 160, 90).Get().value();
        };
        const Pixels plain = seenWith([](ShaderConsts&) {});
        EXPECT_GT(Difference(plain, seenWith([](ShaderConsts& scene) { scene.LightmapScale = 4; })), 0.3f);
        EXPECT_GT(
            Difference(plain, seenWith([](ShaderConsts& scene) {
                           scene.ReflectionCubemapAmbientColor = scene.ReflectionCubemapSkyColor = {0, 1, 0};
                       })),
            0.005f);
        // Plain constants, added last, must undo what the two before them changed.
        EXPECT_EQ(Difference(plain, seenWith([](ShaderConsts&) {})), 0);
    }
}

TEST_F(CarsInPictures, TheRacingLineFadesInFromTheStart) {
    const Ref<MeshRenderer> arrow = Node::Make("Arrow")->Add<MeshRenderer>();
    MeshData square = Resources::Load<Mesh>("Square")->Data();
    square.parts[0].slot = "racing_line";
    // All corners share one texture coordinate, so the whole square samples a single point of the
    // line and its colour is even. The normal faces the eye.
    for (MeshData::Vertex& corner : square.vertices)
        corner = {corner.position * 4.0f, -kForward, {0, 0.8f}, {1, 0, 0, 1}};
    arrow->SetMesh(Make<Mesh>(std::move(square)));
    // With time at rest, a start set so many seconds back is still that far back when the frame is
    // drawn.
    Clock::SetScale(0);
    for (const int quality : {0, 2}) {
        SetLevel(quality);
        const auto greenAfter = [&](double seconds) {
            ShaderGlobals::Set("_RacingLineFadeStartTime", static_cast<float>(Clock::Time() - seconds));
            return ColourAt(TakePicture(), Vector3(0)).y;
        };
        // Minus infinity seconds ago is a start at plus infinity, which never comes, so this is
        // the green seen without the line.
        const float never = greenAfter(-std::numeric_limits<double>::infinity());
        EXPECT_EQ(greenAfter(0), never);
        // The line is red, so the more of it shows, the less green is left.
        EXPECT_LT(greenAfter(0.5), never - 10);
        EXPECT_LT(greenAfter(2), greenAfter(0.5) - 10);
    }
    Clock::SetScale(1);
}

TEST_F(CarsInPictures, TablesOfLightTakeTheSmallestFormatThatHoldsThem) {
    const Shared<RenderTexture> table = LightingTextures::CreateTexture(16, 4);
    EXPECT_EQ(table->GetForm().format, TextureFormat::RHalf);
    // A table that repeated would blend its first and last entries at the edges.
    EXPECT_FALSE(table->m_repeats);
}

TEST_F(CarsInPictures, TheShowcaseHoldsEverythingAtOnce) {
    SetLevel(0);
    ShowShowcase();
    // Fifty frames pass undrawn so that the scene gets going before its picture is taken.
    Renderer::SetDrawing(false);
    for (int frame = 0; frame < 50; ++frame) App::RunFrame();
    Renderer::SetDrawing(true);
    // From here on nothing moves, so two pictures differ only by the part that was hidden between
    // them.
    Clock::SetScale(0);
    Pixels before = TakePicture();
    EXPECT_TRUE(WritePng(TORVEX_BUILD "/pictures/showcase.png", before));
    // The parts stay hidden, so each is measured against the picture before it and not against the
    // full scene. The paths must match node names in the scene.
    for (const char* part : {"Corner/Camera", "Screen/Mirror", "Stage/Circle/Dust", "Stage/Circle/SkidMark",
                             "Stage/Ghost", "Stage/Circle/Car"}) {
        Node::FindFromRoot(std::string("/RenderShowcase/") + part)->SetActive(false);
        const Pixels without = TakePicture();
        EXPECT_GT(Difference(before, without), 0.0007f) << part;
        before = without;
    }
    Clock::SetScale(1);
}

// ./test --bench changes the scene a hundred times.
TEST_F(CarsInPictures, BenchmarkOfMemoryOverSceneChanges) {
    SetLevel(0);
    const int scenes = std::getenv("TORVEX_BENCH") ? 100 : 6;
    // The smallest of three samples is taken, since passing allocations can only add to a figure.
    const double first = std::ranges::min(MemoryAfter(6));  // the library's pools fill in the first ones
    // Counted with the showcase loaded, as it is again at the second count, so the two must match
    // exactly.
    const int objects = Lifecycle::ObjectCount();
    const double last = std::ranges::min(MemoryAfter(scenes));
    std::printf("memory: %.2f MB at first, %.2f MB after %d more scenes\n", first / 1e6, last / 1e6, scenes);
    EXPECT_EQ(Lifecycle::ObjectCount(), objects);
    // What the drawing threads hold at a moment differs by several megabytes; only a long run tells a leak from that.
    if (scenes == 100) {
        // Over a hundred scenes this allows about 0.15 MB for each.
        EXPECT_LT(last - first, 15e6);
    }
}

}  // namespace
}  // namespace torvex::game

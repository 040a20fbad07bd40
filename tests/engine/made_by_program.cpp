// Textures, meshes and overlays that are made by program.
#include <filesystem>

#include "caught_log.h"
#include "core/files.h"
#include "core/list.h"
#include "engine/render/light.h"
#include "engine/render/mesh_tools.h"
#include "engine/render/texture_tools.h"
#include "engine/uikit/fade.h"
#include "engine/uikit/layout.h"
#include "engine/uikit/screen.h"
#include "engine/uikit/ui_builder.h"
#include "pictures.h"

namespace torvex {
namespace {

// One letter a pixel, the upper row first: "." is clear, "r", "g" and "b" are colours, "f" is faint.
Shared<Texture> Draw(const std::vector<std::string>& rows) {
    // The width comes from the first row, so no other row may be shorter. A faint pixel is black
    // with an alpha of 40.
    Pixels pixels(static_cast<int>(rows[0].size()), static_cast<int>(rows.size()));
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x) {
            const char letter = rows[static_cast<size_t>(y)][static_cast<size_t>(x)];
            uint8_t* const pixel = pixels.At(x, y);
            for (int i = 0; i < 3; ++i) pixel[i] = letter == "rgb"[i] ? 255 : 0;
            pixel[3] = letter == '.' ? 0 : letter == 'f' ? 40 : 255;
        }
    return Make<Texture>(std::move(pixels));
}
// Turns a texture back into Draw's letters, rows joined by a slash, so that a whole picture is
// compared as one string. Alpha decides first: only 0 reads as clear. Otherwise the strongest
// channel names the pixel, so a blend reads as its main colour, and black reads as faint however
// opaque it is.
std::string Read(const Shared<Texture>& texture) {
    if (!texture) return "none";
    std::string rows;
    for (int y = 0; y < texture->Height(); ++y) {
        rows += y == 0 ? "" : "/";
        for (int x = 0; x < texture->Width(); ++x) {
            const uint8_t* const pixel = texture->GetPixels().At(x, y);
            const uint8_t* const strongest = std::max_element(pixel, pixel + 3);
            rows += pixel[3] == 0 ? '.' : *strongest == 0 ? 'f' : "rgb"[strongest - pixel];
        }
    }
    return rows;
}

TEST(MadeTextures, AreCroppedToWhatCanBeSeen) {
    const Shared<Texture> dots = Draw({"......", ".r....", "..g...", "......"});
    EXPECT_EQ(Read(CreateTexture::AutoCrop(*dots)), "r./.g");
    struct Case {
        const char* name;
        Alignment crop;
        Vector2 padding;
        const char* expected;
    };
    // The faint pixel's alpha is 40/255, about 0.16 and below the 0.5 passed in, so the red one is
    // kept alone. Padding of 2 makes it 3 by 3, and the 4 to 3 shape of the source widens that to
    // 4 by 3. UpperLeft puts the spare column on the right, LowerRight on the left.
    const Shared<Texture> flat = Draw({"....", ".rf.", "...."});
    for (const Case& c : {Case{"the faint one doesn't count", Alignment::MiddleCentre, {0, 0}, "r"},
                          {"with room around it", Alignment::UpperLeft, {2, 2}, "..../.r../...."},
                          {"on the other side", Alignment::LowerRight, {2, 2}, "..../..r./...."}}) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(Read(CreateTexture::CropAndMaintainAspect(*flat, c.padding, 1, 0.5f, c.crop)), c.expected);
    }
    // The 1 by 2 column grows to 4 by 2, as the source is twice as wide as it is high.
    const Shared<Texture> column = Draw({"........", ".b......", ".b......", "........"});
    for (const auto& [crop, expected] :
         {std::pair{Alignment::UpperLeft, "b.../b..."}, {Alignment::UpperRight, "...b/...b"}})
        EXPECT_EQ(Read(CreateTexture::CropAndMaintainAspect(*column, {0, 0}, 0, 0.5f, crop)), expected);

    const CaughtLog log;
    // With nothing to be seen there is no box to crop to: the result is no texture, and one line
    // in the log.
    EXPECT_EQ(Read(CreateTexture::AutoCrop(*Draw({"..", ".."}))), "none");
    EXPECT_EQ(log.lines.size(), 1u);
}

TEST(MadeTextures, ChangeTheirSize) {
    // The border takes one pixel on each side. A width of 2 leaves nothing inside it, so the
    // second picture is border throughout.
    EXPECT_EQ(Read(CreateTexture::Bordered(4, 3, {0, 1, 0}, {1, 0, 0})), "rrrr/rggr/rrrr");
    EXPECT_EQ(Read(CreateTexture::Bordered(2, 3, {0, 1, 0}, {1, 0, 0})), "rr/rr/rr");
    EXPECT_EQ(Read(CreateTexture::Supersample(*Draw({"rrgg", "rrgb", "bbgg", "bbgg"}), 2, 2)), "rg/bg");

    const Shared<Texture> texture = Draw({"rg", "bb"});
    ResizeTexture::Point(*texture, 2, 2);
    EXPECT_EQ(Read(texture), "rg/bb");
    ResizeTexture::Point(*texture, 4, 2);
    EXPECT_EQ(Read(texture), "rrgg/bbbb");

    const Shared<Texture> line = Draw({"r", "r", "b", "b"});  // one pixel wide
    // There is no second column to blend with, so both new ones must repeat the one there is. The
    // height stays at 4, so the rows don't mix either.
    ResizeTexture::Bilinear(*line, 2, 4);
    EXPECT_EQ(Read(line), "rr/rr/bb/bb");
    EXPECT_THROW(CreateTexture::Plain(0, 4, Colour::kWhite), RangeError);
    EXPECT_THROW(ResizeTexture::Point(*Make<RenderTexture>(8, 8), 4, 4), Error);
}

TEST(MadeTextures, AreWrittenAsTga) {
    const std::string path = (std::filesystem::temp_directory_path() / "torvex_dots.tga").string();
    ASSERT_TRUE(TgaEncoder::SaveToTGA(*Draw({"rg", "b."}), path));
    // A TGA header has 18 bytes. Width and height are two bytes each from 12 and 14 on, the low
    // one first, so a 2 fills just the first of each pair.
    std::string expected(18, '\0');
    expected[2] = expected[12] = expected[14] = 2;
    expected[16] = 32;
    expected[17] = 8;
    const char pixels[] =
        "\xff\0\0\xff"
        "\0\0\0\0"
        "\0\0\xff\xff"
        "\0\xff\0\xff";  // the lower row first
    // The length is given because the data holds zero bytes, at which a plain C string would end.
    // It also leaves out the zero that closes the literal.
    EXPECT_EQ(ReadFile(path), expected + std::string(pixels, 16));
    std::filesystem::remove(path);
}

TEST(MadeMeshes, AreClosedAndLookOutwards) {
    for (const auto& [mesh, vertices, triangles] :
         {std::tuple{MeshUtils::GetSphere(2), 402u, 768u}, {MeshUtils::GetCube(1, 2, 3), 8u, 12u}}) {
        const MeshData& data = mesh->Data();
        EXPECT_EQ(data.vertices.size(), vertices);
        EXPECT_EQ(data.Triangles(), triangles);
        // Each edge is walked once in both directions.
        std::map<std::array<int, 6>, int> edges;
        // Corners are matched by place, not by index. A closed sphere of 768 triangles has 1152
        // edges and so 1152 - 768 + 2 = 386 places, but this one has 402 vertices: some share a
        // place. Rounding to thousandths makes such copies equal.
        const auto place = [&](uint32_t corner) {
            return glm::round(data.vertices[corner].position * 1000.0f);
        };
        const std::vector<uint32_t>& indices = data.parts[0].indices;
        for (size_t i = 0; i < indices.size(); i += 3) {
            const Vector3 a = place(indices[i]), b = place(indices[i + 1]), c = place(indices[i + 2]);
            // Both meshes lie around the origin, so the sum of the corners points outwards and the
            // normal must agree with it. A triangle without area gives 0 and fails too.
            EXPECT_GT(Dot(Cross(b - a, c - a), a + b + c), 0);
            for (const auto& [from, to] : {std::pair{a, b}, {b, c}, {c, a}}) {
                const auto key = [](const Vector3& p, const Vector3& q) {
                    return std::array{int(p.x), int(p.y), int(p.z), int(q.x), int(q.y), int(q.z)};
                };
                // An edge from a to b gets +1 here and -1 from the neighbour that walks it from b
                // to a. An open edge is left with 1 or -1, and neighbours turned against each
                // other leave 2 or -2.
                ++edges[key(from, to)];
                --edges[key(to, from)];
            }
        }
        for (const auto& [edge, count] : edges) ASSERT_EQ(count, 0);
    }
}

TEST(MadeMeshes, ARibbonFollowsItsSpline) {
    std::vector<SplinePoint> points;
    for (int i = 0; i < 4; ++i)
        points.push_back({{0, 0, i * 10.0f}, kUp, {Vector3(0), Vector3(0), Vector3(1, 2, 0)}});
    const Spline road(points, false);
    const SplineUtils::Ribbon ribbon = SplineUtils::GenerateMeshForSplineSection(road, 0, 1);
    // The vertices come in two halves, first the side at x = 2, then the one at x = -1, so row i
    // has its corners at i and rows + i. Two triangles fill the gap between two rows, hence 6
    // indices.
    const size_t rows = ribbon.vertices.size() / 2;
    ASSERT_GE(rows, 58u);
    EXPECT_EQ(ribbon.triangles.size(), (rows - 1) * 6);
    EXPECT_NEAR(ribbon.vertices[0].x, 2, 1e-3f);
    EXPECT_NEAR(ribbon.vertices[rows].x, -1, 1e-3f);
    EXPECT_NEAR(ribbon.vertices[rows - 1].z, 30, 1e-2f);
    EXPECT_TRUE(SplineUtils::GenerateMeshForSplineSection(road, 0.5f, 0.51f).vertices.empty());
}

TEST(LightProbes, ShadeByDirection) {
    LightProbeUtil::Coefficients sky{};
    // The first coefficient counts alike in all directions, the second goes with the upward part:
    // 0.5 + 0.25 for up, 0.5 - 0.25 for down and plain 0.5 for forward.
    for (auto& channel : sky) channel[0] = 0.5f, channel[1] = 0.25f;
    EXPECT_EQ(LightProbeUtil::ShadeSH9(sky, kUp), Vector3(0.75f));
    EXPECT_EQ(LightProbeUtil::ShadeSH9(sky, -kUp), Vector3(0.25f));
    EXPECT_EQ(LightProbeUtil::ShadeSH9(sky, kForward), Vector3(0.5f));
}

// ---------------------------------------------------------------- overlays

class BuiltOverlays : public pictures::Pictures {
protected:
    static void Run(double seconds) {
        // The end is fixed before the first frame, so this waits for real seconds, not for a
        // number of frames, and may overshoot a little.
        for (const double end = Clock::RealTime() + seconds; Clock::RealTime() < end;) App::RunFrame();
    }
    static int Count(const Pixels& picture, const std::function<bool(const uint8_t*)>& isCounted) {
        int count = 0;
        for (int y = 0; y < picture.height; ++y)
            for (int x = 0; x < picture.width; ++x) count += isCounted(picture.At(x, y));
        return count;
    }
};

TEST_F(BuiltOverlays, ShowATextWithAShadowAndFadeOut) {
    // Plain blue passes neither of the two colour checks below, so the background adds nothing to
    // the counts.
    m_eye->m_background = Camera::Background::Plain;
    m_eye->m_colour = {0, 0, 1};
    const Ref<Node> overlay = AddUiChild(Node::Make("Overlay"), "Canvas")->GetNode();
    AddOverlayCanvas(overlay, Vector2(320, 180), 5, false);
    const Ref<CanvasGroup> group = overlay->Find<CanvasGroup>();
    AddText(AddUiChild(overlay, "Text", {200, 80}, Vector2(0.5f))->GetNode(), "LAP",
            {.size = 60, .colour = {1, 1, 0}});
    AddTextShadows(overlay, Colour::kBlack, {4, -4});

    const auto isYellow = [](const uint8_t* pixel) {
        return pixel[0] > 200 && pixel[1] > 200 && pixel[2] < 80;
    };
    const auto isBlack = [](const uint8_t* pixel) { return pixel[0] < 40 && pixel[1] < 40 && pixel[2] < 40; };
    Run(0.1);
    const Pixels shown = TakePicture();
    EXPECT_GT(Count(shown, isYellow), 300);
    EXPECT_GT(Count(shown, isBlack), 60);

    // With a target of 0, setActive switches the node off once the fade is over. The check halfway
    // has wide bounds, as frames take varying real time.
    CrossFadeAlpha(overlay, {.alpha = 0, .duration = 0.4f, .setActive = true});
    Run(0.2);
    EXPECT_GT(group->Alpha(), 0.05f);
    EXPECT_LT(group->Alpha(), 0.95f);
    Run(0.4);
    EXPECT_FALSE(overlay->IsActive());
    EXPECT_EQ(Count(TakePicture(), isYellow), 0);
}

TEST_F(BuiltOverlays, AMadeSphereIsSolidAndLit) {
    const Ref<MeshRenderer> ball = PlaceBox({0, 0, 0}, Vector3(1), {0.9f, 0.2f, 0.1f});
    // The sphere replaces the mesh of the box. The spots checked lie up to 1.7 from its middle,
    // and a hole there would show the blue background instead of red.
    ball->SetMesh(MeshUtils::GetSphere(2));
    ball->SetMaterial(0, pictures::Plain({0.9f, 0.2f, 0.1f}));
    m_eye->m_background = Camera::Background::Plain;
    m_eye->m_colour = {0, 0, 1};
    const Ref<Light> sun = Node::Make("Sun")->Add<Light>();
    sun->m_kind = Light::Kind::Sun;
    sun->m_strength = 3;
    sun->GetNode()->SetRotation(FromEuler({50, 0, 0}));
    Run(0.1);
    const Pixels picture = TakePicture();
    for (const Vector2 spot : {Vector2(0, 0), {1.7f, 0}, {-1.7f, 0}, {0, 1.7f}, {0, -1.2f}, {1.1f, 1.1f}})
        EXPECT_TRUE(pictures::IsMostly(ColourAt(picture, {spot, 0}), 0)) << spot.x << ", " << spot.y;
    EXPECT_GT(ColourAt(picture, {0, 1.4f, 0}).x, ColourAt(picture, {0, -1.4f, 0}).x + 20)
        << "the sun is above";
}

TEST_F(BuiltOverlays, ASecondFadeTakesOver) {
    const Ref<Node> node = AddUiChild(Node::Make("Overlay"), "Canvas")->GetNode();
    const Ref<CanvasGroup> group = node->Add<CanvasGroup>();
    CrossFadeAlpha(group, {.alpha = 0, .duration = 1, .ignoreTimeScale = true});
    Run(0.5);
    const float half = group->Alpha();
    // The second fade starts from where the first has got to, without a jump. 1.3 s after its own
    // start the first would have ended at 0, so an alpha of 1 shows that it was dropped.
    CrossFadeAlpha(group, {.alpha = 1, .duration = 0.2f});
    EXPECT_EQ(group->Alpha(), half);
    Run(0.8);
    EXPECT_EQ(group->Alpha(), 1) << "the first one is over";

    node->SetActive(false);
    // The node is switched on within the call and starts clear, though its alpha was 1 before.
    // Even a duration of 0 reaches its target only with the next frame.
    CrossFadeAlpha(group, {.alpha = 0.5f, .duration = 0, .setActive = true});
    EXPECT_TRUE(node->IsActive());
    EXPECT_EQ(group->Alpha(), 0);
    App::RunFrame();
    EXPECT_EQ(group->Alpha(), 0.5f);
}

TEST_F(BuiltOverlays, RectanglesAreCopiedAndCompared) {
    const Ref<Node> canvas = AddUiChild(Node::Make("Overlay"), "Canvas")->GetNode();
    AddOverlayCanvas(canvas, 1.0f, 0);
    const Ref<Rectangle> a = AddUiChild(canvas, "A", {40, 20}, {0, 1}, {-10, -30}),
                         b = AddUiChild(canvas, "B");
    // Extents are read after a frame has laid out the canvas. B was given no size and fills it.
    App::RunFrame();
    EXPECT_EQ(b->Extent(), Vector2(320, 180));
    EXPECT_FALSE(SameAs(a, b));
    CopyPositionFrom(*b, *a);
    EXPECT_TRUE(SameAs(a, b));
    EXPECT_TRUE(SameAs(nullptr, nullptr));
    EXPECT_FALSE(SameAs(a, nullptr));
    EXPECT_FALSE(GetCamera(*a));
    // The anchor is the upper left corner at (0, 180), and the offset of -10 and -30 leads to
    // (-10, 150).
    EXPECT_EQ(WorldPivot(*a), Vector3(-10, 150, 0));

    // A box around its text.
    const Ref<Node> box = AddUiChild(canvas, "Box", {0, 0}, Vector2(0.5f))->GetNode();
    AddHorizontalGroup(box, Vector2(0.5f), Alignment::MiddleCentre);
    AddContentFitter(box);
    AddUiChild(box, "Inside", {70, 30}, Vector2(0.5f));
    Canvas::LayoutNow();
    EXPECT_EQ(box->Find<Rectangle>()->Extent(), Vector2(70, 30));

    const Ref<Node> sign = AddUiChild(Node::Make("Sign"), "Canvas", {2, 1}, Vector2(0.5f))->GetNode();
    const Ref<Canvas> world = AddOverlayCanvas(sign, 1.0f, 0);
    world->m_mode = Canvas::Mode::World;
    world->m_worldCamera = m_eye;
    EXPECT_EQ(GetCamera(*sign->Find<Rectangle>()), m_eye);
    // The sign is 2 wide around its middle: at 6.5 it spans 5.5 to 7.5 and still counts as seen,
    // at 8.5 it spans 7.5 to 9.5 and no longer does.
    for (const auto& [x, isSeen] :
         {std::pair{0.0f, true}, {6.5f, true}, {-6.5f, true}, {8.5f, false}, {-8.5f, false}}) {
        sign->SetPosition({x, 0, 0});
        EXPECT_EQ(IsOnScreen(*sign->Find<Rectangle>(), *m_eye), isSeen) << x;
    }
}

}  // namespace
}  // namespace torvex

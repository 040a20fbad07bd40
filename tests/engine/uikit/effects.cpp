// Gradients, slices, skew, windows on images, and lines.
#include "caught_log.h"
#include "engine/input/accelerometer.h"
#include "engine/uikit/effects/atlas_blur.h"
#include "engine/uikit/effects/gradient.h"
#include "engine/uikit/effects/image_effects.h"
#include "engine/uikit/screen.h"
#include "engine/uikit/screens/screen_base.h"

namespace torvex {
namespace {

constexpr Box kArea{{0, 0}, {100, 100}};

class UiEffects : public UiTest {
protected:
    static Ref<Node> NodeWith(const std::string& components) {
        return Show("  - {node: It, components: [" + components + "]}")->Child(0);
    }
    // Draws into kArea whatever the node's own rectangle is, then applies the mesh effect by hand.
    // Positions in the tests therefore run from 0 to 100, without a canvas taking part.
    static UiMesh MeshOf(const Ref<Node>& node) {
        UiMesh mesh;
        node->Find<Graphic>()->Draw(mesh, kArea, {});
        if (const Ref<MeshEffect> effect = node->Find<MeshEffect>()) effect->Change(mesh, kArea);
        return mesh;
    }
    // Adds half the length of each triangle's cross product. Overlaps count twice and gaps are
    // missed, so 100 * 100 suggests that a cut mesh still covers its square just once.
    static float AreaOf(const UiMesh& mesh) {
        float area = 0;
        for (size_t i = 0; i < mesh.indices.size(); i += 3) {
            const auto at = [&](size_t k) { return Vector3(mesh.vertices[mesh.indices[i + k]].position, 0); };
            area += Length(Cross(at(1) - at(0), at(2) - at(0))) / 2;
        }
        return area;
    }
};

TEST_F(UiEffects, AGradientCutsAtItsInnerKeys) {
    struct Case {
        const char *name, *keys;
        size_t triangles;
    };
    // A cut runs across the quad's diagonal. The strip at either end then consists of a triangle
    // and a quad, which makes 3 triangles, and a strip between two cuts of two quads, which makes
    // 4. One cut gives 3 + 3 = 6, two give 3 + 4 + 3 = 10. Keys at 0.5 and 0.51 count as one cut.
    for (const Case& c :
         {Case{"only the ends", "", 2},
          {"one cut", "{time: 0.5, colour: white},", 6},
          {"two that are too close", "{time: 0.5, colour: white}, {time: 0.51, colour: white},", 6},
          {"two cuts", "{time: 0.3, colour: white}, {time: 0.6, colour: white},", 10}}) {
        SCOPED_TRACE(c.name);
        const UiMesh mesh =
            MeshOf(NodeWith("{Image: {m_tint: '#FF0000'}}, {VantorGradient: {m_modifyVertices: true, "
                            "m_effectGradient: {colourKeys: "
                            "[{time: 0, colour: '#000000'}, " +
                            std::string(c.keys) + " {time: 1, colour: white}]}}}"));
        EXPECT_EQ(mesh.indices.size(), c.triangles * 3);
        EXPECT_NEAR(AreaOf(mesh), 100 * 100, 0.1f);
        for (const UiVertex& vertex : mesh.vertices) {
            const float x = vertex.position.x;
            EXPECT_EQ(vertex.colour, PackColour(x == 0     ? Colour::kBlack
                                                : x == 100 ? Colour::kRed
                                                           : Colour::kWhite))
                << x;
        }
    }
}

TEST_F(UiEffects, ZoomShowsTheMiddleOfAGradient) {
    const Ref<Node> node = NodeWith("Image, {VantorGradient: {m_gradientType: Vertical}}");
    node->Find<VantorGradient>()->SetZoom(2);
    // A zoom of 2 leaves the middle half of the gradient, from 0.25 to 0.75. From black to white
    // that is 0.25 * 255 = 64 at the bottom and 0.75 * 255 = 191 at the top, rounded.
    for (const UiVertex& vertex : MeshOf(node).vertices)
        EXPECT_EQ(vertex.colour & 0xff, vertex.position.y == 0 ? 64u : 191u);
}

TEST_F(UiEffects, AnImageThatFillsItsPlaceIsCutAndNotStretched) {
    const Ref<Node> node = NodeWith("{Image: {m_cropToFill: true}}");
    const auto sprite = Make<Sprite>();
    sprite->size = {400, 100};
    node->Find<Image>()->SetSprite(Shared<Sprite>(sprite));
    const UiMesh mesh = MeshOf(node);  // in a square
    const auto [low, high] = std::ranges::minmax(mesh.vertices, {}, [](const UiVertex& v) { return v.uv.x; });
    // At the full height of 100 the square has room for 100 of the sprite's 400 across, a quarter.
    // Centred, that is 0.5 - 0.125 to 0.5 + 0.125.
    EXPECT_FLOAT_EQ(low.uv.x, 0.375f);
    EXPECT_FLOAT_EQ(high.uv.x, 0.625f);
    EXPECT_NEAR(AreaOf(mesh), 100 * 100, 0.1f);
}

TEST_F(UiEffects, EachSliceCanBeLeftOutAndTheWholeSkewed) {
    const Ref<Node> node = NodeWith("{VantorImageAdvanced: {m_sprite: plate}}");
    const Ref<VantorImageAdvanced> image = node->Find<VantorImageAdvanced>();
    for (int slice = 0; slice < 9; ++slice) {
        image->SetPolyMaskBit(slice, false);
        const UiMesh mesh = MeshOf(node);
        ASSERT_EQ(mesh.vertices.size(), 8u * 4);
        // Slices are numbered up each column, from left to right. The point lies at 1, 50 or 99 on
        // each axis: slice 5 is column 1, row 2, so (50, 99). With that slice left out, none of
        // the eight other quads may hold it.
        const Vector2 inside = Vector2(slice / 3, slice % 3) * 49.0f + 1.0f;
        for (size_t quad = 0; quad < 8; ++quad)
            EXPECT_FALSE(
                (Box{mesh.vertices[quad * 4].position, mesh.vertices[quad * 4 + 2].position}.Holds(inside)))
                << slice;
        // Put back so that the next pass has a single hole again and still finds eight quads.
        image->SetPolyMaskBit(slice, true);
    }
    EXPECT_FALSE(image->GetPolyMaskBit(9));

    const UiMesh skewed = MeshOf(NodeWith("{VantorImageAdvanced: {m_skewX: 10}}"));
    EXPECT_EQ(skewed.vertices[0].position, Vector2(0, 0));
    EXPECT_EQ(skewed.vertices[2].position, Vector2(110, 100));
}

TEST_F(UiEffects, APatternCanRunOnFromOneImageToTheNext) {
    const Ref<Node> node = NodeWith(
        "{Rectangle: {anchor: centre, pivot: [0, 0], position: [30, 10]}}, "
        "{VantorImageAdvanced: {m_positionAsUV1: true, m_scaleUV1: [0.1, 0.2], m_offsetUV1: [1, 2], "
        "m_skewUV1: 0.5}}");
    // The pattern depends on where the image lies, so the layout has to be done before the mesh is
    // drawn. The 30 and 10 in the sums below count from the centre anchor, not from a corner of
    // the screen.
    Canvas::LayoutNow();
    // v = (100 + 10) * 0.2 + 0.5 - 2, and u = (100 + 30) * 0.1 + 0.5 - 1 + v / 2.
    const UiVertex corner = MeshOf(node).vertices[2];
    EXPECT_EQ(corner.position, Vector2(100, 100));
    ExpectNear({corner.uv1, 0, 0}, {22.75f, 20.5f, 0, 0});
}

TEST_F(UiEffects, ABlurGrowsTheRimAndNamesTheSpritesBounds) {
    // Each float carries two numbers of 12 bits, the first in the remainder by 4096 and the second
    // in the quotient. The largest pair, 4095 * 4096 + 4095 = 16777215, is still a whole number
    // that a float holds exactly. One step is 1/4095, well within the tolerance of 0.001 below.
    const auto unpack = [](float pair) {
        return Vector2(std::fmod(pair, 4096.0f), std::floor(pair / 4096)) / 4095.0f;
    };
    struct Case {
        const char *name, *sprite;
        size_t quads;
    };
    for (const Case& c : {Case{"one quad", "icon_star", 1}, Case{"nine slices", "plate", 9}}) {
        SCOPED_TRACE(c.name);
        const Ref<Node> node = NodeWith(Format("{{Image: {{m_sprite: {0}}}}}, UIAtlasBlur", c.sprite));
        const UiMesh mesh = MeshOf(node);
        ASSERT_EQ(mesh.vertices.size(), c.quads * 6);
        const Vector4 uv = node->Find<Image>()->GetSprite()->uv;
        // Starts inside out, so that the first vertex sets both corners. The blur must then have
        // widened the 100 x 100 by 5.5 on each side.
        Box place{Vector2(1000), Vector2(-1000)};
        for (const UiVertex& vertex : mesh.vertices) {
            place = {glm::min(place.low, vertex.position), glm::max(place.high, vertex.position)};
            EXPECT_EQ(vertex.uv.y, 0.25f);
            ExpectNear({unpack(vertex.uv1.x), unpack(vertex.uv1.y)}, uv, 0.001f);
        }
        ExpectNear({place.low, place.high}, {-5.5f, -5.5f, 105.5f, 105.5f});
    }

    const Ref<UIAtlasBlur> blur = NodeWith("Image, UIAtlasBlur")->Find<UIAtlasBlur>();
    blur->SetBlur(1.5f);
    EXPECT_EQ(blur->Blur(), 1);
}

TEST_F(UiEffects, ParticlesAreSortedWithTheirScreen) {
    const Ref<Node> node = Show(R"(
  - node: Prize
    components: [VantorScreenBase]
    children:
      - node: Sparks
        components: [{Rectangle: {anchor: centre}}, {Canvas: {m_overrideSorting: true, m_order: 3}}, ParticleGraphic,
                     {ParticleSystem: {m_burst: 1, m_space: Local, m_startSpeed: [0, 0], m_startSize: [100, 100], m_startColour: "#FF0000", m_rotationSpread: 0}}]
  - {node: Wall, components: [{Canvas: {m_overrideSorting: true, m_order: 10}}, {Image: {m_tint: "#0000FF"}}]})");
    const auto colourAt = [](int x, int y) {
        const Pixels picture = PictureOfUi(1136, 640, Colour::kBlack);
        return picture.At(x, y)[0] > picture.At(x, y)[2] ? "sparks" : "wall";
    };
    RunFor(0.1);
    EXPECT_STREQ(colourAt(568, 320), "wall");
    // The sparks have a canvas of their own with order 3, under the wall's 10. Raising their
    // screen to 20 has to lift that nested canvas as well.
    node->FindInChildren<VantorScreenBase>()->SetSortingOrder(20);
    EXPECT_STREQ(colourAt(568, 320), "sparks");
    // (45, 45) is 64 from the middle: inside a square of 100, but outside a circle of that width.
    EXPECT_STREQ(colourAt(568 + 45, 320 + 45), "sparks");
    EXPECT_STREQ(colourAt(568 + 55, 320), "wall") << "a spark is 100 units wide";
}

TEST_F(UiEffects, AWindowSlidesOverItsImage) {
    const Shared<Sprite> sprite = Sprite::Of(Make<Texture>(Pixels(200, 100)));
    sprite->uv = {0.5f, 0, 1, 0.5f};  // 100 x 50 in the upper right of an atlas
    struct Case {
        const char *name, *fields;
        float x, tilt;
        Vector4 window;  // left, bottom, right, top in the sprite's pixels
    };
    // A square place takes 50 x 50 of the sprite's 100 x 50, from 25 to 75 across. The default
    // amount shrinks that by a tenth to 45 x 45, hence 27.5 to 72.5 and 2.5 to 47.5. Parallax
    // slides this window to an end of the sprite: 55 to 100 at the right of the screen, 0 to 45
    // when tilted to the left.
    const Case cases[] = {
        {"a crop", "m_mode: Crop", 0, 0, {27.5f, 2.5f, 72.5f, 47.5f}},
        {"a negative amount crops nothing", "m_amount: -10", 0, 0, {25, 0, 75, 50}},
        {"at the right of the screen", "m_mode: Parallax", 568, 0, {55, 2.5f, 100, 47.5f}},
        {"tilted to the left", "m_useGyroscope: true, m_damping: 0", 0, -1, {0, 2.5f, 45, 47.5f}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const Ref<Node> node =
            NodeWith(Format("{{Rectangle: {{anchor: centre, position: [{0}, 0]}}}}, "
                            "{{Image: {{m_sprite: plate}}}}, {{UICropAndParallax: {{{1}}}}}",
                            c.x, c.fields));
        node->Find<Image>()->SetSprite(sprite);
        Accelerometer::Acceleration = {c.tilt, 0, 0};
        RunFor(0.05);
        const UiMesh mesh = MeshOf(node);
        const auto pixelOf = [&](size_t vertex) {
            // Turns atlas coordinates, whose v runs downwards, into the sprite's own pixels with y
            // upwards: (0.5, 0.5) becomes (0, 0) and (1, 0) becomes (100, 50).
            return mesh.vertices[vertex].uv * Vector2(200, -100) + Vector2(-100, 50);
        };
        ExpectNear({pixelOf(0), pixelOf(2)}, c.window);
    }
    Accelerometer::Acceleration = Vector3(0);

    const CaughtLog log;
    EXPECT_EQ(AreaOf(MeshOf(NodeWith("Image, UICropAndParallax"))), 100 * 100);
    EXPECT_EQ(log.errors, 1) << "no sprite";
}

TEST_F(UiEffects, ALineHasAQuadForEachSegmentAndJoint) {
    const UiMesh mesh = MeshOf(NodeWith("{NormalisedLineRenderer: {points: [[0, 0], [0.1, 0], [0.1, 1]]}}"));
    // Two segments and the joint between them. Vertices 8 to 11 are the second segment, so the
    // joint's quad comes before it. A quad begins on the right of its direction, 1 from the line:
    // at y = -1 when going right, at x = 11 when going up.
    ASSERT_EQ(mesh.vertices.size(), 3u * 4);
    ExpectNear({mesh.vertices[0].position, mesh.vertices[2].position}, {0, -1, 10, 1});
    ExpectNear({mesh.vertices[8].position, mesh.vertices[10].position}, {11, 0, 9, 100});
}

TEST_F(UiEffects, LinesTurnTheirPointsAboutAPivot) {
    // The angles are degrees: the offset (2, 0) from the pivot turns to (0, 2), which gives (1,
    // 3).
    const Vector3 turned = NormalisedLineRenderer::RotatePointAroundPivot({3, 1, 0}, {1, 1, 0}, {0, 0, 90});
    EXPECT_LT(glm::distance(turned, Vector3(1, 3, 0)), 1e-5f);
}

TEST_F(UiEffects, AreDrawnSideBySide) {
    const CaughtLog log;
    Show(R"(
  - node: All
    components: [{Grid: {m_cellSize: [300, 240], m_spacing: [48, 48], m_columns: 3, m_alignment: MiddleCentre}}]
    children:
      - node: Gradient
        components:
          - Image: {m_sprite: plate}
          - VantorGradient: {m_modifyVertices: true, m_effectGradient: {colourKeys: [{time: 0, colour: alert}, {time: 0.4, colour: Gold}, {time: 1, colour: XP}]}}
      - {node: Frame, components: [{VantorImageAdvanced: {m_sprite: plate_bone, m_mC: false}}]}
      - {node: Skewed, components: [{VantorImageAdvanced: {m_sprite: plate_bone, m_skewX: 60}}]}
      - {node: Left, components: [{Image: {m_sprite: place_beach_town}}, {UICropAndParallax: {m_mode: Parallax, m_amount: 120}}]}
      - {node: Line, components: [{NormalisedLineRenderer: {Thickness: 8, colour: go, points: [[0, 0], [0.25, 0.7], [0.5, 0.3], [0.75, 1], [1, 0.6]]}}]}
      - {node: Right, components: [{Image: {m_sprite: place_beach_town}}, {UICropAndParallax: {m_mode: Parallax, m_amount: 120}}]}
)");
    // Left and Right have the same fields, so they differ just by their columns in the grid. The
    // test itself checks for errors alone; the looks are for whoever opens the picture.
    RunFor(0.1);
    SavePicture("ui_effects");
    EXPECT_EQ(log.errors, 0);
}

}  // namespace
}  // namespace torvex

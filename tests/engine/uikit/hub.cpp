/*
 * Checks what the UI puts out in three ways: by the colours of single pixels in a picture of the
 * mock hub, by the number and kinds of the batches a screen is split into, and by the time a frame
 * takes. Where DrawUi is called directly, Canvas::LayoutNow comes first, so that the batches
 * belong to the current layout. The timings run only with TORVEX_BENCH set and are printed beside
 * their aims, without a check.
 */
#include "core/files.h"
#include "engine/uikit/label.h"
#include "engine/uikit/picture.h"
#include "engine/uikit/screen.h"

namespace torvex {
namespace {

using UiPictures = UiTest;

std::string ColourAt(const Pixels& picture, int x, int y) {
    const uint8_t* p = picture.At(x, y);
    return Colour{float(p[0]) / 255, float(p[1]) / 255, float(p[2]) / 255, 1}.ToHex();
}

TEST_F(UiPictures, HubLooksAsItWasDrawn) {
    ASSERT_TRUE(Instantiate("MockHub"));
    const Pixels picture = PictureOfUi(1136, 640, *Colour::FromHex("#59544C"));
    // Written before the colours are compared, so the picture is there to look at when one of them
    // is off.
    EXPECT_TRUE(WritePng(TORVEX_BUILD "/pictures/hub.png", picture));

    struct Case {
        const char* name;
        int x, y;  // from the upper left corner
        const char* colour;
    };
    const Case cases[] = {
        {"face of the go button", 1000, 520, "#D8FF2E"},
        {"its edge below", 900, 613, "#9BBF00"},
        {"beside its rake", 1108, 600, "#2E2B25"},
        {"letter on it", 820, 556, "#16140F"},
        {"the level's ring is full on the right", 94, 50, "#D8FF2E"},
        {"and empty on the left", 26, 40, "#16140F"},
        {"a tile", 40, 530, "#F3EFE6"},
        {"its badge", 235, 508, "#FF5A36"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto found = Colour::FromHex(ColourAt(picture, c.x, c.y)), wanted = Colour::FromHex(c.colour);
        // Goes through the channels by pointers to members. 0.03 allows for about 7 steps of 255.
        for (const auto channel : {&Colour::r, &Colour::g, &Colour::b})
            EXPECT_NEAR((*found).*channel, (*wanted).*channel, 0.03f) << ColourAt(picture, c.x, c.y);
    }
}

TEST_F(UiPictures, FewBatchesDrawAScreen) {
    ASSERT_TRUE(Instantiate("MockHub"));
    Canvas::LayoutNow();
    size_t batches = 0;
    for (const UiDrawing* drawing : DrawUi()) batches += drawing->runs.size();
    EXPECT_LE(batches, 12u);
}

// Graphics of one kind share a draw call, unless that would put one over what covers it.
TEST_F(UiPictures, BatchesKeepTheOrderOfWhatOverlaps) {
    const auto box = [](int x, const char* more) {
        return Format("{{Rectangle: {{anchor: top-left, position: [{0}, 0], size: [100, 100]}}}}, {1}", x,
                      more);
    };
    const char *const card = "{Image: {m_sprite: icon_cash}}", *const text = "{Label: {m_text: A}}",
                      *const plain = "{Image: {}}";
    struct Case {
        const char* name;
        std::vector<std::pair<int, const char*>> graphics;
        std::vector<uint8_t> kinds;
    };
    using enum UiBatch::Kind;
    // Cards at 0 and 200 share a batch, since the second covers nothing drawn in between. In the
    // second case all three graphics lie at 0: the last card must stay over the text, so it can't
    // join the first and a third batch begins.
    const Case cases[] = {
        {"two cards with a text each", {{0, card}, {0, text}, {200, card}, {200, text}}, {Pictures, Glyphs}},
        {"a card over a text", {{0, card}, {0, text}, {0, card}}, {Pictures, Glyphs, Pictures}},
        {"plain boxes under cards", {{0, plain}, {0, card}, {200, plain}, {200, card}}, {Colours, Pictures}},
        {"at the same place", {{0, plain}, {0, text}, {0, plain}}, {Colours, Glyphs, Colours}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        std::string nodes;
        for (const auto& [x, graphic] : c.graphics)
            nodes += "  - {node: It, components: [" + box(x, graphic) + "]}\n";
        UiTest::Show(nodes);
        Canvas::LayoutNow();
        std::vector<uint8_t> kinds;
        for (const UiDrawing* drawing : DrawUi())
            for (const UiBatch& batch : drawing->runs) kinds.push_back(batch.kinds);
        EXPECT_EQ(kinds, c.kinds);
        // The batches are gathered from everything in the scene, so the graphics of this case have
        // to be gone before the next is drawn.
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        App::RunFrame();
    }
}

// Milliseconds a frame, the mean of many.
template <class Change>
double Measure(const Change& change) {
    constexpr int kFrames = 500;
    const Stopwatch time;
    for (int i = 0; i < kFrames; ++i) {
        change(i);
        Canvas::LayoutNow();
        DrawUi();
    }
    return time.Seconds() * 1000 / kFrames;
}

TEST_F(UiPictures, Benchmark) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    const Ref<Node> hub = Instantiate("MockHub");
    const Ref<Label> cash = hub->FindNode("Wallet/Cash/Number")->Find<Label>();
    // A first round whose result is dropped, so that work done once after loading doesn't weigh on
    // the mean.
    Measure([](int) {});
    std::printf("hub that stands still             %.3f ms (aim: 0.1)\n", Measure([](int) {}));
    std::printf("hub with another number a frame   %.3f ms (aim: 0.3)\n",
                Measure([&](int i) { cash->SetText(Format("{0:#,##0}", 248300 + i)); }));

    // Hidden, as Measure lays out and draws the whole scene and would otherwise count the hub in
    // with the gallery.
    hub->SetActive(false);
    const Ref<Node> gallery = Instantiate("Gallery");
    Measure([](int) {});
    std::printf("gallery with its list of 200 rows %.3f ms\n", Measure([](int) {}));
    gallery->SetActive(false);

    std::string text;
    while (text.size() < 1000) text += "The road belongs to the player. ";
    text.resize(1000);
    TextLayout layout;
    std::printf("1,000 characters laid out         %.3f ms (aim: 1)\n", Measure([&](int i) {
                    // Changes the first letter from A to Z and round again, so that no pass gets
                    // the text of the one before. The figure also holds the layout and drawing of
                    // the scene, where hub and gallery are hidden by now.
                    text[0] = static_cast<char>('A' + i % 26);
                    layout.Shape(text, {Resources::Load<Font>("text"), 22, 1, false});
                    layout.Break(600, TextLayout::Fit::Wrap);
                }));
}

}  // namespace
}  // namespace torvex

/*
 * Lays out text and checks the outcome against known lines, sizes, glyphs and pixels. The first
 * tests shape and break a TextLayout directly. The later ones build nodes from YAML with Show,
 * take the label out and read its layout, its mesh or a picture of the screen. The language, the
 * source of translations and the name of the Japanese font are shared beyond a single label, so
 * the tests that change them put them back before they end.
 */
#include "content_folder.h"
#include "core/time_text.h"
#include "engine/uikit/label.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screen.h"
#include "engine/uikit/widgets/vantor_text.h"

namespace torvex {
namespace {

using Fit = TextLayout::Fit;

TextLayout Set(const std::string& text, float size, float width, Fit fit, bool isRich = false) {
    TextLayout layout;
    // Shaping has to come first, because Break divides the shaped characters into lines of the
    // given width.
    layout.Shape(text, {Resources::Load<Font>("text"), size, 1, isRich});
    layout.Break(width, fit);
    return layout;
}

// "first line|second line"
std::string Lines(const TextLayout& layout) {
    std::string all;
    for (const TextLayout::Line& line : layout.Lines()) {
        // The bar goes in front of a line, not behind it, so an empty line in the middle shows as
        // two bars: "One", nothing, "Two" becomes "One||Two".
        if (!all.empty()) all += '|';
        // A line holds indices into the characters of the whole layout, and endCharacter is one
        // past its last.
        for (int i = line.firstCharacter; i < line.endCharacter; ++i) {
            const uint32_t code = layout.Characters()[static_cast<size_t>(i)].codePoint;
            // One sign per character keeps the expected strings plain ASCII: U+FFFD, which stands
            // for bytes that can't be decoded, becomes #, and other characters from 128 up become
            // *.
            all += code < 128 ? std::string(1, static_cast<char>(code)) : code == 0xfffd ? "#" : "*";
        }
    }
    return all;
}

TEST(UiText, BreaksIntoLines) {
    struct Case {
        const char* name;
        const char* text;
        float width;
        Fit fit;
        const char* lines;
    };
    // A space at a break stays at the end of the upper line. At size 22 five signs of full width
    // take 110 of the 111 units, but the full stop may not begin a line, so the fifth sign goes
    // down with it: four and two. Dots aren't characters of the text, so they don't show in "Turn
    // th". Among the broken bytes, \xff and the \xc3 without its second byte give one sign each,
    // the bracket survives, and the unfinished \xf0\x9f gives a single sign.
    const Case cases[] = {
        {"all on one", "Turn the phone", 500, Fit::Wrap, "Turn the phone"},
        {"between words", "Turn the phone like a wheel", 150, Fit::Wrap, "Turn the |phone like a |wheel"},
        {"where it is told", "One\n\nTwo", 500, Fit::Wrap, "One||Two"},
        {"a long word is cut", "Geschwindigkeitsbegrenzung", 100, Fit::Wrap, "Geschwi|ndigkeits|begrenz|ung"},
        {"Japanese between signs, never before a full stop", "一二三四五。", 111, Fit::Wrap, "****|**"},
        {"one line may run over", "Turn the phone", 50, Fit::Overflow, "Turn the phone"},
        {"or be cut", "Turn the phone", 50, Fit::Truncate, "Turn"},
        {"or end in dots", "Turn the phone", 100, Fit::Ellipsis, "Turn th"},
        {"what fits has no dots", "Turn", 100, Fit::Ellipsis, "Turn"},
        {"too narrow even for dots", "Turn", 1, Fit::Ellipsis, ""},
        {"broken bytes show as signs", "a\xff\xc3(\xf0\x9f", 500, Fit::Wrap, "a##(#"},
        {"nothing", "", 100, Fit::Wrap, ""},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(Lines(Set(c.text, 22, c.width, c.fit)), c.lines);
    }
}

TEST(UiText, KnowsWhereEachCharacterStands) {
    const TextLayout layout = Set("Ñandú 18,500", 22, 1000, Fit::Wrap);
    // Characters are counted, not bytes: Ñ and ú take two bytes each in UTF-8, so the text has 14
    // bytes but 12 characters.
    ASSERT_EQ(layout.Characters().size(), 12u);
    // The right edge of the character before; the next one has to begin there, and the last edge
    // is the width of the whole text.
    float right = 0;
    for (const auto& character : layout.Characters()) {
        EXPECT_NEAR(character.x, right, 0.01f);
        EXPECT_GT(character.width, 0);
        right = character.x + character.width;
    }
    EXPECT_NEAR(layout.Size().x, right, 0.01f);
    // A single line is 1.3 times the font size high, here 28.6.
    EXPECT_FLOAT_EQ(layout.Size().y, 22 * 1.3f);
    // Figures are equally wide, so counters don't jitter.
    EXPECT_FLOAT_EQ(Set("111,111", 22, 1000, Fit::Wrap).Size().x,
                    Set("888,888", 22, 1000, Fit::Wrap).Size().x);
}

TEST(UiText, ReadsMarksOfRichTexts) {
    // Known marks vanish from the characters, while <tag> and a lone < stay as text. Glyphs 0 to 3
    // are therefore a, b, c and d, and glyph 4 comes after the last closing mark, so it must have
    // no colour of its own.
    const TextLayout layout =
        Set("a<b>b</b><color=#ff0000>c</color><size=44>d</size> <tag> 1<2", 22, 1000, Fit::Wrap, true);
    EXPECT_EQ(Lines(layout), "abcd <tag> 1<2");
    const auto& glyphs = layout.Glyphs();
    EXPECT_NE(glyphs[1].face, glyphs[0].face);
    EXPECT_EQ(glyphs[2].colour, Colour::kRed);
    EXPECT_EQ(glyphs[3].size, 44);
    EXPECT_FALSE(glyphs[4].colour);
}

using UiLabels = UiTest;

TEST_F(UiLabels, ShrinkBeforeTheyWrap) {
    const Ref<Node> screen = Show(R"(
  - node: A
    components: [{Rectangle: {anchor: [0, 0, 0, 0], size: [120, 30]}}, {Label: {m_text: Zurücksetzen, m_minSize: 14}}])");
    Canvas::LayoutNow();
    const Ref<Label> label = screen->FindNode("A")->Find<Label>();
    ASSERT_EQ(label->Layout().Lines().size(), 1u);
    EXPECT_LT(label->Layout().Glyphs()[0].size, 22);
    EXPECT_GT(label->Layout().Glyphs()[0].size, 14);
    // The layout is read without another LayoutNow, so it has to follow the new text by itself.
    // The short word fits at 22 again, which shows that the smaller size isn't kept.
    label->SetText("Los");
    EXPECT_EQ(label->Layout().Glyphs()[0].size, 22);
}

TEST_F(UiLabels, MakeRoomInARow) {
    const Ref<Node> screen = Show(R"(
  - node: Row
    components: [{Rectangle: {anchor: [0, 0, 0, 0], pivot: [0, 0]}}, Row, FitToContent]
    children:
      - {node: Number, components: [{Label: {m_text: "9", m_font: number}}]}
      - {node: Icon, components: [{Rectangle: {size: [20, 20]}}]})");
    Canvas::LayoutNow();
    const float before = PlaceOf("Row/Icon").x;
    // The row starts at 0 and the icon stands right behind the number, so its left edge equals the
    // number's width. Figures are equally wide, hence two of them double it.
    screen->FindNode("Row/Number")->Find<Label>()->SetText("99");
    Canvas::LayoutNow();
    EXPECT_NEAR(PlaceOf("Row/Icon").x, before * 2, 0.1f);
}

TEST_F(UiLabels, EndInDotsInsideTheirPlace) {
    struct Case {
        const char* name;
        const char* fields;
        float width;
        size_t dots;  // glyphs behind the last letter
    };
    const Case cases[] = {{"a line that fits", "m_overflow: Ellipsis", 400, 0},
                          {"three full stops", "m_overflow: Ellipsis", 120, 3},
                          {"one sign", "m_overflow: Ellipsis, m_useUnicode: true", 120, 1},
                          {"only cut", "m_overflow: Truncate", 120, 0},
                          {"no room even for the dots", "m_overflow: Ellipsis", 8, 0}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const Ref<VantorText> label =
            Show(Format("  - node: A\n    components:\n      - Rectangle: {{anchor: [0, 0, 0, 0], size: "
                        "[{0}, 30]}}\n"
                        "      - VantorText: {{m_text: Lighthouse Run at night, {1}}}",
                        c.width, c.fields))
                ->FindInChildren<VantorText>();
        const TextLayout& layout = label->Layout();
        // Dots belong to no character of the text, so their glyphs carry the index one past the
        // last character.
        const auto isDot = [&](const auto& glyph) {
            return glyph.character == std::ssize(layout.Characters());
        };
        EXPECT_EQ(static_cast<size_t>(std::count_if(layout.Glyphs().begin(), layout.Glyphs().end(), isDot)),
                  c.dots);
        EXPECT_LE(layout.Size().x, c.width + 2.1f);  // the kerning counts also without dots
        // At a width of 8 neither letters nor dots remain; the other widths keep some letters.
        EXPECT_EQ(layout.Characters().empty(), c.width < 10);
    }
}

TEST_F(UiLabels, KeepLargeNumbersLargeInLargeWindows) {
    const Ref<Label> label =
        Show("  - {node: Level, components: [{Label: {m_text: 17, m_font: number, m_size: 190}}]}")
            ->FindInChildren<Label>();
    // Measures the box around the drawn vertices in units, not pixels, so the results at different
    // scales can be compared.
    const auto extentAt = [&](float pixelsPerUnit) {
        UiMesh mesh;
        label->Draw(mesh, {{0, 0}, {400, 200}}, {pixelsPerUnit});
        // Both corners start outside the 400 by 200 place, on the wrong side, so the first vertex
        // replaces them.
        Vector2 low(1000), high(-1000);
        for (const UiVertex& vertex : mesh.vertices)
            low = glm::min(low, vertex.position), high = glm::max(high, vertex.position);
        return high - low;
    };
    const Vector2 usual = extentAt(1);
    for (const float pixelsPerUnit : {1.7f, 3.4f, 4.5f})
        EXPECT_LT(glm::length(extentAt(pixelsPerUnit) - usual), 3) << pixelsPerUnit;
}

TEST_F(UiLabels, ThatAreTooLongLeaveTheirSurroundingsClear) {
    Show(R"(
  - node: Plate
    components: [{Rectangle: {anchor: [0.5, 0.5, 0.5, 0.5], size: [400, 60]}}, {Image: {m_tint: "#16140F"}}]
    children:
      - {node: Name, components: [{VantorText: {m_text: Lighthouse Run at night in the rain, m_size: 34, m_overflow: Ellipsis}}]})");
    SavePicture("text_ellipsis");
    const Pixels picture = PictureOfUi(1136, 640, {0, 0, 0, 1});
    // The plate is 400 wide in the middle of 1136, so it ends at 768. Its own colour is far below
    // 128, so just the text counts as bright: it must come close to that edge without crossing it.
    int right = 0;  // of the last bright pixel
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x)
            if (picture.At(x, y)[0] > 128) right = std::max(right, x);
    EXPECT_GT(right, 730);
    EXPECT_LT(right, 768);
}

TEST_F(UiLabels, ShowTheirKeysWhenNothingTranslatesThem) {
    using Key = LocalisationKeys;
    const Ref<VantorText> label =
        Show("  - {node: A, components: [VantorText]}")->FindInChildren<VantorText>();
    VantorText::SetLocalisationSystem(nullptr);
    label->SetLocalisationKey(Key::BUTTON_YES);
    EXPECT_EQ(label->GetText(), "BUTTON_YES");
    EXPECT_EQ(VantorText::Localise(Key::VS, "Ada"), "VS");

    VantorText::SetLocalisationSystem([](Key) -> const std::string& {
        // The function returns a reference, so the text must outlive the call; a plain local would
        // be gone by then.
        static const std::string text = "{0} against {1}";
        return text;
    });
    EXPECT_EQ(VantorText::Localise(Key::VS, "Ada", "Bo"), "Ada against Bo");
    // With an argument too few the pattern stays whole, rather than being filled in half.
    EXPECT_EQ(VantorText::Localise(Key::VS, "Ada"), "{0} against {1}");
    VantorText::SetLocalisationSystem(&Localise);
}

TEST_F(UiLabels, TakeMissingLettersFromTheFontOfTheLanguage) {
    const Ref<Label> label =
        Show("  - {node: A, components: [Rectangle, {Label: {m_font: number, m_text: AЖ}}]}")
            ->FindInChildren<Label>();
    const auto faces = [&] {
        return std::pair(label->Layout().Glyphs()[0].face, label->Layout().Glyphs()[1].face);
    };
    const auto usual = faces();
    // A reference into the shared settings: the exchange takes effect there at once, and the last
    // line of the test undoes it.
    std::string& name = LocalizationSettings::Get().m_japaneseFontName;
    const std::string before = std::exchange(name, "Inter-SemiBold.otf");
    {
        const ContentFolder japanese(TORVEX_SOURCE "/tests/assets/japanese");
        Languages::SwitchTo("JA");
    }
    // A is in the number font and keeps its face; Ж is not, and follows the language.
    EXPECT_EQ(faces().first, usual.first);
    EXPECT_EQ(faces().second, FontFace::Load(name).get());
    Languages::SwitchTo("EN");
    EXPECT_EQ(faces(), usual);
    name = before;
}

TEST_F(UiLabels, ShowAMisspeltKeyInMagenta) {
    const Ref<VantorText> label =
        Show("  - {node: A, components: [VantorText]}")->FindInChildren<VantorText>();
    label->SetCustomKey("BUTTON_YES");
    EXPECT_EQ(label->GetText(), "Yes");
    // An unknown key shows itself as the text, tinted in opaque magenta so that it stands out.
    label->SetCustomKey("BUTTON_YSE");
    EXPECT_EQ(label->GetText(), "BUTTON_YSE");
    EXPECT_EQ(label->Tint(), (Colour{1, 0, 1, 1}));
}

TEST_F(UiLabels, FollowThePlayersLanguage) {
    const Ref<VantorText> yes =
        Show("  - {node: Yes, components: [VantorText]}")->FindNode("Yes")->Find<VantorText>();
    yes->SetLocalisationKey(LocalisationKeys::BUTTON_YES);
    EXPECT_EQ(yes->GetText(), "Yes");
    // The key isn't set again: the label and the short form of a time span both have to follow the
    // switch by themselves.
    Languages::SwitchTo("DE");
    EXPECT_EQ(yes->GetText(), "Ja");
    EXPECT_EQ(ToShortString(SingleDay + SingleDay), "02T 00s");
    Languages::SwitchTo("EN");
    EXPECT_EQ(yes->GetText(), "Yes");
    EXPECT_EQ(ToShortString(SingleDay + SingleDay), "02d 00s");
}

}  // namespace
}  // namespace torvex

/*
 * Shows a changing number without laying out text each time. The prefix, the suffix and each
 * character a number can contain are laid out once as runs; SetValue only rewrites the characters,
 * and measuring and drawing string the runs together. Changed fields drop the runs, and the next
 * measuring or drawing builds them again.
 */
#include "engine/uikit/widgets/text_float.h"

#include "core/text.h"

namespace torvex {
namespace {

// Holds each character that the fixed-point format in UpdateChars can produce. The position in it
// is also the index into m_characters, so a character missing here would have no run.
constexpr std::string_view kCharacters = "0123456789.-";

}  // namespace

DESCRIBE(Fonts, DataAsset) { FIELDS(DefaultFont, DefaultFontSize); }
DESCRIBE(TextFloat, Label) {
    FIELDS(MaxIntegerChars, FractionalChars, PrefixText, SuffixText);
    OPERATIONS(SetValue);
}

const Fonts& Fonts::GetInstance() {
    static const Shared<Fonts> instance = [] {
        const Shared<Fonts> loaded = Resources::Load<Fonts>(ResourceName);
        if (!loaded) Debug::LogWarning("Failed to load resource {0}", Quote(ResourceName));
        // An empty asset replaces a missing one, so callers get a valid reference. The result is
        // kept, so neither the load nor the warning is repeated.
        return loaded ? loaded : Make<Fonts>();
    }();
    return *instance;
}

Ref<TextFloat> TextFloat::Create(const Ref<Node>& node, int integerChars, int fractionalChars,
                                 std::optional<float> size, Alignment alignment, const Colour& colour) {
    const Ref<TextFloat> label = node->Add<TextFloat>();
    label->MaxIntegerChars = integerChars;
    label->FractionalChars = fractionalChars;
    label->m_font = Fonts::GetInstance().DefaultFont;
    label->m_size = size.value_or(static_cast<float>(Fonts::GetInstance().DefaultFontSize));
    label->m_alignment = alignment;
    label->m_tint = colour;
    // The fields were written directly, so the label has to be told to drop its runs and redraw.
    label->OnFieldsWritten();
    return label;
}

void TextFloat::SetText(std::string) {
    Debug::LogError({Topic::UI, this},
                    "No, we're not a normal UI.Text object - call SetValue() to set the value to display");
}

void TextFloat::OnFieldsWritten() {
    m_hasRuns = false;
    Redraw();
}

void TextFloat::SetValue(float value) {
    if (value == m_value) return;
    m_value = value;
    UpdateChars();
    Redraw();
}

void TextFloat::UpdateChars() {
    // At least one decimal guarantees the point that the overflow check below searches for. The
    // format has two digits: 2 decimals give F02, and 12 give F12.
    const int decimals = std::clamp(FractionalChars, 1, 16);
    const char format[] = {'F', static_cast<char>('0' + decimals / 10),
                           static_cast<char>('0' + decimals % 10)};
    m_chars.Clear();
    // Infinity and NaN are shown as 0, since their text has neither a point nor runs to draw it
    // with.
    m_chars.Append(std::isfinite(m_value) ? m_value : 0, {format, std::size(format)});

    const int sign = m_chars[0] == '-' ? 1 : 0;
    // Counts the integer digits over the limit, without the sign. For -12345.6 with a limit of 3,
    // the point is at 6, so 6 - 1 - 3 = 2 digits are cut from the front and -345.6 is shown.
    const int excess = m_chars.IndexOf('.') - sign - std::max(MaxIntegerChars, 1);
    if (excess <= 0) return;
    Debug::LogWarning({Topic::UI, this}, "Overflowed MaxIntegerChars of {0}: {1}", MaxIntegerChars,
                      m_chars.View());
    const std::string rest(m_chars.View().substr(static_cast<size_t>(sign + excess)));
    m_chars.Clear();
    if (sign) m_chars.Append('-');
    m_chars.Append(rest);
}

// The runs name their glyphs and hold no place in the glyph atlas, so they outlive its rebuilds.
void TextFloat::RebuildVerts() {
    if (std::exchange(m_hasRuns, true)) return;
    TextLayout layout;
    const auto layOut = [&](std::string_view text) {
        layout.Shape(text, {m_font.Get(), m_size, m_lineSpacing, false});
        layout.Break(0, TextLayout::Fit::Overflow);
        const auto& characters = layout.Characters();
        // The width is the right edge of the last character, or 0 for an empty prefix or suffix.
        return Run{layout.Glyphs(), characters.empty() ? 0 : characters.back().x + characters.back().width};
    };
    m_prefix = layOut(PrefixText);
    m_suffix = layOut(SuffixText);
    for (size_t i = 0; i < kCharacters.size(); ++i) m_characters[i] = layOut(kCharacters.substr(i, 1));
    // Read after the last Shape, as both values come from the line just laid out.
    m_lineHeight = layout.LineHeight();
    m_baseline = layout.Baseline();
    // SetValue returns early for the value already held, so a label may get here with no
    // characters yet.
    if (m_chars.Length == 0) UpdateChars();
}

template <class Visit>
void TextFloat::ForEachRun(const Visit& visit) const {
    visit(m_prefix);
    for (const char character : m_chars.View()) visit(m_characters[kCharacters.find(character)]);
    visit(m_suffix);
}

float TextFloat::Width() const {
    float width = 0;
    ForEachRun([&](const Run& run) { width += run.width; });
    return width;
}

Vector2 TextFloat::PreferredSize(const Vector2&) {
    RebuildVerts();
    return {Width(), m_lineHeight};
}

void TextFloat::Draw(UiMesh& mesh, const Box& area, const UiPixels& pixels) {
    const Vector2 size = PreferredSize(area.Size());
    // The alignment shares out the free space: text 40 wide in an area of 100 starts 30 in at a
    // fraction of 0.5. Text larger than its area makes the space negative and sticks out. The last
    // term moves the pen from the bottom of the line to its baseline.
    Vector2 pen = area.low + (area.Size() - size) * FractionOf(m_alignment) + Vector2(0, size.y - m_baseline);
    const uint32_t colour = PackColour(m_tint);
    ForEachRun([&](const Run& run) {
        for (const TextLayout::Glyph& glyph : run.glyphs)
            DrawGlyph(mesh, glyph, pen + glyph.place, pixels, colour);
        pen.x += run.width;
    });
}

}  // namespace torvex

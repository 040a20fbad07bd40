// A label for a number that changes often. Its glyphs are laid out once; a new value only picks among them.
#pragma once

#include "core/char_array_builder.h"
#include "engine/uikit/label.h"

namespace torvex {

// The font and size of labels that are made in code.
class Fonts : public DataAsset {
    REGISTERED(Fonts)
public:
    static constexpr const char* ResourceName = "Fonts";
    static const Fonts& GetInstance();  // an empty one when the resource is missing

    Asset<Font> DefaultFont;
    int DefaultFontSize = 20;
};

class TextFloat : public Label {
    REGISTERED(TextFloat)
public:
    // In the default font; without a size, in the default size.
    static Ref<TextFloat> Create(const Ref<Node>& node, int integerChars, int fractionalChars,
                                 std::optional<float> size = {}, Alignment alignment = Alignment::MiddleLeft,
                                 const Colour& colour = Colour::kWhite);

    void SetValue(float value);
    std::string_view Chars() const { return m_chars.View(); }  // what it shows between prefix and suffix
    void SetText(std::string text) override;                   // refused

    void OnFieldsWritten() override;
    Vector2 PreferredSize(const Vector2& extent) override;
    void Draw(UiMesh& mesh, const Box& area, const UiPixels& pixels) override;

private:
    // A laid-out piece of text.
    struct Run {
        std::vector<TextLayout::Glyph> glyphs;
        float width = 0;
    };
    void UpdateChars();
    void RebuildVerts();
    template <class Visit>
    void ForEachRun(const Visit& visit) const;
    float Width() const;

    int MaxIntegerChars = 5;  // more digits than this are cut off at the left
    int FractionalChars = 3;  // at least 1
    std::string PrefixText, SuffixText;

    float m_value = 0;
    CharArrayBuilder m_chars{64};  // the longest number with its most decimals
    bool m_hasRuns = false;
    Run m_prefix, m_suffix;
    std::array<Run, 12> m_characters;  // the digits, the point and the minus
    float m_lineHeight = 0, m_baseline = 0;
};

}  // namespace torvex

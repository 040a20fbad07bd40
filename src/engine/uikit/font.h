// Fonts by role: content/fonts names the files, which are among the system's fonts.
#pragma once

#include "core/curve.h"
#include "engine/resource/resources.h"

struct hb_font_t;
struct FT_FaceRec_;

namespace torvex {

// One font file, read once.
class FontFace {
public:
    // None, with one line in the log, when the file is missing or broken.
    static std::shared_ptr<FontFace> Load(const std::string& file);

    FontFace() = default;
    FontFace(const FontFace&) = delete;
    ~FontFace();

    hb_font_t* shaper = nullptr;  // gives lengths in units of the font
    FT_FaceRec_* drawer = nullptr;
    float unitsPerSize = 1000;
    float ascent = 0.8f, descent = 0.2f;  // of size 1

    bool Has(uint32_t codePoint) const;
    const std::string& Bytes() const { return m_bytes; }  // of the file

private:
    std::string m_bytes;
};

class Font : public DataAsset {
    REGISTERED(Font)
public:
    static constexpr std::string_view kFolder = "fonts";
    static Shared<Font> FromFile(const std::string& path);

    std::vector<std::string> files;  // later ones help out with characters that the first lacks
    std::vector<float> weights;      // how much bolder each file is drawn than it is, as a share of the size
    Curve tracking;                  // by size: space between letters, as a share of the size
    float line = 1.3f;               // height of a line, as a share of the size
    std::vector<std::string> features{"tnum"};
    std::string bold;  // another font, for <b>

    // The first face that has the character; the first of all when none has. The language's own font comes second.
    const FontFace* FaceFor(uint32_t codePoint) const;
    float WeightOf(const FontFace& face) const;
    const FontFace* MainFace() const;
    Shared<Font> Bold() const;

private:
    const FontFace* Face(size_t index) const;
    mutable std::vector<std::shared_ptr<FontFace>> m_faces;  // one for each file that was needed so far
};

}  // namespace torvex

// Tints the graphic beside it with a colour gradient.
#pragma once

#include "engine/uikit/graphic.h"

namespace torvex {

// Keys are in the order of their times, from 0 to 1.
struct Gradient {
    REGISTERED_VALUE(Gradient)
    struct ColourKey {
        REGISTERED_VALUE(ColourKey)
        float time = 0;
        Colour colour;  // its alpha doesn't count
    };
    struct AlphaKey {
        REGISTERED_VALUE(AlphaKey)
        float time = 0, alpha = 1;
    };
    std::vector<ColourKey> colourKeys{{0, Colour::kBlack}, {1, Colour::kWhite}};
    std::vector<AlphaKey> alphaKeys;  // opaque without any

    Colour Evaluate(float time) const;
};

class VantorGradient : public MeshEffect {
    REGISTERED(VantorGradient)
public:
    NESTED_ENUM(Type, int32_t, Horizontal, Vertical)
    NESTED_ENUM(Blend, int32_t, Override, Add, Multiply)
    static constexpr float kMinDistanceBetweenStops = 2;

    void SetEffectGradient(Gradient gradient);
    void SetGradientType(Type type);
    void SetBlendMode(Blend mode);
    void SetModifyVertices(bool cuts);
    float Offset() const { return m_offset; }
    void SetOffset(float offset);  // -1 to 1
    float Zoom() const { return m_zoom; }
    void SetZoom(float zoom);  // 0.1 to 10; 2 shows the gradient's middle half

    void Change(UiMesh& mesh, const Box& area) override;

private:
    int Axis() const { return m_gradientType == Type::Horizontal ? 0 : 1; }
    float StartTime() const;  // of the gradient, at the graphic's left or lower edge
    std::vector<float> FindStops(float min, float size) const;
    void SplitTrianglesAtGradientStops(UiMesh& mesh, const std::vector<float>& stops) const;
    UiVertex CreateSplitVertex(const UiVertex& a, const UiVertex& b, float stop) const;
    Colour BlendColor(const Colour& vertex, const Colour& gradient) const;

    Type m_gradientType = Type::Horizontal;
    Blend m_blendMode = Blend::Multiply;
    bool m_modifyVertices =
        false;  // cuts the triangles at the keys, so that inner keys show; new vertices are white
    float m_offset = 0, m_zoom = 1;
    Gradient m_effectGradient;
};

}  // namespace torvex

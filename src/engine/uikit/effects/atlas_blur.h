// Softens one sprite, or a text, without its neighbours in the atlas.
#pragma once

#include "engine/uikit/graphic.h"

namespace torvex {

class UIAtlasBlur : public MeshEffect {
    REGISTERED(UIAtlasBlur)
public:
    static constexpr const char* shaderName = "UIAtlasBlur";
    static constexpr int KernelSize = 12;  // units that a point is spread over at full blur

    float Blur() const { return m_Blur; }
    void SetBlur(float blur);  // 0 to 1
    void Change(UiMesh& mesh, const Box& area) override;

private:
    float m_Blur = 0.25f;
    Shared<Material> m_material;
};

}  // namespace torvex

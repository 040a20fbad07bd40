// Reflection probes.
#pragma once

#include "engine/render/camera.h"

namespace torvex {

// Takes six faces from where its node stands. Each mip level of the cube shows them more blurred. They hold light as
// the camera exposed it; with plain shaders, colours that are ready for the screen.
class ReflectionProbe : public Component {
    REGISTERED(ReflectionProbe)
public:
    std::vector<std::string> m_hiddenLayers;
    float m_far = 400;  // metres

    // Probes are drawn ahead, one face a frame, and again when the quality level has changed. This draws what is missing.
    const Shared<RenderTexture>& Cube();
    void OnEnable() override;
    void OnDisable() override;

private:
    static void DrawAhead();
    bool IsDrawn() const;
    void DrawNextFace();

    Shared<RenderTexture> m_cube;
    int m_quality = -1;  // that it is drawn with
    int m_facesDrawn = 0;
};

}  // namespace torvex

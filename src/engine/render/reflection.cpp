#include "engine/render/reflection.h"

#include "engine/object/layers.h"
#include "engine/render/quality.h"

namespace torvex {
namespace {

// Where the middle of each face lies, and its upper edge: cubes are read upside down.
constexpr Vector3 kFaces[6][2] = {{{1, 0, 0}, {0, -1, 0}}, {{-1, 0, 0}, {0, -1, 0}}, {{0, 1, 0}, {0, 0, -1}},
                                  {{0, -1, 0}, {0, 0, 1}}, {{0, 0, -1}, {0, -1, 0}}, {{0, 0, 1}, {0, -1, 0}}};

}  // namespace

DESCRIBE(ReflectionProbe, Component) { FIELDS(m_hiddenLayers, m_far); }

const Shared<RenderTexture>& ReflectionProbe::Cube() {
    if (!IsDrawn()) Draw();
    return m_cube;
}
bool ReflectionProbe::IsDrawn() const { return m_quality == Quality::Level(); }

void ReflectionProbe::Draw() {
    m_quality = Quality::Level();
    const int pixels = Quality::Current().mirrorPixels;
    if (!m_cube)
        m_cube = Make<RenderTexture>(
            pixels, pixels, RenderTexture::Form{.hasMipLevels = true, .isCube = true, .holdsLight = true});

    const Ref<Node> eye = Node::Make("Eye", GetNode());
    const Ref<Camera> camera = eye->Add<Camera>();
    camera->SetEnabled(false);
    camera->m_target = m_cube;
    camera->m_fieldOfView = 90;
    camera->m_far = m_far;
    camera->m_hasEffects = camera->m_hasShadows = false;
    for (const std::string& layer : m_hiddenLayers) camera->RemoveFromCullingMask(Layers::Mask({layer}));
    for (int face = 0; face < 6; ++face) {
        eye->SetRotation(LookRotation(kFaces[face][0], kFaces[face][1]));
        camera->m_face = face;
        camera->DrawOnce();
    }
    m_cube->GenerateMips();
    DestroyNow(eye);
}

}  // namespace torvex

/*
 * Draws what surrounds a node into the six faces of a cube. DrawAhead spreads the work, at most
 * one face of one probe each time it runs, while Cube draws all that is lacking before it returns.
 * Both go through DrawNextFace, which starts over when the quality level has changed.
 */
#include "engine/render/reflection.h"

#include "engine/app/app.h"
#include "engine/object/layers.h"
#include "engine/render/gpu.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"

namespace torvex {
namespace {

// Where the middle of each face lies, and its upper edge: cubes are read upside down.
constexpr Vector3 kFaces[6][2] = {{{1, 0, 0}, {0, -1, 0}}, {{-1, 0, 0}, {0, -1, 0}}, {{0, 1, 0}, {0, 0, -1}},
                                  {{0, -1, 0}, {0, 0, 1}}, {{0, 0, -1}, {0, -1, 0}}, {{0, 0, 1}, {0, -1, 0}}};

std::vector<Ref<ReflectionProbe>> g_probes;  // those that are enabled

}  // namespace

DESCRIBE(ReflectionProbe, Component) { FIELDS(m_hiddenLayers, m_far); }

const Shared<RenderTexture>& ReflectionProbe::Cube() {
    while (!IsDrawn()) DrawNextFace();
    return m_cube;
}
bool ReflectionProbe::IsDrawn() const { return m_quality == Quality::Level() && m_facesDrawn == 6; }

void ReflectionProbe::OnEnable() {
    // A static's initialiser runs once, so however many probes are enabled, DrawAhead is
    // registered a single time.
    [[maybe_unused]] static const bool isListening = (App::On(FrameStep::Drawing, -2, DrawAhead), true);
    g_probes.emplace_back(this);
}
void ReflectionProbe::OnDisable() { std::erase(g_probes, Ref(this)); }

void ReflectionProbe::DrawAhead() {
    if (!Renderer::IsRunning()) return;
    // Takes the first unfinished probe, so one is completed before the next begins.
    const auto next = std::ranges::find_if(g_probes, [](const auto& probe) { return !probe->IsDrawn(); });
    if (next != g_probes.end() && gpu::IsFrameDue()) (*next)->DrawNextFace();
}

// Call it only while IsDrawn is false: m_facesDrawn is also the index into kFaces, and 6 would lie
// past its end.
void ReflectionProbe::DrawNextFace() {
    if (std::exchange(m_quality, Quality::Level()) != Quality::Level()) m_facesDrawn = 0;
    const int pixels = Quality::Current().mirrorPixels;
    if (!m_cube)
        m_cube = Make<RenderTexture>(
            pixels, pixels, RenderTexture::Form{.hasMipLevels = true, .isCube = true, .holdsLight = true});

    const Ref<Node> eye = Node::Make("ReflectionProbeCamera", GetNode());
    const Ref<Camera> camera = eye->Add<Camera>();
    camera->SetEnabled(false);
    camera->m_target = m_cube;
    // Six square views of 90 degrees meet at their edges without gap or overlap.
    camera->m_fieldOfView = 90;
    camera->m_far = m_far;
    camera->m_hasEffects = camera->m_hasShadows = false;
    for (const std::string& layer : m_hiddenLayers) camera->RemoveFromCullingMask(Layers::Mask({layer}));
    eye->SetRotation(LookRotation(kFaces[m_facesDrawn][0], kFaces[m_facesDrawn][1]));
    camera->m_face = m_facesDrawn;
    camera->DrawOnce();
    DestroyNow(eye);
    // The smaller levels are made from the faces, so they must wait for the sixth.
    if (++m_facesDrawn == 6) m_cube->GenerateMips();
}

}  // namespace torvex

#include "engine/render/warmup.h"

#include "engine/render/camera.h"
#include "engine/render/effect.h"
#include "engine/render/mesh.h"
#include "engine/render/renderer.h"

namespace torvex {
namespace {

// Drivers and the renderer make several versions of a shader: with and without a picture, under the sky and in a tunnel.
// Drivers also tell sides that are powers of two from others, such as those of number plates.
std::vector<Shared<Material>> MaterialsWith(const Shared<Shader>& shader) {
    using Kind = Shader::Parameter::Kind;
    const int height = shader->Name() == "car_detail" ? 3 : 4;
    const std::pair<Kind, Shared<Texture>> textures[] = {
        {Kind::Texture, Make<Texture>(Pixels(4, height))},
        {Kind::Layers, Make<Texture>(Pixels(4, 8))},
        {Kind::Cube,
         Make<RenderTexture>(4, 4,
                             RenderTexture::Form{.hasMipLevels = true, .isCube = true, .holdsLight = true})}};
    std::vector materials{Make<Material>(shader)};
    for (const auto& [kind, texture] : textures) {
        const auto parameter = std::ranges::find(shader->Parameters(), kind, &Shader::Parameter::kind);
        if (parameter == shader->Parameters().end()) continue;
        for (size_t i = materials.size(); i-- > 0;)
            materials.emplace_back(materials[i].Clone())->Set(parameter->name, texture);
    }
    return materials;
}

// Particles, trails and decals share a shader.
class WarmUpQuad : public EffectRenderer {
    REGISTERED(WarmUpQuad)
public:
    void WriteQuads(std::vector<EffectVertex>& vertices) const override {
        for (const Vector2 corner : {Vector2(-1, -1), Vector2(-1, 1), Vector2(1, 1), Vector2(1, -1)})
            vertices.push_back(
                {.spot = GetNode()->Position() + GetNode()->Forward(), .spread = corner * 0.1f});
    }
    Height GetHeight() const override { return Height::InTheAir; }
};
DESCRIBE(WarmUpQuad, EffectRenderer) {}

}  // namespace

void WarmUp(const std::vector<std::string>& shaders) {
    if (!Renderer::IsRunning() || shaders.empty()) return;
    const Ref<Node> stage = Node::Make("Warm-up");
    if (const Ref<Camera> main = Camera::Main()) stage->SetWorldPose(main->GetNode()->WorldPose());
    const Ref<Camera> camera = stage->Add<Camera>();
    camera->SetEnabled(false);
    camera->m_target = Make<RenderTexture>(32, 32);

    stage->Add<WarmUpQuad>()->m_material = MaterialsWith(Resources::Load<Shader>("effect")).back();
    // Each is nearer than the one before, so that none is hidden.
    float away = 3;
    for (const std::string& name : shaders) {
        const Shared<Shader> shader = Resources::Load<Shader>(name);
        if (!shader) continue;
        for (const Shared<Material>& material : MaterialsWith(shader)) {
            away *= 0.97f;
            MeshData triangle;
            for (const Vector2 corner : {Vector2(-1, -1), Vector2(0, 1), Vector2(1, -1)})
                triangle.vertices.push_back({Vector3(corner * 0.3f, away), -kForward, corner});
            triangle.parts.push_back({name, {0, 1, 2}});
            const Ref<MeshRenderer> renderer = Node::Make(name, stage)->Add<MeshRenderer>();
            renderer->SetMesh(Make<Mesh>(std::move(triangle)));
            renderer->SetMaterial(0, material);
        }
    }
    camera->DrawOnce();
    camera->m_background = Camera::Background::Plain;  // has a shader of its own
    camera->DrawOnce();
    DestroyNow(stage);
}

}  // namespace torvex

#include "engine/render/warmup.h"

#include "engine/render/camera.h"
#include "engine/render/mesh.h"
#include "engine/render/renderer.h"

namespace torvex {

void WarmUp(const std::vector<std::string>& shaders) {
    if (!Renderer::IsRunning() || shaders.empty()) return;
    const Ref<Node> stage = Node::Make("Warm-up");
    if (const Ref<Camera> main = Camera::Main()) stage->SetWorldPose(main->GetNode()->WorldPose());
    const Ref<Camera> camera = stage->Add<Camera>();
    camera->SetEnabled(false);
    camera->m_target = Make<RenderTexture>(32, 32);

    // Each is nearer than the one before, so that none is hidden.
    float away = 3;
    for (const std::string& name : shaders) {
        const Shared<Shader> shader = Resources::Load<Shader>(name);
        if (!shader) continue;
        away *= 0.97f;
        MeshData triangle;
        for (const Vector2 corner : {Vector2(-1, -1), Vector2(0, 1), Vector2(1, -1)})
            triangle.vertices.push_back({Vector3(corner * 0.3f, away), -kForward, corner});
        triangle.parts.push_back({name, {0, 1, 2}});
        const Ref<MeshRenderer> renderer = Node::Make(name, stage)->Add<MeshRenderer>();
        renderer->SetMesh(Make<Mesh>(std::move(triangle)));
        renderer->SetMaterial(0, Make<Material>(shader));
    }
    camera->DrawOnce();
    DestroyNow(stage);
}

}  // namespace torvex

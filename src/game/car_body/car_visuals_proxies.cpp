// One plain mesh of the whole car stands in for it: for depth, for the sun's shadow and as a ghost. And the places on
// the body where cameras sit.
#include <glm/gtc/matrix_transform.hpp>

#include "engine/render/renderer.h"
#include "game/car_body/car_physics.h"
#include "game/car_body/car_shadow.h"
#include "game/car_body/car_visuals.h"

namespace torvex::game {
namespace {

// Merges the body and four copies of a wheel into one mesh, which the depth, shadow and ghost
// nodes share. Whichever creation call comes first builds that mesh, and the later ones reuse it.
// As the wheels are baked in, they turn and steer through matrices that UpdateProxies writes to
// each proxy's own material, so it has to run after the car has moved. The ghost functions balance
// the ghost against the real meshes and the shadow. The last functions place the mirror and grill
// cameras.
constexpr int kDepthProxyLayer = 25, kCarLayer = 18;
constexpr float k_grillCameraOffset = -0.5f;  // metres from the nose

// Must stay outside 0 to 3, which are the wheels.
constexpr int kBody = -1;  // in place of a wheel's number

// Adds a part of the car. The colour of a vertex tells which wheel's matrix places it; black is the body.
void CreateDepthProxyMesh(const std::vector<Shared<Mesh>>& meshes, int wheel, MeshData& proxy) {
    // Wheel 2 gets (0, 0, 1, 0), for instance, while the body keeps four zeros.
    Vector4 tag(0);
    if (wheel != kBody) tag[wheel] = 1;
    for (const Shared<Mesh>& mesh : meshes) {
        // Taken before the vertices are added, since the mesh's indices count from its own start.
        // If 500 vertices are there already, its index 3 becomes 503.
        const auto first = static_cast<uint32_t>(proxy.vertices.size());
        for (const MeshData::Vertex& vertex : mesh->Data().vertices)
            proxy.vertices.push_back({vertex.position, vertex.normal, Vector2(0), tag});
        // All parts fold into the first one, so that a single material draws the whole proxy.
        for (const MeshData::Part& part : mesh->Data().parts)
            for (const uint32_t index : part.indices) proxy.parts[0].indices.push_back(first + index);
    }
}

}  // namespace

// A ready-made body takes the place of all in the list.
static Shared<Mesh> CreateDepthProxyMeshCar(const CarVisuals& car, std::vector<Shared<Mesh>>& body) {
    // One wheel serves for all four. Without a ready-made mesh it is put together from the rear
    // right wheel, and pieces that are not there are left out.
    std::vector<Shared<Mesh>> wheel;
    if (car.m_depthProxyMeshWheel) {
        wheel = {car.m_depthProxyMeshWheel.Get()};
    } else {
        for (const CarVisuals::WheelRenderers* kind :
             {&car.WheelSpokeBlurredMeshRenderers, &car.WheelMeshRenderers})
            if (const Ref<MeshRenderer>& part = (*kind)[CarWheel::RearRight]; part && part->GetMesh())
                wheel.push_back(part->GetMesh());
    }
    // This writes to the caller's list. Both callers pass ActiveBodyMeshes, so the car's own list
    // holds just this mesh afterwards.
    if (car.m_depthProxyMeshBody) body = {car.m_depthProxyMeshBody.Get()};

    MeshData proxy;
    // The part must exist before any mesh is added, as the indices go straight into it.
    proxy.parts.push_back({"proxy", {}});
    size_t vertices = 0, triangles = 0;
    // Counts ahead to reserve the room once. A body of 1000 vertices and a wheel of 200 make 1000
    // + 4 * 200 = 1800.
    for (const auto& [meshes, times] : {std::pair(&body, size_t{1}), std::pair(&wheel, CarWheel::Count)})
        for (const Shared<Mesh>& mesh : *meshes) {
            vertices += mesh->Data().vertices.size() * times;
            triangles += mesh->Data().Triangles() * times;
        }
    proxy.vertices.reserve(vertices);
    proxy.parts[0].indices.reserve(3 * triangles);
    CreateDepthProxyMesh(body, kBody, proxy);
    for (int i = 0; i < static_cast<int>(CarWheel::Count); ++i) CreateDepthProxyMesh(wheel, i, proxy);
    return Make<Mesh>(std::move(proxy));
}

static Ref<Node> CreateProxyObject(const CarVisuals& car, const std::string& material,
                                   const std::string& name, bool shadowsOnly, int layer,
                                   Shared<Material>& own) {
    const Ref<Node> node = Node::Make(name, car.GetNode());
    node->SetLayer(layer);
    const Ref<MeshRenderer> renderer = node->Add<MeshRenderer>();
    renderer->SetMesh(car.CarDepthProxyMesh);
    // Each proxy gets a clone because the wheel matrices are stored in the material; with a shared
    // one, cars would overwrite each other's wheels. The clone is handed back through own for
    // later updates.
    renderer->SetMaterial(0, own = Resources::Load<Material>(material).Clone());
    renderer->SetCastsShadows(shadowsOnly);
    renderer->m_isShadowOnly = shadowsOnly;
    return node;
}

void CarVisuals::CreateDepthProxies() {
    // With one of the two already there, the other is still made.
    if (!Renderer::isExpected || (CarDepthProxy && CarShadowProxy)) return;
    const Stopwatch watch;
    if (!CarDepthProxyMesh) CarDepthProxyMesh = CreateDepthProxyMeshCar(*this, ActiveBodyMeshes);
    if (!CarDepthProxy)
        CarDepthProxy = CreateProxyObject(*this, "DepthProxyMatCar", "CarDepthProxy", false, kDepthProxyLayer,
                                          CarDepthProxyMat);
    if (!CarShadowProxy)
        CarShadowProxy = CreateProxyObject(*this, "ShadowProxyMatCar", "CarShadowProxy", true, kCarLayer,
                                           CarShadowProxyMat);
    // Gives the new proxies their pose and wheel matrices at once, not first at the next update.
    UpdateProxies();
    Debug::Log({LogTopic, this}, "Depth proxy creation for {0} took {1:F2}ms", GetNode()->Name(),
               watch.Seconds() * 1000);
}

void CarVisuals::CreateGhostProxies() {
    if (!Renderer::isExpected || CarGhostProxy) return;
    const Stopwatch watch;
    if (!CarDepthProxyMesh) CarDepthProxyMesh = CreateDepthProxyMeshCar(*this, ActiveBodyMeshes);
    CarGhostProxy = CreateProxyObject(*this, "GhostCarMat", "GhostProxy", false, kCarLayer, CarGhostProxyMat);
    Debug::Log({LogTopic, this}, "Ghost proxy creation for {0} took {1:F2}ms", GetNode()->Name(),
               watch.Seconds() * 1000);
    // The flag is set along with the node because EnableGhost acts only when the flag changes; if
    // the two differed, a call to show the ghost could do nothing.
    CarGhostProxy->SetActive(GhostEnabled = false);
}

void CarVisuals::UpdateProxies() {
    if (!CarDepthProxyMesh) return;
    const Pose body = VisualBodyTransform->WorldPose();
    for (const Ref<Node>* proxy : {&CarDepthProxy, &CarShadowProxy, &CarGhostProxy})
        if (*proxy) (*proxy)->SetWorldPose(body);

    // The proxies stand at the body's pose, so wheels are given relative to the body. For an
    // unturned body at x = 100 and a wheel at x = 101.2, the matrix holds 1.2.
    const Matrix4 toBody = glm::inverse(VisualBodyTransform->WorldMatrix());
    for (size_t i = 0; i < CarWheel::Count; ++i) {
        // A wheel without a node keeps the matrix it had last.
        if (!WheelMeshes[i]) continue;
        const Matrix4 place = toBody * WheelMeshes[i]->WorldMatrix();
        // A hidden ghost is updated as well, and so is in place when it is shown.
        for (Material* material : {CarDepthProxyMat.Get(), CarShadowProxyMat.Get(), CarGhostProxyMat.Get()})
            if (material) material->Set(WheelMatricesPropertyID[i], place);
    }
}

void CarProxies::DestroyProxies() {
    for (const Ref<Node>& proxy : {CarDepthProxy, CarShadowProxy, CarGhostProxy})
        if (proxy) Destroy(proxy);
    // Without this, the next creation would reuse the old shape instead of building one from the
    // parts active by then.
    CarDepthProxyMesh = nullptr;
}

// ---------------------------------------------------------------- the ghost look

void CarProxies::EnableGhost(bool enable) {
    // The exchange stores the new state and returns the old one, so the node is touched on a
    // change alone.
    if (std::exchange(GhostEnabled, enable) != enable) EnableGhostProxies(enable);
}

void CarProxies::EnableGhostProxies(bool enable) {
    if (CarGhostProxy) CarGhostProxy->SetActive(enable);
}

// Lays the ghost over the real car. At 0.4 both are drawn, from 1 on the real meshes are hidden,
// and at 0 the ghost goes and the car is back. The shadow stays full throughout.
void CarVisuals::SetGhostOpacity(float opacity) {
    EnableGhost(opacity > 0);
    if (CarGhostProxyMat) CarGhostProxyMat->Set(GhostShaderDensityPropertyID, opacity);
    if (CarShadow) CarShadow->Opacity(1);
    if (VisualMeshesEnabled != (opacity < 1)) EnableVisualMeshes(opacity < 1);
}

// Here the ghost stands alone: the real meshes are hidden at any density and the shadow fades
// along, so 0 leaves nothing of either. SetGhostOpacity with a value below 1 brings the meshes
// back.
void CarVisuals::ThinGhost(float density) {
    EnableGhost(density > 0);
    if (CarGhostProxyMat) CarGhostProxyMat->Set(GhostShaderDensityPropertyID, density);
    if (CarShadow) CarShadow->Opacity(density);
    if (VisualMeshesEnabled) EnableVisualMeshes(false);
}

// ---------------------------------------------------------------- mounts

// High on the tail, looking back.
static void CreateRearViewMirrorCameraPosition(CarVisuals& car, const CarVisuals::Box& body) {
    if (!car.CameraLocationContainer)
        car.CameraLocationContainer = Node::Make("CameraLocations", car.VisualBodyTransform);
    // A container that was there before may face either way. Above 0.5, within 60 degrees of the
    // car's forward, the tail lies at negative z and the camera needs a half turn; otherwise it
    // lies at positive z and needs none.
    const bool looksAhead = Dot(car.GetNode()->Forward(), car.CameraLocationContainer->Forward()) > 0.5f;
    // Four fifths of the way up from the underside: with a centre at 0.6 and a half height of 0.5,
    // that is 0.1 + 0.8 = 0.9.
    const float height = body.centre.y - body.extents.y + 0.8f * 2 * body.extents.y;
    car.CameraLocationRearViewMirror = Node::Make("RearViewMirror", car.CameraLocationContainer);
    car.CameraLocationRearViewMirror->SetLocalPose(
        {{0, height, body.centre.z + (looksAhead ? -body.extents.z : body.extents.z)},
         AngleAxis(looksAhead ? 180 : 0, kUp)});
}

Pose CarVisuals::GetRearViewMirrorTransforms() {
    // Made at the first request and then kept, so later changes to LocalBodyBounds do not move it.
    if (!CameraLocationRearViewMirror) CreateRearViewMirrorCameraPosition(*this, LocalBodyBounds);
    return CameraLocationRearViewMirror->WorldPose();
}

void CarVisuals::SetGrillCameraPosition() {
    if (!CarPhysics || !CarPhysics->BodyCollider || !CarPhysics->BodyCollider->Mesh() || !CameraLocationGrill)
        return;
    const float nose = CarPhysics->BodyCollider->Mesh()->data.Bounds().second.z;
    const Vector3 own = CameraLocationGrill->LocalPosition();
    // Sideways place and height are kept, and z is set from the nose: a nose at 2.1 puts the
    // camera at 1.6 in the car's space, whatever its z was before.
    CameraLocationGrill->SetPosition(GetNode()->ToWorld({own.x, own.y, nose + k_grillCameraOffset}));
}

}  // namespace torvex::game

/*
 * Keeps Filament's scenes in step with the game. World::Update first settles the air and the main
 * camera's position, then walks the listed things and lights, builds what is missing and passes on
 * moves and changes of layer. Show and Hide fill and empty those lists of bare pointers, so what
 * is shown must be hidden before it is destroyed. SceneOf makes a scene when a camera first asks
 * for its mask and background, and Enter, EnterAll and Leave keep it current from then on. Dress
 * and Show(Part) read the air without a check, so Update has to come before them.
 */
#include "engine/render/filament/world.h"

#include <filament/Box.h>
#include <filament/Camera.h>
#include <filament/Frustum.h>
#include <filament/LightManager.h>
#include <filament/RenderableManager.h>
#include <filament/TransformManager.h>
#include <utils/EntityManager.h>

#include <set>

#include "core/log.h"
#include "engine/app/clock.h"
#include "engine/object/scene.h"
#include "engine/render/filament/air.h"
#include "engine/render/filament/effects.h"
#include "engine/render/filament/frame_of_reference.h"
#include "engine/render/quality.h"

namespace torvex {

// The body runs before the members go, so the entities have left the scenes before this thing lets
// go of its mesh and materials.
GpuRenderable::~GpuRenderable() {
    for (const Piece& piece : pieces) gpu::World::Remove(piece.entity);
}
GpuLight::~GpuLight() { gpu::World::Remove(entity); }

}  // namespace torvex

namespace torvex::gpu {
namespace {

// Only what is near and no hill throws a shadow: one picture holds all of them. Metres.
constexpr float kLargestCaster = 400, kFarthestCaster = 150;
// Without a main camera it keeps its last value. It decides which things are near enough to cast
// shadows.
Vector3 g_eye{0};  // of the main camera

// Of things, lights, effects and the air. Materials note their own, as most changes are the UI's.
uint64_t g_lastChange = 0;

std::vector<MeshRenderer*> g_things;
std::vector<Light*> g_lights;

// One for each set of layers and background that a camera uses.
struct LayerScene {
    uint32_t mask;
    Camera::Background background;
    fl::Scene* scene;
};
std::vector<LayerScene> g_scenes;

// Holds its own share, so it lives on when AirOf drops it from the kept ones.
std::shared_ptr<Air> g_air;                // of the present scene
float g_exposure = 0;                      // stops, beside the air's
std::vector<std::shared_ptr<Air>> g_airs;  // the last ones, the newest first

// A mask of binary 1010 takes in layers 1 and 3. The layer mustn't be negative, as it is a shift
// count: callers sift out -1.
void Enter(utils::Entity entity, int layer) {
    World::NoteChange();
    for (const LayerScene& scene : g_scenes)
        if (scene.mask >> layer & 1) scene.scene->addEntity(entity);
}
void EnterAll(utils::Entity entity) {
    World::NoteChange();
    for (const LayerScene& scene : g_scenes) scene.scene->addEntity(entity);
}
// Goes through all scenes whatever their mask, so callers needn't know which layer the entity was
// on.
void Leave(utils::Entity entity) {
    World::NoteChange();
    for (const LayerScene& scene : g_scenes) scene.scene->remove(entity);
}

void Place(utils::Entity entity, const Node& node) {
    auto& places = Engine()->getTransformManager();
    if (!places.hasComponent(entity)) places.create(entity);
    const auto place = places.getInstance(entity);
    const fl::math::mat4f matrix = ToLibrary(node.WorldMatrix());
    if (matrix == places.getTransform(place)) return;  // many are moved to where they are
    places.setTransform(place, matrix);
    World::NoteChange();
}

// ---- things

// See-through things are drawn by kind, and from back to front within a kind.
uint8_t PriorityOf(int queue) {
    if (queue >= RenderQueue::kGlow) return 7;
    if (queue > RenderQueue::kTransparent) return 5;
    if (queue == RenderQueue::kOnTheGround) return 2;  // below the shadows of cars
    // Strictly between the two queues gives 3. The transparent queue itself, and what lies below
    // the ground's, get 4, which is the library's default.
    return queue > RenderQueue::kOnTheGround && queue < RenderQueue::kTransparent ? 3 : 4;
}

// Without a graphics card a change of the shader costs more than what is drawn twice. So all scenery of one shader is
// drawn together. The ground comes first: its many pixels are filled while the many triangles of the rest are prepared.
uint8_t PriorityOf(const fl::MaterialInstance* draw, int queue, bool isPlain) {
    // Only the start of the name counts, and the first match wins: "roadside" would go with
    // "road". Blended shaders, and draws without a material, fall through to the queue's priority.
    constexpr std::pair<std::string_view, uint8_t> kScenery[] = {
        {"road", 0}, {"land", 1}, {"water", 2}, {"matter", 5}, {"leaf", 6}};
    const fl::Material* const shader = isPlain && draw ? draw->getMaterial() : nullptr;
    const bool isSolid = shader && (shader->getBlendingMode() == fl::BlendingMode::OPAQUE ||
                                    shader->getBlendingMode() == fl::BlendingMode::MASKED);
    for (const auto& [name, priority] : kScenery)
        if (isSolid && std::string_view(shader->getName()).starts_with(name)) return priority;
    return PriorityOf(queue);
}

// The parts of that priority.
void AddPiece(GpuRenderable& thing, const GpuMesh& shape, const GpuMesh::Piece& piece,
              const std::vector<fl::MaterialInstance*>& instances, const std::vector<uint8_t>& priorities,
              uint8_t priority) {
    // Every part of another priority counts as empty here; it gets its entity from another call.
    const auto isEmpty = [&](size_t i) { return piece.parts[i].count == 0 || priorities[i] != priority; };
    size_t count = 0;
    // The builder must know the number of draws beforehand, so the parts are counted with the same
    // test that the loop below uses.
    for (size_t i = 0; i < piece.parts.size(); ++i) count += !isEmpty(i);
    if (count == 0) return;
    // The library's box is a centre and half its size: from (-1, 0, -2) to (1, 2, 2) it is (0, 1,
    // 0) and (1, 1, 2).
    const Vector3 half = (piece.high - piece.low) * 0.5f;
    fl::RenderableManager::Builder builder(count);
    // Shadows start switched off to agree with GpuRenderable::casts, which starts false. Update
    // calls the library only when that flag flips, so the two must begin alike.
    builder.boundingBox({ToLibrary((piece.low + piece.high) * 0.5f), {half.x, half.y, half.z}})
        .priority(priority)
        .layerMask(0xff, World::ViewLayer(thing.lacks))
        .castShadows(false)
        .receiveShadows(true);
    GpuRenderable::Piece& made = thing.pieces.emplace_back();
    for (size_t i = 0; i < piece.parts.size(); ++i) {
        const GpuMesh::Range& part = piece.parts[i];
        if (isEmpty(i)) continue;
        const size_t draw = made.draws.size();
        // A missing material is stored too. The index in draws is the library's index of the draw,
        // and Show and Replace rely on that when they swap materials.
        made.draws.push_back(instances[i]);
        made.triangles += part.count / 3;
        if (instances[i]) builder.material(draw, instances[i]);
        builder.geometry(draw, fl::RenderableManager::PrimitiveType::TRIANGLES, shape.vertices, shape.indices,
                         part.first, part.count);
    }
    made.entity = utils::EntityManager::get().create();
    builder.build(*Engine(), made.entity);
}

// Returns a thing even when there is nothing to draw. An empty one keeps Update from building
// again each frame, unless it waits for room.
std::shared_ptr<GpuRenderable> Make(MeshRenderer& from) {
    auto thing = std::make_shared<GpuRenderable>();
    // Set before the early returns: IsOutdated compares it, and an empty thing with the wrong
    // value would be made anew each frame.
    thing->isPlain = Quality::Current().isPlain;
    const Shared<Mesh> mesh = from.GetMesh();
    if (!mesh || (from.m_isShadowOnly && Quality::Current().shadowPixels == 0)) return thing;
    thing->isWaitingForRoom = !HasRoomFor(*mesh);
    if (thing->isWaitingForRoom) return thing;
    GpuMesh& shape = Ready(*mesh);
    thing->mesh = mesh->m_gpu;
    int queue = RenderQueue::kOfShader;
    std::vector<fl::MaterialInstance*> instances;  // one for each part
    // All pieces are cut into the same parts, so the first piece gives their number. There has to
    // be at least one.
    const size_t partCount = shape.pieces.front().parts.size();
    for (size_t part = 0; part < partCount; ++part) {
        // A part may have triangles in one piece and none in another. Its material is made ready
        // only if some piece needs it, but its place in the list stays, so that indices still
        // match the parts.
        const bool isEmpty = std::ranges::all_of(
            shape.pieces, [&](const auto& piece) { return piece.parts[part].count == 0; });
        const Shared<Material> material = isEmpty ? nullptr : from.SharedMaterial(static_cast<int>(part));
        instances.push_back(material ? Ready(*material) : nullptr);
        if (!material) continue;
        thing->materials.push_back(material->m_gpu);
        // Gathered over all parts, as a piece is shown or left out whole: one shader without a
        // version for haze takes the entire thing out of hazy views.
        thing->lacks |= material->m_gpu->shader->Lacks();
        thing->hasMovingSurface |= material->m_gpu->shader->Find("waveTime").has_value();
        // The highest queue among the materials holds for the whole thing, so one glowing part
        // lifts the others with it.
        queue = std::max(queue, material->GetRenderQueue());
    }
    std::vector<uint8_t> priorities;
    for (const fl::MaterialInstance* draw : instances)
        priorities.push_back(PriorityOf(draw, queue, thing->isPlain));
    // The library keeps one priority for each entity, so a piece is split by priority. Two pieces
    // whose parts have priorities 0, 5 and 5 become at most four entities. The set drops the
    // repeats.
    for (const GpuMesh::Piece& piece : shape.pieces)
        for (const uint8_t priority : std::set(priorities.begin(), priorities.end()))
            AddPiece(*thing, shape, piece, instances, priorities, priority);
    thing->ownMiddle = (mesh->Low() + mesh->High()) * 0.5f;
    // Half the box's diagonal: a box of 6 by 8 by 0 metres has a radius of 5. With a diagonal of
    // 400 metres or more it casts no shadow.
    thing->radius = Length(mesh->High() - mesh->Low()) * 0.5f;
    thing->canCast = from.CastsShadows() && thing->radius < kLargestCaster / 2;
    return thing;
}

bool IsOutdated(GpuRenderable& thing) {
    if (thing.isWaitingForRoom || thing.isPlain != Quality::Current().isPlain) return true;
    // Asking also stores the present version, so the materials are looked through only once after
    // a change. A second call may answer false: the caller has to rebuild at once when it hears
    // true.
    return std::exchange(thing.materialsVersion, MaterialsVersion()) != MaterialsVersion() &&
           std::any_of(thing.materials.begin(), thing.materials.end(),
                       [](const auto& material) { return material->isOutdated; });
}

void Update(MeshRenderer& renderer) {
    const Node& node = *renderer.GetNode();
    // The new thing is finished before the old one is let go and takes its entities out of the
    // scenes. It starts on layer -1 with version 0, and the steps below bring it to where the node
    // is.
    if (!renderer.m_gpu || IsOutdated(*renderer.m_gpu)) renderer.m_gpu = Make(renderer);
    GpuRenderable& thing = *renderer.m_gpu;
    if (thing.pieces.empty()) return;

    // An occluded thing counts as being on no layer, so it leaves the scenes but keeps its
    // entities and comes back cheaply.
    if (const int layer = renderer.m_isOccluded ? -1 : node.Layer(); thing.layer != layer) {
        for (const auto& piece : thing.pieces) {
            if (thing.layer >= 0) Leave(piece.entity);
            if (layer >= 0) Enter(piece.entity, layer);
        }
        thing.layer = layer;
    }
    if (const uint64_t version = node.TransformVersion(); thing.placeVersion != version) {
        thing.placeVersion = version;
        for (const auto& piece : thing.pieces) Place(piece.entity, node);
        // Worked out only after a move. The shadow test below uses it each frame, so it has to
        // come after this step.
        thing.middle = node.ToWorld(thing.ownMiddle);
    }
    if (thing.canCast) {
        // The radius is added so that a big thing counts by its edge: with a radius of 10 metres
        // it casts up to 160 metres from the eye.
        const bool isNear = glm::distance(thing.middle, g_eye) < kFarthestCaster + thing.radius;
        if (std::exchange(thing.casts, isNear) != isNear) {
            World::NoteChange();
            auto& things = Engine()->getRenderableManager();
            for (const auto& piece : thing.pieces)
                things.setCastShadows(things.getInstance(piece.entity), isNear);
        }
    }
}

// ---- light

void Update(Light& light) {
    // Colour, strength, range, cone and shadows are read only while m_gpu is empty, as after Hide
    // or Stop. On later frames just the position and direction follow the node.
    if (!light.m_gpu) {
        using Type = fl::LightManager::Type;
        // In the order of Light::Kind, whose value is the index: a new or moved kind must be
        // matched here.
        constexpr Type kTypes[] = {Type::DIRECTIONAL, Type::POINT, Type::FOCUSED_SPOT};
        const Vector4 colour = ToLight(light.m_colour);
        light.m_gpu = std::make_shared<GpuLight>();
        light.m_gpu->entity = utils::EntityManager::get().create();
        fl::LightManager::Builder builder(kTypes[static_cast<size_t>(light.m_kind)]);
        // The angle is the whole cone in degrees, while the library wants half angles. At 60 the
        // light is full within 21 degrees of the axis and fades out at 30.
        builder.color({colour.x, colour.y, colour.z})
            .falloff(light.m_range)
            .spotLightCone(Radians(light.m_angle * 0.35f), Radians(light.m_angle * 0.5f))
            .castShadows(light.m_castsShadows && Quality::Current().shadowPixels > 0);
        // The library reads a directional light's intensity as lux, but that of the others as
        // lumens. Given in candela, a spot's brightness along its axis doesn't depend on its
        // angle.
        if (light.m_kind == Light::Kind::Sun)
            builder.intensity(light.m_strength);
        else
            builder.intensityCandela(light.m_strength);
        builder.build(*Engine(), light.m_gpu->entity);
        EnterAll(light.m_gpu->entity);
    }
    const Node& node = *light.GetNode();
    if (const uint64_t version = node.TransformVersion(); light.m_gpu->placeVersion != version) {
        light.m_gpu->placeVersion = version;
        World::NoteChange();
        auto& lights = Engine()->getLightManager();
        const auto lamp = lights.getInstance(light.m_gpu->entity);
        lights.setPosition(lamp, ToLibrary(node.Position()));
        lights.setDirection(lamp, ToLibrary(node.Forward()));
    }
}

// Called for each scene when the air changes, and for a new scene when it is made, so both ways
// end in the same state. Without air there is no ambient light and no sky.
void Furnish(const LayerScene& scene) {
    const bool isOverlay = scene.background == Camera::Background::Keep;
    scene.scene->setIndirectLight(!g_air ? nullptr : isOverlay ? g_air->overlayAmbient : g_air->ambient);
    const bool hasSky = g_air && scene.background == Camera::Background::Sky;
    if (hasSky && g_air->curtain) scene.scene->addEntity(g_air->CurtainEntity());
}

// A sky takes long to paint. Whoever races comes back to the garage, to the map, and often to the same track. It may
// not be painted yet.
std::shared_ptr<Air> AirOf(const Shared<Environment>& environment) {
    constexpr size_t kKept = 4;
    std::erase_if(g_airs, [](const auto& air) { return air->quality != Quality::Level(); });
    const auto known = std::ranges::find(g_airs, environment, &Air::environment);
    // Moves the one found to the front and keeps the order of the rest: A B C D becomes C A B D
    // when C is asked for. A fifth, E, gives E A B C D, and the resize then drops D.
    if (known != g_airs.end())
        std::rotate(g_airs.begin(), known, known + 1);
    else
        g_airs.insert(g_airs.begin(), std::make_shared<Air>(environment));
    g_airs.resize(std::min(g_airs.size(), kKept));
    return g_airs.front();
}

void LeaveOutMisfits(fl::View& view, uint32_t mask, int surroundings) {
    uint8_t layers = 0;
    // Goes through each set of lacks. With haze but no lamps about, things that lack nothing or
    // only lamps stay visible, and those that lack haze are left out.
    for (uint8_t lacks = 0; lacks <= (Shader::kHaze | Shader::kLamps); ++lacks)
        if (!(lacks & surroundings)) layers |= World::ViewLayer(lacks);
    view.setVisibleLayers(0xff, layers);
    if (surroundings == 0) return;

    const auto report = [surroundings](const Shader& shader) {
        // Each shader is named once while the program runs, though this is called for each view.
        // If it lacks both, only haze is mentioned.
        static std::set<std::string> reported;
        if (!(shader.Lacks() & surroundings) || !reported.insert(shader.Name()).second) return;
        const bool isHaze = shader.Lacks() & surroundings & Shader::kHaze;
        Debug::LogError(
            "The shader {0} has no version for {1}, so what it paints there is left out. Its "
            "variantFilter mustn't name {2}.",
            shader.Name(), isHaze ? "haze" : "lamps", isHaze ? "fog" : "dynamicLighting");
    };
    for (const MeshRenderer* renderer : g_things) {
        const GpuRenderable* const thing = renderer->m_gpu.get();
        if (!thing || !(thing->lacks & surroundings) || thing->layer < 0 || !(mask >> thing->layer & 1))
            continue;
        for (const auto& material : thing->materials) report(*material->shader);
    }
    Effects::ForEachShader(mask, report);
}

// Each further stop halves it: 1 stop of the air and 0.5 of the scene give 2 to the power of -1.5,
// about 0.35.
float ExposureFactor() { return std::exp2(-g_air->exposure - g_exposure); }

void UpdateAir() {
    // One object for good, so that the comparison below finds the same environment each frame. A
    // fresh one would bring a new air every time.
    static const Shared<Environment> plain = torvex::Make<Environment>();
    const Ref<SceneLighting> lighting = First<SceneLighting>();
    const float exposure = lighting ? lighting->exposure : 0;
    if (std::exchange(g_exposure, exposure) != exposure) World::NoteChange();
    Shared<Environment> wanted;
    if (lighting && !lighting->environment.empty())
        wanted = Resources::Load<Environment>(lighting->environment);
    if (!wanted) wanted = plain;
    if (g_air && g_air->environment == wanted && g_air->quality == Quality::Level())
        return g_air->UpdateMap(ExposureFactor());

    if (g_air) {
        Leave(g_air->sun);
        Leave(g_air->CurtainEntity());
    }
    // The assignment below may free the old air, and no scene may still point to its ambient light
    // by then.
    for (const LayerScene& scene : g_scenes) scene.scene->setIndirectLight(nullptr);
    g_air = AirOf(wanted);
    // Finishes at once whatever PrepareSky hasn't painted, so the frame waits for it. With a sky
    // that is already whole this ends after one call.
    while (g_air->PaintNext()) {
    }
    g_air->UpdateMap(ExposureFactor());
    SetSkyCube(g_air->mirror);
    for (const LayerScene& scene : g_scenes) Furnish(scene);
    EnterAll(g_air->sun);
}

}  // namespace

void Show(MeshRenderer& renderer) { g_things.push_back(&renderer); }
// The entities stay with the renderer. Layer -1 makes Update enter them again once it is shown,
// without building anything.
void Hide(MeshRenderer& renderer) {
    std::erase(g_things, &renderer);
    if (!renderer.m_gpu || !Engine()) return;
    for (const auto& piece : renderer.m_gpu->pieces) Leave(piece.entity);
    renderer.m_gpu->layer = -1;
}
void Show(Light& light) { g_lights.push_back(&light); }
// Unlike a thing, a lamp is given up here; the next Update after Show builds it with its present
// settings.
void Hide(Light& light) {
    std::erase(g_lights, &light);
    light.m_gpu = nullptr;
}

// Does one step for each call and answers true while there may be more to paint. It also moves
// this air to the front of the kept ones, ahead of the one in use.
bool PrepareSky(const Shared<Environment>& environment) {
    return Engine() && environment && AirOf(environment)->PaintNext();
}

// The order matters. Things and lights go first, as their destructors still walk the scenes and
// need the engine; the sky cube is unset before the air that holds it; the scenes are destroyed
// last. The lists of things and lights stay.
void World::Stop() {
    for (MeshRenderer* renderer : g_things) renderer->m_gpu = nullptr;
    for (Light* light : g_lights) light->m_gpu = nullptr;
    Effects::Stop();
    SetSkyCube(nullptr);
    g_air = nullptr;
    g_airs.clear();
    ForgetFilters();
    for (const LayerScene& scene : g_scenes) Engine()->destroy(scene.scene);
    g_scenes.clear();
}

void World::Update() {
    UpdateAir();
    // Must come before the things, which measure their distance to it.
    if (const Ref<Camera> camera = Camera::Main()) g_eye = camera->GetNode()->Position();
    for (MeshRenderer* renderer : g_things) gpu::Update(*renderer);
    for (Light* light : g_lights) gpu::Update(*light);
    Effects::Update();
    // Wrapped as a double before it becomes a float: below 3600 a float still tells steps of about
    // 0.00025 seconds apart. The value jumps back to 0 each hour.
    ShaderGlobals::Set("time", static_cast<float>(std::fmod(Clock::Time(), 3600.0)));
    ApplyGlobals();
}

void World::NoteChange() { g_lastChange = gpu::NoteChange(); }
// For the still part, new material values on a thing with a moving surface don't count. Whatever
// went through World::NoteChange does, whichever part is asked for.
bool World::HasChangedSince(uint64_t then, Part part) {
    const auto hasChanged = [&](const MeshRenderer* renderer) {
        const GpuRenderable* const thing = renderer->m_gpu.get();
        if (!thing || (part == Part::Still && thing->hasMovingSurface)) return false;
        return thing->layer >= 0 && std::ranges::any_of(thing->materials, [&](const auto& material) {
                   return material->lastChange > then;
               });
    };
    return g_lastChange > then || Effects::HaveChangedSince(then) ||
           std::ranges::any_of(g_things, hasChanged);
}

// Finer shaders mix all pixels in the end, and effects may hang before a moving surface.
bool World::HasMovingSurfaces() {
    return Quality::Current().isPlain && !Effects::AreShown() &&
           std::ranges::any_of(g_things, [](const MeshRenderer* renderer) {
               return renderer->m_gpu && renderer->m_gpu->hasMovingSurface && renderer->m_gpu->layer >= 0;
           });
}

void World::Show(Part part) {
    static const Shared<Material> hole = torvex::Make<Material>(Resources::Load<Shader>("hole"));
    auto& things = Engine()->getRenderableManager();
    // Hides by layer mask and leaves the scenes as they are, so no change is noted, which Leave
    // would do.
    const auto show = [&](utils::Entity entity, bool isShown, uint8_t lacks = 0) {
        if (!entity.isNull())
            things.setLayerMask(things.getInstance(entity), 0xff, isShown ? ViewLayer(lacks) : 0);
    };
    show(g_air->CurtainEntity(), part != Part::Moving);
    for (const MeshRenderer* renderer : g_things) {
        if (!renderer->m_gpu) continue;
        for (const auto& [entity, draws, triangles] : renderer->m_gpu->pieces) {
            // For the still part the moving things stay visible but are drawn with the hole
            // material. Calling this with All gives them their own materials back.
            show(entity, part != Part::Moving || renderer->m_gpu->hasMovingSurface, renderer->m_gpu->lacks);
            if (!renderer->m_gpu->hasMovingSurface) continue;
            for (size_t i = 0; i < draws.size(); ++i)
                if (draws[i])
                    things.setMaterialInstanceAt(things.getInstance(entity), i,
                                                 part == Part::Still ? Ready(*hole) : draws[i]);
        }
    }
}

fl::Scene* World::SceneOf(const Camera& camera) {
    for (const LayerScene& scene : g_scenes)
        if (scene.mask == camera.Mask() && scene.background == camera.m_background) return scene.scene;

    // Things that are on no layer yet are passed over: Update enters them into this scene too once
    // they get one. Lights go into every scene, whatever its mask.
    const LayerScene& made =
        g_scenes.emplace_back(LayerScene{camera.Mask(), camera.m_background, Engine()->createScene()});
    for (MeshRenderer* renderer : g_things)
        if (renderer->m_gpu && renderer->m_gpu->layer >= 0 && made.mask >> renderer->m_gpu->layer & 1)
            for (const auto& piece : renderer->m_gpu->pieces) made.scene->addEntity(piece.entity);
    for (Light* light : g_lights)
        if (light->m_gpu) made.scene->addEntity(light->m_gpu->entity);
    if (g_air) made.scene->addEntity(g_air->sun);
    Effects::AddTo(*made.scene, made.mask);
    Furnish(made);
    return made.scene;
}

void World::Dress(fl::View& view, fl::Camera& eye, const Camera& camera) {
    const QualityLevel& quality = Quality::Current();
    // A copy, as the same air serves cameras that want no haze.
    fl::View::FogOptions haze = g_air->haze;
    // Plain shaders lay it on themselves. It would hide a plain background, and what lies over a finished picture has
    // no air before it.
    const bool isOverlay = camera.m_background == Camera::Background::Keep && !camera.m_hasEffects;
    haze.enabled = haze.enabled && !quality.isPlain && !camera.m_replacement && !isOverlay &&
                   camera.m_background != Camera::Background::Plain;
    view.setFogOptions(haze);
    // A lamp anywhere counts, even one far out of view.
    const bool hasLamps =
        std::ranges::any_of(g_lights, [](const Light* light) { return light->m_kind != Light::Kind::Sun; });
    // Takes the haze as decided above, so a camera without haze still shows things whose shaders
    // lack a version for it.
    LeaveOutMisfits(view, camera.Mask(),
                    (haze.enabled ? Shader::kHaze : 0) | (hasLamps ? Shader::kLamps : 0));
    view.setShadowingEnabled(camera.m_hasShadows && quality.shadowPixels > 0);
    view.setPostProcessingEnabled(camera.m_hasEffects && !quality.isPlain);
    view.setColorGrading(g_air->tone);
    fl::View::BloomOptions bloom;
    bloom.enabled = quality.hasBloom && g_air->bloom > 0;
    bloom.strength = g_air->bloom;
    view.setBloomOptions(bloom);
    eye.setExposure(ExposureFactor());
}

void World::Replace(Material* material) {
    const auto isSolid = [](const fl::MaterialInstance* draw) {
        return draw && draw->getMaterial()->getBlendingMode() == fl::BlendingMode::OPAQUE;
    };
    auto& things = Engine()->getRenderableManager();
    for (const MeshRenderer* renderer : g_things) {
        if (!renderer->m_gpu || renderer->m_isShadowOnly) continue;
        for (const auto& [entity, draws, triangles] : renderer->m_gpu->pieces) {
            const auto instance = things.getInstance(entity);
            // With a material given, pieces without an opaque draw are hidden. One opaque draw is
            // enough to show the piece, and then all its draws are replaced.
            const bool isShown = !material || std::ranges::any_of(draws, isSolid);
            // The view must be able to draw what is really used, so the layer follows the
            // replacement's shader while it is in place.
            const uint8_t lacks = material ? material->GetShader()->Lacks() : renderer->m_gpu->lacks;
            things.setLayerMask(instance, 0xff, isShown ? ViewLayer(lacks) : 0);
            for (size_t i = 0; isShown && i < draws.size(); ++i)
                if (draws[i])
                    things.setMaterialInstanceAt(instance, i, material ? Ready(*material) : draws[i]);
        }
    }
}

// Tests whole boxes, so a piece that only touches the view counts with all its triangles, and so
// does one hidden behind others.
std::pair<size_t, size_t> World::CountInView(const fl::Camera& eye, const Camera& camera) {
    const fl::Frustum frustum = eye.getFrustum();
    auto& things = Engine()->getRenderableManager();
    auto& places = Engine()->getTransformManager();
    size_t draws = 0, triangles = 0;
    for (const MeshRenderer* renderer : g_things) {
        const GpuRenderable* thing = renderer->m_gpu.get();
        if (!thing || thing->layer < 0 || !(camera.Mask() >> thing->layer & 1)) continue;
        for (const GpuRenderable::Piece& piece : thing->pieces) {
            const auto box = things.getAxisAlignedBoundingBox(things.getInstance(piece.entity));
            const auto place = places.getWorldTransform(places.getInstance(piece.entity));
            // The library keeps the box in the piece's own space, so it is moved into the world
            // before the test.
            if (!frustum.intersects(rigidTransform(box, place))) continue;
            draws += piece.draws.size();
            triangles += piece.triangles;
        }
    }
    return {draws, triangles};
}

void World::MoveToLayer(utils::Entity entity, int layer) {
    Leave(entity);
    if (layer >= 0) Enter(entity, layer);
}

void World::Remove(utils::Entity entity) {
    // Also reached from destructors once the engine is gone, when there is nothing left to take
    // out.
    if (!Engine() || entity.isNull()) return;
    Leave(entity);
    Discard(entity);
}

}  // namespace torvex::gpu

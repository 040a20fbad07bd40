/*
 * Keeps a vertex buffer and a renderable for each effect that has had something to draw. Update
 * goes through the enabled effects, has those that changed write their quads, and uploads these.
 * The layer in GpuEffect decides what the queries and AddTo take into account: with -1 the effect
 * keeps its objects but counts as hidden. One index buffer serves all effects, so Stop lets go of
 * the effects before it discards that.
 */
#include "engine/render/filament/effects.h"

#include <filament/Box.h>
#include <filament/RenderableManager.h>
#include <filament/TransformManager.h>
#include <utils/EntityManager.h>

#include "core/motion.h"
#include "engine/render/effect.h"
#include "engine/render/filament/frame_of_reference.h"
#include "engine/render/filament/world.h"

namespace torvex {

struct GpuEffect {
    utils::Entity entity = utils::EntityManager::get().create();
    fl::VertexBuffer* vertices = nullptr;
    // How many quads the buffer can hold, not how many are drawn; Fill sets the latter.
    size_t room = 0;  // quads
    std::shared_ptr<GpuMaterial> material;
    int layer = -1;  // whose scenes show it; none while it has no quads

    // The entity goes first, because its renderable draws from the vertices.
    ~GpuEffect() {
        gpu::World::Remove(entity);
        gpu::Discard(vertices);
    }
};

namespace {

// Four vertices each make 65,536, numbered 0 to 65,535.
constexpr size_t kMostQuads = 16384;  // what numbers of 16 bits reach
constexpr auto kTriangles = fl::RenderableManager::PrimitiveType::TRIANGLES;

// MakeEffect describes this layout to the library by offsets, so both have to change together. The
// size must also fit into the 8 bits of the stride.
struct Vertex {
    fl::math::float3 spot;
    fl::math::float2 uv;
    fl::math::float4 spread;  // and the clearance
    fl::math::float4 axis;
    uint8_t colour[4];
};

std::vector<EffectRenderer*> g_effects;
fl::IndexBuffer* g_quads = nullptr;  // the same triangles serve all

fl::IndexBuffer* Quads() {
    if (g_quads) return g_quads;
    std::vector<uint16_t> indices;
    // Quad 1 gets 4, 5, 6 and 4, 6, 7. The numbers don't depend on the effect, so they are written
    // once for the largest one, and each effect draws as many from the start as it needs.
    for (size_t quad = 0; quad < kMostQuads; ++quad)
        for (const size_t corner : {0, 1, 2, 0, 2, 3})
            indices.push_back(static_cast<uint16_t>(quad * 4 + corner));
    g_quads = fl::IndexBuffer::Builder()
                  .indexCount(static_cast<uint32_t>(indices.size()))
                  .bufferType(fl::IndexBuffer::IndexType::USHORT)
                  .build(*gpu::Engine());
    g_quads->setBuffer(*gpu::Engine(), gpu::HandOver<fl::backend::BufferDescriptor>(std::move(indices)));
    return g_quads;
}

std::shared_ptr<GpuEffect> MakeEffect(const EffectRenderer& from, size_t quads) {
    using Attribute = fl::VertexAttribute;
    using Type = fl::VertexBuffer::AttributeType;
    constexpr uint8_t kStride = sizeof(Vertex);
    auto effect = std::make_shared<GpuEffect>();
    // Growing in powers of two spares a new buffer for each few quads more: 100 quads get room for
    // 128, which is 512 vertices.
    effect->room = static_cast<size_t>(MathUtils::NextPowerOf2(std::max(static_cast<int>(quads), 64)));
    effect->vertices = fl::VertexBuffer::Builder()
                           .vertexCount(static_cast<uint32_t>(effect->room * 4))
                           .bufferCount(1)
                           .attribute(Attribute::POSITION, 0, Type::FLOAT3, offsetof(Vertex, spot), kStride)
                           .attribute(Attribute::UV0, 0, Type::FLOAT2, offsetof(Vertex, uv), kStride)
                           .attribute(Attribute::CUSTOM0, 0, Type::FLOAT4, offsetof(Vertex, spread), kStride)
                           .attribute(Attribute::CUSTOM1, 0, Type::FLOAT4, offsetof(Vertex, axis), kStride)
                           .attribute(Attribute::COLOR, 0, Type::UBYTE4, offsetof(Vertex, colour), kStride)
                           .normalized(Attribute::COLOR)
                           .build(*gpu::Engine());
    effect->material = from.m_material->m_gpu;
    // The box and the six indices only fill the place until Fill sets the real ones, which
    // UpdateEffect does right after this. Lower priorities are drawn first, so effects on the
    // ground come under the others, and both come before the curtain with its 7.
    fl::RenderableManager::Builder(1)
        .boundingBox({{0, 0, 0}, {1, 1, 1}})
        .layerMask(0xff, gpu::World::ViewLayer(effect->material->shader->Lacks()))
        .castShadows(false)
        .receiveShadows(false)
        .priority(from.GetHeight() == EffectRenderer::Height::OnTheGround ? 3 : 6)
        .material(0, effect->material->instance)
        .geometry(0, kTriangles, effect->vertices, Quads(), 0, 6)
        .build(*gpu::Engine(), effect->entity);
    // Made without a matrix, it is the identity, so the spots count as places in the world.
    gpu::Engine()->getTransformManager().create(effect->entity);
    return effect;
}

// Needs at least one vertex, whole quads, and no more of them than the effect has room for.
// UpdateEffect sees to all three.
void Fill(GpuEffect& effect, std::span<const EffectVertex> vertices) {
    // Rounds to the nearest step, so 0.5 becomes 128. Values outside 0 to 1 are clamped first,
    // since they wouldn't fit into a byte.
    const auto toByte = [](float share) { return static_cast<uint8_t>(Clamp01(share) * 255 + 0.5f); };
    std::vector<Vertex> packed;
    packed.reserve(vertices.size());
    Vector3 low = vertices[0].spot, high = low;
    float reach = 0;
    for (const auto& [spot, spread, axis, uv, colour, clearance] : vertices) {
        packed.push_back({gpu::ToLibrary(spot),
                          {uv.x, uv.y},
                          {spread.x, spread.y, clearance, 0},
                          {gpu::ToLibrary(axis), 0},
                          {toByte(colour.r), toByte(colour.g), toByte(colour.b), toByte(colour.a)}});
        low = glm::min(low, spot);
        high = glm::max(high, spot);
        // The spread is passed apart from the spot, so the box around the spots has to be widened
        // by it. The sum is never less than the length: a spread of 3 and 4 is 5 long and counts
        // as 7.
        reach = std::max(reach, std::abs(spread.x) + std::abs(spread.y));
    }
    gpu::World::NoteChange();
    // The library reads the memory later, so the vector is handed over instead of dying with this
    // function.
    effect.vertices->setBufferAt(*gpu::Engine(), 0,
                                 gpu::HandOver<fl::backend::BufferDescriptor>(std::move(packed)));

    auto& things = gpu::Engine()->getRenderableManager();
    const auto thing = things.getInstance(effect.entity);
    const Vector3 half = (high - low) * 0.5f + reach;
    // The centre is mirrored like any place. The half size isn't, because that would make its z
    // negative.
    things.setAxisAlignedBoundingBox(thing, {gpu::ToLibrary((low + high) * 0.5f), {half.x, half.y, half.z}});
    // Eight vertices are two quads and 12 indices. What an earlier, longer filling left further
    // back in the buffer isn't drawn.
    things.setGeometryAt(thing, 0, kTriangles, 0, vertices.size() / 4 * 6);
}

void ShowIn(GpuEffect& effect, int layer) {
    if (std::exchange(effect.layer, layer) != layer) gpu::World::MoveToLayer(effect.entity, layer);
}

void UpdateEffect(EffectRenderer& from) {
    // An effect on show also changes when its material is taken away or exchanged, or when its
    // node moves to another layer. Ready comes before the comparison, so that a material object it
    // replaces is noticed in the same update.
    if (GpuEffect* shown = from.m_gpu.get(); shown && shown->layer >= 0) {
        if (from.m_material) gpu::Ready(*from.m_material);
        from.m_hasChanged |= !from.m_material || shown->material != from.m_material->m_gpu ||
                             shown->layer != from.GetNode()->Layer();
    }
    if (!std::exchange(from.m_hasChanged, false)) return;

    // Shared by all effects to reuse its memory, so it has to be cleared for each, and updates
    // must not overlap.
    static std::vector<EffectVertex> vertices;
    vertices.clear();
    from.WriteQuads(vertices);
    // Quads beyond the limit are dropped: 70,000 vertices are 17,500 quads, of which 16,384
    // remain.
    const size_t quads = std::min(vertices.size() / 4, kMostQuads);
    // The buffer and the renderable stay for when there are quads again.
    if (quads == 0 || !from.m_material) {
        if (from.m_gpu) ShowIn(*from.m_gpu, -1);
        return;
    }
    gpu::Ready(*from.m_material);
    // The renderable is built with its material and its buffer, so another material or too little
    // room takes a new one. Fewer quads keep the larger buffer.
    if (!from.m_gpu || from.m_gpu->room < quads || from.m_gpu->material != from.m_material->m_gpu)
        from.m_gpu = MakeEffect(from, quads);
    Fill(*from.m_gpu, std::span(vertices).first(quads * 4));
    ShowIn(*from.m_gpu, from.GetNode()->Layer());
}

}  // namespace

DESCRIBE(EffectRenderer, Component) { FIELDS(m_material); }

void EffectRenderer::OnEnable() {
    // OnDisable has hidden the effect, and only a change makes the next update show it again.
    m_hasChanged = true;
    g_effects.push_back(this);
}
void EffectRenderer::OnDisable() {
    std::erase(g_effects, this);
    if (m_gpu && gpu::Engine()) ShowIn(*m_gpu, -1);
}

void gpu::Effects::Update() {
    for (EffectRenderer* effect : g_effects) UpdateEffect(*effect);
}

bool gpu::Effects::HaveChangedSince(uint64_t then) {
    return std::ranges::any_of(g_effects, [&](const EffectRenderer* effect) {
        const GpuEffect* const shown = effect->m_gpu.get();
        return shown && shown->layer >= 0 && shown->material->lastChange > then;
    });
}

bool gpu::Effects::AreShown() {
    return std::ranges::any_of(
        g_effects, [](const EffectRenderer* effect) { return effect->m_gpu && effect->m_gpu->layer >= 0; });
}

void gpu::Effects::AddTo(fl::Scene& scene, uint32_t mask) {
    // The test for a layer of at least 0 has to come first, because shifting by a negative number
    // is undefined. Layer 3 is in a mask of 8, as 8 >> 3 & 1 is 1.
    for (const EffectRenderer* effect : g_effects)
        if (const GpuEffect* shown = effect->m_gpu.get();
            shown && shown->layer >= 0 && mask >> shown->layer & 1)
            scene.addEntity(shown->entity);
}

void gpu::Effects::ForEachShader(uint32_t mask, const std::function<void(const Shader&)>& visit) {
    for (const EffectRenderer* effect : g_effects)
        if (const GpuEffect* shown = effect->m_gpu.get();
            shown && shown->layer >= 0 && mask >> shown->layer & 1)
            visit(*shown->material->shader);
}

void gpu::Effects::Stop() {
    for (EffectRenderer* effect : g_effects) {
        effect->m_gpu = nullptr;
        // With this the next update builds everything anew, including the shared indices, for
        // which g_quads has to be null.
        effect->m_hasChanged = true;
    }
    Discard(std::exchange(g_quads, nullptr));
}

}  // namespace torvex

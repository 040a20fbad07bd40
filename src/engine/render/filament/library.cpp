/*
 * Looks after the lifetime of the library's objects. Discard puts them into a list for their kind,
 * and FreeDiscarded destroys them together in an order in which nothing goes before its users. The
 * same lists count towards the handles in use, by which HasRoomFor decides whether another mesh
 * may be uploaded. Resources remember the engine they were made with, so that those of an earlier
 * one are never discarded into the present one.
 */
#include "engine/render/filament/library.h"

#include <utils/EntityManager.h>

#include "engine/devgui/gui.h"
#include "engine/devgui/pages.h"

namespace torvex {

GpuResource::GpuResource() : m_engine(gpu::EngineNumber()) {}
bool GpuResource::IsCurrent() const { return gpu::Engine() && m_engine == gpu::EngineNumber(); }

GpuTexture::~GpuTexture() {
    if (IsCurrent()) gpu::Discard(texture);
}
GpuShader::~GpuShader() {
    if (IsCurrent()) gpu::Discard(material);
}
GpuMesh::~GpuMesh() {
    if (!IsCurrent()) return;
    gpu::Discard(vertices);
    gpu::Discard(indices);
}

}  // namespace torvex

namespace torvex::gpu {
namespace {

uint64_t g_lastChange = 0;

// In the order in which the library lets go of them.
std::vector<utils::Entity> g_things;
std::vector<fl::MaterialInstance*> g_instances;
std::vector<fl::VertexBuffer*> g_vertices;
std::vector<fl::IndexBuffer*> g_indices;
std::vector<fl::RenderTarget*> g_targets;
std::vector<fl::Texture*> g_textures;
std::vector<fl::Material*> g_materials;

// Of the library's 8,192 small handles; the rest is left for the UI's buffers, cameras and new materials.
constexpr size_t kMaxHandles = 7400, kCrowdedHandles = 6000;
bool g_isCrowded = false, g_hasRefused = false;

size_t HandlesInUse() {
    // Discarded objects count until they are freed. With 100 meshes, 20 discarded vertex buffers,
    // 30 materials and 5 discarded instances it is 2 * 120 + 35 = 275.
    return 2 * (GpuMesh::count + g_vertices.size()) + GpuMaterial::count + g_instances.size();
}

const bool kHasPage = DeveloperPanel::AddPage("GPU objects", [] {
    Gui::Label(Format("Meshes: {0}. Materials: {1}. Textures: {2}.", GpuMesh::count.load(),
                      GpuMaterial::count.load(), GpuTexture::count.load()));
    Gui::Label(Format("Handles: {0} of {1}", HandlesInUse(), kMaxHandles));
});

template <class T>
void Keep(std::vector<T>& trash, T item) {
    // Null items and those that come without an engine are dropped silently, so callers needn't
    // check.
    if (Engine() && item) trash.push_back(item);
}
template <class T>
void Free(std::vector<T>& trash) {
    for (T item : trash) Engine()->destroy(item);
    trash.clear();
}

}  // namespace

uint64_t NoteChange() { return ++g_lastChange; }
uint64_t LastChange() { return g_lastChange; }

void Discard(fl::Texture* texture) { Keep(g_textures, texture); }
void Discard(fl::Material* material) { Keep(g_materials, material); }
void Discard(fl::MaterialInstance* material) { Keep(g_instances, material); }
void Discard(fl::VertexBuffer* vertices) { Keep(g_vertices, vertices); }
void Discard(fl::IndexBuffer* indices) { Keep(g_indices, indices); }
void Discard(fl::RenderTarget* target) { Keep(g_targets, target); }
void Discard(utils::Entity thing) {
    if (Engine() && !thing.isNull()) g_things.push_back(thing);
}

bool HasRoomFor(const Mesh& mesh) {
    // A mesh that is already uploaded takes no new handles, so it passes even when the renderer is
    // full.
    if (mesh.m_gpu && mesh.m_gpu->IsCurrent() && mesh.m_gpu->vertices) return true;
    // Only a note for the next FreeDiscarded, which then unloads unused resources before the limit
    // is reached.
    g_isCrowded |= HandlesInUse() >= kCrowdedHandles;
    const bool isFull = HandlesInUse() >= kMaxHandles;
    // Logs just when the state turns from having room to full, not for each mesh refused after
    // that.
    if (!std::exchange(g_hasRefused, isFull) && isFull)
        Debug::LogError("The renderer is full with {0} meshes; {1} and further ones wait for room.",
                        GpuMesh::count.load(), mesh.Name());
    return !isFull;
}

void FreeDiscarded() {
    // Comes first, so that what the unloading discards is freed by this same call.
    if (std::exchange(g_isCrowded, false)) Resources::UnloadUnused();
    for (const utils::Entity thing : g_things) {
        // This removes the components, which still use instances and buffers from the lists below;
        // only then is the entity itself given back.
        Engine()->destroy(thing);
        utils::EntityManager::get().destroy(thing);
    }
    g_things.clear();
    Free(g_instances);
    Free(g_vertices);
    Free(g_indices);
    Free(g_targets);
    Free(g_textures);
    Free(g_materials);
}

}  // namespace torvex::gpu

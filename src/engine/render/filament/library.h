// Filament, and the GPU objects that it holds for us. Only this folder includes it.
//
// Whatever the library made is given back through Discard: it frees in the right order after the frame, and a
// thing that outlives the renderer is freed with it.
#pragma once

#include <filament/Engine.h>
#include <filament/IndexBuffer.h>
#include <filament/Material.h>
#include <filament/MaterialInstance.h>
#include <filament/RenderTarget.h>
#include <filament/Renderer.h>
#include <filament/Scene.h>
#include <filament/Texture.h>
#include <filament/VertexBuffer.h>
#include <filament/View.h>
#include <utils/Entity.h>

#include <atomic>

#include "engine/render/gpu.h"

namespace fl = filament;

namespace torvex {

// How many of a kind exist.
template <class T>
struct Counted {
    static inline std::atomic<size_t> count = 0;
    Counted() { ++count; }
    Counted(const Counted&) = delete;
    ~Counted() { --count; }
};

// Resources outlive a renderer; what it made for them doesn't.
struct GpuResource {
    GpuResource();
    bool IsCurrent() const;

private:
    int m_engine;
};

struct GpuTexture : GpuResource, Counted<GpuTexture> {
    fl::Texture* texture = nullptr;  // none until it is first drawn
    // Prepared for that, from the largest to a single pixel; the bottom row comes first. With one level the graphics
    // card makes the others.
    std::vector<Pixels> levels;
    ~GpuTexture();
};
struct GpuShader : GpuResource {
    fl::Material* material = nullptr;
    ~GpuShader();
};
struct GpuMaterial : GpuResource, Counted<GpuMaterial> {
    fl::MaterialInstance* instance = nullptr;
    Shared<Shader> shader;                // what draws: the material's own, or a plainer one
    bool isPlain = false;                 // made for a level of plain shaders
    bool hasPicture = false;              // of its own; plain shaders differ by that
    bool isOutdated = false;              // the material has another one by now, or will have
    std::vector<fl::math::float4> shelf;  // the library takes a list only from its start
    std::vector<PropertyID> skyCubes;     // parameters that show the sky, for want of a cube of their own
    uint64_t lastChange = 0;              // of its values
    ~GpuMaterial();
};
struct GpuMesh : GpuResource, Counted<GpuMesh> {
    struct Vertex {
        fl::math::float3 position;
        fl::math::short4 tangents;
        fl::math::float2 uv;
        uint8_t colour[4];
    };
    fl::VertexBuffer* vertices = nullptr;  // none until it is first drawn
    fl::IndexBuffer* indices = nullptr;
    struct Range {
        size_t first, count;
    };
    // Triangles that lie together. A large place has many pieces, as an eye sees few of them at a time.
    struct Piece {
        std::vector<Range> parts;  // one for each part of the mesh
        Vector3 low{0}, high{0};
    };
    std::vector<Piece> pieces;
    std::vector<Vertex> readyVertices;  // prepared for the first frame
    std::vector<uint32_t> readyIndices;
    ~GpuMesh();
};

}  // namespace torvex

namespace torvex::gpu {

// None while no renderer runs.
fl::Engine* Engine();
// Draws a view into its texture, outside the window's frame, over a clear or the former picture.
void DrawAlone(fl::View& view, bool clears);
// Counts the engines that ran: what an earlier one made is gone with it.
int EngineNumber();

void Discard(fl::Texture* texture);
void Discard(fl::Material* material);
void Discard(fl::MaterialInstance* material);
void Discard(fl::VertexBuffer* vertices);
void Discard(fl::IndexBuffer* indices);
void Discard(fl::RenderTarget* target);
void Discard(utils::Entity thing);
void FreeDiscarded();

// The library has a fixed number of handles, and crashes when they run out. Near that, unused resources are unloaded
// after the frame; nearer still, new meshes are refused.
bool HasRoomFor(const Mesh& mesh);

// Numbers the changes of what is drawn, so that whoever keeps a picture can tell whether it is still right.
uint64_t NoteChange();
uint64_t LastChange();

// Each makes what the library needs, at the first call.
fl::Texture* Ready(Texture& texture, Shader::Parameter::Kind kind);
bool IsUploaded(const Texture& texture);
fl::Texture* MakeDepth(int width, int height);  // for a camera to draw into
fl::Material* Ready(Shader& shader);
fl::MaterialInstance* Ready(Material& material);
GpuMesh& Ready(Mesh& mesh);
// Grows when a material is outdated.
uint64_t MaterialsVersion();
// What a material mirrors while it has no cube; none without an air.
void SetSkyCube(fl::Texture* cube);
// For what holds up the next frame as long as the largest upload.
void TakeRoomForUploads();
// After a frame, which takes along what was uploaded.
void CountNextUploads();
// Brings changed ShaderGlobals to all materials.
void ApplyGlobals();

// The bytes stay until the library has read them.
template <class Descriptor, class T, class... More>
Descriptor HandOver(std::vector<T> data, More... more) {
    auto* const kept = new std::vector<T>(std::move(data));
    return Descriptor(
        kept->data(), kept->size() * sizeof(T), more...,
        [](void*, size_t, void* user) { delete static_cast<std::vector<T>*>(user); }, kept);
}

}  // namespace torvex::gpu

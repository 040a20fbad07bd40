// Renderables, lights and the environment, held in one Filament scene for each layer mask and background that a
// camera uses.
#pragma once

#include <filament/View.h>

#include "engine/render/filament/library.h"

namespace torvex {

struct GpuRenderable {
    struct Piece {  // of the mesh
        utils::Entity entity;
        std::vector<fl::MaterialInstance*> draws;  // one for each part that has triangles
        size_t triangles = 0;
    };
    std::vector<Piece> pieces;  // none without triangles
    std::shared_ptr<GpuMesh> mesh;
    std::vector<std::shared_ptr<GpuMaterial>> materials;
    uint64_t placeVersion = 0, materialsVersion = 0;
    int layer = -1;
    uint8_t lacks = 0;                    // surroundings that one of its shaders has no version for
    bool isWaitingForRoom = false;        // its mesh was refused; it asks again each frame
    bool isPlain = false;                 // drawn with plain shaders
    bool canCast = false, casts = false;  // a shadow
    bool hasMovingSurface = false;        // its shader always moves it, as it does the maps' sea
    Vector3 ownMiddle{0}, middle{0};      // in the node's space, and in the world
    float radius = 0;                     // around that, for nodes that aren't scaled
    ~GpuRenderable();
};
struct GpuLight {
    utils::Entity entity;
    uint64_t placeVersion = 0;
    ~GpuLight();
};

}  // namespace torvex

namespace torvex::gpu {

class World {
public:
    // Things whose surface always moves may be drawn apart from the others.
    enum class Part : uint8_t { All, Still, Moving };

    static void Stop();

    // Brings the library up to date with the game: before each camera draws.
    static void Update();

    // Whether anything that cameras may see has changed since then, a LastChange() of earlier. Update notices it.
    static bool HasChangedSince(uint64_t then, Part part);
    static void NoteChange();  // of a thing, or of a texture that things may show

    static bool HasMovingSurfaces();
    static void Show(Part part);  // where the moving ones stand, the still ones leave holes

    static fl::Scene* SceneOf(const Camera& camera);
    // The air's haze, tone and exposure, as far as the camera wants them.
    static void Dress(fl::View& view, fl::Camera& eye, const Camera& camera);

    // The library ends the program where a shader has no version for its surroundings. So a view sees only the layers of
    // what it can draw: one for each set of surroundings that shaders may lack.
    static uint8_t ViewLayer(uint8_t lacks) { return static_cast<uint8_t>(1 << lacks); }

    // Everything is drawn with one material; with none, with its own again.
    static void Replace(Material* material);

    // Draws and triangles of the things that a camera has in view.
    static std::pair<size_t, size_t> CountInView(const fl::Camera& eye, const Camera& camera);

    // Into the scenes that show a layer and out of all others; -1 is no layer.
    static void MoveToLayer(utils::Entity entity, int layer);
    // Takes a thing or lamp out of all scenes and frees it after the frame.
    static void Remove(utils::Entity entity);
};

}  // namespace torvex::gpu

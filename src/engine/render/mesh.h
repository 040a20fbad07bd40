// Triangle meshes, and the component that shows one.
#pragma once

#include "core/mesh_data.h"
#include "engine/object/component.h"
#include "engine/render/material.h"

namespace torvex {

struct GpuMesh;
struct GpuRenderable;

class Mesh : public Resource {
    REGISTERED(Mesh)
public:
    static constexpr std::string_view kFolder = "meshes";
    // A file that can't be read gives a box as a stand-in and a line in the log.
    static Shared<Mesh> FromFile(const std::string& path);

    explicit Mesh(MeshData data);
    Mesh(const Mesh&) = delete;

    const MeshData& Data() const { return m_data; }
    const Vector3& Low() const { return m_low; }  // corners of the box that holds it
    const Vector3& High() const { return m_high; }
    void Replace(MeshData data);

    std::shared_ptr<GpuMesh> m_gpu;  // for the renderer

private:
    MeshData m_data;
    Vector3 m_low{0}, m_high{0};
};

// Shows a mesh where its node stands. Each slot of the mesh has a material; one without an entry here uses the
// material that is called like the slot.
class MeshRenderer : public Component {
    REGISTERED(MeshRenderer)
public:
    Shared<Mesh> GetMesh() const { return m_mesh.Get(); }
    void SetMesh(Shared<Mesh> mesh);
    // Another mesh with the same slots; their materials stay.
    void SwapMesh(Shared<Mesh> mesh);

    int SlotCount() const;
    const std::string& SlotName(int slot) const;
    // The material that others may use too: a change shows on all of them.
    Shared<Material> SharedMaterial(int slot) const;
    // A copy that belongs to this renderer alone, made at the first call.
    Shared<Material> OwnMaterial(int slot);
    void SetMaterial(int slot, Shared<Material> material);

    bool CastsShadows() const { return m_castsShadows; }
    void SetCastsShadows(bool casts);
    bool m_isShadowOnly = false;  // its material shows nothing, so it is left out where no shadows are drawn
    bool m_isOccluded = false;    // something hides it from the camera that draws now

    void OnEnable() override;
    void OnDisable() override;

    std::shared_ptr<GpuRenderable>
        m_gpu;  // for the renderer; none until drawn, and after each change of the above

private:
    void FillSlots() const;

    Asset<Mesh> m_mesh;
    OrderedMap<std::string, Asset<Material>> m_materials;
    bool m_castsShadows = true;

    struct Slot {
        Asset<Material> material;
        bool isOwn = false;
    };
    mutable std::vector<Slot> m_slots;  // one for each part of the mesh, once asked for
};

}  // namespace torvex

/*
 * Loads meshes and manages the materials that a renderer shows them with. A mesh file holds either
 * the triangles themselves or a group that is merged from a library beside it. The material slots
 * of a renderer are filled on first use and emptied when its mesh changes. Setters that alter what
 * is drawn drop m_gpu, so that nothing outdated is kept there.
 */
#include "engine/render/mesh.h"

#include <filesystem>

#include "core/files.h"
#include "core/log.h"
#include "core/mesh_group.h"
#include "engine/app/main_thread.h"
#include "engine/render/gpu.h"
#include "engine/render/renderer.h"

namespace torvex {
namespace {

MeshData Box() {
    MeshData box;
    box.parts.push_back({"missing", {}});
    // Each side has four vertices of its own, so its normal is flat. Side 0 has out (0.5, 0, 0),
    // right (0, 0.5, 0) and up (0, 0, 0.5). On the opposite side up flips along with out, which
    // keeps the winding the same seen from outside.
    for (int side = 0; side < 6; ++side) {
        Vector3 out(0), right(0), up(0);
        out[side % 3] = side < 3 ? 0.5f : -0.5f;
        right[(side + 1) % 3] = 0.5f;
        up = Cross(out, right) * 2.0f;
        const auto first = static_cast<uint32_t>(box.vertices.size());
        for (const Vector2 corner : {Vector2(-1, -1), Vector2(1, -1), Vector2(1, 1), Vector2(-1, 1)})
            box.vertices.push_back(
                {out + right * corner.x + up * corner.y, out * 2.0f, corner * 0.5f + 0.5f, Vector4(1)});
        for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) box.parts[0].indices.push_back(first + corner);
    }
    return box;
}

MeshData Read(const std::string& path) {
    const std::string bytes = ReadFile(path).value_or("");
    const std::optional<MeshGroup> group = MeshGroup::FromBytes(bytes);
    if (!group) return MeshData::FromBytes(bytes);

    // All groups of a track come one after the other, and from one library that lies beside them.
    thread_local std::pair<std::string, MeshData> last;
    // Each thread remembers only its last library, so loading threads share nothing here. If
    // reading the new one throws, the old pair stays whole.
    const std::string library = std::filesystem::path(path).replace_filename(group->library + ".mesh");
    if (last.first != library) last = {library, MeshData::FromBytes(ReadFile(library).value_or(""))};
    return group->Merge(last.second);
}

}  // namespace

DESCRIBE(Mesh, Record) {}
DESCRIBE(MeshRenderer, Component) { FIELDS(m_mesh, m_materials, m_castsShadows, m_isShadowOnly); }

Shared<Mesh> Mesh::FromFile(const std::string& path) {
    try {
        const Shared<Mesh> mesh = Make<Mesh>(Read(path));
        if (Renderer::IsRunning() && !MainThread::IsCurrent()) gpu::PrepareUpload(*mesh);
        return mesh;
    } catch (const ContentError& error) {
        LogError(path + ": " + error.what());
        return Make<Mesh>(Box());
    }
}

Mesh::Mesh(MeshData data) { Replace(std::move(data)); }
// The bounds are taken anew with the data, because Low and High answer from them.
void Mesh::Replace(MeshData data) {
    m_data = std::move(data);
    std::tie(m_low, m_high) = m_data.Bounds();
    m_gpu = nullptr;
}

void MeshRenderer::SetMesh(Shared<Mesh> mesh) {
    m_mesh = Asset<Mesh>(std::move(mesh));
    m_slots.clear();
    m_gpu = nullptr;
}

void MeshRenderer::SwapMesh(Shared<Mesh> mesh) {
    if (mesh == GetMesh()) return;
    // SetMesh empties m_slots, so they are saved first. They return only if the number of slots is
    // equal; otherwise FillSlots chooses anew by name.
    std::vector<Slot> slots = std::move(m_slots);
    SetMesh(std::move(mesh));
    if (std::ssize(slots) == SlotCount()) m_slots = std::move(slots);
}

int MeshRenderer::SlotCount() const { return m_mesh ? static_cast<int>(m_mesh->Data().parts.size()) : 0; }
const std::string& MeshRenderer::SlotName(int slot) const {
    return m_mesh->Data().parts.at(static_cast<size_t>(slot)).slot;
}

void MeshRenderer::FillSlots() const {
    // Does nothing once filled, so materials from SetMaterial survive.
    if (!m_slots.empty() || !m_mesh) return;
    for (const MeshData::Part& part : m_mesh->Data().parts) {
        const Asset<Material>* chosen = m_materials.Find(part.slot);
        m_slots.push_back({chosen ? *chosen : Asset<Material>(part.slot)});
    }
}

Shared<Material> MeshRenderer::SharedMaterial(int slot) const {
    FillSlots();
    return m_slots.at(static_cast<size_t>(slot)).material.Get();
}
Shared<Material> MeshRenderer::OwnMaterial(int slot) {
    const Shared<Material> shared = SharedMaterial(slot);
    // No material, or one that is already a copy, is returned as it is.
    if (!shared || m_slots[static_cast<size_t>(slot)].isOwn) return shared;
    SetMaterial(slot, shared.Clone());
    // Must follow SetMaterial, which replaces the whole slot and so resets isOwn.
    m_slots[static_cast<size_t>(slot)].isOwn = true;
    return SharedMaterial(slot);
}
void MeshRenderer::SetMaterial(int slot, Shared<Material> material) {
    FillSlots();
    m_slots.at(static_cast<size_t>(slot)) = {Asset<Material>(std::move(material))};
    m_gpu = nullptr;
}
void MeshRenderer::SetCastsShadows(bool casts) {
    if (m_castsShadows == casts) return;
    m_castsShadows = casts;
    m_gpu = nullptr;
}

void MeshRenderer::OnEnable() { gpu::Show(*this); }
void MeshRenderer::OnDisable() { gpu::Hide(*this); }

}  // namespace torvex

/*
 * Draws one material over a whole target. Curtain is the geometry, either a single triangle or a
 * grid, and can also stand in an ordinary scene as its background. FullScreenPass puts a curtain
 * into a scene of its own with a view and a camera, and DrawInto points that view at a texture and
 * draws it once. Cover does all of this for a single use.
 */
#include "engine/render/filament/full_screen.h"

#include <filament/RenderableManager.h>
#include <filament/Viewport.h>
#include <utils/EntityManager.h>

#include "engine/render/filament/world.h"

namespace torvex::gpu {

// A single triangle, of which the window sees a half, has no edge within it.
Curtain::Curtain(const fl::MaterialInstance* material, int cells)
    : entity(utils::EntityManager::get().create()) {
    // The long side runs through the corner (1, 1), so the triangle just covers the square from -1
    // to 1.
    std::vector<fl::math::float3> vertices{{-1, -1, 1}, {3, -1, 1}, {-1, 3, 1}};
    std::vector<uint16_t> indices{0, 1, 2};
    if (cells > 1) {
        vertices.clear();
        indices.clear();
        const int row = cells + 1;
        for (int i = 0; i < row * row; ++i) {
            const auto at = [cells](int line) {
                return 2 * static_cast<float>(line) / static_cast<float>(cells) - 1;
            };
            vertices.push_back({at(i % row), at(i / row), 1});
            // The last vertex of a row and those of the last row begin no cell.
            if (i % row == cells || i / row == cells) continue;
            // The first of 16 by 16 cells gets the triangles 0, 1, 17 and 17, 1, 18.
            for (const int index : {i, i + 1, i + row, i + row, i + 1, i + row + 1})
                indices.push_back(static_cast<uint16_t>(index));
        }
    }
    m_vertices = fl::VertexBuffer::Builder()
                     .vertexCount(static_cast<uint32_t>(vertices.size()))
                     .bufferCount(1)
                     .attribute(fl::VertexAttribute::POSITION, 0, fl::VertexBuffer::AttributeType::FLOAT3)
                     .build(*Engine());
    m_vertices->setBufferAt(*Engine(), 0, HandOver<fl::backend::BufferDescriptor>(std::move(vertices)));
    m_indices = fl::IndexBuffer::Builder()
                    .indexCount(static_cast<uint32_t>(indices.size()))
                    .bufferType(fl::IndexBuffer::IndexType::USHORT)
                    .build(*Engine());
    m_indices->setBuffer(*Engine(), HandOver<fl::backend::BufferDescriptor>(std::move(indices)));
    constexpr uint8_t kLast = 7;  // most of it is hidden by then
    // No bounding box is given, which the library accepts only with culling and both kinds of
    // shadows off.
    fl::RenderableManager::Builder(1)
        .geometry(0, fl::RenderableManager::PrimitiveType::TRIANGLES, m_vertices, m_indices)
        .material(0, material)
        .priority(kLast)
        .culling(false)
        .castShadows(false)
        .receiveShadows(false)
        .build(*Engine(), entity);
}
Curtain::~Curtain() {
    Discard(entity);
    Discard(m_vertices);
    Discard(m_indices);
}

// Post-processing is off so that the target receives the shader's values as they are, without tone
// mapping.
FullScreenPass::FullScreenPass(const fl::MaterialInstance* material)
    : view(Engine()->createView()),
      m_curtain(material),
      m_eye(utils::EntityManager::get().create()),
      m_scene(Engine()->createScene()) {
    m_scene->addEntity(m_curtain.entity);
    view->setScene(m_scene);
    view->setCamera(Engine()->createCamera(m_eye));
    view->setPostProcessingEnabled(false);
    view->setShadowingEnabled(false);
}
// The view goes before the scene and the camera it uses. The curtain follows after this body, as a
// member.
FullScreenPass::~FullScreenPass() {
    Engine()->destroy(view);
    Engine()->destroy(m_scene);
    Engine()->destroyCameraComponent(m_eye);
    utils::EntityManager::get().destroy(m_eye);
}
void FullScreenPass::SetSize(int width, int height) {
    view->setViewport({0, 0, static_cast<uint32_t>(width), static_cast<uint32_t>(height)});
}

void DrawInto(RenderTexture& target, FullScreenPass& pass) {
    fl::RenderTarget* const into = fl::RenderTarget::Builder()
                                       .texture(fl::RenderTarget::AttachmentPoint::COLOR,
                                                Ready(target, Shader::Parameter::Kind::Texture))
                                       .build(*Engine());
    // The viewport is taken from the target each time, so one pass can serve targets of different
    // sizes.
    pass.SetSize(target.Width(), target.Height());
    pass.view->setRenderTarget(into);
    DrawAlone(*pass.view, true);
    World::NoteChange();
    Discard(into);
}

void Cover(RenderTexture& target, Material& material) {
    // Without an engine the target stays as it is.
    if (!Engine()) return;
    FullScreenPass pass(Ready(material));
    DrawInto(target, pass);
}

}  // namespace torvex::gpu

/*
 * Shows the UI's drawings through a flat view of its own, over the scene or into a texture. Each
 * drawing fills a sheet with its triangles and one material a run, and sheets are kept by their
 * place in the list until a drawing of another version comes there. Update must run before Draw,
 * DrawInto and IsWhole, which need the screen it makes. Large uploads and new shaders are spread
 * over frames, and a sheet that still lacks runs is filled again at the next update. Captured UI
 * goes through the same sheets, so the window needs another Update after DrawOver.
 */
#include "engine/render/filament/ui_renderer.h"

#include <filament/Camera.h>
#include <filament/RenderableManager.h>
#include <filament/TransformManager.h>
#include <filament/Viewport.h>
#include <utils/EntityManager.h>

#include <bit>
#include <set>

#include "engine/app/window.h"
#include "engine/render/filament/frame_of_reference.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"
#include "engine/uikit/captured_ui.h"
#include "engine/uikit/glyph_atlas.h"

namespace torvex::gpu {
namespace {

constexpr float kDepth = 1000;  // from the eye to the hindmost drawing; the next ones stand one nearer each

// One drawing as the library has it.
struct Sheet {
    // 0 stands for a sheet that is new or lacks some runs, so no drawing may use it as its
    // version.
    uint64_t version = 0;
    utils::Entity entity = utils::EntityManager::get().create();
    GpuMesh triangles;
    // Keeps the materials alive whose instances the entity draws with.
    std::vector<Shared<Material>> materials;  // one a run
};

// All that the library holds for the UI. Members are made in the order they stand here, and the
// lens needs the eye. Both making and ending it need the engine.
struct Screen {
    fl::Scene* scene = Engine()->createScene();
    fl::View* view = Engine()->createView();
    utils::Entity eye = utils::EntityManager::get().create();
    fl::Camera* lens = Engine()->createCamera(eye);
    Shared<Texture> letters;
    std::vector<std::unique_ptr<Sheet>> sheets;  // from back to front

    Screen() {
        view->setScene(scene);
        view->setCamera(lens);
        // Blends over what the target already shows, and without post-processing the library's
        // tone mapping leaves the UI's colours alone.
        view->setBlendMode(fl::View::BlendMode::TRANSLUCENT);
        view->setPostProcessingEnabled(false);
        view->setShadowingEnabled(false);
    }
    ~Screen() {
        while (!sheets.empty()) RemoveLast();
        // The global would otherwise keep the texture of the letters beyond the screen. Sheets
        // went first, as taking them out needs the scene.
        ShaderGlobals::Set("letters", Shared<Texture>());
        Engine()->destroy(view);
        Engine()->destroy(scene);
        Engine()->destroyCameraComponent(eye);
        utils::EntityManager::get().destroy(eye);
    }
    void RemoveLast() {
        scene->remove(sheets.back()->entity);
        Discard(sheets.back()->entity);
        sheets.pop_back();
    }
};
std::unique_ptr<Screen> g_screen;
bool g_hidesScene = false;

// Letters have one byte a pixel, and a few rows change at a time.
void UpdateLetters(Shared<Texture>& letters) {
    constexpr auto kSide = static_cast<uint32_t>(GlyphAtlas::kSide);
    // Taken even when the texture is new, so that the same rows do not count as changed again next
    // time. A new texture then replaces the range by all rows.
    auto [from, to] = GlyphAtlas::TakeChangedRows();
    if (!letters) {
        // Made without pixels and given its library texture by hand. IsUploaded then holds, and
        // Ready never looks for a picture in it.
        letters = Make<Texture>(Pixels());
        letters->m_repeats = false;
        letters->m_gpu = std::make_shared<GpuTexture>();
        letters->m_gpu->texture = fl::Texture::Builder()
                                      .width(kSide)
                                      .height(kSide)
                                      .levels(1)
                                      .format(fl::Texture::InternalFormat::R8)
                                      .build(*Engine());
        ShaderGlobals::Set("letters", letters);
        from = 0;
        to = GlyphAtlas::kSide;
    }
    if (from == to) return;
    const uint8_t* const cover = GlyphAtlas::Cover().data();
    // A copy of its own for the library, as the atlas may change before the upload is done. Rows
    // 10 to 14 make four rows, the last one not included.
    std::vector<uint8_t> rows(cover + size_t(from) * kSide, cover + size_t(to) * kSide);
    letters->m_gpu->texture->setImage(*Engine(), 0, 0, static_cast<uint32_t>(from), kSide,
                                      static_cast<uint32_t>(to - from),
                                      HandOver<fl::Texture::PixelBufferDescriptor>(
                                          std::move(rows), fl::Texture::Format::R, fl::Texture::Type::UBYTE));
}

Shared<Shader> ShaderFor(const UiBatch& run) {
    // A run's own material comes first, then the mask, then the kinds. A run that mixes kinds
    // matches none of the single ones and gets the general "ui".
    if (run.material) return run.material->GetShader();
    return Resources::Load<Shader>(run.mask                         ? "ui_masked"
                                   : run.kinds == UiBatch::Colours  ? "ui_colour"
                                   : run.kinds == UiBatch::Pictures ? "ui_picture"
                                   : run.kinds == UiBatch::Glyphs   ? "ui_letters"
                                                                    : "ui");
}

Shared<Material> MaterialFor(const UiBatch& run, const Shared<Shader>& shader) {
    // A run's own material is cloned, so that the picture and mask set here do not show up
    // elsewhere it is used.
    const Shared<Material> material = run.material ? run.material.Clone() : Make<Material>(shader);
    material->Set("picture", run.picture);
    // The plain shaders are chosen for runs without a mask and need no more. A material of the
    // run's own has to be told that there is none.
    if (!run.mask && !run.material) return material;
    material->Set("isMasked", static_cast<bool>(run.mask));
    if (run.mask) {
        material->Set("mask", run.mask);
        material->Set("maskAxes", Vector4(run.toMask.x, run.toMask.y));
        material->Set("maskOrigin", run.toMask.origin);
        material->Set("maskUv", run.maskUv);
    }
    return material;
}

void HandOverTriangles(const UiDrawing& drawing, GpuMesh& to) {
    using Attribute = fl::VertexAttribute;
    using Type = fl::VertexBuffer::AttributeType;
    constexpr uint8_t kStride = sizeof(UiVertex);
    // The library's buffers have a fixed size, so a changed drawing gets new ones. Fill must build
    // the entity anew afterwards, as it still names the old.
    Discard(to.vertices);
    to.vertices = fl::VertexBuffer::Builder()
                      .vertexCount(static_cast<uint32_t>(drawing.vertices.size()))
                      .bufferCount(1)
                      .attribute(Attribute::POSITION, 0, Type::FLOAT2, offsetof(UiVertex, position), kStride)
                      .attribute(Attribute::UV0, 0, Type::FLOAT2, offsetof(UiVertex, uv), kStride)
                      .attribute(Attribute::UV1, 0, Type::FLOAT2, offsetof(UiVertex, uv1), kStride)
                      .attribute(Attribute::CUSTOM0, 0, Type::FLOAT4, offsetof(UiVertex, clip), kStride)
                      .attribute(Attribute::CUSTOM1, 0, Type::FLOAT2, offsetof(UiVertex, clipRadius), kStride)
                      .attribute(Attribute::COLOR, 0, Type::UBYTE4, offsetof(UiVertex, colour), kStride)
                      .normalized(Attribute::COLOR)
                      .build(*Engine());
    to.vertices->setBufferAt(*Engine(), 0, HandOver<fl::backend::BufferDescriptor>(drawing.vertices));
    Discard(to.indices);
    to.indices = fl::IndexBuffer::Builder()
                     .indexCount(static_cast<uint32_t>(drawing.indices.size()))
                     .bufferType(fl::IndexBuffer::IndexType::UINT)
                     .build(*Engine());
    to.indices->setBuffer(*Engine(), HandOver<fl::backend::BufferDescriptor>(drawing.indices));
}

// Where no graphics card draws, the driver compiles a shader anew for textures that differ in these.
using TextureTraits = std::array<bool, 5>;
TextureTraits TraitsOf(const Shared<Texture>& texture) {
    const auto isPower = [](int pixels) { return std::has_single_bit(static_cast<unsigned>(pixels)); };
    if (!texture) return {};
    // The leading true tells a picture with none of the other traits from no picture at all. A
    // side of 256 pixels is a power of two, one of 300 is not.
    return {true, isPower(texture->Width()), isPower(texture->Height()), texture->m_repeats,
            texture.As<RenderTexture>() != nullptr};
}
// What has been let through so far, by shader, picture and mask. It outlives the sheets, as the
// driver need not compile the same again for another drawing.
std::set<std::tuple<std::string, TextureTraits, TextureTraits>> g_compiled;

// Atlases are large, and a shader takes as long to compile. Where several are new at once, what shows the others waits
// for one of the next frames.
bool IsDue(const UiBatch& run, const Shader& shader) {
    // A picture that is already there costs nothing. A new one needs room, and its upload counts
    // towards it, which may leave none for the shader below.
    if (run.picture && !IsUploaded(*run.picture)) {
        if (!HasRoomForUploads()) return false;
        Upload(*run.picture);
    }
    if (!Renderer::IsSoftware()) return true;
    std::tuple version(shader.Name(), TraitsOf(run.picture), TraitsOf(run.mask));
    if (g_compiled.contains(version)) return true;
    if (run.picture && !HasRoomForUploads()) return false;  // plain boxes may hide the scene
    // One new shader uses up the whole room, so the next run with a picture that needs another one
    // waits until uploads are counted anew.
    TakeRoomForUploads();
    g_compiled.insert(std::move(version));
    return true;
}

void Fill(Sheet& sheet, const UiDrawing& drawing, bool isForPhoto) {
    HandOverTriangles(drawing, sheet.triangles);
    sheet.materials.clear();
    std::vector<const UiBatch*> runs;
    for (const UiBatch& run : drawing.runs) {
        const Shared<Shader> shader = ShaderFor(run);
        // A photo cannot wait for a later frame, so it takes every run at once.
        if (!isForPhoto && !IsDue(run, *shader)) continue;
        runs.push_back(&run);
        Upload(*sheet.materials.emplace_back(MaterialFor(run, shader)));
    }
    fl::RenderableManager::Builder builder(runs.size());
    builder.culling(false).castShadows(false).receiveShadows(false);
    // Runs are numbered after those left out, without gaps. The blend order keeps them as the
    // drawing lists them; the library might otherwise sort them differently.
    for (size_t i = 0; i < runs.size(); ++i)
        builder.material(i, Ready(*sheet.materials[i]))
            .blendOrder(i, static_cast<uint16_t>(i))
            .geometry(i, fl::RenderableManager::PrimitiveType::TRIANGLES, sheet.triangles.vertices,
                      sheet.triangles.indices, runs[i]->first, runs[i]->count);
    builder.build(*Engine(), sheet.entity);
    // With 3 of 5 runs ready the version stays 0, which differs from the drawing's, and the next
    // ShowOnly fills the sheet again.
    sheet.version = runs.size() == drawing.runs.size() ? drawing.version : 0;
}

void Place(const Sheet& sheet, const Matrix4& toPixels, float height) {
    auto& places = Engine()->getTransformManager();
    if (!places.hasComponent(sheet.entity)) places.create(sheet.entity);
    fl::math::mat4f place = ToLibrary(toPixels);
    // Replaces any depth of the drawing itself. Sheet 0 stands at -1000 and sheet 5 at -995,
    // before it. The lens sees from 1 to 2000, which gives room for sheets 0 to 999.
    place[3].z = height - kDepth;
    places.setTransform(places.getInstance(sheet.entity), place);
}

// The whole window, on so many pixels.
void Aim(int width, int height) {
    // Measured in the window's units whatever the number of pixels: a window of 1920 by 1080 aimed
    // at 960 by 540 shows the same at half the size.
    g_screen->lens->setProjection(fl::Camera::Projection::ORTHO, 0, Window::Width(), 0, Window::Height(), 1,
                                  2 * kDepth);
    g_screen->view->setViewport({0, 0, static_cast<uint32_t>(width), static_cast<uint32_t>(height)});
}

// With an opaque plain box, behind which nothing can be seen.
bool CoversWindow(const UiDrawing* drawing) {
    if (drawing->isInWorld) return false;
    const auto covers = [&](const Vector2& low, const Vector2& high) {
        constexpr float kPixel = 1;  // what rounding may leave open
        const Vector2 from(drawing->toWorld * Vector4(low, 0, 1)), to(drawing->toWorld * Vector4(high, 0, 1));
        // In a window of 1920 by 1080, a box from (0.5, 0) to (1919.5, 1080) still covers it, as
        // 1919.5 is above 1919.
        return std::max(from.x, from.y) < kPixel && to.x > static_cast<float>(Window::Width()) - kPixel &&
               to.y > static_cast<float>(Window::Height()) - kPixel;
    };
    for (const UiBatch& run : drawing->runs) {
        if (!(run.kinds & UiBatch::Colours)) continue;
        // Takes a box as six indices: corner 0 is its low end, 2 its high end, and 1 and 5 are the
        // two others. Triangles that do not fit this pattern are passed over.
        for (uint32_t i = run.first; i + 6 <= run.first + run.count; i += 6) {
            const auto vertex = [&](uint32_t corner) -> const UiVertex& {
                return drawing->vertices[drawing->indices[i + corner]];
            };
            const UiVertex &low = vertex(0), &high = vertex(2);
            const bool isBox = vertex(1).position == Vector2(low.position.x, high.position.y) &&
                               vertex(5).position == Vector2(high.position.x, low.position.y);
            // The top byte is the alpha, and the bits common to both corners are 255 only when
            // both are. Rounded corners or a clip smaller than the window would let the scene
            // show.
            if (isBox && (low.colour & high.colour) >> 24 == 255 && low.clipRadius == 0 &&
                covers(low.position, high.position) &&
                covers(Vector2(low.clip), Vector2(low.clip.z, low.clip.w)))
                return true;
        }
    }
    return false;
}

void ShowOnly(const std::vector<const UiDrawing*>& drawings, bool isForPhoto) {
    if (!g_screen) g_screen = std::make_unique<Screen>();
    auto& sheets = g_screen->sheets;
    UpdateLetters(g_screen->letters);
    size_t count = 0;
    for (const UiDrawing* drawing : drawings) {
        // Sheets go by place and not by drawing. When one is inserted at the back, those after it
        // meet other drawings and are filled again where the versions differ.
        if (count == sheets.size()) {
            sheets.push_back(std::make_unique<Sheet>());
            g_screen->scene->addEntity(sheets.back()->entity);
        }
        Sheet& sheet = *sheets[count];
        if (sheet.version != drawing->version) Fill(sheet, *drawing, isForPhoto || Quality::drawsAllPixels);
        // The count is both the height of this sheet and the place of the next. Sheets left over
        // from a longer list are removed below.
        Place(sheet, drawing->toWorld, static_cast<float>(count++));
    }
    while (sheets.size() > count) g_screen->RemoveLast();
    if (isForPhoto) TakeRoomForUploads();  // where no graphics card draws, shaders may be compiled for it
}

}  // namespace

void UiRenderer::Update(bool isForPhoto) {
    const std::vector<const UiDrawing*>& drawings = DrawUi();
    // Judged by the drawings and not by the sheets, so a covering box counts from the frame in
    // which it appears.
    g_hidesScene = std::ranges::any_of(drawings, CoversWindow);
    ShowOnly(drawings, isForPhoto);
}
bool UiRenderer::HidesScene() { return g_hidesScene; }
bool UiRenderer::IsWhole() {
    // True as well when there are no sheets at all.
    return std::ranges::all_of(g_screen->sheets, [](const auto& sheet) { return sheet->version != 0; });
}

void UiRenderer::Draw(fl::Renderer& renderer) {
    if (g_screen->sheets.empty()) return;
    Aim(Window::Width(), Window::Height());
    renderer.render(g_screen->view);
}

void UiRenderer::DrawInto(fl::RenderTarget& target, int width, int height, bool clears) {
    Aim(width, height);
    g_screen->view->setRenderTarget(&target);
    DrawAlone(*g_screen->view, clears);
    // The view is shared with Draw, which would go on drawing into the texture if the target
    // stayed.
    g_screen->view->setRenderTarget(nullptr);
}

void UiRenderer::DrawOver(fl::RenderTarget& target, int width, int height, const Camera& captured) {
    const std::vector<const UiDrawing*>& drawings = DrawCapturedUi(captured);
    // Leaves before ShowOnly, so that the window's sheets stay as they are when there is nothing
    // to add.
    if (drawings.empty()) return;
    ShowOnly(drawings, /*isForPhoto:*/ true);
    DrawInto(target, width, height, /*clears:*/ false);
}

void UiRenderer::Stop() {
    // Has to happen while the engine is still there, since the screen gives its parts back to it.
    // Another engine would compile the shaders anew, so their list goes too.
    g_screen = nullptr;
    g_compiled.clear();
}

}  // namespace torvex::gpu

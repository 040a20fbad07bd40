// Textures, shaders, materials and meshes as the library wants them.
#include <filament/TextureSampler.h>

#include "core/error.h"
#include "engine/app/main_thread.h"
#include "engine/render/filament/frame_of_reference.h"
#include "engine/render/filament/library.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"

namespace torvex {
namespace {

using Kind = Shader::Parameter::Kind;

// A value that holds for all materials whose shader knows the name. hasChanged marks what
// ApplyGlobals has yet to hand on.
struct Global {
    PropertyID name;
    Material::Value value;
    bool hasChanged = false;
};
std::vector<Global> g_globals;
// All that live. Never freed: materials of the pool of resources end after this file's variables.
std::vector<GpuMaterial*>& g_materials = *new std::vector<GpuMaterial*>;
// Rises whenever Invalidate drops a library material, so whoever keeps the number from
// MaterialsVersion() can tell that instances it holds may be outdated.
uint64_t g_materialsVersion = 0;
// Fills cube parameters that have no picture of their own. While it is null, the cube of StandIn
// does.
fl::Texture* g_skyCube = nullptr;
// The room is asked for before an upload and not during one, so a single large texture may
// overshoot it. Two pictures of 1024 by 1024 take 4 MiB each in their largest level alone, and
// with them the room is gone.
constexpr size_t kBytesInFrame = 8 << 20;
size_t g_uploadedBytes = 0;  // of textures, since the last frame

// An unknown name gets an entry, even when it is only read. The reference points into the vector,
// so it must not be kept over a call that may add another name.
Global& FindGlobal(PropertyID name) {
    for (Global& global : g_globals)
        if (global.name == name) return global;
    return g_globals.emplace_back(Global{name, {}, false});
}

// What a program draws has no time for the finest filters.
fl::TextureSampler SamplerOf(const Texture& texture) {
    using Min = fl::TextureSampler::MinFilter;
    using Wrap = fl::TextureSampler::WrapMode;
    const bool isSoftware = Renderer::IsSoftware();
    const auto* drawn = dynamic_cast<const RenderTexture*>(&texture);
    // A drawn texture decides for itself, except that plain quality without a graphics card
    // overrules it. Pictures from files blend between levels only where a graphics card draws.
    const bool isTrilinear =
        drawn ? drawn->m_isTrilinear && !(isSoftware && Quality::Current().isPlain) : !isSoftware;
    // Pictures from files count as having smaller levels, which Ready always makes for them. A
    // drawn texture without them must not get a filter that reads them.
    const bool hasMipLevels = !drawn || drawn->GetForm().hasMipLevels;
    fl::TextureSampler sampler(!hasMipLevels ? Min::LINEAR
                               : isTrilinear ? Min::LINEAR_MIPMAP_LINEAR
                                             : Min::LINEAR_MIPMAP_NEAREST,
                               fl::TextureSampler::MagFilter::LINEAR,
                               texture.m_repeats ? Wrap::REPEAT : Wrap::CLAMP_TO_EDGE);
    if (!isSoftware) sampler.setAnisotropy(8);
    return sampler;
}

// A sampler without a picture would end the program.
Texture& StandIn(Kind kind) {
    // Called once for flat and once for layers: the two look alike, but a texture holds one
    // library texture, and Ready makes a plain one for the first and an array for the second.
    const auto white = [] {
        Pixels pixel(1, 1);
        std::fill(pixel.rgba.begin(), pixel.rgba.end(), uint8_t{255});
        return Make<Texture>(pixel);
    };
    // Made at the first call and kept from then on. The cube is a render texture because Ready
    // builds cubes only from a form, not from pixels.
    static const Shared<Texture> flat = white(), layers = white(),
                                 cube = Make<RenderTexture>(1, 1, RenderTexture::Form{.isCube = true});
    return kind == Kind::Cube ? *cube : kind == Kind::Layers ? *layers : *flat;
}

// Nothing happens when the shader that draws lacks the name.
void Pass(const Material::Value& value, PropertyID name, GpuMaterial& material) {
    // The shader that draws may be a sibling with other parameters than the material's own shader,
    // so the place is looked up by name here and never taken over from the material.
    const auto place = material.shader->Find(name);
    if (!place) return;
    const auto& [ownName, kind, shelfPlace, id] = material.shader->Parameters()[*place];
    const char* to = ownName.c_str();
    const Vector4& v = value.number[0];
    fl::MaterialInstance& instance = *material.instance;
    // Noted ahead of both ways out, so a value on the shelf counts as a change just as one with
    // its own parameter does.
    material.lastChange = gpu::NoteChange();
    // Such parameters share one array named "shelf". It is sent from its start up to the changed
    // place: for place 2 it grows to at least 3 entries, new ones being 0, the third is written,
    // and entries 0 to 2 go out.
    if (shelfPlace >= 0) {
        const size_t count = static_cast<size_t>(shelfPlace) + 1;
        material.shelf.resize(std::max(material.shelf.size(), count), fl::math::float4(0));
        material.shelf[count - 1] = {v.x, v.y, v.z, v.w};
        return instance.setParameter("shelf", material.shelf.data(), count);
    }
    switch (kind) {
        case Kind::Number: instance.setParameter(to, v.x); break;
        case Kind::Bool: instance.setParameter(to, v.x != 0); break;
        case Kind::Vector2: instance.setParameter(to, fl::math::float2(v.x, v.y)); break;
        case Kind::Vector3: instance.setParameter(to, fl::math::float3(v.x, v.y, v.z)); break;
        case Kind::Vector4: instance.setParameter(to, fl::math::float4(v.x, v.y, v.z, v.w)); break;
        // The library's space is mirrored against the engine's, so a matrix cannot go over as it
        // is.
        case Kind::Matrix: instance.setParameter(to, gpu::Unmirrored(value.number)); break;
        case Kind::Texture:
        case Kind::Layers:
        case Kind::Cube: {
            // Erased first and added again only when the cube has no picture, so a name is listed
            // at most once, and a material that gets its own cube no longer follows the sky.
            std::erase(material.skyCubes, id);
            if (kind == Kind::Cube && !value.texture) material.skyCubes.push_back(id);
            Texture& texture = value.texture ? *value.texture : StandIn(kind);
            const bool isSky = kind == Kind::Cube && !value.texture && g_skyCube;
            instance.setParameter(to, isSky ? g_skyCube : gpu::Ready(texture, kind), SamplerOf(texture));
            break;
        }
    }
}

// A plain shader spares itself the look into a picture that most of its materials lack.
bool HasPicture(const Material& material) {
    // Parameters and values belong together by their index, so this must ask the material's own
    // shader and not the sibling that draws. Cubes do not count as pictures.
    const auto& parameters = material.GetShader()->Parameters();
    for (size_t i = 0; i < parameters.size(); ++i)
        if (parameters[i].kind != Kind::Cube && material.Values()[i].texture) return true;
    return false;
}

// "road_plain" for "road", where there is one.
Shared<Shader> Sibling(const Shared<Shader>& shader, const char* ending) {
    // Calls can be chained: "road" becomes "road_blended" and then "road_blended_plain". Where no
    // "road_blended" exists, the first call returns "road" and the second looks for "road_plain".
    const std::string name = shader->Name() + ending;
    return Resources::PathOf(Shader::kFolder, name).empty() ? shader : Resources::Load<Shader>(name);
}

fl::Texture::InternalFormat FormatOf(TextureFormat format) {
    using enum fl::Texture::InternalFormat;
    // Indexed by the number of the TextureFormat, so the two must keep the same order, and a new
    // format needs its entry at the same place.
    constexpr fl::Texture::InternalFormat kFormats[] = {RGBA8, R16F, R32F, RG16F, RG32F, RGBA16F, RGBA32F};
    return kFormats[static_cast<size_t>(format)];
}

// The last row of a picture becomes the first.
void TurnRows(Pixels& picture) {
    const auto rowSize = static_cast<std::ptrdiff_t>(picture.width) * 4;
    // Swaps the outermost rows and moves inwards until fewer than two are left; of three rows, the
    // middle one stays. Without the test of rowSize, a picture of no width would keep the loop
    // going for ever.
    for (auto top = picture.rgba.begin(), end = picture.rgba.end(); rowSize > 0 && end - top >= 2 * rowSize;
         top += rowSize, end -= rowSize)
        std::swap_ranges(top, top + rowSize, end - rowSize);
}

// Each pixel is the mean of four.
Pixels Halved(const Pixels& picture) {
    // Odd sizes round down, so 5 pixels become 2 and the last column is left out. A side never
    // falls below 1.
    Pixels half(std::max(picture.width / 2, 1), std::max(picture.height / 2, 1));
    // Steps in bytes to the neighbours. They are 0 where the picture is one pixel wide or high, so
    // that the same pixel is read twice and nothing beyond the edge.
    const size_t right = picture.width > 1 ? 4 : 0,
                 down = picture.height > 1 ? 4 * static_cast<size_t>(picture.width) : 0;
    uint8_t* to = half.rgba.data();
    for (int y = 0; y < half.height; ++y) {
        const uint8_t* from = picture.At(0, 2 * y);
        // Eight bytes are two source pixels. Adding 2 before the division rounds to the nearest:
        // 1, 1, 0 and 0 give 4 / 4 = 1 and not 0.
        for (int x = 0; x < half.width; ++x, from += 8)
            for (size_t c = 0; c < 4; ++c)
                *to++ = static_cast<uint8_t>(
                    (from[c] + from[c + right] + from[c + down] + from[c + right + down] + 2) / 4);
    }
    return half;
}

// The library wants a surface's tangents as a rotation. Any that turns the z axis to the normal will do, as no shader
// needs a certain one. It must end in a number above 0, or it would be taken for a mirrored one.
fl::math::short4 FrameAround(const fl::math::float3& normal) {
    constexpr float kWhole = 32767;
    // The cross product of the z axis and the normal, with the length plus the cosine part as the
    // last number, is twice the half turn once scaled. The normal may have any length: (0, 0, 1)
    // gives (0, 0, 0, 32767), and (1, 0, 0) gives (0, 23170, 0, 23170).
    fl::math::float4 turn(-normal.y, normal.x, 0, length(normal) + normal.z);
    const float size = length(turn);
    // A normal straight against the z axis, or one of no length, leaves nothing to scale. Half a
    // turn about the x axis takes its place.
    turn = size > 1e-4f ? turn * (kWhole / size) : fl::math::float4(kWhole, 0, 0, 0);
    return {std::lrint(turn.x), std::lrint(turn.y), 0, std::max(std::lrint(turn.w), 1L)};
}

// A triangle while its mesh is being split. The number counts through all parts and lets TakePiece
// restore the mesh's order; the middle decides on which side of a cut it falls.
struct Triangle {
    size_t part, number;
    std::array<uint32_t, 3> indices;  // turned, as the library is mirrored
    Vector3 middle;
};

// Needs at least one triangle, as the box starts from its first corner. Sorting by number undoes
// the shuffling of the splits, so triangles are drawn in the order the mesh has them.
GpuMesh::Piece TakePiece(const MeshData& data, std::span<Triangle> triangles,
                         std::vector<uint32_t>& indices) {
    std::ranges::sort(triangles, {}, &Triangle::number);
    GpuMesh::Piece piece;
    piece.low = piece.high = data.vertices[triangles[0].indices[0]].position;
    // Every part gets its range, even an empty one, so that a piece's range number i is always the
    // mesh's part number i.
    for (size_t part = 0; part < data.parts.size(); ++part) {
        const size_t first = indices.size();
        for (const Triangle& triangle : triangles) {
            if (triangle.part != part) continue;
            indices.insert(indices.end(), triangle.indices.begin(), triangle.indices.end());
            for (const uint32_t index : triangle.indices) {
                piece.low = glm::min(piece.low, data.vertices[index].position);
                piece.high = glm::max(piece.high, data.vertices[index].position);
            }
        }
        piece.parts.push_back({first, indices.size() - first});
    }
    return piece;
}

GpuMesh::Piece TakeWhole(const Mesh& mesh, std::vector<uint32_t>& indices) {
    GpuMesh::Piece piece{{}, mesh.Low(), mesh.High()};
    for (const MeshData::Part& part : mesh.Data().parts) {
        // Counts whole triangles only: of 8 indices 6 are taken, and the loop below leaves out the
        // same last two. The second and third corner change places, as in the split pieces.
        piece.parts.push_back({indices.size(), part.indices.size() / 3 * 3});
        for (size_t i = 0; i + 2 < part.indices.size(); i += 3)
            indices.insert(indices.end(), {part.indices[i], part.indices[i + 2], part.indices[i + 1]});
    }
    return piece;
}

// Halves a large place along its longer side until each piece is small enough. Anything else is one piece.
std::vector<GpuMesh::Piece> SplitIntoPieces(const Mesh& mesh, std::vector<uint32_t>& indices) {
    constexpr float kLargePlace = 20, kWidePlace = 700;  // metres; an eye sees little of a wide one
    // The diagonal of the box, not one of its sides.
    const float width = glm::distance(mesh.Low(), mesh.High());
    const size_t mostTriangles = width < kWidePlace ? 4000 : 500;
    const MeshData& data = mesh.Data();
    // Starts at 3 so that even a mesh without triangles has room for the three indices that
    // PrepareUpload puts in. The test below counts them too: with a limit of 4000, a mesh of 3999
    // triangles already goes on to the split, which then makes a single piece of it.
    size_t count = 3;
    for (const MeshData::Part& part : data.parts) count += part.indices.size();
    indices.reserve(count);
    if (count < 3 * mostTriangles || width < kLargePlace) return {TakeWhole(mesh, indices)};

    std::vector<Triangle> triangles;
    for (size_t part = 0; part < data.parts.size(); ++part) {
        const auto& from = data.parts[part].indices;
        for (size_t i = 0; i + 2 < from.size(); i += 3) {
            const std::array<uint32_t, 3> turned{from[i], from[i + 2], from[i + 1]};
            Vector3 sum(0);
            for (const uint32_t index : turned) sum += data.vertices[index].position;
            triangles.push_back({part, triangles.size(), turned, sum / 3.0f});
        }
    }

    std::vector<GpuMesh::Piece> pieces;
    // Takes itself as an argument, as a lambda cannot call itself by name. 10000 triangles with a
    // limit of 4000 become twice 5000 and then four times 2500. It ends even when all middles
    // coincide, because the cut goes by count and not by place.
    const auto split = [&](const auto& self, std::span<Triangle> some) -> void {
        if (some.size() <= mostTriangles) {
            pieces.push_back(TakePiece(data, some, indices));
            return;
        }
        Vector3 low = some[0].middle, high = low;
        for (const Triangle& triangle : some) {
            low = glm::min(low, triangle.middle);
            high = glm::max(high, triangle.middle);
        }
        // Height is left out, so pieces are columns on the ground. Equal sides are cut along z.
        const int axis = high.x - low.x > high.z - low.z ? 0 : 2;
        const size_t half = some.size() / 2;
        // Only puts the nearer half before the farther one, which is cheaper than sorting. Within
        // the halves the order is lost.
        std::ranges::nth_element(some, some.begin() + static_cast<std::ptrdiff_t>(half), {},
                                 [&](const Triangle& triangle) { return triangle.middle[axis]; });
        self(self, some.first(half));
        self(self, some.subspan(half));
    };
    split(split, triangles);
    return pieces;
}

fl::Texture* MakeAttachment(const RenderTexture& texture) {
    using Library = fl::Texture;
    // With holdsLight the form's own format is ignored, and the texture has no alpha. The 0xff
    // levels stand for as many as the size allows, which the library works out.
    const RenderTexture::Form& form = texture.GetForm();
    return Library::Builder()
        .width(static_cast<uint32_t>(texture.Width()))
        .height(static_cast<uint32_t>(texture.Height()))
        .levels(form.hasMipLevels ? 0xff : 1)
        .sampler(form.isCube ? Library::Sampler::SAMPLER_CUBEMAP : Library::Sampler::SAMPLER_2D)
        .format(form.holdsLight ? Library::InternalFormat::R11F_G11F_B10F : FormatOf(form.format))
        .usage(Library::Usage::COLOR_ATTACHMENT | Library::Usage::SAMPLEABLE)
        .build(*gpu::Engine());
}

}  // namespace

// Without an engine there is nobody to ask, and only RGBA32 counts as supported.
bool IsSupported(TextureFormat format) {
    return gpu::Engine() ? fl::Texture::isTextureFormatSupported(*gpu::Engine(), FormatOf(format))
                         : format == TextureFormat::RGBA32;
}

// Leaves the list in any case, as ApplyGlobals and SetSkyCube walk its bare pointers. The instance
// is given back only while it is current.
GpuMaterial::~GpuMaterial() {
    std::erase(g_materials, this);
    if (IsCurrent()) gpu::Discard(instance);
}

// Only notes the value. Materials get it at the next ApplyGlobals, so of several values set in
// between, the last one alone is passed on.
void ShaderGlobals::Set(PropertyID name, const Vector4& value) {
    Global& global = FindGlobal(name);
    if (global.value.isSet && global.value.number[0] == value) return;
    global.value.number[0] = value;
    global.value.isSet = global.hasChanged = true;
}
void ShaderGlobals::Set(PropertyID name, const Shared<Texture>& value) {
    Global& global = FindGlobal(name);
    if (global.value.isSet && global.value.texture == value) return;
    global.value.texture = value;
    global.value.isSet = global.hasChanged = true;
}

Vector4 ShaderGlobals::GetVector(PropertyID name) { return FindGlobal(name).value.number[0]; }
Shared<Texture> ShaderGlobals::GetTexture(PropertyID name) { return FindGlobal(name).value.texture; }

}  // namespace torvex

namespace torvex::gpu {

void ApplyGlobals() {
    for (Global& global : g_globals) {
        // The mark is taken off as it is read. Materials that are not current can be skipped,
        // since Ready gives a new one all globals that are set.
        if (!std::exchange(global.hasChanged, false)) continue;
        for (GpuMaterial* material : g_materials)
            if (material->IsCurrent()) Pass(global.value, global.name, *material);
    }
}

void SetSkyCube(fl::Texture* cube) {
    g_skyCube = cube;
    for (GpuMaterial* material : g_materials)
        if (material->IsCurrent())
            for (const PropertyID parameter : std::vector(material->skyCubes)) Pass({}, parameter, *material);
}

// Can only be drawn into: without the usage SAMPLEABLE no shader may read it.
fl::Texture* MakeDepth(int width, int height) {
    return fl::Texture::Builder()
        .width(static_cast<uint32_t>(width))
        .height(static_cast<uint32_t>(height))
        .levels(1)
        .format(fl::Texture::InternalFormat::DEPTH24)
        .usage(fl::Texture::Usage::DEPTH_ATTACHMENT)
        .build(*Engine());
}

void GenerateMips(RenderTexture& texture) {
    if (Engine() && texture.GetForm().hasMipLevels) Ready(texture, Kind::Texture)->generateMipmaps(*Engine());
}

// A texture stands upright: its bottom row comes first. A worker has time for its smaller levels, too, and a driver without
// a graphics card would take even longer for them.
void PrepareUpload(Texture& texture, Pixels pixels) {
    // Turned before the smaller levels are made, so that all of them stand upright. No call here
    // needs the engine, which leaves this part to a worker.
    TurnRows(pixels);
    texture.m_gpu = std::make_shared<GpuTexture>();
    std::vector<Pixels>& levels = texture.m_gpu->levels;
    levels.push_back(std::move(pixels));
    const bool makesLevels = !MainThread::IsCurrent() || Renderer::IsSoftware();
    // A picture of 8 by 2 gives 4 by 1, 2 by 1 and 1 by 1, four levels in all. On the main thread
    // with a graphics card only the first is kept, and Ready lets the library make the others.
    while (makesLevels && (levels.back().width > 1 || levels.back().height > 1))
        levels.push_back(Halved(levels.back()));
}

bool IsUploaded(const Texture& texture) {
    return texture.m_gpu && texture.m_gpu->IsCurrent() && texture.m_gpu->texture;
}

fl::Texture* Ready(Texture& texture, Kind kind) {
    // The kind matters only at the first upload. A picture that was first used flat stays so, and
    // cannot serve as layers later.
    if (IsUploaded(texture)) return texture.m_gpu->texture;
    if (const auto* drawn = dynamic_cast<const RenderTexture*>(&texture)) {
        texture.m_gpu = std::make_shared<GpuTexture>();
        return texture.m_gpu->texture = MakeAttachment(*drawn);
    }
    if (!texture.m_gpu || !texture.m_gpu->IsCurrent()) PrepareUpload(texture, texture.GetPixels());
    std::vector<Pixels> levels = std::exchange(texture.m_gpu->levels, {});
    if (levels.empty() || levels.front().rgba.empty()) return Ready(StandIn(kind), kind);
    const auto width = static_cast<uint32_t>(levels.front().width),
               height = static_cast<uint32_t>(levels.front().height);
    // Layers lie below each other in the file, each as high as wide.
    const bool isLayers = kind == Kind::Layers;
    // A file of 256 by 1024 holds 4 layers of 256 rows each.
    const uint32_t layers = isLayers ? std::max(height / width, 1u) : 1, rows = isLayers ? width : height;

    using Builder = fl::Texture::Builder;
    fl::Texture* made =
        Builder()
            .width(width)
            .height(rows)
            .depth(layers)
            .levels(0xff)
            .sampler(isLayers ? fl::Texture::Sampler::SAMPLER_2D_ARRAY : fl::Texture::Sampler::SAMPLER_2D)
            .format(fl::Texture::InternalFormat::RGBA8)
            .build(*Engine());
    // A tall file of layers has more halvings than its layers have levels. 256 by 1024 gives 11,
    // but a layer of 256 has only 9; the ninth is 1 by 4, one pixel a layer, and smaller ones
    // could not hold them all.
    const size_t count = std::min(levels.size(), made->getLevels());
    for (size_t level = 0; level < count; ++level) {
        Pixels& pixels = levels[level];
        // This second turn takes back the one of PrepareUpload, which does not know the kind.
        if (isLayers) TurnRows(pixels);  // they are tiles, and stay as they lay in the file
        const auto edge = static_cast<uint32_t>(pixels.width);
        // Counted before the pixels are moved out, as the vector is empty afterwards.
        g_uploadedBytes += pixels.rgba.size();
        auto buffer = HandOver<fl::Texture::PixelBufferDescriptor>(
            std::move(pixels.rgba), fl::Texture::Format::RGBA, fl::Texture::Type::UBYTE);
        if (isLayers)
            made->setImage(*Engine(), level, 0, 0, 0, edge, edge, layers, std::move(buffer));
        else
            made->setImage(*Engine(), level, std::move(buffer));
    }
    // Only when levels are still lacking, since this would write over those that were prepared.
    if (count < made->getLevels()) made->generateMipmaps(*Engine());
    texture.m_gpu->texture = made;
    return made;
}

void Upload(Texture& texture) {
    if (Engine()) Ready(texture, Kind::Texture);
}
void Upload(Material& material) {
    if (Engine()) Ready(material);
}
bool HasRoomForUploads() { return g_uploadedBytes < kBytesInFrame; }
// Uses up the room without uploading, so that other work which asks first waits until
// CountNextUploads.
void TakeRoomForUploads() { g_uploadedBytes = kBytesInFrame; }
void CountNextUploads() { g_uploadedBytes = 0; }

fl::Material* Ready(Shader& shader) {
    if (!shader.m_gpu || !shader.m_gpu->IsCurrent()) {
        shader.m_gpu = std::make_shared<GpuShader>();
        shader.m_gpu->material = fl::Material::Builder()
                                     .package(shader.Package().data(), shader.Package().size())
                                     .build(*Engine());
        if (!shader.m_gpu->material) throw Error(shader.Name() + " is no shader for this program");
    }
    return shader.m_gpu->material;
}

fl::MaterialInstance* Ready(Material& material) {
    // The quality is part of what was built: when it changes, the material is made anew with
    // another shader.
    const bool isPlain = Quality::Current().isPlain;
    if (material.m_gpu && material.m_gpu->IsCurrent() && material.m_gpu->isPlain == isPlain)
        return material.m_gpu->instance;

    Invalidate(material);
    material.m_gpu = std::make_shared<GpuMaterial>();
    GpuMaterial& made = *material.m_gpu;
    made.isPlain = isPlain;
    made.shader = material.GetShader();
    // The endings are added in a fixed order, "_blended", "_plain", "_printed", and the files must
    // be named after it. The shader has to be settled before the instance is made and before any
    // value is passed.
    if (material.GetRenderQueue() >= RenderQueue::kOnTheGround)
        made.shader = Sibling(made.shader, "_blended");
    if (isPlain) made.shader = Sibling(made.shader, "_plain");
    made.hasPicture = HasPicture(material);
    if (isPlain && made.hasPicture) made.shader = Sibling(made.shader, "_printed");
    made.instance = Ready(*made.shader)->createInstance();
    g_materials.push_back(&made);
    for (const auto& [name, kind, shelfPlace, id] : made.shader->Parameters())
        if (kind >= Kind::Texture) Pass({}, id, made);
    // Apply cannot drop the material halfway, because hasPicture has just been read from the same
    // values.
    for (size_t i = 0; i < material.Values().size(); ++i)
        if (material.Values()[i].isSet) Apply(material, i);
    // After the material's own values, so that a global wins where both have the name.
    for (const Global& global : g_globals)
        if (global.value.isSet) Pass(global.value, global.name, made);
    return made.instance;
}

// The number counts in the material's own shader; Pass then looks for the name in the one that
// draws. The material must have its m_gpu by now.
void Apply(Material& material, size_t parameter) {
    if (!material.m_gpu->IsCurrent()) return;
    // The first picture to come or the last to go calls for another plain shader. The next Ready
    // builds it and passes all values, this one among them.
    if (material.m_gpu->isPlain && material.m_gpu->hasPicture != HasPicture(material))
        return Invalidate(material);
    Pass(material.Values()[parameter], material.GetShader()->Parameters()[parameter].id, *material.m_gpu);
}

void Invalidate(Material& material) {
    if (!material.m_gpu) return;
    // Taken out of the material before it is marked, so that others who still share the object can
    // see that it is outdated.
    std::exchange(material.m_gpu, nullptr)->isOutdated = true;
    ++g_materialsVersion;
}
uint64_t MaterialsVersion() { return g_materialsVersion; }

void PrepareUpload(Mesh& mesh) {
    const MeshData& data = mesh.Data();
    mesh.m_gpu = std::make_shared<GpuMesh>();
    GpuMesh& made = *mesh.m_gpu;
    // The library wants a buffer even for an empty mesh. It gets one vertex here and three times
    // index 0 below, a triangle without area.
    made.readyVertices.resize(std::max<size_t>(data.vertices.size(), 1));
    for (size_t i = 0; i < data.vertices.size(); ++i) {
        const MeshData::Vertex& from = data.vertices[i];
        GpuMesh::Vertex& to = made.readyVertices[i];
        to.position = ToLibrary(from.position);
        to.tangents = FrameAround(ToLibrary(from.normal));
        to.uv = {from.uv.x, from.uv.y};
        for (int c = 0; c < 4; ++c)
            to.colour[c] = static_cast<uint8_t>(std::lrint(Clamp01(from.colour[c]) * 255));
    }

    // The pieces hold ranges of readyIndices, so their order must not change afterwards.
    made.pieces = SplitIntoPieces(mesh, made.readyIndices);
    if (made.readyIndices.empty()) made.readyIndices.assign(3, 0);
}

GpuMesh& Ready(Mesh& mesh) {
    const bool isPrepared = mesh.m_gpu && mesh.m_gpu->IsCurrent();
    // A mesh is either not prepared, prepared with its arrays waiting, or uploaded. A worker may
    // have done the first step; otherwise it happens here.
    if (isPrepared && mesh.m_gpu->vertices) return *mesh.m_gpu;
    if (!isPrepared) PrepareUpload(mesh);
    GpuMesh& made = *mesh.m_gpu;
    using Vertex = GpuMesh::Vertex;
    // 12 bytes of position, 8 of tangents, 8 of uv and 4 of colour, without gaps. The layout given
    // to the library below depends on it.
    static_assert(sizeof(Vertex) == 32);
    using Attribute = fl::VertexAttribute;
    using Type = fl::VertexBuffer::AttributeType;
    constexpr uint8_t kStride = sizeof(Vertex);
    made.vertices = fl::VertexBuffer::Builder()
                        .vertexCount(static_cast<uint32_t>(made.readyVertices.size()))
                        .bufferCount(1)
                        .attribute(Attribute::POSITION, 0, Type::FLOAT3, offsetof(Vertex, position), kStride)
                        .attribute(Attribute::TANGENTS, 0, Type::SHORT4, offsetof(Vertex, tangents), kStride)
                        .normalized(Attribute::TANGENTS)
                        .attribute(Attribute::UV0, 0, Type::FLOAT2, offsetof(Vertex, uv), kStride)
                        .attribute(Attribute::COLOR, 0, Type::UBYTE4, offsetof(Vertex, colour), kStride)
                        .normalized(Attribute::COLOR)
                        .build(*Engine());
    // Moves the array away, so its size had to be read before, in the builder. The same holds for
    // the indices.
    made.vertices->setBufferAt(*Engine(), 0,
                               HandOver<fl::backend::BufferDescriptor>(std::move(made.readyVertices)));

    using IndexType = fl::IndexBuffer::IndexType;
    made.indices = fl::IndexBuffer::Builder()
                       .indexCount(static_cast<uint32_t>(made.readyIndices.size()))
                       .bufferType(IndexType::UINT)
                       .build(*Engine());
    made.indices->setBuffer(*Engine(), HandOver<fl::backend::BufferDescriptor>(std::move(made.readyIndices)));
    return made;
}

}  // namespace torvex::gpu

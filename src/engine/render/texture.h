// Textures and render textures.
#pragma once

#include "core/png.h"
#include "engine/resource/resources.h"

namespace torvex {

class Material;
struct GpuTexture;

class Texture : public Resource {
    REGISTERED(Texture)
public:
    static constexpr std::string_view kFolder = "textures";
    // A file that can't be read gives a chequered stand-in and a line in the log.
    static Shared<Texture> FromFile(const std::string& path);

    explicit Texture(Pixels pixels);
    Texture(const Texture&) = delete;

    int Width() const { return m_pixels.width; }
    int Height() const { return m_pixels.height; }
    const Pixels& GetPixels() const;
    // A picture of the same size in its place.
    void Replace(Pixels pixels);

    // What lies outside the picture: its repetition, or its edge.
    bool m_repeats = true;
    bool m_isPlaceholder = false;  // for a file that can't be read

    std::shared_ptr<GpuTexture> m_gpu;  // for the renderer

protected:
    Texture() = default;
    mutable Pixels m_pixels;

private:
    mutable std::string
        m_unreadFile;  // without a renderer, its colours are only read when somebody asks for them
};

// What a pixel holds: bytes from 0 to 1, or one, two or four numbers of half or full length.
ENUM(TextureFormat, uint8_t, RGBA32, RHalf, RFloat, RGHalf, RGFloat, RGBAHalf, RGBAFloat)
bool IsSupported(TextureFormat format);  // by what draws now; without a renderer only RGBA32 is

// A texture that cameras draw into.
class RenderTexture : public Texture {
    REGISTERED(RenderTexture)
public:
    struct Form {
        bool hasMipLevels = false;  // filled by GenerateMips
        bool isCube = false;        // six faces; a camera's m_face says which one it draws
        bool holdsLight = false;    // values above 1 too, and no alpha: for cameras without effects
        TextureFormat format = TextureFormat::RGBA32;  // unless it holds light
        bool operator==(const Form&) const = default;
    };

    RenderTexture(int width, int height) : RenderTexture(width, height, Form()) {}
    RenderTexture(int width, int height, const Form& form);

    // From a pool. It is the caller's until the end of the frame, or until he releases it; it may hold any picture.
    static Shared<RenderTexture> Temporary(int width, int height) { return Temporary(width, height, Form()); }
    static Shared<RenderTexture> Temporary(int width, int height, const Form& form);
    static void ReleaseTemporary(const Shared<RenderTexture>& texture);

    const Form& GetForm() const { return m_form; }
    void GenerateMips();
    // Covers it with a material whose shader stands in device space, such as "copy". The source is its "_MainTex".
    void Blit(const Shared<Texture>& source, Material& material);

    bool m_isTrilinear = true;  // it blends between mip levels

private:
    Form m_form;
};

}  // namespace torvex

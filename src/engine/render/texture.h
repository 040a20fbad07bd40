// Pictures that materials read.
#pragma once

#include "core/png.h"
#include "engine/resource/resources.h"

namespace torvex {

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
    const Pixels& GetPixels() const { return m_pixels; }
    // A picture of the same size in its place.
    void Replace(Pixels pixels);

    // What lies outside the picture: its repetition, or its edge.
    bool m_repeats = true;

    std::shared_ptr<GpuTexture> m_gpu;  // for the renderer

protected:
    Texture() = default;
    Pixels m_pixels;
};

// A texture that cameras draw into.
class RenderTexture : public Texture {
    REGISTERED(RenderTexture)
public:
    RenderTexture(int width, int height);
};

}  // namespace torvex

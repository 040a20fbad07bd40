/*
 * Loads textures from PNG files and lends out render textures from a pool. FromFile gives a
 * texture its size and the path of its file; the colours go to gpu::PrepareUpload if a renderer
 * runs, and into m_pixels when GetPixels first asks. Temporary hands out entries of g_pool, which
 * come back through ReleaseTemporary or at the end of the frame.
 */
#include "engine/render/texture.h"

#include "core/files.h"
#include "core/log.h"
#include "engine/app/app.h"
#include "engine/app/clock.h"
#include "engine/render/gpu.h"
#include "engine/render/renderer.h"

namespace torvex {
namespace {

// Squares of 8 pixels: (0, 0) gives 0 and is dark, (8, 0) gives 1 and is bright magenta.
Pixels Chequers() {
    Pixels picture(64, 64);
    for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 64; ++x) {
            const uint8_t light = (x / 8 + y / 8) % 2 ? 255 : 30;
            const uint8_t colour[4] = {light, 0, light, 255};
            std::copy(colour, colour + 4, picture.At(x, y));
        }
    return picture;
}

struct Lent {
    Shared<RenderTexture> texture;
    int64_t frame;  // in which it was last asked for
    bool isFree = false;
};
std::vector<Lent> g_pool;

void TakeAllBack() {
    constexpr int64_t kPatience = 30;  // frames; pictures are skipped while the graphics card is busy
    // Whoever still holds a texture from an earlier frame may now share it with the next borrower.
    // One last asked for in frame 100 stays in the pool up to frame 130.
    for (Lent& lent : g_pool) lent.isFree = true;
    std::erase_if(g_pool, [](const Lent& lent) {
        return static_cast<int64_t>(Clock::Frame()) - lent.frame > kPatience;
    });
}

}  // namespace

DESCRIBE(Texture, Record) {}
DESCRIBE(RenderTexture, Texture) {}

Shared<Texture> Texture::FromFile(const std::string& path) {
    try {
        const std::string bytes = ReadFile(path).value_or("");
        const Shared<Texture> texture = Make<Texture>(ReadPngSize(bytes));
        texture->m_unreadFile = path;
        if (Renderer::IsRunning()) gpu::PrepareUpload(*texture, ReadPng(bytes));
        return texture;
    } catch (const ContentError& error) {
        LogError(path + ": " + error.what());
        const Shared<Texture> placeholder = Make<Texture>(Chequers());
        placeholder->m_isPlaceholder = true;
        return placeholder;
    }
}

Texture::Texture(Pixels pixels) : m_pixels(std::move(pixels)) {}

const Pixels& Texture::GetPixels() const {
    // The path is emptied before the file is read, so a failure is logged once and the chequers
    // stay.
    if (const std::string path = std::exchange(m_unreadFile, ""); !path.empty()) try {
            m_pixels = ReadPng(ReadFile(path).value_or(""));
        } catch (const ContentError& error) {
            LogError(path + ": " + error.what());
            m_pixels = Chequers();
        }
    return m_pixels;
}

void Texture::Replace(Pixels pixels) {
    m_pixels = std::move(pixels);
    // Otherwise GetPixels would later put the file's picture over the new one.
    m_unreadFile.clear();
    m_gpu = nullptr;
}

RenderTexture::RenderTexture(int width, int height, const Form& form) : m_form(form) {
    m_repeats = false;
    m_pixels.width = std::max(width, 1);
    m_pixels.height = std::max(height, 1);
}

Shared<RenderTexture> RenderTexture::Temporary(int width, int height, const Form& form) {
    // The static makes the first call register TakeAllBack, and later calls skip it.
    [[maybe_unused]] static const bool isListening =
        (App::On(FrameStep::EndOfFrame, 1000, TakeAllBack), true);
    const auto frame = static_cast<int64_t>(Clock::Frame());
    for (Lent& lent : g_pool) {
        const RenderTexture& texture = *lent.texture;
        if (!lent.isFree || texture.Width() != width || texture.Height() != height || texture.m_form != form)
            continue;
        lent.frame = frame;
        lent.isFree = false;
        return lent.texture;
    }
    return g_pool.emplace_back(Lent{Make<RenderTexture>(width, height, form), frame}).texture;
}
void RenderTexture::ReleaseTemporary(const Shared<RenderTexture>& texture) {
    // With |= the other entries keep their state, and a texture from elsewhere changes nothing.
    for (Lent& lent : g_pool) lent.isFree |= lent.texture == texture;
}

void RenderTexture::GenerateMips() { gpu::GenerateMips(*this); }
void RenderTexture::Blit(const Shared<Texture>& source, Material& material) {
    material.Set("_MainTex", source);
    gpu::Cover(*this, material);
    material.Set("_MainTex", Shared<Texture>());
}

}  // namespace torvex

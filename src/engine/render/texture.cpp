#include "engine/render/texture.h"

#include "core/files.h"
#include "core/log.h"

namespace torvex {
namespace {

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

}  // namespace

DESCRIBE(Texture, Record) {}
DESCRIBE(RenderTexture, Texture) {}

Shared<Texture> Texture::FromFile(const std::string& path) {
    try {
        return Make<Texture>(ReadPng(ReadFile(path).value_or("")));
    } catch (const ContentError& error) {
        LogError(path + ": " + error.what());
        return Make<Texture>(Chequers());
    }
}

Texture::Texture(Pixels pixels) : m_pixels(std::move(pixels)) {}

void Texture::Replace(Pixels pixels) {
    m_pixels = std::move(pixels);
    m_gpu = nullptr;
}

RenderTexture::RenderTexture(int width, int height) {
    m_repeats = false;
    m_pixels.width = width;
    m_pixels.height = height;
}

}  // namespace torvex

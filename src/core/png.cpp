#include "core/png.h"

#include <png.h>

#include <cstring>

#include "core/error.h"

namespace torvex {
namespace {

constexpr int kLongestSide = 16384;

}  // namespace

Pixels ReadPng(std::string_view bytes) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    const auto fail = [&] {
        const std::string what = image.message;
        png_image_free(&image);
        return ContentError("the picture can't be read: " + what);
    };
    if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) throw fail();
    if (image.width > kLongestSide || image.height > kLongestSide) {
        png_image_free(&image);
        throw ContentError("the picture is larger than " + std::to_string(kLongestSide) + " pixels");
    }
    image.format = PNG_FORMAT_RGBA;
    Pixels picture(static_cast<int>(image.width), static_cast<int>(image.height));
    if (!png_image_finish_read(&image, nullptr, picture.rgba.data(), 0, nullptr)) throw fail();
    return picture;
}

std::string ToPng(const Pixels& picture) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(picture.width);
    image.height = static_cast<png_uint_32>(picture.height);
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST;
    std::string bytes(PNG_IMAGE_PNG_SIZE_MAX(image), '\0');
    png_alloc_size_t size = bytes.size();
    if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, picture.rgba.data(), 0, nullptr))
        throw Error(std::string("the picture can't be written: ") + image.message);
    bytes.resize(size);
    return bytes;
}

}  // namespace torvex

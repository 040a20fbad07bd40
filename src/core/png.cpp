/*
 * Converts between PNG bytes and RGBA pixels of four bytes each with libpng's simplified API.
 * Reading goes in two steps: PngReader parses the header and checks the size, then ReadPng makes
 * room and decodes, while ReadPngSize stops after the first step.
 */
#include "core/png.h"

#include <png.h>

#include <cstring>

#include "core/error.h"
#include "core/files.h"
#include "core/large_pages.h"

namespace torvex {
namespace {

constexpr int kLongestSide = 16384;

struct PngReader {
    png_image image{};

    explicit PngReader(std::string_view bytes) {
        image.version = PNG_IMAGE_VERSION;
        if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) Fail();
        // Checked before room for pixels is made; at the limit they take 16384 × 16384 × 4 bytes,
        // which is 1 GiB. The destructor doesn't run when a constructor throws, so the image is
        // freed by hand.
        if (image.width > kLongestSide || image.height > kLongestSide) {
            png_image_free(&image);
            throw ContentError("the picture is larger than " + std::to_string(kLongestSide) + " pixels");
        }
        // Set after the header is read, because that step fills in the file's own format; libpng
        // then converts to this one.
        image.format = PNG_FORMAT_RGBA;
    }
    // A copy would free the same libpng state a second time.
    PngReader(const PngReader&) = delete;
    ~PngReader() { png_image_free(&image); }

    [[noreturn]] void Fail() {
        const std::string what = image.message;
        png_image_free(&image);
        throw ContentError("the picture can't be read: " + what);
    }
};

}  // namespace

Pixels ReadPng(std::string_view bytes) {
    PngReader reader(bytes);
    Pixels picture;
    picture.width = static_cast<int>(reader.image.width);
    picture.height = static_cast<int>(reader.image.height);
    const size_t size = PNG_IMAGE_SIZE(reader.image);
    // Reserving gets the memory without filling it, so UseLargePages receives the block before
    // resize puts it to use. The resize stays within that capacity and doesn't move it.
    picture.rgba.reserve(size);
    UseLargePages(picture.rgba.data(), size);
    picture.rgba.resize(size);
    if (!png_image_finish_read(&reader.image, nullptr, picture.rgba.data(), 0, nullptr)) reader.Fail();
    return picture;
}

Pixels ReadPngSize(std::string_view bytes) {
    const PngReader reader(bytes);
    Pixels picture;
    picture.width = static_cast<int>(reader.image.width);
    picture.height = static_cast<int>(reader.image.height);
    return picture;
}

std::string ToPng(const Pixels& picture) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(picture.width);
    image.height = static_cast<png_uint_32>(picture.height);
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST;
    // An upper bound for the encoded size, so one write is enough. `size` goes in as the room
    // available and comes out as the bytes used.
    std::string bytes(PNG_IMAGE_PNG_SIZE_MAX(image), '\0');
    png_alloc_size_t size = bytes.size();
    if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, picture.rgba.data(), 0, nullptr))
        throw Error(std::string("the picture can't be written: ") + image.message);
    bytes.resize(size);
    return bytes;
}

// Encoding comes first, so if it throws, ReplaceFile is never called.
bool WritePng(const std::string& path, const Pixels& picture) { return ReplaceFile(path, ToPng(picture)); }

}  // namespace torvex

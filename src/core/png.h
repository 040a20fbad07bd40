// An image in memory, and its PNG encoding.
#pragma once

#include "core/prelude.h"

namespace torvex {

struct Pixels {
    int width = 0, height = 0;
    std::vector<uint8_t> rgba;  // four bytes a pixel, top row first; alpha is not multiplied in

    Pixels() = default;
    Pixels(int w, int h) : width(w), height(h), rgba(size_t(w) * size_t(h) * 4) {}
    uint8_t* At(int x, int y) { return &rgba[(size_t(y) * size_t(width) + size_t(x)) * 4]; }
    const uint8_t* At(int x, int y) const { return const_cast<Pixels*>(this)->At(x, y); }
};

// Throws ContentError, with what is wrong, for bytes that are cut short or no picture.
Pixels ReadPng(std::string_view bytes);
Pixels ReadPngSize(std::string_view bytes);  // the same without the colours
std::string ToPng(const Pixels& picture);
bool WritePng(const std::string& path,
              const Pixels& picture);  // false, with a line in the log, when it can't

}  // namespace torvex

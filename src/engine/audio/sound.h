// A recording of 16 bits, with one or two channels.
#pragma once

#include "engine/resource/resources.h"

namespace torvex {

class Sound : public Resource {
    REGISTERED(Sound)
public:
    static constexpr std::string_view kFolder = "sounds";
    static Shared<Sound> FromFile(const std::string& path);
    static Shared<Sound> FromWav(std::string_view bytes);  // throws ContentError

    int channels = 1, rate = 0;    // samples per second, of each channel
    std::vector<int16_t> samples;  // left and right in turn
    bool isLoop = false;           // the end goes on at the start
    float Seconds() const;
};

}  // namespace torvex

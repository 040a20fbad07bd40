// A 16-bit sound, mono or stereo. A WAV file is held whole; an Ogg file is music, which stays compressed and is
// decoded in chunks while it loops.
#pragma once

#include "engine/resource/resources.h"

namespace torvex {

class Sound : public Resource {
    REGISTERED(Sound)
public:
    // A piece of music can begin at each of its parts.
    struct Part {
        std::string name;
        float start = 0;  // seconds
    };
    static constexpr std::string_view kFolder = "sounds";
    static Shared<Sound> FromFile(const std::string& path);
    // Both throw ContentError.
    static Shared<Sound> FromWav(std::string_view bytes);
    static Shared<Sound> FromOgg(std::string bytes);

    int channels = 1, rate = 0;                 // samples per second, of each channel
    std::vector<int16_t> samples;               // left and right in turn
    std::shared_ptr<const std::string> packed;  // instead of the samples
    size_t frames = 0;                          // samples of each channel
    bool isLoop = false;                        // the end goes on at the start
    std::vector<Part> parts;                    // of music
    float barSeconds = 0;                       // of music; 0 when it isn't known
    float Seconds() const { return static_cast<float>(frames) / static_cast<float>(rate); }
    float StartOf(std::string_view part) const;  // seconds; 0 without such a part
};

// Unpacks a recording from some sample, and on from its start at its end. For one thread at a time.
class SoundUnpacker {
public:
    explicit SoundUnpacker(std::shared_ptr<const std::string> packed,
                           size_t from = 0);  // throws ContentError
    ~SoundUnpacker();

    std::vector<int16_t> Next(size_t frames);  // silence for what is damaged

private:
    friend class Sound;
    struct File;
    std::unique_ptr<File> m_file;
};

}  // namespace torvex

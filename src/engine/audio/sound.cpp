#include "engine/audio/sound.h"

#include <cstring>

#include "core/files.h"

namespace torvex {
namespace {

template <class T>
T Read(std::string_view bytes, size_t at) {
    if (at + sizeof(T) > bytes.size()) throw ContentError("the sound ends too early");
    T value;
    std::memcpy(&value, bytes.data() + at, sizeof(T));
    return value;
}

}  // namespace

DESCRIBE(Sound, Record) {}

Shared<Sound> Sound::FromFile(const std::string& path) { return FromWav(ReadFile(path).value_or("")); }

Shared<Sound> Sound::FromWav(std::string_view bytes) {
    if (!bytes.starts_with("RIFF") || bytes.substr(std::min<size_t>(8, bytes.size()), 4) != "WAVE")
        throw ContentError("this is no WAV file");
    const auto sound = Make<Sound>();
    for (size_t at = 12; at + 8 <= bytes.size();) {
        const std::string_view kind = bytes.substr(at, 4);
        const size_t length = Read<uint32_t>(bytes, at + 4);
        at += 8;
        if (length > bytes.size() - at) throw ContentError("the sound ends too early");
        if (kind == "fmt ") {
            sound->channels = Read<uint16_t>(bytes, at + 2);
            sound->rate = Read<int32_t>(bytes, at + 4);
            const bool isKnown = Read<uint16_t>(bytes, at) == 1 && Read<uint16_t>(bytes, at + 14) == 16;
            if (!isKnown || sound->channels < 1 || sound->channels > 2 || sound->rate <= 0)
                throw ContentError("one or two channels of 16 bits are expected");
        } else if (kind == "data") {
            sound->samples.resize(length / sizeof(int16_t));
            std::memcpy(sound->samples.data(), bytes.data() + at, sound->samples.size() * sizeof(int16_t));
        } else if (kind == "smpl") {
            sound->isLoop = Read<uint32_t>(bytes, at + 28) > 0;
        }
        at += length + length % 2;
    }
    if (sound->rate == 0 || sound->samples.empty()) throw ContentError("the file holds no sound");
    return sound;
}

float Sound::Seconds() const {
    return static_cast<float>(samples.size()) / static_cast<float>(channels * rate);
}

}  // namespace torvex

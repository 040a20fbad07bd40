// Streams a compressed sound to a source. A worker thread decodes some seconds ahead, so a scene may load
// meanwhile.
#pragma once

#include <atomic>

#include "engine/audio/speaker.h"

namespace torvex {

class SoundStream {
public:
    SoundStream(const Sound& sound, float fromSecond)
        : m_work(std::make_shared<Work>(sound.packed,
                                        static_cast<size_t>(fromSecond * static_cast<float>(sound.rate)))) {}

    void Feed(Speaker::Source source, const Sound& sound);  // once a frame

private:
    // The worker's while it is busy, else the game's.
    struct Work {
        Work(std::shared_ptr<const std::string> packed, size_t from) : unpacker(std::move(packed), from) {}
        SoundUnpacker unpacker;
        std::vector<int16_t> piece;
        std::atomic<bool> isBusy = false;
    };
    std::shared_ptr<Work> m_work;
};

}  // namespace torvex

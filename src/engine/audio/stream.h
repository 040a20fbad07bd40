// Streams a compressed sound to a source. A worker thread decodes some seconds ahead, so a scene may load
// meanwhile.
#pragma once

#include <atomic>

#include "engine/audio/speaker.h"

namespace torvex {

class SoundStream {
public:
    explicit SoundStream(const Sound& sound) : m_work(std::make_shared<Work>(sound.packed)) {}

    void Feed(Speaker::Source source, const Sound& sound);  // once a frame

private:
    // The worker's while it is busy, else the game's.
    struct Work {
        explicit Work(std::shared_ptr<const std::string> packed) : unpacker(std::move(packed)) {}
        SoundUnpacker unpacker;
        std::vector<int16_t> piece;
        std::atomic<bool> isBusy = false;
    };
    std::shared_ptr<Work> m_work;
};

}  // namespace torvex

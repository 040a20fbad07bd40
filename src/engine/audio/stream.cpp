#include "engine/audio/stream.h"

#include "engine/app/clock.h"
#include "engine/app/main_thread.h"

namespace torvex {

void SoundStream::Feed(Speaker::Source source, const Sound& sound) {
    constexpr int kSecondsAhead = 6;  // a piece lasts one
    if (m_work->isBusy) return;
    if (!m_work->piece.empty()) Speaker::Feed(source, sound, std::exchange(m_work->piece, {}));
    if (Speaker::QueuedBuffers(source) >= kSecondsAhead) return;

    m_work->isBusy = true;
    const auto unpack = [work = m_work, frames = static_cast<size_t>(sound.rate)] {
        work->piece = work->unpacker.Next(frames);
        work->isBusy = false;
    };
    // Runs with simulated time wait for no thread, so that each sounds the same.
    if (Clock::IsHeadless())
        unpack();
    else
        Workers::Run(unpack);
}

}  // namespace torvex

// The audio output device, or a recorder in its place.
#pragma once

#include "engine/audio/sound.h"

namespace torvex {

class Speaker {
public:
    static constexpr int kRecorderRate = 48000;

    static bool Open();  // false without a device
    static bool OpenRecorder();
    static void Close();
    static bool IsOpen();
    // What the recorder has heard in the next moments, left and right in turn.
    static std::vector<float> Mix(float seconds);

    // 0 when too many sounds play already.
    using Source = uint32_t;
    static Source Play(const Sound& sound, float fromSecond);
    // A source that plays what it is fed, piece after piece.
    static Source OpenStream();
    static void Feed(Source source, const Sound& form, std::span<const int16_t> samples);
    static int QueuedBuffers(Source source);  // fed and not yet played to their end
    static void Set(Source source, float volume, float pitch, const Vector3* position);
    static float Position(Source source);  // seconds
    static bool HasEnded(Source source);
    static void Stop(Source source);  // it fades within the next moment, as a hard cut would click
    static void RemoveStopped();      // once a frame
    static void ListenAt(const Pose& place);
};

}  // namespace torvex

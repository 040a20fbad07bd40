/*
 * Drives OpenAL, on a real device or on a loopback device that renders into memory. Plays of a
 * whole sound share one buffer per name, while each stream owns a queue of pieces. Stop only
 * silences a source; RemoveStopped deletes it later with its pieces. The state lies in globals
 * without a lock, so calls from several threads at once would clash.
 */
#include "engine/audio/speaker.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <deque>
#include <filesystem>

namespace torvex {
namespace {

constexpr float kLoudness = 1.2f;  // of everything together; the loudest moments of a race stay below -1 dB

ALCdevice* g_device = nullptr;
ALCcontext* g_context = nullptr;
std::map<std::string, ALuint> g_buffers;        // of each sound that was played
std::map<ALuint, std::deque<ALuint>> g_pieces;  // of each stream, the oldest first
std::vector<ALuint> g_stopped;                  // sources that were silenced in the last frame

bool Use(ALCdevice* device, const ALCint* attributes) {
    if (!device) return false;
    // Stored before the context is made, so that Close can give the device back if that fails.
    g_device = device;
    g_context = alcCreateContext(device, attributes);
    if (!g_context || !alcMakeContextCurrent(g_context)) {
        Speaker::Close();
        return false;
    }
    alListenerf(AL_GAIN, kLoudness);
    alDistanceModel(AL_NONE);  // what is far is quieter before it comes here
    return true;
}

// The library complains on the console when it looks for a device in vain.
bool MayHaveDevice() {
    if (std::getenv("ALSOFT_DRIVERS") || std::getenv("PULSE_SERVER")) return true;
    const char* runtime = std::getenv("XDG_RUNTIME_DIR");
    std::error_code ignored;
    return std::filesystem::exists("/dev/snd", ignored) ||
           (runtime && std::filesystem::exists(std::string(runtime) + "/pulse/native", ignored));
}

ALuint MakeBuffer(const Sound& form, std::span<const int16_t> samples) {
    ALuint buffer = 0;
    alGenBuffers(1, &buffer);
    alBufferData(buffer, form.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
                 static_cast<ALsizei>(samples.size_bytes()), form.rate);
    return buffer;
}

ALuint BufferOf(const Sound& sound) {
    // A new name enters the map as 0, which OpenAL gives to no real buffer, so 0 means that it has
    // yet to be made. The buffer then stays until Close.
    ALuint& buffer = g_buffers[sound.Name()];
    if (!buffer) buffer = MakeBuffer(sound, sound.samples);
    return buffer;
}

// The library's z points backwards.
std::array<float, 3> ToLibrary(const Vector3& v) { return {v.x, v.y, -v.z}; }

}  // namespace

// With headphones in the jack, the library would send the music through a filter that imitates the ear.
bool Speaker::Open() {
    const ALCint attributes[] = {ALC_HRTF_SOFT, ALC_FALSE, 0};
    return MayHaveDevice() && Use(alcOpenDevice(nullptr), attributes);
}

// Mix relies on this format: two floats for each frame at kRecorderRate. So 0.02 seconds are 960
// frames, or 1920 floats.
bool Speaker::OpenRecorder() {
    const ALCint attributes[] = {ALC_FORMAT_CHANNELS_SOFT,
                                 ALC_STEREO_SOFT,
                                 ALC_FORMAT_TYPE_SOFT,
                                 ALC_FLOAT_SOFT,
                                 ALC_FREQUENCY,
                                 kRecorderRate,
                                 0};
    return Use(alcLoopbackOpenDeviceSOFT(nullptr), attributes);
}

bool Speaker::IsOpen() { return g_context != nullptr; }

void Speaker::Close() {
    // Sources and buffers go while the context is still current, and the context goes before its
    // device.
    RemoveStopped();
    for (const auto& [name, buffer] : g_buffers) alDeleteBuffers(1, &buffer);
    g_buffers.clear();
    alcMakeContextCurrent(nullptr);
    if (g_context) alcDestroyContext(g_context);
    if (g_device) alcCloseDevice(g_device);
    g_context = nullptr;
    g_device = nullptr;
}

std::vector<float> Speaker::Mix(float seconds) {
    const auto frames = static_cast<ALCsizei>(std::lround(seconds * kRecorderRate));
    std::vector<float> heard(static_cast<size_t>(frames) * 2);
    alcRenderSamplesSOFT(g_device, heard.data(), frames);
    return heard;
}

Speaker::Source Speaker::OpenStream() {
    ALuint source = 0;
    // Clears any older error, so that the check below sees only whether a source could be made.
    alGetError();
    alGenSources(1, &source);
    if (alGetError() != AL_NO_ERROR) return 0;
    // Silent until Set gives it a volume.
    alSourcef(source, AL_GAIN, 0);
    return source;
}

// One that ran dry has stopped, and goes on with the new piece.
void Speaker::Feed(Source source, const Sound& form, std::span<const int16_t> samples) {
    // Played pieces must leave the queue first: a stopped source starts again at the head of its
    // queue and would repeat them.
    QueuedBuffers(source);
    alSourceQueueBuffers(source, 1, &g_pieces[source].emplace_back(MakeBuffer(form, samples)));
    ALint state = AL_STOPPED;
    alGetSourcei(source, AL_SOURCE_STATE, &state);
    if (state != AL_PLAYING) alSourcePlay(source);
}

int Speaker::QueuedBuffers(Source source) {
    std::deque<ALuint>& pieces = g_pieces[source];
    ALint played = 0;
    alGetSourcei(source, AL_BUFFERS_PROCESSED, &played);
    // The deque mirrors the library's queue, so the front is the piece that was played first. A
    // buffer can be deleted only once it is off the queue.
    for (; played > 0 && !pieces.empty(); --played) {
        alSourceUnqueueBuffers(source, 1, &pieces.front());
        alDeleteBuffers(1, &pieces.front());
        pieces.pop_front();
    }
    return static_cast<int>(pieces.size());
}

Speaker::Source Speaker::Play(const Sound& sound, float fromSecond) {
    const Source source = OpenStream();
    if (!source) return 0;
    alSourcei(source, AL_BUFFER, static_cast<ALint>(BufferOf(sound)));
    alSourcei(source, AL_LOOPING, sound.isLoop);
    // An offset set before playing takes effect when playing begins.
    alSourcef(source, AL_SEC_OFFSET, fromSecond);
    alSourcePlay(source);
    return source;
}

void Speaker::Set(Source source, float volume, float pitch, const Vector3* position) {
    alSourcef(source, AL_GAIN, volume);
    alSourcef(source, AL_PITCH, pitch);
    // Without a position the source sits at the listener itself and moves along, so it is heard
    // from no side. As the distance model is off, a position changes only the direction; the
    // volume must already allow for distance.
    alSourcei(source, AL_SOURCE_RELATIVE, position == nullptr);
    alSourcefv(source, AL_POSITION, ToLibrary(position ? *position : Vector3(0)).data());
}

float Speaker::Position(Source source) {
    float seconds = 0;
    alGetSourcef(source, AL_SEC_OFFSET, &seconds);
    return seconds;
}

bool Speaker::HasEnded(Source source) {
    // A stream that hasn't been fed yet is in its initial state, not stopped, so it doesn't count
    // as ended. One that ran dry does.
    ALint state = AL_STOPPED;
    alGetSourcei(source, AL_SOURCE_STATE, &state);
    return state == AL_STOPPED;
}

void Speaker::Stop(Source source) {
    alSourcef(source, AL_GAIN, 0);
    g_stopped.push_back(source);
}

void Speaker::RemoveStopped() {
    for (const ALuint source : std::exchange(g_stopped, {})) {
        // The source goes first, because its queue still holds the pieces. Erasing the entry keeps
        // a later source with the same number from inheriting them.
        alDeleteSources(1, &source);
        for (const ALuint piece : g_pieces[source]) alDeleteBuffers(1, &piece);
        g_pieces.erase(source);
    }
}

void Speaker::ListenAt(const Pose& place) {
    const auto ahead = ToLibrary(place.Direction({0, 0, 1})), up = ToLibrary(place.Direction({0, 1, 0}));
    // OpenAL expects six numbers in a row: ahead, then up.
    const float directions[] = {ahead[0], ahead[1], ahead[2], up[0], up[1], up[2]};
    alListenerfv(AL_POSITION, ToLibrary(place.position).data());
    alListenerfv(AL_ORIENTATION, directions);
}

}  // namespace torvex

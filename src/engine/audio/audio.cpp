/*
 * Turns named sound events into voices and keeps them sounding from frame to frame. Post and
 * PlayPart add a Voice to g_voices; Update, at the end of the frame, fades it, hands volume, pitch
 * and place to Speaker, and erases it when Play returns false. What a voice consists of is settled
 * as it starts: the layers of its blends, one recording out of its variants, or an engine's
 * recordings at several revs. Outside headless runs sounds are read in the background, so a voice
 * may wait before it is heard. While there is a tape, Update also collects the mix, which Finish
 * writes as a WAV file.
 */
#include "engine/audio/audio.h"

#include <cstring>
#include <set>

#include "core/files.h"
#include "core/format.h"
#include "engine/app/app.h"
#include "engine/audio/audio_blend.h"
#include "engine/audio/audio_group.h"
#include "engine/audio/stream.h"
#include "engine/engine.h"
#include "engine/render/camera.h"

namespace torvex {
namespace {

struct Recording {
    std::string name;
    Speaker::Source source = 0;  // none while it isn't heard
    Ref<AudioBlend> blend;       // that it is a layer of
    Ref<AudioLayer> layer;
};

// The recordings of one engine. Each was made at some revs, once under load and once without.
struct EngineBlend {
    std::vector<float> revs;  // ascending
    float rpm = 0, load = 0;
    float heardLoad = 0;  // follows the load within some hundredths of a second
    float phase = 0;      // of the engine's four strokes, 0 to 1
};

struct Voice {
    std::string event;
    Ref<Node> from;
    bool isPlaced = false;  // it comes from a node
    Ref<AudioGroup> group;
    std::vector<Recording> recordings;  // one; of an engine two for each entry of its revs: pull, coast
    std::optional<EngineBlend> engine;
    bool isBlend = false;
    std::optional<SoundStream> stream;
    std::string part;      // of music; if any, it starts there
    float fromSecond = 0;  // of music; before a part, how far it is into its bar
    // Seconds from silence to full volume and back. The group's value replaces this default, and a
    // blend's own value above 0 replaces both.
    float easeDuration = 0.05f;
    float volume = 1, pitch = 1;
    // Set when the voice is created and again in Begin, because reading the sound may take a while
    // in between.
    double startTime = 0;  // real time
    bool hasBegun = false, isEnding = false;
    float ease = 0;  // 0 to 1, while it comes or goes
};

// The newest is last, which Find relies on. Adding or erasing can move the voices, so no pointer
// to one may be kept across either.
std::vector<Voice> g_voices;
// None while a sound is being read; an empty one is missing or broken.
std::map<std::string, std::optional<Shared<Sound>>> g_sounds;
std::set<std::string> g_missing;              // events, reported once
std::map<std::string, float> g_musicPlaces;   // seconds, where each piece stopped
std::map<std::string, size_t> g_lastVariant;  // of events with several recordings

struct Tape {
    std::string file;
    std::vector<int16_t> samples;
    float loudest = 0;
    size_t clipped = 0;
};
std::optional<Tape> g_tape;

// ---------------------------------------------------------------- what an event consists of

// Runs with simulated time wait for no thread, so that each sounds the same.
const std::optional<Shared<Sound>>& Load(const std::string& name) {
    // The empty entry goes in first, so that calls made while the sound is being read find it and
    // start no second read. Entries of a map stay where they are, so the returned reference holds
    // until Finish clears g_sounds.
    const auto [known, isNew] = g_sounds.try_emplace(name);
    if (!isNew) return known->second;
    if (Clock::IsHeadless())
        known->second = Resources::Load<Sound>(name);
    else
        Resources::LoadInBackground<Sound>(
            name, [name](const Shared<Resource>& loaded) { g_sounds[name] = loaded.As<Sound>(); });
    return known->second;
}

bool Exists(const std::string& sound) { return !Resources::PathOf(Sound::kFolder, sound).empty(); }

// Never the same one twice in a row, nor quite at the same pitch.
void ChooseVariant(Voice& voice) {
    std::vector<std::string> names{voice.event};
    // Variants count from 2 and end at the first gap: beside "Horn" and "Horn_2", a "Horn_4" isn't
    // found without "Horn_3".
    for (std::string next; Exists(next = Format("{0}_{1}", voice.event, names.size() + 1));)
        names.push_back(next);
    size_t chosen = 0;
    if (names.size() > 1) {
        size_t& last = g_lastVariant[voice.event];
        const int others = static_cast<int>(names.size()) - 1;
        // Steps on from the last one by at least one place and by less than a full round. With
        // three names and the last at 1, index 0 gives (1 + 1 + 0) % 3 = 2 and index 1 gives 0,
        // but not 1 again.
        chosen = last = (last + 1 + static_cast<size_t>(Random::Effects().Index(others))) % names.size();
        voice.pitch = Random::Effects().Range(0.92f, 1.08f);
    }
    voice.recordings = {{names[chosen]}};
}

// Tries blends first, then a recording with the event's own name, then an engine. Several blends
// of the same event join in one voice. False leaves the voice without recordings, and StartVoice
// drops it.
bool FindRecordings(Voice& voice) {
    for (const Ref<AudioBlend>& blend : All<AudioBlend>())
        if (blend->m_event == voice.event) {
            if (blend->m_easeDuration > 0) voice.easeDuration = blend->m_easeDuration;
            for (const Ref<AudioLayer>& layer : blend->Layers())
                voice.recordings.push_back({layer->m_sound, 0, blend, layer});
        }
    voice.isBlend = !voice.recordings.empty();
    if (voice.isBlend) return true;
    if (Exists(voice.event)) {
        ChooseVariant(voice);
        return true;
    }
    constexpr std::string_view kPull = "_Pull";
    std::vector<float> revs;
    // From "Motor_3000_Pull" strtof reads 3000 and stops at the underscore. The names are built
    // again below from the whole number, so revs in a file name need to be whole and without
    // leading zeros.
    for (const std::string& name : Resources::Names(Sound::kFolder))
        if (name.starts_with(voice.event + "_") && name.ends_with(kPull))
            revs.push_back(std::strtof(name.c_str() + voice.event.size() + 1, nullptr));
    if (revs.empty()) return false;
    std::sort(revs.begin(), revs.end());
    // PlayEngine counts on this order: recording i belongs to revs[i / 2], and an even i is the
    // pull.
    for (const float r : revs)
        for (const char* load : {"_Pull", "_Coast"})
            voice.recordings.push_back({Format("{0}_{1}{2}", voice.event, static_cast<int>(r), load)});
    voice.engine = EngineBlend{std::move(revs)};
    voice.engine->rpm = voice.engine->revs.front();
    return true;
}

// Voices that are fading out don't count, so an event can start anew while its old voice still
// ends.
Voice* Find(const std::string& event, const Ref<Node>& from) {
    const auto voice = std::find_if(g_voices.rbegin(), g_voices.rend(), [&](const Voice& v) {
        return v.event == event && v.from == from && !v.isEnding;
    });
    return voice == g_voices.rend() ? nullptr : &*voice;
}

// None when there is no such sound.
Voice* StartVoice(const std::string& event, const Ref<Node>& from) {
    Voice voice{event, from, static_cast<bool>(from), AudioGroup::Of(event)};
    voice.startTime = Clock::RealTime();
    if (voice.group) voice.easeDuration = voice.group->m_easeDuration;
    if (FindRecordings(voice)) return &g_voices.emplace_back(std::move(voice));
    if (g_missing.insert(event).second) LogWarning("There is no sound " + event);
    return nullptr;
}

// Where a piece of music is just now.
float PlaceOf(const Voice& voice, const Sound& sound) {
    // Goes by the clock and wraps at the end: a piece of 60 seconds, begun at 50 and heard for 20,
    // is at 10.
    if (!voice.hasBegun) return voice.fromSecond;
    return std::fmod(voice.fromSecond + static_cast<float>(Clock::RealTime() - voice.startTime),
                     sound.Seconds());
}

// Only marks the voice; Play fades it out over the next frames and then lets it go. Packed sounds
// leave their place behind, from which the next Post goes on.
void StopVoice(Voice& voice) {
    voice.isEnding = true;
    if (voice.engine || voice.isBlend) return;
    if (const auto& sound = Load(voice.event); sound && *sound && (*sound)->packed)
        g_musicPlaces[voice.event] = PlaceOf(voice, **sound);
}

// ---------------------------------------------------------------- each frame

// What stands behind the nearest metres is heard less, and from some distance on not at all.
float NearnessOf(const Vector3& position, const Vector3& listener) {
    constexpr float kNear = 2.5f, kFar = 80;  // metres
    const float distance = glm::distance(position, listener);
    // At 10 metres this gives 2.5 / 10 = 0.25. At 60 metres the far fade is half done, so 2.5 / 60
    // is halved to about 0.02.
    return kNear / std::max(distance, kNear) * (1 - Fraction(distance, kFar / 2, kFar));
}

void Silence(Voice& voice) {
    for (Recording& recording : voice.recordings)
        if (const Speaker::Source source = std::exchange(recording.source, 0)) Speaker::Stop(source);
}

void PlayEngine(Voice& voice, float volume, const Vector3* position) {
    constexpr float kStrokes = 120;        // rpm that run through all four strokes in a second
    constexpr float kLoadSeconds = 0.08f;  // from none to full
    EngineBlend& engine = *voice.engine;
    // At 6000 rpm the strokes run through 50 times a second. The phase tells where a recording has
    // to start: one made at 3000 revs takes 120 / 3000 = 0.04 seconds for the four strokes, so
    // phase 0.5 starts it at 0.02.
    engine.phase = std::fmod(engine.phase + engine.rpm / kStrokes * Clock::UnscaledStep(), 1.0f);
    const float change = Clock::UnscaledStep() / kLoadSeconds;
    // Limits the change per frame. At 60 frames a second that is about 0.21, so a full turn of the
    // load takes five frames.
    engine.heardLoad += std::clamp(engine.load - engine.heardLoad, -change, change);
    volume *= Fraction(engine.rpm, engine.revs.front() * 0.3f, engine.revs.front() * 0.6f);  // off below
    for (size_t i = 0; i < voice.recordings.size(); ++i) {
        Recording& recording = voice.recordings[i];
        const float revs = engine.revs[i / 2], share = i % 2 == 0 ? engine.heardLoad : 1 - engine.heardLoad;
        const float loudness = volume * share * Audio::BlendVolume(engine.revs, i / 2, engine.rpm);
        // What can't be heard gives up its source. When it comes back, it starts at the current
        // phase and so fits the others again.
        if (loudness < 0.002f) {
            if (recording.source) Speaker::Stop(std::exchange(recording.source, 0));
            continue;
        }
        const auto& sound = Load(recording.name);
        if (!sound || !*sound) continue;
        // All that sound together fire together.
        if (!recording.source) recording.source = Speaker::Play(**sound, engine.phase * kStrokes / revs);
        // A recording made at 3000 revs plays 1.1 times as fast at 3300 rpm.
        if (recording.source) Speaker::Set(recording.source, loudness, engine.rpm / revs, position);
    }
}

// False when its blends are gone.
bool PlayBlend(Voice& voice, float volume, const Vector3* position) {
    bool isReady = false;
    for (auto& [name, source, blend, layer] : voice.recordings) {
        // A muted layer counts too, so a blend that is silent for now keeps its voice.
        isReady |= blend && layer;
        const float loudness =
            blend && layer && !layer->m_isMuted ? volume * blend->m_volume * layer->m_volume : 0;
        // A silenced layer loses its source, so it begins again at m_start when it returns.
        if (loudness == 0 || !Speaker::IsOpen()) {
            if (source) Speaker::Stop(std::exchange(source, 0));
            continue;
        }
        const auto& sound = Load(name);
        if (!sound || !*sound) continue;
        // m_start is a share of the length: 0.25 of 8 seconds starts at 2.
        if (!source) source = Speaker::Play(**sound, layer->m_start * (*sound)->Seconds());
        if (source) Speaker::Set(source, loudness, voice.pitch * layer->m_pitch, position);
    }
    return isReady;
}

void Begin(Voice& voice, const Sound& sound) {
    voice.hasBegun = true;
    if (!voice.part.empty()) {
        // Keeps the beat across a change of part. With bars of 2 seconds, a piece left at 9.5 is
        // 1.5 into its bar, so a part that starts at 32 is entered at 33.5.
        const float intoBar = sound.barSeconds > 0 ? std::fmod(voice.fromSecond, sound.barSeconds) : 0;
        voice.fromSecond = sound.StartOf(voice.part) + intoBar;
    }
    voice.startTime = Clock::RealTime();
    // Without a speaker the voice still counts as begun, and its place and its end go by the
    // clock.
    if (!Speaker::IsOpen()) return;
    if (sound.packed) voice.stream.emplace(sound, voice.fromSecond);
    voice.recordings.front().source = sound.packed ? Speaker::OpenStream() : Speaker::Play(sound, 0);
}

// False when the voice has nothing more to say.
bool Play(Voice& voice, float step, const Vector3& listener) {
    // isPlaced tells a voice whose node is gone, which ends here at once, from one that had no
    // node to begin with.
    if (voice.isPlaced && !voice.from) return false;
    // The lower bound keeps a duration of 0 from dividing by zero; the volume then jumps within a
    // frame or so.
    voice.ease = Clamp01(voice.ease + (voice.isEnding ? -step : step) / std::max(voice.easeDuration, 0.001f));
    if (voice.isEnding && voice.ease == 0) return false;

    const Vector3 place = voice.from ? voice.from->Position() : Vector3(0);
    const Vector3* const position = voice.from ? &place : nullptr;
    const bool isInBackground = App::IsPaused();
    // In the background voices go on at volume 0. Blends and engines give up their sources
    // meanwhile, while a plain sound keeps its own.
    const float full = isInBackground ? 0
                                      : voice.volume * (voice.group ? voice.group->Loudness() : 1) *
                                            (position ? NearnessOf(place, listener) : 1);
    if (voice.isBlend) return PlayBlend(voice, full * voice.ease, position);
    if (voice.engine) {
        if (Speaker::IsOpen()) PlayEngine(voice, full * voice.ease, position);
        return true;
    }

    const auto& loaded = Load(voice.recordings.front().name);
    // None means that the sound is still being read, so the voice waits; an empty one ends it.
    if (!loaded) return true;
    if (!*loaded) return false;
    const Sound& sound = **loaded;
    if (!voice.hasBegun) {
        // A sound that plays once starts at full volume, or the fade would swallow its first
        // moment. Loops ease in.
        if (!sound.isLoop) voice.ease = 1;
        Begin(voice, sound);
    }
    const Speaker::Source source = voice.recordings.front().source;
    // With no source the voice lasts as long as the sound would, so IsPlaying answers much as if
    // it were heard.
    if (!source) return sound.isLoop || Clock::RealTime() - voice.startTime < sound.Seconds();
    if (voice.stream) voice.stream->Feed(source, sound);
    Speaker::Set(source, full * voice.ease, voice.pitch, position);
    return sound.isLoop || !Speaker::HasEnded(source);
}

void WriteDown(Tape& tape) {
    for (const float sample : Speaker::Mix(Clock::UnscaledStep())) {
        tape.loudest = std::max(tape.loudest, std::abs(sample));
        // Counted before the clamp below: 1.2 clips and is stored as 32767, while exactly 1
        // doesn't count.
        tape.clipped += std::abs(sample) > 1;
        tape.samples.push_back(static_cast<int16_t>(std::lround(std::clamp(sample, -1.0f, 1.0f) * 32767)));
    }
}

void Update() {
    if (Speaker::IsOpen()) Speaker::RemoveStopped();
    const Ref<Camera> camera = Speaker::IsOpen() ? Camera::Main() : nullptr;
    const Pose listener = camera ? camera->GetNode()->WorldPose() : Pose();
    if (camera) Speaker::ListenAt(listener);
    // Nothing that Play calls may post a sound, since that would add to g_voices while it is being
    // walked through.
    std::erase_if(g_voices, [&](Voice& voice) {
        const bool goesOn = Play(voice, Clock::UnscaledStep(), listener.position);
        // The voice holds the handle of its source, so the source has to stop before the voice is
        // erased.
        if (!goesOn) Silence(voice);
        return !goesOn;
    });
    // After the voices, so that the mix has this frame's volumes and places.
    if (g_tape) WriteDown(*g_tape);
}

// The static registers Update on the first call and not again, so each entry point may call this.
void UpdateEachFrame() {
    [[maybe_unused]] static const bool isListening = (App::On(FrameStep::EndOfFrame, 0, Update), true);
}

std::string ToWav(const std::vector<int16_t>& samples) {
    const auto length = static_cast<uint32_t>(samples.size() * sizeof(int16_t));
    constexpr uint32_t kRate = Speaker::kRecorderRate, kFrame = 4;  // bytes of left and right
    // Eleven words of 32 bits make 44 bytes. The second word counts what follows it, 36 bytes of
    // head and the samples. Where two fields of 16 bits share a word, the low half comes first in
    // memory, as on any little-endian machine.
    const uint32_t head[] = {0x46464952, length + 36,    0x45564157,        0x20746D66, 16,    1 | 2 << 16,
                             kRate,      kRate * kFrame, kFrame | 16 << 16, 0x61746164, length};
    std::string wav(sizeof(head) + length, '\0');
    std::memcpy(wav.data(), head, sizeof(head));
    std::memcpy(wav.data() + sizeof(head), samples.data(), length);
    return wav;
}

}  // namespace

void Audio::Start() {
    UpdateEachFrame();
    if (!Speaker::Open()) LogInfo("There is no sound device; the game stays silent");
}

// The samples stay in memory and reach the file only in Finish, so a run that ends without it
// leaves no recording.
void Audio::Record(const std::string& file) {
    UpdateEachFrame();
    if (!Speaker::OpenRecorder()) throw Error("The sound can't be recorded");
    g_voices.clear();
    g_tape.emplace(Tape{file, {}});
}

void Audio::Finish() {
    for (Voice& voice : g_voices) Silence(voice);
    g_voices.clear();
    g_sounds.clear();
    g_musicPlaces.clear();
    if (Speaker::IsOpen()) Speaker::Close();
    if (!g_tape) return;
    LogInfo(Format("The loudest moment reaches {0:F2}; {1} of {2} samples clip", g_tape->loudest,
                   g_tape->clipped, g_tape->samples.size()));
    ReplaceFile(g_tape->file, ToWav(g_tape->samples));
    g_tape.reset();
}

void Audio::Post(const std::string& event, AudioAction action, const Ref<Node>& from) {
    constexpr double kShortestGap = 0.05;  // seconds; the same sound twice at once is only louder
    UpdateEachFrame();
    Voice* playing = Find(event, from);
    if (action == AudioAction::Stop) {
        // This Post may move g_voices, so the loop below looks the voice up again. It ends because
        // StopVoice marks what it finds as ending, and Find skips that.
        if (playing && Exists(event + "_End")) Post(event + "_End", AudioAction::Play, from);
        while ((playing = Find(event, from))) StopVoice(*playing);
        return;
    }
    if (playing) {
        const bool isMixed = playing->engine || playing->isBlend;
        const auto& sound = isMixed ? std::nullopt : Load(event);
        // While a sound is still being read, nobody knows whether it loops, so it is taken for a
        // loop and not started twice.
        const bool isLoop = isMixed || !sound || (*sound && (*sound)->isLoop);
        if (isLoop || Clock::RealTime() - playing->startTime < kShortestGap) return;
    }
    // Music that is still fading out turns round and gets louder again from where it is, instead
    // of starting a second time beside itself.
    const auto fading = std::ranges::find_if(g_voices, [&](const Voice& v) {
        return v.event == event && v.from == from && v.isEnding && v.stream;
    });
    if (fading != g_voices.end()) {
        fading->isEnding = false;
        return;
    }
    if (Voice* voice = StartVoice(event, from)) {
        // Has to come before the Post below, which may move g_voices and leave this pointer
        // dangling.
        if (const auto place = g_musicPlaces.find(event); place != g_musicPlaces.end())
            voice->fromSecond = place->second;
        if (Exists(event + "_Start")) Post(event + "_Start", AudioAction::Play, from);
    }
}

void Audio::PlayPart(const std::string& event, const std::string& part) {
    UpdateEachFrame();
    float place = 0;
    if (Voice* playing = Find(event, nullptr)) {
        // The old voice fades out while the new one eases in. StopVoice has just noted the place,
        // from which Begin takes how far it is into the bar.
        StopVoice(*playing);
        place = g_musicPlaces[event];
    }
    if (Voice* voice = StartVoice(event, nullptr)) {
        voice->part = part;
        voice->fromSecond = place;
    }
}

void Audio::SetParameter(const std::string& event, std::string_view parameter, float value,
                         const Ref<Node>& from) {
    // Reaches just the newest voice of this event and node. Values set before Post are lost.
    Voice* voice = Find(event, from);
    if (!voice) return;
    if (parameter == "volume") voice->volume = Clamp01(value);
    // Has no effect on an engine, whose pitch follows from its rpm.
    if (parameter == "pitch") voice->pitch = std::max(value, 0.01f);
    if (!voice->engine) return;
    if (parameter == "rpm") voice->engine->rpm = std::max(value, 1.0f);
    if (parameter == "load") voice->engine->load = Clamp01(value);
}

void Audio::Prepare(std::string_view beginning) {
    if (!Speaker::IsOpen()) return;
    // Load keeps what it reads in g_sounds, so a later Post finds it there. An empty beginning
    // reads the whole folder.
    for (const std::string& name : Resources::Names(Sound::kFolder))
        if (name.starts_with(beginning)) Load(name);
}

// True as soon as a voice is posted, even if its sound is still being read, and false from the
// moment it is stopped, though it may still fade.
bool Audio::IsPlaying(const std::string& event, const Ref<Node>& from) {
    return Find(event, from) != nullptr;
}

// The revs have to ascend. Neighbours cross over in the middle third between them: with 1000 and
// 4000, the lower sounds alone up to 2000, both at half at 2500, and the upper alone from 3000.
// Outside the range the first or the last stays at full volume.
float Audio::BlendVolume(std::span<const float> frequencies, size_t index, float frequency) {
    const auto shareAbove = [&](size_t lower) {
        const float from = frequencies[lower], third = (frequencies[lower + 1] - from) / 3;
        return Fraction(frequency, from + third, from + 2 * third);
    };
    const float fromBelow = index > 0 ? shareAbove(index - 1) : 1;
    const float toAbove = index + 1 < frequencies.size() ? shareAbove(index) : 0;
    return fromBelow * (1 - toAbove);
}

}  // namespace torvex

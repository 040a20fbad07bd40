// Plays events by name: "UI_RaceGo" is sounds/UI_RaceGo.wav. An engine has a recording for some of its revs, under
// load and without ("Engine_Buggy_1600_Pull", "Engine_Buggy_1600_Coast"); the event "Engine_Buggy" blends them.
// Of Hit, Hit_2 and Hit_3 the event "Hit" plays another one each time. The loop "Jet" comes with Jet_Start and goes
// with Jet_End.
//
//     Audio::Post("Engine_Buggy", AudioAction::Play, car);
//     Audio::SetParameter("Engine_Buggy", "rpm", 2300, car);
#pragma once

#include "engine/object/node.h"

namespace torvex {

ENUM(AudioAction, uint8_t, Play, Stop)

class Audio {
public:
    static void Start();                          // without a sound device all stays silent
    static void Record(const std::string& file);  // instead of playing; for runs with simulated time
    static void Finish();

    // From a node a sound comes from there, fades with distance, and ends with the node. A loop plays once.
    static void Post(const std::string& event, AudioAction action = AudioAction::Play,
                     const Ref<Node>& from = nullptr);
    // Music that has begun before goes on where it stopped. This starts it at one of its parts, or leads over into
    // that part, in time.
    static void PlayPart(const std::string& event, const std::string& part);
    // Of an engine: "rpm", and "load" from 0 to 1. Of any other sound: "volume" and "pitch", both 1 at first.
    static void SetParameter(const std::string& event, std::string_view parameter, float value,
                             const Ref<Node>& from = nullptr);
    static void Prepare(std::string_view beginning);  // reads all sounds whose names begin so
    static bool IsPlaying(const std::string& event, const Ref<Node>& from = nullptr);

    // How loud each of some recordings is, when each was made at a frequency of its own and they sound as one at
    // another. Only neighbours mix, and only in the middle third between them.
    static float BlendVolume(std::span<const float> frequencies, size_t index, float frequency);
};

}  // namespace torvex

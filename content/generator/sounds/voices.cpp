/*
 * Turns written notes into samples. Play finds an instrument by name and calls it for one sample
 * after another, with a Player that keeps its filters, noise and phases between calls. PlayMotif
 * and PlayPiece read notes from a description, render them through Play and mix them into a Wave
 * at their times. PartsOf derives its times from the same tempo as PlayPiece, so the two formulas
 * must change together.
 */
#include "generator/sounds/voices.h"

#include "core/error.h"
#include "core/format.h"

namespace torvex::generator {
namespace {

// What one instrument does at a time t of a note with a frequency; the filter and the dice are its own.
struct Player {
    // All of this is carried from one sample to the next, so a note needs a Player of its own and
    // calls in the order of time.
    Filter filter;
    std::array<Filter, 14> throats;
    Dice dice{1};
    // In turns from 0 to 1, not in radians.
    float phase = 0, phase2 = 0;

    // Adds up the frequency sample by sample (440 Hz steps by 0.01375) instead of using hertz * t,
    // so that a pitch that wavers doesn't make the wave jump. A second call within one sample
    // would double the pitch.
    float Saw(float hertz) {
        phase = std::fmod(phase + hertz / kRate, 1.0f);
        return phase * 2 - 1;
    }
    // The second saw is 0.6 % higher: at 440 Hz the two beat about 2.6 times a second. Half their
    // sum stays within -1 and 1.
    float Saws(float hertz) {  // two, a little apart
        phase2 = std::fmod(phase2 + hertz * 1.006f / kRate, 1.0f);
        return (Saw(hertz) + phase2 * 2 - 1) * 0.5f;
    }
};

float Sine(float hertz, float t) { return std::sin(2 * kPi * hertz * t); }
// Falls to 0.37 after the given seconds and to 0.05 after three times as long. A negative t would
// give more than 1, so callers ask for t < length before they subtract.
float Fall(float t, float seconds) { return std::exp(-t / seconds); }
// A straight line up from zero, so that a note doesn't start with a click.
float Rise(float t, float seconds) { return std::min(t / seconds, 1.0f); }

using Instrument = float (*)(Player&, float hertz, float t, float length);

float Bell(Player&, float hertz, float t, float) {
    constexpr float kBend = 2;  // radians; more would reach beyond what a recording can hold
    // A sine at 3.5 times the note shifts the phase, which makes the stroke bright; as that dies
    // away sooner than the note, an almost pure tone is left.
    return std::sin(2 * kPi * hertz * t + kBend * Fall(t, 0.12f) * Sine(hertz * 3.5f, t)) * Fall(t, 0.32f) *
               Rise(t, 0.002f) +
           0.25f * Sine(hertz * 2.76f, t) * Fall(t, 0.1f);
}
float Keys(Player&, float hertz, float t, float length) {
    // Full until the note ends, then a quick release. At the end of the 0.5 s that the table
    // grants, 0.002 of it is left.
    const float held = t < length ? 1 : Fall(t - length, 0.08f);
    return std::sin(2 * kPi * hertz * t + 1.1f * Fall(t, 0.25f) * Sine(hertz, t) +
                    0.3f * Fall(t, 0.03f) * Sine(hertz * 14, t)) *
           Fall(t, 1.1f) * Rise(t, 0.003f) * held;
}
float Bass(Player& p, float hertz, float t, float length) {
    // The filter closes from 11 times the note's frequency to twice that, for 55 Hz from 605 to
    // 110, so that low and high notes have the same colour.
    p.filter.Run(p.Saw(hertz) + 0.6f * Sine(hertz, t), hertz * (2 + 9 * Fall(t, 0.09f)), 1.3f);
    return p.filter.low * Rise(t, 0.003f) * (t < length ? 1 : Fall(t - length, 0.03f));
}
float Stab(Player& p, float hertz, float t, float length) {
    p.filter.Run(p.Saws(hertz), 500 + 3800 * Fall(t, 0.12f), 1.1f);
    return p.filter.low * Rise(t, 0.003f) * Fall(t, 0.35f) * (t < length ? 1 : Fall(t - length, 0.06f));
}
float Pad(Player& p, float hertz, float t, float length) {
    // The filter sways between 550 and 1250 Hz, once in 2.5 seconds.
    p.filter.Run(p.Saws(hertz), 900 + 350 * Sine(0.4f, t), 0.8f);
    return p.filter.low * Rise(t, 0.35f) * (t < length ? 1 : Fall(t - length, 0.3f));
}
float Lead(Player& p, float hertz, float t, float length) {
    // Up to 0.6 % up and down, growing over the first 0.3 s, so that short notes stay nearly
    // straight.
    const float vibrato = 1 + 0.006f * Rise(t, 0.3f) * Sine(5.6f, t);
    p.filter.Run(p.Saws(hertz * vibrato), 2600, 1.2f);
    return p.filter.low * Rise(t, 0.01f) * (t < length ? 1 : Fall(t - length, 0.09f));
}
float Kick(Player& p, float, float t, float) {
    // Small loudspeakers play only the knock of the beater.
    p.filter.Run(Wiggle(p.dice), 1700, 1.2f);
    // The phase is written out in turns. Its slope is the pitch, which drops from about 199 Hz (50
    // + 5.2 / 0.035) to 50.
    return std::sin(2 * kPi * (50 * t + 5.2f * (1 - Fall(t, 0.035f)))) * Fall(t, 0.13f) * 0.8f +
           (p.filter.band * 1.1f + 0.8f * Sine(880, t)) * Fall(t, 0.018f);
}
float Snare(Player& p, float, float t, float) {
    p.filter.Run(Wiggle(p.dice), 1900, 0.8f);
    return (p.filter.band + p.filter.high * 0.6f) * Fall(t, 0.09f) + 0.6f * Sine(188, t) * Fall(t, 0.05f);
}
float Hat(Player& p, float note, float t, float) {  // higher notes are more open
    p.filter.Run(Wiggle(p.dice), 7800, 1);
    // Play hands over hertz, so the limit of 300 lies between notes 62 (294 Hz) and 63 (311 Hz).
    // An "x" in a piece is note 60 and stays short, unless the part is an octave higher.
    return p.filter.high * Fall(t, note > 300 ? 0.13f : 0.03f);
}
float Clap(Player& p, float, float t, float) {
    p.filter.Run(Wiggle(p.dice), 1300, 1.6f);
    // The remainder starts the fall anew at 0 and 12 ms, and the long tail begins at 24 ms: three
    // claps close together.
    return p.filter.band * (t < 0.024f ? Fall(std::fmod(t, 0.012f), 0.004f) : Fall(t - 0.024f, 0.08f));
}
float Tap(Player& p, float hertz, float t, float) {  // a fingernail on wood
    return Sine(hertz, t) * Fall(t, 0.018f) + 0.3f * Wiggle(p.dice) * Fall(t, 0.002f);
}
float Coin(Player&, float hertz, float t, float) {
    return (Sine(hertz, t) + 0.6f * Sine(hertz * 1.504f, t) + 0.3f * Sine(hertz * 2.31f, t)) *
           Fall(t, 0.11f) * Rise(t, 0.001f);
}
float Sweep(Player& p, float hertz, float t, float length) {  // air that rushes past, rising to its note
    const float way = Clamp01(t / length);
    p.filter.Run(Wiggle(p.dice), hertz * (0.25f + 0.75f * way), 2.5f);
    // The sine is zero at both ends of the note, which is why the table gives this one no time to
    // ring.
    return p.filter.band * std::sin(kPi * way) * 2;
}
float Thud(Player& p, float hertz, float t, float) {
    // A wooden knock leads it, for loudspeakers that have no bass.
    p.filter.Run(Wiggle(p.dice), 1000, 1.5f);
    // The tone starts at its note and sinks to about 0.6 of it.
    return 0.6f * Sine(hertz * (0.6f + 0.4f * Fall(t, 0.03f)), t) * Fall(t, 0.11f) +
           (p.filter.band * 1.4f + 0.7f * Sine(hertz * 5.04f, t) + 0.4f * Sine(hertz * 8.1f, t)) *
               Fall(t, 0.035f);
}

// People who cheer: each throat is a narrow band that rises and falls by itself.
float Crowd(Player& p, float, float t, float length) {
    // One throw of the dice feeds all the throats; their different bands make them differ.
    const float noise = Wiggle(p.dice);
    float sum = 0.15f * noise;
    for (size_t i = 0; i < p.throats.size(); ++i) {
        // Between 0.1 and 1. Rates from 0.45 to 1.36 Hz and shifted starts keep the throats from
        // swelling together.
        const float own = float(i), call = 0.55f + 0.45f * Sine(0.45f + 0.07f * own, t + own * 0.37f);
        // A louder call is also higher, by up to 12 %. The sharpness of 12 turns noise into
        // something like a voice.
        p.throats[i].Run(noise, (420 + 83 * own) * (1 + 0.12f * call), 12);
        sum += p.throats[i].band * call;
    }
    return sum * Rise(t, 0.35f) * (t < length ? 1 : Fall(t - length, 0.35f));
}

struct Voice {
    const char* name;
    Instrument play;
    float rings;  // seconds after the note has ended
};
// These names are what descriptions use. The time to ring has to suit the instrument's release, as
// the sound is cut there: bass falls by 0.03 s and gets five times that.
constexpr Voice kVoices[] = {{"bell", Bell, 1.2f},   {"keys", Keys, 0.5f},    {"bass", Bass, 0.15f},
                             {"stab", Stab, 0.3f},   {"pad", Pad, 1.2f},      {"lead", Lead, 0.4f},
                             {"kick", Kick, 0.5f},   {"snare", Snare, 0.35f}, {"hat", Hat, 0.4f},
                             {"clap", Clap, 0.35f},  {"tap", Tap, 0.1f},      {"coin", Coin, 0.5f},
                             {"sweep", Sweep, 0.0f}, {"thud", Thud, 0.5f},    {"crowd", Crowd, 1.5f}};

// An echo for each ear, so that a piece stands in a room.
void AddRoom(Wave& wave, float seconds) {
    // The echoes read from a copy; reading from the wave itself would echo the echoes.
    const Wave dry = wave;
    for (int k = 1; k <= 3; ++k) {
        const float volume = 0.2f / float(k);
        // What was on the left comes back mostly from the right, then from the left, then from the
        // right again, at 0.2, 0.1 and 0.07 of the volume.
        wave.Add(dry.left, seconds * float(k), volume, k % 2 ? 0.8f : -0.8f);
        wave.Add(dry.right, seconds * float(k) * 0.97f, volume, k % 2 ? -0.8f : 0.8f);
    }
}

}  // namespace

Samples Play(const std::string& name, float note, float seconds) {
    for (const Voice& voice : kVoices) {
        if (name != voice.name) continue;
        Player player;
        // The seed comes from the note, so the same note has the same noise whenever it is made.
        // That lets PlayPiece use one rendering many times.
        player.dice = Dice(uint32_t(note * 8) + 1);
        Samples samples(SamplesIn(seconds + voice.rings));
        for (size_t i = 0; i < samples.size(); ++i)
            samples[i] = voice.play(player, Hertz(note), float(i) / kRate, seconds);
        return OneShot(std::move(samples)).left;
    }
    throw ContentError("no instrument is called " + name);
}

std::vector<std::string> PartsOf(const Description& piece) {
    // Four beats of 60 / tempo seconds: 1.875 s at a tempo of 128.
    const float bar = 240 / piece.Number("tempo", 120);
    std::vector<std::string> comments{Format("BAR={0}", bar)};
    const auto add = [&](const std::string& name, float atBar) {
        comments.push_back(Format("PART={0} {1}", name, bar * atBar));
    };
    // BAR is already in the list, so its size numbers the parts from 1: Start1, Start2.
    for (const Description& start : piece["starts"]) add(Format("Start{0}", comments.size()), start.Number());
    if (piece.Has("finale")) add("Finale", piece["finale"].Number());
    return comments;
}

Wave PlayMotif(const Description& motif) {
    constexpr float kNote = 0.12f;
    struct Played {
        Samples sound;
        float at, volume;
    };
    std::vector<Played> notes;
    float length = 0, loop = 0;
    const auto play = [&](const Description& line) {
        const std::string voice = line.Item(0).Text();
        for (size_t i = 1; i < line.Size(); ++i) {
            const Description note = line.Item(i);
            // A bare number among the notes is the length of the loop.
            if (!note.IsList()) {
                loop = note.Number();
                continue;
            }
            notes.push_back(
                {Play(voice, note.Number(1), note.Number(3, kNote)), note.Number(0), note.Number(2, 1)});
            // An early note can ring longer than the last one, so the furthest end counts.
            length = std::max(length, notes.back().at + float(notes.back().sound.size()) / kRate);
        }
    };
    // A single line begins with the name of its voice; a list in that place means several lines.
    if (motif.Item(0).IsList())
        for (const Description& line : motif) play(line);
    else
        play(motif);

    // The wave is made after all notes, as its length follows from them when there is no loop. The
    // extra sample makes up for rounding down.
    Wave wave{Samples(loop > 0 ? SamplesIn(loop) : SamplesIn(length) + 1), {}, loop > 0};
    for (const Played& note : notes) wave.Add(note.sound, note.at, note.volume);
    return wave;
}

Wave PlayPiece(const Description& piece) {
    // A step is a quarter of a beat, 0.125 s at a tempo of 120. Swing is a share of a step.
    const float step = 15 / piece.Number("tempo", 120), swing = piece.Number("swing", 0) * step;
    std::vector<std::vector<float>> chords;
    for (const Description& chord : piece["chords"]) {
        chords.emplace_back();
        for (const Description& note : chord) chords.back().push_back(note.Number());
    }
    std::vector<float> scale;
    for (const Description& note : piece["scale"]) scale.push_back(note.Number());
    const int bars = int(piece.Number("bars", float(chords.size())));
    const size_t length = SamplesIn(step * 16 * float(bars));
    Wave wave{Samples(length), Samples(length), true};

    // Rendering is slow and parts repeat themselves, so equal notes are made once. Volume and pan
    // aren't in the key because Add applies them.
    std::map<std::tuple<std::string, float, int>, Samples> played;
    for (const Description& part : piece["parts"]) {
        const std::string voice = part.Text("voice", ""), steps = part.Text("steps", "");
        const float volume = part.Number("volume", 0.5f), pan = part.Number("pan", 0),
                    lift = part.Number("octave", 0) * 12;
        const int from = int(part.Number("from", 0)), to = int(part.Number("to", float(bars)));
        if (steps.empty() || steps.size() % 16) part.Refuse("a part has 16 steps in each bar");
        // i counts steps from the start of the piece, while the signs count from the start of the
        // part: a part from bar 4 begins with its first sign there.
        for (int i = from * 16; i < to * 16; ++i) {
            const char sign = steps[size_t(i - from * 16) % steps.size()];
            // A "-" was counted by the note before it; without one it is a rest.
            if (sign == '.' || sign == '-') continue;
            int held = 1;  // steps that the note goes on
            // Stops where the signs begin again, so a note isn't held into the repeat and the
            // search comes to an end.
            while (size_t(i - from * 16 + held) % steps.size() != 0 &&
                   steps[size_t(i - from * 16 + held) % steps.size()] == '-')
                ++held;
            const std::vector<float>& chord = chords[size_t(i / 16) % chords.size()];
            std::vector<float> notes;
            // With a chord of three tones, "4" is its second tone an octave up (4 % 3 = 1, 4 / 3 =
            // 1). With a scale of seven, "H" is the first step an octave up.
            if (sign == 'c')
                notes = chord;
            else if (sign == 'x')
                notes = {60};
            else if (sign >= 'A' && sign <= 'Z')  // steps of the scale
                notes = {scale.at(size_t(sign - 'A') % scale.size()) +
                         12 * float(size_t(sign - 'A') / scale.size())};
            else  // tones of the chord, on into the next octaves
                notes = {chord[size_t(sign - '0') % chord.size()] +
                         12 * float(size_t(sign - '0') / chord.size())};
            for (const float note : notes) {
                const auto [found, isNew] = played.try_emplace({voice, note + lift, held});
                // Ends a little early, so that repeated notes stay apart.
                if (isNew) found->second = Play(voice, note + lift, step * float(held) * 0.92f);
                // Odd steps come late by the swing. The root keeps a chord about as loud as one
                // note: four tones get half the volume each.
                wave.Add(found->second, step * float(i) + (i % 2 ? swing : 0),
                         volume / std::sqrt(float(notes.size())), pan);
            }
        }
    }
    AddRoom(wave, step * 3);
    return wave;
}

}  // namespace torvex::generator

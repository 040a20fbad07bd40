/*
 * Makes the effects from noise, sines and filters, without any recordings. Render calls a function
 * for each sample in turn, so its lambda can keep dice, filters and phases from one sample to the
 * next. The samples then go through LoopOf for sounds that go on, or OneShot for those that end.
 * The table at the end ties each maker to a name and a loudness, and nothing is rendered until a
 * caller runs make. Each maker seeds its own dice with a number that no other uses, so their noise
 * differs.
 */
#include "generator/sounds/effects.h"

namespace torvex::generator {
namespace {

// Calls a function for each moment, in seconds.
template <class At>
Samples Render(float seconds, At at) {
    // The time comes from the index and is not summed up, so rounding errors don't grow over a
    // long sound.
    Samples samples(SamplesIn(seconds));
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = at(float(i) / kRate);
    return samples;
}
// Starts at 1 and is down to about 0.37 after the given seconds. Before zero it grows above 1, so
// callers that start it late must check the time first.
float Fall(float t, float seconds) { return std::exp(-t / seconds); }
// The phase is pitch times time, which suits a steady pitch. Where the pitch wanders, Skid and Jet
// add up a phase step by step, because a change of hertz late in the sound would make this one
// leap.
float Sine(float hertz, float t) { return std::sin(2 * kPi * hertz * t); }

// Rubber that lets go and grips again, some hundred times a second.
template <int kHertz, bool kIsHard>
Wave Skid() {
    Dice dice(kHertz);
    Filter squeal, scrub;
    float pitch = 0, drift = 0, phase = 0;
    return LoopOf(Render(2.0f, [&](float t) {
        // Drift follows the noise by a tiny share each sample, which leaves only its slow
        // wandering. It bends the pitch beside the regular wobble of 5 percent.
        drift += 0.0004f * (Wiggle(dice) * 8 - drift);
        pitch = kHertz * (1 + 0.05f * Sine(3.1f, t) + drift * 0.6f);
        phase += pitch / kRate;
        const float noise = Wiggle(dice),
                    tone = std::sin(2 * kPi * phase) + 0.5f * std::sin(4 * kPi * phase + 1);
        // The squeal's filter moves with the pitch, just above it, so the tone keeps its ring
        // while it drifts.
        squeal.Run(noise + tone * 0.35f, pitch * 1.02f, 9);
        scrub.Run(noise, 520, 0.9f);
        const float sound = squeal.band * 0.8f + tone * 0.13f + scrub.band * (kIsHard ? 0.3f : 0.9f);
        // The hard skid is bent by tanh, which flattens its peaks and adds overtones; the soft one
        // stays as it is.
        return kIsHard ? std::tanh(sound) : sound;
    }));
}

// Stones that jump against the floor of the car, over a crunch that comes and goes with the ground.
Wave Dirt() {
    Dice dice(12);
    Filter crunch, stone;
    float hit = 0, size = 900;
    return LoopOf(Render(7.4f, [&](float t) {
        // The product of the sines stays between -1 and 1, so ground runs from 0.3 to 1 and the
        // crunch never falls silent.
        const float ground = 0.65f + 0.35f * Sine(0.43f, t) * Sine(1.7f, t + 0.4f);
        // The chance is for one sample, hence the division by the rate: on full ground it stands
        // for 60 stones a second. Each stone draws a new strength and a new pitch.
        if (dice.Unit() < 60.0f * ground / kRate) hit = dice.Range(0.3f, 1), size = dice.Range(500, 2600);
        // The hit fades by a factor for each sample and is down to half after about 173 of them,
        // so a stone is a short tick.
        hit *= 0.996f;
        const float noise = Wiggle(dice);
        crunch.Run(noise, 380 + 240 * ground, 0.7f);
        stone.Run(noise * hit, size, 4);
        return (crunch.band * 0.8f + crunch.low * 0.4f) * ground + stone.band * 1.6f;
    }));
}

Wave Water() {
    Dice dice(13);
    Filter spray, wash;
    return LoopOf(Render(2.6f, [&](float t) {
        // One noise feeds both filters, and surge swells them together between 0.4 and 1.
        const float noise = Wiggle(dice), surge = 0.7f + 0.3f * Sine(2.6f, t) * Sine(0.77f, t);
        spray.Run(noise, 3600 + 900 * Sine(1.9f, t), 0.8f);
        wash.Run(noise, 620, 0.9f);
        return (spray.band * 0.8f + wash.band) * surge;
    }));
}

Wave Wind() {
    Dice dice(14);
    Filter broad, whistle;
    return LoopOf(Render(4.4f, [&](float t) {
        // Gust lies between 0.5 and 1 and drives pitch and volume alike: the broad filter moves
        // from 420 to 500 and the whistle from 1550 to 1800 as the wind grows louder.
        const float noise = Wiggle(dice), gust = 0.75f + 0.25f * Sine(0.5f, t) * Sine(1.3f, t + 0.2f);
        broad.Run(noise, 340 + 160 * gust, 0.7f);
        whistle.Run(noise, 1300 + 500 * gust, 1.2f);
        return (broad.low + whistle.band * 0.6f) * gust;
    }));
}

Wave Surf() {
    Dice dice(15);
    Filter wave, foam;
    return LoopOf(Render(8.6f,
                         [&](float t) {
                             // Squaring the swell makes the quiet between two waves longer than
                             // the crest. Foam takes the square once more, so it comes late: at a
                             // swell of 0.5 it has a quarter of its strength, while the deep wave
                             // already has 0.675.
                             const float noise = Wiggle(dice),
                                         swell = std::pow(0.5f - 0.5f * Sine(0.244f, t), 2.0f);
                             wave.Run(noise, 420, 0.7f);
                             foam.Run(noise, 2600, 0.8f);
                             return wave.low * (0.35f + 0.65f * swell) + foam.band * 0.55f * swell * swell;
                         }),
                  0.5f);
}

// A hundred people behind a barrier: each voice is a narrow band that wanders.
Wave Crowd() {
    constexpr int kVoices = 36;
    Dice dice(16);
    struct Fan {
        Filter throat;
        float pitch, pace, start;
    };
    std::vector<Fan> fans(kVoices);
    // The commas fix the order of the three draws, so each fan gets the same pitch, pace and start
    // in every build.
    for (Fan& fan : fans)
        fan.pitch = dice.Range(340, 1150), fan.pace = dice.Range(0.25f, 0.9f), fan.start = dice.Range(0, 6);
    return LoopOf(Render(5.5f,
                         [&](float t) {
                             const float noise = Wiggle(dice);
                             float sum = 0.2f * noise;
                             for (Fan& fan : fans) {
                                 // The lower half of the sine is cut off, so a fan calls for half
                                 // of the time and murmurs at 0.25 for the rest. With a pace of
                                 // 0.25 that is two seconds of each.
                                 const float call = std::max(0.0f, Sine(fan.pace, t + fan.start));
                                 fan.throat.Run(noise, fan.pitch * (1 + 0.14f * call), 13);
                                 sum += fan.throat.band * (0.25f + call);
                             }
                             return sum;
                         }),
                  0.5f);
}

// A jet: how far it has opened, from 0 to 1, says where it hisses and howls.
struct Jet {
    Dice dice{17};
    Filter hiss, blast;
    float phase = 0;

    // Must run once for each sample, in order, as the phase and filters carry on from the last
    // call. Opening from 0 to 1 lifts the howl from 160 to 780 hertz and the hiss from 700 to
    // 4300; bang only adds to the low blast.
    float Run(float open, float bang) {
        // The phase counts turns and wraps at 1, which keeps it small enough for a float to hold
        // it finely.
        phase = std::fmod(phase + (160 + 620 * open) / kRate, 1.0f);
        const float noise = Wiggle(dice);
        hiss.Run(noise, 700 + 3600 * open, 1.6f);
        blast.Run(noise, 210, 0.8f);
        return hiss.band * 0.9f + blast.low * (0.5f + 2.2f * bang) + 0.16f * std::sin(2 * kPi * phase);
    }
};

// The jet opens while the bang dies away. The first 12 milliseconds fade in so that it doesn't
// click, and from 0.4 seconds on it fades to nothing at 0.9, which has to match the length given
// to Render.
Wave BoostStart() {
    Jet jet;
    return OneShot(Render(0.9f, [&](float t) {
        return jet.Run(1 - Fall(t, 0.25f), Fall(t, 0.12f)) * std::min(t / 0.012f, 1.0f) *
               Clamp01((0.9f - t) / 0.5f);
    }));
}
// Stays between 0.96 and 1, close to the 0.97 that BoostStart has reached at its end, so the loop
// can follow it.
Wave BoostLoop() {
    Jet jet;
    return LoopOf(Render(2.4f, [&](float t) { return jet.Run(0.98f + 0.02f * Sine(1.5f, t), 0); }));
}
// Begins fully open, where the loop left off, and closes as it fades.
Wave BoostEnd() {
    Jet jet;
    return OneShot(Render(0.6f, [&](float t) { return jet.Run(Fall(t, 0.3f), 0) * Fall(t, 0.16f); }));
}

// Sheet metal: a thump, and plates that ring at odd pitches.
template <int kTake>
Wave HitMetal() {
    // The take picks from these tables, so it must be 0, 1 or 2; a new take needs an entry in
    // both.
    constexpr float kPitch[] = {1, 0.83f, 1.17f}, kRing[] = {62, 40, 88};
    Dice dice(18 + kTake);
    Filter crush;
    return OneShot(Render(0.9f, [&](float t) {
        crush.Run(Wiggle(dice), 1500 * kPitch[kTake], 0.8f);
        float plates = 0;
        // High plates die sooner, since the ring is divided by the pitch: in take 0 the lowest
        // fades in 62 / 311 = 0.2 seconds, the highest in 0.03.
        for (const float hertz : {311.0f, 497.0f, 823.0f, 1291.0f, 2063.0f})
            plates += Sine(hertz * kPitch[kTake], t) * Fall(t, kRing[kTake] / hertz);
        // The thump starts at 92 hertz and sinks to 62 while the crushing noise and the plates
        // ring over it.
        return Sine(62 + 30 * Fall(t, 0.03f), t) * Fall(t, 0.1f) * 0.8f + crush.band * Fall(t, 0.07f) * 1.7f +
               plates * 0.48f;
    }));
}

template <int kTake>
Wave HitWood() {
    constexpr float kSecond[] = {0.06f, 0.045f, 0.09f}, kThird[] = {0.13f, 0.16f, 0.2f};
    Dice dice(40 + kTake);
    Filter splinter;
    return OneShot(Render(0.7f, [&](float t) {
        splinter.Run(Wiggle(dice), 1100 + 250 * kTake, 1.5f);
        // The later cracks of a take start from here; take 0 cracks at 0, 0.06 and 0.13 seconds.
        // The checks for a positive time below keep Fall from blowing up before its crack has
        // come.
        const float second = t - kSecond[kTake], third = t - kThird[kTake];
        const float cracks = Fall(t, 0.02f) + 0.6f * (second > 0 ? Fall(second, 0.02f) : 0) +
                             0.4f * (third > 0 ? Fall(third, 0.03f) : 0);
        return splinter.band * cracks * 2 + 0.6f * Sine(176, t) * Fall(t, 0.05f) +
               0.5f * Sine(423, t) * Fall(t, 0.03f);
    }));
}

template <int kTake>
Wave HitPumpkin() {
    Dice dice(50 + kTake);
    Filter pulp;
    return OneShot(Render(0.6f, [&](float t) {
        // The filter sinks by 500 during the first 0.3 seconds and then stays, which makes the hit
        // soft and wet. Take 2 goes from 880 to 380.
        pulp.Run(Wiggle(dice), 700 + 90 * kTake - 500 * Clamp01(t / 0.3f), 1.2f);
        return 0.6f * Sine(95, t) * Fall(t, 0.06f) + pulp.band * Fall(t, 0.11f) * 1.8f;
    }));
}

// Two doors that rub along each other.
Wave Scrape() {
    Dice dice(21);
    Filter metal, shriek;
    float grip = 0;
    return LoopOf(Render(1.9f, [&](float t) {
        // A slow wander like the drift of a skid, but here it sets the volume: the noise is scaled
        // by 0.6 to 1.6, so the doors catch and slip unevenly.
        grip += 0.002f * (Wiggle(dice) * 12 - grip);
        const float noise = Wiggle(dice) * (0.6f + std::min(std::fabs(grip), 1.0f));
        metal.Run(noise, 1250 + 160 * Sine(4.4f, t), 3.5f);
        shriek.Run(noise, 2900, 6);
        return metal.band + shriek.band * 0.4f;
    }));
}

Wave GearChange() {
    Dice dice(22);
    Filter gas;
    return OneShot(Render(0.32f, [&](float t) {
        gas.Run(Wiggle(dice), 1400, 0.9f);
        // Two knocks with a puff of gas: the second, higher one comes 0.09 seconds after the first
        // and must stay silent until then.
        return gas.band * 1.3f * Fall(t, 0.05f) + 0.5f * Sine(140, t) * Fall(t, 0.02f) +
               (t > 0.09f ? 0.5f * Sine(210, t) * Fall(t - 0.09f, 0.015f) : 0);
    }));
}

// The names become file names. Race_Excitement is also named by the ambience templates, so it
// can't be renamed here alone.
constexpr Effect kEffects[] = {{"Car_Boosting", 0.26f, BoostLoop},
                               {"Car_Boosting_Start", 0.30f, BoostStart},
                               {"Car_Boosting_End", 0.20f, BoostEnd},
                               {"Car_CollisionPumpkin", 0.5f, HitPumpkin<0>},
                               {"Car_CollisionPumpkin_2", 0.5f, HitPumpkin<1>},
                               {"Car_CollisionPumpkin_3", 0.5f, HitPumpkin<2>},
                               {"Car_CollisionTradingPaint", 0.16f, Scrape},
                               {"Car_CollisionVehicle", 0.56f, HitMetal<0>},
                               {"Car_CollisionVehicle_2", 0.56f, HitMetal<1>},
                               {"Car_CollisionVehicle_3", 0.56f, HitMetal<2>},
                               {"Car_CollisionWood", 0.5f, HitWood<0>},
                               {"Car_CollisionWood_2", 0.5f, HitWood<1>},
                               {"Car_CollisionWood_3", 0.5f, HitWood<2>},
                               {"Car_Dirt", 0.09f, Dirt},
                               {"Car_GearChange", 0.30f, GearChange},
                               {"Car_Water", 0.16f, Water},
                               {"Race_Excitement", 0.14f, Crowd},
                               {"Race_Surf", 0.10f, Surf},
                               {"Car_Wind", 0.19f, Wind},
                               {"Skid_Soft_640", 0.15f, Skid<640, false>},
                               {"Skid_Soft_820", 0.16f, Skid<820, false>},
                               {"Skid_Soft_1040", 0.16f, Skid<1040, false>},
                               {"Skid_Hard_900", 0.17f, Skid<900, true>},
                               {"Skid_Hard_1150", 0.17f, Skid<1150, true>},
                               {"Skid_Hard_1450", 0.17f, Skid<1450, true>}};

}  // namespace

// The table lives as long as the program, so the span may be kept.
std::span<const Effect> Effects() { return kEffects; }

}  // namespace torvex::generator

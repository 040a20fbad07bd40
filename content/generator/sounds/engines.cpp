/*
 * Computes engine loops for one speed and load, and a longer loop of a driver who plays with the
 * throttle. RunEngine fires the cylinders one after another and sends each pulse through an
 * echoing pipe and several filters; an engine without beats goes to RunMotor instead. Both build
 * on RunTwice, which needs the same input in both rounds to close the loop. BlipThrottle plays two
 * finished loops from RunEngine at a changing speed.
 */
#include "generator/sounds/engines.h"

namespace torvex::generator {
namespace {

// Twice round the loop: the first time only fills pipes and filters, so the second ends as it began.
template <class Step>
Wave RunTwice(size_t length, const Step& step) {
    Wave wave{Samples(length), {}, true};
    // The step sees the same index in both rounds, but its filters keep their state. The second
    // round overwrites the first.
    for (size_t i = 0; i < 2 * length; ++i) wave.left[i % length] = step(i % length);
    return wave;
}

// A coil sings with the rotor's teeth; the current's own whistle stays where it is.
Wave RunMotor(const Engine& engine, float revs, bool isPulling) {
    // For 905 revs that is 15 turns a second, and the orders below are whole numbers, so each tone
    // fits a whole number of times.
    const float turns = std::round(revs / 60);  // in a loop of one second every tone ends where it began
    Dice dice{uint32_t(revs)};
    Filter air;
    return RunTwice(kRate, [&](size_t i) {
        // Both rounds must hear the same noise, otherwise the filter would not end in the state in
        // which the kept round began.
        if (i == 0) dice = Dice(uint32_t(revs));
        const float t = float(i) / kRate * 2 * kPi;
        float tone = 0;
        for (const auto& [order, volume] :
             {std::pair{4, 0.25f}, {8, 0.2f}, {12, 0.2f}, {24, 0.15f}, {36, 0.08f}})
            tone += volume * std::sin(t * turns * float(order) + 0.5f * std::sin(t * turns));
        tone += (isPulling ? 0.05f : 0.03f) * std::sin(t * 5200) * engine.bright;
        air.Run(Wiggle(dice), 400 + turns * 9);
        return tone * (isPulling ? 1.0f : 0.55f) + air.band * 2;
    });
}

}  // namespace

Engine Engine::Read(const Description& from) {
    Engine engine;
    for (const Description& beat : from["beats"]) engine.beats.push_back(beat.Number());
    for (const Description& revs : from["revs"]) engine.revs.push_back(revs.Number());
    engine.pipe = from.Number("pipe", engine.pipe);
    engine.bright = from.Number("bright", engine.bright);
    engine.rough = from.Number("rough", engine.rough);
    engine.clatter = from.Number("clatter", engine.clatter);
    // BlipThrottle takes the first, a middle and the last of the revs, so the list can't be empty.
    // Missing beats are allowed.
    if (engine.revs.empty()) from.Refuse("an engine needs revs");
    return engine;
}

Wave RunEngine(const Engine& engine, float revs, bool isPulling) {
    if (engine.beats.empty()) return RunMotor(engine, revs, isPulling);

    // Whole cycles of two turns each, about a second and a half of them.
    const float cycle = 120 / revs;
    // At 2400 revs a cycle lasts 0.05 seconds, which gives 30 cycles. Very low revs still get two.
    const int cycles = std::max(2, int(std::round(1.5f / cycle)));
    const size_t length = SamplesIn(cycle * float(cycles)), cylinders = engine.beats.size();
    // Taken from the rounded length and not from the revs, so that the firings fill the loop
    // evenly and none is cut at its end.
    const float beat = float(length) / float(size_t(cycles) * cylinders);  // samples between two firings

    const float load = isPulling ? 1.0f : 0.35f;
    // The time from firing to the peak of its pulse, in samples: 1.6 milliseconds under load, 2.4
    // when coasting.
    const float decay = kRate * 0.0016f * (isPulling ? 1.0f : 1.5f);
    // The way to the open end and back at 343 metres a second; 2.2 metres take about 12.8
    // milliseconds. At least one sample is needed, as the pipe is a ring of this length.
    const size_t delay = std::max<size_t>(1, size_t(engine.pipe * 2 / 343 * kRate));
    Samples pipe(delay, 0);
    Filter muffler, body, valves, rumble;
    size_t at = 0;
    Dice dice(0);
    return RunTwice(length, [&](size_t i) {
        // Twice the revs, plus one under load, gives the two loops of a pair different noise.
        if (i == 0) dice = Dice(uint32_t(revs) * 2 + isPulling);
        const size_t firing = size_t(float(i) / beat);
        const float since = float(i) - float(firing) * beat;
        // No two explosions are alike.
        Dice own(uint32_t(firing) * 7919 + uint32_t(revs));
        // The dice are seeded by the firing, so the strength holds for the whole pulse and comes
        // back in the second round. Load plays no part in it, so both loops of a pair share the
        // same uneven firing.
        const float strength = engine.beats[firing % cylinders] * (1 + 0.22f * engine.rough * Wiggle(own));
        const float t = since / decay, pulse = t * std::exp(1 - t) * strength;
        const float noise = Wiggle(dice);
        const float gas = pulse * (1 + engine.rough * load * noise) * load + 0.012f * noise * load;

        // The pipe answers each pulse, turned over at its open end.
        const float out = gas - 0.62f * pipe[at];
        pipe[at] = out;
        at = (at + 1) % delay;
        muffler.Run(out, (700 + revs * 0.42f) * engine.bright * (isPulling ? 1.5f : 0.8f), 0.8f);
        body.Run(muffler.low, 95 + revs * 0.012f, 2.2f);
        rumble.Run(muffler.low, 30, 0.7f);
        // Valves tick twice for each firing, at its start and halfway to the next.
        const float tick = std::exp(-std::fmod(since * 2, beat) / (kRate * 0.0006f)) * noise;
        valves.Run(tick, 3400, 1.4f);
        return std::tanh(rumble.high * 1.6f + body.band * 0.5f) + valves.band * engine.clatter;
    });
}

// One loop of middle revs, played faster and slower.
Wave BlipThrottle(const Engine& engine) {
    // Of four revs this takes the second, 4 / 2 - 1; with one or two the last is taken.
    const float idle = engine.revs.front(),
                middle = engine.revs[engine.revs.size() / 2 - (engine.revs.size() > 2)];
    // The length depends on the revs but not on the load, so the two loops are equally long and
    // one place serves both.
    const Samples pull = RunEngine(engine, middle, true).left, coast = RunEngine(engine, middle, false).left;
    Dice dice{uint32_t(middle)};
    Filter distance;
    Samples samples(SamplesIn(6.4f));
    float revs = idle, load = 0, wanted = 0, left = 0;
    double place = 0;
    for (float& sample : samples) {
        // Nothing is left at the start, so the driver presses at once, and then lets go and
        // presses in turn for random times.
        if ((left -= 1.0f / kRate) <= 0) {
            wanted = wanted > 0 ? 0 : dice.Range(0.5f, 1);
            left = wanted > 0 ? dice.Range(0.12f, 0.45f) : dice.Range(0.25f, 1.1f);
        }
        // Load glides to its new value in about a fortieth of a second, since a sudden switch
        // between the loops would click. Revs follow far more slowly, and rise faster than they
        // fall.
        load += ((wanted > 0) - load) * 40 / kRate;
        revs += (Lerp(idle * 1.3f, engine.revs.back() * 0.85f, wanted) - revs) * (wanted > 0 ? 5.0f : 2.6f) /
                kRate;
        // Revs of twice the middle move on by two samples at a time, which doubles the pitch. The
        // place is rarely whole, so the sound is blended from the two samples around it, and the
        // one after the last is the first.
        place = std::fmod(place + revs / middle, double(pull.size()));
        const size_t at = size_t(place), next = (at + 1) % pull.size();
        const float between = float(place - double(at));
        distance.Run(Lerp(Lerp(coast[at], coast[next], between), Lerp(pull[at], pull[next], between), load),
                     2200);
        sample = distance.low * (0.5f + 0.5f * revs / middle);
    }
    return LoopOf(samples);
}

}  // namespace torvex::generator

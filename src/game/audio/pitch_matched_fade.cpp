/*
 * Builds a volume curve and a pitch curve for each layer at the start, then sets the layers from
 * them in each update at the current Frequency, which other code may change. If the check in
 * OnStart fails, the curves stay empty and OnUpdate touches no layer.
 */
#include "game/audio/pitch_matched_fade.h"

#include "engine/engine.h"

namespace torvex::game {

DESCRIBE(PitchMatchedFade, Component) { FIELDS(MinFrequency, MaxFrequency, Frequencies); }

// Neighbours cross over in the middle third between them.
void PitchMatchedFade::OnStart() {
    Frequency = MinFrequency;
    Blender = Find<AudioBlend>();
    if (Blender) SubComponents = Blender->Layers();
    if (SubComponents.size() < Frequencies.size() || !std::is_sorted(Frequencies.begin(), Frequencies.end()))
        return Debug::LogError({Topic::Audio, this}, "{0} needs rising frequencies and a layer for each",
                               Path());

    for (size_t i = 0; i < Frequencies.size(); ++i) {
        const float own = Frequencies[i];
        Curve fade{{{own, 1}}}, pitch{{{own, 1}}};
        if (i > 0) {
            // With neighbours at 90 and 120 a third is 10: the upper layer is silent up to 100 and
            // full from 110, the lower one the other way round. At 90 the upper layer's pitch is
            // 90 / 120 = 0.75.
            const float lower = Frequencies[i - 1], third = (own - lower) / 3;
            fade.keys.insert(fade.keys.begin(), {{lower + third, 0}, {own - third, 1}});
            pitch.keys.insert(pitch.keys.begin(), {lower, lower / own});
        }
        if (i + 1 < Frequencies.size()) {
            const float higher = Frequencies[i + 1], third = (higher - own) / 3;
            fade.keys.insert(fade.keys.end(), {{own + third, 1}, {higher - third, 0}});
            pitch.keys.push_back({higher, higher / own});
        }
        FadeCurves.push_back(std::move(fade));
        PitchCurves.push_back(std::move(pitch));
    }
}

void PitchMatchedFade::OnUpdate() {
    constexpr float kSilent = 0.01f;
    for (size_t i = 0; i < FadeCurves.size(); ++i) {
        AudioLayer& layer = *SubComponents[i];
        layer.m_volume = FadeCurves[i].At(Frequency);
        layer.m_isMuted = layer.m_volume <= kSilent;
        layer.m_pitch = PitchCurves[i].At(Frequency);
    }
}

}  // namespace torvex::game

// Plays recordings of one sound at rising frequencies as if they were one: the two nearest are mixed, each pitched to
// the frequency that is asked for.
#pragma once

#include "core/curve.h"
#include "engine/audio/audio_blend.h"

namespace torvex::game {

class PitchMatchedFade : public Component {
    REGISTERED(PitchMatchedFade)
public:
    float MinFrequency = 0, MaxFrequency = 0;  // for whoever drives it
    std::vector<float> Frequencies;            // ascending; one for each layer of the blend on its node
    float Frequency = 0;

    void OnStart() override;
    void OnUpdate() override;

private:
    Ref<AudioBlend> Blender;
    std::vector<Ref<AudioLayer>> SubComponents;
    std::vector<Curve> FadeCurves, PitchCurves;  // of each layer, over the frequency
};

}  // namespace torvex::game

// Lays strips behind one sliding wheel. They stay a while and fade; all are made before the race.
#pragma once

#include "engine/render/trail.h"

namespace torvex {
class WheelCollider;
}

namespace torvex::game {

class CarController;

class SkidMarkRenderer : public Component {
    REGISTERED(SkidMarkRenderer)
public:
    void Initialise(const Ref<WheelCollider>& wheel, const Ref<CarController>& car);

    void OnUpdate() override;

private:
    struct SkidMark {
        Ref<TrailRenderer> strip;
        std::optional<double> endTime;  // none while it is free, or is still being laid
    };
    void Fade();
    void Lay(const Vector3& point, const Vector3& normal, const Colour& colour);
    void EndSkid();
    Colour TrackColour() const;

    float Width = 0.25f, Length = 0.23f;  // metres; the length is that of the shortest piece
    float NewSkidDistance = 0.5f;         // a wheel that comes further in one frame has jumped
    float SkidLifeTime = 5, SkidFadeOutDuration = 5;
    int32_t PoolSize = 20;
    Colour RoadColour = Colour::kBlack, MudColour = Colour::kBlack, MudRunoffColour = Colour::kBlack,
           BeachColour = Colour::kBlack, BeachRunoffColour = Colour::kBlack;
    float AlphaUpperBound = 0.6f;

    Ref<CarController> controller;
    Ref<WheelCollider> wheelCollider;
    std::vector<SkidMark> skidMarks;
    SkidMark* currentSkidMark = nullptr;
    Vector3 previousHit{0};
    int numFramesInAir = 0;
};

}  // namespace torvex::game

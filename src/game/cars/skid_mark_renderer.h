// Lays strips behind one sliding wheel. All are made before the race.
#pragma once

#include "game/cars/skid_mark.h"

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
    void OnDestroy() override;

private:
    void ReturnDeadMarks();
    std::optional<SkidMark::Contact> FindContact();
    void Lay(SkidMark::Contact contact);
    void EndSkid();

    float Width = 0.25f, Length = 0.23f;  // metres; the length is that of the shortest segment
    float NewSkidDistance = 0.5f;         // a wheel that comes further in one frame has jumped
    float SkidLifeTime = 5, SkidFadeOutDuration = 5;
    int32_t PoolSize = 20;

    Ref<CarController> controller;
    Ref<WheelCollider> wheelCollider;
    Pool<SkidMark> SkidMarksPool;
    std::vector<Ref<SkidMark>> skidMarks;  // that are in use
    Ref<SkidMark> currentSkidMark;         // none while the wheel doesn't slide
    Vector3 previousHit{0};
    int numFramesInAir = 0;
};

}  // namespace torvex::game

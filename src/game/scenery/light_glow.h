// The halo of a lamp: a square that faces each camera and fades as that leaves the beam.
#pragma once

#include "engine/engine.h"
#include "engine/render/material.h"

namespace torvex::game {

class LightGlow : public Component {
    REGISTERED(LightGlow)
public:
    float Size = 1;  // metres
    bool ScaleSizeWithAngle = false, ScaleOpacityWithAngle = false;
    bool DontLookAtCamera = false;
    bool BrakeLightOnly = false, AlwaysOn = false;  // for the car that carries it
    float AngleLimit = 90;                          // degrees off the beam at which it is gone
    float ForwardRotationX = 0,
          ForwardRotationY = 0;  // pitch and yaw of the beam, from the parent's forward axis

    void Face(const Vector3& eye);

    void OnCreate() override;

private:
    Vector3 Forward{0};  // the beam, in the parent's space
    Shared<Material> GlowMaterial;
};

}  // namespace torvex::game

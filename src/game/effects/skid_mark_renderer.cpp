/*
 * Draws the marks of one wheel with a fixed pool of strips. In each update OnUpdate first fades
 * finished strips, then either ends the current one or passes the contact point to Lay, which
 * takes a free strip and adds edges to it. EndSkid starts a strip's clock, and Fade gives it back
 * to the pool when its time is up. Initialise must come first, as nothing is drawn without a wheel
 * and a car.
 */
#include "game/effects/skid_mark_renderer.h"

#include "game/cars/car_controller.h"

namespace torvex::game {

DESCRIBE(SkidMarkRenderer, Component) {
    FIELDS(Width, Length, NewSkidDistance, SkidLifeTime, SkidFadeOutDuration, PoolSize, RoadColour, MudColour,
           MudRunoffColour, BeachColour, BeachRunoffColour, AlphaUpperBound);
}

void SkidMarkRenderer::Initialise(const Ref<WheelCollider>& wheel, const Ref<CarController>& car) {
    wheelCollider = wheel;
    controller = car;
    // currentSkidMark points into this vector, so it mustn't grow while a strip is being laid.
    for (int i = 0; i < PoolSize; ++i)
        if (const Ref<TrailRenderer> strip = InstantiateAs<TrailRenderer>("SkidMark", GetNode()))
            skidMarks.push_back({strip});
}

// A hop of a frame or two doesn't break the strip.
void SkidMarkRenderer::OnUpdate() {
    constexpr int kMostFramesInAir = 2;
    constexpr float kLift = 0.025f;  // metres, against flicker
    if (!wheelCollider || !controller) return;
    Fade();
    const GroundHit* ground = wheelCollider->Ground();
    numFramesInAir = ground ? 0 : numFramesInAir + 1;
    if (controller->SkidmarkPressure <= 0 || numFramesInAir > kMostFramesInAir) return EndSkid();
    // During a short hop the strip stays open but gets no edge.
    if (!ground) return;

    const Colour colour = TrackColour();
    Lay(ground->point + ground->normal * kLift, ground->normal,
        colour.WithAlpha(colour.a * Clamp01(AlphaUpperBound * controller->SkidmarkPressure)));
}

void SkidMarkRenderer::Fade() {
    for (SkidMark& mark : skidMarks) {
        if (!mark.endTime) continue;
        const float fading = static_cast<float>(Clock::Time() - *mark.endTime) - SkidLifeTime;
        // With the defaults, a strip that ended 7 seconds ago is 2 seconds into its fading and has
        // an opacity of 0.6; at 10 seconds it is cleared and free.
        if (fading > 0) mark.strip->SetOpacity(1 - fading / SkidFadeOutDuration);
        if (fading < SkidFadeOutDuration) continue;
        mark.strip->Clear();
        mark.endTime.reset();
    }
}

void SkidMarkRenderer::Lay(const Vector3& point, const Vector3& normal, const Colour& colour) {
    const float way = torvex::Length(point - previousHit);
    if (way > NewSkidDistance) EndSkid();
    // previousHit stays put when a piece is too short, so small steps add up: at 0.1 m a frame,
    // 0.1 and 0.2 are skipped and 0.3 is laid.
    if (currentSkidMark && way <= Length) return;

    // A new strip has no earlier point to take its direction from, so the car's velocity stands
    // in.
    const Vector3 ahead = currentSkidMark ? point - previousHit : controller->Velocity();
    if (!currentSkidMark) {
        // No strip is being laid at this point, so one without an end time is free. If all are
        // still fading, no mark is drawn.
        const auto free = std::find_if(skidMarks.begin(), skidMarks.end(),
                                       [](const SkidMark& mark) { return !mark.endTime; });
        if (free == skidMarks.end()) return;
        currentSkidMark = &*free;
        // Fading has left a reused strip invisible.
        currentSkidMark->strip->SetOpacity(1);
    }
    currentSkidMark->strip->AddEdge(point, Normalised(Cross(normal, ahead)) * Width, colour);
    previousHit = point;
}

void SkidMarkRenderer::EndSkid() {
    if (!currentSkidMark) return;
    currentSkidMark->strip->FadeHead();
    std::exchange(currentSkidMark, nullptr)->endTime = Clock::Time();
}

// Needs a wheel on the ground, since the hit is used unchecked; OnUpdate returns before this when
// there is none.
Colour SkidMarkRenderer::TrackColour() const {
    switch (controller->GlobalParams->GetFloorMaterial(wheelCollider->Ground()->collider).Type) {
        case eFloorMaterial::Road: return RoadColour;
        case eFloorMaterial::Mud: return MudColour;
        case eFloorMaterial::DeepWater:
        case eFloorMaterial::DeepMud: return MudRunoffColour;
        case eFloorMaterial::Beach: return BeachColour;
        case eFloorMaterial::BeachRunOff: return BeachRunoffColour;
        default: return Colour::kClear;
    }
}

}  // namespace torvex::game

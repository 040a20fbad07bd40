/*
 * Turns the slide of one wheel into strips from a pool. Each update returns faded strips, looks
 * for a contact, then lays a piece or ends the strip. currentSkidMark is the strip that still
 * grows, and previousHit is the last point laid; together they decide whether the next point
 * continues it.
 */
#include "game/cars/skid_mark_renderer.h"

#include "game/cars/car_controller.h"

namespace torvex::game {

DESCRIBE(SkidMarkRenderer, Component) {
    FIELDS(Width, Length, NewSkidDistance, SkidLifeTime, SkidFadeOutDuration, PoolSize);
}

// To be called once, before the first update: the pool refuses to be filled again. PoolSize limits
// growing and fading strips together.
void SkidMarkRenderer::Initialise(const Ref<WheelCollider>& wheel, const Ref<CarController>& car) {
    wheelCollider = wheel;
    controller = car;
    skidMarks.reserve(static_cast<size_t>(PoolSize));
    SkidMarksPool.Preallocate(PoolSize, "SkidMark", GetNode()->Name(), Vector3(0));
}

// The strips lie in the world, not below the car.
void SkidMarkRenderer::OnDestroy() {
    if (SkidMarksPool.Container) Destroy(SkidMarksPool.Container);
}

void SkidMarkRenderer::OnUpdate() {
    if (!wheelCollider || !controller)
        return Debug::LogWarning(
            "SkidMarkRenderer doesn't have a wheel collider or car physics controller assigned!");
    ReturnDeadMarks();
    const std::optional<SkidMark::Contact> contact = FindContact();
    if (!contact || contact->pressure <= 0) return EndSkid();
    Lay(*contact);
}

void SkidMarkRenderer::ReturnDeadMarks() {
    // The growing strip is never among the dead ones, since only EndSkid leads to Dead and
    // currentSkidMark is cleared before it.
    std::erase_if(skidMarks, [this](const Ref<SkidMark>& mark) {
        if (!mark->Dead) return false;
        SkidMarksPool.Free(mark);
        return true;
    });
}

// A hop of a frame or two doesn't break the strip.
std::optional<SkidMark::Contact> SkidMarkRenderer::FindContact() {
    constexpr int kMostFramesInAir = 2;
    constexpr float kLift = 0.025f;  // metres, against flicker; higher ones would cover the tyre
    const GroundHit* const ground = wheelCollider->Ground();
    // Two frames without ground still give a contact; the third gives none.
    numFramesInAir = ground ? 0 : numFramesInAir + 1;
    if (numFramesInAir > kMostFramesInAir) return std::nullopt;

    SkidMark::Contact contact;
    contact.pressure = controller->SkidmarkPressure;
    if (ground) {
        contact.point = ground->point + ground->normal * kLift;
        contact.floorMaterial = controller->GlobalParams->GetFloorMaterial(ground->collider).Type;
    } else {
        const Node& wheel = *wheelCollider->GetNode();
        // Without ground, the point is the bottom of the tyre with the suspension fully stretched.
        contact.point =
            wheel.Position() - wheel.Up() * (wheelCollider->suspensionDistance + wheelCollider->radius);
    }
    const Vector3 up = ground ? ground->normal : kUp;
    // A growing strip follows the line from its last point. Without one, previousHit may belong to
    // an old strip, so the velocity gives the way.
    const Vector3 way = currentSkidMark ? contact.point - previousHit : controller->Velocity();
    contact.forward = Normalised(way);
    contact.side = Normalised(Cross(up, way));
    return contact;
}

void SkidMarkRenderer::Lay(SkidMark::Contact contact) {
    const float way = glm::distance(contact.point, previousHit);
    // With the default sizes, a step of 0.1 m lays nothing and leaves previousHit alone, so short
    // steps add up: the third one makes 0.3 m and adds an edge. A step of 0.6 m starts a new
    // strip.
    if (currentSkidMark && way <= NewSkidDistance) {
        if (way <= Length) return;
        currentSkidMark->ContinueMesh(contact);
    } else {
        EndSkid();
        const Ref<SkidMark> mark = SkidMarksPool.Alloc();
        // With the pool empty nothing is laid, and the next frame tries again.
        if (!mark) return;
        currentSkidMark = mark;
        skidMarks.push_back(mark);
        contact.forward = Normalised(controller->Velocity());
        mark->StartMesh(contact, Length, Width, SkidLifeTime, SkidFadeOutDuration);
    }
    previousHit = contact.point;
}

void SkidMarkRenderer::EndSkid() {
    if (currentSkidMark) std::exchange(currentSkidMark, nullptr)->EndSkid();
}

}  // namespace torvex::game

/*
 * Carries one strip through its life, from the pool and back. OnAllocate wipes the last use,
 * StartMesh lays the first segment, ContinueMesh adds an edge at a time, and EndSkid starts the
 * clock. OnUpdate then waits, fades the strip and sets Dead, the sign for SkidMarkRenderer to
 * return it.
 */
#include "game/cars/skid_mark.h"

namespace torvex::game {

DESCRIBE(SkidMark, TrailRenderer) {
    FIELDS(RoadColour, MudColour, MudRunoffColour, BeachColour, BeachRunoffColour, AlphaUpperBound);
}

// Edges come only from StartMesh and ContinueMesh, so the trail doesn't emit by itself.
void SkidMark::OnCreate() {
    m_isEmitting = false;
    m_maxEdges = kEdges;
    TrailRenderer::OnCreate();
    SetEnabled(false);
}

// A returned strip still has opacity 0, a run-out timer and Dead set.
void SkidMark::OnAllocate() {
    Clear();
    SetOpacity(1);
    timer = 0;
    Dead = dying = false;
}

// Both ends of a strip are clear: it comes into view along its first segment.
void SkidMark::StartMesh(const Contact& contact, float segmentLength, float stripWidth, float secondsToLive,
                         float secondsToFade) {
    length = segmentLength;
    width = stripWidth;
    lifeTime = secondsToLive;
    fadeOutDuration = secondsToFade;
    const Colour colour = TrackColour(contact.floorMaterial).WithAlpha(0);
    for (const float end : {-0.5f, 0.5f})
        AddEdge(contact.point + contact.forward * (length * end), contact.side * width, colour);
    SetEnabled(true);
}

void SkidMark::ContinueMesh(const Contact& contact) {
    const Colour colour = TrackColour(contact.floorMaterial);
    // At full pressure and a bound of 0.6 the strip gets 0.6 of its colour's alpha; at half
    // pressure, 0.3.
    AddEdge(contact.point + contact.forward * (length / 2), contact.side * width,
            colour.WithAlpha(colour.a * Clamp01(AlphaUpperBound * contact.pressure)));
}

void SkidMark::EndSkid() {
    dying = true;
    FadeHead();
}

void SkidMark::UpdateLifespanAndFading() {
    if (!dying) return;
    timer += Clock::Step();
    // With 5 seconds each to live and to fade, opacity is 1 until 5, 0.5 at 7.5 and 0 at 10.
    const float fading = timer - lifeTime;
    if (fading < 0) return;
    SetOpacity(std::max(1 - fading / fadeOutDuration, 0.0f));
    if (fading < fadeOutDuration) return;
    Dead = true;
    Clear();
    SetEnabled(false);
}

Colour SkidMark::TrackColour(eFloorMaterial floorMaterial) const {
    switch (floorMaterial) {
        case eFloorMaterial::Road: return RoadColour;
        case eFloorMaterial::Mud: return MudColour;
        case eFloorMaterial::DeepWater:
        case eFloorMaterial::DeepMud: return MudRunoffColour;
        case eFloorMaterial::Beach: return BeachColour;
        case eFloorMaterial::BeachRunOff: return BeachRunoffColour;
        // Other floors get an invisible strip.
        default: return Colour::kClear;
    }
}

}  // namespace torvex::game

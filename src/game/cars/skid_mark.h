// A dark strip on the ground behind a sliding wheel. It stays a while after the skid, then fades.
#pragma once

#include "engine/render/trail.h"
#include "game/cars/pool.h"
#include "game/data/cars/car_data.h"

namespace torvex::game {

class SkidMark : public TrailRenderer, public IPoolable {
    REGISTERED(SkidMark)
public:
    static constexpr int kEdges = 50;

    // How a wheel slides at a point of its way.
    struct Contact {
        eFloorMaterial floorMaterial = eFloorMaterial::None;
        Vector3 point{0};
        Vector3 forward{0}, side{0};  // unit vectors along and across the strip
        float pressure = 0;           // 0 to 1
    };

    bool Dead = false;  // it has faded, and can be used again

    void StartMesh(const Contact& contact, float length, float width, float lifeTime, float fadeOutDuration);
    void ContinueMesh(const Contact& contact);
    void EndSkid();

    void OnCreate() override;
    void OnAllocate() override;
    void OnUpdate() override { UpdateLifespanAndFading(); }

private:
    void UpdateLifespanAndFading();
    Colour TrackColour(eFloorMaterial floorMaterial) const;

    Colour RoadColour = Colour::kBlack, MudColour = Colour::kBlack, MudRunoffColour = Colour::kBlack,
           BeachColour = Colour::kBlack, BeachRunoffColour = Colour::kBlack;
    float AlphaUpperBound = 0.6f;

    float length = 0, width = 0;              // metres, of a segment
    float lifeTime = 0, fadeOutDuration = 0;  // seconds
    float timer = 0;                          // seconds since the skid ended
    bool dying = false;
};

}  // namespace torvex::game

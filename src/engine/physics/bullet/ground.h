// The colliders below the wheels of one body, gathered once for all of them.
#pragma once

#include "engine/physics/bullet/world.h"

namespace torvex {

class Ground {
public:
    Ground() { m_triangles.reserve(1024); }

    struct Hit {
        Collider* collider = nullptr;
        Vector3 point, normal;
        float fraction = 1;  // of the way
    };

    // Solid things of the layers between two corners of a box, without the body itself.
    void Gather(btCollisionWorld& world, const BodyState& body, uint32_t layers, const Vector3& low,
                const Vector3& high);
    // The first thing on the way; without a collider when there is none. The normals of a mesh are smooth: a wheel
    // doesn't feel the edges between its triangles.
    Hit Below(const Vector3& from, const Vector3& to) const;

private:
    struct Triangle {
        Vector3 corner, toSecond, toThird;
        const ColliderState* ground;
        const Vector3* normals;  // of the three corners, in the node's space
    };
    std::vector<Triangle> m_triangles;
    std::vector<btCollisionObject*> m_others;
};

}  // namespace torvex

// Shapes that bodies, wheels and rays meet. Below a Rigidbody a collider is part of that body; else it stands.
#pragma once

#include "engine/object/component.h"
#include "engine/resource/mesh_file.h"

namespace torvex {

class Collider : public Component {
    REGISTERED(Collider)
public:
    // A trigger lets everything pass and tells who is inside.
    bool IsTrigger() const { return m_isTrigger; }

protected:
    bool m_isTrigger = false;
    float m_friction = 0.5f;  // multiplied with the other's
    float m_bounce = 0;       // 0 to 1, multiplied with the other's
};

class BoxCollider : public Collider {
    REGISTERED(BoxCollider)
private:
    Vector3 m_centre{0}, m_size{1};  // in the node's space
};

// A cylinder with round ends; a ball when the height is not above twice the radius.
class CapsuleCollider : public Collider {
    REGISTERED(CapsuleCollider)
private:
    Vector3 m_centre{0};
    float m_radius = 0.5f, m_height = 1;  // along the node's y axis, with the round ends
};

// On a body that moves, the hull around the mesh counts: no hollow in it is felt.
class MeshCollider : public Collider {
    REGISTERED(MeshCollider)
private:
    Asset<MeshFile> m_mesh;
};

}  // namespace torvex

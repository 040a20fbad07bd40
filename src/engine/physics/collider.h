// Collision shapes for bodies, wheels and rays. On the node of a Rigidbody or below it, a collider is part of that
// body; else it is static. The layers of their nodes filter collisions.
#pragma once

#include "engine/object/component.h"
#include "engine/resource/mesh_file.h"

namespace torvex {

struct ColliderState;
class Rigidbody;

class Collider : public Component {
    REGISTERED(Collider)
public:
    Collider();
    ~Collider() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;

    // A trigger lets everything pass and tells who is inside.
    bool IsTrigger() const { return m_isTrigger; }
    void SetTrigger(bool isTrigger);
    void SetFriction(float friction);
    // The body that it is part of; none for one that stands.
    Ref<Rigidbody> Body() const;

protected:
    friend struct ColliderState;
    friend struct BodyState;
    friend class PhysicsWorld;

    // What the shape looks like in the node's space; nothing, with an error in the log, when it can't have one.
    virtual void Build(ColliderState& state) const = 0;
    void Changed();  // the shape is built anew before the next step or question

    bool m_isTrigger = false;
    float m_friction = 0.5f;                 // multiplied with the other's
    float m_restitution = 0;                 // 0 to 1, multiplied with the other's
    std::unique_ptr<ColliderState> m_state;  // none while disabled
};

class BoxCollider : public Collider {
    REGISTERED(BoxCollider)
public:
    const Vector3& Centre() const { return m_centre; }
    const Vector3& Size() const { return m_size; }
    void Set(const Vector3& centre, const Vector3& size);

private:
    void Build(ColliderState& state) const override;
    Vector3 m_centre{0}, m_size{1};  // in the node's space
};

// A cylinder with round ends along the node's y axis; a ball when the height is not above twice the radius.
class CapsuleCollider : public Collider {
    REGISTERED(CapsuleCollider)
public:
    void Set(const Vector3& centre, float radius, float height);

private:
    void Build(ColliderState& state) const override;
    Vector3 m_centre{0};
    float m_radius = 0.5f, m_height = 1;  // with the round ends
};

// On a body, the hull around the mesh counts: no hollow in it is felt.
class MeshCollider : public Collider {
    REGISTERED(MeshCollider)
public:
    const Asset<MeshFile>& Mesh() const { return m_mesh; }
    void SetMesh(Asset<MeshFile> mesh);

private:
    void Build(ColliderState& state) const override;
    Asset<MeshFile> m_mesh;
};

}  // namespace torvex

// A prop that is knocked over and breaks into pieces, such as a fence or a crate.
#pragma once

#include "engine/render/particles.h"
#include "game/tracks/collision_detector.h"
#include "game/tracks/physical_prop.h"

namespace torvex {
class MeshRenderer;
}

namespace torvex::game {

class PropController : public Component {
    REGISTERED(PropController)
public:
    // How the intact prop stands before a car touches it. Kinematic ones never move.
    NESTED_ENUM(PhysicsMode, int32_t, Dynamic, Kinematic, KinematicUntilContact, StaticUntilContact)

    struct ParticleEffect {
        REGISTERED_VALUE(ParticleEffect)
        NESTED_ENUM(EmitMode, int32_t, OnStart, OnImpact, WhilePrimed, OnBreak)

        std::string m_particleEffectName;  // its template
        EmitMode m_emitMode = EmitMode::OnBreak;
        Ref<Node> m_parent;  // the prop, when there is none
        Vector3 m_offsetPosition{0}, m_offsetRotation{0};
        bool m_offsetInWorldSpace = false;
        bool m_orientToImpactForce = false, m_orientFlatten = false;

        Ref<Node> m_particleEffectInstance;
        Ref<ParticleSystem> m_particleSystemInstance;
    };

    void OnCreate() override;
    void OnStart() override;
    void OnFixedUpdate() override;
    void OnUpdate() override;

    void ResetProp();  // it stands again, and breaks again
    bool IsBroken() const { return m_broken; }

    bool HasMasterCollider() const { return static_cast<bool>(m_masterCollider); }
    bool IsMasterColliderEnabled() const { return m_masterCollider && m_masterCollider->IsEnabled(); }
    void EnableMasterCollider(bool isEnabled);
    void ApplyTriggerImpactForce(const Vector3& direction);

    PropMaterial m_propMaterial = PropMaterial::Metal;

private:
    void CreateMaster();
    void CreateDebris();
    void CreateEffects();
    void SetupPhysicsMode();
    void ReleasePhysics();
    void Touch();  // the first contact lets it loose

    void UpdateBreakable();
    void UpdateUnbreakable();
    void Prime(const Vector3& relativeVelocity);
    void Break(const Vector3& direction);
    void ShowMaster(bool isShown);
    void ThrowDebris(const Vector3& direction);
    void PlaceDebris();
    void HideDebris();
    void ApplyImpactForce(const Vector3& direction);
    Vector3 RandomForce(const Vector3& direction);
    Vector3 RandomTorque();

    void Play(ParticleEffect::EmitMode when, const Vector3& direction = Vector3(0));
    void StopEffects(ParticleEffect::EmitMode when);

    // ---- its parts
    Ref<Node> m_master;         // the intact prop; everything else needs it
    Ref<Node> m_masterDamaged;  // what is left standing
    Ref<Node> m_debrisGroup;
    std::vector<ParticleEffect> m_particleEffects;

    // ---- how it behaves; speeds in metres per second, times in seconds
    PhysicsMode m_physicsMode = PhysicsMode::Dynamic;
    bool m_breakable = true;
    float m_breakForce = 10;  // a faster contact breaks it
    float m_breakDelay = 0;
    float m_disableDebrisDelay = std::numeric_limits<float>::infinity();  // then the pieces vanish
    bool m_applyForceOnImpact = false;
    bool m_disableTriggerOnContact = false;
    bool m_disableMasterPhysicsOnBreak = true;
    bool m_applyForceToDebrisObjects = false, m_applyForceInAllDirections = false;
    Vector3 m_randomForceScaleMin{1, 3, 1}, m_randomForceScaleMax{1.5f, 6, 1.5f};  // sideways, up, forward
    float m_randomTorqueRange = 20;
    float m_impactParticleForceThreshold = 2;  // speed from which an unbreakable one shows its effects
    bool m_autoResetProp = false;
    float m_autoResetPropDelay = 15;

    // ---- what it is made of
    std::vector<std::pair<Ref<Node>, Pose>> m_startPoses;  // in their parents
    Ref<Rigidbody> m_masterRigidbody;
    Ref<Collider> m_masterCollider;
    bool m_isMasterTrigger = false;  // at the start
    std::vector<Ref<MeshRenderer>> m_masterMeshRenderers;
    Ref<CollisionDetector> m_masterCollisionDetector;
    struct Debris {
        Ref<Node> node;
        Pose inMaster;
        Ref<Rigidbody> body;
    };
    std::vector<Debris> m_debris;

    // ---- what has happened to it
    Random m_throw{0};
    bool m_contacted = false, m_impacted = false, m_primed = false, m_broken = false,
         m_debrisDisabled = false;
    Vector3 m_relativeVelocity{0};  // of the contact that primed it
    float m_primedTimer = -1;
    double m_breakTime = std::numeric_limits<double>::infinity();
};

}  // namespace torvex::game

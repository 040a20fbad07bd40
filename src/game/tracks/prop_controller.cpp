/*
 * Lets a car knock a prop loose or break it, and puts it back afterwards. Creation prepares the
 * master, its detector, the debris and the effects; OnStart then records the poses to return to.
 * Fixed steps read the detector's flags: a breakable prop goes from primed to broken, while an
 * unbreakable one is released and may play its impact effects. Breaking swaps the master's look
 * for the damaged model and thrown debris. OnUpdate counts from that moment to hide the debris
 * and, if wanted, to call ResetProp, which also rewinds the random throws.
 */
#include "game/tracks/prop_controller.h"

#include "engine/render/mesh.h"
#include "game/tracks/collision_layers.h"

namespace torvex::game {
namespace {

constexpr uint32_t kCarBodies = 1u << CollisionLayers::kCarBody | 1u << CollisionLayers::kNoSurfaceCarBody;

void HoldStill(Rigidbody& body) {
    // A body that lies still may sleep.
    if (body.Velocity() != Vector3(0)) body.SetVelocity(Vector3(0));
    if (body.AngularVelocity() != Vector3(0)) body.SetAngularVelocity(Vector3(0));
}

}  // namespace

DESCRIBE_VALUE(PropController::ParticleEffect) {
    FIELDS(m_particleEffectName, m_emitMode, m_parent, m_offsetPosition, m_offsetRotation,
           m_offsetInWorldSpace, m_orientToImpactForce, m_orientFlatten);
}
DESCRIBE(PropController, Component) {
    FIELDS(m_master, m_masterDamaged, m_debrisGroup, m_physicsMode, m_propMaterial, m_breakable, m_breakForce,
           m_breakDelay, m_disableDebrisDelay, m_applyForceOnImpact, m_disableTriggerOnContact,
           m_disableMasterPhysicsOnBreak, m_applyForceToDebrisObjects, m_applyForceInAllDirections,
           m_randomForceScaleMin, m_randomForceScaleMax, m_randomTorqueRange, m_particleEffects,
           m_impactParticleForceThreshold, m_autoResetProp, m_autoResetPropDelay);
}

// ---------------------------------------------------------------- putting it together

void PropController::OnCreate() {
    // Without a master no detector is made either, and OnFixedUpdate then has nothing to do.
    if (!m_master) return;
    m_throw.Seed(ThrowSeed(GetNode()->Position()));
    CreateMaster();
    CreateDebris();
    CreateEffects();
    Play(ParticleEffect::EmitMode::OnStart);
}

void PropController::CreateMaster() {
    m_masterRigidbody = m_master->Find<Rigidbody>();
    m_masterCollider = m_master->Find<Collider>();
    // Remembered because ReleasePhysics may turn the trigger into a solid collider; ResetProp sets
    // it back from here.
    m_isMasterTrigger = m_masterCollider && m_masterCollider->IsTrigger();
    if (m_masterRigidbody) {
        // The plain detector reports only the start of a touch. The other one also reports touches
        // that go on, so a car already leaning on the prop can still set it off. A master with
        // neither a body nor a trigger gets no detector and doesn't react.
        const bool isFirstStepEnough =
            m_disableMasterPhysicsOnBreak && m_physicsMode == PhysicsMode::StaticUntilContact;
        m_masterCollisionDetector =
            isFirstStepEnough ? m_master->Add<CollisionDetector>() : m_master->Add<CollisionDetectorStay>();
    } else if (m_isMasterTrigger) {
        m_masterCollisionDetector = m_master->Add<CollisionDetector>();
    }
    if (m_masterCollisionDetector) m_masterCollisionDetector->ValidLayerMask = kCarBodies;
    SetupPhysicsMode();
    m_masterMeshRenderers = m_master->FindAllInChildren<MeshRenderer>(Inactive::Too);
    // ShowMaster switches everything in this list, so looks below the debris group or the damaged
    // model must not be in it, or they would vanish along with the master.
    std::erase_if(m_masterMeshRenderers, [this](const Ref<MeshRenderer>& look) {
        const Node& node = *look->GetNode();
        return (m_debrisGroup && node.IsChildOf(*m_debrisGroup)) ||
               (m_masterDamaged && node.IsChildOf(*m_masterDamaged));
    });
}

void PropController::CreateDebris() {
    if (m_masterDamaged) m_masterDamaged->SetActive(false);
    if (!m_debrisGroup) return;
    const Pose master = m_master->WorldPose();
    // Each direct child is one piece. Its pose is kept relative to the master, so that PlaceDebris
    // can put it back wherever the master has got to by then. A piece without a body is shown but
    // not thrown.
    for (const Ref<Node>& piece : m_debrisGroup->Children()) {
        const Pose inMaster{master.ToLocal(piece->Position()),
                            glm::conjugate(master.rotation) * piece->Rotation()};
        m_debris.push_back({piece, inMaster, piece->FindInChildren<Rigidbody>(Inactive::Too)});
    }
    HideDebris();
}

void PropController::CreateEffects() {
    for (ParticleEffect& effect : m_particleEffects) {
        ParticleSystemUtils::Create(effect.m_particleEffectName,
                                    effect.m_parent ? effect.m_parent : GetNode(),
                                    effect.m_particleEffectInstance, effect.m_particleSystemInstance);
        // OnStart effects may play by themselves. The others are silenced and emptied, so that
        // nothing shows before Play.
        if (effect.m_emitMode == ParticleEffect::EmitMode::OnStart || !effect.m_particleSystemInstance)
            continue;
        for (const auto& system :
             effect.m_particleEffectInstance->FindAllInChildren<ParticleSystem>(Inactive::Too))
            system->m_playOnAwake = false;
        effect.m_particleSystemInstance->Stop(ParticleSystem::StopBehaviour::StopEmittingAndClear);
    }
}

// Hidden debris has its places relative to the master.
void PropController::OnStart() {
    // A std::function, because it calls itself. An inactive node is skipped with all below it;
    // that leaves out the debris and the damaged model, which OnCreate has hidden by now.
    const std::function<void(const Ref<Node>&)> remember = [&](const Ref<Node>& node) {
        if (!node->IsActive()) return;
        m_startPoses.emplace_back(node, Pose{node->LocalPosition(), node->LocalRotation()});
        for (const Ref<Node>& child : node->Children()) remember(child);
    };
    remember(GetNode());
}

void PropController::SetupPhysicsMode() {
    if (!m_masterRigidbody) return;
    switch (m_physicsMode) {
        case PhysicsMode::Dynamic:
            m_masterRigidbody->SetUseGravity(true);
            m_masterRigidbody->SetKinematic(false);
            break;
        case PhysicsMode::Kinematic:
        case PhysicsMode::KinematicUntilContact: m_masterRigidbody->SetKinematic(true); break;
        case PhysicsMode::StaticUntilContact:
            // The body is not made kinematic here. Without gravity, and with OnFixedUpdate
            // stopping it each step until the first contact, it stays in its place.
            m_masterRigidbody->SetUseGravity(false);
            HoldStill(*m_masterRigidbody);
            break;
    }
}

void PropController::ReleasePhysics() {
    // In Kinematic mode the body is never released, though the prop can still be primed and
    // broken.
    if (!m_masterRigidbody || m_physicsMode == PhysicsMode::Kinematic) return;
    m_masterRigidbody->SetUseGravity(true);
    m_masterRigidbody->SetKinematic(false);
    if (m_disableTriggerOnContact && m_masterCollider) m_masterCollider->SetTrigger(false);
}

// ---------------------------------------------------------------- hit by a car

void PropController::OnFixedUpdate() {
    if (!m_masterCollisionDetector) return;
    // Comes before the flags are read, so in the step that reports the first contact the body is
    // stopped once more and only then released.
    if (m_physicsMode == PhysicsMode::StaticUntilContact && !m_contacted && m_masterRigidbody)
        HoldStill(*m_masterRigidbody);
    m_breakable ? UpdateBreakable() : UpdateUnbreakable();
}

void PropController::Touch() {
    // The exchange returns the old value, so only the first touch releases the body.
    if (std::exchange(m_contacted, true)) return;
    ReleasePhysics();
}

void PropController::UpdateBreakable() {
    const CollisionDetector& touched = *m_masterCollisionDetector;
    if (!m_broken && !m_primed) {
        if (touched.ContactCollider) {
            Touch();
            // Despite its name, m_breakForce is compared with a relative speed. A slower solid
            // touch only releases the prop, while a trigger primes it at any speed.
            if (Length(touched.Collision.relativeVelocity) > m_breakForce)
                Prime(touched.Collision.relativeVelocity);
        } else if (touched.ContactTrigger) {
            Prime(touched.GetColliderVelocity());
        }
    }
    if (!m_primed) return;
    // The step that primes also counts. With a delay of 0.05 s and steps of 0.02 s the timer goes
    // to 0.03, 0.01 and -0.01, and the prop breaks in the third step; with no delay it breaks at
    // once.
    if (m_primedTimer > 0) m_primedTimer -= Clock::kFixedStep;
    if (m_primedTimer > 0) return;
    Break(m_relativeVelocity);
    StopEffects(ParticleEffect::EmitMode::WhilePrimed);
    m_primed = false;
    m_primedTimer = -1;
}

void PropController::Prime(const Vector3& relativeVelocity) {
    // Kept for Break, because the detector may have been cleared by the time the delay is over.
    m_relativeVelocity = relativeVelocity;
    // Setting m_contacted here means that a later Touch does nothing, which is why ReleasePhysics
    // is called directly below.
    m_primed = m_contacted = true;
    m_primedTimer = m_breakDelay;
    Play(ParticleEffect::EmitMode::WhilePrimed);
    ReleasePhysics();
}

void PropController::UpdateUnbreakable() {
    const CollisionDetector& touched = *m_masterCollisionDetector;
    if ((m_contacted && m_impacted) || !(touched.ContactCollider || touched.ContactTrigger)) return;
    Touch();
    const bool hasEffects = std::ranges::any_of(m_particleEffects, [](const ParticleEffect& effect) {
        return effect.m_emitMode == ParticleEffect::EmitMode::OnImpact;
    });
    const bool isHard =
        touched.ContactTrigger || Length(touched.Collision.relativeVelocity) > m_impactParticleForceThreshold;
    // A soft touch leaves m_impacted unset, so a harder one later can still play the effects.
    // Without an OnImpact effect it ends here, before the impulse.
    if (!hasEffects || m_impacted || !isHard) return;
    const Vector3 direction = touched.GetColliderVelocity();  // zero for a solid prop
    Play(ParticleEffect::EmitMode::OnImpact, direction);
    ReleasePhysics();
    m_impacted = true;
    if (m_applyForceOnImpact) ApplyImpactForce(direction);
}

void PropController::Break(const Vector3& direction) {
    // Comes before the debris appears. If the master's physics are to go, its collider is off
    // before the pieces turn up in the same place.
    ShowMaster(false);
    if (m_masterDamaged) m_masterDamaged->SetActive(true);
    ThrowDebris(direction);
    if (!m_disableMasterPhysicsOnBreak && m_applyForceOnImpact) ApplyImpactForce(direction);
    Play(ParticleEffect::EmitMode::OnBreak, direction);
    m_broken = true;
    m_breakTime = Clock::Time();
}

void PropController::ShowMaster(bool isShown) {
    for (const Ref<MeshRenderer>& look : m_masterMeshRenderers)
        if (look) look->SetEnabled(isShown);
    // Hiding stops at the looks unless m_disableMasterPhysicsOnBreak is set. Showing always goes
    // on, and switches the body, collider and detector back on.
    if (!isShown && !m_disableMasterPhysicsOnBreak) return;
    if (m_masterRigidbody) m_masterRigidbody->SetKinematic(!isShown);
    EnableMasterCollider(isShown);
    if (m_masterCollisionDetector) m_masterCollisionDetector->SetEnabled(isShown);
}

void PropController::EnableMasterCollider(bool isEnabled) {
    if (m_masterCollider) m_masterCollider->SetEnabled(isEnabled);
}

// ---------------------------------------------------------------- what flies

void PropController::ThrowDebris(const Vector3& direction) {
    // The master may have moved since creation, so the pieces are first brought to where it is
    // now.
    PlaceDebris();
    for (const Debris& piece : m_debris) {
        piece.node->SetActive(true);
        if (!piece.body) continue;
        // ResetProp leaves the pieces kinematic, so they must be freed before an impulse can move
        // them.
        piece.body->SetKinematic(false);
        HoldStill(*piece.body);  // it may have flown before
        if (!m_applyForceToDebrisObjects) continue;
        const Vector3 place = piece.body->GetNode()->Position();
        // The push acts one kUp above the piece's position, which also tips it over. Otherwise the
        // piece is pushed away from this node; the length of direction then only matters if it is
        // zero, since RandomForce normalises.
        if (!m_applyForceInAllDirections && direction != Vector3(0)) {
            piece.body->AddImpulseAt(RandomForce(direction), place + kUp);
        } else {
            const Vector3 outwards = Normalised(place - GetNode()->Position());
            piece.body->AddImpulseAt(RandomForce(outwards * Length(direction)), place + outwards);
        }
        piece.body->AddTorqueImpulse(RandomTorque());
    }
}

void PropController::PlaceDebris() {
    const Pose master = m_master->WorldPose();
    for (const Debris& piece : m_debris) piece.node->SetWorldPose(master * piece.inMaster);
}

void PropController::HideDebris() {
    for (const Debris& piece : m_debris) piece.node->SetActive(false);
}

void PropController::ApplyImpactForce(const Vector3& direction) {
    if (!m_masterRigidbody || m_physicsMode == PhysicsMode::Kinematic) return;
    m_masterRigidbody->AddImpulse(RandomForce(direction));
    m_masterRigidbody->AddTorqueImpulse(RandomTorque());
}

void PropController::ApplyTriggerImpactForce(const Vector3& direction) {
    if (!m_masterRigidbody) return;
    m_masterRigidbody->AddImpulse(direction + RandomForce(direction));
    m_masterRigidbody->AddTorqueImpulse(RandomTorque());
}

// Forward, upward and sideways parts. They don't grow with the speed.
Vector3 PropController::RandomForce(const Vector3& direction) {
    Vector3 scale;
    for (int axis = 0; axis < 3; ++axis)
        scale[axis] = m_throw.Range(m_randomForceScaleMin[axis], m_randomForceScaleMax[axis]);
    // With kUp along y, a direction of (0, 0, 30) and drawn scales of (1, 2, 3) give (1, 2, 3),
    // and so does (0, 0, 3).
    const Vector3 ahead = Normalised(direction);
    return ahead * scale.z + kUp * scale.y + Cross(kUp, ahead) * scale.x;
}

Vector3 PropController::RandomTorque() {
    Vector3 torque;
    for (int axis = 0; axis < 3; ++axis)
        torque[axis] = m_throw.Range(-m_randomTorqueRange, m_randomTorqueRange);
    return torque;
}

// ---------------------------------------------------------------- effects

void PropController::Play(ParticleEffect::EmitMode when, const Vector3& direction) {
    const Pose anchor = (m_master ? m_master : GetNode())->WorldPose();
    for (const ParticleEffect& effect : m_particleEffects) {
        if (effect.m_emitMode != when || !effect.m_particleSystemInstance) continue;
        const Quaternion turn = FromEuler(effect.m_offsetRotation);
        Pose place{anchor.Point(effect.m_offsetPosition), anchor.rotation * turn};
        // Later lines override earlier ones: world space replaces the place relative to the
        // anchor, the impact replaces the rotation, and flattening comes last, keeping only the
        // turn about the vertical axis of whatever was chosen.
        if (effect.m_offsetInWorldSpace) place = {anchor.position + effect.m_offsetPosition, turn};
        if (effect.m_orientToImpactForce && direction != Vector3(0)) place.rotation = LookRotation(direction);
        if (effect.m_orientFlatten) place.rotation = FromEuler({0, ToEuler(place.rotation).y, 0});
        effect.m_particleEffectInstance->SetWorldPose(place);
        effect.m_particleSystemInstance->Play();
    }
}

void PropController::StopEffects(ParticleEffect::EmitMode when) {
    for (const ParticleEffect& effect : m_particleEffects)
        if (effect.m_emitMode == when && effect.m_particleSystemInstance)
            effect.m_particleSystemInstance->Stop(ParticleSystem::StopBehaviour::StopEmittingAndClear);
}

// ---------------------------------------------------------------- afterwards

void PropController::OnUpdate() {
    if (!m_broken) return;
    const double since = Clock::Time() - m_breakTime;
    // The flag makes this happen once per break. If the reset comes first, ResetProp hides the
    // pieces itself.
    if (!m_debrisDisabled && !m_debris.empty() && since >= m_disableDebrisDelay) {
        HideDebris();
        m_debrisDisabled = true;
    }
    if (m_autoResetProp && since >= m_autoResetPropDelay) ResetProp();
}

void PropController::ResetProp() {
    if (!m_master) return;
    // This also makes the body non-kinematic, whatever the mode, so SetupPhysicsMode has to follow
    // further down.
    ShowMaster(true);
    if (m_masterRigidbody) HoldStill(*m_masterRigidbody);
    if (m_masterCollider) m_masterCollider->SetTrigger(m_isMasterTrigger);
    if (m_masterDamaged) m_masterDamaged->SetActive(false);
    HideDebris();
    for (const Debris& piece : m_debris)
        if (piece.body) piece.body->SetKinematic(true);
    // Must come before PlaceDebris, which works from the master's pose, and before the seeding
    // below, which reads this node's position.
    for (const auto& [node, pose] : m_startPoses)
        if (node) node->SetLocalPose(pose);
    PlaceDebris();
    // Otherwise a contact still remembered from before could set the prop off again at once.
    if (m_masterCollisionDetector) m_masterCollisionDetector->Reset();
    SetupPhysicsMode();
    m_contacted = m_impacted = m_primed = m_broken = m_debrisDisabled = false;
    m_primedTimer = -1;
    m_breakTime = std::numeric_limits<double>::infinity();
    // With the node back in its place this is the seed from OnCreate, so after a reset the same
    // hits throw the pieces the same way again.
    m_throw.Seed(ThrowSeed(GetNode()->Position()));
}

}  // namespace torvex::game

// Who touches whom, told once for each pair and step, in order of creation.
#include "engine/physics/bullet/world.h"

namespace torvex {

// Needs `all` sorted by Key(), as CollectTouches() leaves its lists. The key holds isTrigger too,
// so a pair whose collider turns into a trigger ends as a contact and begins anew as a trigger.
bool PhysicsWorld::IsIn(const std::vector<Touch>& all, const Touch& touch) {
    return std::binary_search(all.begin(), all.end(), touch,
                              [](const Touch& a, const Touch& b) { return a.Key() < b.Key(); });
}

// A touch begins where surfaces meet and ends where the library loses it, 2 cm apart: what lies still doesn't flicker.
void PhysicsWorld::CollectTouches() {
    // Swapping keeps the memory of both lists. The points are cleared as well, so pointsFrom and
    // pointsTo in m_lastTouches no longer refer to anything valid.
    std::swap(m_touches, m_lastTouches);
    m_touches.clear();
    m_points.clear();
    btDispatcher& dispatcher = *m_bullet->world.getDispatcher();
    for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
        const btPersistentManifold& manifold = *dispatcher.getManifoldByIndexInternal(i);
        // Bullet keeps a manifold while two bounding boxes overlap, even without a contact point.
        if (manifold.getNumContacts() == 0) continue;
        const btCollisionObject *first = manifold.getBody0(), *second = manifold.getBody1();
        Collider *one = ColliderOf(*first), *other = ColliderOf(*second);
        if (!one || !other) continue;
        // Bullet's order of the two is arbitrary, so the lower serial becomes the first. Vectors
        // between them then change sign: if Bullet's first drives at 10 and its second stands, the
        // difference is -10, and +10 once they swap places.
        const bool isTurned = one->Serial() > other->Serial();
        const float side = isTurned ? -1.0f : 1.0f;

        Touch touch;
        touch.pointsFrom = m_points.size();
        touch.isApart = true;
        Vector3 impulse{0};
        for (int k = 0; k < manifold.getNumContacts(); ++k) {
            const btManifoldPoint& point = manifold.getContactPoint(k);
            // One point at or below zero distance is enough for surfaces that meet.
            if (point.getDistance() <= 0) touch.isApart = false;
            const Vector3 normal = FromBullet(point.m_normalWorldOnB) * side;  // towards the first
            m_points.push_back({FromBullet(point.getPositionWorldOnB()), normal});
            impulse += normal * point.getAppliedImpulse();
        }
        touch.pointsTo = m_points.size();

        // After the step the solver has already changed the velocities, so the one noted by
        // MoveBodies() beforehand is used. What has no body counts as standing still.
        const auto velocity = [](const btCollisionObject& object) {
            const BodyState* body = BodyOf(object);
            return body ? body->velocityBefore : Vector3(0);
        };
        touch.relativeVelocity = (velocity(*second) - velocity(*first)) * side;
        touch.impulse = impulse;
        touch.isTrigger = !first->hasContactResponse() || !second->hasContactResponse();
        if (isTurned) std::swap(one, other);
        touch.first = one;
        touch.second = other;
        touch.firstSerial = one->Serial();
        touch.secondSerial = other->Serial();
        m_touches.push_back(touch);
    }
    // Must search the last step's list, which is sorted; m_touches isn't yet. Dropping a touch
    // leaves its points in m_points, so the ranges of the others stay right.
    std::erase_if(m_touches,
                  [&](const Touch& touch) { return touch.isApart && !IsIn(m_lastTouches, touch); });
    std::sort(m_touches.begin(), m_touches.end(),
              [](const Touch& a, const Touch& b) { return a.Key() < b.Key(); });
}

// First those who part, then those who touch. What a callback destroys is not spoken of any more.
void PhysicsWorld::NotifyContacts() {
    // If A-B and A-C touched before and A-C and B-C touch now, then A-B ends, A-C stays and B-C
    // begins.
    for (const Touch& touch : m_lastTouches)
        if (!IsIn(m_touches, touch)) Tell(touch, Phase::End);
    for (const Touch& touch : m_touches) Tell(touch, IsIn(m_lastTouches, touch) ? Phase::Stay : Phase::Begin);
}

void PhysicsWorld::Listen(const Collider& collider, Component::Hook hook,
                          std::vector<Ref<Component>>& listeners) {
    listeners.clear();
    const auto add = [&](const Node& node) {
        for (Component* component : node.Components())
            if (component->Takes(hook) && component->IsActiveAndEnabled()) listeners.push_back(component);
    };
    add(*collider.GetNode());
    const Ref<Rigidbody> body = collider.Body();
    // Without this comparison a component on the body's own node would be told twice.
    if (body && body->GetNode() != collider.GetNode()) add(*body->GetNode());
}

void PhysicsWorld::Tell(Component& listener, const Touch& touch, bool isFirst, Phase phase) {
    const Ref<Collider>&own = isFirst ? touch.first : touch.second,
          &other = isFirst ? touch.second : touch.first;
    if (touch.isTrigger) {
        if (phase == Phase::Begin) listener.OnTriggerEnter(other);
        if (phase == Phase::Stay) listener.OnTriggerStay(other);
        if (phase == Phase::End) listener.OnTriggerExit(other);
        return;
    }
    // A touch is stored as its first collider sees it. For the second one velocity, impulse and
    // normals are turned round, so a listener reads the other's motion relative to its own, and
    // the push on its own.
    const float side = isFirst ? 1.0f : -1.0f;
    Contact contact{own, other, other->Body(), touch.relativeVelocity * side, touch.impulse * side, {}};
    // Has to return before the points are read: the range of an ended touch belongs to an earlier
    // step.
    if (phase == Phase::End) return listener.OnContactEnd(contact);

    // A copy for each call, so that normals turned for one listener don't reach the next.
    m_pointsSeen.assign(m_points.begin() + static_cast<std::ptrdiff_t>(touch.pointsFrom),
                        m_points.begin() + static_cast<std::ptrdiff_t>(touch.pointsTo));
    for (ContactPoint& point : m_pointsSeen) point.normal *= side;
    contact.points = m_pointsSeen;
    if (phase == Phase::Begin) listener.OnContactBegin(contact);
    if (phase == Phase::Stay) listener.OnContactStay(contact);
}

void PhysicsWorld::Tell(const Touch& touch, Phase phase) {
    if (!touch.first || !touch.second) return;
    const Component::Hook hook = touch.isTrigger ? Component::kTrigger : Component::kContact;
    // Both lists are filled before the first callback runs, so a callback that adds or removes
    // components can't disturb the loops below.
    Listen(*touch.first, hook, m_firstListeners);
    Listen(*touch.second, hook, m_secondListeners);
    const auto tell = [&](const std::vector<Ref<Component>>& listeners, bool isFirst) {
        for (const Ref<Component>& listener : listeners) {
            // Asked again before each call, since the previous listener may have destroyed this
            // one or either collider.
            if (!listener || !touch.first || !touch.second) continue;
            // A callback that throws is logged, and the remaining listeners still hear of the
            // touch.
            try {
                Tell(*listener, touch, isFirst, phase);
            } catch (const std::exception& error) {
                LogFailure(listener.Get(), "a contact callback", error);
            }
        }
    };
    tell(m_firstListeners, true);
    tell(m_secondListeners, false);
}

}  // namespace torvex

/*
 * Notes the world pose of each rigidbody under a prop when it is created, inactive ones too, and
 * on a restart puts them back there at rest.
 */
#include "game/tracks/props.h"

#include "engine/physics/physics.h"

namespace torvex::game {

DESCRIBE(TrackProp, Component) {}
DESCRIBE(PhysicalProp, TrackProp) { FIELDS(PropMaterial); }
DESCRIBE(PropController, TrackProp) { FIELDS(m_propMaterial); }

void TrackProp::OnCreate() {
    for (const Ref<Rigidbody>& body : GetNode()->FindAllInChildren<Rigidbody>(Inactive::Too))
        m_startPoses.emplace_back(body->GetNode(), body->GetNode()->WorldPose());
}

void TrackProp::PutBack() const {
    for (const auto& [node, pose] : m_startPoses) {
        // Looked up afresh, so a part whose node or body has gone is skipped.
        const Ref<Rigidbody> body = node ? node->Find<Rigidbody>() : nullptr;
        if (!body) continue;
        node->SetWorldPose(pose);
        body->SetVelocity(Vector3(0));
        body->SetAngularVelocity(Vector3(0));
    }
}

}  // namespace torvex::game

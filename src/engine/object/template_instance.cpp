/*
 * Hangs the tree of a template below a node, either by name through TemplateUtils or by a
 * TemplateInstance, which does so once and then bakes the placeholders inside the new tree.
 */
#include "engine/object/template_instance.h"

#include "engine/object/node_operations.h"

namespace torvex {

DESCRIBE(TemplateInstance, Component) { FIELDS(m_template, m_localRotation, m_spawnOnAwake); }

Ref<Node> TemplateUtils::InstantiateTemplate(const std::string& name, const Ref<Node>& parent) {
    if (name.empty()) return nullptr;
    const Ref<Node> node = Instantiate(name);
    if (!node) return nullptr;
    SetParentAndKeepSize(*node, parent);
    node->SetLocalPose({});
    return node;
}

void TemplateInstance::Bake() {
    const Shared<Template> source = m_template.Get();
    if (!source || !IsEnabled()) return;
    // Switched off and emptied before the new tree exists, so another Bake returns early; source
    // still holds the template meanwhile.
    SetEnabled(false);
    m_template = {};
    const Ref<Node> node = Instantiate(*source, GetNode());
    if (!node) return;
    node->SetLocalPose({Vector3(0), FromEuler(m_localRotation)});
    for (const Ref<TemplateInstance>& inner : node->FindAllInChildren<TemplateInstance>())
        if (inner) inner->Bake();
}

}  // namespace torvex

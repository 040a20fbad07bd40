// Placeholders that instantiate a template, in other templates and in scenes.
#pragma once

#include "engine/object/template.h"

namespace torvex {

struct TemplateUtils {
    // Below a parent, without an offset or a turn, in the size that the template has on its own. None when there is
    // no such template, or no name.
    static Ref<Node> InstantiateTemplate(const std::string& name, const Ref<Node>& parent);
};

// Puts a template below its node when it is created, with all that the template itself brings in this way.
class TemplateInstance : public Component {
    REGISTERED(TemplateInstance)
public:
    void OnCreate() override {
        if (m_spawnOnAwake) Bake();
    }
    void Bake();  // once; a second time nothing happens

    Asset<Template> m_template;
    Vector3 m_localRotation{0};  // degrees
    bool m_spawnOnAwake = true;
};

}  // namespace torvex

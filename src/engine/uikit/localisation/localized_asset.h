// Swaps an image with text on it, such as a road sign, for the one in the player's language.
#pragma once

#include "engine/object/component.h"
#include "engine/render/material.h"

namespace torvex {

class LocalizedAsset : public Component {
    REGISTERED(LocalizedAsset)
public:
    void OnCreate() override { LocalizeAsset(); }
    void LocalizeAsset();
    // A material, or a mesh renderer for its first own material. A texture has no owner here and stays as it is.
    static void LocalizeAsset(const Value& target);

private:
    Ref<Component> localizeTarget;
    Asset<Material> m_localizeMaterial;  // the target when it is nothing in the scene
};

}  // namespace torvex

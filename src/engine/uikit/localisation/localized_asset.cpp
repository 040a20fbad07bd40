/*
 * Finds the material behind a target and replaces its main texture with the one for the current
 * language, if there is one. Both overloads end in the static one, which sorts out what kind of
 * target it was given.
 */
#include "engine/uikit/localisation/localized_asset.h"

#include "core/debug.h"
#include "engine/render/mesh.h"
#include "engine/uikit/localisation/texts.h"

namespace torvex {
namespace {

// Its main texture is the first that it has.
void Localize(Material& material) {
    // Values and shader parameters share their index, which is how the texture's slot gets its
    // name below.
    for (size_t i = 0; i < material.Values().size(); ++i) {
        const Shared<Texture> main = material.Values()[i].texture;
        if (!main) continue;
        // A texture "Sign" is looked up as "Sign_DE" when the language is DE. Without such a
        // resource the material stays unchanged.
        if (const auto local = Languages::Asset<Texture>(main->Name()))
            material.Set(material.GetShader()->Parameters()[i].name, local);
        return;
    }
}

}  // namespace

DESCRIBE(LocalizedAsset, Component) { FIELDS(localizeTarget, m_localizeMaterial); }

void LocalizedAsset::LocalizeAsset() {
    // The component wins when both fields are set; with neither, the empty Value leads to the
    // logged error.
    LocalizeAsset(localizeTarget       ? Value(localizeTarget)
                  : m_localizeMaterial ? Value(m_localizeMaterial.Get())
                                       : Value());
}

void LocalizedAsset::LocalizeAsset(const Value& target) {
    if (target.IsNothing()) return Debug::LogError("LocalizedAsset target is null");
    if (const auto material = target.If<Shared<Material>>()) return Localize(**material);
    if (const auto renderer = target.If<Ref<MeshRenderer>>()) {
        // A renderer without slots is passed over without an error.
        if ((*renderer)->SlotCount() > 0) Localize(*(*renderer)->OwnMaterial(0));
        return;
    }
    if (target.Is<Shared<Texture>>()) return;
    const auto object = target.If<Ref<Component>>();
    Debug::LogError("Could not localize this object type: {0}",
                    object ? (*object)->GetType().name : std::string(target.TypeName()));
}

}  // namespace torvex

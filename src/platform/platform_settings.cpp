/*
 * Fills in the bundle's name, identifier and version, describes the fields of the platform's
 * settings and components, and creates the shared ScriptTemplate on demand.
 */
#include "platform/platform_settings.h"

#include "platform/device/vantor_core.h"

namespace torvex::game {

// This and the identifier are asked for during static initialisation, so VantorCore must be able
// to answer without any setup done in main.
const std::string VantorBundleInfo::productName = VantorCore::GetProductName();
const std::string VantorBundleInfo::identifier = VantorCore::GetBundleIdentifier();
const std::string VantorBundleInfo::version = "0.50";

DESCRIBE_VALUE(PlatformSettingsModel) {
    FIELDS(PostProcessLogging, AddMetalRequirement, EnableBitcode, EnableSupportForMacCatalyst,
           EnableSupportForMaciPhoneAndiPad, EnableSupportForAppleVisioniPhoneAndiPad, DisableBuildSnapshot,
           AssociatedDomain);
}
DESCRIBE(PlatformSettingsModelBehaviour, Component) { FIELDS(PlatformSettings); }
DESCRIBE(GooglePlayReview, Component) {}
DESCRIBE(ScriptTemplate, Component) { FIELDS(m_fTileSizeX, m_nCurrentLevel); }

Ref<ScriptTemplate> ScriptTemplate::Get() {
    // The first call makes the node and its component; later ones return the same instance.
    if (!g_instance) {
        g_instance = Node::Make("ScriptTemplate")->Add<ScriptTemplate>();
        // Without this the node would belong to the scene that happened to be open at the first
        // call.
        g_instance->GetNode()->KeepAcrossScenes();
    }
    return g_instance;
}

}  // namespace torvex::game

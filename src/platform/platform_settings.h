// What the packaging of the app is told, and the pattern of a platform script. The running game acts on none of it.
#pragma once

#include "engine/engine.h"
#include "engine/render/texture.h"

namespace torvex::game {

struct VantorBundleInfo {
    static const std::string productName, identifier, version;
};

struct PlatformSettingsModel {
    REGISTERED_VALUE(PlatformSettingsModel)
    bool PostProcessLogging = false, AddMetalRequirement = false, EnableBitcode = false;
    bool EnableSupportForMacCatalyst = false, EnableSupportForMaciPhoneAndiPad = false;
    bool EnableSupportForAppleVisioniPhoneAndiPad = false;
    bool DisableBuildSnapshot = false;
    std::string AssociatedDomain;
};

class PlatformSettingsModelBehaviour : public Component {
    REGISTERED(PlatformSettingsModelBehaviour)
public:
    PlatformSettingsModel PlatformSettings;
};

// Marks the place from which the store would be asked for a review.
class GooglePlayReview : public Component {
    REGISTERED(GooglePlayReview)
};

// How this layer names things: constants k_, statics g_, members m_, each with a letter for its kind.
class ScriptTemplate : public Component {
    REGISTERED(ScriptTemplate)
public:
    static constexpr int k_nReviewLaunchCount = 5;
    NESTED_ENUM(EPlatformResolution, int32_t, k_eIPad, k_eIPhone)
    struct RankDef {
        std::string m_sName;
        Asset<Texture> m_icon;
    };

    static Ref<ScriptTemplate> Get();
    void OnCreate() override { m_fTileSizeX = DoMagic(m_nCurrentLevel); }
    static float DoMagic(int nValue) { return static_cast<float>(nValue); }

private:
    static inline Ref<ScriptTemplate> g_instance;
    float m_fTileSizeX = 100;
    int32_t m_nCurrentLevel = -1;
};

}  // namespace torvex::game

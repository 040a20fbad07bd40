// One of four qualities, chosen at the start by the power of the device, and what follows from it.
#pragma once

#include "core/signal.h"
#include "engine/engine.h"
#include "game/scenery/shader_lods.h"

namespace torvex::game {

class DeviceQuality {
public:
    NESTED_ENUM(Quality, int32_t, Low, Medium, High, VeryHigh)
    NESTED_ENUM(ResolutionScale, int32_t, Full = 1, ThreeQuarters, Half, Quarter)

    static void Create();
    static void SetQuality(Quality quality);  // and applies it
    static void ApplyQuality();
    static void ApplyVSyncSettings();
    static Routine WaitForScreenResolutionChange();
    static inline Signal<> Changed;  // the quality or one of the scales

    static Quality GetQuality() { return m_quality; }
    static int DevicePowerIndex() { return m_device_power_index; }  // as the device tells it
    static int GetSystemMemorySize();                               // megabytes

    // ---- sizes, in pixels and with the long side as width
    static inline ResolutionScale MainRenderTextureResolutionScale = ResolutionScale::Full,
                                  ParticleRenderTextureResolutionScale = ResolutionScale::Full,
                                  ScreenResolutionScale = ResolutionScale::Full;
    static float ResolutionScaleToFloat(ResolutionScale resolutionScale);
    static int FullScreenWidth();
    static int FullScreenHeight();
    static int ActiveScreenWidth();
    static int ActiveScreenHeight();

    // ---- effects
    static bool SkidMarkRenderersActive() { return m_quality > Quality::Low; }
    static bool CarTrailsActive() { return m_quality > Quality::Low; }
    static bool CarImageCaptureDownsamplingActive() { return m_quality >= Quality::High; }
    static ResolutionScale FrontendRealtimeReflectionResolution();
    static ResolutionScale ShopRealtimeReflectionResolution() {
        return FrontendRealtimeReflectionResolution();
    }

    // ---- levels of detail: 0 high, 1 mid, 2 low
    static int ShaderLod() { return ShaderLods::Lod(); }
    static int PlayerCarInRaceLod() { return ShaderLod(); }
    static int RivalCarInRaceLod() { return ShaderLod(); }
    static int OpponentCarInRaceLod() {
        return m_quality == Quality::VeryHigh ? ShaderLod() : std::min(ShaderLod() + 1, 2);
    }

    static void RenderDebugPanel();

private:
    static bool RenderScaleOptions(ResolutionScale& scale, const char* label);

    static inline Quality m_quality = Quality::Low, m_original_device_quality = Quality::Low;
    static inline int m_device_power_index = 0;
};

}  // namespace torvex::game

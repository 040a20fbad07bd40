/*
 * Turns the device's power index into one of four qualities and derives the drawing settings from
 * it. Create picks the level, and ApplyQuality, which SetQuality and the debug panel use too, sets
 * scales, engine level, shader detail and frame rate before Changed tells the listeners. The state
 * is static and shared by the whole game; until Create has run, the quality reads Low. Scales
 * picked in the panel last until the next ApplyQuality.
 */
#include "game/scenery/device_quality.h"

#include "core/enum_utils.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "engine/app/display.h"
#include "engine/app/window.h"
#include "engine/devgui/pages.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {
namespace {

using Scale = DeviceQuality::ResolutionScale;

constexpr int kTargetFrameRate = 30;

// A quality fixed in the renderer outranks the device's index and is not lowered for software
// drawing.
bool IsChosenByHand() { return Renderer::IsRunning() && Renderer::HasFixedQuality(); }

std::string EngineLevelName() {
    return NameOf(static_cast<DeviceQuality::Quality>(torvex::Quality::Level()));
}

// A button for each value but the current one. True when one was pressed.
template <class E>
bool Choose(E& current, const char* label) {
    GuiHorizontal row(GuiAlign::Left);
    Gui::Label(label, Width(300));
    // Buttons compare with the value from before the row, so a press doesn't change which of the
    // remaining ones are enabled.
    const E before = current;
    for (const E value : EnumUtils::GetValues<E>()) {
        GuiEnable enable(value != before);
        if (Gui::Button(NameOf(value), Width(100))) current = value;
    }
    return current != before;
}

// The constant exists only so that its initialisation adds the page at program start.
[[maybe_unused]] const bool kHasPage =
    DeveloperPanel::AddPage("Device Quality", &DeviceQuality::RenderDebugPanel);

}  // namespace

void DeviceQuality::Create() {
    m_device_power_index = VantorCore::Get()->GetDevicePowerIndex();
    // An index of 7 becomes 3, VeryHigh, and -1 becomes 0, Low. A level set by hand isn't clamped,
    // yet it must lie within 0 to 3 as well, since ApplyQuality uses it as an index.
    const int level = IsChosenByHand() ? torvex::Quality::Level() : std::clamp(m_device_power_index, 0, 3);
    m_original_device_quality = m_quality = static_cast<Quality>(level);
    Debug::Log(
        "DeviceQuality:Create - reported device power index was {0}, device quality is {1}, fullscreen "
        "resolution {2}x{3}",
        m_device_power_index, m_quality, FullScreenWidth(), FullScreenHeight());
    ApplyQuality();
}

void DeviceQuality::SetQuality(Quality quality) {
    m_quality = quality;
    ApplyQuality();
}

void DeviceQuality::ApplyQuality() {
    // Both tables are indexed by quality and need one entry for each value, in the enum's order.
    // Medium, 1, gives Half for particles and ThreeQuarters for the main texture.
    constexpr Scale kParticleScales[] = {Scale::Quarter, Scale::Half, Scale::Half, Scale::Full};
    constexpr Scale kMainScales[] = {Scale::Half, Scale::ThreeQuarters, Scale::Full, Scale::Full};
    const int level = static_cast<int>(m_quality);
    ParticleRenderTextureResolutionScale = kParticleScales[level];
    MainRenderTextureResolutionScale = kMainScales[level];
    ScreenResolutionScale = Scale::Full;
    torvex::Quality::screenScale = 1;

    // Without a graphics card the engine draws a level lower, or the game couldn't be played.
    if (Renderer::IsRunning()) {
        // The bool counts as 0 or 1: with software drawing, High, 2, is drawn at engine level 1.
        // m_quality keeps High, so the game's own checks don't see the lower level.
        torvex::Quality::SetLevel(level - (Window::IsDrawnBySoftware() && !IsChosenByHand()));
        // There, plain pixels cost little beside the triangles, and those of the next level much.
        if (Window::IsDrawnBySoftware())
            MainRenderTextureResolutionScale =
                torvex::Quality::Level() == 1 ? Scale::ThreeQuarters : Scale::Full;
    }
    ShaderLods::SetLodFromDeviceQuality();
    ApplyVSyncSettings();
    // Comes after all settings, so that listeners read the new values.
    Changed();
    Debug::Log(
        "DeviceQuality:ApplyQuality - quality now {0}, original quality {1}, device power index {2}, using "
        "QualitySetting {3}, main render texture resolution scale {4}, particle render texture resolution "
        "scale {5}, "
        "screen resolution scale {6}, active screen resolution {7}x{8}",
        m_quality, m_original_device_quality, m_device_power_index, EngineLevelName(),
        MainRenderTextureResolutionScale, ParticleRenderTextureResolutionScale, ScreenResolutionScale,
        ActiveScreenWidth(), ActiveScreenHeight());
}

void DeviceQuality::ApplyVSyncSettings() {
    // The "fps" argument, when given, takes the place of the default of 30.
    App::SetTargetFrameRate(ToInt32(Arguments::Number("fps", kTargetFrameRate)));
}

Routine DeviceQuality::WaitForScreenResolutionChange() {
    co_await NextFrame();
    // At full scale one frame is enough; otherwise the wait is three frames in all.
    if (ScreenResolutionScale == Scale::Full) co_return;
    co_await NextFrame();
    co_await NextFrame();
    Debug::Log(
        "DeviceQuality:WaitForScreenResolutionChange - waited for screen resolution change to scale {0}",
        ScreenResolutionScale);
}

int DeviceQuality::GetSystemMemorySize() {
    // Shifting by 20 divides by 1048576: 4294967296 bytes give 4096.
    return static_cast<int>(VantorCore::GetTotalMemAvailable() >> 20);
}

// The enum's numbers are not factors, Half being 3, so a scale has to pass through here before it
// is multiplied.
float DeviceQuality::ResolutionScaleToFloat(Scale resolutionScale) {
    switch (resolutionScale) {
        case Scale::ThreeQuarters: return 0.75f;
        case Scale::Half: return 0.5f;
        case Scale::Quarter: return 0.25f;
        default: return 1;
    }
}

// The longer side counts as the width however the display is turned: 1080x1920 gives 1920 here and
// 1080 as the height.
int DeviceQuality::FullScreenWidth() { return ToInt32(std::max(Display::Size().x, Display::Size().y)); }
int DeviceQuality::FullScreenHeight() { return ToInt32(std::min(Display::Size().x, Display::Size().y)); }
int DeviceQuality::ActiveScreenWidth() {
    // The cast cuts off the fraction: 1125 at three quarters is 843.75 and gives 843.
    return static_cast<int>(static_cast<float>(FullScreenWidth()) *
                            ResolutionScaleToFloat(ScreenResolutionScale));
}
int DeviceQuality::ActiveScreenHeight() {
    return static_cast<int>(static_cast<float>(FullScreenHeight()) *
                            ResolutionScaleToFloat(ScreenResolutionScale));
}

Scale DeviceQuality::FrontendRealtimeReflectionResolution() {
    return m_quality == Quality::Low      ? Scale::Half
           : m_quality == Quality::Medium ? Scale::ThreeQuarters
                                          : Scale::Full;
}

void DeviceQuality::RenderDebugPanel() {
    // Stands before the scale rows, as ApplyQuality overwrites all three scales and the rows then
    // show the new ones.
    if (Choose(m_quality, "Device Quality:")) ApplyQuality();
    bool hasChanged =
        RenderScaleOptions(MainRenderTextureResolutionScale, "Main render texture resolution scale:");
    // With |= each row is still drawn after an earlier one has changed; || would skip it.
    hasChanged |=
        RenderScaleOptions(ParticleRenderTextureResolutionScale, "Particle render texture resolution scale:");
    hasChanged |= RenderScaleOptions(ScreenResolutionScale, "Screen resolution scale:");
    if (hasChanged) {
        // ApplyQuality can't be used here, as it would put its own scales over those just picked.
        // The steps that follow from a scale are therefore done directly.
        torvex::Quality::screenScale = ResolutionScaleToFloat(ScreenResolutionScale);
        ShaderLods::SetLodFromDeviceQuality();
        Changed();
    }

    Gui::Space(30);
    for (const std::string& line :
         {"Current device quality: " + NameOf(m_quality), "Current QualitySetting: " + EngineLevelName(),
          Format("Current Shader Lod: {0}", ShaderLod()),
          "Main render texture resolution scale: " + NameOf(MainRenderTextureResolutionScale),
          "Particle render texture resolution scale: " + NameOf(ParticleRenderTextureResolutionScale),
          "Screen resolution scale: " + NameOf(ScreenResolutionScale),
          Format("Active screen resolution: {0}x{1}", ActiveScreenWidth(), ActiveScreenHeight()),
          "Original quality: " + NameOf(m_original_device_quality),
          Format("Device power index: {0}", m_device_power_index)})
        Gui::Label(line, Width(500));
}

bool DeviceQuality::RenderScaleOptions(Scale& scale, const char* label) { return Choose(scale, label); }

}  // namespace torvex::game

// The game's one screen manager. The boot makes it; it lives as long as the game.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/screen_manager.h"
#include "ui/kit/palette.h"

namespace torvex::game {

class ScreenManager : public VantorScreenManager {
    REGISTERED(ScreenManager)
public:
    static void Create();
    static Ref<ScreenManager> Get();  // none, with an error, before Create
    static bool Exists() { return static_cast<bool>(m_instance); }

    static const std::string& Localise(LocalisationKeys key) { return torvex::Localise(key); }
    template <class... A>
    static std::string LocaliseFormat(LocalisationKeys key, const A&... values) {
        return torvex::LocaliseFormat(key, values...);
    }

    static bool IsInputFieldFocused();

    void OnCreate() override;
    void OnLateUpdate() override;
    void OnDeveloperPage() override { RenderDebugPanel(); }
    void SetParent(const Ref<Node>& parent) { GetNode()->SetParent(parent); }
    bool IsVisible() const { return m_visibility; }  // developers can hide all screens
    bool IsBackButtonAllowed() const override;

    bool IsCurrentScreen(ScreenNames name) const;
    void PlaceAboveAllScreens(VantorScreenBase& screen) const;

    Ref<VantorScreenBase> CurrentPopup() const;  // the one in front
    const std::vector<Ref<VantorScreenBase>>& Screens() const { return m_screenList; }
    const std::vector<Ref<VantorScreenBase>>& Popups() const { return m_popupList; }

protected:
    void Subscribe() override;
    void DisplaySettings() override {}  // the game sets the frame rate by the device
    void DestroyScreen(ScreenResource& resource) override;

private:
    // ---- for developers (screen_manager_page.cpp)
    void RenderDebugPanel();
    void ToggleVisibility();
    void ToggleSafeArea();
    void LogEnabledAnimators() const;
    void LogEnabledMasks() const;
    static void SetWTexts();
    static int CheckForOverflow(const Label& label);  // how many Ws it takes
    Routine CalculateWCounts();
    void MeasureLabels(VantorScreenBase& screen);

    static inline Ref<ScreenManager> m_instance;

    Asset<Palette> m_palette{"Palette"};
    Asset<SpritesPalette> m_spritesPalette{"SpritesPalette"};

    // All that were made, popups too, in that order.
    std::vector<Ref<VantorScreenBase>> m_screenList, m_popupList;
    bool m_networkRequestInProgress = false;  // the first answer clears it, whoever still waits

    bool m_visibility = true;
    Ref<Node> m_safeAreaObject;  // shows what a notch and a home bar would hide
    Ref<Image> m_safeAreaImage;
    std::string m_safeAreaImageName = "safe_area_inverted_landscape";  // loads when it is first shown
    bool m_safeAreaEnabled = false;
    bool m_debugWCountsOpen = false, m_debugCalculateWCounts = false;
    std::vector<int> m_debugWCounts;  // by key: one more than its smallest label takes; 0 when it has none
};

}  // namespace torvex::game

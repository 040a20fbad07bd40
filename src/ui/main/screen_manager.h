// The game's one screen manager. The boot makes it; it lives as long as the game.
#pragma once

#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/screen_manager.h"
#include "ui/main/palette.h"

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

    void OnCreate() override;
    bool IsBackButtonAllowed() const override;

    Ref<VantorScreenBase> CurrentPopup() const;  // the one in front
    const std::vector<Ref<VantorScreenBase>>& Screens() const { return m_screenList; }
    const std::vector<Ref<VantorScreenBase>>& Popups() const { return m_popupList; }

protected:
    void Subscribe() override;
    void DestroyScreen(ScreenResource& resource) override;

private:
    static inline Ref<ScreenManager> m_instance;

    Asset<Palette> m_palette{"Palette"};
    Asset<SpritesPalette> m_spritesPalette{"SpritesPalette"};

    // All that were made, popups too, in that order.
    std::vector<Ref<VantorScreenBase>> m_screenList, m_popupList;
    bool m_networkRequestInProgress =
        false;  // the first answer clears it, also when others are still waiting
};

}  // namespace torvex::game

// The frame of the shop: its tabs, each of which is an overlay, their badges, and the way back to the hub.
#pragma once

#include "engine/uikit/screens/screen_base.h"
#include "game/popups/shop_data.h"

namespace torvex::game {

class OverlayToggle;

class ShopScreen : public VantorScreenBase {
    REGISTERED(ShopScreen)
public:
    using Data = ShopScreenData;
    static Ref<ShopScreen> Current();  // none while another screen is the current one

    OverlayNames ActiveOverlay() const;  // of the tab that is on
    bool HasTab(OverlayNames name) const { return static_cast<bool>(TabOf(name)); }
    // The ground that hides the hall. The showroom fades it out once its car has arrived.
    void ShowBackdrop();
    void FadeOutBackdrop();

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;
    void OnHasTransitionedOut() override;
    void OnBackButton() override;
    void OnUpdate() override;
    void OnTabChanged(bool isOn);

protected:
    void OnOverlaysRefreshed() override;

private:
    Ref<OverlayToggle> TabOf(OverlayNames name) const;
    void OnChangeTab(const Value& payload);
    void ChangeTab(OverlayNames to);
    void OnGoToLootOverlay(const Value& payload);
    void OnOverlayOpened(const Value& payload);
    void UpdateBadges();
    Routine FadeGround();

    std::vector<Ref<OverlayToggle>> m_overlayToggles;
    Ref<Node> m_backButton, m_togglesParent, m_resourceShopBadge, m_lootCrateBadge, m_goldSpecialOfferBadge;
    Ref<Rectangle> m_cameraArea;
    Ref<torvex::CanvasGroup> m_ground;
    OverlayNamesClass m_defaultOverlay;  // stays from visit to visit
    Value m_defaultOverlayParam;

    Value m_wayBackFromLoot;  // the showroom's data, when the crates were opened from there
    bool m_isOpeningLoot = false;
    bool m_showsGoldSale = false;
    RoutineHandle m_backdropFade;
};

}  // namespace torvex::game

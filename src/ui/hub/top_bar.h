// The overlay with the player's money, keys, fuel, level and trophies. Screens and popups show it by listing it among
// their overlays. Whoever reveals rewards locks it (TopBar_Lock), so that no number gives them away.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "engine/uikit/widgets/vantor_text.h"
#include "platform/services/social.h"

namespace torvex::game {

class TopBar : public VantorScreenBase {
    REGISTERED(TopBar)
public:
    static bool AreButtonsEnabled();  // not in a race, nor while the tutorial leads

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedOut() override;
    void OnUpdate() override;

    void OnCurrencyShopClicked();
    void OnFuelButtonClicked();

private:
    struct PendingValue {
        GameEventCode EventCode;
        int32_t NewValue;
    };

    // ---- values
    void ShowProfile();
    void SetProfilePicture();
    void OnProfilePictureLoaded(const Shared<VantorSocial_New::User>&) { SetProfilePicture(); }
    void OnValueChanged(GameEventCode code, const Value& payload);
    void Apply(const PendingValue& value);
    void OnUnlock();
    void UpdateButtons(bool isCurrencyShopOpen);
    void UpdateKeysBalanceVisibility();

    // ---- depth
    void OnPopupWillTransitionOut(const Value& payload);
    void OnPopupHasTransitionedOut(const Value& payload);
    void RestoreSortingOrder();

    Ref<Node> m_profileGroup;  // only on the home screen; other screens have their title there
    Ref<Image> m_profilePicture;
    Asset<Sprite> m_defaultProfilePictureSprite;
    Ref<Label> m_cash, m_gold, m_level, m_trophies;
    Ref<Image> m_levelFillAmount, m_trophiesIcon;
    Ref<VantorButton> m_currencyShopButton, m_fuelButton, m_trophiesButton;
    Ref<Node> m_keysGroup;                                    // only in the shop
    std::vector<Ref<Node>> m_objectsToToggleWhenShowingKeys;  // they make room for it
    Ref<Label> m_goldKeysText, m_silverKeysText, m_bronzeKeysText;

    Signal<>::Token m_pictureListener = 0;
    bool m_isLocked = false;
    std::vector<PendingValue> m_pendingValuesToUpdate;
    Ref<VantorScreenBase> m_openedBy;  // the popup or screen that it came with
    std::optional<int> m_originalSortingOrder;
    bool m_restoreOriginalSortingOrder = false;  // once the closing popup is gone
    bool m_outOfFuelPopupOpen = false;
};

}  // namespace torvex::game

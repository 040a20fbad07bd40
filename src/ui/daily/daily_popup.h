// The hub's daily popup: a plate with tabs. Each tab's page is an overlay above it.
#pragma once

#include "engine/uikit/screens/blurred_background.h"

namespace torvex {
class CanvasGroup;
class Control;
}  // namespace torvex

namespace torvex::game {

class OverlayToggle;

struct DailyPopupData : VantorPopupData {
    REGISTERED(DailyPopupData)
public:
    explicit DailyPopupData(OverlayNames initialOverlayName = OverlayNames::None)
        : InitialOverlayName(initialOverlayName) {}

    OverlayNames InitialOverlayName;  // without such a tab, the first one opens
};

class DailyPopup : public BlurredPopupBase<DailyPopupData> {
    REGISTERED(DailyPopup)
public:
    void OnBackButton() override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;
    void OnHasTransitionedIn() override;
    void OnHasTransitionedOut() override;
    void OnUpdate() override;
    void OnMoreGamesToggleClicked(bool isOn);

protected:
    void OnOverlaysRefreshed() override;

private:
    void SetTogglesEnabled(bool areEnabled);

    std::vector<Ref<OverlayToggle>> m_toggles;
    Ref<torvex::CanvasGroup> m_togglesCanvasGroup;
    Ref<Node> m_titleOfOnlyTab, m_dailyNewsNotification, m_moreGamesNotification;
    int32_t m_campaignThumbPreloadAmount = 5;
};

// A tab's page. It may keep the player there and use the back button for itself.
class DailyOverlayBase : public VantorScreenBase {
    REGISTERED(DailyOverlayBase)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    virtual bool WillHandleOnBackButton() const { return false; }
    virtual void HandleOnBackButton() {}
    void CloseOverlayAndPopup();

protected:
    Ref<Control> m_closeButton;
};

}  // namespace torvex::game

// The pass screen, and its track of prizes.
#pragma once

#include "engine/uikit/lists/scroll_rect.h"
#include "engine/uikit/screens/blurred_background.h"
#include "ui/kit/option_toggle.h"
#include "ui/season_pass/pass_elements.h"

namespace torvex::game {

class Amount;

// May be opened with its data, or only the name of a tab's overlay. While it is open, prizes of reached levels pay out.
class TorvexPassScreen : public BlurredScreenBase {
    REGISTERED(TorvexPassScreen)
public:
    using Data = TabScreenData;

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnBackButton() override;

protected:
    void OnOverlaysRefreshed() override;

private:
    OverlayNames FirstOverlay() const;
    void UpdateUI();
    void CheckFTUE();
    void OnPopupClosed(const Value& payload);

    Ref<Label> m_torvexPassNameText;
    Ref<TorvexPassIcon> m_torvexPassIcon;
    std::vector<Ref<OverlayToggle>> m_overlayToggles;
    OverlayNamesClass m_firstOpenOverlay, m_defaultOverlay;  // the first time in a run, and later
    OverlayNames m_firstOverlayName = OverlayNames::None;
    Value m_overlayParam;  // for that overlay

    static inline bool m_firstOpening = true;
};

class TorvexPassIntroPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(TorvexPassIntroPopup)
};

// Where the points bar ends, as a share of the whole track. It reaches the middle of each reached level.
float PassBarRatio(int32_t levels, int32_t level, int32_t points, int32_t pointsLimit);

struct PassLevelRow {
    int32_t level = 0;  // from 1
    PassPrize free, pro;
    float barFill = 0;  // of the piece of the points bar that runs past it
};

class TorvexPassRewardScrollRect : public VantorScrollRect {
    REGISTERED(TorvexPassRewardScrollRect)
public:
    void Init(std::vector<PassLevelRow> rows);
    const std::vector<PassLevelRow>& Rows() const { return m_rows; }

private:
    std::vector<PassLevelRow> m_rows;
};

class TorvexPassRewardScrollItem : public VantorScrollerItem {
    REGISTERED(TorvexPassRewardScrollItem)
protected:
    void OnIndexChanged(int index) override;

private:
    Ref<TorvexPassRewardElement> m_freeTierReward, m_proTierReward;
    Ref<Label> m_levelText;
    Ref<ProgressBar> m_cpBarImage;
};

class TorvexPassRewardsOverlay : public VantorScreenBase {
    REGISTERED(TorvexPassRewardsOverlay)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnBuyLevelPressed();

private:
    void UpdateUI();
    void ShowLevels();
    void SnapToLevel();

    Ref<Node> m_activePassContainer, m_passComingSoonContainer, m_nextLevelContainer;
    Ref<Label> m_seasonLabel, m_cpRequirementText;
    Ref<Amount> m_nextLevelCostText;
    Ref<PassOffer> m_offer;
    Ref<TorvexPassRewardScrollRect> m_seasonRewards;
    int32_t m_shownLevel = -1;  // the track jumps there only when it changes
};

}  // namespace torvex::game

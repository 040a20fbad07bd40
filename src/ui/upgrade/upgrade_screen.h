// Where the player improves the selected car, part by part. It opens with the CarUpgradeType to show.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "ui/upgrade/part_toggles.h"

namespace torvex {
class Animator;
class VantorAnimatedValueText;
}  // namespace torvex

namespace torvex::game {

class CarSelectElement;
class CarStatBarsElement;
class FrameColour;
class ProgressBar;
class UpgradeAugmentItem;
class UpgradeStagePanel;

// It alone listens to the garage, and only while it is open; its panels draw what it tells them.
class UpgradeScreen : public BlurredScreenBase {
    REGISTERED(UpgradeScreen)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;
    void OnBackButton() override;
    void OnUpdate() override;

protected:
    void OnOverlaysRefreshed() override;

private:
    void OnToggle(CarUpgradeType type);
    void RefreshData();
    void RefreshCar();
    void RefreshPart();
    void RefreshTogglesData();
    void ShowPP(bool countsUp);
    void ShowFTUEInfoPopups();

    void OnCarUpgradeStarted(const Value& payload);
    void OnCarUpgradeFinished(const Value& payload);
    void OnRequestAugmentTransfer(const Value& payload);

    Ref<CarSelectElement> m_carSelectElement;
    Ref<VantorAnimatedValueText> m_carPPLabel;
    Ref<Label> m_upgradeProgressText;
    Ref<ProgressBar> m_upgradeProgressBar;
    std::vector<Ref<FrameColour>> m_frames;     // take the colour of the car's tier
    std::vector<Ref<UpgradeToggle>> m_toggles;  // in the order of CarUpgradeType

    Ref<UpgradeStagePanel> m_stagePanel;
    Ref<CarStatBarsElement> m_stat_bars;
    Ref<Image> m_upgradeTypeImage, m_upgradeTypeMask;
    Ref<Animator> m_partAnimator;
    std::vector<Ref<UpgradeAugmentItem>> m_augmentSlots;

    CarUpgradeType m_upgradeType = CarUpgradeType::Intake;
    std::optional<int32_t> m_currentOpenedAugmentSlot;  // the last empty one; a transfer fills it
};

}  // namespace torvex::game

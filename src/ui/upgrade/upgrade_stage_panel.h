// The working half of the upgrade screen. A part is ready for its next stage, is being installed, or is at its maximum.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/data/levels.h"
#include "game/garage/part_upgrade.h"

namespace torvex {
class Control;
}

namespace torvex::game {

class Amount;
class UpgradeScreenResourceItem;

class UpgradeStagePanel : public Component {
    REGISTERED(UpgradeStagePanel)
public:
    void RefreshData(const PartUpgrade& part);
    void UpdateTimers();  // in each frame of an open screen; it works once a second

    void OnStartUpgradeButtonClicked();
    void OnFinishUpgradeButtonClicked();
    void OnTransitionToFusionScreenClicked();
    void OnSkipFusionClicked();

private:
    std::optional<PartUpgrade> Part() const { return PartUpgrade::OfSelectedCar(m_upgradeType); }
    void ShowPips(const PartUpgrade& part);
    void ShowReady(const PartUpgrade& part);
    void ShowInstalling(const PartUpgrade& part);
    void ShowMaximum(const PartUpgrade& part);
    void StartUpgrade();
    void FinishUpgrade();

    Ref<Label> m_typeLabel, m_levelLabel;
    std::vector<Ref<Image>> m_stageLevelIndicators;  // the fills; each one's parent is its outline
    Ref<Node> m_gain;
    Ref<Label> m_currentPPLabel, m_nextLevelPPLabel, m_timeLabel;

    Ref<Node> m_upgradingPanel, m_noResourcesNeeded;
    std::vector<Ref<UpgradeScreenResourceItem>> m_resources;
    Ref<Amount> m_startPrice;

    Ref<Node> m_installingPanel;
    Ref<Amount> m_finishPrice;

    Ref<Node> m_maxLevelPanel, m_maxLevelFusePanel, m_maxLevelSkipFusePanel;
    Ref<Label> m_fuseDescription;
    Ref<Control> m_fuseButton;

    CarUpgradeType m_upgradeType = CarUpgradeType::Intake;
    double m_nextUpdateTime = 0;                               // real time
    std::optional<CostToSkipGenerator> m_costToSkipGenerator;  // while the part is being installed
};

}  // namespace torvex::game

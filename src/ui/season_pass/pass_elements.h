// What the season pass shows in several places.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/base/analytics.h"
#include "game/data/reward_item_data.h"
#include "game/data/wire/season_pass.h"

namespace torvex::game {

class ProgressBar;
class RewardItem;

// One message after the other, at the overlay's places. The last one completes the step.
void OpenPassLesson(OverlayNames overlay, const std::vector<LocalisationKeys>& messages,
                    FTUEStep completes = FTUEStep::None);

// The time until the season ends.
class PassTimer : public Component {
    REGISTERED(PassTimer)
public:
    void OnEnable() override { m_nextUpdateTime = 0; }
    void OnUpdate() override;

private:
    Ref<Label> m_label;
    bool m_showsSeconds = false;  // "02d 05h 09m 30s" instead of "2d 5h"
    double m_nextUpdateTime = 0;  // real time
};

// The season's emblem.
class TorvexPassIcon : public Component {
    REGISTERED(TorvexPassIcon)
public:
    using Type = TXBattlePass::BattlePassIconImageType;

    void Refresh(Type type, const std::string& name);  // one that can't be read is logged and hidden

private:
    Ref<Image> m_iconImage, m_carClassImage;
    bool m_usePanelImages = true;  // of cars; false for the small ones
};

// One goal.
class TorvexPassChallengeElement : public Component {
    REGISTERED(TorvexPassChallengeElement)
public:
    void RefreshData(const Goal& goal, const GoalProgress& progress) {
        RefreshData(goal, progress.isComplete, progress.progression);
    }
    void RefreshData(const Goal& goal) { RefreshData(goal, true, static_cast<float>(goal.targetAmount)); }
    void RefreshData(const Goal& goal, bool isComplete, float progression);

private:
    static constexpr float k_pointsAlpha = 0.5f;  // of a complete goal

    Ref<Label> m_challengeNameLabel, m_challengeProgressLabel, m_challengePercentageProgressLabel,
        m_challengePointsLabel;
    Ref<Image> m_challengeMinTierIcon;  // hidden for a goal that any car can reach
    Ref<CanvasGroup> m_pointsCanvasGroup;
    Ref<ProgressBar> m_progressBar;
    Ref<Node> m_activePanel, m_completePanel;
};

struct PassPrize {
    Shared<RewardItemData> reward;  // none for an empty place
    bool isPro = false;
    bool isReached = false;
};

class TorvexPassRewardElement : public Component {
    REGISTERED(TorvexPassRewardElement)
public:
    void RefreshItem(const PassPrize& prize);

private:
    Ref<RewardItem> m_rewardItem;
    Ref<Node> m_emptyPanel, m_claimedElementsContainer, m_proLockedElementsContainer;
    Ref<Node> m_unlockProPassContainer;  // only the pro pass is missing
};

// Leads to the paid passes: the pro pass for whoever has none, and then the veteran pass.
class PassOffer : public Component {
    REGISTERED(PassOffer)
public:
    void Refresh();
    void OnButtonPressed();

private:
    Ref<Node> m_button, m_proPassUnlockedContainer;
    Ref<Label> m_proPassCostText;
    Ref<Node> m_proPassLabel, m_veteranPassLabel;
    Analytics::TorvexPass::PurchaseSource m_source = Analytics::TorvexPass::PurchaseSource::TorvexPassScreen;
};

// The way to the pass, in the hub and on the map: level, time left, and the goal that moved last.
class TorvexPassButton : public Component {
    REGISTERED(TorvexPassButton)
public:
    struct IncompleteGoal {
        Shared<Goal> goal;
        Shared<GoalProgress> progress;
    };
    // Of those that have begun, the one that moved last; of equals the one that is nearest to its end.
    static std::optional<IncompleteGoal> TryGetIncompleteGoal();

    void Setup();  // hides it without a running season, and before the first boss race
    void OnButtonPressed();

private:
    Ref<Label> m_torvexPassLevelText, m_torvexPassNameText;
    Ref<Image> m_progressRing;  // to the next level
    Ref<TorvexPassChallengeElement> m_torvexPassChallengeElement;
    Ref<Node> m_notificationImage;  // until the season's first press
};

}  // namespace torvex::game

// The goals of the season pass: the tab with all of them, and the banner for one that was just reached.
#pragma once

#include "engine/uikit/screens/animated_ui.h"
#include "engine/uikit/screens/screen_base.h"
#include "ui/season_pass/pass_elements.h"

namespace torvex::game {

class Amount;
class Countdown;

// A goal that can be swapped for another one until it is complete.
class PassChallengeRow : public Component {
    REGISTERED(PassChallengeRow)
public:
    void RefreshData(const Shared<GoalProgress>& progress, bool isWeekly);
    void OnSwapChallengePressed();

private:
    Ref<TorvexPassChallengeElement> m_challengeElement;
    Ref<Node> m_swapChallengeButton;
    Ref<Amount> m_swapCostText;
    Shared<GoalProgress> m_progress;
    bool m_isWeeklyGoal = false;
};

// The goals of a day, or of a week. One that lies ahead counts down to its start.
class PassChallengePanel : public Component {
    REGISTERED(PassChallengePanel)
public:
    struct Data {
        std::string title;
        List<Shared<GoalProgress>> progress;
        bool isWeekly = false, hasBegun = true;
        DateTime end;                 // when it begins, or when a day's goals go
        std::string background = {};  // of a week
    };
    void RefreshData(const Data& data);

private:
    Ref<Label> m_title, m_progressPercentageText, m_timerLabel;
    Ref<Countdown> m_timer;
    Ref<Node> m_progressRing;
    Ref<Image> m_progressRingImage, m_activeBackgroundImage, m_comingSoonBackgroundImage;
    Colour m_titleColourActive, m_titleColourComingSoon;
    Colour m_comingSoonBackgroundColour{1, 1, 1, 0.25f};
    Ref<Node> m_rows;
};

class TorvexPassChallengesOverlay : public VantorScreenBase {
    REGISTERED(TorvexPassChallengesOverlay)
public:
    // The day, and then each week of the season. The last week may have fewer goals, or none.
    static std::vector<PassChallengePanel::Data> ListPanels();

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;

private:
    void RefreshUI();
    static PassPrize GetNextTorvexPassPrize();

    Ref<Node> m_activePassContainer, m_passComingSoonContainer, m_nextPrizePanelContainer,
        m_passCompleteContainer, m_panels;
    Ref<Label> m_torvexPassLevel, m_torvexPassLevelProgress;
    Ref<ProgressBar> m_cpBarImage;
    Ref<TorvexPassRewardElement> m_torvexPassNextReward;
    Ref<PassOffer> m_offer;
};

// Over the hub. It shows the goals that were reached, one after the other, while nothing else is open.
class TorvexPassChallengeCompleteOverlay : public VantorScreenBase {
    REGISTERED(TorvexPassChallengeCompleteOverlay)
public:
    void OnWillTransitionIn() override;
    void OnHasTransitionedOut() override;

private:
    void ShowNextCompletedGoal();
    Routine ShowGoals();

    Ref<VantorAnimatedUI> m_banner;
    Ref<TorvexPassChallengeElement> m_challengeElement;
    RoutineHandle m_showNextChallengeCompleteRoutine;
};

}  // namespace torvex::game

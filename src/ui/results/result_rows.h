// The animated parts of the results page.
#pragma once

#include "engine/uikit/label.h"

namespace torvex {
class ParticleSystem;
class VantorAnimatedUI;
}  // namespace torvex

namespace torvex::game {

class NumberTicker;
class ProgressBar;
class StarRow;

// What one skill brought.
class RaceResultsPointsElement : public Component {
    REGISTERED(RaceResultsPointsElement)
public:
    void RefreshData(const std::string& category, const std::string& performance, int total, float wait);
    void SkipAnimation();

private:
    Ref<Label> m_pointsCategory, m_pointsPerformance;
    Ref<NumberTicker> m_pointsTotal;
};

// The player's level. Its bar fills by the experience of this race.
class RaceResultsLevelBar : public Component {
    REGISTERED(RaceResultsLevelBar)
public:
    // The profile has them already. It begins to fill after so many seconds.
    void Refresh(int32_t xpGained, int32_t levelsGained, float wait);
    void SkipAnimation();

private:
    Routine XPGainAnimation(int32_t level, float xp, float speed, float wait);
    void Show(int32_t level, float xp);

    Ref<Label> m_levelLabel;
    Ref<ProgressBar> m_xpBar;
    Ref<VantorAnimatedUI> m_levelUpAnimator;
    float m_xpAnimationSpeed = 100;  // points a second, at least
    int32_t m_targetLevel = 0;
    float m_targetXP = 0;
    RoutineHandle m_animation;
};

// The points of a smash race fill a bar, and each step that they pass lights a star.
class RaceResultsSmash : public Component {
    REGISTERED(RaceResultsSmash)
public:
    void OnCreate() override;
    void SetResults(int32_t points, std::vector<int32_t> pointThresholds);
    void SkipAnimation();

private:
    void SetFinalState();
    Routine PointsAnimation(int32_t targetPoints);
    void Show(int32_t points);

    Ref<Label> m_pointsLabel;
    Ref<ProgressBar> m_bar;
    Ref<StarRow> m_stars;
    std::vector<Ref<ParticleSystem>> m_starSparks;
    std::vector<float> m_smashPointsBoltRatio;  // where each step is on the bar
    float m_delay = 0, m_animationTime = 3;     // seconds
    std::vector<int32_t> m_pointThresholds;
    int32_t m_targetPoints = 0;
    int m_shownStars = 0;
    RoutineHandle m_animation;
};

}  // namespace torvex::game

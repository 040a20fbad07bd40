/*
 * Animates three parts of the results page: the points of one skill, the level bar and the points
 * of a smash race. The level bar and the smash points work alike: the refreshing call stores the
 * end values in members and starts a routine, which calls Show frame by frame and finishes on
 * those exact values. Skipping stops the routine and shows the same end values at once, so both
 * ways leave the same picture. A new refresh stops the old routine first, so two of them never
 * write to one bar.
 */
#include "ui/results/result_rows.h"

#include "engine/object/template.h"
#include "engine/render/particles.h"
#include "engine/uikit/screens/animated_ui.h"
#include "engine/uikit/screens/screen_base.h"
#include "game/base/game.h"
#include "game/data/levels.h"
#include "game/player/user_profile_manager.h"
#include "ui/kit/elements.h"
#include "ui/kit/number_ticker.h"
#include "ui/kit/widgets.h"
#include "ui/race/smash_bar.h"

namespace torvex::game {

DESCRIBE(RaceResultsPointsElement, Component) {
    FIELDS(m_pointsCategory, m_pointsPerformance, m_pointsTotal);
}
DESCRIBE(RaceResultsLevelBar, Component) {
    FIELDS(m_levelLabel, m_xpBar, m_levelUpAnimator, m_xpAnimationSpeed);
}
DESCRIBE(RaceResultsSmash, Component) {
    FIELDS(m_pointsLabel, m_bar, m_stars, m_smashPointsBoltRatio, m_delay, m_animationTime);
}

void RaceResultsPointsElement::RefreshData(const std::string& category, const std::string& performance,
                                           int total, float wait) {
    SetText(m_pointsCategory, category);
    SetText(m_pointsPerformance, performance);
    if (m_pointsTotal) m_pointsTotal->RefreshData(total, 0, wait);
}

void RaceResultsPointsElement::SkipAnimation() {
    if (m_pointsTotal) m_pointsTotal->Finish();
}

// ---------------------------------------------------------------- experience

void RaceResultsLevelBar::Refresh(int32_t xpGained, int32_t levelsGained, float wait) {
    // The speed is raised for large gains so that filling takes about this long at most. With the
    // default 100 points a second, a gain of 1000 runs at 500 a second, while a gain of 60 stays
    // at 100.
    constexpr float kLongestAnimation = 2;  // seconds
    Stop(m_animation);
    const auto& profile = Game::UserProfileManager()->UserProfile();
    if (!profile) return;
    const auto target = static_cast<float>(profile->xp);
    // There is no next level to fill towards, so the bar is set without a routine and a later skip
    // finds nothing to do.
    if (profile->level >= Levelling::GetMaxLevel()) return Show(profile->level, target);

    const int32_t previousLevel = profile->level - levelsGained;
    int32_t previousXP = profile->xp - xpGained;
    // Walks back from the profile's state to the one before the race. At level 5 with 30 points,
    // after a gain of 100 and one level, if level 4 takes 120, the start is 30 - 100 + 120 = 50
    // points at level 4.
    for (int32_t level = previousLevel; level < profile->level; ++level)
        previousXP += Levelling::GetXPToNextLevel(level);
    // Set before the start, since the routine reads both as its end condition and SkipAnimation
    // shows them.
    m_targetLevel = profile->level;
    m_targetXP = target;
    m_animation = Start(XPGainAnimation(
        previousLevel, static_cast<float>(std::max(previousXP, 0)),
        std::max(m_xpAnimationSpeed, static_cast<float>(xpGained) / kLongestAnimation), wait));
}

void RaceResultsLevelBar::SkipAnimation() {
    // Without this check, a skip before the first Refresh would show level 0.
    if (!m_animation.IsRunning()) return;
    Stop(m_animation);
    Show(m_targetLevel, m_targetXP);
}

Routine RaceResultsLevelBar::XPGainAnimation(int32_t level, float xp, float speed, float wait) {
    Show(level, xp);
    co_await RealSeconds(wait);
    while (level < m_targetLevel || xp < m_targetXP) {
        Show(level, xp);
        co_await NextFrame();
        xp += speed * Clock::UnscaledStep();
        // At most one level is passed in a frame, and what exceeds its limit is dropped: the next
        // level starts from 0. The last level has no such reset, so the loop ends once xp reaches
        // the target.
        if (level < m_targetLevel && xp >= static_cast<float>(Levelling::GetXPToNextLevel(level))) {
            ++level;
            xp = 0;
            if (m_levelUpAnimator) m_levelUpAnimator->SetTrigger("LevelUp");
        }
    }
    // The last step can overshoot the target, and it hasn't been shown yet.
    Show(m_targetLevel, m_targetXP);
}

void RaceResultsLevelBar::Show(int32_t level, float xp) {
    SetText(m_levelLabel, std::to_string(level));
    if (m_xpBar) m_xpBar->SetValue(Levelling::GetProgress(level, xp));
}

// ---------------------------------------------------------------- smash points

void RaceResultsSmash::OnCreate() {
    // Sparks are kept in the order of the star row's children, so index 0 belongs to the first
    // star. Show relies on this.
    for (const Ref<Node>& star : m_stars ? m_stars->GetNode()->Children() : std::vector<Ref<Node>>())
        m_starSparks.push_back(InstantiateAs<ParticleSystem>("StarSparks", star));
}

// The thresholds must be in ascending order, because Show searches them by bisection.
void RaceResultsSmash::SetResults(int32_t points, std::vector<int32_t> pointThresholds) {
    Stop(m_animation);
    m_pointThresholds = std::move(pointThresholds);
    m_targetPoints = points;
    m_shownStars = 0;
    Show(0);
    m_animation = Start(PointsAnimation(points));
}

void RaceResultsSmash::SkipAnimation() {
    // Also keeps the closing sound from playing again after the routine has ended by itself.
    if (!m_animation.IsRunning()) return;
    Stop(m_animation);
    SetFinalState();
}

// Both the routine and a skip end here. Show lights the stars not reached so far in this one call.
void RaceResultsSmash::SetFinalState() {
    EventRouter::Route(VantorAudioEventCode::StopOneShotSound, SoundClipNames::LighteningBarLoop);
    PlaySound(SoundClipNames::LighteningBarLoopEnd);
    Show(m_targetPoints);
}

Routine RaceResultsSmash::PointsAnimation(int32_t targetPoints) {
    co_await RealSeconds(m_delay);
    PlaySound(SoundClipNames::LighteningBarLoop);
    // Points grow evenly with time: of 250 points in 3 seconds, 125 are shown after 1.5. A time of
    // 0 skips the loop, and with it the division.
    for (float elapsed = 0; elapsed < m_animationTime; elapsed += Clock::UnscaledStep()) {
        Show(static_cast<int32_t>(static_cast<float>(targetPoints) * elapsed / m_animationTime));
        co_await NextFrame();
    }
    SetFinalState();
}

void RaceResultsSmash::Show(int32_t points) {
    using enum SoundClipNames;
    constexpr SoundClipNames kStarSounds[] = {FirstStarAchieved, SecondStarAchieved, ThirdStarAchieved};
    // Counts the thresholds at or below the points. With 100, 200 and 300, 199 points give one
    // star and 200 give two.
    const auto stars =
        static_cast<int>(std::ranges::upper_bound(m_pointThresholds, points) - m_pointThresholds.begin());
    // Stores the new count and starts from the old one, so each star is celebrated once as the
    // points rise. A jump from 0 to 2 plays both the first and the second; a lower count plays
    // nothing.
    for (int star = std::exchange(m_shownStars, stars); star < stars; ++star) {
        if (star < std::ssize(kStarSounds)) PlaySound(kStarSounds[star]);
        if (star < std::ssize(m_starSparks)) m_starSparks[static_cast<size_t>(star)]->Play();
    }

    SetText(m_pointsLabel, FormatAmount(points));
    if (m_stars) m_stars->Show(stars, static_cast<int>(m_pointThresholds.size()));
    if (m_bar && !m_pointThresholds.empty())
        m_bar->SetValue(SmashBarFill(points, stars, m_pointThresholds, m_smashPointsBoltRatio));
}

}  // namespace torvex::game

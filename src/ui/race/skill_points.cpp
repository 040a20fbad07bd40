/*
 * Follows the skill points of the player's car. OnUpdate reads the car's tracker in each frame and
 * passes the streak, the multiplier and the action to Follow, which shows a running streak or, at
 * 0, leaves the rest to EndStreak. That one turns the last streak into a total and shows it for a
 * while. Init has to come first in each race, since it picks the car; without one OnUpdate does
 * nothing.
 */
#include "ui/race/skill_points.h"

#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/screen_base.h"
#include "game/cars/car_controller.h"
#include "ui/kit/widgets.h"
#include "ui/race/lessons.h"

namespace torvex::game {

DESCRIBE(CarSkillActionTrackingHUD, Component) {
    FIELDS(m_scoreStreakPanel, m_totalPointsPanel, m_scoreStreakText, m_multiplierText, m_descriptionText,
           m_totalScoreText, m_scoreStreakExtraShowTime, m_totalShowTime);
}

void CarSkillActionTrackingHUD::Init() {
    SetActive(m_scoreStreakPanel, false);
    SetActive(m_totalPointsPanel, false);
    m_lastScoreStreak = m_lastTotalScore = 0;
    m_lastMultiplier = 1;
    m_lastAction = LocalisationKeys::None;
    m_currentScoreStreakExtraShowTime = m_currentTotalShowTime = 0;
    const Ref<RaceController>& race = RaceController::Get();
    m_car = race && IsRaceAfterTutorial() ? race->PlayerCar : nullptr;
    if (m_car && m_car->SkillActionTracking) m_car->SkillActionTracking->Reset();
    if (m_scoreStreakText) m_scoreStreakText->SetFormat("#,###");
}

void CarSkillActionTrackingHUD::OnUpdate() {
    using Action = CarSkillActionTracking::TrackedAction;
    constexpr std::pair<Action, LocalisationKeys> kActions[] = {
        {Action::Overtaking, LocalisationKeys::SKILL_ACTION_OVERTAKING},
        {Action::Jumping, LocalisationKeys::SKILL_ACTION_JUMPING},
        {Action::Drifting, LocalisationKeys::SKILL_ACTION_DRIFTING},
        {Action::Drafting, LocalisationKeys::SKILL_ACTION_DRAFTING}};
    if (!m_car || !m_car->SkillActionTracking || !m_parentCanvas || !m_parentCanvas->IsEnabled()) return;
    const CarSkillActionTracking& tracking = *m_car->SkillActionTracking;
    // The order of the table decides when several actions score in the same update: overtaking is
    // named before drifting.
    const auto scored = std::find_if(std::begin(kActions), std::end(kActions), [&](const auto& action) {
        return tracking.TrackerScoredThisUpdate(action.first);
    });
    Follow(tracking.ScoreStreak(), tracking.CurrentMultiplier(),
           scored == std::end(kActions) ? LocalisationKeys::None : scored->second);
}

void CarSkillActionTrackingHUD::Follow(int streak, float multiplier, LocalisationKeys action) {
    if (streak != 0) {
        // A new streak cuts the display of the last total short, and sets both clocks back so that
        // its own end is timed from zero.
        m_currentScoreStreakExtraShowTime = m_currentTotalShowTime = 0;
        m_lastTotalScore = 0;
        SetActive(m_totalPointsPanel, false);
        if (ShowTrackPanels) SetActive(m_scoreStreakPanel, true);
        if (m_scoreStreakText && m_lastScoreStreak == 0) {
            m_scoreStreakText->ResetAnim();
            m_scoreStreakText->SetText("");
        }
        if (m_scoreStreakText) m_scoreStreakText->SetTarget(m_lastScoreStreak, streak);
        // The first frame of a streak writes the multiplier even if it is unchanged. Init sets
        // m_lastMultiplier to 1, so a first streak at x 1 would otherwise leave the label as it
        // was.
        if (multiplier != m_lastMultiplier || m_lastScoreStreak == 0)
            SetText(m_multiplierText, FormatNumber("x {0:#.##}", multiplier));
        // Frames without a scoring action keep the last description, and the same action scoring
        // again doesn't write it anew.
        if (action != LocalisationKeys::None && std::exchange(m_lastAction, action) != action)
            SetText(m_descriptionText, Localise(action));
    } else {
        EndStreak();
    }
    // Stored last, because EndStreak needs the streak and multiplier of the frame before.
    m_lastScoreStreak = streak;
    m_lastMultiplier = multiplier;
}

void CarSkillActionTrackingHUD::EndStreak() {
    // True only in the first frame after a streak, so the total is worked out once: 400 points at
    // x 1.5 make 600. Later frames reuse it.
    if (m_lastScoreStreak != 0)
        m_lastTotalScore = ToInt32(m_lastMultiplier * static_cast<float>(m_lastScoreStreak));
    // Both display times run from the end of the streak. With the defaults, the streak stays
    // beside its total for one second and the total stands alone for another.
    SetActive(m_scoreStreakPanel, ShowTrackPanels && m_lastTotalScore != 0 &&
                                      m_currentScoreStreakExtraShowTime <= m_scoreStreakExtraShowTime);
    m_currentScoreStreakExtraShowTime += Clock::Step();
    if (m_lastTotalScore < 1) return;
    const bool isShown = m_currentTotalShowTime <= m_totalShowTime;
    m_currentTotalShowTime += Clock::Step();
    if (!isShown) return SetActive(m_totalPointsPanel, false);
    // A panel that is already up ends the frame here, so the sound and the text come once for each
    // total.
    if (!ShowTrackPanels || !m_totalPointsPanel || m_totalPointsPanel->IsActiveSelf()) return;
    SetActive(m_totalPointsPanel, true);
    PlaySound(SoundClipNames::TorvexBonusGained);
    SetText(m_totalScoreText, FormatNumber("{0:+#,###}", m_lastTotalScore));
}

}  // namespace torvex::game

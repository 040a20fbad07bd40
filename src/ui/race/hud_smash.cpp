/*
 * Shows the points of a smash race: the total, the bar, the stars and the amount gained at the
 * thing that was hit. CreateSmashPropPoints fills a pool of floating labels, which has to be there
 * before any can be shown. UpdateSmashPoints acts only when the total changes, and passes the
 * difference on to ShowSmashPropPoints, which takes the next label in turn.
 */
#include "ui/race/hud_smash.h"

#include "engine/render/camera.h"
#include "game/live_events/smash_event_manager.h"
#include "game/race/race_controller.h"
#include "ui/kit/widgets.h"
#include "ui/race/smash_bar.h"

namespace torvex::game {

void HUDSmash::CreateSmashPropPoints() {
    const Shared<Template> source = m_smashPropPointsTemplate.Get();
    // Without a template or a parent the pool stays empty, and ShowSmashPropPoints then returns
    // early.
    for (int i = 0; source && m_smashPropPointsParent && i < kSmashPropPointsPool; ++i) {
        const Ref<Node> node = Instantiate(*source, m_smashPropPointsParent);
        m_smashPropPointsInstances.push_back(
            {node->Find<Rectangle>(), node->Find<VantorAnimatedUI>(), node->FindInChildren<Label>()});
    }
}

void HUDSmash::StartSmashPoints(bool isSmashRace) {
    SetActive(m_smashPanel, isSmashRace);
    if (isSmashRace && m_smashStarsAnimator) m_smashStarsAnimator->WakeAnimator();
}

void HUDSmash::UpdateSmashPoints(const RaceController& race) {
    if (!race.IsSmashRace()) return;
    const int points = race.GetPlayerSmashPoints();
    if (points == m_lastSmashPoints) return;
    // A negative last value counts as 0, so the first points are shown in full. From 120 to 150
    // the gain is 30.
    const int before = std::max(std::exchange(m_lastSmashPoints, points), 0);
    if (m_smashPointsAnimatedNumber) {
        // A reset to zero jumps there; only real points are counted up to.
        m_smashPointsAnimatedNumber->m_instant = points <= 0;
        m_smashPointsAnimatedNumber->SetTargetValue(static_cast<float>(std::max(points, 0)));
    }

    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    const Shared<SmashEvent> event =
        payload ? Game::SmashEventManager()->SmashEventForTierEvent(payload->TierEvent()) : nullptr;
    const std::vector<int32_t> steps = SmashEventManager::GetPointStepsForSmashEvent(event);
    const int stars = SmashEventManager::GetNumStarsForSmashEvent(event, points);
    if (m_smashPointsFillBar && !steps.empty())
        m_smashPointsFillBar->SetFill(SmashBarFill(points, stars, steps, m_smashPointsBoltRatio));
    if (m_smashStarsAnimator) {
        m_smashStarsAnimator->SetInt("NumStars", stars);
        m_smashStarsAnimator->WakeAnimator();
    }
    // The number, bar and stars above have to follow a reset too, but it earns no pulse and no
    // floating label.
    if (points <= 0) return;
    if (m_smashPanelAnimator) m_smashPanelAnimator->SetTrigger("Pulse");
    ShowSmashPropPoints(race, points - before);
}

// It stays in the middle half of the screen, also for a thing beside or behind the camera.
void HUDSmash::ShowSmashPropPoints(const RaceController& race, int gained) {
    const Ref<Camera> camera = Camera::Main();
    if (m_smashPropPointsInstances.empty() || !camera) return;
    const SmashPropPoints& next = m_smashPropPointsInstances[m_smashPropPointsCurrentID];
    // Goes round the pool, so once all are used the oldest label is taken again, even if its
    // animation is still running. The check for an empty pool keeps the remainder from dividing by
    // zero.
    m_smashPropPointsCurrentID = (m_smashPropPointsCurrentID + 1) % m_smashPropPointsInstances.size();

    // Aims at where the thing would be after a second, with a third of its vertical speed: a
    // velocity of (6, 3, 0) moves the spot by (6, 1, 0).
    const Vector3 place =
        race.GetLastSmashPropPosition() + race.GetLastSmashPropVelocity() * Vector3(1, 1.0f / 3, 1);
    const Vector2 reference =
        m_smashPointsCanvasScaler ? m_smashPointsCanvasScaler->m_referenceResolution : Canvas::kReference;
    // Both axes are scaled by the width: on a target 960 wide with a reference of 1920, pixels are
    // doubled.
    Vector2 spot = Vector2(camera->ToScreen(place)) * (reference.x / camera->TargetSize().x);
    // Clamping can't mend a NaN, so such a spot is put in the centre first.
    if (glm::any(glm::isnan(spot))) spot = reference / 2.0f;
    if (next.place)
        next.place->position =
            glm::clamp(spot, reference * kSmashPropPointsScreenMin, reference * kSmashPropPointsScreenMax);
    SetText(next.text, FormatAmount(gained));
    if (next.animator) next.animator->SetTrigger("Pulse");
}

}  // namespace torvex::game

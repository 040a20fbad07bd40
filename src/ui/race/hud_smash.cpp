// The points of a smash race: their sum, the bar with its stars, and what each thing brought where it flew off.
#include "engine/app/display.h"
#include "engine/render/camera.h"
#include "game/events/smash_event_manager.h"
#include "game/race/race_controller.h"
#include "ui/race/hud.h"
#include "ui/race/smash_bar.h"

namespace torvex::game {

void HUD::CreateSmashPropPoints() {
    const Shared<Template> source = m_smashPropPointsTemplate.Get();
    for (int i = 0; source && m_smashPropPointsParent && i < kSmashPropPointsPool; ++i) {
        const Ref<Node> node = Instantiate(*source, m_smashPropPointsParent);
        m_smashPropPoints.push_back(
            {node->Find<Rectangle>(), node->Find<VantorAnimatedUI>(), node->FindInChildren<Label>()});
    }
}

void HUD::UpdateSmashPoints(const RaceController& race) {
    if (!m_isSmashRace) return;
    const int points = race.GetPlayerSmashPoints();
    if (points == m_lastSmashPoints) return;
    const int before = std::max(std::exchange(m_lastSmashPoints, points), 0);
    if (m_smashPoints) {
        if (points <= 0) m_smashPoints->ResetAnim();
        m_smashPoints->SetTarget(points > 0 ? before : 0, std::max(points, 0));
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
    if (points <= 0) return;
    if (m_smashPanelAnimator) m_smashPanelAnimator->SetTrigger("Pulse");
    ShowSmashPropPoints(race, points - before);
}

// It stays in the middle half of the screen, also for a thing beside or behind the camera.
void HUD::ShowSmashPropPoints(const RaceController& race, int gained) {
    const Ref<Camera> camera = Camera::Main();
    if (m_smashPropPoints.empty() || !camera) return;
    const SmashPropPoints& next = m_smashPropPoints[m_smashPropPointsCurrentID];
    m_smashPropPointsCurrentID = (m_smashPropPointsCurrentID + 1) % m_smashPropPoints.size();

    const Vector3 place =
        race.GetLastSmashPropPosition() + race.GetLastSmashPropVelocity() * Vector3(1, 1.0f / 3, 1);
    Vector2 share = Vector2(camera->ToScreen(place)) / Display::Size();
    if (glm::any(glm::isnan(share))) share = Vector2(0.5f);
    share = glm::clamp(share, kSmashPropPointsScreenMin, kSmashPropPointsScreenMax);
    if (next.place) next.place->position = (share - 0.5f) * Canvas::kReference;
    SetText(next.text, std::to_string(gained));
    if (next.animator) next.animator->SetTrigger("Pulse");
}

}  // namespace torvex::game

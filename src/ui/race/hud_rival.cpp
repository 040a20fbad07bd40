// Who is to be beaten: announced before the start, then marked on the road.
#include "engine/uikit/localisation/texts.h"
#include "game/race/race_controller.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/race/hud.h"
#include "ui/widgets.h"

namespace torvex::game {

void HUD::SetupRival(const RaceController& race) {
    using Type = HUDCarMarker::HUDCarMarkerType;
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    const RaceEventType kind = payload ? payload->RaceEventType() : RaceEventType::None;
    const bool isGhost = RaceEventTypeExtensions::IsPvGEvent(kind);
    const bool isBoss = kind == RaceEventType::Boss || kind == RaceEventType::BossLadder;
    const Type type = isBoss                                        ? Type::Boss
                      : isGhost || kind == RaceEventType::Milestone ? Type::Player
                                                                    : Type::Opponent;
    const std::string name = GetOpponentName(race.RaceEvent);

    m_carMarkerEnabled = m_showObjectiveIndicators && !isGhost;
    SetActive(m_carMarker, m_showObjectiveIndicators);
    SetActive(m_opponentBehindIndicator, m_showObjectiveIndicators);
    if (m_showObjectiveIndicators && m_carMarker) {
        m_carMarker->Setup(type, name);
        m_carMarker->SetVisible(m_carMarkerEnabled &&
                                VantorPlayerPrefs::GetBool("HUD.ShowOpponentTag", true));
    }
    if (m_showObjectiveIndicators && m_opponentBehindIndicator) {
        m_opponentBehindIndicator->Setup(type, name);
        m_opponentBehindIndicator->SetOpposingCarMarker(m_carMarker);
    }

    const bool isTold = m_showObjectiveIndicators && payload && kind != RaceEventType::FTUE;
    const LocalisationKeys goal = type == Type::Opponent ? LocalisationKeys::RACE_OBJECTIVE_BEAT
                                                         : LocalisationKeys::RACE_OBJECTIVE_DEFEAT;
    ShowIntro(race, isTold ? LocaliseFormat(goal, name) : "");
}

void HUD::ShowIntro(const RaceController& race, const std::string& objective) {
    SetText(m_introObjective, objective);
    const Shared<CarData> car = race.RivalAICar ? race.RivalAICar->CarData : nullptr;
    SetActive(m_carNamePanel, car && !objective.empty());
    if (car) SetText(m_introCarName, car->DisplayName);
    for (size_t i = 0; i < m_introCarNameStars.size(); ++i)
        SetActive(m_introCarNameStars[i], car && static_cast<int>(i) < car->Stars);
    if (!m_introAnimator) return;
    m_introAnimator->ResetTrigger("SkipEstablishing");
    m_introAnimator->SetTrigger(objective.empty() ? "Reset" : "Start");
}

}  // namespace torvex::game

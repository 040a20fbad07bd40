/*
 * Switches a shot's node on and off, starts its timeline and tells how long it lasts; a group adds
 * one of its shots, drawn by chance, to a film. A shot made from a track's own timeline takes its
 * car targets from the RaceCameraShotOverride found from the timeline's node, and drives no car
 * where there is none.
 */
#include "game/cameras/race_camera_shot.h"

namespace torvex::game {

DESCRIBE_VALUE(RaceCameraShot) {
    FIELDS(m_object, m_timelinePlayer, m_virtualCamera, m_duration, m_targetMode, m_targetPlayerCar,
           m_targetOpponentCar, m_wheelPlayerCar, m_wheelOpponentCar);
}
DESCRIBE(RaceCameraShotOverride, Component) {
    FIELDS(m_targetPlayerCar, m_targetOpponentCar, m_wheelPlayerCar, m_wheelOpponentCar);
}
DESCRIBE_VALUE(RaceCameraShotGroup) { FIELDS(m_name, m_shots); }

RaceCameraShot::RaceCameraShot(const Ref<Animator>& timelinePlayer)
    : m_object(timelinePlayer->GetNode()), m_timelinePlayer(timelinePlayer) {
    const Ref<RaceCameraShotOverride> cars = m_object->Find<RaceCameraShotOverride>();
    if (!cars) return;
    m_targetPlayerCar = cars->m_targetPlayerCar;
    m_targetOpponentCar = cars->m_targetOpponentCar;
    m_wheelPlayerCar = cars->m_wheelPlayerCar;
    m_wheelOpponentCar = cars->m_wheelOpponentCar;
}

void RaceCameraShot::Play() const {
    if (m_object) m_object->SetActive(true);
    if (m_timelinePlayer) m_timelinePlayer->Play(m_timelinePlayer->State());
}

void RaceCameraShot::Stop() const {
    if (m_object) m_object->SetActive(false);
}

// A missing timeline and one whose length is still 0 both fall back to m_duration, so the answer
// may change once the timeline plays: ask after Play().
float RaceCameraShot::Duration() const {
    const float length = m_timelinePlayer ? m_timelinePlayer->Length() : 0;
    return length > 0 ? length : m_duration;
}

// Films have random numbers of their own, so that the same race is driven whatever is filmed.
void RaceCameraShotGroup::AddOneTo(std::vector<RaceCameraShot>& film) const {
    if (m_shots.empty()) return;
    film.push_back(m_shots[static_cast<size_t>(Random::Effects().Index(static_cast<int>(m_shots.size())))]);
}

void RaceCameraShotGroup::Stop() const {
    for (const RaceCameraShot& shot : m_shots) shot.Stop();
}

}  // namespace torvex::game

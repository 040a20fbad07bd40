/*
 * Resets a smash race's obstacles and reports which were hit. Everything is worked out afresh from
 * m_spawnedObstacleList and each obstacle's Smashed flag, so results must be read before
 * ResetProps clears the flags.
 */
#include "game/race/smash_obstacles.h"

#include <set>

#include "game/tracks/props.h"

namespace torvex::game {

DESCRIBE(RaceSmashObstacle, Component) { FIELDS(m_pointsValue, m_centreOffset, m_soundClipName); }
DESCRIBE(RaceSmashObstacleSpawner, Component) {}

void RaceSmashObstacle::Reset() {
    Smashed = false;
    if (const Ref<PhysicalProp> prop = Find<PhysicalProp>()) prop->ResetPos();
    if (const Ref<PropController> prop = Find<PropController>()) prop->ResetProp();
}

void RaceSmashObstacleSpawner::ResetProps() const {
    for (const Ref<RaceSmashObstacle>& obstacle : m_spawnedObstacleList) obstacle->Reset();
}

std::vector<int32_t> RaceSmashObstacleSpawner::GetSmashedObstacleIndexes() const {
    std::vector<int32_t> numbers;
    // The position in the list is the obstacle's number, so the list must keep its order after
    // placing. Hits on the first and fourth give 0 and 3.
    for (size_t i = 0; i < m_spawnedObstacleList.size(); ++i)
        if (m_spawnedObstacleList[i]->Smashed) numbers.push_back(static_cast<int32_t>(i));
    return numbers;
}

std::vector<int32_t> RaceSmashObstacleSpawner::GetObstaclePointValues() const {
    // Obstacles not hit count too: values 50, 10, 50 give 10, 50.
    std::set<int32_t> values;
    for (const Ref<RaceSmashObstacle>& obstacle : m_spawnedObstacleList)
        values.insert(obstacle->m_pointsValue);
    return {values.begin(), values.end()};
}

std::map<int32_t, int> RaceSmashObstacleSpawner::GetSmashedObstacleByValue() const {
    // A value without hits has no entry, rather than a zero.
    std::map<int32_t, int> counts;
    for (const Ref<RaceSmashObstacle>& obstacle : m_spawnedObstacleList)
        if (obstacle->Smashed) ++counts[obstacle->m_pointsValue];
    return counts;
}

}  // namespace torvex::game

// What is put on the road of a smash race. An obstacle's number is its place in the order of placing; the same seed
// gives the same numbers, and the backend keeps those that were hit.
#pragma once

#include "engine/engine.h"
#include "engine/uikit/screens/names.h"

namespace torvex::game {

class RaceSmashObstacle : public Component {
    REGISTERED(RaceSmashObstacle)
public:
    int32_t m_pointsValue = 0;
    Vector3 m_centreOffset{0};
    SoundClipNamesClass m_soundClipName = SoundClipNames::None;

    bool Smashed = false;  // in this race
    void Reset();
};

// Stands in a track's template. Each kind of spawner has its own way to place the obstacles.
class RaceSmashObstacleSpawner : public Component {
    REGISTERED(RaceSmashObstacleSpawner)
public:
    // The numbers, rising, are of obstacles that the player hit in earlier races of the event.
    virtual void SpawnProps(int32_t seed, const std::vector<int32_t>& alreadyHit) = 0;
    void ResetProps() const;

    const std::vector<Ref<RaceSmashObstacle>>& SpawnedSmashObstacles() const { return m_spawnedObstacleList; }
    const std::vector<int32_t>& AlreadySmashedObstacleIndexes() const {
        return m_alreadySmashedObstacleIndexes;
    }
    std::vector<int32_t> GetSmashedObstacleIndexes() const;    // rising
    std::vector<int32_t> GetObstaclePointValues() const;       // each once, rising
    std::map<int32_t, int> GetSmashedObstacleByValue() const;  // how many of each

protected:
    std::vector<Ref<RaceSmashObstacle>> m_spawnedObstacleList;
    std::vector<int32_t> m_alreadySmashedObstacleIndexes;
};

}  // namespace torvex::game

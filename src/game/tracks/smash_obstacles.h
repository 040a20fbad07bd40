// What is put on the road of a smash race. An obstacle's number is its place in the order of placing; the same seed
// gives the same numbers, and the backend keeps those that were hit.
#pragma once

#include "engine/engine.h"
#include "engine/object/template.h"
#include "engine/uikit/screens/names.h"

namespace torvex {
class ParticleSystem;
}

namespace torvex::game {

class PhysicalProp;
class PropController;

class RaceSmashObstacle : public Component {
    REGISTERED(RaceSmashObstacle)
public:
    NESTED_ENUM(LightPillarColour, int32_t, White, Red, Orange, Purple)

    void OnCreate() override;
    void OnDestroy() override;

    // A pillar of light stands on what the player hit in an earlier race, until it is hit again.
    void Refresh(bool hasPillar);
    void Reset();

    bool Smashed() const { return m_smashed; }  // in this race
    void SetSmashed(bool isSmashed);
    int32_t PointsValue() const { return m_pointsValue; }
    const Vector3& CentreOffset() const { return m_centreOffset; }
    SoundClipNames SoundClipName() const { return m_soundClipName.Value(); }

private:
    friend class RaceSmashObstacleSpawner;
    void SetupPillar(bool isShown);
    void RefreshLightPillar() const;

    int32_t m_pointsValue = 0;
    LightPillarColour m_lightPillarColour = LightPillarColour::White;
    Vector3 m_centreOffset{0};
    Ref<Node> m_pillarContainer;
    SoundClipNamesClass m_soundClipName = SoundClipNames::None;

    bool m_smashed = false;
    Ref<PhysicalProp> m_physicalProp;
    Ref<PropController> m_propController;
    Ref<Node> m_lightPillar;
};

// Stands in a track's template. Each kind of spawner has its own way to place the obstacles.
class RaceSmashObstacleSpawner : public Component {
    REGISTERED(RaceSmashObstacleSpawner)
public:
    // A valuable kind, and on how many places of each line or map it stands.
    struct SmashObstacleAmount {
        REGISTERED_VALUE(SmashObstacleAmount)
        Asset<Template> ObstaclePrefab;
        Asset<Template> ObstacleHiddenPrefab;  // as long as the player hasn't found it
        int32_t Amount = 0;
    };

    // The numbers, rising, are of obstacles that the player hit in earlier races of the event.
    virtual void SpawnProps(int32_t seed, const std::vector<int32_t>& alreadyHit) = 0;
    virtual Ref<Node> GetFirstObstacleTransform() const = 0;  // none without places
    void ResetProps() const;
    void OnDestroy() override;

    const std::vector<Ref<RaceSmashObstacle>>& SpawnedSmashObstacles() const { return m_spawnedObstacleList; }
    const std::vector<int32_t>& AlreadySmashedObstacleIndexes() const {
        return m_alreadySmashedObstacleIndexes;
    }
    std::vector<int32_t> GetSmashedObstacleIndexes() const;  // rising
    // Those of the highest value, and all others; both rise.
    void GetSplitValueSmashedObstacleIndexes(std::vector<int32_t>& low, std::vector<int32_t>& high) const;
    int32_t GetTopPointValue() const;                          // -1 without any kind
    std::vector<int32_t> GetObstaclePointValues() const;       // each once, rising
    std::map<int32_t, int> GetSmashedObstacleByValue() const;  // how many of each

protected:
    // The kind of the next place: valuable ones come first, in their order, then ordinary ones. Starts anew for each
    // line or map.
    class Dealer {
    public:
        explicit Dealer(const std::vector<SmashObstacleAmount>& kinds) : m_kinds(kinds) {}
        const SmashObstacleAmount* Next();  // none: an ordinary one

    private:
        const std::vector<SmashObstacleAmount>& m_kinds;
        size_t m_kind = 0;
        int32_t m_placed = 0;
    };
    void Place(const Asset<Template>& kind, const Ref<Node>& place, bool wasHit);

    std::vector<SmashObstacleAmount> m_highValueObstacles;
    Asset<Template> m_defaultObstaclePrefab, m_defaultObstacleHiddenPrefab;
    std::vector<Ref<RaceSmashObstacle>> m_spawnedObstacleList;
    std::vector<int32_t> m_alreadySmashedObstacleIndexes;

private:
    static int32_t PointsOf(const Asset<Template>& kind);
};

// One row of places for a line spawner.
class RaceSmashLineObstacleLocation : public Component {
    REGISTERED(RaceSmashLineObstacleLocation)
public:
    std::vector<Ref<Node>> m_obstacleLocations;
};

// Along a road: each line has its valuable things. What was not hit yet hides what it is.
class RaceSmashObstacleLineSpawner : public RaceSmashObstacleSpawner {
    REGISTERED(RaceSmashObstacleLineSpawner)
public:
    void SpawnProps(int32_t seed, const std::vector<int32_t>& alreadyHit) override;
    Ref<Node> GetFirstObstacleTransform() const override;

private:
    std::vector<Ref<RaceSmashLineObstacleLocation>> m_lineSpawnLocations;
};

// Marks a place for a map spawner.
class PrefabInstance : public Component {
    REGISTERED(PrefabInstance)
};

// All over an area.
class RaceSmashObstacleMapSpawner : public RaceSmashObstacleSpawner {
    REGISTERED(RaceSmashObstacleMapSpawner)
public:
    void SpawnProps(int32_t seed, const std::vector<int32_t>& alreadyHit) override;
    Ref<Node> GetFirstObstacleTransform() const override;
    void UpdateSpawnLocations();  // takes all marked places below it

private:
    std::vector<Ref<Node>> m_spawnLocations;
};

}  // namespace torvex::game

/*
 * Places the obstacles of a smash event from a seed, keeps the list of them, and reports which
 * were smashed and what they are worth. A spawner shuffles its places, lets a Dealer hand out the
 * high-value kinds first and the default after them, and calls Place for each. An obstacle's
 * number is its position in that order, so the seed, the lists of places and the order of the
 * random draws must agree wherever numbers are exchanged. Each obstacle looks after its own light
 * pillar and puts its prop back on a reset.
 */
#include "game/tracks/smash_obstacles.h"

#include <set>

#include "core/random.h"
#include "engine/object/template_instance.h"
#include "game/tracks/prop_controller.h"

namespace torvex::game {
namespace {

using Places = std::vector<Ref<Node>>;

// Every player's device must find the same order for a seed, for ever: the backend keeps numbers. So this draws from
// the whole list each time, though that favours some orders.
void Shuffle(Places& places, Random& random) {
    // Three places take two draws, each from all 3: nine equally likely outcomes for six orders,
    // hence the uneven odds. A list of one or none draws nothing and leaves the generator as it
    // was.
    const int count = static_cast<int>(places.size());
    for (int k = count; k >= 2; --k)
        std::swap(places[static_cast<size_t>(random.Index(count))], places[static_cast<size_t>(k - 1)]);
}

}  // namespace

DESCRIBE(RaceSmashObstacle, Component) {
    FIELDS(m_pointsValue, m_lightPillarColour, m_centreOffset, m_pillarContainer, m_soundClipName);
}
DESCRIBE_VALUE(RaceSmashObstacleSpawner::SmashObstacleAmount) {
    FIELDS(ObstaclePrefab, ObstacleHiddenPrefab, Amount);
}
DESCRIBE(RaceSmashObstacleSpawner, Component) {
    FIELDS(m_highValueObstacles, m_defaultObstaclePrefab, m_defaultObstacleHiddenPrefab);
}
DESCRIBE(RaceSmashLineObstacleLocation, Component) { FIELDS(m_obstacleLocations); }
DESCRIBE(RaceSmashObstacleLineSpawner, RaceSmashObstacleSpawner) { FIELDS(m_lineSpawnLocations); }
DESCRIBE(PrefabInstance, Component) {}
DESCRIBE(RaceSmashObstacleMapSpawner, RaceSmashObstacleSpawner) {
    FIELDS(m_spawnLocations);
    OPERATIONS(UpdateSpawnLocations);
}

// ---------------------------------------------------------------- one obstacle

void RaceSmashObstacle::OnCreate() {
    m_physicalProp = Find<PhysicalProp>();
    m_propController = Find<PropController>();
}

void RaceSmashObstacle::OnDestroy() {
    if (m_lightPillar) Destroy(m_lightPillar);
}

void RaceSmashObstacle::SetupPillar(bool isShown) {
    // Indexed by the value of m_lightPillarColour, so the order must match that type and a new
    // colour needs an entry here.
    constexpr const char* kPillars[] = {"SmashEventLightPillar_Master", "SmashEventLightPillar_VariantC",
                                        "SmashEventLightPillar_VariantA", "SmashEventLightPillar_VariantB"};
    // The old pillar goes first, so repeated calls never leave two. The member stays null when
    // none is wanted, which makes RefreshLightPillar do nothing.
    if (m_lightPillar) Destroy(std::exchange(m_lightPillar, nullptr));
    if (isShown && m_pillarContainer)
        m_lightPillar = TemplateUtils::InstantiateTemplate(kPillars[static_cast<size_t>(m_lightPillarColour)],
                                                           m_pillarContainer);
}

void RaceSmashObstacle::RefreshLightPillar() const {
    if (!m_lightPillar) return;
    m_lightPillar->SetActive(!m_smashed);
    const Ref<ParticleSystem> light = m_lightPillar->Find<ParticleSystem>();
    if (light) m_smashed ? light->Stop() : light->Play();
}

void RaceSmashObstacle::Refresh(bool hasPillar) {
    SetupPillar(hasPillar);
    RefreshLightPillar();
}

void RaceSmashObstacle::SetSmashed(bool isSmashed) {
    m_smashed = isSmashed;
    RefreshLightPillar();
}

// Relights a pillar that is there but never builds one; that takes Refresh.
void RaceSmashObstacle::Reset() {
    SetSmashed(false);
    if (m_physicalProp) m_physicalProp->ResetPos();
    if (m_propController) m_propController->ResetProp();
    RefreshLightPillar();
}

// ---------------------------------------------------------------- all of them

void RaceSmashObstacleSpawner::OnDestroy() {
    // An obstacle may already have been destroyed on its own, so each is checked.
    for (const Ref<RaceSmashObstacle>& obstacle : m_spawnedObstacleList)
        if (obstacle) Destroy(obstacle->GetNode());
    m_spawnedObstacleList.clear();
}

void RaceSmashObstacleSpawner::ResetProps() const {
    for (const Ref<RaceSmashObstacle>& obstacle : m_spawnedObstacleList) obstacle->Reset();
}

// With amounts 2 and 1 the calls return the first kind twice, the second once, then null from
// there on. Null tells the caller to use the default kind.
const RaceSmashObstacleSpawner::SmashObstacleAmount* RaceSmashObstacleSpawner::Dealer::Next() {
    if (m_kind == m_kinds.size()) return nullptr;
    const SmashObstacleAmount& kind = m_kinds[m_kind];
    if (++m_placed >= kind.Amount) {
        ++m_kind;
        m_placed = 0;
    }
    return &kind;
}

// Props remember where they were created, so it begins its life in its place.
void RaceSmashObstacleSpawner::Place(const Asset<Template>& kind, const Ref<Node>& place, bool wasHit) {
    const Shared<Template> source = kind.Get();
    const Ref<Node> node = source ? Instantiate(*source, place) : nullptr;
    const Ref<RaceSmashObstacle> obstacle = node ? node->Find<RaceSmashObstacle>() : nullptr;
    if (!obstacle) return;
    // Only obstacles whose number was in alreadyHit get a pillar.
    obstacle->Refresh(wasHit);
    // Leaves the place for the spawner's node without moving in the world.
    node->SetParent(GetNode(), KeepTransform::World);
    m_spawnedObstacleList.push_back(obstacle);
}

// Gives positions in m_spawnedObstacleList. They match the numbers counted in SpawnProps as long
// as each place has yielded an obstacle, and they come out ascending, as the line spawner needs
// them in alreadyHit.
std::vector<int32_t> RaceSmashObstacleSpawner::GetSmashedObstacleIndexes() const {
    std::vector<int32_t> numbers;
    for (size_t i = 0; i < m_spawnedObstacleList.size(); ++i)
        if (m_spawnedObstacleList[i]->Smashed()) numbers.push_back(static_cast<int32_t>(i));
    return numbers;
}

void RaceSmashObstacleSpawner::GetSplitValueSmashedObstacleIndexes(std::vector<int32_t>& low,
                                                                   std::vector<int32_t>& high) const {
    // Without high-value kinds the top is the default's value, so smashed default obstacles land
    // in high and not in low.
    const int32_t top = GetTopPointValue();
    low.clear();
    high.clear();
    for (const int32_t number : GetSmashedObstacleIndexes()) {
        const int32_t value = m_spawnedObstacleList[static_cast<size_t>(number)]->PointsValue();
        (value == top ? high : low).push_back(number);
    }
}

// Read from a copy that never wakes.
int32_t RaceSmashObstacleSpawner::PointsOf(const Asset<Template>& kind) {
    // Minus one stands for no kind, or a template without an obstacle. Each call builds and
    // destroys a whole copy, so it is costly to call often.
    if (!kind) return -1;
    const Ref<Node> shelf = Node::Make("Kind");
    shelf->SetActive(false);
    const Ref<Node> copy = Instantiate(*kind.Get(), shelf);
    const Ref<RaceSmashObstacle> obstacle = copy ? copy->Find<RaceSmashObstacle>() : nullptr;
    const int32_t points = obstacle ? obstacle->PointsValue() : -1;
    DestroyNow(shelf);
    return points;
}

int32_t RaceSmashObstacleSpawner::GetTopPointValue() const {
    int32_t top = -1;
    for (const SmashObstacleAmount& kind : m_highValueObstacles)
        top = std::max(top, PointsOf(kind.ObstaclePrefab));
    // The default's points count only when no high-value kind gives any.
    return top >= 0 ? top : PointsOf(m_defaultObstaclePrefab);
}

std::vector<int32_t> RaceSmashObstacleSpawner::GetObstaclePointValues() const {
    // The set sorts and drops repeats: a default of 10 with two kinds of 50 gives 10, 50.
    std::set<int32_t> values{PointsOf(m_defaultObstaclePrefab)};
    for (const SmashObstacleAmount& kind : m_highValueObstacles) values.insert(PointsOf(kind.ObstaclePrefab));
    values.erase(-1);
    return {values.begin(), values.end()};
}

std::map<int32_t, int> RaceSmashObstacleSpawner::GetSmashedObstacleByValue() const {
    std::map<int32_t, int> counts;
    for (const Ref<RaceSmashObstacle>& obstacle : m_spawnedObstacleList)
        if (obstacle->Smashed()) ++counts[obstacle->PointsValue()];
    return counts;
}

// ---------------------------------------------------------------- along a road

void RaceSmashObstacleLineSpawner::SpawnProps(int32_t seed, const std::vector<int32_t>& alreadyHit) {
    m_alreadySmashedObstacleIndexes = alreadyHit;
    // One generator serves all lines in turn, so adding a place to one line also changes the order
    // in the lines after it.
    Random random(static_cast<uint32_t>(seed));
    // Only moves forward, so alreadyHit must be ascending. With 2 and 5, numbers 2 and 5 match;
    // given as 5 and 2, the 2 would be missed.
    auto nextHit = alreadyHit.begin();
    int32_t number = 0;
    for (const Ref<RaceSmashLineObstacleLocation>& line : m_lineSpawnLocations) {
        if (!line) continue;
        Places places = line->m_obstacleLocations;
        Shuffle(places, random);
        // A new dealer for each line, so the amounts hold per line and not for the whole track.
        Dealer dealer(m_highValueObstacles);
        for (const Ref<Node>& place : places) {
            while (nextHit != alreadyHit.end() && *nextHit < number) ++nextHit;
            const bool wasHit = nextHit != alreadyHit.end() && *nextHit == number;
            const SmashObstacleAmount* kind = dealer.Next();
            if (kind)
                Place(wasHit ? kind->ObstaclePrefab : kind->ObstacleHiddenPrefab, place, wasHit);
            else
                Place(wasHit ? m_defaultObstaclePrefab : m_defaultObstacleHiddenPrefab, place, wasHit);
            // Counts on across lines: after a line of 3 places, the next begins at 3.
            ++number;
        }
    }
}

Ref<Node> RaceSmashObstacleLineSpawner::GetFirstObstacleTransform() const {
    if (m_lineSpawnLocations.empty() || !m_lineSpawnLocations[0]) return nullptr;
    const Places& places = m_lineSpawnLocations[0]->m_obstacleLocations;
    return places.empty() ? nullptr : places[0];
}

// ---------------------------------------------------------------- all over an area

void RaceSmashObstacleMapSpawner::SpawnProps(int32_t seed, const std::vector<int32_t>& alreadyHit) {
    m_alreadySmashedObstacleIndexes = alreadyHit;
    Random random(static_cast<uint32_t>(seed));
    // Shuffles a copy, so that the next call starts from the listed order and a seed gives the
    // same result again.
    Places places = m_spawnLocations;
    Shuffle(places, random);
    // One dealer for the whole area: with a single kind of amount 3 and 10 places, numbers 0 to 2
    // are of high value and 3 to 9 are default.
    Dealer dealer(m_highValueObstacles);
    // A set, so here the order of alreadyHit does not matter.
    const std::set<int32_t> hit(alreadyHit.begin(), alreadyHit.end());
    for (size_t number = 0; number < places.size(); ++number) {
        const SmashObstacleAmount* kind = dealer.Next();
        Place(kind ? kind->ObstaclePrefab : m_defaultObstaclePrefab, places[number],
              hit.contains(static_cast<int32_t>(number)));
    }
}

// The first place as listed, before any shuffle, so it does not depend on the seed.
Ref<Node> RaceSmashObstacleMapSpawner::GetFirstObstacleTransform() const {
    return m_spawnLocations.empty() ? nullptr : m_spawnLocations[0];
}

// The order found here feeds the shuffle, so a changed list gives the same seed another layout.
void RaceSmashObstacleMapSpawner::UpdateSpawnLocations() {
    m_spawnLocations.clear();
    for (const Ref<PrefabInstance>& place : GetNode()->FindAllInChildren<PrefabInstance>())
        m_spawnLocations.push_back(place->GetNode());
}

}  // namespace torvex::game

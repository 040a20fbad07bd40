/*
 * Fills the map's roads with avatars of club mates, rivals and bosses, and drives them to and fro
 * until they fade out. While active, WorldMapSocialNodeCollection counts down to the next spawn,
 * then picks a road and a person and creates a WorldMapSocialNode from the template. The node
 * moves itself and reports its user's id through OnFinish when it is done, upon which the
 * collection destroys it. The list of living nodes is what the limits are checked against, and it
 * holds each user once at most.
 */
#include "ui/map/map_avatars.h"

#include "core/events/game_event_codes.h"
#include "core/random.h"
#include "engine/object/template.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/animated_ui.h"
#include "engine/uikit/screens/screen_cameras.h"
#include "game/base/game.h"
#include "game/base/login_manager.h"
#include "game/clubs/club_manager.h"
#include "game/data/races/boss_database.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"
#include "ui/kit/profile.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

constexpr float kMaxStartT = 0.4f, kMinEndT = 0.6f;  // shares of the road between which he turns round
constexpr float kArrived = 0.98f, kChanceToTurnRound = 0.8f, kChanceToStartBackwards = 0.01f;

constexpr Key kBanterLocalizationKeys[] = {
    Key::SOCIAL_MAP_NODE_BANTER_1, Key::SOCIAL_MAP_NODE_BANTER_2, Key::SOCIAL_MAP_NODE_BANTER_3,
    Key::SOCIAL_MAP_NODE_BANTER_4, Key::SOCIAL_MAP_NODE_BANTER_5, Key::SOCIAL_MAP_NODE_BANTER_6,
    Key::SOCIAL_MAP_NODE_BANTER_7, Key::SOCIAL_MAP_NODE_BANTER_8, Key::SOCIAL_MAP_NODE_BANTER_9};

Random& Dice() { return Random::Effects(); }

}  // namespace

DESCRIBE(WorldMapSocialNode, Component) {
    FIELDS(m_canvasGroup, m_profileImage, m_bossImage, m_chatText, m_chatAnimator, m_fadeInTime,
           m_fadeOutTime, m_minSpeed, m_maxSpeed, m_minTimeBetweenChatTrigger);
    OPERATIONS(OnPressSocialNode);
}
DESCRIBE_VALUE(WorldMapSocialNodeCollection::MapRoadSplineContainer) {
    FIELDS(m_carClass, m_tier, m_splines);
}
DESCRIBE(WorldMapSocialNodeCollection, EventSubscriber) {
    FIELDS(m_spawnTimeInterval, m_initialSpawnAmount, m_maxSimultaneousNodes, m_maxNodesInASpline,
           m_maxSocialProfileNodes, m_itemTemplate, m_socialNodeSplines);
}

// ---------------------------------------------------------------- one avatar

void WorldMapSocialNode::RefreshData(Data data) {
    m_data = std::move(data);
    const bool isBoss = m_data.Type == ImageType::Boss;
    SetActive(m_bossImage, isBoss);
    SetActive(m_profileImage, !isBoss);
    if (m_data.Type == ImageType::Social)
        FetchPhoto();
    else
        LoadPicture(isBoss ? m_bossImage : m_profileImage, m_data.ProfileImageName, ScreenImageFlags::Map);
    // Starts at a random line of banter, so that avatars don't all begin with the same one.
    m_chatIndex = Dice().Index(std::size(kBanterLocalizationKeys));
    SetupRoam();
    // Puts him on his road at once instead of leaving him where the template stood until the first
    // active update.
    Place();
    // SetState fades in only what is below full alpha, so this has to come before he is made
    // active.
    if (m_canvasGroup) m_canvasGroup->SetAlpha(0);
}

// When it comes, he may be gone.
void WorldMapSocialNode::FetchPhoto() {
    if (!LoginManager::Exists()) return;
    LoginManager::Get()->FetchFacebookProfilePicture(m_data.ProfileImageName,
                                                     [node = Ref(this)](const Shared<Texture>& photo) {
                                                         if (!node || !photo || !node->m_profileImage) return;
                                                         node->m_profileImage->SetSprite(CutRound(photo));
                                                         node->m_profileImage->SetTint(Colour::kWhite);
                                                     });
}

// Picks a leg from the first 40 percent of the road to the last 40. On a road of 100 metres he
// starts between 0 and 40 and ends between 60 and 100, so the first leg is at least 20 metres
// long.
void WorldMapSocialNode::SetupRoam() {
    const float total = m_data.RoamPath->InWorld().Length();
    m_startDistance = Dice().Range(0, kMaxStartT) * total;
    m_endDistance = Dice().Range(kMinEndT, 1) * total;
    m_speed = Dice().Range(m_minSpeed, m_maxSpeed);
    // To drive backwards, both the ends and the sign of the speed must change; with only one of
    // them changed he would move away from his goal.
    if (Dice().Chance(kChanceToStartBackwards)) {
        std::swap(m_startDistance, m_endDistance);
        m_speed = -m_speed;
    }
    m_currentDistance = m_startDistance;
}

void WorldMapSocialNode::InvertPath() {
    const float total = m_data.RoamPath->InWorld().Length();
    // The new leg begins where he is now, so he doesn't jump when he turns.
    m_startDistance = m_currentDistance;
    // The speed still has its old sign here: a positive one means he came from the start of the
    // road, so the new end lies in the first 40 percent. The sign may be flipped only after this
    // choice.
    m_endDistance = (m_speed > 0 ? Dice().Range(0, kMaxStartT) : Dice().Range(kMinEndT, 1)) * total;
    m_speed = -m_speed;
}

void WorldMapSocialNode::Place() {
    const Spline& road = m_data.RoamPath->InWorld();
    // A long frame can carry the distance past either end of the road, hence the clamp. A road
    // without segments has no position to give.
    if (road.Segments() > 0)
        GetNode()->SetPosition(road.At(road.TF(std::clamp(m_currentDistance, 0.0f, road.Length()))).position);
}

void WorldMapSocialNode::OnUpdate() {
    if (!m_active || !m_data.RoamPath) return;
    m_currentDistance += m_speed * Clock::Step();
    Place();
    const float way = m_endDistance - m_startDistance;
    // The share of the leg behind him. On the way back both differences are negative, so it still
    // grows from 0 to 1: from 80 to 10, at 11 it is -69 / -70, about 0.986, and he has arrived. A
    // leg of no length counts as arrived and is never divided by.
    const bool hasArrived = way == 0 || (m_currentDistance - m_startDistance) / way > kArrived;
    // He keeps driving while he fades, but must not start a second fade or turn round.
    if (m_fadingOut || !hasArrived) return;
    if (way != 0 && Dice().Chance(kChanceToTurnRound)) return InvertPath();
    m_fadingOut = true;
    Start("Fade", Fade(1, 0, m_fadeOutTime, [this] { m_data.OnFinish(m_data.UserID); }));
}

Routine WorldMapSocialNode::Fade(float from, float to, float seconds, std::function<void()> callback) {
    // Without a canvas group, or with no time to fill, the loop is skipped and the callback still
    // runs, so a leaving avatar is reported either way.
    for (float elapsed = 0; m_canvasGroup && elapsed < seconds; elapsed += Clock::Step()) {
        m_canvasGroup->SetAlpha(Lerp(from, to, Clamp01(elapsed / seconds)));
        co_await NextFrame();
    }
    // The last step in the loop usually falls short of the final value.
    if (m_canvasGroup) m_canvasGroup->SetAlpha(to);
    // For a leaving avatar the callback destroys this node, so nothing may touch the members after
    // it.
    if (callback) callback();
}

// Whoever is leaving when the map closes is gone.
void WorldMapSocialNode::SetState(bool isActive) {
    if (isActive == m_active) return;
    m_active = isActive;
    if (isActive && m_canvasGroup && m_canvasGroup->Alpha() < 1) Start("Fade", Fade(0, 1, m_fadeInTime));
    if (!isActive && m_fadingOut) m_data.OnFinish(m_data.UserID);
}

void WorldMapSocialNode::OnPressSocialNode() {
    if (Clock::RealTime() <= m_lastChatTrigger + m_minTimeBetweenChatTrigger) return;
    m_lastChatTrigger = Clock::RealTime();
    // Moves on by one and wraps from the last text to the first, so two taps in a row never show
    // the same line.
    m_chatIndex = (m_chatIndex + 1) % static_cast<int>(std::size(kBanterLocalizationKeys));
    SetText(m_chatText, Localise(kBanterLocalizationKeys[m_chatIndex]));
    if (m_chatAnimator) m_chatAnimator->SetTrigger("TriggerChat");
    if (const Ref<Canvas> canvas = Find<Canvas>()) canvas->m_order = 1;  // over the signs, to be read
}

// ---------------------------------------------------------------- all of them

void WorldMapSocialNodeCollection::Subscribe() {
    using enum GameEventCode;
    // An empty list is the sign for GetRandomUserDataFromBoss to build it anew from the current
    // tiers.
    for (const GameEventCode code : {UserTier_TierAdded, UserTier_TierChanged, UserTier_TiersChanged})
        SubscribeTo(code, [this] { m_bossProfileData.clear(); });
}

void WorldMapSocialNodeCollection::OnDestroy() {
    // The member is emptied before the first node is destroyed, so no search through it can meet
    // one that is going. References that are already gone are skipped.
    for (const Ref<WorldMapSocialNode>& node : std::exchange(m_instantiatedItems, {}))
        if (node) Destroy(node->GetNode());
    EventSubscriber::OnDestroy();
}

void WorldMapSocialNodeCollection::SetState(bool isActive) {
    if (isActive == m_active) return;
    m_active = isActive;
    // Goes over a copy, because an avatar who was fading out reports himself finished here and is
    // erased from the member list during the loop.
    for (const Ref<WorldMapSocialNode>& node : std::vector(m_instantiatedItems)) node->SetState(isActive);
}

void WorldMapSocialNodeCollection::OnUpdate() {
    if (!m_active) return;
    // The countdown starts at zero, so the first active update spawns at once. Time spent inactive
    // doesn't count.
    if (m_nextSpawnTime <= 0) CheckForAvailableSpawn();
    m_nextSpawnTime -= Clock::Step();
}

void WorldMapSocialNodeCollection::CheckForAvailableSpawn() {
    m_nextSpawnTime = m_spawnTimeInterval;
    const int around = static_cast<int>(m_instantiatedItems.size()), room = m_maxSimultaneousNodes - around;
    // An empty map gets the initial amount, a populated one a single newcomer, and neither exceeds
    // the room left. With the defaults that is 3 tries for nobody, 1 for five avatars and none for
    // twenty. A try that finds no road or no person is not repeated until the next interval.
    for (int i = std::min(room, around == 0 ? m_initialSpawnAmount : 1); i > 0; --i)
        if (const Ref<SplinePath> road = GetRandomRoadPath()) {
            // The sources are asked in order of preference: a rival comes only if no club mate
            // can, and a boss only if neither can.
            std::optional<UserData> user = GetRandomUserDataFromClub();
            if (!user) user = GetRandomUserDataFromPvG();
            if (!user) user = GetRandomUserDataFromBoss();
            if (user) Spawn(road, *user);
        }
}

// The first ones drive where the selected car does.
Ref<SplinePath> WorldMapSocialNodeCollection::GetRandomRoadPath() const {
    struct Road {
        Ref<SplinePath> path;
        bool isOfSelectedCar;
    };
    // The selected car matters only while nobody is on the map. After that the pointer is null and
    // no road is preferred.
    const Shared<CarData> car =
        m_instantiatedItems.empty() ? Game::UserCarManager()->SelectedUserCarData() : nullptr;
    std::vector<Road> roads;
    for (const MapRoadSplineContainer& tier : m_socialNodeSplines)
        if (Game::UserTierManager()->IsUserTierUnlocked(tier.m_carClass, tier.m_tier))
            for (const Ref<SplinePath>& road : tier.m_splines)
                roads.push_back(
                    {road, car && car->ContainsCarClass(tier.m_carClass) && car->Tier == tier.m_tier});
    Dice().Shuffle(roads);
    // True sorts before false, so the selected car's roads come first. The sort must be stable to
    // keep the shuffled order within both groups.
    std::ranges::stable_sort(roads, std::greater(), &Road::isOfSelectedCar);
    // Takes the first road that isn't full. Null means that all open roads are full or that there
    // are none.
    for (const Road& road : roads)
        if (std::ranges::count_if(m_instantiatedItems, [&](const Ref<WorldMapSocialNode>& node) {
                return node->GetData().RoamPath == road.path;
            }) < m_maxNodesInASpline)
            return road.path;
    return nullptr;
}

void WorldMapSocialNodeCollection::BuildBossData() {
    const UserTierManager& tiers = *Game::UserTierManager();
    const auto add = [this](const Shared<BossData>& boss) {
        if (boss)
            m_bossProfileData.push_back({boss->ID, boss->ProfileName, WorldMapSocialNode::ImageType::Boss});
    };
    constexpr int32_t kBossesOfATier = 5;
    for (int32_t tier = 1; tier <= tiers.CurrentCampaignTier(); ++tier) {
        const Shared<UserTier> progress = tiers.GetUserTier(CarClass::Road, tier);
        // The bosses beaten plus the one who is next: no wins give 1, three give 4, and five wins
        // still give 5. A tier without progress counts as no wins.
        const int32_t met = std::clamp((progress ? progress->bossRacesWon : 0) + 1, 1, kBossesOfATier);
        for (int32_t index = 1; index <= met; ++index) add(BossDatabase::Get(CarClass::Road, tier, index));
    }
    // These classes add one boss each, looked up under tier 0 although tier 1 decides whether he
    // is open.
    for (const CarClass carClass : {CarClass::OffRoad, CarClass::Italy})
        if (tiers.IsUserTierUnlocked(carClass, 1)) add(BossDatabase::Get(carClass, 0, 1));
}

std::optional<WorldMapSocialNodeCollection::UserData>
WorldMapSocialNodeCollection::GetRandomUserDataFromClub() const {
    const auto& club = Game::ClubManager()->UserClub();
    if (!club) return std::nullopt;
    const auto members = club->ClubMembersList();
    std::vector<Shared<ClubMember>> mates(members.begin(), members.end());
    Dice().Shuffle(mates);
    // The first suitable mate after the shuffle is a random choice among the suitable ones. A mate
    // without a social id has no photograph to ask for.
    for (const Shared<ClubMember>& mate : mates)
        if (!OrEmpty(mate->socialId).empty() && MayCome(mate->vantorId))
            return UserData{mate->vantorId, *mate->socialId, WorldMapSocialNode::ImageType::Social};
    return std::nullopt;
}

std::optional<WorldMapSocialNodeCollection::UserData> WorldMapSocialNodeCollection::GetRandomUserDataFromPvG()
    const {
    const PVGEventManager& duels = *Game::PVGEventManager();
    // The events are tried in their given order. The next one is looked at only if this one isn't
    // joined or has nobody who may come.
    for (const Shared<EventBase>& event : duels.AllEvents()) {
        if (!duels.IsRegisteredForEvent(event)) continue;
        const auto leaderboard = duels.LeaderboardForEvent(event.As<PvGEvent>());
        std::vector<Shared<PvGLeaderboardEntry>> entries(leaderboard.begin(), leaderboard.end());
        Dice().Shuffle(entries);
        for (const Shared<PvGLeaderboardEntry>& entry : entries)
            if (!entry->socialId.value_or("").empty() && MayCome(entry->vantorId))
                return UserData{entry->vantorId, *entry->socialId, WorldMapSocialNode::ImageType::Social};
    }
    return std::nullopt;
}

std::optional<WorldMapSocialNodeCollection::UserData>
WorldMapSocialNodeCollection::GetRandomUserDataFromBoss() {
    if (m_bossProfileData.empty()) BuildBossData();
    // Shuffles the stored list itself, whose order means nothing, and so the method can't be
    // const.
    Dice().Shuffle(m_bossProfileData);
    const auto boss =
        std::ranges::find_if(m_bossProfileData, [this](const UserData& one) { return MayCome(one.ID); });
    return boss == m_bossProfileData.end() ? std::nullopt : std::optional(*boss);
}

bool WorldMapSocialNodeCollection::MayCome(const Guid& id) const {
    const auto player = Game::UserProfileManager()->UserProfile();
    // Without a loaded profile only the avatars already present can rule somebody out.
    if (player && player->vantorId == id) return false;
    return std::ranges::none_of(m_instantiatedItems, [&](const Ref<WorldMapSocialNode>& node) {
        return node->GetData().UserID == id;
    });
}

void WorldMapSocialNodeCollection::Spawn(const Ref<SplinePath>& road, const UserData& user) {
    using ImageType = WorldMapSocialNode::ImageType;
    const auto isSocial = [](const Ref<WorldMapSocialNode>& node) {
        return node->GetData().Type == ImageType::Social;
    };
    // Photographs have a limit of their own. When it is reached, a social user is turned away and
    // this try ends without a boss in his stead.
    if (!user.ID.IsValid() || user.ProfileImageName.empty() ||
        (user.Type == ImageType::Social &&
         std::ranges::count_if(m_instantiatedItems, isSocial) >= m_maxSocialProfileNodes))
        return;
    const auto node = InstantiateAs<WorldMapSocialNode>(m_itemTemplate, GetNode());
    if (!node) return;
    node->GetNode()->SetRotation(AngleAxis(m_visualRotationAroundX, kRight));
    if (const Ref<Canvas> canvas = node->Find<Canvas>(); canvas && ScreenCameras::Exists())
        canvas->m_worldCamera = ScreenCameras::Get()->WorldSpaceCamera();
    // He joins the list before he gets his data, so that OnNodeFinished can find him whenever he
    // reports.
    m_instantiatedItems.push_back(node);
    node->RefreshData(
        {user.ID, road, user.ProfileImageName, user.Type, [this](const Guid& id) { OnNodeFinished(id); }});
    // Comes last, since the fade-in needs the zero alpha from RefreshData. If the collection is
    // inactive he stays invisible until it wakes.
    node->SetState(m_active);
}

// The id refers to the leaving node's own data, so it is not read once the node is destroyed. An
// id that isn't in the list is ignored.
void WorldMapSocialNodeCollection::OnNodeFinished(const Guid& id) {
    const auto node = std::ranges::find_if(
        m_instantiatedItems, [&](const Ref<WorldMapSocialNode>& one) { return one->GetData().UserID == id; });
    if (node == m_instantiatedItems.end()) return;
    Destroy((*node)->GetNode());
    m_instantiatedItems.erase(node);
}

}  // namespace torvex::game

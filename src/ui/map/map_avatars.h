// Other players and bosses who drive along the map's roads while it is idle, and have a word for whoever taps them.
#pragma once

#include "engine/object/event_subscriber.h"
#include "engine/object/spline_path.h"
#include "engine/uikit/group.h"
#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/data/enums.h"

namespace torvex {
class VantorAnimatedUI;
}

namespace torvex::game {

// One of them, on one road until he leaves.
class WorldMapSocialNode : public Component {
    REGISTERED(WorldMapSocialNode)
public:
    NESTED_ENUM(ImageType, int32_t, Default, Social, Boss)  // Social: a photograph, by the person's id

    struct Data {
        Guid UserID{};
        Ref<SplinePath> RoamPath{};
        std::string ProfileImageName{};
        ImageType Type = ImageType::Default;
        std::function<void(const Guid&)> OnFinish{};  // once he has faded; whoever made him removes him
    };
    void RefreshData(Data data);
    const Data& GetData() const { return m_data; }
    void SetState(bool isActive);  // inactive ones stand still
    void OnPressSocialNode();

    void OnUpdate() override;

private:
    void SetupRoam();
    void InvertPath();
    void Place();
    void FetchPhoto();
    Routine Fade(float from, float to, float seconds, std::function<void()> callback = {});

    Ref<CanvasGroup> m_canvasGroup;
    Ref<Image> m_profileImage, m_bossImage;
    Ref<Label> m_chatText;
    Ref<VantorAnimatedUI> m_chatAnimator;
    float m_fadeInTime = 1, m_fadeOutTime = 0.5f;  // seconds
    float m_minSpeed = 1, m_maxSpeed = 2;          // metres a second
    float m_minTimeBetweenChatTrigger = 0.5f;      // seconds

    Data m_data;
    float m_speed = 0;                                                    // negative on the way back
    float m_startDistance = 0, m_endDistance = 0, m_currentDistance = 0;  // metres along the road
    bool m_active = false, m_fadingOut = false;
    double m_lastChatTrigger = -1e9;  // real time
    int m_chatIndex = 0;
};

class WorldMapSocialNodeCollection : public EventSubscriber {
    REGISTERED(WorldMapSocialNodeCollection)
public:
    // The roads of a tier. They fill once it is open.
    struct MapRoadSplineContainer {
        REGISTERED_VALUE(MapRoadSplineContainer)
        CarClass m_carClass = CarClass::Road;
        int32_t m_tier = 0;
        std::vector<Ref<SplinePath>> m_splines;
    };

    void SetState(bool isActive);
    void CheckForAvailableSpawn();
    void SetVisualRotationAroundX(float degrees) { m_visualRotationAroundX = degrees; }
    const std::vector<Ref<WorldMapSocialNode>>& Nodes() const { return m_instantiatedItems; }

    void OnUpdate() override;
    void OnDestroy() override;

protected:
    void Subscribe() override;

private:
    struct UserData {
        Guid ID{};
        std::string ProfileImageName{};
        WorldMapSocialNode::ImageType Type = WorldMapSocialNode::ImageType::Default;
    };
    void BuildBossData();
    Ref<SplinePath> GetRandomRoadPath() const;
    std::optional<UserData> GetRandomUserDataFromClub() const;  // a club mate
    std::optional<UserData> GetRandomUserDataFromPvG() const;   // a rival from a leaderboard
    std::optional<UserData> GetRandomUserDataFromBoss();
    bool MayCome(const Guid& id) const;  // neither the player nor anybody who is there already
    void Spawn(const Ref<SplinePath>& road, const UserData& user);
    void OnNodeFinished(const Guid& id);

    float m_spawnTimeInterval = 30;  // seconds
    int m_initialSpawnAmount = 3, m_maxSimultaneousNodes = 20, m_maxNodesInASpline = 3,
        m_maxSocialProfileNodes = 10;
    std::string m_itemTemplate = "MapAvatar";
    std::vector<MapRoadSplineContainer> m_socialNodeSplines;
    float m_visualRotationAroundX = 55;  // degrees

    std::vector<UserData> m_bossProfileData;  // whom the player has met
    std::vector<Ref<WorldMapSocialNode>> m_instantiatedItems;
    bool m_active = false;
    float m_nextSpawnTime = 0;  // seconds
};

}  // namespace torvex::game

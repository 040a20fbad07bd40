// Tags for the car that has to be beaten: one floats over it, the other one stands at the edge of the screen while it is
// close behind the player and out of his view. Both move after the cameras.
#pragma once

#include "core/motion.h"
#include "engine/render/camera.h"
#include "engine/uikit/group.h"
#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/cars/car_controller.h"

namespace torvex::game {

class HUDCarMarker : public Component {
    REGISTERED(HUDCarMarker)
public:
    NESTED_ENUM(HUDCarMarkerType, int32_t, None = -1, Boss, Player, Opponent)

    // For a new race. The car is found once the race has one. The picture: a boss's sprite, or a player's social id.
    virtual void Setup(HUDCarMarkerType type, const std::string& picture, const std::string& name);
    void SetVisible(bool isVisible) { m_visible = isVisible; }
    bool IsInView() const;  // its middle half

    void OnEnable() override;
    void OnDisable() override;

    // How much larger than at a distance of 30 m or so. Far cars keep a tag that can be read.
    float SizeFactor(float squaredDistance) const;
    float Opacity(float distance, float carOpacity) const;

protected:
    virtual void UpdateMarkerPosition(const Camera& camera);
    virtual void UpdateMarkerOpponentDistance();
    virtual void UpdateMarkerOpacity();
    virtual float CarOpacity() const { return m_opponentCar->MarkerOpacity; }

    Ref<Label> m_nameLabel, m_distanceLabel;
    Ref<Image> m_defaultImageSlot;
    Asset<Sprite> m_defaultOpponentSprite, m_defaultPlayerOpponentSprite;
    float m_markerDistanceBlendMin = 5, m_markerDistanceBlendMax = 7;  // metres in which it fades in
    float m_targetOffsetY = 1.5f;                                      // metres over the roof, times its size
    float m_scaleMinScaler = 0.65f, m_scaleMaxScaler = 4.25f;
    float m_scaleMinDistance = 5, m_scaleMaxDistance = 95;  // metres

    Ref<CarController> m_opponentCar;
    float m_previousDistance = -1;  // metres between the cars, as shown
    bool m_visible = true;

private:
    static void FollowCars();
    void ShowPicture(HUDCarMarkerType type);

    std::string m_picture;
    float m_roof = 0;  // metres over the car's place
    bool m_isBeforeCamera = false;
    float m_previousOpacity = -1;
};

// A place in the race over a car.
class HUDOpponentPositionMarker : public HUDCarMarker {
    REGISTERED(HUDOpponentPositionMarker)
public:
    void Setup(const Ref<CarController>& car, int position);

protected:
    void UpdateMarkerOpponentDistance() override {}
    float CarOpacity() const override { return 1; }

private:
    using HUDCarMarker::Setup;
    Ref<Label> m_positionText;
};

class OpponentBehindIndicator : public HUDCarMarker {
    REGISTERED(OpponentBehindIndicator)
public:
    void OnCreate() override;
    void Setup(HUDCarMarkerType type, const std::string& picture, const std::string& name) override;
    void SetOpposingCarMarker(Ref<HUDCarMarker> marker) { m_opposingCarMarker = std::move(marker); }

    // Where it stands for a rival who lies away from the player by a vector as the camera sees it: x to the right, z
    // forward. Units of the canvas from the middle of its lower edge.
    struct Place {
        Vector2 position{0};
        bool isOnBottomEdge = true;
    };
    Place PlaceFor(const Vector3& away, const Vector2& canvas, float size) const;

protected:
    void UpdateMarkerPosition(const Camera& camera) override;
    void UpdateMarkerOpponentDistance() override {}
    void UpdateMarkerOpacity() override {}

private:
    bool IsCloseBehind() const;
    void MoveTo(const Place& place);

    Ref<Node> m_root, m_arrow;
    float m_opponentNearThreshold = 4, m_opponentFarThreshold = 50;  // metres
    float m_opponentRaceDistanceLeadThreshold = 1;  // metres that the player leads by at least
    float m_topClampRatio = 0.7f;                   // of the screen's height, on a side edge

    Ref<HUDCarMarker> m_opposingCarMarker;
    Averager<Vector2> m_averageAnchoredPosition;
    int m_samples = 0;  // since it appeared or changed the edge
    float m_baseY = 0;  // height over the lower edge
    bool m_onHorizontalEdge = false;
};

}  // namespace torvex::game

// Tags for the car that has to be beaten: one floats over it, the other one stands at the edge of the screen while it is
// close behind the player and out of his view. Both move after the cameras.
#pragma once

#include "core/motion.h"
#include "engine/render/camera.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/group.h"
#include "engine/uikit/label.h"
#include "engine/uikit/widgets/screen_image_loader.h"
#include "game/cars/car_controller.h"

namespace torvex::game {

// A canvas in the world that floats over a car and faces the camera.
class FloatingMarker : public Component {
    REGISTERED(FloatingMarker)
public:
    void OnEnable() override;
    void OnDisable() override;
    void SetVisible(bool isVisible) { m_visible = isVisible; }

    // How much larger than its template it is. Far cars keep a tag that can be read.
    float SizeFactor(float squaredDistance) const;
    bool IsInView(const Camera& camera) const;  // its middle half

protected:
    void Follow(const Ref<CarController>& car);  // from now on, at its own size
    virtual void UpdateMarker(const Camera& camera) = 0;
    virtual void UpdateMarkerPosition(const Camera& camera);
    void ShowOpacity(float opacity);
    bool MayBeSeen() const;

    Ref<CanvasGroup> m_canvasGroup;
    float m_targetOffsetY = 1.5f;  // metres over the roof, times its size
    float m_scaleMinScaler = 0.65f, m_scaleMaxScaler = 4.25f;
    float m_scaleMinDistance = 5, m_scaleMaxDistance = 95;  // metres

    Ref<CarController> m_opponentCar;
    Ref<Canvas> m_canvas;
    Vector3 m_canvasScale{1};  // as its template has it
    bool m_visible = true;

private:
    static void UpdateAll();
    void UpdateLayer(bool isBeforeStart);

    float m_roof = 0;  // metres over the car's place
    float m_previousOpacity = -1;
};

class HUDCarMarker : public FloatingMarker {
    REGISTERED(HUDCarMarker)
public:
    NESTED_ENUM(HUDCarMarkerType, int32_t, None = -1, Boss, Player, Opponent)

    // For a new race. The car is found once the race has one. The picture: a boss's sprite, or a player's social id.
    virtual void Setup(HUDCarMarkerType type, const std::string& picture, const std::string& name);
    float Opacity(float distance, float carOpacity) const;

    Ref<Rectangle> ButtonsOnLeft, ButtonsOnRight;  // under the thumbs; the tag stays between them

protected:
    void UpdateMarker(const Camera& camera) override;
    void UpdateMarkerPosition(const Camera& camera) override;
    virtual void UpdateMarkerOpponentDistance();
    virtual void UpdateMarkerOpacity();

    Ref<Label> m_distanceLabel;
    float m_previousDistance = -1;  // metres between the cars, as shown

private:
    static constexpr float kFarAway = 150;  // metres between the cars
    void KeepBetweenButtons(const Camera& camera);
    void ShowFarAway(bool isFar);
    void ShowBoss(const std::string& picture);
    void ShowDefaultPicture(const Asset<Sprite>& picture);
    void FetchProfilePicture();
    void ShowProfilePicture(const Shared<Texture>& photo);

    Ref<Rectangle> m_plate;
    Ref<Node> m_nameRoot;
    Ref<Label> m_nameLabel;
    Ref<Image> m_defaultImageSlot, m_facebookImageSlot;  // a drawing, or a player's photo in its place
    Asset<Sprite> m_defaultOpponentSprite, m_defaultPlayerOpponentSprite;
    float m_markerDistanceBlendMin = 5, m_markerDistanceBlendMax = 7;  // metres in which it fades in

    float m_shareInPicture = 1;                       // 0 when the car has left the picture at its side
    Ref<ScreenImageLoader> m_defaultImageSlotLoader;  // from the first boss on
    std::string m_socialId;                           // whose photo it waits for
};

// A place in the race over a car.
class HUDOpponentPositionMarker : public FloatingMarker {
    REGISTERED(HUDOpponentPositionMarker)
public:
    void Setup(const Ref<CarController>& car, int position);

protected:
    void UpdateMarker(const Camera& camera) override;

private:
    Ref<Label> m_positionText;
};

// Its canvas is a part of the race display.
class OpponentBehindIndicator : public HUDCarMarker {
    REGISTERED(OpponentBehindIndicator)
public:
    void OnCreate() override;
    void Setup(HUDCarMarkerType type, const std::string& picture, const std::string& name) override;

    Ref<HUDCarMarker> OpposingCarMarker;  // the tag over the same car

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
    bool IsCloseBehind(const Camera& camera) const;
    void MoveTo(const Place& place);
    void ResetAverage();

    Ref<Node> m_root, m_arrow;
    float m_opponentNearThreshold = 4, m_opponentFarThreshold = 50;  // metres
    float m_opponentRaceDistanceLeadThreshold = 1;  // metres that the player leads by at least
    float m_topClampRatio = 0.7f;                   // of the screen's height, on a side edge

    Ref<Rectangle> m_rectTransform, m_canvasRectTransform;  // its own, and the display's
    Averager<Vector2> m_averageAnchoredPosition;
    bool m_hasUsableAverageAnchoredPosition = false;
    float m_baseY = 0;  // height over the lower edge
    bool m_onHorizontalEdge = false;
};

}  // namespace torvex::game

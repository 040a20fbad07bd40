// Taking a picture with the game's name on it, and sharing it: in the garage, or on the player's own floor.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/screens/screen_base.h"

namespace torvex {
class Camera;
struct Touch;
}  // namespace torvex

namespace torvex::game {

class ArCameraManager;
class CarController;

class PhotoScreenBase : public VantorScreenBase {
    REGISTERED(PhotoScreenBase)
public:
    std::string PicturePath() const;  // each picture replaces the last

    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;

    void OnScreenshot() { Start("Screenshot", TakeScreenshot()); }
    void DismissScreenshot() { SetState(State::Ready); }
    void ShareScreenshot();

protected:
    enum class State : uint8_t { Ready, Capturing, Previewing };
    virtual void SetState(State state);

    State m_state = State::Ready;

private:
    Routine TakeScreenshot();

    std::string m_screenshotFilename;
    std::vector<Ref<Node>> m_controls;  // shown while it is ready
    Ref<Node> m_screenshotLogo, m_screenshotPreview;
    Ref<Image> m_screenshotTexture;
};

// The player picks one of the garage's staged shots.
class HubPhotoScreen : public PhotoScreenBase {
    REGISTERED(HubPhotoScreen)
public:
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;
    void OnPrevPhotoSetupPressed() { LeaveSetup(Direction::Left); }
    void OnNextPhotoSetupPressed() { LeaveSetup(Direction::Right); }
    void ChangePhotoSetup();  // while the transition covers the garage

private:
    enum class Direction : uint8_t { Left, Right };
    void SetState(State state) override;
    void LeaveSetup(Direction direction);

    Direction m_nextSetupDirection = Direction::Right;
};

// A tap parks the selected car on a floor that the device's camera sees; a drag turns it and a pinch scales it.
class ARViewerScreen : public PhotoScreenBase {
    REGISTERED(ARViewerScreen)
public:
    static constexpr float kDefaultScale = 0.1f;

    Ref<CarController> PlacedCar() const { return m_carPlaced ? m_car : nullptr; }

    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnDestroy() override;
    void OnUpdate() override;

private:
    void SetState(State state) override;
    Routine EnterRoom();
    void CreateHeroCar();
    void LeaveRoom();
    void FollowFinger(const Touch& touch);
    void PlaceCar(const Vector2& pixel);
    void SetCarScale(float scale);

    Ref<Node> m_blocker, m_scanRoom, m_placeObject, m_screenshotPrompt;
    float m_dragGain = 1;  // degrees for a pixel
    float m_minScale = 0.01f, m_maxScale = 20;

    Ref<ArCameraManager> m_room;
    Ref<Camera> m_mainCamera;  // off while this is open
    Ref<CarController> m_car;
    bool m_carPlaced = false, m_isDragging = false;
    float m_touchTime = 0;  // seconds that the single finger has been down
    float m_currentScale = kDefaultScale;
};

}  // namespace torvex::game

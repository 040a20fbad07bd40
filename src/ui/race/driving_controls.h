// What the thumbs press in a race. The car reads its steering from the corners of the screen itself; the buttons here
// send single commands and show how things stand.
#pragma once

#include "engine/animation/animator.h"
#include "engine/uikit/image.h"
#include "engine/uikit/pointer.h"

namespace torvex::game {

// A ring that charges. Full, a tap boosts the car.
class BoostButton : public Component {
    REGISTERED(BoostButton)
public:
    void OnEnable() override;
    void UpdateBoost(float charge);  // 0 to 1, in each frame of the race
    void OnBoostClicked();

private:
    void PlayIntro();
    void Trigger(const char* name);

    Ref<Animator> m_animator;
    Ref<Image> m_boostFill1, m_boostFill2;
    float m_fillAmount = 0;
    bool m_fillingUp = true;
    bool m_empty = false;  // ran out, and hasn't been announced as full again
};

// Shows that the car is steered to its side. The left one also answers the drifting lesson.
class SteeringButton : public Component, public PressTarget {
    REGISTERED(SteeringButton)
public:
    void OnEnable() override { ShowPressed(false); }
    void OnUpdate() override;
    void OnPointerDown(const PointerEvent& event) override;
    void DisableInput(float seconds);  // of real time

private:
    bool IsSteered() const;
    bool ConfirmLesson();  // false when none waits for it
    void ShowPressed(bool isPressed);
    Routine EnableInputLater(float seconds);

    bool m_isLeft = false;
    Ref<Node> m_steerUp, m_steerDown;  // its looks; one of them is active
    bool m_inputEnabled = true;
    bool m_broadcastFTUEEvent = false;  // it has answered the lesson
};

// For developers. It only knows whether it is held; there is one at most.
class BrakeButton : public Component {
    REGISTERED(BrakeButton)
public:
    static const Ref<BrakeButton>& Instance() { return g_instance; }
    static bool Exists() { return static_cast<bool>(g_instance); }
    bool ButtonPressed() const { return m_buttonPressed; }

    void OnCreate() override;
    void OnPointerDown() { m_buttonPressed = true; }
    void OnPointerUp() { m_buttonPressed = false; }

private:
    static inline Ref<BrakeButton> g_instance;
    bool m_buttonPressed = false;
};

// As long as it is held, the player sees what is behind him.
class CameraLookBackButton : public Component, public PressTarget {
    REGISTERED(CameraLookBackButton)
public:
    void OnPointerDown(const PointerEvent&) override { OnLookBackPressDown(); }
    void OnPointerUp(const PointerEvent&) override { OnLookBackPressUp(); }
    void OnDisable() override { OnLookBackPressUp(); }

    void OnLookBackPressDown();
    void OnLookBackPressUp();
};

// Each tap shows the race from the next place.
class ChangeCameraButton : public Component {
    REGISTERED(ChangeCameraButton)
public:
    void OnCameraChangeClicked();
};

}  // namespace torvex::game

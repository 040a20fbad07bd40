// What the thumbs press in a race. The car reads its steering from the corners of the screen itself; the buttons here
// send single commands and show how things stand.
#pragma once

#include "engine/animation/animator.h"
#include "engine/uikit/image.h"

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

// Shows that the car is steered to its side.
class SteeringButton : public Component {
    REGISTERED(SteeringButton)
public:
    void OnEnable() override { ShowPressed(false); }
    void OnUpdate() override;
    void DisableInput(float seconds);  // of real time

private:
    bool IsSteered() const;
    void ShowPressed(bool isPressed);
    Routine EnableInputLater(float seconds);

    bool m_isLeft = false;
    Ref<Node> m_steerUp, m_steerDown;  // its looks; one of them is active
    bool m_inputEnabled = true;
};

}  // namespace torvex::game

// Three, two, one, go: in the middle of the sky, over the cars on the grid.
#pragma once

#include "engine/animation/animator.h"
#include "engine/uikit/image.h"

namespace torvex::game {

class RaceCountdown : public Component {
    REGISTERED(RaceCountdown)
public:
    void OnUpdate() override;

private:
    void Show(const std::string& picture);

    Ref<Image> m_number;
    Ref<Animator> m_animator;
    int m_shown = 0;  // seconds left; 0 once the race runs
};

}  // namespace torvex::game

// Lies over the delivery's place while new cars are revealed one after another. It opens with their PendingCarsToReveal.
#pragma once

#include "engine/uikit/screens/screen_base.h"
#include "game/base/pending_reveals.h"

namespace torvex {
class ParticleSystem;
class SpinnerElement;
}  // namespace torvex

namespace torvex::game {

class CarSelectElement;
class FrameColour;

// When a car found no hero slot, the last one comes with a button to the garage.
class CarDeliveryScreen : public VantorScreenBase {
    REGISTERED(CarDeliveryScreen)
public:
    static constexpr float kFadeOutTime = 0.45f;  // seconds, between two cars

    void OnCreate() override;
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;
    void OnHasTransitionedOut() override;
    void OnBackButton() override;
    void OnUpdate() override;

    void OnSkip();
    void OnNextClicked();
    void OnGarageClicked();

private:
    void SetupCurrentCar();
    void ShowStars(float time);
    void ShowGarageButton(bool isShown);
    Routine RevealNextCar();

    Ref<Node> m_skipTrigger, m_nextButton, m_garageButton;
    Ref<torvex::CanvasGroup> m_fadeOutGroup, m_cardGroup;
    Ref<SpinnerElement> m_spinnerElement;
    Ref<CarSelectElement> m_carSelectElement;
    Ref<FrameColour> m_tierColour;
    std::vector<Ref<ParticleSystem>> m_starParticles;  // one on each star of the card

    PendingCarsToReveal m_pendingCarsToReveal = PendingCarsToReveal::None;
    RoutineHandle m_nextCar;
    bool m_anyCarAddedToGarage = false;
    size_t m_landedStars = 0;
};

}  // namespace torvex::game

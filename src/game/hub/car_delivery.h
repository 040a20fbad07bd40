// The set on which a new car is revealed: it loads the car, takes on the colour of its tier and plays the timeline.
#pragma once

#include "game/cars/car_controller_async_loader.h"
#include "game/data/wire/user_car.h"
#include "game/hub/hub_place.h"

namespace torvex {
class Animator;
class MeshRenderer;
class MixingCamera;
}  // namespace torvex

namespace torvex::game {

class CarDelivery : public HubPlace {
    REGISTERED(CarDelivery)
public:
    static constexpr float kSkipTime = 9;  // seconds of the timeline; the car is in full view from here on

    static const Ref<CarDelivery>& Get() { return s_instance; }  // none until the first delivery
    static bool Exists() { return static_cast<bool>(s_instance); }

    // The id is that of an owned car, or of a model. IsSetup follows a frame after the timeline has started; when the
    // car can't be loaded it follows all the same, without a car and a timeline.
    void Setup(const Guid& carId, bool isActive);
    void DestroyCar();
    void DestroySFX();

    const Shared<game::UserCar>& UserCar() const { return m_userCar; }  // none for a model
    const Shared<game::CarData>& CarData() const { return m_carData; }
    const Ref<Node>& CarLocator() const { return m_carLocator; }

    bool IsTimelinePlaying() const;
    float TimelineTime() const;  // seconds
    bool SkipTimeline();         // to kSkipTime; false when it is past that or doesn't play

    // The share of the view for high cars, by the height of the body's centre.
    float CameraBlend(float carHeight, float screenAspect) const;

    // ---- called by the timeline
    void PlaySFX();
    void EnableHeadlights();
    void PlayStarSFX(int32_t star);  // from 1

    void OnCreate() override;

private:
    Routine Reveal(Guid carId);
    Routine LoadCar(Guid carId);
    void ApplyTierColour() const;

    static inline Ref<CarDelivery> s_instance;

    Ref<Node> m_carLocator;
    Ref<MixingCamera> m_mixingCamera;  // its first child is the view for the highest car
    float m_tabletHeightBlendMin = 0.4f, m_tabletHeightBlendMax = 0.75f;
    std::vector<Ref<MeshRenderer>> m_rarityRenderers;  // their materials named "…rarity…" take the colour

    Ref<Animator> m_timelinePlayer;
    Shared<CarControllerAsyncLoader> m_carAsyncLoader;
    Ref<CarController> m_carController;
    Shared<game::UserCar> m_userCar;
    Shared<game::CarData> m_carData;
    Ref<Node> m_SFXCarDeliveryUI;
};

}  // namespace torvex::game

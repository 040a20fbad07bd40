// The garage: the player's first cars, the hero cars, stand on its car nodes, and a camera orbits the selected one.
#pragma once

#include "game/data/cars/car_data.h"
#include "game/data/wire/user_car.h"
#include "game/hub/hub_camera.h"
#include "game/hub/hub_place.h"

namespace torvex {
class ParticleSystem;
}

namespace torvex::game {

class CarController;
class HubPhotoSetup;
class ReflectionCubemap;

// Where one car stands.
class HubCarLocator : public Component {
    REGISTERED(HubCarLocator)
public:
    float WheelSteeringAngle() const { return m_wheelSteeringAngle; }                       // degrees
    const Ref<ParticleSystem>& GroundFogParticles() const { return m_groundFogParticles; }  // at Halloween

    void OnCreate() override;

private:
    float m_wheelSteeringAngle = -30;
    std::string m_groundFog;  // a template
    Ref<ParticleSystem> m_groundFogParticles;
};

struct HeroCarData {
    Shared<UserCar> m_userCar;
    Shared<CarData> m_carData;
    Ref<CarController> m_carController;  // none when it can't be built, or until the hub is next shown
};

class Hub : public HubPlace {
    REGISTERED(Hub)
public:
    using CarNodeSet = std::vector<Ref<HubCarLocator>>;

    static const Ref<Hub>& Get() { return s_instance; }  // none outside the hub scene
    static bool Exists() { return static_cast<bool>(s_instance); }

    void Setup(bool isActive);                              // the cars stay built while it is torn down
    void SetupWithCars(const List<Shared<UserCar>>& cars);  // for tools: without a player

    // The hero cars make room for one that is photographed. Afterwards the player sees again what he saw before, or
    // whatever was set up meanwhile.
    void SetupForScreenShotCapture();
    void ReenableAfterScreenCapture();

    // ---- cars (hub_cars.cpp); an index is a garage slot
    const std::vector<HeroCarData>& HeroCars() const { return m_heroCars; }
    bool HasHeroCars() const;
    const HeroCarData* GetHeroCarForUserCarGUID(const Guid& userCarID) const;  // none when it isn't shown
    float GetHeroCarHeight(int index) const;  // of its body's centre; 0 for an empty slot
    float SelectedCarHeight() const { return GetHeroCarHeight(m_selectedHeroCarIndex); }
    Vector3 SelectedCarCentrePosition() const;

    const CarNodeSet& CarNodes() const { return m_activeCarNodes; }
    void SetActiveCarNodes(const CarNodeSet& nodes);  // a single one takes the selected car
    void SetDefaultCarNodes() { SetActiveCarNodes({}); }
    void EnableCarGroundFogParticles(bool enable);
    const Ref<Node>& PvGCarNode() const { return m_pvgCarNode; }  // where an opponent's car is photographed
    const Ref<Node>& OffRoadUpsellCarNode() const { return m_offRoadUpsellCarNode; }
    const Ref<Node>& BuggyUpsellCarNode() const { return m_buggyUpsellCarNode; }

    // ---- cameras
    const Ref<HubCamera>& DefaultCamera() const { return m_defaultCamera; }
    void SetControlsEnabled(bool isEnabled);  // fingers turn the camera, unless a popup is open
    void SetTouchRegion(const Ref<Rectangle>& region, const Ref<Camera>& camera = nullptr);
    void SetCurrentCamera(const Ref<VirtualCamera>& camera);  // none changes nothing
    void SetDefaultCamera() { SetCurrentCamera(m_defaultCamera->Find<VirtualCamera>()); }
    void SetCustomisationBodyAreaCamera() { FrameBody(*m_customisationBodyAreaCamera); }
    void SetCustomisationDecalAreaCamera() { FrameBody(*m_customisationDecalAreaCamera); }
    void SetCustomisationWheelAreaCamera() { FrameWheel(*m_customisationWheelAreaCamera); }
    void SetCustomisationCaliperAreaCamera() { FrameWheel(*m_customisationCaliperAreaCamera); }
    void SetCarCustomisationPreviewActive(bool isActive);  // the car moves aside for the screen's panel
    bool IsCarCameraTweening() const { return m_carCameraTweenTime < 1; }
    const Ref<HubPhotoSetup>& PhotoSetup() const { return m_photoSetup; }

    // ---- augmented reality
    void PlaceARModeCubemap(const Vector3& position, float scale);

    void OnCreate() override;
    void OnLateUpdate() override;

protected:
    void Subscribe() override;

private:
    void Open();
    void SetupCameras(bool hasChosenStarterCar);
    void SetARMode(bool isOn);
    void StartLookAtTween();
    Vector3 GetHeroCarCameraLookAt(int index) const;
    void FrameBody(CustomisationCamera& camera);
    void FrameWheel(CustomisationCamera& camera);
    std::array<Ref<CustomisationCamera>, 4> CustomisationCameras() const;

    void SubscribeToGarage();
    static void CheckPendingUserCarSelected();
    void PopulateHeroCarSlots();
    void ShowCars(const List<Shared<UserCar>>& cars, int selected);
    Ref<CarController> CreateHeroCar(const HeroCarData& car, size_t slot) const;
    void UpdateHeroCarPositions();
    void ClearView(const Vector3& eye) const;
    void SelectHeroCar(int index);
    int IndexOf(const Guid& userCarID) const;  // -1 for a car that has no slot
    Ref<CarController> CarAt(int index) const;
    Node& StandOf(int index) const;  // the car, or the first node for an empty slot
    void OnCarRemoved(const UserCar& car);
    void OnSelectedCarChanged(const UserCar& car);
    void OnCarCustomisationChanged(const Value& payload);

    static inline Ref<Hub> s_instance;

    Ref<HubCamera> m_defaultCamera;
    Ref<CustomisationCamera> m_customisationBodyAreaCamera, m_customisationWheelAreaCamera,
        m_customisationCaliperAreaCamera, m_customisationDecalAreaCamera;
    Ref<VirtualCamera> m_ftueCamera;  // until the starter car is chosen
    Ref<Node> m_carNodesParent;
    CarNodeSet m_carNodes;
    std::vector<Ref<Node>> m_carSpotLights;
    Ref<Node> m_offRoadUpsellCarNode, m_buggyUpsellCarNode, m_pvgCarNode;
    float m_carCameraTilt = 0;                               // degrees
    Vector3 m_carCameraOffset{0}, m_carCameraLookOffset{0};  // in the car's space
    float m_carCameraTweenDuration = 0.3f;                   // seconds
    Vector3 m_carCustomisationPreviewCameraLookOffset{0};
    Ref<Node> m_environment;
    Ref<ReflectionCubemap> m_arModeCubemap;
    Ref<HubPhotoSetup> m_photoSetup;

    std::vector<HeroCarData> m_heroCars;
    int m_selectedHeroCarIndex = 0;  // may lie beyond the hero cars
    CarNodeSet m_activeCarNodes;
    Ref<VirtualCamera> m_currentCamera;
    float m_carCameraTweenTime = 1;  // 0 to 1
    Vector3 m_lastCarCameraLookAt{0}, m_carCameraTweenStartLookAt{0};
    bool m_carCustomisationPreviewActive = false;
    bool m_fusionInProgress = false;
    bool m_isInUse = false;  // the player sees it, or would without pictures being taken
    bool m_hasControls = true, m_isUnderPopup = false;
    Vector3 m_arModeCubemapOriginalLocalScale{1};
};

}  // namespace torvex::game

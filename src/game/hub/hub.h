// The garage in which the player's cars stand between races.
#pragma once

#include "engine/camera/virtual_camera.h"

namespace torvex::game {

class CarController;
class RealtimeReflection;
class ShopCamera;

class Hub : public Component {
    REGISTERED(Hub)
public:
    // One of the player's cars on its stand.
    struct HeroCarData {
        Guid m_userCarID;
        Ref<CarController> m_carController;
    };

    static const Ref<Hub>& Get() { return g_instance; }  // none outside the menus
    static bool Exists() { return static_cast<bool>(g_instance); }

    void AddHeroCar(const HeroCarData& car) { m_heroCars.push_back(car); }
    const HeroCarData* GetHeroCarForUserCarGUID(const Guid& userCarID) const;  // none when it isn't shown

    void SetCurrentCamera(const Ref<VirtualCamera>& camera);
    void SetDefaultCamera() { SetCurrentCamera(m_defaultCamera); }

    // The player's cars make room for one that is photographed. Afterwards the hub stays hidden until it is called back.
    void SetupForScreenShotCapture(bool isActive);
    void ReenableAfterScreenCapture();

    Ref<Node> m_carNodesParent;  // of the player's cars
    Ref<Node> m_pvgCarNode;      // where an opponent's car stands

    void OnCreate() override;

private:
    static inline Ref<Hub> g_instance;

    Ref<VirtualCamera> m_defaultCamera, m_currentCamera;
    Ref<RealtimeReflection> m_reflection;
    std::vector<HeroCarData> m_heroCars;
};

// The shop's hall. A finger turns its car.
class ShopHub : public Component {
    REGISTERED(ShopHub)
public:
    Ref<ShopCamera> m_camera;
    Ref<Node> m_carNode;

    void OnStart() override;
    void OnUpdate() override;

private:
    Ref<RealtimeReflection> m_reflection;
};

}  // namespace torvex::game

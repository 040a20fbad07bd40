// The shop's hall. A drag turns the car on its plinth.
#pragma once

#include "game/hub/hub_place.h"
#include "game/hub/shop_camera.h"

namespace torvex::game {

class ShopHub : public HubPlace {
    REGISTERED(ShopHub)
public:
    static const Ref<ShopHub>& Get() { return s_instance; }  // none until the shop is first opened
    static bool Exists() { return static_cast<bool>(s_instance); }

    void Setup(bool isActive);
    const Ref<game::ShopCamera>& ShopCamera() const { return m_shopCamera; }
    const Ref<Node>& ShopCarNode() const { return m_shopCarNode; }
    static bool CameraControlsActive();  // a car is being chosen, and no popup covers it

    void OnCreate() override;
    void OnUpdate() override;

protected:
    void Subscribe() override;

private:
    static inline Ref<ShopHub> s_instance;

    Ref<game::ShopCamera> m_shopCamera;
    Ref<Node> m_shopCarNode;
};

}  // namespace torvex::game

// The figure at the wheel. It sits in cars that race, not in those on a stage.
#pragma once

#include "core/signal.h"
#include "engine/render/mesh.h"

namespace torvex::game {

class DriverController : public Component {
    REGISTERED(DriverController)
public:
    void Enable(bool isShown) { GetNode()->SetActive(isShown); }
    void EnableRenderer(bool isShown) {
        if (m_meshRenderer) m_meshRenderer->SetEnabled(isShown);
    }
    static void EnableAll(bool areShown) { OnEnableAll(areShown); }

    void OnCreate() override {
        m_meshRenderer = Find<MeshRenderer>();
        OnEnableAll.Add(this, &DriverController::EnableRenderer);
    }

private:
    static inline Signal<bool> OnEnableAll;
    Ref<MeshRenderer> m_meshRenderer;
};

}  // namespace torvex::game

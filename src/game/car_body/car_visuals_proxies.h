// One plain mesh of the whole car that stands in for it: for depth, for the sun's shadow and as a ghost.
#pragma once

#include "engine/render/mesh.h"
#include "game/car_body/car_wheel.h"

namespace torvex::game {

struct CarProxies {
    Ref<Node> CarDepthProxy, CarShadowProxy, CarGhostProxy;  // none until they are needed
    Shared<Mesh> CarDepthProxyMesh;
    Shared<Material> CarDepthProxyMat, CarShadowProxyMat, CarGhostProxyMat;
    bool GhostEnabled = true;

    const PropertyID GhostShaderDensityPropertyID{"_Density"};
    const PropertyID WheelMatricesPropertyID[CarWheel::Count] = {"_WheelMatrices0", "_WheelMatrices1",
                                                                 "_WheelMatrices2", "_WheelMatrices3"};

    void EnableGhost(bool enable);
    void EnableGhostProxies(bool enable);
    void DestroyProxies();
};

}  // namespace torvex::game

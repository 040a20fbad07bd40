// Dresses the cars that stand in a menu scene, and gives them the light of their place. Cars that somebody drives or
// sells have a CarController for that.
#pragma once

#include "game/car_body/car_visuals.h"

namespace torvex::game {

class SceneCarSetup : public Component {
    REGISTERED(SceneCarSetup)
public:
    NESTED_ENUM(VariantType, int32_t, None, Default, Factory)
    struct CarVariantOverride {
        REGISTERED_VALUE(CarVariantOverride)
        Ref<CarVisuals> SceneCarVisuals;
        std::string CarVariantName;  // "Rival1"
    };

    bool m_doubleScaleCars = false;
    bool m_headlights = false, m_brakelights = false;
    VariantType m_defaultVariantType = VariantType::Factory;
    std::vector<CarVariantOverride> m_carVariantOverrides;

    // The scene's; made when there is none.
    static Ref<SceneCarSetup> InScene();
    // By itself it finds all that stand there at the start. A second call changes nothing.
    void SetupCarVisuals(const Ref<CarVisuals>& car);
    // Whoever knows what his car wears says so.
    void SetupCarVisuals(const Ref<CarVisuals>& car, const Shared<CarVariant>& variant, int lod,
                         bool hasHeadlights, bool hasBrakelights);

    // The longest model name that a scene's name for a car holds, in any case of letters; else that name.
    static std::string GetCarPrefabNameFromSceneName(const std::string& sceneName);

    void OnStart() override;
    void OnUpdate() override;

private:
    Shared<CarVariant> FindVariant(const Ref<CarVisuals>& car) const;
    Shared<CarVariant> FactoryVariant(const std::string& prefabName) const;

    InterpolatedSplineLightingNode GetLights(const CarVisuals& car) const;

    std::vector<Ref<SplineLightingNode>> m_splineLightingNodes;
    Ref<SplineLight> m_splineLight;
    std::vector<Ref<CarVisuals>> m_carVisualsSetup;
    bool m_hasNewCars = false;
};

// On a car that brings its own look, wherever it is put.
class DisplayCar : public Component {
    REGISTERED(DisplayCar)
public:
    void OnCreate() override;

private:
    std::string m_variant;
    int32_t m_lod = 0;
    bool m_headlights = false, m_brakelights = false;
};

}  // namespace torvex::game

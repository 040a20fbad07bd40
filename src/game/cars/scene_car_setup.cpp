/*
 * Dresses cars that stand in a scene and lights them in each frame. A car comes in by one of two
 * ways: OnStart takes the cars it finds and works out a variant from their node names, while a
 * DisplayCar names its own variant. Both ways end in the longer SetupCarVisuals, which enters the
 * car in m_carVisualsSetup. OnUpdate walks that list, drops cars that are gone and lights the
 * active ones. The list also tells the shorter SetupCarVisuals which cars are done already.
 */
#include "game/cars/scene_car_setup.h"

#include "core/letter_case.h"
#include "engine/render/mesh_lod.h"
#include "game/base/database_asset_manager.h"
#include "game/cars/car_controller.h"
#include "game/customisation/car_customisation.h"
#include "game/data/data_source.h"

namespace torvex::game {

DESCRIBE_VALUE(SceneCarSetup::CarVariantOverride) { FIELDS(SceneCarVisuals, CarVariantName); }
DESCRIBE(SceneCarSetup, Component) {
    FIELDS(m_doubleScaleCars, m_headlights, m_brakelights, m_defaultVariantType, m_carVariantOverrides);
}
DESCRIBE(DisplayCar, Component) { FIELDS(m_variant, m_lod, m_headlights, m_brakelights); }

// Calls the longer SetupCarVisuals directly, so the car keeps its scale, and its driver and body
// stay as they are. A variant that can't be loaded is logged, but the car is still entered and
// lit, with the look of its model.
void DisplayCar::OnCreate() {
    if (!HasDataSource())
        DatabaseAssetManager::Initialise();  // a scene may be shown without the game around it
    const Shared<CarVariant> variant = CarVariant::Load(m_variant);
    if (!variant) Debug::LogError({Topic::Cars, this}, "There is no car variant \"{0}\"", m_variant);
    SceneCarSetup::InScene()->SetupCarVisuals(Find<CarVisuals>(), variant, m_lod, m_headlights,
                                              m_brakelights);
}

// The reference outlives a call, so the search runs only while it is empty. A component is made
// only when the search finds none.
Ref<SceneCarSetup> SceneCarSetup::InScene() {
    static Ref<SceneCarSetup> known;
    if (!known) known = First<SceneCarSetup>();
    if (!known) known = Node::Make("Scene cars")->Add<SceneCarSetup>();
    return known;
}

void SceneCarSetup::OnStart() {
    if (!HasDataSource()) DatabaseAssetManager::Initialise();
    // Cars with a PlayerType are left out. One that a DisplayCar has already dressed is passed
    // over inside the call.
    for (const Ref<CarVisuals>& car : All<CarVisuals>())
        if (!car->PlayerType) SetupCarVisuals(car);
}

// ---------------------------------------------------------------- what a car wears

void SceneCarSetup::SetupCarVisuals(const Ref<CarVisuals>& car) {
    // The longer overload enters a car without asking, so this check is what keeps a car from
    // being dressed twice and lit twice in each frame.
    if (!car || std::ranges::count(m_carVisualsSetup, car)) return;
    // The car only stands here: neither its controller nor physics may move it.
    if (const Ref<CarController> driver = car->Find<CarController>()) driver->SetEnabled(false);
    if (const Ref<Rigidbody> body = car->Find<Rigidbody>()) body->SetEnabled(false);
    // This replaces the scale that the node had in the scene, with 1 or 2 on all axes.
    car->GetNode()->SetLocalScale(Vector3(m_doubleScaleCars ? 2 : 1));
    SetupCarVisuals(car, FindVariant(car), 0, m_headlights, m_brakelights);
}

void SceneCarSetup::SetupCarVisuals(const Ref<CarVisuals>& car, const Shared<CarVariant>& variant, int lod,
                                    bool hasHeadlights, bool hasBrakelights) {
    m_carVisualsSetup.push_back(car);
    // OnUpdate searches for the scene's lights when this is set. Several cars added before one
    // update cost a single search.
    m_hasNewCars = true;
    car->SetLod(lod);
    if (const Ref<CarPhysics> physics = car->Find<CarPhysics>()) car->SetPhysics(physics);
    car->FindActiveMeshesAndMaterials();
    if (variant) {
        // The steering angle is set on a copy, so the caller's variant keeps its own.
        const Shared<CarVariant> own = variant.Clone();
        own->SteerAngle = 0;
        car->ApplyVariant(own);
    }
    car->CreateDepthProxies();
    // Brake lights go first here, the other way round from this method's own parameters.
    car->UpdateLights(hasBrakelights, hasHeadlights, true);
    // Any camera may look at it, from any side.
    for (const Ref<MeshLod>& part : car->GetNode()->FindAllInChildren<MeshLod>(Inactive::Too))
        part->ForceOn = true;
}

// None leaves the car as its model is.
Shared<CarVariant> SceneCarSetup::FindVariant(const Ref<CarVisuals>& car) const {
    const std::string& sceneName = car->GetNode()->Name();
    const std::string prefabName = GetCarPrefabNameFromSceneName(sceneName);
    // An override for this very car comes before the default type. If its name is empty or its
    // variant doesn't load, that is logged and the default below decides after all.
    const auto chosen = std::ranges::find(m_carVariantOverrides, car, &CarVariantOverride::SceneCarVisuals);
    if (chosen != m_carVariantOverrides.end()) {
        // For a model "Falcon" and an override "Rival1" this gives "Falcon__Rival1".
        const std::string name = prefabName + "__" + chosen->CarVariantName;
        if (chosen->CarVariantName.empty())
            Debug::LogError("car variant name is null, for scene car {0}", sceneName);
        else if (const Shared<CarVariant> variant = CarVariant::Load(name))
            return variant;
        else
            Debug::LogError("unable to load car variant {0}", name);
    }

    if (m_defaultVariantType == VariantType::None) return nullptr;
    if (m_defaultVariantType == VariantType::Factory) return FactoryVariant(prefabName);
    // What is left is the Default type: the base variant that the car's data names. Each of the
    // two lookups may fail, and each has its own message; the result is then null.
    const Shared<CarData> data = CarDatabase::GetByPrefabName(prefabName);
    const Shared<CarVariant> variant = data ? CarVariant::Load(data->BaseVariantName) : nullptr;
    if (!data)
        Debug::LogError("unable to get CarData for {0}", prefabName);
    else if (!variant)
        Debug::LogError("the default CarVariant is null for {0}", prefabName);
    return variant;
}

// Builds a customisation with an empty Guid from the car's data and keeps only its variant. The
// database is loaded at the first call and shared by later ones.
Shared<CarVariant> SceneCarSetup::FactoryVariant(const std::string& prefabName) const {
    static const Shared<CarCustomisationDatabase> database = CarCustomisationDatabase::Load();
    if (!database->TablesFixedUp()) database->FixupTables();
    const Shared<CarData> data = CarDatabase::GetByPrefabName(prefabName);
    if (!data) {
        Debug::LogError("unable to get CarData for {0}", prefabName);
        return nullptr;
    }
    const CarCustomisationOptions options(Guid(), *data, *database);
    return CarCustomisation::Create(Guid(), data, *database, options, nullptr)->Variant();
}

// With the models "Falcon" and "Falcon_GT", a scene car "FALCON_gt_02" holds both names, and the
// longer one wins whatever their order. The result has the spelling of the database, not that of
// the scene. Of two matches of equal length the first stays.
std::string SceneCarSetup::GetCarPrefabNameFromSceneName(const std::string& sceneName) {
    std::string longest;
    for (const std::string& name : CarDatabase::PrefabNames())
        if (name.size() > longest.size() && ToUpper(sceneName).find(ToUpper(name)) != std::string::npos)
            longest = name;
    if (!longest.empty()) return longest;
    Debug::LogError(
        "SceneCarSetup:GetCarPrefabNameFromSceneName - unable to get a prefab name from the scene car name "
        "{0}",
        sceneName);
    return sceneName;
}

// ---------------------------------------------------------------- light

void SceneCarSetup::OnUpdate() {
    // The lights are looked up only after a car was added. A lighting node that appears later is
    // noticed with the next new car.
    if (std::exchange(m_hasNewCars, false)) {
        m_splineLightingNodes = All<SplineLightingNode>();
        m_splineLight = First<SplineLight>();
    }
    // Cars destroyed since the last frame must go first, as the loop below uses each entry without
    // a check.
    std::erase_if(m_carVisualsSetup, [](const Ref<CarVisuals>& car) { return !car; });
    for (const Ref<CarVisuals>& car : m_carVisualsSetup)
        if (car->GetNode()->IsActive())
            car->UpdateLighting(GetLights(*car),
                                ReflectionCubemaps::GetActiveReflections(car->GetVisualBodyCentre()));
}

// A scene without nodes may still have a lone light.
InterpolatedSplineLightingNode SceneCarSetup::GetLights(const CarVisuals& car) const {
    const Vector3 position = car.VisualBodyTransform->Position();
    // The nearest node is chosen by the place of the car's node, but the light is worked out for
    // the place of its visual body.
    if (!m_splineLightingNodes.empty())
        return InterpolatedSplineLighting::GetLights(
            GetNearestLightingNode(m_splineLightingNodes, car.GetNode()->Position()), position);
    InterpolatedSplineLightingNode lights;
    lights.Light1 = InterpolatedSplineLighting::GetInterpolatedLight(m_splineLight, position);
    return lights;
}

}  // namespace torvex::game

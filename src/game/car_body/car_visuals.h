// Everything that is drawn of one car. The car's controller, or a DisplayCar, tells it what to show.
//
// Names sort its parts: "Car Paint" and "Car Detail" in a shader's title; "wheel", "tyre", "caliper", "head", "brake"
// and "badge" in a material's name; "spoke", "blur" and "caliper" in those of a wheel's children. A wheel's x axis
// points out of the car. Each story has a struct, and a source file of the same name as its header.
#pragma once

#include "game/car_body/car_meshes.h"
#include "game/car_body/car_player_type.h"
#include "game/car_body/car_visuals_lighting.h"
#include "game/car_body/car_visuals_paint.h"
#include "game/car_body/car_visuals_particles.h"
#include "game/car_body/car_visuals_proxies.h"
#include "game/car_body/car_visuals_wheels.h"

namespace torvex::game {

class CarPhysics;
class CarResources;
class CarShadow;
class DriverController;

class CarVisuals : public Component,
                   public CarMeshes,
                   public CarPaintwork,
                   public CarLighting,
                   public CarWheelLooks,
                   public CarSway,
                   public CarProxies,
                   public CarParticles {
    REGISTERED(CarVisuals)
public:
    static constexpr Topic LogTopic = Topic::Cars;

    // ---- what it belongs to; each may be none
    std::optional<ePlayerType> PlayerType;  // written by the car's controller; none without one
    bool MayBeGhost = false;                // it may turn see-through; written by the car's controller
    Ref<game::CarPhysics> CarPhysics;
    Shared<game::CarResources> CarResources;
    Ref<game::CarShadow> CarShadow;
    Ref<DriverController> Driver;

    // ---- what is shown
    Shared<CarVariant> Variant;
    int Lod = 0;  // set by SetLod; 0 is the finest
    bool CarShadowSupported = true, VisualMeshesEnabled = true;

    CarVisuals();
    ~CarVisuals() override;
    void OnCreate() override;
    void OnLateUpdate() override;
    void OnDestroy() override;

    void SetPhysics(Ref<game::CarPhysics> physics) { CarPhysics = std::move(physics); }
    void SetResources(Shared<game::CarResources> resources) { CarResources = std::move(resources); }

    // ================ set-up (car_visuals.cpp)

    void DuplicateMaterials();  // gives the car its own copies of its materials
    void InitMaterialProperties();
    void FindActiveMeshesAndMaterials();

    void SetLod(int lod);
    void SetLayer(int mesh, int suspension, int wheel, int headlights, int brakelights, int shadow);
    void EnableVisualMeshes(bool enable);
    void EnableShadow(bool enable);
    // To see what they cost: these parts are drawn with the library's plainest shader from now on.
    void KillBodyShaders();
    void KillWheelShaders();
    void Reset();

    // ================ paint, decals and tints (car_visuals_paint.cpp)

    void ApplyVariant(const Shared<CarVariant>& variant);
    void ApplyVariant();  // the same again, at the present level

    // ================ light (car_visuals_lighting.cpp)

    // In each frame. Only what has changed is written.
    void UpdateLighting(const InterpolatedSplineLightingNode& node, const ActiveReflectionCubemaps& cubemaps);
    // With what it and the scene's boxes give here.
    void UpdateLighting(const Ref<SplineLightingNode>& nearest);
    void CreateLightGroundGlows();

    // ================ wheels and sway (car_visuals_wheels.cpp); degrees

    void UpdateVisualWheels(const CarContact& contact, const std::vector<Ref<WheelCollider>>& colliders,
                            float visualSteerAngleL, float visualSteerAngleR, float frontWheelSpeedMPH,
                            float rearWheelSpeedMPH, float startlineWheelSpeedNormalised);
    // Of a recorded drive, whose colliders don't move. An axle's extension is the local height of its wheels.
    void UpdateVisualWheels(float frontAxleExtension, float rearAxleExtension, float visualSteerAngleL,
                            float visualSteerAngleR, float frontWheelSpeedMPH, float rearWheelSpeedMPH,
                            float frontWheelsRps, float rearWheelsRps, float startlineWheelSpeedNormalised);
    void UpdateWheelBlur(float frontWheelSpeedMPH, float rearWheelSpeedMPH,
                         float startlineWheelSpeedNormalised);
    void UpdateBodyRoll(const Vector3& look, float speedMS, float carAngle);
    void ApplyBodyRollTransform(const Vector3& pitchAxis, float pitch, float roll);

    // ================ proxies, ghost look and mounts (car_visuals_proxies.cpp)

    void CreateDepthProxies();
    void CreateGhostProxies();
    void UpdateProxies();
    void SetGhostOpacity(float opacity);  // 0: the car; 1: only its ghost; both in between
    void ThinGhost(float density);        // only its ghost; 0: nothing
    Pose GetRearViewMirrorTransforms();
    void SetGrillCameraPosition();

    // ================ dust, spray, flames and sparks (car_visuals_particles.cpp); only in races

    // Opponents get the cheaper form of an effect, where there is one.
    void CreateParticleSystems(const GlobalCarParams& tuning, float wheelRadius,
                               eFloorMaterial startlineFloor, bool isPlayer, float wheelRadiusOffset);
    void InitTrails(bool isElectric);

    // A variant is applied with each change of level, but what it lacks is told once.
    bool IsFirstOfItsKind(std::string fault);

private:
    std::vector<std::string> m_faults;  // that the log has heard of
};

}  // namespace torvex::game

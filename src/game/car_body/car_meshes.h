// What is drawn of a car, as its template names it: the body's panels at each detail level, wheels, and the places where
// cameras sit.
#pragma once

#include "engine/engine.h"
#include "engine/render/mesh.h"
#include "game/car_body/car_wheel.h"

namespace torvex::game {

struct CarMeshes {
    static constexpr int LodCount = 3;

    using Nodes = std::vector<Ref<Node>>;
    using Renderers = std::vector<Ref<MeshRenderer>>;

    // The panels of one detail level.
    struct LodMeshVariants {
        REGISTERED_VALUE(LodMeshVariants)
        // Which of the meshes that come with the car's resources a panel shows.
        struct MeshInfo {
            REGISTERED_VALUE(MeshInfo)
            Ref<MeshRenderer> MeshFilter;
            std::string MeshName;
        };

        Ref<Node> Parent;
        std::vector<MeshInfo> MeshInfos;
        Nodes Bases, Badges, Doors, WingMirrors, Skirts, Boots, Bonnets, Roofs, Spoilers, FrontBumpers,
            RearBumpers, FrontWings, RearWings;

        void SetLayer(int layer) const;
    };
    // A part of a wheel, and its mesh for each detail level; all have the same slots.
    struct WheelLodInfo {
        REGISTERED_VALUE(WheelLodInfo)
        struct MeshInfo {
            REGISTERED_VALUE(MeshInfo)
            Asset<torvex::Mesh> Mesh;
            std::vector<Asset<Material>> Materials;  // none: the part keeps those that it has
        };

        int32_t OriginalLodIndex = 0;
        Ref<MeshRenderer> MeshFilter;
        std::vector<MeshInfo> LodMeshInfos;
    };
    struct Box {
        Vector3 centre{0}, extents{0};
    };

    Ref<Node> VisualBodyTransform;  // its parent holds all that is drawn
    Nodes WheelMeshes{CarWheel::Count};
    Ref<Node> SuspensionMesh;
    Nodes ExhaustPoints;
    Ref<Node> CameraLocationContainer, CameraLocationBonnet, CameraLocationGrill, CameraLocationLookBackClose,
        CameraLocationRearViewMirror;
    bool UseHighStartCameras = false;
    LodMeshVariants Lod0MeshVariants, Lod1MeshVariants, Lod2MeshVariants;
    std::vector<WheelLodInfo> WheelLodInfos;
    Ref<Node> DistantLook;  // one small mesh that takes the place of body and wheels far from the camera
    Asset<Mesh> m_depthProxyMeshBody, m_depthProxyMeshWheel;  // else proxies are made of what is shown
    bool m_customiseSpareTyre = false;
    Box LocalBodyBounds;                 // of the panels that are shown now, in the body's space
    float m_visualBodyBoundsOffset = 0;  // metres that the body's centre lies higher

    const LodMeshVariants& MeshVariantsOf(int lod) const;
    int FixMeshLod(int lod) const;  // the nearest finer level that the car has
    void ResetWheelLods();          // the wheels keep their first meshes from now on
    Renderers AllRenderers(Inactive inactive) const;

    bool Visible() const { return VisualBodyTransform->IsActiveSelf(); }
    void SetVisible(bool isVisible);
    void ChooseLookByDistance();
    Vector3 GetVisualBodyCentre() const;
};

}  // namespace torvex::game

// What cars mirror: each box of a scene has a cube of pictures, and a car in two boxes blends them.
#pragma once

#include "engine/engine.h"
#include "engine/render/material.h"

namespace torvex::game {

// A material has two slots, counted from 1.
struct ReflectionCubemapPropertyIDs {
    explicit ReflectionCubemapPropertyIDs(int slot);
    PropertyID CubemapID, PosAndHDRScaleID, MinID, MaxID;
};

// The box lies along the world's axes and is as large as the node's scale.
class ReflectionCubemap : public Component {
    REGISTERED(ReflectionCubemap)
public:
    // Taken from a ReflectionProbe on the node when the first car comes. Without one, cars mirror the sky.
    Shared<Texture> Cubemap;
    Vector3 FullInfluenceSize{0};  // of the inner box, in which no other counts
    Vector3 InfluenceOffset{0};    // from the node to the middle of both boxes
    float HDRScale = 1;
    std::string GUID;

    void UpdateInfluence();  // after the node was moved or scaled
    bool Influences(const Vector3& position) const;
    // 0 or less in the inner box, 1 at the rim of the outer one.
    float CalculateInfluenceWeight(const Vector3& position);
    float InfluenceWeight = 0;  // the last one
    const std::string& GetGUID() const { return GUID; }

    void SetShaderProperties(Material& material, const ReflectionCubemapPropertyIDs& ids);
    static void SetNullShaderProperties(Material& material, const ReflectionCubemapPropertyIDs& ids);

    void OnCreate() override { UpdateInfluence(); }

private:
    Vector3 InfluenceCentre{0}, Extents{0}, FullInfluenceExtents{0};
};

struct ActiveReflectionCubemaps {
    static constexpr int MaxCubemaps = 2;
    static constexpr const char* ReflectionCubemapKeywords[] = {"REFLECTION_CUBEMAP_SINGLE",
                                                                "REFLECTION_CUBEMAP_BLEND"};

    int Count = 0;
    std::array<float, MaxCubemaps> Weights{};
    std::array<Ref<ReflectionCubemap>, MaxCubemaps>
        Cubemaps;  // the one that the spot lies deepest in comes first

    void CopyFrom(const ActiveReflectionCubemaps& other) { *this = other; }
    void SetShaderKeywords(Material& material) const { SetShaderKeywords(material, Count == MaxCubemaps); }
    static void SetShaderKeywords(Material& material, bool blend);
};

class ReflectionCubemaps {
public:
    static void Find();  // all of the scene
    static void Assign(std::vector<Ref<ReflectionCubemap>> cubemaps) { AllCubemaps = std::move(cubemaps); }
    static const std::vector<Ref<ReflectionCubemap>>& GetAllCubemaps() { return AllCubemaps; }
    static void Free();
    // The next question overwrites the answer.
    static const ActiveReflectionCubemaps& GetActiveReflections(const Vector3& position);

private:
    static inline std::vector<Ref<ReflectionCubemap>> AllCubemaps, OverlappingCubemaps;
    static inline ActiveReflectionCubemaps ActiveCubemaps;
};

// The walls of a room whose reflection is fixed.
class ReflectionCubemapBoxProjection : public DataAsset {
    REGISTERED(ReflectionCubemapBoxProjection)
public:
    Vector3 CubemapPos{0};
    float BoxMinX = -5, BoxMaxX = 5, BoxMinY = -5, BoxMaxY = 5, BoxMinZ = -5, BoxMaxZ = 5;

    void SetShaderProperties(Material& material) const;
};

}  // namespace torvex::game

// Gives a scene its lighting nodes and reflection boxes. They follow from its sky and from what stands in it, so one
// track serves day and night, and a moved house moves its shade.
#pragma once

#include "engine/object/spline_path.h"
#include "engine/render/light.h"
#include "game/scenery/spline_lighting.h"

namespace torvex::game {

// By itself it lights a room round its node; a race asks for a road instead.
class PlaceLighting : public Component {
    REGISTERED(PlaceLighting)
public:
    Vector3 m_roomSize{60, 20, 60};  // metres; its floor is at the node

    // With all that is shown beside the road now.
    static Ref<PlaceLighting> Along(const Spline& road);

    void OnCreate() override;
    void OnEnable() override;
    void OnDestroy() override;

private:
    static constexpr int kShades = 16;
    static float SkyShare(int shade);
    // Shares of the sky's and the sun's light that reach a spot, in steps of kShades.
    struct Spot {
        Vector3 position;
        int sky, sun;
        bool IsEnclosed() const;
        bool IsInTunnel() const;
    };

    std::vector<Spot> Survey(const Spline& road) const;
    void AddNodes(const std::vector<Spot>& spots);
    void AddNode(const Spot& spot);
    Ref<SplineLight> DirectionalLight(const char* name, int shade, const Vector3& from, const Vector3& light,
                                      bool isSpecular);
    void AddMaps(const std::vector<Spot>& spots);
    void GatherLamps();
    Ref<SplineLight> LampNear(const Vector3& position) const;  // none when no lamp reaches it
    void AddBoxes(const std::vector<Spot>& spots);
    void AddBox(const Vector3& eye, const Vector3& low, const Vector3& high, bool seesSurroundings);

    static inline const Spline* s_road = nullptr;  // while Along makes one
    Shared<Environment> m_environment;
    std::vector<Ref<SplineLight>> m_lamps;
};

}  // namespace torvex::game

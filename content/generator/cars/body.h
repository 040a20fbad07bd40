// Turns the form of a car into its parts: panels with shut lines, windows, lamps, grilles and wheel arches.
#pragma once

#include <string>
#include <vector>

#include "generator/cars/body_field.h"
#include "generator/description.h"
#include "generator/forms/mesh.h"

namespace torvex::generator {

constexpr float kPlateRecess = 0.022f;  // metres that a rear plate's recess is deep

// How deep a drawn opening is. A lamp with a single lens is a shallow bowl of chrome.
bool IsBowl(const Description& drawn);
float DepthOf(const Description& drawn);

BodyShape ReadBodyShape(const Description& car);

class Body {
public:
    explicit Body(const Description& car);

    // The finished right half with at most about so many triangles. The skin is thinned in place, so ask for the
    // finest level first. Detail 0 has gaps between its panels, 1 has open grilles, 2 is closed all round.
    Mesh Half(size_t triangles, int detail);
    const BodyField& Field() const { return m_field; }
    // First point of the body met from outside along a way; the given end when there is none.
    Vector3 Hit(const Vector3& from, const Vector3& to) const;
    float SideAt(float y, float z) const { return Hit({1.5f, y, z}, {0.0f, y, z}).x; }

    // The body's outline at a height, from the middle of the front or rear round the corner to the wheel arch.
    std::vector<Vector3> Around(bool rear, float y) const;

private:
    enum class Kind { Skin, Gone, Glass, Recess, Lamp };
    struct Panel {
        std::string slot;
        Kind kind = Kind::Skin;
        float depth = 0.0f;
        Vector3 axis{0.0f};  // the way an opening goes in
        std::string back{};  // slot of what lies at the bottom of an opening
        std::string wall = "plastic";
    };
    uint8_t AddPanel(const Panel& p);
    void FollowCreases();
    void CutArches(const Description& car);
    void CutWindows(const Description& car);
    void CutRoof(const Description& car);
    void CutDrawn(const Description& car);
    void CutTail(const Description& car);
    void Simplify(int detail);
    Mesh Build(int detail);
    // Metres along the skin to where it turns away from a view: negative while it faces it at least so much.
    float Beyond(const Vector3& p, const Vector3& view, float least) const;
    // An edge of a panel; open when nothing lies beyond it.
    struct Rim {
        uint32_t a, b;
        bool open;
    };
    void AddInnerSide(Mesh& mesh, const std::string& slot, const std::vector<uint32_t>& faces,
                      const std::vector<Rim>& rims) const;
    bool IsCockpitEdge(const Vector3& p) const;
    void AddCockpitWall(Mesh& mesh, const Vector3& a, const Vector3& b, const Vector3& fromA,
                        const Vector3& fromB) const;

    BodyField m_field;
    bool m_open;
    Skin m_skin;
    std::vector<Panel> m_panels;
};

}  // namespace torvex::generator
